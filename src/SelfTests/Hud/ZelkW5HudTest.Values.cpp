#include "SelfTests/Hud/ZelkW5HudTest.h"
#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Hud/ZelkW5HudMenu.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/W5Fx/ZelkW5FxFlash.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Ui::Box;
using UI::ZelkW5Hud;
using UI::ZelkW5HudBars;
using UI::ZelkW5HudPlayer;
using UI::ZelkW5HudRadar;
using UI::ZelkW5Slot;

// ---- values

/// The legacy HUD goes on working unseen; both have to say the same.
void ZelkW5HudTest::CheckValues()
{
    const auto same = [this](const std::string& shown, const std::string& wanted, const std::string& what) {
        Check(!shown.empty() && shown == wanted, what);
    };
    const auto near = [this](float shown, float wanted, const std::string& what) {
        Check(std::abs(shown - wanted) < 0.001f, what);
    };
    auto& legacy = Legacy();
    const auto& state = legacy.PlayerState;
    const std::string hp = legacy.HpText(), mp = state->Text("LABEL_MP")->Text(), level = std::to_string(client->combat->Level);
    Check(Hud().LegacyHidden(), "eski pencerelerin görüntüsü gizli (α 0)");
    same(ZelkW5HudPlayer::Instance->NameText(), client->Self->displayName,
         "ad: W5 '" + ZelkW5HudPlayer::Instance->NameText() + "' = eski '" + legacy.NameText() + "'");
    same(legacy.NameText(), client->Self->displayName, "eski ad = " + client->Self->displayName);
    same(ZelkW5HudPlayer::Instance->HpText(), ZelkW5HudPlayer::Spaced(hp),
         "HP metni: W5 '" + ZelkW5HudPlayer::Instance->HpText() + "' = eski '" + hp + "'");
    same(ZelkW5HudPlayer::Instance->MpText(), ZelkW5HudPlayer::Spaced(mp),
         "MP metni: W5 '" + ZelkW5HudPlayer::Instance->MpText() + "' = eski '" + mp + "'");
    near(ZelkW5HudPlayer::Instance->HpFill(), state->Bar("PB_HP")->value,
         Format("HP dolgusu {0:0.00} = {1:0.00}", ZelkW5HudPlayer::Instance->HpFill(), state->Bar("PB_HP")->value));
    same(ZelkW5HudPlayer::Instance->LevelText(), level,
         Format("seviye: W5 {0} = sunucu {1}", ZelkW5HudPlayer::Instance->LevelText(), level));
    same(ZelkW5HudRadar::Instance->ZoneText(), legacy.MapText(), "bölge: '" + ZelkW5HudRadar::Instance->ZoneText() + "'");
    same(ZelkW5HudRadar::Instance->CoordText(), legacy.CoordText(),
         "koordinat: '" + ZelkW5HudRadar::Instance->CoordText() + "' = '" + legacy.CoordText() + "'");
    near(ZelkW5HudBars::Instance->ExpFill(), legacy.ExpFraction,
         Format("deneyim: {0:0.0000} = {1:0.0000} ('{2}')", ZelkW5HudBars::Instance->ExpFill(), legacy.ExpFraction,
                ZelkW5HudBars::Instance->ExpText()));
}

// ---- what it has taken over

