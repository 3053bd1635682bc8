/*
 * Draws the team's members as a column of frames on the HUD and answers clicks on them. Follow
 * ties the column to the team's events; Dirty marks _refresh, Update tests the mark and Redraw
 * then fills the frames from the sorted member list. Frames are made on demand and hidden when
 * there are too many, so an index into _frames is a place in the column and not a fixed member.
 * Build has to run first, since it makes the boxes that the drawing code uses without a check.
 */
#include "UI/Social/ZelkW5TeamUi.h"

#include "Base/Numbers.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillStates.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Hud/HudPart.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/PlayerAction.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkTeamUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

const PlayerAction teamAction(
    {.Place = 525, .Key = "TEAM_MENU1", .Usual = Engine::Key::T, .Kept = true, .Text = "W5.KEY.TEAM", .Do = [](ZelkGameUi& ui) {
         // The test for a dead player comes first, so it is made even when there is no window of
         // friends to toggle.
         if (!ZelkWindowKinds::DeadRefused(ui.client) && ui.Friends)
             ui.Friends->Toggle();
     }});
const PlayerAction formationAction({.Place = 526, .Key = "TeamZhenFa1", .Text = "W5.KEY.FORMATION", .Do = [](ZelkGameUi&) {
                                        ZelkW5TeamUi::ShowZhenFa();
                                    }});

// Unknown marks a Crid or a SceneRaw without a value. It needs its own test, because the bits
// would otherwise pass for a real number.
constexpr uint32_t Unknown = 0xFFFFFFFF, NoFormationsText = 6513;
constexpr int32_t LastSlot = 99;    // of members whose slot isn't known

const UiPart teamPart = WithHud<ZelkW5TeamUi>(40, "takım", &ZelkW5TeamUi::Build);

}

ZelkW5TeamUi::ZelkW5TeamUi() : _hooked(&Team, [this](ZelkTeam& team) { return Follow(team); }) {}

Social::ZelkTeam* ZelkW5TeamUi::Team() { return ZelkTeamUi::Team(); }

Ref<ZelkW5TeamUi> ZelkW5TeamUi::Build(const Ref<Box>& scaledRoot, const Ref<ZelkGameUi>& ui)
{
    const Ref<Box> root = ZelkW5Ui::Stretch("Takim", scaledRoot);
    const Ref<ZelkW5TeamUi> team = root->Add<ZelkW5TeamUi>();
    team->_root = root;
    team->_ui = ui;
    // Without a ui the client stays empty. Redraw then lists no members, which keeps Draw and
    // DrawBars from reaching through it.
    team->_client = ui ? ui->client : Ref<ZelkGameClient>();
    team->BuildColumn();
    team->BuildMenu();
    team->BuildDistrib();
    team->BuildAsk();
    // Set after the builders, so that whoever comes in through Instance later finds the column,
    // the menu and the boxes in place.
    Instance = team;
    if (ui && ui->Team)
        ui->Team->Suspend();
    ZelkW5Esc::Register(
        team, ZelkW5Esc::Popup, [team] { return team->MenuOpen(); },
        [team] {
            team->CloseMenu();
            return true;
        });
    return team;
}

void ZelkW5TeamUi::Destroyed()
{
    ZelkW5Esc::Unregister(this);
    for (const Ref<Box>& lifted : {AskRect, DistribRect()})    // they may stand among the windows by now
        if (lifted)
            lifted->MyNode().Destroy();
}

