using Avalonia.Controls;

namespace Corvane.App.Shell;

/// <summary>The profile over the whole width, below it the table and what is known of the selected dives.</summary>
public sealed partial class LogBookParts : UserControl
{
    public LogBookParts() => InitializeComponent();
}
