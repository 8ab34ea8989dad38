namespace Corvane.Foundation;

/// <summary>
/// One dive computer model: its name, its product code, the firmware identities its units report, and from which
/// firmware version on each feature works (0: always, the highest number: never).
/// </summary>
public sealed record FirmwareDataInfo
{
    public string? ProductName { get; set; }
    public int ProductId { get; set; }
    public string[] FWIDs { get; set => field = value ?? []; } = [];
    public string? ImageURL { get; set; }
    public int FWVerSupportsStartImage { get; set; }
    public int FWVerSupportsStartText { get; set; }
    public int FWVerSupportsKeepAliveLT { get; set; }
    public int FWVerSupportsUpdateTime { get; set; }
    public int FWVerSupportsUpdateUTC { get; set; }
    public int FWVerSupportsAI { get; set; }
    public int FWVerSupportsAIEnableButton { get; set; }
    public int FWVerSupportsTankPressure { get; set; }
    public int FWVerSupportsSelectiveDiveLog { get; set; }
    public int FWVerSentListGateOpened { get; set; } = int.MaxValue;
}
