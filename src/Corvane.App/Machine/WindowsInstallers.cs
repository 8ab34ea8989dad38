/*
 * Reads who signed an installer and starts installers. FindSigner first lets WinVerifyTrust judge
 * the file and only then reads the name from its certificate, for the caller to compare. The
 * structures at the end mirror the native ones that this call expects. Start is independent of
 * FindSigner and doesn't call it.
 */
using System.Diagnostics;
using System.Runtime.InteropServices;
using System.Runtime.Versioning;
using System.Security.Cryptography.X509Certificates;

namespace Corvane.App.Machine;

/// <summary>Starts installers, and has Windows check by whom they are signed.</summary>
[SupportedOSPlatform("windows")]
public sealed class WindowsInstallers : IInstallers
{
    // Values that Windows defines: ask the user nothing, look for withdrawn certificates in the whole chain, check a file, keep no
    // state.
    private const uint NoUi = 2, WholeChain = 1, ChoiceFile = 1, IgnoreState = 0;

    private static readonly Guid GenericVerify = new("00AAC56B-CD44-11d0-8CC2-00C04FC295EE");

    public string? FindSigner(string path)
    {
        // Has to come first: reading the certificate doesn't verify the signature, and throws for
        // a file that has none.
        if (!IsSound(path)) return null;
#pragma warning disable SYSLIB0057 // Nothing else reads the certificate out of a program.
        using var certificate = new X509Certificate2(X509Certificate.CreateFromSignedFile(path));
#pragma warning restore SYSLIB0057
        // The subject's name, not that of the authority that issued the certificate.
        return certificate.GetNameInfo(X509NameType.SimpleName, forIssuer: false);
    }

    /// <summary>
    /// Through the shell, Windows can ask for the administrator rights an installer demands; a
    /// direct start would fail then. Dispose only releases the handle, and the installer runs on.
    /// </summary>
    public void Start(string path) => Process.Start(new ProcessStartInfo(path) { UseShellExecute = true })?.Dispose();

    private static bool IsSound(string path)
    {
        var file = new FileInfo { Size = (uint)Marshal.SizeOf<FileInfo>(), Path = path };
        // TrustData holds just a pointer to the file's description, so that has to lie in
        // unmanaged memory until the call is over.
        var fileInMemory = Marshal.AllocHGlobal(Marshal.SizeOf<FileInfo>());
        try
        {
            // The fresh block holds no earlier structure, so there is nothing to delete in it.
            Marshal.StructureToPtr(file, fileInMemory, fDeleteOld: false);
            var data = new TrustData
            {
                Size = (uint)Marshal.SizeOf<TrustData>(),
                UiChoice = NoUi,
                RevocationChecks = WholeChain,
                UnionChoice = ChoiceFile,
                File = fileInMemory,
                StateAction = IgnoreState,
            };
            // The window handle -1 stands for no interactive user. Only zero means that the
            // signature is accepted.
            return WinVerifyTrust(new(-1), GenericVerify, ref data) == 0;
        }
        finally
        {
            // Frees the copy of the path that StructureToPtr allocated, which FreeHGlobal alone
            // would leave behind.
            Marshal.DestroyStructure<FileInfo>(fileInMemory);
            Marshal.FreeHGlobal(fileInMemory);
        }
    }

    [DllImport("wintrust.dll", ExactSpelling = true)]
    private static extern int WinVerifyTrust(IntPtr window, in Guid action, ref TrustData data);

    /// <summary>WINTRUST_FILE_INFO</summary>
    [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
    private struct FileInfo
    {
        /// <summary>
        /// Order and types of the fields make up the native layout. In a 64-bit process this comes
        /// to 32 bytes: 4, 4 of padding, and three pointers of 8.
        /// </summary>
        public uint Size;
        [MarshalAs(UnmanagedType.LPWStr)] public string Path;
        public IntPtr Handle;
        public IntPtr KnownSubject;
    }

    /// <summary>WINTRUST_DATA</summary>
    [StructLayout(LayoutKind.Sequential)]
    private struct TrustData
    {
        public uint Size;
        public IntPtr PolicyCallbackData;
        public IntPtr SipClientData;
        public uint UiChoice;
        public uint RevocationChecks;
        /// <summary>
        /// Tells Windows what the pointer in File refers to, so the two have to be changed
        /// together.
        /// </summary>
        public uint UnionChoice;
        public IntPtr File;
        public uint StateAction;
        public IntPtr StateData;
        public IntPtr UrlReference;
        public uint ProviderFlags;
        public uint UiContext;
        public IntPtr SignatureSettings;
    }
}
