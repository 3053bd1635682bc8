/*
 * Builds the menu of a list row, runs what its rows offer and asks first where a row calls for it.
 * OpenMenu gets pairs of a text id and an action from MenuOf, draws them and places the panel. An
 * action goes to the friends or team module either directly or through Ask, which holds it until
 * ConfirmOk runs it. The modules are looked up again when an action runs, since one may have gone
 * while the menu or question stood open. Call keeps a record of what was asked of them.
 */
#include "UI/Social/ZelkW5FriendUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Social/Comrades.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace ListType = Protocol::Game::FriendListType;

namespace {

constexpr const char* FriendLog = "arkadas";
constexpr uint32_t UnknownCrid = 0xFFFFFFFF;
constexpr uint32_t WhisperRow = 4937, InviteRow = 10919, UnfriendRow = 3797, BlockRow = 10569, BefriendRow = 7131,
                   PromoteRow = 10567, KickRow = 7135, JoinRow = 7295, TeamInfoRow = 10566, UnblockRow = 10565, ForgiveRow = 1192,
                   LocateRow = 92130;
constexpr uint32_t UnfriendQuestion = 15290, BlockFriendQuestion = 25396, PromoteQuestion = 92537, UnblockQuestion = 15291,
                   ForgiveQuestion = 92132, LocateQuestion = 92133, IsBlockedText = 25397;

}

// ---- what a row offers

std::string ZelkW5FriendUi::NameOf(Grp g, uint32_t gid)
{
    // A party gid that the team does not know falls through to the friends module, like the gid of
    // any other group. An empty result means that no name was found, and Pm then does nothing.
    if (const auto* const member = g == Grp::Party && Team() ? Team()->Member(gid) : nullptr)
        return member->Name;
    const FriendInfo* const entry = F() ? F()->Find(gid, ListOf(g)) : nullptr;
    return entry ? entry->Name : "";
}

bool ZelkW5FriendUi::IsSelf(Grp g, uint32_t gid) { return g == Grp::Party && Team() && gid == Team()->SelfGid(); }
// False for a row of the black group itself, although its gid is on that list: the question is
// whether somebody met in another group is blocked.
bool ZelkW5FriendUi::Blacklisted(Grp g, uint32_t gid) { return g != Grp::Black && F() && F()->Find(gid, ListType::Black); }

void ZelkW5FriendUi::Call(std::string what)
{
    // Several actions record before they check for the module, so the count can grow although
    // nothing was sent.
    LastCall = std::move(what);
    ModuleCalls++;
}

std::vector<ZelkW5FriendUi::MenuRow> ZelkW5FriendUi::MenuOf(Grp g, uint32_t gid)
{
    // The captures copy g and gid, because the rows are clicked long after this method has
    // returned.
    const MenuRow whisper{WhisperRow, [=, this] { Pm(g, gid); }}, invite{InviteRow, [=, this] { Invite(g, gid); }},
        block{BlockRow, [=, this] { AskBlack(g, gid); }};
    // Runs once the question is confirmed, so the name is the one known then and not when the menu
    // opened.
    const auto locate = [=, this] {
        Call("FindEnemyPos");
        if (F())
            F()->FindEnemyPos(gid, UnknownCrid, NameOf(g, gid));
    };
    switch (g) {
    case Grp::Friends: return {whisper, invite, Removal(UnfriendRow, UnfriendQuestion, "sil", g, gid), block};
    case Grp::Contacts: return {whisper, {BefriendRow, [=, this] { Request(g, gid); }}, invite, block};
    case Grp::Party: return PartyMenu(gid);
    case Grp::NearParties: return NearMenu(gid);
    case Grp::Black: return {Removal(UnblockRow, UnblockQuestion, "blok_kaldir", g, gid)};
    case Grp::Enemy:
        return {Removal(ForgiveRow, ForgiveQuestion, "dusman_sil", g, gid),
                {LocateRow, [=, this] { Ask(LocateQuestion, Tx(LocateQuestion), "dusman_konum", locate); }}};
    }
    return {};
}

ZelkW5FriendUi::MenuRow ZelkW5FriendUi::Removal(uint32_t labelId, uint32_t questionId, const char* kind, Grp g, uint32_t gid)
{
    // Shared by the friends, black and enemy groups. ListOf turns the group into the list that the
    // entry leaves; a group other than the first two is recorded as an enemy.
    const auto remove = [=, this] {
        Call(g == Grp::Friends ? "Delete(Friend)" : g == Grp::Black ? "Delete(Black)" : "Delete(Enemy)");
        if (F())
            ZelkNotice::Tell(FriendLog, F()->Delete(gid, ListOf(g)));
    };
    // The action keeps kind as a bare pointer, so callers must pass a literal or something else
    // that outlives the menu.
    return {labelId, [=, this] { Ask(questionId, Tx(questionId), kind, remove); }};
}

