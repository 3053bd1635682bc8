/*
 * Shows speech bubbles above client objects, NPCs and players. Objects bring their text when they
 * spawn and keep their bubble until they are removed, while units speak through network events,
 * which Say turns into one bubble per crid. Both kinds live in Bubbles and go the same way: Make
 * creates a hidden box, Fill sizes it and starts its time, Place shows or hides it. LateUpdate
 * repeats Place in every frame, so the bubbles follow their speakers.
 */
#include "UI/Hud/ZelkClientObjBubble.h"

#include <cmath>

#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using namespace Game;
using Bubble = ZelkClientObjBubble::Bubble;

namespace {

const UiPart bubblesPart = OnInterface<ZelkClientObjBubble>([](ZelkGameUi& ui) { ZelkClientObjBubble::Build(&ui); }, InBothLooks);

// An expired bubble of a unit is dropped by Place, but that of an object is merely hidden by
// Follow and stays in the list until OnRemoved.
bool Expired(const Bubble& bubble) { return Engine::Time::Now() - bubble.set > bubble.life; }

Ref<Node> Speaker(const Bubble& bubble)
{
    if (bubble.obj)
        return bubble.obj->go;
    return bubble.npc ? &bubble.npc->MyNode() : bubble.avatar ? &bubble.avatar->MyNode() : nullptr;
}

}

Ref<ZelkClientObjBubble> ZelkClientObjBubble::Build(const Ref<ZelkGameUi>& ui)
{
    // The component sits on the outer box, while the bubbles are made in the scaled box inside it,
    // whose units all sizes and positions here use.
    const Ref<Box> scaled = ZelkW5Scale::Root("W5IstemciNesneBalon", &ui->canvas->Box()), root = scaled->Parent();
    root->MyNode().SetFirstSibling();
    const Ref<ZelkClientObjBubble> bubbles = Instance = root->Add<ZelkClientObjBubble>();
    bubbles->_ui = ui;
    bubbles->_client = ui->client;
    bubbles->_scaled = scaled;
    ZelkClientObjects::Spawned.Subscribe<&ZelkClientObjBubble::OnSpawned>(bubbles.Get());
    ZelkClientObjects::Removed.Subscribe<&ZelkClientObjBubble::OnRemoved>(bubbles.Get());
    if (ui->client)
        ui->client->NetEventSeen.Subscribe<&ZelkClientObjBubble::OnNet>(bubbles.Get());
    // Objects that spawned before the subscription above are brought in by hand, or their texts
    // would never appear.
    if (ZelkClientObjects::Instance)
        for (const Object& object : ZelkClientObjects::Instance->Objects)
            bubbles->OnSpawned(object);
    return bubbles;
}

// ---- who says what

void ZelkClientObjBubble::OnNet(const Net::NetEvent& e)
{
    const auto* const said = e.As<Net::NpcSayEvent>();
    if (!said)
        return;
    // A text id of 0 means that the event carries the words themselves. An id without a known text
    // shows nothing and leaves an earlier bubble as it is.
    if (const auto text = said->TextId == 0 ? said->Text : TextKnown(said->TextId))
        Say(said->Crid, ZelkTexts::Format(*text));
}

// Question texts are stored under a shifted id, so 12 would be looked up as 100012. An id that
// passes both tests is read as an NPC string. For these two kinds an empty text counts as unknown,
// so it cannot reach Say and remove a bubble there.
std::optional<std::string> ZelkClientObjBubble::TextKnown(uint32_t textId)
{
    constexpr uint32_t toQuestion = 100000;
    if (!ZelkTexts::IsNpcString(textId) && !ZelkTexts::IsQuestionText(textId))
        return ZelkTexts::TryGet(textId);
    const auto text =
        ZelkTexts::IsNpcString(textId) ? ZelkTexts::NpcString(textId) : ZelkTexts::QuestionString(textId + toQuestion);
    return text && !text->empty() ? text : std::nullopt;
}

float ZelkClientObjBubble::DeadTalkSeconds()
{
    const auto data = ZelkNpcAnimData::Instance();
    // Rounded down to whole seconds: the default of 3.8 gives 3, the same as without any data.
    return data ? std::floor(data->Cfg("GLB.AutoDeadBillboardTime", 3.8f)) : 3;
}

