using System.Globalization;
using System.Xml;

namespace Corvane.LogBook.Uddf;

internal static class UDDFFormatHelpers
{
    /// <summary>What this application and its older installations call themselves in their files.</summary>
    public const string GeneratorName = "Corvane Cloud Desktop";

    private static readonly UddfClass Root = UddfClass.Of(typeof(uddf));

    public static uddf ReadDocument(ReadOnlySpan<byte> document) => ReadDocument(document, withSamples: true);

    /// <summary>Reads the document without the values that only samples need.</summary>
    public static uddf ReadOutline(ReadOnlySpan<byte> document) => ReadDocument(document, withSamples: false);

    /// <summary>The key of a dive: its id in the file, and its start in Unix seconds.</summary>
    public static string GenerateLogId(string? id, DateTime start) => string.Create(CultureInfo.InvariantCulture, $"{id}-{start.ToUnixTimeStamp()}");

    public static bool IsOfOlderInstallation(uddf document) => document.generator?.name == GeneratorName;

    private static unsafe uddf ReadDocument(ReadOnlySpan<byte> document, bool withSamples)
    {
        try
        {
            fixed (byte* start = document)
            {
                using var reader = new UddfReader(new UnmanagedMemoryStream(start, document.Length), withSamples);
                return (uddf)Root.Read(reader)!;
            }
        }
        catch (XmlException ex)
        {
            throw UDDFFormatErrors.WrapXmlError(ex);
        }
    }
}
