/*
 * Judges the icons of the shortcut bar by the pixels of drawn frames, in the legacy look with
 * layers and in the modern one with brightness. The first scenario forces states on slot 0 through
 * the HUD and by writing the skill's cooldown times, then compares each picture with a formula
 * applied to a reference. It first proves that the measuring place is uncovered and the icon
 * material neutral, and takes the reference before the states that need it. The second scenario
 * gets a cooldown and an empty mana pool by fighting on a server, and reads the HUD's state words
 * and the slot's layers.
 */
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

// Brightness of the second compared picture relative to the first: Plain 100 and Light 45 give
// 0.45. The floor of 1 keeps a black picture or an empty mask from dividing by zero.
float Ratio(const Seen& seen) { return seen.Light / std::max(seen.Plain, 1.0f); }

/// What both parts do: they look at a slot's icon in a drawn frame.
class SlotScenario : public Scenario {
protected:
    // The slot is found by way of its icon's parent, so the index must be one the bar has an ICON_
    // node for.
    Ref<ZelkW5Slot> SlotAt(int32_t i) const
    {
        return client->ui->MainHud->QuickBar->Get(Format("ICON_{0}", i))->Parent()->Find<ZelkW5Slot>();
    }
    // The picture is written after the routine was suspended, so the caller's variable has to live
    // until the await is over.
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
    // Belongs to the skill bar; the scenario only changes its cooldown times, which are noted for
    // restoring in Steps.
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
    // The wait above may also end by its time limit, and everything below dereferences both.
    if (!_skill || !_slot)
        co_return;
    Check(_slot->GammaLayers(), "J34: yuva 1 simgesi ZELK/W5/SlotIcon ile (orijinal katmanlar gama uzayında)");
    Check(std::abs(_slot->radial->Color().A - ZelkW5Slot::FanAlphaNow()) < 0.002f,
          Format("J34: süpürme doğrusal alfa {0:0.000} (sRGB ×0.45; kip W5 Talvor)", ZelkW5Slot::FanAlphaNow()));
    Check(!_slot->Glow()->Enabled(), Format("J34 üstünde değilken ışıma kapalı ({0})", _slot->Glow()->Enabled()));
    // The checks above read layer values and work without drawing. From here on pixels are needed,
    // which a batch run does not have.
    if (Engine::Application::IsBatch())
        co_return Skip("yuva parlaklığı", "çizim kapalı");
    // Both times are noted before Cooling writes them for the first time, so that the skill gets
    // its real cooldown back.
    undo.Keep(_skill->CooldownEnd);
    undo.Keep(_skill->CooldownTotal);
    // The look is a static setting shared by the slots. Its present value is captured here, when
    // the lambda is made, and not when it runs.
    undo.Later([before = ZelkW5Slot::OriginalLayers()] { ZelkW5Slot::SetOriginalLayers(before); });
    undo.Later([hud = ZelkW5Hud::Instance] { hud->TestSlotState(0, 0); });
    co_await Seconds(1);
    co_await Ground();
    co_await FreeIcon();
    // A ready icon in the legacy look has no layer, so this is where the reference picture comes
    // from. ModernStates compares with it as well, which is why it is taken before either of them
    // runs.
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
    // Averaged over the patch's place on the screen. Only green is compared, so a mean of 126 to
    // 130 passes; a window dimming the bar would pull it below that and make the later
    // measurements worthless.
    const Engine::Pixel seen = Pixels::Mean(Pixels::SeenBy(*client->cam), Judges::ScreenRect(patch));
    Check(
        std::abs(seen.G - grey) <= 2,
        Format("J34 ölçüm koşulu: çubukta düz gri 128 → {0},{1},{2} (±2; üstünde karartan pencere yok)", seen.R, seen.G, seen.B));
    // The patch covers the slot whose icon is measured next, so it has to be gone before the first
    // picture.
    patch->MyNode().Destroy();
    co_await Frames(1);
}

