namespace Corvane.Foundation;

/// <summary>Keeps the screen and the machine from going to sleep while a dive computer is being talked to.</summary>
public interface IScreenAwake
{
    void KeepAwake();

    void AllowSleep();
}

public sealed class IndifferentScreenAwake : IScreenAwake
{
    public void KeepAwake()
    {
    }

    public void AllowSleep()
    {
    }
}