// Looks for the speaker among the NPCs, then the other players, then the player himself. An
// unknown crid or an NPC with a hidden name gets no bubble. An empty text takes the unit's bubble
// away, and a new text replaces the old one in the same box.
std::shared_ptr<Bubble> ZelkClientObjBubble::Say(uint32_t crid, const Markup& text)
{
    if (!_client)
        return {};
    const Ref<ZelkNpc> npc = _client->FindNpc(crid);
    const Ref<ZelkAvatar>* const other = _client->Others.Find(crid);
    const Ref<ZelkAvatar> avatar = npc                                            ? nullptr
                                   : other                                        ? *other
                                   : _client->Self && _client->Self->crid == crid ? _client->Self
                                                                                  : nullptr;
    if (npc ? npc->hideName : !avatar)
        return {};
    if (text.Empty()) {
        Drop([crid](const Bubble& bubble) { return !bubble.obj && bubble.crid == crid; });
        return {};
    }

    std::shared_ptr<Bubble> bubble = OfUnit(crid);
    if (!bubble)
        bubble = Make(Base::Format(npc ? "Balon_npc_{0}" : "Balon_oyuncu_{0}", crid));
    bubble->crid = crid;
    bubble->npc = npc;
    bubble->avatar = avatar;
    // Remembers whether the NPC was already dead when it spoke. Place drops the bubble of an NPC
    // that dies afterwards, but lets words spoken in death run their time.
    bubble->setDead = npc && npc->dead;
    bubble->life = bubble->setDead ? DeadTalkSeconds() : TalkSeconds;
    Fill(*bubble, text);
    // The speaker must be set by now, as Place drops any bubble that has neither an object nor a
    // unit.
    Place();
    return bubble;
}

void ZelkClientObjBubble::OnSpawned(const Object& object)
{
    if (object->text.Empty())
        return;
    const std::shared_ptr<Bubble> bubble = Make(Base::Format("Balon_{0}", object->spec.ActorId));
    // Set before Place runs: without it the bubble would pass for one of a unit without a speaker
    // and be dropped at once.
    bubble->obj = object;
    Fill(*bubble, object->text);
    Place();
}

void ZelkClientObjBubble::OnRemoved(const Object& object)
{
    Drop([&](const Bubble& bubble) { return bubble.obj == object; });
}

std::shared_ptr<Bubble> ZelkClientObjBubble::Of(const Object& object) const
{
    const auto found = std::ranges::find(Bubbles, object, &Bubble::obj);
    // The test for an unset object matters: the bubbles of units have no `obj` either, so an unset
    // one would find the first of them.
    return object && found != Bubbles.end() ? *found : nullptr;
}

std::shared_ptr<Bubble> ZelkClientObjBubble::OfUnit(uint32_t crid) const
{
    // Bubbles of objects are passed over because they are never given a crid.
    const auto found = std::ranges::find_if(Bubbles, [crid](const auto& bubble) { return !bubble->obj && bubble->crid == crid; });
    return found != Bubbles.end() ? *found : nullptr;
}

bool ZelkClientObjBubble::Visible(const Object& object) const { return Of(object) && IsOn(Of(object)->rect); }

// ---- the bubbles

std::shared_ptr<Bubble> ZelkClientObjBubble::Make(std::string_view name)
{
    const auto bubble = Bubbles.emplace_back(std::make_shared<Bubble>());
    bubble->rect = SolidPlate(ZelkW5Ui::R(name, _scaled, Middle, {}, {100, 30}, BottomCenter));
    bubble->text = Caption(Stretch("Metin", bubble->rect, 10, 6, 10, 6), "", {.size = Th().sizeBody, .align = Align::Center});
    bubble->text->SetWrap(true);
    // Hidden until Follow has found a position, or it would flash in the middle of the screen.
    bubble->rect->SetActive(false);
    return bubble;
}

// The text must be set before it is measured, and the height depends on the width finally chosen,
// since longer texts wrap at `widest`. An unwrapped width of 50.3 becomes 53 and the box 73,
// unless `widest` is smaller. Filling also restarts the bubble's time, so a repeated saying stays
// for its full life.
void ZelkClientObjBubble::Fill(Bubble& bubble, const Markup& text)
{
    constexpr float widest = MaxWidthOrig * RefH / OrigH;
    bubble.text->SetText(text);
    const float unwrapped = bubble.text->PreferredWidth();
    const float width = std::min(widest, std::ceil(unwrapped) + 2);
    bubble.rect->SetSize({width + 20, std::ceil(bubble.text->PreferredHeight(width)) + 14});
    bubble.set = Engine::Time::Now();
}

void ZelkClientObjBubble::Drop(const std::function<bool(const Bubble&)>& which)
{
    std::erase_if(Bubbles, [&](const std::shared_ptr<Bubble>& bubble) {
        if (!which(*bubble))
            return false;
        // The box goes together with the entry. Whoever still holds the pointer that Say returned
        // keeps the record alone, without a box on the screen.
        bubble->rect->MyNode().DestroyNow();
        return true;
    });
}

