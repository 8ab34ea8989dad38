using System.Text.RegularExpressions;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Corvane.App.Widgets;

namespace Corvane.App.DiverSettings;

/// <summary>A row with a setting and the list of its choices.</summary>
public sealed partial class InputSelectionWidget : DockPanel, ISettingRow
{
    private bool _isShowing;

    public InputSelectionWidget()
    {
        InitializeComponent();
        // Some choices have an explanation in brackets, which is shown only in the open list.
        Choices.SelectionBoxItemTemplate = new FuncDataTemplate<string>((choice, _) => new TextBlock
        {
            [!TextBlock.TextProperty] = Term.Binding(() => Brackets().Replace(LocalizeHelper.Get(choice ?? ""), "")),
        });
        Choices.SelectionChanged += (_, _) => Store();
        Choices.ChosenAgain += Store;
    }

    public required ISettingsProperty Setting
    {
        get;
        set
        {
            field = value;
            var title = Term.Binding(() => LocalizeHelper.Get(value.Title) + value.TitleSuffix);
            Label[!TextBlock.TextProperty] = title;
            Choices[!AutomationProperties.NameProperty] = title;
            Choices.ItemsSource = value.SelectionList;
        }
    }

    public void Show()
    {
        _isShowing = true;
        Choices.SelectedIndex = Setting.Value < Setting.SelectionList.Count ? Setting.Value : -1;
        Choices[!ComboBox.PlaceholderTextProperty] = Term.Binding(Setting.SelectionName);
        _isShowing = false;
    }

    private void Store()
    {
        if (!_isShowing && Choices.SelectedIndex >= 0) Setting.Value = Choices.SelectedIndex;
    }

    [GeneratedRegex(@"\(.*\)")]
    private static partial Regex Brackets();
}
