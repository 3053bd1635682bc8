// The buttons of the HUD, and what they open.

#include "SelfTests/Milestones/ZelkM4AutoTest.h"

#include "Engine/Ui/Button.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Start/ZelkFeatures.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Judges.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkKindredUi.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/Trade/ZelkRepairBar.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkMsgBallUi;
using UI::ZelkW5AssistantUi;
using UI::ZelkW5OnlinePrizeUi;
using UI::ZelkW5SystemMenuUi;

// The level comes first, as the assistant depends on it. MakeRoom stands directly before
// OnlinePrize, so that no other part can fill the cells it has freed.
Routine ZelkM4AutoTest::HudButtons()
{
    co_await EnsureLevel(20);    // the assistant's
    co_await TargetFrame();
    co_await OpenAll();
    co_await WorldMap();
    co_await Settings();
    co_await Smith();
    co_await Assistant();
    co_await MakeRoom();
    co_await OnlinePrize();
}

Routine ZelkM4AutoTest::TargetFrame()
{
    constexpr int32_t watched = 60;
    const auto& frame = Ui().MainHud->Target;
    int32_t shown = 0;
    // Looks at each of 60 frames in turn instead of once, so that a target frame which flickers
    // for a single one is caught. It starts from 0 at each call, and it writes to `shown` by
    // reference, so it has to be awaited while this routine's locals live.
    const auto watch = [&]() -> Routine {
        shown = 0;
        // The loop's last part waits for the next frame, so each round adds 0 or 1 for a different
        // one.
        for (int32_t i = 0; i < watched; i++, co_await Engine::NextFrame())
            shown += frame->MyNode().Active();
    };
    // An empty target clears the selection, so the first watch doesn't depend on what was chosen
    // before.
    client->combat->SelectTarget({});
    co_await Seconds(0.3);
    co_await watch();
    Check(shown == 0, Format("hedef yokken hedef çerçevesi 60 karede {0} kez görünür (0 olmalı)", shown));
    const Npc monster = NearestMonster();
    // Having no monster nearby says nothing about the target frame, so the second half is skipped
    // and not failed.
    if (!monster)
        co_return Skip("hedefli kare denetimi", "yakında canavar yok");
    client->combat->SelectTarget(monster);
    co_await Seconds(0.3);
    co_await watch();
    // Must be visible in all 60 frames. The message gives the difference: 58 visible ones are
    // reported as 2 hidden.
    Check(shown == watched, Format("hedef '{0}' seçiliyken hedef çerçevesi 60 karede {1} kez gizli (0 olmalı)",
                                   monster->displayName, watched - shown));
    client->combat->SelectTarget({});
}

