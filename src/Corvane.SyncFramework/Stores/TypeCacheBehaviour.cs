namespace Corvane.SyncFramework;

/// <summary>For how long records of a type are good, and how many of them are kept: the latest ones.</summary>
public sealed record TypeCacheBehaviour(Type Type, int CacheDurationsSec, uint CacheSize = uint.MaxValue);
