/*
 * Tries each entry of DetailsField.All against search, print and UDDF export. Changes looks at the
 * dive without and with a text in the field, then puts the former value back, so one dive serves
 * for all fields. AssertMissing compares the fields without effect with a list in both directions,
 * so a new field must either work or be listed, and a listed one that begins to work must be
 * removed.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;
using Corvane.LogBook.Printing;
using Corvane.LogBook.Tests.Uddf;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Details;

/// <summary>What the diver notes about a dive is found, printed and exported. The lists have what is missing on purpose.</summary>
public sealed class DetailsFieldTests : IDisposable
{
    /// <summary>No page of the dive has a text of these.</summary>
    private static readonly string[] NotTyped =
    [
        "GnssEntryLocation", "GnssExitLocation", "TankProfileData", "DateAndTime",
        .. Enumerable.Range(1, 4).SelectMany(tank => new[] { $"Tank{tank}PressureStart", $"Tank{tank}PressureEnd" }),
        "AverageSAC", "BreathingGas", "Decompression", "Other1", "Other2", "Other3",
    ];

    /// <summary>
    /// Shared by search and export, so a name can stay here only while both of them leave it out.
    /// </summary>
    private static readonly string[] Choices =
    [
        "Environment", "Weather", "Conditions", "Platform", "Dress", "Apparatus", "ThermalComfort", "Workload", "Problems", "Malfunctions", "ExposureToAltitude",
    ];

    private readonly FreshSettings _settings = new();
    private readonly DiveLog _dive = Corvane.TestKit.StoredDives.Of(SampleDives.UnderIce());

    public void Dispose() => _settings.Dispose();

    /// <summary>
    /// The dive must not match the text by itself: both looks would then give true, and the field
    /// would count as missing.
    /// </summary>
    [Fact]
    public void The_search_finds_each_field() => AssertMissing([.. Choices, "Symptoms", "Visibility", "AirTemperature", "TankSize", "Weight"], (field, text) =>
    {
        var filter = DiveLogFilterFactory.CreateFilter(text);
        return Changes(field, text, () => filter(_dive));
    });

    /// <summary>
    /// Counts the printed texts, since "37" may also stand elsewhere on the page; one more still
    /// shows up as a change.
    /// </summary>
    [Fact]
    public void Paper_has_each_field() => AssertMissing(["AveloNotes"], (field, text) => Changes(
        field, text, () => DiveLogPrintingModelFactory.BuildDiveLogPrintingModel(_dive).TextFieldsDictionary.Count(printed => printed.Value?.Contains(text, StringComparison.Ordinal) == true)));

    [Fact]
    public void UDDF_has_each_field() => AssertMissing(Choices, (field, text) => Changes(
        field, text, () => field.Of(UddfExportTests.Copy(_dive).DiveLogDetails).Value == text));

    private static void AssertMissing(string[] onPurpose, Func<DetailsField, string, bool> has)
    {
        // What is in NotTyped is taken out before both comparisons, so such a field needs no entry
        // in the other lists.
        string[] missing = [.. DetailsField.All.Where(field => !has(field, GetText(field))).Select(field => field.Name).Except(NotTyped)];
        Assert.Empty(missing.Except(onPurpose));
        Assert.Empty(onPurpose.Except(missing));
    }

    /// <summary>The last choice, or what may be a number as well as a text.</summary>
    private static string GetText(DetailsField field)
        => typeof(DiveDetailsDropdownValueFactory).GetProperty(field.Name)?.GetValue(null) is DetailChoices choices ? choices.Keys[^1] : "37";

    /// <summary>
    /// The result of look must be comparable by value, like a bool or a count; a new list each time
    /// would always seem changed.
    /// </summary>
    private bool Changes<T>(DetailsField field, string text, Func<T> look)
    {
        var node = field.Of(_dive.DiveLogDetails);
        var former = node.Value;
        node.Value = "";
        var without = look();
        node.Value = text;
        var with = look();
        node.Value = former;
        return !Equals(without, with);
    }
}
