namespace Corvane.LogBook.Usage;

/// <summary>The summary of a diver's details and settings, sent once for each account.</summary>
internal sealed record AppUseAnalyticsExport(DiveDetailsAnalysis DiveDetailsAnalysis, SettingsAnalysis SettingsAnalysis);
