/*
 * Sends the avatar on foot to a distant NPC by the auto-path, checks that the server refused none
 * of its moves and that the dialog opens, then tries a teleport that belongs to a task. The server
 * names the candidates, ChooseTarget finds a start with a way of suitable length, and Travel, Walk
 * and Meet carry out one try. A target that turns out to be a box is put into _excluded, and Play
 * tries another. Counters are noted after the avatar has been placed and before the walk, so that
 * only the walk itself is measured.
 */
#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Base/Numbers.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkAutoPathRunner.h"
#include "Features/Travel/ZelkGather.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Records.h"
#include "SelfTests/Social/SocialPart.h"

#include <cmath>
#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Base::Vec2;
using Engine::Routine;
using Engine::Seconds;
using World::AutoPathState;
using World::ZelkAutoPath;

namespace {

constexpr int32_t MostNodes = 250000;

struct Candidate {
    uint32_t Crid = 0, NameTextId = 0;
    Vec2 Place;
};

/// "CRID:name:x:z", as often as it stands in the text.
std::vector<Candidate> ReadCandidates(std::string_view text)
{
    std::vector<Candidate> all;
    for (const std::string_view word : Base::Split(text, ' ', true)) {
        const auto parts = Base::Split(word, ':');
        // Ordinary words of the answer have too few parts and drop out here; parts after the
        // fourth are ignored.
        if (parts.size() < 4)
            continue;
        const auto crid = Base::ParseInt(parts[0]), name = Base::ParseInt(parts[1]);
        const auto x = Base::ParseFloat(parts[2]), z = Base::ParseFloat(parts[3]);
        // One unreadable number drops the whole candidate.
        if (crid && name && x && z)
            all.push_back({uint32_t(*crid), uint32_t(*name), {*x, *z}});
    }
    return all;
}

// Includes the stretch from the start to the first point. From (0, 0) over (3, 4) to (3, 10) it is
// 5 + 6 = 11; without points it is 0.
float PathLen(Vec2 from, const ZelkAutoPath::Points& points)
{
    float length = 0;
    for (const Vec2 point : points)
        length += (point - std::exchange(from, point)).Length();
    return length;
}

Vec2 CellCentre(Vec2 point) { return {std::floor(point.X) + 0.5f, std::floor(point.Y) + 0.5f}; }

/// The way to a far NPC, on foot and without the server's objection, and a teleport for the story.
class OtoyolPart final : public SocialPart {
    Routine Play() override;
    void PlanFarWay();
    Routine FindCandidates();
    bool ChooseTarget();
    Routine Travel();
    Routine Walk();
    Routine Meet();
    Routine Teleport();
    std::optional<Vec2> TeleportTarget() const;
    Routine AskRejected();

