/*
 * Decides whether the player may mount, runs the mounting from the button press to the server's
 * answer, and sends the wishes to get down or to put down a carried thing. Toggle picks the
 * action; Mount asks CanMount and starts MountRoutine, which waits out the mount time, sends the
 * riding state and waits again. Sending a state does not change SelfState, so the character counts
 * as riding or not by that field and not by what was requested. Mounting, getting down and the
 * forced dismount in Update share one timer, _rideTimeEnd.
 */
#include "Features/Travel/ZelkRide.h"

#include "Base/Numbers.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Running.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkFlight.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkAvatar.h"

namespace Zelk::Game {

using namespace Engine;
using namespace ZelkK7Logic;
using Base::Format;
using Base::Refusal;
using Items::ZelkInventory;

namespace {

enum Text : uint32_t { NotInThisScene = 94778, NotWhileMoving = 4551, NotHere = 18227, NoWhip = 18479, WhipWornOut = 18480 };

constexpr float StoppingSeconds = 0.3f;
constexpr float MountMargin = 0.5f;    // the server's clock for it starts later than ours
constexpr float ForbidCheckEvery = 0.25f;
constexpr const char *NotInGame = "oyunda değil", *TooOften = "çok sık (bin / in bekleme)";
constexpr const char* SceneForbids = "bu sahnede binilmez (147)";

std::shared_ptr<Items::ZelkItem> WornWhip()
{
    return ZelkInventory::Instance ? ZelkInventory::Instance->Equipped(WhipDressPos) : nullptr;
}

// Covers a hunt that is still pending as well, since it could otherwise begin during the mounting.
void StopHunting()
{
    auto* hunt = Systems::Running<AutoKill::ZelkAutoKill>();
    if (hunt && (hunt->Running || hunt->Pending))
        hunt->Stop().Drop();    // one that isn't on need not end
}

}

void ZelkRide::Start()
{
    if (!client)
        client = FindAny<ZelkGameClient>();
    if (client)
        client->NetEventSeen.Subscribe<&ZelkRide::OnNet>(this);
    // Comes after the lookup, so that the flight component gets the client found there too.
    MyNode().Get<ZelkFlight>()->client = client;
}

// Counts the margin as part of the way, so the bar fills just when MountRoutine stops waiting:
// with a mount time of 2 s, 1.25 s give 1.25 / 2.5 = 0.5. While the character is still being
// stopped _mountT is 0, which yields 0 instead of a division by it.
float ZelkRide::MountProgress() const
{
    return IsMounting && _mountT > 0 ? Base::Clamp01(float((Time::Now() - _mountStart) / (_mountT + MountMargin))) : 0;
}

// _rideTimeEnd begins at -99, so the first wish does not have to wait.
float ZelkRide::RideTimeLeft() const { return std::max(0.0f, float(_rideTimeEnd - Time::Now())); }

int32_t ZelkRide::SelfWhip() const
{
    const auto whip = WornWhip();
    return whip ? whip->ExcelId : -1;
}

// ---- whether one may

Refusal ZelkRide::CanMount(bool press)
{
    // Without a press this is a mere query, apart from LastRejectTextId: the hunt goes on and no
    // timer starts.
    Refusal refusal = WhyNotNow();
    if (!refusal && press)
        StopHunting();
    if (!refusal && RideTimeLeft() > 0)
        refusal = Refusal::Told(TooOften);
    // The timer starts before the whip and the area are checked, so a press that fails there
    // counts too. Pressing twice quickly without a whip gives NoWhip first and TooOften the second
    // time.
    if (!refusal && press)
        _rideTimeEnd = Time::Now() + MountRetrySeconds;
    if (!refusal)
        refusal = WhyNotHere();
    LastRejectTextId = refusal.TextId();
    return refusal;
}

Refusal ZelkRide::WhyNotNow() const
{
    const auto* autoPath = Systems::Running<World::ZelkAutoPath>();
    // Must stay ahead of the checks below, which use client and client->Self without testing them.
    if (!client || !client->InTheWorld())
        return NotInGame;
    if (IsRiding())
        return "zaten binekte";
    if (client->SceneId == NoRideScene)
        return {SceneForbids, NotInThisScene};
    // Walking by auto path is let through, because MountRoutine stops the character itself; other
    // movement is refused.
    if (client->Self->Moving() && !(autoPath && autoPath->State == World::AutoPathState::Walking))
        return {"hareket halinde", NotWhileMoving};
    if (ZelkInventory::SelfFlying && ZelkInventory::SelfFlying())
        return {"uçuyor", NotWhileMoving};
    if (IsMounting)
        return Refusal::Told("biniliyor");
    if (client->combat && client->combat->Dead())
        return Refusal::Told("ölü");
    return {};
}

/// Not here, or not with this whip.
Refusal ZelkRide::WhyNotHere() const
{
    // The reason is kept, but the text becomes NotHere whatever rule of the area refused.
    if (const Refusal no = AreaAllowsRide(client->Self->Pos2()))
        return {no.Why(), NotHere};
    // Also protects the next check, which uses the worn whip without a null test.
    if (SelfWhip() < 0)
        return {"kamçı kuşanılmamış (yuva 9)", NoWhip};
    if (WornWhip()->Wear == 0)
        return {"kamçının dayanıklılığı bitti", WhipWornOut};
    if (const ZelkRideDef* def = SelfRideDef(); def && !def->CanRide(client->SelfProfession()))
        return Format("bu binek meslek {0} için tanımsız (tablo −1)", client->SelfProfession());
    return {};
}

// Unknown means allowed: without a client, a rule row for the map or a walk grid, the check
// concerned is passed over. The Y of the flat position is the Z of the grid.
Refusal ZelkRide::AreaAllowsRide(Vec2 p) const
{
    if (!client)
        return {};
    if (client->SceneId == NoRideScene)
        return SceneForbids;
    if (const MapK7* rules = ZelkK7Logic::Map(client->MapName); rules && rules->rideForbidden)
        return "harita " + client->MapName + " binek yasak";
    if (client->Walk && !(client->Walk->CellAt({p.X, 0, p.Y}) & Zelk::Map::ZelkWalkGrid::Ride))
        return "bu hücrede binek yasak";
    return {};
}

// ---- mounting

Refusal ZelkRide::Mount()
{
    // A refusal with a text id is shown here and handed back as Told; one without is returned
    // unchanged for the caller to deal with.
    if (Refusal no = CanMount(/*press*/ true)) {
        if (no.TextId() == 0)
            return no;
        UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Warning, "binek", UI::ZelkNoticeOut::T(no.TextId()),
                                Format("{0}:I.BINEK.BINME", no.TextId()));
        return Refusal::Told(no.Why());
    }
    if (client->combat)
        client->combat->CancelEngage();
    _mountCo = Run(MountRoutine());
    return {};
}

