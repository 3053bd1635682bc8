/*
 * Changes the standing of character A on the running server by commands and compares the server's
 * own status line with what the client's module holds. Play takes a snapshot first and goes back
 * to it at the end, so the steps between may leave values behind for each other: the points set in
 * one are spent in the next. The same is then done with B, who logs out and in again between
 * setting and checking. Replies to status commands go through one parser, whose result is shared
 * in _state.
 */
#include "Base/Regex.h"
#include "Features/Contest/ZelkRepute.h"
#include "GameData/Tables/ExchangeTable.h"
#include "GameData/Tables/PrestigeLevelTable.h"
#include "GameData/Tables/ReputeMedalTable.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Repute::ReputeShopEntry;
using Repute::ReputeShopKind;
using Repute::ZelkRepute;

namespace {

// Answer codes, which belong to different requests: the first two answer an exchange, NoMedal
// answers the medal request. Medal is no code but the item id that Tables looks up.
constexpr int32_t Bought = 5, TooLittleRepute = 2, NoMedal = 4, Medal = 660400;

/// How a character stands with the world, as the server's line tells it.
struct ItbState {
    int64_t Repute = 0, Master = 0;
    // Kept as text because it can have a fraction that the client doesn't show: 2917.4 reaches it
    // as 2917. Restore sends the text back as it was read.
    std::string Prestige = "0";    // as the server writes it
    int32_t PrestigeLv = 0, Reputation = 0;
    std::string Title = "-";

    // Gives nothing if the line doesn't have the expected form, as when a command was refused.
    // Callers take that as a failure instead of working with zeros.
    static std::optional<ItbState> Parse(std::string_view line)
    {
        static const Base::Regex form("声望=(\\d+) 威望=(-?[\\d.]+) \\(sv (\\d+)\\) 声誉=(-?\\d+) 师门=(\\d+) unvan=(\\S+)");
        const auto found = form.Find(line);
        if (!found)
            return {};
        const auto number = [&](size_t group) { return Base::ParseInt(found->Groups[group]).value_or(-1); };
        // The values follow the order of the members, not that of the groups: Master is declared
        // second but is the fifth group. Reordering the members would mix up the values without an
        // error.
        return ItbState{number(1), number(5), std::string(found->Groups[2]), number(3), number(4), std::string(found->Groups[6])};
    }
    std::string ToString() const
    {
        return Format("声望 {0}, 威望 {1} (sv {2}), 声誉 {3}, 师门 {4}, unvan {5}", Repute, Prestige, PrestigeLv, Reputation,
                      Master, Title);
    }
    // Compares the prestige as text and includes the title, so a restored state is equal only if
    // the server writes the very same line again.
    bool operator==(const ItbState&) const = default;
};

/// Reputation points, prestige, renown and master contribution: what changes them, what they buy, and that they last.
class ReputeTest final : public CraftPart {
    Routine Play() override;
    void Tables();
    Routine Ask(OtherPlayer* player = nullptr);    // into _state; none is A
    Routine Command(OtherPlayer* player, std::string command);
    Routine Restore(OtherPlayer* player, ItbState before);
    Routine Points();
    Routine Exchange(ReputeShopKind kind);
    // code is the answer expected from the server; none means that it must stay silent.
    Routine Unasked(ReputeShopKind kind, int32_t id, std::optional<int32_t> code, std::string what);
    Routine PractiseMedal();
    Routine Prestige();
    Routine Title();
    Routine Renown();
    Routine Persist();

