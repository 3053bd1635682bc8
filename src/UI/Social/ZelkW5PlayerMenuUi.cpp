/*
 * Keeps track of which player is selected and offers actions on him, or on a speaker in the chat.
 * Taps come through a handler put into the client and end in Select, which stores the crid and
 * refreshes the frame; Update then drops the selection when it no longer holds. The target menu
 * and the chat menu both build a list of labels with actions and pass it to Show, and a clicked
 * row runs its action through TestClickRow. Many of the actions are carried out by the older
 * ZelkPlayerMenuUi, which Act points at the right player first. The selection is kept as a crid
 * and looked up again when needed, so an avatar that has gone is simply not found.
 */
#include "UI/Social/ZelkW5PlayerMenuUi.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkBattleScenes.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFollow.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudPart.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Kit/ZelkLinkHover.h"
#include "UI/Social/Comrades.h"
#include "UI/Social/ZelkPlayerMenuUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Engine::Ui::PointerButton;
using Game::ZelkAvatar;
using Systems::ZelkSystems;
namespace ZelkFollow = Game::ZelkFollow;

namespace {

const UiPart playerMenuPart = WithHud<ZelkW5PlayerMenuUi>(60, "oyuncu menüsü", &ZelkW5PlayerMenuUi::Build);

constexpr uint32_t NoMenuForAlias = 82991, NoChatWithAlias = 83603;

void Warn(uint32_t textId, const char* rule) { ZelkNotice::Tell(ZelkNotice::Kind::Warning, "oyuncu-menu", textId, rule); }

/// The client's handler of taps on players while the menu stands. It knows the one whose place it took.
struct TapHandler {
    Ref<ZelkW5PlayerMenuUi> Menu;
    decltype(ZelkGameClient::playerTapHandler) Before;

    bool operator()(ZelkAvatar& other, Vec2 screen) const
    {
        // Without a menu the tap goes to the earlier handler, and if that is empty the answer is
        // false.
        return Menu ? Menu->OnPlayerTap(other, screen) : Before && Before(other, screen);
    }
};

}

// The widgets come first, because the follow state and the Escape entries below refer to them. The
// menu is registered as a popup and the frame as a window that also reports when its player was
// selected.
Ref<ZelkW5PlayerMenuUi> ZelkW5PlayerMenuUi::Build(const Ref<Box>& scaled, const Ref<ZelkGameUi>& ui)
{
    const Ref<Box> root = ZelkW5Ui::Stretch("OyuncuMenu", scaled);
    const auto menu = root->Add<ZelkW5PlayerMenuUi>();
    menu->_root = root;
    menu->_ui = ui;
    menu->_client = ui->client;
    menu->BuildFrame();
    menu->BuildMenu();
    menu->BuildFollow();
    ZelkFollow::Changed.Subscribe<&ZelkW5PlayerMenuUi::OnFollowChanged>(menu.Get());
    Game::ZelkCombat::OtherPlayerDied.Subscribe<&ZelkW5PlayerMenuUi::OnPlayerDied>(menu.Get());
    // Sets the plate to the present state, as a follow may have begun before the subscription.
    menu->OnFollowChanged(Following());
    menu->TakeTaps();
    menu->TakeChatLinks();
    const auto closing = [menu](void (ZelkW5PlayerMenuUi::*close)()) {
        return [=] {
            (menu.Get()->*close)();
            return true;
        };
    };
    ZelkW5Esc::Register(menu, ZelkW5Esc::Popup, [menu] { return menu->MenuOpen(); }, closing(&ZelkW5PlayerMenuUi::CloseMenu));
    const auto isFrameSeen = [menu] {    // a phone's menu takes its place
        return menu->FrameShown() && !(HudPlaces::Instance && HudPlaces::Instance->MobileMenuOpen());
    };
    ZelkW5Esc::Register(menu->_frame, ZelkW5Esc::Window, isFrameSeen, closing(&ZelkW5PlayerMenuUi::Deselect),
                        [menu] { return menu->_selectedAt; });
    return Instance = menu;
}

void ZelkW5PlayerMenuUi::TakeTaps()
{
    // The previous handler is copied into the new one before being overwritten, so the chain can
    // be undone in Destroyed.
    if (_client)
        _client->playerTapHandler = TapHandler{this, _client->playerTapHandler};
}

// The earlier handler is put back only if the current one is a TapHandler of this menu or of none.
// If something else has taken the place since, it is left there.
void ZelkW5PlayerMenuUi::Destroyed()
{
    const TapHandler* const handler = _client ? _client->playerTapHandler.target<TapHandler>() : nullptr;
    // Before lives inside the handler that this assignment replaces, so a copy is made first.
    if (handler && (!handler->Menu || handler->Menu.Get() == this))
        _client->playerTapHandler = decltype(handler->Before)(handler->Before);
    if (_menu)    // it may stand over a lifted talk
        _menu->MyNode().Destroy();
}

