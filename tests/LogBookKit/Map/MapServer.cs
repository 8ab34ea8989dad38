using System.Globalization;
using System.Net;
using System.Text;
using Newtonsoft.Json.Linq;

namespace Corvane.TestKit;

/// <summary>
/// The services behind the map, on this machine: any tile of a made-up sea chart, and a place search. They fail on
/// demand as real ones do. While it lives, the network ends at this machine.
/// </summary>
public sealed class MapServer : IDisposable
{
    public const string Key = "0123456789abcdef0123456789abcdef";

    private const int MostPlaces = 4;
    private readonly HttpListener _listener;
    private readonly CancellationTokenSource _end = new();
    private readonly List<string> _requests = [];

    /// <param name="port">0 is any that is free.</param>
    public MapServer(int port = 0)
    {
        (_listener, Address) = FileServer.Listen(port);
        _ = Serve();
        Web.UseHandler(new ThisMachineOnly());
    }

    public Uri Address { get; }

    public string StreetTiles => $"{Address}street";

    public string SatelliteTiles => $"{Address}tiles/satellite-v2/";

    public string PlaceSearch => $"{Address}v1";

    public ServerMood TileMood { get; set; }

    public ServerMood PlaceMood { get; set; }

    /// <summary>How long a slow answer takes.</summary>
    public TimeSpan Delay { get; set; } = TimeSpan.FromSeconds(10);

    /// <summary>Tiles to serve in place of the drawn ones: "ZOOM/COLUMN/ROW.png".</summary>
    public string? TileFolder { get; set; }

    public IList<PlayedPlace> Places { get; } =
    [
        new("Ras Mohammed National Park", 27.7311, 34.2511, "South Sinai", "Egypt", "EG"),
        new("Sharm El Sheikh", 27.9158, 34.3300, "South Sinai", "Egypt", "EG") { Box = [34.24, 27.84, 34.44, 28.04] },
        new("Dahab", 28.5091, 34.5136, "South Sinai", "Egypt", "EG") { Box = [34.48, 28.46, 34.55, 28.58] },
        new("Kihei", 20.7644, -156.4450, "Hawaii", "United States", "US"),
        new("Monterey", 36.6002, -121.8947, "California", "United States", "US"),
        new("Sydney", -33.8688, 151.2093, "New South Wales", "Australia", "AU") { Box = [150.52, -34.12, 151.34, -33.58] },
        new("Taveuni", -16.8500, 179.9700, "Northern", "Fiji", "FJ"),
    ];

    /// <summary>What was asked for, with all that stands behind the path.</summary>
    public IReadOnlyList<string> Requests
    {
        get
        {
            lock (_requests) return [.. _requests];
        }
    }

    /// <summary>As the application finds these services in its "deployment.json".</summary>
    public IReadOnlyDictionary<string, string> Deployment => new Dictionary<string, string>
    {
        ["StreetTiles"] = StreetTiles,
        ["SatelliteTiles"] = SatelliteTiles,
        ["SatelliteTilesKey"] = Key,
        ["SatelliteTilesCredit"] = "© Corvane's test kit",
        ["PlaceSearch"] = PlaceSearch,
        ["PlaceSearchKey"] = Key,
    };

    public void Dispose()
    {
        _end.Cancel();
        _listener.Close();
        Web.UseHandler(new NoNetwork());
    }

    private async Task Serve()
    {
        try
        {
            while (true) _ = Answer(await _listener.GetContextAsync());
        }
        catch (Exception ex) when (ex is HttpListenerException or ObjectDisposedException)
        {
            // It was turned off.
        }
    }

    private async Task Answer(HttpListenerContext exchange)
    {
        try
        {
            var address = exchange.Request.Url!;
            lock (_requests) _requests.Add(address.PathAndQuery);
            var isTile = !address.AbsolutePath.StartsWith("/v1/", StringComparison.Ordinal);
            var mood = isTile ? TileMood : PlaceMood;
            if (mood is ServerMood.Slow or ServerMood.Silent) await Task.Delay(mood == ServerMood.Slow ? Delay : Timeout.InfiniteTimeSpan, _end.Token);
            var (status, type, content) = mood switch
            {
                ServerMood.Refuses => Page(401, "Who are you?"),
                ServerMood.Overrun => Page(429, "Not so fast."),
                ServerMood.Fails => Page(500, "Something is broken."),
                ServerMood.Closed => Page(503, "Come back later."),
                ServerMood.LoginPage => Page(200, "Marina Wi-Fi: please log in."),
                _ => isTile ? Tile(address.AbsolutePath) : (200, "application/json", Find(exchange.Request)),
            };
            if (mood == ServerMood.Half) content = content[..(content.Length / 2)];
            (exchange.Response.StatusCode, exchange.Response.ContentType) = (status, type);
            await exchange.Response.OutputStream.WriteAsync(content, _end.Token);
            exchange.Response.Close();
        }
        catch (Exception ex) when (ex is HttpListenerException or ObjectDisposedException or OperationCanceledException)
        {
            // Who asked has gone, or the server has been turned off.
        }
    }

    private static (int Status, string Type, byte[] Content) Page(int status, string text)
        => (status, "text/html", Encoding.UTF8.GetBytes($"<html><body>{text}</body></html>"));

    private (int Status, string Type, byte[] Content) Tile(string path)
    {
        var isSatellite = path.EndsWith(".jpg", StringComparison.Ordinal);
        int[] numbers = [.. path.Split('/', '.').SkipLast(1).TakeLast(3).Select(part => int.TryParse(part, CultureInfo.InvariantCulture, out var number) ? number : -1)];
        if (numbers is not [>= 0 and <= 22 and var zoom, >= 0 and var column, >= 0 and var row] || Math.Max(column, row) >> zoom > 0) return Page(404, "There is no such tile.");
        if (TileFolder is null) return (200, isSatellite ? "image/jpeg" : "image/png", DrawnTile.Draw(zoom, column, row, isSatellite));
        var file = Path.Combine(TileFolder, $"{zoom}", $"{column}", $"{row}.png");
        return File.Exists(file) ? (200, "image/png", File.ReadAllBytes(file)) : Page(404, "There is no such tile.");
    }

    /// <summary>Finds places by a part of their name, or the one nearest to a position.</summary>
    private byte[] Find(HttpListenerRequest request)
    {
        var query = request.QueryString["query"] ?? "";
        var found = request.Url!.AbsolutePath.EndsWith("/reverse", StringComparison.Ordinal) && query.Split(',') is [var latitude, var longitude]
            ? Places.OrderBy(place => Math.Pow(place.Latitude - Number(latitude), 2) + Math.Pow(place.Longitude - Number(longitude), 2))
            : Places.Where(place => $"{place.Name} {place.Region} {place.Country}".Contains(query, StringComparison.OrdinalIgnoreCase));
        var answer = new JObject
        {
            ["data"] = new JArray(found.Take(MostPlaces).Select(place => new JObject
            {
                ["latitude"] = place.Latitude,
                ["longitude"] = place.Longitude,
                ["label"] = $"{place.Name}, {place.Country}",
                ["name"] = place.Name,
                ["type"] = "locality",
                ["number"] = null,
                ["confidence"] = 0.8,
                ["region"] = place.Region,
                ["country"] = place.Country,
                ["country_code"] = place.CountryCode,
                ["bbox_module"] = place.Box is { } box ? new JArray(box) : new JArray(),
            })),
        };
        return Encoding.UTF8.GetBytes(answer.ToString());
    }

    private static double Number(string text) => double.Parse(text, CultureInfo.InvariantCulture);
}