// Subscribes to one team and returns the subscriptions for the follower to hold. The handlers
// capture this and use boxes such as _col, so Build must be done before a team is followed.
std::vector<Base::Subscription> ZelkW5TeamUi::Follow(ZelkTeam& team)
{
    std::vector<Base::Subscription> all;
    all.push_back(team.Changed.Subscribe([this] { Dirty(); }));
    all.push_back(team.Refreshed.Subscribe([this] { _col->SetActive(true); }));    // news opens a collapsed column
    all.push_back(team.AskReceived.Subscribe([this](const Ask& ask) { OnAsk(ask); }));
    // A cancelled ask matters here if it is the one on screen; then the next one takes its place.
    all.push_back(team.AskCancelled.Subscribe([this](const Social::TeamMemberRecord& who) {
        if (_askShown && _askShown->Requester.GlobalId == who.GlobalId)
            NextAsk();
    }));
    all.push_back(team.SelfLeft.Subscribe([this](uint16_t) { OnGone(); }));    // also when the team was dissolved
    all.push_back(team.Link.LeftWorld.Subscribe([this] { OnGone(); }));
    return all;
}

void ZelkW5TeamUi::Update()
{
    DressBoxes();
    _hooked.Now();
    CloseMenuOnOutsidePress();
    // However many events have set the mark since the last Update, they cost at most one redraw
    // here.
    if (_refresh.Due())
        Redraw();
    Engine::Rest();
}

// The redraw may wait until _refresh is due, but Revalidate runs at once.
void ZelkW5TeamUi::Dirty()
{
    _refresh.Mark();
    Revalidate();
}

// Closes the menu, the sharing window and the rename box, which belong to the team that is gone.
// Dirty comes last, and with no members left the redraw hides the header and the frames.
void ZelkW5TeamUi::OnGone()
{
    CloseMenu();
    if (DistribOpen())
        _distrib->Close();
    _rename.Withdraw();
    Dirty();
}

// ---- what the player does

void ZelkW5TeamUi::ShowZhenFa() { ZelkNotice::Tell(ZelkNotice::Kind::Warning, "takim", NoFormationsText, "TK.42"); }

// FramesShown keeps its count while the column is collapsed, which is why FramesTop also asks
// whether _col is active.
void ZelkW5TeamUi::SetCollapsed(bool on)
{
    Collapsed = on;
    _col->SetActive(!on);
    _flexArrow->Turn(on ? 0 : 180);
    CloseMenu();
    _refresh.Mark();
}

void ZelkW5TeamUi::Select(uint32_t gid)
{
    Selected = gid;
    _refresh.Mark();
}

void ZelkW5TeamUi::OnFrameClick(size_t i, const PointerEvent& e)
{
    // The gid is the one that the last redraw put into this frame, so the click reaches the member
    // whom the player saw there, even if the list has changed since.
    const uint32_t gid = _frames[i].gid;
    Select(gid);
    if (e.Button == Engine::Ui::PointerButton::Left)
        TargetMember(gid);
    else if (e.Button == Engine::Ui::PointerButton::Right)
        OpenMenu(gid, e.Position, e.PressCamera());
}

// A gid names the member within the team, a Crid the one who stands in the world. A member whose
// Crid is 0 or Unknown can't be targeted, and the click then does no more than select.
void ZelkW5TeamUi::TargetMember(uint32_t gid)
{
    const Member* const member = Team() ? Team()->Member(gid) : nullptr;
    if (!member || member->Crid == 0 || member->Crid == Unknown)
        return;
    if (TargetOverride)
        TargetOverride(member->Crid);
    else if (ZelkW5PlayerMenuUi::Instance)
        ZelkW5PlayerMenuUi::Instance->Select(member->Crid);
}

// ---- the frames

