#pragma once

#include "Base/Refusal.h"
#include "Engine/Ui/Text/Markup.h"
#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/Social/FriendMessages.h"

#include <deque>

namespace Zelk::UI::ZelkUiNotify {
enum class Kind : int32_t;
}

namespace Zelk::Social {

/// Friends, enemies, contacts and the black list; a player stands in one of them at most.
class ZelkFriends : public Systems::ZelkModule {
public:
    explicit ZelkFriends(Systems::ZelkLink& link);
    ~ZelkFriends() override;
    static const ZelkFriends* Of(const Systems::ZelkLink& link);    // null when it has none
    using FriendInfo = Protocol::Game::FriendInfo;

    static constexpr uint32_t NoGid = 0xFFFFFFFF, OfflineTextId = 8680;
    static constexpr int32_t TianYanItem = 660506;    // tells where an enemy is
    static constexpr uint16_t ErrOffline = 3, ErrClosed = 4, ErrRefused = 5;

    std::array<std::vector<FriendInfo>, Protocol::Game::FriendListType::Count> Lists;
    std::vector<FriendInfo> Requests;    // not answered yet, the oldest first
    int32_t ListsReceived = 0;
    bool RejectRequests = false;

    // The last search by name.
    bool LookupFound = false;
    uint32_t LookupGid = NoGid;
    uint8_t LookupProfession = 0, LookupLevel = 0;
    std::string LookupName;

    /// A deployment may know which scenes are copies of dungeons; by itself the client takes none for one.
    static inline std::function<bool(int32_t scene)> IsCloneScene = [](int32_t) { return false; };

    const std::vector<FriendInfo>& FriendList() const { return Lists[Protocol::Game::FriendListType::Friend]; }
    std::vector<FriendInfo> OnlineFriends() const;
    const FriendInfo* Find(uint32_t gid, uint8_t type) const;
    const FriendInfo* FindByName(std::string_view name, uint8_t type) const;
    bool IsFriend(std::string_view name) const { return FindByName(name, Protocol::Game::FriendListType::Friend); }

    Base::Event<uint8_t> ListChanged;
    Base::Event<const FriendInfo&> RequestReceived;
    Base::Event<const FriendInfo&, uint8_t> Added;
    Base::Event<uint16_t, const std::string&, const FriendInfo&> AddFailed;
    Base::Event<uint32_t, const std::string&, bool> OnlineChanged;
    Base::Event<uint8_t, uint32_t> Removed;
    Base::Event<const std::string&> PlayerNotOnline;
    Base::Event<> LookupResult;
    Base::Event<const std::string&, int32_t, int32_t, int32_t> EnemyPosShown;    // name, scene, x and z

    // Requests (ZelkFriends.Requests.cpp).
    Base::Refusal AddByName(std::string_view name, uint8_t type);
    Base::Refusal AddById(uint32_t gid, uint8_t type, std::optional<std::string_view> shownName = {});
    bool AutoContact(uint32_t gid);    // makes the partner of a whisper a contact
    bool Lookup(const std::string& name);
    bool SendLookupRequest(std::optional<std::string_view> shownName = {});
    Base::Refusal Answer(const FriendInfo& request, bool accept, bool mutual, uint8_t type);
    Base::Refusal Delete(uint32_t gid, uint8_t type);    // the entry stays until the server has removed it
    void SetAcceptRequests(bool on);
    bool FindEnemyPos(uint32_t gid, uint32_t crid, std::string_view name);

    static Engine::Ui::Markup RequestText(std::string_view name);
    // As the game has them, with their codes.
    static std::string LookupProfessionText(uint8_t profession);
    static std::string LookupLevelText(uint8_t level);
    static std::string OfflineText(std::string_view name);
    static uint32_t ErrorTextId(uint16_t code);
    static std::string ErrorText(uint16_t code, std::string_view name);
    static std::string AddedText(uint8_t type, std::string_view name);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;

    void Notice(UI::ZelkUiNotify::Kind kind, uint32_t id, std::string_view row,
                std::initializer_list<Base::FormatValue> values = {}) const;
    bool IsRepeat(uint8_t type, std::string key);    // else it becomes the last attempt
    bool CanAdd(uint8_t type, std::string key, bool isSelf, const FriendInfo* asFriend, const FriendInfo* asBlack);
    void Upsert(uint8_t type, const FriendInfo& entry);

    void OnList(const Message& m);
    void OnAddReply(const Message& m);
    void OnRequest(const Message& m);
    void OnRemoved(const Message& m);
    void OnOnline(const Message& m);
    void OnLevel(const Message& m);
    void OnNotOnline(const Message& m);
    void OnLookup(const Message& m);
    void OnEnemyPos(const Message& m);

    struct {
        uint8_t type = 255;
        std::string key;
        double at = -99;
    } _lastAdd;
    uint32_t _soughtGid = NoGid;
    std::string _soughtName;
    struct Asked {
        std::string Name;
        double At;
    };
    std::deque<Asked> _lookups;    // without an answer yet, which doesn't say a name
};

}
