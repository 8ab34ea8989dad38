namespace Corvane.LogBook.Uddf;

/// <summary>Only the samples are made of it. Who opens a log book reads thousands of dives without.</summary>
[AttributeUsage(AttributeTargets.Property)]
internal sealed class ForSamplesAttribute : Attribute;