/// Each button opens its window, or says why it can't.
Routine ZelkM4AutoTest::OpenAll()
{
    constexpr double mallAnswers = 4;
    UI::ZelkGameUi& ui = Ui();
    const Ref<UI::ZelkUiWindow>&bar = ui.MainHud->QuickBar, &radar = ui.MainHud->Radar;
    // Makes the row for the usual case, a window with Open and Toggle. The window is captured by
    // copy, because both functions are called long after this one has returned.
    const auto of = [](const auto& window, const Ref<UI::ZelkUiWindow>& where, const char* control, const char* name) {
        return HudButton{where, control, name, [window] { return window->Open(); }, [window] { window->Toggle(); }};
    };
    // Some buttons have more than one right answer. The mall may show its other skin, the guild
    // button may raise a message box for a character without a guild, and the forge may be
    // switched off by its flag. The arena button counts when it has left a note and the dungeon
    // window stays closed.
    std::vector<HudButton> buttons = {
        of(ui.Skills, bar, "BN_FUNC_3", "beceriler"),
        of(ui.Quests, bar, "BN_FUNC_5", "görevler"),
        of(ui.SystemMenu, bar, "BN_FUNC_12", "sistem menüsü"),
        {bar, "BN_FUNC_6", "mağaza", [&] { return ui.Mall->Open() || (ui.Mall->SkinShown && ui.Mall->SkinShown()); },
         [&] { ui.Mall->Toggle(); }},
        {bar, "BN_FUNC_8", "lonca",
         [&] { return ui.Guild->Open() || (!Modules().Guild->InGuild() && ZelkMsgBallUi::ModalOpen()); },
         [&] { ui.Guild->Open() ? ui.Guild->Toggle() : void(ZelkMsgBallUi::EscCancel()); }},
        of(ui.Friends, bar, "BN_FUNC_9", "arkadaşlar"),
        {bar, "BN_FUNC_11", "tanrı ocağı", [&] { return ui.Ztl->Open() || Modules().Ztl->WindowFlag() == false; },
         [&] {
             // Toggled only if open. The button may have been accepted without a window, and a
             // toggle would then open one over the next buttons.
             if (ui.Ztl->Open())
                 ui.Ztl->Toggle();
         }},
        of(ui.Rank, radar, "bn_bang", "sıralama"),
        of(UI::ZelkW5AchievementUi::Instance, radar, "BN_ACHIEVE", "başarımlar"),
        {radar, "BN_ZhuShou", "yardımcı", [] { return ZelkW5AssistantUi::Instance->Open(); },
         [] { ZelkW5AssistantUi::Instance->Show(false); }},
        {radar, "BN_BATTLE", "arena kaydı", [&] { return !ui.LastRadarBattle.empty() && !ui.Dungeon->Open(); }, [] {}},
        of(ui.WorldMap, radar, "Bn_Open_big_map", "dünya haritası")};
    // Belongs to a feature that can be off, so the total in the report varies with it.
    if (Game::ZelkFeatures::Kindred())
        buttons.push_back(of(ui.Kindred, radar, "bn_jia", "aile"));

    std::vector<std::string> closed;
    for (const HudButton& row : buttons) {
        Press(row.Window, row.Control);
        co_await Frames(1);
        // Only the mall is given time to answer, up to `mallAnswers`. The others have to be open
        // after one frame.
        if (row.Name == std::string_view("mağaza"))
            co_await Engine::Routine(Await(row.IsOpen, mallAnswers));
        // The failures are collected by name, and the round goes on, so one check at the end tells
        // about all buttons. What did open is closed before the next press.
        if (!row.IsOpen())
            closed.push_back(row.Name);
        else
            row.Close();
        co_await Frames(1);
    }
    Check(closed.empty(), Format("fareyle erişim: {0}/{1} düğme pencereyi açtı{2}", buttons.size() - closed.size(),
                                 buttons.size(), Judges::Named(closed)));
}

Routine ZelkM4AutoTest::WorldMap()
{
    UI::ZelkWorldMapUi& map = *Ui().WorldMap;
    map.Toggle();
    co_await Frames(1);
    Check(map.HasMap(), "dünya haritası resmi (" + client->MapName + ")");
    co_await Shot("dunya_haritasi");
    const Vec2 start = Here();
    // The target lies 15 to the side on X. Accepting the walk isn't enough: after two seconds the
    // straight distance from the start must be over 2, so a walk from X 400 to 403 passes.
    const bool walks = map.GoTo(start.X + 15, start.Y);
    co_await Seconds(2);
    const float way = (Here() - start).Length();
    Check(walks && way > 2, Format("haritaya tıkla → yürü: '{0}', {1:0.0} m", map.LastGo, way));
    map.Toggle();
}

Routine ZelkM4AutoTest::Settings()
{
    const auto menu = ZelkW5SystemMenuUi::Instance;
    const auto settings = UI::ZelkW5SettingsUi::Instance;
    if (!menu || !settings)
        co_return Fail("W5 ESC menüsü / ayarlar kurulmadı");
    Ui().SystemMenu->Toggle();
    co_await Frames(2);
    menu->ButtonNamed("BN_SheZhi")->button->Press();
    co_await Seconds(0.4);
    // The older window's object says that settings are open, while its own node must stay
    // inactive. It is the newer window that is shown, on its view tab.
    Check(Ui().Settings->Open() && !Ui().SystemMenu->Open() && settings->Tab == settings->TabView
              && !Ui().Settings->Win->MyNode().Active(),
          "sistem menüsü → Ayarlar (W5, «Görüntü» sekmesi)");
    co_await Shot("sistem_ayar");
    // Leaves by ESC, so nothing chosen there is kept.
    settings->PressEsc();
    co_await Frames(1);
    Check(!Ui().Settings->Open(), "ayarlar kapandı (kaydetmeden)");
}

