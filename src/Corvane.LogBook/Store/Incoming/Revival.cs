namespace Corvane.LogBook.Store;

/// <summary>A dive has outlived its deletion. Times are Unix seconds.</summary>
/// <param name="RaisedTo">
/// The modified_unixtime that its log has got, if it had an earlier one, so that older installations see that it lives. Nobody has taken
/// it in then.
/// </param>
/// <param name="LeastWord">No later than what was said after the deletion.</param>
internal readonly record struct Revival(uint RaisedTo, uint LeastWord);
