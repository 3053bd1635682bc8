/*
 * Tests the rank lists twice: first on a lone module that is fed hand-built packets, then on
 * character A against the running server. The live part asks for a list, waits until the board's
 * Received count rises, and judges the rows that the module then holds. Order matters there: the
 * level list is fetched first, the profession lists next, and only then are two of them asked for
 * again with the version they have by now. The last step compares the client's own place with what
 * the server says of it.
 */
#include "Base/Regex.h"
#include "Features/Contest/ZelkRank.h"
#include "Features/Social/ZelkGuild.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Crafts/LoneModule.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
namespace RankMessages = Protocol::Game::RankMessages;
using Protocol::Game::RankLimits::CorpsPageSize;
using Protocol::Game::RankLimits::MinLevel;
using Protocol::Game::RankLimits::ProfTopNum;
using Protocol::Game::RankLimits::TopNum;
using Rank::RankList;
using Rank::ZelkRank;
using Rank::ZelkRankEntry;

namespace {

// Used for paging the level list only; the guild activity list comes in pages of CorpsPageSize,
// cut by the server.
constexpr int32_t PageSize = 10;
using LoneRank = LoneModule<ZelkRank>;

/// Every rank list, its pages, what is asked for twice, and the own place in it.
class RankTest final : public CraftPart {
    Routine Play() override;
    void RankTestUnit();
    void Requests(LoneRank& rank);
    void Lists(LoneRank& rank);
    void GuildLists(LoneRank& rank);

    // Forced by default, so that rows come even when the client already holds the current version.
    // AskLevels and AskAgain pass false where the known version itself is of interest.
    Routine Ask(RankList list, bool force = true);
    Routine AskLevels();
    void CheckLevels();
    Routine AskAgain(RankList list);
    Routine Guilds();
    Routine OwnPlace();

