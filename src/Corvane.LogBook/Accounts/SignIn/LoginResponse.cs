using Newtonsoft.Json;

namespace Corvane.LogBook.Accounts;

/// <summary>How a sign-in, or a refresh of its credentials, ended.</summary>
public sealed record LoginResponse
{
    public const int DEFAULT_ERROR_CODE = 0;
    public const int USER_NOT_FOUND_ERROR_CODE = 1;
    public const int INCORRECT_PASSWORD_ERROR_CODE = 2;
    public const int INCORRECT_USERNAME_PASSWORD_ERROR_CODE = 3;
    public const int PROFILE_NOT_VERIFIED_ERROR_CODE = 4;
    public const int ERROR_REFRESHING_TOKEN_ERROR_CODE = 5;
    public const int OFFLINE_ACCOUNT_LOGIN_ERROR_CODE = 6;
    public const int PROFILE_DOES_NOT_EXIST_LOCALLY_ERROR_CODE = 7;
    public const int DATA_SERVICE_PATH_ERROR_CODE = 8;
    public const int INTERNET_DISCONNECTED_ERROR_CODE = 9;
    public const int LOGIN_TIMEOUT = 10;
    public const int DATA_SERVICE_INVALID_DATA = 11;
    public const int USER_PROFILE_NOT_INITIALIZED_ERROR_CODE = 999;

    /// <summary>The stored token was not accepted.</summary>
    public const int TOKEN_REFUSED = 5001;

    /// <summary>The token service answered nothing.</summary>
    public const int NO_TOKEN_ANSWER = 5002;

    /// <summary>The call got lost, or its answer cannot be read.</summary>
    public const int CALL_FAILED = 5003;

    /// <summary>The call could not be sent.</summary>
    public const int NOT_SENT = 5004;

    /// <summary>The address that the call was made for.</summary>
    public string? username { get; init; }

    /// <summary>The sign-in was accepted.</summary>
    public bool login { get; init; }

    public int failureCode { get; init; }
    public string? reason { get; init; }
    public string? identityId { get; init; }

    /// <summary>Signs in the next time without a password.</summary>
    public string? token { get; init; }

    // The device's and the server's time in milliseconds since 1970.
    public long clientTime { get; init; }
    public long timeOffset { get; init; }
    public long serverTime { get; init; }

    [JsonIgnore]
    public TemporaryCredentials? TemporaryCredentials { get; init; }

    /// <summary>The token for which the cloud gave no keys. It must not get into the log.</summary>
    [JsonIgnore]
    public string? RefusedToken { get; init; }

    /// <summary>The service itself has refused the stored token. Without a network, for example, that may still be good.</summary>
    [JsonIgnore]
    public bool IsTokenRefused => !login && failureCode is TOKEN_REFUSED or ERROR_REFRESHING_TOKEN_ERROR_CODE;

    /// <summary>The service was not reached, or said nothing of use. The next try may be luckier.</summary>
    [JsonIgnore]
    public bool IsLost => !login && failureCode is DEFAULT_ERROR_CODE or CALL_FAILED or NO_TOKEN_ANSWER or NOT_SENT;

    public override string ToString() => login ? $"{username} is signed in" : $"{username} is not signed in: {reason} ({failureCode})";
}
