#pragma once

#include "Base/Format.h"
#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/Social/FriendMessages.h"

namespace Zelk::Social {

/// Friend lists. Only what the player takes from others stands here; the rest is not built yet.
class ZelkFriends : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    using FriendInfo = Protocol::Game::FriendInfo;

    std::array<std::vector<FriendInfo>, Protocol::Game::FriendListType::Count> Lists;
    const std::vector<FriendInfo>& FriendList() const { return Lists[Protocol::Game::FriendListType::Friend]; }
    const FriendInfo* Find(uint32_t gid, uint8_t type) const
    {
        const auto listed = std::ranges::find(Lists.at(type), gid, &FriendInfo::GlobalId);
        return listed == Lists[type].end() ? nullptr : &*listed;
    }
    bool AutoContact(uint32_t) { return false; }    // makes the partner of a whisper a contact

    Base::Event<const std::string&, int32_t, int32_t, int32_t> EnemyPosShown;    // name, scene, x and z
    bool RejectRequests = false;
    const struct ZelkFriend* FindByName(std::string_view, int32_t /*list*/) const { return nullptr; }
    bool AddById(uint32_t, std::string&, int32_t, std::string_view) { return false; }    // by id, kind of friend and name

    void SetAcceptRequests(bool on)
    {
        RejectRequests = !on;
        Link.Raw(Protocol::Game::FmiCmd::FMI_CTOS_ER_SET_MAKE_FRIEND_STATUS, on, None, None, {},
                 Base::Format("arkadaşlık isteği bayrağı {0}", int(on)));
    }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
