namespace Corvane.LogBook.Graph;

/// <summary>One of the lines of a series that has several.</summary>
public enum GraphSeriesSubtype
{
    None = 0,
    O2 = 1,
    He = 2,
    N2 = 3,
    Tank_1 = 4,
    Tank_2 = 5,
    Tank_3 = 6,
    Tank_4 = 7,
    O2_Sensor1 = 8,
    O2_Sensor2 = 9,
    O2_Sensor3 = 10,
}
