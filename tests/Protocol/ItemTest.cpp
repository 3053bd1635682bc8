/*
 * Checks the byte layout of items, of the pet inside an item and of the messages about them. An
 * item starts with its version and its flags, which decide what fields follow and how wide some
 * numbers are. Small helpers turn records into bytes and back, so that tests can compare with
 * literal bytes or with sizes counted from the smallest item. Panel messages then carry whole
 * items, and the last tests take client requests, where Parse gives nothing for a malformed one.
 */
#include "Protocol/Game/Items/ItemRequests.h"

#include "Base/Errors.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;
using TestData::Hex;
using Zelk::Base::ArgumentError;
using Zelk::Base::ArgumentOutOfRange;

namespace {

/// What follows the effects of an item that has nothing special.
const std::string PlainRest = Hex("00*4 | 00 00 | 00 00 | 00*4 | 00 | 00 | FF FF 00*4 | FF*4 FF*4 00*4 00*32 | 00 | 00*8 FF*12")
                              + Hex("FF FF 00*4 | FF FF 00*4 | FF FF 00*4 | FF FF 00*4 | FF FF 00*4 | FF FF 00*4 | FF FF 00*4")
                              + Hex("00 | 00 | 00 | 00*4 | FF 00*4 | 00*8 | FF*20 00*20 | 00 | 00 00 | 00*4 | 00*32 00*32 FF*24");

std::string Written(const ItemChildInfo& item)
{
    ArchiveWriter w;
    item.WriteChild(w);
    return w.ToArray();
}

// Wants all input used and a true result, so version 0, for which ReadChild returns false, is read
// by hand below.
ItemChildInfo ReadBack(const std::string& bytes)
{
    ArchiveReader r(bytes);
    ItemChildInfo item;
    EXPECT_TRUE(item.ReadChild(r));
    EXPECT_EQ(r.Remaining(), 0);
    return item;
}

// Unlike an item, a pet has no version byte of its own, so the version is handed to Write and
// Read.
std::string Pet(const ItemHireInfo& pet)
{
    ArchiveWriter w;
    pet.Write(w, ItemChildInfo::CurrentVersion);
    return w.ToArray();
}

template <typename Request>
bool Accepts(const HPackMessage& m)
{
    return Request::Parse(m).has_value();
}

}

TEST(Item, APlainItem)
{
    // Ids that are not set go out as FF FF FF FF. The whole is 306 bytes, the size that the panel
    // messages below multiply: seven items make 2142.
    const std::string bytes = Hex("15 | 7F 60 | FF*4 | FF*4 | 00 00 00 | 00*4 | 00 | 00 | 00*4") + PlainRest;
    EXPECT_EQ(bytes.size(), ItemWholeInfo::MinWireSize);
    EXPECT_EQ(Written({}), bytes);
    EXPECT_EQ(Written(ReadBack(bytes)), bytes);
}

TEST(Item, AnItemWithEverything)
{
    ItemChildInfo item;
    item.Erid = 1;
    item.ExcelId = 2;
    item.Panel = 3;
    item.X = 4;
    item.Y = 5;
    item.GemNumber = 1;
    item.Count = 255;
    item.Wear = 6;
    item.Price = 7;
    item.Point = 8;
    item.RepairIntensity = 1;
    item.HideLevel = 9;
    item.HideDex = 10;
    item.GhostNpcId = 11;
    item.LevelupItemLevel = 12;
    item.CompoundCount = 13;
    item.CompoundScore = 14;
    item.CompoundStarScore = 15;
    item.CompoundStarCount = 16;
    item.DealType = 17;
    item.MatchingLevel = 18;
    item.Active = 1;
    // The effects go out by column behind a mask of used slots: 01 00 00 80 for 0 and 31, then
    // both ids, both first values, both second values and the two last bytes. The ids share one
    // width, so 5 takes two bytes because 300 does.
    item.SetEffect(0, 300, 1, 2, 3);
    item.SetEffect(31, 5, 1, 2, 4);
    const std::string bytes =
        Hex("15 | A4 96 | 01 00 00 00 | 02 00 00 00 | 03 04 05 | 01 | FF | 06 00 00 00 | 07 00 00 00 | 08"
            "| 00 00 80 3F | 09 02 0A 00 00 00 | 0B 00 00 00 | 0C | 0D 00 00 00 0E 00 00 00 0F 00 10 00"
            "| 11 | 12 | 01 00 00 80 | 2C 01 05 00 | 00 00 80 3F 00 00 80 3F | 00 00 00 40 00 00 00 40 | 03 04")
        + PlainRest;
    EXPECT_EQ(Written(item), bytes);
    const ItemChildInfo read = ReadBack(bytes);
    EXPECT_EQ(Written(read), bytes);
    EXPECT_EQ(read.EffectId[1], -1);
    EXPECT_EQ(read.EffectValue[1], -1) << "an empty slot";

    item.LevelupItemLevel = 256;
    EXPECT_THROW(Written(item), ArgumentOutOfRange);
    // Has to fit again, or the next write would throw for the old reason and not for the hide
    // level.
    item.LevelupItemLevel = 0;
    item.HideLevel = 127;
    EXPECT_THROW(Written(item), ArgumentOutOfRange);
}

