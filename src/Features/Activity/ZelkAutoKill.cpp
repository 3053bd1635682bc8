/*
 * Decides whether automatic hunting may begin, asks the server for it and tracks the run until it
 * ends. Start checks the player and the scene, then StartUnchecked sends the request and either
 * permits at once or leaves Pending for OnReply or Tick to settle. Permit opens a run and EndRun
 * closes it, each raising an event. Replies also refresh the remaining time, on which the attack
 * range depends.
 */
#include "Features/Activity/ZelkAutoKill.h"

#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Modules/ZelkModule.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkFollow.h"
#include "GameData/Items/ItemPricing.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/FmiCmd.h"

#include <cmath>

namespace Zelk::AutoKill {

using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;
using UI::ZelkNotice::Kind;
using Zelk::Items::ZelkInventory;

namespace {

constexpr const char *Source = "otoav", *StartRule = "I.OTOAV.BASLAT";
constexpr uint32_t LevelLowText = 66451, FlyingText = 10574, TradingText = 53237, NoPearlText = 53238, ForbiddenText = 8662,
                   NoRepairMoneyText = 24935;
const std::string HuntHasEnded = "av bitti: ";    // before the reason, where its sentence is looked up
constexpr int32_t HuntingVipLevel = 3, VipAdvancedHunt = 15;

}

ZelkAutoKill::ZelkAutoKill(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link)) {}

ZelkAutoKill* ZelkAutoKill::Current() { return Systems::Running<ZelkAutoKill>(); }

// ---- rules

std::optional<uint32_t> ZelkAutoKill::SceneFlag(int32_t scene)
{
    const auto* const info = Game::ZelkClientData::Scene(scene);
    return info ? std::optional(info->Flag) : std::nullopt;
}

// FlagNoHigh matters only together with FlagNoAuto: flags 0 and 128 give Normal, 2 gives High, 130
// gives Forbidden. A scene without a record is Unknown, which MayHuntHere lets through so that the
// server decides.
AutoKillSceneKind ZelkAutoKill::KindOf(int32_t scene)
{
    using enum AutoKillSceneKind;
    const auto flag = SceneFlag(scene);
    return !flag ? Unknown : !(*flag & FlagNoAuto) ? Normal : *flag & FlagNoHigh ? Forbidden : High;
}

const char* ZelkAutoKill::KindText(AutoKillSceneKind kind)
{
    switch (kind) {
    case AutoKillSceneKind::Normal: return "normal av (sunucu süre saymaz)";
    case AutoKillSceneKind::High: return "yüksek av (inci ya da VIP ≥ 3)";
    case AutoKillSceneKind::Forbidden: return "bu sahnede av yok";
    default: return "bilinmiyor (Scene.idx yok; sunucu karar verir)";
    }
}

std::string ZelkAutoKill::DeniedLog(int32_t code)
{
    return code == 0 ? "sahne yasağı" : code == 1 ? "sahne kaydı yok" : Format("hata {0}", code);
}

std::string ZelkAutoKill::DeniedText(int32_t code) { return UI::ZelkUiText::T(HuntHasEnded + DeniedLog(code)); }

// Results 0 to 3 pick a text by position; others, such as the -1 that OnReply passes for a short
// message, give 0 and so an empty text.
uint32_t ZelkAutoKill::BuyResultTextId(int32_t result)
{
    constexpr uint32_t texts[] = {24925, 24907, 24902, 24919};
    return result >= 0 && result < std::ssize(texts) ? texts[result] : 0;
}

std::string ZelkAutoKill::BuyResultText(int32_t result)
{
    return BuyResultTextId(result) ? UI::ZelkNoticeOut::T(BuyResultTextId(result)) : "";
}

// Tells a revival in place from a real change of scene. The new position must lie closer than
// twice the attack range to the last known one: with a range of 30, 59 units away keeps the run
// and 60 ends it.
bool ZelkAutoKill::KeepOnEnterRoom(bool running, int32_t runScene, int32_t newScene, bool autoRelive, Base::Vec2 playerPos,
                                   Base::Vec2 newPos, float attackRange)
{
    return running && autoRelive && runScene == newScene
           && std::hypot(newPos.X - playerPos.X, newPos.Y - playerPos.Y) < 2 * attackRange;
}

