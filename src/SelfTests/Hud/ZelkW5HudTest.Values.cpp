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
#include "SelfTests/Hud/ZelkW5HudTest.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/W5Fx/ZelkW5FxFlash.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Theme.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Ui::Box;
using UI::ZelkW5Hud;
using UI::ZelkW5Slot;

// ---- values

/// The legacy HUD goes on working unseen; both have to say the same.
void ZelkW5HudTest::CheckValues()
{
    const auto same = [this](const char* what, const std::string& shown, const std::string& wanted) {
        Check(!shown.empty() && shown == wanted, Format("{0}: W5 '{1}' = '{2}'", what, shown, wanted));
    };
    const auto near = [this](const char* what, float shown, float wanted) {
        Check(std::abs(shown - wanted) < 0.01f, Format("{0} {1:0.000} = {2:0.000}", what, shown, wanted));
    };
    auto& legacy = Legacy();
    const auto& state = legacy.PlayerState;
    Check(Hud().LegacyHidden(), "eski pencerelerin görüntüsü gizli");
    same("ad", Hud().NameText(), client->Self->displayName);
    same("eski ad", legacy.NameText(), client->Self->displayName);
    same("HP metni", Hud().HpText(), ZelkW5Hud::Spaced(legacy.HpText()));
    same("MP metni", Hud().MpText(), ZelkW5Hud::Spaced(state->Text("LABEL_MP")->Text()));
    near("HP dolgusu", Hud().HpFill(), state->Bar("PB_HP")->value);
    same("seviye", Hud().LevelText(), std::to_string(client->combat->Level));
    same("bölge", Hud().ZoneText(), legacy.MapText());
    same("koordinat", Hud().CoordText(), legacy.CoordText());
    near("deneyim", Hud().ExpFill(), legacy.ExpFraction);
}

// ---- what it has taken over

void ZelkW5HudTest::CheckMenu()
{
    Check(Hud().SlotsAdopted == ZelkW5Hud::SlotCount, Format("kısayol yuvaları W5 çerçevede: {0}", Hud().SlotsAdopted));
    Check(Hud().MenuAdopted > 7, Format("menü düğmeleri: {0}", Hud().MenuAdopted));
    Check(Hud().RadarAdopted && Hud().RadarButtonsAdopted() > 0 && Hud().QuestTraceAdopted,
          Format("radar, {0} radar düğmesi ve görev izi W5 çerçevede", Hud().RadarButtonsAdopted()));
    std::vector<float> places;
    for (const char* name : {"Menu_BN_FUNC_1", "Menu_BN_FUNC_12", "Menu_BN_FUNC_6"})
        if (const auto spot = Hud().MenuRect()->MyNode().FindChild(name))
            places.push_back(Box::Of(*spot)->Position().X);
    Check(places.size() == 3 && std::ranges::is_sorted(places),
          "menü sırası … N, ESC (12), P (6) (HUD M.9-M.10): x " + List(places, " / "));

    const auto& look = UI::ZelkW5Theme::Current();
    const auto is = [](float a, float b, float by) { return std::abs(a - b) <= by; };
    std::vector<std::string> wrong;
    const auto fits = Hud().RingFits();
    for (const auto& fit : fits) {
        const Vec2 size = fit.HitSize;
        const bool isFilled = is(fit.Fill, ZelkW5Hud::MenuIconFill, 0.02f) || is(fit.Fill, ZelkW5Hud::ExtraIconFill, 0.02f);
        const bool isSized =
            is(size.X, size.Y, 0.5f) && (is(size.X, look.menuButton, 0.5f) || is(size.X, look.extraButton, 0.5f));
        if (fit.Offset.Length() > 0.75f || !isFilled || !isSized)
            wrong.push_back(
                Format("{0} {1:0.00} ({2:0.0},{3:0.0}) {4:0}", fit.Name, fit.Fill, fit.Offset.X, fit.Offset.Y, size.X));
    }
    Check(fits.size() > 17 && wrong.empty(), Format("menü ikonları halkada ortalı ({0})", fits.size()) + Judges::Named(wrong));
    Check(Hud().MenuBadges() == "C B K Q G F V N ESC P", "menü tuş rozetleri '" + Hud().MenuBadges() + "'");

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
          Format("HUD süsleri ({0}): süs {1}, parıltı {2}", isOld ? "eski" : "modern", ornaments.size(), glows));

    constexpr float stripTop = 2;
    const auto line = Hud().BarTopLine();
    Check((isOld ? line.Glow < 0 && line.Light < 0 : line.Ok) && std::abs(line.StripTop - stripTop) < 0.01f
              && std::abs(line.StripHeight - UI::ZelkW5Theme::Current().xpH) < 0.01f,
          Format("beceri çubuğu üst ışık çizgisi: kenar {0} < deneyim {1} < çizgi {2}; şerit üstten {3:0.##}, yükseklik {4:0.##}",
                 line.Glow, line.Strip, line.Light, line.StripTop, line.StripHeight));
}

