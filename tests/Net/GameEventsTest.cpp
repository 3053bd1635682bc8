/*
 * Feeds raw game messages to a connection and checks the events they become, and mostly also the
 * lines they leave in the log. Most tests are tables: a Case names a message, Of builds the
 * function that turns the wanted event into text, and Check runs each row on a new Thread. Cut,
 * overlong and contradictory messages stand beside the good ones, because a reader must drop or
 * shorten them in a settled way. The last tests look at the requests that follow a list of panels,
 * at the handing on of raw messages, and at which errors are fatal.
 */
#include "Net/Thread.h"

#include "Net/ZelkDevLog.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Net;
using namespace Zelk::Protocol::Game;
using TestData::Hex;
using Zelk::Base::Format;

namespace {

/// What a test reads off the only event of a kind; "nothing" when it didn't come.
template <typename T, typename Text>
std::function<std::string(const std::vector<NetEvent>&)> Of(Text text)
{
    // The text function runs only when the event is there, so it may index into lists that the row
    // is known to fill. The lambda copies it and therefore outlives the call to Of.
    return [=](const std::vector<NetEvent>& events) {
        const std::optional<T> event = Only<T>(events);
        return event ? text(*event) : std::string("nothing");
    };
}

// Log is compared as a whole, so an empty string demands that nothing was logged. A line that
// begins with "!" belongs to a message that was dropped, or read with something amiss or left
// over.
struct Case {
    const char* What;
    SPackMessage Message;
    std::function<std::string(const std::vector<NetEvent>&)> Text;
    std::string Expected;
    std::string Log;
};

void Check(const std::vector<Case>& cases)
{
    // The expected logs hold only with this setting; the chat row, for one, wants the length of
    // the text and not its words. EXPECT_EQ goes on after a failure, so the loop still reaches the
    // line below it that lifts the setting.
    ZelkDevLog::SetForTests(false);
    for (const Case& c : cases) {
        // A new connection for each row, so that rows can be moved or added without changing one
        // another.
        Thread thread;
        const std::vector<NetEvent> events = thread.Hear(c.Message);
        EXPECT_EQ(c.Text(events), c.Expected) << c.What;
        EXPECT_EQ(LogOf(events), c.Log) << c.What;
    }
    ZelkDevLog::SetForTests({});
}

// The kind of command goes into the first parameter and the object's number begins the bytes.
// Spaces in the hex are only for the eye, and FF*12 stands for twelve bytes of FF.
SPackMessage Does(uint16_t nucl, std::string_view hex) { return {FmiCmd::FMI_STOC_RECEIVECOMMAND, nucl, 0, 0, Hex(hex)}; }

}

