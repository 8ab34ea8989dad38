namespace Corvane.LogBook.Cloud;

/// <summary>What became of a file that was to be put into the cloud.</summary>
/// <param name="Key">By what name it lies there.</param>
/// <param name="Failure">None when it does.</param>
internal sealed record CloudUpload(string Key, string? Failure);
