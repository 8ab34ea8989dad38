namespace Corvane.LogBook.Support;

/// <summary>What the support tools do with the window.</summary>
public interface ISupportWindow
{
    /// <summary>Shows a hidden part of the window. False when no part has this name.</summary>
    bool ShowControl(string name);

    /// <summary>Shows which frames lie on the navigation stack.</summary>
    void ShowFrameBehaviour();

    /// <summary>Opens the tool that finds the terms behind the texts on the screen.</summary>
    void ShowLocalizationSpy();

    /// <summary>Opens the tool that takes pictures of the window.</summary>
    void ShowScreenShotter();
}
