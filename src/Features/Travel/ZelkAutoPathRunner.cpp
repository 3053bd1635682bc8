/*
 * Walks the own character through one scene at a time on behalf of the auto-path module. Walk
 * picks an end point, finds a path to it, cuts it into steps and orders them from the client;
 * Update then watches mounting, the walk itself and the gate and dialogue timers. Results go back
 * through the module's ReachedEnd, SetChangingScene, Finish, Fail and Cancel. After a change of
 * scene the rest is planned afresh, once character and map are ready. The flags and optional times
 * in the class tell which wait is running, so a new walk or a stop has to clear the old ones.
 */
#include "Features/Travel/ZelkAutoPathRunner.h"

#include "Base/Numbers.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/LineRenderer.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/RenderScene.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/Travel/ZelkGatherVisual.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkHud.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::World {

using namespace Engine;
using Base::Format;
using Base::Refusal;
using Game::Errand;
using Game::ZelkNpc;
using Systems::ZelkSystems;

namespace {

// A ring is the border of a square around the aim, so 5 rings cover 11 x 11 cells and 6 cover 13 x
// 13.
constexpr int32_t TargetRings = 5, GateRings = 6;    // of cells that are searched for one to stand on
constexpr int32_t MostCells = 250'000;
// Counts only replans after the server has moved the character; the third such break in one scene
// cancels the journey.
constexpr int32_t MostReplans = 2;
// The last one is a grace period: a character who isn't under way yet right after the order hasn't
// finished.
constexpr float BeforeNpc = 2, ArrivedWithin = 0.8f, ShortestWalkSeconds = 0.3f;
constexpr const char* WalkedAway = "oyuncu başka yere yürüdü";

// Cells are one unit wide. Rounding down keeps this right below zero too: 3.7 becomes 3.5, and
// -0.2 becomes -0.5.
Vec2 CellCentre(Vec2 p) { return {std::floor(p.X) + 0.5f, std::floor(p.Y) + 0.5f}; }

}

void ZelkAutoPathRunner::Wake()
{
    if (!client)
        client = FindAny<Game::ZelkGameClient>();
}

void ZelkAutoPathRunner::Start()
{
    if (client)
        client->NetEventSeen.Subscribe<&ZelkAutoPathRunner::OnNet>(this);
}

void ZelkAutoPathRunner::Destroyed()
{
    // Another runner may have bound itself since, and its entry must stay.
    if (Module() && Module()->Executor == this)
        Module()->Executor = nullptr;
}

ZelkAutoPath* ZelkAutoPathRunner::Module() const { return _systems ? _systems->AutoPath() : nullptr; }

// Runs on each Update and before each walk, because the systems may appear later than this
// component. Once the module is known it returns at once, so the events are subscribed only once.
void ZelkAutoPathRunner::Bind()
{
    if (Module() || !ZelkSystems::Instance || !ZelkSystems::Instance->AutoPath())
        return;
    // Has to come first: Module() reads _systems.
    _systems = ZelkSystems::Instance;
    Module()->Executor = this;
    Module()->NpcFound.Subscribe<&ZelkAutoPathRunner::OnNpcFound>(this);
    Module()->StateChanged.Subscribe<&ZelkAutoPathRunner::OnStateChanged>(this);
}

void ZelkAutoPathRunner::OnStateChanged(AutoPathState state)
{
    // Arrived ends the watching but leaves the line on the ground; only Idle and Failed take it
    // away as well.
    const bool isBrokenOff = state == AutoPathState::Idle || state == AutoPathState::Failed;
    if (isBrokenOff || state == AutoPathState::Arrived)
        _walking = false;
    if (isBrokenOff)
        HideRoute();
    if (client && client->camRig)
        client->camRig->AutoPathWalking(state == AutoPathState::Walking);
}

// ---- setting out

Refusal ZelkAutoPathRunner::Begin(const AutoPathTarget& t)
{
    // Reset here and not in Walk, which also serves the replans and would otherwise never reach
    // their limit.
    Replans = 0;
    return Walk(t);
}

