using Corvane.Dives;

namespace Corvane.LogBook.Exchange;

/// <summary>What a JSON file of a dive holds.</summary>
/// <param name="Samples">All samples, and between them records that are kept as raw bytes.</param>
internal sealed record JsonExportModel(DiveLog? Log, IReadOnlyList<DiveLogSample>? Samples);
