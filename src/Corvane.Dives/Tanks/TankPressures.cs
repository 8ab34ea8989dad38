namespace Corvane.Dives;

/// <summary>Psi as text, empty when unknown.</summary>
public readonly record struct TankPressures(string Start, string End);
