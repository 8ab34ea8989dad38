using System.Security.Cryptography;

namespace Corvane.TestKit;

/// <summary>Those who have registered with the cloud, by their address, and the links that they were sent.</summary>
public sealed class CloudUsers(LocalCloud cloud)
{
    private const string Users = "users";
    private const string Links = "links";

    private readonly CloudRecords _records = cloud.RecordsOf("");

    public CloudUser? Find(string email) => _records.Find(Users, email.ToLowerInvariant())?.Body.FromJson<CloudUser>();

    public CloudUser Add(string email, string password, bool isVerified = true)
        => Save(new CloudUser(email.ToLowerInvariant(), cloud.NewIdentity(), [], [], isVerified).WithPassword(password));

    public CloudUser Save(CloudUser user)
    {
        _records.Put(Users, user.Email, user);
        return user;
    }

    /// <summary>Sends an e-mail with a link that leads to a page of the cloud, and can be used once.</summary>
    internal void SendLink(CloudUser user, string page, string text)
    {
        var secret = RandomNumberGenerator.GetHexString(32, lowercase: true);
        _records.Put(Links, $"{page} {secret}", user.Email);
        cloud.Mail.Send(user.Email, text, new Uri(cloud.Address, $"{page}?link={secret}"));
    }

    /// <summary>Whom the link was sent to; none when it has been used.</summary>
    internal CloudUser? FindByLink(string page, string secret) => _records.Find(Links, $"{page} {secret}") is { } link ? Find(link.Body) : null;

    internal void UseLink(string page, string secret) => _records.Remove(Links, $"{page} {secret}");
}
