/*
 * Plays a fighter's skills through in the live world and writes what came back into a report.
 * Steps is the spine: it waits for the skill list, lets ChooseSkills pick by what the rows do,
 * learns the picks, re-enters to see that they lasted, then strikes monsters and casts on the
 * player himself. The picks in targetSkills, areaSkill and buffSkill feed the later stages, so
 * Steps stops as soon as an early stage has left something in fails. Most checks compare a counter
 * taken before an act with its value afterwards. Summarise and Conclude turn the counters and
 * event lists into the report.
 */
#include "SelfTests/Graphics/ZelkK6AutoTest.h"

#include "Base/EnumName.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillFx.h"
#include "Features/Skills/ZelkSkillStates.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxCatalog.h"
#include "SelfTests/Gameplay/LearnSkill.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkSkillLevel;
using Skills::ZelkSkills;
using Skills::ZelkSkillSlot;

namespace {

const Scenario::Entry<ZelkK6AutoTest> k6AutoTest({.Switch = "-zelkK6Test", .Tag = "[ZELK-K6]", .Report = "tovu_k6_sonuc.json"});

// Level 0 is read whatever has been learnt, so a skill can be judged before its first learning.
// Null when the slot has no Def; callers test for that.
const ZelkSkillLevel* FirstLevel(const ZelkSkillSlot& slot) { return slot.Def ? slot.Def->Level(0) : nullptr; }

// A strike needs one row of the first level with a calcType other than 0 and 4. A slot whose rows
// are all of those two kinds, or that has no level at all, gives false.
bool Strikes(const ZelkSkillSlot& slot)
{
    const ZelkSkillLevel* const level = FirstLevel(slot);
    return level && std::ranges::any_of(level->damages, [](const auto& row) { return row.calcType != 0 && row.calcType != 4; });
}

// A slot with nothing further to learn gives 0 and so sorts to the front in LearnAll.
int32_t NeededLevel(const ZelkSkillSlot& slot) { return slot.NextLevel() ? slot.NextLevel()->requiredCharLevel : 0; }

}

void ZelkK6AutoTest::OnNet(const Net::NetEvent& event)
{
    // Only the player's own updates that carry property 17 count. Self is tested as well because
    // an event can arrive while there is no avatar. The whole condition is a bool, so each event
    // adds 0 or 1.
    constexpr uint16_t mana = 17;
    const auto* const update = event.As<Net::PropUpdateEvent>();
    _mpUpdates += update && client->Self && update->Crid == client->Self->crid && update->TryGet(mana);
}

Routine ZelkK6AutoTest::Steps()
{
    skills = ZelkSkills::Instance;
    fx = Skills::ZelkSkillFx::Instance;
    states = Skills::ZelkSkillStates::Instance;
    bar = Skills::ZelkSkillBar::Instance;
    const auto& data = Skills::ZelkSkillDb::Data();
    Step(Format("beceri tablosu: {0} beceri, {1} yuva, {2} mermi, {3} durum, {4} simge; efekt kataloğu {5}",
                Skills::ZelkSkillDb::SkillCount(), data.slots.size(), data.bullets.size(), data.states.size(),
                Skills::ZelkSkillDb::IconCount(),
                Fx::ZelkFx::Catalog() ? Format("{0} efekt", Fx::ZelkFx::Catalog()->entries.size()) : "YOK"));
    // Tested after the line with the sizes, so that the report shows the counts even when the run
    // ends here.
    if (!Skills::ZelkSkillDb::Loaded())
        co_return Fail("beceri tablosu pişirilmemiş (ZelkK6Setup)");
    co_await AwaitList();
    ChooseSkills();
    // This one test covers both AwaitList and ChooseSkills: a failed wait for the list returns to
    // this method without ending it.
    if (!fails.empty())
        co_return;
    co_await LearnAll();
    if (!fails.empty())
        co_return;
    co_await Relog("öğrenmeden sonra");
    co_await Goto(fightScene);
    if (!fails.empty())
        co_return;
    co_await Tp(trainingArea);
    co_await WaitFor([this] { return Monsters().size() > 2; }, 10, "eğitim canavarları", Soft);
    Step(Format("canavarlar: {0} canlı", Monsters().size()));

    // Each skill is also tried again too early, but only the first one waits out its cooldown,
    // which keeps the round short. ChooseSkills has made sure that there is a first one.
    for (const int32_t slot : targetSkills)
        co_await UseSkill({.Slot = slot,
                           .File = Format("hedef_{0}", slot),
                           .TriesAgainTooSoon = true,
                           .AwaitsCooldown = slot == targetSkills.front()});
    co_await Seconds(4);
    co_await UseOnAGroup();
    co_await UseBuff();
    Summarise();
    co_await LeaveToMenu();
    Disconnect();
}

