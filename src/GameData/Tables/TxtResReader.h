#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <iterator>
#include <string>

namespace Zelk::GameData::Tables {

/// Walks a text resource file (`TxtRes.bin`, `Question.bin`) and gives the records that the caller wants:
///
///     for (const auto& [id, text] : TxtResReader::Read(path, want))
///
/// Nothing is read before the walk begins, and every walk reads the file anew. A damaged record throws
/// DataFormatError when the walk meets it, wanted or not.
class TxtResReader {
public:
    struct Record {
        uint32_t Id = 0;
        std::string Text;
    };
    using Want = std::function<bool(uint32_t id)>;

    static TxtResReader Read(std::filesystem::path path, Want want);

    class Iterator {
    public:
        using value_type = Record;
        using difference_type = std::ptrdiff_t;

        const Record& operator*() const { return _record; }
        Iterator& operator++();
        void operator++(int) { ++*this; }
        bool operator==(std::default_sentinel_t) const { return _over; }

    private:
        friend class TxtResReader;
        explicit Iterator(const TxtResReader& reader);

        const TxtResReader* _reader;
        std::string _bytes;
        size_t _at = 0;         // of the next record
        uint32_t _index = 0;    // of the next record
        uint32_t _count = 0;
        Record _record;
        bool _over = false;
    };

    Iterator begin() const { return Iterator(*this); }
    std::default_sentinel_t end() const { return {}; }

private:
    std::filesystem::path _path;
    Want _want;
};

}
