namespace Corvane.LogBook.Support;

/// <summary>What the support tools do with the window.</summary>
public interface ISupportWindow
{
    /// <summary>Shows a part of the window that is hidden. False when none has the name.</summary>
    bool ShowControl(string name);

    /// <summary>Which frames lie on the navigation stack.</summary>
    void ShowFrameBehaviour();

    /// <summary>The terms behind the texts on the screen.</summary>
    void ShowLocalizationSpy();

    /// <summary>Takes pictures of the window.</summary>
    void ShowScreenShotter();
}
