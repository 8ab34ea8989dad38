using System.Runtime.CompilerServices;

namespace Corvane.TestKit;

/// <summary>Has the tests run in the language of the machine, as the application does.</summary>
internal static class ApplicationCulture
{
    [ModuleInitializer]
    internal static void Install() => ScreenCulture.Install();
}
