using System.Runtime.InteropServices;
using System.Security.Cryptography;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// The key of <see cref="SecretText"/>, made once per installation: in the keychain on macOS, sealed for the user by
/// Windows, elsewhere in a file that only its owner can read.
/// </summary>
internal static partial class SecretKey
{
    private const int Size = 32;
    private const string Name = "Corvane";
    private const string FileName = "secret.key";

    private static readonly Lock Lock = new();
    private static (string Folder, byte[] Key)? _known;

    /// <summary>Fails while the stored key cannot be read. Another would make every secret here unreadable.</summary>
    public static byte[] Get()
    {
        lock (Lock)
        {
            if (_known is { } known && known.Folder == PersistentData.Folder) return known.Key;
            var key = Load() ?? Create();
            _known = (PersistentData.Folder, key);
            return key;
        }
    }

    private static byte[] Create()
    {
        var key = RandomNumberGenerator.GetBytes(Size);
        if (OperatingSystem.IsMacOS()) Keychain.Store(key);
        else WriteFile(OperatingSystem.IsWindows() ? WindowsSeal.Protect(key) : key);
        return key;
    }

    private static byte[]? Load()
    {
        if (OperatingSystem.IsMacOS()) return Keychain.Find();
        var path = Path.Combine(PersistentData.Folder, FileName);
        if (PatientFile.ReadBytes(path).ValueOrDefault is not { } content) return null;
        if ((OperatingSystem.IsWindows() ? WindowsSeal.Unprotect(content) : content) is { Length: Size } key) return key;
        // Windows cannot unseal it for another user, but may well do so when this one is back.
        KeptText.SetAside(path);
        LogManager.Trace($"{path} is no key of this user. It is kept, and there will be another.", LogManager.LOGLEVEL.WARNING);
        return null;
    }

    private static void WriteFile(byte[] content)
    {
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows()) options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        WholeFile.Replace(Path.Combine(PersistentData.Folder, FileName), beside =>
        {
            using var file = new FileStream(beside, options);
            file.Write(content);
        });
    }

    private static partial class WindowsSeal
    {
        private const int NoPrompt = 1;

        public static byte[] Protect(byte[] data) => Call(data, protect: true) ?? throw new CryptographicException(Marshal.GetLastPInvokeError());

        public static byte[]? Unprotect(byte[] data) => Call(data, protect: false);

        private static unsafe byte[]? Call(byte[] data, bool protect)
        {
            fixed (byte* bytes = data)
            {
                var input = new Blob { Size = data.Length, Data = (nint)bytes };
                var output = default(Blob);
                var done = protect
                    ? CryptProtectData(&input, 0, 0, 0, 0, NoPrompt, &output)
                    : CryptUnprotectData(&input, 0, 0, 0, 0, NoPrompt, &output);
                if (done == 0) return null;
                var result = new ReadOnlySpan<byte>((void*)output.Data, output.Size).ToArray();
                Marshal.FreeHGlobal(output.Data);
                return result;
            }
        }

        [LibraryImport("crypt32.dll", SetLastError = true)]
        private static unsafe partial int CryptProtectData(Blob* input, nint description, nint entropy, nint reserved, nint prompt, int flags, Blob* output);

        [LibraryImport("crypt32.dll", SetLastError = true)]
        private static unsafe partial int CryptUnprotectData(Blob* input, nint description, nint entropy, nint reserved, nint prompt, int flags, Blob* output);

        [StructLayout(LayoutKind.Sequential)]
        private struct Blob
        {
            public int Size;
            public nint Data;
        }
    }

    private static partial class Keychain
    {
        private const string Security = "/System/Library/Frameworks/Security.framework/Security";

        public static void Store(byte[] key)
        {
            var status = SecKeychainAddGenericPassword(0, Name.Length, Name, Name.Length, Name, key.Length, key, 0);
            if (status != 0) throw new CryptographicException($"The keychain took no key: {status}.");
        }

        public static byte[]? Find()
        {
            if (SecKeychainFindGenericPassword(0, Name.Length, Name, Name.Length, Name, out var length, out var data, 0) != 0) return null;
            var key = new byte[length];
            Marshal.Copy(data, key, 0, length);
            _ = SecKeychainItemFreeContent(0, data);
            return key;
        }

        [LibraryImport(Security, StringMarshalling = StringMarshalling.Utf8)]
        private static partial int SecKeychainAddGenericPassword(
            nint keychain, int serviceLength, string service, int accountLength, string account, int length, byte[] data, nint item);

        [LibraryImport(Security, StringMarshalling = StringMarshalling.Utf8)]
        private static partial int SecKeychainFindGenericPassword(
            nint keychain, int serviceLength, string service, int accountLength, string account, out int length, out nint data, nint item);

        [LibraryImport(Security)]
        private static partial int SecKeychainItemFreeContent(nint attributes, nint data);
    }
}
