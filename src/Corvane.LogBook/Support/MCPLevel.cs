namespace Corvane.LogBook.Support;

/// <summary>How much somebody may do with the support tools.</summary>
public enum MCPLevel
{
    /// <summary>Allows only the commands that the cloud names.</summary>
    Level0 = 0,
    Level1 = 1,
    Level2 = 2,
    Level3 = 3,
    Level4 = 4,
    SupportUser = 5,
    SuperAdmin = 6,
}
