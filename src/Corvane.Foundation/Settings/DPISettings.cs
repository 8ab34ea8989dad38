namespace Corvane.Foundation;

/// <summary>The diver's text size, 0.4 to 5.0, and the scale of the screens that follows from it.</summary>
public static class DPISettings
{
    public const string TEXT_SIZE_KEY = "UserTextSizePref";
    public const float DPIStep = 0.05f;
    private const float Smallest = 0.4f;
    private const float Largest = 5f;

    /// <summary>In the order of the settings screen: automatic, small, medium, large.</summary>
    private static readonly float[] Presets = [0.65f, 0.55f, 0.80f, 0.95f];

    private static float _textSize = Presets[0];

    /// <summary>Raised after every update of <see cref="ScreenDPIPref"/>.</summary>
    public static event Action? DpiChanged;

    /// <summary>The text size times the screen's density over 100.</summary>
    public static float ScreenDPIPref { get; private set; } = Presets[0];

    public static void InitializeDPI() => SetPreNormalizedScreenDPI(GetSizeKey());

    public static void SetPreNormalizedScreenDPI(float value)
    {
        _textSize = Math.Clamp(value, Smallest, Largest);
        UpdateScreenDPI();
    }

    public static void UpdateScreenDPI()
    {
        Preferences.SetFloat(TEXT_SIZE_KEY, _textSize);
        ScreenDPIPref = _textSize * (MachinePorts.ScreenDensity / 100f);
        DpiChanged.Raise();
    }

    public static void SetScreenDPIFromPreset(int index) => SetPreNormalizedScreenDPI(index < Presets.Length ? Presets[index] : Presets[0]);

    /// <summary>The position of the text size among the presets; 0 when it is none of them.</summary>
    public static int GetDPIIndexForRadioButton() => Math.Max(0, Array.IndexOf(Presets, _textSize));

    public static void IncrementDPI() => SetPreNormalizedScreenDPI(_textSize + DPIStep);

    public static void DecrementDPI() => SetPreNormalizedScreenDPI(_textSize - DPIStep);

    private static float GetSizeKey() => Preferences.GetFloat(TEXT_SIZE_KEY) is >= Smallest and var size ? size : Presets[0];
}
