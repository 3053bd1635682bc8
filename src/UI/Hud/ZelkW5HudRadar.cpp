/*
 * Turns clicks on the radar into places in the world, and those into a walk or a mark for the
 * team. Both end in the same flash, of which the click handlers set only place and time;
 * UpdateTeamFlash shows or hides it and so has to be called again and again. The rest serves the
 * frame: texts from the legacy HUD, zoom, showing single buttons, and the menu that hides kinds of
 * marks.
 */
#include "UI/Hud/ZelkW5HudRadar.h"
#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Features/Running.h"
#include "Features/Social/ZelkTeam.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "Protocol/Game/Core/SceneId.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Engine::Time::Unscaled;

namespace {

// Asked anew at each use, since there may be no team, or another one than before.
constexpr auto Team = &Systems::Running<Social::ZelkTeam>;

constexpr ZelkW5HudRadar::RadarMarkRow MarkRows[] = {{"ui_HideRadarMark", 32988, 32989},
                                                     {"ui_HidePlayerRadarMark", 32969, 32990},
                                                     {"ui_HideMonsterRadarMark", 32970, 32991},
                                                     {"ui_HideNPCRadarMark", 32971, 32992}};

}

const std::span<const ZelkW5HudRadar::RadarMarkRow> ZelkW5HudRadar::RadarMarkRows = MarkRows;

Ref<ZelkRadarView> ZelkW5HudRadar::RadarView() const { return _hud ? _hud->RadarView : nullptr; }

void ZelkW5HudRadar::Refresh()
{
    // The coordinates are the last label of the strip to be made, so their presence vouches for
    // the name's as well.
    if (!_coord)
        return;
    _zone->SetText(_hud->MapText());
    _coord->SetText(_hud->CoordText());
}

// ---- buttons

void ZelkW5HudRadar::Zoom(float k)
{
    // Held between half and double the adopted span: from 100, steps of 0.8 give 80, 64, 51.2 and
    // then stop at 50.
    if (const Ref<ZelkRadarView> view = RadarView(); view && _baseSpan > 0)
        view->viewMeters = std::clamp(view->viewMeters * k, _baseSpan / 2, _baseSpan * 2);
}

Ref<Box> ZelkW5HudRadar::RadarButtonRect(std::string_view name) const
{
    const std::string wanted = "Dugme_" + std::string(name);
    const auto found =
        std::ranges::find_if(_radarBtns, [&](const Ref<Box>& button) { return button && button->MyNode().Name == wanted; });
    return found != _radarBtns.end() ? *found : nullptr;
}

bool ZelkW5HudRadar::SetRadarButtonShown(std::string_view name, bool on)
{
    const Ref<Box> button = RadarButtonRect(name);
    if (!button)
        return false;
    // The arc is laid again so that the shown buttons stand without a gap.
    button->SetActive(on);
    LayoutRadarArc();
    return true;
}

int32_t ZelkW5HudRadar::RadarButtonCount() const { return int32_t(std::ranges::count_if(_radarBtns, IsOn)); }

void ZelkW5HudRadar::ShowRadarMarkMenu(Vec2 screen)
{
    std::vector<std::pair<std::string, std::function<void()>>> rows;
    LastRadarMenu.clear();
    for (const RadarMarkRow& row : RadarMarkRows) {
        const bool hidden = Settings::ZelkSettings::GetBool(row.Setting);
        LastRadarMenu.push_back(ZelkNoticeOut::T(hidden ? row.WhileHidden : row.WhileShown));
        // An entry sets the opposite of what held when the menu opened, as its text promised, even
        // if the setting has changed since. The row is kept by reference, which works because the
        // table is static.
        rows.push_back({LastRadarMenu.back(), [&row, hidden] { Settings::ZelkSettings::Set(row.Setting, !hidden); }});
    }
    if (ZelkW5PlayerMenuUi::Instance)
        ZelkW5PlayerMenuUi::Instance->ShowTexts(rows, screen, "radar");
}

