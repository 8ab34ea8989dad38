namespace Corvane.LogBook.Uddf;

/// <summary>Finds the elements that links name.</summary>
internal static class UDDFImportLinkMatcher
{
    /// <summary>All elements that the links name, in their own order and not that of the links.</summary>
    public static IReadOnlyList<T> MatchLinkToReferenceData<T>(IReadOnlyList<linkType>? links, IReadOnlyList<T>? references)
        where T : ID_TYPE
        => links is null || references is null ? [] : [.. references.Where(reference => IsNamed(links, reference))];

    /// <summary>The first element that one of the links names.</summary>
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
