namespace Corvane.LogBook.Uddf;

internal enum divemodeType
{
    apnea,

    /// <summary>The older word for the same.</summary>
    apnoe,
    closedcircuit,
    opencircuit,
    semiclosedcircuit,
}
