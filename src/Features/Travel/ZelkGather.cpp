/*
 * Keeps the table of boxes in view and the gatherings under way, fed by server events, and raises
 * events for what starts, changes and ends. Collect merely sends a touch; a gathering begins when
 * the server's command reaches OnCollection, and its regular end is worked out by the clock in
 * Tick. OnEvent sends messages, removals and room entries to their handlers, and searches other
 * events for something that breaks off the own gathering. Where an event tells of changed state,
 * the state is changed first, so listeners already find the new one in Boxes, Current or Others.
 */
#include "Features/Travel/ZelkGather.h"

#include "Base/Numbers.h"
#include "Features/Travel/ZelkItemBoxTable.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/GatherMessages.h"
#include "Protocol/Game/World/ItemBoxInitData.h"

namespace Zelk::World {

using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;

namespace {

constexpr uint32_t NoId = 0xFFFFFFFF;

/// A time below 0 counts the loops of the movement.
float ProgressSecondsOf(float gatherTime, float loopSeconds)
{
    constexpr float shortest = 0.01f, instead = 0.5f, longest = 100'000;
    // With loops of 1 s, -3 gives 3 s and -2.7 gives 2 s; -0.5 would floor to 0 and is raised to
    // one loop. Minus infinity also counts as one loop.
    if (gatherTime < 0)
        gatherTime = (std::isinf(gatherTime) ? 1 : std::max(1.0f, std::floor(-gatherTime))) * loopSeconds;
    // 0 and 0.005 become 0.5 s. NaN fails both comparisons and ends there too, while plus infinity
    // is cut to the longest.
    return gatherTime >= shortest ? std::min(gatherTime, longest) : instead;
}

}

std::string ZelkItemBox::Name() const
{
    // An id of 0 or NoId means the box has no name of its own. An own id without a text falls
    // through as well, first to the table and then to the NPC name, both by ExcelId.
    if (const auto own = NameTextId != 0 && NameTextId != NoId ? Game::ZelkTexts::TryGet(NameTextId) : std::nullopt)
        return *own;
    return ZelkItemBoxTable::NameOf(ExcelId).value_or(Game::ZelkTexts::NpcName(ExcelId));
}

float ZelkCollection::Progress(double now) const
{
    // A bar without length counts as full, which also avoids dividing by 0. Started at 10 with 1 s
    // of crouching and 4 s of progress, it stands at (13 - 11) / 4 = 0.5 at time 13; during the
    // crouch the quotient is negative and is held at 0.
    return ProgressSeconds <= 0 ? 1 : Base::Clamp01(float((now - BarStartsAt()) / ProgressSeconds));
}

std::string ZelkCollection::ToString() const
{
    return Format("kutu {0} tür {1} süre {2:0.##} → çubuk {3:0.##} sn", BoxCrid, int(GatherType), RawTime, ProgressSeconds);
}

// ---- collections

Refusal ZelkGather::Collect(uint32_t boxCrid)
{
    const ZelkItemBox* box = Boxes.Find(boxCrid);
    const Base::Vec2 here = Link.SelfPos();
    // The 0 for an unknown box is never judged, since the missing box is refused before the range
    // is tested.
    const float distance = box ? (box->Pos() - here).Length() : 0;
    if (!Link.InWorld)
        return "oyunda değil";
    if (!box)
        return Format("kutu {0} görünmüyor", boxCrid);
    if (!box->CanCollect())
        return "kutu açılıyor";
    if (Current && Current->BoxCrid == boxCrid)
        return Refusal::Told("zaten toplanıyor");
    // The slack lets a character through who stopped a hair outside: 2.005 m passes, 2.02 m is
    // refused.
    if (distance > TouchRange + RangeSlack)
        return Format("kutu uzak ({0:0.0} m > {1} m)", distance, TouchRange);
    // Current stays as it is here. Whether a gathering begins is known when the server's command
    // arrives.
    Link.Send(Net::CmdTouchNpc{.NpcCrid = boxCrid, .X = here.X, .Z = here.Y});
    TouchesSent++;
    Ev(Format("177 → kutu {0} '{1}' ({2:0.0} m)", boxCrid, box->Name(), distance));
    return {};
}

void ZelkGather::OnCollection(uint32_t player, const CollectionInfo& info)
{
    // Current and Last share this one object, so marks set when it ends can still be read through
    // Last after Current is emptied.
    const auto collection = std::make_shared<ZelkCollection>(ZelkCollection{
        .PlayerCrid = player,
        .BoxCrid = info.CollectionCrid,
        .GatherType = info.GatherType,
        .RawTime = info.GatherTime,
        .ProgressSeconds = ProgressSecondsOf(info.GatherTime, loopSeconds),
        .CrouchSeconds = crouchSeconds,
        .StandSeconds = standSeconds,
        .StartedAt = Link.Now(),
    });
    // Another player's new gathering replaces the former one in the map, without an interruption
    // being raised for it.
    if (player != Link.SelfCrid) {
        Others[player] = collection;
        return OtherCollectionStarted.Raise(*collection);
    }
    // This must come before Current is overwritten, or the former gathering would vanish without
    // its CollectionInterrupted.
    Interrupt("yeni toplama");
    Current = Last = collection;
    CollectionsStarted++;
    Ev("NUCL_DO_COLLECTION kendisi: " + collection->ToString());
    CollectionStarted.Raise(*collection);
}

void ZelkGather::Interrupt(const std::string& reason)
{
    // Current is emptied before listeners run, so one that calls Interrupt again finds nothing to
    // do. The local pointer keeps the object alive meanwhile. Without a gathering the call does
    // nothing, and callers need not check.
    const Collection collection = std::exchange(Current, nullptr);
    if (!collection)
        return;
    collection->Interrupted = true;
    collection->InterruptReason = reason;
    Ev(Format("kesildi: {0} ({1})", reason, collection->ToString()));
    CollectionInterrupted.Raise(*collection, reason);
}

void ZelkGather::Tick(double now)
{
    // Started at 10 with 1 s of crouching and 4 s of progress, it completes at the first tick from
    // 15 on. Standing up comes after that and is no longer part of Current.
    if (Current && now >= Current->BarEndsAt()) {
        const Collection collection = std::exchange(Current, nullptr);
        collection->Completed = true;
        Ev(Format("toplama süresi doldu ({0})", collection->ToString()));
        CollectionCompleted.Raise(*collection);
    }
    // Others stay until they have stood up, a StandSeconds later than their bar ends, so that
    // their figures can still be shown rising.
    std::erase_if(Others, [now](const auto& other) { return now > other.second->BarEndsAt() + other.second->StandSeconds; });
}

const char* ZelkGather::WhatDisturbs(const Net::NetEvent& e) const
{
    if (const auto* damage = e.As<Net::DamageEvent>(); damage && damage->TargetCrid == Link.SelfCrid)
        return "darbe";
    // Of the own position events, those with NUCL_IDLE count as a blow; the rest leave the
    // gathering alone.
    if (const auto* pos = e.As<Net::ObjPosEvent>(); pos && pos->Crid == Link.SelfCrid && pos->Nucl == Nucl::NUCL_IDLE)
        return "darbe";
    if (const auto* death = e.As<Net::DeathEvent>(); death && death->Crid == Link.SelfCrid && !death->Relive)
        return "ölüm";
    if (const auto* use = e.As<Net::UseErItemEvent>(); use && use->Crid == Link.SelfCrid)
        return "saldırı";
    return nullptr;
}

// ---- boxes

const ZelkItemBox* ZelkGather::Nearest(Base::Vec2 at, uint32_t excelId, float max) const
{
    const ZelkItemBox* nearest = nullptr;
    // `max` shrinks to the best distance so far. The comparison is strict, so a box exactly at the
    // limit is not found, and of two equally far the earlier in the table wins. The result points
    // into Boxes and must not be kept beyond its entry.
    for (const auto& [crid, box] : Boxes)
        if (const float distance = (box.Pos() - at).Length(); (excelId == 0 || box.ExcelId == excelId) && distance < max) {
            nearest = &box;
            max = distance;
        }
    return nearest;
}

/// Boxes differ from other objects by nothing but their size.
void ZelkGather::OnCreated(std::string_view data)
{
    if (data.size() != CreateObjPayload::HeaderSize + ItemBoxInitData::Size)
        return;
    CreateObjPayload object;
    ItemBoxInitData init;
    // The size alone does not prove that it is a box; data that cannot be parsed is dropped
    // without a word.
    try {
        object = CreateObjPayload::Parse(data);
        init = ArchiveExtensions::FromBytes<ItemBoxInitData>(object.InitData);
    } catch (const Base::Error&) {
        return;
    }
    if (object.ActorIdOverride == NoId || object.Crid == Link.SelfCrid || init.Version != ItemBoxInitData::CurrentVersion)
        return;

    // A known box can be announced again. The message carries neither the gather number nor the
    // first sighting, so both are taken over from the old entry, which has to be read before Set
    // replaces it.
    const ZelkItemBox* known = Boxes.Find(object.Crid);
    const ZelkItemBox box{.Crid = object.Crid,
                          .ExcelId = object.ExcelId,
                          .ArtModelId = object.ActorIdOverride,
                          .X = init.PosX,
                          .Z = init.PosZ,
                          .Dir = init.Dir,
                          .Scale = init.Scale,
                          .NameTextId = init.NameTextId,
                          .State = init.State,
                          .GatherNumber = known ? known->GatherNumber : -1,
                          .SeenAt = known ? known->SeenAt : Link.Now()};
    Boxes.Set(box.Crid, box);
    if (known)
        return BoxChanged.Raise(box);
    Ev(Format("kutu göründü {0} D1 {1} D2 {2} '{3}' ({4:0.#}, {5:0.#}) durum {6}", box.Crid, box.ExcelId, box.ArtModelId,
              box.Name(), box.X, box.Z, int(box.State)));
    BoxAppeared.Raise(box);
}

/// A box's state is the first property of its block. The blocks are walked here since ids mean other sizes for characters.
void ZelkGather::OnStates(const SPackMessage& m)
{
    constexpr size_t withState = PropBlock::HeaderSize + sizeof(uint16_t) + sizeof(int32_t);
    std::string_view rest = m.Data;
    for (int32_t block = 0; block < m.Para1 && rest.size() >= PropBlock::HeaderSize; block++) {
        ArchiveReader reader(rest);
        const size_t size = reader.U16(), properties = reader.U16();
        // The size includes the header. A smaller one would leave the next block's start inside
        // this header, so the rest of the message is given up.
        if (size < PropBlock::HeaderSize)
            return;
        reader.U32();    // the actor
        ZelkItemBox* box = Boxes.Find(reader.U32());
        reader.U32();    // the scene
        // The order of the tests matters: the property's id is read after it is certain that id
        // and value are really there, even if the block claims more bytes than the message has
        // left.
        if (box && properties != 0 && std::min(size, rest.size()) >= withState
            && reader.U16() == GatherMessages::NUPL_ITEMOBJ_STATE) {
            box->State = int8_t(reader.I32());
            Ev(Format("kutu {0} durum {1}{2}", box->Crid, int(box->State),
                      box->State == ZelkItemBox::Opening ? " (OPENING)" : ""));
            BoxChanged.Raise(*box);
        }
        // The next block is found by the size, however much of this one was read. The minimum
        // keeps a block that claims too much from cutting beyond the end.
        rest.remove_prefix(std::min(size, rest.size()));
    }
}

void ZelkGather::OnRemoved(uint32_t crid)
{
    if (!Boxes.Has(crid))
        return;
    // A copy, because listeners get the box after its entry is gone.
    const ZelkItemBox box = Boxes.At(crid);
    Boxes.Remove(crid);
    Ev(Format("kutu kalktı {0} '{1}'", crid, box.Name()));
    BoxRemoved.Raise(box);
}

// ---- the server

void ZelkGather::OnEvent(const Net::NetEvent& e)
{
    if (const auto* raw = e.As<Net::RawGameEvent>())
        OnMessage(*raw);
    else if (const auto* removed = e.As<Net::ObjRemovedEvent>())
        OnRemoved(removed->Crid);
    else if (e.Is<Net::EnterRoomEvent>())
        OnEnterRoom();
    else if (const char* reason = Current ? WhatDisturbs(e) : nullptr)
        Interrupt(reason);
}

void ZelkGather::OnMessage(const Net::RawGameEvent& raw)
{
    const SPackMessage& m = raw.Msg;
    if (m.Cmd == FmiCmd::FMI_STOC_RECEIVECOMMAND) {
        OnCommand(raw);
    } else if (m.Cmd == FmiCmd::FMI_STOC_CREATE_OBJ || m.Cmd == FmiCmd::FMI_STOC_ACTIVE_OBJ) {
        OnCreated(m.Data);
    } else if (m.Cmd == FmiCmd::FMI_STOC_UPDATE_OBJ && !Boxes.Empty()) {
        OnStates(m);
    } else if (m.Cmd == FmiCmd::FMI_STOC_ITEM_ROLLMSG && m.Para1 == GatherMessages::MsgRemoveTaskItem
               && m.Para2 == GatherMessages::BallItem && m.Data.size() >= 2 * sizeof(int32_t)) {
        ArchiveReader reader(m.Data);
        const int32_t item = reader.I32(), count = reader.I32();
        Ev(Format("görev eşyası alındı {0} × {1} (13372 {{24, 7}})", item, count));
        TaskItemRemoved.Raise(item, count);
    }
}

void ZelkGather::OnCommand(const Net::RawGameEvent& raw)
{
    // Walking off ends another player's gathering at once, without the time for standing up. The
    // own one is not kept in Others and is untouched by this.
    if (raw.Nucl == Nucl::NUCL_MOVE) {
        Others.erase(raw.NuclCrid);
    } else if (raw.Nucl == Nucl::NUCL_DO_COLLECTION) {
        uint32_t player = 0;
        if (const auto info = GatherMessages::TryParseDoCollection(raw.Msg, player))
            OnCollection(player, *info);
    } else if (raw.Nucl == Nucl::NUCL_UPDATE_GATHER_NUMBER && raw.Msg.Data.size() > sizeof(raw.NuclCrid)) {
        if (ZelkItemBox* box = Boxes.Find(raw.NuclCrid)) {
            // The count is the byte right behind the crid, hence the size test above. Read as
            // unsigned, 0xFF becomes 255 and not the -1 that stands for untold.
            box->GatherNumber = uint8_t(raw.Msg.Data[sizeof(raw.NuclCrid)]);
            Ev(Format("kutu {0} toplama sayısı {1}", box->Crid, box->GatherNumber));
            BoxChanged.Raise(*box);
        }
    }
}

void ZelkGather::OnEnterRoom()
{
    Interrupt("sahne");
    Others.clear();
    // Boxes is already empty when the first listener runs, while the loop goes on over the old
    // table.
    for (const auto& [crid, box] : std::exchange(Boxes, {}))
        BoxRemoved.Raise(box);
}

void ZelkGather::OnLeftWorld()
{
    Interrupt("oyundan çıkıldı");
    Boxes.Clear();
    Others.clear();
}

}
