namespace Corvane.Foundation;

/// <summary>A statement that writes one record, with the columns whose values it takes, in their order.</summary>
internal readonly record struct InsertStatement(string Text, TableColumn[] Columns);
