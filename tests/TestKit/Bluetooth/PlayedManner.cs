namespace Corvane.TestKit;

/// <summary>How a device behaves towards the played BlueZ.</summary>
public enum PlayedManner
{
    Usual,

    /// <summary>Nothing is heard of it, and it can't be connected.</summary>
    Away,

    /// <summary>It is heard faintly, and its links break off at once.</summary>
    Far,

    /// <summary>It doesn't let itself be connected.</summary>
    Refuses,

    /// <summary>It lets itself be connected, and answers nothing.</summary>
    Hangs,
}
