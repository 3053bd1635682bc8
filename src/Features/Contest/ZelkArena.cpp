/*
 * Holds the client's state of the arena in three areas: signing up, the match and the exchange of
 * score for items. OnEvent passes each known message to a handler, which updates the fields and
 * raises WaitChanged, MatchChanged or ExchangeChanged; the text methods then build their lines
 * from those fields when called. Signing up goes from RadarClick through WaitBoxClick to
 * ConfirmOk, which sends the request. EnterState itself changes only through the server's messages
 * or on leaving the world.
 */
#include "Features/Contest/ZelkArena.h"

#include "Base/Find.h"
#include "Base/Refusal.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/Requests.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Contest {

using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Base::Refusal;
namespace ZelkClientData = Game::ZelkClientData;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr uint32_t OnlyForVips = 92835, MatchIsOver = 83607;
constexpr int32_t Minute = 60;

struct Goods {
    std::vector<ZelkArenaExchangeRow> Rows;
    // Either the number of rows read or the reason why reading failed; OnPanel logs it.
    std::string Source;
};

Goods LoadGoods()
{
    Goods goods;
    try {
        const auto bytes = ZelkClientData::Read("erdata/Data/ScoreExchangeItem.bin");
        if (!bytes)
            return {{}, "ScoreExchangeItem.bin yok"};
        const auto table = GameData::Tables::ExcelBinTable::Parse(*bytes);
        // Rows with a negative id are left out.
        for (int32_t row = 0; row < table.RowCount(); row++)
            if (const int32_t id = table.GetInt(row, 0, -1); id >= 0)
                goods.Rows.push_back({id, table.GetInt(row, 1, -1), table.GetInt(row, 2, 0)});
        goods.Source = Format("ScoreExchangeItem.bin {0} satır", goods.Rows.size());
    } catch (const Base::Error& error) {
        goods.Source = Format("okuma hatası: {0}", error.what());
    }
    return goods;
}

ZelkClientData::Cached<Goods> goods(&LoadGoods);
ZelkClientData::Cached<ZelkArenaParams> params([] { return ZelkArenaParams::Load(ZelkArena::Root()); });

std::string WithMinutes(std::string_view key, float time)
{
    // Negative times count as 0 and fractions are cut off: 125.7 gives 2 minutes and 5 seconds.
    const auto seconds = int64_t(std::max(time, 0.0f));
    return KeyText(key, {seconds / Minute, seconds % Minute});
}

}

const std::string& ZelkArena::Root() { return ZelkClientData::Folder(); }

const ZelkArenaParams& ZelkArena::Params() { return *params; }

const std::vector<ZelkArenaExchangeRow>& ZelkArena::ExchangeRows() { return goods->Rows; }

const std::string& ZelkArena::ExchangeSource() { return goods->Source; }

// The override replaces the corrected server clock, and with it the sign-up window that RadarClick
// checks.
Base::DateTime ZelkArena::ClientNow() { return ClockOverride ? ClockOverride() : Game::ZelkServerClock::CorrectedNow(); }

void ZelkArena::Say(const std::string& text)
{
    Systems::Remember(RollTexts, text);
    Ev("kayan yazı: " + text);
    Roll.Raise(text);
}

// ---- signing up

Refusal ZelkArena::RadarClick()
{
    if (Refusal no = InWorld())
        return no;
    if (!Params().InWindow(ClientNow())) {
        const std::vector<int32_t>& hours = Params().DayOf(ClientNow());
        // The entries are minutes of the day: 1230 becomes 20:30.
        const auto time = [&](size_t i) { return Format("{0:00}:{1:00}", hours[i] / 60, hours[i] % 60); };
        // Entries 1 and 2 are read below, so a day with fewer than three entries counts as one
        // without arena.
        if (hours.size() < 3)
            return "bugün arena yok";
        Tell(UI::ZelkUiNotify::Kind::Warning, "arena",
             UI::ZelkUiText::T("Arenaya bugün {0} ile {1} arasında kaydolunur.", time(1), time(2)));
        return Refusal::Told(Format("kayıt penceresi dışında ({0:ddd HH:mm})", ClientNow()));
    }
    if (Link.Scene == Params().SceneId)
        return "arena sahnesinde";
    WaitBoxOpen = !WaitBoxOpen;
    // Opening the wait box closes the result; closing the box leaves the result as it was.
    ResultOpen = ResultOpen && !WaitBoxOpen;
    Ev(WaitBoxOpen ? "ejder-kaplan bekleme kutusu açıldı" : "bekleme kutusu kapandı");
    WaitChanged.Raise();
    return {};
}

