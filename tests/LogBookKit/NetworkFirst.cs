using System.Runtime.CompilerServices;

namespace Corvane.TestKit;

/// <summary>
/// Takes the network down before anything here runs. <see cref="NoNetwork"/> does so only when something of its own project is
/// first used, which may be after a test has opened the way to its cloud.
/// </summary>
internal static class NetworkFirst
{
    [ModuleInitializer]
    internal static void Install() => RuntimeHelpers.RunModuleConstructor(typeof(NoNetwork).Module.ModuleHandle);
}
