namespace Corvane.LogBook.Uddf;

/// <summary>Marks a value that only samples need. It is skipped when a log book with its thousands of dives is opened.</summary>
[AttributeUsage(AttributeTargets.Property)]
internal sealed class ForSamplesAttribute : Attribute;
