namespace Corvane.LogBook.Uddf;

internal sealed class uddfDecomodel
{
    public IReadOnlyList<buehlmannType> buehlmann { get; set; } = [];
    public IReadOnlyList<ID_TYPE> vpm { get; set; } = [];
}