void ZelkClientObjBubble::LateUpdate()
{
    // Without the game's UI there is nothing to place bubbles on, so the component removes its own
    // node.
    if (!_ui)
        return MyNode().Destroy();
    Place();
}

void ZelkClientObjBubble::Place()
{
    if (Bubbles.empty() || !_client || !_client->cam)
        return;
    // Dropping comes before the loop, so that Follow does not see units that have gone. Without a
    // camera neither step runs, and the bubbles stay as they were.
    Drop([](const Bubble& bubble) {
        return !bubble.obj && (!Speaker(bubble) || (bubble.npc && bubble.npc->dead && !bubble.setDead) || Expired(bubble));
    });
    for (const auto& bubble : Bubbles)
        bubble->rect->SetActive(Follow(*bubble));
}

// Returns whether the bubble may be seen now, and moves its box on the way. Players have their own
// setting for hiding speech; NPCs and objects share the other.
bool ZelkClientObjBubble::Follow(const Bubble& bubble) const
{
    using Settings::ZelkSettings::GetBool;
    constexpr float objectGap = 8;
    const Ref<Node> speaker = Speaker(bubble);
    if (!speaker || Expired(bubble) || ZelkLabel::ScreenHiddenNow()
        || GetBool(bubble.avatar ? "ui_HideChaHeadInfo_Speak" : "ui_HideChaHeadInfo_Soliloquy"))
        return false;
    const Vec3 place = speaker->WorldPosition();
    const Vec2 player = _client->Self ? _client->Self->Pos2() : Vec2();
    // The range counts only while this setting is on, and is measured on the ground, so
    // differences in height do not matter.
    if (GetBool("ui_HideChatPic") && (Vec2{place.X, place.Z} - player).Length() > VisibleRange)
        return false;

    const Vec3 anchor = bubble.obj ? bubble.obj->HeadPoint() : bubble.npc ? AnchorOf(bubble.npc) : AnchorOf(bubble.avatar);
    const Vec3 screen = _client->cam->WorldToScreen(anchor);
    // A depth of 0 or less lies behind the camera, where the projected X and Y would still look
    // like a valid place.
    if (screen.Z <= 0 || !_client->cam->PixelRect().Contains({screen.X, screen.Y}))
        return false;
    if (const auto at = ZelkCombatUi::ScreenToLocal(_ui->canvas, _client->cam, {screen.X, screen.Y}, _scaled))
        bubble.rect->SetPosition(Clamp(*at + Vec2{0, bubble.obj ? objectGap : GapRef}, bubble.rect->Size()));
    return true;
}

Vec2 ZelkClientObjBubble::Clamp(Vec2 at, Vec2 size) const
{
    // Keeps the whole width inside the area: the middle of a bubble 200 wide stays 100 plus
    // EdgeRef away from either side. If it is too wide for that, `low` exceeds `high`, which
    // std::clamp does not allow, so X is left alone. The height is not limited.
    const float low = _scaled->Area().X + size.X / 2 + EdgeRef, high = _scaled->Area().Right() - size.X / 2 - EdgeRef;
    return {low <= high ? std::clamp(at.X, low, high) : at.X, at.Y};
}

Vec3 ZelkClientObjBubble::AnchorOf(const Ref<ZelkNpc>& npc)
{
    return AnchorOf(npc->label, npc->MyNode(), ZelkHeaderHeight::Npc(npc));
}

Vec3 ZelkClientObjBubble::AnchorOf(const Ref<ZelkAvatar>& avatar)
{
    return AnchorOf(avatar->MyNode().FindBelow<ZelkLabel>(true), avatar->MyNode(), ZelkHeaderHeight::Plate(avatar));
}

// Without a plate the anchor is `headHeight` above the unit's position. A plate whose text is
// missing, inactive or empty gives its own position. Otherwise it is the top of the drawn letters,
// so that the bubble stands clear of the name however many lines it has.
Vec3 ZelkClientObjBubble::AnchorOf(const Ref<ZelkLabel>& plate, const Node& unit, float headHeight)
{
    if (!plate)
        return unit.WorldPosition() + Vec3{0, headHeight, 0};
    if (!plate->text || !plate->text->Active() || plate->text->Text().empty())
        return plate->MyNode().WorldPosition();
    return plate->text->MyNode().ToWorld({0, plate->text->Ink().Top(), 0});
}

}
