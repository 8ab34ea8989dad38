namespace Corvane.Foundation;

/// <summary>One setting as the screens show it. Its title and choices are terms.</summary>
/// <param name="title">The name of the setting.</param>
/// <param name="selectionList">Its choices; the setting's value is a position among them.</param>
/// <param name="getValue">Reads the value.</param>
/// <param name="setValue">Stores another one.</param>
/// <param name="selectionName">Names a value, where that is not simply the choice at its position.</param>
public sealed class SettingUiInterfaceLayerItem(
    string title, IReadOnlyList<string> selectionList, Func<int> getValue, Action<int> setValue, Func<int, string>? selectionName = null) : ISettingsProperty
{
    public string Title => title;

    public string TitleSuffix => "";

    public IReadOnlyList<string> SelectionList => selectionList;

    public string SelectionName => selectionName?.Invoke(Value) ?? NameOf(Value);

    public int Value
    {
        get => getValue();
        set => setValue(value);
    }

    /// <summary>A value that was stored by another version may have no choice here. The diver can tell support what it was.</summary>
    private string NameOf(int value) => value < selectionList.Count ? selectionList[Math.Max(0, value)] : $"ERROR_{value}_{selectionList.Count}";
}
