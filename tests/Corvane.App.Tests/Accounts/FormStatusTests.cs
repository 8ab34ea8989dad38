using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Corvane.App.Accounts;

namespace Corvane.App.Tests.Accounts;

public sealed class FormStatusTests
{
    [AvaloniaFact]
    public async Task In_a_small_window_the_outcome_comes_into_view()
    {
        var field = new TextBox();
        var fields = new StackPanel { Children = { field, new Border { Height = 400 } } };
        var status = new FormStatus();
        var window = new Window { Width = 300, Height = 200, Content = new ScrollViewer { Content = new StackPanel { Children = { fields, status } } } };
        window.Show();
        field.Focus();

        await status.Run(fields, _ =>
        {
            status.TellError("There is an account for this address.");
            return Task.CompletedTask;
        });

        window.UpdateLayout();
        Assert.True(field.IsFocused);
        Assert.InRange(status.TranslatePoint(new(0, status.Bounds.Height), window)!.Value.Y, 1, window.ClientSize.Height);
        window.Close();
    }
}
