namespace Corvane.TestKit;

/// <summary>What the trial wants an installation to do: one line of JSON.</summary>
internal sealed record TrialOrder(TrialWork What)
{
    public int Number { get; init; }

    /// <summary>What the installation's clock says now, in UTC.</summary>
    public DateTime Clock { get; init; }

    public string? Folder { get; init; }
    public string? TimeZone { get; init; }
    public string? DeviceId { get; init; }
    public string? IdentityId { get; init; }
    public string? WebToken { get; init; }
    public CloudDeployment? Cloud { get; init; }

    /// <summary>One of the <see cref="TrialDives"/>.</summary>
    public int Dive { get; init; }

    /// <summary>See <see cref="TrialDives.Log"/>. For a kill: at which commit. For an edit: which tank.</summary>
    public int Copy { get; init; }

    public string? Field { get; init; }
    public string? Text { get; init; }
    public DateTime Start { get; init; }
}

/// <param name="Number">That of the order.</param>
internal sealed record TrialAnswer(int Number)
{
    /// <summary>None when all went well.</summary>
    public string? Error { get; init; }

    /// <summary>What the installation's clock says after the order, in UTC.</summary>
    public DateTime Clock { get; init; }

    /// <summary>The time with which the installation stamps the diver's edits.</summary>
    public DateTime EditClock { get; init; }

    /// <summary>The log book after the order, if that was wanted.</summary>
    public LogBookState? State { get; init; }

    /// <summary>What the diver has just written, by its subjects, as the program has it.</summary>
    public Dictionary<string, TextState> Written { get; init; } = [];

    /// <summary>The process is gone.</summary>
    public bool IsDead { get; init; }
}
