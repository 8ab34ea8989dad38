namespace Corvane.Dives;

public enum AveloPumpStatus
{
    PUMPING = 0,
    PURGING = 1,

    /// <summary>The sample had no usable pressure.</summary>
    DROPOUT = 2,

    NONE = 3,
}
