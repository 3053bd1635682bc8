/*
 * Answers which clips a figure has for a slot and how a rider is offset on a horse, and plays
 * clips by name. The first lookup reads two packaged tables into maps that all later lookups
 * share. Get and HorseOffset hand out pointers into those maps, so they hold until Reset. The
 * animator helpers don't touch the tables; they turn a clip name into a state hash and ask the
 * animator.
 */
#include "Features/Travel/ZelkDurusData.h"

#include "Base/Numbers.h"
#include "Engine/Animation/Animator.h"
#include "Features/Travel/PackagedTable.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkNpcAnimData.h"

namespace Zelk::Game::ZelkDurusData {

using Base::Split;
using Engine::Animator;
using Engine::Ref;
using Engine::Vec3;

namespace {

struct Tables {
    std::unordered_map<std::string, Slot> Slots;
    std::unordered_map<std::string, std::vector<Vec3>> Offsets;
};
std::optional<Tables> tables;

// Joins both parts in lower case, so "Wolf" and "MINE1" give "wolf|mine1". Reading and lookup must
// both use it, or names in another case would be missed.
std::string KeyOf(std::string_view figure, std::string_view what)
{
    return Base::ToLowerAscii(std::string(figure).append("|").append(what));
}

// "a+b" becomes two actions, of which First gives "a". The markers "-" and "YOK" leave the list
// empty, so Has is false though the slot exists.
Slot ReadSlot(const Base::TextRow& row)
{
    Slot slot{std::string(row.Text(0)), std::string(row.Text(1)), row.Int(2, -1), {}, row.Float(4, 0)};
    if (row.Text(3) != "-" && row.Text(3) != "YOK")
        for (const std::string_view clip : Split(row.Text(3), '+', /*dropEmpty*/ true))
            slot.actions.emplace_back(clip);
    return slot;
}

// With a fifth column of 0.5, "2,4,6;0,1,0" gives (1, 2, 3) and (0, 0.5, 0); without that column
// the scale is 1. A frame with fewer than three parts becomes a zero vector, which keeps the later
// frames at their index. Text that is no number throws.
std::vector<Vec3> ReadOffsets(const Base::TextRow& row)
{
    const auto number = [](std::string_view text) {
        if (const auto value = Base::ParseFloat(text))
            return *value;
        throw Base::DataFormatError(Base::Format("binek_ofset: '{0}' is no number", text));
    };
    const float scale = row.Count() > 4 ? row.Float(4, 0) : 1;
    std::vector<Vec3> offsets;
    for (const std::string_view frame : Split(row.Text(3), ';')) {
        const auto parts = Split(frame, ',');
        offsets.push_back(parts.size() < 3 ? Vec3() : Vec3{number(parts[0]), number(parts[1]), number(parts[2])} * scale);
    }
    return offsets;
}

// After a throw the tables count as loaded, so the next call returns the part that was read
// instead of trying again.
const Tables& Load()
{
    if (tables)
        return *tables;
    tables.emplace();    // first: what was read before a damaged row stays
    // Shorter rows are skipped, and a later row with the same key replaces the earlier one.
    for (const Base::TextRow& row : PackagedTable("Zelk/durus_eylem"))
        if (row.Count() >= 5)
            tables->Slots[KeyOf(row.Text(0), row.Text(1))] = ReadSlot(row);
    for (const Base::TextRow& row : PackagedTable("Zelk/binek_ofset"))
        if (row.Count() >= 4)
            tables->Offsets[KeyOf(row.Text(0), row.Text(1))] = ReadOffsets(row);
    return *tables;
}

}

const Slot* Get(std::string_view figure, std::string_view slot)
{
    if (figure.empty() || slot.empty())
        return nullptr;
    const auto found = Load().Slots.find(KeyOf(figure, slot));
    return found == Load().Slots.end() ? nullptr : &found->second;
}

// Gives nothing both for an unknown slot and for a known one without clips.
std::optional<std::string> Clip(std::string_view figure, std::string_view slot)
{
    const Slot* found = Get(figure, slot);
    return found ? found->First() : std::nullopt;
}

const std::vector<Vec3>* HorseOffset(std::string_view horseFigure, int32_t attack)
{
    // A slot without an attack holds -1, so its value can be passed on as it is.
    if (horseFigure.empty() || attack < 0)
        return nullptr;
    const auto found = Load().Offsets.find(KeyOf(horseFigure, std::to_string(attack)));
    return found == Load().Offsets.end() ? nullptr : &found->second;
}

size_t SlotCount() { return Load().Slots.size(); }
size_t OffsetCount() { return Load().Offsets.size(); }
void Reset() { tables.reset(); }

std::string FigureOf(const Ref<ZelkAvatar>& a)
{
    const auto* entry = a ? ZelkClassCatalog::Get(a->profession) : nullptr;
    // Without an avatar, a catalog entry or a figure name, a fixed figure stands in, so there is a
    // name to look up.
    return entry && !entry->figure.empty() ? entry->figure : "C_ZhuJue_NanZhanShi_001";
}

bool HasState(const Ref<Animator>& animator, std::string_view clip)
{
    return animator && !clip.empty() && animator->HasState(ZelkNpcAnimData::StateHash(clip));
}

bool Play(const Ref<Animator>& animator, std::string_view clip, float fade, float at)
{
    // A missing state returns false before the animator is touched, so what it is playing goes on.
    if (!HasState(animator, clip))
        return false;
    if (fade <= 0)
        animator->Play(ZelkNpcAnimData::StateHash(clip), at);
    else
        animator->CrossFade(ZelkNpcAnimData::StateHash(clip), fade, at);
    return true;
}

bool IsIn(const Ref<Animator>& animator, std::string_view clip)
{
    const int state = ZelkNpcAnimData::StateHash(clip);
    return animator && !clip.empty() && (animator->Current().Hash == state || animator->Next().Hash == state);
}

}
