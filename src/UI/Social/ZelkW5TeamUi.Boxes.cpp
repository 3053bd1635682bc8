/*
 * Runs the popups of the team HUD: the menu on a member, the leader's questions, the loot and
 * experience choice, and the box for invites and join requests. Menu rows carry their own actions,
 * and those that change the team go through Send, which passes the team's answer on as a notice.
 * Asks are shown one at a time; NextAsk takes the following one from the team's Incoming list once
 * the current one is answered or no longer valid. Revalidate withdraws questions that the team's
 * state has overtaken. The boxes must have been built before most of these methods run.
 */
#include "UI/Social/ZelkW5TeamUi.h"

#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/ZelkSystems.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Social/Comrades.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using ZelkUiText::T;

namespace {

constexpr uint32_t HandoverText = 92537, RequesterText = 72542, InvitesText = 26447, WantsToJoinText = 15367,
                   TeamInvitesText = 26446;
constexpr int NameLimit = 8;

// Calls the given team method and hands its result to ZelkNotice::Tell. True only if there is a
// team and Tell returned false, which ConfirmDistrib takes as leave to close its window.
template <typename Request, typename... Args>
bool Send(Request request, Args... args)
{
    return ZelkW5TeamUi::Team() && !ZelkNotice::Tell("takim", (ZelkW5TeamUi::Team()->*request)(args...));
}

// Shows the warning itself, so a caller only has to stop when this returns true. Without a team
// nothing counts as masked.
bool RefusedHere(const char* textKey, const char* noticeKey)    // where names are hidden
{
    const bool masked = ZelkW5TeamUi::Team() && ZelkW5TeamUi::Team()->NamesMasked();
    if (masked)
        ZelkNoticeOut::Show(ZelkNoticeOut::Kind::Warning, "takim", T(textKey), noticeKey);
    return masked;
}

}

bool ZelkW5TeamUi::MenuOpen() const { return MenuRect->MyNode().ActiveSelf(); }
bool ZelkW5TeamUi::AssignShown() const { return _sub->MyNode().ActiveSelf(); }
bool ZelkW5TeamUi::AskOpen() const { return AskRect && AskRect->MyNode().ActiveSelf(); }
bool ZelkW5TeamUi::DistribOpen() const { return _distrib && _distrib->IsOpen(); }
Ref<Box> ZelkW5TeamUi::DistribRect() const { return _distrib ? _distrib->Rect() : Ref<Box>(); }
std::string ZelkW5TeamUi::ConfirmText() const { return ConfirmOpen() ? _handover.Box()->text->ShownText() : ""; }

// ---- the menu

std::vector<ZelkW5TeamUi::MenuRow> ZelkW5TeamUi::RowsFor(const Member& member, const ZelkTeam& team)
{
    // The actions hold copies of the member or just the id, so an open menu doesn't depend on the
    // team's list staying unchanged.
    const MenuRow chat{"W5.TEAM.CHAT", [this, member] { Chat(member); }};
    const MenuRow befriend{"W5.TEAM.ADDFRIEND", [this, member] { Friend(member); }};
    // The empty action marks this row as one that opens the side menu: FillMenu gives it a hover
    // handler, and PressMenuRow refuses to run it.
    const MenuRow assign{"W5.TEAM.ASSIGN", {}};
    const MenuRow kick{"W5.TEAM.KICK", [gid = member.Gid] { Send(&ZelkTeam::Kick, gid); }};
    const MenuRow promote{"W5.TEAM.MAKELEADER", [this, member] { MakeLeader(member); }};
    const MenuRow disband{"W5.TEAM.DISBAND", [] { Send(&ZelkTeam::Disband); }};
    const MenuRow rename{"W5.TEAM.TEAMNAME", [this] { OpenRename(); }};
    const MenuRow leave{"W5.TEAM.LEAVE", [] { Send(&ZelkTeam::Leave); }};
    const MenuRow distrib{"W5.TEAM.DISTRIB", [this] { OpenDistrib(); }};
    const MenuRow order{"W5.TEAM.ORDER", &ShowZhenFa};
    // A menu on oneself has no chat, friend, kick or promote row. Kick, promote, rename, disband
    // and the distribution choice are offered to a leader only.
    if (member.Gid == team.SelfGid())
        return team.IsLeader() ? std::vector{order, distrib, rename, leave, disband} : std::vector{order, assign, leave};
    return team.IsLeader() ? std::vector{chat, befriend, assign, kick, promote, disband, rename, leave, distrib, order}
                           : std::vector{chat, befriend, assign, leave, order};
}

