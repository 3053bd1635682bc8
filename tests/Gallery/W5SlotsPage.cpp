/*
 * Covers the slots and the effects of the W5 kit on two pages. The first shows skill slots in
 * their states and a bag of 80 cells, both with pictures from Icons. The second sets up bars, lit
 * controls and four windows at different points of opening and closing. There the order of calls
 * makes the picture: each window is opened before its effect is moved on, and the closing one is
 * opened before it is closed.
 */
#include "Gallery/Page.h"
#include "Gallery/W5Stage.h"

#include "Engine/Render/Material.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Fx/ZelkW5Fx.h"
#include "UI/W5Fx/ZelkW5FxFlash.h"
#include "UI/W5Fx/ZelkW5FxHover.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5List.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Window.h"

using namespace Zelk;
using namespace Zelk::UI;

namespace {

// Gives a single null entry if the theme lacks either set, so the size is never 0 and Bag can take
// a remainder by it.
std::vector<std::shared_ptr<Sprite>> Icons()
{
    const auto& look = ZelkW5Ui::Th();
    if (!look.win || !look.hud)
        return {nullptr};
    return {look.hud->iconFlame, look.hud->iconBook, look.hud->iconStar,
            look.hud->iconCoin,  look.win->eqWeapon, look.win->eqShield};
}

/// Every state that a skill can be in, with its name below.
void Skills(const Ref<Box>& root)
{
    const Ref<Box> body = Gallery::W5::Window(root, "Beceriler", {-330, 190}, {720, 300})->Body;
    const struct {
        const char* Name;
        float Share, Seconds;
        bool Common, NoMp, Far, Dead, Over, Down;
    } states[] = {
        {"hazır", 0, 0, false, false, false, false, false, false},
        {"üzerinde", 0, 0, false, false, false, false, true, false},
        {"basılı", 0, 0, false, false, false, false, true, true},
        {"bekleme", 0.65f, 12.4f, false, false, false, false, false, false},
        {"az kaldı", 0.1f, 0.55f, false, false, false, false, false, false},
        {"ortak", 0.4f, 0.8f, true, false, false, false, false, false},
        {"MP yok", 0, 0, false, true, false, false, false, false},
        {"uzak", 0, 0, false, false, true, false, false, false},
        {"ölü", 0, 0, false, false, false, true, false, false},
    };
    const auto icons = Icons();
    float x = 8;
    for (size_t i = 0; i < std::size(states); i++, x += 74) {
        const auto& s = states[i];
        const Ref<Box> place = ZelkW5Ui::TL("Yer", body, x, 10, 52, 90);
        const auto slot = ZelkW5Slot::Create(place, "Yuva", 0, 0, 52, std::to_string(i + 1), true);
        // Over and Down are fields and not arguments of Apply, so they are set beforehand. The
        // small slots below don't get them, so their first three differ by icon and number alone.
        slot->Over = s.Over;
        slot->Down = s.Down;
        slot->Apply(icons[i % 3], true, s.Share, s.Seconds, s.Common, s.NoMp, s.Far, s.Dead, i == 0 ? "25" : "");
        ZelkW5Ui::Text(ZelkW5Ui::TL("Ad", place, -10, 60, 72, 16), s.Name, 12, ZelkW5Ui::Th().txt2, Align::Midline);
        const auto small = ZelkW5Slot::Create(body, "Kucuk", x + 8, 110, 36, std::to_string(i + 1), true);
        // Every fourth one has no icon, here i = 3 and 7, so "bekleme" and "uzak" are also seen
        // without a picture.
        small->Apply(i % 4 == 3 ? nullptr : icons[i % 3], true, s.Share, s.Seconds, s.Common, s.NoMp, s.Far, s.Dead);
    }
    // The flash takes its sprite from the hud set, so without one these three slots are left out.
    if (const auto& hud = ZelkW5Ui::Th().hud)
        for (int i = 0; i < 3; i++) {
            const auto ready = ZelkW5Slot::Create(body, "Hazir", 8 + float(i) * 74, 170, 52, std::nullopt, true);
            ready->Apply(icons[size_t(i)], true, 0, 0, false, false, false, false);
            ZelkW5UiFx::SlotReadyFlash(ready->Rect(), hud->slotCooldownFinish);
        }
}

void Bag(const Ref<Box>& root)
{
    const Ref<Box> body = Gallery::W5::Window(root, "Çanta", {330, 60}, {392, 560})->Body;
    const auto grid = ZelkW5SlotGrid::Create(body, "Izgara", 2, 6, 8, 10, 40, 4);
    const Color qualities[] = {
        {1, 1, 1, 1}, {0.35f, 0.85f, 0.4f, 1}, {0.35f, 0.6f, 1, 1}, {0.75f, 0.45f, 1, 1}, {1, 0.65f, 0.2f, 1}};
    const auto icons = Icons();
    for (int i = 0; i < 80; i++) {
        // Empty are 7, 18, 29, 40 and everything from 44 on; the last row, 72 to 79, is locked as
        // well.
        const bool empty = i > 43 || i % 11 == 7, locked = i >= 72;
        const Ref<Box> cell = ZelkW5Ui::TL("Hucre", body, 0, 0, 38, 38);
        // 7 leaves a remainder of 1 by six, so six icons simply follow one another: cell 8 gets 56
        // % 6, icon 2.
        const Ref<Image> icon =
            ZelkW5Ui::Img(ZelkW5Ui::Stretch("Simge", cell, 3, 3, 3, 3), empty ? nullptr : icons[size_t(i * 7) % icons.size()]);
        icon->SetEnabled(!empty);
        const Ref<Label> number = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Sayi", cell, 0, 0, 3, 1), i % 5 == 2 && !empty ? "12" : "",
                                                 12, {}, Align::BottomRight);
        // All cells are made at 0, 0, and the grid is told where each belongs: cell 13, the one
        // with Over, is column 5 of row 1.
        const auto slot = grid->AdoptCell(i % 8, i / 8, cell, icon, number);
        slot->Over = i == 13;
        slot->ItemState(empty, ZelkW5Slot::QualityOf(qualities[i % 5]), locked, i == 18);
    }
}

