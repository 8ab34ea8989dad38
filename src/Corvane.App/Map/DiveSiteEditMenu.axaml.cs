using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>Edits a dive site of the diver. Sites of others are only shown.</summary>
public sealed partial class DiveSiteEditMenu : UserControl, IMapEditMenu
{
    private readonly LocationServices _services;
    private GeolocationSite _site;
    private EditedDiveSite _edited;

    public DiveSiteEditMenu(LocationServices services, GeolocationSite site)
    {
        InitializeComponent();
        (_services, _site, _edited) = (services, site, new(site));
        Display(site, _edited);
        SiteEdit.TextChanging += (_, _) => Take();
        LocationEdit.TextChanging += (_, _) => Take();
        Country.TextChanging += (_, _) => Take();
        Position.Changed += UpdateSaveButtonDisplay;
        Overwrite.Click += (_, _) => _ = SaveChanges();
        Delete.Click += (_, _) => _ = DeleteDiveSite();
    }

    /// <summary>The diver has deleted the site.</summary>
    public event Action? Deleted;

    public Alert? FindQuestion()
        => _edited.HasUnsaved ? IMapEditMenu.AskToSave(GeolocationSiteUtil.GetNameOrPosition(_edited.Result), _edited.Position, "gps/save_site") : null;

    public async Task<bool> SaveChanges()
    {
        var changed = _edited.Result;
        Overwrite.IsEnabled = false;
        var isSaved = await _services.DiveSites.InsertOrUpdateDiveSite(changed);
        if (isSaved) MachinePorts.Usage.RegisterUserEvent(UserActions.UA_DiveSiteEdited);
        // The diver may have typed on meanwhile.
        if (isSaved && _edited.Result == changed) Display(changed, new(changed));
        else UpdateSaveButtonDisplay();
        return isSaved;
    }

    /// <summary>Shows what has changed in the stored site, such as a name found for it. What the diver has typed stays.</summary>
    public void Refresh()
    {
        if (_services.DiveSites.GetDiveSiteWithID(_site.UniqueId) is not { } stored || stored == _site) return;
        var waiting = new[] { SiteEdit, LocationEdit, Country }.FirstOrDefault(field => field.IsFocused && string.IsNullOrEmpty(field.Text));
        Display(stored, _edited.Follow(stored));
        // The diver may be about to type in this field, and then overwrites the name that was found for it, but none that a diver gave.
        if (!stored.IsNamedByDiver) waiting?.SelectAll();
    }

    private void Display(GeolocationSite site, EditedDiveSite edited)
    {
        _site = site;
        SiteEdit.Fill(site.Name ?? "", edited.Name);
        LocationEdit.Fill(site.Location ?? "", edited.Location);
        Country.Fill(site.Country ?? "", edited.Country);
        _edited = edited;
        Position.Show(edited.Position);
        Fields.IsEnabled = Delete.IsVisible = !site.IsReadOnly;
        // A new name is that of all these dives.
        var dives = CountDives();
        Shared.Text = LocalizeHelper.Format("gps/f_shared_by_0", dives);
        Shared.IsVisible = !site.IsReadOnly && dives > 1;
        UpdateSaveButtonDisplay();
    }

    private void Take()
    {
        (_edited.Name, _edited.Location, _edited.Country) = (SiteEdit.Text ?? "", LocationEdit.Text ?? "", Country.Text ?? "");
        UpdateSaveButtonDisplay();
    }

    private void UpdateSaveButtonDisplay() => Overwrite.IsVisible = Overwrite.IsEnabled = _edited.HasDataToUpdate;

    private int CountDives() => _services.Cache.GetDiveLogList(dive => _services.DiveSites.GetShownSite(dive)?.UniqueId == _site.UniqueId).Count;

    /// <summary>Deletes the site after a question. Its dives keep their positions, but lose the site's name.</summary>
    private async Task DeleteDiveSite()
    {
        var dives = CountDives();
        var question = new Alert(
            dives == 0 ? "gps/delete_unused_site" : LocalizeHelper.Format("gps/f_delete_site_of_0", dives), "gps/delete_site", AlertIcon.Delete, "common/delete", "common/cancel");
        if (await MachinePorts.Dialogs.Show(question) != AlertAnswer.Affirmed || !await _services.DiveSites.RemoveDiveSite(_site)) return;
        // Drops what the diver has typed, or they would be asked to save it.
        Display(_site, new(_site));
        Deleted.Raise();
    }
}
