namespace Corvane.LogBook.Uddf;

/// <summary>A number further from 0 than the limit counts as missing.</summary>
[AttributeUsage(AttributeTargets.Property)]
internal sealed class WithinAttribute(double limit) : Attribute
{
    public double Limit => limit;
}