void ZelkW5PlayerMenuUi::Update()
{
    Dress();
    const bool inWorld = _client && _client->Phase == Net::NetPhase::InWorld;
    // The exchange stands on the left so that it runs every frame. The selection is dropped only
    // on the frame in which the world is left.
    if (std::exchange(_wasInWorld, inWorld) && !inWorld)
        Deselect();
    // A combat target and a selected player exclude each other, and here the target wins. Without
    // a client SelectedAvatar is null, so the part that reads _client is not reached.
    if (SelectedCrid != 0 && (!SelectedAvatar() || (_client->combat && _client->combat->Target())))
        Deselect();
    if (MenuOpen() && ClickedBeside())
        CloseMenu();
    if (FrameShown())
        Refresh();
}

// True for a press of one of the three mouse buttons outside the menu, except in the frame in
// which the menu was shown.
bool ZelkW5PlayerMenuUi::ClickedBeside() const
{
    using namespace Engine::Input;
    return (MouseDown(0) || MouseDown(1) || MouseDown(2)) && Engine::Time::Frame() != _shownFrame
           && !_menu->ContainsScreen(Mouse(), _menu->CanvasCamera());
}

// Leaves out panels that are missing or switched off themselves; ActiveSelf does not ask about
// their parents.
std::vector<Ref<Box>> ZelkW5PlayerMenuUi::HitPanels() const
{
    std::vector<Ref<Box>> panels{_frame, _menu, _follow};
    std::erase_if(panels, [](const Ref<Box>& panel) { return !panel || !panel->MyNode().ActiveSelf(); });
    return panels;
}

// ---- the selected player

bool ZelkW5PlayerMenuUi::FrameShown() const { return _frame->MyNode().ActiveSelf(); }

Ref<ZelkAvatar> ZelkW5PlayerMenuUi::SelectedAvatar() const
{
    const Ref<ZelkAvatar>* const avatar = _client && SelectedCrid != 0 ? _client->Others.Find(SelectedCrid) : nullptr;
    return avatar ? *avatar : nullptr;
}

// The first tap selects. A tap on the player already selected goes to the skills, and if Tell
// reports nothing to say, it is logged as an attack and ends there. Otherwise it falls through and
// selects him again, which also closes the menu. The tap counts as handled on every path.
bool ZelkW5PlayerMenuUi::OnPlayerTap(ZelkAvatar& other, Vec2)
{
    if (ZelkPlayerMenuUi::TakenByCursor(_client, other))
        return true;
    if (const auto skills = Skills::ZelkSkills::Instance; skills && other.crid == SelectedCrid) {
        const std::string click = "oyuncu tık: '" + other.displayName + "'";
        if (!ZelkNotice::Tell(click, skills->ClickPlayer(&other, /*wasSelected*/ true))) {
            _client->AddLog(click + " saldırı");
            return true;
        }
    }
    Select(other.crid);
    return true;
}

// A crid of 0 means nobody. Selecting a player clears the combat target, or the next Update would
// take the selection away again. Deselecting leaves that target alone, since Update deselects
// precisely because there is one.
void ZelkW5PlayerMenuUi::Select(uint32_t crid)
{
    SelectedCrid = crid;
    _selectedAt = Engine::Time::Unscaled();
    CloseMenu();
    if (_client) {
        _client->SelectedPlayerCrid = crid;
        if (crid != 0 && _client->combat && _client->combat->Target())
            _client->combat->SelectTarget(nullptr);
    }
    Refresh();
}

void ZelkW5PlayerMenuUi::Deselect() { Select(0); }

void ZelkW5PlayerMenuUi::OnPlayerDied(uint32_t crid)
{
    if (crid != 0 && crid == SelectedCrid)
        Deselect();
}

// Level and profession come from the soldier data, which may not be known for a visible avatar;
// the badge is then hidden. In a masked scene the name is replaced by four stars.
void ZelkW5PlayerMenuUi::Refresh()
{
    const Ref<ZelkAvatar> avatar = SelectedAvatar();
    _frame->SetActive(bool(avatar));
    if (!avatar)
        return;
    if (const auto& hud = HudPlaces::Instance; hud && hud->Touch() && hud->TargetRect()) {    // where a monster's stands
        _frame->SetPosition({_frame->Position().X, hud->TargetRect()->Position().Y});
        HudParts::ShowAsGroup(_frame, !hud->MobileMenuOpen());
    }
    const auto* const known = ZelkSystems::Modules() ? ZelkSystems::Modules()->Link.Players.Find(SelectedCrid) : nullptr;
    const Net::SoldierInitData* const init = known ? known->get() : nullptr;
    _name->SetText(ZelkSystems::Modules() && Game::ZelkBattleScenes::IsMasked(ZelkSystems::Modules()->Link.Scene)
                       ? "****"
                       : avatar->displayName);
    _level->SetText(init && init->Level != 0 ? std::to_string(init->Level) : "");
    _levelBadge->SetActive(!_level->Text().empty());
    // The sprite is set only when the profession changes. The field starts at -2, so even the
    // unknown value -1 counts as a change the first time.
    if (const int32_t profession = init ? int32_t(init->Profession) : -1; std::exchange(_profession, profession) != profession)
        _portrait->SetSprite(Comrades::Portrait(profession));
    _portrait->SetEnabled(bool(_portrait->Sprite()));
    _glyph->SetEnabled(!_portrait->Sprite());
}

