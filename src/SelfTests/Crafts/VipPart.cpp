/*
 * Checks VIP levels, their end and minute cards on a live server, and puts the account back
 * afterwards. Play waits for the login data, saves it, clears the state and runs the steps in
 * turn. Later steps build on earlier ones: Expire needs the level that SetLevel gave, and UseCard
 * adds to the minutes from AddMinutes. Events are gathered through subscriptions held for the
 * length of a step, so the checks see how often something was raised and not just the last value.
 */
#include "Features/Trade/ZelkVip.h"
#include "SelfTests/Crafts/CraftPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Vip::ZelkVip;

namespace {

// 43,200 minutes are 30 days of 1,440 minutes.
constexpr int32_t VipCardItem = 610228, MinutesOfCard = 43'200, Card = 1;

/// What a VIP may do at two levels, the end of it, and cards that last for some minutes.
class VipTest final : public CraftPart {
    Routine Play() override;
    Routine SetLevel(int32_t level);
    Routine Relive();
    Routine Expire();
    Routine AddMinutes();
    Routine UseCard();

    ZelkVip& V() const { return *SA->Vip; }
    // Reads 0 for a card that is not owned, whatever its minute slot holds.
    uint32_t Minutes() const { return V().OwnsCard(Card) ? V().CardMinutes[Card] : 0; }
};

const SocialPart::Entry<VipTest> vipTest("vip");

Routine VipTest::Play()
{
    // The state saved below comes from the login messages; read too early, it would restore wrong
    // values at the end.
    co_await WaitFor([this] { return V().LevelKnown() && V().EndKnown; }, 5, "girişte 13296/13301");
    co_await WaitFor([this] { return V().CardConfig && V().CardStateKnown; }, 3, "girişte 13907 {0}/{1}");
    Step(Format("girişte seviye {0} ({1}), bitiş {2}", V().Level, ZelkVip::LevelName(V().Level), V().EndUnix));
    if (V().CardConfig)
        Step(Format("girişte 13907: kartlar 0x{0:X} dk [{1}], yapılandırma bayrakları [{2}], fiyat [{3}]", V().OwnCard,
                    List(V().CardMinutes, ","), List(V().CardConfig->Flags, ",", "0x{0:X}"), List(V().CardConfig->Price, ",")));
    // Dropping to level 0 ends at level 1, as Expire shows, so a login level of 0 is expected back
    // as 1.
    const int32_t levelBefore = std::max(V().Level, 1);
    const uint32_t cardsBefore = V().OwnCard;
    const auto minutesBefore = V().CardMinutes;
    // The restoring command is built before the clear, while the state it is drawn from is still
    // there.
    const std::string again = VipAgain(V());
    json.Set("level0", V().Level).Set("end0", int64_t(V().EndUnix)).Set("cards0", int64_t(V().OwnCard));
    co_await Gm(".vip", "VIP seviye=");
    Step(".vip durum: " + reply);
    // With no cards left over, AddMinutes can expect exactly 60 minutes.
    co_await Gm(".vip clear", "kartlar=0x0");
    for (const int32_t level : {2, 3})
        co_await SetLevel(level);
    co_await Relive();
    co_await Expire();
    co_await AddMinutes();
    co_await UseCard();
    co_await Gm(".vip clear", "kartlar=0x0");
    co_await WaitFor([this] { return V().OwnCard == 0; }, 5, ".vip clear → 13907 {1} kartsız");
    Check(!V().HasAnyCard(), Format(".vip clear → istemcide kart yok (0x{0:X})", V().OwnCard));
    // Restores each card whose bit was set at login: 0x2 >> 1 & 1 is 1, so card 1 gets its minutes
    // back. A set bit without minutes is skipped.
    for (size_t card = 0; card < minutesBefore.size(); card++)
        if (cardsBefore >> card & 1 && minutesBefore[card] > 0)
            co_await Gm(Format(".vip card {0} {1}", card, minutesBefore[card]), "VIP seviye=");
    co_await Gm(again, "VIP seviye=");
    co_await WaitFor([&] { return V().Level == levelBefore; }, 6, Format("seviye geri {0}", levelBefore));
    Check(V().Level == levelBefore && V().OwnCard == cardsBefore,
          Format("geri yüklendi: seviye {0} (giriş {1}), kartlar 0x{2:X} (giriş 0x{3:X}) dk [{4}]", V().Level, levelBefore,
                 V().OwnCard, cardsBefore, List(V().CardMinutes, ",")));
    json.Set("set", 3).Set("levelNow", V().Level).Set("events", int32_t(V().Events.size()));
}

Routine VipTest::SetLevel(int32_t level)
{
    constexpr int64_t day = 86'400;
    std::vector<std::pair<int32_t, int32_t>> changes;
    // Declared after changes, hence destroyed before the vector its callback writes to.
    const Base::Subscription heard =
        V().LevelChanged.Subscribe([&](int32_t old, int32_t now) { changes.emplace_back(old, now); });
    const int32_t updates = V().EndUpdates, before = V().Level;
    co_await Gm(Format(".vip {0} 1", level), "VIP seviye=");
    // Level and end arrive in separate messages, so both have to be in before the checks below.
    co_await WaitFor([&] { return V().Level == level && V().EndUpdates > updates; }, 6,
                     Format(".vip {0} 1 → 13296/13301", level));
    Check(V().Level == level && std::abs(V().SecondsLeft() - day) < 300,
          Format(".vip {0} 1 → istemcide seviye {1}, bitiş {2} (≈ şimdi + 1 gün); kalan {3} sa", level, V().Level, V().EndUnix,
                 V().SecondsLeft() / 3600));
    std::vector<std::string> steps;
    for (const auto& [old, now] : changes)
        steps.push_back(Format("{0}→{1}", old, now));
    // Exactly one event, from the old level to the new one; a stop at another level on the way
    // fails here.
    Check(changes == std::vector{std::pair(before, level)}, Format("LevelChanged olayı ({0})", Base::Join(steps, " ")));
    // The remote depot and automatic fighting in VIP scenes belong to level 3, not to 2. Reviving
    // in place has to be off at both.
    const bool isSecond = level == 3;
    Check(V().IsVip() && V().CanChat() && V().CanLockDepot() && V().CanRemoteDepot() == isSecond
              && V().AutoKillVipScenes() == isSecond && !V().ReliveInPlace(),
          Format("ayrıcalık kapıları: VIP {0}, sohbet {1}, depo kilidi {2}, uzak depo {3}, VIP oto-av {4}, yerinde diriliş {5}",
                 V().IsVip(), V().CanChat(), V().CanLockDepot(), V().CanRemoteDepot(), V().AutoKillVipScenes(),
                 V().ReliveInPlace()));
}

Routine VipTest::Relive()
{
    int32_t answers = 0;
    const Base::Subscription heard = V().BeforeReliveOk.Subscribe([&] { answers++; });
    Sends("4339 gönderildi", [this] { return V().RequestBeforeRelive(); });
    co_await WaitFor([&] { return answers > 0; }, 5, "4339 → 13297");
    Check(answers == 1, "13297 BeforeReliveOk olayı");
}

Routine VipTest::Expire()
{
    std::vector<int32_t> levels;
    int32_t expired = 0;
    const Base::Subscription changed = V().LevelChanged.Subscribe([&](int32_t, int32_t now) { levels.push_back(now); }),
                             ended = V().Expired.Subscribe([&] { expired++; });
    co_await Gm(".vip 0", "VIP seviye=1");
    co_await WaitFor([this] { return V().Level == 1; }, 6, ".vip 0 → 13296 0 sonra 1");
    // The way down has two steps, 0 and then 1, and both have to be reported, but Expired just
    // once. Level 1 does not count as VIP.
    Check(levels == std::vector{0, 1} && expired == 1 && !V().IsVip(),
          Format(".vip 0 → seviye dizisi {0}, Expired olayı {1}, şimdi {2} (sohbet {3})", List(levels, "→"), expired, V().Level,
                 V().CanChat()));
}

// ---- cards

Routine VipTest::AddMinutes()
{
    int32_t added = 0;
    const Base::Subscription heard = V().CardAdded.Subscribe([&](int32_t card, uint32_t) { added += card == Card; });
    co_await Gm(".vip card 1 60", "VIP seviye=");
    co_await WaitFor([&] { return added > 0; }, 4, ".vip card 1 60 → 13193 {5}");
    Mark("card", Minutes() == 60 && V().ActiveCard() == Card,
         Format(".vip card 1 60 → istemcide kart 1 {0} dk (önce 0), etkin kart {1} ({2})", Minutes(), V().ActiveCard(),
                ZelkVip::CardName(V().ActiveCard())));
    std::vector<std::string> functions;
    // Collects the names of the functions from 0 to 24 that card 1 grants; one is enough to pass.
    for (int32_t function = 0; function <= 24; function++)
        if (V().CardHasFun(Card, function))
            functions.push_back(ZelkVip::FunName(function));
    Check(!functions.empty(), Format("kart 1 işlevleri: {0}; dünya beklemesi işlevi {1}, oran {2}", Base::Join(functions, ", "),
                                     V().HasFun(19), V().CardParam(2)));
}

Routine VipTest::UseCard()
{
    co_await Give(VipCardItem);
    const uint32_t before = Minutes();
    Sends("kart eşyası kullan (4218)", [this] { return V().UseCardItem(VipCardItem); });
    co_await WaitFor([&] { return Minutes() > before; }, 6, "kart eşyası → 13193");
    // The item adds to the time left and does not replace it: 60 minutes become 43,260.
    Check(Minutes() == before + MinutesOfCard,
          Format("kart eşyası → 13193 {{5}}: kart 1 dakikası {0} → {1} (sunucudan +{2})", before, Minutes(), Minutes() - before));
    co_await WaitFor([&] { return !InBag(VipCardItem); }, 4, "kart eşyası harcandı");
    Check(!InBag(VipCardItem), Format("kart eşyası çantadan düştü ({0})", Mine().CountInBag(VipCardItem)));
}

}

}
