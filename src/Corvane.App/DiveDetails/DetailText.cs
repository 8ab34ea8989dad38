using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Threading;
using Corvane.App.Keyboard;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>A text field of a dive's details: <c>&lt;d:DetailText Field="Buddy" /&gt;</c>. What the diver writes goes to all dives shown.</summary>
public sealed class DetailText : TextBox, IDetailPart
{
    private EditableText? _text;
    private SuggestionList? _suggestions;
    private PointerPressedEventArgs? _touch;
    private bool _isShowing;

    public DetailText()
    {
        Tapped += (_, _) => TakeTouch();
        DoubleTapped += (_, _) => TakeTouch();
    }

    /// <summary>Name of a member of <see cref="DiveLogDetails"/>.</summary>
    public string Field { get; set; } = "";

    /// <summary>A term that says in the empty field what belongs there, where no label does. It names the field for screen readers, too.</summary>
    public string Placeholder
    {
        get;
        set
        {
            field = value;
            this[!AutomationProperties.NameProperty] = Term.Binding(value);
        }
    } = "";

    /// <summary>Whether the field can be filled in for a single dive only, as its number.</summary>
    public bool IsForOneDive { get; set; }

    /// <summary>Finds the text to show for a dive, if it is not simply that of <see cref="Field"/>.</summary>
    internal Func<DiveLog, string>? ShownText { get; set; }

    protected override Type StyleKeyOverride => typeof(TextBox);

    void IDetailPart.Connect(DetailServices services)
    {
        var field = DetailsField.All.Single(field => field.Name == Field);
        _text = new EditableText(
            dive => ShownText?.Invoke(dive) ?? field.Of(dive.DiveLogDetails).Value ?? "",
            (ids, text) => DiveEdits.Apply(services.Cache, ids, field.Of, text));
        _text.Changed += ShowText;
        TextUndo.Connect(this, _text);
        if (services.Suggestions.Has(Field)) _suggestions = new SuggestionList(this, _text, typed => services.Suggestions.For(Field, typed));
    }

    void IDetailPart.Show(IReadOnlyList<DiveLog> dives)
    {
        // What was marked belonged to the text of the former dives.
        if (_text?.Show(dives) == false) SelectionStart = SelectionEnd = IsFocused ? _text.Text.Length : 0;
        IsEnabled = !IsForOneDive || dives.Count <= 1;
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property != TextProperty || _text is null) return;
        if (_isShowing)
        {
            _suggestions?.Follow(isTyped: false);
            return;
        }

        var wasAsking = _text.IsAsking;
        // A table that is pasted from another program has tabs, which can't be typed here.
        var text = (Text ?? "").Replace('\t', ' ');
        _text.Edit(text, isSuggestion: _suggestions?.IsWalking == true);
        if (_text.IsAsking && !wasAsking) _ = new TypingOn(this, () => _text.IsAsking);
        _suggestions?.Follow(isTyped: true);
        // The field takes no other text before it has shown this one.
        if (text != (Text ?? "")) Dispatcher.UIThread.Post(ShowText);
    }

    /// <summary>
    /// A finger that moves scrolls the page, even if it began on a text. So a touch reaches the text only when the finger is lifted.
    /// </summary>
    protected override void OnPointerPressed(PointerPressedEventArgs e)
    {
        _touch = e.Pointer.Type == PointerType.Touch ? e : null;
        if (_touch is null) base.OnPointerPressed(e);
    }

    protected override void OnKeyDown(KeyEventArgs e)
    {
        _suggestions?.HandleKey(e);
        if (!e.Handled && e.Key == Key.Enter && !AcceptsReturn) Commit();
        base.OnKeyDown(e);
    }

    protected override void OnLostFocus(FocusChangedEventArgs e)
    {
        base.OnLostFocus(e);
        Commit();
        if (_suggestions is null) DiveEdits.RaiseDiveEdited();
        if (Field == nameof(DiveLogDetails.Location) && Text is { Length: > 0 }) MachinePorts.Usage.RegisterUserEvent(UserActions.UA_EditedLegacyLocation);
    }

    private void Commit() => _text?.Commit();

    private void TakeTouch()
    {
        if (_touch is not null) base.OnPointerPressed(_touch);
        _touch = null;
    }

    private void ShowText()
    {
        _isShowing = true;
        this.Fill(_text!.Text);
        IsReadOnly = _text.IsReadOnly;
        DataValidationErrors.SetErrors(this, _text.IsCut ? [LocalizeHelper.Get("dive_details/too_long_to_edit")] : null);
        this[!PlaceholderTextProperty] = Term.Binding(!_text.AreDifferent ? Placeholder : IsForOneDive ? "dive_details/different" : "dive_details/different_texts");
        _isShowing = false;
    }
}
