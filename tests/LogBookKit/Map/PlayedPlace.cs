namespace Corvane.TestKit;

/// <summary>A place that the map services know.</summary>
public sealed record PlayedPlace(string Name, double Latitude, double Longitude, string Region = "", string Country = "", string CountryCode = "")
{
    /// <summary>West, south, east, north.</summary>
    public double[]? Box { get; init; }
}
