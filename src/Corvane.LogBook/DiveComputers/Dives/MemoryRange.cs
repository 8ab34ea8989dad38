using System.Globalization;

namespace Corvane.LogBook.DiveComputers;

/// <summary>A stretch of a dive computer's memory that support chooses, within given limits and in decimal or hexadecimal numbers.</summary>
public sealed class MemoryRange(uint minAddress, uint maxAddress)
{
    private const uint SmallestSize = 128;

    public uint MinAddress { get; } = minAddress;

    public uint MaxAddress { get; } = maxAddress;

    public uint StartAddress { get; set; } = minAddress;

    public uint EndAddress { get; set; } = maxAddress;

    public bool IsHex { get; set; }

    /// <summary>Not while the start lies above the end.</summary>
    public bool CanBeConfirmed => StartAddress <= EndAddress;

    public string StartText => Write(StartAddress);

    public string EndText => Write(EndAddress);

    /// <summary>Empty when the start lies above the end.</summary>
    public string SizeText => CanBeConfirmed ? Write(EndAddress - StartAddress) : "";

    /// <summary>Text that is no number leaves the range as it is.</summary>
    public void OnStartAddressChanged(string text)
        => StartAddress = Read(text) is { } address ? Clamp(address, MinAddress, Math.Max(MaxAddress, SmallestSize) - SmallestSize) : StartAddress;

    /// <inheritdoc cref="OnStartAddressChanged"/>
    public void OnEndAddressChanged(string text) => EndAddress = Read(text) is { } address ? ClampEnd(address) : EndAddress;

    /// <summary>Moves the end, never the start.</summary>
    public void OnSizeValueChanged(string text) => EndAddress = Read(text) is { } size ? ClampEnd((ulong)StartAddress + size) : EndAddress;

    private static uint Clamp(ulong value, uint low, uint high) => value < low ? low : value > high ? high : (uint)value;

    private uint ClampEnd(ulong address) => Clamp(address, MinAddress + SmallestSize, MaxAddress);

    private uint? Read(string text)
        => uint.TryParse(text, IsHex ? NumberStyles.AllowHexSpecifier : NumberStyles.None, CultureInfo.InvariantCulture, out var number) ? number : null;

    private string Write(uint number) => number.ToString(IsHex ? "X2" : "D", CultureInfo.InvariantCulture);
}
