namespace Corvane.LogBook.DiveComputers;

/// <summary>Fetches dives while the application is not in front, where a system allows that.</summary>
public interface IBackgroundLogDownloader
{
    /// <param name="deviceId">The dive computer's connection id.</param>
    /// <param name="startTime">Of the newest dive that the log book has of it, in Unix seconds; 0 without one.</param>
    void SetDiveComputer(string deviceId, long startTime);

    void StartService();
}
