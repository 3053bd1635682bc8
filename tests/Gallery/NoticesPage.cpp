/*
 * Shows the game's notices, its mouse pointers and the old panel style, each page on a fresh
 * stage. For the notices, Say builds the message box and sends the same messages to the new or the
 * legacy form; each page then adds a dialog of its own. The other two pages only place pictures
 * and panel parts, without any game state.
 */
#include "Gallery/Page.h"
#include "Gallery/W5Stage.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Ui.h"

using namespace Zelk;
using namespace Zelk::UI;
using Kind = ZelkUiNotify::Kind;

namespace {

void Say(bool legacyBox)
{
    const Ref<Box> root = Gallery::W5::Stage();
    // Holds only while the box is built; the reset below hands the choice back, so that later
    // pages aren't bound to this one's form.
    ZelkMsgBallUi::ForceLegacyBox = legacyBox;
    const Ref<Canvas> canvas = root->Canvas();
    // Built before the first notice goes out, since Show isn't told of a box to write into.
    ZelkMsgBallUi::Build(canvas->Root(), {});
    ZelkMsgBallUi::ForceLegacyBox.reset();
    ZelkNoticeOut::Show(Kind::Scene, "galeri", "Pınarbaşı");
    ZelkNoticeOut::Show(Kind::Warning, "galeri", "Ölüyken bu pencere açılamaz.");
    ZelkNoticeOut::Show(Kind::Green, "galeri", "Görev tamamlandı: &2255220120Kayıp Çeşme&199");
    // Sent within one frame, so the picture shows how several floating lines share the space.
    for (const char* text : {"[Şifalı Su] kazandın.", "3 / 10 [Kurt Dişi] aldın.", "5 itibar kazandın."})
        ZelkNoticeOut::Show(Kind::Floating, "galeri", text);
}

void Notices()
{
    Say(false);
    // Accepting does nothing here; only the question's look matters.
    ZelkMsgBallUi::Ask("Ayla seni takımına çağırıyor. Katılmak ister misin?", [] {}, "galeri", "");
}

void LegacyNotices()
{
    Say(true);
    ZelkNoticeOut::Show(Kind::Modal, "galeri", "İşlem başarısız. Lütfen daha sonra tekrar deneyin.");
}

/// Every frame of every pointer, four times as large.
void Cursors()
{
    const Ref<Box> root = Gallery::W5::Stage();
    float y = -40;
    // One row for each kind and one column for each frame, both 200 apart; the rows start at -40
    // and the fifth is at -840.
    for (const auto kind : {ZelkLinkCursor::Kind::Hand, ZelkLinkCursor::Kind::ChangeScene, ZelkLinkCursor::Kind::Attack,
                            ZelkLinkCursor::Kind::Pick, ZelkLinkCursor::Kind::Split}) {
        float x = 40;
        for (const auto& frame : ZelkLinkCursor::Frames(kind)) {
            // Anchors and pivot are the upper left corner, so x counts to the right and y
            // downwards below zero.
            const Ref<Box> box = ZelkUiKit::Rect("Kare", root, {0, 1}, {0, 1}, {0, 1}, {x, y}, frame->Size() * 5);
            box->Add<Engine::Ui::RawImage>()->SetTexture(frame);
            x += 200;
        }
        y -= 200;
    }
}

void LegacyPanels()
{
    const Ref<Box> root = Gallery::W5::Stage();
    const Ref<Box> window = ZelkUiKit::Rect("Pencere", root, {0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {}, {420, 300});
    ZelkUiKit::Panel(window, ZelkUiKit::PanelColor, true);
    ZelkPanelWindowKit::Label(window, "Depo", 20, ZelkUiKit::OptionColor, Align::Center, 0, -10, 420, 30);
    // Two rows of eight, 49 apart: slot 7 is at 359, -60, and slot 8 starts the second row at 16,
    // -109.
    for (int i = 0; i < 16; i++)
        ZelkPanelWindowKit::Slot(window, 16 + float(i % 8) * 49, -60 - float(i / 8) * 49);
    // The two buttons mirror each other: the first is set in by 16 from the left edge, the second
    // by 16 from the right.
    ZelkPanelWindowKit::Btn(window, "Düzenle", {0, 0}, {16, 14}, {120, 30}, {});
    ZelkPanelWindowKit::Btn(window, "Kapat", {1, 0}, {-16, 14}, {120, 30}, {});
}

const Gallery::Page notices("notices", &Notices, 6);
const Gallery::Page legacyNotices("notices-legacy", &LegacyNotices, 6);
const Gallery::Page cursors("cursors", &Cursors);
const Gallery::Page legacyPanels("legacy-panels", &LegacyPanels);

}
