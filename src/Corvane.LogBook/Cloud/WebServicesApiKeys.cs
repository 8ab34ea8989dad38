namespace Corvane.LogBook.Cloud;

// No record: its text would have the keys.
internal sealed class WebServicesApiKeys
{
    /// <summary>Key for the service that finds places.</summary>
    public string? PositionStack { get; init; }
}
