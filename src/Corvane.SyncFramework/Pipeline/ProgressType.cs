namespace Corvane.SyncFramework;

public enum ProgressType
{
    None = 0,
    Started = 1,
    Progress = 2,
    Completed = 3,
    Error = -1,
}
