namespace Corvane.Foundation;

/// <summary>The envelope in which the cloud's newer functions answer.</summary>
public sealed record ResponseDto<T>
{
    public const int RESPONSE_OK = 0;
    public const int RESPONSE_DESERIALIZE_FAIL = 1;

    public int status { get; init; }
    public string? message { get; init; }
    public ErrorResponse? error { get; init; }
    public T? data { get; init; }

    public sealed record ErrorResponse(string? message, string? stack);
}