TEST(GameEvents, WhatObjectsDo)
{
    // Three kinds of command end in the same event, so Nucl is part of the text. Kind 5 counts in
    // twentieths: 0x28 is 40 and gives 2, 0x50 is 80 and gives 4. Kind 11 packs a cell into three
    // bytes: A00005 is 0x0500A0, which is 10 shifted by 4 bits plus 20 shifted by 14, and half a
    // cell is added to both.
    const auto place = Of<ObjPosEvent>([](const auto& e) { return Format("{0}: {1} {2} by {3}", e.Crid, e.X, e.Z, e.Nucl); });
    // The second number of the longer commands is a version, E8030000 or 1000. With 999 in its
    // place the ride is dropped, though its length is right.
    const auto ride = Of<RideEvent>([](const auto& e) { return Format("{0} {1} {2}", e.Crid, e.RideExcelId, e.State); });
    // An item number of FFFFFFFF reaches the event unchanged, as 4294967295, while the log writes
    // it as "-".
    const auto fly = Of<FlyStateEvent>(
        [](const auto& e) { return Format("{0} {1} {2} {3} {4}", e.Crid, e.State, e.ExcelId, e.Line, e.Index); });
    const auto killed = Of<DeathEvent>([](const auto& e) { return Format("{0} {1} {2}", e.Crid, e.Info.PosX, e.Relive); });
    // The direction of a throw is one byte for the full circle: 0x40 is 64 of 256, a quarter, so
    // 1.571. The last rows are about length. The pet's command must have exactly 5 bytes; the move
    // cut short fails at offset 0 of 1 byte, because the object's number has been taken off
    // before; and three bytes don't even make a number, which passes in silence.
    Check({
        {"stands", Does(5, "07000000 00 2800 5000"), place, "7: 2 4 by 5", ""},
        {"is put back onto its cell: to the middle", Does(11, "07000000 A00005"), place, "7: 10.5 20.5 by 11", ""},
        {"is set somewhere", Does(0, "07000000 E8030000 0000C03F 00000040"), place, "7: 1.5 2 by 0",
         "GS ← SETPOS CRID=7 (1.5, 2.0)\n"},
        {"turns", Does(1, "07000000 E8030000 0000803F 00000040 00004040"),
         Of<UnitSetDirEvent>([](const auto& e) { return Format("{0} {1} {2} {3}", e.Crid, e.X, e.Z, e.Dir); }), "7 1 2 3", ""},
        {"is thrown back by a quarter turn", Does(8, "07000000 E8030000 02 40 0000803F"),
         Of<UnitBeatBackEvent>([](const auto& e) { return Format("{0} {1:F3} {2}", e.HitType, e.BackDir, e.BackDist); }),
         "2 1.571 1", ""},
        {"comes back to life", Does(23, "07000000 E8030000 0000803F 00000040 E9030000 00000000 01"), killed, "7 1 True", ""},
        {"rides", Does(16, "07000000 E8030000 09000000 01000000"), ride, "7 9 1", "GS ← NUCL_RIDE CRID 7 kamçı 9 durum 1\n"},
        {"rides in an unknown way", Does(16, "07000000 E7030000 09000000 01000000"), ride, "nothing",
         "!NUCL_RIDE boy/sürüm hatalı (16 B) — atıldı\n"},
        {"changes its mount's saddle", Does(17, "07000000 E8030000 02000000 05000000"),
         Of<RideEquipEvent>([](const auto& e) { return Format("{0} {1} {2}", e.Crid, e.Pos, e.ShapeId); }), "7 2 5", ""},
        {"flies", Does(19, "07000000 E8030000 01000000 FFFFFFFF 03000000 04000000"), fly, "7 1 4294967295 3 4",
         "GS ← NUCL_FLYSTATE CRID 7 durum 1 eşya - hat 3 iniş 4\n"},
        {"flies, cut short", Does(19, "07000000 E8030000 01000000"), fly, "nothing",
         "!NUCL_FLYSTATE boy/sürüm hatalı (12 B) — atıldı\n"},
        {"a pet returns", Does(30, "07000000 01"), Of<PetFollowEvent>([](const auto& e) { return Format("{0}", e.ReturnHost); }),
         "True", ""},
        {"with a byte too many", Does(30, "07000000 01 00"), Of<PetFollowEvent>([](const auto&) { return "came"; }), "nothing",
         "!NUCL 30 boy 6 ≠ 5 — atıldı\n"},
        {"moves, cut short", Does(7, "07000000 00"), Of<ObjMoveEvent>([](const auto&) { return "came"; }), "nothing",
         "!RECEIVECOMMAND NUCL=7 okunamadı: archive underflow: need 4 byte(s) at offset 0, buffer is 1\n"},
        {"nobody", Does(5, "070000"), place, "nothing", ""},
    });
}

