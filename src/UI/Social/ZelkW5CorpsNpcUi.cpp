/*
 * Shows the guild NPC's window: pages of the guild ranking, the selected guild's announcement and
 * a details box. The guild module's NpcPanelOpened event leads to OnOpen, which draws the list
 * already held and asks the rank module for a page. The answer comes back as ListChanged to
 * OnList, which replaces _list, drops the selection and redraws. Selected is an index into _list,
 * so the two must change together. Hide closes the window and ends the talk with the server, while
 * Close only clears the screen and any waiting questions.
 */
#include "UI/Social/ZelkW5CorpsNpcUi.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace Protocol::Game;
using Engine::Time::Real;
using Rank::RankList;
using Rank::ZelkRankEntry;
using ZelkNotice::Kind;

namespace {

// Far enough back to pass every gap even when the clock stands at 0: 0 - (-99) is 99 seconds, and
// the longest gap is 10.
constexpr float LongAgo = -99;
constexpr uint32_t NoProclamationText = 10639, NobodyText = 92578, SelectFirstText = 66296, LastPageText = 91942,
                   NoPageText = 91943;

const UiPart corpsNpcPart = OnOwnRoot<ZelkW5CorpsNpcUi>("W5LoncaNpc");

// Tells the server that the talk with the NPC is over. Without a guild module there is no link to
// send on, so nothing happens.
void EndTalk(const char* note)
{
    if (Social::ZelkGuild* const guild = ZelkGuildUi::Module())
        guild->Link.Raw(FmiCmd::FMI_CTOS_ER_INQUIRYEND, NoPara, NoPara, NoPara, {}, note);
}

CorpsPageRow RecordOf(const ZelkRankEntry& entry)
{
    // The pointer form of any_cast gives null instead of throwing when Raw is empty or holds
    // another type. Callers then get a default row and need no check of their own.
    const auto* const row = std::any_cast<CorpsPageRow>(&entry.Raw);
    return row ? *row : CorpsPageRow();
}

}

ZelkW5CorpsNpcUi::ZelkW5CorpsNpcUi()
    : _modules(&Guild, [this](Social::ZelkGuild& guild) { return Follow(guild); }),
      _rows([this](size_t i) { return MakeRow(i); }, [](const RowView& view) { return view.Row; })
{}

Social::ZelkGuild* ZelkW5CorpsNpcUi::Guild() { return ZelkGuildUi::Module(); }
Rank::ZelkRank* ZelkW5CorpsNpcUi::Ranks() { return Systems::Running<Rank::ZelkRank>(); }
// Both modules are demanded because Follow uses Ranks() without testing it.
bool ZelkW5CorpsNpcUi::Ready(const ZelkGameUi&) { return Guild() && Ranks(); }

void ZelkW5CorpsNpcUi::Build()
{
    BuildWindow();
    BuildDetails();
    KeepDressed();
    ZelkW5OverlayLayer::Make(Scaled, 2);
    // The window starts hidden. Close touches the details boxes too, so it can run only after they
    // are built, and it sends nothing, since no talk has begun.
    Close();
    _modules.Now();
    ZelkW5Esc::Register(this, ZelkW5Esc::Modal, [this] { return Open(); }, [this] { return PressEsc(); });
    Base::Log::Info("[W5-LONCANPC] kuruldu");
}

void ZelkW5CorpsNpcUi::Destroyed()
{
    // A window destroyed while open still has to end its talk. The Esc entry must go as well,
    // because its lambdas hold this.
    if (_open)
        EndTalk("4273 lonca NPC penceresi yok edildi");
    ZelkW5Esc::Unregister(this);
}

std::vector<Base::Subscription> ZelkW5CorpsNpcUi::Follow(Social::ZelkGuild& guild)
{
    // LeftWorld goes to Close and not to Hide, so no end-of-talk message is sent over a link that
    // has just left the world.
    return AllOf(guild.NpcPanelOpened.Subscribe([this] { OnOpen(); }),
                 guild.OpOk.Subscribe([this](uint16_t op, uint16_t, const std::string&) { OnReply(op); }),
                 guild.Link.LeftWorld.Subscribe([this] { Close(); }),
                 Ranks()->ListChanged.Subscribe([this](RankList list) { OnList(list); }));
}

void ZelkW5CorpsNpcUi::Warn(uint32_t id, std::string_view value)
{
    ZelkNotice::Tell(Kind::Warning, "lonca", id, "I.LONCA.NPC", {value});
}

// ---- opening and closing

void ZelkW5CorpsNpcUi::OnOpen()
{
    _open = true;
    WindowRect->SetPosition({});
    Scaled->SetActive(true);
    // Keeps the time of the first opening; later openings find a value of 0 or more and leave it.
    if (OpenedAt < 0)
        OpenedAt = Real();
    LayOutButtons();
    Redraw();
    RefreshList();
}

