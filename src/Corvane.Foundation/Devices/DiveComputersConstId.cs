namespace Corvane.Foundation;

/// <summary>Names of the models that some code treats in a way of their own. <see cref="DiveComputerModels"/> has all.</summary>
public static class DiveComputersConstId
{
    public const string Unknown = "--";
    public const string Brennic = "Brennic";
    public const string Quillet = "Quillet";
    public const string Quillet2 = "Quillet 2";
    public const string Varrow = "Varrow";
    public const string Ovik = "OVIK";
    public const string Lorrin = "Lorrin";
    public const string LorrinTx = "Lorrin TX";
    public const string Fendle = "Fendle";
    public const string CorvaneDevice = "Corvane Device";
}