    ZelkAutoPath& A() const { return *SA->AutoPath; }
    Engine::Ref<World::ZelkAutoPathRunner> _runner;
    std::vector<Candidate> _candidates;
    std::set<uint32_t> _excluded;    // boxes, not NPCs
    Candidate _target;
    Vec2 _start;
    float _length = 0;
    // -1 stands for an answer that could not be read.
    int32_t _rejected = -1;    // moves, as the server counts them
    bool _hasTalked = false;
};

const SocialPart::Entry<OtoyolPart> otoyolPart("otoyol");

Routine OtoyolPart::Play()
{
    _runner = Engine::FindAny<World::ZelkAutoPathRunner>();
    Check(bool(_runner), "ZelkAutoPathRunner sahnede");
    // Leaves before any command has been sent to the server.
    if (!_runner)
        co_return;
    Chat(".god 1");
    co_await Goto(1);
    co_await Tp({512, 512});
    PlanFarWay();
    co_await FindCandidates();
    if (_candidates.empty())
        co_return;
    constexpr int32_t mostTries = 3;
    // Only an open dialog with the target ends the tries early with success; a box uses up one of
    // them.
    for (int32_t i = 1; i <= mostTries && !_hasTalked; i++) {
        const bool isChosen = ChooseTarget();
        Check(isChosen,
              Format("deneme {0}: hedef NPC CRID {1} ad {2} '{3}' ({4:0}, {5:0}), yol ≈ {6:0} m", i, _target.Crid,
                     _target.NameTextId, Game::ZelkTexts::Get(_target.NameTextId), _target.Place.X, _target.Place.Y, _length));
        // Nothing has changed for another search, so a further try would find no target either.
        if (!isChosen)
            break;
        co_await Travel();
    }
    if (!_hasTalked)
        Fail("otoyol: diyaloglu NPC'ye varılamadı");
    // Does not depend on the walk and runs even if no NPC was reached.
    co_await Teleport();
    Chat(".god 0");
}

void OtoyolPart::PlanFarWay()
{
    std::string why;
    // Only plans the way between the scenes; nobody walks it.
    const auto legs = ZelkAutoPath::PlanScenes(1, 31, why);
    std::vector<std::string> texts;
    for (const World::AutoPathLeg& leg : legs.value_or(std::vector<World::AutoPathLeg>()))
        texts.push_back(Format("{0}→{1} @({2:0.#}, {3:0.#})", leg.FromScene, leg.ToScene, leg.GateX, leg.GateZ));
    // Holds the reason when there is no plan, so both the Check and the JSON say why.
    const std::string plan = legs ? Base::Join(texts, " ") : why;
    Check(legs.has_value(), "sahneler arası plan 1 → 31: " + plan);
    json.Set("crossScenePlan", plan);
}

Routine OtoyolPart::FindCandidates()
{
    Records server(*this);
    co_await server.Ask(".otoyol far 15", "otoyol far");
    _candidates = ReadCandidates(server.answer);
    Check(!_candidates.empty(), Format(".otoyol far: {0} aday", _candidates.size()));
}

/// One to whom a way of a fair length leads, and where it begins.
bool OtoyolPart::ChooseTarget()
{
    constexpr float shortest = 60, longest = 230, standOff = 2;
    // Cleared first, so that a search without a result does not report the target of the try
    // before.
    _target = {};
    _length = 0;
    for (const Candidate& npc : _candidates) {
        if (_excluded.contains(npc.Crid))
            continue;
        // Three rings with eight directions each, nearest first: up to 24 starts for one NPC. The
        // first that fits is taken, in the server's order of candidates.
        for (const float radius : {90.0f, 120.0f, 150.0f})
            for (float turn = 0; turn < 360; turn += 45) {
                const Vec2 from = CellCentre(npc.Place + Heading(turn) * radius);
                if (!client->IsWalkable(from.X, from.Y) || !client->Paths)
                    continue;
                // The way ends a little before the NPC, on the side it comes from, not on the
                // NPC's own place.
                const Vec2 beside = npc.Place + Heading(turn) * standOff;
                const auto way = client->Paths->Find(from, beside, MostNodes);
                // No way gives length 0, which the lower bound then turns away. The upper bound
                // drops long detours.
                const float length = way ? PathLen(from, *way) : 0;
                if (length < shortest || length > longest)
                    continue;
                _target = npc;
                _start = from;
                _length = length;
                return true;
            }
    }
    return false;
}

/// The server's own count, the fifth number of "otoyol pos SCENE X Z D REJECTED".
Routine OtoyolPart::AskRejected()
{
    // The words "otoyol" and "pos" take places 0 and 1, so the fifth number stands at 6.
    constexpr size_t place = 6;
    Records server(*this);
    co_await server.Ask(".otoyol pos", "otoyol pos");
    const auto words = Base::Split(server.answer, ' ', true);
    _rejected = words.size() > place ? Base::ParseInt(words[place]).value_or(-1) : -1;
}

Routine OtoyolPart::Travel()
{
    co_await Tp(_start);
    co_await AskRejected();
    // Noted after Tp, since being placed there may itself count as a SETPOS.
    const int32_t rejected = _rejected, placed = setPos, collections = SA->Gather->CollectionsStarted;
    const size_t moves = client->SentMoves.size();
    std::string why;
    const bool begins = Taken(A().GoToNpc(_target.NameTextId, 1, _target.Place.X, _target.Place.Y, "test NPC'si"), why);
    Check(begins, "GoToNpc başladı" + (begins ? "" : ": " + why));
    if (!begins)
        co_return;
    co_await Walk();

    Check(A().State == AutoPathState::Arrived,
          Format("durum {0}{1}", Base::EnumName(A().State), A().LastError.empty() ? "" : " — " + A().LastError));
    Check(A().Sent4570 >= 1 && A().FoundNpcCrid == _target.Crid,
          Format("4570 → 13404 NPC {0} (beklenen {1})", A().FoundNpcCrid, _target.Crid));
    const size_t sent = client->SentMoves.size() - moves;
    co_await AskRejected();
    // The first condition matters: two unreadable answers would both be -1 and look like no
    // refusals.
    Check(rejected >= 0 && _rejected == rejected && setPos == placed,
          Format("{0} MOVE, reddedilen {1}, SETPOS {2}", sent, _rejected - rejected, setPos - placed));
    if (SA->Gather->Boxes.Has(_target.Crid)) {
        const auto gathers = [=, this] { return SA->Gather->CollectionsStarted > collections; };
        // Soft, because a script condition may keep the gathering from starting; the step below
        // reports either outcome.
        co_await WaitFor(gathers, 4, "ITEMBOX hedefinde toplama başladı", Soft);
        Step(Format("hedef ITEMBOX çıktı ({0}) → runner toplamaya devretti (toplama {1}); sıradaki aday", _target.Crid,
                    gathers() ? "başladı" : "başlamadı — betik şartı"));
        // Keeps ChooseTarget from picking this box again. _hasTalked is still false, so Play goes
        // on with the next try.
        _excluded.insert(_target.Crid);
        SA->Gather->Interrupt("iptal");
        co_return;
    }
    json.Set("npc", _target.Crid).Set("route", int32_t(A().Route.size())).Set("moves", int32_t(sent));
    // The length planned by ChooseTarget, not the distance walked.
    json.Set("pathMeters", F(_length, 0)).Set("rejected", _rejected - rejected);
    json.Set("arrived", A().State == AutoPathState::Arrived);
    co_await Meet();
}

Routine OtoyolPart::Walk()
{
    constexpr float runSpeed = 5.61f;
    Check(!A().Route.empty() && _runner->RouteVertexCount() > 1,
          Format("rota {0} adım, en uzun adım {1:0.0} m, çizgi {2} nokta", A().Route.size(), _runner->LongestStep,
                 _runner->RouteVertexCount()));
    co_await Seconds(2);
    if (const auto rig = client->camRig) {    // from high above
        // The limit is raised so that a distance of 55 fits under it, and put back after the
        // camera has come down to 16. The avatar goes on walking during the picture.
        const float most = std::exchange(rig->maxDistance, 80.0f);
        rig->minDistance = 2;
        rig->yaw = 0;
        rig->pitch = 70;
        rig->distance = 55;
        co_await Seconds(0.6);
        co_await Shot("otoyol");
        rig->pitch = 50;
        rig->distance = 16;
        rig->maxDistance = most;
    }
    const auto isOver = [this] {
        // Idle and Failed end the wait as well, so a broken-off walk does not use up the whole
        // time; Travel then asks for Arrived.
        return A().State == AutoPathState::Idle || A().State == AutoPathState::Arrived || A().State == AutoPathState::Failed;
    };
    // 1.8 times the plain running time and 25 s more: for 230 m that is 41 s of running and a
    // limit of about 99 s.
    co_await WaitFor(isOver, _length / runSpeed * 1.8 + 25, "otoyol varış");
}

Routine OtoyolPart::Meet()
{
    _hasTalked = client->DialogNpcCrid == _target.Crid;
    Check(_hasTalked, Format("diyalog açık (NPC {0})", client->DialogNpcCrid));
    json.Set("dialog", _hasTalked).Set("itemboxCandidates", int32_t(_excluded.size()));
    Frame(9, 28, 140);
    co_await Seconds(0.5);
    co_await Shot("otoyol_varis");
    client->CloseDialog();
    co_await Seconds(0.5);
}

std::optional<Vec2> OtoyolPart::TeleportTarget() const
{
    // Five rings with twelve directions each, around where the avatar stands. Only the ground is
    // tested, not whether a way leads there.
    for (const float radius : {80.0f, 100.0f, 120.0f, 140.0f, 160.0f})
        for (float turn = 0; turn < 360; turn += 30)
            if (const Vec2 place = CellCentre(Here() + Heading(turn) * radius); client->IsWalkable(place.X, place.Y))
                return place;
    return {};
}

Routine OtoyolPart::Teleport()
{
    // The nearest target ring is 80 m away, so an avatar that stayed where it was cannot pass as
    // arrived within 8 m.
    constexpr float nearEnough = 8, shortestPause = 2.5f;
    Records server(*this);
    co_await server.Ask(".mtask auto", "mtask");
    const auto words = Base::Split(server.answer, ' ', true);
    // The number counts only if the third word confirms the addition: "mtask 120 eklendi" gives
    // 120.
    const auto task = words.size() > 2 && words[2] == "eklendi" ? Base::ParseInt(words[1]) : std::nullopt;
    Check(task.has_value(), ".mtask auto → " + server.answer);
    const std::optional<Vec2> there = TeleportTarget();
    // Without a task there is nothing to travel for and nothing to delete at the end.
    if (!task)
        co_return;
    co_await server.Ask(".otoyol item 3", "otoyol item");
    if (there) {
        std::optional<Vec2> arrived;
        // Subscribed before the request, so that a quick arrival is not missed. The callback
        // writes to arrived by reference, and arrived is declared first so that it outlives the
        // subscription.
        const Base::Subscription heard = A().TransportDone.Subscribe([&](Vec2 place) { arrived = place; });
        const int32_t transports = A().Transports;
        // Started before the request, so the pause covers the server's answer as well as the
        // preparation.
        const Base::Clock::Stopwatch watch;
        std::string why;
        const bool isAsked = Taken(A().MainTaskTransport(*task, 1, there->X, there->Y), why);
        Check(isAsked, Format("4797 görev {0} → ({1:0}, {2:0}){3}", *task, there->X, there->Y, why));
        co_await WaitFor([&] { return A().Transports > transports; }, 3, "NUCL_DO_TRANSPORT");
        co_await WaitFor([&] { return arrived.has_value(); }, 9, "ışınlanma SETPOS");
        const double pause = watch.Elapsed();
        if (arrived)
            Check((*arrived - *there).Length() < nearEnough && pause >= shortestPause,
                  Format("ışınlandı ({0:0}, {1:0}), hazırlık {2:0.0} sn", arrived->X, arrived->Y, pause));
        json.Set("mainTaskTrans", arrived.has_value());
        if (arrived)
            json.Set("transPrep", F(float(pause), 1));
    } else {
        Fail("ışınlanacak yürünebilir yer yok");
    }
    // Reached with or without a place to go to, so the added task is taken away in both cases.
    co_await server.Ask(Format(".mtaskdel {0}", *task), "mtask");
}

}

}
