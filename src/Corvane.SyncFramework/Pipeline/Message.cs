namespace Corvane.SyncFramework;

/// <summary>What a step of a pipeline reports.</summary>
public sealed class Message
{
    public string Description { get; init; } = "";
    public int Code { get; init; }

    /// <summary>Full name of the behaviour that ran; empty outside of one.</summary>
    public string Type { get; init; } = "";

    public string PipelineId { get; init; } = "";
    public bool Error { get; set; }

    /// <summary>From where an error was reported.</summary>
    public string? StackTrace { get; set; }

    /// <summary>The message as a line of the log.</summary>
    public string ToReportString() => $"[ID: {PipelineId,-5}] [{Type[(Type.LastIndexOf('.') + 1)..],-15}] [Code: {Code,-4}] {Description}";
}