    ZelkRank& R() const { return *SA->Rank; }
    const std::vector<ZelkRankEntry>& Rows(RankList list) const { return R().Rows(list); }
    // The count goes up before each comparison, so a list that begins at 2, skips a place or
    // repeats one fails. An empty list passes, and a caller that needs rows has to ask for them
    // separately, as CheckLevels does.
    static bool AreCounted(std::span<const ZelkRankEntry> rows)    // 1, 2, 3 …
    {
        int32_t place = 0;
        return std::ranges::all_of(rows, [&](const ZelkRankEntry& row) { return row.Rank == ++place; });
    }
    // Holds for an empty list too, which lets a profession without ranked characters pass.
    static bool AreGrown(std::span<const ZelkRankEntry> rows)
    {
        return std::ranges::all_of(rows, [](const ZelkRankEntry& row) { return row.Level >= MinLevel; });
    }
};

const SocialPart::Entry<RankTest> rankTest("siralama");

Routine RankTest::Play()
{
    RankTestUnit();
    json.Set("unit", true);
    // Empty when the character has no profession list; the step then prints "yok", and AskAgain
    // further down falls back to Prof0.
    const auto own = R().OwnProfList();
    Step(Format("A '{0}' sv {1}, IdCard {2}, meslek {3} → kendi meslek listesi {4}; lonca {5}", NameA(), Mine().Level, Gid(SA),
                int32_t(SA->Link.SelfInit->Profession), own ? R().ListName(*own) : "yok", SA->Guild->CorpsId));
    co_await AskLevels();
    CheckLevels();
    json.Set("level", int64_t(Rows(RankList::Level).size()));
    for (const auto& [list, name] :
         {std::pair(RankList::Money, "Money"), {RankList::Pk, "Pk"}, {RankList::CorpsPower, "CorpsPower"}}) {
        co_await Ask(list);
        json.Set(name, int64_t(Rows(list).size()));
        const auto& rows = Rows(list);
        Check(AreCounted(rows), Format("{0}: {1} satır, sıra ardışık; ilk: {2}", R().ListName(list), rows.size(),
                                       rows.empty() ? "" : Format("{0} {1}", rows[0].Name, rows[0].Value)));
    }
    // Counts professions and not packets: the comparison adds 0 or 1, however often a board has
    // been received.
    int32_t replies = 0;
    for (int32_t profession = 0; profession < int32_t(ZelkRank::ProfNames.size()); profession++) {
        const RankList list = ZelkRank::ProfList(profession);
        co_await Ask(list);
        // Looks at Received and not at the rows, because a profession in which nobody is ranked
        // still has to be answered.
        Check(R().Board(list).Received > 0, Format("{0}: cevap geldi ({1} satır)", R().ListName(list), Rows(list).size()));
        Check(AreCounted(Rows(list)) && AreGrown(Rows(list)) && Rows(list).size() <= ProfTopNum,
              R().ListName(list) + ": sv ≥ 30, ≤ 30 satır");
        replies += R().Board(list).Received > 0;
    }
    json.Set("profReplies", replies);
    // Has to follow the loop over the professions, which has just given this list the version and
    // the rows that AskAgain compares against.
    co_await AskAgain(own.value_or(RankList::Prof0));
    co_await Guilds();
    co_await OwnPlace();
}

// ---- without the server

void RankTest::RankTestUnit()
{
    Step("sıralama birim denetimleri (ağsız, ayrık bağlantı)");
    // Nothing has entered the game on this module yet, so the first request must be turned down
    // with a reason. Enter comes only after that check.
    LoneRank rank("siralama-birim");
    std::string why;
    const bool isSent = Taken(rank.It.Request(RankList::Level), why);
    Check(!isSent && why == "oyunda değil", "oyunda değilken istek reddedildi (" + why + ")");

    // The id 100 given here is what makes a row the own one: every later packet that is to contain
    // the character uses RoleId 100, and the long level list in Lists avoids it.
    rank.Enter(1, "Ada", 100, Protocol::Game::Profession(9));
    rank.Say("2F 00 27 36 00 00 FF FF FF FF 00 07 00 00 00 01 00 01 23 09 64 00 00 00 D2 04 00 00 00 00 00 00 80 89 14 69 00 00 "
             "00 00 03"
             " 4100 6400 6100");
    const auto& board = rank.It.Board(RankList::Level);
    // Falls back to a default entry when nothing was parsed, so that the check fails with a
    // message instead of reading past an empty list.
    const ZelkRankEntry first = board.Rows.empty() ? ZelkRankEntry() : board.Rows[0];
    Check(board.Version == 7 && board.Rows.size() == 1 && first.Rank == 1 && first.Level == 35 && first.Pro == 9
              && first.Id == 100 && first.Name == "Ada" && first.Value == 1234 && first.Time == 1'762'953'600,
          Format("§3.1 örnek baytları → seviye v{0}: {1}", board.Version, first.ToString()));
    const ZelkRankEntry* const own = rank.It.MyRank(RankList::Level);
    Check(own && own->Rank == 1 && rank.It.MyRankText(RankList::Level) == "1.", "kendi sıram (IdCard 100) → 1.");
    // Runs before Lists because it expects the version 7 left by the packet above; Lists replaces
    // that board with version 8 and with rows that lack the own character.
    Requests(rank);
    Lists(rank);
    GuildLists(rank);
}

/// With the version that it has, unless it is forced to ask anew, and not too often.
void RankTest::Requests(LoneRank& rank)
{
    constexpr uint16_t sort = 4703, duel = 4815, guild = 4685, unknown = 0xFFFF;
    std::string why;
    // Without a gap the requests below can follow one another at once. The gap is put back to 5
    // for the last one, which is meant to be refused.
    rank.It.QueryGapSeconds = 0;
    // Empties Sent before the request, so that a packet of an earlier call can't be taken for the
    // result of this one. The reason for a refusal is left in why.
    const auto ask = [&](RankList list, bool force = false) {
        rank.Sent.clear();
        why = rank.It.Request(list, force).Why();
        return rank.Last();
    };
    // The version travels in two 16-bit halves, the high one in P2: 7 goes out as 0 and 7, while
    // the −1 of a forced request becomes 0xFFFF twice.
    const Net::CmdRaw usual = ask(RankList::Level);
    Check(usual.Cmd == sort && usual.P1 == 0 && usual.P2 == 0 && usual.P3 == 7,
          Format("bilinen sürümle istek 4703 {{{0}, {1}, {2}}}", usual.P1, usual.P2, usual.P3));
    const Net::CmdRaw forced = ask(RankList::Level, true);
    Check(forced.Cmd == sort && forced.P2 == unknown && forced.P3 == unknown, "force → sürüm −1 (0xFFFF/0xFFFF)");
    Check(ask(RankList::Pk).Cmd == duel, "PK listesi → 4815");
    // Profession lists are numbered from 9 on in P1, so profession 2 gives 9 + 2 = 11. In Lists,
    // profession 0 is accordingly 9 and profession 5 is 14.
    const Net::CmdRaw profession = ask(RankList::Prof2);
    Check(profession.Cmd == sort && profession.P1 == 11, "meslek 2 → 4703 {11}");
    const Net::CmdRaw activity = ask(RankList::CorpsActivity);
    Check(activity.Cmd == guild && activity.P1 == 44 && activity.P2 == 1, "lonca etkinliği → 4685 {44, 1}");
    // The level list was asked for moments ago, so this request falls inside the gap. As the
    // lambda has just emptied Sent, an empty Sent afterwards proves that the refusal happened
    // before anything went out.
    rank.It.QueryGapSeconds = 5;
    ask(RankList::Level);
    Check(Base::Contains(why, "5 sn"), "5 sn içinde ikinci istek yerelde reddedildi (" + why + ")");
    Check(rank.Sent.empty(), "retlerde hiçbir şey gönderilmedi");
}

// Feeds the server's answers in one after another and reads the boards after each. The level rows
// are built backwards: i = 1 gets place 23 and i = 23 gets place 1, so they count up only if the
// module sorts them.
void RankTest::Lists(LoneRank& rank)
{
    constexpr uint8_t many = 23;
    const ZelkRank& lists = rank.It;
    std::vector<Protocol::Game::RankLevelRow> levels;
    for (uint8_t i = 1; i <= many; i++)
        levels.push_back({.Index = uint8_t(many + 1 - i),
                          .Level = uint8_t(80 - i),
                          .Pro = 9,
                          .RoleId = 200u + i,
                          .Exp = 1000 * i,
                          .Name = Format("R{0}", i)});
    rank.Say(RankMessages::Level(8, levels));
    Check(lists.Rows(RankList::Level).size() == many && AreCounted(lists.Rows(RankList::Level)), "satırlar sıraya göre dizildi");
    // Pages are numbered from 1. With 23 rows and 10 to a page there are three, of 10, 10 and 3
    // rows; page 2 begins at place 11, and page 4 is empty rather than an error.
    const auto page = [&](int32_t number) { return lists.Page(RankList::Level, number, PageSize); };
    Check(lists.PageCount(RankList::Level, PageSize) == 3 && page(1).size() == 10 && page(3).size() == 3 && page(4).empty()
              && !page(2).empty() && page(2)[0].Rank == 11,
          "Page(seviye, s, 10): 3 sayfa, 10/10/3, sayfa 2 ilk satırı 11.");
    Check(!lists.MyRank(RankList::Level) && lists.MyRankText(RankList::Level) == "listede değil",
          "kendim yokken → listede değil");

    // Gives −1 when the own character isn't in the list, which none of the expected values can be
    // mistaken for.
    const auto ownValue = [&](RankList list) { return lists.MyRank(list) ? lists.MyRank(list)->Value : -1; };
    rank.Say(RankMessages::Money(3, {{.Index = 1, .Pro = 9, .RoleId = 100, .Money = 99'999, .Name = "Ada"}}));
    Check(ownValue(RankList::Money) == 99'999 && lists.Board(RankList::Money).Version == 3, "servet listesi ayrıştı");
    rank.Say(RankMessages::DragonTiger({{.Index = 1, .Pro = 9, .Level = 35, .RoleId = 100, .Score = 2600, .Name = "Ada"}}));
    Check(ownValue(RankList::Pk) == 2600, "PK (13916) ayrıştı, değer 2600");

    // A reference and not a copy, because the same board is read again after the "unchanged"
    // answer to see that its two rows are still there.
    const auto& mine = lists.Board(RankList::Prof0);
    rank.Say(RankMessages::Prof(
        0, 5, {{.Index = 1, .Level = 35, .RoleId = 100, .Name = "Ada"}, {.Index = 2, .Level = 33, .RoleId = 7, .Name = "Efe"}}));
    const ZelkRankEntry* const own = lists.MyRank(RankList::Prof0);
    Check(mine.Rows.size() == 2 && mine.Version == 5 && lists.OwnProfList() == RankList::Prof0 && own && own->Rank == 1,
          "meslek 0 {9, 1} ayrıştı; kendi meslek listem Prof0, sıram 1.");
    // Set only if the event names Prof0; an event for another list would leave it false. The
    // subscription has to be held while the packet is fed in.
    bool isUnchanged = false;
    const Base::Subscription heard = rank.It.Unchanged.Subscribe([&](RankList list) { isUnchanged = list == RankList::Prof0; });
    rank.Say(RankMessages::ProfUnchanged(0));
    Check(isUnchanged && mine.Rows.size() == 2, "{9, 0} değişmedi → eski liste korundu");
    // Loaded tells a list that came empty from one that never came, since both have no rows.
    rank.Say(RankMessages::Prof(5, 6, {}));
    Check(lists.Board(RankList::Prof5).Loaded && lists.Rows(RankList::Prof5).empty(), "{14, 2} boş meslek listesi");
}

// In guild lists the own row is found by the guild's id, which the caller passes in. The lone
// character has no guild, so without an id there is no own row even though guild 55 is present.
void RankTest::GuildLists(LoneRank& rank)
{
    const ZelkRank& lists = rank.It;
    rank.Say(RankMessages::CorpsPower(4, {{.Index = 1, .Level = 2, .CorpsId = 55, .Score = 10, .Name = "L1", .Leader = "Ada"}}));
    const ZelkRankEntry* const power = lists.MyRank(RankList::CorpsPower, 55);
    Check(lists.Rows(RankList::CorpsPower).size() == 1 && power && power->Leader == "Ada" && !lists.MyRank(RankList::CorpsPower),
          "lonca gücü ayrıştı; kendi loncam (55) 1., lonca kimliği verilmezse yok");

    std::vector<Protocol::Game::CorpsPageRow> guilds;
    // Builds the second page of the server's list, so places go on after a full first page. Guild
    // 1003 is i = 3 and, with 14 rows to a page, stands at 14 + 3 = 17.
    for (uint16_t i = 1; i <= CorpsPageSize; i++)
        guilds.push_back({.Index = uint16_t(CorpsPageSize + i),
                          .Level = 1,
                          .Members = 3,
                          .MaxMembers = 30,
                          .CorpsId = 1000u + i,
                          .Activity = 100u - i,
                          .Name = Format("C{0}", i)});
    rank.Say(RankMessages::CorpsPage(2, 3, guilds));
    const auto& activity = lists.Board(RankList::CorpsActivity);
    // Only the page that the server sent is held: page 2 is full and page 1 has nothing. The page
    // count must therefore come from the total in the packet, 3, and not from the 14 rows at hand.
    const auto page = [&](int32_t number) { return lists.Page(RankList::CorpsActivity, number, CorpsPageSize).size(); };
    const ZelkRankEntry* const own = lists.MyRank(RankList::CorpsActivity, 1003);
    Check(activity.CurrentPage == 2 && activity.TotalPages == 3 && page(2) == CorpsPageSize && page(1) == 0
              && lists.PageCount(RankList::CorpsActivity, CorpsPageSize) == 3 && own && own->Rank == 17,
          "lonca etkinlik sayfası 2/3 (14 satır, sunucu sayfası; loncam 17.)");

    bool isSilent = false;
    const Base::Subscription heard = rank.It.NoReply.Subscribe([&](RankList list) { isSilent = list == RankList::CorpsPower; });
    // Requests left the gap at 5 seconds. Without this the request could be refused, and then
    // there would be no reply to wait for.
    rank.It.QueryGapSeconds = 0;
    Try(rank.It.Request(RankList::CorpsPower));
    // Hands Tick a time one second past the end of the wait, so the timeout is tried without
    // really waiting for it.
    rank.It.Tick(rank.Link.Now() + rank.It.ReplyWaitSeconds + 1);
    Check(isSilent, "cevapsız istek → NoReply");
}

// ---- the server's lists

Routine RankTest::Ask(RankList list, bool force)
{
    // The module refuses a request inside its gap, so the rest of the gap is waited out first,
    // with 0.2 seconds to spare.
    if (const float left = R().GapLeft(list); left > 0)
        co_await Seconds(left + 0.2f);
    // Read before the request goes out; read later, it might already include the reply, and the
    // wait would never see it rise.
    const int32_t before = R().Board(list).Received;
    Sends(R().ListName(list) + " isteği", [&] { return R().Request(list, force); });
    // Waits 2 seconds longer than the module itself does. The wait is told about force as well,
    // because an unforced request with a current version may bring no rows, and then Received need
    // not rise.
    co_await WaitFor([&] { return R().Board(list).Received > before; }, R().ReplyWaitSeconds + 2, R().ListName(list), force);
}

/// A server that has ranked nobody yet is asked to.
Routine RankTest::AskLevels()
{
    co_await Ask(RankList::Level, /*force*/ false);
    json.Set("refresh", Rows(RankList::Level).empty());
    if (!Rows(RankList::Level).empty())
        co_return;
    Step("seviye listesi gelmedi → .rank refresh (GS-SIRALAMA §6)");
    co_await Gm(".rank refresh", "sıralama");
    Step("sunucu: " + reply);
    // Forced this time, so that the freshly made ranking is sent whatever version the client noted
    // from the empty answer.
    co_await Ask(RankList::Level);
}

// Belongs right after AskLevels: its last check expects a further request to be refused, which
// holds only while the gap of the previous one is still running.
void RankTest::CheckLevels()
{
    const auto& rows = Rows(RankList::Level);
    // Compares level first and value second: level 35 with 10 may stand before level 34 with 900,
    // but not before level 35 with 20. Equal rows are allowed next to each other.
    const auto falls = [](const ZelkRankEntry& a, const ZelkRankEntry& b) {
        return std::pair(a.Level, a.Value) >= std::pair(b.Level, b.Value);
    };
    Check(!rows.empty() && rows.size() <= TopNum && AreCounted(rows),
          Format("seviye: {0} satır, sıra 1..n ardışık, sürüm {1}", rows.size(), R().Board(RankList::Level).Version));
    Check(AreGrown(rows), Format("seviye: hepsi sv ≥ {0}", MinLevel));
    // Searches for the first neighbours that are out of order; reaching the end means that there
    // are none.
    Check(std::ranges::adjacent_find(rows, std::not_fn(falls)) == rows.end(), "seviye: seviye/deneyim azalan");
    std::vector<std::string> first;
    // The limit is needed because first(3) on a span with fewer rows is undefined.
    for (const ZelkRankEntry& row : std::span(rows).first(std::min<size_t>(rows.size(), 3)))
        first.push_back(Format("{0}. {1} sv{2}", row.Rank, row.Name, row.Level));
    Step("seviye ilk 3: " + Base::Join(first, " | "));
    const int32_t pages = R().PageCount(RankList::Level, PageSize);
    std::vector<ZelkRankEntry> joined;
    // Goes one page beyond the last on purpose. The pages joined must give back the whole list, so
    // a row lost or doubled at a page border shows in the count or in the places.
    for (int32_t page = 1; page <= pages + 1; page++)
        std::ranges::copy(R().Page(RankList::Level, page, PageSize), std::back_inserter(joined));
    Check(joined.size() == rows.size() && AreCounted(joined) && R().Page(RankList::Level, pages + 1, PageSize).empty(),
          Format("sayfalama: {0} sayfa × {1} = {2} satır, sıra korunuyor", pages, PageSize, joined.size()));
    std::string why;
    const bool isSent = Taken(R().Request(RankList::Level), why);
    Check(!isSent && Base::Contains(why, "sn dolmadı"), "5 sn içinde ikinci istek yerelde reddedildi (" + why + ")");
}

/// With the version that it has, a client gets no rows, and keeps the old ones.
Routine RankTest::AskAgain(RankList own)
{
    for (const RankList list : {own, RankList::Level}) {
        // Version and row count are taken before the request, since the point is that neither
        // moves. The count must also be above 0, or there would be no old list to keep.
        const int32_t version = R().Board(list).Version;
        const size_t count = Rows(list).size();
        int32_t unchanged = 0;
        const Base::Subscription heard = R().Unchanged.Subscribe([&](RankList which) { unchanged += which == list; });
        // Starts recording here, so that the forced answers received earlier don't count as the
        // reply to this request.
        const Records since(*this);
        co_await Ask(list, false);
        // May be null: silence is as good as a reply without data. Only a reply that brings rows
        // is a failure.
        const auto* const reply = since.LastReceived(13863);
        Check(version >= 0 && R().Board(list).Version == version && Rows(list).size() == count && count > 0
                  && (!reply || reply->Data.empty()),
              list == own ? Format("{0} bilinen sürümle → yeni veri yok, eski liste geçerli ({1})", R().ListName(list),
                                   unchanged ? "port {op, 0}" : "sessiz, orijinal")
                          : "seviye bilinen sürümle → sunucu veri yollamadı, eski liste geçerli");
    }
}

Routine RankTest::Guilds()
{
    // A page number meant to lie past the end, for which the server is expected to give its last
    // page; the check therefore compares CurrentPage with TotalPages instead of with 99.
    constexpr int32_t beyond = 99;
    const auto& board = R().Board(RankList::CorpsActivity);
    for (const int32_t page : {1, beyond}) {
        const int32_t before = board.Received;
        Sends(Format("4685 {{44, {0}}}", page), [&] { return R().RequestCorpsPage(page); });
        co_await WaitFor([&] { return board.Received > before; }, 5, Format("lonca etkinlik sayfası {0}", page));
        Check(board.Rows.size() <= CorpsPageSize && board.CurrentPage == (page == beyond ? board.TotalPages : 1),
              Format(page == beyond ? "sayfa 99 → son sayfa ({0}/{1})" : "lonca etkinliği: sayfa {0}/{1}, {2} satır",
                     board.CurrentPage, board.TotalPages, board.Rows.size()));
    }
    json.Set("corpsPages", board.TotalPages);
}

Routine RankTest::OwnPlace()
{
    // Captures the digits of the level place from the server's line. It finds nothing when the
    // line doesn't list the character, and the check below relies on that.
    static const Base::Regex place("seviye (\\d+)\\. \\(listede");
    const ZelkRankEntry* const own = R().MyRank(RankList::Level);
    co_await Gm(".rank", "sıralama");
    const auto told = place.Find(reply);
    const RankList profession = R().OwnProfList().value_or(RankList::Prof0);
    Step(Format("A kendi sırası: seviye {0}, {1} {2}, PK {3}, lonca gücü {4}", R().MyRankText(RankList::Level),
                R().ListName(profession), R().MyRankText(profession), R().MyRankText(RankList::Pk),
                R().MyRankText(RankList::CorpsPower, SA->Guild->CorpsId)));
    Step("sunucu .rank: " + reply);
    // The two sides must agree either way: with an own row the server has to name the same place,
    // and without one it must not name a place at all.
    Check(own ? told && told->Groups[1] == Base::ToText(own->Rank) : !told,
          own ? Format("istemci sırası {0}. = sunucu .rank", own->Rank) : "A listede değil; sunucu .rank de listede demiyor");
    json.Set("myLevelRank", own ? own->Rank : -1);
}

}

}