void ZelkW5TeamUi::OpenMenu(uint32_t gid, Vec2 screen, const Ref<Engine::Camera>& camera)
{
    const Member* const member = Team() ? Team()->Member(gid) : nullptr;
    if (!member)
        return;
    _menuRows = RowsFor(*member, *Team());
    FillMenu();
    // The size is needed for the clamping below, so the rows must be filled and the menu grown
    // first.
    const Vec2 size = ZelkW5Mobil::GrowMenu(MenuRect);
    if (const auto point = _root->FromScreen(screen, camera)) {
        const Engine::Rect& area = _root->Area();
        // Keeps the menu inside the root, measured from its top left corner with Y going down as
        // negative. In an area of 1920 by 1080, a menu of 150 by 118 asked for at 1860 from the
        // left and 40 from the bottom lands at X 1770 and Y -962, so its lower edge just touches
        // the bottom.
        MenuRect->SetPosition(
            {std::min(point->X - area.X, area.Width - size.X), std::max(point->Y - area.Y, size.Y) - area.Height});
    }
    MenuRect->SetActive(true);
    MenuRect->MyNode().SetLastSibling();
    _sub->SetActive(false);
}

void ZelkW5TeamUi::CloseMenu()
{
    MenuRect->SetActive(false);
    _sub->SetActive(false);
}

void ZelkW5TeamUi::CloseMenuOnOutsidePress()
{
    namespace Input = Engine::Input;
    // A hidden box still has an area, so it must be active to count as being under the mouse.
    const auto over = [](const Ref<Box>& box) {
        return box->MyNode().Active() && box->ContainsScreen(Input::Mouse(), box->CanvasCamera());
    };
    if (MenuOpen() && (Input::MouseDown(0) || Input::MouseDown(1)) && !over(MenuRect) && !over(_sub))
        CloseMenu();
}

bool ZelkW5TeamUi::PressMenuRow(size_t i)
{
    if (!MenuOpen() || i >= _menuRows.size() || !_menuRows[i].Run)
        return false;
    // Closing only hides the boxes and leaves _menuRows filled, so the row can still be run
    // afterwards. This way the menu is gone before the action opens anything.
    CloseMenu();
    _menuRows[i].Run();
    return true;
}

void ZelkW5TeamUi::ShowAssign(const Ref<Box>& row)
{
    const ZelkTeam* const team = Team();
    // Stays hidden until the team's distribution is known; the check below then ends the method
    // early.
    _sub->SetActive(team && team->DistribKnown);
    if (!AssignShown())
        return;
    // Modes outside 0 to 3 are pulled to the nearest end, as a text key is built from the number.
    // Modes 2 and 3 are drawn in cinnabar.
    const int32_t item = std::clamp(team->ItemMode, 0, 3);
    _subLines[0]->SetText(T("W5.TEAM.ITEM" + std::to_string(item)));
    _subLines[0]->SetColor(item <= 1 ? MenuText : ZelkW5Ui::Th().cinnabar);
    _subLines[1]->SetText(T(team->ExpMode > 0 ? "W5.TEAM.EXP1" : "W5.TEAM.EXP0"));
    const float scale = MenuRect->MyNode().Scale().X;
    _sub->SetScale(scale);
    // Width and row position are in the menu's own units, so they are scaled along with it. At
    // scale 1.5, a width of 150 and a row at -48 give an offset of 228 and -72.
    _sub->SetPosition(MenuRect->Position() + Vec2{MenuRect->Width() + 2, row ? row->Position().Y : -48} * scale);
    _sub->MyNode().SetLastSibling();
}

