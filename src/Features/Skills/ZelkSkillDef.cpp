/*
 * Turns the JSON text of skill and state files into the structs of ZelkSkillDef.h. Parse fills a
 * fresh struct key by key, and the type of each member selects the Read that converts it. Rows
 * within rows go through the vector Read, which calls the Read of its element type, so nesting
 * such as skills, levels and damages needs no further code.
 */
#include "Features/Skills/ZelkSkillDef.h"

#include "Base/Json.h"

namespace Zelk::Skills {

using Base::Json;

namespace {

// A member keeps its default where the key is missing or holds something else.
void Read(const Json& json, int32_t& value) { value = json.Int(value); }
// Read through Long because the upper half of the unsigned range does not fit an int32_t.
void Read(const Json& json, uint32_t& value) { value = uint32_t(json.Long(value)); }
void Read(const Json& json, float& value) { value = float(json.Number(value)); }
void Read(const Json& json, bool& value) { value = json.Bool(value); }
void Read(const Json& json, std::string& value) { value = json.Text(value); }
// Declared early because the rows below have lists of their own, while its body has to come after
// their Reads.
template <typename T>
void Read(const Json& json, std::vector<T>& list);

// Expects variables called json and row where it is used, which is why both Parse functions name
// their result row. KEY(mp) becomes Read(json["mp"], row.mp), so renaming a member also changes
// the key it is read from.
#define KEY(name) Read(json[#name], row.name)

void Read(const Json& json, ZelkSkillDamageRow& row)
{
    KEY(id), KEY(delay), KEY(bullet), KEY(state), KEY(stateLevel), KEY(effectTime), KEY(calcType), KEY(attackType);
}

void Read(const Json& json, ZelkSkillLevel& row)
{
    KEY(level), KEY(unit), KEY(nameId), KEY(name), KEY(info), KEY(effectInfo), KEY(icon), KEY(iconDisable), KEY(cooldown);
    KEY(next), KEY(attack), KEY(graph), KEY(time), KEY(range), KEY(radius), KEY(desType), KEY(attackRange), KEY(mp), KEY(hp);
    KEY(createPct), KEY(anim), KEY(figureFallback), KEY(studyMoney), KEY(studyExp), KEY(requiredCharLevel), KEY(damages);
}

void Read(const Json& json, ZelkSkillDef& row) { KEY(id), KEY(skillType), KEY(caps), KEY(useOnHorse), KEY(levels); }

void Read(const Json& json, ZelkSkillSlotRow& row)
{
    KEY(slot), KEY(skillId), KEY(hasSkill), KEY(needLevel), KEY(maxLevel), KEY(page), KEY(uiPos), KEY(preSkill), KEY(preLevel);
}

void Read(const Json& json, ZelkSkillFxRef& row) { KEY(effectId), KEY(time), KEY(bone), KEY(root), KEY(link); }

void Read(const Json& json, ZelkBulletRow& row)
{
    KEY(id), KEY(type), KEY(flightMode), KEY(speed), KEY(range), KEY(hitType), KEY(radius), KEY(height), KEY(duration);
    KEY(hitNum), KEY(blastPoint), KEY(blastBone), KEY(flight), KEY(hit);
}

void Read(const Json& json, ZelkSkillIconRow& row) { KEY(id), KEY(sheet), KEY(x), KEY(y), KEY(w), KEY(h); }
void Read(const Json& json, ZelkStateFx& row) { KEY(role), KEY(file), KEY(place), KEY(bone), KEY(effectId); }
void Read(const Json& json, ZelkStateRow& row) { KEY(id), KEY(type), KEY(name), KEY(tip), KEY(icon), KEY(icon2), KEY(fx); }

// Stands below the other Reads on purpose. They are in an unnamed namespace, where
// argument-dependent lookup does not find them, so the body sees just those declared above it.
template <typename T>
void Read(const Json& json, std::vector<T>& list)
{
    // The element is added with its defaults first and then read in place, so an item without
    // usable keys still takes up an entry and the order of the file is kept.
    for (const Json& item : json.Items())
        Read(item, list.emplace_back());
}

}

ZelkSkillDataFile ZelkSkillDataFile::Parse(std::string_view text)
{
    const Json json = Json::Parse(text);
    ZelkSkillDataFile row;
    KEY(source), KEY(profession), KEY(figure), KEY(normalAttackSkill), KEY(closeSlot), KEY(atlas), KEY(closeSkill),
        KEY(castSkill);
    KEY(normalUnits), KEY(normalGraphs), KEY(normalAnims), KEY(slots), KEY(skills), KEY(bullets), KEY(states), KEY(icons);
    return row;
}

ZelkStateTableFile ZelkStateTableFile::Parse(std::string_view text)
{
    const Json json = Json::Parse(text);
    ZelkStateTableFile row;
    KEY(source), KEY(atlas), KEY(states), KEY(icons);
    return row;
}

}
