#:project ../tests/TestKit/TestKit.csproj
#:property PublishAot=false

// Writes the dives in samples/ anew: dotnet run scripts/write-samples.cs
using Corvane.TestKit;

var folder = Path.Combine(Directory.GetCurrentDirectory(), "samples");
foreach (var old in Directory.GetFiles(folder, "*.cvlogz*")) File.Delete(old);
foreach (var file in SampleDives.Files()) File.WriteAllBytes(Path.Combine(folder, file.Name), file.Content);
