namespace Corvane.TestKit;

/// <summary>The test kit as a program: a connector that complains at length, says one line and then never reads what it is told.</summary>
public static class ChattyConnector
{
    private const string Line = """{"EventName":"scanfinished","Payload":{}}""";

    public static string ProgramPath { get; } = Path.ChangeExtension(typeof(ChattyConnector).Assembly.Location, OperatingSystem.IsWindows() ? "exe" : null);

    public static async Task Main()
    {
        for (var i = 0; i < 10_000; i++) await Console.Error.WriteLineAsync("The radio is warm, the antenna is bent, and nobody listens to me.");
        Console.WriteLine(Line);
        await Task.Delay(Timeout.Infinite);
    }
}
