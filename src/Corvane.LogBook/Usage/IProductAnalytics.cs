namespace Corvane.LogBook.Usage;

/// <summary>A hosted service that counts sign-ins. The application has none built in.</summary>
internal interface IProductAnalytics
{
    void Track(string eventName, IReadOnlyDictionary<string, string> properties);
}
