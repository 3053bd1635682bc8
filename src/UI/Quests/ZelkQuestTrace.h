#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <optional>

namespace Zelk::Quests {
class ZelkDailyTask;
struct ZelkQuest;
class ZelkQuests;
}

namespace Zelk::UI {

/// The tracker of the HUD: each followed quest with its present step. A click on a step leads to its goal.
class ZelkQuestTrace : public Engine::Component,
                       public Engine::Ui::ClickHandler,
                       public Engine::Ui::EnterHandler,
                       public Engine::Ui::ExitHandler,
                       public Engine::Ui::ScrollHandler {
public:
    static constexpr int32_t MaxShowTaskCount = 5;    // the wanted height grows no further
    static constexpr float Pad = 2, Inset = 4, BarW = 6, BarGap = 3;

    static inline Base::Event<int32_t> LinkClicked;    // the quest, whether or not the way was found
    static inline std::optional<Vec2> PointerOverride;

    static Ref<ZelkQuestTrace> Build(const Ref<ZelkUiWindow>& tips);    // unset without its control
    ZelkQuestTrace();

    Ref<Label> Text;
    Ref<ScrollBar> Bar;
    std::function<void()> onClick;    // beside the links
    int32_t ItemCount = 0;
    float Scroll = 0, ContentHeight = 0, FirstItemHeight = 0;
    float LeastHeight = 0;    // the first entry's beside the bar, also while there is none
    int32_t HoverQuest = 0;
    std::string LastGo, TipText;

    void MarkDirty() { _dirty = true; }
    void Tick();    // before heights are read
    void Layout(bool force);
    void Place();

    float ViewHeight() const;
    float WantedHeight() const;
    float FullHeight() const;
    static float ListHeight(int32_t count, float firstItem, float total);

    bool Scrollable() const;
    void OnBar(float value) { ScrollTo(Range() * value); }
    void DragBy(float dy);
    void ScrollTo(float y);

    // The name of a master's circle task gets the count of the day behind it.
    static std::string MasterCount(std::string_view raw, int32_t taskId, std::string_view name, int32_t remain,
                                   int32_t everyDayNum, int32_t shownNum);
    static std::string MasterCountStep(std::string_view step, int32_t taskId, std::string_view name, int32_t remain,
                                       int32_t everyDayNum, int32_t shownNum);

    void LinkTip(int32_t id);    // 0 hides it
    const std::string& Shown() const;
    std::optional<Vec2> LinkPoint(int32_t id) const;

    void Update() override;
    void LateUpdate() override { Layout(false); }
    void Disable() override;
    void PointerClicked(PointerEvent& e) override;
    void PointerEntered(PointerEvent&) override { _inside = true; }
    void PointerLeft(PointerEvent&) override;
    void PointerScrolled(PointerEvent& e) override;

private:
    Box& MyBox() const;
    float TextWidth() const;
    float Range() const { return std::max(0.0f, ContentHeight - ViewHeight()); }
    float FirstHeightAt(float width) const;
    static Markup Entry(const Quests::ZelkQuest& quest, Quests::ZelkDailyTask* circles);
    std::shared_ptr<Quests::ZelkQuest> QuestOfLink(int32_t link) const;
    int32_t NearestRowLink(Vec2 screen) const;
    void Hover();

    ZelkW5Follower<Quests::ZelkQuests> _quests;
    ZelkW5Follower<Quests::ZelkDailyTask> _circles;
    bool _dirty = true, _inside = false;
    Markup _firstItem;
    std::string _laidText;
    Vec2 _laidSize{-1, -1};
    float _room = 0;    // the height that its layout has for it
};

}
