namespace Corvane.LogBook.Usage;

/// <summary>The summary that an account sends once.</summary>
internal sealed record AppUseAnalyticsExport(DiveDetailsAnalysis DiveDetailsAnalysis, SettingsAnalysis SettingsAnalysis);
