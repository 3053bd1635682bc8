/*
 * Feeds server commands to the client and checks which window, tab or balloon answers them.
 * ServerPanels opens the bag and the forge by panel number, then runs ServerGuides for the
 * balloons and CarriedObject for the carry icon. It closes the bag before handing over, because
 * the guide message has to open it again by itself. The checks wait some frames or part of a
 * second after an action, so that the interface can catch up before its state is read.
 */
#include "SelfTests/Windows/ZelkW5WinTest.h"

#include "Features/Forge/ZelkZtl.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Hud/ZelkW5CarryIcon.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Services/ZelkW5ServerPanels.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::NoPara;
using Protocol::Game::ArchiveExtensions::Pack;
using UI::ZelkW5GuideBalloon;
using UI::ZelkW5ServerPanels;
using UI::ZelkNoticeOut::T;
using namespace Protocol::Game::FmiCmd;

namespace {

// First argument of the open-panel message. 1 and 2 both stand for the bag, on tab 0 and tab 1; 16
// and 19 both stand for the forge, on its refine and checkup tabs.
constexpr uint16_t PanelBag = 1, PanelSpecial = 2, PanelForge = 16, PanelForgeCheckup = 19;

}

/// Windows that the server opens by a message.
Routine ZelkW5WinTest::ServerPanels()
{
    UI::ZelkBagUi& bag = *Ui().Items;
    const auto& tabs = Win<UI::ZelkW5BagWin>()->Tabs;
    // Starts from a closed bag, so that an open one below must come from the message.
    bag.CloseAll();
    co_await Frames(1);
    Feed(FMI_STOC_OPEN_PLAYER_PANEL, PanelBag, NoPara, NoPara);
    co_await Frames(3);
    Check(bag.BagOpen() && tabs->Selected == 0, Format("13523 {{1}}: çanta açıldı, sekme {0} (SV49 #5)", tabs->Selected));
    // Sent while the bag is still open: the message has to change the tab without toggling the bag
    // shut.
    Feed(FMI_STOC_OPEN_PLAYER_PANEL, PanelSpecial, NoPara, NoPara);
    co_await Frames(2);
    Check(bag.BagOpen() && tabs->Selected == 1, Format("13523 {{2}}: açık çanta özel sekmede {0}", tabs->Selected));
    tabs->Select(0);
    bag.CloseAll();
    co_await Frames(1);

    UI::ZelkZtlUi& forge = *Ui().Ztl;
    Feed(FMI_STOC_OPEN_PLAYER_PANEL, PanelForgeCheckup, NoPara, NoPara);
    co_await Seconds(0.4f);
    // If this flag is false, the message must leave the forge closed; otherwise the forge must
    // open on the checkup tab. The panel 16 step runs only in the second case, since it needs an
    // open forge.
    const bool isGated = UI::ZelkZtlUi::RefMod()->WindowFlag() == false;
    Check(isGated ? !forge.Open() : forge.Open() && forge.Tab == UI::ZelkZtlUi::TabCheckup,
          Format("13523 {{19}}: ZTL {0}, sekme {1}{2} (SV49 #6)", forge.Open() ? "açık" : "kapalı", forge.Tab,
                 isGated ? " (bayrak 3 yok → 81112, orijinal kapı)" : ""));
    if (!isGated) {
        co_await Shot("_ztl_sunucu");
        // With the forge already open, panel 16 works as a toggle: the window closes, yet its tab
        // still changes to refine.
        Feed(FMI_STOC_OPEN_PLAYER_PANEL, PanelForge, NoPara, NoPara);
        co_await Seconds(0.4f);
        Check(!forge.Open() && forge.Tab == UI::ZelkZtlUi::TabRefine,
              Format("13523 {{16}} açıkken: GlbShowZunTianLu aç/kapa → kapandı ({0}), sekme {1} (SV49 #12)", forge.Open(),
                     forge.Tab));
    }
    // Still open here means that a check above failed; closing it keeps the forge out of the
    // balloon checks.
    if (forge.Open())
        forge.CloseWindow();
    bag.CloseAll();
    co_await Frames(1);
    co_await ServerGuides();
    co_await CarriedObject();
}

