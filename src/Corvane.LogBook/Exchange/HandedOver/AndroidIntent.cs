namespace Corvane.LogBook.Exchange;

/// <summary>Reads what another application asks for.</summary>
internal sealed class AndroidIntent(Intent intent)
{
    public string GetAction() => intent.Action;

    public Uri? GetData() => intent.Data;

    public string? GetStringExtra(string name) => Get<string?>(name, null);

    public int GetIntExtra(string name, int defaultValue) => Get(name, defaultValue);

    public bool GetBooleanExtra(string name, bool defaultValue) => Get(name, defaultValue);

    public float GetFloatExtra(string name, float defaultValue) => Get(name, defaultValue);

    public double GetDoubleExtra(string name, double defaultValue) => Get(name, defaultValue);

    public long GetLongExtra(string name, long defaultValue) => Get(name, defaultValue);

    /// <summary>A value of another type counts as none, as on the phone.</summary>
    private T Get<T>(string name, T defaultValue) => intent.Extras.GetValueOrDefault(name) is T value ? value : defaultValue;
}