TEST(Item, NumbersTakeTheWidthThatTheyNeed)
{
    const auto size = [](auto change) {
        ItemChildInfo item;
        change(item);
        return int(Written(item).size() - ItemWholeInfo::MinWireSize);
    };
    // A count of 1 is left out, 255 takes one byte, and 256 or a negative number takes four.
    EXPECT_EQ(size([](auto& i) { i.Count = 1; }), 0);
    EXPECT_EQ(size([](auto& i) { i.Count = 255; }), 1);
    EXPECT_EQ(size([](auto& i) { i.Count = 256; }), 4);
    EXPECT_EQ(size([](auto& i) { i.Count = -1; }), 4);
    EXPECT_EQ(size([](auto& i) { i.Point = 256; }), 4);
    // An effect costs nine bytes, two floats and a byte, besides its id. The id grows to two bytes
    // at 255 already, one before a byte is full; 70000 is past 65535 and needs four.
    EXPECT_EQ(size([](auto& i) { i.EffectId[0] = 254; }), 9 + 1);
    EXPECT_EQ(size([](auto& i) { i.EffectId[0] = 255; }), 9 + 2);
    EXPECT_EQ(size([](auto& i) { i.EffectId[0] = 70000; }), 9 + 4);
    EXPECT_EQ(size([](auto& i) { i.CompoundCount = 5; }), 0) << "goes with the stars";
}

TEST(Item, OlderItemsEndEarlier)
{
    // Gives the length of a plain item in each version. From 5 on such an item only grows at its
    // end, so the older form is cut from the current bytes and given its own version; 21 and 22
    // have the same length.
    const struct {
        uint8_t version;
        size_t size;
    } cases[] = {
        {5, 32},   {6, 36},   {7, 37},   {8, 38},   {9, 44},   {10, 88},  {11, 89},  {12, 109}, {13, 151},
        {14, 152}, {15, 153}, {16, 154}, {17, 158}, {18, 163}, {19, 171}, {20, 211}, {21, 306}, {22, 306},
    };
    const std::string plain = Written({});
    for (const auto& c : cases) {
        std::string bytes = plain.substr(0, c.size);
        bytes[0] = char(c.version);
        EXPECT_EQ(ReadBack(bytes).Version, c.version);
        // With one byte less the reader has to run out, which shows that the size in the table is
        // exact.
        ArchiveReader cut(std::string_view(bytes).substr(0, c.size - 1));
        ItemChildInfo item;
        EXPECT_THROW(item.ReadChild(cut), ArchiveUnderflowException) << int(c.version);
    }

    // The mask 00 00 20 00 is slot 21. Version 4 brings no starting values for the hidden
    // advances, so the first one is taken from this slot's first value, 1.
    const auto four =
        ReadBack(Hex("04 | 7F 60 | FF*8 | 00*3 | 00*4 | 00 | 00 | 00 00 20 00 | 07 | 00 00 80 3F | 00 00 00 40 | 01 | 00*6"));
    EXPECT_EQ(four.HideAdInitValue[0], 1) << "the effects' own values";

    // Version 0 holds few fields, and ReadChild answers false although it has read them. Fields
    // that it lacks are not reset, so a record used again keeps what it had.
    ItemChildInfo zero;
    zero.CardRank = 77;
    const std::string bytes = Hex("00 | 1B 00 | 01 00 00 00 | 02 00 00 00 | 00 00 00 | 09 00 00 00");
    ArchiveReader r(bytes);
    EXPECT_FALSE(zero.ReadChild(r));
    EXPECT_EQ(r.Remaining(), 0);
    EXPECT_EQ(zero.Wear, 9);
    EXPECT_EQ(zero.CardRank, 77) << "stays as it was";
}

