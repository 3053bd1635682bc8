/*
 * Plays a fight between two accounts on a live server: A is the client under test, B a second
 * connection driven through peer. PkTest runs the steps in a fixed order, since each builds on the
 * state the one before it left: A waits in the city in peace mode, B joins it, both try the PK
 * modes, B kills A outside the safe zone, and B's crime value has to outlast a relog. A typical
 * step sends a command from one side and then waits until the other side's state shows it. A finds
 * B by the name in _bName.
 */
#include "SelfTests/Gameplay/ZelkK7AutoTest.h"

#include "Base/Clock.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Text/Markup.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkAvatar.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Vec2;
using Engine::Routine;
using Engine::Seconds;
namespace PkMode = Game::PkMode;

namespace {

constexpr int32_t City = 1, FighterLevel = 40;
constexpr uint8_t Guardian = 9;    // B's profession
// B's .tp texts repeat these numbers by hand: 603.5 682.5 is (2, 1) off SafePlace and 631.5 603 is
// (1.5, 1) off OpenPlace, so moving a place means editing those as well.
constexpr Vec2 SafePlace{601.5f, 681.5f}, OpenPlace{630, 602};
constexpr uint32_t PeaceLockedText = 9497;

const Game::ZelkK7Logic::PkConfig& Rules() { return Game::ZelkK7Logic::Pk(); }

}

Routine ZelkK7AutoTest::PkTest()
{
    BeginPart("pk", "PK");
    const Seat b = Seat::Parse(Engine::Application::Argument("-zelkK7B", Format("{0}:2", Accounts[1])));
    co_await PrepareA();
    co_await PrepareB(b);
    // PrepareB has recorded the failure by the time it comes back without B in the world, and no
    // later step works without B.
    if (!peer->InWorld())
        co_return;
    co_await Meet();
    co_await SwitchModes();
    co_await AttackInSafeZone();
    co_await KillOutside();
    co_await CheckRedName();
    // If the kill worked, A is still dead here and only watches B ride; the revive comes
    // afterwards.
    if (const Avatar other = FindOther(_bName))
        co_await OtherRide(other, other->crid);

    client->combat->RequestRelive(1);
    co_await WaitFor([this] { return !client->combat->Dead(); }, 15, "A dirildi");
    co_await Seconds(1);
    // CheckReturn puts B beside A, so A has to be alive and back in the city first.
    co_await Goto(City);
    co_await CheckReturn();
    co_await TidyUp();
    EndPart();
}

// ---- both come to the city

Routine ZelkK7AutoTest::PrepareA()
{
    co_await GetDown();
    co_await Goto(City);
    // The table may ask for more than 40: a minLevel of 45 brings A to 45.
    co_await EnsureLevel(std::max(FighterLevel, int32_t(Rules().minLevel)));
    Chat(".pk set 0");
    co_await Seconds(0.8);
    // The ordinary switch is tried only if the command left A in another mode.
    if (pk->SelfMode() != PkMode::Peace) {
        Try(pk->SetMode(PkMode::Peace));
        co_await Seconds(1);
    }
    co_await Tp(SafePlace);
    // The state is optional. Comparing with true makes an unknown answer fail, and Tell prints it
    // as an empty text.
    Check(pk->InSafeZone() == true, "A güvenli alanda (Jiangdu doğum): " + Tell(pk->InSafeZone()));
}

// The seat is taken by value so that the coroutine owns it across its waits; the lambda below
// refers to it.
Routine ZelkK7AutoTest::PrepareB(Seat seat)
{
    peer = std::make_unique<OtherPlayer>(*this, seat);
    co_await PeerReachesMenu();
    if (peer->Phase != Net::NetPhase::CharSelect)
        co_return;
    // Looks the slot up afresh on each call, because Chars changes once a character has been
    // created.
    const auto character = [&] { return FindSlot(peer->Chars, seat.Slot); };
    if (!character())
        Step(Format("B yuva {0} boş → 'U16PkB' (meslek 9) oluştur", seat.Slot));
    // The second name gets its turn only when 15 seconds with the first left the slot still empty,
    // for example because that name is taken.
    for (const char* const name : {"U16PkB", "U16PkB2"}) {
        if (character())
            break;
        peer->Create(name, seat.Slot, Guardian);
        co_await Await([&] { return character() != nullptr; }, 15);
    }
    if (!character())
        co_return Fail("B karakteri yok");
    // From here on this name ties the two sides together: BCrid() searches by it, and KillOutside
    // compares the killer with it.
    _bName = character()->Info.CharacterName;
    Step(Format("B: '{0}' meslek {1} sv {2}", _bName, character()->Info.Profession, character()->Info.Level));
    co_await peer->EnterWorld();
    co_await PeerWait([this] { return peer->NormalErid() != -1; }, 10, "B beceri listesi", Soft);
    if (!peer->InWorld())
        Fail("B oyuna giremedi");
}

