namespace Corvane.TestKit;

/// <summary>A connector program that complains at length, says one line and then never reads what it is told.</summary>
public static class ChattyConnector
{
    public const string Line = """{"EventName":"scanfinished","Payload":{}}""";

    internal static async Task Run()
    {
        for (var i = 0; i < 10_000; i++) await Console.Error.WriteLineAsync("The radio is warm, the antenna is bent, and nobody listens to me.");
        Console.WriteLine(Line);
        await Task.Delay(Timeout.Infinite);
    }
}
