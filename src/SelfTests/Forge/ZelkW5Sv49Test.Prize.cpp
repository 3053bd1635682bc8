/*
 * Follows the prize for being online from the request in the system menu to the claim, with a
 * clock that moves just when told to. Two made items fill its cells, then the window is checked
 * for its countdown, its place above the cast bar, dragging, and the change between full window
 * and short bar. The claim is tried before and after the minute is over. Last, the prize is closed
 * by the server's answer and opened again to show that the player's choice of the short bar is
 * kept. That choice is a stored preference, so the old value is put back.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Forge/MadeItems.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Theme.h"

#include <cmath>

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Engine::Routine;
using UI::HudPlaces;
using UI::ZelkW5HudBars;
using UI::ZelkW5OnlinePrizeUi;

/// The prize for being online: its countdown, its place above the action bar, and the badge that it shrinks to.
Routine ZelkW5Sv49Test::OnlinePrize()
{
    constexpr int32_t panel = 45;
    // First parameter of the same command: one value asks about the prize, the other claims it.
    constexpr uint16_t query = 1, claim = 2;
    co_await Built<ZelkW5OnlinePrizeUi>("çevrimiçi ödül penceresi kuruldu (ui_onlinePrizeDlg_withitem / ui_onlinePrizeDlg)",
                                        ZelkW5OnlinePrizeUi::ArtLoaded);
    const auto prize = ZelkW5OnlinePrizeUi::Instance;
    const auto hud = HudPlaces::Instance;
    const auto bars = ZelkW5HudBars::Instance;
    if (!prize || !hud)
        co_return Fail("ödül penceresi ya da arayüz yok");
    // Stands still until the step that adds 61 seconds, so the waits and pictures in between use
    // up none of the minute. Static, so that the hook can read it without a capture.
    static float now = 100;
    Restores kept;
    kept.Set(ZelkW5OnlinePrizeUi::ClockHook, [] { return now; });
    // The capture reads the preference here, before the steps below change it.
    kept.Later([compact = ZelkW5OnlinePrizeUi::PreferCompact()] { ZelkW5OnlinePrizeUi::SetPreferCompact(compact); });
    Records since(*this);
    UI::ZelkW5SystemMenuUi::Instance->ClickOnlinePrizeTemp();
    co_await Frames(1);
    Check(since.Sent(FMI_CTOS_ER_QUERY_ONLINEPRIZE, query) == 1, "ESC menüsü E12 «GİRİŞ ÖDÜLÜ» → 4694 {1}");

    MadeItems items;
    for (const auto& [kind, count] : {std::pair(411000u, 1), {412000u, 50}}) {
        Items::ItemWholeInfo item;
        item.ExcelId = kind;
        item.Panel = panel;
        // Gives the cell: 0 for item 411000 and 1 for item 412000.
        item.X = uint8_t(kind == 412000u);
        item.Count = count;
        items.Put(item);
    }
    // With the short bar preferred, the prize would open as a bar and the window checks would have
    // nothing to look at.
    ZelkW5OnlinePrizeUi::SetPreferCompact(false);
    prize->TestShowItem(1);
    co_await Frames(2);
    // The text is filled in two passes, first its C-style places with 1 minute and 0 seconds, then
    // the markup, so that it compares with what the label shows.
    const std::string time =
        Game::ZelkTexts::Format(UI::ZelkNoticeOut::CFormat(Game::ZelkTexts::Get(prize->TimeText), {1, 0})).Shown();
    // Finds the button by its label, in whichever form is showing. Finding none counts as not
    // claimable.
    const auto canClaim = [&] {
        for (const auto& button : prize->ShownRect()->MyNode().All<UI::ZelkW5Button>())
            if (button->label && button->label->Text() == prize->ClaimLabel())
                return button->button->Usable();
        return false;
    };
    Check(prize->ItemOpen() && !prize->ClaimActive() && !canClaim() && prize->TimeLabel() == time,
          "13523 {45} 1 dk → pencere, «Al» gri, «" + prize->TimeLabel() + "» (11598)");
    Check(
        prize->CellIcons() == 2 && prize->CellView().starts_with("411000×1,412000×50,-"),
        Format("13324 panel 45 (2 eşya) → hücrelerde {0} simge «{1}» (Refresh :332-344)", prize->CellIcons(), prize->CellView()));
    const std::string claimWord = Game::ZelkTexts::Format(Game::ZelkTexts::Get(18513)).Shown();
    Check(UI::ZelkW5Ui::Up(prize->ClaimLabel()) == UI::ZelkW5Ui::Up(claimWord),
          "W5 düğme «" + prize->ClaimLabel() + "» (TxtRes 18513, resim yazısı «AL»)");
    const Vec2 chest = prize->ChestSize();
    Check(chest == Vec2{51, 49}, Format("sandık çizimi doğal boyda {0}×{1} (ui_onlinePrizeBaoxiang 51×49)", chest.X, chest.Y));

    const auto isAboveCast = [&] {    // also while nothing is cast
        const Engine::Rect shown = Judges::ScreenRect(prize->ShownRect());
        // Screen pixels per layout pixel, since the gap of 8 is in layout units: at a scale of 1.5
        // the edges must be 12 screen pixels apart.
        const float scale = shown.Height / prize->ShownRect()->Height();
        return std::abs(shown.Y - Judges::ScreenRect(hud->CastRect()).Top() - 8 * scale) < 2
               && shown.Center().X > float(width) / 2;
    };
    const bool second = hud->Bar2Rect()->MyNode().Active();
    Check(isAboveCast(), Format("yer: pencerenin altı döküm çubuğunun yerinin 8 px üstünde ({0:0} / {1:0})",
                                Judges::ScreenRect(prize->ShownRect()).Y, Judges::ScreenRect(hud->CastRect()).Top()));
    // Flips the second bar whichever way it stood, and the later call puts it back. The place must
    // hold in both states.
    bars->SetBar2Open(!second);
    co_await Frames(2);
    Check(isAboveCast(), "ikinci çubuk açılıp kapanınca yerinde kalır");
    bars->SetBar2Open(second);
    co_await Frames(2);
    const Vec2 before = prize->ShownRect()->Position();
    prize->DragBy({-120, 200});
    co_await Frames(2);
    Check(prize->Moved() && (prize->ShownRect()->Position() - before - Vec2{-120, 200}).Length() < 1,
          Format("sürükleme (SetScreenMoveRange): ({0:0}, {1:0}) → ({2:0}, {3:0}), yerleşim durdu", before.X, before.Y,
                 prize->ShownRect()->Position().X, prize->ShownRect()->Position().Y));
    co_await Shot("cevrimici_odul_surukle");
    // The bar comes first so that the loop ends with the full window. Showing the prize again also
    // drops the dragged position, which is checked after the loop.
    for (const bool toBar : {true, false}) {
        prize->Swap(toBar);
        co_await Frames(1);
        Check(prize->BarOpen() == toBar && prize->ItemOpen() != toBar, toBar ? "bn_up → kısa çubuk" : "bn_down → eşyalı pencere");
        const std::string seen = Eyes::Read(prize->ShownRect()->MyNode());
        Check(Base::Contains(seen, "00:5") || Base::Contains(seen, "01:00"), "kalan süre görünür «" + seen + "»");
        co_await Shot(toBar ? "cevrimici_odul_cubuk" : "cevrimici_odul");
    }
    Check(!prize->Moved() && isAboveCast(), "yeniden gösterim → yerine döndü");

    since.Mark();
    prize->Claim();
    Check(since.Sent(FMI_CTOS_ER_QUERY_ONLINEPRIZE, claim) == 0, "süre dolmadan «Al» → gönderim yok");
    // One second more than the minute, so the countdown has run out and stops at 00:00.
    now += 61;
    co_await Frames(2);
    Check(prize->ClaimActive() && canClaim() && Base::Contains(prize->TimeLabel(), "00:00"),
          "süre doldu → «Al» etkin, «" + prize->TimeLabel() + "»");
    prize->Claim();
    Check(since.Sent(FMI_CTOS_ER_QUERY_ONLINEPRIZE, claim) == 1, "«Al» → 4694 {2}");

    prize->Swap(true);
    Feed(FMI_STOC_ER_QUERY_ONLINEPRIZE_RETURN, 0, 0, 0);
    co_await Frames(1);
    // Kept in a variable because the next message opens the prize again before the check is made.
    const bool closed = !prize->Open();
    Feed(FMI_STOC_OPEN_PLAYER_PANEL, panel, Protocol::Game::NoPara, Protocol::Game::NoPara,
         Protocol::Game::ScriptMessages::U32s({1}));
    co_await Frames(2);
    Check(closed, "13859 {0,0,0} → ikisi de kapandı");
    Check(prize->BarOpen() && !prize->ItemOpen(), "U1: oyuncu küçülttü → sonraki 13523 kısa çubuğu açar");
    // Closes the reopened prize, so that it isn't left on the screen.
    Feed(FMI_STOC_ER_QUERY_ONLINEPRIZE_RETURN, 0, 0, 0);
    co_await Frames(1);
}

}
