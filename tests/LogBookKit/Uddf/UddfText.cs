/*
 * Sets XML fragments into a fixed UDDF frame, so that a test writes only the parts it is about.
 */
namespace Corvane.TestKit;

/// <summary>A UDDF file of one dive, written by hand.</summary>
public sealed record UddfText
{
    /// <summary>What stands before the dives.</summary>
    public string Shared { get; init; } = "";

    public string Start { get; init; } = "2026-05-03T09:12:40";

    public string Before { get; init; } = "";

    /// <summary>
    /// Stands beside informationbeforedive and samples, not inside either.
    /// </summary>
    public string Tanks { get; init; } = "";

    public string Samples { get; init; } = "";

    public string After { get; init; } = "";

    /// <summary>
    /// Nothing is escaped or checked here, so a property with markup needs its own complete tags.
    /// </summary>
    public override string ToString() =>
        $"""
        <uddf xmlns="http://www.streit.cc/uddf/3.2/" version="3.2.0">{Shared}<profiledata><repetitiongroup><dive id="dive">
        <informationbeforedive><datetime>{Start}</datetime>{Before}</informationbeforedive>{Tanks}<samples>{Samples}</samples>
        <informationafterdive>{After}</informationafterdive></dive></repetitiongroup></profiledata></uddf>
        """;
}
