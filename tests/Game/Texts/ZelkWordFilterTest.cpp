/*
 * Checks the filter for blocked words: how its list is read, what the starred text looks like and
 * how the player is told. The list is shared by the process, so tests set their own and the
 * fixture drops it afterwards. Words are found with blanks taken out and case ignored.
 */
#include "Game/Texts/ZelkWordFilter.h"

#include "Base/Text.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "TestData/ByteWriter.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Game;

namespace {

std::string File(std::u16string_view text)
{
    TestData::ByteWriter out;
    for (const char16_t unit : text)
        out.U16(unit);
    return out.Bytes;
}

struct FilterTest : testing::Test {
    ~FilterTest() override { ZelkWordFilter::SetList(std::nullopt); }
};

}

TEST_F(FilterTest, StarsWhatIsBlocked)
{
    ZelkWordFilter::SetList(std::vector<std::string>{"bad", "çirkin"});
    // Stars count letters and not bytes: 6 for "çirkin", whose ç takes two bytes, and 3 for "BAD"
    // make 9.
    const struct {
        const char *Text, *Starred;
    } cases[] = {
        {"My Bad bad", "My***bad"},    // the first of each, without blanks
        {"ÇOK çirkin BAD", "ÇOK*********"},
        {"good", ""},
        {"", ""},
    };
    for (const auto& [text, starred] : cases) {
        std::string shown = "before";
        EXPECT_EQ(ZelkWordFilter::IsHardcore(text, &shown), *starred != '\0') << text;
        EXPECT_EQ(shown, starred);
    }
    // The text ends at the null character, so the "bad" behind it is not seen.
    EXPECT_FALSE(ZelkWordFilter::IsHardcore(std::string_view("good\0bad", 8)));
    std::string shown;
    // At 400 characters the word is still found, but no starred text is made.
    EXPECT_TRUE(ZelkWordFilter::IsHardcore("bad" + std::string(397, 'x'), &shown));
    EXPECT_EQ(shown, "");
}

TEST_F(FilterTest, ReadsWordsAndGroups)
{
    // Braces hold a group and && parts its words; the empty piece after the last && is dropped.
    const auto list = ZelkWordFilter::Parse(File(u"\xFEFFone\r\ntwo{a&&b&&}three"));
    ASSERT_TRUE(list);
    EXPECT_EQ(list->Single, (ZelkWordFilter::Words{u"one", u"two", u"three"}));
    EXPECT_EQ(list->Groups, (std::vector<ZelkWordFilter::Words>{{u"a", u"b"}}));
    // A byte order mark the wrong way round is refused.
    EXPECT_FALSE(ZelkWordFilter::Parse(File(u"\xFFFEone")));
    EXPECT_FALSE(ZelkWordFilter::Parse(""));
    EXPECT_TRUE(ZelkWordFilter::Parse("\x80"));
}

TEST_F(FilterTest, ThePlayerIsToldInABox)
{
    ZelkWordFilter::SetList(std::vector<std::string>{"bad"});
    std::string told;
    UI::ZelkNoticeOut::ModalView = [&](std::string_view text) { told = text; };
    EXPECT_TRUE(ZelkWordFilter::IsHaveDirtyWords("a bad one", "sohbet", false));
    EXPECT_EQ(told, "");
    EXPECT_TRUE(ZelkWordFilter::IsHaveDirtyWords("a bad one", "sohbet", true));
    EXPECT_TRUE(told.ends_with("\na bad one\na***one")) << told;
    EXPECT_EQ(UI::ZelkUiNotify::Recent().back().TextKey, "26521:kirli");
    // The view writes to a local of this test and must not outlive it.
    UI::ZelkNoticeOut::ModalView = nullptr;
}
