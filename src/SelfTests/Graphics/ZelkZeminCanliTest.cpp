/*
 * Uses one skill aimed at the ground on a live server: at a near point, at a point beyond its
 * reach, and at a closed one that the client itself must refuse. Steps goes from login through
 * choosing, entering and learning to a second entry, and stops early once a failure has been
 * noted. The slot found by ChooseCharacter serves both entries. Use leaves the reason of its last
 * result in _why for the checks that follow. The first two uses end by waiting for the cooldown,
 * because the next one can't be judged while it runs.
 */
#include "Base/Find.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillInput.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Gameplay/LearnSkill.h"
#include "SelfTests/Records.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkSkills;
using Skills::ZelkSkillSlot;

/// The skill that takes its user to a point on the ground: to the point, to the end of its reach, and never where nobody can
/// walk.
class ZelkZeminCanliTest final : public Scenario {
    static constexpr int32_t Skill = ZelkSkills::DunJiaTianShuSkill;
    static constexpr uint8_t Profession = 5;
    // Scene is both the village in which a new character is made and the place of the uses.
    // Directions divides the circle into steps of 360 / 24 = 15 degrees for the search of points.
    static constexpr int32_t Level = 35, Scene = 31, Directions = 24;
    static constexpr Vec2 Home{186, 119};

    Routine Steps() override;
    Routine ChooseCharacter();
    Routine Enter();
    Routine Prepare();
    Routine BlinkNear();
    Routine BlinkFar();
    void BlinkNowhere();
    Routine Use(Vec2 aim);
    Routine AwaitCooldown();
    Vec2 Reach(Vec2 from, float distance, int32_t clear) const;    // a point there, over so many open metres
    std::optional<Vec2> ClosedPoint() const;
    ZelkSkillSlot* Slot() const { return ZelkSkills::Instance->FindSkill(Skill); }

    // Stays -1 until ChooseCharacter has found or chosen a slot.
    int32_t _slot = -1;
    bool _used = false;
    std::string _why;
};

namespace {

const Scenario::Entry<ZelkZeminCanliTest> zeminCanliTest({.Switch = "-zelkZeminCanliTest",
                                                          .Tag = "[ZEMIN-CANLI]",
                                                          .Report = "zemin_canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Folder = "w5-melez",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .LogsInItself = true,
                                                          .MostSeconds = 420});

}

Routine ZelkZeminCanliTest::Steps()
{
    co_await Login(client->config->user);
    if (fails.empty())
        co_await ChooseCharacter();
    if (fails.empty())
        co_await Enter();
    if (fails.empty())
        co_await Prepare();
    if (!fails.empty())
        co_return;
    co_await LeaveToMenu();    // what was learnt outlasts it
    co_await Seconds(1.5);
    // Entering again fetches the skill list anew, so the uses below rest on what the server has
    // kept and not on what this client still remembers.
    co_await Enter();
    if (!fails.empty())
        co_return;
    co_await Goto(Scene);
    co_await Tp(Home, 3);
    Step(Format("sahne {0} ({1:0.0}, {2:0.0}) MP {3:0}/{4:0}, beceri MP {5:0}", client->SceneId, Here().X, Here().Y,
                client->combat->Mp, client->combat->MaxMp, Slot()->Current() ? Slot()->Current()->mp : 0));
    // With nothing selected the skill can only go to the point; BlinkNear checks this through the
    // cast's target.
    client->combat->SelectTarget(nullptr);
    co_await BlinkNear();
    co_await BlinkFar();
    BlinkNowhere();
    co_await LeaveToMenu();
    Disconnect();
}

