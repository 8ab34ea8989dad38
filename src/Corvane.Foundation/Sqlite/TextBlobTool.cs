using System.Reflection;
using Newtonsoft.Json;

namespace Corvane.Foundation;

/// <summary>Objects that a table keeps as JSON text.</summary>
public static class TextBlobTool
{
    public static bool IsTextBlob(PropertyInfo property) => property.IsDefined(typeof(TextBlobAttribute));

    public static string SerializeTextBlob(object value) => value is ValueType
        ? throw new NotSupportedException("TextBlob only supports serializing class types")
        : value.ToJson();

    /// <summary>No text reads as an empty object; a text that doesn't fit reads as none, so that the row is still read.</summary>
    public static object? DeserializeTextBlob(string? text, Type propertyType)
    {
        try
        {
            return (text ?? "{}").FromJson(propertyType);
        }
        catch (JsonException ex)
        {
            LogManager.Trace($"TextBlob of {propertyType.Name}: {ex}", LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }
}
