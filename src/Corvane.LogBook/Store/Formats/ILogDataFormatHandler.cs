using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Knows one format of raw logs: how its bytes lie in a <see cref="log_data"/> row, and what dive they hold.</summary>
/// <remarks>One instance serves every thread. What cannot be decoded fails.</remarks>
internal interface ILogDataFormatHandler
{
    /// <summary>Name by which a row tells its format.</summary>
    string FormatName { get; }

    int Version { get; }

    /// <summary>Fills the row with bytes that have arrived, and answers the dive in them, if there is one.</summary>
    /// <param name="otherData">What came with the bytes, for example the entry in the dive computer's list.</param>
    DiveLog? PopulateLogDataWithDataBytes(byte[] bytes, log_data row, object? otherData);

    /// <summary>About how many samples the row has. None is made for that.</summary>
    int CountSamples(log_data row);

    /// <summary>The dive in the row. Its samples are decoded when somebody first asks for them.</summary>
    DiveLog? GetDiveLog(log_data row);

    /// <summary>The details that the dive begins with.</summary>
    DiveLogDetails GetDiveDetails(log_data row, DiveLog dive);

    ExtractLogDataResult ExtractLogDataForFile(log_data row);
}
