namespace Corvane.LogBook.Details;

/// <summary>
/// What the diver changes in a menu that has a button to save it, from its opening to its end. Who leaves the menu by another way
/// is asked whether to save it, and so is who closes the log book, while that is still open. Lives on the main thread.
/// </summary>
public sealed class MenuEdit
{
    private static readonly HashSet<MenuEdit> Open = [];

    private readonly Func<Alert?> _findQuestion;
    private readonly Func<CancellationToken, Task<bool>> _save;
    private readonly Action _closeMenu;
    private Task? _end;

    /// <summary>Ends a question that is open already.</summary>
    private Action? _stopAsking;

    /// <param name="findQuestion">Answers none when there is nothing to save.</param>
    /// <param name="save">Answers whether it is done. Its argument is cancelled when nobody answers questions any more.</param>
    /// <param name="closeMenu">Whoever closes the menu calls <see cref="Leave"/>.</param>
    public MenuEdit(Func<Alert?> findQuestion, Func<CancellationToken, Task<bool>> save, Action closeMenu)
    {
        (_findQuestion, _save, _closeMenu) = (findQuestion, save, closeMenu);
        Open.Add(this);
    }

    /// <summary>Closes every such menu: the application ends, or another account comes next.</summary>
    /// <param name="unanswered">Cancelled when nobody answers any more: then everything is saved.</param>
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

    /// <summary>The menu is closed. Ends when nothing is left to save, however often it is called.</summary>
    public Task Leave() => _end ??= End(CancellationToken.None);

    private async Task End(CancellationToken ended)
    {
        using var unanswered = CancellationTokenSource.CreateLinkedTokenSource(ended);
        _stopAsking = unanswered.Cancel;
        try
        {
            // What can't be saved is asked about again.
            while (_findQuestion() is { } question)
            {
                var answer = await MachinePorts.Dialogs.Show(question, unanswered.Token);
                var isLastChance = unanswered.IsCancellationRequested;
                if (answer != AlertAnswer.Affirmed && !isLastChance) return;
                if (await _save(unanswered.Token) || isLastChance) return;
            }
        }
        finally
        {
            _stopAsking = null;
            Open.Remove(this);
        }
    }
}