Routine ZelkK6AutoTest::AwaitList()
{
    co_await WaitFor([this] { return skills->ListReceived; }, 15, "13360 beceri listesi");
    if (!fails.empty())
        co_return;
    const auto combat = client->combat;
    const std::vector<ZelkSkillSlot*> listed = skills->ListedSlots();
    std::vector<std::string> told;
    int32_t without = 0;
    // Places without a Def are left out of the names and out of the ERID count, yet the total in
    // the line below still includes them, so it may be larger than the number of names.
    for (const ZelkSkillSlot* const slot : listed) {
        if (!slot->Def)
            continue;
        told.push_back(Format("{0}:{1} sv{2}", slot->Index, slot->Name(), slot->DisplayLevel()));
        without += !slot->HasErid();
    }
    Step(Format("oyunda: '{0}' sv {1} sahne {2}, HP {3:0.#}/{4:0.#} MP {5:0.#}/{6:0.#}", client->Self->displayName, combat->Level,
                client->SceneId, combat->Hp, combat->MaxHp, combat->Mp, combat->MaxMp));
    Step(Format("13360: listelenen {0} yuva: {1}; normal saldırı ERID 0x{2:X}", listed.size(), List(told, "; "),
                skills->NormalAttack()->Erid));
    // The plain attack has its own place, 64, outside the loop above, hence this separate look at
    // its ERID.
    if (!skills->Slot(ZelkSkills::CloseSlot)->HasErid())
        Fail("yuva 64 (normal saldırı) boş");
    if (without > 0)
        Fail(Format("{0} listelenen becerinin ERID'i yok (öğrenme için gerekir)", without));
    AddJson("login", Json::MakeObject()
                         .Set("level", combat->Level)
                         .Set("scene", client->SceneId)
                         .Set("mp", F(combat->Mp))
                         .Set("maxMp", F(combat->MaxMp))
                         .Set("listed", int32_t(listed.size()))
                         .Set("learned", int32_t(skills->LearnedSlots().size()))
                         .Set("lists", skills->ListsReceived));
}

void ZelkK6AutoTest::ChooseSkills()
{
    // Sorts every listed skill into at most one of three uses. A Click skill can only become the
    // buff, and only if some row leaves a state; one without such a row is passed over even if it
    // strikes. Of the others, a striking skill goes to the area if it is aimed at the ground or
    // has a radius, else to the targets. Places from ListSlots upwards get a null level and drop
    // out.
    for (const ZelkSkillSlot* const slot : skills->ListedSlots()) {
        const ZelkSkillLevel* const level = slot->Index < ZelkSkills::ListSlots ? FirstLevel(*slot) : nullptr;
        if (!level)
            continue;
        if (slot->IsClick()) {
            const bool leavesState = std::ranges::any_of(level->damages, [](const auto& row) { return row.state >= 0; });
            if (buffSkill < 0 && leavesState)
                buffSkill = slot->Index;
        } else if (Strikes(*slot) && (slot->IsGround() || level->radius > 0)) {
            // The first area skill in list order stays; the buff is kept the same way. Target
            // skills are all collected.
            areaSkill = areaSkill < 0 ? slot->Index : areaSkill;
        } else if (Strikes(*slot)) {
            targetSkills.push_back(slot->Index);
        }
    }
    // All three kinds must be there, because the later stages use the places without testing for
    // -1 again.
    Check(!targetSkills.empty() && areaSkill >= 0 && buffSkill >= 0,
          Format("beceriler: hedefli [{0}], alan {1}, kendine {2}", List(targetSkills, ", "), areaSkill, buffSkill));
}

