using Avalonia.Controls;

namespace Corvane.App.Start;

public partial class MainWindow : Window
{
    public MainWindow() => InitializeComponent();
}