// Plans and orders the way within the present scene. Everything up to client->Begin only checks
// and searches, so a refusal there leaves the steps, leg and end of the previous walk as they
// were.
Refusal ZelkAutoPathRunner::Walk(const AutoPathTarget& t)
{
    Bind();
    const bool isReady = Module() && client && client->Self && client->SelfReady && client->MapLoaded;
    if (!isReady)
        return "karakter/harita hazır değil";
    if (client->combat && client->combat->Dead())
        return "ölü";

    // Stays empty when the target is in this scene; from here on that tells a walk to the target
    // from a walk to a gate.
    std::optional<std::vector<AutoPathLeg>> legs;
    std::string why;
    const std::optional<Point> end = EndOfWalk(t, legs, why);
    if (!end)
        return {why, Game::ZelkGameClient::CannotWalkThere};
    const Point from = client->Self->Pos2();
    // Measured on each axis: 5 and 5 away counts as here, although that is about 7 in a straight
    // line. A gate never counts, since it still needs the gate move that Arrive sends.
    const bool isHere =
        !legs && std::abs(end->X - from.X) < ZelkAutoPath::NearAxis && std::abs(end->Y - from.Y) < ZelkAutoPath::NearAxis;
    // Without a path finder the end itself is the whole path.
    const auto path = client->Paths && !isHere ? client->Paths->Find(from, *end, MostCells) : std::vector{*end};
    if (!path)
        return {Format("yol bulunamadı ({0:0}, {1:0}) → ({2:0}, {3:0})", from.X, from.Y, end->X, end->Y),
                Game::ZelkGameClient::CannotWalkThere};
    client->Begin(Errand::Journey);
    // A timer left from an earlier walk would otherwise fail this one.
    _gateAt = _talkAt = std::nullopt;
    // Only the first leg matters now; the next scene plans its own from where the character then
    // stands.
    _leg = legs ? std::optional(legs->front()) : std::nullopt;
    _final = *end;
    Steps.clear();
    LongestStep = 0;
    if (isHere) {
        StepOver(from);
        return {};
    }

    PathPoints = *path;
    CutIntoSteps(from);
    Module()->SetRoute(Steps, legs ? &*legs : nullptr);

    // Taken before the order, so that the moves it sends are counted in StepsSent.
    _movesAtStart = client->SentMoves.size();
    const auto& ride = Game::ZelkRide::Instance;
    // While this holds, the steps are ready but not ordered; WatchMounting orders them later.
    _mountWait = Module()->MountHold || (ride && ride->IsMounting);    // he may have whistled before
    if (!_mountWait)
        if (Refusal no = client->RequestMoveAlong(Errand::Journey, Steps))
            return no;
    _walking = true;
    _startedAt = Time::Now();
    // A different count later means that the server has put the character somewhere else.
    _setPosAtStart = client->ServerSetPosCount;
    DrawRoute(from);
    return {};
}

/// Where to go in this scene.
std::optional<Vec2> ZelkAutoPathRunner::EndOfWalk(const AutoPathTarget& t, std::optional<std::vector<AutoPathLeg>>& legs,
                                                  std::string& why)
{
    std::optional<Point> end;
    if (t.Scene < 0 || t.Scene == client->SceneId) {
        // An NPC the client already shows gives a better position than the target's coordinates,
        // which serve when none is found.
        const Ref<ZelkNpc> npc = t.Talk() ? FindNpc(t) : nullptr;
        // Stops short of the NPC on the character's side: for an NPC at (10, 10) and a character
        // at (20, 10) the aim is (12, 10), and the search starts at cell (12.5, 10.5).
        end = NearWalkable(TargetRings, npc ? npc->Pos2() : Point{t.X, t.Z}, t.Talk() ? BeforeNpc : 0);
    } else {
        legs = ZelkAutoPath::PlanScenes(client->SceneId, t.Scene, why);
        if (!legs || legs->empty()) {
            // A reason given by the planner is kept.
            if (why.empty())
                why = "sahne planı boş";
            return std::nullopt;
        }
        end = NearWalkable(GateRings, {legs->front().GateX, legs->front().GateZ}, 0);
    }
    if (!end)
        why = "hedefin çevresinde yürünebilir hücre yok";
    return end;
}

/// So short a way counts as gone at once; nobody watches it.
void ZelkAutoPathRunner::StepOver(Point from)
{
    constexpr float thereAlready = 0.2f;
    Steps = PathPoints = {_final};
    Module()->SetRoute(Steps, nullptr);
    if ((_final - from).Length() > thereAlready)
        client->RequestMoveAlong(Errand::Journey, Steps).Drop();    // the target is in reach all the same
    // Set by hand, as WatchWalk doesn't count for a way this short.
    StepsSent = 1;
    DrawRoute(from);
    Module()->ReachedEnd();
}

