namespace Corvane.LogBook.Store;

/// <summary>Single dives cut from the memory of the older dive computers.</summary>
internal sealed class CVLogDataBrennicStyleFormatHandler() : DiveComputerLogHandler("cv-brennic");
