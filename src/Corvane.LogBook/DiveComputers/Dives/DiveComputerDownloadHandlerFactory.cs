using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Makes what a download needs. Each has its own.</summary>
public sealed class DiveComputerDownloadHandlerFactory(ILocalCache localCache)
{
    public enum TypeOfHandler
    {
        /// <summary>Dives into the log book.</summary>
        QNF = 0,

        /// <summary>Diagnostics into files.</summary>
        Diagnostic = 1,
    }

    public DiveComputerDownloadHandler GetHandler(DCDeviceAgent agent, TypeOfHandler typeOfHandler)
        => typeOfHandler == TypeOfHandler.Diagnostic ? new DiagnosticDiveComputerDownloadHandler(agent) : new SelectiveQNFDownloadHandler(agent, localCache);
}
