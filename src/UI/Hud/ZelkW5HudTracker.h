#pragma once

#include "UI/Hud/HudPiece.h"

#include <optional>
#include <string>
#include <utility>

namespace Zelk::UI {

class ZelkQuestTrace;

/// The column of what the player follows: cards of features, quests, activities and the hunt.
class ZelkW5HudTracker : public HudPiece {
public:
    static inline Ref<ZelkW5HudTracker> Instance;
    static constexpr float CardHead = 26, CardGap = 10, MobileTrackerScale = 1.3f;
    static constexpr const char* LegacyNoQuest = "<color=#999>Süren görev yok</color>";

    /// A feature's card: a child of HudPlaces::TrackerRect(). One that is gone is passed over.
    struct Card {
        Ref<Box> Rect;
        std::function<float()> Height;    // 0 or less hides it
    };
    static inline std::vector<Card> TopCards, ActivityCards;    // above the quests; below the heading of activities
    static inline bool ActivityTrackOn = true;
    static bool QuestTraceOn();

    Ref<Box> BuildTracker();
    void Stack();
    float TrackerRoom() const;
    float RoomOverChat(bool hunts) const;    // on phones, without a team
    void MobileTrackerScroll(float dy);
    void MobileTrackerChatSync();    // the chat or the menu has been opened or closed
    std::string PillText() const;
    static std::string CFormat(std::string_view format, std::initializer_list<int64_t> args);    // only "%d"

    // For tests.
    bool QuestTraceAdopted = false;
    Ref<Image> TrackerShadeImage;
    bool PillShown() const;
    std::string PillLabel() const;
    bool QuestSectionShown() const;
    float MobileTrackerHeightShown() const;
    float MobileTraceCap() const { return _mTraceRoom < _mTraceContent ? _mTraceRoom : -1; }    // -1: nothing is cut off

private:
    static constexpr float LeastRoom = 112, MostRoom = 360, AroundTrace = 30, LeastTrace = 20;

    void AdoptQuestTrace();
    void BuildPill();
    void EndAboveMenu();
    std::optional<float> DownToMenu() const;
    float TraceHeight();
    bool UpdatePill();
    void MobileTrackerFit(float height);
    void ShiftTracker(float to);

    Ref<Box> _tracker, _questSec, _actSec, _pill;
    Ref<ZelkQuestTrace> _traceComp;
    Ref<Label> _trace, _pillText;
    std::vector<std::pair<Ref<Box>, float>> _stack, _stackWas;    // with their heights
    std::string _traceTxt;                                        // that was measured last, at this width
    float _traceW = -1, _traceWanted = 0, _traceFull = 0;
    float _roomWas = -1;
    float _mTraceContent = 0, _mTraceRoom = 0, _mTraceScroll = 0, _mTraceApplied = 0;
};

}
