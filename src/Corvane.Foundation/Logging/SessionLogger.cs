using System.Diagnostics;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Corvane.Foundation;

/// <summary>The newest 500 lines of this session, each with its time and who wrote it. Takes lines from any thread.</summary>
public sealed class SessionLogger
{
    private const int MostLines = 500;

    private readonly Queue<string> _lines = new();

    /// <summary>Hears every new line, on the thread that wrote it.</summary>
    public event Action<string>? OnLog;

    [MethodImpl(MethodImplOptions.NoInlining)]
    public void Log(string message)
    {
        var (className, method) = Describe(new StackFrame(skipFrames: 1).GetMethod());
        Log(message, className, method);
    }

    public void Log(string message, string className, string method)
    {
        var line = $"[{MachinePorts.Clock.GetLocalNow().DateTime}] {className}.{method}: {message}\n";
        lock (_lines)
        {
            _lines.Enqueue(line);
            if (_lines.Count > MostLines) _lines.Dequeue();
        }

        OnLog.Raise(line);
    }

    /// <summary>The whole log, oldest line first.</summary>
    public string GetStringLog()
    {
        lock (_lines) return string.Concat(_lines);
    }

    /// <summary>The compiler moves lambdas and asynchronous methods into types of its own, named after the "&lt;Method&gt;" they stand in.</summary>
    private static (string ClassName, string Method) Describe(MethodBase? caller)
    {
        var type = caller?.DeclaringType;
        var method = caller?.Name ?? "";
        for (; type is { Name: ['<', ..], DeclaringType: { } outer }; type = outer)
            if (!method.StartsWith('<')) method = type.Name;
        return (type?.Name ?? "", method.TrimStart('<').Split('>')[0]);
    }
}
