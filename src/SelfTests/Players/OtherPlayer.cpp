/*
 * Runs a further player's connection inside a scenario. Live() pumps it once a frame, and the
 * other routines send a request and then wait until the pumped state shows the answer: a phase, a
 * level or a counter that has risen. LogIn() leads through the character screen into the world,
 * which the movement and combat routines take for granted. What goes wrong is reported to the
 * scenario, not returned.
 */
#include "SelfTests/Players/OtherPlayer.h"

#include "Base/Find.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Net::NetPhase;

OtherPlayer::OtherPlayer(Scenario& by, Scenario::Seat seat)
    : ZelkRawPeer(seat.User, *by.client->config),
      _link(Systems::ZelkLink::ForPeer(*this)),
      Slot(seat.Slot),
      Modules(std::make_unique<Systems::ZelkSystemSet>(*_link)),
      _by(by)
{
    _link->Verbose = false;
    // Started last, when the link, the modules and _by are all set, because Live() uses the
    // modules from its first frame.
    _life = by.Run(Live());
}

OtherPlayer::~OtherPlayer()
{
    // Live() works on this object, so it is stopped before the connection and the modules go.
    if (_life)
        _life->Stop();
    Dispose();
}

Routine OtherPlayer::Live()
{
    // Has no end of its own; the destructor stops it. Pumping comes first, so the modules tick on
    // what this frame has brought.
    for (;; co_await Engine::NextFrame()) {
        Pump();
        Modules->Tick();
    }
}

// ---- coming and going

Routine OtherPlayer::LogIn(std::string createName, bool soft)
{
    co_await ReachMenu(soft);
    if (Phase != NetPhase::CharSelect)
        co_return;
    if (!createName.empty())
        co_await EnsureCharacter(createName);
    // With an empty slot and no name to create, the player stays on the character screen; a caller
    // can tell by InWorld().
    if (Scenario::FindSlot(Chars, Slot))
        co_await EnterWorld();
}

Routine OtherPlayer::ReachMenu(bool soft)
{
    Connect();
    // Failed counts as an answer too, so a refusal doesn't have to sit out the 60 seconds.
    co_await _by.PeerWait([this] { return Phase == NetPhase::CharSelect || Phase == NetPhase::Failed; }, 60,
                          user + " karakter listesi");
    if (Phase == NetPhase::CharSelect)
        co_return co_await Seconds(1);
    const std::string refusal = user + ": giriş başarısız (" + Detail + ")";
    soft ? _by.Warn(refusal) : _by.Fail(refusal);
}

Routine OtherPlayer::EnsureCharacter(std::string name)
{
    constexpr uint8_t profession = 9;
    const auto exists = [this] { return Scenario::FindSlot(Chars, Slot) != nullptr; };
    // A character already in the slot is kept, whatever its name.
    if (exists())
        co_return;
    _by.Step(Format("{0}: yuva {1} boş → '{2}' oluşturuluyor", user, Slot, name));
    Create(name, Slot, profession);
    co_await _by.PeerWait(exists, 20, user + " karakter oluşturma");
    co_await Seconds(0.5);
}

Routine OtherPlayer::EnterWorld(std::string what)
{
    // Read before the request, so that an earlier entry can't pass for this one: from 2, the wait
    // needs 3. Relog() relies on this.
    const int32_t before = EnterRooms;
    Enter(Slot);
    co_await _by.PeerWait([&] { return InWorld() && EnterRooms > before; }, 60, user + " " + what);
    co_await Seconds(1);
}

Routine OtherPlayer::Relog()
{
    Leave();
    co_await _by.PeerWait([this] { return Phase == NetPhase::CharSelect; }, 15, user + " menüye döndü", Scenario::Soft);
    co_await Seconds(1.5);
    co_await EnterWorld("yeniden girdi");
}

// ---- in the world

void OtherPlayer::Command(const std::string& text)
{
    Chat(text);
    _by.Step(user + " sohbet komutu: " + text);
}

Routine OtherPlayer::Goto(int32_t scene)
{
    // In the right scene already, no command is sent and no new entry is waited for.
    if (Scene == scene && InWorld())
        co_return;
    const int32_t before = EnterRooms;
    Command(Format(".goto {0}", scene));
    co_await _by.PeerWait([&] { return EnterRooms > before && Scene == scene && InWorld(); }, 60,
                          Format("{0} sahne {1}'e geçiş", user, scene));
    co_await Seconds(0.5);
}

