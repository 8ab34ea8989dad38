namespace Corvane.Foundation;

/// <summary>What the settings show and change of the account that is open, and not of the application.</summary>
public interface IOpenAccount
{
    /// <summary>Whether changes are synced without being asked. Off while no account is open.</summary>
    bool SyncsItself { get; set; }
}

public sealed class NoOpenAccount : IOpenAccount
{
    public bool SyncsItself
    {
        get => false;
        set { }
    }
}
