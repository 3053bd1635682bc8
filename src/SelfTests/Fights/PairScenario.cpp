/*
 * Drives tests with two players: A is the running game client, B a second connection with an
 * account of its own. BringB has to come first, since the other steps for B use the b it creates.
 * EnterArena and BEntersArena then bring each to the arena, MeetInArena finds them a place to
 * fight, and Tap and PressBar play A's hands. Most steps wait for what A or B reports and record
 * the outcome as a check. Cleanup is queued in undo and sends both back to the city.
 */
#include "SelfTests/Fights/PairScenario.h"

#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkRelive.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Season/ZelkW5HellEntryWin.h"
#include "UI/Season/ZelkW5J71dUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Systems::ZelkSystems;

void PairScenario::OnNet(const Net::NetEvent& event)
{
    if (const auto* const room = event.As<Net::EnterRoomEvent>())
        Step(Format("  odaya giriş: sahne {0}", room->Info.Scene.Phy()));
    const auto* const damage = event.As<Net::DamageEvent>();
    // Only A's hits on B are logged. b and Self are tested first because the two ids depend on
    // them. The sign is turned round, so a value of -120 reads as 120.
    if (damage && b && client->Self && damage->TargetCrid == BCrid() && damage->Info.AttackerCrid == ACrid())
        Step(Format("  hasar → B: {0:0.#} (vuruş durumu {1})", -damage->Info.Value, int32_t(damage->Info.BeHitState)));
}

void PairScenario::Conclude()
{
    if (client->combat)
        Step("savaş olayları (son 40): " + LastLines(client->combat->Events, 40));
}

// ---- the two

PairScenario::Avatar PairScenario::B() const
{
    // Null as long as A's client doesn't have B among the others, so callers test it before use.
    const auto other = client->Others.Find(BCrid());
    return other ? *other : nullptr;
}

uint32_t PairScenario::ACrid() const { return client->Self->crid; }

// Logs B in, picks or creates a character of the profession, enters the world and raises it to the
// level. It returns early if the login or the character fails; b is set even then, so callers
// can't take it as proof that B is in the world.
Routine PairScenario::BringB(uint8_t profession, int32_t level)
{
    b = std::make_unique<OtherPlayer>(*this, Seat{Engine::Application::Argument("-zelkPeerUser", std::string(Accounts[1])), 0});
    Check(b->user != client->config->user, "B hesabı A'dan farklı (" + b->user + ")");
    co_await b->ReachMenu();
    Check(b->Phase == Net::NetPhase::CharSelect, Format("B giriş ({0} {1})", Base::EnumName(b->Phase), b->Detail));
    if (b->Phase != Net::NetPhase::CharSelect)
        co_return;
    // Without this argument any character of the profession will do; with it the name has to match
    // as well.
    const std::string name = Engine::Application::Argument("-zelkPeerKar");
    const auto fits = [&](const Net::CharSlot& character) {
        return uint8_t(character.Info.Profession) == profession && (name.empty() || character.Info.CharacterName == name);
    };
    // Searched anew on each call, because Chars changes when the new character arrives.
    const auto found = [&] { return std::ranges::find_if(b->Chars, fits); };
    if (found() == b->Chars.end()) {
        // Moves on to the first free slot: with 0 and 1 taken, the new character goes to 2.
        while (FindSlot(b->Chars, b->Slot))
            b->Slot++;
        b->Create(name.empty() ? Format("Esli{0}", int32_t(profession)) : name, b->Slot, profession);
        co_await PeerWait([&] { return found() != b->Chars.end(); }, 20, "B karakteri");
    }
    if (found() == b->Chars.end())
        co_return;
    b->Slot = found()->Slot;
    std::vector<std::string> characters;
    for (const Net::CharSlot& each : b->Chars)
        characters.push_back(
            Format("{0}:{1} m{2} sv {3}", each.Slot, each.Info.CharacterName, int32_t(each.Info.Profession), each.Info.Level));
    Step("B karakterleri: " + Base::Join(characters, ", "));
    // Queued before B enters the world, so that A's way home is set even if a later step fails.
    EndAtHome();
    co_await b->EnterWorld();
    // The state is judged when the cleanup runs, not now. A dead B is revived in the city, a
    // living one elsewhere is sent there. The lambda reaches b through this, so b has to live
    // until then.
    undo.Later([this] {
        if (b->InWorld() && b->Hp <= 0)
            b->Send(Net::CmdRelive{Game::ZelkRelive::InCity});
        else if (b->InWorld() && b->Scene != City)
            b->Command(Format(".goto {0}", City));
    });
    Check(b->InWorld(), Format("B oyunda (sahne {0})", b->Scene));
    co_await b->Goto(City);
    co_await b->EnsureLevel(level);
    // These undo what earlier runs may have left on the account, such as god mode, which would
    // keep A's hits from counting.
    for (const char* const command : {".god 0", ".pk set 0", ".itibar reputation 1000", ".skills"})
        b->Command(command);
    co_await Seconds(1.5);
    Check(b->InWorld() && b->Level >= level,
          Format("B '{0}' CRID {1} sv {2}", b->SelfInit ? b->SelfInit->PlayerName : "", BCrid(), b->Level));
}