std::vector<ZelkW5FriendUi::MenuRow> ZelkW5FriendUi::PartyMenu(uint32_t gid)
{
    if (IsSelf(Grp::Party, gid))
        return {};
    const MenuRow befriend{BefriendRow, [=, this] { Request(Grp::Party, gid); }};
    // Promoting and kicking are offered to the leader alone; other members can just ask for
    // friendship.
    if (!Team() || !Team()->IsLeader())
        return {befriend};
    // Makes an action from a pointer to a team method, so that Handover and Kick share the record,
    // the check for the team and the notice about a refusal.
    const auto order = [=, this](const char* name, Base::Refusal (Social::ZelkTeam::*operation)(uint32_t)) {
        return [=, this] {
            Call(name);
            if (Team())
                ZelkNotice::Tell("takim", (Team()->*operation)(gid));
        };
    };
    const auto promote = [=, this] {
        // Tx cannot fill in a name, so the question is put together here, when the row is clicked.
        // The handover itself still waits for ConfirmOk.
        const Markup question = Game::ZelkTexts::Format(ZelkNotice::Text(PromoteQuestion, {NameOf(Grp::Party, gid)}));
        Ask(PromoteQuestion, ZelkW5Wording::Stretch(question, TextStretch), "terfi",
            order("Handover", &Social::ZelkTeam::Handover));
    };
    return {befriend, {PromoteRow, promote}, {KickRow, order("Kick", &Social::ZelkTeam::Kick)}};
}

std::vector<ZelkW5FriendUi::MenuRow> ZelkW5FriendUi::NearMenu(uint32_t teamId)
{
    // Searches the teams that Items stored when the group was last collected. A team that is no
    // longer among them gets no menu.
    const auto found = std::ranges::find(_near, teamId, &Social::ZelkTeam::NearTeam::TeamId);
    if (found == _near.end())
        return {};
    // The team is copied because a redraw replaces _near while the menu may still be open. The
    // invitation goes to team.Gid, not to the team id that the row carries.
    const auto join = [this, team = *found] {
        Call("Invite(near) " + team.Name);
        if (Team())
            ZelkNotice::Tell("takim", Team()->Invite(UnknownCrid, team.Gid, team.Name));
    };
    const auto inform = [this, teamId] {
        Call(Base::Format("RequestTeamInfo {0}", teamId));
        if (Team())
            Team()->RequestTeamInfo(teamId);
    };
    return {{JoinRow, join}, {TeamInfoRow, inform}};
}

void ZelkW5FriendUi::DoubleClick(Grp g, uint32_t gid)
{
    Select(g, gid);
    if (g == Grp::NearParties || g == Grp::Black || IsSelf(g, gid))
        return;
    // Pm would return without a word for a blocked person, so the notice is given before it is
    // reached.
    if (Blacklisted(g, gid))
        return ZelkNotice::Tell(ZelkNotice::Kind::Floating, FriendLog, IsBlockedText, "AR.14");
    Pm(g, gid);
}

void ZelkW5FriendUi::Pm(Grp g, uint32_t gid)
{
    const std::string name = NameOf(g, gid);
    if (Blacklisted(g, gid) || name.empty() || !Ui->Chat)
        return;
    // The callback holds a Ref and tests it before use, as it may be asked after this call has
    // ended.
    Comrades::Whisper(Ui, gid, name, Root, [self = Ref(this)] { return self && self->Open(); });
    Call("PM " + name);
}

void ZelkW5FriendUi::Invite(Grp g, uint32_t gid)
{
    if (!Team() || gid == 0)
        return;
    Call(Base::Format("Invite(gid) {0}", gid));
    ZelkNotice::Tell("takim", Team()->Invite(UnknownCrid, gid, NameOf(g, gid)));
}

void ZelkW5FriendUi::Request(Grp g, uint32_t gid)
{
    if (!F())
        return;
    Call("AddById(Friend)");
    Comrades::Befriend(gid, NameOf(g, gid));
}

void ZelkW5FriendUi::AskBlack(Grp g, uint32_t gid)
{
    Ask(BlockFriendQuestion, Tx(BlockFriendQuestion), "kara_liste", [=, this] {
        Call("AddById(Black)");
        if (F())
            ZelkNotice::Tell(FriendLog, F()->AddById(gid, ListType::Black, NameOf(g, gid)));
    });
}

// ---- the menu