/// The icon's own way of being drawn changes nothing by itself.
Routine HudSlotLightTest::FreeIcon()
{
    // The third vector is the tone, and its X is the gain: 1 leaves the brightness as it is, 1.13
    // raises it.
    constexpr Engine::Vec4 none{}, plain{1, 1, 0, 0}, brighter{1.13f, 1, 0, 0};
    // The first slot's sprite is drawn over the second slot as an image of its own, so the first
    // slot's own layers have no part in the result.
    const auto box = UI::ZelkW5Ui::Stretch("J34Doku", SlotAt(1)->Rect(), 4, 4, 4, 4);
    const auto image = UI::ZelkW5Ui::Img(box, _slot->icon->Sprite());
    // The lambda is a coroutine that reaches image and box through its captures, so it must
    // outlive the awaits, which it does as a local. The material is passed by value, to survive
    // the suspension.
    const auto draw = [&](std::shared_ptr<Engine::Material> material, Picture& into) -> Routine {
        image->SetMaterial(material);
        co_await Frames(1);
        co_await DrawnFrame();
        into = SlotPixels::Icon(*box, Pixels::SeenBy(*client->cam));
    };
    Picture usual, layerless, washed, bright;
    // Place and sprite stay the same for the four pictures, so the material alone can make a
    // difference. The null material is the usual way an image is drawn.
    co_await draw(nullptr, usual);
    co_await draw(ZelkW5Slot::IconMaterial(none, none, plain), layerless);
    co_await draw(ZelkW5Slot::IconMaterial(none, ZelkW5Slot::ClockWash, plain), washed);
    co_await draw(ZelkW5Slot::IconMaterial(none, none, brighter), bright);
    // Compare applies the formula to the first picture. Error is how far the second is from that
    // prediction, Difference how far it is from the first itself, and Predicted how large that
    // difference should be.
    const Seen same = Compare(usual, layerless, &SlotPixels::Same), wash = Compare(usual, washed, &SlotPixels::Wash),
               gain = Compare(usual, bright, &SlotPixels::Same);
    Check(same.Difference <= 3 && std::abs(Ratio(same) - 1) < 0.03f,
          Format("J34 serbest simge: SlotIcon katmansız = UI/Default aynı piksellerde (parlaklık {0:0.0} / {1:0.0} ±%3, piksel "
                 "farkı {2:0.00} ≤ 3; simge kendi başına karartılmaz / parlatılmaz)",
                 same.Plain, same.Light, same.Difference));
    // A small error alone is not enough, since a faint wash is close to its formula even when
    // nothing was drawn. With a predicted difference of 40 at least 32 must be seen.
    Check(wash.Error <= Exact && wash.Difference >= 0.8f * wash.Predicted,
          Format("J34 serbest simge: UI/Default → SlotIcon + pus 0x50E9FEBB formülü ±{0} (hata {1:0.0}, fark {2:0.0} / formül "
                 "{3:0.0})",
                 Exact, wash.Error, wash.Difference, wash.Predicted));
    // Proves that the measurement can see a gain at all; without it the equality above could come
    // from a blind measurement.
    Check(Ratio(gain) >= 1.05f,
          Format("J34 serbest simge negatif denetim: aynı yerde kazanç ×{0:0.00} görülür (L {1:0.0} → {2:0.0}, ×{3:0.00} ≥ 1.05)",
                 brighter.X, gain.Plain, gain.Light, Ratio(gain)));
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
    Check(_slot->AltShown().W == 0 && _slot->PusShown().W == 0,
          Format("J34 hazır: katman yok (alt {0:0.00}, pus {1:0.00}) — simge tam parlak", _slot->AltShown().W,
                 _slot->PusShown().W));
    constexpr struct {
        int32_t Mode;
        const char *Name, *Picture;
        bool IsDark;
    } states[] = {
        {1, "MP yok", "mp_yok", false}, {2, "kullanılamaz", "kullanilamaz", true}, {3, "menzil dışı", "menzil_disi", false}};
    // Only the unusable state has a formula to meet. The other two must look like the ready icon,
    // as the legacy look draws nothing for them on a skill.
    for (const auto& state : states) {
        Hud().TestSlotState(0, state.Mode);
        co_await Frames(2);
        co_await Look(_slot, _icon);
        const Seen seen = Compare(_plain, _icon, state.IsDark ? &SlotPixels::Black : &SlotPixels::Same);
        if (state.IsDark) {
            Check(seen.Error <= Exact, Format("J34 {0}: orijinal formül {1} ±{2} — hata {3:0.0}", state.Name,
                                              "CLOCK_BLACK (100,0,0,0)", Exact, seen.Error));
            Check(
                seen.Difference >= Visible,
                Format("J34 {0}: hazırdan belirgin fark {1:0.0} (formül {2:0.0}, alt sınır {3:0.0}); parlaklık {4:0.0} → {5:0.0}",
                       state.Name, seen.Difference, seen.Predicted, Visible, seen.Plain, seen.Light));
            Check(Ratio(seen) <= 0.7f, Format("J34 {0}: parlaklık ≥ %30 düşer ({1:0.0} → {2:0.0}, %{3:0})", state.Name,
                                              seen.Plain, seen.Light, (1 - Ratio(seen)) * 100));
            // The reference compared with itself: if an unchanged icon could pass the formula, the
            // check above would say nothing.
            const float unlike = Compare(_plain, _plain, &SlotPixels::Black).Error;
            Check(unlike > 2 * Exact, Format("J34 negatif denetim {0}: hazır görüntü bu formülü geçmez (hata {1:0.0} > {2})",
                                             state.Name, unlike, 2 * Exact));
        } else {
            Check(
                seen.Difference <= Unchanged && _slot->AltShown().W == 0,
                Format("J34 orijinal {0}: beceride çizim yok (CLOCK_RED 2013'ten beri yalnız binek; menzil denetimi yok) — fark "
                       "{1:0.0} ≤ 2",
                       state.Name, seen.Difference));
        }
        co_await Shot(std::string("beceri_") + state.Picture);
    }
    Check(_slot->key->Color() != UI::ZelkW5Theme::Current().outOfRange,
          "J34 orijinal menzil dışı: kırmızı tuş yok (W5 Talvor'a özgü)");
    // The forced state is lifted first, so that the cooldown alone decides the look.
    Hud().TestSlotState(0, 0);
    for (const float left : {0.5f, 0.15f}) {
        // The icon is judged in two slices that need different formulas: where the sweep has
        // passed only the wash lies, where it has not the shade lies too. Both masks have to share
        // one angle, hence the copy below.
        SlotPixels::Sweep passed{Part::Passed}, rest{Part::Left};
        co_await Cooling(left, passed);
        rest.Left = passed.Left;
        const Seen light = Compare(_plain, _icon, &SlotPixels::Wash, passed),
                   dark = Compare(_plain, _icon, &SlotPixels::WashInShade, rest);
        const char* const name = left == 0.5f ? "bekleme_yari" : "bekleme_gec";
        Check(_slot->PusShown() == ZelkW5Slot::ClockWash, Format("J34 {0}: pus 0x50E9FEBB açık ({1})", name, Hud().SlotState(0)));
        Check(light.Count > 20 && light.Error <= Exact && light.Difference >= Visible,
              Format("J34 {0}: geçen kısım = pus 0x50E9FEBB formülü ±{1} (hata {2:0.0}, fark {3:0.0} / formül {4:0.0}, parlaklık "
                     "{5:0.0} → {6:0.0}, {7} px)",
                     name, Exact, light.Error, light.Difference, light.Predicted, light.Plain, light.Light, light.Count));
        // Late in the cooldown the remaining slice can be too thin to measure. With 20 pixels or
        // fewer it passes without being judged.
        Check(
            dark.Count <= 20 || (dark.Error <= Exact && Ratio(dark) <= 0.7f),
            Format(
                "J34 {0}: kalan dilim = pus + 0x80000000 süpürme ±{1} (hata {2:0.0}, fark {3:0.0}, parlaklık {4:0.0} → {5:0.0}, "
                "{6} px)",
                name, Exact, dark.Error, dark.Difference, dark.Plain, dark.Light, dark.Count));
        const float unlike = Compare(_plain, _plain, &SlotPixels::Wash, passed).Error;
        Check(unlike > 2 * Exact,
              Format("J34 negatif denetim {0}: hazır görüntü pus formülünü geçmez (hata {1:0.0})", name, unlike));
        co_await Shot(std::string("beceri_") + name);
    }
    // An end that is just past finishes the cooldown by the next frame. The wash must still be
    // there two frames later and be gone after another 0.8 seconds, which is longer than the 500
    // ms it stays.
    _skill->CooldownEnd = Engine::Time::Now() - 0.01f;
    co_await Frames(2);
    const bool stays = _slot->PusShown().W > 0;
    co_await Seconds(0.8f);
    Check(stays && _slot->PusShown().W == 0, Format("J34 bitiş: pus 500 ms kalır, sonra kalkar ({0})", stays));
}