Routine ZelkK6AutoTest::LearnAll()
{
    Chat(".money 200000");
    co_await Seconds(0.8);
    // A copy is sorted, so targetSkills keeps its list order and its front stays the skill that
    // Steps lets cool down.
    std::vector<int32_t> need = targetSkills;
    need.insert(need.end(), {areaSkill, buffSkill});
    // Learns what opens at the lowest character level first. With needs of 10, 1 and 10 the middle
    // one comes first and the two tens keep their order, as the sort is stable.
    std::ranges::stable_sort(need, {}, [this](int32_t slot) { return NeededLevel(*skills->Slot(slot)); });
    for (const int32_t slot : need)
        co_await LearnSkill(this, slot);

    Json learned = Json::MakeArray();
    std::vector<std::string> told, quick;
    for (const ZelkSkillSlot* const slot : skills->LearnedSlots()) {
        learned.Add(Json::MakeObject().Set("slot", slot->Index).Set("skill", slot->SkillId).Set("level", slot->Level));
        told.push_back(Format("{0}:{1} sv{2}", slot->Index, slot->Name(), slot->DisplayLevel()));
    }
    for (int32_t i = 0; i < Skills::ZelkSkillBar::Count; i++) {
        const ZelkSkillSlot* const slot = bar->SkillAt(i);
        const std::string name = slot ? slot->Name() : "";
        // Labels follow the number keys: index 0 shows as 1 and index 9 as 0. A place without a
        // skill name shows the kind of its entry instead.
        quick.push_back(
            Format("{0}={1}", (i + 1) % 10, name.empty() ? std::string(Base::EnumName(bar->Entries[size_t(i)].kind)) : name));
    }
    Step("öğrenilmiş: " + List(told, "; "));
    Step("kısayol çubuğu: " + List(quick, " | "));
    AddJson("learn", Json::MakeObject()
                         .Set("level", client->combat->Level)
                         .Set("learnsSent", skills->LearnsSent)
                         .Set("learnsOk", skills->LearnsOk)
                         .Set("learned", std::move(learned)));
}

std::vector<std::pair<int32_t, int32_t>> ZelkK6AutoTest::Learned() const
{
    // Plain numbers rather than slot pointers, so that a copy taken before leaving the world still
    // holds the old levels afterwards. The order is that of LearnedSlots, and it counts when Relog
    // compares two copies.
    std::vector<std::pair<int32_t, int32_t>> learned;
    for (const ZelkSkillSlot* const slot : skills->LearnedSlots())
        learned.emplace_back(slot->Index, slot->Level);
    return learned;
}

Routine ZelkK6AutoTest::Relog(std::string why)
{
    const auto combat = client->combat;
    const auto before = Learned();
    // Taken before leaving. The wait below asks for a higher count besides ListReceived, so that
    // the list of the first entry cannot satisfy it.
    const int32_t lists = skills->ListsReceived;
    Step(Format("yeniden giriş ({0}): öğrenilmiş {1}, MP {2:0.#}/{3:0.#}", why, before.size(), combat->Mp, combat->MaxMp));
    co_await LeaveToMenu();
    co_await Seconds(1.5);
    client->EnterGame(IntArg("-zelkSlot", 0));
    co_await WaitFor([this] { return InWorld(); }, 120, "yeniden giriş");
    co_await WaitFor([&] { return skills->ListsReceived > lists && skills->ListReceived; }, 15, "yeniden girişte 13360");

    const auto after = Learned();
    const bool same = after == before;
    // Turns the pairs into text such as (3, 1),(5, 2), so that a mismatch shows both sides in the
    // message.
    const auto told = [](const auto& pairs) {
        std::vector<std::string> texts;
        for (const auto& [slot, level] : pairs)
            texts.push_back(Format("({0}, {1})", slot, level));
        return List(texts, ",");
    };
    Check(same, same ? Format("yeniden girişte öğrenilmiş {0} AYNI", after.size())
                     : "yeniden girişte beceriler farklı: önce [" + told(before) + "] sonra [" + told(after) + "]");
    AddJson("relog", Json::MakeObject()
                         .Set("same", same)
                         .Set("learned", int32_t(after.size()))
                         .Set("mp", F(combat->Mp))
                         .Set("maxMp", F(combat->MaxMp))
                         .Set("level", combat->Level));
    co_await Seconds(0.5);
}

