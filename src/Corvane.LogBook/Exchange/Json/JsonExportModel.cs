using Corvane.Dives;

namespace Corvane.LogBook.Exchange;

/// <summary>What a JSON file of a dive holds.</summary>
/// <param name="Samples">The whole profile, records kept raw among the samples.</param>
internal sealed record JsonExportModel(DiveLog? Log, IReadOnlyList<DiveLogSample>? Samples);
