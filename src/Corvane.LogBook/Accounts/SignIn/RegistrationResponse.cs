namespace Corvane.LogBook.Accounts;

// The cloud's answers to a diver who is not signed in, with the codes of what goes wrong.

public sealed record RegistrationResponse(bool created, int failureCode, string? reason)
{
    public const int SERVER_CANNOT_BE_CONTACTED_ERROR_CODE = -1;
    public const int USER_ALREADY_CREATED_ERROR_CODE = 1;
    public const int VERIFICATION_EMAIL_COULD_NOT_BE_SENT_ERROR_CODE = 2;
    public const int EXCEPTION_PARSING_JSON = 3;
    public const int RESULT_NULL_AFTER_PARSING_JSON = 4;
}

public sealed record SendVerificationEmailResponse(bool sent, int failureCode, string? reason)
{
    public const int ERROR_USER_ALREADY_VERIFIED = 1;
    public const int ERROR_THROTTLED = 2;
    public const int ERROR_UNABLE_TO_SEND = 3;
    public const int EXCEPTION_PARSING_JSON = 4;
    public const int RESULT_NULL_AFTER_PARSING_JSON = 5;
    public const int SERVER_CANNOT_BE_CONTACTED_ERROR_CODE = 10;
}

public sealed record ForgotPasswordResponse(bool sent)
{
    public const int SERVER_CANNOT_BE_CONTACTED_ERROR_CODE = -1;
    public const int GENERIC_ERROR_CODE = 0;
    public const int USER_DOES_NOT_EXIST_ERROR_CODE = 1;
    public const int VERIFICATION_EMAIL_COULD_NOT_BE_SENT_ERROR_CODE = 2;
    public const int EXCEPTION_PARSING_JSON = 3;
    public const int RESULT_NULL_AFTER_PARSING_JSON = 4;
}
