using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.Cloud;

/// <summary>Gets the good records out of an answer in which some cannot be read: otherwise one of them would keep all others back for ever.</summary>
internal static class BadRecords
{
    /// <summary>Reads the answer without its bad records. None when it still cannot be read.</summary>
    /// <param name="list">The member that holds the records.</param>
    /// <param name="standFor">Makes what takes the place of a bad record, if anything shall.</param>
    public static TAnswer? LeaveOut<TAnswer, TRecord>(
        string json, string list, Func<string, TAnswer?> read, Func<string, TRecord?> readRecord, Func<JToken, JToken>? standFor = null) where TAnswer : class
    {
        try
        {
            using var reader = new JsonTextReader(new StringReader(json)) { DateParseHandling = DateParseHandling.None };
            var answer = JObject.Load(reader);
            if (answer[list] is not JArray records) return null;
            foreach (var record in records.Where(record => !CanBeRead(record)).ToList())
            {
                LogManager.Trace($"The cloud's record of {record.SelectToken("DiveID") ?? record.SelectToken("log_id")} cannot be read.", LogManager.LOGLEVEL.ERROR);
                if (standFor is null) record.Remove();
                else record.Replace(standFor(record));
            }

            return read(answer.ToString(Formatting.None));
        }
        catch (JsonException)
        {
            return null;
        }

        bool CanBeRead(JToken record)
        {
            try
            {
                return readRecord(record.ToString(Formatting.None)) is not null;
            }
            catch (JsonException)
            {
                return false;
            }
        }
    }
}