Routine ZelkRide::MountRoutine()
{
    const auto giveUp = [this](const std::string& why) {
        // Cleared before Fail, which would otherwise stop the very routine that is calling it.
        _mountCo = nullptr;    // it ends by itself
        Fail(why);
    };
    // Set before the first wait, so that WhyNotNow turns down another press while the character is
    // coming to a halt.
    IsMounting = true;
    _mountT = 0;
    if (client->Self->Moving()) {
        client->Self->Stop();
        const Vec2 here = client->Self->Pos2();
        // Reports the halt with the final position, then leaves a short pause before the mount
        // request goes out.
        client->SendNet(Net::CmdMove{.X = here.X, .Z = here.Y, .Y = client->HeightAt(here.X, here.Y), .Stop = true});
        co_await Seconds(StoppingSeconds);
    }

    const ZelkRideDef* def = SelfRideDef();
    _mountT = def ? def->mountTime : MissingRowMountTime;
    // Taken after the pause for stopping, so that the pause does not shorten the mount time.
    _mountStart = Time::Now();
    if (def)
        FetchModels(*def, client->SelfProfession());
    client->SendNet(Net::CmdMount{});
    MountsSent++;
    Note("binme hazırlığı 137 gönderildi; " + (def ? def->ToString() : "kamçı satırı yok (T = 10 sn)"));
    MountStarted.Raise(_mountT);
    PlayMounting(client->Self);
    // A mount time of 3 s makes this wait last 3.5 s. Moving, dying or losing the character in any
    // frame of it ends the attempt.
    while (Time::Now() < _mountStart + _mountT + MountMargin) {
        if (!client->Self || client->Self->Moving() || (client->combat && client->combat->Dead()))
            co_return giveUp("binme yarıda kesildi (hareket/ölüm)");
        co_await NextFrame();
    }

    // Read before sending, so that an answer is recognised by the counter having changed, whatever
    // it stood at.
    const int32_t acks = RideAcks;
    SendState(RideHorse);
    Note("4322 {1} gönderildi");
    // Ends on an answer, on riding or after rideAckTimeout. An answer alone is not success: what
    // counts below is IsRiding.
    for (const double end = Time::Now() + rideAckTimeout; Time::Now() < end && RideAcks == acks && !IsRiding();)
        co_await NextFrame();
    IsMounting = false;
    if (IsRiding())
        co_return;
    // Fills in false just when nothing is known yet; an earlier true survives a single timeout.
    ServerAnswers = ServerAnswers.value_or(false);
    giveUp(Format("sunucu NUCL_RIDE {{1}} göndermedi ({0:0.#} sn)", rideAckTimeout));
}

