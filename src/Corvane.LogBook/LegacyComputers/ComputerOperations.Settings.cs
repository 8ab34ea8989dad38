using System.Globalization;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using SkiaSharp;

namespace Corvane.LogBook.LegacyComputers;

/// <content>What the dive computer shows when it is turned on, its clock and its air integration.</content>
public sealed partial class ComputerOperations
{
    /// <summary>What the dive computer has said about its start-up picture.</summary>
    private byte[] _deviceResponseData = [];

    /// <summary>The texts for the next time that the dive computer is turned on.</summary>
    public async Task SetStartupText(string line1, string line2)
    {
        const string Title = "dc_bt/set_startup_text";
        if (line1.Concat(line2).Any(character => character > 0xFF)) await Tell("dc_bt/startup_text_impossible", Title, AlertIcon.Error);
        else await TellEnd(await _manager.StartUpdateStartUpTextFlow(line1, line2), Title);
    }

    /// <summary>To be asked before a picture is chosen.</summary>
    public async Task AskForPictureFormat()
    {
        var reply = await _manager.CheckIfUpdateImageSupported();
        var digits = DcMessageParser.RemoveAllDashesAndBlankSpace(reply.Response);
        _deviceResponseData = digits.Length % 2 == 0 && digits.All(char.IsAsciiHexDigit) ? Convert.FromHexString(digits) : [];
    }

    /// <summary>Gets the picture of a file ready to be sent.</summary>
    /// <returns>What it will look like; none when the file is no picture, or the dive computer takes none.</returns>
    public SKBitmap? PreparePicture(string path) => DiveComputerImageProcessor.GetUpdateImageForFile(path, _deviceResponseData);

    /// <summary>Sends the picture that was prepared, on which the dive computer hangs up.</summary>
    public async Task SendPicture()
    {
        _loading.Show();
        var end = await _manager.DownloadImage();
        _loading.Hide();
        await TellEnd(end, "dc_bt/set_startup_image");
    }

    /// <summary>The dive computer shows what it came with.</summary>
    public async Task RevertPicture() => await TellEnd(await _manager.RevertToDefaultImage(), "dc_bt/revert_image");

    public async Task SetClock()
    {
        var end = await _manager.SendSystemTimestampToWdbi(MachinePorts.Clock.GetLocalNow().DateTime);
        await TellEnd(end, "dc_bt/update_time", "dc_bt/successfully_updated_the_time", "dc_bt/failed_update_time");
    }

    /// <summary>Answers whether the dive computer has done it.</summary>
    public async Task<bool> EnableAi()
    {
        var end = await _manager.EnableAi();
        if (end.Succeeded) await Tell("dc_bt/ai_enabled_successfully", "common/success");
        else if (_manager.IsConnected) await Tell(LocalizeHelper.Format("dc_bt/f_ai_could_not_be_enabled_alert_0", UrlSource.SupportEmail), "common/error", AlertIcon.Error);
        return end.Succeeded;
    }

    /// <summary>Unless the connection has ended with it, which the diver knows already.</summary>
    private async Task TellEnd(CommandCompleteEventArgs end, string title, string done = "dc_bt/restart_dc_to_see_changes", string failed = "common/update_failed")
    {
        if (end.Succeeded || _manager.IsConnected) await Tell(end.Succeeded ? done : failed, title);
    }
}
