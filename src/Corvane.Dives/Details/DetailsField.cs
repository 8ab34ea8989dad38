using System.Reflection;

namespace Corvane.Dives;

/// <summary>One of the fields of <see cref="DiveLogDetails"/> that a diver can edit.</summary>
public sealed class DetailsField
{
    private readonly Func<DiveLogDetails, XMLNode?> _get;
    private readonly Action<DiveLogDetails, XMLNode> _set;

    private DetailsField(PropertyInfo property)
    {
        Name = property.Name;
        _get = property.GetMethod!.CreateDelegate<Func<DiveLogDetails, XMLNode?>>();
        _set = property.SetMethod!.CreateDelegate<Action<DiveLogDetails, XMLNode>>();
    }

    /// <summary>All editable fields, in the order of their declaration.</summary>
    public static IReadOnlyList<DetailsField> All { get; } =
    [
        .. typeof(DiveLogDetails).GetProperties()
            .Where(property => property.PropertyType == typeof(XMLNode))
            .OrderBy(property => property.MetadataToken)
            .Select(property => new DetailsField(property)),
    ];

    public string Name { get; }

    /// <summary>The field's text and edit time; fails when details from outside name the field but leave it empty.</summary>
    public XMLNode Of(DiveLogDetails details) => _get(details) ?? throw new InvalidOperationException($"The details hold no {Name}.");

    /// <summary>The field's text and edit time, or none when details from outside leave it empty.</summary>
    public XMLNode? Find(DiveLogDetails details) => _get(details);

    public void Set(DiveLogDetails details, XMLNode node) => _set(details, node);
}
