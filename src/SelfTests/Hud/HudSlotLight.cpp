#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Gameplay/LearnSkill.h"
#include "SelfTests/Hud/SlotPixels.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Fx/ZelkW5FxFlash.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Picture;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using SlotPixels::Compare;
using SlotPixels::Part;
using SlotPixels::Seen;
using UI::ZelkW5Hud;
using UI::ZelkW5Slot;

namespace {

constexpr float Exact = 6;      // mean distance of two pictures that a formula relates
constexpr float Visible = 8;    // that is seen
constexpr float Unchanged = 2;

float Ratio(const Seen& seen) { return seen.Light / std::max(seen.Plain, 1.0f); }

/// What both parts do: they look at a slot's icon in a drawn frame.
class SlotScenario : public Scenario {
protected:
    Ref<ZelkW5Slot> SlotAt(int32_t i) const
    {
        return client->ui->MainHud->QuickBar->Get(Format("ICON_{0}", i))->Parent()->Find<ZelkW5Slot>();
    }
    Routine Look(Ref<ZelkW5Slot> slot, Picture& icon) const
    {
        co_await DrawnFrame();
        icon = SlotPixels::Icon(slot->icon->Box(), Pixels::SeenBy(*client->cam));
    }
    ZelkW5Hud& Hud() const { return *ZelkW5Hud::Instance; }
};

/// The first shortcut's icon tells whether its skill can be used: by brightness, or by colours over it, as the legacy client does.
class HudSlotLightTest final : public SlotScenario {
    Routine Steps() override;
    Routine Ground();
    Routine FreeIcon();
    Routine ModernStates();
    Routine LegacyStates();
    Routine Cooling(float left, SlotPixels::Sweep& sweep);

