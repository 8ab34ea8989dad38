using System.Security.Cryptography;
using System.Text;

namespace Corvane.Foundation;

/// <summary>
/// The form in which a diver's exported log reaches support. Its cipher is the one that the support side reads and
/// protects nothing: no secret may stand in such a log. A build without the support side's keys refuses.
/// </summary>
public static class SimpleEncryption
{
    public static string Encrypt(string textToEncrypt)
    {
        using var cipher = CreateCipher();
        return Convert.ToBase64String(cipher.EncryptCbc(Encoding.UTF8.GetBytes(textToEncrypt), cipher.IV));
    }

    /// <summary>Also reads a text whose plus signs an address has turned into blanks.</summary>
    public static string Decrypt(string textToDecrypt)
    {
        using var cipher = CreateCipher();
        return Encoding.UTF8.GetString(cipher.DecryptCbc(Convert.FromBase64String(textToDecrypt.Replace(' ', '+')), cipher.IV));
    }

    private static DES CreateCipher()
    {
#pragma warning disable CA5351 // Weak, and the only one that the support side reads.
        var cipher = DES.Create();
#pragma warning restore CA5351
        cipher.Key = Encoding.UTF8.GetBytes(BuildConfiguration.Get("CorvaneLogKey"));
        cipher.IV = Encoding.UTF8.GetBytes(BuildConfiguration.Get("CorvaneLogVector"));
        return cipher;
    }
}
