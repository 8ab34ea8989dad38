namespace Corvane.SyncFramework;

/// <summary>Changes of this property are not synced.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class SyncIgnoreAttribute : Attribute;
