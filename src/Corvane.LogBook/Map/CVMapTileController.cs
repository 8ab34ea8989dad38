using System.Net;
using SkiaSharp;

namespace Corvane.LogBook.Map;

/// <summary>
/// The tiles of one map. What is in memory shows at once; the rest comes on its own, from the cache or else from the server.
/// Until a tile is there, parts of coarser or finer ones show in its place. For the main thread.
/// </summary>
public sealed class CVMapTileController(PersistentMapTileCache cache)
{
    /// <summary>Above this, tiles that were not shown for the longest time are dropped. Those in view always stay.</summary>
    private const long MostBytes = 48 * 1024 * 1024;

    // Public servers ask for no more at a time.
    private const int MostDownloads = 2;
    private const int MostReads = 8;
    private const int LongestFile = 4 * 1024 * 1024;
    private const int CoarserLevels = 4;
    private const int FinerLevels = 2;

    private static readonly TimeSpan LongestDownload = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan LongDownload = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan TimeToAskAgain = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan TimeToLeaveServerAlone = TimeSpan.FromMinutes(1);
    private static readonly string UserAgent = $"Corvane/{CVCVersion.Version} ({UrlSource.SupportEmail})";

    /// <summary>Limits the downloads of all maps together, as they ask the same server.</summary>
    private static readonly SemaphoreSlim Turns = new(MostDownloads, MostDownloads);

    private readonly Dictionary<MapTile, LoadedTile> _tiles = [];
    private readonly Dictionary<MapTile, CancellationTokenSource> _downloads = [];
    private IReadOnlyList<CVTileBuildParams> _inView = [];
    private IResolveTileUrls? _source;
    private int _reads;
    private long _display;
    private string? _fault;
    private bool _isServerSilent;
    private bool _isServerOverrun;

    /// <summary>More tiles can be shown or asked for: <see cref="DisplayTiles"/> is to be called again.</summary>
    public event Action? Changed;

    /// <summary>Another source begins with an empty map.</summary>
    public IResolveTileUrls? Source
    {
        get => _source;
        set
        {
            RemoveAllTiles();
            (_source, _fault, _isServerSilent, _isServerOverrun) = (value, null, false, false);
            Changed.Raise();
        }
    }

    /// <summary>Tiles are missing, or old, and the server doesn't send them.</summary>
    public bool IsIncomplete => _isServerSilent && IsAnythingMissing;

    /// <summary>Tiles are on their way.</summary>
    public bool IsLoading => _reads > 0 || _downloads.Count > 0;

    internal long BytesInMemory => _tiles.Values.Sum(tile => (long)(tile.Picture?.Bytes ?? 0));

    private bool IsAnythingMissing => _inView.Any(place => _tiles.GetValueOrDefault(place.Tile) is not { IsCurrent: true });

    /// <summary>Answers what there is to draw, from the back to the front, and asks for what is missing.</summary>
    /// <param name="inView">The most important first.</param>
    public IReadOnlyList<MapTilePart> DisplayTiles(IReadOnlyList<CVTileBuildParams> inView)
    {
        _inView = inView;
        _display++;
        foreach (var (tile, _, _, _) in inView)
        {
            if (!_tiles.TryGetValue(tile, out var loaded)) _tiles[tile] = loaded = new();
            loaded.LastDisplay = _display;
        }

        var parts = inView.SelectMany(GetParts).ToList();
        LeaveOthers();
        if (_source is not null) AskForMissing(_source);
        return parts;
    }

    /// <summary>For support: deletes the cache, so that all tiles are downloaded again.</summary>
    public void DebugResetTileCache()
    {
        cache.ClearPersistentStorage();
        Source = _source;
    }

    public void RemoveAllTiles()
    {
        foreach (var download in _downloads.Values.ToList()) download.Cancel();
        _downloads.Clear();
        foreach (var tile in _tiles.Values) tile.Picture?.Release();
        _tiles.Clear();
        _inView = [];
    }

