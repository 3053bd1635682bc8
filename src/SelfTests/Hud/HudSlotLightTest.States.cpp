/*
 * Measures slot 0 in forced states, once for the modern look (Modern) and once for the legacy one
 * (Layers). Force and Cooling bring about a state and leave its picture in _icon, which the
 * calling method compares with the reference pictures _plain and _ready before the next state
 * overwrites it. The slot, the skill, _ready and its measurement _seen are only read here and have
 * to be filled beforehand. _rows collects the brightness values for one closing line. The order
 * within both runs matters, since cooldowns and forced states carry over from one step to the
 * next.
 */
#include "SelfTests/Hud/HudSlotLightTest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Skills/ZelkSkills.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Theme.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using SlotPixels::Compare;
using SlotPixels::Measure;
using SlotPixels::Part;
using SlotPixels::Seen;
using UI::ZelkW5Slot;

namespace {

// In seconds. It is long enough for the sweep to move little while a picture is taken: one second
// is a twentieth of the circle.
constexpr float WholeCooldown = 20;
// A slice has to have more than this many, or its mean says too little.
constexpr int32_t Enough = 20;    // pixels

}

// The state stays forced after the return, so checks of layers and key colours may follow. It
// takes another call with 0 to lift it.
Routine HudSlotLightTest::Force(int32_t mode)
{
    Bars().TestSlotState(0, mode);
    co_await Frames(2);
    co_await Look(_slot, _icon);
}

// Takes the part still to come: 0.15 sets the end 3 seconds ahead. A forced state is left alone,
// so it has to be lifted before.
Routine HudSlotLightTest::Cooling(float left)
{
    _skill->CooldownTotal = WholeCooldown;
    _skill->CooldownEnd = Engine::Time::Now() + WholeCooldown * left;
    co_await Frames(2);
    co_await Look(_slot, _icon);
}

// ---- by brightness

Routine HudSlotLightTest::Modern()
{
    // Comes first because the checks that follow measure against _plain, and it leaves the modern
    // look switched on.
    co_await PlainIcon();
    CheckReady();
    co_await ModernStates();
    co_await FarAndTired();
    co_await ModernCooldown(0.5f, "bekleme_yari");
    co_await ModernCooldown(0.15f, "bekleme_gec");
    // Needs the last cooldown still running, so it has to follow at once: only about 3 seconds
    // were left when that one began.
    co_await NotTheOldLook();
    Step("J34 Talvor yuva parlaklığı (sRGB ortalama, yazılar hariç): " + Base::Join(_rows, " · "));
}

/// In the other look a ready icon has no layer at all.
Routine HudSlotLightTest::PlainIcon()
{
    ZelkW5Slot::SetOriginalLayers(true);
    co_await Frames(2);
    co_await CheckUncovered(_slot, 5, "B, katmansız yuva");
    co_await Look(_slot, _plain);
    // The slot's material is held here while the icon is drawn in the default way, and put back
    // before the checks. The slot and its pixels are the same in both pictures, so only the
    // material can differ.
    const auto material = _slot->icon->Material();
    _slot->icon->SetMaterial(nullptr);
    Picture usual;
    co_await Look(_slot, usual);
    _slot->icon->SetMaterial(material);
    const Seen same = Compare(usual, _plain, &SlotPixels::Same);
    // The means may differ by 3 %, so 97 to 103 for 100. The difference by pixel is limited too,
    // since equal means could hide one part that got brighter and another that got darker.
    Check(std::abs(same.Light - same.Plain) <= 0.03f * same.Plain && same.Difference <= 3,
          Format("J34 yuvada SlotIcon katmansız = UI/Default (aynı yuva, aynı pikseller): L {0:0.0} / {1:0.0} ±%3, piksel farkı "
                 "{2:0.00} ≤ 3",
                 same.Plain, same.Light, same.Difference));
    co_await Frames(1);
    ZelkW5Slot::SetOriginalLayers(false);
    co_await Frames(2);
}

