/*
 * Measures what the table mapping costs beside plain SQLite commands. Create makes the samples
 * once, and both sides write them to a new database file and read the rows back into Sample
 * objects. Map leaves the table, the inserts and the reading to DatabaseConnection, while
 * WriteByHand spells them out. Both end in Check. A column added to Sample has to be added to the
 * statements, parameters and reader of WriteByHand too, or the two sides no longer do the same
 * work.
 */
using System.Globalization;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Benchmarks;

/// <summary>100,000 records into a new table and out again, beside the same rows through statements written by hand.</summary>
internal static class TableMappingMeasure
{
    private const int Count = 100_000;
    /// <summary>
    /// Holds whole seconds, which loses nothing here, as the samples are taken one second apart.
    /// </summary>
    private const string TimeForm = "yyyy-MM-dd HH:mm:ss";

    public static Measure Create()
    {
        var folder = new TemporaryFolder();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => folder.Dispose();
        // The values follow from i alone, so they are the same in each run. For i = 12,345 the
        // DiveId is "123456789012", the depth 34.5, the temperature 9, and RawBytes null. The
        // largest Time, 999,990,000, still fits an int. ToArray makes the objects now, outside the
        // measured work.
        var samples = Enumerable.Range(0, Count).Select(i => new Sample
        {
            DiveId = $"1234567890{i / 1000}",
            Time = i * 10_000,
            Depth = i % 400 / 10f,
            Temperature = 4 + (i % 20),
            AveragePPO2 = 0.21 + (i % 100 / 100.0),
            Decompression = i % 3 == 0,
            Taken = new DateTime(2024, 5, 1).AddSeconds(i),
            RawBytes = i % 50 == 0 ? new byte[32] : null,
        }).ToArray();
        return new Measure("table-mapping", () => Map(folder.File("mapped.db"), samples), () => WriteByHand(folder.File("by-hand.db"), samples));
    }

    private static void Map(string path, Sample[] samples)
    {
        // Rows left from an earlier run would be counted by Check. Delete does nothing if there is
        // no such file.
        File.Delete(path);
        using var connection = new DatabaseConnection(path);
        connection.CreateTable<Sample>();
        connection.InsertAll(samples);
        Check(connection.Query<Sample>("select * from Sample"));
    }

    private static void WriteByHand(string path, Sample[] samples)
    {
        File.Delete(path);
        // Without pooling, disposing of the connection closes the file. A pooled one would keep it
        // open into the next run's File.Delete.
        using var connection = new SqliteConnection($"Data Source={path};Pooling=False");
        connection.Open();
        using var create = connection.CreateCommand();
        create.CommandText = """
            create table Sample(Id integer primary key autoincrement not null, DiveId varchar, Time integer, Depth float,
                Temperature integer, AveragePPO2 float, Decompression integer, Taken datetime, RawBytes blob)
            """;
        create.ExecuteNonQuery();

        // One transaction for all the rows: otherwise each insert would be committed by itself,
        // which takes far longer.
        using (var transaction = connection.BeginTransaction())
        {
            // A command takes over the transaction that is open when it is created, so this comes
            // after BeginTransaction.
            using var insert = connection.CreateCommand();
            insert.CommandText = """
                insert into Sample(DiveId, Time, Depth, Temperature, AveragePPO2, Decompression, Taken, RawBytes)
                values ($dive, $time, $depth, $temperature, $ppo2, $decompression, $taken, $raw)
                """;
            var dive = insert.Parameters.Add("$dive", SqliteType.Text);
            var time = insert.Parameters.Add("$time", SqliteType.Integer);
            var depth = insert.Parameters.Add("$depth", SqliteType.Real);
            var temperature = insert.Parameters.Add("$temperature", SqliteType.Integer);
            var ppo2 = insert.Parameters.Add("$ppo2", SqliteType.Real);
            var decompression = insert.Parameters.Add("$decompression", SqliteType.Integer);
            var taken = insert.Parameters.Add("$taken", SqliteType.Text);
            var raw = insert.Parameters.Add("$raw", SqliteType.Blob);
            // The statement is compiled once, and the loop changes nothing but the values.
            insert.Prepare();
            foreach (var sample in samples)
            {
                dive.Value = sample.DiveId;
                time.Value = sample.Time;
                depth.Value = sample.Depth;
                temperature.Value = sample.Temperature;
                ppo2.Value = sample.AveragePPO2;
                decompression.Value = sample.Decompression;
                taken.Value = sample.Taken.ToString(TimeForm, CultureInfo.InvariantCulture);
                // A parameter whose value is null throws when the statement runs. DBNull is what
                // stores NULL.
                raw.Value = (object?)sample.RawBytes ?? DBNull.Value;
                insert.ExecuteNonQuery();
            }

            transaction.Commit();
        }

        using var select = connection.CreateCommand();
        // The reader below goes by position, 0 for Id to 8 for RawBytes, so the order here and
        // there must agree.
        select.CommandText = "select Id, DiveId, Time, Depth, Temperature, AveragePPO2, Decompression, Taken, RawBytes from Sample";
        using var reader = select.ExecuteReader();
        var read = new List<Sample>();
        while (reader.Read())
        {
            read.Add(new Sample
            {
                Id = reader.GetInt32(0),
                DiveId = reader.GetString(1),
                Time = reader.GetInt32(2),
                Depth = reader.GetFloat(3),
                Temperature = reader.GetInt32(4),
                AveragePPO2 = reader.GetDouble(5),
                Decompression = reader.GetBoolean(6),
                Taken = DateTime.ParseExact(reader.GetString(7), TimeForm, CultureInfo.InvariantCulture),
                RawBytes = reader.IsDBNull(8) ? null : reader.GetFieldValue<byte[]>(8),
            });
        }

        Check(read);
    }

    private static void Check(List<Sample> read)
    {
        // A new table numbers its rows from 1, so the last of 100,000 has the Id 100,000. The
        // count is compared first, as read[^1] would throw on an empty list.
        if (read.Count != Count || read[^1].Id != Count) throw new InvalidOperationException("The rows did not come back.");
    }

    /// <summary>
    /// Map's query names its table after this class, so a new name has to go into that text too.
    /// </summary>
    private sealed class Sample
    {
        [PrimaryKey, AutoIncrement]
        public int Id { get; set; }

        public string? DiveId { get; set; }

        public int Time { get; set; }

        public float Depth { get; set; }

        public int Temperature { get; set; }

        public double AveragePPO2 { get; set; }

        public bool Decompression { get; set; }

        public DateTime Taken { get; set; }

        public byte[]? RawBytes { get; set; }
    }
}
