/*
 * Runs a band of shouts, from the waiting entry to a box that slides in, ages and goes. Adding
 * only queues; the work is done once per frame, where old items are dropped, at most one entry is
 * taken from the queue, the height is worked out, the band is placed and its items are moved. That
 * order matters, since each step uses the items and the height that the earlier ones have left.
 * The same code serves the zone's band and the one across zones; a flag picks the look, the place
 * and the effect.
 */
#include "UI/Chat/ZelkW5TianyinUi.h"

#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkJoystick.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Kit/ZelkLinkHover.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Band = ZelkW5TianyinUi::Band;
using namespace ZelkW5TianyinModel;
using ZelkW5Pieces::Caption;

namespace {

constexpr float ClipLeft = 12;    // so much of the effect is seen left of the band

struct ItemLook {
    const char* Name;
    float Height;
    Engine::Rect Plate, Rule, Sender, Text;
    const char *SenderColor, *TextColor;
};
constexpr ItemLook ShoutLook{
    "TianyinOge", ShoutH,      {0, 0, ShoutW, ShoutH}, {20, 38, 250, 1}, {32, 15, 238, 20}, {20, 45, 254, 79},
    ColShoutName, ColShoutText};
constexpr ItemLook SuperLook{"BantOge",          SuperH,       {104, 20, 430, 126}, {120, 76, 360, 1}, {127, 52, 340, 22},
                             {127, 80, 344, 56}, ColSuperName, ColSuperText};

// Goes through world space, as the two boxes may have different origins. The result counts from
// the root's left edge.
float RightOfTeam(const Box& root, const Box& hud)
{
    constexpr float gap = 8;
    const float right = hud.Area().X + ZelkW5TeamUi::X0 + ZelkW5TeamUi::FrameW + gap;
    return root.MyNode().ToLocal(hud.MyNode().ToWorld({right, 0, 0})).X - root.Area().X;
}

/// How far below the upper edge of the root the lowest frame ends.
float FootOfTeam(const Box& root, const ZelkW5TeamUi& team)
{
    const Engine::Rect column = HudParts::RectIn(team.FramesRect(), root);
    // The column has room for MaxMembers frames, so only the share in use is added to the distance
    // of its top.
    return root.Area().Top() - column.Top() + column.Height * float(team.FramesShown) / Social::ZelkTeam::MaxMembers;
}

}

void Band::Build()
{
    Win = ZelkW5Ui::TL(_super ? "BolgelerArasiBant" : "TianyinBandi", _owner.Root, 0, 0, Width(), 20);
    // The clip reaches 12 beyond the band, so that the effect is still seen there. Items are set
    // in by the same 12 and so line up with Win.
    Clip = ZelkW5Ui::Stretch("Kirpma", Win, -ClipLeft);
    Clip->Add<Engine::Ui::RectMask>();
    Win->SetActive(false);
}

