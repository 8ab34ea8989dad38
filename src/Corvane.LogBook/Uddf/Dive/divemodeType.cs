namespace Corvane.LogBook.Uddf;

internal enum divemodeType
{
    apnea,

    /// <summary>The older word for <see cref="apnea"/>.</summary>
    apnoe,
    closedcircuit,
    opencircuit,
    semiclosedcircuit,
}
