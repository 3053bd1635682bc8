/*
 * Draws the guild window's card, tabs, member or applicant list and action bar from the current
 * guild data. Redraw runs the pass: card and tabs first, then the list, whose headers and rows
 * come from two pools that are reused from pass to pass, then the actions. Selected holds one role
 * id for both lists, so switching lists clears it, and the action bar is worked out from it last.
 * Clicks and tab changes only alter this state and call Dirty. RowsText collects a plain-text copy
 * of the list as it is drawn.
 */
#include "UI/Social/ZelkW5GuildUi.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiNumbers.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkW5CorpsTasksPanel.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using Social::CorpsHallInfo;
using Social::CorpsInfo;
using ZelkW5Ui::Th;

namespace {

constexpr float RowSel = 0.22f, RowOdd = 0.03f, ActionGap = 8;
constexpr Color OfflineGrey{0.8f, 0.8f, 0.8f, 1};
constexpr int64_t Day = 86400;
enum Cell { NameCell, RankCell };

int64_t FirstNewDay()    // who joined on it, or later, is new
{
    // The limit counts whole UTC days and includes today: with 7 on day 20000 the first new day is
    // 19994. If the setting is absent, 7 is used.
    const int32_t days = Base::ToInt(Game::ZelkFormulaCfg::GetFloatIn("GLB", "CorpsNewMemberDayLimit"_key, 7));
    return Base::DateTime::UtcNow().UnixSeconds() / Day - days + 1;
}

// A join time below 1 counts as unknown, never as new.
bool JoinedSince(int64_t joinTime, int64_t day) { return joinTime >= 1 && joinTime / Day >= day; }

void PlaceRow(Box& row, const char* name, size_t index, float rowHeight)
{
    row.MyNode().Name = name + std::to_string(index);
    // Rows hang downwards from the top, so y is negative: index 3 at a height of 30 lands at -92.
    // X stays as it was.
    row.SetPosition({row.Position().X, -rowHeight * float(index) - 2});
}

}

/// Hundreds of rows show the same few ranks and professions, so each is looked up once.
struct ZelkW5GuildUi::Texts {
    // Fixed once for the whole pass, so a day change in the middle can't split the roster.
    int64_t NewSince = FirstNewDay();
    // The flag is part of the key because a new member's rank is worded differently from the same
    // rank of an older one.
    mutable std::map<std::pair<uint16_t, bool>, std::string> Ranks;
    mutable std::map<uint8_t, std::string> Jobs;

    const std::string& RankOf(const Member& member) const
    {
        const bool isNew = JoinedSince(member.JoinTime, NewSince);
        // try_emplace puts in an empty string if the key is new, and the flag says that it still
        // has to be filled. Map entries don't move, so the returned reference holds while the
        // Texts object lives.
        const auto [entry, missing] = Ranks.try_emplace({member.Rank, isNew});
        if (missing) {
            const std::string rank = ZelkW5GuildTexts::RankName(member.Rank);
            entry->second =
                isNew ? Game::ZelkTexts::Format(Base::Replace(ZelkW5GuildTexts::PT(NewMemberText), "%s", rank)).Shown() : rank;
        }
        return entry->second;
    }
    const std::string& JobOf(const Member& member) const
    {
        const auto [entry, missing] = Jobs.try_emplace(member.Profession);
        if (missing)
            entry->second = ZelkGuildUi::Prof(member.Profession);
        return entry->second;
    }
};

