/*
 * Plays dungeon entry with two accounts, A on the local client and B on a second connection, after
 * checking the parsing and the table without the server. Play runs the steps in a fixed order:
 * alone, then refused, unanswered and accepted as a team, then dissolved and counted. Later steps
 * lean on earlier ones: the question number kept by one is compared in the next, and the last step
 * expects the entries made before it. A step typically notes list sizes or starts a record, sends
 * its request, waits, and then judges what came in. Home scene and purses are noted before the
 * first change and put back at the end.
 */
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Social/ZelkTeam.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Crafts/LoneModule.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Base::Format;
using Dungeon::FubenSceneRow;
using Dungeon::ZelkDungeon;
using Engine::Routine;
using Engine::Seconds;

namespace {

// Scene numbers, not table rows: the unit check expects 38 in row 1 and 10 in row 3, and Ask sends
// both the row and the scene.
constexpr int32_t AloneScene = 38, TeamScene = 10;
// The Error that comes with result Code 2 when the purse is below the fee; Alone provokes it.
constexpr uint16_t MoneyShort = 5;
constexpr uint32_t ForDungeon = 4;    // why money was taken

/// A enters a dungeon alone once he can pay for it. Then he asks B into one for teams, who refuses, is silent, and agrees.
class Dungeon2Test final : public CraftPart {
    Routine Play() override;
    void Dungeon2Unit();
    void AskBytes();
    Routine Alone();
    Routine Invite(std::string what);
    Routine Refuse();
    Routine LetWait();
    Routine EnterTogether();
    Routine Dissolve();
    Routine Counts();
    Routine DgSetMoney(OtherPlayer* player, int64_t amount) { return DgRestoreMoney(player, amount, 0); }    // all of it bound
    Routine DgRestoreMoney(OtherPlayer* player, int64_t bound, int64_t free);

