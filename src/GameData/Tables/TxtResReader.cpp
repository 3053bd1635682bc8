/*
 * Decodes a text resource file one record at a time. Making an iterator loads the whole file,
 * checks the header and steps to the first wanted record; each further step checks the next
 * record's bounds, asks the caller's filter and decodes the text only if the record is wanted. The
 * iterator points back to its reader for path and filter, so the reader must outlive it.
 */
#include "GameData/Tables/TxtResReader.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "Formats/IO/ByteReader.h"

namespace Zelk::GameData::Tables {

namespace {

constexpr uint32_t Version = 1;
constexpr size_t HeaderSize = 12;         // version, a field of no use here, number of records
constexpr size_t RecordHeaderSize = 8;    // id, length of the body
constexpr size_t KeyLengthSize = 2;       // the body begins with the length of the key

/// The body holds the key, which only other readers need, and the text, filled up with zeros.
std::string TextIn(std::string_view body)
{
    // The key's length counts bytes: with a length of 6 the text starts at byte 8 of the body. A
    // key that fills or overruns the body leaves an empty text.
    const size_t start = KeyLengthSize + Formats::IO::ByteReader(body).U16();
    if (start >= body.size())
        return {};
    std::string text = Base::FromUtf16Bytes(body.substr(start));
    // For a text of zeros alone the search gives npos, and npos + 1 wraps to 0, so the whole
    // string is erased.
    text.erase(text.find_last_not_of('\0') + 1);
    return text;
}

}

TxtResReader TxtResReader::Read(std::filesystem::path path, Want want)
{
    TxtResReader reader;
    reader._path = std::move(path);
    reader._want = std::move(want);
    return reader;
}

TxtResReader::Iterator::Iterator(const TxtResReader& reader) : _reader(&reader), _bytes(Base::Files::Read(reader._path))
{
    if (_bytes.size() < HeaderSize)
        throw Base::ArgumentError(reader._path.string());
    Formats::IO::ByteReader header(_bytes);
    if (header.U32() != Version)
        throw Base::DataFormatError(reader._path.string() + ": TxtRes sürümü 1 değil");
    header.Skip(4);
    _count = header.U32();
    _at = HeaderSize;
    // Steps to the first wanted record, so that begin() can be read at once, or is already at the
    // end if there is none.
    ++*this;
}

TxtResReader::Iterator& TxtResReader::Iterator::operator++()
{
    while (_index < _count) {
        if (_at + RecordHeaderSize > _bytes.size())
            throw Base::DataFormatError(Base::Format("{0}: kayıt {1} kesik", _reader->_path.string(), _index));
        Formats::IO::ByteReader header(std::string_view(_bytes).substr(_at, RecordHeaderSize));
        const uint32_t id = header.U32();
        const int32_t length = header.I32();
        const size_t body = _at + RecordHeaderSize;
        // The test above keeps body within the file, so the subtraction can't wrap. A negative
        // length fails the first comparison before it is cast to size_t, and a length of at least
        // 2 lets TextIn read the key's length.
        if (length < int32_t(KeyLengthSize) || size_t(length) > _bytes.size() - body)
            throw Base::DataFormatError(Base::Format("{0}: bozuk kayıt @{1}", _reader->_path.string(), _at));
        // Moves on before the filter is asked, so an unwanted record is passed over without
        // decoding its text.
        _at = body + size_t(length);
        _index++;
        if (_reader->_want(id)) {
            _record = {id, TextIn(std::string_view(_bytes).substr(body, size_t(length)))};
            return *this;
        }
    }
    _over = true;
    return *this;
}

}
