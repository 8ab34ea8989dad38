/*
 * Checks which actions the account panel offers for an account that is local or in the cloud,
 * sound or damaged, open or not, previewed or not. The properties whose names start with Can are
 * read by reflection, so a new one that is true in a state fails the test until it is listed.
 */
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.Tests.Accounts;

public sealed class AccountPanelStateTests() : AccountTests(usesCloud: true)
{
    /// <param name="name">"local" or an address.</param>
    /// <param name="damage">"" for none, "damaged", or "kept" for an account that only keeps a damaged log book.</param>
    [Theory]
    [InlineData("local", "", true, false, "Manage")]
    [InlineData("local", "", true, true, "Manage")]
    [InlineData("local", "", false, true, "Activate Manage")]
    [InlineData("local", "damaged", true, false, "SignOut Repair")]
    [InlineData("local", "damaged", false, true, "Activate Repair Manage")]
    [InlineData("local", "kept", true, false, "SignOut ContactSupport")]
    [InlineData("ines@example.org", "", true, false, "ChooseStatus SignIn Manage")]
    [InlineData("ines@example.org", "", false, true, "Activate Manage")]
    [InlineData("ines@example.org", "damaged", true, false, "SignOut Repair")]
    public void Each_state_has_its_own_buttons(string name, string damage, bool isOpen, bool isPreview, string expected)
    {
        var config = UserAccountsPersistence.CreateNewUser(name, name, name.Contains('@') ? name : null);
        config.IsCorruptAccount = damage == "kept";
        // Both kinds of damage set the marker; "kept" has the flag in the config as well, which
        // turns Repair into ContactSupport.
        if (damage.Length > 0) CorruptionMarker.Set(config.DataPath, "A page cannot be read.");

        var state = AccountPanelState.Of(new UserAccount(name, config), isOpen, isPreview);

        Assert.Equal(expected.Split(' ').Order(),
            typeof(AccountPanelState).GetProperties().Where(property => property.Name.StartsWith("Can") && property.GetValue(state) is true)
            .Select(property => property.Name[3..]).Order());
        // A preview of a damaged account does not count as damaged here, although its buttons
        // still include Repair.
        Assert.Equal(damage.Length > 0 && !isPreview, state.IsDamaged);
    }
}
