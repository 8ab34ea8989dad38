using System.ComponentModel;
using Avalonia.Data;
using Avalonia.Data.Converters;
using Avalonia.Markup.Xaml;

namespace Corvane.App.Widgets;

/// <summary>A text in the diver's language that changes with it: <c>Content="{w:Term common/close}"</c>.</summary>
public sealed class Term(string term) : MarkupExtension
{
    public override object ProvideValue(IServiceProvider serviceProvider) => Binding(term);

    /// <summary>
    /// For layouts made in code. A text that is no term is shown unchanged. If the arguments don't fit, the former text stays.
    /// </summary>
    public static BindingBase Binding(string term, params object?[] args)
        => Binding(() => args.Length == 0 ? LocalizeHelper.Get(term)
            : LocalizeHelper.TryFormat(term, args, out var text) ? text
            : BindingOperations.DoNothing);

    /// <summary>A text put together from several terms, and again whenever the language changes.</summary>
    public static BindingBase Binding(Func<object?> text)
        => CompiledBinding.Create((Language language) => language.Name, Language.Current, new FuncValueConverter<string, object?>(_ => text()));

    private sealed class Language : INotifyPropertyChanged
    {
        private Language() => LocalizeHelper.LanguageChanged += () => PropertyChanged?.Invoke(this, new PropertyChangedEventArgs(nameof(Name)));

        public event PropertyChangedEventHandler? PropertyChanged;

        public static Language Current { get; } = new();

        public string Name => LocalizeHelper.CurrentLanguage;
    }
}
