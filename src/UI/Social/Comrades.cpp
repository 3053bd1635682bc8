/*
 * Helpers behind what the menus offer for another player: a private talk, a portrait, a friend
 * request. They keep no state and look up the window or module they need at the moment of the
 * call.
 */
#include "UI/Social/Comrades.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/ZelkSystems.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI::Comrades {

bool Whisper(const Ref<ZelkGameUi>& ui, uint32_t gid, const std::string& name, const Ref<Box>& layer, std::function<bool()> keep)
{
    if (const Ref<ZelkW5PrivateChat> talks = ZelkW5PrivateChat::Instance) {
        const bool opened = talks->Open(gid, name);
        if (opened && layer)
            talks->LiftAbove(layer, std::move(keep));
        // A talk that did not open ends here with false. The chat box below is tried only when
        // there is no private chat window at all.
        return opened;
    }
    if (ui && ui->Chat) {
        ui->Chat->SetChannel(Protocol::Game::ChatChannel::Private, name);
        ui->Chat->Open();
    }
    return false;
}

std::shared_ptr<Sprite> Portrait(int32_t profession)
{
    const std::string name = ZelkMainHud::PortraitName(profession);
    return name.empty() ? nullptr : Engine::Assets::Load<Sprite>("ZelkUI/Portrait/" + name);
}

void Befriend(uint32_t gid, const std::string& name)
{
    const auto& systems = Systems::ZelkSystems::Instance;
    // Without a friends module nothing is sent and no notice appears.
    if (systems && systems->Friends())
        ZelkNotice::Tell("arkadas", systems->Friends()->AddById(gid, Protocol::Game::FriendListType::Friend, name));
}

}
