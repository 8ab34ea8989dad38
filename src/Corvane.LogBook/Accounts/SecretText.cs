using System.Security.Cryptography;
using System.Text;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// Texts that must not stand in a file in the clear, such as sign-in tokens: AES-GCM with a key that only this user
/// of this machine can read.
/// </summary>
internal static class SecretText
{
    /// <summary>Marks a protected text, so that one from before can be told apart.</summary>
    private const string Mark = "protected:1:";

    private static readonly int NonceSize = AesGcm.NonceByteSizes.MaxSize;
    private static readonly int TagSize = AesGcm.TagByteSizes.MaxSize;

    /// <summary>Reads the key. Fails while its file cannot be read; what else is wrong with it is no matter before it is needed.</summary>
    public static void LearnKey()
    {
        try
        {
            SecretKey.Get();
        }
        catch (CryptographicException ex)
        {
            LogManager.Trace($"There is no key for secrets: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    public static string EnsureProtected(string stored) => stored.StartsWith(Mark, StringComparison.Ordinal) ? stored : Protect(stored);

    public static string Protect(string? text)
    {
        if (string.IsNullOrEmpty(text)) return "";
        var content = Encoding.UTF8.GetBytes(text);
        var sealedText = new byte[NonceSize + TagSize + content.Length];
        var nonce = sealedText.AsSpan(0, NonceSize);
        RandomNumberGenerator.Fill(nonce);
        using var cipher = new AesGcm(SecretKey.Get(), TagSize);
        cipher.Encrypt(nonce, content, sealedText.AsSpan(NonceSize + TagSize), sealedText.AsSpan(NonceSize, TagSize));
        return Mark + Convert.ToBase64String(sealedText);
    }

    /// <summary>Empty when it was protected elsewhere or its key is gone. A text without the mark is returned as it is.</summary>
    public static string Unprotect(string? stored)
    {
        if (stored is null) return "";
        if (!stored.StartsWith(Mark, StringComparison.Ordinal)) return stored;
        try
        {
            var sealedText = Convert.FromBase64String(stored[Mark.Length..]);
            var content = new byte[sealedText.Length - NonceSize - TagSize];
            using var cipher = new AesGcm(SecretKey.Get(), TagSize);
            cipher.Decrypt(sealedText.AsSpan(0, NonceSize), sealedText.AsSpan(NonceSize + TagSize), sealedText.AsSpan(NonceSize, TagSize), content);
            return Encoding.UTF8.GetString(content);
        }
        catch (Exception ex) when (ex is CryptographicException or FormatException or OverflowException)
        {
            LogManager.Trace("A protected text of another installation cannot be read here.", LogManager.LOGLEVEL.WARNING);
            return "";
        }
    }
}
