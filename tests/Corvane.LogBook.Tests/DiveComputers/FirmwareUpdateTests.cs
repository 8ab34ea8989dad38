/*
 * Takes firmware updates from the catalogue to the simulated Lorrin TX and checks what the diver
 * is told. Offer puts an image and a catalogue on a local server and has the module fetch it, and
 * Connect gives an agent whose responses gather in _told. Tests queue the diver's answers before
 * they call FirmwareSupportUtil, then pump the loop until the work is done. The received lines and
 * bytes show what reached the computer, the alerts and _told what reached the diver.
 */
using System.Security.Cryptography;
using System.Text;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class FirmwareUpdateTests : IDisposable
{
    private const uint LorrinTx = 0x5A21C36F;
    private const string CataloguePath = "/liveupdates/firmwareupdate.xml";
    private const string ImagePath = "/images/lorrin_v40.aes";

    private readonly SimulatedConnections _connections = new();
    private readonly FileServer _server = new();
    private readonly List<IDeviceResponse> _told = [];

    public FirmwareUpdateTests() => FirmwareDataSupport.Startup(FirmwareDataUtility.GetFirmwareDataCombined());

    private DiverWithComputers Diver => _connections.Diver;

    /// <summary>
    /// True as soon as a received line begins with "firmware", even if the image did not arrive
    /// whole.
    /// </summary>
    private bool GotFirmware => _connections.Received(LorrinTx).Any(line => line.StartsWith("firmware", StringComparison.Ordinal));

    public void Dispose()
    {
        _server.Dispose();
        _connections.Dispose();
    }

    [Fact]
    public void An_update_is_told_of_once_and_arrives_byte_for_byte()
    {
        var image = Image("Lorrin TX");
        Offer(40, image);
        var agent = Connect();
        var news = new List<int>();
        // Added after connecting, which has already noted version 40 under the serial number in
        // hexadecimal. The check that follows therefore has no news to raise, and the count stays
        // 0.
        agent.ConnectionRelay.OnNewFirmware += news.Add;
        FirmwareSupportUtil.FirmwareUpdateCheckOnConnect(agent, Diver.Module.Firmware);
        Assert.Equal((40, 0), (Preferences.GetInt($"FirmwareTold_{LorrinTx:X}"), news.Count));
        Diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        // Not awaited, because the test follows the update by its effects: the loop runs until the
        // computer drops the connection after taking the image.
        _ = FirmwareSupportUtil.OfferUpdate(agent, Diver.Module.Firmware);
        Diver.Loop.Advance(TimeSpan.FromSeconds(1));
        Diver.Loop.PumpUntil(() => !agent.IsConnected);
        Diver.Loop.PumpAll();

        Assert.Equal(image, _connections.Folder.Received(LorrinTx, "firmware"));
        Assert.True(Assert.Single(_told).Success);
        Assert.Equal(["dc_bt/install_firmware_update", "dc_bt/firmware_success_check_title"], Diver.Ports.Alerts.Select(alert => alert.Title));
        // The diver may have several dive computers.
        Assert.StartsWith("Lorrin TX: Firmware 40 is available", Diver.Ports.Alerts[0].Text, StringComparison.Ordinal);

        Diver.Ports.Alerts.Clear();
        Connect();
        Diver.Loop.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal(40, agent.CachedLinkedDevice.FirmwareVersion);
        Assert.Empty(Diver.Ports.Alerts);
    }

    [Fact]
    public void Without_a_catalogue_nothing_is_offered_and_a_diver_who_asks_is_told()
    {
        Offer(40, Image("Lorrin TX"));
        _server.Files.Remove(CataloguePath);
        // A fetched catalogue is good for half an hour. Only after that does the next line ask the
        // server again and find nothing.
        Diver.Loop.Advance(TimeSpan.FromMinutes(31));
        Diver.Loop.PumpUntil(Diver.Module.UpdateFWSetWithData());

        var agent = Connect();
        Diver.Loop.Advance(TimeSpan.FromSeconds(1));

        Assert.Empty(Diver.Ports.Alerts);

        Diver.Loop.PumpUntil(FirmwareSupportUtil.OfferUpdate(agent, Diver.Module.Firmware));
        Assert.Equal("dc_bt/could_not_fetch_updates", Assert.Single(Diver.Ports.Alerts).Text);
        // The catalogue is back, but version 40 is now in French only, which is no update for this
        // computer. The image is not looked at.
        Offer(40, Image("Hessik"), "French");
        Diver.Loop.PumpUntil(FirmwareSupportUtil.OfferUpdate(agent, Diver.Module.Firmware));
        Assert.Equal("dc_bt/no_firmware_update_available", Diver.Ports.Alerts[1].Text);
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("too short")]
    [InlineData("web page")]
    [InlineData("server off")]
    [InlineData("computer gone")]
    public void A_diver_who_asks_for_an_update_is_told_why_there_is_none(string fault)
    {
        // The short image has no room for a firmware id. The web page has: the two bytes before
        // its last five are "</", which would read as 3C-2F, so finding an id is not enough to
        // accept a file.
        Offer(35, fault switch
        {
            "too short" => new byte[23],
            "web page" => Encoding.UTF8.GetBytes("<html><body>Bienvenue à l'hôtel ! Please sign in to use the network.</body></html>"),
            _ => Image("Lorrin TX"),
        });
        var agent = Connect();
        // Taken away only after the catalogue was fetched, so the update is still offered and
        // fails at the download.
        if (fault == "missing") _server.Files.Remove(ImagePath);
        if (fault == "server off") _server.TurnOff();
        var hold = new TaskCompletionSource();
        if (fault == "computer gone") _server.Holds = hold.Task;
        Diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        var update = FirmwareSupportUtil.OfferUpdate(agent, Diver.Module.Firmware);
        Diver.Loop.Advance(TimeSpan.FromSeconds(1));
        // The server holds its answer back until SetResult, so the computer leaves while the image
        // is under way. In the other cases nothing waits for the hold.
        if (fault == "computer gone") Diver.Loop.PumpUntil(Diver.Module.Connections.Disconnect(agent));
        hold.SetResult();
        Diver.Loop.PumpUntil(update);

        Assert.False(Assert.Single(_told).Success);
        Assert.NotEmpty(_told[0].ErrorMessage!);
        Assert.False(GotFirmware);
    }

    [Theory]
    [InlineData(AlertAnswer.Dismissed)]
    [InlineData(AlertAnswer.Affirmed)]
    public void Firmware_of_another_model_is_sent_only_when_the_diver_insists(AlertAnswer answer)
    {
        // The percent sign is not followed by two hexadecimal digits, so unescaping the path must
        // leave it alone.
        var file = Path.Combine(PersistentData.Folder, "100% new.aes");
        File.WriteAllBytes(file, Image("Hessik"));
        var agent = Connect();
        Diver.Ports.Answers.Enqueue(answer);

        Diver.Loop.PumpUntil(FirmwareSupportUtil.UpdateFirmwareFromFile(file, agent));

        Assert.Contains("Hessik", Diver.Ports.Alerts[0].Text, StringComparison.Ordinal);
        Assert.Equal(answer == AlertAnswer.Affirmed, GotFirmware);
        // A diver who dismisses the warning gets no response at all, not a failure.
        Assert.Equal(answer == AlertAnswer.Affirmed ? 1 : 0, _told.Count);
    }

    [Fact]
    public void Another_language_is_installed_as_an_update_is()
    {
        Offer(35, Image("Lorrin TX", "v35 French"), "French");
        var agent = Connect();
        // Firmware in another language does not count as an update. It is reached through
        // OfferLanguages, where Choice picks the first entry.
        Assert.Empty(FirmwareSupportUtil.GetAvailableFirmware(agent, Diver.Module.Firmware));
        Diver.Ports.Choice = 0;
        Diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);

        Diver.Loop.PumpUntil(FirmwareSupportUtil.OfferLanguages(agent, Diver.Module.Firmware));

        Assert.Equal("Install French", Diver.Ports.Alerts[0].Title);
        Assert.StartsWith("Lorrin TX gets its firmware in French.", Diver.Ports.Alerts[0].Text, StringComparison.Ordinal);
        Diver.Loop.PumpUntil(() => !agent.IsConnected);
        Assert.Equal("French", Connect().CachedLinkedDevice.FirmwareLanguage);
    }

    /// <summary>Only the dive computer can read it, but for the firmware id at its end.</summary>
    private static byte[] Image(string model, string words = "v40")
    {
        var id = Convert.FromHexString(DiveComputerModels.Get(model)!.FirmwareIds[0].Replace("-", "", StringComparison.Ordinal));
        // The first line holds the version and language that the computer is expected to report
        // once it is installed. The id must stand right before the last five bytes, where it is
        // looked for.
        return [.. Encoding.ASCII.GetBytes(words + "\n"), .. RandomNumberGenerator.GetBytes(20_000), .. id, .. new byte[5]];
    }

    private void Offer(int version, byte[] image, string language = "English")
    {
        _server.Files[ImagePath] = image;
        // The server's address already ends with a slash, so the one that begins ImagePath is cut
        // off.
        _server.Files[CataloguePath] = Encoding.UTF8.GetBytes($"""
            <updates><divecomputer name="Lorrin TX"><firmware model="{DiveComputerModels.Get("Lorrin TX")!.FirmwareIds[0]}">
            <url>{_server.Address}{ImagePath[1..]}</url><language>{language}</language><version>v{version}</version>
            </firmware></divecomputer></updates>
            """);
        Diver.Loop.PumpUntil(Diver.Module.UpdateFWSetWithData());
    }

    private DCDeviceAgent Connect()
    {
        var agent = _connections.Connect(LorrinTx);
        _told.Clear();
        // The same agent may come back from a second connection. Removing the listener first keeps
        // it from being told twice, and does nothing if it was not there.
        agent.ConnectionRelay.OnReportDiveComputerResponse -= _told.Add;
        agent.ConnectionRelay.OnReportDiveComputerResponse += _told.Add;
        return agent;
    }
}