Scenario::Npc ZelkK6AutoTest::Nearest(float most) const
{
    // Null when there is no monster or when the nearest is farther than the limit; a monster
    // exactly at the limit still counts.
    const Npc monster = NearestMonster();
    return monster && DistanceTo(monster) <= most ? monster : nullptr;
}

Routine ZelkK6AutoTest::UseOnAGroup()
{
    constexpr size_t group = 2;
    constexpr int tries = 3;    // they stroll, and may be apart by the time that he strikes
    // Reads the latest cast anew at each call, so the loop and the check see the result of the
    // last try. No cast yet counts as 0 targets.
    const auto targets = [this] { return skills->LastCast ? skills->LastCast->HitTargets.size() : 0; };
    co_await UseOnTheDensestGroup();
    // Starts at 1 because the use above was the first try: three tries mean at most two repeats.
    // It stops as soon as one cast has hit two.
    for (int i = 1; i < tries && targets() < group; i++) {
        // The cooldown must be over before a repeat; the extra second gives some room.
        co_await Seconds(skills->CooldownRemaining(areaSkill) + 1);
        co_await UseOnTheDensestGroup();
    }
    Check(targets() >= group, Format("alan becerisi {0} hedefe vurdu (yakında {1})", targets(), _nearby));
    AddJson("area", Json::MakeObject().Set("targets", int32_t(targets())).Set("nearby", _nearby));
}

Routine ZelkK6AutoTest::UseOnTheDensestGroup()
{
    constexpr float together = 4.5f, nearby = 6;
    const std::vector<Npc> monsters = Monsters();
    // A centre counts itself, being at distance 0 from itself. For monsters at x = 0, 3 and 6 and
    // a radius of 4.5, the middle one gets 3 and the outer ones 2 each, so the middle one is
    // chosen. On a tie the first in the list wins.
    const auto around = [&](const Npc& centre, float radius) {
        return std::ranges::count_if(monsters, [&](const Npc& npc) { return (npc->Pos2() - centre->Pos2()).Length() < radius; });
    };
    const auto centre = std::ranges::max_element(monsters, {}, [&](const Npc& npc) { return around(npc, together); });
    if (centre == monsters.end())
        co_return Fail("alan becerisi için canavar yok");
    // Counted in the wider circle of 6 m and kept for the report of UseOnAGroup, which thus shows
    // the number around the last try.
    _nearby = int32_t(around(*centre, nearby));
    Step(Format("alan: küme merkezi '{0}' CRID {1} çevresinde {2} canavar (4,5 m)", (*centre)->displayName, (*centre)->crid,
                around(*centre, together)));
    // Stands 1.2 m beside the monster in the middle, not on its very spot, which keeps the group
    // within reach on all sides.
    co_await Tp((*centre)->Pos2() + Vec2{1.2f, 0});
    co_await UseSkill({.Slot = areaSkill, .File = "alan", .IsArea = true});
}

Routine ZelkK6AutoTest::UseBuff()
{
    // Needs a buff that LearnAll has learnt already, since the level read here is the current one,
    // not the first.
    const ZelkSkillSlot& slot = *skills->Slot(buffSkill);
    const ZelkSkillLevel& level = *slot.Current();
    const auto gives = std::ranges::find_if(level.damages, [](const auto& row) { return row.state >= 0; });
    co_await EnsureMp(level.mp + 1, slot.Name());
    // Asked only after the wait for mana, which may have used up part of the cooldown. With
    // nothing left the pause is 0, otherwise 0.2 s longer than the rest.
    const float wait = skills->CooldownRemaining(buffSkill);
    co_await Seconds(wait > 0 ? wait + 0.2 : 0);
    Frame(6, 22, 30);
    Step(Format("— buff {0} (yuva {1}, Click, MP {2}, CD {3})", slot.Name(), buffSkill, level.mp, level.cooldown));
    // Taken before the use. If they were read after it, a quick answer could already be counted in
    // and the waits below would run out.
    const int32_t accepted = skills->Accepted, adds = states->AbnormityAdds, flags = states->FlagUpdates;
    if (const Base::Refusal no = skills->Use(buffSkill, Npc()))
        co_return Fail("buff Use: " + no.Why());
    co_await Seconds(0.3);
    co_await Shot("tovu_k6_buff_dokum.png");
    co_await WaitFor([&] { return skills->Accepted > accepted; }, 4, "buff kabulü (NUCL_USE_ER_ITEM)");
    // The added state and the flag update are counted apart, so both have to come; one of them
    // alone does not end the wait.
    co_await WaitFor([&] { return states->AbnormityAdds > adds && states->FlagUpdates > flags; }, 3, "13391 + NUPL_SKILL_STATE");
    co_await AwaitBuffState(gives->state, gives->effectTime, flags);
}