/// It shines a little, in its own colours.
void HudSlotLightTest::CheckReady()
{
    const Seen plain = Measure(_plain);
    const float ratio = Ratio(_seen.Light, plain.Light);
    // Assigned and not appended, so the list starts anew with these two rows.
    _rows = {Format("B (aynı yuva, katmansız) L {0:0.0} (serbest simge {1:0.0})", plain.Light, _freeLight),
             Format("hazır L {0:0.0} (×{1:0.00}) renk {2:0.0}", _seen.Light, ratio, _seen.Chroma)};
    Check(_slot->TonShown().X == 1.13f,
          Format("J34 Talvor hazır: kazanç ×{0:0.00}, iç parlama {1:0.00}", _slot->TonShown().X, _slot->TonShown().Z));
    // The range lies around the gain of 1.13: a plain brightness of 100 has to become 106 to 122.
    Check(ratio >= 1.06f && ratio <= 1.22f,
          Format("J34 Talvor hazır biraz daha parlak: L {0:0.0} → {1:0.0} (×{2:0.00}, aralık ×1.06–1.22)", plain.Light,
                 _seen.Light, ratio));
    // A gain that pushed the icon towards white would make it brighter but paler; this limit
    // catches that.
    Check(_seen.Chroma >= 0.95f * plain.Chroma,
          Format("J34 Talvor hazır: doygunluk korunur (renk {0:0.0} → {1:0.0}, ≥ %95)", plain.Chroma, _seen.Chroma));
    // Without any pixel the share would be 0 of 0 and pass, hence the test of the count.
    Check(_seen.Count > 0 && float(_seen.Clipped) <= 0.03f * float(_seen.Count),
          Format("J34 Talvor hazır: kırpma yok ({0}/{1} piksel 254+ , ≤ %3)", _seen.Clipped, _seen.Count));
}

/// What can't be used is clearly darker.
Routine HudSlotLightTest::ModernStates()
{
    constexpr struct {
        const char *Name, *Picture;
    } states[] = {{"MP yok", "mp_yok"}, {"kullanılamaz", "kullanilamaz"}, {"menzil dışı", "menzil_disi"}};
    // The mode is the row's place in the table, counted from 1, so rows can't be reordered. It is
    // raised at the end of the body, which a continue would skip.
    for (int32_t mode = 1; const auto& [name, picture] : states) {
        co_await Force(mode);
        // Two references are in use: the drop is measured from the ready icon, as a player sees
        // the change, while the ratio is taken from the plain icon, to which the limits refer.
        const Seen seen = Compare(_ready, _icon, &SlotPixels::Same);
        const float ratio = Ratio(seen.Light, Measure(_plain).Light), drop = _seen.Light - seen.Light;
        _rows.push_back(Format("{0} L {1:0.0} (×{2:0.00}) renk {3:0.0}", name, seen.Light, ratio, seen.Chroma));
        Check(drop >= Distinct(_seen.Light),
              Format("J34 Talvor {0}: tek bakışta fark L {1:0.0} − {2:0.0} = {3:0.0} ≥ {4:0.0} (min 60, hazırın %45'i)", name,
                     _seen.Light, seen.Light, drop, Distinct(_seen.Light)));
        if (mode == 1) {
            Check(ratio >= 0.33f && ratio <= 0.6f && seen.Redder >= 15,
                  Format("J34 Talvor MP yok: karartılmış taban ×{0:0.00} (0.33–0.60) + kırmızı ton R−G {1:+0.0;-0.0} ≥ 15", ratio,
                         seen.Redder));
        } else {
            // Colour is divided by brightness, because darkening alone lowers both. Colour 40 at
            // brightness 100 is 0.4, and 20 at 50 is still 0.4 and fails; 0.34 or less is asked
            // for.
            const float before = Ratio(_seen.Chroma, _seen.Light), now = Ratio(seen.Chroma, seen.Light);
            Check(ratio >= 0.34f && ratio <= 0.5f, Format("J34 Talvor {0}: ×{1:0.00} parlaklık (0.34–0.50)", name, ratio));
            Check(now <= 0.85f * before,
                  Format("J34 Talvor {0}: doygunluk düşer (renk/L {1:0.00} → {2:0.00}, ≤ ×0.85)", name, before, now));
        }
        co_await Shot(std::string("_beceri_") + picture);
        mode++;
    }
}