void ZelkW5CorpsNpcUi::Hide()
{
    // This test keeps the end-of-talk message to one for each opening, however often Hide is
    // called.
    if (!Open())
        return;
    Close();
    EndTalk("4273 lonca NPC penceresi kapandı");
}

void ZelkW5CorpsNpcUi::Close()
{
    _open = false;
    // The member is emptied before the loop, so whatever a Withdraw sets off cannot change the
    // vector being walked.
    for (ZelkW5Ticket& question : std::exchange(_questions, {}))
        question.Withdraw();
    ShowDetails(false);
    Scaled->SetActive(false);
}

bool ZelkW5CorpsNpcUi::PressEsc()
{
    // Read first, because Hide clears _open. Esc works in two steps: the first press closes the
    // details if they are showing, the next one the window, and both return true.
    const bool wasOpen = Open();
    if (DetailsOpen())
        ShowDetails(false);
    else
        Hide();
    return wasOpen;
}

void ZelkW5CorpsNpcUi::OnReply(uint16_t op)
{
    // After a guild is deleted the talk ends. The other listed operations change what the page
    // shows, so it is asked for again, within the limit of RefreshGap.
    if (op == CorpsOp::Delete)
        Hide();
    else if (Open()
             && (op == CorpsOp::Create || op == CorpsOp::ApplyJoin || op == CorpsOp::RefuseJoin
                 || op == CorpsOp::SetProclamation))
        RefreshList();
}

// ---- the list

void ZelkW5CorpsNpcUi::RefreshList()
{
    // A refresh made at 100 s blocks the next one up to and including 110 s, unless a list arrives
    // first: OnList resets the time. In effect the gap holds back only repeats of a request still
    // unanswered.
    if (Real() - _lastRefresh <= RefreshGap || !Ranks())
        return;
    _lastRefresh = Real();
    // With nothing listed yet it starts at page 1; otherwise it asks again for the page on view.
    const int32_t page = _list.empty() ? 1 : std::max(1, Ranks()->Board(RankList::CorpsActivity).CurrentPage);
    ZelkNotice::Tell("lonca", Ranks()->RequestCorpsPage(page));
}

void ZelkW5CorpsNpcUi::OnList(RankList list)
{
    if (list != RankList::CorpsActivity)
        return;
    // The answer has come, so joining and refreshing are free again at once. _lastPage is left
    // alone, which keeps paging at one step per PageGap.
    _lastJoin = _lastRefresh = LongAgo;
    _list = Ranks()->Board(list).Rows;
    // Guilds of equal rank keep the order in which they were received.
    std::ranges::stable_sort(_list, {}, &ZelkRankEntry::Rank);
    // The old index would now point at a different guild.
    Selected = -1;
    GotoBox->SetText("");
    Redraw();
}

void ZelkW5CorpsNpcUi::OnPage(int32_t dir)
{
    if (Real() - _lastPage < PageGap)
        return;
    // Noted before the checks below, so a click that ends in a warning also uses up the gap.
    _lastPage = Real();
    if (!Ranks())
        return;
    const Rank::ZelkRankBoard& board = Ranks()->Board(RankList::CorpsActivity);
    // A board without a page yet counts as page 1.
    const int32_t current = std::clamp<int32_t>(board.CurrentPage, 1, UINT16_MAX);
    if (dir == 0)
        return GoToTypedPage(current);
    if (dir > 0 && current == std::max(1, board.TotalPages))
        ZelkNotice::Tell(Kind::Modal, "lonca", LastPageText, "I.LONCA.NPC");
    // Going back from page 1 sends nothing.
    if (dir > 0 || current > 1)
        ZelkNotice::Tell("lonca", Ranks()->RequestCorpsPage(dir > 0 ? current + 1 : current - 1));
}

void ZelkW5CorpsNpcUi::GoToTypedPage(int32_t current)
{
    if (GotoBox->Text().empty())
        return Warn(NoPageText);
    // Text that is not a number falls back to the current page, and so nothing is sent.
    const int32_t page = Base::ParseInt(GotoBox->Text()).value_or(current);
    // The cast wraps negative numbers: 0 is sent as 0, but -1 as 65535.
    if (page < 1)    // the server has the last word on such a page
        Ranks()->Link.Raw(FmiCmd::FMI_CTOS_ER_CORPS_OP_MSG, CorpsOp::AllCorpsPage, uint16_t(page), NoPara, {},
                          Base::Format("lonca etkinlik sayfası {0} (4685 {{44}})", page));
    else if (page != current)
        ZelkNotice::Tell("lonca", Ranks()->RequestCorpsPage(page));
}

const ZelkRankEntry* ZelkW5CorpsNpcUi::Sel() const
{
    // Cast to size_t, -1 becomes a huge number, so one comparison covers both no selection and an
    // index past the end. The pointer is good only until OnList replaces _list.
    return size_t(Selected) < _list.size() ? &_list[size_t(Selected)] : nullptr;
}