// Keeps trying to log in for about 90 seconds. Only a Failed phase leads to a pause and a new
// Connect; in other phases the loop just lets frames pass until the character list is there.
Routine ZelkK7AutoTest::PeerReachesMenu()
{
    constexpr double longest = 90, pause = 15;    // a server keeps a lost connection's account busy for a while
    peer->Connect();
    for (const Base::Clock::Stopwatch watch; peer->Phase != Net::NetPhase::CharSelect && watch.Elapsed() < longest;
         co_await Engine::NextFrame()) {
        // continue still runs the loop's co_await NextFrame(), which is what gives a login in
        // progress the time to go on.
        if (peer->Phase != Net::NetPhase::Failed)
            continue;
        Step("B giriş başarısız (" + peer->Detail + ") → 15 sn");
        co_await Seconds(pause);
        peer->Connect();
    }
    co_await Seconds(1);
    if (peer->Phase != Net::NetPhase::CharSelect)
        Fail("B (" + peer->user + ") karakter listesi gelmedi: " + peer->Detail);
}

// Brings B to A, who already stands at SafePlace, and waits until each side sees the other, as the
// later steps need the CRIDs from both views.
Routine ZelkK7AutoTest::Meet()
{
    if (peer->Scene != City) {
        peer->Chat(".goto 1");
        co_await PeerWait([this] { return peer->Scene == City && peer->InWorld(); }, 60, "B sahne 1");
    }
    if (peer->Level < FighterLevel) {
        // The command takes the levels to add, not the level to reach: B at 12 gets ".lv 28".
        peer->Chat(Format(".lv {0}", FighterLevel - peer->Level));
        co_await PeerWait([this] { return peer->Level >= FighterLevel; }, 10, "B seviye 40");
    }
    peer->Chat(".pk set 0");
    co_await Seconds(0.6);
    peer->Chat(".tp 603.5 682.5");
    // The first placement is enough here. KillOutside has to compare with an earlier count,
    // because SetPos is above zero by then.
    co_await PeerWait([this] { return peer->SetPos > 0; }, 6, "B .tp");

    const std::string aName = client->Self->displayName;
    co_await WaitFor([this] { return BCrid() != 0; }, 12, "A, B'yi görüyor (CREATE_OBJ)");
    co_await PeerWait([&] { return peer->FindPlayer(aName) != 0; }, 12, "B, A'yı görüyor");
    Step(Format("A CRID {0}, B CRID {1} (B'nin gördüğü A: {2})", client->Self->crid, BCrid(), peer->FindPlayer(aName)));
}

// ---- peace and war

