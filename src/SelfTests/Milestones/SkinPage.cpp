/*
 * Runs the pages of the skin tour and holds the judgements that they share. The scenario waits for
 * the window host and the kit, then plays the steps whose orders lie in the range of SkinPage. The
 * pages call the helpers below, which measure boxes and labels and report through Check and Fail
 * instead of returning a verdict. CloseOthers and FillBag prepare the interface for a page.
 */
#include "SelfTests/Milestones/SkinPage.h"

#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Judges.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Social/ZelkW5FriendUi.h"
#include "UI/Social/ZelkW5MailUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Ui::Label;
namespace Skin = UI::ZelkW5Skin;

namespace {

/// All windows of the second generation in their painted look, one after the other and without a server.
class ZelkU1KitShots final : public Scenario {
    Routine Steps() override
    {
        // The pages look up windows in the host and compare fonts with the kit's, so both have to
        // be there before the first page runs.
        co_await WaitFor([] { return UI::ZelkW5Windows::Instance && Skin::Ready(); }, 6, "W5 pencereleri ve kit");
        Check(Skin::On(), Format("kit yüklendi ({0} doku)", Skin::LoadedCount()));
        // The factors are static and would outlast this run, hence they are set through undo.
        if (UI::ZelkUiText::Pseudo())    // the game's own texts are as long in another language, too
            for (float* stretch :
                 {&UI::ZelkW5DepotUi::TextStretch, &UI::ZelkW5FriendUi::TextStretch, &UI::ZelkW5MailUi::TextStretch,
                  &UI::ZelkW5RankUi::TextStretch, &UI::ZelkW5SystemMenuUi::TextStretch})
                undo.Set(*stretch, 0.4f);
        co_await TezgahStep::PlayThem(*this, SkinPage::First, SkinPage::Last, "-zelkU1Pencere");
    }
};

const Scenario::Entry<ZelkU1KitShots> u1KitShots({.Switch = "-zelkU1KitShots",
                                                  .Tag = "[U1-KIT]",
                                                  .Kind = ScenarioKind::Offline,
                                                  .World = {.Level = 49,
                                                            .Hp = 17693,
                                                            .Mp = 6100,
                                                            .ExpFraction = 0.3615f,
                                                            .Crid = 2129457665,
                                                            .GlobalId = 900772,
                                                            .CameraDistance = 18,
                                                            .Detail = "çevrimdışı U1 kit"},
                                                  .Form = ReportForm::Lines,
                                                  .Files = "u1kit_",
                                                  .Folder = "u1kit"});

}

// A missing or inactive window ends the checks at once, because the rest measures it. After that
// each check reports on its own and the next still runs. Default fields of Look switch checks off:
// a Size.X of 0 accepts any size, and an empty Legacy skips the old window. Centring is checked
// unless it is turned off.
void SkinPage::CheckLook(const std::string& what, const Look& look)
{
    if (!look.Window || !look.Window->MyNode().Active())
        return Fail(what + ": pencere açık değil");
    const Rect place = Judges::ScreenRect(look.Window);
    // The size is in the window's own units, so it can be compared with constants such as Medium,
    // whereas the place is measured on the screen.
    const Vec2 size{look.Window->Width(), look.Window->Height()}, middle = place.Center();
    Check(look.IsDressed, what + ": kit v2 giydirildi");
    // Half a unit of play: for a wanted width of 900, 899.6 passes and 899.5 fails.
    if (look.Size.X > 0)
        Check(std::abs(size.X - look.Size.X) < 0.5f && std::abs(size.Y - look.Size.Y) < 0.5f,
              Format("{0}: boy ({1:0}×{2:0})", what, size.X, size.Y));
    if (look.IsCentred)
        Check(IsCentred(look.Window), Format("{0}: ekran ortasında ({1:0},{2:0})", what, middle.X, middle.Y));
    Check(Judges::IsOnScreen(look.Window, 0.5f), Format("{0}: ekranın içinde ({1:0}×{2:0})", what, place.Width, place.Height));
    // The old window may stay active as long as it can't be noticed: its group has alpha 0 and
    // lets the pointer through. Without a group the check fails.
    if (look.Legacy) {
        const auto group = look.Legacy->MyNode().Find<Engine::Ui::Group>();
        Check(group && group->Alpha() == 0 && !group->BlocksPointer(), what + ": eski pencere gizli (α 0, tık yok)");
    }
}

