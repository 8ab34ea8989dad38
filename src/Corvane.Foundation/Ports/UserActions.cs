namespace Corvane.Foundation;

/// <summary>What a diver does, by the names in the usage statistics.</summary>
public enum UserActions
{
    UA_CorruptAccount = 0,
    UA_Export = 1,
    UA_FieldEdited = 2,
    UA_Import = 3,
    UA_Login = 4,
    UA_LoginWithPassword = 5,
    UA_SettingsChanged = 6,
    UA_SwitchedAccount = 7,
    UA_CreatedWaypoint = 8,
    UA_DiveSiteEdited = 9,
    UA_EditedLegacyLocation = 10,
    UA_CvCustom = 11,
}