TEST(Item, HiddenAdvancesAreKeptUpToFive)
{
    ItemChildInfo item;
    item.HideAdOpCount = 7;
    item.HideAdOpIndex = {1, 2, 3, 4, 5};
    item.SetEffect(22, 1, 2, 3, 4);
    // This value has to come back, and not the 2 of the effect in slot 22.
    item.HideAdInitValue[1] = 9;
    item.HasZhenFa = true;
    item.ZhenFa[5] = {{1, 2}};
    const ItemChildInfo read = ReadBack(Written(item));
    EXPECT_EQ(read.HideAdOpCount, 5);
    EXPECT_EQ(read.HideAdOpIndex[4], 5);
    EXPECT_EQ(read.HideAdInitValue[1], 9);
    EXPECT_EQ(read.ZhenFa[5].at(0).Value, 2);
}

TEST(Item, ThePetInAnItem)
{
    ItemHireInfo pet;
    const std::string rest = Hex("00*4 | 00 | 00*16 | 00*32 | 00 | 00*4");
    EXPECT_EQ(Pet(pet), Hex("F6 3E | 00*4 | 00 | 00*4 | 00 00 | 00 | 00 | C0 FF | 00 00 | 00 | 00 | 00 | 00") + rest);

    pet.HousecardCrid = 1;
    // One past 32 bits, so the experience takes eight bytes, low half first: four zeros, then 01
    // 00 00 00.
    pet.Exp = 0x100000000;
    pet.Level = 2;
    pet.IsDeath = pet.RandAdEffect = true;
    pet.ComposeTotalNumb = 300;
    pet.ComposeSucNumb = 3;
    pet.Honor = 4;
    pet.Score = 70000;
    pet.LeaveActiveSeconds = 5;
    pet.State = -1;
    pet.ActivePosX = 6;
    pet.Name = "A";
    pet.Skills[4] = {7, 8, true};
    pet.LockPlayerGid = 9;
    // Sent as hundredths in 16 bits: 12.34 becomes 1234, D2 04.
    pet.LuckPoint = 12.34f;
    pet.StarLevel = 70000;
    pet.Kind = 255;
    const std::string bytes =
        Hex("B9 55 | 01 00 00 00 | 00*4 01 00*3 | 02 | 01 | 03 | 2C 01 | 00*4 | 00*4 | 04 00 00 00 | 70 11 01 00"
            "| 05 00 | FF | 01 41 00 | 06 | 70 FC | 07 00 00 00 08 00 00 00 01 00 00 00 | 09 00 00 00 | D2 04"
            "| 70 11 01 00 | FF 00 | 00 | 00")
        + rest;
    EXPECT_EQ(Pet(pet), bytes);
    ItemHireInfo read;
    ArchiveReader r(bytes);
    read.Read(r, 21);
    EXPECT_EQ(Pet(read), bytes);
    EXPECT_FLOAT_EQ(read.LuckPoint, 12.34f);

    // The length has to be given, or the string would end at the zero in the literal and the test
    // would not see the cut. Four units are written and the rest is dropped.
    pet.Name = std::string("abcd\0ef", 7);
    EXPECT_NE(Pet(pet).find(Hex("04 61 00 62 00 63 00 64 00 06")), std::string::npos) << "ends at its zero";
    pet.Name.assign(25, 'x');
    EXPECT_NE(Pet(pet).find(Hex("13 78")), std::string::npos) << "19 units at most";
}