void ZelkW5TeamUi::Chat(const Member& member)
{
    if (RefusedHere("W5.TEAM.NO_CHAT_HERE", "83603:TK.68"))
        return;
    if (const auto& systems = Systems::ZelkSystems::Instance; systems && systems->Chat())
        systems->Chat()->RememberName(member.Name, member.Gid);
    // LastChatOpen changes only if the whisper was opened.
    if (Comrades::Whisper(_ui, member.Gid, member.Name))
        LastChatOpen = member.Gid;
}

void ZelkW5TeamUi::Friend(const Member& member)
{
    if (!RefusedHere("W5.TEAM.NO_FRIEND_HERE", "83602:TK.69"))
        Comrades::Befriend(member.Gid, member.Name);
}

// ---- questions of the leader

bool ZelkW5TeamUi::MayHandOver(uint32_t gid) const { return Team() && Team()->IsLeader() && Team()->Member(gid); }

void ZelkW5TeamUi::MakeLeader(const Member& member)
{
    if (!Team())
        return;
    // An older question is taken back first, so one handover at most is being asked. Its id is
    // kept for Revalidate, which withdraws the question once that handover is no longer possible.
    _handover.Withdraw();
    _handoverGid = member.Gid;
    _handover = ZelkW5Modal::Show(_root, {.message = ZelkW5Wording::Filled(HandoverText, {Team()->Masked(member.Name)}),
                                          .okText = T("W5.COMMON.OK"),
                                          .cancelText = T("W5.TEAM.CANCEL"),
                                          .onOk = [gid = member.Gid](const std::string&) { Send(&ZelkTeam::Handover, gid); }});
}

void ZelkW5TeamUi::OpenRename()
{
    if (!Team() || !Team()->InTeam())
        return;
    _rename.Withdraw();
    const Markup text = Markup("{0}\n<size=85%>{1}: <color=#99CCCC>{2}</color></size>")
                            .With(T("W5.TEAM.N_TITLE"), T("W5.TEAM.N_CHANGE"), Team()->Name);
    _rename =
        ZelkW5Modal::Show(_root, {.message = text,
                                  .okText = T("W5.TEAM.OK"),
                                  .cancelText = T("W5.TEAM.CANCEL"),
                                  .onOk =
                                      [](const std::string& typed) {
                                          // Blank input sends nothing. Trimming comes before
                                          // cutting, so leading spaces don't use up the limit: "
                                          // Warriors99" becomes "Warriors".
                                          if (!Base::IsBlank(typed))
                                              Send(&ZelkTeam::Rename, Base::Utf16Substring(Base::Trim(typed), 0, NameLimit));
                                      },
                                  .inputDefault = "",
                                  .inputLimit = NameLimit});
}

void ZelkW5TeamUi::OpenDistrib()
{
    if (!Team() || !Team()->IsLeader())
        return;
    // The choice starts from the team's present modes at each opening, so a cancelled one leaves
    // no trace. Any mode above 0 selects the second option.
    _itemSel = Team()->ItemMode > 0;
    _expSel = Team()->ExpMode > 0;
    SyncRadios();
    DressBoxes();
    Lift(_distrib->Rect());
    ZelkW5Skin::Centre(_distrib);
    _distrib->Open();
    ZelkW5Mobil::GrowPanel(_distrib->Rect());
}

void ZelkW5TeamUi::SyncRadios()
{
    // The order is that of the radio indexes: 0 and 1 for items, 2 and 3 for experience.
    const bool chosen[] = {_itemSel == 0, _itemSel == 1, _expSel == 0, _expSel == 1};
    for (size_t i = 0; i < _radio.size(); i++)
        _radio[i]->SetEnabled(chosen[i]);
}

void ZelkW5TeamUi::ConfirmDistrib()
{
    if (Send(&ZelkTeam::SetDistribution, _expSel, _itemSel))
        _distrib->Close();
}

// ---- who asks

