namespace Corvane.Foundation.Tests;

public sealed class PlayedAccount : IOpenAccount
{
    public bool SyncsItself { get; set; }
}
