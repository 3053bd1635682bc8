/*
 * Pops up a small menu beside a tapped player and sends the chosen request for him. The target is
 * kept as an id and a name, which SetTarget writes and the actions read, so it has to be set
 * before any of them runs. Requests for a team, a trade, a friend or a guild end in Done, which
 * stores the outcome, tells and logs it, and closes the menu. Trade, whispering and friend
 * requests are turned down first in scenes that mask names. Update closes the menu once the target
 * is no longer among the client's other players.
 */
#include "UI/Social/ZelkPlayerMenuUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkBattleScenes.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkPlayerCursor.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Base::Refusal;
using Systems::ZelkSystems;

namespace {

constexpr uint32_t NoFriendsHere = 83602, NoChatHere = 83603, NoTradeHere = 83604;

const Net::SoldierInitData* Known(uint32_t crid)
{
    // The pointer is borrowed from the link's player list, so the callers read one field at once
    // and do not keep it. It is null both without modules and for a player whose data is not
    // there.
    const auto* const init = ZelkSystems::Modules() ? ZelkSystems::Modules()->Link.Players.Find(crid) : nullptr;
    return init ? init->get() : nullptr;
}

bool SceneRefused(uint32_t textId)    // where names are hidden
{
    // Without modules there is no scene to ask about, and nothing is refused.
    const bool masked = ZelkSystems::Modules() && Game::ZelkBattleScenes::IsMasked(ZelkSystems::Modules()->Link.Scene);
    if (masked)
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "oyuncu-menu", textId, "OM");
    return masked;
}

}

const UiPart legacyPlayerMenuPart =
    OnCanvas<ZelkPlayerMenuUi>(470, [](ZelkGameUi& ui) { ui.PlayerMenu = ZelkPlayerMenuUi::Build(ui.canvas, ui.client); });

Ref<ZelkPlayerMenuUi> ZelkPlayerMenuUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const Ref<Box> panel = ZelkW5Ui::R("OyuncuMenusu", &canvas->Box(), {0, 0}, {}, {170, 196}, {0, 1});
    ZelkUiKit::Panel(panel, ZelkUiKit::PanelColor, /*frame*/ true);
    // The component sits on the panel's own node, so Win and MyNode are the same node: Close hides
    // what Open reads. Win must be set before the first Add, which places its button in it.
    const auto menu = panel->Add<ZelkPlayerMenuUi>();
    menu->Win = panel;
    menu->_client = client;
    menu->_title =
        ZelkUiKit::Text(ZelkW5Ui::TopStrip("Ad", panel, 6, 6, 6, 24), "", 15, Game::ZelkLabel::NpcGreen, Align::Center);
    menu->Add("Takıma davet", &ZelkPlayerMenuUi::InviteTeam);
    menu->Add("Ticaret", &ZelkPlayerMenuUi::RequestTrade);
    menu->Add("Fısılda", &ZelkPlayerMenuUi::Whisper);
    menu->Add("Arkadaş ekle", &ZelkPlayerMenuUi::AddFriend);
    menu->Add("Kapat", &ZelkPlayerMenuUi::Close);
    // After the buttons and the title, so that their labels exist when the font is set.
    ZelkPanelWindowKit::UseGameFont(&panel->MyNode());
    menu->Close();
    if (client)
        client->playerTapHandler = [menu](Game::ZelkAvatar& other, Vec2 screen) {
            return menu && menu->OnPlayerTap(other, screen);
        };
    return menu;
}

// Buttons run down from the top edge in steps of 32: the five captions land at -34, -66, -98, -130
// and -162. The panel is 196 high, so a sixth at -194 would need a taller one.
void ZelkPlayerMenuUi::Add(std::string_view caption, void (ZelkPlayerMenuUi::*action)())
{
    const size_t index = Buttons.size();
    const ZelkUiKit::ButtonPlace place{
        .corner = {0.5f, 1}, .offset = {0, -32 * float(index) - 34}, .size = {150, 28}, .fontSize = 14};
    Buttons.push_back(ZelkUiKit::PlacedButton(Win, caption, place, [this, action] { (this->*action)(); }));
    Buttons.back()->MyNode().Name = "Btn_" + std::to_string(index);
}

// ---- opening and closing

bool ZelkPlayerMenuUi::TakenByCursor(const Ref<ZelkGameClient>& client, Game::ZelkAvatar& other)
{
    // The trade window's cursor is asked first. If it takes the tap, the player cursor is not
    // asked, so one tap serves one cursor at most.
    return (ZelkTradeUi::Instance && ZelkTradeUi::Instance->CursorTap(&other)) || ZelkPlayerCursor::Tap(client, &other);
}

// True even when a cursor took the tap: either way it is used up.
bool ZelkPlayerMenuUi::OnPlayerTap(Game::ZelkAvatar& other, Vec2 screen)
{
    if (!TakenByCursor(_client, other))
        ShowFor(other.crid, other.displayName, screen.X, screen.Y);
    return true;
}

void ZelkPlayerMenuUi::SetTarget(uint32_t crid, std::string name)
{
    TargetCrid = crid;
    TargetName = std::move(name);
}

