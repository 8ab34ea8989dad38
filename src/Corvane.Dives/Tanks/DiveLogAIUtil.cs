namespace Corvane.Dives;

/// <summary>Whether a dive was made with air integration.</summary>
public static class DiveLogAIUtil
{
    private const int LastVersionWithoutAiMode = 6;

    public static bool IsAIEnabled(DiveLog diveLog)
    {
        if (diveLog.DiveLogHeader is null || diveLog.FinalLog is null) return false;
        return (DiveLogMetaDataResolver.GetLogVersion(diveLog) <= LastVersionWithoutAiMode && SupportsAI(diveLog.FinalLog))
            || AITanksInUse(diveLog.DiveLogHeader);
    }

    public static bool SupportsAI(FinalLog finalLog)
        => FirmwareDataSupport.GetDataByProductId(finalLog.Product) is { } model && finalLog.SoftwareVersion >= model.FWVerSupportsAI;

    public static bool AITanksInUse(DiveLogHeader header)
        => header.AI_Mode > DiveLogHeader.AI_MODE_NOT_USED && header.AI_Mode != DiveLogHeader.AI_MODE_HIGH_PRESSURE_VALUE;
}
