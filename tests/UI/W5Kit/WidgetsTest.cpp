/*
 * Tests the kit's bar, tab bar, list and money row under a Root that fills the canvas. The tests
 * act as a user or an owner would, by setting values, clicking and resizing, and then compare both
 * the state and the messages that the widget sent. Tabs adds a strip, a recorder of the chosen
 * indexes and helpers to measure the tabs. Layout follows on the next frame, so Frames stands
 * between a change and its measurement.
 */
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Stage.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5List.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

struct Widgets : KitStage {
    Ref<Box> Root = ZelkW5Ui::Stretch("Root", &Game->Box());
};

TEST_F(Widgets, BarsTellOfChangesButNotOfTheirFirstValue)
{
    const auto bar = ZelkW5Bar::Create(ZelkW5Ui::TL("Bar", Root, 0, 0, 200, 10), nullptr, {}, 12);
    std::vector<std::pair<float, float>> changes;
    const auto heard = bar->OnChanged.Subscribe([&](float before, float now) { changes.emplace_back(before, now); });
    // The first 0.5 sets the start silently and the second changes nothing. 1.5 is cut to 1 and
    // -0.2 to 0, which leaves two changes to tell of.
    for (const float value : {0.5f, 0.5f, 1.5f, -0.2f})
        bar->Set(value);
    EXPECT_EQ(changes, (std::vector<std::pair<float, float>>{{0.5f, 1}, {1, 0}}));
    EXPECT_EQ(bar->fill->Fill().Amount, 0);
}

// ---- tabs

struct Tabs : Widgets {
    Ref<Box> Strip = ZelkW5Ui::TL("Strip", Root, 0, 0, 600, 28);
    Ref<ZelkW5TabBar> Bar;
    std::vector<int> Chosen;
    // Kept as a member so that the subscription lasts as long as the test, not just as long as
    // Make.
    Base::Subscription Heard;

    void Make(std::vector<std::string> labels)
    {
        Bar = ZelkW5TabBar::Create(Strip, labels, 28);
        Heard = Bar->Changed.Subscribe([this](int index) { Chosen.push_back(index); });
        Frames();
    }
    const Box& Tab(int index) const { return *Box::Of(*Strip->MyNode().FindChild("Sekme" + std::to_string(index))); }
    float End(int index) const { return Tab(index).Position().X + Tab(index).Width(); }
};

TEST_F(Tabs, TakeTheRoomThatIsThere)
{
    Make({"Bir", "Uzunca bir isim", "Üç"});
    // Four units stand before the first tab and between neighbours. A short caption still gets a
    // tab of 64, and a long one widens its own.
    EXPECT_EQ(Tab(0).Position().X, 4);
    EXPECT_EQ(Tab(0).Width(), 64);
    EXPECT_EQ(Tab(1).Position().X, End(0) + 4);
    EXPECT_GT(Tab(1).Width(), 100);

    // The box starts 10 + 350 = 360 from the right end, at 240, and the last tab has to end 4
    // before it, at 236. Three tabs of the wished 90 do not fit there, so the least width gives
    // way.
    ZelkW5Ui::TR("Search", Strip, 10, 0, 350, 28);
    Bar->SetMinWidth(90);
    EXPECT_NEAR(End(2), 600 - 360 - 8 + 4, 0.1f) << "beside what stands at the right end";
    // Only 400 - 360 = 40 units are left for three tabs, so they stop shrinking at 36 and run past
    // the room.
    Strip->SetWidth(400);
    Frames();
    EXPECT_EQ(Tab(2).Width(), 36) << "never narrower";
}

TEST_F(Tabs, HaveLettersOfOneSize)
{
    Make({"Bir", "Uzunca bir isim", "Üç"});
    const float large = Bar->Caption(0)->FontSizeInUse();
    // The long caption no longer fits and needs smaller letters. The short one would still fit,
    // but takes the same size.
    Strip->SetWidth(180);
    Frames();
    const float small = Bar->Caption(1)->FontSizeInUse();
    EXPECT_LT(small, large);
    EXPECT_EQ(Bar->Caption(0)->FontSizeInUse(), small);
    Strip->SetWidth(600);
    Frames();
    EXPECT_EQ(Bar->Caption(1)->FontSizeInUse(), large) << "again, where there is room";
}

TEST_F(Tabs, FollowTheirTexts)
{
    Make({"Bir", "İki"});
    const float before = Tab(0).Width();
    // The label is written to directly, without telling the bar, which has to notice the new text
    // by itself.
    Tab(0).MyNode().FindChild("Yazi")->Find<Label>()->SetText("Bir ve daha pek çok şey");
    Frames();
    EXPECT_GT(Tab(0).Width(), before);
    EXPECT_EQ(Tab(1).Position().X, End(0) + 4);
}