void ZelkW5CorpsNpcUi::OnRow(int32_t i)
{
    if (size_t(i) >= _list.size())
        return;
    Selected = i;
    Redraw();
}

void ZelkW5CorpsNpcUi::Redraw()
{
    using std::to_string;
    _rows.Show(_list.size(), [this](RowView& row, size_t i) {
        const ZelkRankEntry& guild = _list[i];
        row.Cells.Show({to_string(guild.Rank), guild.Name, to_string(guild.Id), to_string(guild.Level), guild.Leader,
                        to_string(guild.Value)});
        row.Highlight->SetEnabled(int32_t(i) == Selected);
    });
    // An empty list still gets the height of one row: with RowH 19, no guilds give 19 and ten give
    // 190.
    _listContent->SetHeight(RowH * float(std::max<size_t>(1, _list.size())));

    const Rank::ZelkRankBoard* const board = Ranks() ? &Ranks()->Board(RankList::CorpsActivity) : nullptr;
    _total->SetText(to_string(std::max(1, board ? board->TotalPages : 1)));
    _cur->SetText(to_string(std::max(1, board ? board->CurrentPage : 1)));

    const std::string words = Sel() ? RecordOf(*Sel()).Announce : "";
    // Three cases: no selection leaves the text blank, a guild without an announcement gets the
    // standard line, and otherwise its own words are formatted.
    if (Sel() && words.empty())
        _announce->SetText(ZelkW5Wording::Text(NoProclamationText));
    else
        _announce->SetText(Game::ZelkTexts::Format(words));
    // Measured after SetText, because the height depends on the new text.
    _annContent->SetHeight(AnnounceTop + _announce->PreferredHeight());
}

// ---- one guild

void ZelkW5CorpsNpcUi::OnView()
{
    const ZelkRankEntry* const guild = Sel();
    if (!guild)
        return Warn(SelectFirstText);
    const CorpsPageRow record = RecordOf(*guild);
    // These nine values stand in the order of the labels in _detVals. The loop below runs over the
    // labels, so a new label needs a value here too.
    const std::string values[] = {guild->Name,
                                  record.Founder,
                                  guild->Leader,
                                  std::to_string(guild->Level),
                                  Base::Format("{0}/{1}", guild->Members, guild->MaxMembers),
                                  NameOrNone(record.Friends[0]),
                                  NameOrNone(record.Friends[1]),
                                  NameOrNone(record.Friends[2]),
                                  NameOrNone(record.EnemyCorps)};
    for (size_t i = 0; i < _detVals.size(); i++)
        _detVals[i]->SetText(values[i]);
    ShowDetails(true);
}

void ZelkW5CorpsNpcUi::ShowDetails(bool on)
{
    _detCatcher->SetActive(on);
    DetailsRect->SetActive(on);
}

std::string ZelkW5CorpsNpcUi::NameOrNone(uint32_t id) const
{
    std::string name;
    if (id != 0 && id != NoCorps) {
        const auto listed = std::ranges::find(_list, id, &ZelkRankEntry::Id);
        // A guild on the current page gives its name directly. One that is not listed, or is
        // listed without a name, is looked up in the guild module; if that gives nothing either,
        // the text for nobody is shown.
        name = listed != _list.end() && !listed->Name.empty() ? listed->Name : Guild() ? Guild()->CorpsNameOf(id) : "";
    }
    return name.empty() ? ZelkNoticeOut::T(NobodyText) : name;
}

// ---- what can be asked

bool ZelkW5CorpsNpcUi::Open() const { return _open; }
bool ZelkW5CorpsNpcUi::DetailsOpen() const { return DetailsRect->MyNode().Active(); }
std::vector<Ref<Box>> ZelkW5CorpsNpcUi::HitPanels() const { return _open ? std::vector{_catcher} : std::vector<Ref<Box>>(); }
std::string ZelkW5CorpsNpcUi::AnnounceText() const { return _announce->ShownText(); }
std::string ZelkW5CorpsNpcUi::PageView() const { return _total->Text() + "|" + _cur->Text(); }
std::string ZelkW5CorpsNpcUi::RowText(size_t i) const { return i < _rows.Made().size() ? _rows.Made()[i].Cells.Joined() : ""; }
std::string ZelkW5CorpsNpcUi::DetailText(size_t i) const { return i < _detVals.size() ? _detVals[i]->Text() : ""; }

Ref<ZelkW5Button> ZelkW5CorpsNpcUi::KitButton(std::string_view name) const
{
    const auto found = _kit.find(name);
    return found == _kit.end() ? Ref<ZelkW5Button>() : found->second;
}

void ZelkW5CorpsNpcUi::Click(std::string_view name)
{
    if (const auto found = Buttons.find(name); found != Buttons.end())
        found->second->Clicked.Raise();
}

void ZelkW5CorpsNpcUi::ResetGapsForTest()
{
    if (Instance)
        Instance->_lastPage = Instance->_lastJoin = Instance->_lastRefresh = LongAgo;
}

}
