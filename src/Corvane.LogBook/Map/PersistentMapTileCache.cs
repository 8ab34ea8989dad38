using System.Net;

namespace Corvane.LogBook.Map;

/// <summary>The tiles that have come so far, each a file as its server sent it. They stay when there is no network.</summary>
public sealed class PersistentMapTileCache(string? folder = null)
{
    private static readonly TimeSpan CacheExpiryPeriod = TimeSpan.FromDays(30);

    private readonly string _folder = folder ?? Path.Combine(PersistentData.Folder, "Location", "TileCache");
    private bool _isSwept;

    /// <summary>The file of a tile.</summary>
    /// <param name="isOld">The server may have another one by now.</param>
    public byte[]? TryLoad(string key, out bool isOld)
    {
        isOld = true;
        try
        {
            var file = new FileInfo(GetPath(key));
            if (!file.Exists) return null;
            isOld = IsOld(file);
            return PatientFile.ReadBytes(file.FullName).ValueOrDefault;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    public async Task Save(string key, byte[] file)
    {
        try
        {
            Directory.CreateDirectory(_folder);
            // The file is never half-written, but not forced onto the disk: a tile that is lost is downloaded again.
            await WholeFile.ReplaceAsync(GetPath(key), beside => File.WriteAllBytesAsync(beside, file)).ConfigureAwait(false);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"A map tile is not kept: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    public void Remove(string key) => Try(() => PatientFile.Delete(GetPath(key)));

    /// <summary>Deletes old tiles and half-written files, but only at the first call.</summary>
    public void Sweep() => Try(() =>
    {
        if (Interlocked.Exchange(ref _isSwept, true)) return;
        WholeFile.RemoveLeftovers(_folder);
        foreach (var file in new DirectoryInfo(_folder).EnumerateFiles().Where(IsOld)) file.Delete();
    });

    public void ClearPersistentStorage() => Try(() => PatientFile.Delete(_folder));

    internal string GetPath(string key) => Path.Combine(_folder, WebUtility.UrlEncode(key));

    private static bool IsOld(FileInfo file) => MachinePorts.Clock.GetUtcNow() - file.LastWriteTimeUtc >= CacheExpiryPeriod;

    private static void Try(Action change)
    {
        try
        {
            change();
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"The cache of map tiles: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }
}
