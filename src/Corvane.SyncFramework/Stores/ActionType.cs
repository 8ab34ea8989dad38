namespace Corvane.SyncFramework;

public enum ActionType : byte
{
    None = 0,
    Get = 1,
    Commit = 2,
    Delete = 3,
}
