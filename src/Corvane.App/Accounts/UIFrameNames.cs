namespace Corvane.App.Accounts;

/// <summary>The names of the frames that show something about accounts.</summary>
public static class UIFrameNames
{
    public const string EmptyLandingBackground = "FAB_Frame_Root_Mobile_Empty";
    public const string LandingPrompt = "FAB_Frame_Root_Mobile_NoUser";
    public const string UserStatusHome = "FAB_Frame_Root_Mobile_ProfileStatusHome";
    public const string UserStatusPreview = "FAB_Frame_Root_Mobile_ProfileStatusPreview";
    public const string UserStatusCorrupt = "FAB_Frame_Root_Mobile_ProfileStatusCorrupt";
    public const string UserStatusManage = "FAB_Frame_Mobile_ManageUserAccount";
    public const string UserPermissions = "FAB_Frame_UserProfilePanel_Permissions";
    public const string ManageAccounts = "FAB_Frame_Mobile_ManageAccounts";
    public const string RegisterUserProfile = "FAB_Frame_Root_Mobile_RegisterUserProfile";
    public const string LoginOnline = "FAB_Frame_Root_Mobile_ProfileUserLogin";
    public const string RecoverPassword = "FAB_Frame_Mobile_UserPasswordRecover";
    public const string SignInUser = "FAB_Frame_Root_Mobile_ProfileUserSignIn";
    public const string SignInChoice = "FAB_Frame_Mobile_Root_SignInChoice";
    public const string AdvancedOptions = "FAB_Frame_Mobile_Root_AdvancedOptions";
}
