/*
 * Reads from the client what a unit's speech bubble looks like on the screen and measures how it
 * stands over the unit's head. Queries about the bubble go through Of, whose null means that there
 * is no bubble system or no bubble, and they turn it into an empty or zero answer. OverHead
 * subtracts Head from Place, and IsInPlace judges that offset.
 */
#include "SelfTests/Quests/SpeechBubbles.h"

#include "Base/Format.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/ZelkClientObjBubble.h"
#include "UI/W5Kit/ZelkW5Scale.h"

#include <cmath>

namespace Zelk::SelfTests::SpeechBubbles {

using UI::ZelkClientObjBubble;

namespace {

std::shared_ptr<ZelkClientObjBubble::Bubble> Of(uint32_t crid)
{
    return ZelkClientObjBubble::Instance ? ZelkClientObjBubble::Instance->OfUnit(crid) : nullptr;
}

}

bool IsShown(uint32_t crid)
{
    const auto bubble = Of(crid);
    return bubble && bubble->rect->MyNode().Active();
}

std::string Text(uint32_t crid)
{
    const auto bubble = Of(crid);
    return bubble ? bubble->text->Text() : "";
}

// The second lookup tells a bubble that exists on an inactive node ("gizli") from none at all
// ("yok").
std::string State(uint32_t crid) { return IsShown(crid) ? "görünür" : Of(crid) ? "gizli" : "yok"; }

size_t Lines(uint32_t crid)
{
    const auto bubble = Of(crid);
    return bubble ? bubble->text->Layout().Lines.size() : 0;
}

float Width(uint32_t crid)
{
    const auto bubble = Of(crid);
    return bubble ? bubble->rect->Width() : 0;
}

Rect Place(uint32_t crid)
{
    const auto bubble = Of(crid);
    return bubble ? Judges::ScreenRect(bubble->rect) : Rect();
}

std::optional<Vec2> Head(const Game::ZelkGameClient& client, uint32_t crid)
{
    const auto npc = client.FindNpc(crid);
    const auto self = client.Self && client.Self->crid == crid ? client.Self : nullptr;
    if (!npc && !self)
        return {};
    const auto plate = (npc ? npc->MyNode() : self->MyNode()).FindBelow<Game::ZelkLabel>();
    const bool isNamed = plate && plate->text && !plate->text->Text().empty();
    // A plate with text gives the top of its drawn letters; an empty or missing plate falls back
    // to the bubble's own anchor.
    const Engine::Vec3 top = isNamed ? plate->text->MyNode().ToWorld({0, plate->text->Ink().Top(), 0})
                             : npc   ? ZelkClientObjBubble::AnchorOf(npc)
                                     : ZelkClientObjBubble::AnchorOf(self);
    const Engine::Vec3 at = client.cam->WorldToScreen(top);
    return Vec2{at.X, at.Y};
}

std::optional<Vec2> OverHead(const Game::ZelkGameClient& client, uint32_t crid)
{
    const std::optional<Vec2> head = Head(client, crid);
    const Rect place = Place(crid);
    return head && IsShown(crid) ? std::optional(Vec2{place.Center().X, place.Y} - *head) : std::nullopt;
}

float Gap(int32_t screenHeight) { return 12 * UI::ZelkW5Scale::PxPerRef(float(screenHeight)); }

bool IsInPlace(const std::optional<Vec2>& overHead, int32_t screenHeight)
{
    // If PxPerRef gave 1.5, Gap would be 18, so a Y from 16 to 20 passes while X may stray 1.5
    // pixels to either side.
    return overHead && std::abs(overHead->X) <= 1.5f && std::abs(overHead->Y - Gap(screenHeight)) <= 2;
}

}
