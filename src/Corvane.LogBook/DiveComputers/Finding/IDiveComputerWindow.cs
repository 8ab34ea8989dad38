namespace Corvane.LogBook.DiveComputers;

/// <summary>What the window of the dive computers tells those who work behind it.</summary>
public interface IDiveComputerWindow
{
    event Action? OnPanelOpen;

    event Action? OnAddDiveComputerCancelled;

    event Action? OnConnectionWindowDismissed;
}
