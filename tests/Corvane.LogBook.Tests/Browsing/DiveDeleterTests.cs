using System.Reflection;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class DiveDeleterTests : IDisposable
{
    private readonly ScriptedPorts _ports = new();
    private readonly ILocalCache _cache = DispatchProxy.Create<ILocalCache, CacheWithThreeDives>();
    private readonly DiveDeleter _deleter;
    private int _confirmed;

    public DiveDeleterTests()
    {
        _deleter = new DiveDeleter(_cache);
        _deleter.SetConfirmAction(() => _confirmed++);
    }

    private List<string> Deleted => ((CacheWithThreeDives)_cache).Deleted;

    public void Dispose()
    {
        _ports.Dispose();
        SelectionState.Instance.Reset();
    }

    [Theory]
    [InlineData("", "No dive selected", "")]
    [InlineData("gone", "No dive selected", "")]
    [InlineData("a", "Delete dive 1?", "a")]
    [InlineData("a,c", "Delete 2 dives?", "a,c")]
    public async Task The_question_names_the_dives_and_yes_deletes_them(string selected, string title, string deleted)
    {
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        SelectionState.Instance.Select(selected.Split(',', StringSplitOptions.RemoveEmptyEntries));

        await _deleter.ShowDeleteDialog();

        Assert.Equal(title, LocalizeHelper.Get(Assert.Single(_ports.Alerts).Title));
        Assert.Equal(deleted, string.Join(',', Deleted));
        Assert.Equal(deleted.Length > 0 ? 1 : 0, _confirmed);
    }

    [Fact]
    public async Task Cancelling_leaves_the_dives_and_the_selection()
    {
        _ports.Answers.Enqueue(AlertAnswer.Dismissed);
        SelectionState.Instance.Select(["b"]);

        await _deleter.ShowDeleteDialog();

        Assert.Empty(Deleted);
        Assert.Equal(["b"], SelectionState.Instance.SelectedDives);
        Assert.Equal(0, _confirmed);
    }

    public class CacheWithThreeDives : DispatchProxy
    {
        private static readonly string[] Ids = ["a", "b", "c"];

        public List<string> Deleted { get; } = [];

        protected override object? Invoke(MethodInfo? targetMethod, object?[]? args)
        {
            var ids = (IReadOnlyCollection<string>)args![0]!;
            if (targetMethod!.Name == nameof(ILocalCache.GetDiveLogsByIds))
                return ids.Intersect(Ids).Select(id => new DiveLog { DiveID = id, DiveLogHeader = new() { DiveNumber = Array.IndexOf(Ids, id) + 1 } }).ToList();
            Deleted.AddRange(ids);
            return Task.CompletedTask;
        }
    }
}