// ---- clicks on the map

std::optional<Vec2> ZelkW5HudRadar::RadarPoint(float dx, float dy, float diameter) const
{
    const Ref<ZelkRadarView> view = RadarView();
    // Written as a negated comparison so that a NaN offset fails too. The corners outside the disc
    // are refused here.
    if (!view || diameter <= 0 || !(Vec2{dx, dy}.Length() <= diameter / 2))
        return {};
    // On a disc of 200 that spans 100 metres, a click 50 to the right lies 25 metres from the
    // centre along X.
    return view->Center() + Vec2{dx, dy} / diameter * view->viewMeters;
}

bool ZelkW5HudRadar::RadarMoveClick(float dx, float dy, float diameter)
{
    const std::optional<Vec2> goal = RadarPoint(dx, dy, diameter);
    if (!goal)
        return false;
    _flash.At = *goal;    // where the player has pointed, also when there is no way to it
    _flash.Until = Unscaled() + MoveFlashSeconds;
    if (!_ui->client)
        return false;
    // The map's Y is the world's Z; the height is passed as 0. A refusal is told to the player and
    // its reason kept, otherwise the goal is kept.
    if (const Base::Refusal refusal = _ui->client->RequestMoveTo(Game::Errand::Walk, {goal->X, 0, goal->Y});
        ZelkNotice::Tell("radar", refusal)) {
        LastRadarMove = refusal.Why();
        return false;
    }
    LastRadarMove = Base::Format("→ ({0:0}, {1:0})", goal->X, goal->Y);
    return true;
}

bool ZelkW5HudRadar::RadarAltClick(float dx, float dy, float diameter)
{
    const std::optional<Vec2> goal = RadarPoint(dx, dy, diameter);
    return goal && MarkTeamWhither(goal->X, goal->Y);
}

bool ZelkW5HudRadar::MarkTeamWhither(float x, float z)
{
    // The flash uses the same whole numbers that are sent, so it stands here where a receiver
    // would put it. It appears even when nothing could be sent.
    const int32_t wholeX = Base::ToInt(x), wholeZ = Base::ToInt(z);
    const bool isSent = Team() && Team()->MarkWhither(Systems::OwnLink()->SceneRaw, wholeX, wholeZ);
    TeamMarksSent += isSent;
    TeamFlash(float(wholeX), float(wholeZ));
    return isSent;
}

void ZelkW5HudRadar::TeamFlash(float x, float z)
{
    // There is one flash for walks and team marks, so the newer replaces the older together with
    // its remaining time.
    _flash.At = {x, z};
    _flash.Until = Unscaled() + TeamFlashSeconds;
}

void ZelkW5HudRadar::OnTeamWhither(int32_t scene, int32_t x, int32_t z)
{
    // A mark in another scene would point at a meaningless spot on this map. The raw scene is
    // converted first, as the message carries the other form.
    if (Systems::OwnLink() && scene == Protocol::Game::SceneId{Systems::OwnLink()->SceneRaw}.Phy())
        TeamFlash(float(x), float(z));
}

bool ZelkW5HudRadar::TeamFlashShown() const { return IsOn(_flash.Rect); }

void ZelkW5HudRadar::UpdateTeamFlash()
{
    // Subscribes again when the team object is a new one or the subscription has ended. The stored
    // pointer is only compared, never followed, so it may outlive its team.
    if (Social::ZelkTeam* const team = Team(); team && (team != _whitherTeam || _teamWhither.Over())) {
        _whitherTeam = team;
        _teamWhither = team->TeamWhither.Subscribe([this](auto scene, auto x, auto z) { OnTeamWhither(int32_t(scene), x, z); });
    }
    _flash.Show(_flash.On());
}

// ---- for tests

std::string ZelkW5HudRadar::ZoneText() const { return WrittenIn(_zone); }
std::string ZelkW5HudRadar::CoordText() const { return WrittenIn(_coord); }

}
