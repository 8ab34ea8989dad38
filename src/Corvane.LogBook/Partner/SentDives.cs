using Corvane.Dives;
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.Partner;

/// <summary>
/// How far the dives of each dive computer have been sent to the partner: up to the number that the account keeps for it. The
/// dive with that number is sent once more with the next ones.
/// </summary>
internal static class SentDives
{
    public static bool AveloDiveHasBeenSent(UserAccount account, DiveLog dive)
        => account.Config.AveloUserData is { } data
            && data.SentDivesTracker.TryGetValue(DiveLogSerialNumberUtil.GetSerialNumberToHex(dive), out var number)
            && dive.DiveLogHeader.DiveNumber < number;

    /// <summary>
    /// Raises each number as far as all dives have arrived. Lowers it to a dive that has not, which would never be sent otherwise.
    /// </summary>
    /// <param name="all">The partner's dives in the log book.</param>
    public static void Update(UserAccount account, IEnumerable<DiveLog> all, IReadOnlyCollection<DiveLog> sent, IReadOnlyCollection<DiveLog> failed)
    {
        if (account.Config.AveloUserData is not { } data) return;
        var (sentIds, failedIds) = (Ids(sent), Ids(failed));
        var concerned = sent.Concat(failed).Select(DiveLogSerialNumberUtil.GetSerialNumberToHex).ToHashSet();
        foreach (var computer in all.GroupBy(DiveLogSerialNumberUtil.GetSerialNumberToHex).Where(computer => concerned.Contains(computer.Key)))
        {
            uint? known = data.SentDivesTracker.TryGetValue(computer.Key, out var number) ? number : null;
            var missing = computer.Where(dive => !HasArrived(dive)).Select(NumberOf).DefaultIfEmpty(uint.MaxValue).Min();
            var highest = computer.Select(NumberOf).Where(arrived => arrived < missing).Select(arrived => (uint?)arrived).Append(known).Max();
            if (highest is { } last) data.SentDivesTracker[computer.Key] = Math.Min(last, missing);

            bool HasArrived(DiveLog dive)
            {
                var id = DiveLogSerialNumberUtil.GetDiveID(dive);
                return sentIds.Contains(id) || (NumberOf(dive) <= known && !failedIds.Contains(id));
            }
        }

        account.Config.AveloUserData = data;
    }

    private static uint NumberOf(DiveLog dive) => (uint)dive.DiveLogHeader.DiveNumber;

    private static HashSet<string> Ids(IEnumerable<DiveLog> dives) => [.. dives.Select(DiveLogSerialNumberUtil.GetDiveID)];
}
