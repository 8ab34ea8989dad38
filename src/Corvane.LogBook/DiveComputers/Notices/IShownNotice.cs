namespace Corvane.LogBook.DiveComputers;

/// <summary>A notice that was shown. The diver may have closed it since; then nothing changes any more.</summary>
public interface IShownNotice
{
    /// <summary>The line below its text.</summary>
    void SetValue(string value);

    /// <summary>Bytes so far, all bytes, and the fraction.</summary>
    void SetProgress(int current, int total, float fraction);

    void Release();
}
