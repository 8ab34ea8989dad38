using System.Buffers;
using System.Text.RegularExpressions;

namespace Corvane.LogBook.Store;

/// <summary>
/// A damaged file, with every row that is still in it. A lost page costs the rows on it, and not those that SQLite would look
/// for through it. Nothing is written.
/// </summary>
internal sealed partial class DamagedDatabase : IDisposable
{
    /// <summary>Other letters in the text that made a table are damage: a column more or less would cost all rows.</summary>
    private static readonly SearchValues<char> LettersOfTables = SearchValues.Create("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_ \t\r\n\"'`[](),");

    private static readonly Column[] ColumnsOfSchema = [new("type", "text"), new("name", "text"), new("tbl_name", "text"), new("rootpage", "int"), new("sql", "text")];

    private readonly DatabaseConnection _target;
    private readonly DamagedPages _pages;
    private readonly Dictionary<string, Tree> _trees = [];

    /// <summary>By table: pages with rows that no tree leads to, because a page above them is lost, or older than they are.</summary>
    private readonly Lazy<ILookup<string, int>> _strays;

    private readonly Lazy<bool> _isOfOtherVersion;

    /// <param name="path">Nobody may be writing to it.</param>
    /// <param name="target">A sound file with the same tables.</param>
    /// <param name="similar">Others, perhaps damaged, that may tell what this one no longer does: how its tables are made and where they begin.</param>
    public DamagedDatabase(string path, DatabaseConnection target, IReadOnlyList<string> similar)
    {
        _target = target;
        _pages = new(path, [.. similar, target.DatabasePath]);
        foreach (var tree in ReadTrees(_pages, isOwn: true)) _trees.TryAdd(tree.Name, tree);
        foreach (var file in similar.Append(target.DatabasePath))
        {
            using var pages = new DamagedPages(file, [target.DatabasePath]);
            foreach (var tree in ReadTrees(pages, isOwn: false))
            {
                if (!_trees.TryAdd(tree.Name, tree) && _trees[tree.Name] is { Columns.Count: 0 } own) own.Columns = tree.Columns;
            }
        }

        var reached = new HashSet<int>();
        foreach (var tree in _trees.Values.OrderByDescending(tree => tree.IsOwn)) Follow(_pages, tree, reached);
        _strays = new(() => FindStrays(reached));
        _isOfOtherVersion = new(() => Read(typeof(CVC_TableVersion)).Select(row => ((CVC_TableVersion)row.Record).DbVersion).DefaultIfEmpty((int)DataService.CURRENT_DB_VERSION).Max() != DataService.CURRENT_DB_VERSION);
    }

    public void Dispose() => _pages.Dispose();

    /// <summary>The rows that belong to the table.</summary>
    public IEnumerable<DamagedRow> Read(Type recordType) => FindTree(recordType) is { } table ? Read(recordType, table, table.Pages) : [];

    /// <summary>
    /// Rows that most likely do. Where the list of free pages is lost too, there may be some that were deleted, and older versions
    /// of others.
    /// </summary>
    public IEnumerable<DamagedRow> ReadStrays(Type recordType)
        => FindTree(recordType) is { } table ? Read(recordType, table, _strays.Value[table.Name]) : [];

    /// <summary>The keys that the table's index holds, also those of rows that are lost.</summary>
    public IEnumerable<string> ReadKeys(Type recordType) => FindIndex(recordType) is { } index
        ? index.Pages.SelectMany(page => _pages.ReadRecords(_pages.Read(page))).Select(entry => entry.Values.FirstOrDefault()).OfType<Utf8Text>().Select(key => key.ToString())
        : [];

    /// <summary>Whether there may have been rows of which not even the keys are left.</summary>
    public bool MayHaveLostKeys(Type recordType)
    {
        var tellsAllTables = _trees["sqlite_schema"] is { HasLostPages: false };
        return IsIncomplete(FindTree(recordType)) && (FindIndex(recordType) is not { } index || IsIncomplete(index));

        // A table of which only other files tell need not be in this one.
        bool IsIncomplete(Tree? tree) => tree is { IsOwn: true } ? tree.HasLostPages : !tellsAllTables && tree is not { HasLostPages: false };
    }

    /// <summary>
    /// What a file tells of its tables and indexes. That stands in a table itself, which begins on the first page; where that is
    /// lost, the others are looked for.
    /// </summary>
    private List<Tree> ReadTrees(DamagedPages pages, bool isOwn)
    {
        var schema = new Tree("sqlite_schema", 1, IsTable: true, IsOwn: true) { Columns = ColumnsOfSchema };
        Follow(pages, schema, []);
        List<Tree> trees = [new(schema.Name, schema.Root, IsTable: true, isOwn) { Columns = ColumnsOfSchema }, .. ReadAll(schema.Pages.Select(pages.Read), isOwn)];
        if (schema.HasLostPages)
        {
            var others = Enumerable.Range(1, pages.Count).Except(schema.Pages).Select(pages.Read).Where(page => page is { IsOfTable: true, HasRecords: true });
            // A page that is no longer in use may hold a table as it was before it got more columns.
            trees.AddRange(ReadAll(others.Where(page => pages.ReadRecords(page).Take(1).Any(row => ReadTree(row, false) is not null)), false).OrderByDescending(tree => tree.Columns.Count));
        }

        return trees;

        IEnumerable<Tree> ReadAll(IEnumerable<TreePage> some, bool isCertain) => some.SelectMany(pages.ReadRecords).Select(row => ReadTree(row, isCertain)).OfType<Tree>();
    }

