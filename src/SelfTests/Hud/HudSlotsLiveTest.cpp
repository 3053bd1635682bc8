/*
 * Uses real skills against a monster and checks that the shortcuts show the server's cooldown and
 * the lack of mana. Steps notes where the character stands, finds a target, runs the cooldown part
 * and then the mana part, and goes back. In both parts _icon is taken first, while the state
 * lasts, and _ready after it has passed, so the reference is the later picture. States are
 * recognised by the words SlotState returns, so a change of those words has to be followed here.
 */
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Hud/HudSlots.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/W5Kit/ZelkW5Slot.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using SlotPixels::Compare;
using UI::ZelkW5HudBars;
using UI::ZelkW5Slot;

namespace {

/// A server's own cooldown, and an empty pool of mana, as the shortcuts show them.
class HudSlotsLiveTest final : public HudSlots {
    Routine Steps() override;
    Routine FindMonsters();
    Routine Cooldown();
    Routine Use(int32_t i);
    Routine NoMana();
    Routine Refill(int32_t slot);

    bool Aim() const;
    // Just the start is compared, so whatever the state says after this word doesn't matter.
    bool IsCooling(int32_t i) const { return Bars().SlotState(i).starts_with("bekleme"); }
    bool CanUse(int32_t i) const;    // a skill that is ready
    int32_t FirstWith(std::string_view state) const;
    // Slots 0 to 8 have the keys 1 to 9, and slot 9 has the key 0.
    static int32_t KeyOf(int32_t i) { return (i + 1) % 10; }
    static Skills::ZelkSkillBar& Bar() { return *Skills::ZelkSkillBar::Instance; }

    Picture _ready, _icon;
};

const Scenario::Entry<HudSlotsLiveTest>
    hudSlotsLiveTest({.Switch = "-zelkW5BeceriCanli", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 12});

}

Routine HudSlotsLiveTest::Steps()
{
    // The parts below use client->combat without testing it again.
    if (!Skills::ZelkSkills::Instance || !client->combat)
        co_return Fail("J34 canlı: beceri / savaş verisi yok");
    Chat(".skills 30");    // their higher levels take more mana than comes back
    Chat(".god 1");
    undo.Later([this] { Chat(".god 0"); });
    co_await Seconds(1);
    std::vector<std::string> states;
    for (int32_t i = 0; i < ZelkW5HudBars::SlotCount; i++)
        states.push_back(Format("{0}:{1}", KeyOf(i), Bars().SlotState(i)));
    Step(Format("J34 canlı: MP {0}/{1}; çubuk: {2}", client->combat->Mp, client->combat->MaxMp, Base::Join(states, " ")));
    // Taken before FindMonsters, which may move the character to another scene.
    const int32_t home = client->SceneId;
    const Vec2 place = Here();
    co_await FindMonsters();
    co_await Cooldown();
    co_await NoMana();
    client->combat->CancelEngage();
    client->combat->SelectTarget(nullptr);
    // The scene comes first, since the place is a position within it. The distance is measured
    // afterwards, because changing the scene moves the character too.
    if (client->SceneId != home)
        co_await Goto(home);
    if ((Here() - place).Length() > 1)
        co_await Tp(place);
}

// ---- targets

/// False: there is nothing to fight.
bool HudSlotsLiveTest::Aim() const
{
    constexpr float near = 60;
    // A living target is kept however far away it is. The limit of 60 holds just for a newly
    // chosen monster, so callers that need a near one measure the distance themselves.
    if (const auto& target = client->combat->target; target && !target->dead)
        return true;
    const Npc monster = NearestMonster();
    if (!monster || DistanceTo(monster) >= near)
        return false;
    client->combat->SelectTarget(monster);
    return true;
}

