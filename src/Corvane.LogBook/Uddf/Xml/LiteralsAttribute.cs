namespace Corvane.LogBook.Uddf;

/// <summary>The text is one of the keys of a table in <see cref="UDDFConversionDicts"/>.</summary>
[AttributeUsage(AttributeTargets.Property)]
internal sealed class LiteralsAttribute(string table) : Attribute
{
    public string Table => table;
}