void ZelkW5TeamUi::Redraw()
{
    const ZelkTeam* const team = Team();
    // These point into team->Members, so they hold for this call only and must not be kept.
    std::vector<const Member*> members;
    if (team && _client)
        for (const Member& member : team->Members)
            members.push_back(&member);
    // A negative slot sorts as 99: slots 2, -1, 0 come out as 0, 2, -1. The sort is stable, so
    // members with equal keys keep the team's order and don't trade frames.
    std::ranges::stable_sort(members, {}, [](const Member* member) { return member->Slot < 0 ? LastSlot : member->Slot; });
    // The min matters: resizing to MaxMembers alone would fill a smaller team up with null
    // pointers, which the loop below would draw.
    members.resize(std::min(members.size(), ZelkTeam::MaxMembers));

    _flex->SetActive(!members.empty());
    // Frames are added but not removed. After a team has shrunk, _frames is longer than
    // FramesShown and its tail is hidden.
    while (_frames.size() < members.size())
        _frames.push_back(NewFrame(_frames.size()));
    for (size_t i = 0; i < _frames.size(); i++) {
        _frames[i].r->SetActive(i < members.size());
        if (i < members.size())
            Draw(_frames[i], *members[i], *team);
    }
    FramesShown = int32_t(members.size());
}

void ZelkW5TeamUi::StandIn(const Engine::Rect& room, bool shown)
{
    constexpr float least = 0.7f;
    const Engine::Rect& space = _root->Area();
    // The last frame has no gap below it: three frames take 3 * 70 - 6 = 204. With no frames the
    // formula would give -6, so one frame's height is the least.
    const float height = std::max(FrameH, float(FramesShown) * (FrameH + Gap) - Gap);
    // A room 170 high shrinks those 204 to about 0.83. One of 100 would need 0.49 but gets 0.7, so
    // the column then reaches beyond the room.
    const float scale = std::clamp(room.Height / height, least, 1.0f);
    _col->SetScale(scale);
    // Puts the column's top its scaled height above room.Y, so that it stands on the foot of the
    // room. The position counts from the top left corner of _root.
    _col->SetPosition({room.X - space.X, room.Y + height * scale - space.Top()});
    HudParts::ShowAsGroup(_col, shown);
}

std::optional<float> ZelkW5TeamUi::FramesTop() const
{
    // A group with an alpha of 0 hides the column while its node stays active, so both have to be
    // tested.
    const auto hidden = _col->Find<Engine::Ui::Group>();
    const bool seen = FramesShown > 0 && _col->MyNode().Active() && !(hidden && hidden->Alpha() == 0);
    return seen ? std::optional(_root->Area().Top() + _col->Position().Y) : std::nullopt;
}

void ZelkW5TeamUi::Draw(Frame& frame, const Member& member, const ZelkTeam& team) const
{
    const bool self = member.Gid == team.SelfGid();
    // The low byte of SceneRaw is the scene: 0x0105 means scene 5. The player's own scene comes
    // from the client instead.
    const int32_t scene = self ? _client->SceneId : int32_t(member.SceneRaw & 0xFF);
    // Unknown would read as scene 255, so it is tested by itself and counts as present.
    const bool present = member.SceneRaw == Unknown || scene == _client->SceneId;

    const std::string place = ZelkMainHud::SceneName(scene, "");
    const Markup name =
        place.empty() ? Markup::Plain(member.Name) : Markup("{0} <color=#FFFF00>[{1}]</color>").With(member.Name, place);
    frame.name->SetText(team.NamesMasked() ? Markup() : name);
    frame.level->SetText(member.Level > 0 ? std::to_string(member.Level) : "");
    frame.leader->MyNode().SetActive(member.IsLeader);
    frame.sel->MyNode().SetActive(Selected == member.Gid);
    DrawBars(frame, member, self, present);

    // The player's own frame never turns grey.
    frame.grey = !self && (!present || !member.Visible || IsFar(member));    // nobody knows how an unseen one is
    frame.portrait->SetColor(frame.grey ? Color{0.45f, 0.45f, 0.45f, 1} : Color{1, 1, 1, 1});
    if (std::exchange(frame.profession, member.Profession) != member.Profession)
        ZelkTeamUi::ShowPortrait(*frame.portrait, member.Profession);

    // States without an icon are skipped without leaving a gap. Once the icons are used up,
    // further states are passed over, and icons past `used` are hidden below.
    size_t used = 0;
    if (Skills::ZelkSkillStates::Instance && member.Crid != 0)
        for (const auto& state : Skills::ZelkSkillStates::Instance->Of(member.Crid))
            if (const auto icon = used < frame.states.size() ? state->Icon() : nullptr)
                frame.states[used++]->SetSprite(icon);
    for (size_t i = 0; i < frame.states.size(); i++)
        frame.states[i]->MyNode().SetActive(i < used);
}

