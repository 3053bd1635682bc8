/*
 * Checks the slots for skills and items and the grid that holds them. A slot is handed all the
 * facts anew through Apply or ItemState and derives its state text, number, tint and colours from
 * them, while the end of a cooldown is found by comparing with the previous call. The grid works
 * out places from its cell size and gap and can turn a cell that exists already into one of its
 * slots.
 */
#include "Engine/Ui/Image.h"
#include "Engine/Ui/SendEvent.h"
#include "Engine/Ui/Text/Label.h"
#include "Stage.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

struct Slot : KitStage {
    Ref<Box> Root = ZelkW5Ui::Stretch("Root", &Game->Box());
    Ref<ZelkW5Slot> Skill = ZelkW5Slot::Create(Root, "Slot", 0, 0, 52, "F1", true);

    // The defaults describe a skill that is ready, so a test names only what differs from that.
    struct Facts {
        float Share = 0, Seconds = 0;
        bool Common = false, NoMp = false, Far = false, Dead = false;
    };
    void Apply(const Facts& f) { Skill->Apply(ZelkW5Ui::White(), true, f.Share, f.Seconds, f.Common, f.NoMp, f.Far, f.Dead); }
};

TEST_F(Slot, SaysHowItIs)
{
    // Numbers are cut off, not rounded: 3.7 shows 3 and 0.55 shows 0.5. From 1 second down tenths
    // are shown, with exactly 1 as 0.9, and below 0.1 the skill counts as ready. When several
    // reasons apply, being dead goes before the cooldown and missing MP before the distance.
    const struct {
        Facts Now;
        const char *Number, *State;
    } cases[] = {
        {{}, "", "hazır"},
        {{.Share = 0.5f, .Seconds = 3.7f}, "3", "bekleme 3"},
        {{.Share = 0.5f, .Seconds = 1.01f}, "1", "bekleme 1"},
        {{.Share = 0.5f, .Seconds = 1}, "0.9", "bekleme 0.9"},
        {{.Share = 0.5f, .Seconds = 0.55f}, "0.5", "bekleme 0.5"},
        {{.Share = 0.5f, .Seconds = 0.1f}, "0.1", "bekleme 0.1"},
        {{.Share = 0.5f, .Seconds = 0.09f}, "", "hazır"},
        {{.Share = 0.5f, .Seconds = 5, .Common = true}, "", "ortak bekleme"},
        {{.Share = 0.5f, .Seconds = 5, .Dead = true}, "5", "kullanılamaz"},
        {{.NoMp = true, .Far = true}, "", "MP yok"},
        {{.Far = true}, "", "menzil dışı"},
    };
    for (const auto& c : cases) {
        Apply(c.Now);
        EXPECT_EQ(Skill->cdNum->Text(), c.Number) << c.State;
        EXPECT_EQ(Skill->State, c.State);
        EXPECT_EQ(Skill->radial->Fill().Amount, c.Now.Share);
    }
    // Without a picture the slot is empty, and the cooldown passed along is ignored.
    Skill->Apply(nullptr, true, 0.5f, 5, false, false, false, false);
    EXPECT_EQ(Skill->State, "boş");
    EXPECT_EQ(Skill->radial->Fill().Amount, 0);
}

TEST_F(Slot, TellsOnceWhenItsOwnCooldownEnds)
{
    ZelkW5UiFx::ForceEnabled(false);
    int ready = 0;
    const auto heard = Skill->Ready.Subscribe([&](ZelkW5Slot&) { ready++; });
    for (const bool common : {false, true}) {
        // The cooldown ends with the first empty Apply, and the second must not report it again.
        // The round with the common cooldown must not report anything, so the count stays at 1.
        Apply({.Share = 0.2f, .Seconds = 1, .Common = common});
        Apply({});
        Apply({});
    }
    EXPECT_EQ(ready, 1);
    EXPECT_TRUE(Skill->finish->Enabled());
    // Two frames of 0.13 seconds let the mark for the finished cooldown run out; until then it
    // stays on even with the effects switched off.
    Frames(2, 0.13f);
    Apply({});
    EXPECT_FALSE(Skill->finish->Enabled());
    ZelkW5UiFx::ForceEnabled({});
}

