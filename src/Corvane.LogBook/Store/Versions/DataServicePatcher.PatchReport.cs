namespace Corvane.LogBook.Store;

public static partial class DataServicePatcher
{
    public enum ReportActions
    {
        None = 0,
        Migrate = 1,
        Recover = 2,
    }

    /// <summary>What became of a database file that was to come to the present version.</summary>
    public sealed class PatchReport(string filePath)
    {
        /// <summary>The first version that stores dives as raw logs.</summary>
        private const int FirstVersionWithRawLogs = 11;

        public string DbFilePath { get; } = filePath;
        public string DbFileName => Path.GetFileName(DbFilePath);
        public string FolderPath => Path.GetDirectoryName(DbFilePath)!;

        /// <summary>What SQLite found in the file before the first step; "ok" for a sound one.</summary>
        public string IntegrityResult { get; set; } = "";

        /// <summary>The file can be used, and SQLite finds no fault in it.</summary>
        public bool IsSound => Exception is null && IntegrityResult == SQLLiteUtil.Sound;

        /// <summary>Dives whose logs no longer decode although SQLite finds no fault, if a repair can bring them back.</summary>
        public IReadOnlyList<string> DamagedLogs { get; set; } = [];

        /// <summary>Dives whose notes read as rubbish, if a repair can bring them back.</summary>
        public IReadOnlyList<string> DamagedNotes { get; set; } = [];

        /// <summary>A repair would find nothing that the file itself doesn't tell.</summary>
        public bool IsWhole => IsSound && DamagedLogs.Count + DamagedNotes.Count == 0;

        /// <summary>Rows have been found again that a damaged index had hidden, or given another key.</summary>
        public bool IsMended { get; set; }

        /// <summary>0 for the tables that every start looks after, then each version reached.</summary>
        public List<int> VersionUpdates { get; } = [];

        /// <summary>The version that the last step reached; 0 when none was needed.</summary>
        public int LastPatched => VersionUpdates.LastOrDefault();

        public ReportActions ReportAction => VersionUpdates.Contains(FirstVersionWithRawLogs) ? ReportActions.Migrate : ReportActions.None;

        /// <summary>Dives whose details the care for the file has put right.</summary>
        public IReadOnlyList<string> ChangedDives { get; set; } = [];

        public int Code { get; set; }
        public string Message { get; set; } = "";
        public Exception? Exception { get; private set; }

        internal PatchReport Fail(int code, string message, Exception exception)
        {
            (Code, Message, Exception) = (code, message, exception);
            return this;
        }
    }
}