void Slots()
{
    const Ref<Box> root = Gallery::W5::Stage();
    // Comes before Skills, which starts the flashes.
    ZelkW5UiFx::ForceEnabled(true);
    Skills(root);
    Bag(root);
}

// ---- effects

void Bars(const Ref<Box>& body)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    // Attaches Fx at creation, so both values set below reach a bar that already has its effect.
    const auto bar = [&](float y, const std::shared_ptr<Sprite>& sprite, const Color& color, ZelkW5UiFx::BarKind kind) {
        return ZelkW5Bar::Create(ZelkW5Ui::TL("Cubuk", body, 0, y, body->Width(), 26), sprite, color)->Fx(kind);
    };
    const auto gray = look.hud ? look.hud->barFillGray : nullptr;
    const auto lost = bar(6, gray, look.hp, ZelkW5UiFx::BarKind::Hp), gained = bar(42, gray, look.hp, ZelkW5UiFx::BarKind::Hp),
               mana = bar(78, gray, look.mp, ZelkW5UiFx::BarKind::Mp), level = bar(114, gray, look.xp, ZelkW5UiFx::BarKind::Xp),
               low = bar(150, gray, look.hp, ZelkW5UiFx::BarKind::Hp);
    for (const auto& [one, before, after] : std::vector<std::tuple<Ref<ZelkW5Bar>, float, float>>{
             {lost, 0.9f, 0.45f}, {gained, 0.4f, 0.7f}, {mana, 0.8f, 0.8f}, {level, 0.5f, 1}, {low, 0.2f, 0.2f}}) {
        // Two values in a row give the effect a change to show: lost falls from 0.9 to 0.45,
        // gained rises from 0.4 to 0.7. For mana and low both values are the same, so nothing
        // moves.
        one->Set(before);
        one->Set(after);
    }
    // The function returns the 0.2 that low was set to, which lies under the 0.25 passed next;
    // change them together.
    ZelkW5UiFx::Pulse(low->fill, [] { return 0.2f; }, 0.25f, 0.5f);
}

