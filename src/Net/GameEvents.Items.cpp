/*
 * Turns the server's messages about ground items, money, the shop and the bag into events. Each
 * handler decodes the message, writes a log line where it has one, and posts the event to the
 * reporter. How damage is treated differs: some handlers drop the message with a warning, others
 * post what could be read together with an error mark. The log line comes before the post, because
 * the post often moves the event away.
 */
#include "Net/GameEvents.h"

#include "Base/Bytes.h"
#include "Net/ItemText.h"

namespace Zelk::Net {

using namespace Protocol::Game;
using Base::Format;

namespace {

/// As many records as a message declares, or none when that isn't its length.
template <typename Record, size_t size>
std::optional<std::vector<Record>> Records(const SPackMessage& msg)
{
    // The length must match exactly: three records of 16 bytes need 48 bytes, and 47 or 49 give
    // none. The size parameter is the record's length in the message, so it must agree with what
    // ArchiveFields reads for that type.
    if (msg.Data.size() != msg.Para1 * size)
        return std::nullopt;
    std::vector<Record> records(msg.Para1);
    ArchiveReader reader(msg.Data);
    ArchiveFields fields(reader);
    fields(records);
    return records;
}

}

void GameEvents::GroundItem(const SPackMessage& msg, NetReporter& to)
{
    constexpr size_t Least = 24;
    // Shorter messages are dropped here, while unreadable InitData further down still leads to an
    // event.
    if (msg.Data.size() < Least)
        return to.Warn("GS ← yer eşyası kısa ({0} B)", msg.Data.size());
    const CreateObjPayload object = CreateObjPayload::Parse(msg.Data);
    GroundItemEvent item{.Crid = object.Crid,
                         .ExcelId = object.ExcelId,
                         .ShapeId = object.ActorIdOverride,
                         .Active = msg.Cmd == FmiCmd::FMI_STOC_ACTIVE_OBJ,
                         .FromMode = msg.Para2};
    std::string place = "(, )", count, owner = "-";
    try {
        // The bytes are decoded before emplace runs, so a decoding error leaves Init empty. The
        // catch then stores the reason, and the event is posted without place, count or owner.
        const ItemObjInitData& init = item.Init.emplace(ArchiveExtensions::FromBytes<ItemObjInitData>(object.InitData));
        place = Format("({0:F1}, {1:F1})", init.PosX, init.PosZ);
        count = std::to_string(init.Count);
        // This value means that nobody owns the item; the log then shows "-".
        if (init.OwnerGlobalId != 0xFFFFFFFF)
            owner = std::to_string(init.OwnerGlobalId);
    } catch (const std::exception& error) {
        item.Error = error.what();
    }
    to.Write(!item.Init,
             Format("GS ← yer eşyası {0} CRID {1} eşya {2} {3} adet {4} sahip {5}{6}", item.Active ? "ACTIVE" : "CREATE",
                    item.Crid, item.ExcelId, place, count, owner, item.Init ? "" : " ✘ " + item.Error));
    to.Post(std::move(item));
}

void GameEvents::Money(const SPackMessage& msg, NetReporter& to)
{
    // Covers the five fields of four bytes each that are read below.
    if (msg.Data.size() < 20)
        return to.Warn("GS ← 13012 kısa ({0} B)", msg.Data.size());
    MoneyEvent money{.Mode = msg.Para1, .P2 = msg.Para2, .P3 = msg.Para3};
    ArchiveReader reader(msg.Data);
    // The reader moves on with each call, so these lines must keep the order of the fields in the
    // message. Amounts are unsigned, changes signed.
    money.ChangeType = reader.U32();
    money.Bound = reader.U32();
    money.BoundDelta = reader.I32();
    money.Free = reader.U32();
    money.FreeDelta = reader.I32();
    to.Log("GS ← 13012 para kip {0} tür {1}: bağlı {2} ({3:+#;-#;0}), serbest {4} ({5:+#;-#;0})", int16_t(money.Mode),
           money.ChangeType, money.Bound, money.BoundDelta, money.Free, money.FreeDelta);
    to.Post(money);
}

void GameEvents::TradeResult(const SPackMessage& msg, NetReporter& to)
{
    // The code is signed: 0xFFFF is logged and posted as -1.
    to.Log("GS ← 13129 dükkân sonucu {0}", int16_t(msg.Para1));
    to.Post(TradeResultEvent{int16_t(msg.Para1)});
}

// The data is a run of item records of varying length, followed by a key map if the flags say so.
// Items read before a damaged record are still posted, with Bad telling the receiver that the list
// is incomplete.
void GameEvents::ItemUpdate(const SPackMessage& msg, NetReporter& to)
{
    enum : uint16_t { Clear = 1, WithKeyMap = 2 };
    constexpr size_t KeyMapSize = 24;
    // NoPara means that no flags were sent, so its bits mustn't be tested as flags.
    const uint16_t flags = msg.Para3 == NoPara ? 0 : msg.Para3;
    ItemUpdateEvent update{.Panel = msg.Para1, .Clear = (flags & Clear) != 0, .Declared = msg.Para2};

    std::string_view rest = msg.Data;
    for (uint16_t i = 0; i < msg.Para2 && msg.Para2 != NoPara; i++) {
        int32_t consumed;
        std::optional<ItemWholeInfo> item = ItemWholeInfo::TryRead(rest, consumed);
        if (!item) {
            update.Bad++;
            // Without the length of this record the start of the next one is unknown, so reading
            // can't go on.
            break;
        }
        update.Items.push_back(std::move(*item));
        rest.remove_prefix(size_t(consumed));
    }
    // After a damaged record the rest is unread items, not a key map or leftover bytes.
    if (update.Bad == 0) {
        // The exchange empties rest, so a key map that was taken doesn't count as leftover. With
        // the flag set and 30 bytes remaining, KeyMapBad becomes true and Leftover 30.
        if ((flags & WithKeyMap) && rest.size() == KeyMapSize)
            update.KeyMap = std::exchange(rest, {});
        update.KeyMapBad = (flags & WithKeyMap) && update.KeyMap.empty();
        update.Leftover = int32_t(rest.size());
    }

    std::string text = Format("GS ← 13324 panel {0} adet {1} temizle={2} ({3} B): {4} kayıt", update.Panel, update.Declared,
                              update.Clear, msg.Data.size(), update.Items.size());
    if (!update.Items.empty())
        text += " [" + ToText(update.Items, " ") + "]";
    if (!update.KeyMap.empty())
        text += " + 24 B şifre matrisi";
    if (update.KeyMapBad)
        text += Format(" ✘ bit1 var ama kalan {0} B ≠ 24", rest.size());
    const bool damaged = update.Bad > 0 || update.Leftover > 0;
    if (damaged)
        text += Format(" ✘ bozuk {0}, artık {1} B", update.Bad, update.Leftover);
    to.Write(damaged, text);
    to.Post(std::move(update));
}

void GameEvents::ItemMoves(const SPackMessage& msg, NetReporter& to)
{
    ItemPosEvent event;
    // Unlike Records, this keeps the whole records of a short message: 5 declared moves in 72
    // bytes give 3. Surplus bytes are ignored.
    event.Moves.resize(std::min(size_t(msg.Para1), msg.Data.size() / 24));
    ArchiveReader reader(msg.Data);
    ArchiveFields fields(reader);
    fields(event.Moves);
    to.Log("GS ← 13325 yer değişimi ×{0}", event.Moves.size());
    to.Post(std::move(event));
}

void GameEvents::ItemsRemoved(const SPackMessage& msg, NetReporter& to)
{
    auto entries = Records<ItemSlotRef, 16>(msg);
    if (!entries)
        return to.Warn("GS ← 13327 boy hatalı ({0} B, n {1}) — atıldı", msg.Data.size(), msg.Para1);
    // The entries must be logged first, as the next line moves them into the event.
    to.Log("GS ← 13327 sil neden {0}: {1}", int16_t(msg.Para2), ToText(*entries, " "));
    to.Post(ItemRemoveEvent{msg.Para2, std::move(*entries)});
}

void GameEvents::ReservedItemRemoved(const SPackMessage& msg, NetReporter& to)
{
    // Joins two 16-bit halves, the high one first: 1 and 2 give 65538. The cast makes the shift
    // unsigned.
    to.Post(ReservedItemRemovedEvent{uint32_t(msg.Para2) << 16 | msg.Para3});
}

void GameEvents::ItemCounts(const SPackMessage& msg, NetReporter& to)
{
    auto entries = Records<ItemCountRef, 20>(msg);
    if (!entries)
        return to.Warn("GS ← 13329 boy hatalı ({0} B, n {1}) — atıldı", msg.Data.size(), msg.Para1);
    to.Log("GS ← 13329 adet neden {0}: {1}", int16_t(msg.Para2), ToText(*entries, " "));
    to.Post(ItemCountEvent{msg.Para2, std::move(*entries)});
}

void GameEvents::ItemPicked(const SPackMessage& msg, NetReporter& to)
{
    // The event is posted even when Info is empty, so receivers must check it; Bytes tells them
    // the size that came.
    const PickItemEvent event{PickItemInfo::Parse(msg.Data), msg.Para1, int32_t(msg.Data.size())};
    if (event.Info)
        to.Log("GS ← 13525 toplandı: eşya {0} ×{1} ERID {2}", event.Info->ExcelId, event.Info->Count, event.Info->Erid);
    else
        to.Warn("GS ← 13525 boy {0} ≠ 29 — atıldı", event.Bytes);
    to.Post(event);
}

void GameEvents::EnterCooldown(const SPackMessage&, NetReporter& to) { to.Post(EnterCooldownEvent{}); }

}
