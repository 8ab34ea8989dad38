namespace Corvane.TestKit;

/// <summary>How a server answers.</summary>
public enum ServerMood
{
    Good,

    /// <summary>After <see cref="MapServer.Delay"/>.</summary>
    Slow,

    /// <summary>Not at all.</summary>
    Silent,

    /// <summary>401.</summary>
    Refuses,

    /// <summary>429.</summary>
    Overrun,

    /// <summary>500.</summary>
    Fails,

    /// <summary>503.</summary>
    Closed,

    /// <summary>With the page on which a harbour's network wants to be paid first, as if nothing were wrong.</summary>
    LoginPage,

    /// <summary>Only the first half comes, as if it were all.</summary>
    Half,
}