TEST_F(Slot, IconsShowWhyTheyCannotBeUsed)
{
    // Missing MP decides the tint and the state, but the key still takes the colour for being out
    // of range, so both reasons can be seen.
    Apply({.NoMp = true, .Far = true});
    EXPECT_EQ(Skill->TonShown().X, 0.45f);
    EXPECT_GT(Skill->AltShown().W, 0);
    const auto material = Skill->icon->Material();
    EXPECT_TRUE(material);
    EXPECT_EQ(Skill->key->Color(), Look->outOfRange);
    Apply({.Far = true});
    EXPECT_EQ(Skill->TonShown(), (Vec4{0.42f, 0.6f, 0, 0}));
    Apply({.NoMp = true});
    EXPECT_EQ(Skill->icon->Material(), material) << "the same state, the same material";
    Apply({});
    EXPECT_EQ(Skill->TonShown().Z, 0.1f) << "a picture of its own";
}

TEST_F(Slot, ItemsShowTheirQualityUnlessLocked)
{
    const Color blue{0.2f, 0.4f, 1, 1};
    Skill->ListenOn(&Skill->MyNode());
    Skill->Over = true;
    Skill->ItemState(false, blue, false, true);
    EXPECT_EQ(Skill->State, "seçili");
    EXPECT_EQ(Skill->ring->Color(), Look->goldHi);
    EXPECT_TRUE(Skill->hover->Enabled());
    // Being locked goes before the quality colour and darkens the background.
    Skill->ItemState(false, blue, true, false);
    EXPECT_EQ(Skill->State, "kilitli");
    EXPECT_EQ(Skill->bg->Color().R, 0.55f);
    // A colour close to white stands for no quality, so it must not give the slot a coloured ring.
    EXPECT_FALSE(ZelkW5Slot::QualityOf({0.96f, 0.97f, 1, 1}));
    EXPECT_TRUE(ZelkW5Slot::QualityOf({0.96f, 0.5f, 1, 1}));
}

TEST_F(Slot, GridsTakeOverLegacyCells)
{
    const auto grid = ZelkW5SlotGrid::Create(Root, "Grid", 0, 0, 8, 10, 40, 4);
    // 8 columns of 40 with 7 gaps of 4 make 348, and 10 rows with 9 gaps make 436. Places are 44
    // apart, so column 7 and row 9 lie at 308 and -396.
    EXPECT_EQ(Box::Of(grid->MyNode())->Size(), (Vec2{348, 436}));
    EXPECT_EQ(grid->At(7, 9)->Rect()->Position(), (Vec2{308, -396}));
    EXPECT_FALSE(grid->At(8, 0));
    // Returns the height of the rows that stay: 5 * 40 + 4 * 4 = 216. Rows count from 0, so row 4
    // is the last one shown.
    EXPECT_EQ(grid->ShowRows(5), 216);
    EXPECT_TRUE(grid->At(7, 4)->MyNode().ActiveSelf());
    EXPECT_FALSE(grid->At(0, 5)->MyNode().ActiveSelf());

    const Ref<Box> cell = ZelkW5Ui::TL("Cell", Root, 0, 0, 30, 30);
    ZelkW5Ui::Img(cell, Color())->PointerTarget = true;
    const Ref<Image> icon = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Icon", cell), Color());
    // Column 9 is outside the 8 columns, so nothing is taken over and the cell can still be used
    // for the next call.
    EXPECT_FALSE(grid->AdoptCell(9, 9, cell, icon));
    const auto slot = grid->AdoptCell(1, 1, cell, icon);
    EXPECT_EQ(cell->Size(), (Vec2{38, 38}));
    EXPECT_EQ(slot->icon, icon);
    PointerEvent pointer;
    // The event goes to the old cell, not to the slot, which shows that the slot listens there.
    Engine::Ui::Send(&cell->MyNode(), &Engine::Ui::EnterHandler::PointerEntered, pointer);
    EXPECT_TRUE(slot->Over);
}

}
