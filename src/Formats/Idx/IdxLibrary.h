#pragma once

#include "Formats/IO/CaseInsensitivePath.h"
#include "Formats/IO/Within.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <iosfwd>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Formats::Idx {

enum class IdxCaps : uint32_t { None = 0, Packed = 1, Sorted = 2, StreamLib = 4 };
enum class IdxEntryStatus { Ok, Empty, OutOfRange, Missing };

struct IdxHeader {
    static constexpr int64_t ByteSize = 1160;
    static constexpr int64_t FolderLength = 128;
    static constexpr int64_t ReservedLength = 1008;

    uint16_t MajorVersion = 0;
    uint16_t MinorVersion = 0;
    uint32_t Count = 0;
    std::string Folder;    // of the loose files, from the library's own
    IdxCaps Caps = IdxCaps::None;
    uint32_t CustomFlags = 0;
    uint32_t MaxIdField = 0;
    uint32_t MinIdField = 0;

    bool IsSupportedVersion() const { return MajorVersion == 0 || (MajorVersion == 1 && MinorVersion <= 1); }
    bool IsPacked() const { return Has(IdxCaps::Packed); }
    bool IsStreamLib() const { return Has(IdxCaps::StreamLib); }
    bool Has(IdxCaps cap) const { return (uint32_t(Caps) & uint32_t(cap)) != 0; }
};

struct IdxEntry {
    static constexpr int64_t ByteSize = 196;
    static constexpr int64_t NameLength = 128;

    int32_t Index = 0;
    uint32_t Id = 0;
    std::string Name;
    std::string RawName;    // its bytes in the file
    uint32_t DataSize = 0;
    uint32_t Offset = 0;

    std::string ToString() const;    // as messages name it
};

/// How the data of a packed library lies in its file.
struct IdxLayoutReport {
    int64_t TableEnd = 0;
    int64_t DataBytes = 0;
    int64_t GapBytes = 0;
    int64_t Overlaps = 0;
    int64_t DataEnd = 0;
    int64_t FileLength = 0;
    std::vector<const IdxEntry*> OverlappingEntries;

    bool IsContiguous() const { return GapBytes == 0 && Overlaps == 0 && DataEnd == FileLength; }
    bool HasOverlaps() const { return Overlaps > 0; }
};

/// A library of small records of the legacy client (`.idx`): packed into one file, or a list of loose ones. A packed
/// library may be read from any thread, a loose one from one at a time.
class IdxLibrary {
public:
    using Path = std::filesystem::path;

    static IdxLibrary Open(const Path& path);
    static IdxLibrary Open(std::istream& stream, const Path& filePath = {});    // the stream must outlive the library
    static IdxHeader ParseHeader(std::string_view bytes);
    static IdxEntry ParseEntry(std::string_view bytes, int32_t index);

    const IdxHeader& Header() const { return _header; }
    const std::vector<IdxEntry>& Entries() const { return _entries; }    // in file order
    const Path& FilePath() const { return _filePath; }                   // empty for a stream without one
    int64_t FileLength() const { return _fileLength; }
    int32_t DuplicateIdCount() const { return _duplicateIdCount; }

    const IdxEntry* FindById(uint32_t id) const;    // the first one, or null
    using Comparison = std::function<bool(std::string_view, std::string_view)>;
    std::vector<const IdxEntry*> FindByName(std::string_view name, const Comparison& equal) const;

    IdxEntryStatus GetStatus(const IdxEntry& entry, int64_t* length = nullptr) const;
    std::optional<Path> ResolveUnpackedPath(const IdxEntry& entry) const;

    // Throws MissingFile, DataFormatError when the data lies outside the file, EndOfData when the file was cut meanwhile.
    std::string ReadData(const IdxEntry& entry, int64_t most = INT64_MAX) const;
    int64_t CopyDataTo(const IdxEntry& entry, const std::function<void(std::string_view piece)>& destination) const;

    /// What `parse(data, entry)` makes of every entry that has data (of the first `most` bytes). Its format errors are told
    /// with `name` and the entry.
    template <typename Parse>
    auto ParseAll(std::string_view name, const Parse& parse, int64_t most = INT64_MAX) const
    {
        std::vector<decltype(parse(std::string(), _entries[0]))> parsed;
        parsed.reserve(_entries.size());
        for (const IdxEntry& entry : _entries) {
            const std::string data = ReadData(entry, most);
            if (data.empty())
                continue;
            parsed.push_back(
                IO::Within([&] { return std::string(name) + " " + entry.ToString(); }, [&] { return parse(data, entry); }));
        }
        return parsed;
    }

    std::optional<IdxLayoutReport> CheckPackedLayout() const;    // none for a loose library

private:
    using Source = std::function<std::string(int64_t offset, int64_t count)>;    // throws EndOfData

    IdxLibrary(Source source, int64_t length, Path filePath);
    void ReadTable();
    void IndexById();
    size_t BucketOf(uint32_t id) const;
    std::string ReadPart(int64_t offset, int64_t count, std::string_view what) const;
    int64_t Copy(const IdxEntry& entry, int64_t most, const std::function<void(std::string_view)>& destination) const;

    Source _source;
    int64_t _fileLength = 0;
    Path _filePath;
    IdxHeader _header;
    std::vector<IdxEntry> _entries;
    std::vector<int32_t> _buckets;    // by id: the first entry of each chain, -1 for none
    std::vector<int32_t> _next;       // the one behind each entry
    int32_t _duplicateIdCount = 0;
    mutable IO::CaseInsensitivePath _resolver;
};

}