Routine ZelkM4AutoTest::Smith()
{
    Chat(".shop 514 0");
    co_await WaitFor([this] { return Ui().Shop->Open(); }, 8, "demirci dükkânı");
    co_await Seconds(0.6);
    const Ref<UI::ZelkRepairBar> bar = UI::ZelkRepairBar::Instance;
    Check(bar && bar->RepairShown(), "demirci açıkken onarım düğmeleri görünüyor");
    co_await Shot("demirci");
    // A missing bar has already failed the check above. Only the repair is left out then, and the
    // shop is still closed below.
    if (bar) {
        bar->Do(Zelk::Repair::ZelkRepairKind::All);
        // Accepts a question if one is pending. Whether there was one isn't checked, as the result
        // text below is what counts.
        ZelkMsgBallUi::AnswerPending(true);
        co_await Await([&] { return !bar->LastResult.empty(); }, 5);
        Check(!bar->LastResult.empty(), "Hepsini onar → '" + bar->LastResult + "'");
    }
    Bag().CloseShop();
    co_await WaitFor([this] { return !Ui().Shop->Open(); }, 5, "dükkân kapandı");
}

Routine ZelkM4AutoTest::Assistant()
{
    const auto assistant = ZelkW5AssistantUi::Instance;
    if (!assistant)
        co_return Fail("W5 asistan kurulmadı");
    const Gifts::ZelkGifts& gifts = *Modules().Gift;
    // Clicked only while it is closed, so that an assistant which is already open isn't disturbed.
    if (!assistant->Open())
        assistant->RadarClick();
    co_await WaitFor([&] { return gifts.PerDayKnown; }, 6, "13226 günlük durum");
    co_await Frames(1);
    Check(assistant->Open(),
          Format("asistan açık, 13226 geldi (hediye alındı {0}, maaş alındı {1})", gifts.DailyGiftTaken, gifts.DailyPayTaken));
    // The pay can be taken once a day. A second run on the same day finds the row closed and notes
    // that as a step.
    if (assistant->RowCanPress(assistant->Pay)) {
        assistant->PressRow(assistant->Pay);
        co_await WaitFor([&] { return gifts.DailyPayTaken && ZelkMsgBallUi::ModalOpen(); }, 5,
                         "günlük maaş satırı → 13224, 1089 kutusu");
        Step("günlük maaş: «" + Ui().MsgBalls->LastModal() + "»");
        // The box is dismissed, or it would still be open during the next parts.
        ZelkMsgBallUi::EscCancel();
    } else {
        Step("günlük maaş bugün zaten alınmış");
    }
    co_await Shot("yardimci");
    assistant->Show(false);
    co_await Frames(1);
}

/// In a full bag, as the prize would find no place there.
Routine ZelkM4AutoTest::MakeRoom()
{
    constexpr int32_t filler = 150001, vessel = 490001, enough = 3, bag = Items::ZelkPanels::Bag;
    const auto free = [] { return Bag().FreeBagCells(); };
    // Filled on purpose, so that the prize's room is made from a known state and not from whatever
    // the bag happened to hold.
    Chat(Format(".autoitem doldur {0}", filler));
    co_await WaitFor([&] { return free() == 0; }, 10, "çanta doldu");
    // Goes on until more than three cells are free, with at most 8 deletions, so that a bag which
    // doesn't empty can't keep it here.
    for (int32_t tries = 0; tries < 8 && free() <= enough; tries++) {
        Items::ItemList items = Bag().InPanel(bag);
        // Items of this kind are passed over and so are not deleted. If nothing else is left, the
        // loop ends.
        std::erase_if(items, [](const Items::ItemPtr& item) { return item->ExcelId == vessel; });
        if (items.empty())
            break;
        // Picks the item furthest down, and the one furthest right within its row. Y counts a
        // hundredfold, so X 3, Y 2 (203) comes after X 9, Y 1 (109).
        const auto last =
            *std::ranges::max_element(items, {}, [](const Items::ItemPtr& item) { return item->X + item->Y * 100; });
        // The command deletes by kind and not by cell, so the wait asks for any change in the free
        // cells, not for exactly one more.
        const int32_t before = free(), kind = last->ExcelId;
        Chat(Format(".delitem {0}", kind));
        co_await WaitFor([&] { return free() != before; }, 4, Format(".delitem {0}", kind));
        Step(Format("çantada yer açıldı: .delitem {0} ({1}) → boş {2}", kind, Items::ZelkItemDb::Name(kind), free()));
    }
    Check(free() > enough, Format("çevrimiçi ödülden önce çantada yer: boş açık hücre 0 → {0}", free()));
}

