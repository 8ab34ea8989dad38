namespace Corvane.Foundation;

/// <summary>The kind of damage in a database file.</summary>
public enum IntegrityCheckResult
{
    Ok = 0,
    RowMissingFromIndex = 1,
    RowMissingFromAutoIndex = 2,
    RowMissingFromTable = 3,
    ConstraintFailed = 4,
}
