namespace Corvane.Dives;

/// <summary>
/// Geohashes: each is the name of a cell on the map, and its beginning that of a larger cell around it. Five bits make a
/// character, and each bit says in which half the place lies, east or west and north or south by turns.
/// </summary>
public static class GeoHasher
{
    private const string _base32 = "0123456789bcdefghjkmnpqrstuvwxyz";
    private const int BitsInCharacter = 5;
    private const int LongestHash = 12;

    private static readonly BoundingBox Earth = new(-90, -180, 90, 180);

    /// <summary>The cells around a cell: how many cells to the north and to the east they lie.</summary>
    private static readonly (CardinalDirection Direction, int North, int East)[] Around =
    [
        (CardinalDirection.North, 1, 0),
        (CardinalDirection.NorthWest, 1, -1),
        (CardinalDirection.NorthEast, 1, 1),
        (CardinalDirection.East, 0, 1),
        (CardinalDirection.South, -1, 0),
        (CardinalDirection.SouthWest, -1, -1),
        (CardinalDirection.SouthEast, -1, 1),
        (CardinalDirection.West, 0, -1),
    ];

    /// <param name="precision">The number of characters. With seven, a cell is some 150 metres wide.</param>
    public static string Encode(double latitude, double longitude, int precision)
    {
        if (latitude is < -90 or > 90) throw new ArgumentOutOfRangeException(nameof(latitude), "latitude must be between -90 and 90.");
        if (longitude is < -180 or > 180) throw new ArgumentOutOfRangeException(nameof(longitude), "longitude must be between -180 and 180.");
        var hash = new char[Math.Max(0, precision)];
        var (cell, bit) = (Earth, 0);
        for (var i = 0; i < hash.Length; i++)
        {
            var character = 0;
            for (var end = bit + BitsInCharacter; bit < end; bit++)
            {
                var (middleLatitude, middleLongitude) = CentreOf(cell);
                var isUpper = IsLongitude(bit) ? longitude > middleLongitude : latitude > middleLatitude;
                cell = HalfOf(cell, bit, isUpper);
                character = character * 2 + (isUpper ? 1 : 0);
            }

            hash[i] = _base32[character];
        }

        return new(hash);
    }

    /// <summary>The middle of the cell.</summary>
    public static (double Latitude, double Longitude) Decode(string geohash) => CentreOf(GetBoundingBox(geohash));

    /// <summary>A character that no geohash has counts as the last one of the alphabet.</summary>
    public static BoundingBox GetBoundingBox(string geohash)
    {
        var cell = Earth;
        for (var bit = 0; bit < geohash.Length * BitsInCharacter; bit++)
        {
            var character = _base32.IndexOf(geohash[bit / BitsInCharacter], StringComparison.Ordinal);
            cell = HalfOf(cell, bit, (character >> (BitsInCharacter - 1 - bit % BitsInCharacter) & 1) == 1);
        }

        return cell;
    }

    public static string North(string geohash) => Neighbour(geohash, 1, 0);

    public static string South(string geohash) => Neighbour(geohash, -1, 0);

    public static string East(string geohash) => Neighbour(geohash, 0, 1);

    public static string West(string geohash) => Neighbour(geohash, 0, -1);

    public static IReadOnlyDictionary<CardinalDirection, string> CreateNeighbors(string geohash)
        => Around.ToDictionary(cell => cell.Direction, cell => Neighbour(geohash, cell.North, cell.East));

    /// <summary>The eight cells around this one.</summary>
    public static IReadOnlyList<string> GetNeighbors(string geohash)
    {
        ArgumentException.ThrowIfNullOrEmpty(geohash);
        if (geohash.Length > LongestHash) throw new ArgumentException("geohash length > 12", nameof(geohash));
        return [.. Around.Select(cell => Neighbour(geohash, cell.North, cell.East))];
    }

    private static bool IsLongitude(int bit) => bit % 2 == 0;

    private static (double Latitude, double Longitude) CentreOf(BoundingBox cell) => ((cell.MinLat + cell.MaxLat) / 2, (cell.MinLon + cell.MaxLon) / 2);

    private static BoundingBox HalfOf(BoundingBox cell, int bit, bool isUpper)
    {
        var (latitude, longitude) = CentreOf(cell);
        return (IsLongitude(bit), isUpper) switch
        {
            (true, true) => cell with { MinLon = longitude },
            (true, false) => cell with { MaxLon = longitude },
            (false, true) => cell with { MinLat = latitude },
            (false, false) => cell with { MaxLat = latitude },
        };
    }

    private static string Neighbour(string geohash, int north, int east)
    {
        var cell = GetBoundingBox(geohash);
        var (latitude, longitude) = CentreOf(cell);
        return Encode(
            GoRound(latitude + north * (cell.MaxLat - cell.MinLat), Earth.MaxLat),
            GoRound(longitude + east * (cell.MaxLon - cell.MinLon), Earth.MaxLon),
            geohash.Length);
    }

    /// <summary>Beyond the edge of the map its other end begins.</summary>
    private static double GoRound(double degrees, double edge) => degrees > edge ? degrees - 2 * edge : degrees < -edge ? degrees + 2 * edge : degrees;
}
