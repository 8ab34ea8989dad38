using System.Security.Cryptography;
using System.Text;

namespace Corvane.Foundation;

/// <summary>The hashes and keys that make up a request's signature.</summary>
public static class CryptoUtil
{
    /// <summary>Two lower-case digits a byte.</summary>
    public static string ToHexString(byte[] array) => Convert.ToHexStringLower(array);

    public static string Hash(ReadOnlySpan<byte> data) => Convert.ToHexStringLower(SHA256.HashData(data));

    public static string Hash(string data) => Hash(Encoding.UTF8.GetBytes(data));

    public static byte[] HmacSHA256(string data, byte[] key) => HMACSHA256.HashData(key, Encoding.UTF8.GetBytes(data));

    public static byte[] GetSignatureKey(string key, string dateStamp, string regionName, string serviceName)
        => HmacSHA256("aws4_request", HmacSHA256(serviceName, HmacSHA256(regionName, HmacSHA256(dateStamp, Encoding.UTF8.GetBytes("AWS4" + key)))));
}