/// Windows caught half-way as they open.
void Effects()
{
    const Ref<Box> root = Gallery::W5::Stage();
    ZelkW5UiFx::ForceEnabled(true);
    ZelkW5UiFx::WindowAnimOverride = true;
    // Only makes the window; each one is opened by hand below, at the moment its picture needs.
    const auto window = [&](const char* title, Vec2 at, Vec2 size) {
        const auto made = ZelkW5Window::Create(root, "Pencere", title, size);
        made->Rect()->SetPosition(at);
        return made;
    };
    const auto bars = window("Çubuklar", {-400, 200}, {560, 260});
    bars->Open();
    Bars(bars->Body);

    const auto controls = window("Parlayanlar", {-400, -160}, {560, 300});
    controls->Open();
    const auto lit = ZelkW5Button::Create(controls->Body, "Isikli", "Üzerinde", ZelkW5Button::Kind::Primary);
    const auto plain = ZelkW5Button::Create(controls->Body, "Isikli2", "Üzerinde", ZelkW5Button::Kind::Ghost);
    const auto dark = ZelkW5Button::Create(controls->Body, "Sonuk", "Dokunulmadı", ZelkW5Button::Kind::Ghost);
    ZelkW5Ui::PlaceTL(plain->Rect(), 150, 0);
    ZelkW5Ui::PlaceTL(dark->Rect(), 300, 0);
    // Leaves out dark, which shows the same kind of button as plain without the hover. Each button
    // needs a ZelkW5FxHover, as the result of Find is used at once.
    for (const auto& button : {lit, plain})
        button->MyNode().Find<ZelkW5FxHover>()->SetHover(true);
    const Ref<Box> row = ZelkW5Ui::TL("Satir", controls->Body, 0, 50, 500, 60);
    ZelkW5Ui::Img(row, Color{0, 0, 0, 0.4f});
    ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", row, 20), "Seçili karakter satırı", 18, ZelkW5Ui::Th().txt);
    // RowGlow may give nothing, hence the check. The glow's node is switched on by hand, as no
    // pointer is involved.
    if (const auto glow = ZelkW5Fx::RowGlow(row))
        glow->MyNode().SetActive(true);
    const char* materials[] = {"W5_Shimmer", "W5_ButtonGlow"};
    for (int i = 0; i < 2; i++) {
        const Ref<Box> plate = ZelkW5Ui::TL("Levha", controls->Body, float(i) * 255, 130, 245, 70);
        ZelkW5Ui::Img(plate, ZelkW5Ui::Th().ghostFill);
        // May be null; then _Amount is skipped and SetMaterial is handed the null.
        const auto material = ZelkW5Fx::New(materials[i]);
        if (material)
            material->SetFloat("_Amount", 1);
        ZelkW5Ui::Img(ZelkW5Ui::Stretch("Etki", plate, 1, 1, 1, 1), i ? ZelkW5Ui::Th().ghostFill : Color())
            ->SetMaterial(material);
    }

    const auto fill = [](const Ref<ZelkW5Window>& made) {
        const auto list = ZelkW5List::Create(ZelkW5Ui::Stretch("Liste", made->Body));
        list->Bind = [](ZelkW5List::Row& one, int i) { one.text->SetText(Base::Format("{0}. satır", i + 1)); };
        list->SetCount(8);
    };
    const auto opening = window("Açılıyor", {240, 200}, {380, 300}), forming = window("Beliriyor", {240, -160}, {380, 300}),
               late = window("Belirdi", {660, -160}, {380, 300}), closing = window("Kapanıyor", {660, 200}, {380, 300});
    for (const auto& made : {opening, forming, late, closing})
        fill(made);
    // Set before Open, so that the opening already finds it.
    forming->dissolve = late->dissolve = true;
    closing->Open();
    late->Open();
    // Moves the window's effect on by some seconds and then enables it, whatever state Advance
    // left it in. Needs a window that has a ZelkW5FxWindow.
    const auto freeze = [](const Ref<ZelkW5Window>& made, float seconds) {
        const auto effect = made->Rect()->Find<ZelkW5FxWindow>();
        effect->Advance(seconds);
        effect->SetEnabled(true);
    };
    // Moves the opening on by 1 before Close, so that the closing doesn't start from a window that
    // has only just been opened.
    freeze(closing, 1);
    closing->Close();
    opening->Open();
    forming->Open();
    // Moves late on by 0.1, while forming, which dissolves too, is left at its start; the pair
    // shows two moments of the same effect.
    freeze(late, 0.1f);
}

const Gallery::Page slots("w5-slots", &Slots, 4);
const Gallery::Page effects("w5-effects", &Effects, 4);

}