void ZelkPlayerMenuUi::ShowFor(uint32_t crid, std::string name, float x, float y)
{
    SetTarget(crid, std::move(name));
    // Only the title is masked. TargetName keeps the real name, which the actions pass on.
    _title->SetText(ZelkSystems::Modules() && Game::ZelkBattleScenes::IsMasked(ZelkSystems::Modules()->Link.Scene) ? "****"
                                                                                                                   : TargetName);
    const Ref<Box> parent = Win->Parent();
    // If the screen point can't be converted, the window stays where it was last.
    if (const auto at = parent->FromScreen({x, y}, parent->CanvasCamera())) {
        const Engine::Rect& room = parent->Area();
        // Position is the top left corner, with y counted from the bottom of the room. In a room
        // 800 by 600 a tap at (700, 100) gives x = min(712, 800 - 170) = 630 and y = max(100, 196)
        // = 196, so that the right and lower edges stay inside.
        Win->SetPosition({std::max(0.0f, std::min(at->X - room.X + 12, room.Width - Win->Width())),
                          std::min(room.Height, std::max(at->Y - room.Y, Win->Height()))});
    }
    Win->SetActive(true);
    // Last among its siblings, so that it is drawn over them.
    MyNode().SetLastSibling();
}

bool ZelkPlayerMenuUi::Open() const { return MyNode().ActiveSelf(); }
void ZelkPlayerMenuUi::Close() { Win->SetActive(false); }

void ZelkPlayerMenuUi::Update()
{
    // The client is tested first, as the other two conditions read it. A target who walks out of
    // range or logs off ends the menu here.
    if (!_client || _client->Phase != Net::NetPhase::InWorld || !_client->Others.Find(TargetCrid))
        return Close();
    ZelkW5Esc::Track(this, /*open*/ true, ZelkW5Esc::Popup);
    if (ZelkW5Esc::Take(this))
        Close();
}

// ---- actions

uint32_t ZelkPlayerMenuUi::TargetGlobalId() const { return Known(TargetCrid) ? Known(TargetCrid)->IdCard : 0; }
bool ZelkPlayerMenuUi::ChatRefused() { return SceneRefused(NoChatHere); }

// SceneRefused has already shown the notice. Done then records the refusal under the action's name
// and closes the menu, so the caller only has to return.
bool ZelkPlayerMenuUi::Barred(uint32_t textId, const char* action)
{
    const bool refused = SceneRefused(textId);
    if (refused)
        Done(action, Refusal::Told(std::to_string(textId)));
    return refused;
}

void ZelkPlayerMenuUi::Done(const char* action, const Refusal& refusal)
{
    const std::string& reason = refusal.Why();
    // An empty refusal means success and leaves the bare action name. A refusal without a reason
    // still gets one, as in "Ticaret isteği: ret / sessiz".
    LastAction = !refusal ? action : Base::Format("{0}: {1}", action, reason.empty() ? "ret / sessiz" : reason);
    ZelkNotice::Tell("oyuncu menüsü", refusal);
    if (_client)
        _client->AddLog("[oyuncu menüsü] " + LastAction + " (" + TargetName + ")");
    Close();
}

void ZelkPlayerMenuUi::InviteTeam()
{
    // Not barred in masked scenes, unlike the three actions below. The global id may be 0 here, so
    // the crid and the name go along with it.
    if (const auto* modules = ZelkSystems::Modules())
        Done("Takım daveti", modules->Team->Invite(TargetCrid, TargetGlobalId(), TargetName));
}

void ZelkPlayerMenuUi::RequestTrade()
{
    constexpr const char* action = "Ticaret isteği";
    if (Barred(NoTradeHere, action))
        return;
    if (const auto* modules = ZelkSystems::Modules())
        Done(action, modules->Trade->Request(TargetCrid));
}

void ZelkPlayerMenuUi::Whisper()
{
    constexpr const char* action = "Fısıltı";
    if (Barred(NoChatHere, action))
        return;
    // The text turns into a refusal, so a missing chat box is reported like a refused request.
    if (!ZelkChatBox::Current)
        return Done(action, "sohbet yok");
    ZelkChatBox& chat = *ZelkChatBox::Current;
    chat.SetChannel(ChatChannel::Private, TargetName);
    chat.Typing() ? chat.WriteOn() : chat.Open();    // a line that was begun stays
    // Success does not pass through Done: no notice and no log line, only LastAction and the
    // closing.
    LastAction = "Fısıltı kanalı";
    Close();
}

void ZelkPlayerMenuUi::AddFriend()
{
    constexpr const char* action = "Arkadaşlık isteği";
    constexpr uint8_t list = Protocol::Game::FriendListType::Friend;
    if (Barred(NoFriendsHere, action))
        return;
    const uint32_t gid = TargetGlobalId();
    // The global id is preferred. When it is 0, because the player's data is not known, the
    // request goes by name.
    if (const auto* modules = ZelkSystems::Modules())
        Done(action, gid != 0 ? modules->Friends->AddById(gid, list, TargetName) : modules->Friends->AddByName(TargetName, list));
}

void ZelkPlayerMenuUi::InviteGuild()
{
    // -1 marks an unknown level, which no real level can be mistaken for. The cast keeps both
    // branches signed.
    const int32_t level = Known(TargetCrid) ? int32_t(Known(TargetCrid)->Level) : -1;
    if (const auto* modules = ZelkSystems::Modules())
        Done("Veldran daveti", modules->Guild->Invite(TargetGlobalId(), TargetName, level));
}

}
