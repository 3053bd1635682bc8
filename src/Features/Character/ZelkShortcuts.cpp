/*
 * Holds the character's shortcuts in Bar and keeps them in step with the server. Set and Clear
 * change Bar first and then send a single record, without waiting for an answer. Entering the
 * world plans a query, Tick sends it when it is due, and OnEvent takes in the lists that arrive.
 * The first readable list after a query replaces Bar, and later ones are merged into it.
 */
#include "Features/Character/ZelkShortcuts.h"

#include "Base/Listed.h"
#include "Protocol/Game/World/ShortcutRules.h"

namespace Zelk::Character {

using Base::Format;
using Base::Refusal;
using namespace Protocol::Game;

namespace {

/// A number that doesn't fit becomes one that the rules refuse.
uint8_t Narrow(int32_t value) { return value >= 0 && value < UINT8_MAX ? uint8_t(value) : UINT8_MAX; }

}

std::optional<ShortcutEntry> ZelkShortcuts::At(int32_t shortPanel, int32_t x, int32_t y) const
{
    // All three parts of the place must match. The result is a copy, so it stays valid when Bar
    // changes afterwards, as in Clear.
    for (const ShortcutEntry& entry : Entries())
        if (entry.ShortPanel == shortPanel && entry.ShortX == x && entry.ShortY == y)
            return entry;
    return std::nullopt;
}

// ---- changes

Refusal ZelkShortcuts::SetSkill(int32_t shortPanel, int32_t x, int32_t skillSlot)
{
    // Narrow keeps 0 to 254 and turns the rest into 255. A plain cast would let 256 wrap to 0 and
    // hit a wrong slot.
    return Set({.ShortPanel = Narrow(shortPanel), .ShortX = Narrow(x), .Panel = ShortcutPanel::Skill1, .X = Narrow(skillSlot)});
}

Refusal ZelkShortcuts::SetItem(int32_t shortPanel, int32_t x, int32_t srcPanel, int32_t srcX, int32_t srcY, uint32_t itemId)
{
    return Set({Narrow(shortPanel), Narrow(x), 0, Narrow(srcPanel), Narrow(srcX), Narrow(srcY), itemId});
}

Refusal ZelkShortcuts::SetAction(int32_t shortPanel, int32_t x, int32_t actionIndex)
{
    return Set(
        {.ShortPanel = Narrow(shortPanel), .ShortX = Narrow(x), .Panel = ShortcutPanel::Action1, .X = Narrow(actionIndex)});
}

Refusal ZelkShortcuts::Set(const ShortcutEntry& entry)
{
    // Both checks come before the first change, so a refused entry leaves Bar as it was and sends
    // nothing.
    if (const auto fault = ShortcutRules::Validate(entry))
        return *fault;
    if (!Link.InWorld)
        return "oyunda değil";
    Bar.Add(entry);
    Send(false, entry);
    return {};
}

bool ZelkShortcuts::Clear(int32_t shortPanel, int32_t x, int32_t y, bool force)
{
    const std::optional<ShortcutEntry> known = At(shortPanel, x, y);
    if (!known && !force)
        return false;
    const ShortcutEntry entry = known.value_or(ShortcutEntry{Narrow(shortPanel), Narrow(x), Narrow(y), ShortcutPanel::Skill1});
    Bar.Remove(entry);
    Send(true, entry);
    return true;
}

void ZelkShortcuts::Send(bool isDelete, const ShortcutEntry& entry)
{
    // The record has a fixed size and starts zeroed, then Write fills it in.
    std::string record(ShortcutMessages::RecordSize, 0);
    ShortcutMessages::Write(record, isDelete, entry);
    Link.Raw(FmiCmd::FMI_CTOS_UPDATE_SHORTCUT, 1, None, None, record,
             Format("kısayol {0} {1}", isDelete ? "sil" : "ekle", entry.ToString()));
    UpdatesSent++;
    // Raised here so that adding and deleting both notify, after Bar has already changed.
    Changed.Raise();
}

// ---- the server's list

void ZelkShortcuts::Query()
{
    _fresh = true;
    QueriesSent++;
    Link.Raw(FmiCmd::FMI_CTOS_QUERY_SHORTCUT, None, None, None, {}, "kısayol düzeni sorgusu (4313)");
}

void ZelkShortcuts::Tick(double now)
{
    // A due query stays planned while the character is out of the world.
    if (!_queryAt || now < *_queryAt || !Link.InWorld)
        return;
    // Reset first, so that one entry into the world leads to one query.
    _queryAt.reset();
    Query();
}

void ZelkShortcuts::OnEnteredWorld()
{
    Loaded = false;
    // With entry at 100.0 the query goes out in the first Tick at 101.0 or later.
    if (AutoQuery)
        _queryAt = Link.Now() + 1;
}

void ZelkShortcuts::OnLeftWorld()
{
    _queryAt.reset();
    Loaded = false;
    // Listeners hear of it only if there was something to lose.
    if (std::exchange(Bar, {}).Count() > 0)
        Changed.Raise();
}

void ZelkShortcuts::OnEvent(const Net::NetEvent& e)
{
    const SPackMessage* list = Is(e, FmiCmd::FMI_STOC_UPDATE_SHORTCUT);
    if (!list)
        return;
    std::vector<ShortcutChange> changes;
    try {
        // Parsed before any state is touched: an unreadable list leaves Bar, Loaded and _fresh
        // alone, so the next readable one can still replace the old.
        changes = ShortcutMessages::ParseList(*list);
    } catch (const Base::Error& error) {
        return Ev(Format("13363 okunamadı: {0}", error.what()), true);
    }
    if (std::exchange(_fresh, false))
        Bar = {};
    // The changes apply in the order of the message, so a later one for the same place has the
    // last word.
    for (const ShortcutChange& change : changes)
        change.Delete ? Bar.Remove(change.Entry) : Bar.Add(change.Entry);
    Loaded = true;
    ListMessages++;

    const auto all = Entries();
    Ev(Format("13363 {0} kayıt → düzen {1}: {2}", changes.size(), all.size(), Base::Listed(all, &ShortcutEntry::ToString, "; ")));
    // Both events come after Bar and Loaded are complete, because handlers such as
    // ZelkShortcutSync::Apply read the entries at once.
    Loaded13363.Raise();
    Changed.Raise();
}

}
