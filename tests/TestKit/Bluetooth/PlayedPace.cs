namespace Corvane.TestKit;

/// <summary>How long the played BlueZ takes, as it was measured with the real one.</summary>
public sealed class PlayedPace
{
    /// <summary>For tests that don't care. What ends by itself after half a minute does so here, too.</summary>
    public static PlayedPace Quick => new() { Part = 0.05 };

    /// <summary>The part of each usual pause that is kept.</summary>
    public double Part { get; set; } = 1;

    /// <summary>After so long a device, or an agent, that doesn't answer is given up.</summary>
    public TimeSpan TimeToAnswer { get; set; } = TimeSpan.FromSeconds(30);

    /// <summary>After so long a device that isn't in reach is given up.</summary>
    public TimeSpan TimeToReach { get; set; } = TimeSpan.FromSeconds(40);

    internal TimeSpan Of(double seconds) => TimeSpan.FromSeconds(seconds * Part);

    internal Task Pause(double seconds) => Task.Delay(Of(seconds));
}
