/*
 * Gives each kind of cloud failure its own run of numbers, so that a reported number leads back to
 * a group of call sites: 2011 to 2013 for exceptions, 2021 to 2026 for null responses, and so on.
 * The numbers are constants, which the compiler copies into the code that uses them, so assemblies
 * that refer to them must be rebuilt after a change.
 */
namespace Corvane.Foundation;

/// <summary>What went wrong with a call of the cloud, in numbers that a diver can tell support.</summary>
public static class UserVisibleErrorCodes
{
    public const int AWS_SERVER_ERROR_CODE_0005 = 5;

    public const int AWS_EXCEPTION_ERROR_1 = 2011;
    public const int AWS_EXCEPTION_ERROR_2 = 2012;
    public const int AWS_EXCEPTION_ERROR_3 = 2013;

    public const int AWS_NULL_RESPONSE_ERROR_1 = 2021;
    public const int AWS_NULL_RESPONSE_ERROR_2 = 2022;
    public const int AWS_NULL_RESPONSE_ERROR_3 = 2023;
    public const int AWS_NULL_RESPONSE_ERROR_4 = 2024;
    public const int AWS_NULL_RESPONSE_ERROR_5 = 2025;
    public const int AWS_NULL_RESPONSE_ERROR_6 = 2026;

    /// <summary>
    /// These ten fill 3011 to 3020, and LAMBDA_INVOKE_ERROR_1 follows at 3021. An eleventh needs a
    /// number from elsewhere, or two failures would report the same one.
    /// </summary>
    public const int JSON_PARSE_FAIL_1 = 3011;
    public const int JSON_PARSE_FAIL_2 = 3012;
    public const int JSON_PARSE_FAIL_3 = 3013;
    public const int JSON_PARSE_FAIL_4 = 3014;
    public const int JSON_PARSE_FAIL_5 = 3015;
    public const int JSON_PARSE_FAIL_6 = 3016;
    public const int JSON_PARSE_FAIL_7 = 3017;
    public const int JSON_PARSE_FAIL_8 = 3018;
    public const int JSON_PARSE_FAIL_9 = 3019;
    public const int JSON_PARSE_FAIL_10 = 3020;

    /// <summary>
    /// This run ends at 3030, directly below the shared 3031, so it cannot grow upwards either.
    /// </summary>
    public const int LAMBDA_INVOKE_ERROR_1 = 3021;
    public const int LAMBDA_INVOKE_ERROR_2 = 3022;
    public const int LAMBDA_INVOKE_ERROR_3 = 3023;
    public const int LAMBDA_INVOKE_ERROR_4 = 3024;
    public const int LAMBDA_INVOKE_ERROR_5 = 3025;
    public const int LAMBDA_INVOKE_ERROR_6 = 3026;
    public const int LAMBDA_INVOKE_ERROR_7 = 3027;
    public const int LAMBDA_INVOKE_ERROR_8 = 3028;
    public const int LAMBDA_INVOKE_ERROR_9 = 3029;
    public const int LAMBDA_INVOKE_ERROR_10 = 3030;

    // One number, whichever call it was.
    public const int CLOUD_SERVICE_SUCCESS_EXCEPTION_1 = 3031;
    /// <summary>
    /// The names differ but the value does not, so 3031 alone cannot tell which call failed, and
    /// two of these names as cases of one switch do not compile.
    /// </summary>
    public const int CLOUD_SERVICE_SUCCESS_EXCEPTION_2 = 3031;
    public const int CLOUD_SERVICE_SUCCESS_EXCEPTION_3 = 3031;
    public const int CLOUD_SERVICE_SUCCESS_EXCEPTION_4 = 3031;
    public const int CLOUD_SERVICE_SUCCESS_EXCEPTION_5 = 3031;
    public const int CLOUD_SERVICE_SUCCESS_EXCEPTION_6 = 3031;

    public const int LOGIN_FAILURE_EXCEPTION_IN_RESPONSE = 5001;
    public const int LOGIN_FAILURE_EMPTY_RESPONSE = 5002;
    public const int LOGIN_FAILURE_EXCEPTION_ON_INVOKE_REQUEST = 5003;
    public const int LOGIN_FAILURE_INTERNAL_ERROR_4 = 5004;

    public const int APPSYNC_ERROR_INTERNAL_1 = 6001;
    public const int APPSYNC_ERROR_INTERNAL_2 = 6002;
    public const int APPSYNC_ERROR_INTERNAL_3 = 6003;
    public const int APPSYNC_ERROR_INTERNAL_4 = 6004;

    public const int APPSYNC_ERROR_SERVER_1 = 6101;
    public const int APPSYNC_ERROR_SERVER_2 = 6102;
    public const int APPSYNC_ERROR_SERVER_3 = 6103;
    public const int APPSYNC_ERROR_SERVER_4 = 6104;
}