void ZelkW5GuildUi::Redraw()
{
    // Cleared before drawing, so a Dirty call made during the pass isn't lost.
    _dirty = false;
    ZelkGuild* const guild = G();
    if (!guild)
        return;
    _inGuild->SetActive(guild->InGuild());
    _titleRight->SetText(guild->Name());
    RowsText.clear();
    if (!guild->InGuild()) {
        // Without a guild there is nothing to draw, so an open window closes itself.
        if (Shown())
            Window_->Close();
        return;
    }
    DrawCard(*guild);
    DrawTabs();

    // Both counters restart together, as their sum is the position of the next line in the list.
    _headUsed = _rowUsed = 0;
    if (_appliesTab)
        DrawApplies(*guild);
    else
        DrawMembers(*guild);
    for (size_t i = _headUsed; i < _headPool.size(); i++)
        _headPool[i].rt->SetActive(false);
    for (size_t i = _rowUsed; i < _rowPool.size(); i++) {
        _rowPool[i].rt->SetActive(false);
        // A hidden row must not keep its id, or OnRowClick could still match an earlier press on
        // it.
        _rowPool[i].id = 0;
    }
    _list->SetHeight(RowH * float(_headUsed + _rowUsed) + 4);
    // Comes after the list, because DrawApplies may drop the selection that the buttons depend on.
    DrawActions(*guild);
}

void ZelkW5GuildUi::DrawTabs()
{
    // If the tasks tab becomes unavailable while open, the window falls back to the tab chosen by
    // the flags below.
    _tasksTab &= _tasksOk;
    _tabBar->SetVisible(TasksTabIndex, _tasksOk);
    _tabBar->SetMinWidth(_tasksOk ? 96 : 140);
    // Several flags may be set at once; tasks win over voice, voice over applicants, and members
    // are what remains. The visibility below follows the same order.
    _tabBar->Select(_tasksTab     ? TasksTabIndex
                    : _voiceTab   ? VoiceTabIndex
                    : _appliesTab ? AppliesTabIndex
                                  : MembersTabIndex,
                    false);
    for (const Ref<Box>& part : {_cols, _listView, _actions})
        part->SetActive(!_voiceTab && !_tasksTab);
    _voiceHost->SetActive(_voiceTab && !_tasksTab);
    _tasksHost->SetActive(_tasksTab);
    _tasksHead->SetActive(_tasksTab);
    _card->SetActive(!_tasksTab);
    if (!_tasksTab)
        return;
    // The menu panel lies over the card, which this tab hides.
    CloseMenu();
    TasksPanel->Refresh();    // its own update begins a frame later, and until then it offers all rewards
}

// ---- the card

void ZelkW5GuildUi::DrawCard(ZelkGuild& guild)
{
    // Blank values, one per field, clear the card when there is no guild info.
    std::vector<std::string> values(_fields.size());
    if (const CorpsInfo* info = guild.OwnInfo())
        values = {info->Name,
                  std::to_string(info->CorpsId),
                  info->FounderName,
                  info->LeaderName,
                  std::to_string(info->Level),
                  Base::Format("{0}/{1}", info->MemberCount, info->MaxMembers),
                  ZelkNoticeOut::CFormat(ZelkUiText::T("W5.GUILD.FUND_VALUE"), {ZelkUiText::Num(info->Money)}),
                  ZelkUiText::Num(info->LevelUpItems),
                  ZelkUiText::Num(info->Honor),
                  ZelkUiText::Num(info->Activity),
                  AllyText(*info),
                  CorpsName(info->EnemyCorps)};
    for (size_t i = 0; i < _fields.size(); i++)
        _fields[i]->SetText(values[i]);
    _bulletin->SetText(ZelkW5GuildTexts::Bulletin(guild.Announcements));
    // Done once, and not before the announcement button is active.
    if (!_cardSized && _editAnnounce->MyNode().Active())
        CardLabels();
}

void ZelkW5GuildUi::CardLabels()
{
    _cardSized = true;
    for (const auto& button : {_editAnnounce, _fundBtn, _pointBtn}) {
        button->label->SetAutoSize(CardMinLabel, button->label->Style().MaxSize);
        button->label->SetWrap(true);
        button->label->SetLineSpacing(-12);
    }
}

std::vector<float> ZelkW5GuildUi::CardLabelSizes() const
{
    std::vector<float> sizes;
    for (const auto& button : {_editAnnounce, _fundBtn, _pointBtn})
        sizes.push_back(button->label->ShownText().empty() ? 0 : button->label->FontSizeInUse());
    return sizes;
}

