using Tmds.DBus.Protocol;

namespace Corvane.TestKit;

/// <summary>
/// The agents that programs have registered with the played BlueZ. Each is asked one thing at a time. As with the real BlueZ,
/// an answer that comes when its agent has gone already is the end of it.
/// </summary>
/// <param name="hasOther">Another program was there first with an agent. That one refuses whatever it is asked.</param>
/// <param name="fall">BlueZ aborts.</param>
internal sealed class PlayedAgents(DBusConnection connection, PlayedPace pace, Func<bool> hasOther, Action fall)
{
    private readonly List<Agent> _agents = [];

    /// <summary>Questions that nobody has answered, not even with a refusal.</summary>
    public int Unanswered { get; private set; }

    public void Register(string owner, string path)
    {
        lock (_agents)
        {
            if (_agents.Exists(agent => agent.Owner == owner)) throw new DBusErrorReplyException("org.bluez.Error.AlreadyExists", "Already Exists");
            _agents.Add(new(owner, path));
        }
    }

    /// <summary>False when the program has none.</summary>
    public bool Unregister(string owner)
    {
        lock (_agents)
        {
            if (_agents.Find(agent => agent.Owner == owner) is not { } agent) return false;
            agent.HasLeftOpen = agent.Answer is { IsCompleted: false };
            return _agents.Remove(agent);
        }
    }

    /// <summary>Gives the answer, or fails as BlueZ does.</summary>
    /// <param name="caller">Whose agent is asked. When it is none, the agent that was there first.</param>
    /// <param name="device">Its path.</param>
    /// <param name="question">The agent's method.</param>
    /// <param name="number">To be confirmed, or shown.</param>
    /// <param name="linkEnd">The question is withdrawn then.</param>
    public async Task<uint> Ask(string? caller, string device, string question, uint? number, Task linkEnd)
    {
        Agent? agent;
        Task<uint> answer;
        lock (_agents)
        {
            agent = caller is null && hasOther() ? null : _agents.Find(agent => caller is null || agent.Owner == caller);
            // It is busy while it has a question.
            if (agent is null or { Answer.IsCompleted: false }) throw new DBusErrorReplyException("org.bluez.Error.AuthenticationRejected", "Authentication Rejected");
            agent.Answer = answer = Call(agent, question, device, number);
        }

        if (await Task.WhenAny(answer, linkEnd, Task.Delay(pace.TimeToAnswer)) != answer)
        {
            Unanswered++;
            agent.Answer = null;
            _ = Call(agent, "Cancel", device: null, number: null);
            throw new DBusErrorReplyException("org.bluez.Error.AuthenticationCanceled", "Authentication Canceled");
        }

        var isUnanswered = answer.Exception?.InnerException is DBusErrorReplyException { ErrorName: "org.freedesktop.DBus.Error.NoReply" };
        if (agent.HasLeftOpen || isUnanswered)
        {
            Unanswered++;
            fall();
        }

        return await answer;
    }

    private async Task<uint> Call(Agent agent, string method, string? device, uint? number)
    {
        return await connection.CallMethodAsync(Write(), (answer, _) => method == "RequestPasskey" ? answer.GetBodyReader().ReadUInt32() : number ?? 0);

        MessageBuffer Write()
        {
            var writer = connection.GetMessageWriter();
            try
            {
                var signature = (device, number) switch { (null, _) => null, (_, null) => "o", _ => method == "DisplayPasskey" ? "ouq" : "ou" };
                writer.WriteMethodCallHeader(agent.Owner, agent.Path, "org.bluez.Agent1", method, signature);
                if (device is not null) writer.WriteObjectPath(device);
                if (number is { } shown) writer.WriteUInt32(shown);
                if (signature == "ouq") writer.WriteUInt16(0);
                return writer.CreateMessage();
            }
            finally
            {
                writer.Dispose();
            }
        }
    }

    private sealed class Agent(string owner, string path)
    {
        /// <summary>Its name on the bus.</summary>
        public string Owner => owner;

        public string Path => path;

        /// <summary>To the last question.</summary>
        public Task<uint>? Answer { get; set; }

        /// <summary>It has gone with a question.</summary>
        public bool HasLeftOpen { get; set; }
    }
}