/// Ready icons shine a little; the others are clearly darker.
Routine HudSlotLightTest::ModernStates()
{
    Picture ready;
    co_await Look(_slot, ready);
    // The ready icon's own redness is kept in here, and the tint is measured against it below.
    const Seen bright = Compare(_plain, ready, &SlotPixels::Same);
    Check(_slot->TonShown().X == 1.13f,
          Format("J34 Talvor hazır: kazanç ×{0:0.00}, iç parlama {1:0.00}", _slot->TonShown().X, _slot->TonShown().Z));
    Check(Ratio(bright) > 1, Format("J34 Talvor hazır biraz daha parlak: L {0:0.0} → {1:0.0} (×{2:0.00})", bright.Plain,
                                    bright.Light, Ratio(bright)));
    co_await Shot("beceri_hazir");
    // Two pictures of the same state show how much the measurement varies by itself; a difference
    // above 2 would put the other limits in doubt.
    Picture again;
    co_await Look(_slot, again);
    const Seen twice = Compare(ready, again, &SlotPixels::Same);
    Check(twice.Difference <= Unchanged,
          Format("J34 negatif denetim: hazır iki kez → fark {0:0.00} ≤ 2 (ölçüm kararlı, {1} piksel)", twice.Difference,
                 twice.Count));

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
        const bool isInRange = Ratio(seen) >= state.Least && Ratio(seen) <= state.Most,
                   isTinted = _slot->AltShown() == ZelkW5Slot::MpTint;
        if (state.IsRed) {
            // A reddish icon must not count as tinted, so only the gain over the ready icon
            // counts: 10 before and 30 now give 20, which is enough.
            const float redder = seen.Redder - bright.Redder;
            Check(isInRange && redder >= 15,
                  Format("J34 Talvor {0}: karartılmış taban ×{1:0.00} (0.33–0.60) + kırmızı ton R−G {2:+0.0;-0.0} ≥ 15",
                         state.Name, Ratio(seen), redder));
            Check(isTinted && Hud().SlotState(0) == "MP yok",
                  Format("J34 Talvor {0}: durum '{1}', kırmızı ton katmanı {2}, kazanç ×{3:0.00}", state.Name, Hud().SlotState(0),
                         isTinted ? "var" : "YOK", _slot->TonShown().X));
        } else {
            Check(isInRange && !isTinted, Format("J34 Talvor {0}: ×{1:0.00} parlaklık (0.34–0.50)", state.Name, Ratio(seen)));
        }
    }
    // The last row of the table is still forced here. The shot and the key's colour belong to the
    // combined state, so that row has to stay last.
    co_await Shot("beceri_mp_yok_menzil_disi");
    Check(_slot->key->Color() == UI::ZelkW5Theme::Current().outOfRange,
          "J34 Talvor MP yok + menzil dışı: tuş kırmızı (menzil dışı da)");
    Hud().TestSlotState(0, 0);
    for (const float left : {0.5f, 0.15f}) {
        SlotPixels::Sweep passed{Part::Passed}, rest{Part::Left};
        co_await Cooling(left, passed);
        rest.Left = passed.Left;
        const Seen light = Compare(_plain, _icon, &SlotPixels::Same, passed),
                   dark = Compare(_plain, _icon, &SlotPixels::Same, rest);
        const char* const name = left == 0.5f ? "bekleme_yari" : "bekleme_gec";
        Check(light.Count > 20 && Ratio(light) >= 0.42f && Ratio(light) <= 0.58f && _slot->PusShown().W == 0,
              Format("J34 Talvor {0}: karartma ×{1:0.00} (0.42–0.58, aynı dilim maskesi), sütlü pus yok (pus {2:0.00})", name,
                     Ratio(light), _slot->PusShown().W));
        Check(_slot->ShowsNumber(), Format("J34 Talvor {0}: sarı sayaç ({1})", name, Hud().SlotState(0)));
        // The limit is relative to the slice beside it, which is dimmed already: at 0.5 of the
        // plain brightness there, the remaining slice may reach 0.3 at most on an evenly bright
        // icon.
        Check(dark.Count <= 20 || Ratio(dark) <= 0.6f * Ratio(light),
              Format("J34 Talvor {0}: kalan dilim daha koyu (L {1:0.0} → {2:0.0}, ≤ ×0.6)", name, light.Light, dark.Light));
    }
}