// Gives a group of buttons one font size, the largest at which every label fits its button.
void ZelkW5GuildUi::CommonLabelSize(const std::vector<Ref<ZelkW5Button>>& buttons)
{
    float common = std::numeric_limits<float>::max();
    for (const auto& button : buttons) {
        Label& label = *button->label;
        // Each label is measured at its largest size with auto-sizing off, so that its preferred
        // width can be scaled in proportion.
        const float size = label.Style().AutoSize ? label.Style().MaxSize : label.Style().Size;
        label.StopAutoSize();
        label.SetFontSize(size);
        const float room = button->Rect()->Width() - LabelPad, wanted = label.PreferredWidth();
        // At size 20, a label wanting 100 where there is room for 80 needs 20 * 80 / 100 = 16; if
        // the others fit at 20, all of them get 16.
        common = std::min(common, wanted > room ? size * room / wanted : size);
    }
    for (const auto& button : buttons)
        button->label->SetFontSize(common);
}

std::string ZelkW5GuildUi::InfoText() const
{
    std::vector<std::string> values;
    for (const Ref<Label>& field : _fields)
        values.push_back(field->Text());
    return Base::Join(values, " | ");
}

std::string ZelkW5GuildUi::BulletinText() const { return ZelkW5Pieces::TextOf(_bulletin); }
bool ZelkW5GuildUi::IsNewMember(int64_t joinTime) { return JoinedSince(joinTime, FirstNewDay()); }

std::string ZelkW5GuildUi::CorpsName(uint32_t id) const
{
    if (id == Social::NoCorps)
        return ZelkUiText::T("W5.GUILD.NO_GUILD_NAME");
    return G() ? G()->CorpsNameOf(id) : "";
}

std::string ZelkW5GuildUi::AllyText(const CorpsInfo& info) const
{
    const std::string none = CorpsName(Social::NoCorps);
    std::vector<std::string> names;
    for (const std::string& name :
         ZelkW5GuildTexts::AllyLabels(info.FriendCorps, [this](uint32_t id) { return CorpsName(id); }, none))
        if (!name.empty() && std::ranges::count(names, name) == 0)
            names.push_back(name);
    // The "no guild" label stays only when it stands alone: one ally and two vacant slots show
    // just the ally.
    if (names.size() > 1)
        std::erase(names, none);
    return Base::Join(names, ", ");
}

// ---- the list

void ZelkW5GuildUi::DrawApplies(const ZelkGuild& guild)
{
    // An applicant who has left the list can't stay selected, or the accept and refuse buttons
    // would still act on that id.
    if (std::ranges::count(guild.Applies, Selected, &Social::CorpsApplyInfo::RoleId) == 0)
        Selected = 0;
    for (const Social::CorpsApplyInfo& apply : guild.Applies) {
        Row(apply.RoleId, true).cells.Show({apply.Name, "", std::to_string(apply.Level), ZelkGuildUi::Prof(apply.Profession)});
        RowsText += apply.Name + "|başvuru\n";
    }
}

void ZelkW5GuildUi::DrawMembers(const ZelkGuild& guild)
{
    const Texts texts;
    const std::vector<const Member*> members = ZelkW5GuildTexts::InRosterOrder(guild.Members);
    std::vector<CorpsHallInfo> halls = guild.Halls;
    std::erase_if(halls, [](const CorpsHallInfo& hall) { return ZelkW5GuildTexts::BadHall(hall.Type); });
    std::ranges::stable_sort(halls, {}, &CorpsHallInfo::Type);
    // Without halls the members form one flat list with no headers; the loop over the halls then
    // does nothing.
    if (halls.empty())
        for (const Member* member : members)
            DrawMember(*member, texts);

    // The hall of each member, gathered once for the head counts and for working out the ordinary
    // members' limit.
    std::vector<uint32_t> memberHalls;
    for (const Member* member : members)
        memberHalls.push_back(member->HallType);
    for (const CorpsHallInfo& hall : halls) {
        // This hall's limit is worked out from the guild's total and the members' halls instead of
        // its own maximum, which needs the guild's info.
        const bool takesTheRest = hall.Type == ZelkW5GuildTexts::HallMembers && guild.OwnInfo();
        HeaderRow(ZelkW5GuildTexts::HallHeader(
            ZelkW5GuildTexts::PT(ZelkW5GuildTexts::HallHeaderCommand), ZelkW5GuildTexts::PT(ZelkW5GuildTexts::HallHeaderOther),
            hall.Type, ZelkW5GuildTexts::PT(ZelkW5GuildTexts::HallNameId(hall.Type)),
            int32_t(std::ranges::count(memberHalls, hall.Type)),
            takesTheRest ? ZelkW5GuildTexts::MemberHallMax(guild.Info->MaxMembers, memberHalls) : hall.MaxMembers));
        for (const Member* member : members)
            if (member->HallType == hall.Type)
                DrawMember(*member, texts);
    }
}

