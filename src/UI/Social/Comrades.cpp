#include "UI/Social/Comrades.h"

#include "Engine/Ui/Box.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/ZelkSystems.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Kit/ZelkGameUi.h"

namespace Zelk::UI::Comrades {

bool Whisper(const Ref<ZelkGameUi>& ui, uint32_t gid, const std::string& name, const Ref<Box>& layer, std::function<bool()> keep)
{
    if (const Ref<ZelkW5PrivateChat> talks = ZelkW5PrivateChat::Instance) {
        const bool opened = talks->Open(gid, name);
        if (opened && layer)
            talks->LiftAbove(layer, std::move(keep));
        return opened;
    }
    if (ui && ui->Chat) {
        ui->Chat->SetChannel(Protocol::Game::ChatChannel::Private, name);
        ui->Chat->Open();
    }
    return false;
}

void Befriend(uint32_t gid, const std::string& name)
{
    constexpr int32_t friendsList = 0;
    const auto& systems = Systems::ZelkSystems::Instance;
    if (std::string why; systems && systems->Friends())
        systems->Friends()->AddById(gid, why, friendsList, name);
}

}
