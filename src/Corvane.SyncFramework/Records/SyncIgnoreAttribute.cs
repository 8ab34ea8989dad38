namespace Corvane.SyncFramework;

/// <summary>Changes of this property stay here.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class SyncIgnoreAttribute : Attribute;
