namespace Corvane.LogBook.Details;

/// <summary>
/// The diver's changes in a menu that has a button to save them, from its opening to its end. A diver who leaves the menu by another
/// way is asked whether to save, and so is one who closes the log book while the menu is open. For the main thread.
/// </summary>
public sealed class MenuEdit
{
    private static readonly HashSet<MenuEdit> Open = [];

    private readonly Func<Alert?> _findQuestion;
    private readonly Func<Task<bool>> _save;
    private readonly Action _closeMenu;
    private Task? _end;

    /// <summary>Closes the question, if one is open.</summary>
    private Action? _stopAsking;

    /// <param name="findQuestion">Answers none when there is nothing to save.</param>
    /// <param name="save">Answers whether all is saved.</param>
    /// <param name="closeMenu">Closes the menu. Whatever closes a menu has to call <see cref="Leave"/>.</param>
    public MenuEdit(Func<Alert?> findQuestion, Func<Task<bool>> save, Action closeMenu)
    {
        (_findQuestion, _save, _closeMenu) = (findQuestion, save, closeMenu);
        Open.Add(this);
    }

    /// <summary>Closes every such menu, before the application ends or another account is opened.</summary>
    /// <param name="unanswered">Cancelled when the diver can't answer any more. Everything is saved then.</param>
    public static async Task LeaveAll(CancellationToken unanswered = default)
    {
        foreach (var edit in Open.ToList())
        {
            edit._end ??= edit.End(unanswered);
            edit._closeMenu();
            using var stop = unanswered.Register(() => edit._stopAsking?.Invoke());
            await edit._end;
        }
    }

    /// <summary>To be called when the menu is closed, even more than once. Completes when nothing is left to save.</summary>
    public Task Leave() => _end ??= End(CancellationToken.None);

    private async Task End(CancellationToken ended)
    {
        using var unanswered = CancellationTokenSource.CreateLinkedTokenSource(ended);
        _stopAsking = unanswered.Cancel;
        try
        {
            // If the changes can't be saved, the diver is asked again.
            while (_findQuestion() is { } question)
            {
                var answer = await MachinePorts.Dialogs.Show(question, unanswered.Token);
                var isLastChance = unanswered.IsCancellationRequested;
                if (answer != AlertAnswer.Affirmed && !isLastChance) return;
                if (await _save() || isLastChance) return;
            }
        }
        finally
        {
            _stopAsking = null;
            Open.Remove(this);
        }
    }
}
