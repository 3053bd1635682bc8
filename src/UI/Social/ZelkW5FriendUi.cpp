/*
 * Draws the foldable list, opens and closes the window and ties both to the friends and team
 * modules. Changes in the modules only set _dirty, and Update calls Redraw for it while the window
 * is open, so several changes between two frames cost one drawing. Redraw collects the groups of
 * the tab and compares their signature with the last one; if it is the same, UpdateMarks alone
 * runs. Otherwise Lines is filled anew and row views are reused for it, each shown view holding
 * the index of its line.
 */
#include "UI/Social/ZelkW5FriendUi.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Social::ZelkFriends;
using Social::ZelkTeam;

namespace {

const UiPart friendPart = OnOwnRoot<ZelkW5FriendUi>("W5Arkadas");

}

bool ZelkW5FriendUi::Ready(const ZelkGameUi& ui) { return bool(ui.Friends); }
ZelkFriends* ZelkW5FriendUi::F() { return ZelkFriendUi::Friends(); }
ZelkTeam* ZelkW5FriendUi::Team() { return Systems::Running<ZelkTeam>(); }
Markup ZelkW5FriendUi::Tx(uint32_t id) { return ZelkW5Wording::Text(id, TextStretch); }

ZelkW5FriendUi::ZelkW5FriendUi()
    : _friends(&F,
               [this](ZelkFriends& friends) {
                   // These handlers leave the drawing to Update. A lookup result is filled in at
                   // once, because Redraw does not touch that panel.
                   return AllOf(friends.ListChanged.Subscribe([this](uint8_t) { _dirty = true; }),
                                friends.OnlineChanged.Subscribe([this](uint32_t, const std::string&, bool) { _dirty = true; }),
                                friends.LookupResult.Subscribe([this] { OnLookupResult(); }));
               }),
      _team(&Team, [this](ZelkTeam& team) { return team.Changed.Subscribe([this] { _dirty = true; }); })
{}

void ZelkW5FriendUi::Build()
{
    WhenDressed([this] {
        _dirty = true;
        // The entries are the same after dressing, so without an empty signature Redraw would skip
        // the rebuild and the stripes would not appear.
        _listSig.clear();
    });
    BuildWindow();
    BuildLookup();
    BuildApply();
    BuildMenu();
    BuildConfirm();
    // Follows the builders because a request passed on by the legacy window goes straight to the
    // panel they make.
    Skin();
    SetEscapeLayers();
    Base::Log::Info("[W5-ARKADAS] kuruldu");
}

void ZelkW5FriendUi::Skin()
{
    Ui->Friends->Wear(*this, &MyNode());
    Ui->Friends->SkinRequest = [this](const FriendInfo& request) { OnRequest(request); };
}

void ZelkW5FriendUi::SetEscapeLayers()
{
    using namespace ZelkW5EscOrder;
    FriendBox.Set(this, [this] { return ConfirmShown(); }, [this] { return PressEscModal(); });
    FriendMenu.Set(this, [this] { return MenuShown(); }, [this] { return PressEscMenu(); });
    // When _wasTyping is true, PressEsc is not called: an Escape pressed in the search field
    // leaves the window open. The search panel below follows the same rule.
    FriendWin.Set(this, [this] { return Open(); }, [this] { return _wasTyping || PressEsc(); }, [this] { return OpenedAt; });
    LookupWin.Set(
        this, [this] { return LookupShown(); }, [this] { return _wasTyping || PressEscLookup(); },
        [this] { return LookupOpenedAt; });
}

void ZelkW5FriendUi::Update()
{
    // Tested on every update, so a legacy window without a SkinShow is hooked up as soon as it is
    // found.
    if (Ui && Ui->Friends && !Ui->Friends->SkinShow)
        Skin();
    const ZelkFriends* const friends = _friends.Now();
    _team.Now();
    // The request on show may have been settled elsewhere. Once its id is missing from Requests,
    // or the module is gone, the panel moves on or closes.
    if (_req && (!friends || std::ranges::count(friends->Requests, _req->GlobalId, &FriendInfo::GlobalId) == 0))
        ShowNextRequest();
    SyncAutoReply();
    // The steps above also matter while the window is closed: a request can be on show without it,
    // and the chat needs the reply settings.
    if (!Open())
        return Engine::Rest();
    ScrollReply();
    if (_dirty)
        Redraw();
}

// Taken at the end of the frame, because by the time Escape is handled in the next one the field
// may already have lost its focus.
void ZelkW5FriendUi::LateUpdate() { _wasTyping = _lkName->IsFocused(); }

// ---- opening and closing

bool ZelkW5FriendUi::Open() const { return _win && _win->IsShown(); }

void ZelkW5FriendUi::Show(bool on)
{
    if (!on) {
        HideMenu();
        ShowReplyList(false);
        if (Open())
            _win->Close();
        return;
    }
    OpenedAt = Engine::Time::Unscaled();
    if (!IsDressed(*this))
        _win->TitleText->SetText(ZelkW5Ui::Capitals("W5.WIN.ARKADAS"));
    _tab = 0;
    // Just the first element is given, so Friends starts open and the other groups start folded.
    _expanded = {true};
    ZelkW5Skin::Centre(_win);
    _win->Open();
    _apply->MyNode().SetLastSibling();    // a request that waits stays in sight
    Redraw();
    // Has to follow Redraw, which sets the height of the list; 1 is the top.
    _scroll->SetVerticalPosition(1);
}

