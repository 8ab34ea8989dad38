namespace Corvane.Dives;

/// <summary>A dive that the diver can choose to download.</summary>
public sealed record ManifestRecordDto(ManifestRecord ManifestRecord, string DialogBoxName, string FileName, bool DownloadedPreviously);

/// <summary>The dives that the diver can choose to download, with or without those that the log book has already.</summary>
public sealed record ManifestCheckboxListVo(IReadOnlyList<ManifestRecordDto> ManifestRecordDtos)
{
    public IEnumerable<ManifestRecordDto> Offered(bool withExistingDives)
        => ManifestRecordDtos.Where(dive => withExistingDives || !dive.DownloadedPreviously);
}
