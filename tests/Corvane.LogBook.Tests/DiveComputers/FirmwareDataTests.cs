/*
 * Tests the table that links model names, firmware ids and product numbers, and how it is merged
 * from several sources. FirmwareDataUtility combines the known data with live, catalogue and cloud
 * entries, and FirmwareDataSupport holds the result as static state. Because tests change that
 * table, the constructor switches to a temporary folder and loads it, and Dispose switches back
 * and loads it again.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class FirmwareDataTests : IDisposable
{
    private readonly string _formerFolder = PersistentData.Folder;
    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _mainLoop = new();

    public FirmwareDataTests()
    {
        PersistentData.Folder = _folder.Path;
        // Comes after the switch of folders, so the data are combined with the temporary folder in
        // place.
        FirmwareDataSupport.Startup(FirmwareDataUtility.GetFirmwareDataCombined());
    }

    public void Dispose()
    {
        _mainLoop.Dispose();
        PersistentData.Folder = _formerFolder;
        _folder.Dispose();
        // Loaded once more after the folder is restored, or the made-up models of a test would
        // stay in the static table.
        FirmwareDataSupport.Startup(FirmwareDataUtility.GetFirmwareDataCombined());
    }

    [Fact]
    public void Every_model_is_known_by_its_name_its_firmware_id_and_its_number_in_dive_logs()
    {
        Assert.Equal(DiveComputerModels.All.Select(model => model.Name).Order(), FirmwareDataSupport.FirmwareData.Keys.Order());
        Assert.All(DiveComputerModels.All, model => Assert.All(model.FirmwareIds, id => Assert.Equal(model.Name, FirmwareDataSupport.GetProductModelNameFromFWID(id))));
        // These may not tell their firmware id.
        Assert.All(["Brennic", "Quillet", "OVIK"], model => Assert.Equal(
            model, new DeviceProtocol.DiveComputer($"1, 12C7D, 5 {model}, v24, DF=1 8000000 100000, UL=1 0 0 HT=xx-xx LANG=xx").GetModelNameFromLoopbusDeviceVO()));
        // Three share the number of their predecessor, whose name it stands for.
        Assert.Equal(
            ["Fendle", "Dunnel", "Brennic", "Quillet", "OVIK", "Varrow", "Varrow AI", "OVIK 2", "Hessik", "Talvin", "Quillet 3", "Varrow 2", "Lorrin", "Talvin TX"],
            Enumerable.Range(0, 14).Select(DiveLogProductUtil.FriendlyProductName));
        Assert.Equal("Corvane Device", DiveLogProductUtil.FriendlyProductName(byte.MaxValue));
        // Both hardware types begin with 22, so the second half decides: 1C gives a Lorrin, FF the
        // unknown product.
        Assert.Equal(FinalLog.LORRIN_PRODUCT, DiveLogProductUtil.GetProductFromHardwareType("22-1C"));
        Assert.Equal(FinalLog.UNKNOWN_PRODUCT, DiveLogProductUtil.GetProductFromHardwareType("22-FF"));
    }

    [Fact]
    public void Todays_firmware_gives_its_list_of_dives_as_soon_as_it_is_connected()
        => Assert.All(SampleDives.Files(), file =>
        {
            var log = ByteCompressionUtil.Decompress(file.Content, Path.GetExtension(file.Name) == ".cvlogz" ? 16 : 32);
            // The version comes from the header of each sample log, so new sample files also
            // change which firmware is tested.
            var version = (int)RawDiveLogParserDecider.Decide(log).GetDiveLog(log)!.DiveLogHeader.FirmwareVersion;
            // The model is the part of the file name before the first square bracket.
            Assert.True(DCAgentUtil.IsFullQuickConnctSupport(new CachedLinkedDevice { DeviceName = file.Name.Split('[')[0], FirmwareVersion = version }));
        });

    [Fact]
    public void The_better_source_has_the_last_word_and_all_firmware_ids_count()
    {
        // The null entry has to be passed over without stopping the merge.
        var cloud = Task.FromResult<string?>("""{ "Hessik": { "ProductName": "Hessik", "ProductId": 8, "FWIDs": ["AA-01"], "ImageURL": "cloud" }, "Nothing": null }""");
        FirmwareDataUtility.SaveLiveFirmwareDataModel(new([
            new("Hessik", new() { ProductName = "Hessik", ProductId = 8, FWIDs = ["AA-02"], ImageURL = "live" }),
            new("Orrin", new() { ProductName = "Orrin", ProductId = 40, FWIDs = ["AA-03"], ImageURL = "live" }),
            new("Half known", new() { ProductName = "Half known", ProductId = -1, FWIDs = ["AA-04"] })]));
        // The rebuild must fill this same dictionary, since code that already holds it would
        // otherwise go on with old data.
        var known = FirmwareDataSupport.FirmwareData;
        var catalogue = FirmwareDataUtility.CreateFirmwareDataDictionary(
            new Dictionary<string, string> { ["AA-05"] = "Hessik", ["AA-06"] = "Sorrel", ["AA-07"] = "Sorrel", ["AA-08"] = "Tansy" });

        _mainLoop.PumpUntil(FirmwareDataUtility.RebuildLiveDataSetWithAllKnownData(catalogue, () => cloud));

        Assert.Same(known, FirmwareDataSupport.FirmwareData);
        Assert.Equal("cloud", known["Hessik"].ImageURL);
        // The ids of the sources are joined in this order: AA-01 from the cloud, 1F-0A known
        // before, AA-02 from the live data, AA-05 from the catalogue. For the image, in contrast,
        // one source wins, and the cloud beats the live data.
        Assert.Equal(["AA-01", "1F-0A", "AA-02", "AA-05"], known["Hessik"].FWIDs);
        Assert.Equal("live", known["Orrin"].ImageURL);
        Assert.Equal(["AA-06", "AA-07"], known["Sorrel"].FWIDs);
        Assert.Equal(["AA-08"], known["Tansy"].FWIDs);
        Assert.Empty(known["Corvane Device"].FWIDs);
        // It came with product id -1, and such an entry is left out.
        Assert.DoesNotContain("Half known", known.Keys);
        // The next start knows it, too, but for what is better known by then.
        Assert.Equal(known.Keys.Order(), FirmwareDataUtility.GetFirmwareDataCombined().Keys.Order());
    }

    /// <summary>
    /// The limit itself is still good: 3600 seconds pass and 3601 do not. Another version expires
    /// the data at any age. A null version means the running one, which an attribute cannot name
    /// because it is no constant.
    /// </summary>
    [Theory]
    [InlineData(3600, null, false)]
    [InlineData(3601, null, true)]
    [InlineData(0, "0.9", true)]
    public void What_was_learned_is_good_for_an_hour_and_for_one_version(int age, string? appVersion, bool hasExpired) => Assert.Equal(
        hasExpired,
        FirmwareDataUtility.IsFirmwareDataExpired(new() { LastUpdatedUnixTS = CoreFirmwareHelper.LocalTimeStamp - age, AppVersion = appVersion ?? SystemInformation.ApplicationVersion }));

    [Fact]
    public void Only_the_model_of_a_firmware_file_that_is_not_known_is_remembered()
    {
        // Hessik is a known model, so nothing is saved although AA-01 is new. Orrin is unknown, so
        // its entry is written and found when the data are combined again.
        FirmwareDataUtility.AddFirmwareDataLive(FirmwareDataSupport.FirmwareData, "AA-01", "Hessik");
        Assert.False(File.Exists(FWDataFetcher.LivePath));

        FirmwareDataUtility.AddFirmwareDataLive(FirmwareDataSupport.FirmwareData, "AA-01", "Orrin");
        Assert.Equal("Orrin", FirmwareDataUtility.GetFirmwareDataCombined().GetByFWID("AA-01")?.ProductName);
    }
}
