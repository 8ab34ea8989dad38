#:project ../tests/TestKit/TestKit.csproj
#:property PublishAot=false

// Writes the scripts of the dive computers in the test kit anew: dotnet run scripts/write-mock-computers.cs
using Corvane.Foundation;
using Corvane.TestKit;
using Newtonsoft.Json;

var folder = Path.Combine(Directory.GetCurrentDirectory(), "tests", "TestKit", "Resources", "TestData", "MockDiveComputerScripts");
Directory.CreateDirectory(folder);
foreach (var (name, computer) in StandardMockComputers.All) File.WriteAllText(Path.Combine(folder, name), computer.ToJson(Formatting.Indented) + "\n");
