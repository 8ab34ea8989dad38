/*
 * Checks how the time server's answer becomes the clock offset in RemoteDateTime, and what a
 * wrong, late or missing answer does. The local cloud's clock is three hours ahead, and its time
 * server can alter its answers or keep silent. The tests pump the main loop until a call has ended
 * and move its clock by hand.
 */
using System.Buffers.Binary;
using Corvane.LogBook.Cloud;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public sealed class ServerTimeTests : IDisposable
{
    /// <summary>
    /// In milliseconds, as GetOffsetMs counts: 10,800,000.
    /// </summary>
    private const long Ahead = 3 * 60 * 60 * 1000;

    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly LocalCloud _cloud;
    private readonly LambdAuthLogin _login;

    public ServerTimeTests()
    {
        _cloud = new LocalCloud(_folder.Path) { ClockIsAhead = TimeSpan.FromMilliseconds(Ahead) };
        _login = new LambdAuthLogin(_cloud.Deployment);
    }

    public void Dispose()
    {
        _cloud.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void Signatures_follow_the_time_server()
    {
        _loop.PumpUntil(_login.RefreshAwsClockCorrection());
        Assert.Equal(Ahead, RemoteDateTime.GetOffsetMs());
    }

    /// <summary>Byte 0 says what answers, byte 1 how far it is from a clock, bytes 40 to 47 when it did.</summary>
    [Theory]
    [InlineData(0, 0x1B)]
    [InlineData(1, 0)]
    [InlineData(1, 16)]
    [InlineData(40, -1)]
    public void What_is_no_time_changes_nothing(int place, int value)
    {
        _cloud.TimeServer.Change = answer =>
        {
            // A negative value clears everything from the place to the end, so the row with 40
            // wipes the time itself. The other rows replace a single byte.
            if (value < 0) answer.AsSpan(place).Clear();
            else answer[place] = (byte)value;
            return answer;
        };
        _loop.PumpUntil(_login.RefreshAwsClockCorrection());
        Assert.Equal(0, RemoteDateTime.GetOffsetMs());
    }

    [Fact]
    public void The_seconds_that_begin_anew_in_2036_are_understood()
    {
        _cloud.TimeServer.Change = answer =>
        {
            // The upper half counts seconds, the lower half is a fraction. The count begins anew
            // at 06:28:16 on 7 February 2036; one second and nearly another later it is
            // 06:28:17.999.
            BinaryPrimitives.WriteUInt64BigEndian(answer.AsSpan(40), 0x0000_0001_FFFF_FFFF);
            return answer;
        };
        var time = _loop.PumpUntil(NetworkTimeService.GetNetworkTime(_cloud.Deployment.TimeServer, TimeSpan.FromSeconds(1)));
        Assert.Equal(new DateTime(2036, 2, 7, 6, 28, 17, 999, DateTimeKind.Utc), time);
    }

    [Fact]
    public void A_silent_time_server_is_waited_for_a_second()
    {
        _cloud.TimeServer.IsSilent = true;
        var wait = _login.RefreshAwsClockCorrection();
        _loop.Advance(TimeSpan.FromMilliseconds(900));
        // A pause in real time, so that work on other threads could end the wait too early and be
        // caught by the check below.
        Thread.Sleep(50);
        _loop.PumpAll();
        Assert.False(wait.IsCompleted);
        _loop.Advance(TimeSpan.FromMilliseconds(100));
        _loop.PumpUntil(wait);
        Assert.Equal(0, RemoteDateTime.GetOffsetMs());
    }

    [Fact]
    public void Edits_are_stamped_with_the_server_s_time_once_it_is_known()
    {
        CloudClient.Start(_cloud.Deployment)!.Greet();
        // Nothing returned by Greet is waited for; the offset itself shows that the answer has
        // come.
        _loop.PumpUntil(() => RemoteDateTime.GetOffsetMs() != 0);
        Assert.Equal(Ahead, RemoteDateTime.GetOffsetMs());
    }

    [Fact]
    public void Without_an_answer_the_status_has_the_device_s_own_time()
    {
        _cloud.Dispose();
        var guests = new CloudServiceUnAuth(_login);
        var told = new List<ServerStatusDto>();
        guests.OnServerStatus += told.Add;
        // Read before the call, and expected in both time fields of the answer.
        var now = _loop.Clock.GetUtcNow().ToUnixTimeMilliseconds();
        Assert.Equal(new ServerStatusDto(-1, now, now, 0), _loop.PumpUntil(guests.GetServerStatusAsync(-1)));
        Assert.Single(told);
    }
}
