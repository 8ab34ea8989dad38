namespace Corvane.Dives;

/// <summary>The last record of a log: which dive computer wrote it, and in what format.</summary>
public sealed class FinalLog
{
    // Only the products that the code refers to. DiveComputerModels has all.
    public const int UNKNOWN_PRODUCT = -1;
    public const int FENDLE_PRODUCT = 0;
    public const int DUNNEL_PRODUCT = 1;
    public const int BRENNIC_PRODUCT = 2;
    public const int QUILLET_PRODUCT = 3;
    public const int OVIK_PRODUCT = 4;
    public const int VARROW_PRODUCT = 5;
    public const int OVIK_2_PRODUCT = 7;
    public const int HESSIK_PRODUCT = 8;
    public const int TALVIN_PRODUCT = 9;
    public const int QUILLET3_PRODUCT = 10;
    public const int VARROW2_PRODUCT = 11;
    public const int LORRIN_PRODUCT = 12;
    public const int TALVIN_TX_PRODUCT = 13;

    /// <summary>As recorded; <see cref="DiveLogSerialNumberUtil.GetSerialNumber"/> is the one to use.</summary>
    public uint ComputerSerialNum { get; set; }

    public uint NextEEPROMAddress { get; set; }
    public int LogChecksum { get; set; }
    public int SoftwareVersion { get; set; }
    public int ComputerModel { get; set; }

    /// <summary>As recorded; <see cref="DiveLogMetaDataResolver.GetLogVersion"/> is the one to use.</summary>
    public int LogVersion { get; set; }

    public int Product { get; set; }
    public int Features { get; set; }

    /// <summary>
    /// The computer's model number as it is printed, for example "15301". A computer of another maker has no <see cref="Product"/>,
    /// and here the name of its model.
    /// </summary>
    public string ModelNumberAscii { get; set; } = "";
}