TEST(GameEvents, PropertiesComeInBlocks)
{
    // Level 5 as a whole number; 100 life; a value of a single byte; one that says its own length.
    const std::string props = "0300 05000000 0E00 0000C842 1A00 02 5900 03 AABB";
    // A block begins with a 16-byte head: its length, the number of its properties and three whole
    // numbers, of which the middle one is the object. The properties follow, each with an id of
    // two bytes and a value whose size depends on the id.
    const std::string block = "2700 0400 01000000 07000000 1F000000" + props;
    Thread thread;
    const auto events = thread.Hear({FmiCmd::FMI_STOC_UPDATE_OBJ, 1, 0, 0, Hex(block)});
    const auto update = Only<PropUpdateEvent>(events);
    ASSERT_TRUE(update);
    EXPECT_EQ(update->Crid, 7u);
    ASSERT_EQ(update->Props.size(), 4u);
    EXPECT_EQ(update->TryGet(3)->I, 5);
    EXPECT_EQ(update->TryGet(14)->F, 100);
    EXPECT_EQ(update->TryGet(26)->F, 2);
    // The length byte stays in Raw and counts itself: 03 for one byte of length and two of data.
    // The id 0x10059 finds 0x59.
    EXPECT_EQ(update->TryGet(0x10059)->Raw, Hex("03 AABB")) << "only the low half of an id counts";
    EXPECT_FALSE(update->TryGet(15));

    // The length of a block includes its head: 0x1C is 28, 16 for the head and twice 6 for the
    // properties. In the second row the block promises two properties but has only the id of the
    // second; the first is kept, and the next block is still found by the length. A length of 10
    // can't even hold the head, so it gives one event without properties and the rest is left
    // unread. With a block count of 0 nothing is read, whatever the bytes hold.
    const struct {
        const char* what;
        const char* bytes;
        uint16_t blocks;
        std::vector<size_t> props;    // of each event
    } cases[] = {
        {"the last one of an id counts, and comes last", "1C00 0200 FF*12 0300 01000000 0300 02000000", 1, {2}},
        {"a value that runs out of its block ends it",
         "1800 0200 FF*12 0300 01000000 0300 1C00 0100 FF*12 0300 01000000",
         2,
         {1, 1}},
        {"a block smaller than its head is the last", "0A00 0100 FF*12 1600 0100 FF*12 0300 01000000", 2, {0}},
        {"no block at all", "1600 0100 FF*12 0300 01000000", 0, {}},
    };
    for (const auto& c : cases) {
        std::vector<size_t> counts;
        for (const NetEvent& event : thread.Hear({FmiCmd::FMI_STOC_UPDATE_OBJ, c.blocks, 0, 0, Hex(c.bytes)}))
            if (const auto* const each = event.As<PropUpdateEvent>()) {
                counts.push_back(each->Props.size());
                // Only the row with the doubled id gives two properties in one event. Both are
                // kept, and TryGet must find the later value, 2, not 1.
                if (each->Props.size() == 2)
                    EXPECT_EQ(each->TryGet(3)->I, 2);
            }
        EXPECT_EQ(counts, c.props) << c.what;
    }
}