Routine ZelkK7AutoTest::SwitchModes()
{
    const uint32_t aCrid = client->Self->crid;
    uint16_t lastMode = 0;
    // The handler writes to a local by reference, so the subscription must not outlive this
    // routine. lastMode is only reported; the verdict rests on SelfMode().
    const Base::Subscription heard = pk->ModeChanged.Subscribe([&](uint32_t crid, uint16_t, uint16_t mode) {
        if (crid == aCrid)
            lastMode = mode;
    });
    // Read before the request, so that the wait accepts only an update that came after it.
    int32_t updates = pk->ModeUpdates;
    std::string why;
    const bool isAsked = Taken(pk->SetMode(PkMode::Everybody), why);
    Check(isAsked, "A kip → herkes (4357 {2}) " + why);
    co_await WaitFor([&] { return pk->ModeUpdates > updates && pk->SelfMode() == PkMode::Everybody; }, 5, "12109 {86 = 2} (A)");
    const auto bKnows = [this] {
        const auto* const state = peer->Pk.Find(peer->FindPlayer(client->Self->displayName));
        return state && state->Mode == PkMode::Everybody;
    };
    co_await PeerWait(bKnows, 5, "B, A'nın kipini 2 gördü");
    co_await Shot("nuvar_k7_pk_kip.png");

    updates = pk->ModeUpdates;
    const std::string_view marker = "&001";    // stands for the seconds that are left
    const std::string locked = UI::ZelkNoticeOut::T(PeaceLockedText);
    // The number in the notice varies, so only the text behind the marker is compared: "Wait &001
    // s" leaves " s". Without a marker the first three characters are skipped, and min() keeps
    // substr within a shorter text.
    const size_t at = locked.find(marker);
    const std::string ending = locked.substr(std::min(at == locked.npos ? 3 : at + marker.size(), locked.size()));
    const bool isRefused = !Taken(pk->SetMode(PkMode::Peace), why);
    // An empty notice has to be ruled out, because ends_with("") holds for every text.
    Check(isRefused && !locked.empty() && pk->LastRejectText().ends_with(ending),
          "180 sn içinde barışa dönüş reddi 9497 (" + why + ")");
    Chat(".pk set 0");
    co_await WaitFor([&] { return pk->ModeUpdates > updates && pk->SelfMode() == PkMode::Peace; }, 5,
                     "12109 {86 = 1} (GM .pk set 0)");
    Check(pk->SelfMode() == PkMode::Peace, Format("A barışta (son olay kipi {0})", lastMode));

    peer->Send(Net::CmdPkSwitch{PkMode::Everybody});
    co_await WaitFor([this] { return pk->ModeOf(BCrid()) == PkMode::Everybody; }, 5,
                     "A, B'nin kipini 2 gördü (ad levhasında PK işareti)");
    const std::string label = pk->LabelTextOf(BCrid()).value_or("");
    Check(Base::Contains(label, "[PK]"), "B'nin levhasında PK işareti: " + label);
}

// B is in Everybody mode by now, so peace mode can't be the reason for the refusal. Both signs are
// needed: a new reject on B's side and no loss of health on A's, with 0.01 left for rounding.
Routine ZelkK7AutoTest::AttackInSafeZone()
{
    const int32_t rejects = peer->Rejects;
    const float hp = client->combat->Hp;
    co_await peer->Strike(client->Self->crid, Here());
    co_await PeerWait([&] { return peer->Rejects > rejects; }, 4, "güvenli alanda saldırı reddi (13561)", Soft);
    Check(peer->Rejects > rejects && client->combat->Hp >= hp - 0.01f,
          Format("güvenli alan: B'nin saldırısı reddedildi ({0}), A HP {1:0.#}", peer->Rejects - rejects, client->combat->Hp));
}

Routine ZelkK7AutoTest::KillOutside()
{
    constexpr int32_t mostAttacks = 6, byOwnCharacter = 2;
    const auto combat = client->combat;
    co_await Tp(OpenPlace);
    const int32_t placed = peer->SetPos;
    peer->Chat(".tp 631.5 603");
    co_await PeerWait([&] { return peer->SetPos > placed; }, 6, "B .tp (630, 602)");
    co_await WaitFor([this] { return pk->InSafeZone() == false; }, 3, "A güvenli alan dışında", Soft);
    Check(pk->InSafeZone() == false, "A güvenli alan dışında (630, 602): " + Tell(pk->InSafeZone()));
    co_await WaitFor([this] { return BCrid() != 0; }, 8, "A, B'yi görüyor (630, 602)");
    // A's health is set by command before the fight, so that the kill doesn't depend on B's
    // strength.
    Chat(".pk hp 1");
    co_await Seconds(1);
    Step(Format("A HP {0:0.#}/{1:0.#}", combat->Hp, combat->MaxHp));

    const int32_t deaths = combat->Deaths, messages = pk->KillMessages;
    // Each strike aims at A's place of that moment and gets up to 2.5 seconds to show a death, so
    // the waits add up to at most 15 seconds.
    for (int32_t attack = 0; attack < mostAttacks && !combat->Dead(); attack++) {
        co_await peer->Strike(client->Self->crid, Here());
        co_await WaitFor([&] { return combat->Dead(); }, 2.5, "A öldü", Soft);
    }
    Check(combat->Dead() && combat->Deaths > deaths, Format("A öldü (NUCL_DEATH; B'nin saldırısı {0} kabul)", peer->UseAcks));
    // LastKiller may still hold B's name from an earlier death, so the message count has to rise
    // too.
    co_await WaitFor([&] { return pk->KillMessages > messages && pk->LastKiller == _bName; }, 5, "13702 {1} katil adı");
    Check(pk->LastKiller == _bName, "A: '" + pk->LastKiller.value_or("") + "' seni öldürdü");
    co_await PeerWait([&] { return std::ranges::count(peer->Kills, byOwnCharacter, &Net::PlayerKilledEvent::Kind) > 0; }, 5,
                      "B: 13702 {2}");
}

