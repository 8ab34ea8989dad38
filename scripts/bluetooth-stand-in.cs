#:project ../tests/TestKit/TestKit.csproj
#:property PublishAot=false

// Plays a Linux machine's Bluetooth, with the dive computers of a folder of log files in reach:
// dotnet run scripts/bluetooth-stand-in.cs samples
using System.Globalization;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Corvane.TestKit;

var computers = new SimulatedComputers(Path.GetFullPath(args.FirstOrDefault() ?? "samples"));
using var bus = new PrivateBus();
await using var blueZ = new PlayedBlueZ(bus.Address, computers);
await blueZ.Start();
Console.WriteLine($"""
    In another terminal:

      {PrivateBus.SystemBusVariable}='{bus.Address}' ./run

    Then say here what happens. A dive computer is named by its serial number or a part of it.

      off, on                      the Bluetooth adapter is switched off, or on again
      stop, start, restart         BlueZ ends, or is there again
      away NUMBER, back NUMBER     a dive computer leaves the adapter's reach, or comes back
      type NUMBER PIN              it has to be paired, with a PIN to type. One that was paired has forgotten that
      compare NUMBER PIN           … with a PIN to compare
      stranger                     a phone tries to pair with this machine
      agent                        another program answers, and refuses, what BlueZ asks about PINs; again, and there is none
      services NAME                from the next connection on, older computers speak over dccp1, aobt, or aobt-alone
      mtu NUMBER                   … and so many bytes travel at once, from 23 to 517
      list                         the dive computers
      quit
    """);

while (true)
{
    Console.Write("> ");
    var words = Console.ReadLine()?.Split(' ', StringSplitOptions.RemoveEmptyEntries);
    if (words is null or ["quit"]) return;
    try
    {
        await Do(words);
    }
    catch (Exception ex) when (ex is FormatException or OverflowException or InvalidOperationException)
    {
        Console.WriteLine(ex.Message);
    }
}

async Task Do(string[] words)
{
    switch (words)
    {
        case []:
            break;
        case ["off" or "on"]:
            blueZ.Switch(on: words[0] == "on");
            break;
        case ["stop"]:
            await blueZ.Stop();
            break;
        case ["start" or "restart"]:
            await blueZ.Stop();
            await blueZ.Start();
            break;
        case ["away" or "back", var number]:
            blueZ.Move(Find(number).Id, away: words[0] == "away");
            break;
        case ["type" or "compare", var number, var pin] when uint.TryParse(pin, out _):
            blueZ.DemandPin(Find(number).Id, pin, compares: words[0] == "compare");
            break;
        case ["stranger"]:
            Console.WriteLine(await blueZ.Intrude("5C:F3:70:8A:11:2E", "RequestAuthorization") ? "It is paired now." : "It was refused.");
            break;
        case ["agent"]:
            blueZ.HasOtherAgent = !blueZ.HasOtherAgent;
            break;
        case ["services", var name]:
            computers.Services = name switch
            {
                "dccp1" => SimulatedServices.Dccp1,
                "aobt" => SimulatedServices.Aobt,
                "aobt-alone" => SimulatedServices.AobtAlone,
                _ => throw new FormatException("There are no such services."),
            };
            break;
        case ["mtu", var mtu]:
            computers.Mtu = Math.Clamp(int.Parse(mtu, CultureInfo.InvariantCulture), 23, 517);
            break;
        case ["list"]:
            foreach (var computer in computers.All)
            {
                var kind = ConnectionKinds.Stringify(computer.ConnectionKind);
                Console.WriteLine($"{computer.SerialNumber,8:X}  {computer.Name}, {kind}{(computer.IsConnected ? ", connected" : "")}");
            }
            break;
        default:
            Console.WriteLine("This is none of the commands.");
            break;
    }
}

SimulatedDiveComputer Find(string number)
    => computers.All.FirstOrDefault(computer => computer.SerialNumber.ToString("X", CultureInfo.InvariantCulture).Contains(number, StringComparison.OrdinalIgnoreCase))
        ?? throw new FormatException("There is no such dive computer.");