Routine ZelkM4AutoTest::OnlinePrize()
{
    constexpr size_t shownCells = 4;
    constexpr double longestCountdown = 70;
    const auto prize = ZelkW5OnlinePrizeUi::Instance;
    if (!prize || !ZelkW5SystemMenuUi::Instance)
        co_return Fail("W5 çevrimiçi ödül / ESC menüsü kurulmadı");
    Gifts::ZelkGifts& gifts = *Modules().Gift;
    ZelkW5SystemMenuUi::Instance->ClickOnlinePrizeTemp();
    co_await WaitFor([&] { return prize->Open(); }, 5, "çevrimiçi ödül açıldı");
    // The wait alone doesn't end this routine, and everything below measures or uses the open
    // window.
    if (!prize->Open())
        co_return;
    co_await Frames(2);

    const auto hud = UI::HudPlaces::Instance;
    // The window stands above the upper of the two bars, which is the second one whenever it is
    // shown.
    const bool onSecond = hud->Bar2Rect() && hud->Bar2Rect()->MyNode().Active();
    const Engine::Rect face = Judges::ScreenRect(prize->ShownRect()),
                       bar = Judges::ScreenRect(onSecond ? hud->Bar2Rect() : hud->BarRect());
    // The ratio between the height on the screen and the height in the layout turns layout units
    // into pixels: 600 over 500 gives 1.2. The second bar has empty space above its visible edge,
    // which is taken off here.
    const float scale = face.Height / prize->ShownRect()->Height(),
                top = bar.Top() - (onSecond ? scale * UI::ZelkW5Theme::Current().slot2Pad : 0);
    // Y grows upwards here, so face.Y is the window's lower edge. At a scale of 1.2 the gap must
    // be 8 × 1.2 = 9.6 pixels, give or take 2: with the bar's top at 100, about 109.6.
    Check(std::abs(face.Y - top - 8 * scale) < 2,
          Format("çevrimiçi ödül penceresi çubuğun görünür üstünün 8 px üstünde (alt {0:0}, çubuk üstü {1:0})", face.Y, top));
    const auto prizes = gifts.PrizeItems();
    // The window has four cells for prizes: six prizes must give four icons, two must give two. No
    // prize at all fails the check.
    const size_t shown = std::min(prizes.size(), shownCells);
    Check(
        size_t(prize->CellIcons()) == shown && shown > 0,
        Format("ödül hücreleri panel 45'i gösteriyor: {0} simge / {1} eşya «{2}»", prize->CellIcons(), shown, prize->CellView()));
    co_await Shot("cevrimici_odul");

    // The button becomes active after a countdown, hence the long limit.
    co_await WaitFor([&] { return prize->ClaimActive(); }, longestCountdown, "«AL» etkin");
    // Noted before the claim, so that only an answer to this claim ends the wait. What the answer
    // says is reported, not judged.
    const int32_t claims = gifts.PrizeClaimsSeen;
    prize->Claim();
    co_await WaitFor([&] { return gifts.PrizeClaimsSeen > claims; }, 6, "«Al» (4694 {2}) → sunucu yanıtı (13859)");
    Step("ödül: «" + Ui().MsgBalls->LastModal() + "»");
    ZelkMsgBallUi::EscCancel();
}

}
