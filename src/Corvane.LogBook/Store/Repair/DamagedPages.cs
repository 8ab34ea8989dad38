using System.Buffers.Binary;

namespace Corvane.LogBook.Store;

/// <summary>
/// The pages of a damaged SQLite file, each read by itself. SQLite looks for them from the root of a tree, and finds nothing
/// that lies below a lost one. A page that the disk can't read any more counts as one of zeros.
/// </summary>
internal sealed class DamagedPages : IDisposable
{
    /// <summary>Bytes of the file's head, with which the first page begins.</summary>
    public const int HeadLength = 100;

    private const int LongestNumber = 9;

    private readonly DamagedFile _file;
    private readonly byte[] _head;
    private readonly int _size;

    /// <summary>A page without the bytes at its end that SQLite leaves to others.</summary>
    private readonly int _length;

    /// <param name="similar">Files whose pages are as long, where this one does not tell. One of them is sound.</param>
    public DamagedPages(string path, IEnumerable<string> similar)
    {
        _head = ReadHead(path);
        var head = similar.Select(ReadHead).Prepend(_head).First(IsHead);
        (_size, _length) = (PageSizeOf(head), PageSizeOf(head) - head[20]);
        _file = new(path);
        Count = (int)Math.Min(int.MaxValue, (_file.Length + _size - 1) / _size);
    }

    public int Count { get; }

    public void Dispose() => _file.Dispose();

    /// <summary>Pages count from 1.</summary>
    public TreePage Read(int number) => new(number, ReadBytes(number), _length);

    /// <summary>What can be read of the page's records.</summary>
    public IEnumerable<DamagedRecord> ReadRecords(TreePage page) => page.Records.Select(place => ReadRecord(page, place)).OfType<DamagedRecord>();

    /// <summary>Pages that SQLite keeps for later. They still hold what was deleted. As many as the list tells before a lost page.</summary>
    public HashSet<int> FindFreePages()
    {
        var free = new HashSet<int>();
        if (!IsHead(_head)) return free;
        // A page of the list begins with the next one, and the number of free pages that follow.
        for (var next = BinaryPrimitives.ReadInt32BigEndian(_head.AsSpan(32)); IsPage(next) && !free.Contains(next);)
        {
            var list = ReadBytes(next);
            var count = BinaryPrimitives.ReadInt32BigEndian(list.AsSpan(4));
            // A list that is older than the page may lead to one with rows.
            if (count < 0 || count > _length / sizeof(int) - 2) break;
            free.Add(next);
            for (var i = 0; i < count; i++) free.Add(BinaryPrimitives.ReadInt32BigEndian(list.AsSpan(8 + i * sizeof(int))));
            next = BinaryPrimitives.ReadInt32BigEndian(list);
        }

        return free;
    }

    public bool IsPage(int number) => number > 0 && number <= Count;

    private static byte[] ReadHead(string path)
    {
        using var file = new DamagedFile(path);
        var head = new byte[HeadLength];
        file.Read(head, 0);
        return head;
    }

    private static bool IsHead(byte[] head) => head.AsSpan().StartsWith("SQLite format 3\0"u8) && PageSizeOf(head) is >= 512 and var size && int.IsPow2(size);

    /// <summary>The head has two bytes for the size, too few for 65536: 1 stands for it.</summary>
    private static int PageSizeOf(ReadOnlySpan<byte> head) => BinaryPrimitives.ReadUInt16BigEndian(head[16..]) is var size and not 1 ? size : 65536;

    private byte[] ReadBytes(int number)
    {
        var bytes = new byte[_size + LongestNumber];
        _file.Read(bytes.AsSpan(0, _size), (number - 1L) * _size);
        return bytes;
    }

    private DamagedRecord? ReadRecord(TreePage page, int place)
    {
        var length = DamagedRecord.ReadNumber(page.Bytes, ref place);
        var row = page.IsOfTable ? DamagedRecord.ReadNumber(page.Bytes, ref place) : 0;
        if (length <= 0 || length > (long)Count * _size) return null;
        // As SQLite shares a long record out: what is behind the page lies on pages of its own.
        var most = page.IsOfTable ? _length - 35 : (_length - 12) * 64 / 255 - 23;
        var least = (_length - 12) * 32 / 255 - 23;
        var here = length <= most ? length : least + (length - least) % (_length - sizeof(int)) is var fitting && fitting <= most ? fitting : least;
        if (place + here + (here < length ? sizeof(int) : 0) > _length) return null;
        var start = page.Bytes.AsSpan(place, (int)here);
        return DamagedRecord.Read(row, here == length ? start : [.. start, .. ReadRest(page.Bytes.AsSpan(place + (int)here), length - here)], length);
    }

    /// <summary>Each of these pages begins with the next one, the last with 0. One that names no page is lost, with all behind it.</summary>
    private List<byte> ReadRest(ReadOnlySpan<byte> link, long length)
    {
        var rest = new List<byte>();
        var next = BinaryPrimitives.ReadInt32BigEndian(link);
        while (rest.Count < length && IsPage(next))
        {
            var bytes = ReadBytes(next);
            next = BinaryPrimitives.ReadInt32BigEndian(bytes);
            var part = (int)Math.Min(length - rest.Count, _length - sizeof(int));
            if (rest.Count + part < length ? !IsPage(next) : next != 0) break;
            rest.AddRange(bytes.AsSpan(sizeof(int), part));
        }

        return rest;
    }
}