// Fills Steps from PathPoints with pieces no longer than StepMeters before rounding. A straight 20
// gives 3 pieces of about 6.7, each moved to the centre of its cell.
void ZelkAutoPathRunner::CutIntoSteps(Point from)
{
    Point previous = from;
    for (const Point& point : PathPoints) {
        const int32_t pieces = std::max(1, Base::ToInt(std::ceil((point - previous).Length() / ZelkAutoPath::StepMeters)));
        for (int32_t i = 1; i <= pieces; i++) {
            const Point exact = previous + (point - previous) * (float(i) / float(pieces));
            Point step = CellCentre(exact);
            // The last point stays exact, because arrival is measured against it.
            if (i == pieces && point == PathPoints.back())
                step = point;
            else if (!client->IsWalkable(step.X, step.Y))
                step = client->Paths ? client->Paths->SnapWalkable(exact) : exact;
            LongestStep = std::max(LongestStep, (step - (Steps.empty() ? from : Steps.back())).Length());
            if (Steps.empty() || Steps.back() != step)    // a leg without length would end the character's walk
                Steps.push_back(step);
        }
        // Goes on from the path's own point and not from the rounded step, so rounding errors
        // don't add up.
        previous = point;
    }
    // A first step at the start has no length either. A single step is kept, so the route doesn't
    // become empty.
    if (Steps.size() > 1 && Steps.front() == from)
        Steps.erase(Steps.begin());
}

// Looks for a walkable cell around the aim, moved by radius towards the character. Empty when no
// ring has one or the aim isn't a finite number.
std::optional<Vec2> ZelkAutoPathRunner::NearWalkable(int32_t rings, Point aim, float radius) const
{
    // Asked before the aim is moved. Cells inside a gate are passed over unless the gate itself is
    // meant, so that a walk to something beside it doesn't end in a change of scene.
    const bool isGateMeant = client->Paths && client->Paths->InGate(aim);
    const Point towardsSelf = client->Self->Pos2() - aim;
    const float distance = towardsSelf.Length();
    // Almost on the aim there is no direction to speak of, and dividing by the distance could mean
    // dividing by zero.
    aim += (distance > 0.01f ? towardsSelf / distance : towardsSelf) * radius;

    const Point centre = CellCentre(aim);
    if (!std::isfinite(centre.X + centre.Y))
        return std::nullopt;
    std::optional<Point> nearest;
    // The search ends with the first ring that has a fitting cell; within that ring the one
    // closest to the aim wins.
    for (int32_t ring = 0; ring <= rings && !nearest; ring++)
        for (int32_t x = -ring; x <= ring; x++)
            for (int32_t z = -ring; z <= ring; z++) {
                const Point cell = centre + Point{float(x), float(z)};
                // Only the border of the square: ring 2 tests 16 of its 25 cells, the inner 9
                // having been tested before.
                if (std::max(std::abs(x), std::abs(z)) == ring && client->IsWalkable(cell.X, cell.Y)
                    && (isGateMeant || !client->Paths || !client->Paths->InGate(cell))
                    && (!nearest || (cell - aim).Length() < (*nearest - aim).Length()))
                    nearest = cell;
            }
    return nearest;
}

// Several NPCs may match; the one closest to the target's coordinates is taken.
Ref<ZelkNpc> ZelkAutoPathRunner::FindNpc(const AutoPathTarget& t) const
{
    const Point expected{t.X, t.Z};
    Ref<ZelkNpc> nearest;
    for (const auto& [crid, node] : client->Npcs) {
        const Ref<ZelkNpc> npc = node ? node->Find<ZelkNpc>() : nullptr;
        if (!npc || npc->isMonster)
            continue;
        const Game::ZelkNpcText* text = Game::ZelkTexts::Npc(npc->excelId);
        const bool isMeant = t.NpcExcelId != 0 ? npc->excelId == t.NpcExcelId : text && text->NameTextId == t.NpcNameTextId;
        if (isMeant && (!nearest || (npc->Pos2() - expected).Length() < (nearest->Pos2() - expected).Length()))
            nearest = npc;
    }
    return nearest;
}

void ZelkAutoPathRunner::Stop()
{
    // With _walking off, WatchWalk can't take the errand given up below for the player walking
    // away.
    _walking = _resumeAfterScene = _mountWait = false;
    _gateAt = _talkAt = std::nullopt;
    if (Module())
        Module()->MountHold = false;
    if (client)
        client->GiveUp(Errand::Journey);
    HideRoute();
}

// ---- on the way

