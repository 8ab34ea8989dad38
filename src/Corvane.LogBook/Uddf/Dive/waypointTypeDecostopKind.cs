namespace Corvane.LogBook.Uddf;

internal enum waypointTypeDecostopKind
{
    safety,
    mandatory,
}