Refusal ZelkArena::WaitBoxClick()
{
    if (!WaitBoxOpen)
        return "kutu kapalı";
    // Level 0 ends here with a rolling text. Otherwise only the question opens; nothing is sent
    // before ConfirmOk.
    if (VipOf() == 0) {
        Say(ZelkTexts::Get(OnlyForVips));
        return Refusal::Told("VIP değil");
    }
    ConfirmOpen = true;
    WaitChanged.Raise();
    return {};
}

void ZelkArena::ConfirmOk()
{
    ConfirmOpen = false;
    // The same button signs up or off, depending on the state. EnterState stays untouched here:
    // OnEnterCount and OnCancel change it once the server has answered.
    if (EnterState == NotSignedUp)
        Link.Raw(FMI_CTOS_ER_PK_DRAGONTIGERPK_ENTERFOR, None, None, None, {}, "4791 ejder-kaplan kaydı");
    else if (EnterState == SignedUp)
        Link.Raw(FMI_CTOS_ER_DRAGONTIGERPK_ENTEROFF, None, None, None, {}, "4792 kayıttan çık");
    WaitChanged.Raise();
}

void ZelkArena::ConfirmCancel()
{
    ConfirmOpen = false;
    WaitChanged.Raise();
}

std::string ZelkArena::WaitLine1() const
{
    return EnterState == SignedUp ? KeyText("MISC_CHENGXU_XIESI_463_2115", {RegisteredCount})
                                  : KeyText("MISC_CHENGXU_XIESI_466_2118");
}

std::string ZelkArena::WaitLine2() const
{
    return KeyText(EnterState == SignedUp ? "MISC_CHENGXU_XIESI_464_2116" : "MISC_CHENGXU_XIESI_467_2119");
}

std::string ZelkArena::WaitLine3() const
{
    // Counts from the moment of signing up, so there is no line before that.
    return EnterState == SignedUp ? WithMinutes("MISC_CHENGXU_XIESI_465_2117", float(Link.Now() - WaitSince)) : "";
}

std::string ZelkArena::ConfirmText() const
{
    return KeyText(EnterState == SignedUp ? "MISC_CHENGXU_XIESI_469_2121" : "MISC_CHENGXU_XIESI_468_2120");
}

void ZelkArena::OnEnterCount(const Message& m)
{
    RegisteredCount = m.Para1;
    EnterMessages++;
    // The count message also serves as proof of being signed up. Only the change into that state
    // starts the wait clock, so later counts don't set it back.
    if (std::exchange(EnterState, SignedUp) != SignedUp)
        WaitSince = Link.Now();
    WaitBoxOpen = true;
    ResultOpen = false;
    Note("13266 {{{0}}} kayıtlı, bekleniyor", RegisteredCount);
    WaitChanged.Raise();
}

void ZelkArena::OnCancel(const Message& m)
{
    // Eight bytes are required, though only the first four, the id of the one who left, are read.
    if (!Sized(m, m.Data.size() >= 8, "13267"))
        return;
    CancelMessages++;
    const uint32_t who = ArchiveReader(m.Data).U32();
    // Before the own init data has arrived, the message counts as another player's.
    const bool isSelf = Link.SelfInit && Link.SelfInit->IdCard == who;
    // The own exit clears the count; another player's takes one off, but not below 0.
    RegisteredCount = isSelf ? 0 : std::max(RegisteredCount - 1, 0);
    if (isSelf) {
        EnterState = NotSignedUp;
        WaitBoxOpen = false;
    }
    Note("13267 gid {0} kayıttan çıktı{1}", who, isSelf ? " (ben)" : Format(", kalan {0}", RegisteredCount));
    WaitChanged.Raise();
}

// ---- the match

float ZelkArena::TimeLeft() const
{
    // AbidanceTime is in minutes. With 10 of them and 90 seconds gone, 600 - 90 leaves 510, which
    // TipLine1 shows as 8 and 30.
    return InMatch ? std::max(0.0f, float(Params().AbidanceTime) * Minute - float(Link.Now() - MatchStartedAt)) : 0;
}

std::string ZelkArena::TipLine1() const { return WithMinutes("MISC_CHENGXU_XIESI_460_2112", TimeLeft()); }

std::string ZelkArena::TipLine2() const { return KeyText("MISC_CHENGXU_XIESI_461_2113", {DragonScore}); }

std::string ZelkArena::TipLine3() const { return KeyText("MISC_CHENGXU_XIESI_462_2114", {TigerScore}); }

void ZelkArena::CloseResult()
{
    ResultOpen = false;
    MatchChanged.Raise();
}

