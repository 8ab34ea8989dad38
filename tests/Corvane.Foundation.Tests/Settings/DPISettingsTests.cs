using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class DPISettingsTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    [Theory]
    [InlineData(0.2f, 0.65f)]
    [InlineData(0.8f, 0.8f)]
    [InlineData(7f, 5f)]
    public void A_stored_text_size_comes_back_within_its_bounds(float stored, float expected)
    {
        Preferences.SetFloat("UserTextSizePref", stored);
        DPISettings.InitializeDPI();
        Assert.Equal(expected, Preferences.GetFloat("UserTextSizePref"));
    }

    [Fact]
    public void The_scale_follows_text_size_and_density()
    {
        var told = 0;
        void Tell() => told++;
        DPISettings.DpiChanged += Tell;
        MachinePorts.ScreenDensity = 200;

        DPISettings.SetScreenDPIFromPreset(2);
        Assert.Equal(1.6f, DPISettings.ScreenDPIPref);
        Assert.Equal(2, DPISettings.GetDPIIndexForRadioButton());

        DPISettings.IncrementDPI();
        Assert.Equal(0.85f, Preferences.GetFloat("UserTextSizePref"), 0.0001f);
        Assert.Equal(0, DPISettings.GetDPIIndexForRadioButton());

        DPISettings.SetScreenDPIFromPreset(7);
        Assert.Equal(0.65f, Preferences.GetFloat("UserTextSizePref"));
        Assert.Equal(3, told);
        DPISettings.DpiChanged -= Tell;
    }

    public void Dispose()
    {
        MachinePorts.ScreenDensity = 100;
        _settings.Dispose();
    }
}
