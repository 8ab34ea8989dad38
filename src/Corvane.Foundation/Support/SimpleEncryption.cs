using System.Security.Cryptography;
using System.Text;

namespace Corvane.Foundation;

/// <summary>
/// The form in which a diver's exported log reaches support. Its cipher is the one that the support side reads and
/// protects nothing: no secret may stand in such a log.
/// </summary>
public sealed class SimpleEncryption
{
    private readonly byte[] _key;
    private readonly byte[] _vector;

    /// <param name="key">8 characters, as is <paramref name="vector"/>; both must be those of the support side.</param>
    public SimpleEncryption(string key, string vector)
    {
        if (key.Length == 0 || vector.Length == 0) throw new InvalidOperationException("This deployment has no keys for exported logs.");
        _key = Encoding.UTF8.GetBytes(key);
        _vector = Encoding.UTF8.GetBytes(vector);
    }

    /// <summary>An encryption with the keys of this deployment; fails when it has none.</summary>
    public static SimpleEncryption ForSupport => new(Deployment.Get("ExportedLogKey"), Deployment.Get("ExportedLogVector"));

    /// <summary>This deployment has the keys for <see cref="ForSupport"/>.</summary>
    public static bool IsForSupport => Deployment.Get("ExportedLogKey").Length > 0 && Deployment.Get("ExportedLogVector").Length > 0;

    public string Encrypt(string textToEncrypt)
    {
        using var cipher = CreateCipher();
        return Convert.ToBase64String(cipher.EncryptCbc(Encoding.UTF8.GetBytes(textToEncrypt), _vector));
    }

    /// <summary>Also reads a text whose plus signs an address has turned into blanks.</summary>
    public string Decrypt(string textToDecrypt)
    {
        using var cipher = CreateCipher();
        return Encoding.UTF8.GetString(cipher.DecryptCbc(Convert.FromBase64String(textToDecrypt.Replace(' ', '+')), _vector));
    }

    private DES CreateCipher()
    {
#pragma warning disable CA5351 // Weak, and the only one that the support side reads.
        var cipher = DES.Create();
#pragma warning restore CA5351
        cipher.Key = _key;
        return cipher;
    }
}
