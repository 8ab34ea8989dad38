using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.Start;

/// <summary>Brings what earlier versions stored to its present form, before anything reads it.</summary>
internal static class AppFixups
{
    public static void Fixup()
    {
        UsersFolder.FinishReplacing();
        UserAccounts.RemoveDeleted();
        UserAccountPersistencePatcher.StartPatch();
        Preferences.Delete("LastFirmwareDataFetchTime");
    }
}