void ZelkArena::OnBegin(const Message& m)
{
    // The start of the match ends the waiting, so everything about signing up is reset, including
    // an open question.
    WaitBoxOpen = ConfirmOpen = false;
    EnterState = NotSignedUp;
    RegisteredCount = 0;
    // A payload too short for the start time gives 0. The countdown doesn't depend on it, since
    // TimeLeft counts from MatchStartedAt on the local clock.
    MatchStartUnix = m.Data.size() >= sizeof(int32_t) ? ArchiveReader(m.Data).I32() : 0;
    MatchStartedAt = Link.Now();
    InMatch = true;
    DragonScore = TigerScore = DragonKills = TigerKills = 0;
    Note("13262 maç başladı (başlangıç {0}, {1} dk)", MatchStartUnix, Params().AbidanceTime);
    WaitChanged.Raise();
    MatchChanged.Raise();
}

void ZelkArena::OnEnd(const Message& m)
{
    // Cleared before parsing, so that even an unreadable message ends the match. In that case the
    // earlier Result stays and the result window isn't opened.
    InMatch = false;
    try {
        Result = ArenaMessages::ParseEnd(m.Data);
    } catch (const Base::Error& error) {
        Ev(Format("13263 okunamadı: {0}", error.what()), true);
        return MatchChanged.Raise();
    }
    ResultOpen = true;
    Ends++;
    // Copied so that the tip lines show the final score, which may differ from the last update.
    DragonScore = Result->DragonScore;
    TigerScore = Result->TigerScore;
    DragonKills = Result->DragonKills;
    TigerKills = Result->TigerKills;
    Note("13263 maç bitti: ejder {0} / kaplan {1}, {2} satır", DragonScore, TigerScore, Result->Rows.size());
    Say(ZelkTexts::Get(MatchIsOver));
    MatchChanged.Raise();
    ResultReceived.Raise();
}

void ZelkArena::OnScores(const Message& m)
{
    // Four 32-bit values in the order read below: both scores first, then both kill counts.
    if (!Sized(m, m.Data.size() >= 16, "13264"))
        return;
    ArchiveReader r(m.Data);
    ArchiveFields{r}(DragonScore, TigerScore, DragonKills, TigerKills);
    Updates++;
    Note("13264 ejder {0} ({1} öldürme), kaplan {2} ({3})", DragonScore, DragonKills, TigerScore, TigerKills);
    MatchChanged.Raise();
}

// ---- the exchange

Refusal ZelkArena::Turn(int32_t step, std::string_view refusalKey)
{
    // Pages run from 1 to ExchangePages(). On page 1 a step of -1 would give 0, so the page stays
    // and the given text rolls instead.
    if (ExchangePage + step < 1 || ExchangePage + step > ExchangePages()) {
        const std::string text = KeyText(refusalKey);
        Say(text);
        return Refusal::Told(text);
    }
    ExchangePage += step;
    ExchangeChanged.Raise();
    return {};
}

Refusal ZelkArena::PrevPage() { return Turn(-1, "DIALOG_BEIYONG_WENBEN_1139_219_3736"); }

Refusal ZelkArena::NextPage() { return Turn(1, "DIALOG_BEIYONG_WENBEN_1139_220_3737"); }

Refusal ZelkArena::Exchange(int32_t rowId)
{
    if (Refusal no = InWorld())
        return no;
    const ZelkArenaExchangeRow* row = Base::FindBy(ExchangeRows(), &ZelkArenaExchangeRow::Id, rowId);
    // Besides unknown ids, this refuses rows without a valid item or with a price of 0 or less.
    if (!row || row->Item < 0 || row->Price <= 0)
        return Format("satır {0} yok", rowId);
    // Means that no answer has come yet, so an earlier result isn't taken for this request's.
    // OnExchanged puts the code in.
    LastExchangeResult = -1;
    // The price is split over two parameters, while the row id and item go into the payload.
    Link.Raw(FMI_CTOS_ER_EXCHANGE_SCORE, ExchangeTypeItem, FeatureWire::High(uint32_t(row->Price)),
             FeatureWire::Low(uint32_t(row->Price)), ArchiveExtensions::Pack(row->Id, row->Item),
             Format("4714 {{2}} satır {0} eşya {1} fiyat {2}", row->Id, row->Item, row->Price));
    return {};
}

void ZelkArena::CloseExchange()
{
    // The exchange makes a second call do nothing, so the server hears of the closing once.
    if (!std::exchange(ExchangeOpen, false))
        return;
    // Outside the world only the local window state changes.
    if (Link.InWorld)
        Link.Raw(FMI_CTOS_ER_PANELSTATE, ExchangePanel, 0, None, {}, "4215 {162, 0} takas penceresi kapandı");
    ExchangeChanged.Raise();
}

std::string ZelkArena::ExchangeConfirmText(const ZelkArenaExchangeRow& row)
{
    return Format("{0}\n{1}{2}\n{3}{4}{5}", KeyText("MISC_TW_TEXTBIN_GET_101217_541_66"),
                  KeyText("MISC_TW_TEXTBIN_GET_101217_536_61"), Items::ZelkItemDb::Name(row.Item),
                  KeyText("MISC_TW_TEXTBIN_GET_101217_302_10077"), row.Price, KeyText("MISC_TW_TEXTBIN_GET_101217_300_10075"));
}