void ZelkAutoPathRunner::Update()
{
    Bind();
    if (_line)
        HideWay(!Game::ZelkHud::DebugVisible());
    if (!Module() || !client || !client->Self)
        return;
    // Walk would refuse before both are there, and that would fail the journey.
    if (_resumeAfterScene && client->SelfReady && client->MapLoaded) {
        _resumeAfterScene = false;
        // Each scene gets its full number of replans.
        Replans = 0;
        WalkAgain("sahne sonrası: ");
    }
    WatchTimers();
    if (_walking && _mountWait)
        WatchMounting();
    else if (_walking)
        WatchWalk();
}

void ZelkAutoPathRunner::WalkAgain(const std::string& whenItFails)
{
    // Holding the pointer keeps the target alive even if the module replaces it during the walk's
    // events. There must be one.
    const auto target = Module()->Target;
    if (const Refusal no = Walk(*target))
        Module()->Fail(whenItFails + no.Why());
}

// Both waits begin after the walk has ended, so they are watched whether or not _walking is set.
// Each time is cleared before the report, which is thus made once.
void ZelkAutoPathRunner::WatchTimers()
{
    if (_gateAt && Time::Now() - *_gateAt > gateTimeout) {
        _gateAt.reset();
        Module()->Fail("geçit sahneyi değiştirmedi");
    }
    // Tested before the timeout, so a dialogue seen in the same frame still counts. 0 stands for
    // no NPC and must not match.
    if (_talkAt && _talkCrid != 0 && client->DialogNpcCrid == _talkCrid) {
        _talkAt.reset();
        Module()->Finish();
    } else if (_talkAt && Time::Now() - *_talkAt > talkTimeout) {
        _talkAt.reset();
        Module()->Fail("diyalog açılmadı");
    }
}

// Holds the steps back until mounting is over, or for MountWaitCap seconds at most, and then sets
// off either way. A journey that is no longer the client's errand means the player took over.
void ZelkAutoPathRunner::WatchMounting()
{
    const bool hasWalked = !client->IsOn(Errand::Journey);
    const auto& ride = Game::ZelkRide::Instance;
    if (!hasWalked && ride && ride->IsMounting && Time::Now() - _startedAt < MountWaitCap)
        return;
    _mountWait = Module()->MountHold = false;
    if (hasWalked)
        return Module()->Cancel(WalkedAway);
    if (client->ServerSetPosCount != _setPosAtStart)
        return WalkAgain("binişten sonra: ");    // the way began elsewhere
    // The grace period of WatchWalk counts from the order, not from the start of the wait.
    _startedAt = Time::Now();
    if (const Refusal no = client->RequestMoveAlong(Errand::Journey, Steps))
        Module()->Fail("binişten sonra: " + no.Why());
}

void ZelkAutoPathRunner::WatchWalk()
{
    // Keeps the unsigned subtraction from wrapping: with 40 at the start and 3 moves now,
    // StepsSent becomes 0.
    _movesAtStart = std::min(_movesAtStart, client->SentMoves.size());    // those of another map are gone
    StepsSent = int32_t(client->SentMoves.size() - _movesAtStart);
    if (!client->IsOn(Errand::Journey))
        return Module()->Cancel(WalkedAway);
    if (client->OnTheWay() || Time::Now() - _startedAt < ShortestWalkSeconds)
        return;

    // The character stands still, and the checks below decide why. WalkAgain sets the flag again
    // if it goes on.
    _walking = false;
    const float left = (_final - client->Self->Pos2()).Length();
    if (left < ArrivedWithin)
        return Arrive();
    if (const auto& ride = Game::ZelkRide::Instance; ride && ride->IsMounting)
        return WalkAgain("binerken: ");    // he has whistled on the way, and will ride on from here
    // Without a new position from the server nothing explains the stop, so it isn't tried again.
    if (client->ServerSetPosCount == _setPosAtStart || Replans >= MostReplans)
        return Module()->Cancel(Format("yürüyüş kesildi ({0:0.0} m kala)", left));
    Replans++;
    WalkAgain("SETPOS sonrası yeniden planlanamadı: ");
}

// Without a leg this was the target's scene. Otherwise the walk ended on a cell near the gate, so
// the gate's exact point is sent and the wait for the new scene begins.
void ZelkAutoPathRunner::Arrive()
{
    if (!_leg)
        return Module()->ReachedEnd();
    _gateAt = Time::Now();
    GatePinMoves = 1;
    client->SendGateMove(_leg->GateX, _leg->GateZ);
    Module()->SetChangingScene();
}

