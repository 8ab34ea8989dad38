namespace Corvane.SyncFramework.Orrery;

/// <summary>From the most to the least important.</summary>
public enum OrreryLogLevel
{
    Critical = 0,
    Error = 1,
    Warning = 2,
    Info = 3,
    Debug = 4,
    Spam = 5,
}