// Does for A what BringB queues for B. Being dead is asked first, since the revival already leads
// to the city and no further journey is needed.
void PairScenario::EndAtHome()
{
    undo.Later([this] {
        const bool isDead = client->combat && client->combat->Dead();
        if (isDead)
            client->combat->RequestRelive(Game::ZelkRelive::InCity);
        else if (client->SceneId != City)
            Chat(Format(".goto {0}", City));
    });
}

Routine PairScenario::PutB(Vec2 place)
{
    constexpr float near = 1;
    b->Command(Format(".tp {0:0.0} {1:0.0}", place.X, place.Y));
    // Waits for B's place as A's client sees it, not as B reports it, because A's taps and skills
    // depend on that view. Less than 1 unit off counts as there.
    co_await WaitFor([&] { return B() && (B()->Pos2() - place).Length() < near; }, 20, "A, B'yi yerinde görüyor");
    co_await Seconds(1);
}

Routine PairScenario::TeamUp()
{
    // Each side has its own modules: own belongs to A's client, other to B's connection.
    auto &own = *ZelkSystems::Modules()->Team, &other = *b->Modules->Team;
    std::string why;
    if (!own.InTeam()) {
        // B invites and A answers. The reason from Invite goes into the text of the wait, so a
        // refused invitation explains itself there.
        why = other.Invite(ACrid(), own.SelfGid(), client->Self->displayName).Why();
        co_await WaitFor([&] { return !own.Incoming.empty(); }, 10, "B'nin takım daveti (" + why + ")");
        // The newest invitation is the last one; older ones may still be in the list.
        if (!own.Incoming.empty())
            Try(own.Answer(own.Incoming.back(), true));
    }
    // Both sides have to know of the team, as the news reaches each over its own connection.
    co_await Await([&] { return own.InTeam() && other.InTeam(); }, 10);
    Check(own.InTeam() && other.InTeam(), Format("A ile B aynı takımda (üyeler: {0})", own.Members.size()));
}

Routine PairScenario::LeaveTeam()
{
    auto& own = *ZelkSystems::Modules()->Team;
    if (own.InTeam())
        Try(own.Leave());
    co_await WaitFor([&] { return !own.InTeam(); }, 6, "A takımdan ayrıldı");
}

// ---- the arena

int32_t PairScenario::CampOf(uint32_t crid) { return ZelkSystems::Modules()->Battlefield->Camps.Of(crid); }

Routine PairScenario::Settled()
{
    // Gives the scene time to finish loading before windows are closed and the camera is set.
    co_await Seconds(3);
    co_await ZelkW5PkOnayTest::Kapat(1, [this](const std::string& line) { Step(line); });
    client->camRig->distance = 14;
    client->camRig->SnapNow();
}

Routine PairScenario::EnterArena()
{
    const auto ranks = UI::ZelkW5RankUi::Instance;
    const auto contests = UI::ZelkW5J71dUi::Instance;
    // The window may be open already, and then the button is left alone.
    if (!ranks->Open())
        co_await Hands::Click("bn_bang");
    co_await WaitFor([&] { return ranks->Open(); }, 3, "sıralama penceresi");
    co_await Seconds(0.5);
    ranks->ClickTab(UI::ZelkW5RankUi::Page::Pvp);
    co_await Seconds(0.8);
    co_await Hands::Click("bn_LingJiang_PvP");
    co_await Seconds(0.5);
    // Entry goes through one of two windows: the camp box of the rankings or the season's own
    // window. It is read once, since it decides both how the camp is chosen and which button is
    // clicked.
    const bool asksInSeason = contests->HellOpen();
    Check(ranks->CampShown() || asksInSeason, "A kırmızı (tek): Sıralama → PvP → «Giriş» → kamp kutusu");
    if (asksInSeason)
        contests->Hell->SelectCamp(/*red*/ true);
    co_await Hands::Click(asksInSeason ? Hands::Spot(contests->Hell->GoButton) : Hands::Spot("CBn_Tanlang"));
    co_await WaitFor([&] { return client->SceneId == Arena && InWorld(); }, 40, "A sahne 147");
    co_await Settled();
    // Arriving isn't enough: A has to be in the red camp, and the rankings must have closed.
    Check(CampOf(ACrid()) == Red && !ranks->Open(), Format("A 147'de kırmızı kampta ({0})", CampOf(ACrid())));
}

// B has no interface to click through, so it enters by a direct call to its module, starting from
// the city.
Routine PairScenario::BEntersArena(Camp camp)
{
    co_await b->Goto(City);
    b->Modules->Repute->EnterBattlefield(camp);
    co_await PeerWait([this] { return b->Scene == Arena && b->InWorld(); }, 30, "B sahne 147");
    co_await Seconds(1.5);
}

