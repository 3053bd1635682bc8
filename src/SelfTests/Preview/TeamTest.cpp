/*
 * Feeds made-up members straight into the team object, then reads the frames, menus and boxes back
 * from the W5 team interface and takes pictures of them. Steps stores both objects in fields that
 * the other routines use unguarded, so it must fill them first. The phases share that one team and
 * run in order: the states are hung before the frames that count them, and the menus start from
 * the five-member team, led by Own, that the frames leave behind.
 */
#include "Engine/Ui/Canvas.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillStates.h"
#include "Features/Skills/ZelkStateDb.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Preview/PreviewWorld.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Social/ZelkTeamUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Social::ZelkTeam;
using Social::ZelkTeamAsk;
using Social::ZelkTeamMember;
using UI::ZelkW5TeamUi;

/// Made-up teams: who gets a frame and how it looks, what the menus offer to a leader and to a member, and the boxes of a team.
class TeamTest final : public Scenario {
    // Member subtracts Own from a gid to get its slot and its made-up Crid, so Own has to stay the
    // smallest of these.
    enum : uint32_t { Own = PreviewWorld::OwnGid, Near = 1002, Far = 1003, Away = 1004, Hidden = 1005 };

    Routine Steps() override;
    void ShowStates() const;
    Routine Invitations();
    Routine Frames();
    Routine Menus();
    Routine Boxes();
    Routine Collapse();

    ZelkTeamMember Member(uint32_t gid) const;
    void Set(uint32_t leader, const std::vector<uint32_t>& gids) const;
    Routine Show(std::string tag, uint32_t leader, std::vector<uint32_t> gids);
    Routine CheckMenu(std::string who, uint32_t gid, size_t rows, size_t orderRow, std::string shot = {});
    void CloseAsks() const;
    static ZelkTeamAsk Ask(uint16_t kind, std::string name, uint32_t gid);

    ZelkTeam* _team = nullptr;
    Engine::Ref<ZelkW5TeamUi> _ui;
};

namespace {

constexpr uint16_t Apply = 0, Invite = 1;

const Scenario::Entry<TeamTest> teamTest(
    {.Switch = "-zelkW5TeamTest", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 9, .Label = "takım: "});

}

ZelkTeamMember TeamTest::Member(uint32_t gid) const
{
    // Any scene other than the current one will do for a member who is elsewhere: in scene 1 it is
    // 2, in scene 5 it is 1.
    const int32_t here = client->SceneId, elsewhere = here == 1 ? 2 : 1;
    const Vec2 own = client->Self ? Here() : Vec2();
    const auto& self = PreviewWorld::Fake[0];
    // The defaults describe a visible member in the current scene; the cases below change what
    // differs. The Crid counts up from 900001 for Own.
    ZelkTeamMember member{
        .Gid = gid, .Crid = 900000 + gid - Own + 1, .SceneRaw = uint32_t(here), .MaxHp = 1000, .MaxMp = 800, .Visible = true};
    // hp and mp are fractions of the maxima set above, so 0.72 gives 720 of 1000 HP and 0.5 gives
    // 400 of 800 MP.
    const auto set = [&](std::string_view name, int32_t profession, int32_t level, float hp, float mp) {
        member.Name = name;
        member.Profession = profession;
        member.Level = level;
        member.Slot = int32_t(gid - Own);
        member.Hp = hp * member.MaxHp;
        member.Mp = mp * member.MaxMp;
    };
    // The Y of a Vec2 is the Z of the member. Own, Away and Hidden get no position from here.
    const auto place = [&](Vec2 offset) {
        member.X = own.X + offset.X;
        member.Z = own.Y + offset.Y;
        member.HasPos = true;
    };
    switch (gid) {
    case Own:
        set(self.Name, self.Profession, self.Level, 1, 1);
        // The real Crid replaces the made-up one when there is an own character, so the state that
        // ShowStates hangs on Own reaches that character.
        member.Crid = client->Self ? client->Self->crid : member.Crid;
        break;
    case Near:
        set("Çınar", 12, 48, 0.72f, 0.5f);
        place({3, 2});
        break;
    // Far is about 60.8 off (60 and 10), Near about 3.6 (3 and 2). Both are visible in the same
    // scene, so distance is what makes Frames expect grey for one and not for the other.
    case Far:
        set("Ebru", 2, 33, 0.4f, 0.9f);
        place({60, 10});
        break;
    // Away and Hidden carry full HP on purpose: the empty bars that Frames expects must come from
    // the other scene or from the missing sight, not from the data.
    case Away:
        set("Tuğba", 4, 52, 1, 1);
        member.SceneRaw = uint32_t(elsewhere);
        member.Visible = false;
        break;
    case Hidden:
        set("Şirin", 5, 19, 1, 1);
        member.Visible = false;
        break;
    }
    return member;
}