int32_t ZelkAutoKill::PearlCount() const
{
    return Items.CountInBag(PearlItemId) + Items.Count(Zelk::Items::ZelkPanels::Special, PearlItemId);
}

bool ZelkAutoKill::HasAdvanceTime() const
{
    const auto* const vip = Systems::Running<Vip::ZelkVip>();
    return AdvanceSeconds > 0 || (vip && vip->HasFun(VipAdvancedHunt));
}

// Gives attack range and return distance as a pair. Without advance time the distance settings are
// ignored. With it, near wins over middle, and with neither set, or no settings loaded yet, the
// widest pair is used.
std::pair<float, float> ZelkAutoKill::Reach() const
{
    if (!HasAdvanceTime())
        return {30, 35};
    if (Wants(PisFightNear))
        return {15, 20};
    return Wants(PisFightMiddle) ? std::pair(30.0f, 40.0f) : std::pair(50.0f, 60.0f);
}

bool ZelkAutoKill::RepairMoneyShort() const
{
    // With both amounts negative there is nothing to compare, so the start is not held back; a
    // single negative one counts as zero below.
    if (!Wants(PisAutoRepairEquip) || (Items.FreeMoney < 0 && Items.BoundMoney < 0))
        return false;
    int64_t price = 0;
    // Only pieces worn down to a fifth or less are priced: with a maximum of 100, wear 20 counts
    // (20 * 5 <= 100) and 21 does not. Widening to 64 bits keeps the multiplication from
    // overflowing.
    for (const auto& item : Items.InPanel(Zelk::Items::ZelkPanels::Equipment))
        if (item->Def() && item->HasWear() && int64_t(item->Wear) * 5 <= item->WearMax())
            price += GameData::Items::ItemPricing::Repair(item->Def()->NeedLevel, item->Star, item->Wear, item->Def()->WearMax);
    return std::max<int64_t>(0, Items.FreeMoney) + std::max<int64_t>(0, Items.BoundMoney) < price;
}

// ---- starting and stopping

Refusal ZelkAutoKill::Start()
{
    if (!Link.InWorld)
        return "oyunda değil";
    if (Running || Pending)
        return "av zaten açık";
    if (Link.SelfInit && std::max(Items.Level, int32_t(Link.SelfInit->Level)) < LimitLevel) {
        Tell(Kind::Floating, Source, LevelLowText, StartRule, {LimitLevel});
        return Refusal::Told("seviye düşük");
    }
    if (ZelkInventory::SelfFlying()) {
        Tell(Kind::Floating, Source, FlyingText, StartRule);
        return Refusal::Told("uçuyor");
    }
    // From here on a refusal can leave traces: the player is already off the mount when the trade
    // and scene checks refuse, and following has stopped when the money check does. A travel path
    // is cancelled only once no check is left.
    Game::ZelkRide::GetDown();
    if (ZelkInventory::PlayerTradeOpen() || (ZelkInventory::Instance && ZelkInventory::Instance->Shop)) {
        Tell(Kind::Floating, Source, TradingText, StartRule);
        return Refusal::Told("ticaret / dükkân açık");
    }
    if (Refusal no = MayHuntHere())
        return no;
    Game::ZelkFollow::Stop("oto av");
    if (RepairMoneyShort()) {
        Tell(Kind::Floating, Source, NoRepairMoneyText, "OA.60");
        return Refusal::Told("onarım parası yetmez");
    }
    if (auto* const path = Systems::Running<World::ZelkAutoPath>())
        path->Cancel("oto av");
    StartUnchecked();
    return {};
}

// Normal and Unknown scenes pass without further checks. In a High scene the VIP list comes first,
// and there pearls do not help; elsewhere a VIP in a pearl scene passes free, and everyone else
// needs at least one pearl. A VipLevel of -1 counts as no VIP.
Refusal ZelkAutoKill::MayHuntHere() const
{
    const bool isVip = VipLevel >= HuntingVipLevel;
    if (CurrentKind() == AutoKillSceneKind::Forbidden) {
        Tell(Kind::Warning, Source, ForbiddenText, StartRule);
        return Refusal::Told(KindText(CurrentKind()));
    }
    if (CurrentKind() != AutoKillSceneKind::High)
        return {};
    if (std::ranges::count(VipScenes, Link.Scene)) {
        if (isVip)
            return {};
        Tell(Kind::Warning, Source, VipSceneRefusal, Format("OA.56:{0}", StartRule));
        return Refusal::Told("VIP sahnesi, VIP ≤ 2");
    }
    if ((isVip && std::ranges::count(PearlScenes, Link.Scene)) || PearlCount() > 0)
        return {};
    Tell(Kind::Warning, Source, NoPearlText, "OA.57");
    return Refusal::Told(Format("inci ({0}) yok", PearlItemId));
}

