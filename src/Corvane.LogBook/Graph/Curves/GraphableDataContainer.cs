namespace Corvane.LogBook.Graph;

/// <summary>All series of one dive.</summary>
internal sealed record GraphableDataContainer(IReadOnlyDictionary<GraphSeriesType, GraphSeriesData> GraphableData, string DiveName);