void ZelkAutoPathRunner::OnNet(const Net::NetEvent& e)
{
    if (!Module())
        return;
    if (const auto* room = e.As<Net::EnterRoomEvent>())
        OnEnterRoom(*room);
    else if (const auto* death = e.As<Net::DeathEvent>();
             death && !death->Relive && client->Self && death->Crid == client->Self->crid)
        Stop();
}

void ZelkAutoPathRunner::OnEnterRoom(const Net::EnterRoomEvent& room)
{
    // A gate is wider than its middle: it may take the character before the walk is over.
    if (_walking && _leg && _leg->ToScene == room.Info.Scene.Phy())
        Module()->SetChangingScene();
    // A change of scene that the journey didn't expect ends it.
    if (Module()->State != AutoPathState::ChangingScene)
        return Module()->Cancel("sahne değişti");
    _walking = false;
    _gateAt.reset();
    // Character and map may not be ready yet, so Update does the planning.
    _resumeAfterScene = true;
}

// A gathering box is tried first and finishes the journey as soon as collecting is accepted. An
// NPC only starts the wait for its dialogue, which WatchTimers ends.
void ZelkAutoPathRunner::OnNpcFound(uint32_t crid)
{
    if (!client->IsOn(Errand::Journey))
        return Module()->Cancel(WalkedAway);
    _talkCrid = crid;
    if (ZelkGather* gather = _systems->Gather(); gather && gather->Boxes.Has(crid)) {
        const Ref<ZelkGatherVisual> visual = FindAny<ZelkGatherVisual>();
        if (const Refusal no = visual ? visual->CollectAt(crid) : gather->Collect(crid))
            Module()->Fail("toplama: " + no.Why());
        else
            Module()->Finish();
    } else if (const Ref<ZelkNpc> npc = client->FindNpc(crid)) {
        if (const Refusal no = client->TalkTo(npc, /*serverNamed*/ true))
            Module()->Fail("konuşma: " + no.Why());
        else
            _talkAt = Time::Now();
    } else {
        _talkCrid = 0;
        Unknown13404++;
        Module()->Cancel(Format("13404 CRID {0} istemcide yok: orijinal gibi 177 yok, sessiz bekleme", crid));
    }
}

// ---- the line on the ground

void ZelkAutoPathRunner::HideWay(bool hidden)
{
    Engine::RenderScene::Get().ForceOff(*_line, hidden);
    Engine::RenderScene::Get().ForceOff(*_endMark, hidden);
}

// Builds the line and the end mark on first use and reuses them afterwards. With drawRoute off
// they may never exist, which is why HideRoute and Update ask for _line.
void ZelkAutoPathRunner::DrawRoute(Point from)
{
    constexpr float lineLift = 0.25f, markLift = 0.05f;
    if (!drawRoute)
        return;
    if (!_line) {
        const auto material = std::make_shared<Material>(Shader::Find("ZELK/Unlit"));
        material->SetColor("_BaseColor", routeColor);
        _line = MyNode().AddChild("ZelkAutoPathRoute")->Add<LineRenderer>();
        _line->SetMaterial(material);
        _line->Width = routeWidth;
        _line->CornerVertices = 2;
        _endMark = MeshRenderer::Create("ZelkAutoPathEnd", Mesh::Cylinder(), material, &MyNode());
        _endMark->MyNode().SetScale({1.2f, 0.05f, 1.2f});
        HideWay(!Game::ZelkHud::DebugVisible());
    }

    const auto onGround = [this](Point p, float lift) { return Vec3{p.X, client->HeightAt(p.X, p.Y) + lift, p.Y}; };
    _line->Points = {onGround(from, lineLift)};
    for (const Point& step : Steps) {
        // Pieces of at most 1 let the line follow the ground between steps: 2.5 gives 3 pieces,
        // each with its own height.
        const int32_t pieces = std::max(1, Base::ToInt(std::ceil((step - from).Length())));
        for (int32_t i = 1; i <= pieces; i++)
            _line->Points.push_back(onGround(from + (step - from) * (float(i) / float(pieces)), lineLift));
        from = step;
    }
    _endMark->MyNode().SetWorldPosition(onGround(from, markLift));
    _line->MyNode().SetActive(true);
    _endMark->MyNode().SetActive(true);
}

void ZelkAutoPathRunner::HideRoute()
{
    if (!_line)
        return;
    _line->MyNode().SetActive(false);
    _endMark->MyNode().SetActive(false);
}

size_t ZelkAutoPathRunner::RouteVertexCount() const { return _line && _line->Active() ? _line->Points.size() : 0; }

}