    ZelkRepute& R() const { return *SA->Repute; }
    // Holds the last status read, or nothing if that reply couldn't be parsed. Each Ask overwrites
    // it, so whoever needs a state for later takes a copy.
    std::optional<ItbState> _state;
    std::string _ownTitle;    // "-": A has none, and may try one
};

const SocialPart::Entry<ReputeTest> reputeTest("itibar");

Routine ReputeTest::Play()
{
    constexpr int32_t contribution = 20;
    Tables();
    // The four values are reported known one by one after login, so all have to be there before
    // they can be compared with the server's line.
    co_await WaitFor([this] { return R().ReputeKnown() && R().PrestigeKnown() && R().MasterValKnown() && R().ReputationKnown(); },
                     5, "girişte 13910 {3}/13914/INIT");
    co_await Ask();
    // Stops before anything is changed: without a readable state there would be nothing to
    // restore.
    if (!_state)
        co_return Fail(".itibar durumu okunamadı: " + reply + " (sunucuda itibar kapalı?)");
    const ItbState before = *_state;
    _ownTitle = before.Title;
    Check(R().ReputeKnown() && R().PrestigeKnown() && R().MasterValKnown() && R().ReputationKnown(),
          Format("girişte: 声望 {0}, 威望 {1} (sv {2}), 声誉 {3}, 师门 {4}", R().Repute, R().Prestige, R().PrestigeLevel(),
                 R().Reputation, R().MasterVal));
    json.Set("repute0", before.Repute).Set("master0", before.Master);
    json.Set("prestige0", before.Prestige).Set("reputation0", before.Reputation);
    // Compares the prestige level but not the prestige itself, since the server's text may have a
    // fraction where the client has a whole number.
    Check(before.Repute == R().Repute && before.Reputation == R().Reputation && before.Master == R().MasterVal
              && before.PrestigeLv == R().PrestigeLevel(),
          "sunucu durumu = istemci: " + before.ToString());
    co_await EcoClearIfFull(nullptr);

    // Goes before the exchange, which needs points to spend: it leaves A with 1010.
    co_await Points();
    co_await Exchange(ReputeShopKind::Repute);
    co_await PractiseMedal();
    co_await Prestige();
    // Remembered here because Restore has no command for the master contribution, although it
    // checks it. What is granted and spent below must be evened out before that.
    const int64_t master = R().MasterVal;
    co_await Gm(Format(".gunluk katki {0}", contribution), "günlük katkı");
    co_await WaitFor([&] { return R().MasterVal == master + contribution; }, 4, ".gunluk katki 20 → 13245 {1}");
    Check(R().MasterVal == master + contribution, Format(".gunluk katki 20 → istemci 师门 {0} → {1}", master, R().MasterVal));
    co_await Exchange(ReputeShopKind::Master);
    // Sends the difference, which may be negative: if 15 of the 20 granted were spent, the value
    // is 5 above the start and the command takes 5 away.
    co_await Gm(Format(".gunluk katki {0}", master - R().MasterVal), "günlük katkı");
    co_await WaitFor([&] { return R().MasterVal == master; }, 4, "师门 geri");
    Check(R().MasterVal == master, Format("师门 katkısı geri: {0} (giriş {1})", R().MasterVal, master));
    co_await Renown();
    co_await Persist();
    co_await Restore(nullptr, before);
    json.Set("exchanges", R().ExchangesSent).Set("events", int64_t(R().Events.size()));
}

// Needs no server, only the client's tables. The numbers expected here are those of the table
// data, so an edit to the shops or the prestige levels has to be followed here.
void ReputeTest::Tables()
{
    const auto& levels = ZelkRepute::Levels();
    const auto& errors = ZelkRepute::TableErrors();
    Check(errors.empty(), "tablolar yüklendi" + (errors.empty() ? "" : ": " + Base::Join(errors, "; "))
                              + "; FormulaParameter.cfg " + (ZelkRepute::Config().FromFile ? "dosyadan" : "varsayılan"));
    const auto points = ZelkRepute::Shop(ReputeShopKind::Repute), master = ZelkRepute::Shop(ReputeShopKind::Master);
    Check(points.size() == 7 && master.size() == 32,
          Format("声望 dükkânı {0} satır, 师门 dükkânı {1} satır (belge: 7 / 8)", points.size(), master.size()));
    std::vector<std::string> pointRows, masterRows;
    for (const ReputeShopEntry& row : points)
        pointRows.push_back(
            Format("#{0} {1}({2}){3} ← {4}", row.Line, row.PlainName(), row.ItemId, row.ItemKnown ? "" : "?", row.Price));
    for (const ReputeShopEntry& row : master)
        masterRows.push_back(Format("{0}: {1}({2}) ← {3}", row.Id, row.PlainName(), row.ItemId, row.Price));
    Step("声望 dükkânı: " + Base::Join(pointRows, " | "));
    Step("师门 dükkânı: " + Base::Join(masterRows, " | "));

    std::vector<int32_t> least;
    for (int32_t level = 1; level <= 7; level++)
        least.push_back(levels.MinValue(level));
    // Tries both sides of a border: level 4 begins at 8542, so 8541 must still be level 3.
    Check(levels.MinValue(4) == 8542 && ZelkRepute::PrestigeLevelOf(8541) == 3 && ZelkRepute::PrestigeLevelOf(122'034) == 7,
          "威望 seviye tablosu: sv1..7 = [" + List(least, ",") + "]");
    // Null if the table lacks the medal; the step then says so, and nothing fails.
    const auto* const medal = ZelkRepute::MedalInfo(Medal);
    Step(Format("madalya 660400: {0}; madalya tablosu {1} satır",
                medal ? Format("tür {0}, sv {1}, gereken itibar {2}, deneyim {3}", medal->Type, medal->Level, medal->NeedRepute,
                               medal->NeedExp)
                      : "tabloda yok",
                ZelkRepute::Medals() ? ZelkRepute::Medals()->Rows.size() : 0));
    // Expects the first item of the shop to be missing from the client's item table, which is the
    // case that a window would have to mark. The test for an empty shop must stay in front of the
    // access.
    Check(!points.empty() && !points[0].ItemKnown,
          Format("satır 0 madalyası {0} istemci eşya tablosunda tanımsız → arayüz işaretleyebilir",
                 points.empty() ? 0 : points[0].ItemId));
}

Routine ReputeTest::Ask(OtherPlayer* player)
{
    co_await Command(player, ".itibar");
    // An unreadable reply empties _state, so an older state can't pass for the current one.
    _state = ItbState::Parse(reply);
}

// Sends the command as A, or as the given player, and puts the answer into reply. Callers can thus
// read it the same way as after Gm.
Routine ReputeTest::Command(OtherPlayer* player, std::string command)
{
    Records since = player ? Records(*this, *player) : Records(*this);
    co_await since.Ask(std::move(command), "itibar 声望");
    reply = since.answer;
}

// The state is taken by value, so it stays alive and unchanged in the coroutine while Ask writes a
// new _state.
Routine ReputeTest::Restore(OtherPlayer* player, ItbState before)
{
    // Only a character that had no title has it cleared. One that had a title keeps it, and
    // Prestige doesn't try a new one on such a character.
    if (before.Title == "-")
        co_await Command(player, ".itibar temizle");
    for (const std::string& command : {Format(".itibar set {0}", before.Repute), Format(".itibar prestige {0}", before.Prestige),
                                       Format(".itibar reputation {0}", before.Reputation)})
        co_await Command(player, command);
    co_await Ask(player);
    const std::string server = _state ? _state->ToString() : reply;
    // For B only the server's state is judged here. For A the client has to follow as well, which
    // may take a moment longer than the server's answer.
    if (player)
        co_return Check(_state == before, "B geri yüklendi: " + server);
    const auto knows = [&] {
        return R().Repute == before.Repute && R().Reputation == before.Reputation && R().MasterVal == before.Master;
    };
    co_await Await(knows, 4);
    Check(_state == before && knows(), Format("A geri yüklendi: sunucu {0}; istemci 声望 {1}, 威望 {2}, 声誉 {3}, 师门 {4}",
                                              server, R().Repute, R().Prestige, R().Reputation, R().MasterVal));
}

// Watches each change of the points both as a value and as an event. Kind is 2 when the command
// sets the value and 0 when it adds to it.
Routine ReputeTest::Points()
{
    struct Change {
        int64_t Before, Now, By;
        int32_t Kind;
    };
    std::vector<Change> changes;
    const Base::Subscription heard = R().ReputeChanged.Subscribe(
        [&](int64_t before, int64_t now, int64_t by, int32_t kind) { changes.push_back({before, now, by, kind}); });
    // Demands that the value, the last event's result and its kind all fit, so that a value
    // without its event isn't enough. The test for an empty list has to come before back().
    const auto ended = [&](int64_t now, int32_t kind) {
        return R().Repute == now && !changes.empty() && changes.back().Now == now && changes.back().Kind == kind;
    };
    co_await Gm(".repute 1000", "change repute ok");
    co_await WaitFor([&] { return ended(1000, 2); }, 3, ".repute 1000 → 13910 {2,2,0}");
    Check(ended(1000, 2), Format(".repute 1000 → '{0}'; istemci 声望 {1}, olay {2}", reply, R().Repute,
                                 changes.empty() ? "yok" : Format("{0}→{1}", changes.back().Before, changes.back().Now)));
    // A negative value must be refused with "fail" and leave the 1000 alone; the next step counts
    // on that when it expects 1000 + 10 = 1010.
    co_await Gm(".repute -5", "fail");
    Check(R().Repute == 1000, Format(".repute -5 → '{0}', 声望 değişmedi ({1})", reply, R().Repute));
    co_await Gm(".itibar add 10", "itibar ");
    co_await WaitFor([&] { return ended(1010, 0) && changes.back().By == 10; }, 3, ".itibar add 10 → 13910 {2,0,0}");
    Check(ended(1010, 0),
          Format(".itibar add 10 → 声望 {0}, olay fark {1}", R().Repute, changes.empty() ? 0 : changes.back().By));
}

// ---- what the points buy

Routine ReputeTest::Exchange(ReputeShopKind kind)
{
    // Buys the first row that A can pay for and then tries the first that he can't. It needs one
    // of each, so the caller has to leave some points, but not enough for the whole shop.
    const auto shop = ZelkRepute::Shop(kind);
    const auto isCheap = [&](const ReputeShopEntry& row) { return R().CanAfford(&row); };
    const auto cheap = std::ranges::find_if(shop, isCheap), dear = std::ranges::find_if_not(shop, isCheap);
    if (cheap == shop.end() || dear == shop.end())
        co_return Fail(Format("{0} dükkânında ucuz ya da pahalı satır yok", ZelkRepute::KindName(kind)));

    // The −1 values mean that no answer came or that it named no row, so a missing result can't
    // look like a purchase.
    struct Result {
        ReputeShopKind Kind = {};
        int32_t Code = -1;
        uint32_t Spent = 0, Left = 0;
        int32_t Row = -1;
    };
    const bool isMaster = kind == ReputeShopKind::Master;
    std::optional<Result> result;
    const Base::Subscription heard =
        R().ExchangeDone.Subscribe([&](ReputeShopKind of, int32_t code, uint32_t spent, uint32_t left, const ReputeShopEntry* row,
                                       const std::string&) { result = Result{of, code, spent, left, row ? row->Id : -1}; });
    // Points and items are counted before the request, because the checks are about the
    // differences. At 1010 points and a price of 100, the answer has to say 100 spent and 910
    // left, and the client has to hold 910.
    const int64_t points = R().ValueOf(kind);
    const int32_t count = Mine().CountInBag(cheap->ItemId);
    Sends("takas isteği " + cheap->ToString(), [&] { return R().Exchange(&*cheap); });
    // Waits for both the answer and the item, as either may arrive first.
    co_await WaitFor([&] { return result && Mine().CountInBag(cheap->ItemId) > count; }, 5, "takas: eşya çantada");
    const Result done = result.value_or(Result());
    Check(result && result->Kind == kind && result->Row == cheap->Id && result->Code == Bought
              && result->Spent == uint32_t(cheap->Price) && R().ValueOf(kind) == points - cheap->Price
              && result->Left == R().ValueOf(kind),
          (isMaster ? "师门 takası " : "takas sonucu ")
              + Format("{{0,{0}}} {1}: harcanan {2}, kalan {3}; istemci {4}; {5} {6} → {7}", done.Code,
                       ZelkRepute::ExchangeResultText(done.Code, isMaster), done.Spent, done.Left, R().ValueOf(kind),
                       cheap->ItemName, count, Mine().CountInBag(cheap->ItemId)));
    // The client has to refuse this row by itself. The row is then sent past the client's rules,
    // to see that the server refuses it too. The purchase only lowered the points, so the row is
    // still too dear.
    Refuses(Format("satır {0} ({1} > {2})", dear->Id, dear->Price, R().ValueOf(kind)), [&] { return R().Exchange(&*dear); });
    co_await Unasked(kind, dear->Id, TooLittleRepute, Format("satır {0} denetimsiz", dear->Id));
    co_await Unasked(kind, 9999, {}, "satır 9999 (tablo dışı)");
    co_await Wipe({cheap->ItemId});
}

/// What the client's own rules would not ask for. The server is silent about what it doesn't sell.
Routine ReputeTest::Unasked(ReputeShopKind kind, int32_t id, std::optional<int32_t> code, std::string what)
{
    const int64_t points = R().ValueOf(kind);
    std::optional<int32_t> result;
    const Base::Subscription heard = R().ExchangeDone.Subscribe(
        [&](ReputeShopKind, int32_t answer, uint32_t, uint32_t, const ReputeShopEntry*, const std::string&) { result = answer; });
    R().ExchangeUnchecked(kind, id);
    // A fixed wait, because silence is one of the expected results and there is no event that
    // would end it.
    co_await Seconds(1.5);
    // Comparing the optionals covers both cases: two empty ones mean the expected silence, two
    // filled ones the same code. The points must be unchanged in either case.
    Check(result == code && R().ValueOf(kind) == points,
          Format("{0} → {1}", what,
                 result ? ZelkRepute::ExchangeResultText(*result, kind == ReputeShopKind::Master) : "sunucu sessiz"));
}

// A has no medal to improve, so the expected answer is a refusal; the code starts at −1 to tell
// "no answer yet" from an answer of 0.
Routine ReputeTest::PractiseMedal()
{
    int32_t code = -1;
    const Base::Subscription heard = R().PractiseDone.Subscribe([&](int32_t answer, const std::string&) { code = answer; });
    Sends("madalya geliştirme isteği (4732 {1})", [this] { return R().PractiseMedal(); });
    co_await WaitFor([&] { return code >= 0; }, 4, "4732 {1} → 13910 {1}");
    Check(code == NoMedal,
          Format("madalya geliştirme → {{1,{0}}} {1} (panel 68 boş, orijinal gibi)", code, ZelkRepute::PractiseResultText(code)));
}

// ---- what prestige allows

Routine ReputeTest::Prestige()
{
    // Collects each level reported. The check wants exactly one entry, 4, so a rise reported step
    // by step through the levels in between would fail.
    std::vector<int32_t> levels;
    const Base::Subscription heard = R().PrestigeLevelChanged.Subscribe([&](int32_t, int32_t now) { levels.push_back(now); });
    const auto set = [this](int32_t value) { return Gm(Format(".itibar prestige {0}", value), "itibar "); };
    // Read from the table, so that the value lies exactly on the border where the level begins.
    const int32_t fourth = ZelkRepute::Levels().MinValue(4);
    co_await set(fourth);
    co_await WaitFor([&] { return R().Prestige == fourth && R().PrestigeLevel() == 4; }, 4,
                     Format(".itibar prestige {0} → NUPL 34", fourth));
    Check(levels == std::vector{4} && R().SceneChatCooldown() == 10 && R().CanEditUserTitle(),
          Format("威望 {0} → seviye {1} (sonraki {2}), sahne sohbeti beklemesi {3} sn, özel unvan {4}; seviye olayları {5}",
                 R().Prestige, R().PrestigeLevel(), R().NextPrestigeLevelMin(), R().SceneChatCooldown().value_or(-1),
                 R().CanEditUserTitle(), List(levels, " ")));
    // Has to happen while level 4 lasts, because after the drop to 100 the client refuses a title.
    // It is left out if A has one already, which the test would overwrite.
    if (_ownTitle == "-")
        co_await Title();
    else
        Step("özel unvan sınaması atlandı (A'nın mevcut unvanı '" + _ownTitle + "' korunuyor)");
    json.Set("title", _ownTitle == "-");
    Frame(6.5f, 22, 30);
    co_await Shot("itibar_durum");
    // Falls below the first level, so the level is 0 and the right to a title of one's own is
    // gone. The picture is taken before this, while there is still a level to show.
    co_await set(100);
    co_await WaitFor([this] { return R().Prestige == 100 && R().PrestigeLevel() == 0; }, 4, ".itibar prestige 100 → NUPL 34");
    Check(R().PrestigeLevel() == 0 && !R().CanEditUserTitle(), Format("威望 100 → seviye {0}", R().PrestigeLevel()));
    Refuses("özel unvan", [this] { return R().SetUserTitle("X"); });
}

// The event and the stored title are checked separately, as the module could report a save without
// keeping the text.
Routine ReputeTest::Title()
{
    const std::string title = "Deniz";
    std::string saved;
    const Base::Subscription heard = R().UserTitleSaved.Subscribe([&](const std::string& text) { saved = text; });
    Sends("özel unvan '" + title + "' (4383 {2})", [&] { return R().SetUserTitle(title); });
    co_await WaitFor([&] { return !saved.empty(); }, 4, "4383 {2} → 13543 {2}");
    Check(saved == title && R().UserTitle == title, "13543 {2} özel unvan '" + saved + "' kaydedildi");
}

Routine ReputeTest::Renown()
{
    // Starts at −1 because 0 is a valid answer: a ranking may be empty. Without an answer the −1
    // becomes a huge size_t and can't match the list's size.
    int32_t rows = -1;
    const Base::Subscription heard = R().ReputationRankReceived.Subscribe([&](int32_t count) { rows = count; });
    Sends("4812 声誉 sıralaması isteği", [this] { return R().RequestReputationRank(); });
    co_await WaitFor([&] { return rows >= 0 && R().ReputationRankKnown; }, 4, "4812 → 13863 {30}");
    Check(size_t(rows) == R().ReputationRank.size(), Format("13863 {{30}} liste {0} satır", rows));
    co_await Gm(".itibar reputation 7", "itibar ");
    co_await WaitFor([this] { return R().Reputation == 7; }, 4, ".itibar reputation 7 → 13914");
    Check(R().Reputation == 7, Format(".itibar reputation 7 → istemci 声誉 {0}", R().Reputation));
}

/// B comes back, and stands as he did.
Routine ReputeTest::Persist()
{
    // Read again after the new login, so the module behind this reference has to outlive it.
    const ZelkRepute& theirs = *SB->Repute;
    // The prestige is set to 2917.4 below, of which the client shows 2917. That is under the 8542
    // of level 4, hence level 3.
    const auto stands = [&] {
        return theirs.Repute == 777 && theirs.Prestige == 2917 && theirs.PrestigeLevel() == 3 && theirs.Reputation == 3;
    };
    co_await Ask(PB);
    if (!_state)
        co_return Fail("B durumu okunamadı: " + reply);
    const ItbState before = *_state;
    Step("B girişteki durum: " + before.ToString());
    for (const char* const command : {".itibar set 777", ".itibar prestige 2917.4", ".itibar reputation 3"})
        co_await Command(PB, command);
    // Makes sure that B's client has the new values before he leaves; otherwise a failure after
    // the login could not be told from one before it.
    co_await PeerWait(stands, 4, "B istemcide 777/2917/3");
    const auto tell = [&] {
        return Format("声望 {0}, 威望 {1} (sv {2}), 声誉 {3}, 师门 {4}", theirs.Repute, theirs.Prestige, theirs.PrestigeLevel(),
                      theirs.Reputation, theirs.MasterVal);
    };
    Step("B istemci: " + tell());
    co_await PB->Relog();
    // Also waits for the master contribution. The test never changes it for B, so it must come
    // back just as it was read at the start.
    co_await PeerWait([&] { return stands() && theirs.MasterVal == before.Master; }, 6, "B yeniden girişte değerler");
    json.Set("persistB", stands());
    Check(stands(), "B yeniden giriş (kalıcılık): " + tell());
    co_await Restore(PB, before);
}

}

}