Routine ZelkZeminCanliTest::ChooseCharacter()
{
    constexpr int32_t slots = 6;
    const std::string name = "D9Zemin";
    const auto fits = [](const Net::CharSlot& each) { return each.Info.Profession == Profession; };
    // The first character of the profession serves, whatever its name or level, since Prepare
    // raises the level if need be.
    if (const auto found = std::ranges::find_if(client->Characters, fits); found != client->Characters.end()) {
        _slot = found->Slot;
        co_return Step(Format("yuva {0} '{1}' sv {2}", _slot, found->Info.CharacterName, found->Info.Level));
    }
    // Stops at the first slot without a character. If all six are taken, _slot ends at 6, which is
    // the sign for the failure below.
    for (_slot = 0; _slot < slots && FindSlot(client->Characters, _slot);)
        _slot++;
    if (_slot == slots)
        co_return Fail("sınıf 5 test karakteri yok ve boş yuva yok");
    Step(Format("yuva {0}: «D9Zemin» oluşturuluyor (meslek 5, köy 31)", _slot));
    client->CreateCharacter(name, _slot, Profession, Scene);
    // The request alone proves nothing; the character exists once the client's list shows it in
    // the slot.
    co_await WaitFor([this] { return FindSlot(client->Characters, _slot) != nullptr; }, 20, "karakter oluşturulması");
    co_await Seconds(1);
}

Routine ZelkZeminCanliTest::Enter()
{
    const auto skills = ZelkSkills::Instance;
    // Noted before entering. At the second entry the flag may still be set from the first, and
    // only a higher count proves that a new list has come.
    const int32_t lists = skills->ListsReceived;
    const Net::CharSlot* const character = FindSlot(client->Characters, _slot);
    Step(Format("giriş: yuva {0} '{1}'", _slot, character ? character->Info.CharacterName : ""));
    client->EnterGame(_slot);
    co_await WaitFor([this] { return InWorld(); }, 120, "oyuna giriş");
    co_await WaitFor([&] { return skills->ListsReceived > lists && skills->ListReceived; }, 15, "beceri listesi");
    // A greatest mana above 0 shows that the character's values have arrived; the uses need them.
    co_await WaitFor([this] { return client->combat->MaxMp > 0; }, 15, "mana");
    co_await Seconds(1.5);
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
}

Routine ZelkZeminCanliTest::Prepare()
{
    const ZelkSkillSlot* const slot = Slot();
    Check(slot != nullptr, Format("1000091 beceri listesinde ({0})", slot ? slot->ToString() : ""));
    if (!slot)
        co_return;
    // The level is seen to even if the skill is known already, so a character left from an earlier
    // run is brought up to it too.
    co_await EnsureLevel(Level);
    // A skill learnt in an earlier run needs neither the money nor the lesson.
    if (slot->Learned())
        co_return;
    Chat(".money 200000");
    co_await Seconds(1);
    co_await LearnSkill(this, slot->Index);
    Check(slot->Learned(), Format("öğrenildi: {0}", slot->ToString()));
}

// ---- its uses

Routine ZelkZeminCanliTest::Use(Vec2 aim)
{
    const auto skills = ZelkSkills::Instance;
    // Both counters run on from use to use, so only their growth from here tells how this one
    // went.
    const int32_t accepted = skills->Accepted, rejects = skills->ServerRejects;
    _used = Taken(Skills::ZelkSkillInput::Use(skills, Slot()->Index, aim), _why);
    // A refusal by the client itself sends nothing that could be answered, so there is no waiting
    // for the server.
    if (!_used)
        co_return Fail(Format("({0:0.0}, {1:0.0}): {2}", aim.X, aim.Y, _why));
    // Either answer ends the wait, so a rejection shows at once and not after 4 s. The check below
    // then tells the two apart.
    co_await WaitFor([&] { return skills->Accepted > accepted || skills->ServerRejects > rejects; }, 4, "sunucunun cevabı");
    Check(skills->Accepted > accepted, Format("sunucu kabul etti (NUCL_USE_ER_ITEM; ret {0}, son ret «{1}»)",
                                              skills->ServerRejects - rejects, skills->LastReject));
    // Gives the new position time to arrive, as the callers measure Here() right after this.
    co_await Seconds(1.5);
}

Routine ZelkZeminCanliTest::AwaitCooldown()
{
    co_await WaitFor([this] { return ZelkSkills::Instance->CooldownRemaining(Slot()->Index) <= 0; }, 20, "bekleme süresi");
    co_await Seconds(1);
}

