namespace Corvane.LogBook.Exchange;

/// <summary>What dives can be exported as.</summary>
public enum ExportFormat
{
    CSV = 0,
    CSV_SUMMARY = 1,
    UDDF = 2,

    /// <summary>The maker's older format.</summary>
    XML = 3,

    /// <summary>DAN DL7.</summary>
    ZXU = 4,
    JSON = 5,

    /// <summary>What the dive computer wrote, or the file that the dive came in.</summary>
    SOURCE = 6,
    PDF = 7,

    /// <summary>No file: the partner's service.</summary>
    Avelo = 8,
    CSV_Avelo = 9,

    /// <summary>No file: the service that takes dives over to the successor of this application.</summary>
    DiveCorvane = 10,
}
