namespace Corvane.Foundation;

/// <summary>One setting as a screen shows it: a title and a choice, whose value is its position in the list.</summary>
public interface ISettingsProperty
{
    string Title { get; }

    string TitleSuffix { get; }

    IReadOnlyList<string> SelectionList { get; }

    /// <summary>The name of the current choice.</summary>
    string SelectionName { get; }

    int Value { get; set; }
}