Routine ZelkZeminCanliTest::BlinkNear()
{
    constexpr float away = 8, closeEnough = 2;
    const auto skills = ZelkSkills::Instance;
    // No open metres are asked for on the way: for a near point it is enough that the end is
    // walkable and a path leads there.
    const Vec2 from = Here(), aim = Reach(from, away, 0);
    const int32_t sent = skills->UsesSent;
    co_await Use(aim);
    // Exactly one use must have gone out, and it must carry no target, only the point.
    Check(skills->UsesSent == sent + 1 && skills->LastCast->TargetCrid == Skills::ZelkSkillCast::NoTarget,
          Format("yakın nokta ({0:0.0}, {1:0.0}) → 212 hedef −1 + nokta [{2}]", aim.X, aim.Y, _why));
    const float off = (Here() - aim).Length();
    Check(off < closeEnough, Format("ışınlandı: ({0:0.0}, {1:0.0}) → ({2:0.0}, {3:0.0}), hedef uzaklığı {4:0.00} m", from.X,
                                    from.Y, Here().X, Here().Y, off));
    co_await Shot("zemin_canli_yakin");
    co_await AwaitCooldown();
}

Routine ZelkZeminCanliTest::BlinkFar()
{
    constexpr float away = 40, least = 5, slack = 0.5f;
    const float range = Slot()->Current()->range;
    const Vec2 from = Here();
    // The aim lies 40 m away, but only the way up to the skill's range has to be open: a range of
    // 12.5 would test the metres 1 to 12.
    co_await Use(Reach(from, away, int32_t(range)));
    const float moved = (Here() - from).Length();
    // More than 5 m shows that the character moved at all; the upper limit shows that it stopped
    // at the end of the range, with half a metre to spare for rounding.
    Check(moved > least && moved <= range + slack,
          Format("uzak nokta 40 m → menzil sonuna kadar: {0:0.0} m (≤ {1:0.#}) [{2}]", moved, range, _why));
    co_await AwaitCooldown();
}

// No coroutine, because the refusal is already known when the call returns and nothing has to be
// awaited.
void ZelkZeminCanliTest::BlinkNowhere()
{
    const auto skills = ZelkSkills::Instance;
    const std::optional<Vec2> aim = ClosedPoint();
    if (!aim)
        return Fail("yakında yürünmez nokta yok");
    // Made before the use, so that only messages from here on can satisfy the check.
    const Records since(*this);
    const int32_t sent = skills->UsesSent;
    std::string why;
    // Calls the skill input directly, since this class's own Use would book the expected refusal
    // as a failure.
    const bool used = Taken(Skills::ZelkSkillInput::Use(skills, Slot()->Index, *aim), why);
    Check(!used && skills->UsesSent == sent && since.ToldKey(Format("{0}:", ZelkSkills::WinkNoPathText)),
          Format("ulaşılamaz nokta ({0:0.0}, {1:0.0}) → 9315, 212 yok [{2}]", aim->X, aim->Y, why));
}

// ---- where to

Scenario::Vec2 ZelkZeminCanliTest::Reach(Vec2 from, float distance, int32_t clear) const
{
    constexpr int32_t most = 250'000;
    const auto isOpen = [this](Vec2 p) { return client->IsWalkable(p.X, p.Y); };
    // Tries the directions in turn and returns the first that fits, so the same ground gives the
    // same point again.
    for (int32_t i = 0; i < Directions; i++) {
        const Vec2 way = Heading(float(i) * 360 / Directions), to = from + way * distance;
        // Without a path finder the walkable end point alone decides.
        bool fits = isOpen(to) && (!client->Paths || client->Paths->Find(from, to, most));
        for (int32_t metre = 1; fits && metre <= clear; metre++)
            fits = isOpen(from + way * float(metre));
        if (fits)
            return to;
    }
    // No direction fitted. The callers still get a point at the wanted distance, but one that has
    // passed none of the tests.
    return from + Vec2{0, distance};
}

std::optional<Scenario::Vec2> ZelkZeminCanliTest::ClosedPoint() const
{
    constexpr float nearest = 3, farthest = 60, step = 2;
    // Searches rings of radius 3, 5 and so on up to 59, with 24 points each, from the inside out;
    // the result therefore lies on the smallest ring that has a closed point.
    for (float radius = nearest; radius < farthest; radius += step)
        for (int32_t i = 0; i < Directions; i++)
            if (const Vec2 p = Here() + Heading(float(i) * 360 / Directions) * radius; !client->IsWalkable(p.X, p.Y))
                return p;
    // Nothing closed within reach, which BlinkNowhere reports as a failure.
    return {};
}

}
