using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>The dive computer is known now, or why it isn't.</summary>
public sealed class StoredDCResponse : BaseResponse;
