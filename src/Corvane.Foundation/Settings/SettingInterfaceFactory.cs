namespace Corvane.Foundation;

/// <summary>Makes settings that are not in the catalogue, such as those of a single screen.</summary>
public static class SettingInterfaceFactory
{
    /// <summary>A value beyond the list means its first or last choice.</summary>
    public static ISettingsProperty CreateDecorator(string title, IReadOnlyList<string> selectionList, Action<int> onValueChange, Func<int> getValue)
        => new SettingUiInterfaceLayerItem(title, selectionList, getValue, onValueChange, value => selectionList[Math.Clamp(value, 0, selectionList.Count - 1)]);
}