Routine HudSlotLightTest::FarAndTired()
{
    constexpr int32_t both = 5;
    constexpr float gain = 0.45f;
    co_await Force(both);
    const Seen seen = Compare(_ready, _icon, &SlotPixels::Same);
    const float ratio = Ratio(seen.Light, Measure(_plain).Light);
    const bool isTinted = _slot->AltShown() == ZelkW5Slot::MpTint;
    _rows.push_back(Format("MP yok + menzil dışı L {0:0.0} (×{1:0.00})", seen.Light, ratio));
    // The lack of mana wins in the state word and in the tint. That the target is too far as well
    // shows only in the key's colour, checked below.
    Check(Bars().SlotState(0) == "MP yok" && isTinted && _slot->TonShown().X == gain,
          Format("J34 Talvor MP yok + menzil dışı: durum '{0}', kırmızı ton katmanı {1}, kazanç ×{2:0.00} (×{3:0.00})",
                 Bars().SlotState(0), isTinted ? "var" : "YOK", _slot->TonShown().X, gain));
    Check(ratio >= 0.33f && ratio <= 0.6f && seen.Redder >= 15,
          Format("J34 Talvor MP yok + menzil dışı: karartılmış taban ×{0:0.00} (0.33–0.60) + kırmızı ton R−G {1:+0.0;-0.0} ≥ 15",
                 ratio, seen.Redder));
    Check(_slot->key->Color() == UI::ZelkW5Theme::Current().outOfRange,
          "J34 Talvor MP yok + menzil dışı: tuş kırmızı (menzil dışı da)");
    co_await Shot("_beceri_mp_yok_menzil_disi");
    // Cooling does not lift a forced state, so the cooldowns that follow depend on this.
    co_await Force(0);
}

Routine HudSlotLightTest::ModernCooldown(float left, std::string name)
{
    co_await Cooling(left);
    // Read from the slot after the picture, so that both masks are cut at the angle that was
    // drawn.
    const float fill = _slot->radial->Fill().Amount;
    const SlotPixels::Sweep over{Part::Passed, fill}, rest{Part::Left, fill};
    const Seen passed = Compare(_plain, _icon, &SlotPixels::Same, over), shaded = Compare(_ready, _icon, &SlotPixels::Same, rest);
    // The ready brightness of the same slice, not of the whole icon: parts of an icon differ in
    // brightness, and a mean over all of it would not be comparable.
    const float ready = Compare(_ready, _icon, &SlotPixels::Same, over).Plain, ratio = Ratio(passed.Light, passed.Plain);
    _rows.push_back(
        Format("{0} ({1:0.00}) L {2:0.0} (×{3:0.00} aynı dilimde, hazır {4:0.0})", name, fill, passed.Light, ratio, ready)
        + (shaded.Count > 0 ? Format(", süpürme altı L {0:0.0}", shaded.Light) : ""));
    Check(passed.Count > Enough && ratio >= 0.42f && ratio <= 0.58f && _slot->PusShown().W == 0,
          Format("J34 Talvor {0}: karartma ×{1:0.00} (0.42–0.58, aynı dilim maskesi), sütlü pus yok (pus {2:0.00})", name, ratio,
                 _slot->PusShown().W));
    Check(ready - passed.Light >= Distinct(ready),
          Format("J34 Talvor {0}: tek bakışta fark {1:0.0} ≥ {2:0.0} (min 60, hazırın %45'i; aynı dilim)", name,
                 ready - passed.Light, Distinct(ready)));
    // At half time the remaining slice must be large enough, and a small one is a failure. Later
    // it may be too thin, and is then left unjudged.
    if (left >= 0.5f || shaded.Count > Enough)    // half of the icon is more than enough
        Check(shaded.Count > Enough && shaded.Light <= 0.6f * passed.Light,
              Format("J34 Talvor {0}: kalan dilim daha koyu (L {1:0.0} → {2:0.0}, ≤ ×0.6)", name, passed.Light, shaded.Light));
    Check(_slot->ShowsNumber(), "J34 Talvor " + name + ": sarı sayaç (" + Bars().SlotState(0) + ")");
    co_await Shot("_beceri_" + name);
}