std::string ZelkArena::ExchangeResultText(int32_t code)
{
    constexpr uint32_t Texts[] = {25466, 25468, 25469, 25186, 25434, 25184};
    // The cast turns a negative code into a huge number, so it gets the fallback just like 6 and
    // above; codes 0 to 5 have a text.
    return size_t(code) < std::size(Texts) ? ZelkTexts::Get(Texts[code]) : Format("kod {0}", code);
}

void ZelkArena::OnPanel(const Message& m)
{
    if (m.Para1 != ExchangePanel)
        return;
    // Only the item exchange opens a window; the other kinds are just logged.
    if (m.Para2 != ExchangeTypeItem)
        return Note("13523 {{162, {0}}} para/deneyim takası (orijinalde betik açmıyor)", m.Para2);
    ExchangeOpen = true;
    // Each opening starts at the first page, whatever page was left open before.
    ExchangePage = 1;
    Ev("13523 {162, 2} savaş puanı eşya takası açıldı (" + ExchangeSource() + ")");
    ExchangeChanged.Raise();
}

void ZelkArena::OnToday(const Message& m)
{
    TodayMessages++;
    const bool all = m.Para1 == ArenaMessages::TodayAll;
    // The message for all kinds carries four values in 16 bytes, one for a single kind just 4
    // bytes. The size must match exactly, or nothing is changed.
    if (!Sized(m, m.Data.size() == (all ? 16 : 4), Format("13881 {{{0}}}", m.Para1)))
        return;
    ArchiveReader r(m.Data);
    int32_t* const kinds[] = {&TodayMoney, &TodayExp, &TodayItemScore, &TodayItemNumber, nullptr, &TotalScore};
    if (all)
        ArchiveFields{r}(TodayMoney, TodayExp, TodayItemScore, TodayItemNumber);
    else if (m.Para1 < std::size(kinds))
        *kinds[m.Para1] = r.I32();
    Note("13881 {{{0}}} puan {1}, bugün eşya {2}", m.Para1, TotalScore, TodayItemNumber);
    ExchangeChanged.Raise();
}

void ZelkArena::OnExchanged(const Message& m)
{
    if (m.Para1 != ExchangeTypeItem)
        return Note("13882 {{{0}}} (para/deneyim penceresi orijinalde açılmıyor)", m.Para1);
    LastExchangeResult = m.Para2;
    ExchangeResults++;
    // Only code 0 with exactly 8 bytes brings new totals. In other cases the old ones stay, and
    // the text for the code is still shown.
    if (ArchiveReader r(m.Data); m.Para2 == 0 && r.Length() == 8)
        ArchiveFields{r}(TotalScore, TodayItemNumber);
    const std::string text = ExchangeResultText(m.Para2);
    Say(text);
    Note("13882 {{2, {0}}} {1} (puan {2}, bugün {3})", m.Para2, text, TotalScore, TodayItemNumber);
    ExchangeChanged.Raise();
}

void ZelkArena::OnEvent(const Net::NetEvent& e)
{
    // Camps gets each event first, including those that aren't raw game messages.
    Camps.Feed(e);
    const Message* m = Raw(e);
    // Raw gives null for other events, so 0 is used as their command and m isn't dereferenced.
    switch (m ? m->Cmd : 0) {
    case FMI_STOC_DRAGONTIGERPK_BEGIN: return OnBegin(*m);
    case FMI_STOC_DRAGONTIGERPK_END: return OnEnd(*m);
    case FMI_STOC_DRAGONTIGERPK_UPDATEMINUTE: return OnScores(*m);
    case FMI_STOC_UPDATE_ENTERFORNUM: return OnEnterCount(*m);
    case FMI_STOC_DRAGONTIGERPK_CANCEL: return OnCancel(*m);
    case FMI_STOC_OPEN_PLAYER_PANEL: return OnPanel(*m);
    case FMI_STOC_TODAY_EXCHANGE_SCORE: return OnToday(*m);
    case FMI_STOC_EXCHANGE_SCORE_RESULT: return OnExchanged(*m);
    }
}

void ZelkArena::OnLeftWorld()
{
    // Scores and kills aren't reset here but at the next OnBegin. TimeLeft gives 0 at once, since
    // InMatch is cleared below.
    Result.reset();
    EnterState = NotSignedUp;
    ExchangeOpen = InMatch = WaitBoxOpen = ConfirmOpen = ResultOpen = false;
    // Set to -1, unlike the counters below, until OnToday or OnExchanged brings a total.
    TotalScore = -1;
    TodayItemScore = TodayItemNumber = TodayMoney = TodayExp = RegisteredCount = 0;
}

}