TEST(Item, GemsFollowTheirItem)
{
    ItemWholeInfo item;
    item.Gems.resize(4);
    item.Box.emplace();
    const std::string bytes = item.ToArray();
    int32_t consumed = 0;
    EXPECT_EQ(ItemWholeInfo::TryRead(bytes + "more", consumed)->Gems.size(), 4u);
    EXPECT_EQ(consumed, int32_t(bytes.size()));
    // Cut at 700 bytes, the item is given up as a whole, and consumed becomes -1 so that a caller
    // can tell this from a count.
    EXPECT_FALSE(ItemWholeInfo::TryRead(bytes.substr(0, 700), consumed));
    EXPECT_EQ(consumed, -1);
    EXPECT_FALSE(ItemWholeInfo::TryRead("", consumed));

    std::string five = bytes;
    // Byte 14 is the gem count: it follows the version, two bytes of flags, two ids of four bytes
    // and the panel, X and Y. Five gems are refused both in reading and in writing.
    five[14] = 5;
    EXPECT_FALSE(ItemWholeInfo::TryRead(five + std::string(400, '\0'), consumed));
    item.Gems.resize(5);
    EXPECT_THROW(item.ToArray(), Zelk::Base::InvalidState);
}

TEST(ItemMessages, WhatTheServerSays)
{
    const PickItemInfo picked{.GlobalId = 1, .Count = 2, .Erid = 3, .ExcelId = 4, .ShouldDisplayUiMessage = 1};
    // Every message starts with ten bytes: its size, the command and three parameters. A 32-bit id
    // split over two parameters has no single order: the reserved item 12345678 goes high half
    // first, the 00012345 of the picked money low half first.
    const struct {
        const char* what;
        SPackMessage message;
        const char* bytes;
    } cases[] = {
        {"removed", ItemMessages::RemoveUiItem(2, {{1, 3, 4, 5}}),
         "1A 00 | 0F 34 | 01 00 | 02 00 | FF FF | 01 00 00 00 03 00 00 00 04 00 00 00 05 00 00 00"},
        {"removed by id", ItemMessages::RemoveReservedItem(0x12345678), "0A 00 | 10 34 | 01 00 | 34 12 | 78 56"},
        {"counts", ItemMessages::UpdateItemContain(2, {{5, 1, 3, 4, 9}}),
         "1E 00 | 11 34 | 01 00 | 02 00 | FF FF | 05 00 00 00 01 00 00 00 03 00 00 00 04 00 00 00 09 00 00 00"},
        {"money at login", ItemMessages::SetMoneyLogin(1, 2, 3),
         "1E 00 | D4 32 | FF FF | FF FF | FF FF | 01 00 00 00 02 00 00 00 00*4 03 00 00 00 00*4"},
        {"money picked up", ItemMessages::SetMoneyPicked(0x00012345, 1, 2, -1, 3, 4),
         "1E 00 | D4 32 | 01 00 | 45 23 | 01 00 | 01 00 00 00 02 00 00 00 FF*4 03 00 00 00 04 00 00 00"},
        {"open panels", ItemMessages::CanOptItemPanelRet(0, {1, 2}),
         "12 00 | A2 35 | 00 00 | 02 00 | FF FF | 01 00 00 00 02 00 00 00"},
        {"a shop opens", ItemMessages::NpcTradeBegin(1, 2, 3, {4}, 1),
         "1A 00 | 41 33 | 00 00 | 01 00 | 01 00 | 00 00 80 3F 02 00 00 00 03 00 00 00 04 00 00 00"},
        {"a shop closes", ItemMessages::NpcTradeEnd(), "0A 00 | 41 33 | 01 00 | FF FF | FF FF"},
        {"picked up", ItemMessages::PickItem(picked, 7),
         "27 00 | D5 34 | 07 00 | FF FF | FF FF | 01 00 00 00 02 00 00 00 03 00 00 00 04 00 00 00 00*4 FF*4 00 00 00 00 01"},
        {"on the ground", ItemMessages::CreateItemObj(1, 2, {}, 0, 3),
         "22 00 | 46 2F | 02 00 | 00 00 | FF FF | 01 00 00 00 02 00 00 00 03 00 00 00 | 00*6 FF*4 00 00"},
        {"gone", ItemMessages::DestroyItemObj(1), "0E 00 | 48 2F | 03 00 | FF FF | FF FF | 01 00 00 00"},
        {"taken off", ItemMessages::ChangeEquipment(9, ItemMessages::UnequippedInfo(3)),
         "1B 00 | 47 2F | 0E 00 | FF FF | FF FF | 09 00 00 00 | FF*4 03 FE 7F 00 FF*4 00"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.message.ToArray(), Hex(c.bytes)) << c.what;

    EXPECT_EQ(PickItemInfo::Parse(picked.ToArray())->ExcelId, 4u);
    EXPECT_FALSE(PickItemInfo::Parse(picked.ToArray() + "x"));
    EXPECT_THROW(ItemMessages::NpcTradeBegin(1, 2, 3, {}, 1), ArgumentError);
    EXPECT_THROW(ItemMessages::NpcTradeBegin(1, 2, 3, {4}, 2), ArgumentError);
}

TEST(ItemMessages, APanelTravelsInAsManyMessagesAsItNeeds)
{
    const auto story = [](size_t items, bool clear, bool login) {
        std::string text;
        for (const SPackMessage& m : ItemMessages::UpdateUiItem(1, std::vector<ItemWholeInfo>(items), clear, login))
            text += m.ToString() + "; ";
        return text;
    };
    // A message holds up to seven items, and a full last one is followed by an empty one. At login
    // that empty message is left out, so an empty panel then sends nothing. The third parameter is
    // 1 only on the first message, when the panel is to be cleared.
    EXPECT_EQ(story(0, true, false), "SPACK {13324, 1, 0, 1} + 0 B; ");
    EXPECT_EQ(story(0, true, true), "");
    EXPECT_EQ(story(7, true, true), "SPACK {13324, 1, 7, 1} + 2142 B; ");
    EXPECT_EQ(story(7, true, false), "SPACK {13324, 1, 7, 1} + 2142 B; SPACK {13324, 1, 0, 0} + 0 B; ");
    EXPECT_EQ(story(8, true, false), "SPACK {13324, 1, 7, 1} + 2142 B; SPACK {13324, 1, 1, 0} + 306 B; ");
    EXPECT_THROW(ItemMessages::UpdateUiItem(108, {}, false, false), ArgumentOutOfRange);
    for (const auto& [panel, holds] :
         {std::pair(0, true), {107, true}, {108, false}, {114, false}, {115, true}, {116, true}, {117, false}})
        EXPECT_EQ(UiPanel::IsCanPutItemPanel(panel), holds) << panel;

    // A single item takes two messages: 13327 with 16 bytes, then the item itself in a panel
    // message that does not clear.
    const auto one = ItemMessages::UpdateOneItem({});
    EXPECT_EQ(one[0].ToString() + one[1].ToString(), "SPACK {13327, 1, 65535, 65535} + 16 BSPACK {13324, 0, 1, 0} + 306 B");
}

TEST(ItemRequests, OnlySoundOnesAreRead)
{
    // Six numbers of 32 bits, 24 bytes, make one move; a split adds a seventh, which must not be
    // 0.
    const std::string move = Pack(1, 2, 3, 4, 5, 6);
    const std::string fromSpecial = Pack(2, 2, 3, 4, 5, 6);
    // Several rows sit just over a limit: 47 bytes are one short of two moves, 31 moves have the
    // right length but are too many, and a sale of 1000 passes while 1001 does not. A purchase
    // wants three numbers, so two are refused.
    const struct {
        const char* what;
        bool accepted, wanted;
    } cases[] = {
        {"a panel", Accepts<GetUiItemInfoRequest>({.Cmd = 4278, .Para1 = 5, .Para2 = 1}), true},
        {"panels", Accepts<GetUiItemInfoRequest>({.Cmd = 4278, .Para3 = 2, .Data = "ab"}), true},
        {"too few panels", Accepts<GetUiItemInfoRequest>({.Cmd = 4278, .Para3 = 2, .Data = "a"}), false},
        {"a slot in between", Accepts<GetUiItemInfoRequest>({.Cmd = 4278, .Para1 = 5, .Data = "abcde"}), false},
        {"a move", Accepts<UpdateItemPosRequest>({.Cmd = 4212, .Para1 = 1, .Data = move}), true},
        {"a short move", Accepts<UpdateItemPosRequest>({.Cmd = 4212, .Para1 = 2, .Data = std::string(47, 'x')}), false},
        {"too many moves", Accepts<UpdateItemPosRequest>({.Cmd = 4212, .Para1 = 31, .Data = std::string(31 * 24, 'x')}), false},
        {"a split", Accepts<SplitUniteItemRequest>({.Cmd = 4323, .Data = move + Pack(1)}), true},
        {"a split of nothing", Accepts<SplitUniteItemRequest>({.Cmd = 4323, .Data = move + Pack(0)}), false},
        {"a split of special items", Accepts<SplitUniteItemRequest>({.Cmd = 4323, .Data = fromSpecial + Pack(1)}), false},
        {"a union", Accepts<SplitUniteItemRequest>({.Cmd = 4325, .Data = move}), true},
        {"a long union", Accepts<SplitUniteItemRequest>({.Cmd = 4325, .Data = move + Pack(1)}), false},
        {"a sale", Accepts<NpcTradeActionRequest>({.Cmd = 4276, .Para3 = 1000, .Data = Pack(1)}), true},
        {"a sale of too many", Accepts<NpcTradeActionRequest>({.Cmd = 4276, .Para3 = 1001, .Data = Pack(1)}), false},
        {"a sale of none", Accepts<NpcTradeActionRequest>({.Cmd = 4276, .Para3 = 0, .Data = Pack(1)}), false},
        {"a short purchase", Accepts<NpcTradeActionRequest>({.Cmd = 4276, .Para1 = 2, .Para3 = 1, .Data = Pack(1, 2)}), false},
        {"another message", Accepts<DiscardItemRequest>({.Cmd = 4212, .Data = std::string(8, 'x')}), false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.accepted, c.wanted) << c.what;

    HPackChainWriter writer;
    EXPECT_EQ(GetUiItemInfoRequest::Parse(GetUiItemInfoRequest::AddBatch(writer, "abc"))->Panels, "abc");
    EXPECT_EQ(GetUiItemInfoRequest::Parse(GetUiItemInfoRequest::AddPanel(writer, 5))->Panel, 5);
    EXPECT_EQ(GetUiItemInfoRequest::Parse({.Cmd = 4278, .Para1 = 5, .Data = Hex("03 04")})->Y, 4);
    EXPECT_EQ(UpdateItemPosRequest::Parse({.Cmd = 4212, .Para1 = 1, .Data = move})->Moves[0].DstY, 6);
    EXPECT_EQ(UseItemRequest::Parse({.Cmd = 4218, .Para1 = 1, .Para2 = 2, .Para3 = 3, .Data = Pack(9, 1.0f, 2.0f)})->TargetZ, 2);
    EXPECT_TRUE(DiscardItemRequest::Parse({.Cmd = 4213, .Data = Pack(1.0f, 2.0f)})->IsFromMouse());
    EXPECT_EQ(NpcTradeActionRequest::Parse({.Cmd = 4276, .Para1 = 2, .Para3 = 1, .Data = Pack(1, 2, 0)})->Row, 2);
    // With a single number in the data there is no row, which shows as -1.
    EXPECT_EQ(NpcTradeActionRequest::Parse({.Cmd = 4276, .Para1 = 7, .Para3 = 1, .Data = Pack(1)})->Row, -1);
    EXPECT_EQ(NpcTradeEndRequest::Parse({.Cmd = 4275})->NpcCrid, 0xFFFFFFFF);

    ObjCmd pick = PickupItemCmd{.ItemCrid = 1, .PosX = 1, .PosZ = 2, .Dir = 3}.ToCmd(7);
    EXPECT_EQ(pick.ToArray(), Hex("A7 00 00 00 | 07 00 00 00 | 01 00 00 00 | 00 00 80 3F | 00 00 00 40 | 00 00 40 40"));
    EXPECT_EQ(PickupItemCmd::TryParse(pick)->Dir, 3);
    // A payload one byte short gives nothing at all instead of a partly filled command.
    pick.Payload.pop_back();
    EXPECT_FALSE(PickupItemCmd::TryParse(pick));
}
