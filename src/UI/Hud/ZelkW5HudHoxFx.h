#pragma once

#include <set>
#include <string>

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Quests {
class ZelkQuestCue;
}

namespace Zelk::Skills {
class ZelkSkillBar;
class ZelkSkills;
}

namespace Zelk::UI {

class ZelkW5UiHox;

/// Sparks around the buttons of the menu behind which something new waits.
class ZelkW5HudHoxFx : public Engine::Component {
public:
    static constexpr int32_t FirstUseSkillFlag = 27, FirstOpenBagFlag = 29;

    static inline Ref<ZelkW5HudHoxFx> Instance;
    static void Boot();
    ZelkW5HudHoxFx();

    void OnTaskCue(int32_t activeTaskNum);    // how many quests the player could take
    void OnNewSkill() { _skillOn = true; }
    void OnAssigned(int32_t index);    // of the skill bar

    static Ref<Box> Button(std::string_view name);
    static Ref<Box> FirstSlot();

    Ref<ZelkW5UiHox> SkillIcon, RoleIcon, TaskIcon, BagIcon, FirstSkill;
    bool TaskIconOn = false;

    void Update() override;

private:
    void Show(Ref<ZelkW5UiHox>& effect, std::string_view button, bool on);
    void ListenToSkillsButton();

    ZelkW5Follower<Skills::ZelkSkills> _skills;
    ZelkW5Follower<Skills::ZelkSkillBar> _bar;
    ZelkW5Follower<Quests::ZelkQuestCue> _cue;
    Base::Subscription _skillsClicked;    // ends with its button
    bool _skillOn = false;
    int32_t _toldTasks = 0;
    std::set<std::string, std::less<>> _warned;
};

}
