namespace Corvane.LogBook.DiveComputers;

/// <summary>What a notice says. Its texts may be terms.</summary>
/// <param name="ModelName">Of the dive computer whose picture it has.</param>
public sealed record DiveComputerNotice(string Label, string? ModelName)
{
    /// <summary>The line below the text.</summary>
    public string Value { get; init; } = "";

    public ToastKind Kind { get; init; }

    /// <summary>After this it goes by itself; without, it stays.</summary>
    public TimeSpan? Duration { get; init; }

    public Action? OnClick { get; init; }
}
