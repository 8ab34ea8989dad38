/*
 * Checks that the mock radio has Bluetooth alone: a change to it is told and kept, while one to
 * Irda raises no event and Irda stays Missing.
 */
namespace Corvane.DeviceProtocol.Tests.Scripted;

public class MockTransmitterTests
{
    [Fact]
    public async Task Only_Bluetooth_is_there_and_can_be_switched()
    {
        // The cast throws if the factory gives any other transmitter.
        var radio = (MockTransmitter)TransmitterFactory.GetTransmitter(useMock: true);
        var told = new List<TransmitterState>();
        radio.TransmitterStateChanged += (_, state) => told.Add(state);
        var off = new TransmitterState(TransmitterType.Bluetooth, TransmitterStatus.Off);
        radio.ChangeTransmitterState(off);
        radio.ChangeTransmitterState(new(TransmitterType.Irda, TransmitterStatus.On));
        Assert.Equal([off], told);
        Assert.Equal([off], await radio.EnumerateTransmitters());
        Assert.Equal(TransmitterStatus.Missing, (await radio.GetTransmitterState(TransmitterType.Irda)).TransmitterStatus);
    }
}