// Allows less than 2 pixels on each axis. On a screen 1920 wide the middle has to lie between 958
// and 962.
bool SkinPage::IsCentred(const Ref<Box>& box) const
{
    const Vec2 middle = Judges::ScreenRect(box).Center();
    return std::abs(middle.X - float(width) / 2) < 2 && std::abs(middle.Y - float(height) / 2) < 2;
}

void SkinPage::CheckReading(const std::string& what, const Ref<Box>& panel, float least)
{
    if (!panel)
        return Fail(what + " sayfa yok");
    const std::shared_ptr<Engine::Ui::Font> kit[] = {Skin::BodyFont(), Skin::BoldFont(), Skin::CaptionFont(), Skin::TitleFont()};
    size_t all = 0;
    std::vector<std::string> foreign;
    // Only labels that can be seen count; hidden ones affect neither the total nor the share of
    // foreign fonts.
    for (const Ref<Label>& label : panel->MyNode().All<Label>())
        if (Judges::IsSeen(*label)) {
            all++;
            if (std::ranges::count(kit, label->Style().Font) == 0)
                foreign.push_back(label->MyNode().Name + "«" + Judges::Shown(*label) + "»");
        }
    // At most a fifth may use other fonts, written without a division so that a panel with no
    // labels passes. Of 10 labels, 2 foreign ones pass (20 <= 20) and 3 fail (30 > 20).
    const bool isMost = foreign.size() * 10 <= all * 2;
    Check(isMost, Format("{0} yazıların çoğu kit yazı tipinde ({1}/{2})", what, all - foreign.size(), all)
                      + (isMost ? "" : Judges::Named(foreign)));
    CheckTexts(*panel, what);
    constexpr float rounding = 0.05f;
    const Judges::Texts texts = Judges::TextsIn(*panel);
    // Turns the drawn size back into layout units, so that one limit holds at every resolution. At
    // 1.5 pixels per unit, letters of 19.5 pixels count as 13. The rounding lets 12.95 still pass
    // for a limit of 13.
    const float smallest = texts.Smallest / UI::ZelkW5Scale::PxPerRef(float(height));
    Check(smallest >= least - rounding,
          Format("{0} çizilen boy {1} altında yazı yok ({2:0.0}, {3})", what, least, smallest, texts.SmallestIs));
}

// The message gives the left and right edges of both boxes, which shows by how much they overlap
// sideways.
void SkinPage::CheckBeside(const std::string& what, const Ref<Box>& a, const Ref<Box>& b)
{
    const Rect left = Judges::ScreenRect(a), right = Judges::ScreenRect(b);
    Check(a && b && Judges::AreClear(left, right),
          Format("{0} ({1:0}-{2:0}) ile ({3:0}-{4:0}) örtüşmüyor", what, left.X, left.Right(), right.X, right.Right()));
}

// Each part is reported by its own name. A missing part fails before it is measured.
void SkinPage::CheckInside(const std::string& what, const Ref<Box>& window,
                           std::initializer_list<std::pair<const char*, Ref<Box>>> parts)
{
    for (const auto& [name, part] : parts)
        Check(part && Judges::IsInside(Judges::ScreenRect(part), Judges::ScreenRect(window), 0.5f),
              Format("{0}: {1} pencerenin içinde", what, name));
}

// The first three have only Toggle to close them here, which would open a shut window, so each is
// asked first whether it is open. Windows that aren't built are passed over.
void SkinPage::CloseOthers() const
{
    UI::ZelkGameUi& ui = *client->ui;
    if (ui.Quests && ui.Quests->Open())
        ui.Quests->Toggle();
    if (ui.WorldMap && ui.WorldMap->Open())
        ui.WorldMap->Toggle();
    if (ui.Skills && ui.Skills->Open())
        ui.Skills->Toggle();
    if (ui.Items)
        ui.Items->CloseAll();
}

/// Stacks of 25 among them, row by row.
void SkinPage::FillBag(int32_t count) const
{
    constexpr int32_t columns = 8;
    // Item i goes to column i % 8 and row i / 8, so item 9 lands in column 1 of row 1. Items 1, 5,
    // 9 and so on are the stacks of 25. Where no kind is found the cell stays empty and the later
    // items keep their places.
    for (int32_t i = 0; i < count; i++)
        if (const Items::ZelkItemDef* kind = AnyIcon(size_t(i)))
            Put(kind->Id, {Items::ZelkPanels::Bag, i % columns, i / columns}, 8100 + uint32_t(i), i % 4 == 1 ? 25 : 1);
    // Once, after all items are in.
    RedrawBag();
}

}
