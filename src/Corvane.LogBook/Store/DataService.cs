namespace Corvane.LogBook.Store;

public sealed partial class DataService
{
    /// <summary>Version of the tables that this build writes.</summary>
    public const uint CURRENT_DB_VERSION = 12;
}