void ZelkW5HudTest::CheckMenu()
{
    Check(ZelkW5HudBars::Instance->SlotsAdopted == ZelkW5HudBars::SlotCount,
          Format("kısayol yuvaları W5 çerçevede: {0}/{1}", ZelkW5HudBars::Instance->SlotsAdopted, ZelkW5HudBars::SlotCount));
    const auto buttons = UI::PlayerAction::In(UI::ActionMenu::Main).size();
    Check(buttons > 7, Format("menü düğmeleri: {0}", buttons));
    Check(ZelkW5HudRadar::Instance->RadarAdopted, "radar haritası W5 çerçevede");
    Check(ZelkW5HudRadar::Instance->RadarButtonsAdopted() > 0,
          Format("radar düğmeleri: {0}", ZelkW5HudRadar::Instance->RadarButtonsAdopted()));
    const std::string trace = Legacy().QuestTrace ? Legacy().QuestTrace->Text->ShownText() : "";
    Check(UI::ZelkW5HudTracker::Instance->QuestTraceAdopted && Legacy().QuestTrace,
          "görev izi W5 kartında ('" + Base::Replace(trace, "\n", " | ") + "')");
    std::vector<float> places;
    for (const char* name : {"Menu_BN_FUNC_1", "Menu_BN_FUNC_12", "Menu_BN_FUNC_6"})
        if (const auto spot = Hud().MenuRect()->MyNode().FindChild(name))
            places.push_back(Box::Of(*spot)->Position().X);
    Check(places.size() == 3 && std::ranges::is_sorted(places),
          "menü sırası … N, ESC (12), P (6) (HUD M.9-M.10): x " + List(places, " / "));

    const auto& look = UI::ZelkW5Theme::Current();
    const auto is = [](float a, float b, float by) { return std::abs(a - b) <= by; };
    std::vector<std::string> all;
    bool areRight = true;
    const auto& menu = *UI::ZelkW5HudMenu::Instance;
    const auto fits = menu.RingFits();
    for (const auto& fit : fits) {
        const Vec2 size = fit.HitSize;
        const bool isFilled = is(fit.Fill, menu.MenuIconFill, 0.02f) || is(fit.Fill, menu.ExtraIconFill, 0.02f);
        const bool isSized =
            is(size.X, size.Y, 0.5f) && (is(size.X, look.menuButton, 0.5f) || is(size.X, look.extraButton, 0.5f));
        areRight &= fit.Offset.Length() <= 0.75f && isFilled && isSized;
        all.push_back(
            Format("{0} {1:0.00} ({2:+0.0;-0.0},{3:+0.0;-0.0}) {4:0}", fit.Name, fit.Fill, fit.Offset.X, fit.Offset.Y, size.X));
    }
    Check(fits.size() > 17 && areRight, "menü ikonları halkada ortalı: " + Base::Join(all, " "));
    Check(menu.MenuBadges() == "C B K Q G F V N ESC P", "menü tuş rozetleri '" + menu.MenuBadges() + "'");

    const auto panels = Legacy().HitPanels();
    const auto isOurs = [this](const auto& panel) { return panel->MyNode().IsBelow(Hud().Root()->MyNode()); };
    Check(!panels.empty() && std::ranges::all_of(panels, isOurs),
          Format("tıklama engeli W5 çerçevelerinden ({0})", panels.size()));
}

void ZelkW5HudTest::CheckOrnaments()
{
    const auto labels = Hud().Labels();
    const bool isPseudo = UI::ZelkUiText::Pseudo();
    const auto isRight = [=](const std::string& label) { return !label.empty() && (!isPseudo || label.starts_with('[')); };
    Check(labels.size() > 5 && std::ranges::all_of(labels, isRight),
          Format("W5 etiketleri ({0}): {1}", labels.size(), List(labels, " | ")));
    const auto [ornaments, glows] = Hud().Ornaments();
    const bool isOld = UI::ZelkW5HudGlow::Eski();
    Check(isOld ? !ornaments.empty() && glows == 0 : ornaments.empty() && glows > 3,
          Format("HUD süsleri ({0}): süs {1} [{2}], parıltı {3}, parıltı malzemesi {4}",
                 isOld ? "eski, -zelkW5HudSusEski" : "modern", ornaments.size(), List(ornaments, " "), glows,
                 UI::ZelkW5HudGlow::MaterialCount()));

    constexpr float stripTop = 2;
    const auto line = ZelkW5HudBars::Instance->BarTopLine();
    Check((isOld ? line.Glow < 0 && line.Light < 0 : line.Ok) && std::abs(line.StripTop - stripTop) < 0.01f
              && std::abs(line.StripHeight - UI::ZelkW5Theme::Current().xpH) < 0.01f,
          Format("beceri çubuğu üst ışık çizgisi ({0}): deneyim şeridi üstten {1:0.##} ref px, yükseklik {2:0.##}",
                 isOld ? "eski: parıltı yok" : Format("kenar {0} < deneyim {1} < çizgi {2}", line.Glow, line.Strip, line.Light),
                 line.StripTop, line.StripHeight));
    const auto card = Hud().TrackerRect()->MyNode().FindChild("OtoAv")->All<UI::Label>(/*withInactive*/ true);
    Check(card.size() == 1, "oto av kartında uydurma durum satırı yok (katalog ⑤ A.3): '" + Hud().AutoStatusText() + "'");
}

// ---- the shortcuts