// ---- the menu

bool ZelkW5PlayerMenuUi::MenuOpen() const { return _menu && _menu->MyNode().ActiveSelf(); }

void ZelkW5PlayerMenuUi::CloseMenu()
{
    if (_menu)
        _menu->SetActive(false);
}

// Takes the rows by value, as it writes the Literal mark in front of each label so that Show does
// not treat it as a text key.
void ZelkW5PlayerMenuUi::ShowTexts(Rows rows, Vec2 screen, std::string_view kind)
{
    for (auto& [label, _] : rows)
        label.insert(label.begin(), Literal);
    Show(rows, screen, TargetText, kind);
}

// Serves the real clicks of AddRow too. It returns false for a closed menu or an index outside the
// rows.
bool ZelkW5PlayerMenuUi::TestClickRow(int32_t index)
{
    if (!MenuOpen() || index < 0 || index >= std::ssize(_rows))
        return false;
    // The menu closes before the action runs, so one that the action opens stays open. The action
    // is copied because a new Show replaces _rows while it is still running.
    CloseMenu();
    if (const std::function<void()> action = _rows[size_t(index)].second)    // it may show other rows
        action();
    return true;
}

void ZelkW5PlayerMenuUi::OpenTargetMenu(Vec2 screen)
{
    if (SelectedCrid == 0)
        return;
    // crid and name are captured by value, so a row acts on the player chosen when the menu
    // opened, even if the selection changes.
    const uint32_t crid = SelectedCrid;
    const std::string name = SelectedAvatar() ? SelectedAvatar()->displayName : "";
    const auto legacy = [=, this](std::function<void(ZelkPlayerMenuUi&)> action) {
        return [=, this] { Act(crid, name, action); };
    };
    const auto talk = [=, this](ZelkPlayerMenuUi& menu) {
        if (!menu.ChatRefused())
            PrivateChat(menu.TargetGlobalId(), name);
    };
    Show({{"W5.PM.CHAT", legacy(talk)},
          {"W5.PM.TEAM", legacy(&ZelkPlayerMenuUi::InviteTeam)},
          {"W5.PM.TRADE", legacy(&ZelkPlayerMenuUi::RequestTrade)},
          {"W5.PM.FRIEND", legacy(&ZelkPlayerMenuUi::AddFriend)},
          {"W5.PM.FOLLOW", [=, this] { StartFollow(crid); }},
          {"W5.PM.GUILD", legacy(&ZelkPlayerMenuUi::InviteGuild)}},
         screen, TargetText, "hedef");
}

// Goes by the displayed name and returns the first match, so with two equal names the result
// depends on the order of Others.
uint32_t ZelkW5PlayerMenuUi::InView(std::string_view name) const
{
    for (const auto& [crid, other] : _client->Others)
        if (other && other->displayName == name)
            return crid;
    return 0;
}

// Returns false without opening anything for an empty name, an alias, the player's own name or a
// speaker whose gid is unknown or 0. Some rows depend on the speaker: team is left out for a
// member, trade needs him in view, and friend is left out for a friend. A team member in view who
// is not a friend gets chat, trade, friend and guild.
bool ZelkW5PlayerMenuUi::OpenChatMenu(const std::string& name, Vec2 screen)
{
    if (name.empty() || !_client)
        return false;
    if (IsAlias(name)) {
        Warn(NoMenuForAlias, "OM.38");
        return false;
    }
    const auto speaker = ZelkChatBox::SpeakerGids.find(name);
    if (IsOwn(name) || speaker == ZelkChatBox::SpeakerGids.end() || speaker->second == 0)
        return false;
    const uint32_t gid = speaker->second, crid = InView(name);
    const auto inviteToTeam = [=] {
        // A speaker out of view has crid 0, which is passed on as Nobody; the gid and the name
        // still identify him.
        if (ZelkSystems::Modules())
            ZelkNotice::Tell("takim", ZelkSystems::Modules()->Team->Invite(crid == 0 ? ZelkFollow::Nobody : crid, gid, name));
    };
    const auto inviteToGuild = [=] {
        if (ZelkSystems::Modules())
            ZelkNotice::Tell("lonca", ZelkSystems::Modules()->Guild->Invite(gid, name, /*targetLevel*/ -1, /*chatMenu*/ true));
    };
    Rows rows{{"W5.PM.CHAT", [=, this] { Whisper(name); }}};
    if (!ZelkSystems::Modules() || !ZelkSystems::Modules()->Team->MemberByName(name))
        rows.emplace_back("W5.PM.TEAM", inviteToTeam);
    if (crid != 0)
        rows.emplace_back("W5.PM.TRADE", [=, this] { Act(crid, name, &ZelkPlayerMenuUi::RequestTrade); });
    if (!ZelkSystems::Modules() || !ZelkSystems::Modules()->Friends->IsFriend(name))
        rows.emplace_back("W5.PM.FRIEND", [=] { Comrades::Befriend(gid, name); });
    rows.emplace_back("W5.PM.GUILD", inviteToGuild);
    Show(rows, screen, ChatText, "sohbet");
    return true;
}

