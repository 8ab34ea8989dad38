using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>The water of a dive: temperatures in °C above and below the thermocline (its depth in metres), density in kg/m³.</summary>
public sealed record Water(double Surface, double Bottom, double Thermocline = 12, int Density = 1030, int SurfacePressure = 1013)
{
    private const double Gravity = 9.80665;

    /// <summary>Ambient pressure in bar.</summary>
    public double Pressure(double depth) => SurfacePressure / 1000.0 + depth * Density * Gravity / 100_000;

    /// <summary>Metres; 0 for a pressure that the surface has too.</summary>
    public double Depth(double pressure) => Math.Max(0, (pressure - SurfacePressure / 1000.0) * 100_000 / (Density * Gravity));

    public double Temperature(double depth)
    {
        var part = Math.Clamp((depth - Thermocline + 4) / 8, 0, 1);
        return double.Lerp(Surface, Bottom, part * part * (3 - 2 * part));
    }
}

/// <summary>A cylinder that the diver takes along, with the transmitter on it.</summary>
/// <param name="SwitchDepth">Metres from which the gas is breathed on the way up; none for a bottom gas.</param>
public sealed record Cylinder(GasMix Gas, double Litres, double Bar, string Transmitter = "", string Name = "", int? SwitchDepth = null);

/// <summary>A closed-circuit rebreather: its diluent, and the set points in bar with the depth in metres where they change.</summary>
public sealed record Rebreather(GasMix Diluent, double LowSetPoint = 0.7, double HighSetPoint = 1.3, double SwitchDepth = 20);

public sealed record DiveComputer(int Product, uint Serial, int LogVersion, int Firmware, string ModelNumber = "", int Oem = DiveLogHeader.OEM_CVI);

/// <summary>A mark that the diver sets; the heading in degrees is −1 with the compass off.</summary>
public sealed record Tag(double Minute, int Kind, int Heading = -1);

/// <summary>A dive as its diver planned it; <see cref="SimulatedDive"/> is how it went.</summary>
public sealed record DivePlan
{
    public required DiveComputer Computer { get; init; }
    public required int Number { get; init; }

    /// <summary>On the dive computer's own clock.</summary>
    public required DateTime Start { get; init; }

    public int HoursFromUtc { get; init; }

    public int SecondsBetweenSamples { get; init; } = 10;

    public required Water Water { get; init; }

    /// <summary>Minutes and metres. After the last point the dive computer leads the way up.</summary>
    public required (double Minute, double Depth)[] Route { get; init; }

    /// <summary>The bottom gas first.</summary>
    public IReadOnlyList<Cylinder> Cylinders { get; init; } = [];

    public Rebreather? Rebreather { get; init; }
    public int Mode { get; init; } = DiveLogModeUtils.MODE_OC_REC;
    public (int Low, int High) GradientFactors { get; init; } = (40, 85);
    public int LastStop { get; init; } = 3;

    /// <summary>Litres per minute at the surface.</summary>
    public double Breathing { get; init; } = 16;

    /// <summary>Metres by which the diver strays from the route.</summary>
    public double Unrest { get; init; } = 1.6;

    public bool IsImperial { get; init; }

    public IReadOnlyList<Tag> Tags { get; init; } = [];

    /// <summary>The dive before on the same day, and the minutes at the surface since.</summary>
    public (SimulatedDive Dive, int Minutes)? Before { get; init; }

    /// <summary>What else the dive computer has set, both at the start and at the end.</summary>
    public Action<RecordedState> Settings { get; init; } = _ => { };

    public IEnumerable<Cylinder> Transmitters => Cylinders.Where(cylinder => cylinder.Transmitter != "");

    public uint StartSeconds => (uint)(Start - DateTime.UnixEpoch).TotalSeconds;

    public int DepthUnits => IsImperial ? DiveLogHeader.DEPTH_UNITS_IMPERIAL : DiveLogHeader.DEPTH_UNITS_METRIC;

    /// <summary>Metres in the dive's own unit.</summary>
    public float InOwnUnit(double metres) => IsImperial ? UnitConverter.MetersToFeet((float)metres) : (float)metres;

    /// <summary>The depth of a stop; dive computers set to feet count 10 for each 3 metres.</summary>
    public int StopInOwnUnit(int metres) => IsImperial ? metres / 3 * 10 : metres;

    /// <summary>The byte that a dive computer records for °C in the dive's own unit: below zero it runs from 128 to 153.</summary>
    public int RecordedTemperature(double celsius)
    {
        var temperature = (int)Math.Round(IsImperial ? UnitConverter.CelsiusToFahrenheit((float)celsius) : celsius);
        return temperature < 0 ? temperature + 154 : temperature;
    }
}