/// Balloons that point at something in the bag.
Routine ZelkW5WinTest::ServerGuides()
{
    constexpr uint32_t mountText = 67270, bagText = 66475, lifeText = 67062;
    const auto items = Inventory().Search(Items::ZelkPanels::Bag);
    if (items.empty())
        co_return Fail("çantada eşya yok — rehber denetimleri yapılamadı");
    // Takes the smallest X, then the smallest Y, so the choice doesn't hang on the order of the
    // search result: of (1,0) and (0,5) it picks (0,5). The empty case has to return first,
    // because the iterator is dereferenced at once.
    const Items::ItemPtr item = *std::ranges::min_element(items, {}, [](const auto& one) { return std::pair(one->X, one->Y); });
    const auto* const panels = Win<ZelkW5ServerPanels>();
    int32_t closed = -2;
    const auto heard = ZelkW5GuideBalloon::Closed.Subscribe([&](int32_t data) { closed = data; });
    const auto balloon = [] { return ZelkW5GuideBalloon::Current; };
    // Asks for the current balloon at each call, so one lambda serves for the different balloons
    // shown below. Text and data must both match, which tells a new balloon from the one it
    // replaced.
    const auto shows = [=](uint32_t text, int32_t data) {
        return balloon() && balloon()->IsShown() && balloon()->Text() == T(text) && balloon()->Data() == data;
    };

    Feed(13871, 0, NoPara, NoPara, Pack(item->ExcelId));
    co_await Frames(6);
    // Found through the item's own panel and position, so comparing it with the target proves that
    // the balloon points at this very item.
    const Ref<Box> slot = Win<UI::ZelkW5BagWin>()->SlotOf(Ui().Items->FindCell(item->Panel, item->X, item->Y));
    Check(Ui().Items->BagOpen() && shows(mountText, ZelkW5ServerPanels::DataHorse) && balloon()->Target() == slot,
          "13871: çanta yeniden açıldı, 67270 balonu kamçının hücresinde (" + panels->LastGuide + ") (SV49 #1, BN KARAR 5)");
    if (balloon() && balloon()->IsShown()) {
        const Rect box = Judges::ScreenRect(balloon()->BoxRect()), cell = Judges::ScreenRect(slot);
        // Y grows upwards, so cell.Y is the lower edge of the cell. The balloon may overlap it by
        // 2: with the edge at 300, a top of 302 passes and 303 fails.
        Check(box.Top() <= cell.Y + 2 && box.X <= cell.Center().X,
              "balon hücrenin altında, ok solda (TIP_DIR_LEFT_UP): balon " + Judges::Text(box) + ", hücre " + Judges::Text(cell));
        Check(Ui().IsOverUi(box.Center()),
              Format("balon kutusu dünya tıklamasını keser ({0:0}, {1:0})", box.Center().X, box.Center().Y));
    }
    co_await Shot("_rehber_binek");
    ZelkW5GuideBalloon::Show(slot, {.text = T(lifeText), .hint = ZelkW5GuideBalloon::Hint::BloodBar, .data = 99});
    co_await Frames(2);
    Check(shows(lifeText, 99), "balon: kan çubuğu ipucu resmi (ENUM_TIP_BLOOD_BAR)");
    co_await Shot("_rehber_kan_cubugu");
    ZelkW5GuideBalloon::Show(slot,
                             {.text = T(mountText), .hint = ZelkW5GuideBalloon::Hint::RightClick, .data = 7, .pulse = true});
    co_await Frames(1);
    // Reset once the new balloon is up, so that a report caused by replacing the old one can't
    // count. Hide() then has to turn -2 into 7.
    closed = -2;
    ZelkW5GuideBalloon::Hide();
    co_await Frames(1);
    Check(closed == 7 && !balloon()->IsShown(), Format("X / Hide: balon kapandı, Closed({0})", closed));

    Inventory().StartBagExtendGuide(item->ExcelId);
    co_await Frames(6);
    Check(shows(bagText, ZelkW5ServerPanels::DataBagExtend), "13211: 66475 balonu (" + panels->LastGuide + ") (SV49 #13)");
    // The balloon isn't hidden by hand here; closing the bag that holds its target must take it
    // away.
    Ui().Items->CloseAll();
    co_await Frames(2);
    Check(!balloon()->IsShown(), "çanta kapanınca balon gider");
}

Routine ZelkW5WinTest::CarriedObject()
{
    const Ref<UI::ZelkW5CarryIcon> icon = UI::ZelkW5CarryIcon::Instance;
    Check(icon && !icon->Shown() && Game::ZelkRide::CarryIconBuilt,
          Format("taşıma simgesi kurulu, taşımazken gizli; binek tuşu taşırken bir şey yapmaz (CarryIconBuilt {0})",
                 Game::ZelkRide::CarryIconBuilt));
    if (!icon || Inventory().Bag().empty())
        co_return;
    const int32_t item = Inventory().Bag().front()->ExcelId;
    // Forces the icon up although nothing is being carried, which is why the right click below
    // must end with a reason in LastWhy.
    icon->TestShow(item);
    co_await Frames(2);
    const Engine::Vec2 at = Judges::ScreenRect(icon->Rect()).Center();
    constexpr float fromCentre = 100;
    // The offset of 100 is in reference pixels and scales with the screen height. At a width of
    // 1920 and a scale of 1.5 the centre belongs at 960 + 150 = 1110, and must be less than 4
    // pixels off.
    Check(icon->Shown() && icon->ShownItem == item && Ui().IsOverUi(at)
              && std::abs(at.X - float(width) / 2 - fromCentre * UI::ZelkW5Scale::PxPerRef(float(height))) < 4,
          Format("taşıma simgesi ekran ortasının 100 px sağında ({0:0}, {1:0}), eşya simgesi, dünya tıklaması geçmez "
                 "(WINDOW_POS_TYPE_HEADCENTER)",
                 at.X, at.Y));
    co_await Shot("_tasima_simgesi");
    icon->RightClick();
    co_await Frames(1);
    Check(!icon->Shown() && !icon->LastWhy.empty(),
          "sağ tık → PutDown (taşımıyor: «" + icon->LastWhy + "», gönderim yok), simge gizlendi");
}

}
