/*
 * Draws one frame for each other team member, one below another, and asks the player about one
 * invitation or join request at a time. A change in the team only marks the refresh; Update
 * redraws when it is due, and Redraw reuses the frames it has, adding more when the team grows.
 * Asks come in by event. While one is open the others wait in the team's Incoming list, and
 * ShowNextAsk fetches the first of them when the open one is answered or withdrawn.
 */
#include "UI/Social/ZelkTeamUi.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Social/Comrades.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Social::ZelkTeam;
using Social::ZelkTeamAsk;
using Social::ZelkTeamMember;

namespace {

constexpr const char* FrameLayout = "TeammateDlg";
constexpr Color OutOfSight{0.55f, 0.55f, 0.55f, 0.9f};

// Row 0 is at -205, row 1 at -269, row 2 at -333. The leave button takes the row after the last
// frame.
float RowY(size_t index) { return -ZelkTeamUi::RowH * float(index) - 205; }

// Goes down the whole tree, so that the portrait and the bars are tinted with the frame. Labels
// keep their own colours.
void Tint(const Node& node, const Color& color)    // all pictures in it
{
    if (const Ref<Image> image = node.Find<Image>())
        image->SetColor(color);
    for (const auto& child : node.Children())
        Tint(*child, color);
}

}

ZelkTeamUi::ZelkTeamUi() : _t(&Team, [this](ZelkTeam& team) { return Follow(team); }) {}

ZelkTeam* ZelkTeamUi::Team() { return Systems::Running<ZelkTeam>(); }
bool ZelkTeamUi::AskOpen() const { return _ask.Panel->MyNode().Active(); }
// Empty before the first frame is made, or if the layout has no name field. A hidden frame keeps
// its last text, so this doesn't tell whether a team is there.
std::string ZelkTeamUi::FirstName() const { return !_frames.empty() && _frames[0].Name ? _frames[0].Name->Text() : ""; }

void ZelkTeamUi::ShowPortrait(Image& image, int32_t profession)
{
    image.SetSprite(Comrades::Portrait(profession));
    image.SetEnabled(image.Sprite() != nullptr);
}

const UiPart legacyTeamPart =
    OnCanvas<ZelkTeamUi>(170, [](ZelkGameUi& ui) { ui.Team = ZelkTeamUi::Build(ui.canvas, ui.client); });

// ---- where things stand

Ref<ZelkTeamUi> ZelkTeamUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    // Tested before anything is created, so nothing is left on the canvas when the layout is
    // missing.
    if (!ZelkLayouts::Exists(FrameLayout))
        return {};
    const Ref<Box> root = ZelkW5Ui::Stretch("Takim", &canvas->Box());
    const Ref<ZelkTeamUi> window = root->Add<ZelkTeamUi>();
    window->_client = client;
    window->_root = root;
    // Needs _root, in which the button and the ask box are placed.
    window->BuildControls();
    return window;
}

void ZelkTeamUi::BuildControls()
{
    const Ref<Button> leave = ZelkUiKit::PlacedButton(_root, "Takımdan ayrıl",
                                                      {.corner = TopLeft, .offset = {}, .size = {130, 24}, .fontSize = 12}, [] {
                                                          // The team is looked up at the click, as it may have
                                                          // come or gone since the button was built.
                                                          if (Team())
                                                              ZelkNotice::Tell("takim", Team()->Leave());
                                                      });
    leave->MyNode().Name = "TakimdanAyril";
    _leave = Box::Of(leave->MyNode());

    _ask = AskPanel::Create(_root,
                            {.Name = "TakimDaveti",
                             .Position = {0, 180},
                             .Size = {380, 110},
                             .TextSize = 17,
                             .Accept = {BottomCenter, {-90, 14}, {140, 32}, 16}},
                            [this](bool accept) { AnswerPending(accept); });
    ZelkPanelWindowKit::UseGameFont(&MyNode());
    // Hidden until a Redraw finds the player in a team.
    _leave->SetActive(false);
}

// The index fixes the row for good: frames don't move, and Redraw fills them with other members
// instead. The caller has to append the result at that same index.
ZelkTeamUi::Frame ZelkTeamUi::MakeFrame(size_t index) const
{
    Frame frame;
    frame.Window = ZelkLayouts::Place(_root, FrameLayout, TopLeft, {8, RowY(index)});
    for (const char* unused : {"LIANG", "PIC_LEVEL_T0", "PIC_LEVEL_T1", "PIC_LEVEL_T2", "PIC_LEVEL_M0", "PIC_LEVEL_M1"})
        frame.Window->Show(unused, false);
    frame.Name = ZelkLayouts::SetText(frame.Window, "EditBox", "", 11);
    // A layout may lack the name field or the icon. Those members of the frame then stay unset,
    // and Draw tests them before use.
    if (frame.Name) {
        frame.Name->SetColor(Color());
        frame.Name->SetAlign(Align::MidlineLeft);
        frame.Name->SetWrap(false);
    }
    if (const Ref<Box> icon = frame.Window->Get("ICON")) {
        frame.Portrait = icon->Get<Image>();
        frame.Portrait->SetKeepsAspect(true);
        // The portrait must not catch the pointer that is meant for what lies under it.
        frame.Portrait->PointerTarget = false;
    }
    ZelkPanelWindowKit::UseGameFont(&frame.Window->MyNode());
    return frame;
}

// ---- the frames

