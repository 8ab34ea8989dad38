using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Which of a dive's tanks a pressure belongs to. A file names them in its own way, and a transmitter may fall silent.</summary>
internal sealed class TankSlots
{
    private const int TanksWithTransmitter = 4;

    private readonly Dictionary<string, int> _named = [];

    /// <summary>The slots of tanks, by the names that came with their pressures.</summary>
    private readonly Dictionary<string, int> _slots = [];

    public TankSlots(ReferencedUDDFDiveData dive)
    {
        foreach (var (index, tank) in dive.Dive.tankdata.Index())
        {
            if (tank.id is not null) _named.TryAdd(tank.id, index);
            foreach (var piece in UDDFImportLinkMatcher.MatchLinkToReferenceData(tank.link, dive.Equipment?.tank)) _named.TryAdd(piece.id!, index);
        }

        // This application's own names.
        for (var i = 0; i < TanksWithTransmitter; i++) _named.TryAdd($"T{i + 1}", i);
    }

    public void SetPressures(ref DiveLogSample sample, IReadOnlyList<waypointTypeTankpressure> pressures)
    {
        for (var i = 0; i < pressures.Count; i++)
        {
            if (pressures[i].Value is not { } pascal) continue;
            var psi = UnitConverter.PascalToPsi(pascal);
            switch (SlotOf(pressures[i].@ref, i))
            {
                case 0: sample.WAISensor0Pressure = psi; break;
                case 1: sample.WAISensor1Pressure = psi; break;
                case 2: sample.WAISensor2Pressure = psi; break;
                case 3: sample.WAISensor3Pressure = psi; break;
            }
        }
    }

    /// <summary>An unknown name gets the next slot that no other name has, and keeps it for the whole dive.</summary>
    private int SlotOf(string? name, int position)
    {
        if (string.IsNullOrEmpty(name)) return position;
        if (_slots.TryGetValue(name, out var slot)) return slot;
        return _slots[name] = _named.TryGetValue(name, out slot)
            ? slot
            : Enumerable.Range(0, TanksWithTransmitter).FirstOrDefault(free => !_slots.ContainsValue(free), TanksWithTransmitter);
    }
}
