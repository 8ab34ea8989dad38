using System.Buffers.Binary;

namespace Corvane.LogBook.Store;

/// <summary>
/// A page of a SQLite file that belongs to the tree of a table or an index. It may be damaged: what it says of places and
/// pages is checked, or left out.
/// </summary>
/// <remarks>
/// It begins with its kind, at 3 the number of its cells, in inner pages at 8 the last child. Then comes the place of each
/// cell. A cell of an inner page begins with a child. Numbers are big-endian.
/// </remarks>
/// <param name="bytes">Some more than the page has, so that a number may begin at its end.</param>
internal sealed class TreePage(int number, byte[] bytes, int length)
{
    private const byte InnerPageOfIndex = 2;
    private const byte InnerPageOfTable = 5;
    private const byte PageOfIndex = 10;
    private const byte PageOfTable = 13;

    /// <summary>Where the page's own data begins: on the first page, behind the file's head.</summary>
    private readonly int _start = number == 1 ? DamagedPages.HeadLength : 0;

    public int Number => number;

    public byte[] Bytes => bytes;

    public bool IsOfTable => Kind is InnerPageOfTable or PageOfTable;

    public bool IsInner => Kind is InnerPageOfTable or InnerPageOfIndex;

    /// <summary>False for what is no page of a tree, or none any more.</summary>
    public bool IsTree => Kind is InnerPageOfIndex or InnerPageOfTable or PageOfIndex or PageOfTable && CellsEnd <= length;

    /// <summary>In a table only the pages without children have records.</summary>
    public bool HasRecords => IsTree && Kind != InnerPageOfTable;

    public IEnumerable<int> Children => IsInner ? Cells.Append(_start + 8).Select(place => BinaryPrimitives.ReadInt32BigEndian(bytes.AsSpan(place))) : [];

    /// <summary>Where each record begins.</summary>
    public IEnumerable<int> Records => IsInner ? Cells.Select(place => place + sizeof(int)) : Cells;

    private byte Kind => bytes[_start];

    private int CellsStart => _start + (IsInner ? 12 : 8);

    private int CellsEnd => CellsStart + Number16(_start + 3) * sizeof(ushort);

    private IEnumerable<int> Cells
    {
        get
        {
            for (var place = CellsStart; place < CellsEnd; place += sizeof(ushort))
            {
                if (Number16(place) is var cell && cell >= CellsEnd && cell < length) yield return cell;
            }
        }
    }

    private int Number16(int place) => BinaryPrimitives.ReadUInt16BigEndian(bytes.AsSpan(place));
}