    private IEnumerable<MapTilePart> GetParts(CVTileBuildParams place)
    {
        if (Find(place.Tile) is { } picture) return [new(picture, SKRect.Create(picture.Image.Width, picture.Image.Height), place.X, place.Y, place.Size)];
        return GetPartOfCoarser(place).Concat(GetFiner(place, FinerLevels));
    }

    private IEnumerable<MapTilePart> GetPartOfCoarser(CVTileBuildParams place)
    {
        for (var level = 1; level <= Math.Min(CoarserLevels, place.Tile.Zoom); level++)
        {
            var tile = place.Tile.GetAncestor(level);
            if (Find(tile) is not { } picture) continue;
            var (width, height) = (picture.Image.Width / MathF.ScaleB(1, level), picture.Image.Height / MathF.ScaleB(1, level));
            var (column, row) = (place.Tile.Column - (tile.Column << level), place.Tile.Row - (tile.Row << level));
            return [new(picture, SKRect.Create(column * width, row * height, width, height), place.X, place.Y, place.Size)];
        }

        return [];
    }

    private IEnumerable<MapTilePart> GetFiner(CVTileBuildParams place, int levels)
    {
        var size = place.Size / 2;
        return place.Tile.Quarters
            .Select(quarter => new CVTileBuildParams(quarter, place.X + quarter.Column % 2 * size, place.Y + quarter.Row % 2 * size, size))
            .SelectMany(quarter => Find(quarter.Tile) is not null ? GetParts(quarter) : levels > 1 ? GetFiner(quarter, levels - 1) : []);
    }

    private TilePicture? Find(MapTile tile)
    {
        if (_tiles.GetValueOrDefault(tile) is not { Picture: { } picture } loaded) return null;
        loaded.LastDisplay = _display;
        return picture;
    }

    private void LeaveOthers()
    {
        foreach (var (tile, download) in _downloads.Where(download => _tiles[download.Key].LastDisplay != _display).ToList())
        {
            download.Cancel();
            _downloads.Remove(tile);
        }

        var bytes = BytesInMemory;
        foreach (var (tile, loaded) in _tiles.Where(tile => tile.Value.LastDisplay != _display).OrderBy(tile => tile.Value.LastDisplay).ToList())
        {
            if (loaded.Picture is not null && bytes <= MostBytes) continue;
            bytes -= loaded.Picture?.Bytes ?? 0;
            loaded.Picture?.Release();
            _tiles.Remove(tile);
        }
    }

    private void AskForMissing(IResolveTileUrls source)
    {
        var mayDownload = !_isServerOverrun;
        foreach (var (tile, _, _, _) in _inView)
        {
            var loaded = _tiles[tile];
            // A tile is downloaded only once the cache was asked for all that matter more: one of these may be missing, too.
            mayDownload &= loaded.IsRead;
            if (loaded.IsCurrent || loaded.IsAsked) continue;
            if (!loaded.IsRead && _reads < MostReads) _ = Read(tile, loaded, source);
            else if (mayDownload && _downloads.Count < MostDownloads) _ = Download(tile, loaded, source);
        }
    }

    /// <summary>Reads a tile from the cache, or a coarser one when it isn't there.</summary>
    private async Task Read(MapTile tile, LoadedTile loaded, IResolveTileUrls source)
    {
        _reads++;
        loaded.IsAsked = true;
        var prefix = source.GetTileFrameworkKeyPrefix();
        var levels = Enumerable.Range(1, Math.Min(CoarserLevels, tile.Zoom)).TakeWhile(level => _tiles.GetValueOrDefault(tile.GetAncestor(level))?.Picture is null).Count();
        var (found, picture, isOld) = await Task.Run(() => ReadNearest(tile, levels, prefix));
        _reads--;
        (loaded.IsAsked, loaded.IsRead) = (false, true);
        if (picture is not null) Keep(found, picture, isCurrent: !isOld, source);
        Changed.Raise();
    }

    private (MapTile Tile, TilePicture? Picture, bool IsOld) ReadNearest(MapTile tile, int coarserLevels, string prefix)
    {
        for (var level = 0; level <= coarserLevels; level++)
        {
            var candidate = tile.GetAncestor(level);
            var key = candidate.GetTileKey(prefix);
            if (cache.TryLoad(key, out var isOld) is not { } file) continue;
            if (TilePicture.Decode(file) is { } picture) return (candidate, picture, isOld);
            cache.Remove(key);
        }

        return (tile, null, true);
    }

