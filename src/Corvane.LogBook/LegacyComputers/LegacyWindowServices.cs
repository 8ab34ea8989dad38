using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>What the windows for older dive computers need of the application.</summary>
/// <param name="GetDiveLogs">The log book's dives of the dive computer with this serial number; none while it is being read.</param>
/// <param name="ChooseDives">Lets the diver tick some of the dives, among which they may have the downloaded ones shown; none when they don't want any.</param>
public sealed record LegacyWindowServices(
    CommandManager Manager,
    ProfileController Profile,
    Func<long, IReadOnlyList<DiveLog>?> GetDiveLogs,
    Func<ManifestCheckboxListVo, CancellationToken, Task<IReadOnlyList<ManifestRecord>?>> ChooseDives);