ZelkW5TianyinUi::Item Band::MakeItem(const Entry& entry)
{
    constexpr float SmallestText = 10;
    const ItemLook& look = _super ? SuperLook : ShoutLook;
    const ZelkW5Theme& theme = ZelkW5Ui::Th();
    // Life counts from here and not from the arrival of the shout, so time spent in the queue does
    // not shorten it. The item's y stays 0 until Restack.
    Item item{.rect = ZelkW5Ui::TL(look.Name, Clip, ClipLeft, 0, Width(), look.Height), .born = Now(), .h = look.Height};
    const auto part = [&](const char* name, const Engine::Rect& at) {
        return ZelkW5Ui::TL(name, item.rect, at.X, at.Y, at.Width, at.Height);
    };
    ZelkW5Ui::Panel(part("Plaka", look.Plate), /*shadow=*/_super, /*opaque=*/_super);
    ZelkW5Ui::Img(part("AdCizgi", look.Rule), ZelkW5Ui::Fade(), theme.goldLo);

    const std::string sender =
        _super ? ZelkW5TianyinModel::SuperName(entry.Name, entry.Zone, entry.Gate) : ZelkW5TianyinModel::ShoutName(entry.Name);
    item.name =
        Caption(part("Ad", look.Sender), sender,
                {.size = _super ? theme.sizeName : theme.sizeBody, .color = ZelkW5Theme::H(look.SenderColor), .cut = true});

    // The entry's text is markup already and is joined as it is; only the indent of two blanks is
    // plain text.
    item.text =
        Caption(part("Icerik", look.Text), Markup::Plain(_super ? ZelkW5TianyinModel::SuperText("") : "") + entry.Text,
                {.size = theme.sizeBody, .color = ZelkW5Theme::H(look.TextColor), .align = Align::TopLeft, .wraps = true});
    item.text->SetOverflow(Engine::Ui::Overflow::Cut);
    // Long shouts shrink down to size 10 first; what still does not fit is cut.
    item.text->SetAutoSize(SmallestText, theme.sizeBody);
    item.text->OnlyLinksCatchPointer = true;
    ZelkChatGfx::Prepare(item.text);
    ZelkLinkHover::Attach(item.text);
    ChatLinkClick::On(item.text, [this](std::string_view id, const PointerEvent& click) {
        if (click.Button == Engine::Ui::PointerButton::Left)
            ClickLink(id);
    });

    if (_super)
        ZelkW5Pieces::Close(part("Kapat", {481, 30, 26, 26}), [this, rect = item.rect] {
            // Indices shift as items go, so the item is looked up by its box at the time of the
            // click. If it is gone, the index equals the size and ExpireAt ignores it. Expiring
            // leaves the box alive until the next Frame, so the button is not destroyed inside its
            // own click.
            ExpireAt(size_t(std::ranges::find(Items, rect, &Item::rect) - Items.begin()));
        });
    return item;
}

void Band::Add(std::string name, std::string gate, Markup text, std::string zone)
{
    if (name.empty() || text.Empty())
        return;
    if (_queue.size() >= MaxQueued)
        _queue.pop_front();
    _queue.push_back({std::move(name), std::move(gate), std::move(text), std::move(zone)});
}

// Makes the age infinite, so that the next CheckLife removes the item in the usual way.
void Band::Expire(Item& item) { item.born = -std::numeric_limits<float>::infinity(); }

void Band::ExpireAt(size_t i)
{
    if (i < Items.size())
        Expire(Items[i]);
}

void Band::Clear()
{
    _queue.clear();
    for (const Item& item : std::exchange(Items, {}))
        item.rect->MyNode().DestroyNow();
    // With _shown false, the next Frame that finds the chat shown starts the effect anew.
    _moving = _shown = false;
    _dirty = true;
    ZelkW5UiFxHook::Stop(Fx);
}

void Band::Frame(bool chatShown)
{
    Win->SetActive(chatShown);
    if (std::exchange(_shown, chatShown) != chatShown) {
        ZelkW5UiFxHook::Stop(Fx);
        if (chatShown && _super)
            Fx = ZelkW5UiFxHook::Play(SuperEffect, Clip, {}, SuperFxW, SuperFxH);
    }
    // While hidden the band takes nothing from the queue, but its items age on by the clock and
    // may go in the first frame after it returns.
    if (!chatShown)
        return;
    CheckLife();
    Generate();
    // A shout of 136 starts 138 lower. Alone it gets y = 2 + 138 = 140, just the height of the
    // band; as the second it gets 278 in a band of 278. The older one then starts at 140, where it
    // already stood on the screen, because the band grows upwards from a fixed foot.
    if (std::exchange(_dirty, false))
        Restack(Items.empty() ? 0 : Items.back().h + ItemGap);    // the newest begins below the band
    Place();
    Move();
    for (const Item& item : Items)
        item.rect->SetPosition({ClipLeft, -item.y});
    FxFrame();
}

void Band::CheckLife()
{
    const size_t gone = std::erase_if(Items, [](const Item& item) {
        if (Now() - item.born < ExistSeconds())
            return false;
        item.rect->MyNode().DestroyNow();
        return true;
    });
    if (gone == 0)
        return;
    // This puts the items at their resting places even in the middle of a move, which Move then
    // ends in the same frame.
    Restack();
    // An open tip may belong to a link in an item that has just gone.
    _owner.HideItemTip();
}

