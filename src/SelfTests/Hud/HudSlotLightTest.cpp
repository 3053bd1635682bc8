/*
 * Measures in drawn frames how bright the first shortcut's icon is, starting from proof that the
 * measuring itself can be relied on. Steps puts a skill in the slot, then has a flat grey, an
 * empty slot and a copy of the icon drawn elsewhere examined before the slot's own icon is judged.
 * The order matters: FreeIcon leaves the icon's undisturbed light in _freeLight, and Ready
 * compares the slot with it. Ready in turn fills _ready, _seen and _rows, so it has to run before
 * Layers or Modern. Boxes added for measuring are destroyed again, so that they don't show in
 * later pictures.
 */
#include "SelfTests/Hud/HudSlotLightTest.h"

#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "SelfTests/Gameplay/LearnSkill.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using SlotPixels::Compare;
using SlotPixels::Measure;
using UI::ZelkW5HudBars;
using UI::ZelkW5Slot;

namespace {

const Scenario::Entry<HudSlotLightTest>
    hudSlotLightTest({.Switch = "-zelkW5BeceriIsik", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 11});

}

Routine HudSlotLightTest::Steps()
{
    co_await LearnSkill(this, 0);
    const auto bar = Skills::ZelkSkillBar::Instance;
    // Both are needed: the skill gives the cooldown fields that are kept below, and the icon gives
    // the pixels. The pointers are tested again after the wait.
    co_await WaitFor([&] { return bar->SkillAt(0) && bar->IconAt(0); }, 5, "yuva 1'de beceri");
    _skill = bar->SkillAt(0);
    _slot = SlotAt(0);
    if (!_skill || !_slot)
        co_return;
    const bool isLayered = ZelkW5Slot::OriginalLayers();
    Check(_slot->GammaLayers(), "J34: yuva 1 simgesi ZELK/W5/SlotIcon ile (orijinal katmanlar gama uzayında)");
    // The colour is compared in linear alpha with FanAlphaNow, to within 0.002. The 0.5 or 0.45 in
    // the message is for the reader and takes no part in the check.
    const Engine::Color sweep = _slot->radial->Color();
    Check(sweep.R == 0 && std::abs(sweep.A - ZelkW5Slot::FanAlphaNow()) < 0.002f,
          Format("J34: süpürme doğrusal alfa {0:0.000} (sRGB ×{1:0.00}; kip {2})", ZelkW5Slot::FanAlphaNow(),
                 isLayered ? 0.5f : 0.45f, isLayered ? "orijinal" : "W5 Talvor"));
    // Nothing is drawn in batch mode, so the checks on pixels end here. The two above read
    // properties alone and count there too.
    if (Engine::Application::IsBatch())
        co_return Skip("yuva parlaklığı", "çizim kapalı");
    // These are kept before a later step can change them. The layer mode is copied into its
    // lambda, so putting it back doesn't depend on this routine's locals.
    undo.Keep(_skill->CooldownEnd);
    undo.Keep(_skill->CooldownTotal);
    undo.Later([isLayered] { ZelkW5Slot::SetOriginalLayers(isLayered); });
    undo.Later([] { Bars().TestSlotState(0, 0); });
    co_await ZelkW5PkOnayTest::Kapat(0, [this](const std::string& line) { Step(line); });
    co_await Seconds(1);
    co_await CheckPlace();
    co_await CheckEmptySlot();
    co_await FreeIcon();
    co_await Ready();
    co_await (isLayered ? Layers() : Modern());
}

// ---- what it is measured by

/// Nothing lies over the bar: a flat grey is drawn as it is.
Routine HudSlotLightTest::CheckPlace()
{
    // Half of 255 is 127.5, which rounds to the 128 named in the message. The patch lies on the
    // second slot, leaving the skill's own slot untouched.
    constexpr float grey = 0.5f;
    const auto patch = UI::ZelkW5Ui::Stretch("J34Olcu", SlotAt(1)->Rect(), 6, 6, 6, 6);
    UI::ZelkW5Ui::Img(patch, UI::ZelkW5Ui::White(), {grey, grey, grey, 1});
    co_await Frames(2);
    Picture picture;
    co_await Look(patch, picture);
    // The centre pixel's green alone decides, within 2 steps; red and blue are just reported.
    // FreeIcon later judges a patch at this slot by more than its centre.
    const Engine::Pixel seen = SlotPixels::ReadGrey(picture).Centre;
    Check(
        std::abs(seen.G - SlotPixels::GreyWanted) <= 2,
        Format("J34 ölçüm koşulu: çubukta düz gri 128 → {0},{1},{2} (±2; üstünde karartan pencere yok)", seen.R, seen.G, seen.B));
    // The patch needs a frame to be gone, or the next picture could still show it.
    patch->MyNode().Destroy();
    co_await Frames(1);
}

