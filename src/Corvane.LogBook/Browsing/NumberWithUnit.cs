namespace Corvane.LogBook.Browsing;

/// <summary>A formatted figure taken apart: "17.3m" and "17.3 m" are the number "17.3" and the unit "m".</summary>
public readonly record struct NumberWithUnit(string Number, string Unit)
{
    /// <summary>Stands between number and unit wherever the diver reads both. Lines never break at it.</summary>
    public const string Space = "\u202F";

    /// <summary>What isn't one number before one unit, as "--" or "5min 30s", is a number without a unit.</summary>
    public static NumberWithUnit Split(string figure)
    {
        var unit = figure.AsSpan().LastIndexOfAnyInRange('0', '9') + 1;
        return unit == 0 || figure.AsSpan(0, unit).ContainsAnyInRange('a', 'z')
            ? new NumberWithUnit(figure, "")
            : new NumberWithUnit(figure[..unit], figure[unit..].Trim());
    }

    public override string ToString() => Unit.Length == 0 ? Number : Number + Space + Unit;
}
