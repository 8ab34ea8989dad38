using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Translates between the names of deco models in a file and their numbers in a dive's header.</summary>
internal static class UDDFDecoModelImportData
{
    private const int Unknown = -1;

    /// <summary>An id that contains one of these names a deco model.</summary>
    private static readonly string[] DecoModelIdPossibilities = ["buehlmann-zhl16", "buehl", "zhl16c", "vpm", "vpmb", "vpm-gs", "vpm-gf", "rgbm", "dciem"];

    /// <summary>The name under which a dive's model is exported; empty for an unknown one.</summary>
    public static string DecoModelToUDDFString(int model) => model switch
    {
        DiveLogHeader.DECO_MODEL_GF => "zhl16c",
        DiveLogHeader.DECO_MODEL_VPMB or DiveLogHeader.DECO_MODEL_VPMB_GFS => "vpm-gf",
        DiveLogHeader.DECO_MODEL_DCIEM => "dciem",
        _ => "",
    };

    /// <summary>The model's number in a dive's header, −1 when there is none, and the gradient factors, if any.</summary>
    public static (int Model, buehlmannType? GradientFactors) GetDecoModel(ReferencedUDDFDiveData dive)
    {
        var models = dive.Document.decomodel;
        if (UDDFImportLinkMatcher.MatchLinkToReferencedData(dive.Before.link, models?.buehlmann) is { } linked) return (DiveLogHeader.DECO_MODEL_GF, linked);
        // Some links are only the name of a model, and not the id of an element.
        var id = GetDecoModelId(dive);
        return id.ToLowerInvariant() switch
        {
            "buehlmann-zhl16" or "buehl" or "zhl16c" or "zhl16b" when models is { buehlmann: [var first, ..] } => (DiveLogHeader.DECO_MODEL_GF, first),
            "vpm-gs" or "vpm-gf" when models is { vpm.Count: > 0 } => (DiveLogHeader.DECO_MODEL_VPMB_GFS, null),
            "vpm" when models is { vpm.Count: > 0 } => (DiveLogHeader.DECO_MODEL_VPMB, null),
            "dciem" => (DiveLogHeader.DECO_MODEL_DCIEM, null),
            _ when UDDFImportLinkMatcher.MatchLinkToReferencedData(dive.Before.link, models?.vpm) is not null => (DiveLogHeader.DECO_MODEL_VPMB, null),
            _ => (Unknown, null),
        };
    }

    /// <summary>The link that names a deco model. Buddies and sites don't count, as a buddy may be called Buehler.</summary>
    private static string GetDecoModelId(ReferencedUDDFDiveData dive)
    {
        var others = (dive.Document.diver?.buddy ?? []).Concat<ID_TYPE>(dive.Document.divesite?.site ?? []).Select(other => other.id).ToHashSet();
        return dive.Before.link.Select(link => link.@ref!)
            .FirstOrDefault(id => DecoModelIdPossibilities.Any(part => id.Contains(part, StringComparison.Ordinal)) && !others.Contains(id)) ?? "";
    }
}
