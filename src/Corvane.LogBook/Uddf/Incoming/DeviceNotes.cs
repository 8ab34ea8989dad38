using System.Globalization;

namespace Corvane.LogBook.Uddf;

/// <summary>The numbers that this application leaves in the notes of a dive computer, such as "FirmV:93:".</summary>
internal readonly struct DeviceNotes
{
    private readonly string[] _notes;

    private DeviceNotes(string[] notes) => _notes = notes;

    /// <summary>False for a computer without notes, whose values are then 0 in place of unknown.</summary>
    public bool Exist => _notes.Length > 0;

    public static DeviceNotes Of(equipmentPieceType? computer) => new([.. computer?.notes.OfType<string>() ?? []]);

    /// <summary>What follows the key in the last note that has it; none when that is no number, or below 0.</summary>
    public int? Read(string key)
    {
        int? value = null;
        foreach (var note in _notes)
        {
            if (note.Split(key) is not [_, { Length: > 0 } rest, ..]) continue;
            value = int.TryParse(rest.Split(':')[0], CultureInfo.InvariantCulture, out var number) && number >= 0 ? number : null;
        }

        return value;
    }
}
