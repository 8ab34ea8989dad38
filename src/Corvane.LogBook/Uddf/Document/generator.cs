using System.ComponentModel;

namespace Corvane.LogBook.Uddf;

/// <summary>The program that wrote the document.</summary>
internal sealed class @generator
{
    public string? name { get; set; }
    /// <summary>A word that the format doesn't have counts as a log book.</summary>
    [DefaultValue(generatorType.logbook)] public generatorType? type { get; set; }
    public manufacturerType? manufacturer { get; set; }
    public string? version { get; set; }
    public DateTime? datetime { get; set; }
}
