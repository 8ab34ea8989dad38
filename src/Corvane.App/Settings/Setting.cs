using Avalonia.Markup.Xaml;

namespace Corvane.App.DiverSettings;

/// <summary>A setting of the catalogue by its id: <c>Setting="{s:Setting LengthUnit}"</c>.</summary>
public sealed class Setting(string id) : MarkupExtension
{
    public override ISettingsProperty ProvideValue(IServiceProvider serviceProvider) => SettingUiInterfaceLayerSource.GetSource(id);
}