    ZelkDungeon& A() const { return *SA->Dungeon; }
    ZelkDungeon& B() const { return *SB->Dungeon; }
    // Dereferences without a test, so it may be called only once Play has seen that both scenes
    // have a row.
    static const FubenSceneRow& Row(int32_t scene) { return *ZelkDungeon::RowOfScene(scene); }
    bool Ask(int32_t scene, const std::string& what);
    // Needs the scene number and the world state together, so a wait on it does not end while A is
    // still loading.
    bool IsIn(int32_t scene) const { return client->SceneId == scene && InWorld(); }
    // Gives an empty string where no notice was found, which lets Refuse use emptiness as its sign
    // that nothing has come yet.
    static std::string TextOf(const UI::ZelkUiNotify::Entry* told) { return told ? told->Text : ""; }
    using Payment = std::pair<uint32_t, int64_t>;
    static std::vector<Payment> Payments(const Records& since);
    // Stays as it was when Invite sees no question; LetWait relies on the number left here by
    // Refuse.
    int32_t _askId = -1;    // of B's last question
};

const SocialPart::Entry<Dungeon2Test> dungeon2Test("zindan2");

Routine Dungeon2Test::Play()
{
    co_await Begin([this] { Dungeon2Unit(); }, ".fbcount", "'");
    // Row would dereference null from here on. Dungeon2Unit has already failed its table check in
    // that case, so nothing more is reported.
    if (!ZelkDungeon::RowOfScene(AloneScene) || !ZelkDungeon::RowOfScene(TeamScene))
        co_return;    // said already
    const int32_t home = client->SceneId;
    // Null stands for A. The pair holds copies, so the amounts noted here do not move with the
    // purse during the test.
    const auto purse = [this](const OtherPlayer* player) {
        return std::pair(ItemsOf(player).BoundMoney, ItemsOf(player).FreeMoney);
    };
    const auto moneyA = purse(nullptr), moneyB = purse(PB);
    std::vector<std::string> counts;
    for (const auto& [scene, count] : A().Counts)
        counts.push_back(Format("{0}:{1}", scene, count));
    Step(Format("giriş listesi: A {0}, B {1}; A sahne {2}",
                A().InitListArrived ? "[" + Base::Join(counts, ", ") + "]" : "gelmedi (bugün kayıt yok)",
                B().InitListArrived ? "geldi" : "gelmedi", home));
    // The higher of the two minimum levels, so that one raise opens both dungeons to each player.
    const int32_t level = std::max(Row(AloneScene).MinLevel, Row(TeamScene).MinLevel);
    Step(Format("seviye A {0}, B {1}; gereken ≥ {2} (38: {3}–{4}, 10: {5}–{6})", client->combat->Level, PB->Level, level,
                Row(AloneScene).MinLevel, Row(AloneScene).MaxLevel, Row(TeamScene).MinLevel, Row(TeamScene).MaxLevel));
    co_await EnsureLevel(level);
    co_await PB->EnsureLevel(level);
    // Both accounts start again from no entries today: Alone waits for a count of exactly 1, and
    // Counts expects 1 too, which earlier runs would otherwise push to 2 or more.
    Chat(".resetfbtime");
    PB->Command(".resetfbtime");
    Chat(".fbteam off");
    co_await Alone();
    co_await Gm(".fbteam " + NameB(), "takım kuruldu");
    // The command's reply reaches A, but each client learns of the team by itself; A's next
    // request is meant to be a team's, so both have to know first.
    co_await WaitFor([this] { return SA->Team->InTeam() && SB->Team->InTeam(); }, 5, "takım iki tarafta");
    // The cast gives the braced list one element type; a bare nullptr beside PB would not deduce.
    // 5000 covers the team fee of 3000 once, and just one of the three requests that follow is
    // accepted.
    for (OtherPlayer* const player : {(OtherPlayer*)nullptr, PB})
        co_await DgSetMoney(player, 5000);
    // The order matters: LetWait compares its question with that of Refuse, Dissolve needs both
    // players inside, and Counts adds up what Alone and EnterTogether did.
    co_await Refuse();
    co_await LetWait();
    co_await EnterTogether();
    co_await Dissolve();
    co_await Counts();
    co_await Goto(home);
    co_await DgRestoreMoney(nullptr, moneyA.first, moneyA.second);
    co_await DgRestoreMoney(PB, moneyB.first, moneyB.second);
    const auto now = purse(nullptr), nowB = purse(PB);
    // Bound money decides here; the free amounts are only printed.
    Check(now.first == moneyA.first && nowB.first == moneyB.first,
          Format("para geri: A {0}/{1} (önce {2}/{3}), B {4}/{5} (önce {6}/{7})", now.first, now.second, moneyA.first,
                 moneyA.second, nowB.first, nowB.second, moneyB.first, moneyB.second));
}

// ---- without the server

void Dungeon2Test::Dungeon2Unit()
{
    using Protocol::Game::DungeonMessages::FbInfoEntry;
    // Fixed bytes test the parser by itself. The round trip further down could not show a mistake
    // that writer and parser share.
    const auto day = ZelkDungeon::ParseInitList(Bytes("00 02 00 00 00 48 26 01 48 27 02"));
    std::vector<std::string> counts;
    for (const FbInfoEntry& entry : day)
        counts.push_back(Format("{0}:{1}", entry.Scene, entry.Count));
    Check(day == std::vector<FbInfoEntry>{{0, 38, 1}, {0, 39, 2}}, "§4 13815 {0} hex → [" + Base::Join(counts, ", ") + "]");

    // The values are chosen for width: 300 does not fit in one byte and 70000 does not fit in 16
    // bits, so a field cut short would come back changed.
    const std::vector<FbInfoEntry> mixed = {{0, 38, 1}, {300, 70'000, 5}};
    const auto message = Protocol::Game::DungeonMessages::FbInfoList(mixed);
    Check(message.Cmd == 13815 && ZelkDungeon::ParseInitList(message.Data) == mixed,
          "STOC_PlayerFBInfo değişken boy (u16 soğuma, u32 sahne) gidiş-dönüş");
    AskBytes();

    const auto* const table = ZelkDungeon::Table();
    // An empty row stands in for a missing one, so that the message can still be formatted; the
    // check fails anyway, as it tests the pointers first.
    const FubenSceneRow none, *const alone = ZelkDungeon::RowOfScene(AloneScene),
                                     *const team = ZelkDungeon::RowOfScene(TeamScene);
    const FubenSceneRow &a = alone ? *alone : none, &b = team ? *team : none;
    Check(table && alone && team && a.TableIndex == 1 && a.Money == 1000 && b.TableIndex == 3 && b.Money == 3000
              && (b.TeamMode == 1 || b.TeamMode == 3),
          Format("FubenSceneTable: {0} satır; 38 → satır {1} ücret {2} sv {3}–{4}; 10 → satır {5} ücret {6} kip {7} sv {8}",
                 table ? table->Rows.size() : 0, a.TableIndex, a.Money, a.MinLevel, a.MaxLevel, b.TableIndex, b.Money, b.TeamMode,
                 b.MinLevel));
    Check(ZelkDungeon::PanelErrorTextId(MoneyShort) == 25317 && std::ranges::count(ZelkDungeon::VipBonusScenes, 39) == 1,
          "hata metinleri, VIP 4 payı sahneleri");
}

void Dungeon2Test::AskBytes()
{
    using namespace Protocol::Game::DungeonMessages;
    const std::string bytes = Bytes("03 00 00 00 00 00 00 00 0A 00 00 00 03 41 00 64 00 61 00");
    const AskInfo ask = AskInfo::FromBytes(bytes);
    Check(ask.TeamId == 3 && ask.AskId == 0 && ask.SceneId == 10 && ask.Name == "Ada",
          Format("§3 13815 {{5}} hex → takım {0} kayıt {1} zindan {2} '{3}'", ask.TeamId, ask.AskId, ask.SceneId, ask.Name));
    // Accepting sends the question back unchanged behind a single byte 1, so parsing and writing
    // must agree to the byte.
    Check(Protocol::Game::DungeonMessages::Answer::Data(true, ask) == "\x01" + bytes,
          "§3 4757 kabul verisi belge baytlarıyla aynı");
}

// ---- what a player has to pay with

Routine Dungeon2Test::DgRestoreMoney(OtherPlayer* player, int64_t bound, int64_t free)
{
    const auto& items = ItemsOf(player);
    // The two commands count differently: .money takes the difference, .freemoney the wanted
    // amount. Going from 5000 bound to 500 sends -4500. Nothing is sent for a purse that already
    // fits.
    if (items.BoundMoney != bound)
        Say(player, Format(".money {0}", bound - items.BoundMoney));
    if (items.FreeMoney != free)
        Say(player, Format(".freemoney {0}", free));
    // The reference to the items stays live, so each look of the wait sees the amounts as they are
    // then.
    co_await PeerWait([&] { return items.BoundMoney == bound && items.FreeMoney == free; }, 4, "para geri", Soft);
}

bool Dungeon2Test::Ask(int32_t scene, const std::string& what)
{
    // Callers here ignore the returned bool and judge by what comes back from the server.
    return Sends(what, [=, this] { return A().PanelEnter(Row(scene).TableIndex, scene); });
}

/// Why money was taken, and how much, since those records began.
std::vector<Dungeon2Test::Payment> Dungeon2Test::Payments(const Records& since)
{
    // Keeps the order of arrival and passes over raw messages that do not read as money. Callers
    // compare the whole list, so a second payment or another reason makes them fail.
    std::vector<Payment> all;
    for (const Net::NetEvent& event : since.received)
        if (const auto* const raw = event.As<Net::RawGameEvent>())
            if (Payment payment; Ztl::ZelkZtl::TryReadMoney(raw->Msg, payment.first, payment.second))
                all.push_back(payment);
    return all;
}

// ---- alone

Routine Dungeon2Test::Alone()
{
    // With a fee of 1000 this gives 500, which must be refused, and 1500, which must pass and
    // leave 500.
    const int64_t fee = Row(AloneScene).Money, tooLittle = fee / 2, enough = fee * 3 / 2;
    const int32_t home = client->SceneId;
    co_await DgSetMoney(nullptr, tooLittle);
    // Noted before asking, so that an older result can neither end the wait nor be judged below.
    size_t before = A().EntryResults.size();
    Ask(AloneScene, Format("4696 {{0}} satır {0} sahne {1}", Row(AloneScene).TableIndex, AloneScene));
    co_await WaitFor([&] { return A().EntryResults.size() > before; }, 4, "13856");
    // Without a new answer a default result is judged, not the last one of some earlier request.
    const auto refusal = A().EntryResults.size() > before ? A().EntryResults.back() : ZelkDungeon::Result();
    Mark("fee", refusal.Code == 2 && refusal.Error == MoneyShort && client->SceneId == home,
         Format("para {0} < {1} → 13856 {{2, {2}}} ({3})", tooLittle, fee, refusal.Error,
                ZelkDungeon::PanelErrorText(MoneyShort, AloneScene)));

    co_await DgSetMoney(nullptr, enough);
    before = A().EntryResults.size();
    const int32_t entered = A().CountOf(AloneScene);
    // Started after the purse is filled, so that the search for the fee covers only what follows
    // the request.
    const Records since(*this);
    Ask(AloneScene, Format("4696 sahne {0} (para {1})", AloneScene, enough));
    co_await WaitFor([this] { return IsIn(AloneScene); }, 30, "ENTERROOM 38");
    // The list must be exactly one payment, {4, 1000} for a fee of 1000.
    const auto isPaid = [&] { return Payments(since) == std::vector<Payment>{{ForDungeon, fee}}; };
    // Fee and count come in messages of their own, so being in the scene does not yet mean that
    // they have arrived.
    co_await WaitFor([&] { return isPaid() && A().CountOf(AloneScene) == 1; }, 3, Format("SETMONEY tür 4 −{0}", fee));
    Mark("enter38", A().EntryResults.size() == before + 1 && A().EntryResults.back().Code == 0 && isPaid(),
         Format("sahne 38'e girildi: 13856 {{0}}, ücret tür 4 −{0}, 13815 {{2}} sayı {1}→{2} (.resetfbtime sonrası 1; sıfırlama "
                "13815 {{3}} yollamaz, yerel liste eski kalır)",
                fee, entered, A().CountOf(AloneScene)));
    Frame(7, 30, 35);
    co_await Shot("zindan2_sahne38");
    // The team part needs A outside again, since Refuse and LetWait both check that he is not in a
    // dungeon scene.
    Chat(".fbleave");
    co_await WaitFor([&] { return IsIn(home); }, 45, ".fbleave");
}

// ---- with a team

Routine Dungeon2Test::Invite(std::string what)
{
    const size_t before = B().Asks.size();
    Ask(TeamScene, "A 4696 sahne 10 (takım)");
    co_await PeerWait([&] { return B().Asks.size() > before; }, 6, what);
    const auto ask = B().PendingAsk;
    // A question lasts 20 seconds, so more than 15 left shows that it is fresh and not one from
    // before.
    Check(ask && ask->Info.SceneId == TeamScene && ask->Info.Name == NameA() && ask->SecondsLeft() > 15,
          ask ? Format("B soru: {0} (kalan {1:0} sn)", ask->ToString(), ask->SecondsLeft()) : "B soru: yok");
    if (ask)
        _askId = ask->Info.AskId;
}

Routine Dungeon2Test::Refuse()
{
    // Opened before the question goes out, so that the notice of refusal cannot come too early to
    // be recorded.
    const Records since(*this);
    co_await Invite("B 13815 {5} onay sorusu");
    std::string why;
    Check(Taken(B().Answer(false), why), "B 4757 ret " + why);
    const auto refusal = [&] { return TextOf(since.Told("reddetti")); };
    co_await WaitFor([&] { return !refusal().empty(); }, 8, "A 'reddetti' bildirimi");
    Mark("reject", !refusal().empty() && !IsIn(TeamScene), "ret → başvuru düştü: '" + refusal() + "'");
}

Routine Dungeon2Test::LetWait()
{
    const Records since(*this);
    // Copied first because Invite overwrites the field.
    const int32_t refused = _askId;
    co_await Invite("B 2. soru");
    // Numbers go up by one per question, refused ones included: after 7 this must be 8.
    Check(_askId == refused + 1, Format("2. soru kayıt {0} (bir arttı); B cevap vermeyecek", _askId));
    // Has to be sent while B's question is still open, as the refusal being tested exists only
    // then.
    Ask(TeamScene, "A 4696 sahne 10 (takım)");
    const auto told = [&](std::string_view text) { return since.Told(text) != nullptr; };
    co_await WaitFor([&] { return told("henüz bitmedi"); }, 4, "'önceki başvuru bitmedi'");
    Mark("busy", told("henüz bitmedi"),
         "bekleyen başvuru varken yeni başvuru reddi: '" + TextOf(since.Told("henüz bitmedi")) + "'");
    // Waits longer than the 20 seconds of the question, so that the server's own timeout ends it.
    co_await WaitFor([&] { return told("cevap vermedi"); }, 26, "20 sn → 'cevap vermedi'");
    // B's side may either have dropped the question or still hold it as run out; both count as
    // over.
    const auto isOver = [this] { return !B().PendingAsk || !B().PendingAsk->Waits(); };
    co_await PeerWait(isOver, 1, "B'de soru süresi doldu");
    Mark("timeout", told("cevap vermedi") && !IsIn(TeamScene) && isOver(),
         "zaman aşımı: '" + TextOf(since.Told("cevap vermedi")) + "'; B'de soru süresi doldu");
}

Routine Dungeon2Test::EnterTogether()
{
    const std::vector<Payment> fee = {{ForDungeon, Row(TeamScene).Money}};
    // One record for each player, both begun before the question, as the fee is taken on
    // acceptance.
    const Records a(*this), b(*this, *PB);
    co_await Invite("B 3. soru");
    std::string why;
    Check(Taken(B().Answer(true), why), "B 4757 kabul " + why);
    co_await WaitFor([this] { return IsIn(TeamScene); }, 30, "A ENTERROOM 10");
    co_await PeerWait([this] { return PB->Scene == TeamScene && PB->InWorld(); }, 10, "B ENTERROOM 10");
    // Each pays his own fee; one paying for both would give 6000 on one side and nothing on the
    // other, and fail.
    const auto havePaid = [&] { return Payments(a) == fee && Payments(b) == fee; };
    co_await WaitFor(havePaid, 4, "ikisinden −3000");
    const auto tell = [](const Records& since) {
        std::vector<std::string> texts;
        for (const auto& [kind, spent] : Payments(since))
            texts.push_back(Format("{0}:{1}", kind, spent));
        return Base::Join(texts, ",");
    };
    Mark("accept", IsIn(TeamScene) && PB->Scene == TeamScene && havePaid(),
         "kabul → ikisi sahne 10 örneğinde; ücret A " + tell(a) + " B " + tell(b));
    co_await WaitFor([this] { return SA->Link.Players.Has(PB->SelfCrid); }, 6, "B örnekte görünüyor");
    Frame(7, 30, 35);
    co_await Shot("zindan2_takim_sahne10");
}

Routine Dungeon2Test::Dissolve()
{
    const size_t closedA = A().ClosedScenes.size(), closedB = B().ClosedScenes.size();
    Chat(".fbteam off");
    // IsIn is also false while A is loading, so InWorld is asked separately; otherwise the wait
    // would end in the middle of the change.
    co_await WaitFor([this] { return !IsIn(TeamScene) && InWorld(); }, 45, "A ana şehre (harita 1 yüklemesi uzun)");
    co_await PeerWait([this] { return PB->InWorld() && PB->Scene != TeamScene; }, 10, "B ana şehre");
    Mark("disband", A().ClosedScenes.size() > closedA && B().ClosedScenes.size() > closedB,
         Format("takım dağıldı → örnek kapandı, ana şehir (A {0}, B {1}); 13798 {{107}} geldi", client->SceneId, PB->Scene));
    co_await Seconds(1);
}

Routine Dungeon2Test::Counts()
{
    co_await Gm(".fbcount", "'");
    // The space before and the slash after keep the search exact: " 38:1/" matches neither 138:1/
    // nor 38:12/.
    for (const int32_t scene : {AloneScene, TeamScene})
        Check(A().CountOf(scene) == 1 && Base::Contains(reply, Format(" {0}:1/", scene)),
              Format(".fbcount '{0}' = istemci {1}:{2}", reply, scene, A().CountOf(scene)));
    // B went in with the team but not alone, so his counts must be 1 and 0.
    Mark("counts", B().CountOf(TeamScene) == 1 && B().CountOf(AloneScene) == 0,
         Format("B 13815 {{2}} sahne 10 sayısı {0}", B().CountOf(TeamScene)));
}

}

}
