/*
 * Checks daily gift and pay, offline experience, the online prize and the gift box, first on a
 * lone module fed with made-up messages, then against the server. Play subscribes counters to the
 * module's events, notes the offline pool, resets the server's gift state and runs the steps in
 * order. Steps lean on one another: Daily clears the counters that Offline and ClaimPrize later
 * expect to stand at one, and Offline needs the pool emptied by the reset. Most server steps send
 * a request, wait for its effect, then try it again both through the local check and past it.
 * Character B shows at the end that the state outlives a new log-in.
 */
#include "Features/Trade/ZelkGifts.h"
#include "Protocol/Game/Items/GiftMessages.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Crafts/LoneModule.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Gifts::GiftBoxEntry;
using Gifts::ZelkGifts;
using Protocol::Game::SPackMessage;
namespace GiftMessages = Protocol::Game::GiftMessages;

namespace {

constexpr int32_t GfBoxGift = 454, GfBoxItem = 651043;
// Stays above the lower bounds, such as the daily gift's level 10, that would otherwise make the
// module refuse locally.
constexpr int32_t LevelOfA = 30;    // above all limits of the gifts

// What the server grants a character of that level.
uint32_t GfPerMinute(int32_t level)
{
    // For level 75 the terms are 375 + (1423.8 + 2109.4) + 2250 = 6158.2, and the cast cuts that
    // to 6158, the figure Rewards uses. Keep the arithmetic in float, as the rounding decides the
    // last digit.
    const auto l = float(level);
    return uint32_t(5 * l + ((0.000045f * std::pow(l, 4.0f) + 0.005f * std::pow(l, 3.0f)) + 0.4f * l * l));
}
uint32_t GfPay(int32_t level)
{
    // For level 75, x is 0.75: (4.5 × 0.5625 − 1.1 × 0.421875) × 40'000 = 82687.5, cut to 82687.
    const float x = 0.01f * float(level);
    return uint32_t((4.5f * x * x - 1.1f * x * x * x) * 40'000);
}
// Takes signed 64-bit values, so that unsigned amounts which differ by one in either direction do
// not wrap around when subtracted.
bool IsNear(int64_t a, int64_t b) { return std::abs(a - b) <= 1; }    // the last digit is the rounding's

std::string BoxText(const std::vector<GiftBoxEntry>& box)
{
    std::vector<std::string> texts;
    for (const GiftBoxEntry& entry : box)
        texts.push_back(entry.ToString());
    return Base::Join(texts, "; ");
}

/// The gifts of the day, the experience for being away, the prize for being online, and the gift box. B comes back later.
class GiftTest final : public CraftPart {
    Routine Play() override;
    void Box();
    void Rewards();

    Routine Daily();
    Routine Offline();
    Routine OnlinePrize();
    Routine ClaimPrize();
    Routine GiftBox();
    Routine ClaimGift(GiftBoxEntry entry);
    Routine Return();

    ZelkGifts& G() const { return *SA->Gift; }
    int32_t Count(int32_t kind) const { return Mine().CountInBag(kind); }

    // Daily sets all of these back to zero; Offline and ClaimPrize then count on from there. A
    // reset put in between, or an event raised earlier, changes the totals they compare with.
    struct {    // how often windows were told of it
        int32_t Days = 0, Gifts = 0, Pays = 0, Timers = 0, Claims = 0, Bonuses = 0, Hints = 0;
    } _told;
    // Declared after _told, so the handles are destroyed before the counters their handlers write
    // to.
    std::vector<Base::Subscription> _heard;
};

const SocialPart::Entry<GiftTest> giftTest("hediye");

Routine GiftTest::Play()
{
    _heard.push_back(G().PerDayChanged.Subscribe([this] { _told.Days++; }));
    _heard.push_back(G().DailyGiftReceived.Subscribe([this] { _told.Gifts++; }));
    _heard.push_back(G().DailyPayReceived.Subscribe([this](int64_t) { _told.Pays++; }));
    _heard.push_back(G().PrizeTimerStarted.Subscribe([this](int32_t) { _told.Timers++; }));
    // Counts only claims answered with rate 0, so a claim at another rate leaves the total alone.
    // The next handler likewise counts only a bonus of 100, the amount Offline asks for.
    _heard.push_back(G().PrizeClaimed.Subscribe([this](int32_t rate) { _told.Claims += rate == 0; }));
    _heard.push_back(G().OfflineBonus.Subscribe([this](uint32_t bonus) { _told.Bonuses += bonus == 100; }));
    _heard.push_back(G().BoxHintReceived.Subscribe([this] { _told.Hints++; }));
    co_await Begin([this] { Box(), Rewards(); }, ".hediye", "hediye:");
    Step(Format("başlangıç: {0}; seviye {1}", reply, Mine().Level));
    co_await EnsureLevel(LevelOfA);
    co_await EcoClearIfFull(nullptr);
    // These two arrive on their own at log-in, without a request. The wait gives late ones a
    // chance before their values are logged.
    co_await WaitFor([this] { return G().OfflineKnown && G().PerDayKnown; }, 5, "girişte 13222 + 13226");
    Check(G().OfflineKnown && G().PerDayKnown,
          Format("girişte 13222 havuz {0}/{1} sv {2}, 13226 hediye {3} maaş {4}, 13248 {5}", G().OfflinePool, G().OfflineMax,
                 G().OfflineLevel, G().DailyGiftTaken, G().DailyPayTaken,
                 G().PrizeStarted ? Base::ToText(*G().PrizeStarted) : "yok"));
    // Must be read before the reset below, which empties the pool; the end of the run restores
    // from this copy.
    const uint32_t pool = G().OfflinePool;
    co_await Gm(".hediye sifirla", "havuz=0 alım=0/10 hediye_bugün=0");
    Check(!reply.empty(), ".hediye sifirla → " + reply);
    co_await Daily();
    co_await Offline();
    co_await OnlinePrize();
    co_await GiftBox();
    co_await Return();
    // Second reset, so that the claims made by the steps do not remain on the character. The prize
    // panel is emptied by it too, which the wait confirms.
    co_await Gm(".hediye sifirla", "alım=0/10");
    co_await WaitFor([this] { return G().PrizeItems().empty(); }, 3, "panel 45 temizlendi");
    const uint32_t aMinute = GfPerMinute(Mine().Level);    // the pool can only be given back in whole ones
    if (aMinute > 0 && pool >= aMinute)
        co_await Gm(Format(".hediye cevrimdisi {0}", pool / aMinute), "hediye:");
    co_await ReturnMoney();
    // Whole minutes lose the remainder, so the difference must be smaller than one minute's worth.
    // At level 30 a minute is 681: a pool of 20'000 comes back as 29 × 681 = 19'749, which is 251
    // short. A pool below one minute is not given back at all and still passes.
    Check(std::abs(int64_t(G().OfflinePool) - int64_t(pool)) < int64_t(aMinute) && HasMoneyBack(),
          Format("geri yüklendi: {0} (başlangıç havuz {1})", reply, pool));
    json.Set("level", Mine().Level)
        .Set("pool0", int64_t(pool))
        .Set("pay", G().LastPay)
        .Set("offlinePerMinute", G().OfflinePerMinute());
    json.Set("prizeMinutes", G().PrizeMinutes).Set("prizeClaims", G().PrizeClaimsSeen).Set("events", int64_t(G().Events.size()));
}

// ---- without the server

void GiftTest::Box()
{
    if (const auto* const table = ZelkGifts::Table()) {
        const auto* const gift = table->Find(GfBoxGift);
        const std::vector<int32_t> given = gift ? gift->GivenItems() : std::vector<int32_t>();
        Check(!given.empty() && given[0] == GfBoxItem,
              Format("PromotionGiftData {0} satır; {1} → eşya {2}", table->Rows.size(), GfBoxGift, List(given, ",")));
    } else
        Fail("PromotionGiftData yüklenemedi: " + ZelkGifts::TableError());
    // This module has no server behind it: Say hands it messages directly, so parsing and local
    // refusals can be tried alone. It starts outside the game, which is why the first request is
    // refused.
    LoneModule<ZelkGifts> world("hediye-birim");
    std::string why;
    const bool sent = Taken(world.It.RequestBox(), why);
    Check(!sent && why == "oyunda değil", "oyunda değilken yerel ret (" + why + ")");

    int32_t result = -1;
    const Base::Subscription heard =
        world.It.BoxClaimResult.Subscribe([&](int32_t code, int32_t, const std::string&) { result = code; });
    // The second entry names a gift that the table lacks. It must still be listed, with a null
    // Row, rather than be dropped or break the parsing.
    world.Say(GiftMessages::GiftList({{77, GfBoxGift, 2, 1}, {78, 999'999, 1, 0}}, 2));
    // A reference, so the checks after the two results see the changes made to the same entries.
    const auto& box = world.It.Box;
    Check(world.It.BoxKnown && world.It.BoxTotal == 2 && box.size() == 2 && box[0].Fid == 77 && box[0].Count == 2
              && box[0].Type == 1 && box[0].ItemId() == GfBoxItem && !box[1].Row,
          "13727 ayrıştı: " + BoxText(box));
    // The checks below index both entries, and a failed Check does not leave the method.
    if (box.size() != 2)
        return;
    world.Say(GiftMessages::UseResult(0, 77));
    // Entry 78 can only be found through its GiftId here, since 999'999 is no entry's Fid. The
    // failure is noted in LastResult but does not mark it claimed, so one entry stays pending.
    world.Say(GiftMessages::UseResult(3, 999'999));    // that one names the gift, not the entry
    Check(result == 3 && box[0].Claimed && !box[1].Claimed && box[1].LastResult == 3 && world.It.BoxPending().size() == 1,
          "13726 {0} [F_ID] alındı, {3} [hediye kimliği] satıra bağlandı");
}

void GiftTest::Rewards()
{
    LoneModule<ZelkGifts> world("hediye-birim");
    const ZelkGifts& gifts = world.It;
    constexpr int32_t level = 75;
    constexpr uint32_t aMinute = 6158, pay = 82'687;
    Check(IsNear(GfPerMinute(level), aMinute) && IsNear(GfPay(level), pay),
          "sunucu formülleri: sv 75 → 6158 deneyim/dk, 82687 maaş");

    // Level 5 lies below the gift's limit of 10. The module learns it from the character's own
    // spawn event, so this must be fed before the gift is asked for.
    Net::SoldierInitData child;
    child.PlayerName = "HediyeBirim";
    child.Level = 5;
    world.Link.Feed(Net::SelfObjectEvent{.Crid = 1, .Init = std::make_shared<Net::SoldierInitData>(child)});
    std::string why;
    const bool taken = Taken(world.It.TakeDailyGift(), why);
    Check(!taken && Base::Contains(why, "< 10"), Format("seviye 5 → günlük hediye yerel ret ({0})", why));

    // The message carries no minute rate; the module derives it from the maximum. With a maximum
    // of OfflineMaxMinutes × 6158 the rate is 6158 again, and the pool of 369'480 divided by it
    // gives 60 minutes.
    world.Say(GiftMessages::OfflineExpChange(60 * aMinute, ZelkGifts::OfflineMaxMinutes * aMinute, level));
    Check(gifts.OfflineKnown && gifts.OfflinePerMinute() == aMinute && gifts.OfflinePoolMinutes() == 60
              && gifts.OfflineLevel == level,
          Format("13222 (§8 örneği) → havuz {0}, dakikalık {1}, {2} dk", gifts.OfflinePool, gifts.OfflinePerMinute(),
                 gifts.OfflinePoolMinutes()));
    world.Say(GiftMessages::PayPerDayOk(pay));
    world.Say(GiftMessages::PerDayFlags(true, false));
    Check(gifts.LastPay == pay && gifts.DailyGiftTaken && !gifts.DailyPayTaken,
          Format("13224 maaş {0}; 13226 {{1,0}}", gifts.LastPay));
    world.Say(GiftMessages::OpenOnlinePrize(0));
    world.Say(GiftMessages::OnlinePrizeReturn(1, 1, 0));
    world.Say(GiftMessages::OnlineGift(true));
    // No time is left to wait, yet the prize cannot be claimed because no item lies on the panel.
    // PrizeStarted is compared with true since it may hold no value, and an empty one must not
    // pass.
    Check(gifts.PrizeWindowOpen && gifts.PrizeMinutes == 0 && gifts.PrizeSecondsLeft() == 0 && !gifts.CanClaimPrize()
              && gifts.LastPrizeRate == 1 && gifts.PrizeStarted == true,
          "13523 {45}[0] alınabilir (panel boş → düğme kapalı), 13859 {1,1} yarı, 13248 {1}");
    world.Say(GiftMessages::OnlinePrizeReturn(0, 0, 0));
    world.Say(GiftMessages::OldOfflineExp(3));
    Check(!gifts.PrizeWindowOpen && gifts.OldOfflineCode == 3,
          "13859 {0,0,0} pencere kapandı; 13857 {3} " + ZelkGifts::OldOfflineText(3, 0));
    world.Link.Feed(Net::PhaseEvent{Net::NetPhase::CharSelect});
    // PrizeMinutes goes to −1 and not 0, because 0 is a real stage whose prize is already due.
    Check(!gifts.OfflineKnown && !gifts.BoxKnown && !gifts.PerDayKnown && gifts.PrizeMinutes == -1,
          "karakter seçiminde durum sıfırlandı");
}

// ---- once a day

Routine GiftTest::Daily()
{
    // Counts messages received from this point on, so the ones that came at log-in do not satisfy
    // the waits.
    Records since(*this);
    _told = {};
    Sends("4768", [this] { return G().QueryPerDay(); });
    co_await WaitFor([&] { return since.Received(13226) > 0; }, 4, "4768 → 13226");
    Check(_told.Days > 0 && G().CanTakeDailyGift() && G().CanTakeDailyPay(),
          Format("13226 {{0,0}} (hediye {0}, maaş {1}); CanTakeDailyGift {2}", G().DailyGiftTaken, G().DailyPayTaken,
                 G().CanTakeDailyGift()));

    const int32_t before = Count(ZelkGifts::DailyGiftItem);
    Sends("4763 günlük hediye", [this] { return G().TakeDailyGift(); });
    co_await WaitFor([&] { return G().DailyGiftTaken; }, 5, "4763 → 13225");
    co_await WaitFor([&] { return Count(ZelkGifts::DailyGiftItem) > before; }, 3, "650771 çantada");
    Check(Count(ZelkGifts::DailyGiftItem) == before + 1 && _told.Gifts == 1,
          Format("13225 → {0} ({1}) çantada {2} → {3}, DailyGiftTaken", ZelkGifts::DailyGiftItem,
                 Items::ZelkItemDb::Name(ZelkGifts::DailyGiftItem), before, Count(ZelkGifts::DailyGiftItem)));
    std::string why;
    const bool again = Taken(G().TakeDailyGift(), why);
    Check(!again, Format("ikinci günlük hediye yerel ret ({0})", why));
    // Taken before the request, since the wait compares the purse with this sum plus LastPay,
    // which is itself read again on each try.
    const int64_t money = Mine().FreeMoney;
    Sends("4762 günlük maaş", [this] { return G().TakeDailyPay(); });
    co_await WaitFor([this] { return G().DailyPayTaken; }, 5, "4762 → 13224");
    co_await WaitFor([&] { return Mine().FreeMoney == money + G().LastPay; }, 3, "maaş kesede");
    Check(_told.Pays == 1 && IsNear(G().LastPay, GfPay(Mine().Level)),
          Format("13224 maaş {0} (sv {1}; sunucu formülü {2})", G().LastPay, Mine().Level, GfPay(Mine().Level)));
    Refuses("ikinci maaş", [this] { return G().TakeDailyPay(); });

    // Starts the count afresh: the first gift and pay have already brought one 13225 and one
    // 13224. The unchecked calls skip the local refusal just tested, so it is the server's silence
    // that is measured, over a fixed pause.
    since.Mark();
    G().TakeDailyGiftUnchecked();
    G().TakeDailyPayUnchecked();
    co_await Seconds(1.5);
    Check(since.Received(13225) == 0 && Count(ZelkGifts::DailyGiftItem) == before + 1, "ikinci 4763 (denetimsiz) sessiz");
    Check(since.Received(13224) == 0 && _told.Pays == 1, "ikinci 4762 (denetimsiz) sessiz");
    _told.Days = 0;
    Sends("4768", [this] { return G().QueryPerDay(); });
    co_await WaitFor([&] { return since.Received(13226) > 0; }, 4, "4768 → 13226 (ikinci)");
    Check(_told.Days > 0 && G().DailyGiftTaken && G().DailyPayTaken,
          Format("13226 {{{0},{1}}}", int32_t(G().DailyGiftTaken), int32_t(G().DailyPayTaken)));
    co_await Wipe({ZelkGifts::DailyGiftItem});
}

// ---- for being away

Routine GiftTest::Offline()
{
    // Builds a wait condition with its own copy of the number, so giving before a new value later
    // does not alter a condition already handed out.
    const auto update = [this](int32_t before) { return [this, before] { return G().OfflineUpdates > before; }; };
    int32_t before = G().OfflineUpdates;
    Sends("4761", [this] { return G().QueryOffline(); });
    co_await WaitFor(update(before), 4, "4761 → 13222");
    // The pool is 0 owing to the reset in Play. The maximum must divide evenly by
    // OfflineMaxMinutes, or the minute rate taken from it would be inexact.
    Check(G().OfflinePool == 0 && G().OfflineLevel == Mine().Level && G().OfflineMax % ZelkGifts::OfflineMaxMinutes == 0
              && IsNear(G().OfflinePerMinute(), GfPerMinute(Mine().Level)),
          Format("13222 [{0}, {1}, {2}]: dakikalık {3} (sunucu formülü {4}), üst = dakikalık × {5}", G().OfflinePool,
                 G().OfflineMax, G().OfflineLevel, G().OfflinePerMinute(), GfPerMinute(Mine().Level),
                 ZelkGifts::OfflineMaxMinutes));
    // Noted ahead of the command, because the update may arrive before Gm returns and would
    // otherwise be waited for in vain.
    before = G().OfflineUpdates;
    co_await Gm(".hediye cevrimdisi 60", "hediye:");
    co_await WaitFor(update(before), 3, ".hediye cevrimdisi 60 → 13222");
    const uint32_t pool = G().OfflinePool;
    Check(pool == 60 * G().OfflinePerMinute() && G().OfflinePoolMinutes() == 60,
          Format(".hediye cevrimdisi 60 → havuz {0} (= {1} × 60), {2} dk, doluluk %{3:0.###}", pool, G().OfflinePerMinute(),
                 G().OfflinePoolMinutes(), 100 * G().OfflineFill()));
    before = G().OfflineUpdates;
    co_await Gm(".hediye sihir 100", "师门");
    co_await WaitFor(update(before), 3, "师门 kancası → 13223 + 13222");
    // The bonus is paid out of the pool, not on top of it: at 681 a minute, 60 minutes make
    // 40'860, and 40'760 remain. The event counter has run since Daily cleared it.
    Check(_told.Bonuses == 1 && G().LastOfflineBonus == 100 && G().OfflinePool == pool - 100,
          Format("13223 [{0}] OfflineBonus olayı, havuz {1} → {2}", G().LastOfflineBonus, pool, G().OfflinePool));

    Sends("4698 eski çevrimdışı", [this] { return G().FetchOldOffline(0); });
    co_await WaitFor([this] { return G().OldOfflineCode == 3; }, 4, "4698 → 13857");
    Check(G().OldOfflineCode == 3, Format("13857 {{−1,−1,{0}}} ({1}) — eski sistem ölü", G().OldOfflineCode,
                                          ZelkGifts::OldOfflineText(G().OldOfflineCode, 0)));
}

// ---- for being online

Routine GiftTest::OnlinePrize()
{
    // Counted on through ClaimPrize, which expects a second timer start for the next stage.
    _told.Timers = 0;
    Sends("4694 {1}", [this] { return G().OpenPrize(); });
    // The window, the started flag and the items are separate pieces of state, so one being set
    // does not mean the others are.
    co_await WaitFor([this] { return G().PrizeWindowOpen && G().PrizeStarted == true && !G().PrizeItems().empty(); }, 5,
                     "4694 {1} → panel 45 + 13523 + 13248");
    Check(_told.Timers > 0, "PrizeTimerStarted olayı");
    if (G().PrizeItems().empty())
        co_return;
    std::vector<std::string> prizes, kinds;
    for (const Items::ItemPtr& item : G().PrizeItems()) {
        prizes.push_back(Format("{0}×{1}", item->Name(), item->Count));
        kinds.push_back(Format("{0}x{1}", item->ExcelId, item->Count));
    }
    json.Set("prize", Base::Join(kinds, ","));
    Step(Format("çevrimiçi ödül açıldı: kademe {0} dk, panel 45 [{1}], 13248 {{1}}", G().PrizeMinutes, Base::Join(prizes, ", ")));
    // Skipped when the prize is already due, as an early claim can then no longer be tried.
    // Otherwise the claim is tried through the local check and past it, and the number of claims
    // seen must not move.
    if (!G().CanClaimPrize()) {
        std::string why;
        const bool early = Taken(G().ClaimPrize(), why);
        Check(!early, Format("süre dolmadan yerel ret ({0}); kalan {1:0} sn", why, G().PrizeSecondsLeft()));
        const int32_t claims = G().PrizeClaimsSeen;
        G().ClaimPrizeUnchecked();
        co_await Seconds(1.5);
        Check(G().PrizeClaimsSeen == claims, "erken 4694 {2} (denetimsiz) sessiz");
    }
    Frame(7.5f, 22, 25);
    co_await ShotWith(
        "hediye_cevrimici",
        Engine::Ui::Markup(
            "<color=#FFEB80>Hediyeler (P19)\nçevrimiçi ödül: kademe {0} dk, kalan {1:0} sn, alım {2}\npanel 45: {3}\n"
            "çevrimdışı havuz {4} / {5} (≈{6} dk)\ngünlük hediye {7}, maaş {8}</color>")
            .With(G().PrizeMinutes, G().PrizeSecondsLeft(), G().PrizeClaimsSeen, Base::Join(prizes, ", "), G().OfflinePool,
                  G().OfflineMax, G().OfflinePoolMinutes(), G().DailyGiftTaken ? "alındı" : "-",
                  G().DailyPayTaken ? Base::ToText(G().LastPay) : "-"));
    // Sits out the real countdown with five seconds to spare: a stage of 5 minutes gives a limit
    // of 305 seconds. A long first stage therefore makes the whole run long.
    co_await WaitFor([this] { return G().CanClaimPrize(); }, G().PrizeMinutes * 60 + 5, "çevrimiçi ödül sayacı bitti");
    if (G().CanClaimPrize())
        co_await ClaimPrize();
}

Routine GiftTest::ClaimPrize()
{
    const Items::ItemPtr prize = G().PrizeItems()[0];
    // Copied before claiming, because the claim brings the next stage, with other items and other
    // minutes, into the same fields. The wait uses the changed minutes as the sign that this has
    // happened.
    const int32_t kind = prize->ExcelId, count = prize->Count, before = Count(kind), minutes = G().PrizeMinutes;
    Sends("4694 {2}", [this] { return G().ClaimPrize(); });
    co_await WaitFor([&] { return Count(kind) == before + count && G().PrizeMinutes != minutes; }, 5,
                     "ödül çantada + sonraki kademe");
    Check(_told.Claims == 1 && G().LastPrizeRate == 0 && Count(kind) == before + count,
          Format("13859 {{1,0,0}} {0}; {1}: {2} → {3}", ZelkGifts::PrizeRateText(G().LastPrizeRate), kind, before, Count(kind)));
    Check(_told.Timers > 1 && !G().PrizeItems().empty() && G().PrizeWindowOpen,
          Format("sonraki kademe: 13523 {0} dk, panel 45 [{1}]", G().PrizeMinutes, G().PrizeItems().size()));
    // One claim out of ten, counted by the server since the reset in Play.
    co_await Gm(".hediye", "alım=1/10");
    Check(!reply.empty(), ".hediye → " + reply);
}

// ---- the gift box

Routine GiftTest::GiftBox()
{
    co_await Gm(Format(".hediye ver {0} 2", GfBoxGift), "kutuya");
    co_await WaitFor([this] { return G().BoxHint; }, 4, ".hediye ver → 13729");
    Check(G().BoxHint && _told.Hints > 0, Format(".hediye ver {0} 2 → 13729 BoxHintReceived ({1})", GfBoxGift, reply));
    const int32_t updates = G().BoxUpdates;
    Sends("4518", [this] { return G().RequestBox(); });
    co_await WaitFor([&] { return G().BoxUpdates > updates; }, 5, "4518 → 13727");
    const auto& box = G().Box;
    // Searches from the back, so that of several equal unclaimed entries the last one listed is
    // taken. Claimed entries stay in the box and have to be passed over.
    const auto entry = std::find_if(box.rbegin(), box.rend(), [](const GiftBoxEntry& each) {
        return each.GiftId == GfBoxGift && each.Count == 2 && !each.Claimed;
    });
    Check(entry != box.rend() && G().BoxTotal >= int32_t(box.size()),
          Format("13727 {{{0}, {1}}}: {2}", box.size(), G().BoxTotal, BoxText(box)));
    // Records −1 when nothing matched; the iterator must not be read in that case, and the claim
    // is left out too.
    json.Set("boxFid", entry == box.rend() ? -1 : entry->Fid);
    if (entry != box.rend())
        co_await ClaimGift(*entry);
}

// Takes the entry by value: the coroutine is suspended during its waits, and a reference into the
// box could dangle if the list were replaced meanwhile.
Routine GiftTest::ClaimGift(GiftBoxEntry entry)
{
    Check(entry.ItemId() == GfBoxItem, Format("tablo: hediye {0} → eşya {1} ({2})", GfBoxGift, entry.ItemId(), entry.ItemName()));
    const int32_t before = Count(GfBoxItem);
    // Looks the entry up again on each try and allows for its absence, instead of holding on to a
    // pointer across the waits.
    const auto claimed = [&] { return G().BoxEntry(entry.Fid) && G().BoxEntry(entry.Fid)->Claimed; };
    Sends(Format("4511 F_ID {0}", entry.Fid), [&] { return G().Claim(entry.Fid); });
    co_await WaitFor(claimed, 5, "4511 → 13726");
    // The entry holds the gift twice, so one claim brings two items.
    co_await WaitFor([&] { return Count(GfBoxItem) == before + 2; }, 3, "651043 × 2 çantada");
    std::string why;
    const bool again = Taken(G().Claim(entry.Fid), why);
    Check(!again, Format("aynı F_ID yerel ret ({0})", why));

    // The −1 means nothing heard yet, as result codes start at 0. Here the server does answer a
    // repeated claim, unlike the repeated daily gift, so the code itself can be checked and not
    // just a silence.
    int32_t result = -1;
    const Base::Subscription heard =
        G().BoxClaimResult.Subscribe([&](int32_t code, int32_t, const std::string&) { result = code; });
    G().ClaimUnchecked(entry.Fid);
    co_await WaitFor([&] { return result >= 0; }, 5, "aynı F_ID → 13726");
    Check(result == Protocol::Game::GiftUseResult::NotListed && Count(GfBoxItem) == before + 2,
          Format("aynı F_ID (denetimsiz) → 13726 {{{0}}} {1}", result, ZelkGifts::UseResultText(result)));
    co_await Wipe({GfBoxItem});
}

// ---- after another log-in

Routine GiftTest::Return()
{
    // Bound once and read on both sides of the Relog, so the step counts on B's module object
    // living through it.
    ZelkGifts& theirs = *SB->Gift;
    co_await PB->EnsureLevel(ZelkGifts::OfflineMinLevel);
    PB->Command(".hediye sifirla");
    // Five minutes' worth, after a reset to zero, so that the pool compared later is surely not
    // empty. A pool of 0 would look the same whether it was kept or lost.
    PB->Command(".hediye cevrimdisi 5");
    co_await PeerWait([&] { return theirs.OfflinePool > 0; }, 3, "B .hediye cevrimdisi 5 → 13222");
    std::string why;
    why = theirs.TakeDailyGift().Why();
    co_await PeerWait([&] { return theirs.DailyGiftTaken; }, 5, "B 4763 → 13225 " + why);
    const uint32_t pool = theirs.OfflinePool;
    co_await PB->Relog();
    // Rewards shows that character select clears both flags, so seeing them set again means the
    // values came with the new log-in and are not left over from the old one.
    co_await PeerWait([&] { return theirs.OfflineKnown && theirs.PerDayKnown; }, 6, "B girişte 13222 + 13226");
    Mark("relogB", theirs.OfflinePool == pool && pool > 0 && theirs.DailyGiftTaken,
         Format("B yeniden girişte kayıttan: havuz {0} (önce {1}), 13226 hediye {2} (önce True)", theirs.OfflinePool, pool,
                theirs.DailyGiftTaken));
    PB->Command(".hediye sifirla");
}

}

}
