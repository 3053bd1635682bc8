/*
 * Writes texts as a binary table: a header with their number, then for each its id, the length of
 * its body and the body.
 */
#include "TestData/TextResources.h"

#include "Base/Text.h"
#include "TestData/ByteWriter.h"

namespace TestData {

std::string TextResources(const std::vector<TextRecord>& records)
{
    constexpr uint32_t version = 1;
    ByteWriter out;
    out.U32(version).U32(0).U32(uint32_t(records.size()));
    for (const TextRecord& record : records) {
        ByteWriter body;
        body.U16(uint16_t(record.Key.size())).Raw(record.Key);
        for (const char16_t unit : Zelk::Base::ToUtf16(record.Text))
            body.U16(unit);
        for (int32_t i = 0; i < record.Padding; i++)
            body.U16(0);
        // The length is in bytes: key AB, text x and Padding 1 give 2 + 2 + 2 + 2 = 8.
        out.U32(record.Id).I32(int32_t(body.Bytes.size())).Raw(body.Bytes);
    }
    return out.Bytes;
}

}
