/*
 * Checks that an HTTPS request to a server with a self-signed certificate ends before any of its
 * body is sent. The test plays that server itself: it listens on a loopback port, starts the
 * request without awaiting it, accepts the connection and offers the certificate. What the server
 * heard and what the caller was told are compared at the end.
 */
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public class ForeignCertificateTests
{
    [Fact]
    public async Task Nobody_with_a_certificate_of_his_own_is_told_anything()
    {
        using var folder = new TemporaryFolder();
        using var cloud = new LocalCloud(folder.Path);
        using var key = RSA.Create(2048);
        var now = DateTimeOffset.UtcNow;
        using var made = new CertificateRequest("CN=127.0.0.1", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1).CreateSelfSigned(now.AddDays(-1), now.AddDays(1));
        using var certificate = X509CertificateLoader.LoadPkcs12(made.Export(X509ContentType.Pkcs12), null);
        using var hotel = new TcpListener(IPAddress.Loopback, 0);
        hotel.Start();
        var answer = new CloudRequest(new($"https://{hotel.LocalEndpoint}/"), "application/json", """{"password":"secret"}""").Send();
        using var guest = await hotel.AcceptTcpClientAsync();
        await using var line = new SslStream(guest.GetStream());
        // Stays 0 if the handshake throws, and also if the caller closes the line after it, since
        // a read at the end of the stream gives 0.
        var heard = 0;
        try
        {
            await line.AuthenticateAsServerAsync(certificate);
            heard = await line.ReadAsync(new byte[100]);
        }
        catch (Exception ex) when (ex is IOException or AuthenticationException)
        {
            // The caller has hung up.
        }

        Assert.Equal((0, CallOutcome.NotReached), (heard, (await answer).Outcome));
    }
}