// ---- by the server

Routine HudSlotsLiveTest::Steps()
{
    constexpr int32_t scene = 31;
    constexpr Vec2 wolves{186, 119};
    Chat(".skills 30");    // their higher levels take more mana than comes back
    // Its counterpart is registered at once, so that an early end below does not leave the mode
    // on.
    Chat(".god 1");
    undo.Later([this] { Chat(".god 0"); });
    co_await Goto(scene, 2);
    co_await Tp(wolves);
    // Monsters may appear some time after the arrival. Running out of time is no failure by
    // itself; the missing target below is.
    co_await Await([this] { return bool(NearestMonster()); }, 15);
    const Npc target = NearestMonster();
    Step(Format("J34 canlı: sahne {0}, hedef {1}", client->SceneId, target ? target->displayName : "yok"));
    if (!target)
        co_return Fail(
            Format("J34 canlı: ölçüm koşulu yok — 60 m içinde canavar yok (sahne {0}), bekleme denenemedi", client->SceneId));
    co_await Cooldown();
    co_await NoMana();
}

// A living target is kept and a missing or dead one replaced by the nearest monster. It can be
// called over and over, as the long fight in NoMana needs.
void HudSlotsLiveTest::Aim() const
{
    if (const auto& target = client->combat->target; !target || target->dead)
        client->combat->SelectTarget(NearestMonster());
}