Routine ZelkK7AutoTest::CheckRedName()
{
    co_await WaitFor([this] { return pk->TierOf(BCrid()) > 0; }, 5, "B'nin suç değeri A'da (12109 {87})");
    const float value = pk->ValueOf(BCrid()), expected = Rules().pointPerPk + 30;
    const int32_t tier = pk->TierOf(BCrid());
    Check(tier >= 1 && value >= Rules().L(1),
          Format("B kırmızı ad: suç {0:0.#} (kademe {1}, renk #{2}); levha {3}", value, tier,
                 Engine::Ui::Markup::Hex(pk->NameColorOf(BCrid())), pk->LabelTextOf(BCrid()).value_or("")));
    // With a pointPerPk of 100 the expected value is 130. A B with older kills may have more and
    // passes through the second condition.
    Check(std::abs(value - expected) < 1 || value > Rules().L(1),
          Format("suç değeri {0:0.#} (beklenen PKPointPerPK + 30 = {1:0})", value, expected));
    _part.Set("killer", pk->LastKiller.value_or("")).Set("bValue", F(value, 1)).Set("bTier", tier);

    const Avatar other = FindOther(_bName);
    // Without B both points are the same, and FrameOn shows A alone.
    FrameOn(Here(), other ? other->Pos2() : Here());
    co_await Seconds(0.8);
    co_await Shot("nuvar_k7_pk_olum.png");
}

/// B goes out and comes back as red as it left.
Routine ZelkK7AutoTest::CheckReturn()
{
    co_await peer->Relog();
    const auto init = peer->SelfInit;
    Check(init && init->PkValue >= Rules().L(1) && init->PkType == PkMode::Everybody,
          Format("yeniden girişte kalıcı: B init suç {0} kip {1}", init ? Format("{0:0.#}", init->PkValue) : "",
                 init ? Format("{0}", init->PkType) : ""));
    // -1 and 0 mark in the report that no init came.
    _part.Set("persistValue", F(init ? init->PkValue : -1, 1)).Set("persistMode", init ? int32_t(init->PkType) : 0);
    // In another scene A can't see B; what was to persist has been checked by now.
    if (peer->Scene != City)
        co_return;

    // A at (601.5, 681.5) gives ".tp 603.5 682.5".
    peer->Chat(Format(".tp {0:0.0} {1:0.0}", Here().X + 2, Here().Y + 1));
    co_await WaitFor([this] { return BCrid() != 0; }, 12, "A, yeniden giren B'yi görüyor");
    const Avatar other = FindOther(_bName);
    if (!other)
        co_return;
    Check(pk->TierOf(other->crid) > 0, Format("yeniden girişte A'nın ekranında B kırmızı (init kademesi {0}): {1}",
                                              pk->TierOf(other->crid), pk->LabelTextOf(other->crid).value_or("")));
    FrameOn(Here(), other->Pos2());
    co_await Seconds(0.6);
    co_await Shot("nuvar_k7_pk_kirmizi.png");
}

// The commands need B still connected, so they come before Leave. DismissPeer then keeps B's log
// and destroys the peer, which must not be used after that.
Routine ZelkK7AutoTest::TidyUp()
{
    peer->Chat(".pk set 0");
    peer->Chat(".tp 601.5 681.5");
    co_await Seconds(1.5);
    peer->Send(Net::CmdPkSwitch{PkMode::Peace});
    co_await Seconds(1);
    peer->Leave();
    co_await Seconds(1);
    DismissPeer();
    co_await Tp(SafePlace);
}

// ---- helpers

/// From the side, so that neither hides the other.
void ZelkK7AutoTest::FrameOn(Vec2 a, Vec2 b)
{
    // Two metres apart give 1.6 * 2 + 6 = 9.2; the limits 7 and 14 take over below 0.625 and above
    // 5 metres. Under 0.1 the direction from a to b means nothing, so the turn is 0.
    const float apart = (b - a).Length();
    const float turn = apart > 0.1f ? Degrees(b - a) - client->Self->DirDeg() : 0;
    Frame(std::clamp(1.6f * apart + 6, 7.0f, 14.0f), 26, turn + 90);
}

// Asked anew each time, so the answer follows B out of sight and through the relog. Wait for a
// value other than 0 before relying on it.
uint32_t ZelkK7AutoTest::BCrid() const
{
    const Avatar other = FindOther(_bName);
    return other ? other->crid : 0;
}

}