Routine ZelkK6AutoTest::AwaitBuffState(int32_t state, float seconds, int32_t flagsBefore)
{
    // The pointer is held to the end of the method, because its seconds and effects still go into
    // the messages and the report after the state has been taken away.
    const Skills::StatePtr active = states->Get(states->SelfCrid(), state);
    if (!active) {
        AddJson("buff", Json::MakeObject().Set("s7", false));
        co_return Fail(Format("buff: durum {0} görünmüyor", state));
    }
    co_await Seconds(0.8);
    co_await Shot("tovu_k6_buff.png");
    std::vector<std::string> effects;
    for (const auto& effect : active->Effects)
        effects.push_back(Format("{0}:{1}", effect.Id, effect.Value));
    // One second either way is allowed: a table value of 300 accepts 299.2 but not 298.5.
    Check(std::abs(active->Seconds - seconds) <= 1, Format("buff {0}: {1:0.#} sn (tablo {2:0.#}); ek etki [{3}]",
                                                           active->ToString(), active->Seconds, seconds, List(effects, ",")));

    // Shortens the state by a chat command so that its end can be seen at once. The wait asks for
    // a removal counted since now and for this very state to be gone, as the end of some other
    // state would raise the count too.
    const int32_t removes = states->AbnormityRemoves;
    Chat(".statetime 1");
    co_await WaitFor([&] { return states->AbnormityRemoves > removes && !states->Has(states->SelfCrid(), state); }, 6,
                     ".statetime 1 → 13391 silme");
    AddJson("buff", Json::MakeObject()
                        .Set("s7", true)
                        .Set("state", state)
                        .Set("seconds", F(active->Seconds))
                        .Set("effects", List(effects, ","))
                        .Set("flagUpdates", states->FlagUpdates - flagsBefore)
                        .Set("removed", states->AbnormityRemoves > removes));
}

void ZelkK6AutoTest::Summarise()
{
    // Moves the records out, so this has to run once and after the last use of a skill; Steps
    // calls it behind UseBuff.
    AddJson("skills", std::move(_records));
    AddJson("summary", Json::MakeObject()
                           .Set("uses", skills->UsesSent)
                           .Set("hits", skills->HitsSent)
                           .Set("accepted", skills->Accepted)
                           .Set("serverRejects", skills->ServerRejects)
                           .Set("localRejects", skills->LocalRejects)
                           .Set("castFx", fx->CastFxSpawned)
                           .Set("flightFx", fx->FlightFxSpawned)
                           .Set("hitFx", fx->HitFxSpawned)
                           .Set("castAnims", fx->CastAnims)
                           .Set("castAnimMissing", fx->CastAnimMissing)
                           .Set("stateFlagUpdates", states->FlagUpdates)
                           .Set("abnormity", states->AbnormityAdds)
                           .Set("legacyBarBound", bar->LegacyBound())
                           .Set("level", client->combat->Level)
                           .Set("utcEnd", UtcTime()));
}

void ZelkK6AutoTest::Conclude()
{
    // A run can end before Steps has taken the instances, and then there are no events to write.
    // The bar is not tested because nothing is read from it here.
    if (!skills || !fx || !states)
        return;
    AddLines("skillEvents", skills->Events);
    AddLines("fxEvents", fx->Events);
    AddLines("stateEvents", states->Events);
}

}
