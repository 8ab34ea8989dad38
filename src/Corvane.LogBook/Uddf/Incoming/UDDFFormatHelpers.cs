using System.Globalization;

namespace Corvane.LogBook.Uddf;

internal static class UDDFFormatHelpers
{
    /// <summary>What this application and its older installations call themselves in their files.</summary>
    public const string GeneratorName = "Corvane Cloud Desktop";

    private static readonly UddfClass Root = UddfClass.Of(typeof(uddf));

    public static uddf ReadDocument(byte[] document) => UDDFFormatErrors.Wrap(() =>
    {
        using var reader = new UddfReader(new MemoryStream(document));
        return (uddf)Root.Read(reader)!;
    });

    /// <summary>The key of a dive: its id in the file, and its start in Unix seconds.</summary>
    public static string GenerateLogId(string? id, DateTime start) => string.Create(CultureInfo.InvariantCulture, $"{id}-{start.ToUnixTimeStamp()}");

    public static bool IsOfOlderInstallation(uddf document) => document.generator?.name == GeneratorName;
}