    private static Tree? ReadTree(DamagedRecord row, bool isOwn)
    {
        if (row.Values is not [Utf8Text type, Utf8Text name, Utf8Text, long root, var text]) return null;
        if (type.ToString() == "index") return new(name.ToString(), (int)root, IsTable: false, isOwn);
        if (type.ToString() != "table") return null;
        var sql = text?.ToString() ?? "";
        var isWhole = row.IsWhole && sql.EndsWith(')') && !sql.AsSpan().ContainsAnyExcept(LettersOfTables);
        return new(name.ToString(), (int)root, IsTable: true, isOwn)
        {
            Columns = !isWhole ? [] : [.. ColumnText().Matches(sql[(sql.IndexOf('(', StringComparison.Ordinal) + 1)..])
                .Select(column => new Column(column.Groups["name"].Value, column.Groups["type"].Value, column.Groups["number"].Success))],
        };
    }

    /// <summary>A column in the text that made its table. An integer as the key is the number of the row.</summary>
    [GeneratedRegex("""(^|,)\s*"?(?<name>\w+)"?(?<number>\s+integer\s+primary\s+key)?(\s+(?<type>\w+))?""", RegexOptions.IgnoreCase)]
    private static partial Regex ColumnText();

    private Tree? FindTree(Type recordType) => _trees.GetValueOrDefault(TableMapping.Of(recordType).TableName);

    private Tree? FindIndex(Type recordType) => _trees.GetValueOrDefault($"sqlite_autoindex_{TableMapping.Of(recordType).TableName}_1");

    /// <summary>Finds the pages with records, in their order.</summary>
    private void Follow(DamagedPages pages, Tree tree, HashSet<int> reached)
    {
        var next = new Stack<int>([tree.Root]);
        while (next.TryPop(out var number))
        {
            var page = pages.IsPage(number) && !reached.Contains(number) ? pages.Read(number) : null;
            if (page is not { IsTree: true } || page.IsOfTable != tree.IsTable || !IsOf(tree, page, pages))
            {
                tree.HasLostPages = true;
                continue;
            }

            reached.Add(number);
            if (page.HasRecords) tree.Pages.Add(number);
            foreach (var child in page.Children.Reverse()) next.Push(child);
        }
    }

    /// <summary>
    /// A page may lie where that of another table was. And what another file tells of the place of a table, or a page that may
    /// be out of use, need not hold.
    /// </summary>
    private bool IsOf(Tree tree, TreePage page, DamagedPages pages)
    {
        if (!tree.IsTable || page.IsInner || pages.ReadRecords(page).FirstOrDefault() is not { } first) return true;
        return tree.IsOwn ? pages.ReadRecords(page).Any(tree.MayHold) : FindTables(first).Contains(tree);
    }

    /// <summary>Tables are told apart by their number of columns, and by what these hold. Older rows may have fewer.</summary>
    private IEnumerable<Tree> FindTables(DamagedRecord row)
        => _trees.Values.Where(tree => tree.MayHold(row)).GroupBy(tree => tree.Columns.Count).MinBy(same => same.Key) ?? Enumerable.Empty<Tree>();

    private ILookup<string, int> FindStrays(HashSet<int> reached)
    {
        var free = _pages.FindFreePages();
        return Enumerable.Range(1, _pages.Count).Where(number => !reached.Contains(number) && !free.Contains(number))
            .Select(_pages.Read).Where(page => page is { IsOfTable: true, HasRecords: true })
            .Select(page => (page.Number, Row: _pages.ReadRecords(page).FirstOrDefault())).Where(page => page.Row is not null)
            .Select(page => (page.Number, Tables: FindTables(page.Row!).ToList())).Where(page => page.Tables.Count == 1)
            .ToLookup(page => page.Tables[0].Name, page => page.Number);
    }

    private IEnumerable<DamagedRow> Read(Type recordType, Tree table, IEnumerable<int> pages)
    {
        var rowNumber = table.Columns.FirstOrDefault(column => column.IsRowNumber)?.Name;
        string[] names = [.. table.Columns.Select(column => column.Name)];
        var misspelt = recordType != typeof(CVC_TableVersion) && _isOfOtherVersion.Value ? [] : TableMapping.Of(recordType).FindMisspelt(names).ToList();
        foreach (var (wrong, right) in misspelt) names[Array.IndexOf(names, wrong)] = right;
        var row = new RowReader(_target, recordType, names, rowNumber);
        return pages.SelectMany(page => _pages.ReadRecords(_pages.Read(page))).Select(row.Read).OfType<DamagedRow>();
    }

    /// <param name="IsOwn">The damaged file itself tells for certain where it begins.</param>
    private sealed record Tree(string Name, int Root, bool IsTable, bool IsOwn)
    {
        /// <summary>None for an index, and where the text that made the table is damaged.</summary>
        public IReadOnlyList<Column> Columns { get; set; } = [];

        public List<int> Pages { get; } = [];

        public bool HasLostPages { get; set; }

        public bool MayHold(DamagedRecord row) => row.Values.Length <= Columns.Count && row.Values.Zip(Columns).All(pair => pair.Second.MayHold(pair.First));
    }

    private sealed record Column(string Name, string Type, bool IsRowNumber = false)
    {
        /// <summary>SQLite stores no number where texts belong, and Corvane no text where numbers do.</summary>
        public bool MayHold(object? value) => value switch
        {
            long or double => !Type.Equals("varchar", StringComparison.OrdinalIgnoreCase),
            string or Utf8Text => !Type.EndsWith("int", StringComparison.OrdinalIgnoreCase) && !Type.Equals("integer", StringComparison.OrdinalIgnoreCase),
            _ => true,
        };
    }
}
