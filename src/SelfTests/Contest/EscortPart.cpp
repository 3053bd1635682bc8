/*
 * Takes two accounts through escorting a cart: A hires one for a team and brings it to its goal,
 * then A guards a guild's cart while B robs it. Server notices reach the escort module, which
 * publishes a status; News collects these, and Told compares them with the text of the escort box.
 * Play first checks formats and the module without the server, then runs the live steps and
 * restores character, money and scene. B may change to a second character on the way, so his slot
 * and name are noted before anything else happens to him.
 */
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Features/Activity/ZelkEscort.h"
#include "Features/Social/ZelkGuild.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "SelfTests/Contest/ContestPart.h"
#include "SelfTests/Crafts/LoneModule.h"
#include "SelfTests/Records.h"
#include "UI/Activity/ZelkEscortUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Escort::CartPtr;
using Escort::ZelkEscort;
using Escort::ZelkEscortKind;
using Escort::ZelkEscortStatus;
using Protocol::Game::Profession;

namespace {

constexpr uint32_t EsKahya = 30309, TeamCart = 90281, CorpsCart = 90030;
constexpr int32_t TeamTask = 3876, Delivered = 10, BothLevel = 40;
constexpr auto Warrior = Profession::NanWuJiang;
constexpr Base::Vec2 EsKahyaPos{233, 330}, EsFight{630, 602};
constexpr uint32_t TeamArrived = 12876, CorpsRobbed = 12875, CorpsOwnerFar = 71499, CorpsOwnerBack = 4492, WasStruck = 12880,
                   GoesOn = 12881;

/// What the server tells of a cart, and the state that the escort's box then names.
struct CartTold {
    uint32_t Text;
    int32_t Code;
    const char* State;
};
// Text and code must arrive as a pair, and the state is looked for inside the box's text. For
// 12875 that means code 2 and "araba soyuldu".
constexpr CartTold CartNews[] = {{TeamArrived, 1, "araba vardı"},       {CorpsRobbed, 2, "araba soyuldu"},
                                 {CorpsOwnerFar, 3, "sahip uzaklaştı"}, {CorpsOwnerBack, 5, "sahip geri geldi"},
                                 {WasStruck, 6, "araba vuruluyor"},     {GoesOn, 7, "araba yola devam ediyor"}};

// The result of the search is not tested, so pass only texts listed in CartNews.
const CartTold& ToldOf(uint32_t text) { return *std::ranges::find(CartNews, text, &CartTold::Text); }

/// The leader of a team hires a cart at the steward and brings it to its goal. Then B robs one of A's guild.
class EscortTest final : public ContestPart {
    Routine Play() override;
    void EscortUnit();
    void CartAlone();
    Routine Hire();
    Routine Talk(Npc steward);
    Routine Arrive();
    Routine Guard();
    Routine Rob(CartPtr cart);
    Routine Strike(CartPtr cart);
    Routine EsCartPos(CartPtr cart);    // into _place: where the server has it
    // EsCartPos returns its answer here, as a Routine carries no value; Strike reads it right
    // after.
    Vec2 _place;

    Routine PlayAs(int32_t slot, std::string name);    // B; makes a warrior of that name where there is none
    Routine SendWarrior();
    // Counts as a warrior while B's own data has not arrived, so Rob does not change characters on
    // missing data.
    Profession ProfessionOfB() const { return PB->SelfInit ? PB->SelfInit->Profession : Warrior; }
    bool _switched = false;    // to his warrior
    std::string _diag;         // what has become of his first blows

    /// What a module has been told since this was made.
    class News {
    public:
        // The handler keeps a pointer to this object, so a News must stay where it was built; the
        // routines here hold it as a local and pass its address.
        explicit News(ZelkEscort& module)
            : _heard(module.Status.Subscribe(
                  [this](const ZelkEscortStatus& status) { _told.emplace_back(status.TextId, int32_t(status.Code)); }))
        {}
        // A known text with the wrong code does not count as heard.
        bool Has(uint32_t text) const { return std::ranges::count(_told, std::pair(text, ToldOf(text).Code)) > 0; }

    private:
        std::vector<std::pair<uint32_t, int32_t>> _told;    // texts and codes
        // Declared after the list, so it is destroyed first and no status can reach a list that is
        // already gone.
        Base::Subscription _heard;
    };
    Routine Told(const News* news, uint32_t text, std::string_view flag, std::string what, double timeout = 10);

