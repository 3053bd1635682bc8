/*
 * Fills the panel of ranks, asks for its pages and reads its widgets back as text. OnShown and
 * Select go through Request, which asks the season model for a page. The answer comes back by way
 * of the model: Refresh runs on each Update, compares a small key with what was last drawn and
 * leaves the filling to Draw. Draw settles first whether a message replaces the rows, then fills
 * rows, own rank, paging and end rewards from the same page. The functions at the end report what
 * the widgets hold, not what the model holds.
 */
#include "UI/Season/ZelkW5SeasonRankPanel.h"

#include "Base/Text.h"
#include "Engine/Ui/ScrollView.h"
#include "Features/Running.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Social/ZelkGuild.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5TabBar.h"

namespace Zelk::UI {

using namespace Talvor;
using namespace TalvorPieces;
using TalvorSeasonTexts::Num;
namespace Lists = Protocol::Game::TalvorSeasonList;
namespace Result = Protocol::Game::TalvorSeasonResult;

namespace {

// Ranks up to this one have a medal of their own and coloured digits in their row; from 4 on, the
// medal stands for a whole bracket.
constexpr int32_t Podium = 3;

// A bracket that ends at rank 1 is a single place and has its own wording; others are named by
// their lower end, so top 10 passes 10 to the text.
std::string RanksOf(const TalvorEndRewardDef& reward)
{
    return reward.top == 1 ? TalvorSeasonTexts::T("END_1") : TalvorSeasonTexts::T("END_TOP", reward.top);
}
// Title ids start at 1; a lower one means the reward has no title and gives an empty string.
std::string TitleOf(const TalvorEndRewardDef& reward)
{
    return reward.title >= 1 ? TalvorCollectionTexts::TitleName(reward.title) : "";
}

// Brings its own leading blank, so callers can append it directly and nothing is left over when
// there is no frame. The blank stays an ordinary one: a line may break before the frame but not
// inside its name.
std::string FrameOf(const TalvorEndRewardDef& reward)
{
    return reward.frame >= 1 ? " "
                                   + TalvorSeasonTexts::T(
                                       "END_FRAME", ZelkW5SeasonRankPanel::Nb(TalvorCollectionTexts::FrameName(reward.frame)))
                             : "";
}

// A picture that is hidden or has no sprite gives an empty name, the same as "no medal".
std::string NameOf(const Ref<Image>& picture)
{
    return IsSeen(BoxOf(picture)) && picture->Sprite() ? picture->Sprite()->Name : "";
}

}

// ---- Medals

Color ZelkW5SeasonRankPanel::Ink(int32_t rank)
{
    // Everything but 1 and 2 falls through to the third colour, so the caller has to limit it to
    // the podium, as ShowLine does.
    return rank == 1 ? Color{1, 0.84f, 0.36f, 1} : rank == 2 ? Color{0.86f, 0.89f, 0.93f, 1} : Color{0.93f, 0.62f, 0.4f, 1};
}

std::string ZelkW5SeasonRankPanel::TierMedalOf(int32_t top)
{
    // The bounds are inclusive: 10 still gives sira_ilk10, 11 gives sira_ilk100 and 101 gives
    // sira_katilim.
    return top < 2 ? "sira_1" : top <= 10 ? "sira_ilk10" : top <= 100 ? "sira_ilk100" : "sira_katilim";
}

std::string ZelkW5SeasonRankPanel::MedalOf(int32_t rank)
{
    // Rank 0 means unranked and has no medal. Rank 2 gives "sira_2", while rank 4 is handed on and
    // gives "sira_ilk10".
    return rank < 1 ? "" : rank <= Podium ? "sira_" + std::to_string(rank) : TierMedalOf(rank);
}

std::string ZelkW5SeasonRankPanel::MyMedalOf(int32_t list, int32_t rank)
{
    // Takes the last reward's bound as the end of the rewarded ranks, so the rewards must be
    // ordered with the widest bracket last. If that is 100, rank 100 gets sira_ilk100 and rank 101
    // gets nothing. Rank 0 passes this test too, but MedalOf turns it into an empty name.
    const auto rewards = TalvorSeasonData::EndRewards(list);
    return !rewards.empty() && rewards.back().top >= rank ? MedalOf(rank) : "";
}

std::shared_ptr<Sprite> ZelkW5SeasonRankPanel::Medal(const std::string& name, bool small)
{
    // The small drawing is a separate picture whose name ends in _32. An empty name gives null and
    // no art is looked up.
    return name.empty() ? nullptr : TalvorTexts::Art(small ? name + "_32" : name);
}

// Swaps each blank for a no-break space, which keeps a name of several words on one line.
std::string ZelkW5SeasonRankPanel::Nb(std::string_view text) { return Base::Replace(text, " ", "\u00A0"); }

// ---- Asking

void ZelkW5SeasonRankPanel::OnShown()
{
    // Asks again for the page last held, so reopening the panel keeps the reader's place. Clearing
    // the key makes Refresh draw even when neither version nor list has changed.
    Request(CurPage());
    _drawn.Clear();
    Refresh();
}

void ZelkW5SeasonRankPanel::Select(uint8_t list)
{
    // Lists count from 1 and tabs from 0, hence the List - 1 below. The tab is set without
    // notification, because the request for the new list is made here.
    List = std::clamp<uint8_t>(list, Lists::Battlefield, Lists::Profession);
    if (_tabs->Selected != List - 1)
        _tabs->Select(List - 1, /*notify*/ false);
    Request(0);
}

// Pages count from 0. Without a model, or with the season switched off, nothing is asked and the
// scroll position stays.
void ZelkW5SeasonRankPanel::Request(int32_t page)
{
    Season* const s = _m();
    if (!s || !s->Enabled())
        return;
    const auto& known = s->Rank(List).Page;
    // The page is held within the count that the known page reports: asking for page 9 of 3 sends
    // 2. With no page known yet, Pages gets null and still has to return at least 1, since
    // std::clamp needs an upper bound that is not below the lower one.
    s->RequestRank(List, uint8_t(std::clamp(page, 0, TalvorSeasonRules::Pages(known ? &*known : nullptr) - 1)));
    _scroll->SetVerticalPosition(1);
}

int32_t ZelkW5SeasonRankPanel::CurPage() const { return _m() ? _m()->Rank(List).PageNo : 0; }

// ---- Filling

bool ZelkW5SeasonRankPanel::Guilds() const { return List == Lists::Corps; }

// The id that marks the player's own row: rows of the guild list carry guild ids, the other lists
// role ids. Outside a guild it is 0, which Draw takes as no match.
uint32_t ZelkW5SeasonRankPanel::OwnId(const Season& s) const
{
    if (!Guilds())
        return s.SelfRole();
    const auto* const guild = Systems::Running<Social::ZelkGuild>();
    return guild && guild->InGuild() ? guild->CorpsId : 0;
}

void ZelkW5SeasonRankPanel::Refresh()
{
    Season* const s = _m();
    // The key holds only these three values. Whatever else Draw comes to depend on must raise the
    // version or join the key, or the panel keeps showing the old state.
    _drawn.Redraw({s, s ? s->Version : 0, List}, [&] { Draw(s); });    // every change of a list raises the version
}

// Accepts a null model: ShowRule copes with it and ShowState then reports a message.
void ZelkW5SeasonRankPanel::Draw(Season* s)
{
    ShowRule(s);
    _hName->SetText(TalvorSeasonTexts::T(Guilds() ? "COL_GUILD" : "COL_NAME"));
    _hClass->Box().SetActive(!Guilds());
    _hGuild->Box().SetActive(!Guilds());

    // ShowState has to come first in this condition. It returns true for a null or disabled
    // season, so the model is not touched after that and the rows stay hidden behind the message.
    const Page* const page = !ShowState(s) && s->Rank(List).Page ? &*s->Rank(List).Page : nullptr;
    // Rows are built beforehand and reused, so a page longer than _rows is cut to what fits.
    _rowsShown = page ? std::min(page->Rows.size(), _rows.size()) : 0;
    for (size_t j = 0; j < _rows.size(); j++) {
        _rows[j].Ground->Box().SetActive(j < _rowsShown);
        // Id 0 is excluded on purpose: OwnId also returns 0 for "no guild", and the two would
        // otherwise match.
        if (j < _rowsShown)
            ShowLine(j, page->Rows[j], page->Rows[j].Id != 0 && page->Rows[j].Id == OwnId(*s));
    }
    // Keeps the height of one row even when none is shown; five rows give 5 * 24 = 120.
    _content->SetHeight(RowH * float(std::max<size_t>(1, _rowsShown)));
    ShowOwnRank(page);
    ShowPaging(page, s && s->RankLoading());

    // Season id 0 stands in until the model has its info.
    const auto rewards = TalvorSeasonData::EndRewards(List, s && s->Info ? s->Info->SeasonId : 0);
    _wide ? ShowEndColumn(rewards) : ShowEndLine(rewards);
}

void ZelkW5SeasonRankPanel::ShowRule(const Season* s)
{
    // Looks a point value up by its label, so the rule text follows the table; a label that is not
    // there counts as 0.
    const auto points = [&table = TalvorSeasonData::Points(List)](std::string_view label) {
        const auto found = std::ranges::find_if(table, [&](const auto& row) { return row.first == label; });
        return found == table.end() ? 0 : found->second;
    };
    switch (List) {
    case Lists::Battlefield:
        return _rule->SetText(TalvorSeasonTexts::T("PTS_1", points("BgJoin"), points("BgWin"), points("BgFlagCapture")));
    case Lists::Arena: return _rule->SetText(TalvorSeasonTexts::T("PTS_2", points("ArenaJoin"), points("HellArenaJoin")));
    case Lists::Corps: return _rule->SetText(TalvorSeasonTexts::T("PTS_3"));
    // Select leaves only the profession list for this branch. Its rule names the player's own
    // class, or NoProfession while there is no model.
    default:
        return _rule->SetText(
            TalvorSeasonTexts::T("PTS_4", TalvorSeasonTexts::Class(s ? s->SelfProfession() : Season::NoProfession)));
    }
}

bool ZelkW5SeasonRankPanel::ShowState(Season* s)
{
    // The first case that fits wins, so the order matters: season off, no season running, nothing
    // loaded yet, an answer other than Ok, and last an empty list. The second value says whether
    // asking again makes sense.
    const auto [text, retry] = [&]() -> std::pair<std::optional<std::string>, bool> {
        if (!s || !s->Enabled())
            return {TalvorSeasonTexts::T("RES_1"), false};
        const Season::RankState& list = s->Rank(List);
        if (s->Info && s->Info->SeasonId == 0)
            return {TalvorSeasonTexts::T("NONE_TITLE"), false};
        // Applies only while no page is held. When a page is already there, loading or failing to
        // load another does not replace it with this message.
        if (!list.Page && (list.Loading || list.Failed))
            return {TalvorTexts::T(list.Loading ? "LOADING" : "ERR_TIMEOUT"), !list.Loading};
        // Of the refusals only Busy may pass by itself, so only that one offers the retry button.
        if (list.Result != Result::Ok)
            return {list.Result == Result::NoSeason ? TalvorSeasonTexts::T("NONE_TITLE")
                                                    : TalvorSeasonTexts::Result(0, list.Result),
                    list.Result == Result::Busy};
        if (list.Page && list.Page->Rows.empty())
            return {TalvorSeasonTexts::T("EMPTY"), false};
        return {};
    }();
    _state->SetActive(text.has_value());
    _stateText->SetText(text.value_or(""));
    _retry->Rect()->SetActive(retry);
    return text.has_value();
}

void ZelkW5SeasonRankPanel::ShowLine(size_t index, const Protocol::Game::TalvorRankRow& row, bool mine) const
{
    const Line& line = _rows[index];
    // Medals in rows are for the podium only; rank 4 has a bracket medal in MedalOf but shows
    // plain digits here.
    const auto medal = row.Rank <= Podium ? Medal(MedalOf(row.Rank), /*small*/ true) : nullptr;
    const Color second = mine ? Color{} : Th().txt2;
    // The player's row is nearly opaque, and of the others each second one is clear. RowMine tells
    // them apart by this alpha, so keep the own row above 0.3 and the rest below it.
    line.Ground->SetColor(mine ? Color{0.3f, 0.21f, 0.07f, 0.95f} : index % 2 ? Unseen : Color{1, 1, 1, 0.03f});
    SetDrawn(line.Medal, medal);
    // The digits move right only if the medal's art was found; otherwise they stay at the left
    // edge in the normal colour.
    line.Rank->SetMargins({.Left = medal ? MedalDigitX : 0});
    Write(line.Rank, std::to_string(row.Rank), medal ? Ink(row.Rank) : Th().txt);
    Write(line.Name, row.Name, mine ? Th().goldHi : Th().txt);
    Write(line.Class, Guilds() ? "" : TalvorSeasonTexts::Class(row.Profession), second);
    // The guild list leaves class and guild blank, as their headings are hidden too. In the other
    // lists a dash marks a player without a guild.
    Write(line.Guild, Guilds() ? "" : row.Guild.empty() ? "—" : row.Guild, second);
    Write(line.Score, Num(row.Score), mine ? Color{} : Th().goldHi);
}

void ZelkW5SeasonRankPanel::ShowOwnRank(const Page* page)
{
    // No page means nothing is known, so the line is blank; a page with MyRank 0 says outright
    // that there is no rank.
    if (!page)
        _my->SetText("");
    else if (page->MyRank > 0)
        _my->SetText(TalvorSeasonTexts::T(Guilds() ? "MY_GUILD" : "MY", page->MyRank, Num(page->MyScore)));
    else
        _my->SetText(TalvorSeasonTexts::T(Guilds() ? "MY_NONE_GUILD" : "MY_NONE"));
    SetDrawn(_myMedal, page ? Medal(MyMedalOf(List, page->MyRank), /*small*/ true) : nullptr);
    // Read after SetDrawn, which decides whether the medal shows. The text moves right by 28 and
    // gets 28 narrower, so its right edge stays at 4 + _myW.
    const float indent = _myMedal->Enabled() ? 28 : 0;
    SetX(&_my->Box(), 4 + indent);
    _my->Box().SetWidth(_myW - indent);
}

void ZelkW5SeasonRankPanel::ShowPaging(const Page* page, bool waiting)
{
    // The page number from the server counts from 0, the shown one from 1.
    const int32_t pages = TalvorSeasonRules::Pages(page), number = page ? page->Page + 1 : 1;
    // The list may have shrunk since, so the shown number is capped: page index 4 of 3 pages reads
    // 3, not 5.
    WriteOrHide(_page, page ? TalvorSeasonTexts::T("PAGE", std::min(number, pages), pages) : "", Th().txt);
    // Both buttons are dead while a request is running, so clicks cannot pile up requests.
    SetButton(_prevPage, {.shown = bool(page), .usable = page && number > 1 && !waiting, .text = "‹"});
    SetButton(_nextPage, {.shown = bool(page), .usable = page && number < pages && !waiting, .text = "›"});
    const bool dated = page && page->UpdatedUnix >= 1;
    _updated->SetText(
        dated ? TalvorSeasonTexts::T(_wide ? "UPDATED" : "UPDATED_SHORT", TalvorTexts::HourMin(Season::Wall(page->UpdatedUnix)))
              : "");
}

// In the wide form the text label only says that there are no rewards; the rewards themselves go
// into the strips, and those beyond the number of strips are not shown.
void ZelkW5SeasonRankPanel::ShowEndColumn(const std::vector<TalvorEndRewardDef>& rewards)
{
    WriteOrHide(_endText, rewards.empty() ? TalvorSeasonTexts::T("END_NONE") : "", Th().txt2);
    for (size_t i = 0; i < _ends.size(); i++) {
        const EndStrip& strip = _ends[i];
        strip.Rect->SetActive(i < rewards.size());
        if (i >= rewards.size())
            continue;
        const TalvorEndRewardDef& reward = rewards[i];
        SetDrawn(strip.Medal, Medal(TierMedalOf(reward.top), /*small*/ false));
        SetDrawn(strip.Title,
                 reward.title >= 1 ? Engine::Assets::Load<Sprite>("Zelk/Icons/unvan_" + std::to_string(reward.title)) : nullptr);
        Markup text = Markup("<color=#F2D58A>{0}</color> · «{1}»{2}").With(RanksOf(reward), TitleOf(reward), FrameOf(reward));
        // Must follow the SetDrawn of the title, as it reads whether a picture came out of it. A
        // title without a picture gets its condition as a second line, which is why the strip's
        // text then needs 80 instead of 44.
        const bool explained = reward.title >= 1 && !strip.Title->Enabled();
        // On a phone the condition keeps the normal letter size instead of shrinking to 11.
        if (explained)
            text += (ZelkW5Mobil::On() ? Markup("\n<color=#A89A80>{0}</color>")
                                       : Markup("\n<size=11><color=#A89A80>{0}</color></size>"))
                        .With(TalvorCollectionTexts::Condition(reward.title));
        strip.Text->SetText(text);
        strip.Text->Box().SetHeight(explained ? 80 : 44);
    }
}

// Titles are kept unbroken, so a long line wraps between rewards and not within a title.
void ZelkW5SeasonRankPanel::ShowEndLine(const std::vector<TalvorEndRewardDef>& rewards)
{
    std::vector<std::string> parts;
    for (const TalvorEndRewardDef& reward : rewards)
        parts.push_back(TalvorSeasonTexts::T("END_ITEM", RanksOf(reward), Nb(TitleOf(reward))) + FrameOf(reward));
    _endText->SetText(parts.empty() ? TalvorSeasonTexts::T("END_NONE")
                                    : TalvorSeasonTexts::T("END_LINE", Base::Join(parts, " · ")));
}

// ---- For checks

void ZelkW5SeasonRankPanel::ClickPrev() { _prevPage->button->Press(); }
void ZelkW5SeasonRankPanel::ClickNext() { _nextPage->button->Press(); }
void ZelkW5SeasonRankPanel::ClickRetry() { PressButton(_retry); }

std::string ZelkW5SeasonRankPanel::Row(size_t i) const
{
    // Rows past the shown count may still hold the texts of an earlier page, so they are not read.
    if (i >= _rowsShown)
        return {};
    const Line& line = _rows[i];
    return Base::Join({TextOf(line.Rank), TextOf(line.Name), TextOf(line.Class), TextOf(line.Guild), TextOf(line.Score)}, "|");
}

// Goes by the alpha ShowLine gave the row: 0.95 for the own row, at most 0.03 for a tinted one.
bool ZelkW5SeasonRankPanel::RowMine(size_t i) const { return i < _rowsShown && _rows[i].Ground->Color().A > 0.3f; }
std::string ZelkW5SeasonRankPanel::RowMedal(size_t i) const { return i < _rowsShown ? NameOf(_rows[i].Medal) : ""; }

// Checks that the digits can really be read: switched on, nearly opaque and not empty.
bool ZelkW5SeasonRankPanel::RankDigitShown(size_t i) const
{
    return i < _rowsShown && _rows[i].Rank->Enabled() && _rows[i].Rank->Color().A > 0.9f && !_rows[i].Rank->Text().empty();
}

std::string ZelkW5SeasonRankPanel::MyText() const { return TextOf(_my); }
std::string ZelkW5SeasonRankPanel::MyMedal() const { return NameOf(_myMedal); }
std::string ZelkW5SeasonRankPanel::RuleText() const { return TextOf(_rule); }
std::string ZelkW5SeasonRankPanel::UpdatedText() const { return TextOf(_updated); }
std::string ZelkW5SeasonRankPanel::PageText() const { return TextIfSeen(_page); }
std::string ZelkW5SeasonRankPanel::EndText() const { return TextIfSeen(_endText); }
std::string ZelkW5SeasonRankPanel::StateText() const { return TextIfSeen(_stateText); }
bool ZelkW5SeasonRankPanel::RetryShown() const { return IsSeen(_retry->Rect()); }
bool ZelkW5SeasonRankPanel::PrevOn() const { return _prevPage->button->Interactable(); }
bool ZelkW5SeasonRankPanel::NextOn() const { return _nextPage->button->Interactable(); }

// Skips strips that are off, because ShowEndColumn leaves the texts of unused strips as they were.
std::vector<std::string> ZelkW5SeasonRankPanel::EndRows() const
{
    std::vector<std::string> texts;
    for (const EndStrip& strip : _ends)
        if (IsOn(strip.Rect))
            texts.push_back(strip.Text->Text());
    return texts;
}

// Runs in the same order as EndRows, with an empty name where a strip shows no medal, so the two
// can be compared by index.
std::vector<std::string> ZelkW5SeasonRankPanel::EndMedals() const
{
    std::vector<std::string> names;
    for (const EndStrip& strip : _ends)
        if (IsOn(strip.Rect))
            names.push_back(NameOf(strip.Medal));
    return names;
}

// Counts only strips that show a title picture, not those where the condition is written out
// instead.
int32_t ZelkW5SeasonRankPanel::EndStrips() const
{
    return int32_t(
        std::ranges::count_if(_ends, [](const EndStrip& strip) { return IsOn(strip.Rect) && strip.Title->Enabled(); }));
}

}