Routine OtherPlayer::Tp(Vec2 place)
{
    // The answer is told by the counter and not by the position, so a jump to the present place is
    // noticed as well.
    const int32_t before = SetPos;
    Command(Format(".tp {0:0.0} {1:0.0}", place.X, place.Y));
    co_await _by.PeerWait([&] { return SetPos > before; }, 6, user + " .tp cevabı", Scenario::Soft);
    co_await Seconds(0.5);
}

Routine OtherPlayer::EnsureLevel(int32_t need)
{
    if (Level >= need)
        co_return;
    // At level 12 with 30 needed, this sends ".lv 18". A higher level is left as it is.
    Command(Format(".lv {0}", need - Level));    // it adds levels
    co_await _by.PeerWait([=, this] { return Level >= need; }, 10, Format("{0} seviye {1}", user, need));
}

Routine OtherPlayer::Strike(uint32_t target, Vec2 at)
{
    constexpr uint32_t usualUnit = 10;
    // The attack's id is -1 until the skill list has come.
    co_await _by.PeerWait([this] { return NormalErid() != -1; }, 5, user + " beceri listesi");
    const auto* const own = SelfInit ? Game::ZelkClassCatalog::Get(int32_t(SelfInit->Profession)) : nullptr;
    // The profession's own attack comes first; without a catalogue entry, or with a skill below 1
    // in it, the general one is used.
    const uint32_t skill = own && own->normalSkill >= 1 ? uint32_t(own->normalSkill) : Game::ZelkCombat::NormalAttackSkillId;
    co_await Use({.Erid = NormalErid(), .TargetCrid = target, .SkillId = skill},
                 own && !own->attackUnits.empty() ? uint32_t(own->attackUnits[0]) : usualUnit, at);
}

Routine OtherPlayer::UseSkill(int32_t skillId, uint32_t target, Vec2 at)
{
    const auto* const data = SelfInit ? Skills::ZelkSkillDb::DataFor(int32_t(SelfInit->Profession)) : nullptr;
    const auto* const row = data ? Base::FindBy(data->slots, &Skills::ZelkSkillSlotRow::skillId, skillId) : nullptr;
    const auto* const skill = data ? Base::FindBy(data->skills, &Skills::ZelkSkillDef::id, skillId) : nullptr;
    // One failure covers missing data, an unknown skill and a slot beyond the list. It must
    // precede the indexing below; the cast turns a negative slot into a huge number, which is
    // refused too.
    if (!row || !skill || skill->levels.empty() || size_t(row->slot) >= Skills.size())
        co_return _by.Fail(Format("{0}: beceri {1} yok", user, skillId));
    co_await Use({.Erid = Skills[size_t(row->slot)], .TargetCrid = target, .SkillId = uint32_t(skillId)},
                 uint32_t(skill->levels[0].unit), at);
}

// Sends the cast, then the hit 0.45 seconds later, and rests for 0.9, so strikes awaited in a row
// lie at least 1.35 seconds apart.
Routine OtherPlayer::Use(Net::CmdUseSkill use, uint32_t unit, Vec2 at)
{
    constexpr double untilHit = 0.45, rest = 0.9;
    const Vec2 way = at - Pos;
    use.X = Pos.X;
    use.Z = Pos.Y;
    // The angle is measured from the Z axis: a target straight along Z gives 0, one along X about
    // 1.57. Nearly on the same spot there is no direction, so 0 is sent.
    use.Dir = way.Length() > 0.01f ? std::atan2(way.X, way.Y) : 0;
    Send(use);
    co_await Seconds(untilHit);
    Send(Net::CmdAttackHit{unit});
    co_await Seconds(rest);
}

const Net::CharSlot* ChooseCharacter(const std::vector<Net::CharSlot>& characters, std::string_view name)
{
    const Net::CharSlot* best = nullptr;
    for (const Net::CharSlot& character : characters) {
        if (!name.empty() && character.Info.CharacterName == name)
            return &character;
        // Strictly greater, so the first of equal levels wins. A name that isn't found also ends
        // here. The pointer is valid only as long as the vector stays unchanged.
        if (!best || character.Info.Level > best->Info.Level)
            best = &character;
    }
    return best;
}

}
