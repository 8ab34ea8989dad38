using System.Diagnostics.CodeAnalysis;

namespace Corvane.SyncFramework;

/// <summary>
/// A step of an <see cref="OrreryPipeline"/>. The marks on its public methods say in which operation and phase each takes part. Such
/// a method gets the context of the operation and a <see cref="PipeContext"/>, on any thread and on several at once.
/// </summary>
[SuppressMessage("Design", "CA1040", Justification = "What a step can do stands in the marks on its methods.")]
public interface IBehaviour;