// Looks for a spot where A and B can fight, with a shelter close by, and puts both there. The
// results stay in meeting and shelter for later steps.
Routine PairScenario::MeetInArena(float apart)
{
    constexpr Vec2 centres[] = {{224, 61}, {157, 445}};    // of the places where the camps come in
    constexpr float nearest = 6, farthest = 14;
    // Tries 12 directions with 5 distances each, 6 to 14 units away. The first hit wins, so it
    // isn't necessarily the nearest. shelter is overwritten at each try and holds a valid place
    // only if this returns true.
    const auto hasShelter = [&](Vec2 place) {
        for (float turn = 0; turn < 360; turn += 30)
            for (float way = nearest; way <= farthest; way += 2)
                if (shelter = place + Heading(turn) * way; IsSafe(shelter) && client->IsWalkable(shelter.X, shelter.Y))
                    return true;
        return false;
    };
    // Searches in rings of 10 to 118 units round the first centre, then round the second. A's
    // place and B's, which lies apart units along X, both have to be walkable and outside the safe
    // zone.
    const auto find = [&] {
        for (const Vec2 centre : centres)
            for (float radius = 10; radius < 120; radius += 3)
                for (float turn = 0; turn < 360; turn += 10)
                    if (meeting = centre + Heading(turn) * radius;
                        IsOpen(meeting) && IsOpen(meeting + Vec2{apart, 0}) && hasShelter(meeting))
                        return true;
        return false;
    };
    const bool isFound = find();
    Check(isFound,
          Format("dövüş noktası ({0:0.0}, {1:0.0}), güvenli ({2:0.0}, {3:0.0})", meeting.X, meeting.Y, shelter.X, shelter.Y));
    // After a failed search meeting and shelter hold no usable places, so nobody is moved.
    if (!isFound)
        co_return;
    // A goes first: PutB waits until A's client sees B, which needs A to be near.
    co_await Tp(meeting, 1.5);
    client->camRig->SnapNow();
    co_await PutB(meeting + Vec2{apart, 0});
}

// ---- places

bool PairScenario::IsSafe(Vec2 place) const
{
    // A place the map data says nothing about counts as not safe, so IsOpen lets it pass if it is
    // walkable.
    return Game::ZelkK7Logic::InSafeZone(Game::ZelkK7Logic::Map(client->MapName), place.X, place.Y).value_or(false);
}

bool PairScenario::IsOpen(Vec2 place) const { return client->IsWalkable(place.X, place.Y) && !IsSafe(place); }

// Searches outwards in rings 3 units apart, so the result is close to near, which is itself tried
// first at radius 0. The place 3 units along X has to be open too, leaving room for a second unit.
// Nothing within 120 units gives nullopt.
std::optional<PairScenario::Vec2> PairScenario::OpenPlace(Vec2 near) const
{
    constexpr Vec2 beside{3, 0};
    for (float radius = 0; radius <= 120; radius += 3)
        for (float turn = 0; turn < 360; turn += 20)
            if (const Vec2 place = near + Heading(turn) * radius; IsOpen(place) && IsOpen(place + beside))
                return place;
    return std::nullopt;
}

// ---- A's hands

void PairScenario::Deselect() const
{
    // The target of the fight and the selection of the player menu are kept apart, so both have to
    // be cleared.
    client->combat->SelectTarget({});
    UI::ZelkW5PlayerMenuUi::Instance->Deselect();
}

Routine PairScenario::Tap(Avatar other)
{
    constexpr int32_t handled = 3;
    client->camRig->SnapNow();
    co_await Frames(2);
    // Being on screen isn't enough: the pick at the chest has to give this very player, or the tap
    // would land on whatever is in front.
    const auto isSeen = [&] {
        const Base::Vec3 chest = ChestPoint(*other);
        return OnScreen(chest) && client->PickPlayer({chest.X, chest.Y}) == other;
    };
    // An avatar that goes away ends the wait as well, so that isSeen never touches an unset one;
    // the next line then leaves without a tap.
    co_await WaitFor([&] { return !other || isSeen(); }, 5, "B ekranda dokunulabilir");
    if (!other)
        co_return;
    // Computed again, since the avatar or the camera may have moved during the wait.
    const Base::Vec3 chest = ChestPoint(*other);
    input->Tap({chest.X, chest.Y});
    co_await Frames(handled);
}

Routine PairScenario::PressBar(int32_t entry, int32_t skillSlot)
{
    using Skills::ZelkQuickKind;
    const auto bar = Skills::ZelkSkillBar::Instance;
    // Reassigns the entry only if it holds something else. entry counts from 0, and at() throws if
    // it is outside the bar; the message shows it counted from 1.
    if (bar->Entries.at(size_t(entry)).kind != ZelkQuickKind::Skill || bar->Entries.at(size_t(entry)).skillSlot != skillSlot) {
        bar->Assign(entry, ZelkQuickKind::Skill, skillSlot);
        co_await Frames(2);
    }
    // Taken before the click, so the check proves that this click caused exactly one press: from 4
    // it has to go to 5.
    const int32_t presses = bar->Presses;
    co_await Hands::Click(Format("ICON_{0}/Dokun", entry));
    Check(bar->Presses == presses + 1, Format("kısayol {0} basıldı: «{1}»", entry + 1, bar->LastResult));
}

}
