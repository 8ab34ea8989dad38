using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class PreferencesTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();

    public PreferencesTests() => Preferences.Open(_folder.Path);

    private string File => _folder.File("preferences.txt");

    [Fact]
    public void Values_of_every_type_survive_a_restart()
    {
        Preferences.SetInt("dives\tseen", int.MinValue);
        Preferences.SetFloat("scale", 0.1f + 0.2f);
        Preferences.SetText("buddies", "Zoë\t100 %\r\nMåns %0A");
        Preferences.SetInt("gone", 1);
        Preferences.Delete("gone");

        Preferences.Open(_folder.Path);

        Assert.Equal(int.MinValue, Preferences.GetInt("dives\tseen"));
        Assert.Equal(0.1f + 0.2f, Preferences.GetFloat("scale"));
        Assert.Equal("Zoë\t100 %\r\nMåns %0A", Preferences.GetText("buddies"));
        Assert.False(Preferences.Has("gone"));
        Assert.Equal(7, Preferences.GetInt("buddies", 7));
    }

    [Fact]
    public void A_file_cut_off_anywhere_lacks_values_but_has_no_wrong_one()
    {
        Preferences.SetInt("a", 1234);
        Preferences.SetFloat("b", 56.78f);
        Preferences.SetText("c", "id-90-é");
        var whole = System.IO.File.ReadAllBytes(File);

        for (var length = 0; length <= whole.Length; length++)
        {
            System.IO.File.WriteAllBytes(File, whole[..length]);
            Preferences.Open(_folder.Path);
            Assert.Contains(Preferences.GetInt("a", -1), new[] { -1, 1234 });
            Assert.Contains(Preferences.GetFloat("b", -1), new[] { -1, 56.78f });
            Assert.Contains(Preferences.GetText("c"), new[] { "", "id-90-é" });
        }

        Assert.Equal("id-90-é", Preferences.GetText("c"));
    }

    [Fact]
    public void Settings_that_cannot_be_read_or_make_no_sense_are_not_lost()
    {
        using var loop = new PumpedMainLoop();
        Preferences.Open(null);
        System.IO.File.WriteAllText(File, "int\ta\t1\n");
        using (new FileStream(File, FileMode.Open, FileAccess.ReadWrite, FileShare.None)) Assert.Throws<IOException>(() => Preferences.Open(_folder.Path));
        Preferences.SetInt("b", 2);
        Assert.Equal("int\ta\t1\n", System.IO.File.ReadAllText(File));

        System.IO.File.WriteAllText(File, "int\ta\t1\n\0\0\0");
        Preferences.Open(_folder.Path);
        Preferences.SetInt("b", 2);
        Assert.Equal((1, "int\ta\t1\n\0\0\0"), (Preferences.GetInt("a"), System.IO.File.ReadAllText(File + ".damaged")));
    }

    [Fact]
    public void A_value_that_cannot_be_stored_holds_until_the_end_and_is_reported()
    {
        using var log = new CapturedLog();
        Directory.CreateDirectory(File);

        Preferences.SetInt("a", 1);

        Assert.Equal(1, Preferences.GetInt("a"));
        Assert.Single(log.Lines, line => line.StartsWith("[ERROR]", StringComparison.Ordinal));
    }

    [Fact]
    public void Writes_of_many_threads_are_all_stored()
    {
        Parallel.For(0, 100, number => Preferences.SetInt($"key {number}", number));

        Preferences.Open(_folder.Path);

        Assert.All(Enumerable.Range(0, 100), number => Assert.Equal(number, Preferences.GetInt($"key {number}", -1)));
    }

    [Fact]
    public void A_list_keeps_its_empty_texts()
    {
        Assert.Empty(PreferencesUtility.GetList("devices", ','));
        PreferencesUtility.SetList("devices", ["a", "", "b"], ',');
        Assert.Equal(["a", "", "b"], PreferencesUtility.GetList("devices", ','));
    }

    public void Dispose()
    {
        _settings.Dispose();
        _folder.Dispose();
    }
}
