namespace Corvane.LogBook.Uddf;

/// <summary>Finds the elements that links name.</summary>
internal static class UDDFImportLinkMatcher
{
    /// <summary>In the order of the elements.</summary>
    public static IReadOnlyList<T> MatchLinkToReferenceData<T>(IReadOnlyList<linkType>? links, IReadOnlyList<T>? references)
        where T : ID_TYPE
        => links is null || references is null ? [] : [.. references.Where(reference => IsNamed(links, reference))];

    /// <summary>The first of them.</summary>
    public static T? MatchLinkToReferencedData<T>(IReadOnlyList<linkType>? links, IReadOnlyList<T>? references)
        where T : ID_TYPE
        => links is null ? null : references?.FirstOrDefault(reference => IsNamed(links, reference));

    private static bool IsNamed(IReadOnlyList<linkType> links, ID_TYPE reference)
    {
        if (reference.id is null) return false;
        foreach (var link in links)
            if (link.@ref == reference.id) return true;
        return false;
    }
}