TEST(GameEvents, SkillsAndStates)
{
    // A slot takes 12 bytes, so slot 64 begins at 768 and 65 slots make 780. The list of 79 has
    // the right length for its number, 948, and is refused all the same.
    const auto skills =
        Of<SkillListEvent>([](const auto& e) { return Format("{0} {1} {2}", e.Erid.size(), e.Erid[64], e.Level[64]); });
    // The second parameter is the time: 0xFFFF becomes -1 and means without end, 0 means removal.
    // A removal drops the effects even when the bytes carry some, so its count is 0 with the same
    // 16 bytes.
    const auto state = Of<AbnormityEvent>(
        [](const auto& e) { return Format("{0} {1} {2} {3} {4}", e.Crid, e.Seconds, e.Infinite, e.Remove(), e.Effects.size()); });
    // The skill's number arrives as a float after the change in seconds. C++ leaves the conversion
    // of infinity to a whole number undefined, so the result is pinned here to the smallest 32-bit
    // value.
    const auto wait = Of<CooldownChangeEvent>([](const auto& e) { return Format("{0} {1}", e.Erid, e.Delta); });
    const std::string effect = "07000000 01000000 02000000 03000000";
    Check({
        {"a list",
         {13360, 65, 0, 0, Hex("FF*768 11000000 02000000 00*4")},
         skills,
         "65 17 2",
         "GS ← beceri listesi (13360) 65 yuva, 1 dolu; yuva 64 ERID 0x11\n"},
        {"a list that is too long",
         {13360, 79, 0, 0, Hex("00*948")},
         skills,
         "nothing",
         "!GS ← beceri listesi geçersiz (79 yuva, 948 B)\n"},
        {"a state for ever",
         {13391, 9, 0xFFFF, 1, Hex(effect)},
         state,
         "7 -1 True False 1",
         "GS ← durum (13391) CRID 7 durum 9 sonsuz ek etki [1:2] (16 B)\n"},
        {"and its end, whatever it carries",
         {13391, 9, 0, 1, Hex(effect)},
         state,
         "7 0 False True 0",
         "GS ← durum (13391) CRID 7 durum 9 SİL ek etki [] (16 B)\n"},
        {"an endless number is the smallest",
         {13847, 0, 0, 0, Hex("00002040 0000807F")},
         wait,
         "-2147483648 2.5",
         "GS ← beceri beklemesi değişti (13847) ERID 0x80000000 +2.5 sn\n"},
        {"a short step of a skill",
         {13013, 0, 5, 0xFFFF, ""},
         Of<SkillStepEvent>([](const auto& e) { return Format("{0} {1} {2}", e.Slot, e.Level, e.SkillPoint); }),
         "-1 5 -1",
         "GS ← beceri seviyesi (13013) yuva -1 → sv 5 (0 B)\n"},
    });
}

TEST(GameEvents, Talk)
{
    // Leftover counts the bytes behind a page that was otherwise read in full: the AA at the end
    // gives 1 and a warning, but the page still comes. Too many answers, 0x15 or 21 where 20 are
    // allowed, drop the page altogether.
    const auto page = Of<DialogPageEvent>([](const auto& e) {
        return Format("{0} {1} {2} {3} {4}", e.NpcCrid, e.ReplyTextId, e.Options.size(), e.ReplyParams.size(), e.Leftover);
    });
    const auto text = Of<DialogStringEvent>([](const auto& e) { return Format("{0} {1} {2}", e.NpcCrid, e.TextId, e.Text); });
    // The speaker's number is put together from two parameters of 16 bits: 1 and 2 give 65536 + 2,
    // or 65538.
    const auto says = Of<NpcSayEvent>([](const auto& e) { return Format("{0} {1} {2}", e.Crid, e.TextId, e.Text); });
    // Pages comes from the parameters and the titles from the bytes, so the two may differ: three
    // pages here and one title. Whoever walks the pages can't take a title for granted.
    const auto shop = Of<TradeEvent>(
        [](const auto& e) { return Format("{0} {1} {2} {3}", e.Pages, e.PricePara, e.Group, e.PageTitleIds.size()); });
    Check({
        {"a page",
         {13019, 0, 3, 1, Hex("00 07000000 FFFFFFFF 02 01 05000000 01 02 09000000 06000000 00 AA")},
         page,
         "7 6 1 0 1",
         "!GS ← SHOWINQUIRYDLG NPC=7 chatType=1 kip=2 metin=6 seçenekler=[5]\n"},
        {"too many answers",
         {13019, 0, 3, 1, Hex("00 07000000 FFFFFFFF 02 15")},
         page,
         "nothing",
         "!SHOWINQUIRYDLG okunamadı: seçenek sayısı 21 > 20\n"},
        {"plain words end at the first zero",
         {13019, 0, 1, 0, Hex("07000000 02000000 4100 0000 4200")},
         text,
         "7 2 A",
         "GS ← SHOWINQUIRYDLG düz dize #2: 'A'\n"},
        {"an NPC speaks by number", {13797, 1, 2, 9, Hex("05000000")}, says, "65538 5 ", ""},
        {"or in words", {13797, 1, 2, 0, Hex("4100 4200 0000")}, says, "65538 0 AB", ""},
        {"a shop with fewer titles than pages",
         {13121, 0, 3, 1, Hex("0000003F F9010000 00*4 01000000")},
         shop,
         "3 0.5 505 1",
         "GS ← NPC_TRADEACTION sayfa=3 tür=1 grup=505 çarpan=0.5 başlık=0\n"},
        {"its end",
         {13121, 1, 0, 0, ""},
         Of<TradeEndEvent>([](const auto&) { return "closed"; }),
         "closed",
         "GS ← NPC_TRADEACTION bitti (13121 {1})\n"},
        {"chat is not written down for players",
         ChatStoC{.Channel = ChatChannel::Near, .Text = "gizli", .SpeakerCrid = 7, .SpeakerName = "Umay"}.ToSPack(
             ChatShowPos::Chat),
         Of<ChatEvent>([](const auto& e) { return e.Chat.Text; }), "gizli", "GS ← CHAT [1]  (CRID 7): (5 karakter)\n"},
    });
}

