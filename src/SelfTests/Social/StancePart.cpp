/*
 * Takes two connected players, A and B, through sitting, standing up, walking and jumping. Each
 * step sends a request, waits until the stance data shows the change, and then looks at the figure
 * on A's screen. Play finds the shared visual and B's avatar first, because the later steps use
 * both without asking again. The order matters: SitDown leaves both players sitting for StandUp,
 * and WalkA leaves A in walk mode until WalkB returns both to running before the jumps.
 */
#include "Base/Clock.h"
#include "Features/Character/ZelkStance.h"
#include "Features/Character/ZelkStanceVisual.h"
#include "Features/Travel/ZelkDurusData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Character::ZelkStance;
using Engine::Routine;
using Engine::Seconds;

namespace {

// The gap between the two limits is deliberate in effect: a figure that has sunk 0.1 m is too high
// to pass as sitting by depth and too low to pass as standing.
constexpr float Sitting = 0.2f, Standing = 0.05f;    // how far a figure without a clip for sitting has sunk

/// A and B sit, walk and jump, and each sees the other do it.
class StanceTest final : public SocialPart {
    Routine Play() override;
    Routine SitDown();
    Routine StandUp();
    Routine WalkA();
    Routine WalkB();
    Routine JumpBoth();

    void CheckSits(Game::ZelkAvatar& avatar, const std::string& what);
    ZelkStance& A() const { return *SA->Stance; }
    ZelkStance& B() const { return *SB->Stance; }
    Game::ZelkAvatar& Own() const { return *client->Self; }
    Engine::Ref<Character::ZelkStanceVisual> _visual;
    Engine::Ref<Game::ZelkAvatar> _b;    // as A sees him
    // Metres per second as measured by WalkA; it stays 0 until then, and Play writes it to the
    // JSON at the end.
    float _speed = 0;
};

// One class is entered under two names, so either name runs the same steps.
const SocialPart::Entry<StanceTest> stanceTest("durus"), closeUp("gorsel_durus");

Routine StanceTest::Play()
{
    _visual = Engine::FindAny<Character::ZelkStanceVisual>();
    co_await CcNearA(PB, 2.2f);
    _b = FindOther(NameB());
    Check(_b && _visual, "A'nın ekranında B (" + NameB() + ")");
    hasJson = _b && _visual;
    if (!hasJson)
        co_return;
    co_await SitDown();
    co_await StandUp();
    co_await WalkA();
    co_await WalkB();
    co_await JumpBoth();
    json.Set("walkSpeed", F(_speed, 2)).Set("lies", A().Of(SA->Link.SelfCrid).Lies);
    json.Set("bJumps", A().Of(_b->crid).Jumps).Set("jumpAnims", _visual->JumpAnims);
}

Routine StanceTest::SitDown()
{
    // The count is taken before the request, so a lie-down from an earlier time cannot satisfy the
    // wait: with 3 noted here, it needs at least 4.
    const int32_t lies = A().Of(SA->Link.SelfCrid).Lies;
    Try(A().Sit());
    co_await WaitFor([this] { return A().SelfSitting(); }, 5, "A oturdu (12109 {90 = 2})");
    co_await WaitFor([&] { return A().Of(SA->Link.SelfCrid).Lies > lies; }, 2, "A kendisine NUCL_LIE aldı");
    co_await PeerWait([this] { return B().IsSitting(SA->Link.SelfCrid); }, 4, "B, A'yı oturuyor görüyor");
    // The waits above follow the stance data, not the picture. The pause gives the figure time to
    // reach the pose that is then measured.
    co_await Seconds(0.8);
    CheckSits(Own(), "A avatarı oturma pozunda");
    Frame(5.5f, 22, 150);
    co_await Seconds(0.3);
    co_await Shot("oturma");

    Try(B().Sit());
    co_await WaitFor([this] { return A().IsSitting(_b->crid); }, 5, "A, B'nin oturduğunu gördü (yayın)");
    co_await Seconds(0.8);
    CheckSits(*_b, "B avatarı A'nın ekranında oturuyor");
    co_await Shot("oturma_baskasi");
}

// There are two ways to pass. A figure that uses a sitting clip must be playing S_BREATH or
// S_SIT_DOWN, since either may be running when the check comes; any other figure must have sunk by
// more than 0.2 m.
void StanceTest::CheckSits(Game::ZelkAvatar& avatar, const std::string& what)
{
    namespace Durus = Game::ZelkDurusData;
    const float sink = _visual->SinkOf(avatar);
    const auto slot = [&](const char* name) { return Durus::Clip(Durus::FigureOf(&avatar), name).value_or(""); };
    const std::string clip = slot("S_BREATH"), sitDown = slot("S_SIT_DOWN");
    Check(_visual->SitClipUsed(avatar) ? Durus::IsIn(avatar.animator, clip) || Durus::IsIn(avatar.animator, sitDown)
                                       : sink > Sitting,
          Format("{0} (çökme {1:0.00} m, klip '{2}')", what, sink, clip));
}

Routine StanceTest::StandUp()
{
    Try(A().Stand());
    Try(B().Stand());
    // Both conditions are read from A's stance data: his own state and what he knows of B.
    co_await WaitFor([this] { return !A().SelfSitting() && !A().IsSitting(_b->crid); }, 5, "ikisi de kalktı (12109 {90 = 0})");
    co_await Seconds(0.6);
    namespace Durus = Game::ZelkDurusData;
    // A figure that has no such clip counts as not playing it, so the animator is not asked for an
    // empty name.
    const auto plays = [this](const char* name) {
        const std::string clip = Durus::Clip(Durus::FigureOf(&Own()), name).value_or("");
        return !clip.empty() && Durus::IsIn(Own().animator, clip);
    };
    Check(_visual->SinkOf(Own()) < Standing && !plays("S_BREATH") && !plays("S_SIT_DOWN"), "A avatarı ayakta");
}

Routine StanceTest::WalkA()
{
    constexpr float distance = 6, mostOfRunning = 0.7f, directions = 16;
    constexpr int32_t mostNodes = 250000;
    Try(A().SetRun(false));
    co_await WaitFor([this] { return !A().SelfRunning(); }, 4, "A yürüme kipi (12109 {29 = 0})");
    co_await PeerWait([this] { return !B().IsRunning(SA->Link.SelfCrid); }, 4, "B, A'nın yürüdüğünü gördü");

    const Vec2 from = Here();
    std::optional<Vec2> target;
    // Tries headings in steps of 360 / 16 = 22.5 degrees and keeps the first that works; i = 4
    // looks at 90 degrees. A walkable end point is not enough, because there may be no way to it,
    // so the path finder must also succeed within its node limit.
    for (float i = 0; i < directions && !target; i++)
        if (const Vec2 place = from + Heading(360 / directions * i) * distance;
            client->IsWalkable(place.X, place.Y) && client->Paths && client->Paths->Find(from, place, mostNodes))
            target = place;
    if (!target)
        co_return Fail("A'nın yürüyebileceği yer yok");
    const Base::Clock::Stopwatch watch;
    WalkTo(*target);
    // Without this pause Moving() could still be false from before the walk, and the wait below
    // would end at once.
    co_await Seconds(0.3);
    co_await WaitFor([this] { return !Own().Moving(); }, 8, "A yürüyüşü bitti", Soft);
    // The distance is the straight line from the start and the time includes the pause above, so a
    // detour or a slow start lowers the speed: 6 m in 3 s gives 2 m/s.
    const float gone = (Here() - from).Length(), time = float(watch.Elapsed());
    _speed = gone / time;
    // Speed alone could mislead, so A must also have come more than 3 m and be in walk mode. With
    // a run speed of 5 m/s the measured speed must stay under 3.5.
    Check(gone > distance / 2 && Own().walkMode && _speed < mostOfRunning * Own().runSpeed,
          Format("A yürüdü: {0:0.0} m / {1:0.00} sn = {2:0.00} m/sn (yürüme {3:0.##}, koşu {4:0.##})", gone, time, _speed,
                 Own().walkSpeed, Own().runSpeed));
}

Routine StanceTest::WalkB()
{
    Try(B().SetRun(false));
    co_await WaitFor([this] { return !A().IsRunning(_b->crid); }, 4, "A, B'nin yürüme kipini gördü");
    // Pos is a point on the flat map, so its Y goes into the Z of the command. B is sent 4 units
    // along X.
    PB->Send(Net::CmdMove{.X = PB->Pos.X - 4, .Z = PB->Pos.Y});
    co_await WaitFor([this] { return _b->Moving(); }, 3, "B hareket ediyor");
    Check(_b->walkMode && _b->MoveSpeed() < _b->runSpeed, Format("B avatarı yürüme hızında ({0:0.##} m/sn)", _b->MoveSpeed()));
    co_await Seconds(2.5);
    // Running is restored for both, so the steps that follow do not inherit the walk mode set here
    // and in WalkA.
    Try(A().SetRun(true));
    Try(B().SetRun(true));
    co_await WaitFor([this] { return A().SelfRunning() && A().IsRunning(_b->crid); }, 4, "ikisi de koşu kipine döndü");
}

Routine StanceTest::JumpBoth()
{
    const int32_t arcs = _visual->JumpArcs, jumps = A().Of(_b->crid).Jumps;
    Try(B().Jump());
    co_await WaitFor([&] { return A().Of(_b->crid).Jumps > jumps; }, 4, "A, B'nin zıplamasını gördü (NUCL_TOJUMP)");
    // The pause must stay short, because the next check needs B to be still in the jump.
    co_await Seconds(0.25);
    Check(_visual->Jumping(*_b), "B avatarı A'nın ekranında zıplıyor");
    Frame(6, 18, 120);
    co_await Shot("ziplama");
    Try(A().Jump());
    co_await Seconds(0.2);
    // The arcs must have risen by at least two since before B jumped, for example from 4 to 6, so
    // a single arc for B does not pass as A's own.
    Check(_visual->Jumping(Own()) && _visual->JumpArcs > arcs + 1, "A kendi zıplaması yerel oynadı (sunucu kendisine yansıtmaz)");
    co_await Seconds(1);
}

}

}
