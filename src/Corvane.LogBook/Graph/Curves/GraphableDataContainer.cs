namespace Corvane.LogBook.Graph;

/// <summary>All that one dive has to show.</summary>
internal sealed record GraphableDataContainer(IReadOnlyDictionary<GraphSeriesType, GraphSeriesData> GraphableData, string DiveName);