TEST(GameEvents, Items)
{
    ItemWholeInfo sword;
    sword.ExcelId = 150001;
    sword.X = 2;
    // Two records one behind the other. The rows below announce two, three or 65535 of them, so
    // that the number and the bytes can contradict each other.
    const std::string two = sword.ToArray() + sword.ToArray();
    // The third parameter holds flags: 1 clears the panel first, 2 says that 24 bytes of keys
    // follow. With 23 bytes the items still come, the rest counts as left over and KeyMapBad is
    // set. A parameter of 0xFFFF means no flags, although all its bits are set.
    const auto items = Of<ItemUpdateEvent>([](const auto& e) {
        return Format("{0} items, clear {1}, bad {2}, left {3}, keys {4} {5}", e.Items.size(), e.Clear, e.Bad, e.Leftover,
                      e.KeyMap.size(), e.KeyMapBad);
    });
    // Five moves are announced but 100 bytes hold only four whole ones of 24. The 9 at byte 92 is
    // the last number of the fourth move, which begins at 72, so it must turn up as DstY.
    const auto moves = Of<ItemPosEvent>([](const auto& e) { return Format("{0} {1}", e.Moves.size(), e.Moves[3].DstY); });
    // A removal takes 16 bytes, with the item's number last. Unlike the moves it must fit exactly:
    // 31 bytes for two entries, where 32 are due, drop the whole message.
    const auto gone = Of<ItemRemoveEvent>([](const auto& e) { return Format("{0} {1}", e.Entries[0].Panel, e.Entries[0].Erid); });
    // Pieces that several of the expected log lines share; the byte counts are worked out from the
    // records, so a change in their size doesn't break the rows.
    const std::string start = "GS ← 13324 panel 1 adet ", list = " [150001@2,0×1 150001@2,0×1]";
    const std::string size = std::to_string(two.size());
    Check({
        {"with the depot's keys",
         {13324, 1, 2, 2, two + std::string(24, 'k')},
         items,
         "2 items, clear False, bad 0, left 0, keys 24 False",
         (start + "2 temizle=False (" + std::to_string(two.size() + 24) + " B): 2 kayıt" + list + " + 24 B şifre matrisi\n")},
        {"with a part of them",
         {13324, 1, 2, 2, two + std::string(23, 'k')},
         items,
         "2 items, clear False, bad 0, left 23, keys 0 True",
         ("!" + start + "2 temizle=False (" + std::to_string(two.size() + 23) + " B): 2 kayıt" + list
          + " ✘ bit1 var ama kalan 23 B ≠ 24 ✘ bozuk 0, artık 23 B\n")},
        {"one more than there are",
         {13324, 1, 3, 1, two},
         items,
         "2 items, clear True, bad 1, left 0, keys 0 False",
         ("!" + start + "3 temizle=True (" + size + " B): 2 kayıt" + list + " ✘ bozuk 1, artık 0 B\n")},
        {"no number and no flags",
         {13324, 1, 0xFFFF, 0xFFFF, ""},
         items,
         "0 items, clear False, bad 0, left 0, keys 0 False",
         (start + "65535 temizle=False (0 B): 0 kayıt\n")},
        {"more moves than bytes", {13325, 5, 0, 0, Hex("00*92 09000000 00*4")}, moves, "4 9", "GS ← 13325 yer değişimi ×4\n"},
        {"gone",
         {13327, 1, 0xFFFF, 0, Hex("01000000 02000000 03000000 09000000")},
         gone,
         "1 9",
         "GS ← 13327 sil neden -1: (1,2,3) ERID 9\n"},
        {"gone, one byte short",
         {13327, 2, 0, 0, Hex("00*31")},
         gone,
         "nothing",
         "!GS ← 13327 boy hatalı (31 B, n 2) — atıldı\n"},
        {"money",
         {13012, 0, 1, 2, Hex("03000000 64000000 FBFFFFFF 07000000 07000000")},
         Of<MoneyEvent>([](const auto& e) { return Format("{0} {1} {2} {3}", e.Bound, e.BoundDelta, e.Free, e.FreeDelta); }),
         "100 -5 7 7",
         "GS ← 13012 para kip 0 tür 3: bağlı 100 (-5), serbest 7 (+7)\n"},
        {"on the ground, cut short",
         {12107, 2, 0, 0, Hex("00*23")},
         Of<GroundItemEvent>([](const auto&) { return "came"; }),
         "nothing",
         "!GS ← yer eşyası kısa (23 B)\n"},
    });
}