// ---- links in the chat

void ZelkW5PlayerMenuUi::TakeChatLinks()
{
    const Ref<ZelkW5HudChat> chat = MyNode().FindAbove<ZelkW5HudChat>();
    const Ref<Label> text = chat ? chat->ChatTextComponent() : nullptr;
    if (!text)
        return;
    ChatLinkClick::On(
        text, [self = Ref(this), text](std::string_view id, const PointerEvent& click) { self->OnChatClick(text, id, click); });
    ZelkLinkHover::Attach(text, [](const std::string& id) { return ZelkChatBox::LinkName(id) || ZelkChatBox::IsItemLink(id); });
}

// The chat box hears of every click first, whether or not it hit a known link. A name opens the
// menu with the right button and a whisper with the left, and an item link reacts to the left one
// only.
void ZelkW5PlayerMenuUi::OnChatClick(const Ref<Label>& text, std::string_view id, const PointerEvent& e)
{
    const Ref<ZelkChatBox> chat = ZelkChatBox::Current;
    if (chat)
        chat->ListClicked();
    const std::optional<std::string> name = ZelkChatBox::LinkName(id);
    if (name && e.Button == PointerButton::Right)
        OpenChatMenu(*name, e.Position);
    else if (name && e.Button == PointerButton::Left)
        ChatLeftClick(*name);
    else if (chat && e.Button == PointerButton::Left && ZelkChatBox::IsItemLink(id))
        chat->ClickItemLink(id, &text->Box());
}

void ZelkW5PlayerMenuUi::ChatLeftClick(const std::string& name)
{
    if (IsAlias(name))
        Warn(NoChatWithAlias, "OM.9");
    else if (!IsOwn(name))
        Whisper(name);
}

// Compares with the alias texts as they read now, so it follows the texts behind the ids and not a
// fixed spelling.
bool ZelkW5PlayerMenuUi::IsAlias(std::string_view name)
{
    return !name.empty() && std::ranges::any_of(AliasIds, [name](uint32_t id) { return ZelkNoticeOut::T(id) == name; });
}

// Takes the name from the client's own avatar, or from the HUD while there is none. If neither
// gives a name, the answer is false, even for an empty argument.
bool ZelkW5PlayerMenuUi::IsOwn(std::string_view name) const
{
    const std::string own = _client && _client->Self    ? _client->Self->displayName
                            : ZelkW5HudPlayer::Instance ? ZelkW5HudPlayer::Instance->NameText()
                                                        : "";
    return !own.empty() && own == name;
}

// ---- actions

void ZelkW5PlayerMenuUi::PrivateChat(uint32_t gid, const std::string& name) { Comrades::Whisper(_ui, gid, name); }

// SetTarget must come first, because the action reads its player from the older menu. Close
// follows once the action returns, and without that menu nothing happens.
void ZelkW5PlayerMenuUi::Act(uint32_t crid, const std::string& name, const std::function<void(ZelkPlayerMenuUi&)>& action)
{
    const Ref<ZelkPlayerMenuUi> legacy = _ui ? _ui->PlayerMenu : nullptr;
    if (!legacy)
        return;
    legacy->SetTarget(crid, name);
    action(*legacy);
    legacy->Close();
}

void ZelkW5PlayerMenuUi::StartFollow(uint32_t crid)
{
    if (_client)
        ZelkFollow::Start(*_client, crid);
}

void ZelkW5PlayerMenuUi::StopFollow() { ZelkFollow::Stop("W5"); }
bool ZelkW5PlayerMenuUi::Following() { return ZelkFollow::Active(); }
uint32_t ZelkW5PlayerMenuUi::FollowCrid() { return Following() ? ZelkFollow::TargetCrid() : 0; }
void ZelkW5PlayerMenuUi::OnFollowChanged(bool on) { _follow->SetActive(on); }

}
