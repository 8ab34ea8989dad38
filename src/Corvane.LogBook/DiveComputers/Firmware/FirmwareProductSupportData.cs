namespace Corvane.LogBook.DiveComputers;

/// <summary>The models of dive computers by name, in the order in which they are looked through.</summary>
public sealed class FirmwareProductSupportData : Dictionary<string, FirmwareDataInfo>
{
    public FirmwareDataInfo? GetByFWID(string? fwid) => string.IsNullOrEmpty(fwid) ? null : Values.FirstOrDefault(model => model.FWIDs.Contains(fwid));

    public FirmwareDataInfo? GetByModelName(string? modelName) => string.IsNullOrEmpty(modelName) ? null : this.GetValueOrDefault(modelName);
}
