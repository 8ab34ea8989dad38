/*
 * Holds the counters that `DiveDetailsAnalysisAssembler` raises while it goes through the dives.
 * Most arrays have one place for each kind of dive, as numbered by `GetIndexForDiveType`; those
 * whose names begin with `Section` have one for each section of details instead.
 */
namespace Corvane.LogBook.Usage;

/// <summary>In how many dives of each kind a detail is filled in. The cloud knows the members by their names and order.</summary>
internal sealed class DiveDetailsAnalysis
{
    /// <summary>
    /// Must exceed the highest index that `GetIndexForDiveType` returns, which is 4.
    /// </summary>
    private const int Kinds = 5;
    /// <summary>
    /// Must equal the number of rows in the assembler's table of sections, whose positions serve as
    /// indexes here.
    /// </summary>
    private const int Sections = 4;

    public int[] TotalDives { get; } = new int[Kinds];

    public int[] Buddy { get; } = new int[Kinds];
    public int[] Location { get; } = new int[Kinds];
    public int[] Site { get; } = new int[Kinds];
    public int[] Notes { get; } = new int[Kinds];

    public int[] GasNotes { get; } = new int[Kinds];
    /// <summary>
    /// A dive raises at most one of the four open-circuit tank counters, and none if no tank has a
    /// pressure.
    /// </summary>
    public int[] TanksOneValue { get; } = new int[Kinds];
    public int[] TanksTwoValues { get; } = new int[Kinds];
    public int[] TanksThreeValue { get; } = new int[Kinds];
    public int[] TanksFourPlusValue { get; } = new int[Kinds];
    public int[] TanksOneCCRValue { get; } = new int[Kinds];
    public int[] TanksTwoCCRValues { get; } = new int[Kinds];

    public int[] AirTemperature { get; } = new int[Kinds];
    public int[] Visibility { get; } = new int[Kinds];
    public int[] Weather { get; } = new int[Kinds];
    public int[] Platform { get; } = new int[Kinds];
    public int[] Conditions { get; } = new int[Kinds];
    public int[] EnvironmentNotes { get; } = new int[Kinds];

    public int[] ThermalComfort { get; } = new int[Kinds];
    public int[] Workload { get; } = new int[Kinds];
    public int[] Problems { get; } = new int[Kinds];
    public int[] Malfunctions { get; } = new int[Kinds];
    public int[] Symptoms { get; } = new int[Kinds];
    public int[] ExposureToAltitude { get; } = new int[Kinds];
    public int[] IssueNotes { get; } = new int[Kinds];

    public int[] Dress { get; } = new int[Kinds];
    public int[] Apparatus { get; } = new int[Kinds];
    public int[] TankSize { get; } = new int[Kinds];
    public int[] Weight { get; } = new int[Kinds];
    public int[] GearNotes { get; } = new int[Kinds];

    /// <summary>
    /// These three overlap: a dive with all fields of a section filled in raises each of them.
    /// </summary>
    public int[] SectionOneField { get; } = new int[Sections];
    public int[] SectionTwoPlusFields { get; } = new int[Sections];
    public int[] SectionFull { get; } = new int[Sections];

    /// <summary>The models of the dive computers, each once.</summary>
    public List<string> ComputerNames { get; } = [];
}
