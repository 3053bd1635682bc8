/*
 * Declares the beginner's guide balloons together with the state that links one to the next.
 * Events set StartFindPathTip, SecondFindPath and ChatStep, and Update acts on them or clears them
 * when the client leaves the world. The public state and the hooks let a test drive the sequence
 * without a real level or clock.
 */
#pragma once

#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"

#include <array>

namespace Zelk::Quests {
class ZelkFirstFlags;
struct ZelkQuest;
class ZelkQuests;
}

namespace Zelk::UI {

class ZelkQuestTrace;

/// The balloons that show a beginner the tracker, its links, the bag and the chat.
class ZelkW5FirstGuides : public ZelkW5Feature<ZelkW5FirstGuides> {
public:
    static constexpr uint32_t FindPathText = 66963, BagText = 66964, TaskTipText = 73763;
    static constexpr uint32_t Chat1Text = 67076, Chat2Text = 67077, Chat3Text = 67078, Chat4Text = 67079;
    static constexpr int32_t DataFindPath = 28, DataBag = 29, DataTaskTip = 219;
    static constexpr int32_t DataChat1 = 138721, DataChat2 = 138722, DataChat3 = 138723, DataChat4 = 138724;
    // Lowest level that gets the tracker tip; level 4 itself does.
    static constexpr int32_t TaskTipLevel = 4;
    static constexpr float TaskTipSeconds = 4, ChatKeepSeconds = 10, TaskHead = 26;
    static constexpr auto PathDir = ZelkW5GuideBalloon::Dir::LeftOf;

    // Tests put their own.
    static inline std::function<int32_t()> LevelHook;
    // Seconds, as the tip and chat times are compared with TaskTipSeconds and ChatKeepSeconds.
    static inline std::function<double()> ClockHook;

    ZelkW5FirstGuides();
    void Build() override;

    bool StartFindPathTip = false;    // the next change of a quest shows the way to its link
    bool SecondFindPath = false;      // a click on that link leads on to the bag
    int32_t ChatStep = 0;             // 0: off
    // Quest that last got the tracker tip; -1 for none.
    int32_t LastTipTask = -1;
    // Lies on the first line of the tracker's link, as a child of its text.
    Ref<Box> LinkAnchor;

    void OnQuest(const std::shared_ptr<Quests::ZelkQuest>& quest);
    void OnStep(const std::shared_ptr<Quests::ZelkQuest>& quest, int32_t) { OnQuest(quest); }
    void OnTaken(int32_t flag);
    void OnTraceClick(int32_t questId);
    void TaskCue(int32_t questId);
    void ShowFindPathFromViewMode();
    void StartChatGuide();

    bool TaskTipShown() const;
    bool PathShown() const;
    static Ref<Box> Tracker();
    static Ref<Box> ChannelButton();
    static Ref<Box> WorldItem();
    static Ref<Box> SendButton();

    void Enable() override;
    void Disable() override;
    void Update() override;

private:
    static Ref<ZelkQuestTrace> Trace();
    Ref<Box> TaskTipAnchor();
    // False if there is no visible link; the anchor then stays where it was.
    bool PlaceLinkAnchor();
    void ShowFindPath();
    void StepChatGuide();
    void HookChatButtons();

    ZelkW5Follower<Quests::ZelkQuests> _quests;
    ZelkW5Follower<Quests::ZelkFirstFlags> _flags;
    Ref<Box> _tipAnchor, _corner;
    // _tipAt and _chatKeep come from the hookable clock, _hookRetry from the engine's.
    double _tipAt = -1, _chatKeep = 0, _hookRetry = 0;
    // What the previous check saw, so that only changes count.
    bool _wasTyping = false, _wasBag = false, _choosesChannel = false;
    std::array<Ref<Button>, 4> _hooked;
};

}
