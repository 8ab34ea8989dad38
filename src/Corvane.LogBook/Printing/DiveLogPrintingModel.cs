namespace Corvane.LogBook.Printing;

/// <summary>One dive as it is printed: what stands in the fields of a template, by the names of the fields.</summary>
/// <param name="diveId">The dive key.</param>
internal sealed class DiveLogPrintingModel(string diveId)
{
    /// <summary>The field with the dive's profile.</summary>
    public const string DIVE_GRAPH_FIELD = "dive_graph";

    public string DiveId => diveId;

    /// <summary>Texts, by the names of their fields. Without a text the field stays blank.</summary>
    public Dictionary<string, string?> TextFieldsDictionary { get; } = [];

    /// <summary>Names of pictures, by the names of their fields.</summary>
    public Dictionary<string, string> ImageFieldsDictionary { get; } = [];

    public PrintableDiveLogPlotModel? PrintableDiveLogPlotModel { get; set; }

    /// <summary>For the log only.</summary>
    public override string ToString() => string.Join('\n', TextFieldsDictionary.Select(field => $"{field.Key}: {field.Value}"));
}
