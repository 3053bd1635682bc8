/*
 * Keeps the player's title state in step with the server: the owned list, the two worn slots and
 * what each figure in view shows. Requests leave titles and slots alone; these change when the
 * answer arrives through OnEvent, which hands lists to OnList, single changes to OnChange and
 * displays to SetDisplay. The own figure has two sources, the selection and the display, and once
 * the selection is known it is preferred for the honour and world titles. Listeners hear the
 * specific events of a message first and Changed last. Leaving the world clears list, slots and
 * displays.
 */
#include "Features/Character/ZelkTitles.h"

#include "Base/Find.h"
#include "Base/Refusal.h"
#include "Engine/Core/Node.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "GameData/Tables/TitleTable.h"
#include "Protocol/Game/World/SoldierInitData.h"
#include "Protocol/Game/World/TitleMessages.h"

namespace Zelk::Titles {

using namespace Protocol::Game;
using ArchiveExtensions::Pack;
using Base::Format;

namespace {

constexpr uint32_t GainedText = 9407, LostText = 9408;
constexpr size_t DisplayBytes = 16;
constexpr int32_t SystemPraise = 1;
constexpr const char* NotInGame = "oyunda değil";

using Base::Refusal;

// With a type other than -1 and 1, the name from the init data can stand over the head in place of
// a title's name.
bool IsCustom(int32_t type) { return type != -1 && type != SystemPraise; }
int32_t OrNone(uint16_t para) { return para == TitleMessages::N ? -1 : para; }

TitleEntry EntryOf(const TitleWire& wire)
{
    // The arrival time is noted along with the minutes, because these are right only at that
    // moment; the time left is worked out from both.
    return {wire.Id, wire.NameId, wire.InfoId, wire.Timeout, Systems::ZelkLink::Now(), ZelkTitles::Row(wire.Id)};
}

std::string Quoted(std::string_view before, int32_t id)
{
    // Gives nothing for ids below 1, so log lines leave an empty slot out.
    return id > 0 ? Format("{0} '{1}'", before, ZelkTitles::Plain(ZelkTitles::NameOf(id))) : "";
}

}

TitleDisplay TitleDisplay::FromProp(std::string_view raw)
{
    if (raw.size() < DisplayBytes)
        return None;
    ArchiveReader r(raw);
    // Braces make the reads run left to right, which the order of type, honour, world and pk in
    // the data needs. As arguments in parentheses their order would be open.
    return {r.I32(), r.I32(), r.I32(), r.I32()};
}

TitleDisplay TitleDisplay::FromInit(const Net::SoldierInitData& init)
{
    // Type -1 discards the other three ids, whatever they hold.
    if (init.PraiseType == -1)
        return None;
    return {init.PraiseType, int32_t(init.PraiseId), int32_t(init.JhPraiseId), int32_t(init.PkTitleId)};
}

std::string TitleDisplay::ToString() const { return Format("tür {0}, onur {1}, dünya {2}, pk {3}", Type, Main, Jh, Pk); }

const TitleEntry* ZelkTitles::Find(int32_t id) const { return id < 1 ? nullptr : Base::FindBy(_list, &TitleEntry::Id, id); }

// ---- requests

Refusal ZelkTitles::Request()
{
    if (!Link.InWorld || !Link.SelfInit)
        return NotInGame;
    const uint32_t globalId = Link.SelfInit->IdCard;
    // Cleared by OnList, even when the answer cannot be parsed, and by OnLeftWorld. It does not
    // hold back a second call.
    RequestPending = true;
    Link.Raw(FmiCmd::FMI_CTOS_ER_GET_CHENG_HAO, 1, None, None, Pack(globalId),
             Format("4384 unvan listesi (globalID {0})", globalId));
    return {};
}

Refusal ZelkTitles::Select(int32_t id)
{
    const TitleEntry* const entry = Find(id);
    if (!Link.InWorld)
        return NotInGame;
    if (!entry)
        return Format("unvan {0} listede yok", id);
    if (!TitleLimits::IsSys(id))
        return Format("unvan {0} sistem aralığında değil (1-3000)", id);
    // An entry without a row has no type to derive a slot from, so it goes to slot 0. With a row,
    // a negative slot marks a kind that cannot be chosen.
    const int32_t slot = entry->Row ? entry->Slot() : 0;
    if (slot < 0)
        return Format("unvan {0} türü {1} seçilemez (yalnız onur/dünya)", id, entry->Type());

    // The server is told the text id of the name, not the title's id, and answers with the name as
    // well; IdOfName turns that back. _sel stays as it is until the answer comes.
    Link.Raw(FmiCmd::FMI_CTOS_ER_MODIFY_CHENG_HAO, TitleOp::Select, uint16_t(slot), None, Pack(entry->NameId),
             Format("4383 {{0, {0}}} seç {1} (ad {2})", slot, id, entry->NameId));
    return {};
}

Refusal ZelkTitles::Hide(int32_t slot)
{
    if (!Link.InWorld)
        return NotInGame;
    // The slot is cast to 16 bits below, where -1 would go out as 65535.
    if (slot < 0 || slot >= Slots)
        return "yuva 0 (onur) ya da 1 (dünya) olmalı";
    Link.Raw(FmiCmd::FMI_CTOS_ER_MODIFY_CHENG_HAO, TitleOp::Hide, uint16_t(slot), None, {},
             Format("4383 {{7, {0}}} gizle", slot));
    return {};
}

bool ZelkTitles::ModifyUnchecked(uint16_t op, uint16_t slot, std::optional<int32_t> value)
{
    // Neither the slot nor InWorld is checked here, and true says only that Raw was called.
    Link.Raw(FmiCmd::FMI_CTOS_ER_MODIFY_CHENG_HAO, op, slot, None, value ? Pack(*value) : "",
             Format("4383 {{{0}, {1}}} (denetimsiz){2}", op, slot, value ? Format(" {0}", *value) : ""));
    return true;
}

// ---- what the server says

void ZelkTitles::OnEvent(const Net::NetEvent& e)
{
    if (const auto* props = e.As<Net::PropUpdateEvent>()) {
        // The size is checked before FromProp, since a short value would come back as None and
        // wipe the titles shown so far.
        if (const auto* value = props->TryGet(TitleLimits::NuplPraiseDisplay); value && value->Raw.size() >= DisplayBytes)
            SetDisplay(props->Crid, TitleDisplay::FromProp(value->Raw), "12109 {120}", nullptr);
    } else if (e.As<Net::EnterRoomEvent>()) {
        // The own display is kept, as the pk title and KnowOther still read it.
        std::erase_if(_displays, [this](const auto& display) { return display.first != Link.SelfCrid; });
        _custom.clear();
    } else if (const auto* self = e.As<Net::SelfObjectEvent>()) {
        // A requery is passed over, so the display stays as the last init or property update set
        // it.
        if (self->Init && !self->Requery)
            SetDisplay(self->Crid, TitleDisplay::FromInit(*self->Init), "init (kendisi)", self->Init.get());
    } else if (const auto* other = e.As<Net::PlayerObjectEvent>()) {
        if (const auto& init = other->Init)
            SetDisplay(other->Crid, TitleDisplay::FromInit(*init), Format("init '{0}'", init->PlayerName), init.get());
    } else if (const auto* gone = e.As<Net::ObjRemovedEvent>()) {
        // The own display outlives its object. For a figure that was never recorded erase gives 0,
        // and nobody is told.
        if (gone->Crid != Link.SelfCrid && _displays.erase(gone->Crid)) {
            _custom.erase(gone->Crid);
            Changed.Raise();
        }
    } else if (const auto* list = Is(e, FmiCmd::FMI_STOC_GET_CHENG_HAO_RETURN)) {
        OnList(*list);
    } else if (const auto* m = Is(e, FmiCmd::FMI_STOC_MODIFY_CHENG_HAO_RETURN)) {
        // OnChange raises the specific events itself, and Changed follows once for the whole
        // message. A message that is not understood is only logged.
        if (OnChange(*m))
            Changed.Raise();
        else
            Ev(Format("13543 {{{0}, {1}, {2}}} ({3} B) işlenmedi", m->Para1, m->Para2, m->Para3, m->Data.size()));
    }
}

void ZelkTitles::OnLeftWorld()
{
    // Reset before the early return, as a request may be pending while nothing else is known yet.
    RequestPending = false;
    if (!ListKnown && !SelectionKnown && _list.empty() && _displays.empty())
        return;
    _list.clear();
    ListKnown = SelectionKnown = false;
    LastUserText.reset();
    // Set directly rather than through SetSlot, so SelectionChanged stays silent and listeners
    // learn of it through Changed.
    _sel = {-1, -1};
    _displays.clear();
    _custom.clear();
    Changed.Raise();
}

void ZelkTitles::OnList(const SPackMessage& m)
{
    RequestPending = false;
    std::vector<TitleWire> rows;
    try {
        // Parsed into a vector of its own first, so a message that throws leaves the old list and
        // the selection untouched.
        rows = TitleMessages::ParseList(m.Data);
    } catch (const std::exception& error) {
        return Ev(Format("13544 okunamadı ({0} B): {1}", m.Data.size(), error.what()), true);
    }

    _list.clear();
    std::string all;
    // The message replaces the list as a whole. If an id comes twice, the first row is kept, so
    // ids in the list stay unique.
    for (const TitleWire& row : rows)
        if (!Has(row.Id)) {
            all += _list.empty() ? "" : ", ";
            all += _list.emplace_back(EntryOf(row)).ToString();
        }
    ListUpdates++;
    ListKnown = true;
    SetSlot(0, OrNone(m.Para1), "13544");
    SetSlot(1, OrNone(m.Para2), "13544");
    SelectionKnown = true;
    Ev(Format("13544 liste {{{0}, {1}}}: {2} unvan [{3}]", m.Para1, m.Para2, _list.size(), all));
    ListChanged.Raise();
    Changed.Raise();
}

bool ZelkTitles::OnChange(const SPackMessage& m)
{
    const std::vector<int32_t> values = TitleMessages::Ints(m);
    const int32_t slot = m.Para2;
    // The test against Slots guards the array index in SetSlot. A message that fails the tests of
    // its kind falls through to false.
    if (m.Para1 == TitleOp::Select && !values.empty() && slot < Slots) {
        const int32_t id = IdOfName(values[0], slot);
        Ev(Format("13543 {{0, {0}}} seçildi: ad {1} → unvan {2}", slot, values[0], id));
        // Must run before SetSlot: it marks the selection as known, so listeners of
        // SelectionChanged already get the new title from HonorOf and HeadText.
        KnowOther(slot);
        SetSlot(slot, id, "13543 {0}");
    } else if (m.Para1 == TitleOp::UserText) {
        LastUserText = m.Data;
        Ev(Format("13543 {{2}} özel metin ({0} B; gösterilmez)", m.Data.size()));
    } else if (m.Para1 == TitleOp::Added && m.Data.size() >= TitleWire::Size) {
        OnAdded(TitleMessages::ParseAdded(m.Data), m.Para2);
    } else if (m.Para1 == TitleOp::Deleted && !values.empty()) {
        OnDeleted(values[0], values.size() > 1 ? values[1] : -1, m.Para2);
    } else if (m.Para1 == TitleOp::Hide && slot < Slots) {
        Ev(Format("13543 {{7, {0}}} gizlendi", slot));
        KnowOther(slot);
        SetSlot(slot, -1, "13543 {7}");
    } else
        return false;
    return true;
}

void ZelkTitles::OnAdded(const TitleWire& wire, uint16_t slot)
{
    // This copy lives apart from the list, so the reference given to Added stays good even if the
    // list changes meanwhile.
    const TitleEntry entry = EntryOf(wire);
    const bool isNew = !Has(entry.Id);
    (isNew ? _list.emplace_back() : *std::ranges::find(_list, entry.Id, &TitleEntry::Id)) = entry;
    Ev(Format("13543 {{3, {0}}} {1}: {2}", slot, isNew ? "eklendi" : "güncellendi", entry.ToString()));
    // Fresh data for a title already listed gives no notice.
    if (isNew)
        NoticeNamed(GainedText, TalvorName(entry.Id, IsRowless(entry.Id, entry.NameId) ? "" : RawNameOf(entry.NameId)), "UV.32");
    Added.Raise(entry, isNew);
}

void ZelkTitles::OnDeleted(int32_t id, int32_t infoId, uint16_t type)
{
    const bool listed = std::erase_if(_list, [id](const TitleEntry& entry) { return entry.Id == id; });
    // A deleted title is taken off here, without waiting for a hide message of its own.
    for (int32_t slot = 0; slot < Slots; slot++)
        if (Selected(slot) == id)
            SetSlot(slot, -1, "13543 {4}");
    Ev(Format("13543 {{4, tür {0}}} silindi: {1} (açıklama {2}){3}", type, id, infoId, listed ? "" : " — listede değildi"));
    // The entry is already gone from the list, so the name comes from the table or, for a season
    // title, from the callback.
    const auto row = Row(id);
    NoticeNamed(LostText, TalvorName(id, RawNameOf(row ? row->NameId : -1)), "UV.33");
    // The cast makes the unsigned value signed again: 65535 becomes -1.
    Removed.Raise(id, int16_t(type));
}

/// The first news of one slot says nothing of the other: what the own figure shows there stays.
void ZelkTitles::KnowOther(int32_t slot)
{
    // exchange returns the old flag, so the copy is made only on the first news. For slot 0 it
    // fills slot 1 - 0 = 1, and without an own display that becomes -1. Writing to _sel directly
    // raises no event.
    if (!std::exchange(SelectionKnown, true))
        _sel[size_t(1 - slot)] = SelfDisplay().Slot(1 - slot);
}

void ZelkTitles::SetSlot(int32_t slot, int32_t id, std::string_view source)
{
    // The slot must be 0 or 1, as it is used as an index unchecked. A repeated value ends here
    // without a log line or an event.
    const int32_t old = std::exchange(_sel[size_t(slot)], id);
    if (old == id)
        return;
    Ev(Format("{0} yuva {1} ({2}): {3} → {4}{5}", source, slot, slot == 0 ? "onur" : "dünya", old, id, Quoted("", id)));
    SelectionChanged.Raise(slot, old, id);
}

/// The server names a worn title only by its name, and titles of both slots may share one.
int32_t ZelkTitles::IdOfName(int32_t nameId, int32_t slot) const
{
    // The first pass wants the matching slot and lets entries without a row count for either. Only
    // if it finds none does the second pass accept any slot.
    for (const bool anySlot : {false, true})
        for (const TitleEntry& entry : _list)
            if (entry.NameId == nameId && (anySlot || !entry.Row || entry.Slot() == slot))
                return entry.Id;

    const int32_t shown = SelfDisplay().Slot(slot);
    // Next comes the title that the own figure shows in this slot, if its name agrees or it has no
    // row to compare.
    if (const auto row = Row(shown); shown >= 1 && (!row || row->NameId == nameId))
        return shown;

    // Last, the whole table is ranked by pairs. False sorts before true, so a matching slot beats
    // a lower id: id 40 in the wrong slot ranks (true, 40), id 70 in the right one (false, 70),
    // and 70 wins. No match gives -1.
    std::optional<std::pair<bool, int32_t>> best;
    if (const auto table = Table())
        for (const TitleRow& row : table->All())
            if (const std::pair rank{TitleType::SlotOf(row.Type) != slot, row.Id};
                row.NameId == nameId && (!best || rank < *best))
                best = rank;
    return best ? best->second : -1;
}

void ZelkTitles::NoticeNamed(uint32_t id, std::string_view rawName, std::string_view row) const
{
    Tell(UI::ZelkNotice::Kind::Floating, "unvan", NoticeText(id, rawName), UI::ZelkNotice::Key(id, row));
}

// ---- over the heads

void ZelkTitles::SetDisplay(uint32_t crid, const TitleDisplay& display, std::string_view source, const Net::SoldierInitData* init)
{
    // Only init data carries a player's wording, so a property update, which comes without it,
    // neither sets nor clears one.
    if (init && IsCustom(init->PraiseType) && !init->PraiseName.empty())
        _custom[crid] = init->PraiseName;
    else if (init)
        _custom.erase(crid);

    // Worked out before the display is stored, or it would be compared with itself. A known figure
    // is quiet if nothing changed, a new one if its init data shows no title; a first property
    // update is announced even when empty.
    const bool quiet = HasDisplay(crid) ? DisplayOf(crid) == display : init && !display.Any();
    _displays[crid] = display;
    if (quiet)
        return;
    DisplayUpdates++;
    Ev(Format("{0} {1}: {2}{3}{4}", source, crid == Link.SelfCrid ? "kendisi" : Format("CRID {0}", crid), display.ToString(),
              Quoted(" onur", display.Main), Quoted(" dünya", display.Jh)));
    DisplayChanged.Raise(crid, display);
    Changed.Raise();
}

TitleDisplay ZelkTitles::DisplayOf(uint32_t crid) const
{
    const auto display = _displays.find(crid);
    return display == _displays.end() ? TitleDisplay::None : display->second;
}

std::string ZelkTitles::CustomNameOf(uint32_t crid) const
{
    const auto name = _custom.find(crid);
    return name == _custom.end() ? "" : name->second;
}

Markup ZelkTitles::HeadText(uint32_t crid) const
{
    const TitleDisplay display = DisplayOf(crid);
    // The answer to a choice reaches _sel but not _displays, so once the selection is known the
    // own world title comes from there, and custom wording is passed over.
    const bool own = KnowsOwn(crid);
    if (!own && IsCustom(display.Type) && _custom.contains(crid))
        return Markup("<color=#{0}>{1}</color>").With(CustomColor, CustomNameOf(crid));
    // A pk title outranks the world title. It comes from the display even for the own figure, as
    // _sel has no slot for it.
    if (const Markup name = NameOf(display.Pk); !name.Empty())
        return Markup("<color=#{0}>[{1}]</color>").With(PkColor, name);
    // The angle brackets around the name are shielded by noparse, since the markup could otherwise
    // read them as part of a tag.
    if (const Markup name = NameOf(own ? Jh() : display.Jh); !name.Empty())
        return Markup("<color=#{0}><noparse><</noparse>{1}<noparse>></noparse></color>").With(JhColor, name);
    return {};
}

void ZelkTitles::Tick(double)
{
    const auto& systems = Systems::ZelkSystems::Instance;
    // Tried on each tick until the visual exists, and only for the module that the systems
    // instance holds, so other connections get none.
    if (Visual || !systems || systems->Title() != this || !systems->client)
        return;
    Visual = systems->MyNode().Get<ZelkTitleVisual>();
    Visual->Bind(systems->client, this);
}

}
