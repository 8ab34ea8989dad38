using Corvane.LogBook.Browsing;

namespace Corvane.LogBook.Cards;

/// <summary>An order of the cards: that of a column of the dive table.</summary>
/// <param name="Name">Key of the text in the catalogue.</param>
public sealed record DiveCardOrder(string Name, DiveListColumn Column)
{
    public static IReadOnlyList<DiveCardOrder> All { get; } =
    [
        new("dive_details/dive_number", ColumnOf("dive_details/dive_num_hash")),
        new("common/date", ColumnOf("dive_stats/date_time")),
        new("common/duration", ColumnOf("common/duration")),
        new("dive_details/max_depth", ColumnOf("dive_details/max_depth")),
        new("dive_details/dive_computer", ColumnOf("dive_details/dive_computer")),
    ];

    private static DiveListColumn ColumnOf(string header) => DiveListColumn.All.Single(column => column.Header == header);
}