Routine HudSlotsLiveTest::FindMonsters()
{
    constexpr int32_t scene = 31;
    constexpr Vec2 wolves{186, 119};
    constexpr float reach = 15;    // farther away most skills are out of range
    // Aim comes first because it makes sure of a target before its distance is taken. The old
    // target is then dropped, or Aim would keep it instead of choosing one near the new place.
    if (!Aim() || DistanceTo(client->combat->target) > reach) {
        client->combat->SelectTarget(nullptr);
        if (client->SceneId != scene)
            co_await Goto(scene, 3);
        co_await Tp(wolves, 3);
        co_await Await([this] { return Aim(); }, 10);
    }
    const bool hasTarget = Aim();
    const auto& target = client->combat->target;
    Step(Format("J34 canlı: sahne {0}, hedef {1}", client->SceneId,
                hasTarget ? Format("{0} {1:0.0}", target->displayName, DistanceTo(target)) : "yok"));
    if (!hasTarget)
        Fail(Format("J34 canlı: ölçüm koşulu yok — 60 m içinde canavar yok (sahne {0}), bekleme denenemedi", client->SceneId));
}

bool HudSlotsLiveTest::CanUse(int32_t i) const
{
    // The null test has to lead, as the calls after it go through the pointer. NoMana relies on it
    // too when it reads the skill's cost.
    const auto* const skill = Bar().SkillAt(i);
    return skill && skill->Learned() && !skill->IsGround() && Bar().IconAt(i) && Bars().SlotState(i) == "hazır";
}

int32_t HudSlotsLiveTest::FirstWith(std::string_view state) const
{
    for (int32_t i = 0; i < ZelkW5HudBars::SlotCount; i++)
        if (Bars().SlotState(i) == state)
            return i;
    return -1;
}

// ---- a cooldown

Routine HudSlotsLiveTest::Use(int32_t i)
{
    // The result isn't used: the key is pressed with or without a target. What Press returns goes
    // into the report, and success is judged by the slot showing a cooldown within 3 seconds.
    Aim();
    const bool isSent = Bar().Press(i);
    co_await Await([this, i] { return IsCooling(i); }, 3);
    Step(Format("J34 canlı: yuva {0} kullanıldı ({1}) → '{2}'", KeyOf(i), isSent ? "gönderildi" : Bar().LastResult,
                Bars().SlotState(i)));
}

Routine HudSlotsLiveTest::Cooldown()
{
    int32_t used = -1;
    // Stops at the first slot that really cools. A skill that was pressed but shows no cooldown is
    // passed over for the next one.
    for (int32_t i = 0; i < ZelkW5HudBars::SlotCount && used < 0; i++) {
        if (!CanUse(i))
            continue;
        co_await Use(i);
        if (IsCooling(i))
            used = i;
    }
    if (used < 0)
        co_return Fail("J34 canlı: hedef varken hiçbir beceri sunucu beklemesine girmedi (davranış)");
    const auto slot = SlotAt(used);
    // The cooldown is running, so its picture has to be taken before anything that waits for
    // longer.
    co_await Look(slot, _icon);
    Check(slot->ShowsNumber(), Format("J34 canlı bekleme (yuva {0}): sarı sayaç ({1})", KeyOf(used), Bars().SlotState(used)));
    co_await Shot("_beceri_canli_bekleme");
    // The wait may also end by its limit of 40 seconds; the check below therefore asks again
    // whether the slot is still cooling.
    co_await Await([=, this] { return !IsCooling(used); }, 40);
    co_await Seconds(0.8f);
    co_await Look(slot, _ready);
    const auto seen = Compare(_ready, _icon, &SlotPixels::Same);
    // The difference must reach 8, four times what two pictures of an unchanged slot may differ
    // by. No wash may be left once the cooldown is over.
    Check(seen.Difference >= Visible && slot->PusShown().W == 0 && !IsCooling(used),
          Format("J34 canlı bekleme (yuva {0}): hazırdan fark {1:0.0} ≥ {2}, parlaklık {3:0.0} → {4:0.0}; bitti → '{5}'",
                 KeyOf(used), seen.Difference, Visible, seen.Plain, seen.Light, Bars().SlotState(used)));
}

// ---- without mana

