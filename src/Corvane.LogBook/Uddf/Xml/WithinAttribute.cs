namespace Corvane.LogBook.Uddf;

/// <summary>A number further from 0 than this means nothing.</summary>
[AttributeUsage(AttributeTargets.Property)]
internal sealed class WithinAttribute(double limit) : Attribute
{
    public double Limit => limit;
}
