/*
 * Checks how the blocks of an object update are taken apart. The reader steps from block to block
 * by their stated size, and inside a block from property to property by the size that belongs to
 * each id, since the wire doesn't mark where a value ends. Story turns the outcome, or the
 * refusal, into one line of text that a table of cases can compare. The last test pins the size of
 * every possible id.
 */
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/UpdateObjReader.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Protocol/ProtocolException.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::Game;
using TestData::Hex;

namespace {

/// "CRID: id=value ..." for each block, a question mark behind one whose sizes don't agree; or why it was refused.
std::string Story(int32_t blocks, const std::string& data)
{
    std::string story;
    try {
        for (const UpdateObjBlock& block : UpdateObjReader::Parse(blocks, data)) {
            story += Zelk::Base::Format("{0}:", block.Crid);
            for (const PropBlock::Prop& prop : block.Props)
                story += Zelk::Base::Format(" {0}={1}", prop.Id, Zelk::Base::ToHex(prop.Value));
            story += block.SizeConsistent ? "; " : "?; ";
        }
    } catch (const ProtocolException& e) {
        // The reason replaces what was told so far, so a fault in block 1 leaves nothing of block
        // 0 in the story.
        return e.what();
    }
    return story;
}

// The header takes 16 bytes, two numbers of 16 bits and three of 32, and a sound size counts it
// together with the props. Size and count are passed in rather than worked out, which lets a case
// state wrong ones. The 7 is the Crid that the stories begin with.
std::string Block(uint16_t size, uint16_t count, const char* props)
{
    return ArchiveExtensions::Pack(size, count, 1, 7, 5) + Hex(props);
}

}

TEST(UpdateObj, PropertiesAreReadByTheSizeOfTheirId)
{
    // Id 29 takes 2 + 1 bytes and id 79 takes 2 + 4, so 16 + 3 + 6 = 25 is sound and 26 leaves a
    // spare byte and a question mark. Id 89 brings its own length: its 03 counts itself and the
    // two bytes behind it. Data that end between two blocks end the list quietly, while a cut
    // header, id or value is refused.
    const struct {
        const char* what;
        int32_t blocks;
        std::string data;
        const char* story;
    } cases[] = {
        {"none", 0, Block(16, 0, ""), ""},
        {"less than none", -1, Block(16, 0, ""), ""},
        {"two", 1, Block(26, 2, "1D 00 01 | 4F 00 02 00 00 00 FF"), "7: 29=01 79=02000000?; "},
        {"sound", 1, Block(25, 2, "1D 00 01 | 4F 00 02 00 00 00"), "7: 29=01 79=02000000; "},
        {"of any length", 1, Block(21, 1, "59 00 03 AA BB"), "7: 89=03aabb; "},
        {"counted without any", 1, Block(16, 2, ""), "7:?; "},
        {"with spare bytes", 2, Block(22, 1, "1D 00 01 FF FF FF") + Block(16, 0, ""), "7: 29=01?; 7:; "},
        {"fewer than announced", 2, Block(16, 0, ""), "7:; "},
        {"a cut header", 2, Block(16, 0, "") + "123456789012345", "12109 blok 1: başlık kesik"},
        {"too small", 1, Block(10, 0, ""), "12109 blok 0: boy 10 veri dışına taşıyor"},
        {"too large", 1, Block(17, 0, ""), "12109 blok 0: boy 17 veri dışına taşıyor"},
        {"a cut id", 1, Block(17, 1, "1D"), "12109 blok 0 özellik 0: kimlik kesik"},
        {"a cut value", 1, Block(19, 1, "4F 00 01"), "12109 blok 0 özellik 79: değer kesik"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Story(c.blocks, c.data), c.story) << c.what;
    // Parse also looks at the command of a whole message and refuses 12108. The line below gives
    // it one from CombatMessages, with two default blocks.
    EXPECT_THROW(UpdateObjReader::Parse({12108}), ProtocolException);
    EXPECT_EQ(UpdateObjReader::Parse(CombatMessages::UpdateObj({{}, {}})).size(), 2u);
}

TEST(UpdateObj, SizesOfProperties)
{
    // A size of -1 stands for the id whose value tells its own length; ids with 0 have no value
    // bytes at all.
    const struct {
        int first, last, size;
    } ranges[] = {
        {0, 0, 4},      {1, 1, 12},     {2, 3, 4},       {4, 5, 8},         {6, 6, 0},     {7, 21, 4},     {22, 25, 8},
        {26, 26, 1},    {27, 28, 4},    {29, 33, 1},     {34, 44, 4},       {45, 45, 1},   {46, 85, 4},    {86, 86, 2},
        {87, 87, 4},    {88, 88, 1},    {89, 89, -1},    {90, 90, 1},       {91, 98, 4},   {99, 102, 1},   {103, 104, 4},
        {105, 105, 1},  {106, 106, 4},  {107, 108, 1},   {109, 109, 8},     {110, 112, 4}, {113, 113, 64}, {114, 114, 1},
        {115, 119, 4},  {120, 120, 44}, {121, 121, 1},   {122, 122, 64},    {123, 124, 1}, {125, 126, 4},  {127, 127, 1},
        {128, 129, 4},  {130, 130, 40}, {131, 131, 2},   {132, 133, 1},     {134, 135, 4}, {136, 136, 1},  {137, 140, 4},
        {141, 141, 1},  {142, 143, 4},  {144, 144, 8},   {145, 169, 4},     {170, 170, 5}, {171, 171, 4},  {172, 173, 1},
        {174, 174, 64}, {175, 176, 1},  {177, 65534, 4}, {65535, 65535, 0},
    };
    int next = 0;
    for (const auto& range : ranges) {
        // Each range must begin right behind the one before, so no id is left out or listed twice
        // between 0 and 65535.
        ASSERT_EQ(range.first, next);
        // The counter is an int because a uint16_t would wrap from 65535 to 0 and never leave the
        // last range.
        for (int id = range.first; id <= range.last; id++)
            ASSERT_EQ(UpdateObjReader::PropSize(uint16_t(id)), range.size) << id;
        next = range.last + 1;
    }
    EXPECT_EQ(next, 65536);
}
