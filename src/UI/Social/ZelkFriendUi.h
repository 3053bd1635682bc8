#pragma once

#include "Features/Social/ZelkFriends.h"
#include "UI/Kit/AskPanel.h"
#include "UI/Kit/ZelkPickList.h"
#include "UI/Social/RosterPanel.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// The legacy window of friends, enemies and the black list. Under the newer one it still listens to the key and to requests.
class ZelkFriendUi : public ZelkAskingWindow {
public:
    using FriendInfo = Protocol::Game::FriendInfo;

    static Ref<ZelkFriendUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static Social::ZelkFriends* Friends();
    ZelkFriendUi();

    uint8_t Tab = Protocol::Game::FriendListType::Friend;
    uint32_t Selected = 0;
    int32_t RowCount = 0;
    std::string RowsText;    // "Ayla+\n" for who is online
    std::function<void(const FriendInfo&)> SkinRequest;

    void AddName(std::string_view name);
    void SelectGid(uint32_t gid);
    void InviteSelected();
    void DeleteSelected();
    void AnswerPending(bool accept);
    void Redraw();

    void TakeOffSkin() override;
    void Update() override;

private:
    void BuildWindow();
    void BuildAsk();
    void Refresh() override { Redraw(); }
    void ShowTab(uint8_t type);
    void OnRequest(const FriendInfo& request);
    void ShowNextRequest();

    ZelkW5Follower<Social::ZelkFriends> _friends;
    std::optional<FriendInfo> _pending;
    Ref<ZelkPickList> _list;
    std::vector<std::pair<uint8_t, Ref<Button>>> _tabs;
    Ref<Button> _invite, _delete;
    Ref<InputField> _name;
    Ref<Label> _count;
};

/// Who is online comes first; then by name.
std::vector<const Protocol::Game::FriendInfo*> InShownOrder(const std::vector<Protocol::Game::FriendInfo>& list);

}
