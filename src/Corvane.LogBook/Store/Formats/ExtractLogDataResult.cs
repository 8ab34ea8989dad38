using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>A raw log as a file again. Both names come from outside: only <see cref="SafeFileName"/> makes them a part of a path.</summary>
internal sealed record ExtractLogDataResult(byte[] DataFileBytes, string SourceFileName, string SuggestedFileName)
{
    /// <summary>File name for a log that has none of its own.</summary>
    internal static string NameOf(DiveLog dive)
    {
        var start = DateTime.UnixEpoch.AddSeconds(dive.DiveLogHeader.Timestamp);
        return string.Create(
            CultureInfo.InvariantCulture,
            $"{DiveLogProductUtil.FriendlyProductName(dive.FinalLog)}[{DiveLogSerialNumberUtil.GetSerialNumber(dive)}]"
                + $"[{DiveLogMetaDataResolver.GetDiveNumber(dive)}]{start:yyyy-MM-dd HH-mm-ss}");
    }
}
