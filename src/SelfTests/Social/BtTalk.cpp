/*
 * Leads a player's talk with an NPC from network events alone, without a window. On() keeps the
 * NPCs in view, the latest dialog page and a count of pages. Choose() polls these, touches the
 * nearest fitting NPC, answers page after page and then ends the talk.
 */
#include "SelfTests/Social/BtTalk.h"

#include "Game/Modules/ZelkLink.h"
#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

BtTalk::BtTalk(Scenario& by, Systems::ZelkLink& link) : _by(by), _link(link) { link.Event.Subscribe<&BtTalk::On>(this); }

void BtTalk::On(const Net::NetEvent& event)
{
    // NPCs of the former room must not be found in the new one.
    if (event.Is<Net::EnterRoomEvent>())
        Npcs.Clear();
    else if (const auto* const npc = event.As<Net::NpcObjectEvent>(); npc && npc->Init)
        Npcs.Set(npc->Payload.Crid, {npc->Payload.ExcelId, {npc->Init->PosX, npc->Init->PosZ}});
    else if (const auto* const removed = event.As<Net::ObjRemovedEvent>())
        Npcs.Remove(removed->Crid);
    else if (const auto* const page = event.As<Net::DialogPageEvent>()) {
        // The count tells a new page from an old one even if their contents are equal.
        Page = *page;
        Pages++;
    }
}

uint32_t BtTalk::Nearest(uint32_t excelId, Base::Vec2 at) const
{
    constexpr float beside = 4;
    uint32_t nearest = 0;
    float shortest = 0;
    for (const auto& [crid, npc] : Npcs) {
        const float distance = (npc.Place - at).Length();
        // With kind 0, an NPC 3 m away passes and one at exactly 4 m doesn't. A named kind has no
        // such limit.
        if ((excelId == 0 ? distance >= beside : npc.ExcelId != excelId) || (nearest != 0 && distance >= shortest))
            continue;
        nearest = crid;
        shortest = distance;
    }
    return nearest;
}

Routine BtTalk::Choose(uint32_t excelId, Base::Vec2 at, std::vector<Option> options)
{
    co_await _by.PeerWait([&] { return Nearest(excelId, at) != 0; }, 8,
                          Format("{0}: NPC {1} görüş alanında", _link.Name, excelId));
    const uint32_t npc = Nearest(excelId, at);
    if (npc == 0)
        co_return;
    // Counted before the touch, so a quick answer isn't missed.
    int32_t pages = Pages;
    const Base::Vec2 place = _link.SelfPos();
    _link.Send(Net::CmdTouchNpc{.NpcCrid = npc, .X = place.X, .Z = place.Y});
    for (const Option& option : options) {
        co_await _by.PeerWait([&] { return Pages > pages; }, 5, _link.Name + ": diyalog sayfası");
        if (Pages == pages)
            break;
        pages = Pages;
        if (!option.Picture.empty()) {
            co_await Seconds(0.5);
            co_await _by.Shot(option.Picture);
        }
        // An unknown text gives the row Options.size(), which fails the range test below.
        const auto found = std::ranges::find(Page->Options, option.Text, &Net::DialogOption::TextId);
        const int32_t row = option.Row >= 0 ? option.Row : int32_t(found - Page->Options.begin());
        const bool isThere = size_t(row) < Page->Options.size();
        _by.Check(isThere, Format("{0}: sayfa {1}, seçenek {2} (sıra {3}/{4})", _link.Name, Page->ReplyTextId, option.Text, row,
                                  Page->Options.size()));
        if (!isThere)
            break;
        _link.Send(Net::CmdSelectInquiry{row});
    }
    co_await Seconds(0.5);
    // Also sent after a break, so the talk doesn't stay open.
    _link.Send(Net::CmdInquiryEnd{});
    co_await Seconds(0.5);
}

}
