using System.Xml.Linq;
using Newtonsoft.Json;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Puts together what several sources know of the models, and keeps the result for the next start.</summary>
public static class FirmwareDataUtility
{
    /// <summary>A feature that every firmware has.</summary>
    public const int SUPPORTED_VALUE = 0;

    /// <summary>A feature that none has.</summary>
    public const int UNSUPPORTED_VALUE = int.MaxValue;

    /// <summary>In seconds.</summary>
    public const int UPDATE_INTERVAL = 3600;

    public static bool IsFirmwareDataExpired(ClientFirmwareProductData data)
        => data.LastUpdatedUnixTS + UPDATE_INTERVAL < CoreFirmwareHelper.LocalTimeStamp || data.AppVersion != SystemInformation.ApplicationVersion;

    /// <summary>For the start: what ships, and what was learned since.</summary>
    public static FirmwareProductSupportData GetFirmwareDataCombined()
        => MergeFirmwareDataModelDictionaries(FWDataFetcher.GetFirmwareDataBuild(), FWDataFetcher.GetFirmwareDataLive(), out _);

    /// <summary>The base has the last word on its models; the source adds firmware ids to them, and further models.</summary>
    public static FirmwareProductSupportData MergeFirmwareDataModelDictionaries(
        FirmwareProductSupportData baseData, FirmwareProductSupportData sourceData, out List<FirmwareDataInfo> addedItems)
    {
        var merged = new OrderedDictionary<string, FirmwareDataInfo>(baseData);
        addedItems = [];
        foreach (var (name, model) in sourceData)
        {
            if (merged.TryGetValue(name, out var known)) merged[name] = WithFirmwareIds(known, model.FWIDs);
            else addedItems.Add(merged[name] = model);
        }

        return new(merged);
    }

    public static FirmwareProductSupportData CreateFirmwareDataDictionaryFromXDocument(XDocument? document)
        => CreateFirmwareDataDictionary(FirmwareXMLSupport.GetFWIDModelNameMap(document));

    /// <param name="modelsByFirmwareId">Names of models.</param>
    public static FirmwareProductSupportData CreateFirmwareDataDictionary(IEnumerable<KeyValuePair<string, string>> modelsByFirmwareId)
    {
        var models = new OrderedDictionary<string, FirmwareDataInfo>();
        foreach (var (fwid, name) in modelsByFirmwareId)
            models[name] = models.TryGetValue(name, out var model) ? WithFirmwareIds(model, [fwid]) : CreateFirmwareDataModel(fwid, name);
        return new(models);
    }

    /// <summary>What is known of the model, with this firmware id. One that is not known is taken for a dive computer of today.</summary>
    public static FirmwareDataInfo CreateFirmwareDataModel(string fwid, string productName)
    {
        if (FirmwareDataSupport.GetDataByModelName(productName) is { } known) return WithFirmwareIds(known, [fwid]);
        var pattern = FirmwareDataSupport.GetDataByModelName(DiveComputersConstId.CorvaneDevice)
            ?? throw new InvalidDataException($"The firmware data have no \"{DiveComputersConstId.CorvaneDevice}\".");
        return pattern with { ProductName = productName, FWIDs = [fwid] };
    }

    /// <summary>Asks all sources, the better first, and stores what comes of it.</summary>
    /// <param name="firmwareData">From the firmware catalogue.</param>
    /// <param name="askCloud">See <see cref="FirmwareCache.AskCloud"/>.</param>
    public static async Task<FirmwareProductSupportData> RebuildLiveDataSetWithAllKnownData(FirmwareProductSupportData firmwareData, Func<Task<string?>> askCloud)
    {
        var online = ParseJson(await FWDataFetcher.FetchOnlineFirmwareDataAsync(askCloud));
        var live = FilterInvalidFirmwareData(FWDataFetcher.GetFirmwareDataLive(), out _);
        var all = RebuildWithArray(online, FWDataFetcher.GetFirmwareDataBuild(), live, firmwareData);
        SaveLiveFirmwareDataModel(all);
        FirmwareDataSupport.FirmwareData.ReplaceWith(all);
        return all;
    }

    public static FirmwareProductSupportData RebuildWithArray(params FirmwareProductSupportData[] firmwareDatas)
        => firmwareDatas.Aggregate((all, next) => MergeFirmwareDataModelDictionaries(all, next, out _));

    /// <summary>Empty for a text that cannot be read.</summary>
    public static FirmwareProductSupportData ParseJson(string json)
    {
        try
        {
            return json.FromJson<FirmwareProductSupportData>() ?? [];
        }
        catch (JsonException ex)
        {
            LogManager.Trace("The cloud's firmware data cannot be read: " + ex.Message, LogManager.LOGLEVEL.WARNING);
            return [];
        }
    }

    /// <summary>Without the models whose number in dive logs isn't known.</summary>
    public static FirmwareProductSupportData FilterInvalidFirmwareData(FirmwareProductSupportData firmwareData, out int removedCount)
    {
        var valid = new FirmwareProductSupportData(firmwareData.Where(model => model.Value.ProductId >= 0));
        removedCount = firmwareData.Count - valid.Count;
        return valid;
    }

    public static void SaveLiveFirmwareDataModel(FirmwareProductSupportData firmwareDataDictionary)
    {
        CoreFirmwareHelper.FirmwareFolderCheck();
        var file = new ClientFirmwareProductData
        {
            AppVersion = SystemInformation.ApplicationVersion,
            LastUpdatedUnixTS = CoreFirmwareHelper.LocalTimeStamp,
            Data = firmwareDataDictionary,
        };
        WholeFile.WriteText(FWDataFetcher.LivePath, file.ToJson(Formatting.Indented));
    }

    /// <summary>Adds to what was learned. It is known from the next start on.</summary>
    public static FirmwareProductSupportData UpdateFirmwareDataLive(FirmwareProductSupportData newMap)
    {
        var all = MergeFirmwareDataModelDictionaries(FWDataFetcher.GetFirmwareDataLive(), newMap, out _);
        SaveLiveFirmwareDataModel(all);
        return all;
    }

    /// <summary>Remembers the model of a firmware file, unless the data have it.</summary>
    public static FirmwareProductSupportData AddFirmwareDataLive(FirmwareProductSupportData data, string fwid, string productName)
        => data.ContainsKey(productName) ? data : UpdateFirmwareDataLive(new([new(productName, CreateFirmwareDataModel(fwid, productName))]));

    /// <summary>For the maker: brings the data that ship up to the catalogue, and answers their file's path.</summary>
    public static async Task<string> GenerateOfflineFirmwareData()
    {
        var catalogue = FirmwareXMLSupport.ParseManifestXmlDocument(await FWXMLFetcher.FetchFirmwareXMLForDiveComputer());
        var data = MergeFirmwareDataModelDictionaries(CreateFirmwareDataDictionaryFromXDocument(catalogue), FWDataFetcher.GetFirmwareDataBuild(), out _);
        WholeFile.WriteText(FWDataFetcher.ShippedPath, data.ToJson(Formatting.Indented));
        return FWDataFetcher.ShippedPath;
    }

    private static FirmwareDataInfo WithFirmwareIds(FirmwareDataInfo model, string[] further) => model with { FWIDs = [.. model.FWIDs.Union(further)] };
}
