using Avalonia.Controls;

namespace Corvane.App.Phone;

/// <summary>Gives the profile the whole screen.</summary>
public sealed partial class GraphMobileLandscape : Panel
{
    public GraphMobileLandscape() => InitializeComponent();
}
