using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Browsing;

/// <summary>Asks the diver, then deletes the dives that were selected when the question came up.</summary>
internal sealed class DiveDeleter(ILocalCache localCache, SelectionState selectionState)
{
    private Action? _onConfirmDelete;

    /// <summary>Sets what is to run after the diver has deleted dives.</summary>
    public void SetConfirmAction(Action? confirmAction) => _onConfirmDelete = confirmAction;

    /// <param name="closed">Cancelled when the log book is closed. The next one may have copies of the same dives, which stay.</param>
    public async Task ShowDeleteDialog(CancellationToken closed)
    {
        var dives = localCache.GetDiveLogsByIds(selectionState.SelectedDives);
        if (dives.Count == 0)
        {
            await MachinePorts.Dialogs.Show(new Alert("file/please_select_before_delete", "file/no_dives_selected", AlertIcon.Error), closed);
            return;
        }

        var title = dives is [var dive]
            ? LocalizeHelper.Format("file/f_delete_dive_0", DiveLogMetaDataResolver.GetDiveName(dive))
            : LocalizeHelper.Format("file/f_delete_dives_0", dives.Count);
        var text = $"{selectionState.DescribeHidden(dives)} {LocalizeHelper.Get("common/are_you_sure")}".TrimStart();
        var question = new Alert(text, title, AlertIcon.Delete, "common/yes", "common/cancel");
        if (await MachinePorts.Dialogs.Show(question, closed) != AlertAnswer.Affirmed || closed.IsCancellationRequested) return;
        await Delete([.. dives.Select(DiveLogSerialNumberUtil.GetDiveID)]);
    }

    private async Task Delete(IReadOnlyList<string> diveIds)
    {
        try
        {
            selectionState.SelectNextTo(diveIds);
            await localCache.DeleteAsync(diveIds);
            _onConfirmDelete?.Invoke();
        }
        catch (Exception ex)
        {
            LogManager.Trace(ex.ToString(), LogManager.LOGLEVEL.ERROR);
            await MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(WriteObstacle.Describe(ex)), "common/error", AlertIcon.Error));
        }
    }
}
