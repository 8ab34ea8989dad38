namespace Corvane.LogBook.Accounts;

/// <summary>What a password of the cloud must have. An empty answer means that it is good.</summary>
public static class CloudValidation
{
    private const int MinimumLength = 8;

    /// <summary>In the order in which the diver reads them. A blank counts too, but nobody is told to use one.</summary>
    private const string SpecialCharacters = "^$*.[]{}()?-\"!@#%&/\\,><':;|_~`+=";

    /// <summary>Blanks around a password do not count: it is sent without them.</summary>
    public static string ValidatePasswordMessage(string password, string confirmPassword) => ValidatePasswordMessageRobust(password.Trim(), confirmPassword.Trim());

    public static string ValidatePasswordMessageRobust(string password, string confirmPassword)
    {
        if (ValidatePasswordMessageSimple(password, confirmPassword) is { Length: > 0 } message) return message;
        string[] failed = [.. FailedRules(password)];
        return failed.Length == 0
            ? ""
            : $"""
              {LocalizeHelper.Get("validation/enhanced_password")}

              {LocalizeHelper.Get("profile/passwords_req_not_met")}
              {string.Join("\n• ", failed)}

              {LocalizeHelper.Get("validation/click_forgot_password")}
              """.ReplaceLineEndings("\n");
    }

    public static string ValidatePasswordMessageSimple(string password, string confirmPassword)
        => password.Length == 0 || confirmPassword.Length == 0 ? LocalizeHelper.Get("profile/password_cannot_be_empty")
            : password != confirmPassword ? LocalizeHelper.Get("profile/passwords_different")
            : "";

    private static IEnumerable<string> FailedRules(string password)
    {
        if (password.Length < MinimumLength) yield return LocalizeHelper.Format("validation/f_minimum_number_of_chars", MinimumLength);
        if (!password.Any(char.IsAsciiLetterUpper)) yield return LocalizeHelper.Get("profile/password_req_uppercase");
        if (!password.Any(char.IsAsciiLetterLower)) yield return LocalizeHelper.Get("profile/password_req_lowercase");
        if (!password.Any(char.IsAsciiDigit)) yield return LocalizeHelper.Get("profile/password_req_number");
        if (!password.Any(IsSpecial)) yield return $"{LocalizeHelper.Get("profile/password_req_specialChar")}\n({SpecialCharacters})";
        if (!password.All(letter => char.IsAsciiLetterOrDigit(letter) || IsSpecial(letter))) yield return LocalizeHelper.Get("validation/contains_invalid_characters");
    }

    private static bool IsSpecial(char letter) => letter == ' ' || SpecialCharacters.Contains(letter);
}
