#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Game {
class ZelkPk;
}
namespace Zelk::Repute {
class ZelkRepute;
}
namespace Zelk::Social {
class ZelkGuild;
class ZelkMail;
class ZelkTeam;
}
namespace Zelk::World {
class ZelkAutoPath;
}

namespace Zelk::UI {

/// Tells what happens to the player without a click of his, and what no window shows him: a journey that ends on the way, points
/// that come and go, an answer that somebody else gives.
class Tidings : public Engine::Component {
public:
    Tidings();
    void Update() override;

private:
    using Heard = std::vector<Base::Subscription>;
    Heard Hear(World::ZelkAutoPath& path);
    Base::Subscription Hear(Game::ZelkPk& pk);
    Heard Hear(Social::ZelkMail& mail);
    Heard Hear(Social::ZelkGuild& guild);

    void OnCrime(float points, int32_t tier, bool isNews);
    void OnLetters(const Social::ZelkMail& mail);
    void OnMate(bool online, const std::string& name) const;

    ZelkW5Follower<World::ZelkAutoPath> _path;
    ZelkW5Follower<Social::ZelkMail> _mail;
    ZelkW5Follower<Repute::ZelkRepute> _repute;
    ZelkW5Follower<Social::ZelkGuild> _guild;
    ZelkW5Follower<Social::ZelkTeam> _team;
    ZelkW5Follower<Game::ZelkPk> _pk;
    bool _isTravelling = false, _isNearlyFull = false;
    int32_t _crimeTier = 0, _crimeUpdates = 0;
};

}
