/*
 * Follows one ghost pot from being given, through its first soul and the moment it fills, to being
 * handed in, after local checks of the capacity, tooltip and message bytes. Play runs the steps in
 * order on the same pot, and Kill supplies the souls. A soul shows in two places, the item's count
 * and the client's SuckCount, so the waits ask for both.
 */
#include "Features/Activity/ZelkGhostPot.h"
#include "Protocol/Game/Activity/GhostPotMessages.h"
#include "SelfTests/Crafts/CraftPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Ghost::ZelkGhostPot;

namespace {

constexpr const char* GhMonster = "LiGui20";
// The pot itself is one of the count, so souls are the count less one: 1001 holds 1000 souls and
// has room for one more, while 1002 holds the full 1001.
constexpr int32_t NearlyFull = 1001, Full = 1002;    // a pot counts as one of its stack

/// A ghost pot takes in souls until it is full, and is handed in.
class GhostPotTest final : public CraftPart {
    Routine Play() override;
    void GhostUnit();
    Routine Kill();
    Routine Fill();

    ZelkGhostPot& G() const { return *SA->GhostPot; }
    int32_t Count() const { return G().Jar() ? G().Jar()->Count : 0; }
};

const SocialPart::Entry<GhostPotTest> ghostPotTest("hayalet");

Routine GhostPotTest::Play()
{
    co_await Begin([this] { GhostUnit(); }, ".hayalet", "ruh çömleği");
    json.Set("pot", ZelkGhostPot::Source());
    co_await Gm(".hayalet teslim", "teslim");    // an older one
    // The old pot has to be gone first, since one with a count of 1 would satisfy the next wait
    // before the new pot arrived.
    co_await WaitFor([this] { return !G().Jar(); }, 4, "eski çömlek silindi");
    co_await Gm(".hayalet ver", "verildi");
    co_await WaitFor([this] { return Count() == 1; }, 5, "13324 özel çanta 570000");
    if (!G().Jar())
        co_return;
    Mark("given", G().Jar()->Panel == 2 && ZelkGhostPot::Souls(G().Jar()) == 0, "çömlek: " + G().Jar()->ToString());

    const int32_t souls = G().SuckCount;
    co_await Kill();
    co_await WaitFor([&] { return G().SuckCount == souls + 1 && Count() == 2; }, 6, "13329 adet 2 + 13372 {16}");
    const int32_t exp = ZelkGhostPot::Exp(G().Jar());
    Mark("suck",
         G().LastJarErid == G().Jar()->Erid && exp > 0 && !G().RollTexts.empty() && !G().RollTexts.back().starts_with('#'),
         Format("{0} öldürüldü: adet {1}, deneyim {2}, kayan yazı '{3}'", GhMonster, Count(), exp,
                G().RollTexts.empty() ? "" : G().RollTexts.back()));
    const auto tip = ZelkGhostPot::TooltipLines(G().Jar());
    // The count is 2 by now, so the first line must speak of 1 soul. The second must contain the
    // experience read from the pot itself.
    Mark("tooltip",
         tip.size() == 2 && tip[0] == Base::Replace(Game::ZelkTexts::ByKey("MISC_CHENGXU_XIESI_615_2267"), "%d", "1")
             && Base::Contains(tip[1], Base::ToText(exp)),
         "ipucu: " + Base::Join(tip, " | "));
    co_await Fill();
    co_await Gm(".hayalet teslim", "deneyim +");
    co_await WaitFor([this] { return !G().Jar(); }, 5, "teslim → çömlek silindi");
    Mark("handIn", !G().Jar(), "teslim: " + reply);
}

void GhostPotTest::GhostUnit()
{
    constexpr int32_t exp = 77;
    Step("Ghost_Pot: " + ZelkGhostPot::Source());
    const int32_t capacity = ZelkGhostPot::Capacity(ZelkGhostPot::JarId);
    Check(ZelkGhostPot::IsGhostItem(ZelkGhostPot::JarId) && capacity == NearlyFull,
          Format("570000 kapasite {0} (1001)", capacity));

    // Builds a pot without the server. The raw info is needed because the experience sits there
    // and not on the item, and the tooltip check looks for its 77.
    const auto pot = [](int32_t count) {
        const auto item = std::make_shared<Items::ZelkItem>();
        item->ExcelId = ZelkGhostPot::JarId;
        item->Count = count;
        item->Raw = std::make_shared<Protocol::Game::ItemWholeInfo>();
        item->Raw->GhostExp = exp;
        return item;
    };
    Check(ZelkGhostPot::IsFull(pot(Full)) && ZelkGhostPot::Souls(pot(Full)) == 1001 && !ZelkGhostPot::IsFull(pot(NearlyFull)),
          "dolu: adet ≥ 1002 (1001 ruh); 1001 dolu değil");
    const auto tip = ZelkGhostPot::TooltipLines(pot(Full));
    Check(tip.size() == 2 && Base::Contains(tip[0], "1001") && Base::Contains(tip[1], "77"), "ipucu: " + Base::Join(tip, " | "));

    // The bytes are written and read back with two different numbers, so a swap of the pot's id
    // and its experience would show.
    const auto message = Protocol::Game::GhostPotMessages::SuckSucceed(1234, 5678);
    const auto read = Protocol::Game::GhostPotMessages::ReadSuckSucceed(message.Para1, message.Data);
    Check(message.Cmd == 13372 && message.Para1 == 16 && message.Para2 == 0 && read && read->JarErid == 1234
              && read->GhostExp == 5678,
          "bayt: 13372 {16, 0, −1} + ERID + deneyim");
}

Routine GhostPotTest::Kill()
{
    co_await Gm(Format(".birthmonster {0}", GhMonster), GhMonster);
    co_await Gm(Format(".kill {0}", GhMonster), "öldü");
}

Routine GhostPotTest::Fill()
{
    // Jumps to one soul short of full, which spares a thousand kills. The next kill then has to
    // raise both the soul count and the full count by one.
    co_await Gm(Format(".hayalet adet {0}", NearlyFull), "ruh çömleği");
    co_await WaitFor([this] { return Count() == NearlyFull; }, 5, "13329 adet 1001");
    Check(!ZelkGhostPot::IsFull(G().Jar()), "1001 dolu değil");
    int32_t souls = G().SuckCount, fulls = G().FullCount;
    co_await Kill();
    co_await WaitFor([&] { return G().SuckCount == souls + 1 && G().FullCount == fulls + 1 && Count() == Full; }, 6,
                     "adet 1002 + 13372 {16} + {18}");
    Mark("full", ZelkGhostPot::IsFull(G().Jar()),
         Format("çömlek doldu: adet {0}, dolu {1}", Count(), ZelkGhostPot::IsFull(G().Jar())));
    // Both baselines are taken anew, since the kill that filled the pot has just moved them.
    souls = G().SuckCount;
    fulls = G().FullCount;
    co_await Kill();
    // The kill should change nothing, and there is no event to wait for when nothing happens. A
    // fixed pause gives a stray message time to arrive before the counters are compared.
    co_await Seconds(2);
    Mark("silentFull", G().SuckCount == souls && G().FullCount == fulls && Count() == Full, "dolu çömlek: 13329/13372 yok");
}

}

}