bool ZelkW5FriendUi::PressEsc()
{
    if (!Open())
        return false;
    Close();
    return true;
}

std::vector<Ref<Box>> ZelkW5FriendUi::HitPanels() const
{
    // Panels that are not built yet or not active are dropped, so the rest are those that can be
    // hit now.
    std::vector<Ref<Box>> panels{WindowRect(), _lookup, _apply, _menuCatcher, _modal};
    std::erase_if(panels, [](const Ref<Box>& panel) { return !panel || !panel->MyNode().ActiveSelf(); });
    return panels;
}

// ---- the list

void ZelkW5FriendUi::ClickTab(int32_t i)
{
    if (i != 0 && i != 1)
        return;
    _tab = i;
    // Folds all groups, also when the current tab is clicked again. Show differs and opens the
    // first one.
    _expanded = {};
    HideMenu();
    Redraw();
}

void ZelkW5FriendUi::ClickGroup(Grp g)
{
    if (!InTab(g, _tab))
        return;
    _expanded.at(size_t(g)) ^= true;
    Redraw();
}

void ZelkW5FriendUi::Select(Grp g, uint32_t gid)
{
    Selected = {g, gid};
    UpdateMarks();
}

void ZelkW5FriendUi::OnRowClick(Grp g, uint32_t gid, const PointerEvent& e)
{
    using Engine::Ui::PointerButton;
    if (e.Button == PointerButton::Middle)
        return;
    Select(g, gid);
    // Tested before the click count, so a quick second right click opens the menu again and does
    // not start a whisper.
    if (e.Button == PointerButton::Right)
        OpenMenu(g, gid, e.Position);
    else if (e.Clicks > 1)
        DoubleClick(g, gid);
}

uint8_t ZelkW5FriendUi::ListOf(Grp g)
{
    using namespace Protocol::Game::FriendListType;
    // Indexed by the value of Grp, so the order must follow the enum. Party and NearParties are
    // not kept as friend lists.
    constexpr std::array<uint8_t, 6> lists{Friend, Common, NoList, NoList, Black, Enemy};
    return size_t(g) < lists.size() ? lists[size_t(g)] : NoList;
}

std::vector<ZelkW5FriendUi::Item> ZelkW5FriendUi::Items(Grp g)
{
    std::vector<Item> items;
    if (g == Grp::NearParties) {
        // Stored as well as listed, since NearMenu later needs more of the team than an Item
        // holds. Without a team module the store is emptied.
        _near = Team() ? Team()->NearTeams() : decltype(_near)();
        for (const ZelkTeam::NearTeam& team : _near)
            items.push_back({.gid = team.TeamId, .name = team.Name, .online = true});
    } else if (g == Grp::Party && Team() && Team()->InTeam()) {
        auto members = Team()->Members;
        // Sorts a copy. Members without a slot go last: slots 2, -1, 0 come out as 0, 2, -1, and
        // equal slots keep their order.
        std::ranges::stable_sort(members, {}, [](const auto& member) { return member.Slot < 0 ? INT32_MAX : member.Slot; });
        for (const auto& member : members)
            items.push_back({.gid = member.Gid, .name = member.Name, .online = true, .self = IsSelf(g, member.Gid)});
    } else if (ListOf(g) != NoList && F()) {
        for (const FriendInfo* const entry : InShownOrder(F()->Lists[ListOf(g)]))
            items.push_back({.gid = entry->GlobalId, .name = entry->Name, .online = entry->Online});
    }
    return items;
}

Color ZelkW5FriendUi::RowColor(Grp g, const Item& item) { return item.online || ListOf(g) == NoList ? Color() : M::Offline; }

ZelkW5FriendUi::Groups ZelkW5FriendUi::ShownGroups()
{
    Groups groups;
    // A folded group stays in the result without items, so its header is still drawn. Its entries
    // are not collected, which also leaves _near as it was.
    for (size_t i = 0; i < GroupText.size(); i++)
        if (InTab(Grp(i), _tab))
            groups.emplace_back(Grp(i), _expanded[i] ? Items(Grp(i)) : std::vector<Item>());
    return groups;
}

std::string ZelkW5FriendUi::Signature(const Groups& groups) const
{
    // On tab 0, with Friends open and holding Ayla, gid 7, online, and the rest folded, this gives
    // "0#0+|7:Ayla1#1-#2-#3-". Whatever a line shows must be part of it, or a change would not be
    // drawn.
    std::string signature = std::to_string(_tab);
    for (const auto& [g, items] : groups) {
        signature += "#" + std::to_string(int32_t(g)) + (Expanded(g) ? "+" : "-");
        for (const Item& item : items)
            signature.append("|").append(std::to_string(item.gid)).append(":").append(item.name).append(item.online ? "1" : "0");
    }
    return signature;
}

