#include "Engine/Ui/Box.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "SelfTests/Forge/MadeItems.h"
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Engine::Routine;
using UI::ZelkW5Hud;
using UI::ZelkW5OnlinePrizeUi;
using Self = ZelkW5Sv49Test;

/// The prize for being online: its countdown, its place above the action bar, and the badge that it shrinks to.
Routine Self::OnlinePrize()
{
    constexpr int32_t panel = 45;
    constexpr uint16_t query = 1, claim = 2;
    co_await Built<ZelkW5OnlinePrizeUi>("çevrimiçi ödül penceresi kuruldu");
    const auto prize = ZelkW5OnlinePrizeUi::Instance;
    const auto hud = ZelkW5Hud::Instance;
    if (!prize || !hud)
        co_return Fail("ödül penceresi ya da arayüz yok");
    static float now = 100;
    Restores kept;
    kept.Set(ZelkW5OnlinePrizeUi::ClockHook, [] { return now; });
    kept.Later([compact = ZelkW5OnlinePrizeUi::PreferCompact()] { ZelkW5OnlinePrizeUi::SetPreferCompact(compact); });
    Records since(*this);
    UI::ZelkW5SystemMenuUi::Instance->ClickOnlinePrizeTemp();
    co_await Frames(1);
    Check(since.Sent(FMI_CTOS_ER_QUERY_ONLINEPRIZE, query) == 1, "ESC menüsü «GİRİŞ ÖDÜLÜ» → 4694 {1}");

    MadeItems items;
    for (const auto& [kind, count] : {std::pair(411000u, 1), {412000u, 50}}) {
        Items::ItemWholeInfo item;
        item.ExcelId = kind;
        item.Panel = panel;
        item.X = uint8_t(kind == 412000u);
        item.Count = count;
        items.Put(item);
    }
    ZelkW5OnlinePrizeUi::SetPreferCompact(false);
    prize->TestShowItem(1);
    co_await Frames(2);
    const std::string time =
        Game::ZelkTexts::Format(UI::ZelkNoticeOut::CFormat(Game::ZelkTexts::Get(prize->TimeText), {1, 0})).Shown();
    Check(prize->ItemOpen() && !prize->ClaimActive() && prize->TimeLabel() == time,
          "1 dk → pencere, «Al» gri, «" + prize->TimeLabel() + "»");
    Check(prize->CellIcons() == 2 && prize->CellView().starts_with("411000×1,412000×50,-"),
          Format("{0} simge «{1}»", prize->CellIcons(), prize->CellView()));

    const auto isAbove = [&](const Engine::Ref<Engine::Ui::Box>& bar) {
        const Engine::Rect shown = Judges::ScreenRect(prize->ShownRect()), below = Judges::ScreenRect(bar);
        const float gap = shown.Y - below.Top();
        return gap > -1 && gap < 40;
    };
    const bool second = hud->Bar2Rect()->MyNode().Active();
    Check(isAbove(second ? hud->Bar2Rect() : hud->BarRect()),
          "pencere çubuğun hemen üstünde: " + Judges::Text(Judges::ScreenRect(prize->ShownRect())));
    hud->SetBar2Open(!second);
    co_await Frames(2);
    Check(isAbove(second ? hud->BarRect() : hud->Bar2Rect()),
          Format("ikinci çubuk {0} → pencere onu izledi", second ? "kapandı" : "açıldı"));
    hud->SetBar2Open(second);
    co_await Frames(2);
    const Vec2 before = prize->ShownRect()->Position();
    prize->DragBy({-120, 200});
    co_await Frames(2);
    Check(prize->Moved() && (prize->ShownRect()->Position() - before - Vec2{-120, 200}).Length() < 1,
          "sürüklenen pencere yerinde kalır");
    for (const bool toBar : {true, false}) {
        prize->Swap(toBar);
        co_await Frames(1);
        Check(prize->BarOpen() == toBar && prize->ItemOpen() != toBar, toBar ? "küçült → rozet" : "büyüt → eşyalı pencere");
        co_await Shot(toBar ? "cevrimici_odul_cubuk" : "cevrimici_odul");
    }
    Check(!prize->Moved() && isAbove(second ? hud->Bar2Rect() : hud->BarRect()), "yeniden gösterim → çubuğun üstüne döndü");

    since.Mark();
    prize->Claim();
    Check(since.Sent(FMI_CTOS_ER_QUERY_ONLINEPRIZE, claim) == 0, "süre dolmadan «Al» → gönderim yok");
    now += 61;
    co_await Frames(2);
    Check(prize->ClaimActive() && Base::Contains(prize->TimeLabel(), "00:00"),
          "süre doldu → «Al» etkin, «" + prize->TimeLabel() + "»");
    prize->Claim();
    Check(since.Sent(FMI_CTOS_ER_QUERY_ONLINEPRIZE, claim) == 1, "«Al» → 4694 {2}");

    prize->Swap(true);
    Feed(FMI_STOC_ER_QUERY_ONLINEPRIZE_RETURN, 0, 0, 0);
    co_await Frames(1);
    const bool closed = !prize->Open();
    Feed(FMI_STOC_OPEN_PLAYER_PANEL, panel, Protocol::Game::NoPara, Protocol::Game::NoPara,
         Protocol::Game::ScriptMessages::U32s({1}));
    co_await Frames(2);
    Check(closed && prize->BarOpen() && !prize->ItemOpen(),
          "13859 → kapandı; oyuncu küçülttüyse sonraki ödül rozet olarak gelir");
    Feed(FMI_STOC_ER_QUERY_ONLINEPRIZE_RETURN, 0, 0, 0);
    co_await Frames(1);
}

}
