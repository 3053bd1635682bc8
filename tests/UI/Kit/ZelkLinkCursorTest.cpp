/*
 * Checks which pointer look wins when several components want one, how long its frames last, and
 * how links inside a text feed it. Components register wishes with Set or SetAttack, and a frame
 * or a direct Apply then settles Current. The wishes and both overrides are static state, so a
 * test has to leave them reset.
 */
#include "UI/Kit/ZelkLinkCursor.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkLinkHover.h"
#include "UI/W5Kit/Stage.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using ZelkLinkCursor::Kind;

struct LinkCursor : KitStage {
    Ref<Engine::Component> Owner() { return ZelkW5Ui::Stretch("Owner", &Game->Box())->Add<ZelkLinkHover>(); }
    LinkCursor() { ZelkLinkCursor::ResetForTest(); }
    ~LinkCursor() override { ZelkLinkCursor::ResetForTest(); }
};

TEST_F(LinkCursor, TheMostImportantLookShows)
{
    const auto link = Owner(), enemy = Owner();
    ZelkLinkCursor::SetAttack(enemy, true);
    Frames();
    EXPECT_EQ(ZelkLinkCursor::Current, Kind::Attack);
    ZelkLinkCursor::Set(link, true);
    ZelkLinkCursor::Apply();
    EXPECT_EQ(ZelkLinkCursor::Current, Kind::Hand);
    EXPECT_TRUE(ZelkLinkCursor::Shown());
    // The attack wish still stands here. Destroying its owner, with no SetAttack(enemy, false),
    // must be enough to bring back Normal.
    ZelkLinkCursor::Set(link, false);
    ZelkLinkCursor::Apply();
    enemy->MyNode().Destroy();
    Frames(2);
    EXPECT_EQ(ZelkLinkCursor::Current, Kind::Normal) << "who is gone wants nothing";
}

TEST_F(LinkCursor, FramesLastAsLongAsTheyShould)
{
    ZelkLinkCursor::SetAttack(Owner(), true);
    std::vector<size_t> seen;
    for (int i = 0; i < 5; i++) {
        Frames(1, 0.22f);
        seen.push_back(ZelkLinkCursor::Frame);
    }
    // The first sample starts the clock, so the five fall at 0, 0.22, 0.44, 0.66 and 0.88 s. Frame
    // 1 covers 0.4 to 0.55 s, frame 3 covers 0.65 to 0.75 s and frame 5 covers 0.85 to 0.95 s.
    EXPECT_EQ(seen, (std::vector<size_t>{0, 0, 1, 3, 5})) << "0.4 s, 0.15 s, then 0.1 s each";
}

TEST_F(LinkCursor, APressFromElsewhereShowsNoHand)
{
    const auto link = Owner();
    ZelkLinkCursor::ButtonOverride = true;
    Frames();
    // Tracked before the link asks for the hand, so the press counts as begun elsewhere until a
    // release is tracked.
    ZelkLinkCursor::TrackPress();
    ZelkLinkCursor::Set(link, true);
    ZelkLinkCursor::Apply();
    EXPECT_EQ(ZelkLinkCursor::Current, Kind::Normal);
    ZelkLinkCursor::ButtonOverride = false;
    ZelkLinkCursor::TrackPress();
    ZelkLinkCursor::Apply();
    EXPECT_EQ(ZelkLinkCursor::Current, Kind::Hand);
    ZelkLinkCursor::ButtonOverride = true;
    ZelkLinkCursor::TrackPress();
    ZelkLinkCursor::Apply();
    EXPECT_EQ(ZelkLinkCursor::Current, Kind::Hand) << "the press began on the link";
}

TEST_F(LinkCursor, TextsKnowTheirLinks)
{
    const Ref<Label> text = ZelkW5Ui::Text(ZelkW5Ui::TL("Text", &Game->Box(), 100, 100, 400, 30),
                                           Markup("go to <link=\"home\">the village</link>"), 20, {}, Align::TopLeft);
    const auto hover = ZelkLinkHover::Attach(text, [](const std::string& id) { return id == "home"; });
    // Characters count without the tags: "go to " takes 0 to 5, so 8 lies in the link and 1 before
    // it.
    const auto at = [&](int character) {
        return text->Box().ToScreen(text->BoxOf(character).Center(), text->Box().CanvasCamera());
    };
    EXPECT_FALSE(ZelkLinkHover::AnyLinkAt(at(8))) << "the pointer is elsewhere";
    ZelkLinkHover::PointerOverride = at(8);
    Frames();
    EXPECT_EQ(hover->HoverId, "home");
    EXPECT_TRUE(ZelkLinkHover::AnyLinkAt(at(8)));
    EXPECT_FALSE(ZelkLinkHover::AnyLinkAt(at(1)));
    EXPECT_TRUE(ZelkLinkCursor::Wants(hover));

    bool isOn = true;
    ZelkLinkHover::AttachWhole(text, [&] { return isOn; });
    // An empty id is still a link, here the whole text; no value at all means there is none.
    EXPECT_EQ(hover->IdAt(at(1)), "");
    isOn = false;
    EXPECT_FALSE(hover->IdAt(at(1)));
    text->MyNode().SetActive(false);
    EXPECT_FALSE(ZelkLinkCursor::Wants(hover));
    ZelkLinkHover::PointerOverride.reset();
}

}