// Builds the members afresh in the order of gids. Frames relies on that order when it addresses a
// frame by index, such as 1 for Near in {Own, Near, Far}.
void TeamTest::Set(uint32_t leader, const std::vector<uint32_t>& gids) const
{
    std::vector<ZelkTeamMember> members;
    for (const uint32_t gid : gids)
        members.push_back(Member(gid));
    _team->TestSet(77, leader, "Bozkır", members, Own);
}

// The parameters are taken by value because they then live in the coroutine and survive its waits;
// references would depend on the caller's objects.
Routine TeamTest::Show(std::string tag, uint32_t leader, std::vector<uint32_t> gids)
{
    Set(leader, gids);
    _ui->SetCollapsed(false);
    _ui->Redraw();
    co_await Seconds(0.4);
    co_await Shot("takim_" + tag);
}

ZelkTeamAsk TeamTest::Ask(uint16_t kind, std::string name, uint32_t gid)
{
    ZelkTeamAsk ask{.Kind = kind};
    ask.Requester = {.Crid = 900000 + gid, .GlobalId = gid, .Profession = 9, .Level = 20, .Name = std::move(name)};
    return ask;
}

void TeamTest::CloseAsks() const
{
    // The queue is emptied along with the boxes, since the next case checks that Incoming is empty
    // and an ask left over would spoil it.
    _team->Incoming.clear();
    _ui->CloseBoxes();
}

Routine TeamTest::Steps()
{
    _team = ZelkW5TeamUi::Team();
    _ui = ZelkW5TeamUi::Instance;
    // Without either object the scenario ends here, before a routine below can dereference it.
    if (!_team || !_ui)
        co_return Fail(Format("takım modülü {0}, W5 takım arayüzü {1}", _team != nullptr, bool(_ui)));
    if (const auto& target = client->ui->MainHud->Target)
        target->MyNode().SetActive(false);
    ShowStates();
    co_await Invitations();
    co_await Frames();
    co_await Menus();
    co_await Boxes();
    co_await Collapse();
}

void TeamTest::ShowStates() const
{
    const auto states = Skills::ZelkSkillStates::Instance;
    if (!states)
        return;
    // The counter rises only for a state that has an icon. At 3 the left half of the test fails
    // first, so no further icons are looked up.
    size_t shown = 0;
    for (const auto& state : Skills::ZelkStateDb::States())    // two of those with a picture for the near member, one for the own
        if (shown < 3 && Skills::ZelkSkillDb::StateIcon(state.id))
            states->TestShow(Member(shown++ < 2 ? Near : Own).Crid, state.id, 60);
}

// ---- who asks

