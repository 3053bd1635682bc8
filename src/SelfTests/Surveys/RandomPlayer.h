#pragma once

#include "Base/Random.h"
#include "Engine/Ui/Box.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "SelfTests/Hands.h"
#include "SelfTests/LogWatch.h"
#include "SelfTests/Scenario.h"

#include <map>
#include <set>

namespace Zelk::SelfTests {

class OtherPlayer;

/// Plays like somebody who presses anything, anywhere, for hours: buttons, keys, the world, the log-in. A game master's commands
/// bring him about, and "-zelkKaba" a neighbour who asks, whispers and strikes without manners. What he does follows from
/// -zelkTohum alone. Whatever goes wrong is told with what he did last.
class RandomPlayer final : public Scenario {
public:
    static constexpr std::string_view Tag = "[ZELK-RASTGELE]";

    void Update() override;

private:
    using Control = Engine::Ref<Engine::Ui::Box>;

    Routine Steps() override;
    Routine PlayOnce();
    Routine ComeBack();    // into the world, wherever he stands
    Routine UseInterface();
    Routine UseWorld();
    Routine UseKeys();
    Routine Command();
    void Disturb();    // what the neighbour does

    Control AnyControl();    // unset: none that a pointer reaches
    template <typename T>
    Control AnyOf();
    Vec2 AnyPlace();
    Hands::Gesture Touch(const Hands::Spot& at);
    void Note(std::string text);
    void Judge();    // what has happened since
    void JudgeMemory(bool isFirst);
    void OnTold(const UI::ZelkUiNotify::Entry& notice);

    Base::Random _dice;
    LogWatch _log{std::string(Tag)};
    int32_t _problems = 0;
    std::deque<std::string> _lately;
    std::map<std::string, int32_t> _told;
    std::map<std::string, std::set<std::string>> _used;    // controls, by their window
    double _awaySince = 0, _memoryAfterAnHour = 0;
    std::unique_ptr<OtherPlayer> _neighbour;
    Base::Subscription _quitGuard;
};

}
