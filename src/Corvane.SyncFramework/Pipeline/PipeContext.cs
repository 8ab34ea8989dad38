namespace Corvane.SyncFramework;

/// <summary>Collects what the steps of a pipeline report.</summary>
public sealed class PipeContext
{
    public Type? CurrentBehaviourType { get; set; }

    public string PipelineId { get; set; } = "";
    public List<Message> Messages { get; } = [];

    public Message AddMessage(string text, int code)
    {
        var type = CurrentBehaviourType is { IsGenericType: true } generic ? generic.GetGenericTypeDefinition() : CurrentBehaviourType;
        var message = new Message { Description = text, Code = code, Type = type?.FullName ?? "", PipelineId = PipelineId };
        Messages.Add(message);
        Orrery.OrreryLog.Info(message.ToReportString());
        return message;
    }

    public Message AddError(int code, string description)
    {
        var message = AddMessage(description, code);
        (message.Error, message.StackTrace) = (true, Environment.StackTrace);
        return message;
    }
}
