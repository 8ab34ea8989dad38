using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Corvane.Foundation;

/// <summary>
/// The models of dive computers by name, in the order in which they are looked through. Any thread may read them: whoever
/// looks sees all of a change or nothing of it.
/// </summary>
public sealed class FirmwareProductSupportData : IReadOnlyDictionary<string, FirmwareDataInfo>
{
    /// <summary>Replaced as a whole and never changed, since other threads may be reading it.</summary>
    private volatile OrderedDictionary<string, FirmwareDataInfo> _models;

    public FirmwareProductSupportData()
        : this([])
    {
    }

    public FirmwareProductSupportData(IEnumerable<KeyValuePair<string, FirmwareDataInfo>> models) => _models = Copy(models);

    public int Count => _models.Count;

    public IEnumerable<string> Keys => _models.Keys;

    public IEnumerable<FirmwareDataInfo> Values => _models.Values;

    public FirmwareDataInfo this[string key] => _models[key];

    /// <summary>The first model that lists the firmware id.</summary>
    public FirmwareDataInfo? GetByFWID(string? fwid) => string.IsNullOrEmpty(fwid) ? null : Values.FirstOrDefault(model => model.FWIDs.Contains(fwid));

    public FirmwareDataInfo? GetByModelName(string? modelName) => string.IsNullOrEmpty(modelName) ? null : _models.GetValueOrDefault(modelName);

    /// <summary>The first model with this product number, which dive logs hold. Some models share theirs.</summary>
    public FirmwareDataInfo? GetByProductId(int productId) => Values.FirstOrDefault(model => model.ProductId == productId);

    public bool ContainsKey(string key) => _models.ContainsKey(key);

    public bool TryGetValue(string key, [MaybeNullWhen(false)] out FirmwareDataInfo value) => _models.TryGetValue(key, out value);

    public IEnumerator<KeyValuePair<string, FirmwareDataInfo>> GetEnumerator() => _models.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    public void ReplaceWith(IEnumerable<KeyValuePair<string, FirmwareDataInfo>> models) => _models = Copy(models);

    /// <summary>Leaves out models without data: a file or the cloud may name a model and say nothing about it.</summary>
    private static OrderedDictionary<string, FirmwareDataInfo> Copy(IEnumerable<KeyValuePair<string, FirmwareDataInfo>> models)
        => new(models.Where(model => model.Value is not null));
}
