/*
 * Makes another player and takes him through selection, the target menu, the chat name menu and
 * the ways a selection ends. MakePeer comes first, as it enters him under his crid in the client
 * and under his name in the chat, and the later steps find him by these. HideRows changes one
 * condition at a time and takes it back before the next. EndSelection has to be last because it
 * destroys him.
 */
#include "Engine/Render/Camera.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Preview/PreviewWorld.h"
#include "SelfTests/Scenario.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkChatBox;
using UI::ZelkW5PlayerMenuUi;

/// Another player: a tap only selects him, the menus offer what makes sense with him, and the selection ends with its reason.
class PlayerMenuTest final : public Scenario {
    // The crid is the key in client->Others and for the selection; the gid identifies the same
    // player in chat, team and friends.
    enum : uint32_t { PeerCrid = 950001, PeerGid = 7001, OwnGid = PreviewWorld::OwnGid };
    inline static const std::string Peer = "Gülşah Öztürk";

    Routine Steps() override;
    void MakePeer();
    Routine Select();
    Routine OpenMenus();
    Routine HideRows();
    Routine Names();
    Routine EndSelection();
    // The text is taken by value because the coroutine waits a frame and a reference to a
    // temporary could be gone by then. The row key may stay a pointer, as the callers pass
    // literals.
    Routine CheckHidden(std::string what, const char* row);

    // The menu keeps the displayed labels and not their keys, so the key is translated before the
    // search.
    bool Offers(const char* key) const
    {
        return std::ranges::find(_menu->MenuLabels, UI::ZelkUiText::T(key)) != _menu->MenuLabels.end();
    }
    std::string Labels() const { return Base::Join(_menu->MenuLabels, " · "); }
    // Opens the menu at a fifth of the width and a quarter of the height, so 1000 × 800 gives 200,
    // 200. The result is false if the name gets no menu.
    bool OpenNameMenu(const std::string& name) const
    {
        return _menu->OpenChatMenu(name, {0.2f * float(width), 0.25f * float(height)});
    }

    Engine::Ref<ZelkW5PlayerMenuUi> _menu;
    Engine::Ref<Game::ZelkAvatar> _peer;
};

namespace {

const Scenario::Entry<PlayerMenuTest> playerMenuTest(
    {.Switch = "-zelkW5PlayerMenuTest", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 11, .Label = "takım: "});

}

Routine PlayerMenuTest::Steps()
{
    _menu = ZelkW5PlayerMenuUi::Instance;
    if (!_menu)
        co_return Fail("W5 oyuncu menüsü kurulmadı");
    if (const auto& target = client->ui->MainHud->Target)
        target->MyNode().SetActive(false);
    MakePeer();
    co_await Select();
    co_await OpenMenus();
    co_await HideRows();
    co_await Names();
    co_await EndSelection();
}

void PlayerMenuTest::MakePeer()
{
    const auto& camera = client->cam->MyNode();
    // He stands 2 to the side and 2 ahead of the own player along the axes, or near a point 8 in
    // front of the camera if there is no own player.
    const auto from = client->Self ? client->Self->MyNode().WorldPosition() : camera.WorldPosition() + camera.Forward() * 8;
    _peer = Engine::Node::Create("SahteOyuncu")->Add<Game::ZelkAvatar>();
    _peer->crid = PeerCrid;
    _peer->displayName = Peer;
    _peer->MyNode().SetWorldPosition(from + Engine::Vec3{2, 0, 2});
    client->Others[PeerCrid] = _peer;
    // The name menu depends on this entry: OpenMenus shows that a name without a gid opens
    // nothing.
    ZelkChatBox::SpeakerGids[Peer] = PeerGid;
    if (const auto chat = ZelkChatBox::Current)
        chat->Add(ZelkChatBox::NameLink(Peer, UI::Markup::Plain(Peer)), UI::ChatChannel::Near);
}

Routine PlayerMenuTest::Select()
{
    // Calls the tap handler directly with the middle of the screen. A missing handler gives false
    // and so fails the check below.
    const bool taken = client->playerTapHandler && client->playerTapHandler(*_peer, {0.5f * float(width), 0.5f * float(height)});
    co_await Seconds(0.3);
    Check(taken && _menu->SelectedCrid == PeerCrid && _menu->FrameShown() && !_menu->MenuOpen(),
          "oyuncuya tık yalnız seçer: hedef çerçevesi, menü yok (OM.12, KARAR 1)");
    co_await Shot("oyuncu_cerceve");
}

// ---- the menus

Routine PlayerMenuTest::OpenMenus()
{
    _menu->OpenTargetMenu({0.55f * float(width), 0.8f * float(height)});
    co_await Seconds(0.2);
    Check(_menu->MenuOpen() && _menu->MenuLabels.size() == 6, "hedef menüsü 6 satır (OM.7): " + Labels());
    co_await Shot("oyuncu_hedef_menu");
    // Closed before the next menu opens, so that the labels read afterwards belong to that one.
    _menu->CloseMenu();
    const bool isOpen = OpenNameMenu(Peer);
    co_await Seconds(0.2);
    Check(isOpen && _menu->MenuLabels.size() == 5 && !Offers("W5.PM.FOLLOW"), "sohbet adı menüsü (OM.8): " + Labels());
    co_await Shot("oyuncu_sohbet_menu");
    _menu->CloseMenu();
    Check(!_menu->OpenChatMenu("Bilinmeyen Kişi", {100, 100}), "GID bilinmeyen ad → menü açılmaz (OM.39)");
}