bool ZelkW5FriendUi::OpenMenu(Grp g, uint32_t gid, std::optional<Vec2> screen)
{
    // Comes before the rows are known, so that a click on a row with nothing to offer still closes
    // the menu of the row before.
    HideMenu();
    const std::vector<MenuRow> rows = MenuOf(g, gid);
    if (rows.empty())
        return false;
    _menu->MyNode().ClearChildren();
    _menuItems.clear();
    _menuCatcher->SetActive(true);
    _menuCatcher->MyNode().SetLastSibling();
    for (const MenuRow& row : rows)
        AddMenuRow(row);
    // Three rows give 34 * 3 + 2 * 8 - 2 = 116.
    _menu->SetHeight(M::MenuRowH * float(rows.size()) + 2 * M::MenuPad - 2);
    PlaceMenu(g, gid, screen);
    return true;
}

void ZelkW5FriendUi::PlaceMenu(Grp g, uint32_t gid, std::optional<Vec2> screen)
{
    constexpr float margin = 4;
    std::optional<Vec2> at = screen ? Scaled->FromScreen(*screen, Scaled->CanvasCamera()) : std::nullopt;
    if (!at) {
        // Without a usable pointer position the menu goes beside its row, or beside the window's
        // corner if the row is not drawn. Headers are left out because their gid is 0.
        const auto line =
            std::ranges::find_if(Lines, [&](const Line& each) { return !each.header && each.g == g && each.gid == gid; });
        const Vec3 corner = Scaled->MyNode().ToLocal((line == Lines.end() ? WindowRect() : line->rect)->WorldCorners()[1]);
        at = {corner.X + 60, corner.Y - 10};
    }
    const Engine::Rect& room = Scaled->Area();
    const Vec2 size = ZelkW5Mobil::GrowMenu(_menu);
    // The position is the menu's top left corner. With a room from -960 to 960 and a menu 220
    // wide, a click at 900 gives 960 - 4 - 220 = 736. If the menu is larger than the room, the
    // left and top edges win.
    _menu->SetPosition({std::max(room.X + margin, std::min(at->X, room.X + room.Width - margin - size.X)),
                        std::min(room.Top() - margin, std::max(at->Y, room.Y + margin + size.Y))});
}

bool ZelkW5FriendUi::MenuShown() const { return _menuCatcher->MyNode().ActiveSelf(); }
void ZelkW5FriendUi::HideMenu() { _menuCatcher->SetActive(false); }

void ZelkW5FriendUi::ClickMenuItem(int32_t i)
{
    if (const Ref<Node> row = _menu->MyNode().FindChild("Oge" + std::to_string(i)))
        row->Find<Button>()->Clicked.Raise();
}

bool ZelkW5FriendUi::PressEscMenu()
{
    // Must be read before hiding, or the answer would be false each time.
    const bool shown = MenuShown();
    HideMenu();
    return shown;
}

// ---- the question

void ZelkW5FriendUi::Ask(uint32_t textId, const Markup& text, std::string kind, std::function<void()> action)
{
    // A question already on show is replaced, and its action is dropped without being run.
    _boxId = textId;
    _boxKind = std::move(kind);
    _boxOk = std::move(action);
    _modal->SetActive(true);
    _modal->MyNode().SetLastSibling();
    _boxText->SetText(text);
    // The text has to be set before it is measured. A preferred height of 40.3 becomes 42, which
    // puts the buttons at 42 + 22 + 18 = 82 and makes the box 82 + 36 + 22 = 140 high.
    const float height = std::ceil(_boxText->PreferredHeight()) + 1, buttonsY = height + M::BoxPad + 18;
    _boxText->Box().SetHeight(height);
    CentreInRow({_boxOkBtn, _boxCancelBtn}, M::BoxW, buttonsY, 12);
    _box->SetHeight(buttonsY + M::BtnH + M::BoxPad);
    if (const std::string raw = ZelkW5Wording::Raw(textId); !raw.empty())
        ZelkUiNotify::Post(ZelkUiNotify::Kind::Modal, FriendLog, raw, ZelkNotice::Key(textId, "AR"));
}

bool ZelkW5FriendUi::ConfirmShown() const { return _modal->MyNode().ActiveSelf(); }
std::string ZelkW5FriendUi::ConfirmText() const { return ConfirmShown() ? ZelkW5Pieces::TextOf(_boxText) : ""; }

void ZelkW5FriendUi::ConfirmOk()
{
    // Copied first because HideConfirm empties _boxOk. Closing before the action runs also lets
    // that action put a new question without having it closed again.
    const std::function<void()> action = _boxOk;
    HideConfirm();
    if (action)
        action();
}

void ZelkW5FriendUi::HideConfirm()
{
    // Dropping the action keeps a later ConfirmOk from running it. _boxId stays, which is why
    // ConfirmTextId checks whether the box is shown.
    _boxOk = {};
    _boxKind.clear();
    _modal->SetActive(false);
}

bool ZelkW5FriendUi::PressEscModal()
{
    const bool shown = ConfirmShown();
    HideConfirm();
    return shown;
}

}
