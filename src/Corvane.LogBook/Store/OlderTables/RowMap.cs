using System.Linq.Expressions;
using System.Reflection;

namespace Corvane.LogBook.Store;

/// <summary>Carries values between the rows of a table and the objects that they describe.</summary>
internal sealed class RowMap<TRow, TObject>
{
    /// <param name="pathOf">The member for a column without a <see cref="FromAttribute"/>; one that doesn't exist is none.</param>
    public RowMap(Func<string, string> pathOf)
    {
        var (row, described) = (Expression.Parameter(typeof(TRow)), Expression.Parameter(typeof(TObject)));
        var pairs = (
            from column in typeof(TRow).GetProperties()
            let member = Follow(described, column.GetCustomAttribute<FromAttribute>()?.Path ?? pathOf(column.Name))
            where member is not null
            select (Column: Expression.Property(row, column), Member: member)).ToList();

        Write = Expression.Lambda<Action<TObject, TRow>>(
            Expression.Block(pairs.Select(pair => Expression.Assign(pair.Column, Convert(pair.Member, pair.Column.Type)))), described, row).Compile();
        // Of two columns for one member the first counts: the other came later, and is empty in older rows.
        Read = Expression.Lambda<Func<TRow, TObject, TObject>>(
            Expression.Block(pairs.DistinctBy(pair => pair.Member.ToString())
                .Select(pair => (Expression)Expression.Assign(pair.Member, Convert(Present(pair.Column), pair.Member.Type))).Append(described)),
            row, described).Compile();
    }

    public Action<TObject, TRow> Write { get; }

    /// <summary>Answers the object, which for a value is a copy.</summary>
    public Func<TRow, TObject, TObject> Read { get; }

    private static Expression? Follow(Expression start, string path) => path.Split('.').Aggregate(
        (Expression?)start,
        (of, name) => of is not null && Find(of.Type, name) is { } member ? Expression.Property(of, member) : null);

    private static PropertyInfo? Find(Type type, string name)
        => type.GetProperty(name) ?? type.GetProperty(name, BindingFlags.Public | BindingFlags.Instance | BindingFlags.IgnoreCase);

    private static Expression Present(Expression column)
        => column.Type == typeof(string) ? Expression.Coalesce(column, Expression.Constant("")) : column;

    /// <summary>Numbers lose what the other type has no room for, as in a cast: fractions are cut off.</summary>
    private static Expression Convert(Expression value, Type type)
    {
        if (value.Type == type) return value;
        if (type == typeof(bool)) return Expression.Equal(value, Expression.Constant(1));
        if (value.Type == typeof(bool)) return Expression.Condition(value, Expression.Constant(1), Expression.Constant(0));
        if (type == typeof(string)) return Expression.Convert(value, type, ((Func<IReadOnlyList<bool>?, string?>)FlagText.Write).Method);
        if (value.Type == typeof(string)) return Expression.Convert(value, type, ((Func<string, IReadOnlyList<bool>>)FlagText.Read).Method);
        return Expression.Convert(value, type);
    }
}

/// <summary>A list of flags as a column holds it: "True,False,False".</summary>
internal static class FlagText
{
    public static string? Write(IReadOnlyList<bool>? flags) => flags is null ? null : string.Join(',', flags);

    public static IReadOnlyList<bool> Read(string text) => text.Length < 2 ? [] : [.. text.Split(',').Select(bool.Parse)];
}