    Ref<ZelkW5Slot> _slot;
    Skills::ZelkSkillSlot* _skill = nullptr;
    Picture _plain, _icon;    // without any layer; as it is seen now
};

/// The same by a real server: a skill that was used, and an empty pool of mana.
class HudSlotsLiveTest final : public SlotScenario {
    Routine Steps() override;
    Routine Cooldown();
    Routine NoMana();
    void Aim() const;
    int32_t FirstReady() const;
    Picture _icon;
};

const Scenario::Entry<HudSlotLightTest>
    light({.Switch = "-zelkW5BeceriIsik", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 11});
const Scenario::Entry<HudSlotsLiveTest>
    live({.Switch = "-zelkW5BeceriCanli", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 12});

// ---- forced looks

Routine HudSlotLightTest::Steps()
{
    co_await LearnSkill(this, 0);
    const auto bar = Skills::ZelkSkillBar::Instance;
    co_await WaitFor([&] { return bar->SkillAt(0) && bar->IconAt(0); }, 5, "yuva 1'de beceri");
    _skill = bar->SkillAt(0);
    _slot = SlotAt(0);
    if (!_skill || !_slot)
        co_return;
    Check(_slot->GammaLayers() && std::abs(_slot->radial->Color().A - ZelkW5Slot::FanAlphaNow()) < 0.002f,
          "J34: yuva simgesi ZELK/W5/SlotIcon ile, süpürmesi siyah");
    if (Engine::Application::IsBatch())
        co_return Skip("yuva parlaklığı", "çizim kapalı");
    undo.Keep(_skill->CooldownEnd);
    undo.Keep(_skill->CooldownTotal);
    undo.Later([before = ZelkW5Slot::OriginalLayers()] { ZelkW5Slot::SetOriginalLayers(before); });
    undo.Later([hud = ZelkW5Hud::Instance] { hud->TestSlotState(0, 0); });
    co_await Seconds(1);
    co_await Ground();
    co_await FreeIcon();
    ZelkW5Slot::SetOriginalLayers(true);
    co_await Frames(2);
    co_await Look(_slot, _plain);
    co_await LegacyStates();
    ZelkW5Slot::SetOriginalLayers(false);
    co_await Seconds(1);    // the wash after a cooldown
    co_await ModernStates();
}

/// Nothing lies over the slots: a flat grey is drawn as it is.
Routine HudSlotLightTest::Ground()
{
    constexpr uint8_t grey = 128;
    const auto patch = UI::ZelkW5Ui::Stretch("J34Ortu", _slot->Rect(), 6, 6, 6, 6);
    UI::ZelkW5Ui::Img(patch, Engine::Color::Of(grey, grey, grey));
    co_await Frames(2);
    co_await DrawnFrame();
    const Engine::Pixel seen = Pixels::Mean(Pixels::SeenBy(*client->cam), Judges::ScreenRect(patch));
    Check(std::abs(seen.G - grey) <= 2,
          Format("J34 ölçüm koşulu: düz gri 128 → {0},{1},{2} (±2; üstünde karartan pencere yok)", seen.R, seen.G, seen.B));
    patch->MyNode().Destroy();
    co_await Frames(1);
}

/// The icon's own way of being drawn changes nothing by itself.
Routine HudSlotLightTest::FreeIcon()
{
    constexpr Engine::Vec4 none{}, plain{1, 1, 0, 0}, brighter{1.13f, 1, 0, 0};
    const auto box = UI::ZelkW5Ui::Stretch("J34Doku", SlotAt(1)->Rect(), 4, 4, 4, 4);
    const auto image = UI::ZelkW5Ui::Img(box, _slot->icon->Sprite());
    const auto draw = [&](std::shared_ptr<Engine::Material> material, Picture& into) -> Routine {
        image->SetMaterial(material);
        co_await Frames(1);
        co_await DrawnFrame();
        into = SlotPixels::Icon(*box, Pixels::SeenBy(*client->cam));
    };
    Picture usual, layerless, washed, bright;
    co_await draw(nullptr, usual);
    co_await draw(ZelkW5Slot::IconMaterial(none, none, plain), layerless);
    co_await draw(ZelkW5Slot::IconMaterial(none, ZelkW5Slot::ClockWash, plain), washed);
    co_await draw(ZelkW5Slot::IconMaterial(none, none, brighter), bright);
    const Seen same = Compare(usual, layerless, &SlotPixels::Same), wash = Compare(usual, washed, &SlotPixels::Wash),
               gain = Compare(usual, bright, &SlotPixels::Same);
    Check(same.Difference <= 3 && std::abs(Ratio(same) - 1) < 0.03f,
          Format("J34 serbest simge: SlotIcon katmansız = UI/Default (L {0:0.0} / {1:0.0})", same.Plain, same.Light));
    Check(wash.Error <= Exact && wash.Difference >= 0.8f * wash.Predicted,
          Format("J34 serbest simge: + pus 0x50E9FEBB formülü ±6 (hata {0:0.0}, fark {1:0.0})", wash.Error, wash.Difference));
    Check(Ratio(gain) >= 1.05f, Format("J34 serbest simge negatif denetim: kazanç ×1.13 görülür (×{0:0.00})", Ratio(gain)));
    box->MyNode().Destroy();
    co_await Frames(1);
}

Routine HudSlotLightTest::Cooling(float left, SlotPixels::Sweep& sweep)
{
    constexpr float whole = 20;
    _skill->CooldownTotal = whole;
    _skill->CooldownEnd = Engine::Time::Now() + whole * left;
    co_await Frames(2);
    co_await Look(_slot, _icon);
    sweep.Left = _slot->radial->Fill().Amount;
}

/// Only what can't be used is darker; a cooldown lies as a milky wash over all of it.
Routine HudSlotLightTest::LegacyStates()
{
    constexpr struct {
        int32_t Mode;
        const char* Name;
        bool IsDark;
    } states[] = {{1, "MP yok", false}, {2, "kullanılamaz", true}, {3, "menzil dışı", false}};
    for (const auto& state : states) {
        Hud().TestSlotState(0, state.Mode);
        co_await Frames(2);
        co_await Look(_slot, _icon);
        const Seen seen = Compare(_plain, _icon, state.IsDark ? &SlotPixels::Black : &SlotPixels::Same);
        Check(seen.Error <= (state.IsDark ? Exact : Unchanged) && (!state.IsDark || Ratio(seen) <= 0.7f),
              Format("J34 orijinal {0}: hata {1:0.0}, parlaklık ×{2:0.00}", state.Name, seen.Error, Ratio(seen)));
    }
    Check(_slot->key->Color() != UI::ZelkW5Theme::Current().outOfRange, "J34 orijinal menzil dışı: kırmızı tuş yok");
    Hud().TestSlotState(0, 0);
    for (const float left : {0.5f, 0.15f}) {
        SlotPixels::Sweep passed{Part::Passed}, rest{Part::Left};
        co_await Cooling(left, passed);
        rest.Left = passed.Left;
        const Seen light = Compare(_plain, _icon, &SlotPixels::Wash, passed),
                   dark = Compare(_plain, _icon, &SlotPixels::WashInShade, rest);
        Check(light.Count > 20 && light.Error <= Exact && light.Difference >= Visible,
              Format("J34 orijinal bekleme {0:0.00}: geçen kısım = pus formülü ±6 (hata {1:0.0}, fark {2:0.0})", left,
                     light.Error, light.Difference));
        Check(dark.Count <= 20 || (dark.Error <= Exact && Ratio(dark) <= 0.7f),
              Format("J34 orijinal bekleme {0:0.00}: kalan dilim = pus + siyah süpürme ±6 (hata {1:0.0})", left, dark.Error));
    }
    _skill->CooldownEnd = Engine::Time::Now() - 0.01f;
    co_await Frames(2);
    const bool stays = _slot->PusShown().W > 0;
    co_await Seconds(0.8f);
    Check(stays && _slot->PusShown().W == 0, "J34 bitiş: pus 500 ms kalır, sonra kalkar");
}

/// Ready icons shine a little; the others are clearly darker.
Routine HudSlotLightTest::ModernStates()
{
    Picture ready;
    co_await Look(_slot, ready);
    const Seen bright = Compare(_plain, ready, &SlotPixels::Same);
    Check(_slot->TonShown().X == 1.13f && Ratio(bright) > 1,
          Format("J34 Talvor hazır biraz daha parlak (×{0:0.00})", Ratio(bright)));
    Picture again;
    co_await Look(_slot, again);
    Check(Compare(ready, again, &SlotPixels::Same).Difference <= Unchanged, "J34 negatif denetim: hazır iki kez → aynı görüntü");

    constexpr struct {
        int32_t Mode;
        const char* Name;
        float Least, Most;    // of the plain icon's brightness
        bool IsRed;
    } states[] = {{1, "MP yok", 0.33f, 0.6f, true},
                  {2, "kullanılamaz", 0.34f, 0.5f, false},
                  {3, "menzil dışı", 0.34f, 0.5f, false},
                  {5, "MP yok + menzil dışı", 0.33f, 0.6f, true}};
    for (const auto& state : states) {
        Hud().TestSlotState(0, state.Mode);
        co_await Frames(2);
        co_await Look(_slot, _icon);
        const Seen seen = Compare(_plain, _icon, &SlotPixels::Same);
        Check(Ratio(seen) >= state.Least && Ratio(seen) <= state.Most && (_slot->AltShown() == ZelkW5Slot::MpTint) == state.IsRed,
              Format("J34 Talvor {0}: ×{1:0.00} parlaklık ({2:0.00}–{3:0.00}), R−G {4:+0.0;-0.0}", state.Name, Ratio(seen),
                     state.Least, state.Most, seen.Redder));
        if (state.IsRed)
            Check(seen.Redder > Compare(_plain, ready, &SlotPixels::Same).Redder,
                  Format("J34 Talvor {0}: kırmızı ton", state.Name));
    }
    Check(_slot->key->Color() == UI::ZelkW5Theme::Current().outOfRange,
          "J34 Talvor MP yok + menzil dışı: tuş kırmızı (menzil dışı da)");
    Hud().TestSlotState(0, 0);
    for (const float left : {0.5f, 0.15f}) {
        SlotPixels::Sweep passed{Part::Passed}, rest{Part::Left};
        co_await Cooling(left, passed);
        rest.Left = passed.Left;
        const Seen light = Compare(_plain, _icon, &SlotPixels::Same, passed),
                   dark = Compare(_plain, _icon, &SlotPixels::Same, rest);
        Check(
            light.Count > 20 && Ratio(light) >= 0.42f && Ratio(light) <= 0.58f && _slot->PusShown().W == 0
                && _slot->ShowsNumber(),
            Format("J34 Talvor bekleme {0:0.00}: karartma ×{1:0.00} (0.42–0.58), sütlü pus yok, sayaç var", left, Ratio(light)));
        Check(dark.Count <= 20 || Ratio(dark) <= 0.6f * Ratio(light),
              Format("J34 Talvor bekleme {0:0.00}: kalan dilim daha koyu (×{1:0.00})", left, Ratio(dark)));
    }
}

// ---- by the server

Routine HudSlotsLiveTest::Steps()
{
    constexpr int32_t scene = 31;
    constexpr Vec2 wolves{186, 119};
    Chat(".skills 30");    // their higher levels take more mana than comes back
    Chat(".god 1");
    undo.Later([this] { Chat(".god 0"); });
    co_await Goto(scene, 2);
    co_await Tp(wolves);
    co_await WaitFor([this] { return bool(NearestMonster()); }, 15, "yakında canavar");
    if (!NearestMonster())
        co_return;
    co_await Cooldown();
    co_await NoMana();
}

void HudSlotsLiveTest::Aim() const
{
    if (const auto& target = client->combat->target; !target || target->dead)
        client->combat->SelectTarget(NearestMonster());
}

/// A skill that costs mana; -1: none is ready.
int32_t HudSlotsLiveTest::FirstReady() const
{
    const auto& bar = *Skills::ZelkSkillBar::Instance;
    for (int32_t i = 0; i < ZelkW5Hud::SlotCount; i++)
        if (const auto* const skill = bar.SkillAt(i);
            skill && skill->Learned() && !skill->IsGround() && skill->Current()->mp > 0 && Hud().SlotState(i) == "hazır")
            return i;
    return -1;
}

Routine HudSlotsLiveTest::Cooldown()
{
    Aim();
    co_await Await([this] { return FirstReady() >= 0; }, 5);
    const int32_t used = FirstReady();
    if (used < 0)
        co_return Fail("çubukta mana isteyen hazır beceri yok");
    auto& bar = *Skills::ZelkSkillBar::Instance;
    bar.Press(used);
    const auto isCooling = [&] { return Hud().SlotState(used).starts_with("bekleme"); };
    co_await WaitFor(isCooling, 10, Format("yuva {0} → sunucu beklemesi ({1})", used + 1, bar.LastResult));
    if (!isCooling())
        co_return;
    const auto slot = SlotAt(used);
    Check(slot->ShowsNumber() && slot->TonShown().X <= 0.5f, "bekleyen yuva karardı, sayacı var (" + Hud().SlotState(used) + ")");
    co_await Shot("beceri_canli_bekleme");
    co_await WaitFor([&] { return !isCooling(); }, 40, "bekleme bitti");
    co_await Seconds(0.8f);
    Check(slot->PusShown().W == 0 && !slot->ShowsNumber(), "bitti → '" + Hud().SlotState(used) + "', yuva yine parlak");
}

Routine HudSlotsLiveTest::NoMana()
{
    const auto tired = [this] {
        for (int32_t i = 0; i < ZelkW5Hud::SlotCount; i++)
            if (Hud().SlotState(i) == "MP yok")
                return i;
        return -1;
    };
    auto& bar = *Skills::ZelkSkillBar::Instance;
    const float start = Engine::Time::Now();
    while (tired() < 0 && Engine::Time::Now() - start < 90) {
        Aim();
        if (const int32_t next = FirstReady(); next >= 0)
            bar.Press(next);
        co_await Seconds(0.4f);
    }
    const int32_t slot = tired();
    if (slot < 0)
        co_return Fail(Format("90 sn içinde mana bitmedi ({0}/{1})", client->combat->Mp, client->combat->MaxMp));
    Check(SlotAt(slot)->AltShown() == ZelkW5Slot::MpTint,
          Format("canlı MP yok (yuva {0}, MP {1}): kırmızı ton", slot + 1, client->combat->Mp));
    co_await Shot("beceri_canli_mp_yok");
    client->combat->CancelEngage();
    co_await WaitFor([&] { return Hud().SlotState(slot) != "MP yok"; }, 60, "mana doldu");
    Check(SlotAt(slot)->AltShown().W == 0, "mana dolunca kırmızı ton kalktı");
}

}

}