    /// What has become of B's blows since this was made.
    class Blows {
    public:
        Blows(OtherPlayer& by, uint32_t target)
            : _by(by), _heard(by.EventSeen.Subscribe([this, target](const Net::NetEvent& event) {
                  const auto* const damage = event.As<Net::DamageEvent>();
                  // Damage to other targets, or done by others to this cart, is left out; the
                  // numbers shall explain B's blows alone.
                  if (damage && damage->TargetCrid == target && damage->Info.AttackerCrid == _by.SelfCrid)
                      _damage.push_back(Format("{0:0.#}/behit {1}", damage->Info.Value, int32_t(damage->Info.BeHitState)));
              }))
        {}
        std::string ToString() const
        {
            // Counters of B run on through the test, so the values at the start are taken off: 12
            // then and 15 now means 3 accepted blows.
            return Format("kabul {0}, ret (13561) {1}, hasar [{2}]", _by.UseAcks - _acks, _by.Rejects - _rejects,
                          Base::Join(_damage, "; "));
        }

    private:
        // Has to stand before the counters, whose initial values are read through it. The
        // subscription comes last, so that it ends before the things its handler uses.
        OtherPlayer& _by;
        const int32_t _acks = _by.UseAcks, _rejects = _by.Rejects;
        std::vector<std::string> _damage;
        Base::Subscription _heard;
    };
    Routine StrikeUntilItStops(CartPtr cart, const News* news);

