namespace Corvane.LogBook.Store;

/// <param name="Record">Of the table's type.</param>
/// <param name="IsWhole">False when a part of it is lost.</param>
internal sealed record DamagedRow(object Record, bool IsWhole);