Routine ZelkW5HudTest::Slots()
{
    int32_t equal = 0;
    for (int32_t i = 0; i < ZelkW5HudBars::SlotCount; i++)
        equal += Legacy().QuickIcon(i) == Bar().IconAt(i);
    Check(equal == ZelkW5HudBars::SlotCount, Format("kısayol simgeleri = ZelkSkillBar ({0}/10)", equal));
    for (const char* cell : {"ICON_0", "ICON_1"}) {    // an item would be used up
        if (Bar().Entries[size_t(cell[5] - '0')].kind == Skills::ZelkQuickKind::Item)
            continue;
        const int32_t presses = Bar().Presses;
        co_await Hands::Click(Legacy().QuickBar->Get(cell));
        co_await Frames(1);
        Check(Bar().Presses == presses + 1, cell[5] == '0'
                                                ? "yuva 1 (W5) → ZelkSkillBar.Press (" + Bar().LastResult + ")"
                                                : Format("yuva 2'ye ekran dokunuşu → Press ({0})", Bar().Presses - presses));
    }
    co_await Engine::Seconds(1);    // whatever that has begun
    const auto slot = Legacy().QuickBar->Get("ICON_0")->Parent();
    const auto rim = Box::Of(*slot->MyNode().FindChild("Kenar"));
    const float size = UI::ZelkW5Theme::Current().slotSize;
    Check(std::abs(slot->Width() - size) < 0.01f && rim->Width() - slot->Width() >= 3.9f,
          Format("yuva {0:0.#} px = tema {1}, goldLo kenar {2:0.#} px", slot->Width(), size, (rim->Width() - slot->Width()) / 2));
    std::vector<std::string> states;
    for (int32_t i = 0; i < ZelkW5HudBars::SlotCount; i++)
        states.push_back(Format("{0}:{1}", (i + 1) % 10, ZelkW5HudBars::Instance->SlotState(i)));
    Step("yuva durumları: " + Base::Join(states, " · "));
    co_await SlotLooks();
    co_await Cooldown();
}

Routine ZelkW5HudTest::SlotLooks()
{
    const auto slot = Legacy().QuickBar->Get("ICON_0")->Parent()->Find<ZelkW5Slot>();
    const auto point = [](bool over, bool down) -> Routine {
        ZelkW5HudBars::Instance->TestPointer(0, over, down);
        co_await Frames(2);
    };
    co_await point(true, false);
    Check(slot->hover->Enabled(), "yuva üstünde: kit ışık katmanı");
    Check(slot->Glow()->Enabled(),
          Format("J34 yuva üstünde: altın ışıma halkası ışıkla birlikte ({0})", slot->Glow()->Enabled()));
    co_await Shot("_yuva_ustunde");
    co_await point(true, true);
    Check(slot->press->Enabled(), "yuva basılı: kit basılı katmanı");
    co_await Shot("_yuva_basili");
    co_await point(false, false);
    Check(!slot->hover->Enabled() && !slot->Glow()->Enabled() && !slot->press->Enabled(), "imleç ayrılınca hepsi söner");

    constexpr std::pair<const char*, const char*> states[] = {
        {"MP yok", "yuva_mp_yok"}, {"kullanılamaz", "yuva_kullanilamaz"}, {"menzil dışı", "yuva_menzil_disi"}};
    for (int32_t mode = 1; const auto& [state, picture] : states) {
        ZelkW5HudBars::Instance->TestSlotState(0, mode++);
        co_await Frames(2);
        Check(ZelkW5HudBars::Instance->SlotState(0) == state,
              Format("yuva durumu {0}: '{1}' (yalnız görüntü)", state, ZelkW5HudBars::Instance->SlotState(0)));
        co_await Shot(std::string("_") + picture);
    }
    ZelkW5HudBars::Instance->TestSlotState(0, 0);
    co_await Frames(1);
}

/// The seconds that are left, then tenths, then a flash.
Routine ZelkW5HudTest::Cooldown()
{
    Skills::ZelkSkillSlot* const skill = Bar().SkillAt(0);
    if (!skill)
        co_return Fail("yuva 1'de beceri yok");
    undo.Keep(skill->CooldownEnd);
    undo.Keep(skill->CooldownTotal);
    const auto left = [&](float seconds) {
        skill->CooldownTotal = 6;
        skill->CooldownEnd = Engine::Time::Now() + seconds;
    };
    left(4.6f);
    co_await Frames(2);
    Check(ZelkW5HudBars::Instance->SlotState(0).starts_with("bekleme 4") && ZelkW5HudBars::Instance->SlotCooldownShown() > 0,
          "bekleme: dairesel karartma + sarı sayı (" + ZelkW5HudBars::Instance->SlotState(0) + ")");
    co_await Shot("_bekleme");
    left(0.65f);
    co_await Frames(2);
    Check(ZelkW5HudBars::Instance->SlotState(0) == "bekleme 0.6",
          "bekleme < 1 sn: \"0.%d\" (" + ZelkW5HudBars::Instance->SlotState(0) + ")");
    const auto slot = Legacy().QuickBar->Get("ICON_0")->Parent()->Find<ZelkW5Slot>();
    bool flashes = false;
    const auto isFlashing = [&] { return flashes = flashes || slot->MyNode().FindBelow<UI::ZelkW5FxFlash>(); };
    co_await Await(isFlashing, 0.8f);
    if (UI::ZelkW5UiFx::Enabled())
        Check(flashes, "bekleme bitti: efekt kütüphanesi halka parlaması (SlotReadyFlash, Cooldown_Finish)");
    else
        Check(slot->finish->Enabled(), "bekleme bitti: kit parlama (Cooldown_Finish; arayüz efektleri kapalı)");
}

}
