namespace Corvane.TestKit;

/// <summary>The inert gas in a diver's body after Bühlmann's ZH-L16C: sixteen tissues, pressures in bar.</summary>
internal sealed class Tissues
{
    // Half-time in minutes and the two coefficients of the limit, for nitrogen and for helium.
    private static readonly (double N2Time, double N2A, double N2B, double HeTime, double HeA, double HeB)[] Model =
    [
        (5.0, 1.1696, 0.5578, 1.88, 1.6189, 0.4770),
        (8.0, 1.0000, 0.6514, 3.02, 1.3830, 0.5747),
        (12.5, 0.8618, 0.7222, 4.72, 1.1919, 0.6527),
        (18.5, 0.7562, 0.7825, 6.99, 1.0458, 0.7223),
        (27.0, 0.6200, 0.8126, 10.21, 0.9220, 0.7582),
        (38.3, 0.5043, 0.8434, 14.48, 0.8205, 0.7957),
        (54.3, 0.4410, 0.8693, 20.53, 0.7305, 0.8279),
        (77.0, 0.4000, 0.8910, 29.11, 0.6502, 0.8553),
        (109.0, 0.3750, 0.9092, 41.20, 0.5950, 0.8757),
        (146.0, 0.3500, 0.9222, 55.19, 0.5545, 0.8903),
        (187.0, 0.3295, 0.9319, 70.69, 0.5333, 0.8997),
        (239.0, 0.3065, 0.9403, 90.34, 0.5189, 0.9073),
        (305.0, 0.2835, 0.9477, 115.29, 0.5181, 0.9122),
        (390.0, 0.2610, 0.9544, 147.42, 0.5176, 0.9171),
        (498.0, 0.2480, 0.9602, 188.24, 0.5172, 0.9217),
        (635.0, 0.2327, 0.9653, 240.03, 0.5119, 0.9267),
    ];

    private readonly double[] _nitrogen = new double[Model.Length];
    private readonly double[] _helium = new double[Model.Length];

    private Tissues()
    {
    }

    /// <summary>A diver who has not dived for days.</summary>
    public Tissues(double surfacePressure) => Array.Fill(_nitrogen, new Breath(new(21, 0)).Inert(surfacePressure).Nitrogen);

    public Tissues Copy()
    {
        var copy = new Tissues();
        _nitrogen.CopyTo(copy._nitrogen, 0);
        _helium.CopyTo(copy._helium, 0);
        return copy;
    }

    public void Breathe(Breath breath, double ambient, double minutes)
    {
        var (nitrogen, helium) = breath.Inert(ambient);
        for (var i = 0; i < Model.Length; i++)
        {
            _nitrogen[i] += (nitrogen - _nitrogen[i]) * (1 - Math.Pow(2, -minutes / Model[i].N2Time));
            _helium[i] += (helium - _helium[i]) * (1 - Math.Pow(2, -minutes / Model[i].HeTime));
        }
    }

    /// <summary>The lowest ambient pressure that a share of the model's limit allows.</summary>
    public double Tolerated(double gradientFactor)
    {
        var highest = 0.0;
        for (var i = 0; i < Model.Length; i++)
        {
            var (load, a, b) = Limit(i);
            highest = Math.Max(highest, (load - a * gradientFactor) / (gradientFactor / b - gradientFactor + 1));
        }

        return highest;
    }

    /// <summary>The share of the limit that the leading tissue uses; 0 while all of them take up gas.</summary>
    public double GradientFactor(double ambient)
    {
        var highest = 0.0;
        for (var i = 0; i < Model.Length; i++)
        {
            var (load, a, b) = Limit(i);
            highest = Math.Max(highest, (load - ambient) / (a + ambient / b - ambient));
        }

        return highest;
    }

    /// <summary>A tissue's inert gas and the coefficients of its limit, weighted by the share of each gas.</summary>
    private (double Load, double A, double B) Limit(int i)
    {
        var load = _nitrogen[i] + _helium[i];
        var helium = _helium[i] / load;
        return (load, double.Lerp(Model[i].N2A, Model[i].HeA, helium), double.Lerp(Model[i].N2B, Model[i].HeB, helium));
    }
}
