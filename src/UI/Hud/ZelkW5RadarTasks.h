#pragma once

#include <map>
#include <set>

#include "UI/Hud/ZelkW5HudTaskMarks.h"

namespace Zelk::Quests {
struct ZelkQuest;
}

namespace Zelk::UI {

/// Tells the radar where the open steps of the player's quests lead. The player can switch a quest's marks off; that is kept for
/// each character.
class ZelkW5RadarTasks : public Engine::Component {
public:
    using Points = std::vector<ZelkW5HudTaskMarks::ScenePoint>;

    static constexpr size_t MaxTaskNumInRadar = 16;    // points of one quest

    static inline Ref<ZelkW5RadarTasks> Instance;
    static void Boot();

    bool ShowInRadar(int32_t questId) const { return !SavedOff(questId); }
    void SetShowInRadar(int32_t questId, bool on);
    bool SavedOff(int32_t questId) const;
    std::string Key(int32_t questId) const;    // of its preference
    int32_t Inserted() const { return int32_t(_sent.size()); }
    void Sync();

    static std::string InfoText(const Quests::ZelkQuest& quest);
    static bool HasLink(const Quests::ZelkQuest& quest);
    static Points Analyze(std::string_view text, uint8_t done, int32_t playerScene);
    /// Digits up to the first of the `ends`; everything else but a minus is passed over.
    static int32_t ScanNumber(std::string_view text, size_t& index, std::u32string_view ends);

    void Update() override;

private:
    /// What a quest's points were worked out from.
    struct Source {
        int32_t CueId = -1, Scene = -1;
        uint8_t Done = 0;
        bool operator==(const Source&) const = default;
    };

    void Forget();

    Ref<ZelkW5HudTaskMarks> _hud;    // that has been told
    std::string _who;
    std::map<int32_t, Source> _read;
    std::set<int32_t> _sent;    // quests that have or had points
    int32_t _updates = -1, _scene = -1;
    float _next = 0;
};

}
