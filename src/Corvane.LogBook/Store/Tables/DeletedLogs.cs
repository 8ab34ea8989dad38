using Newtonsoft.Json;

namespace Corvane.LogBook.Store;

/// <summary>Keeps in mind that the diver has deleted a dive, for installations that still have it.</summary>
public sealed class DeletedLogs
{
    [PrimaryKey, Unique, JsonConverter(typeof(ToStringJsonConverter))]
    public string DiveID { get; set; } = "";

    public DateTime DeletedAsOf { get; set; }
}
