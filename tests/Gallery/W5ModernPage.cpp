/*
 * Draws a conversation: a portrait on the left, a name and a speech beside it, and three answers
 * below the speech. All parts hang on one window box and are placed by fixed offsets within it.
 */
#include "Gallery/Page.h"
#include "Gallery/W5Stage.h"

#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5ModernFrame.h"
#include "UI/W5Kit/ZelkW5Ui.h"

using namespace Zelk;
using namespace Zelk::UI;

namespace {

/// Somebody speaks: a window with a portrait behind glass, and answers of which one lies under the pointer.
void Modern()
{
    using Frame = ZelkW5ModernFrame;
    const Ref<Box> root = Gallery::W5::Stage();
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Ref<Box> window = ZelkW5Ui::R("Konusma", root, {0.5f, 0.5f}, {0, -120}, {1100, 420});
    // The frame reaches 18 past the window on each side, and the last argument repeats that 18.
    // The other frames here pair their numbers alike, so change both together.
    Frame::Make(ZelkW5Ui::Stretch("Cerceve", window, -18, -18, -18, -18), Frame::Kind::Window, 18);
    const Ref<Box> portrait = ZelkW5Ui::TL("Portre", window, 28, 28, 240, 364);
    Frame::Make(ZelkW5Ui::Stretch("Arka", portrait, -10, -10, -10, -10), Frame::Kind::PortraitBack, 10);
    if (look.hud)
        ZelkW5Ui::Img(ZelkW5Ui::Stretch("Resim", portrait, 50, 90, 50, 90), look.hud->targetPlayerIcon)->SetKeepsAspect(true);
    // Made after the back and the picture, so that the glass comes last of the three.
    Frame::Make(ZelkW5Ui::Stretch("Cam", portrait, -10, -10, -10, -10), Frame::Kind::PortraitGlass, 10);

    ZelkW5Ui::Title(ZelkW5Ui::Text(ZelkW5Ui::TL("Ad", window, 300, 30, 700, 34), "Muhtar Hasan", 26, look.gold), 26, look.gold);
    const auto speech = ZelkW5Ui::Text(ZelkW5Ui::TL("Soz", window, 300, 80, 760, 120),
                                       "Hoş geldin yolcu. Köyün kuyusu üç gündür acı su veriyor; ormandan gelen sesler de "
                                       "geceleri kimseyi uyutmuyor. Yardım edersen karşılığını bulursun.",
                                       19, look.txt, Align::TopLeft);
    speech->SetWrap(true);
    const char* answers[] = {"Kuyuya bakarım.", "Sesler nereden geliyor?", "Şimdi vaktim yok."};
    for (int i = 0; i < 3; i++) {
        // Rows start at 216, 270 and 324, with 8 between them. The highlight reaches 4 past its
        // row, so it stays clear of the neighbours.
        const Ref<Box> row = ZelkW5Ui::TL("Cevap", window, 300, 216 + float(i) * 54, 760, 46);
        if (i == 1)
            Frame::Make(ZelkW5Ui::Stretch("Isik", row, -4, -4, -4, -4), Frame::Kind::RowHover, 4);
        ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", row, 18), answers[i], 18, i == 1 ? look.goldHi : look.txt2);
    }
}

const Gallery::Page modern("w5-modern", &Modern);

}
