using System.Text.RegularExpressions;

namespace Corvane.Foundation;

/// <summary>What became of one call of the cloud.</summary>
/// <param name="Text">The service's answer, also when it is an error; empty when there was none.</param>
public sealed partial record CloudAnswer(CallOutcome Outcome, string Text)
{
    public const string NetworkUnavailable = "Network Unavailable";
    private const string NotInTime = "The cloud did not answer in time.";

    public bool IsAnswered => Outcome == CallOutcome.Answered;

    /// <summary>The HTTP status; 0 when the service gave no answer.</summary>
    public int Status { get; init; }

    /// <summary>The function was called and failed; the text tells why.</summary>
    public bool HasFunctionFailed { get; init; }

    /// <summary>The service's name for its error, such as "ExpiredTokenException", or the function's.</summary>
    public string ErrorType { get; init; } = "";

    /// <summary>The request or its answer has more bytes than the service carries. A smaller one may get through.</summary>
    public bool IsTooLarge => ErrorType is "RequestTooLargeException" or "Function.ResponseSizeTooLarge" || Status == 413;

    /// <summary>Why the call failed; empty when it was answered.</summary>
    public string Reason => Outcome switch
    {
        CallOutcome.Answered => "",
        CallOutcome.NotReached => NetworkUnavailable,
        CallOutcome.TooLate => NotInTime,
        _ => Message().Match(Text) is { Success: true } message ? $"{ErrorType}: {message.Groups[1].Value}" : $"{ErrorType} {Status}".Trim(),
    };

    /// <summary>Whether a text that holds a <see cref="Reason"/> says that the cloud gave no answer.</summary>
    public static bool IsNone(string? text)
        => text is not null && (text.Contains(NetworkUnavailable, StringComparison.Ordinal) || text.Contains(NotInTime, StringComparison.Ordinal));

    /// <summary>The error's name from the header, or else from the text, which is JSON or XML.</summary>
    internal static string ReadErrorType(string? header, string text)
    {
        var name = string.IsNullOrEmpty(header) ? TypeOfError().Match(text).Groups[1].Value : header;
        return name[(name.IndexOf('#', StringComparison.Ordinal) + 1)..].Split(':')[0];
    }

    [GeneratedRegex("(?:\"(?:__type|errorType)\"\\s*:\\s*\"|<Code>)([^\"<]*)")]
    private static partial Regex TypeOfError();

    [GeneratedRegex("(?:\"[Mm]essage\"\\s*:\\s*\"|<Message>)([^\"<]*)")]
    private static partial Regex Message();
}
