namespace Corvane.TestKit;

/// <summary>The e-mails that the cloud sends: files in a folder, each with a link.</summary>
public sealed class CloudMail(LocalCloud cloud)
{
    private readonly string _folder = Path.Combine(cloud.Folder, "e-mails");

    public void Send(string email, string text, Uri link)
    {
        Directory.CreateDirectory(_folder);
        var number = Directory.GetFiles(_folder).Length + 1;
        WholeFile.WriteText(Path.Combine(_folder, $"{number:0000} {SafeFileName.FromText(email)}.txt"), $"To: {email}\n\n{text}\n{link}\n");
        cloud.Log($"An e-mail goes to {email}");
    }

    /// <summary>The link in the last e-mail to this address.</summary>
    public Uri FindLink(string email) => new(File.ReadLines(Directory.GetFiles(_folder, $"* {SafeFileName.FromText(email)}.txt").Order().Last()).Last());
}
