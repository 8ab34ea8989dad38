namespace Corvane.LogBook.Cloud;

/// <summary>One installer that the maker offers. What its entry doesn't tell is none.</summary>
internal sealed record CloudAppUpdateInformation(Version? Version, string Description, Uri? InstallerPath, Uri? ReleaseNotesURI);
