namespace Corvane.LogBook.Exchange;

/// <summary>The files among what a diver dropped, and in the folders among it.</summary>
internal static class DroppedFiles
{
    /// <param name="isWanted">Chooses among the files in folders. A file that was dropped itself is always taken.</param>
    public static IReadOnlyList<string> Find(IEnumerable<string> paths, Predicate<string> isWanted)
    {
        var visited = new HashSet<string>();
        return [.. paths.SelectMany(path => Directory.Exists(path) ? FilesIn(path).Order(StringComparer.Ordinal) : Enumerable.Repeat(path, 1))];

        IEnumerable<string> FilesIn(string folder)
        {
            // A link may lead to a folder above it, and the search would never end.
            if (!visited.Add(RealPath(folder))) return [];
            var options = new EnumerationOptions();
            return Directory.EnumerateFiles(folder, "*", options).Where(file => isWanted(file))
                .Concat(Directory.EnumerateDirectories(folder, "*", options).SelectMany(FilesIn));
        }
    }

    /// <param name="extensions">Without their dot.</param>
    public static bool HasExtension(string path, string[] extensions)
        => extensions.Contains(Path.GetExtension(path).TrimStart('.'), StringComparer.OrdinalIgnoreCase);

    /// <summary>The folder's path with all links resolved.</summary>
    private static string RealPath(string folder)
    {
        if (Path.GetDirectoryName(folder) is not { } parent) return folder;
        var directory = new DirectoryInfo(Path.Combine(RealPath(parent), Path.GetFileName(folder)));
        return directory.ResolveLinkTarget(returnFinalTarget: true) is { } target ? RealPath(target.FullName) : directory.FullName;
    }
}
