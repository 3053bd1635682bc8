/*
 * Moves each kind of field between a record and its bytes. The methods look at whether a reader is
 * set and handle the same widths in the same order either way, so one list of fields serves both
 * directions. A message that is too short makes the reader throw, which ends the walk with the
 * earlier fields already filled in.
 */
#include "Protocol/Game/Core/ArchiveFields.h"

#include "Base/Text.h"
#include "Protocol/Game/Core/ReducedData.h"
#include "Protocol/Wire.h"

namespace Zelk::Protocol::Game {

void ArchiveFields::Plain(void* value, size_t width)
{
    if (_from)
        std::memcpy(value, _from->View(int64_t(width)).data(), width);
    else
        _to->Bytes({static_cast<const char*>(value), width});
}

void ArchiveFields::Bool8(bool& field)
{
    // A bool may hold only 0 or 1, so the byte goes through an integer and any nonzero one reads
    // as true.
    uint8_t value = field;
    Plain(&value, sizeof(value));
    if (_from)
        field = value != 0;
}

void ArchiveFields::Bool32(bool& field)
{
    int32_t value = field;
    Plain(&value, sizeof(value));
    if (_from)
        field = value != 0;
}

void ArchiveFields::Pos(float& field)
{
    if (_from)
        field = ReducedData::UnpackPos(_from->I16());
    else
        _to->I16(ReducedData::PackPos(field));
}

void ArchiveFields::Dir(float& field)
{
    if (_from)
        field = ReducedData::AngleUnquantify(_from->I8(), 256);
    else
        _to->I8(ReducedData::PackDir256(field));
}

void ArchiveFields::ShortText(std::string& text, size_t cut)
{
    if (_from) {
        text = _from->Utf16(_from->U8());
        return;
    }
    std::u16string units = Base::ToUtf16(text);
    // The cut counts UTF-16 units and comes before the limit of the count byte: with a cut of 255
    // or less the throw cannot happen, without one 256 units cause it.
    units.resize(std::min(units.size(), cut));
    if (units.size() > UINT8_MAX)
        throw Base::ArgumentError("short name too long");
    _to->U8(uint8_t(units.size()));
    _to->Bytes({reinterpret_cast<const char*>(units.data()), 2 * units.size()});
}

void ArchiveFields::Wide(std::string& text, int32_t charCount)
{
    if (_from)
        text = Wire::ReadWString(_from->View(2 * int64_t(charCount)), charCount);
    else
        Wire::WriteWString(_to->Window(2 * charCount), charCount, text);
}

void ArchiveFields::Ansi(std::string& text, int32_t byteCount)
{
    if (_from)
        text = Wire::ReadAnsi(_from->View(byteCount), byteCount, Encoding);
    else
        Wire::WriteAnsi(_to->Window(byteCount), byteCount, text, Encoding);
}

void ArchiveFields::Raw(std::string& bytes, int32_t byteCount)
{
    if (_from)
        bytes = _from->Bytes(byteCount);
    else
        Wire::WriteBytes(_to->Window(byteCount), byteCount, bytes);
}

void ArchiveFields::Rest(std::string& bytes)
{
    if (_from)
        bytes = _from->Bytes(_from->Remaining());
    else
        _to->Bytes(bytes);
}

}
