using Avalonia.Controls;
using Corvane.App.Widgets;

namespace Corvane.App.Accounts;

/// <summary>The field for an e-mail address. It complains of a wrong one only when the diver leaves the field.</summary>
public sealed class EmailField : CVUI_InputField
{
    private readonly TextBox _box = new();

    public EmailField()
    {
        this[!HeaderProperty] = Term.Binding("profile/email_address");
        Content = _box;
        Edited += _ => ValidationText = IsValid ? "" : LocalizeHelper.Get("profile/must_be_valid_email");
        _box.TextChanged += (_, _) =>
        {
            if (IsValid) ValidationText = "";
            Changed.Raise();
        };
    }

    public event Action? Changed;

    public string Address
    {
        get => _box.Text?.Trim() ?? "";
        set => Fill(value);
    }

    public bool IsReadOnly
    {
        set => _box.IsEnabled = !value;
    }

    public bool IsValid => EmailUtil.IsAddress(Address);

    protected override Type StyleKeyOverride => typeof(CVUI_InputField);
}
