#include "Features/Activity/ZelkEscort.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Contest/ContestPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Escort::CartPtr;
using Escort::ZelkEscort;
using Escort::ZelkEscortKind;
using Escort::ZelkEscortStatus;

namespace {

constexpr uint32_t EsKahya = 30309, TeamCart = 90281, CorpsCart = 90030;
constexpr int32_t TeamTask = 3876, Delivered = 10;
constexpr Base::Vec2 EsKahyaPos{233, 330}, EsFight{630, 602};
constexpr uint32_t TeamArrived = 12876, CorpsRobbed = 12875, CorpsOwnerFar = 71499, CorpsOwnerBack = 4492, WasStruck = 12880,
                   GoesOn = 12881;

/// The leader of a team hires a cart at the steward and brings it to its goal. Then B robs one of A's guild.
class EscortTest final : public ContestPart {
    Routine Play() override;
    Routine Hire();
    Routine Arrive();
    Routine Guard();
    Routine Rob();
    Routine Strike(CartPtr cart);

    /// What a module has been told since this was made.
    class News {
    public:
        explicit News(ZelkEscort& module)
            : _heard(module.Status.Subscribe([this](const ZelkEscortStatus& status) { _texts.push_back(status.TextId); }))
        {}
        bool Has(uint32_t text) const { return std::ranges::count(_texts, text) > 0; }

    private:
        std::vector<uint32_t> _texts;
        Base::Subscription _heard;
    };
    Routine Told(const News* news, uint32_t text, std::string_view flag, std::string what, double timeout = 10);

    ZelkEscort& A() const { return *SA->Escort; }
    ZelkEscort& B() const { return *SB->Escort; }
};

const SocialPart::Entry<EscortTest> entry("eskort");

Routine EscortTest::Play()
{
    constexpr int32_t level = 40;
    co_await EnsureLevel(level);
    co_await PB->EnsureLevel(level);
    for (const char* const command : {".eskort sil", ".pk set 0", ".fbteam off"}) {
        Chat(command);
        PB->Command(command);
    }
    co_await Together(1, EsKahyaPos + Vec2{2, 0});
    co_await Hire();
    if (A().CartOf(TeamCart))
        co_await Arrive();
    Chat(".fbteam off");
    co_await Seconds(1.5);
    co_await Guard();
    for (const char* const command : {".eskort sil", ".eskort gun gercek", ".eskort saat gercek"})
        Chat(command);
    PB->Send(Net::CmdPkSwitch{1});
}

// ---- a team's cart

Routine EscortTest::Hire()
{
    co_await Gm(".fbteam " + NameB(), "takım kuruldu");
    co_await Gm(".eskort gun 3", "荣誉押镖 0");
    Step(".eskort gun 3 → '" + reply + "' (takım eskortu günü)");
    const auto steward = [this] {
        const auto npcs = Npcs();
        const auto found = std::ranges::find_if(npcs, [](const Npc& npc) { return npc->excelId == EsKahya; });
        return found == npcs.end() ? Npc() : *found;
    };
    co_await WaitFor([&] { return bool(steward()); }, 8, "kâhya (30309) görüş alanında");
    if (!steward())
        co_return;
    co_await BtDialog(nullptr, EsKahya, EsKahyaPos, std::vector<Option>{{.Row = 1}, {.Row = 1}});
    co_await PeerWait(
        [this] {
            return A().CartOf(TeamCart) && B().CartOf(TeamCart) && A().TeamTasks.contains(TeamTask)
                   && B().TeamTasks.contains(TeamTask);
        },
        8, "iki kez ikinci seçenek → görev 3876 ve araba 90281, iki tarafta");
    Mark("dialog", A().TeamTasks.contains(TeamTask), "diyalog → takım eskortu görevi 3876");
    const CartPtr mine = A().CartOf(TeamCart), theirs = B().CartOf(TeamCart);
    Mark("cart",
         mine && mine->Mine && mine->HostName == NameA() && mine->Kind() == ZelkEscortKind::Team
             && std::abs(mine->RemainingSeconds() - 1800) < 20,
         Format("araba: {0} (sahip A '{1}', kalan ≈ 1800 sn)", mine ? mine->ToString() : "yok", NameA()));
    Mark("peer", theirs && !theirs->Mine && theirs->HostName == NameA(),
         Format("B: {0}; görev 3876 {1}", theirs ? theirs->ToString() : "yok", B().TeamTasks.contains(TeamTask) ? "var" : "yok"));
    co_await Gm(".eskort", "ESKORT 1 araba: görev 1107 tür 2");
    Step("sunucu: '" + reply + "'");
    Frame(9, 32, 40);
    co_await Shot("eskort_takim_araba");
}

Routine EscortTest::Told(const News* news, uint32_t text, std::string_view flag, std::string what, double timeout)
{
    co_await Await([=] { return news->Has(text); }, timeout);
    Mark(flag, news->Has(text), what);
}

Routine EscortTest::Arrive()
{
    const News a(A()), b(B());
    Chat(".eskort son");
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
    const int32_t left = cart->RemainingSeconds();
    co_await Told(&news, CorpsOwnerFar, "far", "araba 20 m'yi aşınca durdu: 71499 (kod 3)", 25);
    Check(cart->RemainingSeconds() < left, Format("kalan süre {0} → {1} sn", left, cart->RemainingSeconds()));
    Chat(".eskort git");
    co_await Told(&news, CorpsOwnerBack, "back", "sahip yanına gelince 4492 (kod 5)", 5);
    co_await Rob();
}

Routine EscortTest::Rob()
{
    const CartPtr cart = A().CartOf(CorpsCart);
    const News news(A());
    co_await Gm(".eskort hp 100000", "can 100000");
    PB->Send(Net::CmdPkSwitch{2});
    co_await Seconds(1);
    co_await Strike(cart);
    co_await Told(&news, WasStruck, "hit", "B vurdu: 12880 (kod 6, araba durdu)", 3);
    co_await Told(&news, GoesOn, "resumed", "vurulma bitti: 12881 (kod 7)", 12);
    co_await Gm(".eskort hp 1", "can 1 ");
    co_await Strike(cart);
    co_await Told(&news, CorpsRobbed, "robbed", "araba soyuldu: 12875 (kod 2)", 5);
    Check(!cart->Present(), "soyulan araba: " + cart->ToString());
    co_await Gm(".eskort", "ESKORT 0 araba");
    Step("sunucu araba listesi boş: '" + reply + "'");
}

Routine EscortTest::Strike(CartPtr cart)
{
    Chat(".eskort git");
    co_await Seconds(0.5);
    co_await PB->Tp(cart->Estimate() + Vec2{1, 0});
    co_await PB->Strike(cart->Crid, cart->Estimate());
}

}

}