// ---- the shortcuts

Routine ZelkW5HudTest::Slots()
{
    int32_t equal = 0;
    for (int32_t i = 0; i < ZelkW5Hud::SlotCount; i++)
        equal += Legacy().QuickIcon(i) == Bar().IconAt(i);
    Check(equal == ZelkW5Hud::SlotCount, Format("kısayol simgeleri = ZelkSkillBar ({0}/10)", equal));
    for (const char* cell : {"ICON_0", "ICON_1"}) {    // an item would be used up
        if (Bar().Entries[size_t(cell[5] - '0')].kind == Skills::ZelkQuickKind::Item)
            continue;
        const int32_t presses = Bar().Presses;
        co_await Hands::Click(Legacy().QuickBar->Get(cell));
        co_await Frames(1);
        Check(Bar().Presses == presses + 1, Format("{0} tıklandı → ZelkSkillBar.Press ({1})", cell, Bar().LastResult));
    }
    co_await Engine::Seconds(1);    // whatever that has begun
    const auto slot = Legacy().QuickBar->Get("ICON_0")->Parent();
    const auto rim = Box::Of(*slot->MyNode().FindChild("Kenar"));
    const float size = UI::ZelkW5Theme::Current().slotSize;
    Check(std::abs(slot->Width() - size) < 0.01f && rim->Width() - slot->Width() >= 3.9f,
          Format("yuva {0:0.#} px = tema {1}, goldLo kenar {2:0.#} px", slot->Width(), size, (rim->Width() - slot->Width()) / 2));
    co_await SlotLooks();
    co_await Cooldown();
}

Routine ZelkW5HudTest::SlotLooks()
{
    const auto slot = Legacy().QuickBar->Get("ICON_0")->Parent()->Find<ZelkW5Slot>();
    const auto point = [this](bool over, bool down) -> Routine {
        Hud().TestPointer(0, over, down);
        co_await Frames(1);
    };
    co_await point(true, false);
    Check(slot->hover->Enabled() && slot->Glow()->Enabled(), "J34 yuva üstünde: kit ışık katmanı ve altın ışıma halkası");
    co_await point(true, true);
    Check(slot->press->Enabled(), "yuva basılı: kit basılı katmanı");
    co_await point(false, false);
    Check(!slot->hover->Enabled() && !slot->Glow()->Enabled() && !slot->press->Enabled(), "imleç ayrılınca hepsi söner");

    constexpr const char* states[] = {"MP yok", "kullanılamaz", "menzil dışı"};
    for (int32_t mode = 1; const char* state : states) {
        Hud().TestSlotState(0, mode++);
        co_await Frames(2);
        Check(Hud().SlotState(0) == state, Format("yuva durumu {0}: '{1}' (yalnız görüntü)", state, Hud().SlotState(0)));
    }
    Hud().TestSlotState(0, 0);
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
    Check(Hud().SlotState(0).starts_with("bekleme 4") && Hud().SlotCooldownShown() > 0,
          "bekleme: dairesel karartma + sarı sayı (" + Hud().SlotState(0) + ")");
    co_await Shot("bekleme");
    left(0.65f);
    co_await Frames(2);
    Check(Hud().SlotState(0) == "bekleme 0.6", "bekleme < 1 sn: \"0.%d\" (" + Hud().SlotState(0) + ")");
    const int32_t flashes = UI::ZelkW5FxFlash::Played;
    co_await Engine::Seconds(0.8f);
    const auto slot = Legacy().QuickBar->Get("ICON_0")->Parent()->Find<ZelkW5Slot>();
    Check(UI::ZelkW5FxFlash::Played > flashes || slot->finish->Enabled(), "bekleme bitti: halka parlaması (Cooldown_Finish)");
}

}
