using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Makes a new handler for each download.</summary>
public sealed class DiveComputerDownloadHandlerFactory(ILocalCache localCache)
{
    public enum TypeOfHandler
    {
        /// <summary>Fetches dives into the log book.</summary>
        QNF = 0,

        /// <summary>Fetches diagnostics into files.</summary>
        Diagnostic = 1,
    }

    public DiveComputerDownloadHandler GetHandler(DCDeviceAgent agent, TypeOfHandler typeOfHandler)
        => typeOfHandler == TypeOfHandler.Diagnostic ? new DiagnosticDiveComputerDownloadHandler(agent) : new SelectiveQNFDownloadHandler(agent, localCache);
}
