namespace Corvane.LogBook.Uddf;

internal enum generatorType
{
    converter,
    divecomputer,
    logbook,
}
