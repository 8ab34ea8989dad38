using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Controls.Templates;
using Avalonia.Data;
using Avalonia.Data.Converters;
using Avalonia.Interactivity;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>A choice of a dive's details: <c>&lt;d:DetailChoice Field="Weather" Choices="{x:Static l:DiveDetailsDropdownValueFactory.Weather}" /&gt;</c>.</summary>
public sealed class DetailChoice : DropDown, IDetailPart
{
    private DetailServices? _services;
    private IReadOnlyList<string> _shown = [];
    private bool _isShowing;

    public DetailChoice()
    {
        ItemTemplate = new FuncDataTemplate<string>((term, _) => new TextBlock { [!TextBlock.TextProperty] = Term.Binding(term ?? "") });
        TextSearch.SetTextBinding(this, CompiledBinding.Create((string term) => term, converter: new FuncValueConverter<string, string>(term => LocalizeHelper.Get(term ?? ""))));
        SelectionChanged += (_, _) => Write();
    }

    /// <summary>Name of a member of <see cref="DiveLogDetails"/>.</summary>
    public string Field { get; set; } = "";

    public DetailChoices? Choices { get; set; }

    void IDetailPart.Connect(DetailServices services)
    {
        _services = services;
        _isShowing = true;
        ItemsSource = Choices!.Terms;
        _isShowing = false;
    }

    void IDetailPart.Show(IReadOnlyList<DiveLog> dives)
    {
        _shown = [.. dives.Select(DiveLogSerialNumberUtil.GetDiveID)];
        _isShowing = true;
        SelectedIndex = dives is [var dive, ..] ? Choices!.IndexOf(Node(dive.DiveLogDetails).Value) : -1;
        _isShowing = false;
    }

    /// <summary>The choice of the first dive, picked again, goes to the others too.</summary>
    public override bool UpdateSelectionFromEvent(Control container, RoutedEventArgs eventArgs)
    {
        var before = SelectedIndex;
        var isPicked = base.UpdateSelectionFromEvent(container, eventArgs);
        if (isPicked && SelectedIndex == before) Write();
        return isPicked;
    }

    private void Write()
    {
        if (_isShowing || SelectedIndex < 0) return;
        DiveEdits.Apply(_services!.Cache, _shown, Node, Choices!.Keys[SelectedIndex]);
    }

    private XMLNode Node(DiveLogDetails details) => DetailsField.All.Single(field => field.Name == Field).Of(details);
}
