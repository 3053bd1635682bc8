/*
 * Checks how notices are worded, where they are shown and how many are remembered. A notice goes
 * to a modal view or to the general Show hook, where the tests put lambdas that collect the text.
 * The hooks outlive a test while the lambdas refer to its local strings, so a test that sets one
 * puts it back to null before it ends.
 */
#include "Game/Notices/ZelkNoticeOut.h"

#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkRollMsg.h"

#include <gtest/gtest.h>

using namespace Zelk::UI;
using ZelkNoticeOut::CFormat;
using ZelkUiNotify::Kind;

TEST(ZelkNoticeOut, FillsGameTexts)
{
    EXPECT_EQ(CFormat("%d%%", {50}), "50%");
    EXPECT_EQ(CFormat("%5d|%-5d|%05d", {42, 42, -42}), "   42|42   |-0042");
    EXPECT_EQ(CFormat("%03s|%u", {"a", 7u}), "  a|7");
    EXPECT_EQ(CFormat("%f|%08.3f|%.0f", {2.5, -1.5, 2}), "2.500000|-001.500|2");
    EXPECT_EQ(CFormat("%I64d", {123456789012}), "123456789012");
    // A specifier that is not known stays as it stands and takes no argument, so the 5 goes to %d.
    EXPECT_EQ(CFormat("%x %d", {5}), "%x 5");
    EXPECT_EQ(CFormat("%5", {5}), "%5");
    EXPECT_EQ(CFormat("100%", {}), "100%");
    EXPECT_EQ(CFormat("%d %d", {1}), "1 ");
    // With no argument left, %5f still fills its width with spaces, while %5d leaves nothing.
    EXPECT_EQ(CFormat("[%5f][%5d]", {}), "[     ][]");
    EXPECT_EQ(CFormat("%99999999999d", {1}).size(), 1000u) << "a damaged text fills no memory";
}

TEST(ZelkNoticeOut, ABoxIsForNoticesThatNeedOne)
{
    std::string boxes, others;
    ZelkNoticeOut::ModalView = [&](std::string_view text) { boxes += text; };
    ZelkRollMsg::Show = [&](const ZelkRollMsg::Result& notice) { others += notice.ToString() + ";"; };
    ZelkNoticeOut::Show(Kind::Modal, "test", "stop", "1:A");
    ZelkNoticeOut::Show(Kind::Warning, "test", "mind", "2324:B");    // good news, too, comes in the kind that it was sent in
    ZelkNoticeOut::Show(Kind::Warning, "test", "");
    // Without a view for boxes a modal notice falls back to Show, still marked as modal.
    ZelkNoticeOut::ModalView = nullptr;
    ZelkNoticeOut::Show(Kind::Modal, "test", "stop", "3:C");
    ZelkRollMsg::Show = nullptr;
    EXPECT_EQ(boxes, "stop");
    EXPECT_EQ(others, "[uyari] 2324:B: mind;[modal] 3:C: stop;");
}

TEST(ZelkNotice, ARefusalIsToldUnlessThePlayerKnowsIt)
{
    std::string shown;
    ZelkRollMsg::Show = [&](const ZelkRollMsg::Result& notice) { shown += notice.ToString() + ";"; };
    // The result says whether there was a refusal, not whether it was shown.
    EXPECT_FALSE(ZelkNotice::Tell("takim", {}));
    EXPECT_TRUE(ZelkNotice::Tell("takim", Zelk::Base::Refusal::Told("takım dolu")));
    EXPECT_EQ(shown, "");
    EXPECT_TRUE(ZelkNotice::Tell("takim", "takım dolu"));
    ZelkRollMsg::Show = nullptr;
    EXPECT_EQ(shown, "[uyari] : takım dolu;");
}

TEST(ZelkUiNotify, KeepsTheLastOnes)
{
    for (int i = 0; i <= 200; i++)
        ZelkUiNotify::Post(Kind::Status, "test", "Note " + std::to_string(i), "");
    EXPECT_EQ(ZelkUiNotify::Recent().size(), 200u);
    EXPECT_EQ(ZelkUiNotify::Recent().front().Text, "Note 1");
    // Find ignores case, matches part of a text and prefers the newest: Note 200 does not contain
    // this, Note 199 does.
    ASSERT_TRUE(ZelkUiNotify::Find("NOTE 1"));
    EXPECT_EQ(ZelkUiNotify::Find("NOTE 1")->Text, "Note 199");
    EXPECT_EQ(ZelkUiNotify::Find("nothing"), nullptr);

    const ZelkUiNotify::Entry entry{{2026, 1, 2, 12, 3, 4}, Kind::Warning, "sunucu", "geldi", "94701:A"};
    EXPECT_EQ(entry.ToString(), "12:03:04 [Warning/sunucu] #94701:A geldi");
}