/// A skill that costs mana; -1: none is ready.
int32_t HudSlotsLiveTest::FirstReady() const
{
    const auto& bar = *Skills::ZelkSkillBar::Instance;
    // Skills aimed at the ground are left out, since a press alone does not choose a place, and so
    // are those without a mana cost, which would not help to empty the pool. Readiness is the
    // HUD's own word, so a changed wording there would make this find nothing.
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
    // Asked again, because the wait also ends when its 5 seconds are over.
    const int32_t used = FirstReady();
    if (used < 0)
        co_return Fail("çubukta mana isteyen hazır beceri yok");
    auto& bar = *Skills::ZelkSkillBar::Instance;
    bar.Press(used);
    // Only the beginning of the word is compared, so whatever follows it does not matter.
    const auto isCooling = [&] { return Hud().SlotState(used).starts_with("bekleme"); };
    // The cooldown is begun by the server's answer and not by the press, so it may take a while to
    // show.
    co_await Await(isCooling, 10);
    Step(Format("J34 canlı: yuva {0} kullanıldı ({1}) → '{2}'", used + 1, bar.LastResult, Hud().SlotState(used)));
    if (!isCooling())
        co_return Fail("J34 canlı: hedef varken hiçbir beceri sunucu beklemesine girmedi (davranış)");
    const auto slot = SlotAt(used);
    Check(slot->ShowsNumber() && slot->TonShown().X <= 0.5f,
          Format("J34 canlı bekleme (yuva {0}): karartma ve sayaç ({1})", used + 1, Hud().SlotState(used)));
    co_await Shot("beceri_canli_bekleme");
    co_await WaitFor([&] { return !isCooling(); }, 40, "bekleme bitti");
    // The wash outlasts the cooldown by half a second; without this pause it could still be found.
    co_await Seconds(0.8f);
    Check(slot->PusShown().W == 0 && !slot->ShowsNumber(), "bitti → '" + Hud().SlotState(used) + "', yuva yine parlak");
}

Routine HudSlotsLiveTest::NoMana()
{
    // Gives the first slot that lacks mana, or -1.
    const auto tired = [this] {
        for (int32_t i = 0; i < ZelkW5Hud::SlotCount; i++)
            if (Hud().SlotState(i) == "MP yok")
                return i;
        return -1;
    };
    auto& bar = *Skills::ZelkSkillBar::Instance;
    const float start = Engine::Time::Now();
    // Fights until one slot reports a lack of mana, at most 90 seconds. A round without a ready
    // skill just waits, and the target is renewed because monsters die on the way.
    while (tired() < 0 && Engine::Time::Now() - start < 90) {
        Aim();
        if (const int32_t next = FirstReady(); next >= 0)
            bar.Press(next);
        co_await Seconds(0.4f);
    }
    const int32_t slot = tired();
    if (slot < 0)
        co_return Fail(Format("J34 canlı: 90 sn içinde 'MP yok' olmadı (MP {0}/{1})", client->combat->Mp, client->combat->MaxMp));
    Check(SlotAt(slot)->AltShown() == ZelkW5Slot::MpTint,
          Format("J34 canlı MP yok (yuva {0}, MP {1}): Talvor kırmızı ton katmanı", slot + 1, client->combat->Mp));
    co_await Shot("beceri_canli_mp_yok");
    // The fight ends before the wait for mana begins. The wait follows the slot found above, even
    // if others recover earlier.
    client->combat->CancelEngage();
    co_await WaitFor([&] { return Hud().SlotState(slot) != "MP yok"; }, 60, "mana doldu");
    Check(SlotAt(slot)->AltShown().W == 0, "mana dolunca kırmızı ton kalktı");
}

}

}