void Band::Generate()
{
    // One entry at a time: the next waits until the newest has come to rest.
    if (_moving || _queue.empty())
        return;
    const size_t most = !_super && _owner._hud->Touch() ? 1 : ShoutItems;    // phones have no room for two below the chat
    if (Items.size() >= most) {
        // In a full band the oldest makes room only after its minimum time; until then the queue
        // waits.
        if (Now() - Items.front().born < MinExistSeconds())
            return;
        Items.front().rect->MyNode().DestroyNow();
        Items.erase(Items.begin());
    }
    // MakeItem reads the entry in place, so it is popped only afterwards.
    Items.push_back(MakeItem(_queue.front()));
    _queue.pop_front();
    _moving = _dirty = true;
    _moveStart = Now();
}

/// The band is as high as its items, which lie so much lower than where they come to rest.
void Band::Restack(float lower)
{
    // Two shouts of 136 get y = 2 and 140 and a height of 278; an empty band is 2 high.
    _winH = ItemGap;
    for (Item& item : Items) {
        item.y = _winH + lower;
        _winH += item.h + ItemGap;
    }
}

void Band::Place()
{
    constexpr float SuperBottom = 0.4f;    // share of the screen above it
    const Box& root = *_owner.Root;
    const Ref<ZelkMobileHud> touch = _owner._hud->Touch();
    if (touch && !_super)
        return PlaceBelowChat(root, *touch);
    // The band is held by its lower edge and grows upwards with _winH.
    Vec2 lowerLeft{(root.Width() - SuperW) / 2, root.Height() * SuperBottom};    // from the root's upper left corner
    if (!_super) {
        lowerLeft = ChatKit::CornerIn(root, *_owner._hud->ChatRect()) + Vec2{ChatOffsetX, -ChatGapY};
        // The band moves right of the team frames if its top lies above their foot: from 600 up by
        // 278 it reaches 322, so with a foot at 400 it moves. The maximum keeps it from going left
        // of its usual place.
        if (const auto& team = ZelkW5TeamUi::Instance; team && team->FramesTop() && lowerLeft.Y - _winH < FootOfTeam(root, *team))
            lowerLeft.X = std::max(lowerLeft.X, RightOfTeam(root, *_owner._hud->Root()));
    }
    ZelkW5Ui::PlaceTL(Win, lowerLeft.X, lowerLeft.Y - _winH, Width(), _winH);
}

/// On phones, where the player's frame stands above the chat.
void Band::PlaceBelowChat(const Box& root, const ZelkMobileHud& touch)
{
    constexpr float gap = 12, legible = 1.3f;
    const Engine::Rect chat = HudParts::RectIn(*_owner._hud->ChatRect(), root),
                       stick = HudParts::RectIn(*HudParts::BoxOf(touch.Stick), root);
    // Here y points up and chat.Y is the lower edge, so the band hangs below the chat and grows
    // downwards.
    ZelkW5Ui::PlaceTL(Win, stick.Right() - root.Area().X + gap, root.Area().Top() - chat.Y + gap, Width(), _winH);
    Win->SetScale(legible);
}

void Band::Move()
{
    // If the moving items have all expired the flag must fall, or Generate would wait for ever.
    _moving = _moving && !Items.empty();
    if (!_moving)
        return;
    // Rounded down to whole units; the minimum of 2 keeps the step from becoming 0.
    const float step = std::floor(ZelkW5TianyinModel::Move(float(Now() - _moveStart)));
    for (Item& item : Items)
        item.y -= step;
    // The last step may go too far, so Restack sets the exact resting places.
    if (Items.back().y + Items.back().h + ItemGap <= _winH) {
        Restack();
        _moving = false;
    }
}

void Band::FxFrame()
{
    if (!Fx)
        return;
    ZelkW5UiFxHook::SetVisible(Fx, !Items.empty());
    if (!Items.empty())
        ZelkW5UiFxHook::Move(Fx, {ClipLeft + SuperW / 2, Items.back().y + Items.back().h / 2});
    // An effect that has run out stays off until the chat is hidden and shown again or the band is
    // cleared.
    if (!ZelkW5UiFxHook::Playing(Fx))
        ZelkW5UiFxHook::Stop(Fx);
}

}