void ZelkW5GuildUi::DrawMember(const Member& member, const Texts& texts)
{
    std::string left = DateText(member.LastLeaveTime);
    // find gives npos without a dash, and npos + 1 wraps to 0, so such text stays whole. With the
    // dash at index 4 the break goes in at 5, right after it.
    const size_t year = left.find('-') + 1;
    if (year)
        left.insert(year, "\n");    // a whole date is wider than its column
    Row(member.RoleId, member.Online)
        .cells.Show({member.Name, texts.RankOf(member), std::to_string(member.Level), texts.JobOf(member),
                     std::to_string(member.Activity), left});
    RowsText += Base::Format("{0}|{1}|{2}\n", member.Name, member.Rank, member.HallType);
}

void ZelkW5GuildUi::HeaderRow(const std::string& text)
{
    // The pool grows only when this pass needs more headers than any pass before it.
    if (_headUsed == _headPool.size())
        _headPool.push_back(MakeHeader());
    const HeadSlot& head = _headPool[_headUsed];
    // The position counts headers and rows together: the third header after five rows gets index 2
    // + 5 = 7. The slot was picked above, before the counter goes up.
    PlaceRow(*head.rt, "Baslik", _headUsed++ + _rowUsed, RowH);
    head.rt->SetActive(true);
    head.text->SetText(text);
    RowsText += "#" + text + "\n";
}

/// The next row of the list, in its colours; the caller writes its cells.
ZelkW5GuildUi::RowSlot& ZelkW5GuildUi::Row(uint32_t id, bool online)
{
    if (_rowUsed == _rowPool.size())
        _rowPool.push_back(MakeRow(_rowUsed));
    RowSlot& row = _rowPool[_rowUsed];
    const size_t index = _headUsed + _rowUsed++;
    // A slot is moved only if its index differs from the last pass, which spares most rows when
    // the list hasn't shifted.
    if (std::exchange(row.index, int32_t(index)) != int32_t(index))
        PlaceRow(*row.rt, "Satir", index, RowH);
    row.id = id;
    row.rt->SetActive(true);

    const ZelkW5Theme& look = Th();
    // Id 0 marks a row that belongs to nobody: it is neither selected nor away, and its dot is
    // hidden.
    const bool selected = id != 0 && id == Selected, away = id != 0 && !online;
    // Selection replaces the striping; otherwise even indexes get a faint white and odd ones
    // nothing. Headers count in the index, so the stripes run on across them.
    row.bg->SetColor(selected ? look.gold.WithAlpha(RowSel) : Color{1, 1, 1, index % 2 ? 0 : RowOdd});
    row.stripe->SetEnabled(selected);
    row.dot->SetEnabled(id != 0);
    row.dot->SetColor(online ? look.jade : look.txt3);
    row.cells.Labels[NameCell]->SetColor(id == 0 ? look.txt3 : online ? look.nameCol : look.txt);
    // The name has its own colour above; offline grey covers the other cells, the rank's gold
    // included.
    for (size_t cell = RankCell; cell < row.cells.Labels.size(); cell++)
        row.cells.Labels[cell]->SetColor(away ? OfflineGrey : cell == RankCell ? look.gold : look.txt);
    return row;
}