    ZelkEscort& A() const { return *SA->Escort; }
    ZelkEscort& B() const { return *SB->Escort; }
};

const SocialPart::Entry<EscortTest> escortTest("eskort");

Routine EscortTest::Play()
{
    co_await Begin([this] { EscortUnit(); }, ".eskort", "ESKORT");
    const int32_t home = client->SceneId;
    const int64_t freeA = ItemsOf(nullptr).FreeMoney, freeB = ItemsOf(PB).FreeMoney;
    // SendWarrior changes the slot; these two values are what Play needs to bring the first
    // character back.
    const int32_t slotOfB = PB->Slot;
    const std::string nameOfB = NameB();
    co_await EnsureLevel(BothLevel);
    co_await PB->EnsureLevel(BothLevel);
    // Sent by each account for itself. A task 3876 left from an earlier run would satisfy the
    // waits in Hire before anything was hired.
    for (const char* const command : {".eskort sil", ".mtaskdel 3876", ".serbestpara 5000", ".pk set 0", ".fbteam off"}) {
        Chat(command);
        PB->Command(command);
    }
    co_await Together(1, EsKahyaPos + Vec2{2, 0});
    co_await WaitFor([this] { return SA->Link.Players.Has(PB->SelfCrid); }, 10, "B kâhyanın yanında görüldü");
    co_await Hire();
    // Hire may end without a cart. The guild part still runs then, because Guard makes a cart of
    // its own.
    if (A().CartOf(TeamCart))
        co_await Arrive();
    Chat(".fbteam off");
    co_await Seconds(1.5);
    // Takes back the day and hour that Hire set; the closing commands do it again.
    Chat(".eskort gun gercek");
    Chat(".eskort saat gercek");
    co_await Guard();
    // Sent before a possible change of character, since it applies to the one who did the
    // striking, for whom StrikeUntilItStops had sent 2.
    PB->Send(Net::CmdPkSwitch{1});
    if (PB->Slot != slotOfB) {
        // The warrior clears his own escort before he leaves; the commands below are then spoken
        // by the first character.
        PB->Command(".eskort sil");
        co_await PlayAs(slotOfB, nameOfB);
        Check(PB->InWorld() && NameB() == nameOfB, "B ana karakterine döndü ('" + NameB() + "')");
    }
    json.Set("switched", _switched).Set("diag", _diag);
    for (const char* const command : {".eskort sil", ".eskort gun gercek", ".eskort saat gercek", ".mtaskdel 3876"}) {
        Chat(command);
        PB->Command(command);
    }
    // Comes after the change back, so that B's purse is again the one whose amount was noted.
    co_await EcoMoney(nullptr, freeA);
    co_await EcoMoney(PB, freeB);
    co_await Goto(home);
    Check(ItemsOf(nullptr).FreeMoney == freeA && ItemsOf(PB).FreeMoney == freeB,
          Format("serbest para geri: A {0} (önce {1}), B {2} (önce {3})", ItemsOf(nullptr).FreeMoney, freeA,
                 ItemsOf(PB).FreeMoney, freeB));
}

// ---- without the server

void EscortTest::EscortUnit()
{
    CartAlone();
    // 125 seconds are 2 minutes and 5 seconds. Zero is expected to give second 1, so the display
    // does not show 0:00.
    const std::pair<int32_t, int32_t> later = {2, 5}, now = {0, 1};
    Check(ZelkEscort::TimeParts(125) == later && ZelkEscort::TimeParts(0) == now
              && ZelkEscort::FormatName("&name'e ait kervan (&time)", "Ada", "2:05") == "Ada'e ait kervan (2:05)",
          "süre parçaları (RefreshTaskName) ve &name/&time yerleştirme");
    // Tries the edges: 3876 opens the first range, 3930 closes the second, and 3881 lies just past
    // the first.
    Check(ZelkEscort::IsHireTeamTask(3876) && ZelkEscort::IsHireTeamTask(3930) && !ZelkEscort::IsHireTeamTask(3881)
              && ZelkEscort::KindOf(CorpsCart) == ZelkEscortKind::Corps,
          "IsHireTeamTask 3876–3880 / 3911–3930; araba türleri");
}

/// A cart comes into view, is struck, waits for its owner, and is gone.
void EscortTest::CartAlone()
{
    using namespace Protocol::Game;
    // 1800000 ms are 1800 seconds; the module check below asks for more than 1798, which leaves a
    // moment for the test itself.
    constexpr uint32_t crid = 777, hirer = 4242, leaveMs = 1'800'000;
    MonsterInitData made;
    made.ObjType = ErActorType::TaskGuard;
    made.HirerCrid = hirer;
    made.HostName = "Ada";
    made.TaskLeaveTime = leaveMs;
    made.PosX = 10;
    made.PosZ = 20;
    ArchiveWriter writer;
    made.Write(writer);
    const std::string bytes = std::move(writer).ToArray();
    // The module is later fed this copy, not the one that was written, so its check rests on the
    // round trip as well.
    const auto read = std::make_shared<MonsterInitData>();
    ArchiveReader reader(bytes);
    read->Read(reader);
    Check(read->ObjType == ErActorType::TaskGuard && read->HirerCrid == hirer && read->HostName == "Ada"
              && read->TaskLeaveTime == leaveMs,
          Format("tip 9 init gidiş-dönüş: tip {0}, sahip {1} '{2}', kalan {3} ms", int32_t(read->ObjType), read->HirerCrid,
                 read->HostName, read->TaskLeaveTime));

    LoneModule<ZelkEscort> escort("eskort-birim");
    escort.Link.Feed(Net::NpcObjectEvent{.Payload = {.Crid = crid, .ExcelId = TeamCart}, .Init = read});
    const CartPtr cart = escort.It.CartOf(TeamCart);
    Check(cart && cart->Kind() == ZelkEscortKind::Team && cart->HostName == "Ada" && cart->RemainingSeconds() > 1798,
          "modül: " + (cart ? cart->ToString() : "yok"));
    // Sent in this order because the statuses are compared by position. The second must name the
    // guild kind although the only cart in view is a team's, so the kind has to follow from the
    // text.
    for (const uint32_t text : {WasStruck, CorpsOwnerFar})
        escort.Say({FmiCmd::FMI_STOC_ITEM_ROLLMSG, 0, NoPara, NoPara, ArchiveExtensions::Pack(text)});
    const auto& told = escort.It.Statuses;
    std::vector<std::string> texts;
    for (const ZelkEscortStatus& status : told)
        texts.push_back(status.ToString());
    Check(told.size() == 2 && told[0].Code == ZelkEscort::Attacked && told[1].Code == ZelkEscort::OwnerFar
              && told[1].Kind == ZelkEscortKind::Corps,
          "13372 → sonuç kodu: " + Base::Join(texts, "; "));
    escort.Link.Feed(Net::ObjRemovedEvent{.Crid = crid});
    // A removed cart is no longer found by its kind of id but stays in the map, marked. Holders of
    // a CartPtr can therefore still ask about it, as Rob does at its end.
    Check(!escort.It.CartOf(TeamCart) && escort.It.Carts.contains(crid) && escort.It.Carts.at(crid)->Removed,
          "ObjRemoved → araba kayboldu");
}

// ---- a team's cart

Routine EscortTest::Hire()
{
    co_await Gm(".fbteam " + NameB(), "takım kuruldu");
    co_await Gm(".eskort gun 3", "荣誉押镖 0");
    Check(reply.ends_with("荣誉押镖 0"), ".eskort gun 3 → '" + reply + "' (takım eskortu günü)");
    co_await Gm(".eskort saat 12:00", "ESKORT");
    Step(".eskort saat 12:00 → '" + reply + "'");
    // Looks anew on each call, so it can serve as a wait condition; an empty Npc means that he is
    // not in view.
    const auto steward = [this] {
        const auto npcs = Npcs();
        const auto found = std::ranges::find_if(npcs, [](const Npc& npc) { return npc->excelId == EsKahya; });
        return found == npcs.end() ? Npc() : *found;
    };
    co_await WaitFor([&] { return bool(steward()); }, 8, "kâhya (30309) görüş alanında");
    // With no steward there is no cart either, and Play then passes over Arrive.
    if (!steward())
        co_return;
    co_await Talk(steward());
    // Task and cart are waited for separately, first at A and then both at B, since neither tells
    // that the other has come.
    co_await WaitFor([this] { return A().TeamTasks.contains(TeamTask); }, 5, "13364 görev 3876");
    co_await WaitFor([this] { return A().CartOf(TeamCart) != nullptr; }, 5, "araba 90281 CREATE_OBJ");
    co_await PeerWait([this] { return B().CartOf(TeamCart) && B().TeamTasks.contains(TeamTask); }, 8,
                      "B arabayı ve görevi gördü");
    Mark("dialog", A().TeamTasks.contains(TeamTask),
         Format("diyalog → takım eskortu görevi 3876 (değer {0})",
                A().TeamTasks.contains(TeamTask) ? A().TeamTasks.at(TeamTask) : -1));
    // Both clients see one cart with A's name on it, but Mine must be true for A and false for B.
    const CartPtr mine = A().CartOf(TeamCart), theirs = B().CartOf(TeamCart);
    Mark("cart",
         mine && mine->Mine && mine->HostName == NameA() && mine->Kind() == ZelkEscortKind::Team
             && std::abs(mine->RemainingSeconds() - 1800) < 20,
         Format("araba: {0} (sahip A '{1}', kalan ≈ 1800 sn)", mine ? mine->ToString() : "yok", NameA()));
    Mark("peer", theirs && !theirs->Mine && theirs->HostName == NameA() && B().TeamTasks.contains(TeamTask),
         Format("B: {0}; görev 3876 {1}", theirs ? theirs->ToString() : "yok", B().TeamTasks.contains(TeamTask) ? "var" : "yok"));
    co_await Gm(".eskort", "ESKORT 1 araba: görev 1107 tür 2");
    Step("sunucu: '" + reply + "'");
    Frame(9, 32, 40);
    co_await Seconds(0.6);    // the cart's figure comes a moment later
    co_await Shot("eskort_takim_araba");
}

/// The second answer of his page, and of the next one.
Routine EscortTest::Talk(Npc steward)
{
    const Records talk(*this);
    const auto pages = [&] { return talk.Received<Net::DialogPageEvent>(); };
    const auto page = [&] {
        // Searches from the newest event back, so it gives the latest page; before the first page
        // it gives an empty one.
        const auto last = std::ranges::find_if(talk.received.rbegin(), talk.received.rend(),
                                               [](const Net::NetEvent& event) { return event.Is<Net::DialogPageEvent>(); });
        return last == talk.received.rend() ? Net::DialogPageEvent() : *last->As<Net::DialogPageEvent>();
    };
    std::string why;
    const bool talks = Taken(client->TalkTo(steward), why);
    Check(talks, "kâhyaya konuş " + why);
    co_await WaitFor([&] { return pages() > 0; }, 6, "diyalog sayfası");
    Step(Format("kâhya: sayfa {0} seçenek {1}", page().ReplyTextId, page().Options.size()));
    // Choice 1 is the second answer, counting from 0. The page count is taken before each choice,
    // and the task also ends the wait, because the last answer opens no further page.
    for (int32_t choice = 0; choice < 2 && pages() > 0; choice++) {
        const int32_t before = pages();
        client->SelectDialog(1);
        co_await WaitFor([&] { return pages() > before || A().TeamTasks.contains(TeamTask); }, 5, "seçim 1");
        Step(Format("  seçim 1 → {0}", pages() > before ? Format("sayfa {0}", page().ReplyTextId) : "son"));
    }
    client->CloseDialog();
}

Routine EscortTest::Told(const News* news, uint32_t text, std::string_view flag, std::string what, double timeout)
{
    // A timeout of 0 is for callers that have done their own waiting and want only the verdict and
    // the box compared.
    co_await Await([=] { return news->Has(text); }, timeout);
    Mark(flag, news->Has(text), what);
    const auto& box = client->ui->Escort;    // gone with the last cart
    // With the last cart the box goes too, so after an arrival or a robbery having no cart left is
    // accepted in place of the text.
    const auto isSaid = [&] { return A().MyCarts().empty() || Base::Contains(box->BoxText(), ToldOf(text).State); };
    co_await Await(isSaid, 2);
    Check(isSaid(), "eskort kutusu: " + Short(box->BoxText(), 200));
}

Routine EscortTest::Arrive()
{
    // Both listeners exist before the first command, so a quick arrival is not missed.
    const News a(A()), b(B());
    Chat(".eskort son");
    // At most five commands two seconds apart, stopping early on arrival; Told then allows ten
    // seconds more.
    for (int32_t round = 0; round < 5 && !a.Has(TeamArrived); round++) {
        Chat(".eskort git");
        co_await Seconds(2);
    }
    co_await Told(&a, TeamArrived, "arrived", "varış: A 12876");
    co_await Await([&] { return b.Has(TeamArrived); }, 10);
    Check(b.Has(TeamArrived), "üyeye de 12876 (ShowTeamRollMsg)");
    const auto isDelivered = [this] { return A().TeamTasks[TeamTask] == Delivered && B().TeamTasks[TeamTask] == Delivered; };
    co_await Await([&] { return isDelivered() && !A().CartOf(TeamCart); }, 4);
    Mark("value10", isDelivered(), Format("görev değeri 10 (A {0}, B {1})", A().TeamTasks[TeamTask], B().TeamTasks[TeamTask]));
    Check(!A().CartOf(TeamCart), "araba varınca kayboldu (ObjRemoved)");
}

// ---- a guild's cart

Routine EscortTest::Guard()
{
    co_await Together(1, EsFight);
    const News news(A());
    Chat(Format(".eskort yarat {0} 1023 41 1800 1", CorpsCart));
    co_await WaitFor([this] { return A().CartOf(CorpsCart) != nullptr; }, 5, "lonca arabası 90030");
    const CartPtr cart = A().CartOf(CorpsCart);
    if (!cart)
        co_return;
    Check(cart->Mine && cart->Kind() == ZelkEscortKind::Corps, "lonca arabası: " + cart->ToString());
    // Read before the wait, to show that the cart's time went on running down up to the moment it
    // stood still.
    const int32_t left = cart->RemainingSeconds();
    // Nothing moves A here: the cart goes on without him until the distance stops it.
    co_await Told(&news, CorpsOwnerFar, "far", "araba 20 m'yi aşınca durdu: 71499 (kod 3)", 25);
    Check(cart->RemainingSeconds() < left, Format("kalan süre {0} → {1} sn", left, cart->RemainingSeconds()));
    Chat(".eskort git");
    co_await Told(&news, CorpsOwnerBack, "back", "sahip yanına gelince 4492 (kod 5)", 5);
    co_await Rob(cart);
}

Routine EscortTest::Rob(CartPtr cart)
{
    // A new listener, so that statuses from the guarding part do not count for the robbery.
    const News news(A());
    // Plenty of life, so that the first blows report a struck cart without destroying it; later it
    // is set to 1, so that one hit is enough.
    co_await Gm(".eskort hp 100000", "can 100000");
    Step(Format("lonca: A {0}, B {1}", SA->Guild->CorpsId, SB->Guild->CorpsId));
    // Being in a guild is asked first, so B is told to leave only when he really shares A's.
    if (SB->Guild->InGuild() && SB->Guild->CorpsId == SA->Guild->CorpsId) {
        std::string why;
        Check(Taken(SB->Guild->Leave(), why), "B, A'nın loncasından ayrılır (soygun için) " + why);
        co_await PeerWait([this] { return !SB->Guild->InGuild(); }, 6, "B loncadan çıktı");
    }
    co_await StrikeUntilItStops(cart, &news);
    // The second character is a fallback: it is used only if B has landed nothing and is not a
    // warrior already.
    if (!news.Has(WasStruck) && ProfessionOfB() != Warrior) {
        co_await SendWarrior();
        if (!PB->InWorld())
            co_return Fail("B savaşçı yuvasına geçemedi");
        co_await StrikeUntilItStops(cart, &news);
    }
    co_await Told(&news, WasStruck, "hit", "B vurdu: 12880 (kod 6, araba durdu)", 0);
    if (!news.Has(WasStruck))
        co_return;
    // B goes 30 away so that the striking ends; up to twelve rounds of at most two seconds then
    // wait for the cart to go on.
    co_await PB->Tp(cart->Estimate() + Vec2{30, 0});
    for (int32_t round = 0; round < 12 && !news.Has(GoesOn); round++) {
        Chat(".eskort git");
        co_await Await([&] { return news.Has(GoesOn); }, 2);
    }
    co_await Told(&news, GoesOn, "resumed", "vurulma bitti: 12881 (kod 7)", 0);
    co_await Gm(".eskort hp 1", "can 1 ");
    for (int32_t blow = 0; blow < 5 && !news.Has(CorpsRobbed); blow++)    // some miss
        co_await Strike(cart);
    co_await Told(&news, CorpsRobbed, "robbed", "araba soyuldu: 12875 (kod 2)", 5);
    Check(!cart->Present(), "araba soyuldu: 12875 (kod 2); " + cart->ToString());
    co_await Gm(".eskort", "ESKORT");
    Check(reply.starts_with("ESKORT 0 araba"), "sunucu araba listesi boş: '" + reply + "'");
}

/// Some blows miss.
Routine EscortTest::StrikeUntilItStops(CartPtr cart, const News* news)
{
    PB->Send(Net::CmdPkSwitch{2});
    co_await Seconds(1);
    const Blows blows(*PB, cart->Crid);
    // A warrior gets six tries. Others get three, because Rob can still send the warrior after
    // them.
    const int32_t most = ProfessionOfB() == Warrior ? 6 : 3;
    for (int32_t blow = 0; blow < most && !news->Has(WasStruck); blow++) {
        co_await Strike(cart);
        co_await Await([=] { return news->Has(WasStruck); }, 2);
    }
    const std::string diag = Format("meslek {0} ERID {1}: {2}", int32_t(ProfessionOfB()), PB->NormalErid(), blows.ToString());
    Step("B vuruş tanısı (" + diag + ")");
    // Keeps the first round only, which is that of B's own character if the warrior is sent later;
    // Play writes it to the results.
    if (_diag.empty())
        _diag = diag;
}

Routine EscortTest::PlayAs(int32_t slot, std::string name)
{
    PB->Leave();
    // The slot may change only once B is back at the character menu, and it must be set before the
    // character is looked up or made.
    co_await PeerWait([this] { return PB->Phase == Net::NetPhase::CharSelect; }, 15, "B menüye döndü", Soft);
    co_await Seconds(1.5);
    PB->Slot = slot;
    co_await PB->EnsureCharacter(std::move(name));
    co_await PB->EnterWorld();
}

Routine EscortTest::SendWarrior()
{
    PB->Send(Net::CmdPkSwitch{1});
    co_await PlayAs(1, "U21Soyguncu");
    // Set from the outcome, not the attempt: it stays false if the warrior never got into the
    // world, and Rob then gives up.
    _switched = PB->InWorld();
    if (!_switched)
        co_return;
    co_await PB->EnsureLevel(BothLevel);
    co_await PB->Goto(1);
    // Being a warrior is not enough: one from A's own guild would not do as a robber, so having no
    // guild or another one is required.
    Check(ProfessionOfB() == Warrior && (!SB->Guild->InGuild() || SB->Guild->CorpsId != SA->Guild->CorpsId),
          Format("soyguncu A'nın loncası dışında savaşçı: '{0}' meslek {1}", NameB(), int32_t(ProfessionOfB())));
}

Routine EscortTest::EsCartPos(CartPtr cart)
{
    static const Base::Regex place("konum \\((-?[\\d.]+), (-?[\\d.]+)\\)");
    co_await Gm(".eskort", "ESKORT");
    const auto found = place.Find(reply);
    // A reply with "konum (630.5, 602)" gives the point 630.5, 602. If no position is found in it,
    // the client's own estimate is used.
    _place =
        found ? Vec2{Base::ParseFloat(found->Groups[1]).value(), Base::ParseFloat(found->Groups[2]).value()} : cart->Estimate();
}

Routine EscortTest::Strike(CartPtr cart)
{
    Chat(".eskort git");
    co_await Seconds(0.5);
    // The cart moves, so its place is asked right before B jumps one unit beside it; an older
    // place could leave him out of reach.
    co_await EsCartPos(cart);
    co_await PB->Tp(_place + Vec2{1, 0});
    co_await PB->Strike(cart->Crid, _place);
}

}

}
