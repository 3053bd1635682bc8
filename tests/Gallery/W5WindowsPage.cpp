/*
 * Registers two gallery pages that show the window kit at work. Large opens a modern window whose
 * content comes from the BuildBody override of Results; Kit puts a small storage window together
 * from single kit pieces. Both lay out on the root that Stage returns, and Kit waits for the skin
 * before it asks for that.
 */
#include "Gallery/Page.h"
#include "Gallery/W5Stage.h"

#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5ModernWin.h"
#include "UI/W5Kit/ZelkW5Ui.h"

using namespace Zelk;
using namespace Zelk::UI;
using namespace Gallery::W5;

namespace {

class Results : public ZelkW5ModernWin {
public:
    void BuildBody(const Ref<Box>& body) override
    {
        const ZelkW5Theme& look = Thm();
        H5(body, "Baslik1", 40, 30, 400, "Takımın");
        for (int i = 0; i < 5; i++) {
            // Rows are 64 high and 74 apart, which leaves 10 between them. The fifth runs from 70
            // + 4 * 74 = 366 to 430, level with the lower edge of the picture beside it.
            const Ref<Box> row = ZelkW5Ui::TL("Satir", body, 40, 70 + float(i) * 74, 660, 64);
            // The first row stands out by a stronger gold tint, 0.14 against 0.03.
            Plate(row, look.line, Mix(look.gold, i == 0 ? 0.14f : 0.03f));
            Tc(ZelkW5Ui::TL("Ad", row, 20, 0, 300, 64),
               std::array{"Karaoğlan", "Ayşegül", "Demirci Ali", "İlbilge", "Şahin"}[size_t(i)], 22, look.goldHi, 4);
            // Points fall by 137 a row: 980, 843, 706, 569, 432.
            Tb(ZelkW5Ui::TR("Puan", row, 20, 0, 200, 64), Base::Format("{0} puan", 980 - i * 137), 16, look.txt,
               Align::MidlineRight);
        }
        const Ref<Box> picture = ZelkW5Ui::TL("Resim", body, 760, 70, 640, 360);
        Cover(picture, 16.0f / 9)->SetSprite(Art("Zelk/W5/Art/Background"));
        const Ref<Box> gray = ZelkW5Ui::TL("Gri", body, 760, 450, 310, 174);
        Cover(gray, 16.0f / 9)->SetSprite(Gray("Zelk/W5/Art/Background"));
        Lines(gray, look.gold);
        // The three buttons stand at 790, 1000 and 1210, 20 apart, and end at 1400 like the
        // picture above.
        Btn(body, "Al", 1000, 740, 190, 50, 16, {})->Set("Ödülü al", EvBtn::Gold);
        Btn(body, "Kapat", 1210, 740, 190, 50, 16, {})->Set("Kapat", EvBtn::Line);
        Btn(body, "Sonra", 790, 740, 190, 50, 16, {})->Set("Sonra", EvBtn::Off);
    }
};

void Large()
{
    const Ref<Results> window = ZelkW5ModernWin::BuildRoot<Results>(Stage(), "W5Sonuc");
    // Without a HUD kit the header gets a null icon.
    window->SetHeader(ZelkW5Ui::Th().hud ? ZelkW5Ui::Th().hud->iconStar : nullptr, "Karşılaşma bitti",
                      Markup("Süre <b>12:40</b>"));
    window->OpenWindow();
}

void Kit()
{
    AwaitSkin();
    const Ref<Box> root = Stage();
    const auto window = ZelkW5KitYapi::Window(root, "DepotDlg", {460, 400}, {0.5f, 0.5f}, {0.5f, 0.5f});
    ZelkW5KitYapi::Header(window, "Depo", "BN_CLOSE");
    const Ref<Box> rect = &window->Rect();
    // Eight cells a row, three rows. Cell 10 is in column 2 of row 1, at 24 + 2 * 52 = 128 and 60
    // + 52 = 112.
    for (int i = 0; i < 24; i++)
        ZelkW5KitYapi::CellFrame(rect, "Hucre", 24 + float(i % 8) * 52, 60 + float(i / 8) * 52);
    ZelkW5KitYapi::Label(rect, "Not", 24, 230, 400, 20)->SetText("Depocu sandığını sen yokken kimseye açmaz.");
    std::vector<Ref<ZelkW5Button>> row;
    // row.empty() is read before the push, so it is true for the first button alone. The buttons
    // start at 0, 0 because EvenRow gets the whole row afterwards, with the window's width of 460.
    for (const char* text : {"Topla", "Düzenle", "Kilitle"})
        row.push_back(ZelkW5KitYapi::Button(rect, text, text, row.empty(), {}, 0, 0));
    ZelkW5KitYapi::EvenRow(460, 350, row);
    const auto dot = ZelkW5NotifyDot::Add(row[2]->Rect());
    dot->Set(12);
    ZelkW5GuideBalloon::Show(row[0]->Rect(), {.text = "Eşyaların burada bir araya gelir. Sol tıkla.",
                                              .dir = ZelkW5GuideBalloon::Dir::LeftOf,
                                              .hint = ZelkW5GuideBalloon::Hint::LeftClick,
                                              .data = 4,
                                              .pulse = true});
    ZelkW5GuideBalloon::ShowOther(row[2]->Rect(), {.text = "Kilitli depo parola ister.", .dir = ZelkW5GuideBalloon::Dir::LeftUp});
}

const Gallery::Page large("w5-large", &Large, 6);
const Gallery::Page kit("w5-kit", &Kit, 6);

}
