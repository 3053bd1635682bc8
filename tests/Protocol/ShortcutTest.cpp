/*
 * Checks shortcut entries on their way from the wire to the bar. An entry travels alone in an
 * update or with others in a list, is judged by rules that answer with a reason or with nothing,
 * and is then kept in a bar that knows its entries by their slot. The last test fills a bar with
 * the defaults of a profession and puts back the one that was removed.
 */
#include "Protocol/Game/World/ShortcutRules.h"

#include "Protocol/ProtocolException.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::Game;
using TestData::Hex;

TEST(Shortcuts, OneTravelsInElevenBytes)
{
    const ShortcutEntry entry{108, 1, 0, 4, 65, 0, 7};
    HPackChainWriter writer;
    const HPackMessage update = ShortcutMessages::AddUpdate(writer, true, entry);
    // The first two bytes count the whole message, themselves included: 12 of header and 11 of
    // data make 23, which is 0x17. The data are the flag, six single bytes for panels and places,
    // and the id in four bytes, lowest first.
    EXPECT_EQ(update.ToArray(), Hex("17 00 | CE 10 | 01 00 | FF FF | FF FF | 10 00 | 01 6C 01 00 04 41 00 07 00 00 00"));
    EXPECT_EQ(ShortcutMessages::ParseUpdate(update), (ShortcutChange{true, entry}));
    // The writer numbers its messages, 0x0010 for the update and 0x0020 for this one, so swapping
    // the two calls would change both expectations.
    EXPECT_EQ(ShortcutMessages::AddQuery(writer).ToString(), "HPACK {4313, 65535, 65535, 65535, seq 0x0020} + 0 B");
    EXPECT_EQ(entry.ToString(), "108(1,0) → 4(65,0) #7");
    EXPECT_EQ(ShortcutEntry{}.ToString(), "0(0,0) → 0(0,0) #-");
    for (const uint16_t count : {0, 6})
        EXPECT_FALSE(ShortcutMessages::ParseUpdate({.Cmd = 4302, .Para1 = count, .Data = update.Data})) << count;
    // An update must have exactly its 11 bytes, whereas ParseList in the next test puts up with a
    // spare one.
    EXPECT_FALSE(ShortcutMessages::ParseUpdate({.Cmd = 4302, .Para1 = 1, .Data = update.Data + "x"}));
}

TEST(Shortcuts, AListTravelsInMessagesOf37)
{
    // 75 entries are split into 37, 37 and 1, and a full message carries 37 × 11 = 407 bytes.
    const auto messages = ShortcutMessages::List(std::vector<ShortcutEntry>(75));
    ASSERT_EQ(messages.size(), 3u);
    EXPECT_EQ(messages[0].ToString(), "SPACK {13363, 37, 65535, 65535} + 407 B");
    EXPECT_EQ(messages[2].Para1, 1);
    EXPECT_EQ(ShortcutMessages::ParseList(messages[0]).size(), 37u);

    EXPECT_EQ(ShortcutMessages::ParseList({13363, 2, 0, 0, std::string(23, '\0')}).size(), 2u);
    for (const auto& [message, reason] :
         {std::pair(SPackMessage{13363, 2, 0, 0, std::string(21, '\0')}, "13363: 2 kayıt için 21 B"),
          std::pair(SPackMessage{13362}, "13363 değil: 13362")})
        try {
            ShortcutMessages::ParseList(message);
            ADD_FAILURE() << reason;
        } catch (const ProtocolException& e) {
            EXPECT_STREQ(e.what(), reason);
        }
}

TEST(Shortcuts, WhatMayStandWhere)
{
    // An entry gives the panel and place of the shortcut first, then those of its source.
    // Neighbours such as 12 and 13, 7 and 8, 77 and 78 or 20 and 21 stand on both sides of a
    // limit. An empty reason means that Validate returned nothing, so the entry is allowed.
    const struct {
        ShortcutEntry entry;
        const char* reason;
    } cases[] = {
        {{108, 12, 0, 1, 7, 9}, ""},
        {{108, 13, 0, 1, 0, 0}, "kısayol konumu geçersiz (13, 0)"},
        {{108, 0, 0, 1, 8, 0}, "kaynak konumu geçersiz (8, 0)"},
        {{108, 0, 0, 3, 0, 0}, "kaynak panel 3 kısayola konamaz"},
        {{112, 0, 0, 4, 77, 0}, ""},
        {{112, 0, 0, 4, 78, 0}, "sol tuş yalnız beceri alır"},
        {{112, 0, 0, 1, 0, 0}, "sol tuş yalnız beceri alır"},
        {{113, 200, 0, 30, 200, 5}, ""},    // the pet's bar has no places
        {{113, 0, 0, 4, 0, 0}, "yardımcı kısayolunda kaynak panel 4"},
        {{112, 5, 5, 122, 20, 0}, ""},
        {{108, 0, 0, 122, 21, 0}, "ifade konumu geçersiz (21, 0)"},
        {{107, 0, 0, 1, 0, 0}, "kısayol paneli değil (107)"},
        {{115, 0, 0, 1, 0, 0}, "kısayol paneli değil (115)"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ShortcutRules::Validate(c.entry).value_or(""), c.reason) << c.entry.ToString();
}

TEST(Shortcuts, ABarHoldsOneForEachSlot)
{
    ShortcutBar bar;
    for (int i = 0; i < 256; i++)
        EXPECT_TRUE(bar.Add({108, uint8_t(i)}));
    // The 256 entries have filled the bar: a new slot is refused, but one in use can still be
    // overwritten.
    EXPECT_FALSE(bar.Add({109, 0}));
    EXPECT_TRUE(bar.Add({.ShortPanel = 108, .ShortX = 5, .Id = 7})) << "a slot in use";
    EXPECT_EQ(bar.Entries()[5].Id, 7u);
    // The slot alone decides here, so id 99 removes the entry whose id is 7.
    EXPECT_TRUE(bar.Remove({.ShortPanel = 108, .ShortX = 5, .Id = 99}));
    EXPECT_FALSE(bar.Has(108, 5, 0));
    EXPECT_FALSE(bar.Remove({108, 5}));
}

TEST(Shortcuts, NewCharactersFindTheirAttack)
{
    const struct {
        int profession, atFirst, refilled;
    } cases[] = {{1, 64, 64}, {2, 65, 65}, {12, 65, 65}, {14, 65, 64}, {15, 64, 64}};
    for (const auto& c : cases) {
        ShortcutBar bar;
        ShortcutDefaults::ApplyNew(bar, c.profession);
        ASSERT_EQ(bar.Count(), 3u);
        EXPECT_EQ(bar.Entries()[0].X, c.atFirst) << c.profession;
        EXPECT_EQ(bar.Entries()[2].ToString(), "108(9,0) → 4(48,0) #-");
        // The right button is filled just when it has no entry, and the new one goes to the end.
        // Profession 14 starts with 65 but is refilled with 64, so the two choices can't share one
        // rule.
        EXPECT_FALSE(ShortcutDefaults::FillRButton(bar, c.profession));
        bar.Remove({ShortcutPanel::RButton});
        EXPECT_TRUE(ShortcutDefaults::FillRButton(bar, c.profession));
        EXPECT_EQ(bar.Entries().back().X, c.refilled) << c.profession;
    }
}
