/*
 * Plays BlueZ on a bus of its own, and lets someone at the keyboard change how the simulated dive
 * computers behave while a program uses them. The computers, the bus and the played BlueZ are made
 * first, each before what needs it. Then a loop reads a line, splits it into words and gives them
 * to Do, which picks the command by their number and text and calls blueZ or computers. Find turns
 * a typed number into a dive computer.
 */
#:project ../tests/TestKit/TestKit.csproj
#:property PublishAot=false

// Plays a Linux machine's Bluetooth, with the dive computers of a folder of log files in reach:
// dotnet run scripts/bluetooth-stand-in.cs samples
using System.Globalization;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Corvane.TestKit;

var computers = new SimulatedComputers(Path.GetFullPath(args.FirstOrDefault() ?? "samples"));
// Disposal runs in reverse, so BlueZ ends before the bus it speaks on.
using var bus = new PrivateBus();
await using var blueZ = new PlayedBlueZ(bus.Address, computers);
// BlueZ is there before the address is printed, so a program started with it at once finds it.
await blueZ.Start();
Console.WriteLine($"""
    In another terminal:

      {PrivateBus.SystemBusVariable}='{bus.Address}' ./run

    Then say here what happens. A dive computer is named by its serial number or a part of it.

      off, on                      the Bluetooth adapter is switched off, or on again
      stop, start, restart         BlueZ ends, or is there again
      away NUMBER                  a dive computer leaves the adapter's reach
      far NUMBER                   it is at the edge of reach: each link breaks off at once
      refuses NUMBER               it doesn't let itself be connected
      hangs NUMBER                 it lets itself be connected, and answers nothing
      back NUMBER                  … and all is well again
      type NUMBER PIN              it has to be paired, with a PIN to type. One that was paired has forgotten that
      compare NUMBER PIN           … with a PIN to compare
      show NUMBER PIN              … with a PIN to type on the dive computer
      typed NUMBER                 the diver has done so
      write NUMBER PIN             … with a PIN to type, but only when it is first written to
      ask NUMBER PIN SECONDS       … and it asks by itself, so long after it was connected
      forgets NUMBER               it has forgotten its pairing, and wants the same again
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
    // At the end of the input ReadLine gives null, which ends the program as "quit" does. An empty
    // line gives no words, and Do lets it pass.
    var words = Console.ReadLine()?.Split(' ', StringSplitOptions.RemoveEmptyEntries);
    if (words is null or ["quit"]) return;
    // A mistyped command shouldn't end the session. Find and the parsing of numbers throw
    // FormatException, and a number too large for an int, such as "mtu 99999999999", throws
    // OverflowException. Exceptions of other kinds than those named below end the program.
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
        // Both words stop it first, so "start" while BlueZ runs is a restart.
        case ["start" or "restart"]:
            await blueZ.Stop();
            await blueZ.Start();
            break;
        case ["away" or "far" or "refuses" or "hangs" or "back", var number]:
            // But for "back", the word is itself the name of a PlayedManner, whatever its case. A
            // new word in the pattern needs a member of that name, or Enum.Parse throws an
            // ArgumentException, which the loop doesn't catch.
            blueZ.Let(Find(number).Id, words[0] == "back" ? PlayedManner.Usual : Enum.Parse<PlayedManner>(words[0], ignoreCase: true));
            break;
        // The PIN is only tested as a number and handed on as text, so "012345" keeps its zero. If
        // it isn't a number, the command counts as unknown.
        case ["type" or "compare" or "show" or "write", var number, var pin] when uint.TryParse(pin, out _):
            // "type" and "write" ask the same question. They differ in IsForWriting.
            var question = words[0] switch { "compare" => "RequestConfirmation", "show" => "DisplayPasskey", _ => "RequestPasskey" };
            blueZ.DemandPin(Find(number).Id, new(pin) { Question = question, IsForWriting = words[0] == "write" });
            break;
        case ["ask", var number, var pin, var seconds] when uint.TryParse(pin, out _):
            // The seconds are written with a point, as in "2.5", whatever the language of the
            // machine.
            blueZ.DemandPin(Find(number).Id, new(pin) { AsksAfter = double.Parse(seconds, CultureInfo.InvariantCulture) });
            break;
        case ["typed", var number]:
            blueZ.Type(Find(number).Id);
            break;
        case ["forgets", var number]:
            blueZ.LosePairing(Find(number).Id);
            break;
        case ["stranger"]:
            Console.WriteLine(await blueZ.Intrude("5C:F3:70:8A:11:2E", "RequestAuthorization") ? "It is paired now." : "It was refused.");
            break;
        case ["agent"]:
            blueZ.HasOtherAgent = !blueZ.HasOtherAgent;
            break;
        case ["services", var name]:
            // An unknown name throws before anything is assigned, so the services stay as they
            // were.
            computers.Services = name switch
            {
                "dccp1" => SimulatedServices.Dccp1,
                "aobt" => SimulatedServices.Aobt,
                "aobt-alone" => SimulatedServices.AobtAlone,
                _ => throw new FormatException("There are no such services."),
            };
            break;
        case ["mtu", var mtu]:
            // A number out of range is moved to the nearer end: 10 becomes 23, and 1000 becomes
            // 517.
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

// Looks in the hexadecimal form that "list" shows, in capitals or not: "2b3c" finds 1A2B3C4D. If
// several match, the first one is taken.
SimulatedDiveComputer Find(string number)
    => computers.All.FirstOrDefault(computer => computer.SerialNumber.ToString("X", CultureInfo.InvariantCulture).Contains(number, StringComparison.OrdinalIgnoreCase))
        ?? throw new FormatException("There is no such dive computer.");
