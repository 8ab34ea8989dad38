namespace Corvane.SyncFramework;

/// <summary>Batches don't get this property of a context.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class BatchIgnoreAttribute : Attribute;