void ZelkAutoKill::StartUnchecked()
{
    if (Running || Pending)
        return;
    Request(AutoKillOp::Begin, Format("başlat (sahne {0}: {1})", Link.Scene, KindText(CurrentKind())));
    LastDeniedError = -1;
    // The request goes out for a normal scene too, but the run does not wait for the answer there.
    if (CurrentKind() == AutoKillSceneKind::Normal)
        return Permit("normal sahne: sunucu süre saymaz");
    Pending = true;
    _pendingSince = Link.Now();
}

Refusal ZelkAutoKill::Stop()
{
    if (!Running && !Pending)
        return "av açık değil";
    EndRun(Refusal::Told("durduruldu"));
    return {};
}

void ZelkAutoKill::Request(uint16_t op, std::string_view note, std::string data)
{
    Link.Raw(FmiCmd::FMI_CTOS_ER_QUERY_AUTO_KILL_VIP, op, None, None, std::move(data), Format("4682 {{{0}}} {1}", op, note));
}

void ZelkAutoKill::Permit(const std::string& reason, bool noPearl)
{
    Running = true;
    Pending = false;
    RunningWithoutPearl = noPearl;
    Starts++;
    _runScene = Link.Scene;
    _runPos = Link.SelfPos();
    Ev("izin: " + reason);
    Permitted.Raise(reason);
}

void ZelkAutoKill::EndRun(const Refusal& reason, bool sendEnd)
{
    // Makes a second call do nothing: OnReply may end the run for spent pearls and again for the
    // lost permission, and only the first is reported.
    if (!Running && !Pending)
        return;
    // Cleared before the event, so a listener of Stopped already finds the hunt off.
    Running = Pending = RunningWithoutPearl = false;
    if (sendEnd)
        Request(AutoKillOp::End, "bitir");
    Ev("kapandı: " + reason.Why());
    // The text is looked up by the reason up to the first bracket, so "sunucu izni kalktı (para2 =
    // 0)" is found as "sunucu izni kalktı". A reason without a bracket stays whole.
    if (reason.NeedsTelling())
        Tell(Source, Refusal(HuntHasEnded + reason.Why().substr(0, reason.Why().find(" ("))));    // without the numbers
    Stopped.Raise(reason.Why());
}

void ZelkAutoKill::Tick(double now)
{
    if (Running && Link.InWorld)
        _runPos = Link.SelfPos();
    if (!Pending || now - _pendingSince <= StartReplyTimeout)
        return;
    // Silence is read by the last reply: if that one allowed hunting the run begins, otherwise the
    // start is dropped and Denied gets -1, without an End request. With the default timeout, a
    // start pending since 100 is settled just after 104.
    if (ServerAllows)
        return Permit("sunucu yanıt vermedi (orijinal istemci gibi döngü çalışır; sunucu süre saymıyor)");
    Pending = false;
    Ev("{3} yanıtsız ve son 13833 izin vermiyor → başlamadı", true);
    const char* const why = "sunucu yanıt vermedi";
    Tell(Source, Refusal(HuntHasEnded + why));
    Denied.Raise(-1, why);
}

// ---- what the server says

void ZelkAutoKill::OnEvent(const Net::NetEvent& e)
{
    if (const auto* const room = e.As<Net::EnterRoomEvent>())
        OnEnterRoom(room->Info);
    else if (const auto* m = Is(e, FmiCmd::FMI_STOC_QUERY_AUTO_KILL_VIP_RETURN))
        OnReply(*m);
    else if ((m = Is(e, FmiCmd::FMI_STOC_GET_USER_VIP_LEVEL)) && m->Data.size() >= 4)
        VipLevel = ArchiveReader(m->Data).I32();
    else if ((m = Is(e, FmiCmd::FMI_STOC_GET_USER_VIP_ENDTIME)) && m->Data.size() >= 8)
        VipEndUnix = ArchiveReader(m->Data).U64();
    else if (const auto* const raw = e.As<Net::RawGameEvent>())
        OnService(raw->Msg);
}

