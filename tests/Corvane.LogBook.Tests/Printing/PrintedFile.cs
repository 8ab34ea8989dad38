using System.Diagnostics;
using System.Text.RegularExpressions;
using PdfSharp.Drawing;

namespace Corvane.LogBook.Tests.Printing;

/// <summary>A printed document as other programs see it.</summary>
internal sealed record PrintedFile(string Path)
{
    /// <summary>Every white space is one blank.</summary>
    /// <param name="area">In points from the page's top left corner; none is the whole page.</param>
    public string ReadText(int page = 1, XRect? area = null)
    {
        string[] part = area is { } crop
            ? ["-x", $"{Math.Floor(crop.X)}", "-y", $"{Math.Floor(crop.Y)}", "-W", $"{Math.Ceiling(crop.Width) + 1}", "-H", $"{Math.Ceiling(crop.Height) + 1}"]
            : [];
        return Regex.Replace(Ask("pdftotext", ["-r", "72", "-f", $"{page}", "-l", $"{page}", .. part, Path, "-"]), @"\s+", " ").Trim();
    }

    public string Ask(string program, params string[] arguments)
    {
        using var process = Process.Start(new ProcessStartInfo(program, arguments) { RedirectStandardOutput = true })!;
        var output = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        Assert.Equal(0, process.ExitCode);
        return output;
    }
}
