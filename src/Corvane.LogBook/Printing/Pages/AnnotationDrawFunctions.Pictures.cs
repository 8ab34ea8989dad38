/*
 * Finds the picture that a dive's value names and lays it in the field, shrunk and aligned.
 * Failures come back as messages instead of exceptions, so one bad picture does not stop the page.
 */
using PdfSharp.Drawing;

namespace Corvane.LogBook.Printing;

internal static partial class AnnotationDrawFunctions
{
    /// <returns>What went wrong, for the report; empty when the picture was drawn, or none is wanted.</returns>
    public static string DrawImageForField(XGraphics graphics, FormField field, string? value, TemplatePictures pictures)
    {
        if (string.IsNullOrEmpty(value)) return "";
        try
        {
            // The picture still belongs to the collection, which hands it out again for later
            // pages, so it must not be disposed here.
            if (pictures.Find(value) is not { } picture) return Problem("does not exist");
            DrawImageToFieldKeepingAspectRatio(graphics, field, picture);
            return "";
        }
        catch (Exception ex)
        {
            LogManager.Trace(ex.ToString(), LogManager.LOGLEVEL.ERROR);
            return Problem("failed to load");
        }

        string Problem(string what)
        {
            var message = $"{nameof(DrawImageForField)}[{field.Title}]: Image {value} {what}";
            LogManager.Trace(message, LogManager.LOGLEVEL.ERROR);
            return message;
        }
    }

    /// <summary>Where a picture goes in its field. It is shrunk to fit, but never enlarged.</summary>
    public static XRect GetAlignedPosition(FormField field, XSize picture)
    {
        var area = field.Rect;
        // A picture of 200 by 200 in a field of 100 by 50 gets the scale 0.25 and measures 50 by
        // 50; centred, it starts 25 from the left.
        var scale = Math.Min(1, Math.Min(area.Width / picture.Width, area.Height / picture.Height));
        var (width, height) = (picture.Width * scale, picture.Height * scale);
        var left = (area.Width - width) * field.Alignment switch { 1 => 0.5, 2 => 1, _ => 0 };
        var top = field.IsOnlyMultiLine ? 0 : (area.Height - height) / 2;
        return new(area.X + left, area.Y + top, width, height);
    }

    /// <summary>
    /// Sizes in points respect the picture's own resolution: 300 pixels at 300 dots per inch are 72
    /// points.
    /// </summary>
    private static void DrawImageToFieldKeepingAspectRatio(XGraphics graphics, FormField field, XImage picture)
        => graphics.DrawImage(picture, GetAlignedPosition(field, new(picture.PointWidth, picture.PointHeight)));
}
