/*
 * Tests the firmware catalogue from its download to the installation of an image. The constructor
 * points the static PersistentData.Folder at a temporary folder and puts the catalogue on a local
 * file server. Fetch then loads it into _cache on the pumped loop, and tests query the cache, move
 * the clock or change what the server holds. The theories further down need no server: they check
 * how versions, model names, firmware ids and paths are read from text or bytes.
 */
using System.Text;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;
using DiveComputer = Corvane.DeviceProtocol.DiveComputer;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class FirmwareCatalogueTests : IDisposable
{
    private const string CataloguePath = "/liveupdates/firmwareupdate.xml";

    /// <summary>
    /// The entries differ in what they lack. Without a product name the model is taken from the
    /// file name in the url, without a version it is 0, and an empty element still yields an entry
    /// made of defaults. Two ids occur twice, which matters for the map from id to model.
    /// </summary>
    private const string Catalogue = """
        <?xml version="1.0" encoding="utf-8"?>
        <updates>
          <divecomputer name="old">
            <firmware model="13-10"><url>https://files.example/varrow_v90.aes</url><language>English</language><version>v90</version></firmware>
            <firmware model="transitional"><url>https://files.example/varrow_2_v1.aes</url></firmware>
          </divecomputer>
          <divecomputer name="new">
            <firmware model="13-10"><url>https://files.example/Varrow_2_v92.aes</url><language>French</language><version>V92</version><releasenotes>https://files.example/notes</releasenotes></firmware>
            <firmware model="21-1C"><url>no address</url><productname>LOR RIN</productname><supporturl>https://files.example/lorrin</supporturl></firmware>
            <firmware model="21-1C" />
          </divecomputer>
        </updates>
        """;

    /// <summary>
    /// Kept because the folder is static: Dispose has to give it back to the tests that follow.
    /// </summary>
    private readonly string _formerFolder = PersistentData.Folder;
    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _mainLoop = new();
    private readonly FileServer _server = new();
    private readonly FirmwareCache _cache = new();

    public FirmwareCatalogueTests()
    {
        PersistentData.Folder = _folder.Path;
        // A byte order mark precedes the XML here, so the fetch has to cope with one. The offline
        // data test below serves the catalogue without it.
        _server.Files[CataloguePath] = Encoding.UTF8.GetPreamble().Concat(Encoding.UTF8.GetBytes(Catalogue)).ToArray();
    }

    public void Dispose()
    {
        _server.Dispose();
        _mainLoop.Dispose();
        // Restored before the temporary folder is deleted, so the static path does not point to a
        // folder that is gone.
        PersistentData.Folder = _formerFolder;
        _folder.Dispose();
    }

    [Fact]
    public void The_firmware_for_a_firmware_id_is_found()
    {
        // Before the first fetch the answer is a failure, not a successful empty list.
        Assert.False(_cache.GetFirmwareFilterResponseForDiveComputer("13-10", englishOnly: false).Success);
        Fetch();

        Assert.Equal(
            [
                new("Varrow", "English", new("https://files.example/varrow_v90.aes"), 90, null, ""),
                new("Varrow 2", "French", new("https://files.example/Varrow_2_v92.aes"), 92, new("https://files.example/notes"), ""),
            ],
            _cache.GetFirmwareFilterResponseForDiveComputer("13-10", englishOnly: false).FirmwareInformationList);
        Assert.Single(_cache.GetFirmwareFilterResponseForDiveComputer("13-10", englishOnly: true).FirmwareInformationList);
        // "no address" is no valid address and becomes null, but its entry stays in the list. The
        // empty element takes the general name Corvane Device.
        Assert.Equal(
            [new("LOR RIN", "", null, 0, null, "https://files.example/lorrin"), new("Corvane Device", "", null, 0, null, "")],
            _cache.GetFirmwareFilterResponseForDiveComputer("21-1C", englishOnly: false).FirmwareInformationList);
        // The entry is called LOR RIN, yet Lorrin TX finds it here and Lorrin does in the next
        // test, so the names are not compared letter for letter. Varrow 2 has no support address
        // and gets the general page.
        Assert.Equal("https://files.example/lorrin", _cache.GetProductPageUrlForDevice("Lorrin TX"));
        Assert.Equal(UrlSource.SupportPage, _cache.GetProductPageUrlForDevice("Varrow 2"));
        // An id that occurs twice keeps the later name: 13-10 is first Varrow, then Varrow 2. The
        // model "transitional" does not get into the map.
        Assert.Equal(
            new Dictionary<string, string> { ["13-10"] = "Varrow 2", ["21-1C"] = "Corvane Device" },
            FirmwareXMLSupport.GetFWIDModelNameMap(_cache.CacheData.FirmwareManifestDocument));
    }

    [Fact]
    public void A_catalogue_is_good_for_half_an_hour_and_a_broken_one_leaves_it()
    {
        Fetch();
        _mainLoop.Advance(TimeSpan.FromMinutes(29));
        Assert.True(Fetch().Success);
        // Still one request after two fetches: at 29 minutes the second was answered from the
        // cache. One more minute makes it exactly 30, and the next fetch asks the server again.
        Assert.Single(_server.Requests);

        _mainLoop.Advance(TimeSpan.FromMinutes(1));
        _server.Files[CataloguePath] = "<updates>"u8.ToArray();
        Assert.Equal(RefreshFirmwareResponse.ErrorCodes.XML_PARSE_EXCEPTION, Fetch().ErrorCode);
        _server.Files.Clear();
        Assert.Equal(RefreshFirmwareResponse.ErrorCodes.NO_INTERNET, Fetch().ErrorCode);

        // The failed refresh shows in this answer, but the product page below is still found, so
        // the former catalogue was kept.
        Assert.Equal(RefreshFirmwareResponse.ErrorCodes.NO_INTERNET, _cache.GetFirmwareFilterResponseForDiveComputer("13-10", englishOnly: false).ErrorCode);
        Assert.Equal("https://files.example/lorrin", _cache.GetProductPageUrlForDevice("Lorrin"));
    }

    [Fact]
    public void An_image_that_lies_here_is_not_downloaded()
    {
        // The address has an escaped space and a query. The server is asked for exactly that,
        // while the local file is looked up as "varrow 2_v92.aes", unescaped and without the
        // query.
        var address = new Uri(_server.Address, "images/varrow%202_v92.aes?x=1");
        _server.Files["/images/varrow%202_v92.aes?x=1"] = [1, 2];
        Assert.Equal([1, 2], _mainLoop.PumpUntil(FirmwareCache.GetFirmwareBytesAsync(address)).FirmwareBytes);

        CoreFirmwareHelper.FirmwareFolderCheck();
        // Other bytes than the server's, so the result tells where the image came from.
        File.WriteAllBytes(_folder.File("firmware", "varrow 2_v92.aes"), [3]);
        Assert.Equal([3], _mainLoop.PumpUntil(FirmwareCache.GetFirmwareBytesAsync(address)).FirmwareBytes);
    }

    [Fact]
    public void The_data_that_ship_are_brought_up_to_the_catalogue()
    {
        // The generator overwrites the shipped data that other tests read, so they are kept and
        // written back in the finally block.
        var former = File.ReadAllBytes(FWDataFetcher.ShippedPath);
        try
        {
            _server.Files[CataloguePath] = Encoding.UTF8.GetBytes(Catalogue.Replace("13-10", "AA-01", StringComparison.Ordinal));
            _mainLoop.PumpUntil(FirmwareDataUtility.GenerateOfflineFirmwareData());

            var data = FWDataFetcher.GetFirmwareDataBuild();
            // The new id joins the one already known instead of replacing it. LOR RIN and the
            // nameless entry do not become models of their own, as the next line shows.
            Assert.Equal(["13-10", "AA-01"], data["Varrow 2"].FWIDs);
            Assert.Equal(DiveComputerModels.All.Select(model => model.Name).Order(), data.Keys.Order());
        }
        finally
        {
            File.WriteAllBytes(FWDataFetcher.ShippedPath, former);
        }
    }

    [Fact]
    public void Firmware_for_an_older_dive_computer_is_handed_to_its_command_manager()
    {
        var sent = new SentFirmware();
        // Language "5" is read as French and the version as 91. Of the two images for 13-10,
        // English 90 and French 92, only the second is in that language and newer.
        var computer = new DiveComputer { HardwareType = "13-10", SoftwareVersion = "v91 Loopbus", FirmwareLanguage = "5", Description = "OVIK" };
        var list = _mainLoop.PumpUntil(FirmwareManager.RefreshFirmwareList());
        var firmware = Assert.Single(FirmwareManager.GetFirmwareListForDiveComputer(list.FirmwareManifest, computer));
        Assert.Equal(("French", 91), (computer.ToCachedLinkedDevice().FirmwareLanguage, computer.ToCachedLinkedDevice().FirmwareVersion));
        // A file left at the target path must not be sent when the download fails.
        File.WriteAllText(_folder.File("image"), "a former one");

        // Its server has gone.
        Assert.Equal(InstallFirmwareResult.ErrorCodes.UNABLE_TO_DOWNLOAD_FIRMWARE_FILE, _mainLoop.PumpUntil(new FirmwareManager(sent).BeginFirmwareUpdate(firmware, _folder.File("image"))).ErrorCode);
        Assert.Empty(sent.Images);

        _server.Files["/image"] = [1, 2];
        _mainLoop.PumpUntil(new FirmwareManager(sent).BeginFirmwareUpdate(firmware with { Uri = new(_server.Address, "image") }, _folder.File("image")));
        Assert.Equal([1, 2], Assert.Single(sent.Images));

        _server.TurnOff();
        Assert.Equal(RefreshFirmwareResponse.ErrorCodes.NO_INTERNET, _mainLoop.PumpUntil(FirmwareManager.RefreshFirmwareList()).ErrorCode);
    }

    /// <summary>
    /// Dots and a leading v are dropped, so 1.0.5 becomes 105. Other letters, empty text and
    /// numbers too large for an int give 0 rather than an exception.
    /// </summary>
    [Theory]
    [InlineData("V92", 92)]
    [InlineData("1.0.5", 105)]
    [InlineData("92b", 0)]
    [InlineData("", 0)]
    [InlineData("99999999999", 0)]
    public void The_version_of_a_firmware_is_its_digits(string text, int version) => Assert.Equal(version, CoreFirmwareHelper.FirmwareVersionToInt(text));

    /// <summary>
    /// Only the file name counts, and it needs a version after the model: in some_v/varrow.aes the
    /// "_v" belongs to the folder, so the general name is used.
    /// </summary>
    [Theory]
    [InlineData("https://files.example/varrow_ai_v92.aes", "Varrow AI")]
    [InlineData("https://files.example/lorrin_12.aes", "Lorrin")]
    [InlineData("https://files.example/some_v/varrow.aes", "Corvane Device")]
    [InlineData("varrow", "Corvane Device")]
    [InlineData(null, "Corvane Device")]
    public void The_name_of_an_image_tells_the_model(string? url, string model) => Assert.Equal(model, FirmwareXMLSupport.GetProductNameFromFirmwareUrl(url));

    [Fact]
    public void An_image_tells_at_its_end_for_whom_it_is()
    {
        // Of 30 bytes numbered from 0, the id is the pair at 23 and 24, which is 17 and 18 in
        // hexadecimal; five bytes follow it. An image of 23 bytes is too short to be asked and
        // gives null.
        Assert.Equal("17-18", FirmwareAESUtil.GetTargetId([.. Enumerable.Range(0, 30).Select(i => (byte)i)]));
        Assert.Null(FirmwareAESUtil.GetTargetId(new byte[23]));
    }

    /// <summary>
    /// A content address that was mangled into a path gets its two slashes back and keeps its
    /// escapes. A plain path is unescaped.
    /// </summary>
    [Theory]
    [InlineData("/content:/files/7", "content://files/7")]
    [InlineData("content://files/a%20b", "content://files/a%20b")]
    [InlineData("/home/a%20b.aes", "/home/a b.aes")]
    public void The_path_of_a_chosen_file_is_understood(string path, string meant) => Assert.Equal(meant, FirmwareAESUtil.NormalizeFirmwarePath(path));

    /// <summary>
    /// Both must hold: the Loopbus type and an OEM number other than 0.
    /// </summary>
    [Theory]
    [InlineData("Loopbus", 1, true)]
    [InlineData("Loopbus", 0, false)]
    [InlineData("Classic", 1, false)]
    public void Some_brands_have_firmware_in_English_only(string type, int oem, bool isEnglishOnly)
        => Assert.Equal(isEnglishOnly, FirmwareSupportUtil.EnglishFirmwareOnly(new CachedLinkedDevice { FirmwareType = type, OEM = oem }));

    private sealed class SentFirmware : ICommandManager
    {
        public List<byte[]> Images { get; } = [];

        /// <summary>
        /// Reads the file during the call, so the list keeps what was handed over even if the path
        /// is written again later.
        /// </summary>
        public void DownloadFirmware(string filePath) => Images.Add(File.ReadAllBytes(filePath));
    }

    private FirmwareInformationResponse Fetch() => _mainLoop.PumpUntil(_cache.FetchXmlDataAsync());
}
