/*
 * Shows the basic parts of the W5 kit on two pages. Basics fills one window with text rows, a
 * scrolling list, inputs and buttons and another with item cells and a bar, then adds a tooltip
 * and a popup. Question opens a modal over an ordinary window. Both start from Stage, and
 * positions within a window are fixed numbers, so parts that grow have to be moved apart by hand.
 */
#include "Gallery/Page.h"
#include "Gallery/W5Stage.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

using namespace Zelk;
using namespace Zelk::UI;
using namespace Gallery::W5;

namespace {

void Basics()
{
    const Ref<Box> root = Stage();
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Ref<Box> body = Window(root, "Karakter Bilgisi", {-420, 0}, {520, 620})->Body;
    ZelkW5Ui::Section(body, "Özellikler", 0, 30);
    float y = 40;
    for (const auto& [name, value] : std::vector<std::pair<const char*, const char*>>{{"Saldırı gücü", "1.284"},
                                                                                      {"Savunma", "962"},
                                                                                      {"Vuruş şansı", "% 87"},
                                                                                      {"Kaçınma", "% 12"},
                                                                                      {"Kritik vuruş", "% 24"}}) {
        ZelkW5Ui::Text(ZelkW5Ui::TL("Ad", body, 10, y, 220, 22), name, look.sizeBody, look.txt2);
        ZelkW5Ui::Text(ZelkW5Ui::TR("Deger", body, 10, y, 220, 22), value, look.sizeBody, look.txt, Align::MidlineRight, true);
        // The last of the five rows starts at 136 and ends at 158, before the next section at 180.
        y += 24;
    }
    ZelkW5Ui::Section(body, "Notlar", 180, 30);
    const Ref<Box> list = ZelkW5Ui::TL("Liste", body, 0, 216, 488, 200);
    ZelkW5Ui::Img(list, Color{0, 0, 0, look.listAlpha});
    Ref<Engine::Ui::ScrollView> scroll;
    const Ref<Box> content = ZelkW5Ui::ScrollView(list, scroll, look.rowH, true);
    // Twenty rows of 22 make 440, more than the 200 of the list, so there is something to scroll.
    // The height isn't taken from the rows; change it along with the loop.
    content->SetHeight(22 * 20);
    for (int i = 0; i < 20; i++)
        ZelkW5Ui::Text(ZelkW5Ui::TopStrip("Satir", content, 4, 4, float(i) * 22, 22),
                       Base::Format("{0}. Pınarbaşı köyünün çeşmesinde şifalı su akıyor.", i + 1), look.sizeSecondary, look.txt);
    const auto input = ZelkW5Input::Create(ZelkW5Ui::TL("Giris", body, 0, 430, 240, look.inputH), "Adını yaz…");
    ZelkW5Input::Create(ZelkW5Ui::TL("Giris2", body, 250, 430, 100, look.inputH), "", true)->SetText("250");
    (void)input;
    // Puts a button into the row at 480. Only x varies, and the round buttons from 380 on limit
    // how far it can go.
    const auto place = [&](const Ref<ZelkW5Button>& button, float x) { ZelkW5Ui::PlaceTL(button->Rect(), x, 480); };
    place(ZelkW5Button::Create(body, "Kaydet", "Kaydet", ZelkW5Button::Kind::Primary), 0);
    place(ZelkW5Button::Create(body, "Vazgec", "Vazgeç", ZelkW5Button::Kind::Ghost), 130);
    const auto off = ZelkW5Button::Create(body, "Sil", "Sil", ZelkW5Button::Kind::Ghost);
    place(off, 260);
    off->button->SetInteractable(false);
    for (int i = 0; i < 3; i++) {
        const Ref<Box> round = ZelkW5Ui::TL("Yuvarlak", body, 380 + float(i) * 38, 478, 34, 34);
        round->Add<Image>();
        ZelkW5Button::Style(round->Add<Button>(), "", ZelkW5Button::Kind::Round, 0, 0,
                            look.hud ? std::array{look.hud->iconBook, look.hud->iconStar, look.hud->iconFlame}[size_t(i)]
                                     : nullptr);
    }

    const Ref<Box> second = Window(root, "Eşya", {60, 160}, {360, 300})->Body;
    if (look.win)
        for (int i = 0; i < 14; i++) {
            // Needs an entry for each of the 14 rounds, as begin()[i] has no bounds check. The
            // order decides which cells are marked below: 3 is eqShoulders, 5 is eqBelt and 8 is
            // eqWeapon.
            const auto pictures = {look.win->eqHead,    look.win->eqNecklace, look.win->eqChest,   look.win->eqShoulders,
                                   look.win->eqBracers, look.win->eqBelt,     look.win->eqFinger,  look.win->eqBoots,
                                   look.win->eqWeapon,  look.win->eqShield,   look.win->eqTrinket, look.win->eqGloves,
                                   look.win->eqShirt,   look.win->eqPants};
            // Seven to a row: i = 8 gives column 1 of row 1, at 46, 46. The last column ends at 6
            // * 46 + 44 = 320, the width of the bar below.
            const Ref<Box> cell = ZelkW5Ui::TL("Hucre", second, float(i % 7) * 46, float(i / 7) * 46, 44, 44);
            ZelkW5Ui::Img(cell, look.win->slot);
            ZelkW5Ui::Img(ZelkW5Ui::Stretch("Simge", cell, 4, 4, 4, 4), pictures.begin()[i]);
            if (i == 3 || i == 8)
                ZelkW5Ui::Img(ZelkW5Ui::Stretch("Kalite", cell), look.win->qualityFrame, i == 3 ? look.mp : look.jade);
            if (i == 5)
                ZelkW5Ui::Img(ZelkW5Ui::Stretch("Isik", cell), look.win->slotHover, {}, 1);
        }
    const Ref<Box> bar = ZelkW5Ui::TL("Bar", second, 0, 110, 320, 18);
    ZelkW5Ui::Img(bar, Color{0, 0, 0, 0.65f});
    // Lies 1 inside the dark back, which leaves a rim. The 0.7 belongs with the "% 70" in the
    // tooltip.
    ZelkW5Ui::Filled(ZelkW5Ui::Stretch("Dolgu", bar, 1, 1, 1, 1), look.hud ? look.hud->barFillGray : nullptr, look.hp)
        ->SetFillAmount(0.7f);

    const auto tip = ZelkW5Tooltip::Create(root);
    tip->Show(bar, "Canın % 70'i duruyor. Dinlenince dakikada 40 can geri gelir; savaşta hiç gelmez.");
    // Each entry pairs a caption with an empty handler. The box at 1500, 200 is made just for this
    // call.
    ZelkW5Popup::Show(root, ZelkW5Ui::TL("Kisi", root, 1500, 200, 100, 20),
                      {{"Fısılda", {}}, {"Takıma çağır", {}}, {"Takas et", {}}, {"Engelle", {}}});
}

void Question()
{
    const Ref<Box> root = Stage();
    Window(root, "Depo", {-300, 40}, {500, 400});
    // Designated initializers have to keep the order in which the fields are declared. With
    // supplies the item's name for {0}, and the default of 250 lies under the max of 9999.
    ZelkW5Modal::Show(root,
                      {.message = Markup("<color=#F2D58A>{0}</color> için kaç altın vereceksin?").With("Usta Demirci'nin Kılıcı"),
                       .okText = "Tamam",
                       .cancelText = "İptal",
                       .inputDefault = "250",
                       .numeric = true,
                       .max = 9999,
                       .iconSprite = ZelkW5Ui::Th().hud ? ZelkW5Ui::Th().hud->iconCoin : nullptr,
                       .title = "Teklif"});
}

const Gallery::Page basics("w5-basics", &Basics, 6);
const Gallery::Page question("w5-question", &Question, 6);

}
