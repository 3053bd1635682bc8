/*
 * Pulses four pictures along the screen's edges while the player's health is low. Attach builds
 * them hidden in a full-size box that is the canvas's first sibling. Update decides anew whether
 * to show them, from the network phase, the player and the combat values, then takes Alpha from
 * Pulse and lets Layout apply it together with the thickness.
 */
#include "UI/Hud/ZelkAgonalFx.h"

#include <cmath>

#include "Base/Numbers.h"
#include "Engine/Assets/PictureSheet.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Hud/HudParts.h"
#include "UI/UiPart.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

struct Edge {
    const char *Name, *SpriteName;
    Engine::Rect Picture;
    Vec2 From, To;    // anchors
};

constexpr Edge Edges[] = {{"PIC_UP", "QX_PIC_AGONAL_DOWN", {494, 905, 292, 92}, TopLeft, TopRight},
                          {"PIC_DOWN", "QX_PIC_AGONAL_UP", {494, 810, 292, 92}, BottomLeft, BottomRight},
                          {"PIC_LEFT", "QX_PIC_AGONAL_LEFT", {398, 809, 93, 211}, BottomLeft, TopLeft},
                          {"PIC_RIGHT", "QX_PIC_AGONAL_RIGHT", {302, 809, 93, 211}, BottomRight, TopRight}};

}

const UiPart agonalFxPart = OnCanvas<ZelkAgonalFx>(560, [](ZelkGameUi& ui) { ZelkAgonalFx::Attach(ui.canvas, ui.client); });

Ref<ZelkAgonalFx> ZelkAgonalFx::Attach(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    if (!canvas)
        return {};
    const Ref<ZelkAgonalFx> fx = canvas->MyNode().Add<ZelkAgonalFx>();
    fx->_client = client;
    fx->_root = Stretch("AgonalDlg", &canvas->Box());
    fx->_root->MyNode().SetFirstSibling();
    fx->_root->SetActive(false);
    for (size_t i = 0; const Edge& edge : Edges) {
        const auto sprite = Engine::PictureSheet::Cut("ZelkUI/Tex/ui_53", edge.Picture);
        if (sprite)
            sprite->Name = edge.SpriteName;
        // The pivot is the midpoint of both anchors, such as the middle of the upper edge for
        // TopLeft and TopRight, so the thickness grows inwards from the screen's edge.
        fx->_edges[i] = Img(Box::Create(edge.Name, fx->_root, {edge.From, edge.To, (edge.From + edge.To) / 2, {}, {}}), Color());
        ShowSprite(*fx->_edges[i++], sprite);
    }
    return fx;
}

float ZelkAgonalFx::AgonalBlood() { return Game::ZelkFormulaCfg::GetFloat("AgonalBlood"_key, 20); }

bool ZelkAgonalFx::ShouldShow(float hp, float maxHp, float agonalPercent)
{
    // Both values become whole numbers before the test, so health that comes out as 0 shows
    // nothing. With 20 percent, 19 of 100 passes and 20 of 100 does not.
    const int32_t left = Base::ToInt(hp), most = Base::ToInt(maxHp);
    return most > 0 && left > 0 && float(left) / float(most) < agonalPercent / 100;
}

// Starts at 0.5, reaches 1 after a quarter of a second and 0 after three quarters.
float ZelkAgonalFx::Pulse(float t) { return (std::sin(2 * t * 3.14f) + 1) / 2; }
bool ZelkAgonalFx::Shown() const { return IsOn(_root); }

void ZelkAgonalFx::Update()
{
    const Ref<Game::ZelkCombat> combat =
        _client && _client->Phase == Net::NetPhase::InWorld && _client->Self ? _client->combat : nullptr;
    // Full health never shows the effect, even if the configured percentage lies above 100.
    const bool show = combat && combat->Hp < combat->MaxHp && ShouldShow(combat->Hp, combat->MaxHp, AgonalBlood());
    // Must run before SetActive, since Shown reads the state of the root. Each new appearance thus
    // starts its pulse from the beginning.
    if (show && !Shown())
        _since = Engine::Time::Unscaled();
    _root->SetActive(show);
    if (!show)
        return Engine::Rest();
    Alpha = Pulse(float(Engine::Time::Unscaled() - _since));
    Layout();
}

void ZelkAgonalFx::Layout()
{
    constexpr float pixels = 93;
    // Keeps the thickness at 93 screen pixels: a canvas scale of 1.5 gives 62 units. A scale of 0
    // would divide by zero, so the plain number is used then.
    const float scale = _root->Canvas()->ScaleFactor(), thickness = scale > 0 ? pixels / scale : pixels;
    for (size_t i = 0; i < _edges.size(); i++) {
        _edges[i]->SetAlpha(Alpha);
        // Anchors at equal height mean a horizontal edge. The anchors already give the length, so
        // that side of the size stays 0.
        _edges[i]->Box().SetSizeDelta(Edges[i].From.Y == Edges[i].To.Y ? Vec2{0, thickness} : Vec2{thickness, 0});
    }
}

}
