#include "Base/Regex.h"
#include "Features/Contest/ZelkRank.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::RankLimits::CorpsPageSize;
using Protocol::Game::RankLimits::MinLevel;
using Protocol::Game::RankLimits::ProfTopNum;
using Protocol::Game::RankLimits::TopNum;
using Rank::RankList;
using Rank::ZelkRank;
using Rank::ZelkRankEntry;

namespace {

constexpr int32_t PageSize = 10;

/// Every rank list, its pages, what is asked for twice, and the own place in it.
class RankTest final : public CraftPart {
    Routine Play() override;
    Routine Ask(RankList list, bool force = true);
    void CheckLevels();
    Routine AskAgain(RankList list);
    Routine Guilds();
    Routine OwnPlace();

    ZelkRank& R() const { return *SA->Rank; }
    const std::vector<ZelkRankEntry>& Rows(RankList list) const { return R().Rows(list); }
    static bool AreCounted(std::span<const ZelkRankEntry> rows)    // 1, 2, 3 …
    {
        int32_t place = 0;
        return std::ranges::all_of(rows, [&](const ZelkRankEntry& row) { return row.Rank == ++place; });
    }
    static bool AreGrown(std::span<const ZelkRankEntry> rows)
    {
        return std::ranges::all_of(rows, [](const ZelkRankEntry& row) { return row.Level >= MinLevel; });
    }
};

const SocialPart::Entry<RankTest> entry("siralama");

Routine RankTest::Play()
{
    co_await Ask(RankList::Level);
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
    int32_t replies = 0;
    for (int32_t profession = 0; profession < int32_t(ZelkRank::ProfNames.size()); profession++) {
        const RankList list = ZelkRank::ProfList(profession);
        co_await Ask(list);
        Check(AreCounted(Rows(list)) && AreGrown(Rows(list)) && Rows(list).size() <= ProfTopNum,
              Format("{0}: cevap geldi ({1} satır), sv ≥ {2}, ≤ {3} satır", R().ListName(list), Rows(list).size(), MinLevel,
                     ProfTopNum));
        replies += R().Board(list).Received > 0;
    }
    json.Set("profReplies", replies);
    co_await AskAgain(R().OwnProfList().value_or(RankList::Prof0));
    co_await Guilds();
    co_await OwnPlace();
}

Routine RankTest::Ask(RankList list, bool force)
{
    if (const float left = R().GapLeft(list); left > 0)
        co_await Seconds(left + 0.2f);
    const int32_t before = R().Board(list).Received;
    Sends(R().ListName(list) + " isteği", [&](std::string& why) { return R().Request(list, why, force); });
    co_await WaitFor([&] { return R().Board(list).Received > before; }, R().ReplyWaitSeconds + 2, R().ListName(list), force);
}

void RankTest::CheckLevels()
{
    const auto& rows = Rows(RankList::Level);
    const auto falls = [](const ZelkRankEntry& a, const ZelkRankEntry& b) {
        return std::pair(a.Level, a.Value) >= std::pair(b.Level, b.Value);
    };
    Check(!rows.empty() && rows.size() <= TopNum && AreCounted(rows),
          Format("seviye: {0} satır, sıra 1..n ardışık, sürüm {1}", rows.size(), R().Board(RankList::Level).Version));
    Check(AreGrown(rows), Format("seviye: hepsi sv ≥ {0}", MinLevel));
    Check(std::ranges::adjacent_find(rows, std::not_fn(falls)) == rows.end(), "seviye: seviye/deneyim azalan");
    std::vector<std::string> first;
    for (const ZelkRankEntry& row : std::span(rows).first(std::min<size_t>(rows.size(), 3)))
        first.push_back(Format("{0}. {1} sv{2}", row.Rank, row.Name, row.Level));
    Step("seviye ilk 3: " + Base::Join(first, " | "));
    const int32_t pages = R().PageCount(RankList::Level, PageSize);
    std::vector<ZelkRankEntry> joined;
    for (int32_t page = 1; page <= pages + 1; page++)
        std::ranges::copy(R().Page(RankList::Level, page, PageSize), std::back_inserter(joined));
    Check(joined.size() == rows.size() && AreCounted(joined) && R().Page(RankList::Level, pages + 1, PageSize).empty(),
          Format("sayfalama: {0} sayfa × {1} = {2} satır, sıra korunuyor", pages, PageSize, joined.size()));
    std::string why;
    const bool isSent = R().Request(RankList::Level, why);
    Check(!isSent && Base::Contains(why, "sn dolmadı"), "5 sn içinde ikinci istek yerelde reddedildi (" + why + ")");
}

/// With the version that it has, a client gets no rows, and keeps the old ones.
Routine RankTest::AskAgain(RankList own)
{
    for (const RankList list : {own, RankList::Level}) {
        const int32_t version = R().Board(list).Version;
        const size_t count = Rows(list).size();
        int32_t unchanged = 0;
        const Base::Subscription heard = R().Unchanged.Subscribe([&](RankList which) { unchanged += which == list; });
        const Records since(*this);
        co_await Ask(list, false);
        const auto* const reply = since.LastReceived(13863);
        Check(version >= 0 && R().Board(list).Version == version && Rows(list).size() == count && count > 0
                  && (!reply || reply->Data.empty()),
              Format("{0} bilinen sürümle → sunucu veri yollamadı, eski liste geçerli ({1})", R().ListName(list),
                     unchanged ? "{op, 0}" : "sessiz"));
    }
}

Routine RankTest::Guilds()
{
    constexpr int32_t beyond = 99;
    const auto& board = R().Board(RankList::CorpsActivity);
    for (const int32_t page : {1, beyond}) {
        const int32_t before = board.Received;
        Sends(Format("4685 {{44, {0}}}", page), [&](std::string& why) { return R().RequestCorpsPage(page, why); });
        co_await WaitFor([&] { return board.Received > before; }, 5, Format("lonca etkinlik sayfası {0}", page));
        Check(board.Rows.size() <= CorpsPageSize && board.CurrentPage == (page == beyond ? board.TotalPages : 1),
              Format(page == beyond ? "sayfa 99 → son sayfa ({0}/{1})" : "lonca etkinliği: sayfa {0}/{1}, {2} satır",
                     board.CurrentPage, board.TotalPages, board.Rows.size()));
    }
    json.Set("corpsPages", board.TotalPages);
}

Routine RankTest::OwnPlace()
{
    static const Base::Regex place("seviye (\\d+)\\. \\(listede");
    const ZelkRankEntry* const own = R().MyRank(RankList::Level);
    co_await Gm(".rank", "sıralama");
    const auto told = place.Find(reply);
    Step(Format("A kendi sırası: seviye {0}, PK {1}", R().MyRankText(RankList::Level), R().MyRankText(RankList::Pk)));
    Step("sunucu .rank: " + reply);
    Check(own ? told && told->Groups[1] == Base::ToText(own->Rank) : !told,
          own ? Format("istemci sırası {0}. = sunucu .rank", own->Rank) : "A listede değil; sunucu .rank de listede demiyor");
    json.Set("myLevelRank", own ? own->Rank : -1);
}

}

}