TEST(GameEvents, OpenPanelsAreAskedFor)
{
    Thread thread;
    // Of the three numbers 3 and 0 are asked for, in the order given, and 200 is passed over.
    thread.Hear(ItemMessages::CanOptItemPanelRet(1, {3, 200, 0}));
    EXPECT_EQ(thread.Asked(), "4278 {3,1,65535} \n4278 {0,1,65535} \n") << "panels that there are";
    // An empty list still leads to a request, for panel 1.
    thread.Hear(ItemMessages::CanOptItemPanelRet(1, {}));
    EXPECT_EQ(thread.Asked(), "4278 {1,1,65535} \n");
    // With a first argument of 2 nothing is asked, although panel 3 is named.
    thread.Hear(ItemMessages::CanOptItemPanelRet(2, {3}));
    EXPECT_EQ(thread.Asked(), "");
}

TEST(GameEvents, EveryMessageIsHandedOnAsItCame)
{
    Thread thread;
    // Three bytes are too few for an object's number, so both Nucl and NuclCrid stay 0; the next
    // message has the fourth byte and gives 3 and 7. A message of an unknown number is handed on
    // too, and the order of arrival is kept.
    thread.Connection.HandleGame(Does(3, "070000"));
    thread.Connection.HandleGame(Does(3, "07000000"));
    thread.Connection.HandleGame({9999, 1, 2, 3, "x"});
    thread.Connection.HandleGame(GsMessages::PingTestReturn(0));
    std::vector<std::string> raw;
    for (const NetEvent& event : thread.Events())
        if (const auto* const e = event.As<RawGameEvent>())
            raw.push_back(Format("{0} {1} {2} {3}", e->Msg.Cmd, e->Msg.Data.size(), e->Nucl, e->NuclCrid));
    EXPECT_EQ(raw, (std::vector<std::string>{"12103 3 0 0", "12103 4 3 7", "9999 1 0 0"})) << "all but the ping";
}

TEST(GameEvents, OnlyTheWayIntoASceneIsWorthTheConnection)
{
    // Message 12009 is fatal even with the second argument true, where 12102 and 13178 are not.
    // For 12107 an error isn't fatal even with false.
    EXPECT_TRUE(NetConnection::FatalOnError(12009, true));
    for (const uint16_t cmd : {uint16_t(12102), uint16_t(13178)}) {
        EXPECT_TRUE(NetConnection::FatalOnError(cmd, false)) << cmd;
        EXPECT_FALSE(NetConnection::FatalOnError(cmd, true)) << cmd;
    }
    EXPECT_FALSE(NetConnection::FatalOnError(12107, false));
}