TEST_F(Tabs, AHiddenTabLosesTheSelection)
{
    Make({"a", "b", "c"});
    // An index past the end selects the last tab, here 2.
    Bar->Select(99);
    EXPECT_EQ(Bar->Selected, 2);
    // Hiding 0 tells nothing, since it is not selected. Hiding 2 moves the selection to 1, the
    // only tab left, and 7 does not exist and is ignored.
    Bar->SetVisible(0, false);
    Bar->SetVisible(2, false);
    Bar->SetVisible(7, false);
    EXPECT_EQ(Chosen, (std::vector<int>{2, 1}));
    // The tab moves up into the place of the hidden one before it.
    EXPECT_EQ(Tab(1).Position().X, 4);
    Bar->SetVisible(1, false);
    EXPECT_EQ(Bar->Selected, 1) << "nothing is left to select";
}

TEST_F(Tabs, AClickedTabLooksSelectedAtOnce)
{
    // Look is the theme in use, so the pictures put here reach the tabs. They are set before Make
    // and differ, so that the shown sprite tells the two states apart.
    Look->hud = std::make_shared<ZelkW5HudKit>();
    Look->hud->chatTab = ZelkW5Ui::White();
    Look->hud->chatTabActive = ZelkW5Ui::Circle();
    Make({"a", "b"});
    const Ref<Button> second = Tab(1).Find<Button>();
    second->Select();
    Engine::Ui::Click(&second->MyNode());
    Frames();
    EXPECT_EQ(Chosen, std::vector<int>{1});
    EXPECT_EQ(Tab(1).Find<Image>()->ShownSprite(), ZelkW5Ui::Circle());
    EXPECT_EQ(Tab(0).Find<Image>()->ShownSprite(), ZelkW5Ui::White());
}

// ---- lists, money

TEST_F(Widgets, ListsKeepTheirRowsAndForgetASelectionThatIsGone)
{
    const auto list = ZelkW5List::Create(ZelkW5Ui::TL("List", Root, 0, 0, 200, 100));
    std::vector<int> chosen;
    const auto heard = list->Changed.Subscribe([&](int index) { chosen.push_back(index); });
    list->Bind = [](ZelkW5List::Row& row, int index) { row.text->SetText(std::to_string(index)); };
    list->SetCount(10);
    Engine::Ui::Click(&list->Rows()[7].button->MyNode());
    EXPECT_TRUE(list->Rows()[7].stripe->Enabled());
    EXPECT_EQ(list->Rows()[7].text->Color(), Look->goldHi);
    const Ref<Box> ninth = list->Rows()[9].rect;
    // Row 7 no longer exists, so its selection is dropped. Rows past the count are hidden, not
    // destroyed, and the checks below expect the same box when they are needed again.
    list->SetCount(3);
    EXPECT_EQ(list->Selected, -1);
    EXPECT_FALSE(ninth->MyNode().ActiveSelf());
    list->SetCount(10);
    EXPECT_EQ(list->Rows().size(), 10u);
    EXPECT_EQ(list->Rows()[9].rect, ninth);
    // A row that comes back must not still carry the stripe from when it was selected.
    EXPECT_FALSE(list->Rows()[7].stripe->Enabled());
    list->Select(12);
    // Minus one is told once, although the selection is lost with SetCount(3) and a row past the
    // end is asked for later.
    EXPECT_EQ(chosen, (std::vector<int>{7, -1}));
}

TEST_F(Widgets, FiveDigitsOfGoldStandBesideTheirCaption)
{
    for (const auto& [width, caption] : {std::pair{210.0f, "ALTIN"}, {300.0f, "ALTIN"}, {179.0f, ""}}) {
        const auto row = ZelkW5MoneyRow::Create(ZelkW5Ui::TL("Money", Root, 0, 0, width, 24), caption, 60);
        // In coins this is 12345 gold, 67 silver and 89 copper.
        row->Set(123456789);
        Frames(1);
        // Each label has its own local space, so the edges of the ink are brought into the row's
        // space before they are compared.
        const auto x = [&](const Ref<Label>& text, float inText) {
            return row->MyNode().ToLocal(text->MyNode().ToWorld({inText, 0, 0})).X;
        };
        EXPECT_LT(x(row->caption, row->caption->Ink().Right()), x(row->gold, row->gold->Ink().X)) << width;
        EXPECT_GT(x(row->gold, row->gold->Ink().X), Box::Of(row->MyNode())->Area().X) << width;
        EXPECT_LT(x(row->silver, row->silver->Ink().Right()), x(row->copper, row->copper->Ink().X)) << width;
    }
}

TEST_F(Widgets, MoneyIsShownInCoins)
{
    const auto row = ZelkW5MoneyRow::Create(ZelkW5Ui::TL("Money", Root, 0, 0, 300, 24), "Para", 80);
    // Shown as gold/silver/copper, a hundred to the next coin: 1234567 is 123, 45 and 67. A zero
    // before the first coin that counts is left empty, one after it is written, and copper always
    // appears. A negative sum is shown like none.
    const std::pair<int64_t, const char*> cases[] = {{0, "//0"},       {99, "//99"}, {150, "/1/50"},
                                                     {10000, "1/0/0"}, {-5, "//0"},  {1234567, "123/45/67"}};
    for (const auto& [copper, shown] : cases) {
        row->Set(copper);
        EXPECT_EQ(row->Shown(), shown);
    }
}

}
