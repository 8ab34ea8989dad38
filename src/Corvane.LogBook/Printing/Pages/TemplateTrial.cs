using System.Diagnostics;
using Corvane.Dives;

namespace Corvane.LogBook.Printing;

/// <summary>
/// Prints a dive on a template from elsewhere, in a process of its own. The PDF library trusts its files: there are some that end
/// the process, keep it busy for ever or fill the memory.
/// </summary>
public static class TemplateTrial
{
    /// <summary>Starts the program for a trial only. The path of the template follows it.</summary>
    public const string Argument = "--try-template";

    /// <summary>In bytes. A page with its fonts and pictures has a few million.</summary>
    private const long MostMemory = 512 << 20;

    /// <summary>A third of what the printing threads have, so that a template that passes the trial is safe there.</summary>
    private const int StackSize = 512 << 10;

    /// <summary>Exit codes from here on are a <see cref="PdfTemplateFault"/>. Lower ones are those of a process that was ended.</summary>
    private const int FirstFault = 200;

    /// <summary>Counted in processor time, so that no template fails because the machine is busy.</summary>
    private static readonly TimeSpan MostTime = TimeSpan.FromSeconds(10);

    /// <summary>Fails with a <see cref="PdfTemplateException"/> when the file cannot serve as a template.</summary>
    public static async Task Try(string path, CancellationToken cancellation)
    {
        var folder = Directory.CreateTempSubdirectory("corvane-");
        try
        {
            await Try(path, folder.FullName, cancellation);
        }
        finally
        {
            folder.Delete(recursive: true);
        }
    }

    /// <summary>Tries a template just before a print. Fails with a <see cref="PdfTemplateException"/>, too.</summary>
    /// <param name="folder">Gets what is to be printed on: a copy, as the file itself may change at any time.</param>
    /// <returns>The copy.</returns>
    public static async Task<string> Try(string path, string folder, CancellationToken cancellation)
    {
        var copy = Path.Combine(folder, "template.pdf");
        try
        {
            if (FileUtil.IsEmpty(path) || new FileInfo(path).Length > MostMemory) throw new PdfTemplateException(PdfTemplateFault.Unreadable, path);
            PatientFile.Copy(path, copy);
            // A copy that is read-only like its file could not be deleted everywhere.
            File.SetAttributes(copy, FileAttributes.Normal);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            throw PdfTemplateException.Of(path, ex);
        }

        if (await FindFault(copy, cancellation) is { } fault) throw new PdfTemplateException(fault, path);
        return copy;
    }

    /// <summary>Runs the trial, in the process that was started for it.</summary>
    /// <returns>Its exit code.</returns>
    public static int Run(string path)
    {
        // Until it has come to its end: a trial that breaks off is none that was passed.
        PdfTemplateFault? fault = PdfTemplateFault.Unreadable;
        var trial = new Thread(() => fault = Print(path), StackSize) { IsBackground = true };
        trial.Start();
        while (!trial.Join(TimeSpan.FromMilliseconds(100)))
        {
            if (Environment.CpuUsage.TotalTime > MostTime) return FirstFault + (int)PdfTemplateFault.Unreadable;
        }

        return fault is { } found ? FirstFault + (int)found : 0;
    }

    private static async Task<PdfTemplateFault?> FindFault(string path, CancellationToken cancellation)
    {
        if (MachinePorts.OwnProgram is not [var program, .. var arguments]) return Print(path);
        var start = new ProcessStartInfo(program, [.. arguments, Argument, path]) { CreateNoWindow = true, RedirectStandardError = true };
        start.Environment["DOTNET_GCHeapHardLimit"] = $"{MostMemory:X}";
        using var process = Process.Start(start)!;
        // A process that crashes writes a long report, and doesn't end until somebody has read it.
        process.BeginErrorReadLine();
        try
        {
            await process.WaitForExitAsync(cancellation);
        }
        catch (OperationCanceledException)
        {
            process.Kill();
            // Until the process has ended, its files can't be deleted.
            await process.WaitForExitAsync(CancellationToken.None);
            throw;
        }

        var fault = (PdfTemplateFault)(process.ExitCode - FirstFault);
        return process.ExitCode == 0 ? null : Enum.IsDefined(fault) ? fault : PdfTemplateFault.Unreadable;
    }

    private static DiveLog MakeDive() => new()
    {
        DiveID = "1", DiveLogHeader = new(), DiveLogFooter = new(), FinalLog = new(), DiveLogDetails = new("1") { Site = new("Reef"), Notes = new("A turtle") },
        DiveLogSamples = [.. Enumerable.Range(0, 60).Select(minute => new DiveLogSample { TimeSinceStartInSeconds = 60 * minute, Depth = minute % 30 })],
    };

    /// <summary>Prints a made-up dive on the template, with every step of a real print.</summary>
    private static PdfTemplateFault? Print(string path)
    {
        try
        {
            using var printer = new PdfWriterDiveLogPdfPrinter();
            printer.Open(path, path + ".printed");
            printer.AddDiveLogPrintingModelToDocument(DiveLogPrintingModelFactory.BuildDiveLogPrintingModel(MakeDive()), 0);
            printer.Close();
            return null;
        }
        catch (PdfTemplateException refusal)
        {
            return refusal.Fault;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Nothing can be printed on the template: {ex}", LogManager.LOGLEVEL.WARNING);
            return PdfTemplateFault.Unreadable;
        }
    }
}
