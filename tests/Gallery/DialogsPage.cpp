/*
 * Lays dialog templates out at fixed places on a 1920 by 1080 canvas, as three gallery pages. Each
 * page makes a coloured ground, gets the canvas's box back, and clones one template after another
 * under that box. The world page alone reaches into a clone, to fill in a name and two bars. The
 * pages are constants that pair a name with the function building the picture.
 */
#include "Gallery/Page.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiWindow.h"

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;
using Zelk::UI::ZelkUiWindow;

namespace {

// Returns the canvas's own box, not the coloured one, so the dialogs become siblings of the ground
// rather than its children.
Ref<Box> Ground(const Color& color)
{
    const auto canvas = Canvas::Create("Canvas");
    canvas->SetReferenceSize({1920, 1080});
    const Ref<Box> ground = Box::Create("Ground", &canvas->Box());
    ground->Stretch();
    ground->Add<Image>()->SetColor(color);
    return &canvas->Box();
}

/// Dialogs as their files describe them, before a window fills them.
Ref<Node> Show(Ref<Box> root, const char* dialog, float x, float y)
{
    const Ref<Node> shown = Assets::Load<Template>(std::string("ZelkUI/Win/") + dialog)->Clone(&root->MyNode());
    // Callers count y downwards from the top, so the sign is turned here: 530 in a page becomes
    // -530.
    Box::Of(*shown)->SetPosition({x, -y});
    return shown;
}

const Gallery::Page windows("ui-dialogs", [] {
    const Ref<Box> root = Ground(Color::Of(74, 88, 70));
    Show(root, "NUI_ITEM", 10, 10);
    Show(root, "DepotDlg", 412, 10);
    Show(root, "PlayerTradeDlg", 814, 10);
    Show(root, "NewPlayerEquipDlg", 1094, 10);
    Show(root, "NUI_TaskList_1", 1450, 10);
    Show(root, "NUI_SKILL", 10, 530);
    Show(root, "QQ_PRIVATE_CHAT", 684, 530);
    Show(root, "QQ_RECORD_SHOW", 1214, 530);
    Show(root, "StallPlayerBuyDlg", 1214, 760);
    Show(root, "ChatGfxDlg", 1608, 530);
    Show(root, "MailDlgViewMail", 1486, 760);
});

const Gallery::Page stars("ui-dialogs-stars", [] {
    const Ref<Box> root = Ground(Color::Of(74, 88, 70));
    Show(root, "LookStarDlg", 10, 10);
    Show(root, "StarPlateDlg", 717, 10);
    Show(root, "NewbieSceneSelect", 10, 553);
    Show(root, "ViewModeWnd", 854, 560);
});

const Gallery::Page world("ui-dialogs-world", [] {
    const Ref<Box> root = Ground(Color::Of(96, 118, 84));
    const Ref<Node> player = Show(root, "NUI_PLAYERSTATE", 6, 4);
    const Ref<ZelkUiWindow> window = player->Find<ZelkUiWindow>();
    window->Text("Label_Name")->SetText("Aslan Yürek");
    window->Text("LABEL_HP")->SetText("8400/12000");
    window->Text("LABEL_MP")->SetText("2100/3000");
    // A bar takes a share, not the numbers, so it has to be kept in step with the texts above by
    // hand: 8400/12000 and 2100/3000 both come to 0.7.
    window->Bar("PB_HP")->Set(0.7f);
    window->Bar("PB_MP")->Set(0.7f);
    Show(root, "QX_Monster_Look", 862, 10);
    Show(root, "SmallRadarDlg", 1706, 0);
    Show(root, "NUI_QUICKBAR_BigDlg", 435, 1010);
    // Each pass clones the template anew, giving three separate nodes 64 units apart, at y 200,
    // 264 and 328.
    for (int i = 0; i < 3; i++)
        Show(root, "TeammateDlg", 10, 200 + 64 * float(i));
    Show(root, "PK_MODE_DLG", 360, 20);
    Show(root, "NUI_PRIVATE_CHAT_TIP", 1760, 960);
    Show(root, "QQ_PRIVATE_MINI", 1760, 930);
});

}