Routine HudSlotLightTest::CheckEmptySlot()
{
    // 28.082 is the kit's centre colour 31,27,26 weighted by 0.299, 0.587 and 0.114: 9.269 +
    // 15.849 + 2.964. The slack is 2.808 + 1 = 3.808, so a light from about 24.3 to 31.9 passes,
    // and the former 67 is far outside.
    constexpr float kit = 28.082f, slack = 0.1f * kit + 1, inset = 8, belowKey = 0.75f;
    int32_t i = 0;
    while (i < ZelkW5HudBars::SlotCount && Bars().SlotState(i) != "boş")
        i++;
    // A full bar is no failure: without an empty slot there is nothing to measure, and the step is
    // reported as left out.
    if (i == ZelkW5HudBars::SlotCount)
        co_return Step("J34 boş yuva denetimi: çubuk 1'de boş yuva yok — atlandı");
    const auto slot = SlotAt(i);
    // This box gets no image. It just marks which part of the slot is read, 8 in from each edge.
    const auto ground = UI::ZelkW5Ui::Stretch("J34Bos", slot->Rect(), inset, inset, inset, inset);
    co_await Frames(1);
    Picture picture;
    co_await Look(ground, picture);
    ground->MyNode().Destroy();
    float light = 0;
    int32_t count = 0;
    // Rows are read from 0 up to three quarters of the height, which leaves out the part with the
    // key. A picture 40 high gives rows 0 to 30.
    for (int y = 0; float(y) <= belowKey * float(picture.Height) && y < picture.Height; y++)
        for (int x = 0; x < picture.Width; x++, count++)
            light += SlotPixels::Light(picture.At(x, y));
    // With no pixels the light becomes -1, which is 29.08 away from the kit's value and so fails
    // the check instead of dividing by zero.
    light = count ? light / float(count) : -1;
    Check(std::abs(light - kit) <= slack,
          Format(
              "J34 boş yuva ({0}) kitin koyu zemininde: L {1:0.0} (kit merkezi 31,27,26 → {2:0.0}, ±%10; eski ten rengi 83,64,37 "
              "→ 67)",
              slot->MyNode().Name, light, kit));
}

