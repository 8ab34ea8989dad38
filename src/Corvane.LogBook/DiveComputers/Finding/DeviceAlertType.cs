namespace Corvane.LogBook.DiveComputers;

/// <summary>What a subscriber hears of a device in reach.</summary>
public enum DeviceAlertType
{
    None = 0,
    Discovered = 1,
    Updated = 2,
    Removed = 3,
}
