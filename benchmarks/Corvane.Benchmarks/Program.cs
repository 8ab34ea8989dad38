using System.Diagnostics;
using Corvane.Benchmarks;

if (args is [StartMeasure.ChildArgument, .. var what]) return StartMeasure.RunAsChild(what);
if (args is [LineTraffic.ChildArgument]) return LineTraffic.RunAsChild();

// Each entry makes its measure only when it is asked for: some prepare a good deal of data.
var measures = new SortedDictionary<string, Func<Measure>>(StringComparer.Ordinal)
{
    ["decode"] = DecodeMeasure.Create,
    ["export-uddf"] = ExportUddfMeasure.Create,
    ["fetch-dives"] = FetchDivesMeasure.Create,
    ["filter-table"] = FilterTableMeasure.Create,
    ["first-sync"] = FirstSyncMeasure.Create,
    ["graph-frame"] = GraphFrameMeasure.Create,
    ["idle-sync"] = IdleSyncMeasure.Create,
    ["import-logs"] = ImportLogsMeasure.Create,
    ["import-uddf"] = ImportUddfMeasure.Create,
    ["map-frame"] = MapFrameMeasure.Create,
    ["open-log-book"] = OpenLogBookMeasure.Create,
    ["open-uddf"] = OpenLogBookMeasure.CreateWithUddf,
    ["print-dives"] = PrintDivesMeasure.Create,
    ["read-dive"] = ReadDiveMeasure.Create,
    ["scroll-cards"] = ScrollCardsMeasure.Create,
    ["send-dives"] = SendDivesMeasure.Create,
    ["start"] = StartMeasure.Create,
    ["table-mapping"] = TableMappingMeasure.Create,
};

// Each measure has a process of its own, since there is one window system, one main loop and one set of preferences to a process.
if (args is not [var name])
{
    foreach (var each in args.Length == 0 ? [.. measures.Keys] : args)
    {
        using var child = Process.Start(Environment.ProcessPath!, [each]);
        child.WaitForExit();
        if (child.ExitCode != 0) return child.ExitCode;
    }

    return 0;
}

if (!measures.TryGetValue(name, out var make))
{
    Console.Error.WriteLine($"No measure \"{name}\". There are: {string.Join(", ", measures.Keys)}");
    return 2;
}

Console.WriteLine(FormattableString.Invariant($"{name}: {make().Run():0.00} times its floor"));
return 0;
