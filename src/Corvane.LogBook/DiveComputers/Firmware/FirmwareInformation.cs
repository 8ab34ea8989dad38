namespace Corvane.LogBook.DiveComputers;

/// <summary>A firmware that the maker offers.</summary>
/// <param name="Language">Of the dive computer's menus, in English.</param>
/// <param name="Uri">Of the image; none when the catalogue has no proper address.</param>
public sealed record FirmwareInformation(string ProductName, string Language, Uri? Uri, int Version, Uri? ReleaseNotesURI, string SupportURL);
