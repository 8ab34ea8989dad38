/*
 * Holds the model names as constants, the model numbers that tell two Lorrin models apart, and the
 * ordered list of names to choose from; other code compares these texts exactly.
 */
namespace Corvane.Dives;

/// <summary>Display names of the maker's dive computers.</summary>
public static class DiveComputersConstId
{
    /// <summary>
    /// Stands for a negative product code without a model number. An export without a serial number
    /// writes "Dive" instead.
    /// </summary>
    public const string Unknown = "--";
    /// <summary>
    /// Log file names for this model get the extension "cvlogz", which is expanded in rows of 16
    /// bytes, not 32.
    /// </summary>
    public const string Brennic = "Brennic";
    public const string Quillet = "Quillet";
    public const string Quillet2 = "Quillet 2";
    public const string Quillet3 = "Quillet 3";
    public const string Varrow = "Varrow";
    public const string VarrowAi = "Varrow AI";
    public const string Varrow2 = "Varrow 2";
    public const string Varrow3 = "Varrow 3";
    public const string Ovik = "OVIK";
    public const string Ovik2 = "OVIK 2";
    public const string Hessik = "Hessik";
    public const string Lorrin = "Lorrin";
    public const string LorrinTx = "Lorrin TX";
    public const string Talvin = "Talvin";
    public const string TalvinTx = "Talvin TX";
    public const string Dunnel = "Dunnel";
    public const string Fendle = "Fendle";
    /// <summary>
    /// Fallback when a model number matches no known model.
    /// </summary>
    public const string CorvaneDevice = "Corvane Device";
}

/// <summary>Model numbers of the two computers that share one product code.</summary>
public static class DiveComputerModelNumberAscii
{
    /// <summary>
    /// Compared after cutting at the first dash or NUL, so "15301-2" still finds this model.
    /// </summary>
    public const string Lorrin = "15301";
    public const string LorrinTx = "15302";
}

/// <summary>
/// Lists each display name except Unknown; a new constant must be added here by hand.
/// </summary>
public static class DiveComputerProductArray
{
    /// <summary>The names in the order in which a diver is offered them.</summary>
    public static IReadOnlyList<string> DCArray { get; } =
    [
        DiveComputersConstId.Brennic,
        DiveComputersConstId.Quillet,
        DiveComputersConstId.Quillet2,
        DiveComputersConstId.Quillet3,
        DiveComputersConstId.Varrow,
        DiveComputersConstId.VarrowAi,
        DiveComputersConstId.Varrow2,
        DiveComputersConstId.Varrow3,
        DiveComputersConstId.Ovik,
        DiveComputersConstId.Ovik2,
        DiveComputersConstId.Hessik,
        DiveComputersConstId.Lorrin,
        DiveComputersConstId.LorrinTx,
        DiveComputersConstId.Talvin,
        DiveComputersConstId.TalvinTx,
        DiveComputersConstId.Dunnel,
        DiveComputersConstId.Fendle,
        DiveComputersConstId.CorvaneDevice,
    ];
}
