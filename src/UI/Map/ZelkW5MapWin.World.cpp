/*
 * Lays a button over each region of a painted map, following the Regions table. An open region
 * carries a scene number, and its click runs PickWorld, which shows that scene and goes back to
 * the region page. A locked one has scene 0, and its click is counted and answered with a notice.
 * The region rectangles are in units of the unscaled painting, because the scale is set on their
 * common parent.
 */
#include "UI/Map/ZelkW5MapWin.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"

// A painted map of the world with a button for each region.

namespace Zelk::UI {

using namespace ZelkW5Ui;

namespace {

constexpr Vec2 PaintedSize{686, 516};

struct Region {
    const char* Name;
    Engine::Rect Area;    // on the painted map, from its upper left corner
    int32_t Scene = 0;    // 0: it is locked
    const char* Art = "";
};

/// Locked ones last: they lie above the others.
constexpr Region Regions[] = {
    {"bn_canglongling", {164, 54, 24, 65}, 69, "canglongling"},
    {"bn_luoxiashan", {214, 77, 24, 65}, 54, "luoxiashan"},
    {"bn_bailupingyuan", {273, 58, 24, 80}, 4, "pingyuan"},
    {"bn_canglandao", {378, 86, 24, 65}, 35, "canglandao"},
    {"bn_zhenzeguan", {419, 168, 24, 65}, 2, "zhenzeguan"},
    {"bn_taicang", {394, 270, 22, 50}, 67, "taicang"},
    {"bn_jiangdu", {474, 268, 22, 52}, 1, "jiangdou"},
    {"bn_taoyanxiyu", {544, 275, 24, 80}, 70, "taoyanxiyu"},
    {"bn_luocheng", {162, 240, 38, 16}},
    {"bn_youhecheng", {418, 47, 47, 17}},
    {"bn_taocheng", {381, 126, 37, 15}},
    {"bn_tiejiang", {209, 280, 38, 16}},
    {"bn_fanxingzhen", {77, 340, 44, 17}},
    {"bn_jingan", {371, 292, 39, 17}},
    {"bn_yongxie", {581, 169, 36, 17}},
    {"bn_bailucheng", {49, 227, 24, 80}},
    {"bn_jianshan", {87, 35, 22, 50}},
    {"bn_qingyuyuan", {117, 152, 24, 65}},
};

std::shared_ptr<Sprite> Art(const std::string& name) { return Engine::Assets::Load<Sprite>(ZelkW5MapWin::WorldArt + name); }

}

void ZelkW5MapWin::BuildWorldPage()
{
    WorldPage = TL("W5Dunya", Rect(), Gap, Top, W - 2 * Gap, BodyH);
    Img(WorldPage, Color{0, 0, 0, 0.55f})->PointerTarget = true;
    // The page takes 458 of the painting's 516 units of height. At the desktop scale of 1.35 it is
    // about 926 by 618, which fits into the BodyH of 670.
    const Ref<Box> page = ZelkW5Mobil::Page(WorldPage, Vec2{PaintedSize.X, WorldPaintedH} * WorldScale);    // names are painted
    // Moves the painting down by half the difference, 29 units before scaling, so that its upper
    // edge meets the page's and the surplus 58 units lie at the bottom.
    const Ref<Box> painted =
        R("BK_MAIN", page, {0.5f, 0.5f}, {0, -(PaintedSize.Y - WorldPaintedH) / 2 * WorldScale}, PaintedSize);
    painted->SetScale(WorldScale);
    const auto picture = Art("New_World_Map_BK");
    Img(painted, picture, Color().WithAlpha(picture ? 1 : 0));

    for (const Region& region : Regions) {
        const bool isOpen = region.Scene > 0;
        const auto tag = [&](const char* state) {
            return isOpen ? Art(Base::Format("tag_{0}_{1}", region.Art, state)) : nullptr;
        };
        const Ref<Box> box = TL(region.Name, painted, region.Area.X, region.Area.Y, region.Area.Width, region.Area.Height);
        // An open region whose picture is missing stays faintly visible at 0.15. A locked one is
        // fully transparent, yet still takes the click.
        Img(box, tag("normal"), Color().WithAlpha(tag("normal") ? 1 : isOpen ? 0.15f : 0))->PointerTarget = true;
        const Ref<Button> button = box->Add<Button>();
        button->SetPictures(
            {.Highlighted = tag("isik"), .Pressed = tag("basili"), .Selected = tag("normal"), .Disabled = tag("gri")});
        (isOpen ? WorldButtons : WorldLockedButtons).push_back(button);
        if (isOpen) {
            box->Add<ZelkW5HoverRelay>();
            if (Tip)    // the sign itself has room for a word
                ZelkW5TipOn::Add(box, Tip, [scene = region.Scene] { return ZelkMainHud::SceneName(scene, ""); });
            button->Clicked.Add([this, scene = region.Scene] { PickWorld(scene); });
            continue;
        }
        button->SetTransition(Button::Transition::None);
        button->Clicked.Add([this] {
            WorldLockedClicks++;
            ZelkNoticeOut::Show(ZelkUiNotify::Kind::Floating, "harita", ZelkNoticeOut::T(WorldLockedText),
                                "6832:F2.DUNYA.KILITLI");
        });
    }
    WorldPage->SetActive(false);
}

void ZelkW5MapWin::PickWorld(int32_t scene)
{
    Legacy->ShowScene(scene);
    ShowWorld(false);
    // Selected without notifying: OnTab would answer this tab with ShowScene(-1) and replace the
    // scene just picked.
    SelectTab(TabRegion);
    // Covers the case that ShowScene raises no change, for then OnShownSceneChanged hasn't filled
    // the list.
    FillList();
}

}
