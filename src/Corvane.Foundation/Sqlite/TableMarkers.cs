namespace Corvane.Foundation;

// The marks by which a record type says how its table looks.

/// <summary>The table's name, where it isn't the record type's own.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class TableAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}

/// <summary>The column's name, where it isn't the property's own.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ColumnAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}

[AttributeUsage(AttributeTargets.Property)]
public sealed class PrimaryKeyAttribute : Attribute;

/// <summary>SQLite numbers new rows, and the record learns its number when it is written.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class AutoIncrementAttribute : Attribute;

/// <summary>The column is part of the index of this name, or has one of its own when there is none.</summary>
[AttributeUsage(AttributeTargets.Property, AllowMultiple = true)]
public class IndexedAttribute(string? name = null, int order = 0) : Attribute
{
    public string? Name { get; } = name;

    public int Order { get; } = order;

    public virtual bool Unique { get; set; }
}

[AttributeUsage(AttributeTargets.Property)]
public sealed class UniqueAttribute : IndexedAttribute
{
    public override bool Unique { get; set; } = true;
}

[AttributeUsage(AttributeTargets.Property)]
public sealed class NotNullAttribute : Attribute;

[AttributeUsage(AttributeTargets.Property)]
public sealed class MaxLengthAttribute(int length) : Attribute
{
    public int Length { get; } = length;
}

[AttributeUsage(AttributeTargets.Property)]
public sealed class CollationAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}

/// <summary>The property is no column.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class IgnoreAttribute : Attribute;

/// <summary>The property's object is kept as JSON text.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class TextBlobAttribute : Attribute;
