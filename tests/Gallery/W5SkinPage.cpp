/*
 * Shows the pieces of ZelkW5Skin in one window: icons, buttons by tier and size, switches, tabs,
 * slots and a striped scrolling panel. The window, tabs, slots, panel and scroll bar are made by
 * the plain kit first and then handed to a Dress function, so each has to exist before its
 * dressing.
 */
#include "Gallery/Page.h"
#include "Gallery/W5Stage.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

using namespace Zelk;
using namespace Zelk::UI;
using namespace Gallery::W5;

namespace {

void Skin()
{
    using ZelkW5Skin::Boy, ZelkW5Skin::Kademe;
    // Comes before the first use of ZelkW5Skin, which the whole page builds on.
    AwaitSkin();
    const Ref<Box> root = Stage();
    const Ref<ZelkW5Window> window = Window(root, "Beceriler", {0, 0}, ZelkW5Skin::WindowSize(Boy::M));
    ZelkW5Skin::DressWindow(window, "K");
    const Ref<Box> body = window->Body;
    ZelkW5Skin::Divider(body, 20, 30, 820);
    float x = 20;
    for (const char* name : {"agac", "ates", "damla", "govde", "hedef", "kalkan", "kalp", "kilic", "kitap", "metal", "ruzgar",
                             "simsek", "su", "tac", "toprak", "tuy", "yildiz", "yumruk"}) {
        ZelkW5Skin::Icon(body, name, x, 50, 36);
        // Eighteen icons from 20 on: the last starts at 785 and ends at 821, short of 840, where
        // the panel below ends.
        x += 45;
    }
    const std::pair<Kademe, const char*> tiers[] = {
        {Kademe::Birincil, "Öğren"}, {Kademe::Ikincil, "Geliştir"}, {Kademe::Tehlikeli, "Unut"}, {Kademe::Hayalet, "Kapat"}};
    float y = 110;
    for (const Boy size : {Boy::L, Boy::M, Boy::S}) {
        x = 20;
        for (const auto& [tier, text] : tiers) {
            const auto button = ZelkW5Skin::Button(body, text, text, tier, size, {});
            ZelkW5Ui::PlaceTL(button->Rect(), x, y);
            // Steps by the real width, as the captions differ in length.
            x += button->Rect()->Width() + 16;
        }
        y += ZelkW5Skin::ButtonHeight(size) + 14;
    }
    const auto off = ZelkW5Skin::Button(body, "Kapalı", "Kapalı", Kademe::Birincil, Boy::M, {});
    ZelkW5Ui::PlaceTL(off->Rect(), 620, 168);
    off->button->SetInteractable(false);
    for (int i = 0; i < 2; i++)
        ZelkW5Skin::SetSwitch(ZelkW5Skin::Switch(ZelkW5Ui::TL("Anahtar", body, 20 + float(i) * 80, 270, 60, 28)), i == 0);
    // The strip reaches from 200 to 840 at the same height as the slots, which start at 610, so
    // the tabs themselves have to end before that.
    ZelkW5Skin::DressTabs(ZelkW5TabBar::Create(ZelkW5Ui::TL("Sekmeler", body, 200, 262, 640, ZelkW5Skin::TabH),
                                               {"Saldırı", "Savunma", "Şifa"}, ZelkW5Skin::TabH, 120));
    for (int i = 0; i < 5; i++) {
        const auto slot = ZelkW5Slot::Create(body, "Yuva", 610 + float(i) * 46, 262, 36, {}, true);
        ZelkW5Skin::DressSlot(slot);
        slot->icon->SetSprite(
            ZelkW5Skin::S(std::array{"ikon_kilic", "ikon_kalkan", "ikon_tac", "ikon_tuy", "ikon_kalp"}[size_t(i)]));
        slot->icon->SetEnabled(true);
        // The first entry is an empty optional, so slot 0 shows an item without a quality colour.
        slot->ItemState(false,
                        std::array<std::optional<Color>, 5>{
                            {{}, Color{0, 1, 0, 1}, Color{0, 0, 1, 1}, Color{0.7f, 0, 1, 1}, Color{1, 0.7f, 0, 1}}}[size_t(i)],
                        false, false);
    }
    const Ref<Box> panel = ZelkW5Ui::TL("Panel", body, 20, 320, 820, 250);
    ZelkW5Skin::DressPanel(ZelkW5Ui::Img(panel, Color()));
    Ref<Engine::Ui::ScrollView> scroll;
    const Ref<Box> content = ZelkW5Ui::ScrollView(panel, scroll, 24, true);
    content->SetHeight(24 * 30);
    // ScrollView above fills in scroll, so this can't come earlier.
    ZelkW5Skin::DressScroll(scroll->VerticalBar());
    for (int i = 0; i < 30; i++) {
        const Ref<Box> row = ZelkW5Ui::TopStrip("Satir", content, 0, 6, float(i) * 24, 24);
        // Odd rows get the stripe. Row 4 is even and would get no picture, so it is asked for
        // separately and has one of its own.
        if (i % 2 || i == 4)
            ZelkW5Skin::Img(row, i == 4 ? "satir_ustunde" : "satir_zebra");
        ZelkW5Skin::Txt(ZelkW5Ui::Stretch("Yazi", row, 10, 0, 10, 0), Base::Format("Kılıç dansı, {0}. aşama", i + 1),
                        ZelkW5Skin::SizeSmall, i == 4 ? ZelkW5Skin::GoldHi : ZelkW5Skin::Text);
    }
}

const Gallery::Page skin("w5-skin", &Skin, 6);

}