std::vector<Base::Subscription> ZelkTeamUi::Follow(ZelkTeam& team)
{
    // Changed only marks the refresh, so that many changes at once cost a single redraw.
    return AllOf(team.Changed.Subscribe([this] { _refresh.Mark(); }),
                 team.AskReceived.Subscribe([this](const ZelkTeamAsk& ask) { OnAsk(ask); }));
}

void ZelkTeamUi::Update()
{
    const ZelkTeam* const team = _t.Now();
    // Without an own avatar there is nothing to show the team beside. The frames are only hidden,
    // and Redraw is what shows them again.
    if (!_client || !_client->Self)
        return HideFrames();
    if (team && _pending && !team->IsPending(*_pending))    // withdrawn, or gone with the team
        ShowNextAsk();
    // The team is tested first, so that a mark isn't used up while there is no team to draw.
    if (team && _refresh.Due())
        Redraw();
}

void ZelkTeamUi::Redraw()
{
    const ZelkTeam* const team = Team();
    if (!team)
        return;
    // Counts the frames used and is also the index of the next one. With four members, one of them
    // the player, it ends at 3: frames 0 to 2 are shown and the leave button goes to RowY(3) =
    // -397. If one member leaves, frame 2 is hidden and the button moves up to -333.
    size_t shown = 0;
    for (const ZelkTeamMember& member : team->Members) {
        if (member.Gid == team->SelfGid())
            continue;
        // Shown never runs past the end by more than this one place, so adding one frame is
        // enough.
        if (shown == _frames.size())
            _frames.push_back(MakeFrame(shown));
        Draw(_frames[shown++], member);
    }
    for (size_t i = 0; i < _frames.size(); i++)
        _frames[i].Window->MyNode().SetActive(i < shown);
    Shown = int32_t(shown);
    _leave->SetActive(team->InTeam());
    _leave->SetPosition({14, RowY(shown)});
}

void ZelkTeamUi::Draw(Frame& frame, const ZelkTeamMember& member)
{
    if (frame.Name)
        frame.Name->SetText(
            ZelkUiKit::Own(Markup("{0}  <size=85%><color=#FFD84A>Sv {1}</color></size>")).With(member.Name, member.Level));
    frame.Window->Show("PIC_IS_Leader", member.IsLeader);
    // Out of sight the bars are emptied, whatever ratio the member still holds.
    for (const auto& [name, ratio] : {std::pair("PB_HP", member.HpRatio()), std::pair("PB_MP", member.MpRatio())})
        if (const Ref<ZelkUiBar> bar = frame.Window->Bar(name))
            bar->Set(member.Visible ? ratio : 0);
    // The exchange stores the new profession and returns the old one, so the portrait is set only
    // on a change. A new frame starts at -2: with profession 3 the first draw compares -2 and sets
    // it, the next compares 3 and doesn't.
    if (frame.Portrait && std::exchange(frame.Profession, member.Profession) != member.Profession)
        ShowPortrait(*frame.Portrait, member.Profession);
    Tint(frame.Window->MyNode(), member.Visible ? Color() : OutOfSight);
}

void ZelkTeamUi::HideFrames()
{
    for (const Frame& frame : _frames)
        frame.Window->MyNode().SetActive(false);
    _leave->SetActive(false);
}

void ZelkTeamUi::Suspend()
{
    Suspended = true;
    // The team is left first, so that no new ask can open the box again after DropAsk has closed
    // it.
    _t.Leave();
    DropAsk();
    HideFrames();
    MyNode().SetActive(false);
}

std::vector<Ref<Box>> ZelkTeamUi::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    for (const Frame& frame : _frames)
        panels.push_back(&frame.Window->Rect());
    panels.insert(panels.end(), {_leave, _ask.Panel});
    // Hidden panels must go, or they would count as hit where nothing is seen.
    std::erase_if(panels, [](const Ref<Box>& panel) { return !panel->MyNode().Active(); });
    return panels;
}

// ---- who asks

void ZelkTeamUi::OnAsk(const ZelkTeamAsk& ask)
{
    // Nothing is lost by returning: the ask waits in Incoming until ShowNextAsk gets to it.
    if (_pending)
        return;    // one after the other
    // A copy, which stays valid when the team's own list changes while the box is open.
    _pending = ask;
    const auto& who = ask.Requester;
    _ask.Show(ask.IsInvite()
                  ? ZelkUiKit::Own(Markup("<b>{0}</b> seni takımına davet ediyor.")).With(who.Name)
                  : ZelkUiKit::Own(Markup("<b>{0}</b> (sv {1}) takımına katılmak istiyor.")).With(who.Name, who.Level));
}

void ZelkTeamUi::AnswerPending(bool accept)
{
    // An answer that was refused is followed by a decline. Otherwise the ask could stay in
    // Incoming and ShowNextAsk would bring up the same one again.
    if (Team() && _pending && ZelkNotice::Tell("takim", Team()->Answer(*_pending, accept)))
        Team()->Decline(*_pending);
    ShowNextAsk();
}

void ZelkTeamUi::ShowNextAsk()
{
    // Has to come first: OnAsk returns at once while _pending is set.
    DropAsk();
    if (Team() && !Team()->Incoming.empty())
        OnAsk(Team()->Incoming.front());
}

// Clears only what is shown. No answer is sent, and the ask is not taken out of Incoming.
void ZelkTeamUi::DropAsk()
{
    _pending.reset();
    _ask.Hide();
}

}
