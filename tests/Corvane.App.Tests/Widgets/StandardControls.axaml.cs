using Avalonia.Controls;

namespace Corvane.App.Tests.Widgets;

public sealed record Dive(int Number, string Date, string Computer, string Location, string Duration);

public partial class StandardControls : UserControl
{
    public StandardControls()
    {
        InitializeComponent();
        Table.ItemsSource = Enumerable.Range(1, 40).Reverse().Select(number => new Dive(
            number, $"{number % 28 + 1:00} Dec 2026, 09:14", "Hessik (1A2B3C4D)", "Anvil Wall, North Bay", $"1:{number:00}:30")).ToList();
        Table.SelectedIndex = 1;
    }
}
