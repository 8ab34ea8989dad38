/*
 * Starts a MapServer, merges the server's entries into deployment.json and then obeys commands
 * from the console until "quit" or the end of input. Mood turns words into a ServerMood, or null
 * when it does not know them. The command loop relies on that null: a case whose words have no
 * mood does not match, and the next one is tried.
 */
#:project ../tests/LogBookKit/LogBookKit.csproj
#:package SkiaSharp.NativeAssets.Linux
#:property PublishAot=false

// Plays the services behind the map, for ./run: the tiles of a made-up sea chart, and a place search.
// dotnet run scripts/map-services.cs [PORT] [FOLDER with tiles to serve instead, as ZOOM/COLUMN/ROW.png]
using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Corvane.TestKit;

// Always the same port, so that an application that runs finds them again.
var port = args.Select(argument => int.TryParse(argument, CultureInfo.InvariantCulture, out var number) ? number : 0).FirstOrDefault(number => number > 0, 8127);
// The arguments may come in either order: the port is the first positive whole number, the folder
// the first argument that names an existing directory.
using var server = new MapServer(port) { TileFolder = args.FirstOrDefault(Directory.Exists) };
var deployment = Path.Combine(Directory.GetCurrentDirectory(), "artifacts", "app", "deployment.json");
Name(deployment);
Console.WriteLine($"""
    {deployment} names these services. Start Corvane with ./run, then say here how they answer:

      good                    as they should
      slow [SECONDS]          after a while
      silent                  never
      401, 429, 500, 503      with this error
      login                   with the login page of a harbour's network
      half                    with half of the file

    Put "tiles" or "places" before it when the other service shall stay as it is.

      list                    what has been asked for
      quit
    """);

while (true)
{
    Console.Write("> ");
    switch (Console.ReadLine()?.Split(' ', StringSplitOptions.RemoveEmptyEntries))
    {
        // ReadLine gives null when the input ends, so a closed console stops the loop too.
        case null or ["quit"]:
            return;
        // Enter alone gives an empty array, which would otherwise be answered as an unknown
        // command.
        case []:
            break;
        case ["list"]:
            Console.WriteLine(string.Join('\n', server.Requests));
            break;
        // "tiles slow 5" leaves ["slow", "5"] for Mood, which gives Slow, so PlaceMood stays.
        // "tiles abc" has no mood here nor in the last case, and ends in the default.
        case ["tiles", .. var how] when Mood(how) is { } mood:
            server.TileMood = mood;
            break;
        case ["places", .. var how] when Mood(how) is { } mood:
            server.PlaceMood = mood;
            break;
        case var how when Mood(how) is { } mood:
            server.TileMood = server.PlaceMood = mood;
            break;
        default:
            Console.WriteLine("This is none of the commands.");
            break;
    }
}

ServerMood? Mood(string[] words)
{
    // "slow 2.5" sets a delay of 2.5 seconds. "slow 3600" is out of range and falls through to the
    // switch, where two words match nothing. "slow" alone keeps the delay that was set last.
    if (words is ["slow", var seconds] && double.TryParse(seconds, CultureInfo.InvariantCulture, out var delay) && delay is >= 0 and < 3600)
    {
        server.Delay = TimeSpan.FromSeconds(delay);
        return ServerMood.Slow;
    }

    return words switch
    {
        ["good"] => ServerMood.Good,
        ["slow"] => ServerMood.Slow,
        ["silent"] => ServerMood.Silent,
        ["401"] => ServerMood.Refuses,
        ["429"] => ServerMood.Overrun,
        ["500"] => ServerMood.Fails,
        ["503"] => ServerMood.Closed,
        ["login"] => ServerMood.LoginPage,
        ["half"] => ServerMood.Half,
        _ => null,
    };
}

// Other names in the file stay.
void Name(string path)
{
    var names = File.Exists(path) ? JsonNode.Parse(File.ReadAllText(path))!.AsObject() : [];
    foreach (var (name, value) in server.Deployment) names[name] = value;
    Directory.CreateDirectory(Path.GetDirectoryName(path)!);
    File.WriteAllText(path, names.ToJsonString(new JsonSerializerOptions { WriteIndented = true, Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping }));
}