bool ZelkW5TeamUi::AskValid(const Ask& ask) const
{
    const ZelkTeam* const team = Team();
    // An ask is void if the requester is already a member, if it is an invite and we have a team
    // by now, or if it is a request to join and our team is full.
    if (!team || team->Member(ask.Requester.GlobalId) || (ask.IsInvite() ? team->InTeam() : team->Full()))
        return false;
    // An ask from TestShowAsk is unknown to the team, so it is accepted by comparison with
    // _testAsk.
    return team->IsPending(ask) || (_testAsk && _testAsk->Same(ask));
}

void ZelkW5TeamUi::OnAsk(const Ask& ask)
{
    // A void ask is declined at once. A valid one that arrives while another is shown is left
    // alone here; NextAsk finds it in Incoming.
    if (!AskValid(ask))
        Team()->Decline(ask);
    else if (!AskOpen())
        ShowAsk(ask);
}

void ZelkW5TeamUi::NextAsk()
{
    // The box must be hidden before the loop, because OnAsk shows an ask only when none is open.
    // Each pass either shows the front ask, which ends the loop, or declines it, which has to
    // remove it from Incoming. OnAsk gets a copy, so it doesn't hold on to an element of that
    // changing list.
    _askShown.reset();
    AskRect->SetActive(false);
    while (Team() && !Team()->Incoming.empty() && !_askShown)
        OnAsk(Ask(Team()->Incoming.front()));
}

void ZelkW5TeamUi::TestShowAsk(const Ask& ask)
{
    _testAsk = ask;
    ShowAsk(ask);
}

void ZelkW5TeamUi::ShowAsk(const Ask& ask)
{
    _askShown = ask;
    const Social::TeamMemberRecord& who = ask.Requester;
    std::array<Markup, 4> lines;
    if (ask.IsInvite() && ask.RequesterHasTeam) {
        lines[0] = ZelkW5Wording::Filled(TeamInvitesText, {who.Name});
    } else {
        // A level of 0xFFFF is shown as nothing.
        const Markup about = ZelkW5Wording::Filled(RequesterText, {who.Name, ZelkGuildUi::Prof(who.Profession),
                                                                   who.Level == 0xFFFF ? "" : std::to_string(who.Level), "0"});
        const std::vector<std::string_view> pieces = Base::SplitLines(about.Source());
        for (size_t i = 0; i < std::min(pieces.size(), lines.size() - 1); i++)
            lines[i] = Markup::Trusted(std::string(pieces[i]));
        lines.back() = ZelkW5Wording::Filled(ask.IsInvite() ? InvitesText : WantsToJoinText, {""});
    }
    for (size_t i = 0; i < lines.size(); i++) {
        _askLines[i]->SetText(lines[i]);
        _askLines[i]->MyNode().SetActive(!lines[i].Empty());
    }
    DressBoxes();
    AskRect->SetActive(true);
    Lift(AskRect);
    ZelkW5Mobil::GrowPanel(AskRect);
}

std::string ZelkW5TeamUi::AskText() const
{
    std::vector<std::string> lines;
    for (const Ref<Label>& line : _askLines)
        lines.push_back(line->ShownText());
    return Base::Join(lines, " | ");
}

void ZelkW5TeamUi::AnswerAsk(bool accept)
{
    // Nothing is sent for an ask that is no longer pending, or for a test one. The box moves on to
    // the next ask in either case.
    if (_askShown && Team() && Team()->IsPending(*_askShown))
        Send(&ZelkTeam::Answer, *_askShown, accept);
    NextAsk();
}

void ZelkW5TeamUi::Revalidate()
{
    if (!MayHandOver(_handoverGid))
        _handover.Withdraw();
    // The shown ask can become void while it waits, for instance when the team fills up. It is
    // then declined and replaced by the next one.
    if (_askShown && !AskValid(*_askShown)) {
        if (Team())
            Team()->Decline(*_askShown);
        NextAsk();
    }
}

void ZelkW5TeamUi::CloseBoxes()
{
    if (DistribOpen())
        _distrib->Close();
    // Only hides the box; _askShown stays set, so Revalidate goes on checking that ask.
    AskRect->SetActive(false);
    _rename.Withdraw();
    _handover.Withdraw();
}

}