/// A row may have been given to somebody else between the press and the click.
void ZelkW5GuildUi::OnRowClick(RowSlot& row)
{
    // The exchange uses the press up, so one press selects at most once.
    if (const uint32_t pressed = std::exchange(row.pressed, 0); pressed != 0 && pressed == row.id)
        SelectId(pressed);
}

void ZelkW5GuildUi::SelectId(uint32_t id)
{
    Selected = id;
    // The appointment menu carries the name of the member selected before, so it can't stay open
    // for another one. Simple menus are left alone.
    if (_menuKind == MenuKind::Appoint)
        CloseMenu();
    Dirty();
}

void ZelkW5GuildUi::ShowApplies(bool on)
{
    _appliesTab = on;
    // An id from one list means nothing in the other.
    Selected = 0;
    if (on && G())
        G()->QueryApplies();
    Dirty();
}

const Social::CorpsMemberInfo* ZelkW5GuildUi::SelectedMember() const
{
    return G() && Selected != 0 ? G()->Member(Selected) : nullptr;
}

// ---- the bar below it

void ZelkW5GuildUi::DrawActions(const ZelkGuild& guild)
{
    // Null on the applicants' tab, which turns off all the member buttons at once.
    const Member* member = _appliesTab ? nullptr : SelectedMember();
    const int32_t rank = guild.RankLevel();
    const bool self = member && member->RoleId == guild.SelfGid();
    const bool manages = member && ZelkW5GuildTexts::ManageMenuShown(rank, member->Rank, self);
    const bool applicant = _appliesTab && Selected != 0;
    const std::pair<Ref<ZelkW5Button>, bool> shown[] = {
        {_giveLeader, member && ZelkW5GuildTexts::LeaderMenuShown(rank, member->Rank, self)},
        {_appoint, manages},
        {_dismiss, manages},
        {_kick, manages},
        {_pointOne, member && ZelkW5GuildTexts::PointMenuShown(rank, self)},
        {_leaveHall, member && ZelkW5GuildTexts::LeaveHallShown(rank, self)},
        {_accept, applicant && guild.CanApproveApply()},
        {_refuse, applicant && guild.CanRefuseApply()},
    };
    for (const auto& [button, on] : shown)
        button->MyNode().SetActive(on);
    // Closes the appointment menu when its button goes, for instance because the own rank changed
    // or the member left.
    if (!manages && _menuKind == MenuKind::Appoint)
        CloseMenu();
    FitActions();
}

// Lays the visible buttons side by side, scaling their base widths by one factor so that their
// proportions stay the same.
void ZelkW5GuildUi::FitActions()
{
    // Starting at minus one gap makes n buttons count n - 1 gaps.
    float wanted = 0, gaps = -ActionGap;
    for (const auto& [button, width] : _actionW)
        if (button->MyNode().ActiveSelf()) {
            wanted += width;
            gaps += ActionGap;
        }
    // Widths of 100, 140 and 160 in a bar of 316 give (316 - 16) / 400 = 0.75, so the buttons
    // become 75, 105 and 120. Spare room stretches them only on a phone, up to 1.5 times. With no
    // button visible the factor goes unused.
    const float most = IsPhone ? 1.5f : 1, factor = std::min((_actions->Width() - gaps) / wanted, most);
    float x = 0;
    for (const auto& [button, width] : _actionW)
        if (button->MyNode().ActiveSelf()) {
            ZelkW5Ui::PlaceTL(button, x, 0, factor * width, button->Height());
            x += factor * width + ActionGap;
        }
}

bool ZelkW5GuildUi::ActionsFit() const
{
    return std::ranges::all_of(_actionW, [this](const auto& action) {
        const Box& button = *action.first;
        // Half a unit of slack absorbs rounding, as FitActions may fill the bar exactly to its
        // edge.
        return !button.MyNode().ActiveSelf() || button.Position().X + button.Width() <= _actions->Width() + 0.5f;
    });
}

}
