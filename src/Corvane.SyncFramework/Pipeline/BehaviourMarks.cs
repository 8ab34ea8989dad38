namespace Corvane.SyncFramework;

// The marks on the methods of a behaviour. Of several methods with the same marks the one declared first is called.

/// <summary>Takes part when records are stored.</summary>
[AttributeUsage(AttributeTargets.Method)]
public class BehaviourCommitAttribute : Attribute;

/// <summary>Takes part when records are read.</summary>
[AttributeUsage(AttributeTargets.Method)]
public class BehaviourGetAttribute : Attribute;

/// <summary>Takes part when records are deleted.</summary>
[AttributeUsage(AttributeTargets.Method)]
public class BehaviourDeleteAttribute : Attribute;

/// <summary>Beside one of these: runs before the operation is cut into batches.</summary>
[AttributeUsage(AttributeTargets.Method)]
public class PreBatchBehaviourAttribute : Attribute;

/// <summary>Beside one of these: runs once the batches are one again.</summary>
[AttributeUsage(AttributeTargets.Method)]
public class PostBatchBehaviourAttribute : Attribute;

/// <summary>Runs in every operation, after what the behaviour does in that one.</summary>
[AttributeUsage(AttributeTargets.Method)]
public class BehaviourDoAttribute : Attribute;