void ZelkAutoKill::OnEnteredWorld()
{
    // The flag changes only when the automatic query is on, and OnLeftWorld clears it, so each
    // login asks once.
    if (AutoQueryOnEnter && !std::exchange(_queried, true))
        Request(AutoKillOp::Query, "girişte ayarı sor");
}

void ZelkAutoKill::OnLeftWorld()
{
    _queried = ServerAllows = false;
    Settings.reset();
    LastReturn.reset();
    PearlLeftSeconds = PearlSecondsPerPearl = VipLevel = -1;
    AdvanceSeconds = 0;
    VipEndUnix = 0;
    // Comes last so that listeners of Stopped see the cleared values. No End request is sent since
    // the world is already left.
    EndRun(Refusal::Told("oyundan çıkıldı"), /*sendEnd*/ false);
}

void ZelkAutoKill::OnEnterRoom(const EnterRoomInfo& room)
{
    // _runPos holds the position from the last tick or the start. A start that is only pending
    // does not survive a room entry, since Running is required.
    if (KeepOnEnterRoom(Running, _runScene, room.Scene.Phy(), Wants(PisAutoRelive), _runPos, {room.PlayerX, room.PlayerZ},
                        AttackRange()))
        Ev(Format("aynı sahnede yeniden giriş (diriliş): av sürüyor ({0:0.#}, {1:0.#})", room.PlayerX, room.PlayerZ));
    else
        EndRun("sahne değişti");
}

void ZelkAutoKill::OnReply(const SPackMessage& m)
{
    const AutoKillVipReturn reply = *(LastReturn = AutoKillMessages::ParseVipReturn(m));
    const bool hasTimes = m.Data.size() >= AutoKillMessages::TimesSize, noPearl = reply.PearlSeconds == 0;
    // A forbidden reply reuses the IsVip field for a signed error code, so it must leave before
    // that field is read as permission below.
    if (reply.Type == AutoKillReturn::SceneForbidden)
        return OnForbidden(int16_t(reply.IsVip));
    // A purchase reply goes on below, so the new remaining time is taken over as well.
    if (reply.Type == AutoKillReturn::GmTime)
        OnBought(hasTimes ? int32_t(reply.Result) : -1);
    ServerAllows = reply.IsVip != 0;
    if (hasTimes) {
        PearlLeftSeconds = reply.LeftSeconds;
        AdvanceSeconds = reply.AdvanceSeconds;
    }
    // Neither zero, which marks a hunt without pearls, nor None may overwrite the last known
    // length of a pearl.
    if (!noPearl && reply.PearlSeconds != None)
        PearlSecondsPerPearl = reply.PearlSeconds;
    Ev(reply.ToString());

    // Started and NewPearl open a run only while one is pending; during a run they just refresh
    // the times, and after a timeout or a stop they cannot revive it.
    if (reply.Type == AutoKillReturn::Query)
        OnSettings(m);
    else if (reply.Type == AutoKillReturn::PearlOut)
        EndRun("inci bitti");
    else if (reply.Type == AutoKillReturn::Started && Pending)
        Permit(Format("13833 {{1}} başladı{0}, kalan {1} sn", noPearl ? " (VIP: inci harcanmaz)" : "", reply.LeftSeconds),
               noPearl);
    else if (reply.Type == AutoKillReturn::NewPearl && Pending)
        Permit(Format("13833 {{5}} inci harcandı, kalan {0} sn", reply.LeftSeconds), noPearl);
    if (!ServerAllows)
        EndRun("sunucu izni kalktı (para2 = 0)");
    TimeChanged.Raise();
}

void ZelkAutoKill::OnForbidden(int32_t code)
{
    LastDeniedError = code;
    Denials++;
    Ev(Format("13833 {{8, {0}}} {1}", code, DeniedLog(code)));
    Denied.Raise(code, DeniedText(code));
    EndRun(DeniedLog(code));
}

void ZelkAutoKill::OnBought(int32_t result)
{
    Ev(Format("13833 {{7}} süre satın alma sonucu {0}", result));
    UI::ZelkNoticeOut::Show(Kind::Floating, Source, BuyResultText(result),
                            UI::ZelkNotice::Key(BuyResultTextId(result), "I.OTOAV.VIP"));    // on any connection
    BuyResult.Raise(result, BuyResultText(result));
}

}
