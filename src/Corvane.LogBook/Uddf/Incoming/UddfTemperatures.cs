namespace Corvane.LogBook.Uddf;

/// <summary>Temperatures in UDDF files. The format wants kelvin, but not all programs know.</summary>
internal static class UddfTemperatures
{
    /// <summary>Lower numbers must be degrees Celsius, as nobody dives where it is that cold.</summary>
    private const float LeastKelvin = 100;

    /// <summary>None for 0, which some programs write when they know nothing.</summary>
    public static float? ToCelsius(float? temperature) => temperature switch
    {
        null or 0 => null,
        < LeastKelvin => temperature,
        _ => UnitConverter.KelvinToCelcius(temperature.Value),
    };
}