void ZelkRide::Fail(const std::string& why)
{
    IsMounting = false;
    // Called from outside, as by OnLeftGame, this ends the waiting routine; called through giveUp,
    // the handle is already empty.
    if (const auto routine = std::exchange(_mountCo, {}))
        routine->Stop();
    Note("binme başarısız: " + why);
    MountFailed.Raise(why);
}

// ---- getting down

void ZelkRide::SendState(int32_t state)
{
    client->SendNet(Net::CmdRideState{.State = state});
    RideStateSent++;
}

// Asks the server and leaves SelfState alone. The timer keeps a second press from repeating the
// request while the answer is on its way.
Refusal ZelkRide::Dismount()
{
    const bool isInWorld = client && client->Phase == Net::NetPhase::InWorld;
    if (!isInWorld)
        return NotInGame;
    if (!IsRiding())
        return "binekte değil";
    if (RideTimeLeft() > 0)
        return Refusal::Told(TooOften);
    _rideTimeEnd = Time::Now() + DismountRetrySeconds;
    SendState(RideIdle);
    Note("4322 {0} (in) gönderildi");
    return {};
}

void ZelkRide::GetDown()
{
    if (Instance && Instance->IsRiding())
        Instance->Dismount().Drop();    // too soon after the last time: the server will tell
}

// Sends the same idle state as Dismount, but neither checks nor starts the timer.
Refusal ZelkRide::PutDown()
{
    if (!client || client->Phase != Net::NetPhase::InWorld)
        return NotInGame;
    if (!IsCarrying())
        return "taşınan eşya yok";
    SendState(RideIdle);
    Note("4322 {0} (taşınan eşyayı bırak) gönderildi");
    return {};
}

// While something is carried and CarryIconBuilt is set, the button does nothing; without that flag
// it puts the thing down.
Refusal ZelkRide::Toggle()
{
    if (IsCarrying() && CarryIconBuilt)
        return Refusal::Told("taşırken binek tuşu bir şey yapmaz (BN.12)");
    return IsRiding() ? Dismount() : IsCarrying() ? PutDown() : Mount();
}

void ZelkRide::Update()
{
    if (!IsRiding() || !client || !client->InTheWorld() || Time::Now() < _nextForbidCheck)
        return;
    _nextForbidCheck = Time::Now() + ForbidCheckEvery;
    // The character still counts as riding until SelfState changes, so the timer set below keeps
    // this check from sending the request again every 0.25 s.
    if (const Refusal no = AreaAllowsRide(client->Self->Pos2()); no && RideTimeLeft() == 0) {
        AutoDismounts++;
        Note("yasak alan → otomatik inme: " + no.Why());
        UI::ZelkNotice::Tell(UI::ZelkUiNotify::Kind::Warning, "binek", NotHere, "I.BINEK.INME");
        _rideTimeEnd = Time::Now() + DismountRetrySeconds;
        SendState(RideIdle);
    }
}

void ZelkRide::OnLeftGame()
{
    // Comes first, so that the routine is stopped and MountFailed raised before the state is
    // wiped.
    if (IsMounting)
        Fail("oyundan çıkıldı");
    _states.Clear();
    _bekleyen.clear();
    SelfState = RideIdle;
    SelfRideExcelId = NoItem;
    SelfRunSpeed = -1;
    SelfMoveMode = -1;
    HorseGuideItem = 0;
    HorseGuideStep = 0;
}

// ---- the guide

std::shared_ptr<Items::ZelkItem> ZelkRide::TakeHorseGuideTarget()
{
    if (HorseGuideStep != 1)
        return nullptr;
    // Uses up the announcement before the search: if the whip is missing the guide ends at 0, and
    // a second call returns null. Finding it moves the step on to 2.
    HorseGuideStep = 0;
    if (!ZelkInventory::Instance)
        return nullptr;
    const auto whip = ZelkInventory::Instance->FindGuideItem(HorseGuideItem);
    if (!whip) {
        Note(Format("binek rehberi: kamçı {0} çantada yok, sessiz bitti", HorseGuideItem));
        return nullptr;
    }
    HorseGuideStep = 2;
    Note(Format("binek rehberi: kamçı {0} çantada ({1},{2},{3})", HorseGuideItem, whip->Panel, whip->X, whip->Y));
    return whip;
}

}
