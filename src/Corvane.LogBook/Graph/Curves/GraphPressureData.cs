namespace Corvane.LogBook.Graph;

/// <summary>The pressures of a dive's tanks.</summary>
internal sealed class GraphPressureData(int tankCount) : GraphSeriesData
{
    /// <summary>No tank holds as much, in bar or in psi: such a reading is an error.</summary>
    private const float _maxTankPressure = 7000;

    /// <summary>The highest pressure of all tanks.</summary>
    public float MaxPressure { get; private set; }

    public float MinPressure { get; private set; }

    public IReadOnlyList<GraphValidPointsData> TankInfo { get; } = [.. Enumerable.Range(0, tankCount).Select(_ => new GraphValidPointsData())];

    public override float Start => TankInfo.Min(tank => tank.Start);

    public override bool IsEmpty => TankInfo.All(tank => tank.IsEmpty);

    /// <summary>A pressure of 0 is no reading.</summary>
    public void AddReading(int tankIndex, float time, float pressure)
    {
        var tank = TankInfo[tankIndex];
        if (pressure == 0)
        {
            tank.AddMessage(time, "--");
            return;
        }

        tank.AddReading(time, pressure);
        if (pressure < _maxTankPressure) tank.MaxValue = Math.Max(tank.MaxValue, pressure);
        tank.MinValue = Math.Min(tank.MinValue, pressure);
        MaxPressure = Math.Max(MaxPressure, pressure);
        MinPressure = Math.Min(MinPressure, pressure);
    }

    public void EndRuns()
    {
        foreach (var tank in TankInfo) tank.EndRun();
    }

    public override void MoveBy(float seconds)
    {
        foreach (var tank in TankInfo) tank.MoveBy(seconds);
    }

    // Each tank is moved by itself: one transmitter may have been switched on later than another.
    public override void PlaceInDive(float diveStart)
    {
        foreach (var tank in TankInfo) tank.PlaceInDive(diveStart);
    }

    public override void NoteLag()
    {
        foreach (var tank in TankInfo) tank.NoteLag();
    }
}
