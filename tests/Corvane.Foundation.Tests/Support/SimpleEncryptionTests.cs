/*
 * Holds the cipher against a text enciphered elsewhere, in both directions, so a change of
 * algorithm or encoding shows up even if the two directions still agree.
 */
namespace Corvane.Foundation.Tests;

public class SimpleEncryptionTests
{
    private const string Text = "Tauchgang + Ö 12 m";

    /// <summary>Made by another program with the same keys.</summary>
    private const string Enciphered = "7Y6/xRdPeQdTHFCbNGIkOaQ/x+950flw";

    private readonly SimpleEncryption _cipher = new("k3y-4tst", "v3ct-tst");

    [Fact]
    public void Support_reads_what_the_application_writes()
    {
        Assert.Equal(Enciphered, _cipher.Encrypt(Text));
        // Decrypt must take a space for a plus sign, which is what URL form decoding makes of it.
        Assert.Equal(Text, _cipher.Decrypt(Enciphered.Replace('+', ' ')));
    }

    [Fact]
    public void Without_keys_nothing_is_enciphered() => Assert.Throws<InvalidOperationException>(() => SimpleEncryption.ForSupport);
}
