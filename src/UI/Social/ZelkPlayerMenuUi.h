#pragma once

#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>

namespace Zelk::Game {
class ZelkAvatar;
}

namespace Zelk::UI {

/// The legacy menu of another player. The newer one uses its actions without showing it: SetTarget, an action, Close.
class ZelkPlayerMenuUi : public Engine::Component {
public:
    static Ref<ZelkPlayerMenuUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);

    Ref<Box> Win;
    std::vector<Ref<Button>> Buttons;
    uint32_t TargetCrid = 0;
    std::string TargetName, LastAction;

    static bool TakenByCursor(const Ref<ZelkGameClient>& client, Game::ZelkAvatar& other);    // that waits for a player
    bool OnPlayerTap(Game::ZelkAvatar& other, Vec2 screen);
    void ShowFor(uint32_t crid, std::string name, float x, float y);
    void SetTarget(uint32_t crid, std::string name);
    void Close();
    bool Open() const;
    uint32_t TargetGlobalId() const;    // 0: unknown

    void InviteTeam();
    void RequestTrade();
    void Whisper();
    void AddFriend();
    void InviteGuild();
    static bool ChatRefused();    // in this scene; the player is told

    void Update() override;

private:
    void Add(std::string_view caption, void (ZelkPlayerMenuUi::*action)());
    bool Barred(uint32_t textId, const char* action);
    void Done(const char* action, const Base::Refusal& refusal);

    Ref<ZelkGameClient> _client;
    Ref<Label> _title;
};

}
