using System.Text;
using SkiaSharp;
using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.LogBook.Printing;

/// <summary>A font for one document. It has the outlines of that document's letters only, or a few words would come with megabytes.</summary>
internal static class LeanFont
{
    private const int HeaderLength = 12;
    private const int EntryLength = 16;

    /// <summary>All that a TrueType font needs to be drawn, in the order that it has to have.</summary>
    private static readonly string[] Tables = ["OS/2", "cmap", "cvt ", "fpgm", "glyf", "head", "hhea", "hmtx", "loca", "maxp", "name", "prep"];

    /// <param name="typeface">Has TrueType outlines.</param>
    public static SKTypeface Make(SKTypeface typeface, IEnumerable<ushort> glyphs)
    {
        var tables = Tables.Select(name => (Tag: ReadUInt32BigEndian(Encoding.ASCII.GetBytes(name)), Name: name))
            .Where(table => typeface.GetTableSize(table.Tag) > 0)
            .Select(table => (table.Tag, Content: table.Name == "glyf" ? KeepOutlines(typeface, table.Tag, glyphs) : typeface.GetTableData(table.Tag))).ToList();
        var font = new byte[HeaderLength + tables.Sum(table => EntryLength + Padded(table.Content))];
        // Readers find the tables without the search aids that would follow here.
        WriteUInt32BigEndian(font, 0x00010000);
        WriteUInt16BigEndian(font.AsSpan(4), (ushort)tables.Count);
        var place = HeaderLength + EntryLength * tables.Count;
        foreach (var (index, (tag, content)) in tables.Index())
        {
            var entry = font.AsSpan(HeaderLength + EntryLength * index);
            WriteUInt32BigEndian(entry, tag);
            WriteInt32BigEndian(entry[8..], place);
            WriteInt32BigEndian(entry[12..], content.Length);
            content.CopyTo(font, place);
            place += Padded(content);
        }

        return SKTypeface.FromData(SKData.CreateCopy(font)) ?? typeface;

        static int Padded(byte[] content) => (content.Length + 3) & ~3;
    }

    /// <summary>The outlines of all other glyphs become zeros, which compress to almost nothing.</summary>
    private static byte[] KeepOutlines(SKTypeface typeface, uint tag, IEnumerable<ushort> glyphs)
    {
        var (all, places, head) = (typeface.GetTableData(tag), typeface.GetTableData(0x6C6F6361 /* "loca" */), typeface.GetTableData(0x68656164 /* "head" */));
        var (kept, open, known) = (new byte[all.Length], new Stack<ushort>(glyphs), new HashSet<ushort>());
        while (open.TryPop(out var glyph))
        {
            if (!known.Add(glyph)) continue;
            var outline = all.AsSpan(PlaceOf(glyph)..PlaceOf(glyph + 1));
            outline.CopyTo(kept.AsSpan(PlaceOf(glyph)));
            foreach (var part in GetParts(outline)) open.Push(part);
        }

        return kept;

        // Byte 51 of "head" tells how places are stored: 0 means halved, in 16 bits, anything else whole, in 32 bits.
        int PlaceOf(int glyph) => head[51] == 0 ? 2 * ReadUInt16BigEndian(places.AsSpan(2 * glyph)) : ReadInt32BigEndian(places.AsSpan(4 * glyph));
    }

    /// <summary>The glyphs that an outline is made of: an accented letter, for example, is a letter and an accent.</summary>
    private static List<ushort> GetParts(ReadOnlySpan<byte> outline)
    {
        var parts = new List<ushort>();
        if (outline.Length == 0 || ReadInt16BigEndian(outline) >= 0) return parts;
        for (var (place, flags) = (10, 0x20); (flags & 0x20) != 0;)
        {
            flags = ReadUInt16BigEndian(outline[place..]);
            parts.Add(ReadUInt16BigEndian(outline[(place + 2)..]));
            // Next come the part's place, in bytes or words, and its scale: one number, one for each direction, or four that also turn it.
            place += 4 + ((flags & 0x1) != 0 ? 4 : 2) + ((flags & 0x8) != 0 ? 2 : (flags & 0x40) != 0 ? 4 : (flags & 0x80) != 0 ? 8 : 0);
        }

        return parts;
    }
}