Routine HudSlotsLiveTest::NoMana()
{
    constexpr float most = 90, reach = 8;
    const double start = Engine::Time::Now();
    // Spends mana until a slot reports that it lacks it, for 90 seconds at most. With 0.4 seconds
    // a round that is 225 rounds or fewer.
    while (FirstWith("MP yok") < 0 && Engine::Time::Now() - start < most) {
        // Aim may have chosen a monster up to 60 away. From more than 8 the character is moved to
        // 4 beside it.
        if (Aim() && DistanceTo(client->combat->target) > reach)    // the near ones are dead by now
            co_await Tp(PlaceBeside(client->combat->target, reach / 2), 0.5);
        for (int32_t i = 0; i < ZelkW5HudBars::SlotCount; i++)
            if (CanUse(i) && Bar().SkillAt(i)->Current()->mp > 0 && Bar().Press(i))    // else the next: one may lack a target
                break;
        co_await Seconds(0.4f);
    }
    const int32_t tired = FirstWith("MP yok");
    if (tired < 0)
        co_return Fail(Format("J34 canlı: 90 sn içinde 'MP yok' olmadı (MP {0}/{1}) — yalnız görüntü denetimi geçerli",
                              client->combat->Mp, client->combat->MaxMp));
    const auto slot = SlotAt(tired);
    const bool isLayered = ZelkW5Slot::OriginalLayers();
    co_await Look(slot, _icon);
    co_await Shot("_beceri_canli_mp_yok");
    const auto& target = client->combat->target;
    const auto* const level = Bar().SkillAt(tired) ? Bar().SkillAt(tired)->Current() : nullptr;
    const std::string about =
        Format("hedef {0}, menzil {1}, menzil dışı {2}", target ? Format("{0:0.0}", DistanceTo(target)) : "yok",
               level ? Format("{0}", level->range) : "-", Bars().SlotFar(tired) ? "evet" : "hayır");
    // The layered look draws nothing for missing mana, so a zero layer is expected there; the
    // other look must show exactly MpTint. Target and range are in the message because distance
    // can affect a slot too.
    Check(slot->AltShown() == (isLayered ? Engine::Vec4() : ZelkW5Slot::MpTint),
          Format("J34 canlı MP yok (yuva {0}, MP {1}; {2}): {3} katmanı", KeyOf(tired), client->combat->Mp, about,
                 isLayered ? "orijinalde çizim yok" : "Talvor kırmızı ton"));
    // Fighting ends before the refill, so that the wait is for mana coming back and not for more
    // being spent.
    client->combat->CancelEngage();
    co_await Refill(tired);
}

Routine HudSlotsLiveTest::Refill(int32_t slot)
{
    client->combat->SelectTarget(nullptr);    // it may have run out of reach
    co_await Await([=] { return Bars().SlotState(slot) == "hazır"; }, 60);
    // Asked again, because the wait can end by its limit. Without a ready slot there is no
    // reference to compare with.
    if (Bars().SlotState(slot) != "hazır")
        co_return Fail("J34 canlı: MP 60 sn'de dolmadı ('" + Bars().SlotState(slot)
                       + "') — piksel karşılaştırması yalnız görüntü kipinde");
    co_await Frames(1);
    co_await Look(SlotAt(slot), _ready);
    const auto seen = Compare(_ready, _icon, &SlotPixels::Same);
    // In the layered look the two pictures should match, so 3 is the most they may differ by.
    if (ZelkW5Slot::OriginalLayers())
        co_return Check(seen.Difference <= 3,
                        Format("J34 canlı MP yok (orijinal): beceride çizim yok (fark {0:0.0})", seen.Difference));
    // The slot must be darker by 45% of its ready light, but by no more than 60: a light of 100
    // asks for 45, and one of 160 for 60 instead of 72. Red must also exceed green by 15, so that
    // mere darkening doesn't pass.
    Check(seen.Plain - seen.Light >= Distinct(seen.Plain) && seen.Redder >= 15,
          Format("J34 canlı MP yok (Talvor): fark {0:0.0} ≥ {1:0.0}, R−G {2:+0.0;-0.0}", seen.Plain - seen.Light,
                 Distinct(seen.Plain), seen.Redder));
}

}
