namespace Corvane.Dives;

/// <summary>Merges two copies of a dive's details field by field.</summary>
public static class XmlNodeClassMergerTool
{
    public enum MergeAction
    {
        NoChange = 0,
        Mine = 1,
        Theirs = 2,
    }

    /// <summary>
    /// Writes each winner into <paramref name="targetData"/>, which may be one of the sources, and a line for every
    /// field but the long tank profile into <paramref name="report"/>.
    /// </summary>
    /// <param name="takesB">Whether the text of source B wins. Without it the newer edit does, and on a tie source A.</param>
    public static void XmlNodeClassMerger(
        DiveLogDetails sourceA, DiveLogDetails sourceB, DiveLogDetails targetData, ICollection<string>? report = null, Func<DetailsField, bool>? takesB = null)
    {
        foreach (var field in DetailsField.All)
        {
            var (nodeA, nodeB, target) = (field.Of(sourceA), field.Of(sourceB), field.Of(targetData));
            var line = report is null || field.Name == nameof(DiveLogDetails.TankProfileData) ? null : $"Field[{field.Name}]: {Describe(nodeA, nodeB)}";
            Write(takesB?.Invoke(field) ?? nodeB.Timestamp > nodeA.Timestamp ? nodeB : nodeA, target);
            if (line is not null) report!.Add($"{line} T[{target.Value}]");
        }
    }

    private static void Write(XMLNode winner, XMLNode target)
    {
        if (winner == target) return;
        target.Value = winner.Value;
        target.Timestamp = winner.Timestamp;
        target.ReliableTime = winner.ReliableTime;
    }

    private static string Describe(XMLNode nodeA, XMLNode nodeB)
    {
        var action = nodeA.Timestamp == nodeB.Timestamp ? MergeAction.NoChange : nodeA.Timestamp > nodeB.Timestamp ? MergeAction.Mine : MergeAction.Theirs;
        return $"Action[{action}] A[{nodeA.Value}:{nodeA.Timestamp}] B[{nodeB.Value}:{nodeB.Timestamp}]";
    }
}
