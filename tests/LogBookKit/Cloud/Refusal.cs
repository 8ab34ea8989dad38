namespace Corvane.TestKit;

/// <summary>An error with which a service answers, by the service's own name for it.</summary>
public sealed class Refusal(int status, string type, string message) : Exception(message)
{
    public int Status => status;
    public string Type => type;
}