    private async Task Download(MapTile tile, LoadedTile loaded, IResolveTileUrls source)
    {
        using var gone = new CancellationTokenSource();
        _downloads[tile] = gone;
        loaded.IsAsked = true;
        Uri? address = null;
        try
        {
            address = source.GetWebRequestForTile(tile);
            var fetch = Fetch(address, tile.GetTileKey(source.GetTileFrameworkKeyPrefix()), gone.Token);
            await Task.WhenAny(fetch, Task.Delay(LongDownload, MachinePorts.Clock, gone.Token));
            var isLate = !fetch.IsCompleted;
            if (isLate && !gone.IsCancellationRequested)
            {
                _isServerSilent = true;
                Changed.Raise();
            }

            Keep(tile, await fetch, isCurrent: true, source);
            if (!isLate) (_isServerSilent, _fault) = (false, null);
            loaded.IsAsked = false;
            if (!IsAnythingMissing) _ = Task.Run(cache.Sweep);
        }
        catch (Exception ex)
        {
            if (gone.IsCancellationRequested) loaded.IsAsked = false;
            else TakeFault(ex, address, loaded);
        }
        finally
        {
            if (_downloads.GetValueOrDefault(tile) == gone) _downloads.Remove(tile);
            gone.Cancel();
        }

        Changed.Raise();
    }

    private async Task<TilePicture> Fetch(Uri address, string key, CancellationToken cancellation)
    {
        byte[] file;
        await Turns.WaitAsync(cancellation).ConfigureAwait(false);
        try
        {
            file = await Web.Fetch(address, LongestFile, UserAgent, LongestDownload, cancellation).ConfigureAwait(false);
        }
        finally
        {
            Turns.Release();
        }

        // A network that wants to be logged into answers with a page of its own, and says that all is well.
        var picture = TilePicture.Decode(file) ?? throw new InvalidDataException("This is no picture.");
        await cache.Save(key, file).ConfigureAwait(false);
        return picture;
    }

    private void TakeFault(Exception fault, Uri? address, LoadedTile loaded)
    {
        // Without a network every tile fails in the same way, which is logged only once.
        if (fault.Message != _fault) LogManager.Trace($"No map tile from {address?.WithoutQuery()}: {fault.Message}", LogManager.LOGLEVEL.WARNING);
        (_isServerSilent, _fault) = (true, fault.Message);
        _ = After(TimeToAskAgain, () => loaded.IsAsked = false);
        if (fault is not HttpRequestException { StatusCode: HttpStatusCode.TooManyRequests or HttpStatusCode.ServiceUnavailable }) return;
        _isServerOverrun = true;
        _ = After(TimeToLeaveServerAlone, () => _isServerOverrun = false);
    }

    private async Task After(TimeSpan time, Action change)
    {
        await Task.Delay(time, MachinePorts.Clock);
        change();
        Changed.Raise();
    }

    private void Keep(MapTile tile, TilePicture picture, bool isCurrent, IResolveTileUrls source)
    {
        if (source != _source)
        {
            picture.Release();
            return;
        }

        if (!_tiles.TryGetValue(tile, out var loaded)) _tiles[tile] = loaded = new();
        loaded.Picture?.Release();
        (loaded.Picture, loaded.IsCurrent, loaded.IsRead) = (picture, isCurrent, true);
    }

    private sealed class LoadedTile
    {
        public TilePicture? Picture { get; set; }

        /// <summary>The picture is not so old that the server might have another one.</summary>
        public bool IsCurrent { get; set; }

        /// <summary>The cache was asked for this tile, whether it had it or not.</summary>
        public bool IsRead { get; set; }

        /// <summary>Cache or server were asked, and are not to be asked again yet.</summary>
        public bool IsAsked { get; set; }

        /// <summary>When it was last seen, by <see cref="_display"/>.</summary>
        public long LastDisplay { get; set; }
    }
}
