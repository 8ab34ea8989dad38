namespace Corvane.LogBook.DiveSync;

/// <summary>What a run is working on.</summary>
internal enum ProgressProviderState
{
    NOT_STARTED,
    GATHER_METADATA,
    DOWNLOAD_DATA,
    WRITE_LOGS,
    WRITE_DETAILS,
    UPLOAD_DATA,
    FINISHED,
}
