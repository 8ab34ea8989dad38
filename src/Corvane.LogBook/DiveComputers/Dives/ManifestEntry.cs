using System.ComponentModel;

namespace Corvane.LogBook.DiveComputers;

/// <summary>A place in the list of the dives on a dive computer. It is the same object as long as the list is shown, whatever its line says.</summary>
public sealed class ManifestEntry(string id) : INotifyPropertyChanged
{
    private static readonly PropertyChangedEventArgs RowChanged = new(nameof(Row));

    public event PropertyChangedEventHandler? PropertyChanged;

    /// <summary>A dive's start in Unix seconds as decimal text, or the name of a group.</summary>
    public string Id { get; } = id;

    public ManifestRow? Row
    {
        get;
        internal set
        {
            if (field == value) return;
            field = value;
            PropertyChanged?.Invoke(this, RowChanged);
        }
    }
}
