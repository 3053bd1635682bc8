/*
 * Opens a record library from a file or a stream, reads its header and entry table at once, and
 * fetches record data on demand. Both kinds of input become one function that returns the bytes at
 * an offset. Construction has a fixed order, header, checks, table, id index, because each step
 * relies on the one before. Data of a packed library comes from that same function, while a loose
 * library finds a separate file for each entry. Pointers handed out lead into the library's own
 * table and live no longer than it.
 */
#include "Formats/Idx/IdxLibrary.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Formats/IO/ByteReader.h"
#include "Formats/Text/Gbk.h"

#include <algorithm>
#include <bit>
#include <istream>
#include <limits>
#include <mutex>

namespace Zelk::Formats::Idx {

using Base::DataFormatError;
using Base::Format;
using IO::ByteReader;

namespace {

// The most that is read in one go, for the table as for the data, so CopyDataTo never holds a
// large record whole.
constexpr int64_t PieceSize = 1 << 20;

/// Reads from a stream that several threads share.
class StreamSource {
public:
    explicit StreamSource(std::istream& stream) : _stream(&stream) {}

    int64_t Length() const
    {
        // A read that ran past the end leaves the stream failed, and seeking would then do
        // nothing.
        _stream->clear();
        _stream->seekg(0, std::ios::end);
        const int64_t length = _stream->tellg();
        if (length < 0)
            throw Base::ArgumentError("Akış aranabilir (seekable) olmalı.");
        return length;
    }
    std::string operator()(int64_t offset, int64_t count) const
    {
        // Seek and read must be one step, or another thread could move the position between them.
        const std::lock_guard lock(*_lock);
        std::string bytes(size_t(count), '\0');
        _stream->clear();
        _stream->seekg(offset);
        _stream->read(bytes.data(), count);
        if (_stream->gcount() != count)
            throw Base::EndOfData("the stream ended");
        return bytes;
    }

private:
    std::istream* _stream;
    // Shared because std::function copies this object: all copies use one stream and so need one
    // lock.
    std::shared_ptr<std::mutex> _lock = std::make_shared<std::mutex>();
};

auto SourceOf(const Base::Files::Reader& file)
{
    // Holds its own copy of the reader, since the one in Open is gone by the time records are
    // read.
    return [file](int64_t offset, int64_t count) { return file.Read(offset, count); };
}

}

std::string IdxEntry::ToString() const { return Format("#{0} id={1} size={2} off={3} '{4}'", Index, Id, DataSize, Offset, Name); }

IdxLibrary IdxLibrary::Open(const Path& path)
{
    const Base::Files::Reader file(path);
    // Made absolute so that loose files are still found after the working directory changes.
    return IdxLibrary(SourceOf(file), file.Size(), std::filesystem::absolute(path));
}

IdxLibrary IdxLibrary::Open(std::istream& stream, const Path& filePath)
{
    const StreamSource source(stream);
    return IdxLibrary(source, source.Length(), filePath);
}

IdxLibrary::IdxLibrary(Source source, int64_t length, Path filePath)
    : _source(std::move(source)), _fileLength(length), _filePath(std::move(filePath))
{
    _header = ParseHeader(ReadPart(0, IdxHeader::ByteSize, "başlık"));
    if (!_header.IsSupportedVersion())
        throw DataFormatError(
            Format("Desteklenmeyen .idx sürümü {0}.{1} (yalnız ≤1.1).", _header.MajorVersion, _header.MinorVersion));
    if (_header.IsStreamLib())
        throw Base::UnsupportedFormat("STREAMLIB .idx kütüphaneleri desteklenmiyor.");

    // The product is taken in 64 bits and can't wrap: two entries need 1160 + 2 * 196 = 1552
    // bytes. Checking it before ReadTable keeps a damaged count from reserving memory for entries
    // that the file can't hold.
    const int64_t tableSize = _header.Count * IdxEntry::ByteSize;
    const int64_t tableEnd = IdxHeader::ByteSize + tableSize;
    if (_fileLength < tableEnd)
        throw DataFormatError(
            Format("Giriş tablosu kesik: {0} giriş {1} bayt ister, dosya {2} bayt.", _header.Count, tableEnd, _fileLength));
    // Lets at most 10,956,549 entries through, which also keeps their indexes within int32_t.
    if (tableSize > std::numeric_limits<int32_t>::max())
        throw Base::UnsupportedFormat(Format("Giriş tablosu çok büyük: {0} giriş.", _header.Count));

    ReadTable();
    IndexById();
}

void IdxLibrary::ReadTable()
{
    // 1048576 / 196 gives 5349 whole entries, so none is split between two reads.
    constexpr int64_t entriesAtOnce = PieceSize / IdxEntry::ByteSize;
    _entries.reserve(_header.Count);
    for (int64_t first = 0; first < _header.Count; first += entriesAtOnce) {
        const int64_t count = std::min(entriesAtOnce, _header.Count - first);
        const std::string piece =
            ReadPart(IdxHeader::ByteSize + first * IdxEntry::ByteSize, count * IdxEntry::ByteSize, "giriş tablosu");
        for (int64_t i = 0; i < count; i++)
            _entries.push_back(ParseEntry(std::string_view(piece).substr(size_t(i * IdxEntry::ByteSize)), int32_t(first + i)));
    }
}

/// Chains instead of a map: libraries of many thousand entries are opened for a handful of them.
void IdxLibrary::IndexById()
{
    // The extra one gives an empty library a bucket too, so that the mask in BucketOf holds. 1000
    // entries get 1024 buckets, 1024 get 2048.
    _buckets.assign(std::bit_ceil(_entries.size() + 1), -1);    // a power of two
    _next.assign(_entries.size(), -1);
    for (const IdxEntry& entry : _entries) {
        // The half-built index already answers for the entries before this one, so the first with
        // an id wins. Later ones stay in _entries but are not linked.
        if (FindById(entry.Id)) {
            _duplicateIdCount++;
            continue;
        }
        int32_t& first = _buckets[BucketOf(entry.Id)];
        // The entry becomes the head of its chain: when 4 and then 9 fall into one bucket, the
        // bucket holds 9, _next[9] is 4 and _next[4] is -1. This needs Index to be the position in
        // _entries.
        _next[size_t(entry.Index)] = std::exchange(first, entry.Index);
    }
}

std::string IdxLibrary::ReadPart(int64_t offset, int64_t count, std::string_view what) const
{
    try {
        return _source(offset, count);
    } catch (const Base::EndOfData&) {
        throw DataFormatError(Format(".idx {0} okunurken dosya bitti.", what), std::current_exception());
    }
}

IdxHeader IdxLibrary::ParseHeader(std::string_view bytes)
{
    if (int64_t(bytes.size()) < IdxHeader::ByteSize)
        throw Base::ArgumentError("Başlık 1160 bayt olmalı.");
    ByteReader reader(bytes);
    IdxHeader header;
    // Read in the order in which the fields lie in the file. They take 152 bytes; the reserved
    // 1008 behind them are not looked at.
    header.MajorVersion = reader.U16();
    header.MinorVersion = reader.U16();
    header.Count = reader.U32();
    header.Folder = Text::Gbk::DecodeCString(reader.Take(IdxHeader::FolderLength));
    header.Caps = IdxCaps(reader.U32());
    header.CustomFlags = reader.U32();
    header.MaxIdField = reader.U32();
    header.MinIdField = reader.U32();
    return header;
}

IdxEntry IdxLibrary::ParseEntry(std::string_view bytes, int32_t index)
{
    ByteReader reader(bytes);
    IdxEntry entry;
    entry.Index = index;
    // The last byte never counts as text, so a name without a NUL ends after 127. All 128 are
    // still taken, to leave the reader at the id.
    const std::string_view name = reader.Take(IdxEntry::NameLength).substr(0, IdxEntry::NameLength - 1);
    entry.RawName = std::string(Text::Gbk::RawCString(name));
    entry.Name = Text::Gbk::Encoding()(entry.RawName);
    entry.Id = reader.U32();
    entry.DataSize = reader.U32();
    entry.Offset = reader.U32();
    return entry;
}

size_t IdxLibrary::BucketOf(uint32_t id) const
{
    constexpr uint64_t spread = 0x9E3779B97F4A7C15;    // ids often differ only in their upper half
    // The upper half of the product depends on all bits of the id. Masked directly, 0x10000 and
    // 0x20000 would both land in bucket 0 of 1024.
    return size_t(id * spread >> 32) & (_buckets.size() - 1);
}

const IdxEntry* IdxLibrary::FindById(uint32_t id) const
{
    int32_t at = _buckets[BucketOf(id)];
    while (at >= 0 && _entries[size_t(at)].Id != id)
        at = _next[size_t(at)];
    return at < 0 ? nullptr : &_entries[size_t(at)];
}

std::vector<const IdxEntry*> IdxLibrary::FindByName(std::string_view name, const Comparison& equal) const
{
    std::vector<const IdxEntry*> found;
    // Names have no index, so this walks the whole table; entries that share a name all come back,
    // in file order.
    for (const IdxEntry& entry : _entries)
        if (equal(entry.Name, name))
            found.push_back(&entry);
    return found;
}

std::optional<IdxLibrary::Path> IdxLibrary::ResolveUnpackedPath(const IdxEntry& entry) const
{
    if (_header.IsPacked() || _filePath.empty())
        return std::nullopt;
    // A bare file name has no parent and stands for the working directory.
    const Path folder = _filePath.has_parent_path() ? _filePath.parent_path() : Path(".");
    return _resolver.Resolve(folder, _header.Folder + "\\" + entry.Name);
}

IdxEntryStatus IdxLibrary::GetStatus(const IdxEntry& entry, int64_t* length) const
{
    // The size in the table counts only for packed libraries; for loose files the disk decides.
    int64_t size = entry.DataSize;
    if (!_header.IsPacked()) {
        const std::optional<Path> path = ResolveUnpackedPath(entry);
        std::error_code error;
        size = path ? int64_t(std::filesystem::file_size(*path, error)) : 0;
        if (!path || error) {
            if (length)
                *length = 0;
            return IdxEntryStatus::Missing;
        }
    }
    if (length)
        *length = size;
    // Comes before the range check, so an entry without data is Empty even if its offset lies past
    // the end.
    if (size == 0)
        return IdxEntryStatus::Empty;
    // The sum is made in 64 bits and can't wrap. Data that ends exactly where the file ends is
    // still Ok.
    const bool isOutside = _header.IsPacked() && entry.Offset + size > _fileLength;
    return isOutside ? IdxEntryStatus::OutOfRange : IdxEntryStatus::Ok;
}

std::string IdxLibrary::ReadData(const IdxEntry& entry, int64_t most) const
{
    std::string data;
    Copy(entry, most, [&](std::string_view piece) { data += piece; });
    return data;
}

int64_t IdxLibrary::CopyDataTo(const IdxEntry& entry, const std::function<void(std::string_view)>& destination) const
{
    return Copy(entry, std::numeric_limits<int64_t>::max(), destination);
}

int64_t IdxLibrary::Copy(const IdxEntry& entry, int64_t most, const std::function<void(std::string_view)>& destination) const
{
    int64_t length = 0;
    // Judged by the full size, before `most` shortens it: an entry that runs past the end throws
    // even when only its first bytes are wanted.
    switch (GetStatus(entry, &length)) {
    case IdxEntryStatus::Empty: return 0;
    case IdxEntryStatus::Missing:
        throw Base::MissingFile(Format("{0}: paketsiz dosya diskte yok ({1}{2}).", entry.ToString(), _header.Folder, entry.Name));
    case IdxEntryStatus::OutOfRange:
        throw DataFormatError(Format("{0}: veri dosya sonunu aşıyor (dosya {1} bayt).", entry.ToString(), _fileLength));
    case IdxEntryStatus::Ok: break;
    }

    // An empty Source tests as false, which sends packed entries to the library's own source. A
    // loose file is opened anew for each copy and read from its start.
    const Source loose = _header.IsPacked() ? Source() : SourceOf(Base::Files::Reader(*ResolveUnpackedPath(entry)));
    const Source& source = loose ? loose : _source;
    const int64_t start = loose ? 0 : entry.Offset;
    length = std::min(length, most);
    const auto read = [&](int64_t at) {
        try {
            // Only the read is inside the try, so an EndOfData thrown by the destination passes
            // unchanged.
            return source(start + at, std::min(PieceSize, length - at));
        } catch (const Base::EndOfData&) {
            throw Base::EndOfData(Format("{0}: beklenmeyen dosya sonu.", entry.ToString()), std::current_exception());
        }
    };
    // 2,500,000 bytes arrive as two pieces of 1,048,576 and one of 402,848. If a later read fails,
    // the destination has already received the earlier pieces.
    for (int64_t at = 0; at < length; at += PieceSize)
        destination(read(at));
    return length;
}

std::optional<IdxLayoutReport> IdxLibrary::CheckPackedLayout() const
{
    if (!_header.IsPacked())
        return std::nullopt;
    std::vector<const IdxEntry*> byOffset;
    for (const IdxEntry& entry : _entries)
        if (entry.DataSize != 0)
            byOffset.push_back(&entry);
    std::ranges::stable_sort(byOffset, {}, &IdxEntry::Offset);

    IdxLayoutReport report;
    report.TableEnd = IdxHeader::ByteSize + _header.Count * IdxEntry::ByteSize;
    report.DataEnd = report.TableEnd;
    report.FileLength = _fileLength;
    const IdxEntry* furthest = nullptr;
    bool isFurthestListed = false;
    // DataEnd is the furthest end so far, not that of the previous entry. With four entries the
    // table ends at 1944: A at 1944 (100 bytes) ends at 2044, B at 2000 (20) overlaps it, C at
    // 2040 (60) overlaps it too and moves the end to 2100, and D at 2110 leaves a gap of 10.
    // Overlaps is 2, and A, B and C are listed once each.
    for (const IdxEntry* entry : byOffset) {
        const bool overlaps = entry->Offset < report.DataEnd;
        if (overlaps) {
            report.Overlaps++;
            if (furthest && !isFurthestListed)
                report.OverlappingEntries.push_back(furthest);
            isFurthestListed = true;
            report.OverlappingEntries.push_back(entry);
        } else {
            report.GapBytes += entry->Offset - report.DataEnd;
        }
        const int64_t end = int64_t(entry->Offset) + entry->DataSize;
        // The first entry is taken even if it ends inside the table, so that later overlaps have a
        // partner to list; DataEnd still never moves back.
        if (end > report.DataEnd || !furthest) {
            report.DataEnd = std::max(report.DataEnd, end);
            furthest = entry;
            isFurthestListed = overlaps;
        }
        report.DataBytes += entry->DataSize;
    }
    return report;
}

}