/// The icon's own way of being drawn changes nothing by itself.
Routine HudSlotLightTest::FreeIcon()
{
    // The first component is the gain: 1 leaves the light as it is, 1.13 raises it. The brighter
    // material serves as the counter-test at the end.
    constexpr Engine::Vec4 none{}, plain{1, 1, 0, 0}, brighter{1.13f, 1, 0, 0};
    constexpr float grey = 0.5f;
    const auto sprite = _slot->icon->Sprite();
    const auto texture = sprite ? sprite->Texture : nullptr;
    Step(Format(
        "J34 simge: '{0}' doku '{1}' {2}x{3} dikdörtgen {4} tür {5} preserveAspect {6}", sprite ? sprite->Name : "",
        texture ? texture->Name : "", texture ? texture->Width() : 0, texture ? texture->Height() : 0,
        sprite ? Format("{0:0},{1:0} {2:0}x{3:0}", sprite->Area.X, sprite->Area.Y, sprite->Area.Width, sprite->Area.Height) : "",
        Base::EnumName(_slot->icon->Kind()), _slot->icon->KeepsAspect()));
    // Without a sprite _freeLight keeps its -1, and Ready then leaves out the comparison with it.
    if (!sprite)
        co_return;

    // One box is used for the grey and for the four pictures of the icon. They share the same
    // pixels, so a difference between them comes from the material and not from sampling.
    const auto box = UI::ZelkW5Ui::Stretch("J34Doku", SlotAt(1)->Rect(), 4, 4, 4, 4);
    const auto image = UI::ZelkW5Ui::Img(box, UI::ZelkW5Ui::White(), {grey, grey, grey, 1});
    image->PointerTarget = false;
    co_await Frames(2);
    Picture patch;
    co_await Look(box, patch);
    const auto place = SlotPixels::ReadGrey(patch);
    Check(place.IsClean(),
          Format("J34 serbest simge ölçüm yeri ({0}): düz gri 128 → ortalama G {1:0.0}, ±2 dışı {2}/{3} piksel (≤ %1)",
                 "çubuk yuva 2 ortası", place.Green, place.Wrong, place.Count));

    image->SetSprite(sprite);
    // The grey of the place check has to go, or it would tint the icon in the pictures that
    // follow.
    image->SetColor({});
    // A coroutine lambda reads its captures from the lambda object, so draw has to stay alive
    // while it is awaited. The material is taken by value for the same reason, and the picture is
    // written after the frames have passed.
    const auto draw = [&](std::shared_ptr<Engine::Material> material, Picture& into) -> Routine {
        image->SetMaterial(material);
        co_await Frames(2);
        co_await Look(box, into);
    };
    Picture usual, layerless, washed, bright;
    co_await draw(nullptr, usual);
    co_await draw(ZelkW5Slot::IconMaterial(none, none, plain), layerless);
    co_await draw(ZelkW5Slot::IconMaterial(none, ZelkW5Slot::ClockWash, plain), washed);
    co_await draw(ZelkW5Slot::IconMaterial(none, none, brighter), bright);
    box->MyNode().Destroy();
    // The first picture is the reference: Plain is the light of the usual drawing, and Light that
    // of the one compared with it.
    const auto same = Compare(usual, layerless, &SlotPixels::Same), wash = Compare(usual, washed, &SlotPixels::Wash),
               gain = Compare(usual, bright, &SlotPixels::Same);
    _freeLight = same.Plain;
    Step(Format(
        "J34 serbest simge (aynı yer, sırayla): UI/Default L {0:0.0} · SlotIcon katmansız L {1:0.0} (piksel farkı {2:0.00}) "
        "· + pus L {3:0.0}",
        same.Plain, same.Light, same.Difference, wash.Light));
    // Two limits are needed, since pixels may change while their mean stays. With a plain light of
    // 100, the other must lie between 97 and 103, and the mean pixel difference may be 3 at most.
    Check(same.Difference <= 3 && std::abs(same.Light - same.Plain) <= 0.03f * same.Plain,
          Format("J34 serbest simge: SlotIcon katmansız = UI/Default aynı piksellerde (parlaklık {0:0.0} / {1:0.0} ±%3, piksel "
                 "farkı {2:0.00} ≤ 3; simge kendi başına karartılmaz / parlatılmaz)",
                 same.Plain, same.Light, same.Difference));
    // A small error alone could also come from a wash that hardly changes this icon. So the seen
    // difference must reach 80% of the predicted one: 32 where the formula gives 40.
    Check(wash.Error <= Exact && wash.Difference >= 0.8f * wash.Predicted,
          Format("J34 serbest simge: UI/Default → SlotIcon + pus 0x50E9FEBB formülü ±{0} (hata {1:0.0}, fark {2:0.0} / formül "
                 "{3:0.0})",
                 Exact, wash.Error, wash.Difference, wash.Predicted));
    // Shows that the measuring would notice a changed brightness. A gain of 1.13 has to be seen as
    // at least 1.05, so 100 must become 105 or more.
    Check(gain.Light >= 1.05f * gain.Plain,
          Format("J34 serbest simge negatif denetim: aynı yerde kazanç ×{0:0.00} görülür (L {1:0.0} → {2:0.0}, ×{3:0.00} ≥ 1.05)",
                 brighter.X, gain.Plain, gain.Light, Ratio(gain.Light, gain.Plain)));
    co_await SideBySide();
}

