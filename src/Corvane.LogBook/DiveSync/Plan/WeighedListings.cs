using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Both sides without the deletions that their dives have outlived.</summary>
/// <param name="Deletions">Those that stand and must reach both sides with a later time than either has.</param>
internal sealed record WeighedListings(LocalListing Local, SyncListing Cloud, IReadOnlyList<SyncV3Metadata> Deletions);