std::string ZelkW5FriendUi::ListSig() { return Signature(ShownGroups()); }

void ZelkW5FriendUi::Redraw()
{
    // Cleared before the data is read, so a change reported during the drawing marks the list
    // again.
    _dirty = false;
    // Selects without notifying, as the tab was already set here and a notice could come back as a
    // click.
    if (Tabs->Selected != _tab)
        Tabs->Select(_tab, /*notify*/ false);
    const Groups groups = ShownGroups();
    // The selection is not part of the signature, so the marks are updated even when nothing else
    // has changed.
    if (std::string signature = Signature(groups); signature != _listSig)
        _listSig = std::move(signature);
    else
        return UpdateMarks();

    Rebuilds++;
    Lines.clear();
    _rowsShown = 0;
    for (size_t i = 0; i < _headers.size(); i++)
        _headers[i].Rect->SetActive(InTab(Grp(i), _tab));
    float y = 0;
    // y counts downwards while positions grow upwards: boxes 36, 32 and 32 high land at 0, -36 and
    // -68.
    const auto put = [&y](const Ref<Box>& box) {
        box->SetPosition({box->Position().X, -y});
        y += box->Height();
    };
    for (const auto& [g, items] : groups) {
        const HeaderView& header = _headers[size_t(g)];
        header.Arrow->SetText(Expanded(g) ? "–" : "+");
        header.Caption->SetText(Tx(GroupText[size_t(g)]));
        put(header.Rect);
        Lines.push_back({.header = true,
                         .g = g,
                         .text = header.Caption->ShownText(),
                         .color = ZelkW5Skin::Gold,
                         .rect = header.Rect,
                         .arrow = header.Arrow});
        for (size_t k = 0; k < items.size(); k++) {
            // Row views are added when the kept ones run out. The reference below is taken after
            // that, since growing the vector may move its elements.
            if (_rowsShown == _rows.size())
                AddRowView();
            RowView& row = _rows[_rowsShown++];
            // This is the index of the line pushed at the end of this pass, so it must be read
            // before the push. An index also stays valid when Lines grows.
            row.Line = Lines.size();
            row.Rect->MyNode().Name = "Satir_" + std::to_string(items[k].gid);
            row.Rect->SetActive(true);
            row.Zebra->SetEnabled(IsDressed(*this) && k % 2 == 1);
            row.Name->SetText(items[k].name);
            put(row.Rect);
            Lines.push_back(
                {.g = g, .gid = items[k].gid, .text = row.Name->ShownText(), .color = RowColor(g, items[k]), .rect = row.Rect});
        }
    }
    // Spare rows lose their old name too, so that a search by gid does not find a hidden row.
    for (size_t i = _rowsShown; i < _rows.size(); i++) {
        _rows[i].Rect->SetActive(false);
        _rows[i].Rect->MyNode().Name = "Yedek";
    }
    _list->SetHeight(y + 2);
    UpdateMarks();
}

void ZelkW5FriendUi::UpdateMarks()
{
    // Hidden rows are left out because their Line is from an earlier drawing and may lie beyond
    // the end of Lines.
    for (const RowView& row : std::span(_rows).first(_rowsShown)) {
        Line& line = Lines[row.Line];
        // A gid of 0 does not count as selected, which keeps the initial value of Selected from
        // marking a line.
        line.selected = line.gid != 0 && std::pair(line.g, line.gid) == Selected;
        row.Plate->SetEnabled(line.selected);
        row.Bar->SetEnabled(line.selected);
        row.Name->SetColor(line.selected ? ZelkW5Skin::GoldHi : line.color);
    }
}

// ---- what others read

Ref<Box> ZelkW5FriendUi::WindowRect() const { return _win ? _win->Rect() : nullptr; }
std::string ZelkW5FriendUi::TitleText() const { return _win->TitleText->Text(); }
std::string ZelkW5FriendUi::TabCaption(int32_t i) const { return i >= 0 && i < Tabs->Count() ? Tabs->Labels()[size_t(i)] : ""; }
bool ZelkW5FriendUi::TabSelected(int32_t i) const { return Tabs->Selected == i; }

std::string ZelkW5FriendUi::ListView() const
{
    std::vector<std::string> texts;
    for (const Line& line : Lines)
        texts.push_back(line.header ? "#" + line.text + (Expanded(line.g) ? "+" : "-") : line.text);
    return Base::Join(texts, "|");
}

Ref<Button> ZelkW5FriendUi::ButtonNamed(std::string_view name) const
{
    for (const Ref<Button>& button : Scaled->MyNode().All<Button>(true))
        if (button->MyNode().Name == name)
            return button;
    return {};
}

float ZelkW5FriendUi::MenuBarLeft()
{
    const Ref<Box> bar = HudPlaces::Instance ? HudPlaces::Instance->MenuRect() : nullptr;
    // NAN compares unequal to everything, itself included, so callers have to test for it with
    // isnan.
    return bar ? bar->WorldCorners()[0].X : NAN;
}

}