Routine TeamTest::Invitations()
{
    Set(Own, {Own});
    co_await NextFrame();
    _team->TestIncoming(Ask(Invite, "Kutlu", 3001));
    co_await Seconds(0.3);
    const auto& legacy = client->ui->Team;
    // A point in the middle of the screen at 68% of its height, (960, 734.4) at 1920 x 1080. The
    // old box must not claim it, or clicks on the world would be lost there.
    const Vec2 overWorld{0.5f * float(width), 0.68f * float(height)};
    Check(legacy && legacy->Suspended && !legacy->AskOpen() && !client->ui->IsOverUi(overWorld),
          Format("davet W5 HUD açıkken: eski kutu askıda ve açık değil, dünya tıkı engellenmiyor (P1-1); W5 kutusu {0}",
                 _ui->AskOpen()));
    CloseAsks();
    co_await NextFrame();

    // With a second member Own is in a real team, so the same kind of invitation must now vanish
    // from both the box and the queue.
    Set(Own, {Own, Near});
    co_await NextFrame();
    _team->TestIncoming(Ask(Invite, "Bora", 3002));
    co_await NextFrame();
    Check(!_ui->AskOpen() && _team->Incoming.empty(),
          Format("takımdayken gelen davet düşürüldü (kutu {0}, kuyruk {1})", _ui->AskOpen(), _team->Incoming.size()));
    CloseAsks();
    co_await NextFrame();
}

// ---- the frames

Routine TeamTest::Frames()
{
    co_await Show("1", Own, {Own});
    Check(_ui->FramesShown == 1 && _ui->FrameLeader(0) && _ui->FrameName(0).starts_with(PreviewWorld::Fake[0].Name),
          "1 üye: kendi karen gösteriliyor (TK.1 KARAR 1), lider bayrağı, ad '" + _ui->FrameName(0) + "'");

    // Near leads from the second place, so the leader's flag must follow the gid and not the first
    // frame.
    co_await Show("3", Near, {Own, Near, Far});
    Check(_ui->FramesShown == 3 && _ui->FrameLeader(1) && !_ui->FrameLeader(0) && _ui->FrameGrey(2) && !_ui->FrameGrey(1),
          Format("3 üye: lider 2. karede, uzaktaki gri (TK.3), yakındaki normal, durum simgesi {0}", _ui->FrameStates(1)));

    // An HP bar below this counts as empty, which avoids comparing floats with exactly 0. Index 3
    // is Away and 4 is Hidden.
    constexpr float nothing = 0.001f;
    co_await Show("5", Own, {Own, Near, Far, Away, Hidden});
    Check(_ui->FramesShown == 5 && _ui->FrameHp(3) < nothing && _ui->FrameHp(4) < nothing && _ui->FrameGrey(4)
              && _ui->FrameName(3).find('[') != std::string::npos && _ui->FrameStates(1) > 1,
          Format("5 üye: başka sahne '{0}' HP 0, görünmeyen HP 0 ve gri, sarı [sahne]; durum simgeleri {1} / kendin {2}",
                 _ui->FrameName(3), _ui->FrameStates(1), _ui->FrameStates(0)));
}

// ---- the menus

Routine TeamTest::CheckMenu(std::string who, uint32_t gid, size_t rows, size_t orderRow, std::string shot)
{
    _ui->OpenMenu(gid, {0.24f * float(width), 0.62f * float(height)}, client->ui->UiCamera());
    co_await Seconds(0.3);
    // The size is tested before the index, so labels[orderRow] is read only in a list of the
    // expected length. Callers must pass an orderRow below rows, such as 9 of 10.
    const std::vector<std::string>& labels = _ui->MenuLabels;
    Check(_ui->MenuOpen() && labels.size() == rows && labels[orderRow] == UI::ZelkUiText::T("W5.TEAM.ORDER"),
          Format("{0} ({1}): {2}", who, labels.size(), Base::Join(labels, " · ")));
    // The menu stays open on return, so that Menus can go on to its submenu; the caller has to
    // close it.
    if (!shot.empty())
        co_await Shot(shot);
}

