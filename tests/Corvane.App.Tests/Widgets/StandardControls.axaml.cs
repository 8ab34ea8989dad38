using Avalonia.Controls;

namespace Corvane.App.Tests.Widgets;

public partial class StandardControls : UserControl
{
    public StandardControls() => InitializeComponent();
}