Routine PlayerMenuTest::CheckHidden(std::string what, const char* row)
{
    const bool isOpen = OpenNameMenu(Peer);
    co_await NextFrame();
    // The menu must really have opened, since a row would also be missing from a menu that isn't
    // there.
    Check(isOpen && !Offers(row), what + Labels());
    _menu->CloseMenu();
}

Routine PlayerMenuTest::HideRows()
{
    auto* const modules = Systems::ZelkSystems::Modules();
    if (!modules)
        co_return Fail("modüller yok");
    // Puts both players into one team. It is emptied again after the check, so the next row can't
    // be hidden because of the team.
    modules->Team->TestSet(77, OwnGid, "T",
                           {{.Gid = OwnGid, .Name = "Ben", .Slot = 0}, {.Gid = PeerGid, .Name = Peer, .Slot = 1}}, OwnGid);
    co_await CheckHidden("takım arkadaşında «Parti At» gizli: ", "W5.PM.TEAM");
    modules->Team->TestSet(0, 0, "", {}, OwnGid);

    // Out of sight means only that he is missing from this table; the avatar itself lives on in
    // _peer and is put back for the selections that follow.
    client->Others.Remove(PeerCrid);
    co_await CheckHidden("görüş dışında «Ticaret» gizli: ", "W5.PM.TRADE");
    client->Others[PeerCrid] = _peer;

    auto& friends = modules->Friends->Lists[Protocol::Game::FriendListType::Friend];
    friends.push_back({.GlobalId = PeerGid, .Name = Peer});
    co_await CheckHidden("arkadaşta «Arkadaş Ekle» gizli: ", "W5.PM.FRIEND");
    // Removes the entry added above, which is right as long as nothing else is appended during the
    // frame CheckHidden waits.
    friends.pop_back();
}

// ---- names in the chat

Routine PlayerMenuTest::Names()
{
    const std::string alias = UI::ZelkNoticeOut::T(ZelkW5PlayerMenuUi::AliasIds[0]);
    // An empty alias would be refused as well, so it is ruled out first.
    Check(!alias.empty() && !OpenNameMenu(alias), "savaş takma adı '" + alias + "': menü yok (82991)");
    _menu->ChatLeftClick(alias);
    co_await NextFrame();
    const auto chat = ZelkChatBox::Current;
    Check(!alias.empty() && chat && chat->WhisperTo != alias, "savaş takma adına sol tık: özel sohbet yok (83603)");

    _menu->ChatLeftClick(Peer);
    co_await NextFrame();
    const auto talks = UI::ZelkW5PrivateChat::Instance;
    Check(talks && talks->IsOpen(PeerGid), "ada sol tık → 1:1 özel sohbet penceresi (6.44)");
    // The conversation and the typing are ended here, so that neither is left to take the Esc
    // press in EndSelection.
    if (talks)
        talks->CloseAll();
    if (chat)
        chat->CancelTyping();
    co_await NextFrame();

    const std::string own = UI::ZelkW5HudPlayer::Instance ? UI::ZelkW5HudPlayer::Instance->NameText() : "";
    // The own name gets a gid too, so that a refused menu can't be explained by an unknown gid.
    ZelkChatBox::SpeakerGids[own] = OwnGid;
    Check(!own.empty() && !OpenNameMenu(own), "kendi adında ('" + own + "') menü açılmıyor");
}

// ---- how a selection ends

Routine PlayerMenuTest::EndSelection()
{
    _menu->Select(PeerCrid);
    co_await NextFrame();
    // Noted before the key press, because a frame that was never shown would also count as gone
    // afterwards.
    const bool wasShown = _menu->FrameShown();
    UI::ZelkW5Esc::PressForTest();
    co_await NextFrame();
    Check(wasShown && !_menu->FrameShown(), "ESC seçimi kaldırır");

    _menu->Select(PeerCrid);
    co_await NextFrame();
    const auto monster = Engine::Node::Create("SahteCanavar")->Add<Game::ZelkNpc>();
    monster->isMonster = true;
    client->combat->SetTarget(monster);
    co_await Frames(2);
    Check(!_menu->FrameShown(), "canavar hedef olunca oyuncu seçimi kalkar");
    // The target is cleared before the monster is destroyed, so combat isn't left with a destroyed
    // unit.
    client->combat->SetTarget({});
    monster->MyNode().Destroy();

    _menu->Select(PeerCrid);
    co_await NextFrame();
    const bool isShown = _menu->FrameShown();
    // Taken from the table first, so the client no longer lists him when his node goes.
    client->Others.Remove(PeerCrid);
    _peer->MyNode().Destroy();
    co_await Seconds(0.2);
    Check(isShown && !_menu->FrameShown(), "oyuncu görüşten çıkınca seçim kalkar");
}

}
