/*
 * Loads three packaged tables into maps keyed by id and answers lookups with pointers into those
 * maps. The lookups and row counts go through Ensure, which calls Reload the first time; Reload
 * hands each row to a reader that writes into the shared tables. In the bullet table order
 * matters, since effect rows are added to a bullet that was read before them. Pointers handed out
 * hold only until the next Reload.
 */
#include "Presentation/Fx/ZelkFxTables.h"

#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/PackagedRows.h"

namespace Zelk::Fx::ZelkFxTables {

using namespace Presentation::PackagedRows;
using Base::TextRow;

namespace {

struct Tables {
    std::map<int32_t, std::vector<StateFx>> states;
    std::map<int32_t, NpcFx> npcs;
    std::map<int32_t, std::vector<int32_t>> units;
    std::map<int32_t, std::vector<BulletTime>> unitTimes;
    std::map<int32_t, Bullet> bullets;
};
std::optional<Tables> tables;

void ReadState(const TextRow& row)
{
    const StateFx fx{.state = Int(row.Text(0)),
                     .type = Int(row.Text(1)),
                     .user = row.Text(2) == "user",
                     .effectId = Int(row.Text(3)),
                     .place = std::string(row.Text(4)),
                     .bone = std::string(row.Text(5)),
                     .root = row.Text(6) == "1",
                     .yaw = row.Text(7) == "1",
                     .file = std::string(row.Text(8))};
    tables->states[fx.state].push_back(fx);
}

void ReadNpc(const TextRow& row)
{
    const NpcFx fx{.npc = Int(row.Text(0)),
                   .effectId = Int(row.Text(1)),
                   .place = std::string(row.Text(2)),
                   .bone = std::string(row.Text(3)),
                   .root = row.Text(4) == "1",
                   .yaw = row.Text(5) == "1"};
    // A later row for the same NPC replaces the earlier one, whereas a state collects all its
    // rows.
    tables->npcs[fx.npc] = fx;
}

void ReadUnit(const TextRow& row)
{
    const int32_t unit = Int(row.Text(1));
    if (row.Count() < 3)
        throw Base::DataFormatError("no bullets");
    std::vector<int32_t> bullets;
    for (const std::string_view id : Base::Split(row.Text(2), ',', true))
        bullets.push_back(Int(id));
    std::vector<BulletTime> times;
    for (const std::string_view pair : Base::Split(row.Text(3), ',', true)) {
        const size_t at = pair.find('@');
        times.push_back({Int(pair.substr(0, at)), Float(at == pair.npos ? "" : pair.substr(at + 1))});
    }
    tables->units[unit] = std::move(bullets);
    // A unit without times gets no entry here, so that UnitBulletTimes answers null and not an
    // empty list.
    if (!times.empty())
        tables->unitTimes[unit] = std::move(times);
}

void ReadBullet(const TextRow& row)
{
    // Empty columns become 0 without reaching Float.
    const auto optional = [&](size_t column) { return row.Text(column).empty() ? 0 : Float(row.Text(column)); };
    if (row.Count() < 7)
        throw Base::DataFormatError("no bone");
    // Naming a field here overrides its default in the struct, which is why "attacker" is given
    // again for an empty column. An empty bone column likewise leaves the bone empty.
    const Bullet bullet{.id = Int(row.Text(1)),
                        .type = Int(row.Text(2)),
                        .flight = Int(row.Text(3)),
                        .speed = Float(row.Text(4)),
                        .range = Float(row.Text(5)),
                        .blastBone = std::string(row.Text(6)),
                        .parabola = optional(7),
                        .missile = row.Text(8) == "1",
                        .blastPoint = std::string(row.Text(9).empty() ? "attacker" : row.Text(9)),
                        .blastOffset = Vec(row.Text(10)),
                        .duration = optional(11),
                        .fly = {},
                        .hit = {}};
    // A second row with the same id replaces the bullet together with the fly and hit effects
    // collected so far.
    tables->bullets[bullet.id] = bullet;
}

void ReadBulletFx(const TextRow& row, std::vector<BulletFx> Bullet::* list)
{
    const BulletFx fx{.effectId = Int(row.Text(2)),
                      .place = std::string(row.Text(3)),
                      .bone = std::string(row.Text(4)),
                      .root = row.Text(5) == "1",
                      .link = std::string(row.Text(6)),
                      .time = Float(row.Text(7))};
    // Effects of a bullet that has not been read yet are dropped without an error.
    if (const auto bullet = tables->bullets.find(Int(row.Text(1))); bullet != tables->bullets.end())
        (bullet->second.*list).push_back(fx);
}

void ReadBulletRow(const TextRow& row)
{
    const std::string_view kind = row.Text(0);
    if (kind == "U")
        ReadUnit(row);
    else if (kind == "B")
        ReadBullet(row);
    else if (kind == "F" || kind == "H")
        ReadBulletFx(row, kind == "F" ? &Bullet::fly : &Bullet::hit);
}

const Tables& Ensure()
{
    if (!tables)
        Reload();
    return *tables;
}

template <typename Value>
const Value* Find(const std::map<int32_t, Value>& rows, int32_t id)
{
    const auto found = rows.find(id);
    return found == rows.end() ? nullptr : &found->second;
}

}

void Reload()
{
    // Must come before the reading: the row readers write through the optional, and old rows must
    // not mix with new ones.
    tables = Tables();
    Read("Zelk/durum_efekt", 8, ReadState);
    Read("Zelk/npc_efekt", 6, ReadNpc);
    Read("Zelk/npc_mermi", 1, ReadBulletRow);
}

const std::vector<StateFx>* State(int32_t id) { return Find(Ensure().states, id); }
const NpcFx* Npc(int32_t excelId) { return Find(Ensure().npcs, excelId); }
const std::vector<int32_t>* UnitBullets(int32_t unit) { return Find(Ensure().units, unit); }
const std::vector<BulletTime>* UnitBulletTimes(int32_t unit) { return Find(Ensure().unitTimes, unit); }
const Bullet* GetBullet(int32_t id) { return Find(Ensure().bullets, id); }

// Type 0 plays rows that are not the user's, and the user's too if the state is self-applied. Type
// 1 plays only the user's rows, and other types only the rest.
bool StatePlays(const StateFx& r, bool selfApplied)
{
    switch (r.type) {
    case 0: return selfApplied || !r.user;
    case 1: return r.user;
    default: return !r.user;
    }
}

Ref<Node> Anchor(const Ref<Node>& unit, std::string_view place, std::string_view bone, bool, Vec3& offset)
{
    // Cleared first, so a caller's old value doesn't survive the early return. The two sole places
    // use the unit's own node without a lift; other places go to the bone, 0.5 higher for overhead
    // and 0.1 for a foot.
    offset = {};
    if (!unit || place == "soleCenter" || place == "soleCenterUp")
        return unit;
    offset.Y = place == "overhead" ? 0.5f : place == "footL" || place == "footR" ? 0.1f : 0;
    return ZelkFx::BoneOf(unit, bone);
}

int32_t StateRows()
{
    size_t count = 0;
    // Counts rows, not states: a state with three effects adds three.
    for (const auto& [state, rows] : Ensure().states)
        count += rows.size();
    return int32_t(count);
}

int32_t NpcRows() { return int32_t(Ensure().npcs.size()); }
int32_t UnitRows() { return int32_t(Ensure().units.size()); }

// The parts are counted before Vector sees the text, so "1,2" or an empty column gives zero.
Vec3 Vec(std::string_view s) { return Base::Split(s, ',').size() == 3 ? Vector(s) : Vec3(); }

}
