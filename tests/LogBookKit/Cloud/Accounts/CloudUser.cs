using System.Security.Cryptography;

namespace Corvane.TestKit;

/// <summary>Somebody who has registered with the cloud.</summary>
/// <param name="IsVerified">They have opened the link in the e-mail.</param>
public sealed record CloudUser(string Email, string IdentityId, byte[] Salt, byte[] PasswordHash, bool IsVerified)
{
    private const int HashLength = 32;

    public bool Has(string password) => CryptographicOperations.FixedTimeEquals(PasswordHash, Hash(password, Salt));

    public CloudUser WithPassword(string password)
    {
        var salt = RandomNumberGenerator.GetBytes(HashLength);
        return this with { Salt = salt, PasswordHash = Hash(password, salt) };
    }

    private static byte[] Hash(string password, byte[] salt) => Rfc2898DeriveBytes.Pbkdf2(password, salt, 10_000, HashAlgorithmName.SHA256, HashLength);
}