Routine TeamTest::Menus()
{
    const std::vector<uint32_t> all{Own, Near, Far, Away, Hidden};
    co_await CheckMenu("lider → üye menüsü, son satır «Sıra göster» (TM:1103)", Near, 10, 9, "takim_menu_lider");
    _ui->ShowAssign();
    co_await Seconds(0.2);
    Check(!_ui->AssignShown(), "«Dağıtım» alt menüsü kip bilinmezken uydurma varsayılan göstermiyor (QA P2)");
    co_await Shot("takim_menu_dagitim");
    _ui->CloseMenu();
    co_await CheckMenu("lider → kendi karesi, ilk satır «Sıra göster» (TM:1127)", Own, 5, 0);
    _ui->CloseMenu();

    // The same five members under another leader: the menu on a member shrinks from 10 rows to 5,
    // the one on the own frame from 5 to 3.
    Set(Near, all);
    _ui->Redraw();
    co_await NextFrame();
    co_await CheckMenu("üye → üye menüsü, son satır «Sıra göster» (TM:1114)", Far, 5, 4, "takim_menu_uye");
    _ui->CloseMenu();
    co_await CheckMenu("üye → kendi karesi, ilk satır «Sıra göster» (TM:1136)", Own, 3, 0);
    _ui->CloseMenu();
    // Own leads again, so the boxes don't run with the team of a plain member.
    Set(Own, all);
    _ui->Redraw();
    co_await NextFrame();
}

// ---- the boxes

Routine TeamTest::Boxes()
{
    _ui->OpenDistrib();
    co_await Seconds(0.6);
    Check(_ui->DistribOpen(), "dağılım kutusu (TK.18-25) açık");
    co_await Shot("takim_dagilim");
    _ui->CloseBoxes();
    co_await Seconds(0.6);
    _ui->OpenRename();
    co_await Seconds(0.6);
    Check(_ui->RenameOpen(), "parti adı kutusu (TK.26) açık");
    co_await Shot("takim_ad");
    _ui->CloseBoxes();
    co_await Seconds(0.6);

    const std::string name = "Yağmur";
    ZelkTeamAsk ask = Ask(Apply, name, 2001);
    _ui->TestShowAsk(ask);
    co_await Seconds(0.3);
    std::string text = _ui->AskText();
    // The text separates its lines with '|'. The fourth, parts[3], is read only once at least four
    // are known to exist, and must hold neither the name nor a raw &001.
    const auto parts = Base::Split(text, '|');
    Check(_ui->AskOpen() && Base::Contains(text, name) && !Base::Contains(text, "&001") && parts.size() >= 4
              && !Base::Contains(parts[3], name),
          "istek kutusu başvuru (4. satırda &001 boş — KARAR 3 orijinal): " + text);
    co_await Shot("takim_istek");
    ask.Kind = Invite;
    ask.RequesterHasTeam = true;
    _ui->TestShowAsk(ask);
    co_await NextFrame();
    text = _ui->AskText();
    // Only the first line counts here. Without a '|' find returns npos, and substr then yields the
    // whole text.
    Check(Base::Contains(text.substr(0, text.find('|')), name), "istek kutusu takımlı davet (tek satır 26446): " + text);
    _ui->CloseBoxes();
}

Routine TeamTest::Collapse()
{
    _ui->SetCollapsed(true);
    // The order matters: a change of vitals comes first and must leave the frames hidden, because
    // the team update below does bring them back while Collapsed stays true.
    _team->TestVitalsChanged();
    _ui->Redraw();
    co_await Seconds(0.2);
    Check(_ui->Collapsed && !_ui->FramesVisible(),
          "daraltılmışken HP / MP / görüş güncellemesi kareleri açmıyor (yalnız 13351 / 13382 açar)");
    Set(Own, {Own, Near});
    _ui->Redraw();
    co_await Seconds(0.3);
    Check(_ui->Collapsed && _ui->FramesVisible(),
          "daraltılmışken takım güncellemesi kareleri yeniden açıyor, ok «aşağı»da kalıyor (KARAR 5: orijinal tuhaflık)");
    co_await Shot("takim_daraltilmis");
    _ui->SetCollapsed(false);
}

}