void ZelkW5TeamUi::DrawBars(Frame& frame, const Member& member, bool self, bool present) const
{
    const bool known = self || (present && member.Visible);
    float hp = known ? member.HpRatio() : 0, mp = known ? member.MpRatio() : 0;
    // The player's own bars follow the combat module where it has a maximum, in place of the
    // team's record. The tests for a maximum above 0 also keep the divisions from dividing by
    // zero.
    if (const Ref<Game::ZelkCombat> combat = _client->combat; self && combat && combat->MaxHp > 0) {
        hp = Base::Clamp01(combat->Hp / combat->MaxHp);
        mp = combat->MaxMp > 0 ? Base::Clamp01(combat->Mp / combat->MaxMp) : 0;
    }
    // The bars jump when the values are unknown, have just become known, or belong to another
    // member than before. frame.seen and frame.gid still describe the last redraw here, so they
    // must be written after this line.
    const bool atOnce = !known || !frame.seen || frame.gid != member.Gid;
    frame.hp->Set(hp, atOnce);
    frame.mp->Set(mp, atOnce);
    frame.seen = known;
    frame.gid = member.Gid;
}

// The avatar's position goes before the one in the team's record, and a member with neither
// doesn't count as far. The entry in Others may itself be empty, hence the double test.
bool ZelkW5TeamUi::IsFar(const Member& member) const
{
    const auto* const avatar = _client->Others.Find(member.Crid);
    const bool inView = avatar && *avatar;
    if (!inView && !member.HasPos)
        return false;
    const Vec2 there = inView ? (*avatar)->Pos2() : Vec2{member.X, member.Z};
    const Vec2 way = there - (_client->Self ? _client->Self->Pos2() : Vec2());
    // Squares are compared, which saves the root: 30 one way and 40 the other give 900 + 1600 =
    // 2500, and that already counts as far.
    return way.X * way.X + way.Y * way.Y >= FarDistance2;
}

std::vector<Ref<Box>> ZelkW5TeamUi::HitPanels() const
{
    // The frames are added only while FramesTop finds them seen, since those under a group with no
    // alpha are still active and would pass the filter below.
    std::vector<Ref<Box>> panels{_flex};
    if (FramesTop())
        for (const Frame& frame : _frames)
            panels.push_back(frame.r);
    panels.insert(panels.end(), {MenuRect, _sub, AskRect, DistribRect()});
    std::erase_if(panels, [](const Ref<Box>& panel) { return !panel || !panel->MyNode().Active(); });
    return panels;
}

bool ZelkW5TeamUi::FramesVisible() const { return _col && _col->MyNode().ActiveSelf(); }
// The limit is FramesShown and not the number of frames, because a hidden frame keeps the name of
// its last member.
std::string ZelkW5TeamUi::FrameName(size_t i) const { return i < size_t(FramesShown) ? _frames[i].name->Text() : ""; }
bool ZelkW5TeamUi::FrameLeader(size_t i) const { return i < _frames.size() && _frames[i].leader->MyNode().ActiveSelf(); }
float ZelkW5TeamUi::FrameHp(size_t i) const { return i < _frames.size() ? _frames[i].hp->Value : -1; }

int32_t ZelkW5TeamUi::FrameStates(size_t i) const
{
    const auto shown = [](const Ref<Image>& icon) { return icon->MyNode().ActiveSelf(); };
    return i < _frames.size() ? int32_t(std::ranges::count_if(_frames[i].states, shown)) : 0;
}

}
