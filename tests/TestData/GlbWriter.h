/*
 * Builds a glTF file in memory from numbers given by a test. Every accessor gets a buffer view of
 * its own, and the numbers returned are indices into the file's lists, for use in the members
 * handed to Bytes. Bytes then wraps the JSON and the data in the binary container; it changes
 * nothing in the writer, so more can be added and Bytes called again.
 */
#pragma once

#include "Base/Format.h"
#include "TestData/ByteWriter.h"

#include <string>
#include <string_view>
#include <vector>

namespace TestData {

/// A small binary glTF file, put together by a test.
class GlbWriter {
public:
    // Each adds an accessor and returns its number. Types: "SCALAR", "VEC3", "MAT4", ...
    int Floats(const char* type, int count, std::initializer_list<float> values)
    {
        // 5126 is glTF's component type for 32-bit floats; 5123, used for the shorts, is unsigned
        // 16-bit.
        return Add(type, count, 5126, ByteWriter().F32s(values).Bytes);
    }
    // The count is of elements, not numbers: two "VEC3" are six floats with count 2. Nothing
    // compares it with the size of the values.
    int Floats(const char* type, const std::vector<float>& values, int count) { return Add(type, count, 5126, Raw(values)); }
    int Shorts(const char* type, int count, std::initializer_list<uint16_t> values)
    {
        ByteWriter bytes;
        for (const uint16_t value : values)
            bytes.U16(value);
        return Add(type, count, 5123, bytes.Bytes);
    }

    int Shorts(const char* type, const std::vector<uint16_t>& values, int count) { return Add(type, count, 5123, Raw(values)); }

    int View(std::string_view bytes)    // adds a buffer view
    {
        // Fills up to a multiple of four before the offset is taken, so each view starts aligned:
        // after 6 bytes the next one begins at 8. The filling belongs to no view's length.
        _data.resize((_data.size() + 3) / 4 * 4);
        _views.push_back(
            Zelk::Base::Format(R"({{"buffer": 0, "byteOffset": {0}, "byteLength": {1}}})", _data.size(), bytes.size()));
        _data += bytes;
        return int(_views.size()) - 1;
    }

    /// With the other members of the file: `"nodes": [...], "meshes": [...]`.
    std::string Bytes(std::string_view members) const
    {
        // The members are put in verbatim behind a comma, so an empty text would leave the JSON
        // invalid.
        std::string json = Zelk::Base::Format(R"({{"asset": {{"version": "2.0"}}, "buffers": [{{"byteLength": {0}}}], )"
                                              R"("bufferViews": [{1}], "accessors": [{2}], {3}}})",
                                              _data.size(), Join(_views), Join(_accessors), members);
        std::string data = _data;
        // Both chunks must end on a multiple of four: the JSON is filled with spaces, which
        // parsers skip, the data with zeros. The buffer's byteLength above stays that of the
        // unfilled data.
        json.resize((json.size() + 3) / 4 * 4, ' ');
        data.resize((data.size() + 3) / 4 * 4);
        ByteWriter file;
        // 28 is the file header of 12 bytes and two chunk heads of 8 each.
        file.Raw("glTF").U32(2).U32(uint32_t(28 + json.size() + data.size()));
        file.U32(uint32_t(json.size())).Raw("JSON").Raw(json);
        // The explicit length keeps the closing zero, which a plain literal would lose.
        file.U32(uint32_t(data.size())).Raw(std::string_view("BIN\0", 4)).Raw(data);
        return file.Bytes;
    }

private:
    template <typename T>
    static std::string Raw(const std::vector<T>& values)
    {
        // Copies the memory as it lies, so unlike ByteWriter this takes the host's byte order.
        return {reinterpret_cast<const char*>(values.data()), values.size() * sizeof(T)};
    }
    int Add(const char* type, int count, int componentType, const std::string& bytes)
    {
        _accessors.push_back(Zelk::Base::Format(R"({{"bufferView": {0}, "componentType": {1}, "count": {2}, "type": "{3}"}})",
                                                View(bytes), componentType, count, type));
        return int(_accessors.size()) - 1;
    }

    static std::string Join(const std::vector<std::string>& items)
    {
        std::string all;
        for (const std::string& item : items)
            all.append(all.empty() ? "" : ", ").append(item);
        return all;
    }

    std::string _data;
    std::vector<std::string> _views, _accessors;
};

}