/// The other look would pass none of this. Its ready icon is the plain one, as soon as the end of the cooldown has faded.
Routine HudSlotLightTest::NotTheOldLook()
{
    // The cooldown of the step before is still running, so the same state is now seen in the
    // legacy look.
    ZelkW5Slot::SetOriginalLayers(true);
    co_await Frames(2);
    co_await Look(_slot, _icon);
    const Seen washed = Compare(_plain, _icon, &SlotPixels::Same, {Part::Passed, _slot->radial->Fill().Amount});
    const float milky = Ratio(washed.Light, washed.Plain);
    // 0.58 is the upper limit ModernCooldown allows for the passed slice. The milky wash has to
    // lie above it, or that range could not tell the looks apart.
    Check(milky > 0.58f,
          Format("J34 Talvor negatif denetim: orijinal sütlü pus ×{0:0.00} Talvor bekleme aralığını (≤ 0.58) geçmez", milky));
    // Ends the cooldown; the pause is longer than the half second the wash stays.
    _skill->CooldownEnd = Engine::Time::Now() - 0.01f;
    co_await Seconds(0.8f);
    co_await LookForCover(_slot, 3);
    const double start = Engine::Time::Unscaled();
    std::string first;
    // Measures at least once and then again every quarter of a second until the icon is plain or 3
    // seconds are over. The last picture is the one judged, and the first is kept for the message,
    // to show whether waiting changed anything.
    for (int32_t count = 1;; count++) {
        co_await Look(_slot, _icon);
        const Seen seen = Compare(_plain, _icon, &SlotPixels::Same);
        const float ratio = Ratio(seen.Light, seen.Plain);
        if (first.empty())
            first = Format("ilk ölçüm ×{0:0.00}, fark {1:0.0}", ratio, seen.Difference);
        // 1.06 is the lower limit for a ready icon in CheckReady, so a picture that passes here
        // would fail there.
        const bool isPlain = ratio < 1.06f && seen.Difference <= Unchanged;
        if (!isPlain && Engine::Time::Unscaled() - start < 3) {
            co_await Seconds(0.25f);
            continue;
        }
        Check(isPlain && cover.IsClear,
              Format(
                  "J34 Talvor negatif denetim: orijinal kipte hazır ×{0:0.00} = katmansız (Talvor hazır aralığını ≥ 1.06 geçmez; "
                  "B'den piksel farkı {1:0.0} ≤ 2, {2} ölçüm ({3}), kazanç ×{4:0.00}; ölçüm yeri: {5})",
                  ratio, seen.Difference, count, first, _slot->TonShown().X, cover.Text));
        break;
    }
    ZelkW5Slot::SetOriginalLayers(false);
    co_await Frames(2);
}

// ---- by layers

/// Only what can't be used is darker; a cooldown lies as a milky wash over all of it.
Routine HudSlotLightTest::Layers()
{
    // The third state is still forced when the key's colour is checked, and it must be lifted
    // before the cooldowns.
    co_await LayeredState(1, "MP yok", "mp_yok");
    co_await LayeredState(2, "kullanılamaz", "kullanilamaz");
    co_await LayeredState(3, "menzil dışı", "menzil_disi");
    Check(_slot->key->Color() != UI::ZelkW5Theme::Current().outOfRange,
          "J34 orijinal menzil dışı: kırmızı tuş yok (W5 Talvor'a özgü)");
    co_await Force(0);
    co_await LayeredCooldown(0.5f, "bekleme_yari");
    co_await LayeredCooldown(0.15f, "bekleme_gec");
    // Cuts short the cooldown that the line before left running.
    co_await EndOfCooldown();
    Step("J34 yuva parlaklığı (sRGB ortalama, yazılar hariç): " + Base::Join(_rows, " · "));
}

Routine HudSlotLightTest::LayeredState(int32_t mode, std::string name, std::string picture)
{
    constexpr int32_t unusable = 2;
    co_await Force(mode);
    const Seen seen = Compare(_ready, _icon, mode == unusable ? &SlotPixels::Black : &SlotPixels::Same);
    _rows.push_back(Format("{0} L {1:0.0} renk {2:0.0}", name, seen.Light, seen.Chroma));
    if (mode == unusable) {
        // At least 80 % of the predicted change must be seen, but no less than Visible: a
        // prediction of 50 asks for 40, one of 5 asks for 8. The other two values are
        // counterproofs, an unchanged icon and a darkening calculated in linear light, and neither
        // may fit.
        const float least = std::max(0.8f * seen.Predicted, Visible), unlike = Compare(_ready, _ready, &SlotPixels::Black).Error,
                    inLight = Compare(_ready, _icon, &SlotPixels::BlackInLight).Error;
        Check(seen.Error <= Exact,
              Format("J34 {0}: orijinal formül {1} ±{2} — hata {3:0.0}", name, "CLOCK_BLACK (100,0,0,0)", Exact, seen.Error));
        Check(seen.Difference >= least,
              Format("J34 {0}: hazırdan belirgin fark {1:0.0} (formül {2:0.0}, alt sınır {3:0.0}); parlaklık {4:0.0} → {5:0.0}",
                     name, seen.Difference, seen.Predicted, least, seen.Plain, seen.Light));
        Check(unlike > 2 * Exact,
              Format("J34 negatif denetim {0}: hazır görüntü bu formülü geçmez (hata {1:0.0} > {2})", name, unlike, 2 * Exact));
        Check(seen.Light <= 0.7f * seen.Plain, Format("J34 {0}: parlaklık ≥ %30 düşer ({1:0.0} → {2:0.0}, %{3:0})", name,
                                                      seen.Plain, seen.Light, (1 - Ratio(seen.Light, seen.Plain)) * 100));
        Check(inLight > Exact,
              Format("J34 negatif denetim {0}: doğrusal ışıkta karartma (düz Image) ile uyuşmaz (hata {1:0.0} > {2})", name,
                     inLight, Exact));
    } else {
        // The pixels must be those of the ready icon and the layer itself fully transparent, so a
        // layer too faint to measure is caught as well.
        Check(
            seen.Difference <= Unchanged && _slot->AltShown().W == 0,
            Format(
                "J34 orijinal {0}: beceride çizim yok (CLOCK_RED 2013'ten beri yalnız binek; menzil denetimi yok) — fark {1:0.0} "
                "≤ 2",
                name, seen.Difference));
    }
    co_await Shot("_beceri_" + picture);
}

