using Avalonia.Media;

namespace Corvane.App.Widgets;

/// <summary>
/// What one row of a list shows and does. Texts may be terms. An icon is the name of a glyph, a picture or a control;
/// with an action of its own it is a button, whose name screen readers and the tool tip tell.
/// </summary>
public sealed record SelectViewContent
{
    public string Id { get; init; } = "";
    public string Label { get; init; } = "";
    public string Value { get; init; } = "";
    public Action? Action { get; init; }

    public object? Icon { get; init; }
    public Action? LeftAction { get; init; }
    public string LeftActionName { get; init; } = "";

    public object? SubIcon { get; init; }
    public Action? RightAction { get; init; }
    public string RightActionName { get; init; } = "";

    public IBrush? BackgroundColour { get; init; }
    public IBrush? TextColour { get; init; }
    public IBrush? ValueColour { get; init; }
    public IBrush? LeftIconColour { get; init; }
    public IBrush? RightIconColour { get; init; }
}