/// For the report only: the same in the open, where other things may lie below.
Routine HudSlotLightTest::SideBySide()
{
    constexpr Engine::Vec4 none{}, plain{1, 1, 0, 0};
    constexpr float left = 700, top = 400, size = 44, step = 60;
    const std::shared_ptr<Engine::Material> materials[] = {nullptr, ZelkW5Slot::IconMaterial(none, none, plain),
                                                           ZelkW5Slot::IconMaterial(none, ZelkW5Slot::ClockWash, plain)};
    std::vector<Engine::Ref<Engine::Ui::Box>> boxes;
    for (const auto& material : materials) {
        // The size before the push is the new box's index, which puts the boxes at 700, 760 and
        // 820 with gaps of 16 between them.
        const auto i = float(boxes.size());
        boxes.push_back(UI::ZelkW5Ui::TL(Format("J34DokuEski{0}", boxes.size()), &_slot->icon->Canvas()->Root()->Box(),
                                         left + step * i, top, size, size));
        const auto image = UI::ZelkW5Ui::Img(boxes.back(), _slot->icon->Sprite());
        image->PointerTarget = false;
        image->SetMaterial(material);
    }
    co_await Frames(2);
    Picture pictures[3];
    for (size_t i = 0; i < boxes.size(); i++)
        co_await Look(boxes[i], pictures[i]);
    // Compare pairs pixels, so the pictures are cut to the first one's size. The first is cut to
    // its own size, which leaves the measure for the others unchanged.
    for (Picture& each : pictures)    // where their edges fall on pixels differs
        each = each.Part(0, 0, pictures[0].Width, pictures[0].Height);
    Step(Format(
        "J34 serbest simge tanı (0.2.7 yerleşimi, ekran ortası yan yana, denetim değil): UI/Default L {0:0.0} · SlotIcon L "
        "{1:0.0} · pus formül hatası {2:0.0}",
        Measure(pictures[0]).Light, Measure(pictures[1]).Light, Compare(pictures[0], pictures[2], &SlotPixels::Wash).Error));
    for (const auto& box : boxes)
        box->MyNode().Destroy();
    co_await Frames(1);
}

/// What all states are compared with.
Routine HudSlotLightTest::Ready()
{
    const bool isLayered = ZelkW5Slot::OriginalLayers();
    Bars().TestPointer(0, false, false);
    Bars().TestSlotState(0, 0);
    co_await Frames(3);
    // The reference picture follows this check, because a window or a flash over the slot would
    // spoil each comparison made with _ready.
    co_await CheckUncovered(_slot, 5, "yuva 1 hazır başvurusu");
    co_await Look(_slot, _ready);
    if (isLayered)
        Check(_slot->AltShown().W == 0 && _slot->PusShown().W == 0,
              Format("J34 hazır: katman yok (alt {0:0.00}, pus {1:0.00}) — simge tam parlak", _slot->AltShown().W,
                     _slot->PusShown().W));
    co_await Shot("_beceri_hazir");
    _seen = Measure(_ready);
    _rows = {Format("hazır L {0:0.0} renk {1:0.0}", _seen.Light, _seen.Chroma)};
    // A negative _freeLight means that no free icon was measured. The 8% is wider than FreeIcon's
    // 3% because the two places sample the sprite differently: 100 there allows 92 to 108 here,
    // while a loss of 44% would give 56.
    if (isLayered && _freeLight >= 0)
        Check(
            std::abs(_seen.Light - _freeLight) <= 0.08f * _freeLight,
            Format("J34 hazır simge yuvada tam parlak: L {0:0.0} = serbest simge {1:0.0} (±%8, ayrı yerlerdeki örnekleme farkı; "
                   "eski siyah «Isima» lekesi −%44 idi)",
                   _seen.Light, _freeLight));
    Check(!_slot->Glow()->Enabled(), Format("J34 üstünde değilken ışıma kapalı ({0})", _slot->Glow()->Enabled()));
    // The same state is looked at twice to find the noise of the measuring. It must stay within 2,
    // well below the 8 that counts as visible.
    co_await Frames(1);
    co_await Look(_slot, _icon);
    const auto twice = Compare(_ready, _icon, &SlotPixels::Same);
    Check(twice.Difference <= Unchanged,
          Format("J34 negatif denetim: hazır iki kez → fark {0:0.00} ≤ 2 (ölçüm kararlı, {1} piksel)", twice.Difference,
                 twice.Count));
}

}