Routine HudSlotLightTest::LayeredCooldown(float left, std::string name)
{
    co_await Cooling(left);
    const float fill = _slot->radial->Fill().Amount;
    const SlotPixels::Sweep over{Part::Passed, fill}, rest{Part::Left, fill};
    // The passed slice has the wash alone, the remaining one the wash with the shade over it, so
    // each slice has a formula of its own.
    const Seen light = Compare(_ready, _icon, &SlotPixels::Wash, over),
               dark = Compare(_ready, _icon, &SlotPixels::WashInShade, rest);
    _rows.push_back(Format("{0} ({1:0.00}) pus L {2:0.0} renk {3:0.0}", name, fill, light.Light, light.Chroma)
                    + (dark.Count > 0 ? Format(", süpürme altı L {0:0.0}", dark.Light) : ""));
    // The number in the message has alpha first: 0x50 is 80, 0xE9 is 233, 0xFE is 254 and 0xBB is
    // 187. The vector holds the same bytes as fractions with alpha last.
    Check(_slot->PusShown() == Engine::Vec4{233 / 255.0f, 254 / 255.0f, 187 / 255.0f, 80 / 255.0f},
          "J34 " + name + ": pus 0x50E9FEBB açık (" + Bars().SlotState(0) + ")");
    Check(
        light.Count > Enough && light.Error <= Exact && light.Difference >= std::max(0.8f * light.Predicted, Visible),
        Format(
            "J34 {0}: geçen kısım = pus 0x50E9FEBB formülü ±{1} (hata {2:0.0}, fark {3:0.0} / formül {4:0.0}, parlaklık {5:0.0} "
            "→ {6:0.0}, {7} px)",
            name, Exact, light.Error, light.Difference, light.Predicted, _seen.Light, light.Light, light.Count));
    if (left >= 0.5f || dark.Count > Enough)    // half of the icon is more than enough
        Check(
            dark.Count > Enough && dark.Error <= Exact && dark.Difference >= Visible && dark.Light <= 0.7f * light.Light,
            Format(
                "J34 {0}: kalan dilim = pus + 0x80000000 süpürme ±{1} (hata {2:0.0}, fark {3:0.0}, parlaklık {4:0.0} → {5:0.0}, "
                "{6} px)",
                name, Exact, dark.Error, dark.Difference, _seen.Light, dark.Light, dark.Count));
    // Taken over the same slice as the check above, so the counterproof covers exactly the pixels
    // that were judged.
    const float unlike = Compare(_ready, _ready, &SlotPixels::Wash, over).Error;
    Check(unlike > 2 * Exact, Format("J34 negatif denetim {0}: hazır görüntü pus formülünü geçmez (hata {1:0.0})", name, unlike));
    co_await Shot("_beceri_" + name);
}

Routine HudSlotLightTest::EndOfCooldown()
{
    _skill->CooldownEnd = Engine::Time::Now() - 0.01f;
    co_await Frames(2);
    // Noted before the pause, since both moments are needed: a wash that vanished at once would
    // otherwise pass as one that faded in time.
    const bool stays = _slot->PusShown().W > 0;
    co_await Seconds(0.8f);
    Check(stays && _slot->PusShown().W == 0, Format("J34 bitiş: pus 500 ms kalır, sonra kalkar ({0})", stays));
}

}
