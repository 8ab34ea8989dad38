using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Exchange;

/// <summary>Where an export goes: a folder, or the file that the diver chose when there is only one.</summary>
internal sealed class ExportTarget(string path, bool isFolder)
{
    private const string EXPORT_LAST_SAVED_KEY = "ExportLastSavedPath";

    /// <summary>Names that this export has given. Many systems take upper and lower case for the same.</summary>
    private readonly HashSet<string> _names = new(StringComparer.OrdinalIgnoreCase);

    private readonly string _folder = isFolder ? path : System.IO.Path.GetDirectoryName(path)!;

    public string Path => path;

    /// <summary>Asks the diver where the export shall go; none when the diver cancels.</summary>
    /// <param name="isFolder">There will be several files.</param>
    /// <param name="key">Key of the preference that remembers the folder.</param>
    public static async Task<ExportTarget?> Choose(IReadOnlyList<DiveLog> dives, IReadOnlyList<string> extensions, bool isFolder, string key = EXPORT_LAST_SAVED_KEY)
    {
        var start = FileExportUtil.GetStartingFileExportDirectory(key);
        var proposal = SafeFileName.FromText($"{GetName(dives)}.{extensions[0]}");
        var choice = isFolder
            ? await CVCFileBrowser.OpenFolderPanelAsync("file/save_path", start)
            : await CVCFileBrowser.SaveFilePanelAsync(System.IO.Path.Combine(start, proposal), extensions, "dive_list/dives");
        if (choice.IsCanceled) return null;
        var target = new ExportTarget(choice.Path, isFolder);
        FileExportUtil.UpdateStartingFileExportDirectory(key, target._folder);
        return target;
    }

    /// <summary>Names a file with all of these dives: after the only one, or by how many there are and when they were.</summary>
    public static string GetName(IReadOnlyList<DiveLog> dives)
    {
        if (dives is [var only]) return DiveLogFileNameUtils.GetExportName(only);
        var days = new[] { dives.Min(dive => dive.DiveLogDetails.DiveDate), dives.Max(dive => dive.DiveLogDetails.DiveDate) }
            .Select(date => date.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture)).Distinct();
        return LocalizeHelper.Format("file/f_name_of_dives_0_1", dives.Count, string.Join(" - ", days));
    }

    /// <summary>The path for the next file, which has this name unless the diver chose one.</summary>
    public string GetPath(string name) => isFolder ? GetPathInFolder(name) : path;

    /// <summary>The path for a file that has this name in any case. No other file of the same export gets it.</summary>
    public string GetPathInFolder(string name)
    {
        name = SafeFileName.FromText(name);
        var (stem, extension) = (System.IO.Path.GetFileNameWithoutExtension(name), System.IO.Path.GetExtension(name));
        for (var number = 2; !_names.Add(name); number++) name = $"{stem} ({number}){extension}";
        return FileUtil.GetUnlockedPath(System.IO.Path.Combine(_folder, name));
    }
}
