#pragma once

#include "Base/Regex.h"
#include "Engine/Ui/Text/Markup.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Quests {

struct ZelkQuest;

/// Turns the codes in the texts of quests into what the windows show. A code whose numbers can't be read stays as it stands.
class ZelkQuestText {
public:
    static constexpr int32_t LinkTypeMonster = 1, TreasureQuestId = 8058, TreasureSpadeId = 441001;
    static constexpr const char* LinkColor = "#00FF99";

    struct Link {
        int32_t Scene = 0;
        float X = 0;
        float Z = 0;
        uint32_t Npc = 0;    // the text id of its name; 0: none
        int32_t Type = -1;
    };
    struct Spot {
        int32_t Scene, X, Z;
    };
    using SceneNames = std::function<std::string(int32_t scene)>;

    static const Base::Regex& Ph();     // &001
    static const Base::Regex& Npc();    // &NPC12&END
    static const Base::Regex& Col();    // &2255128000 and &199
    static const Base::Regex& Loc();    // &<0001(scene,x,z[,type])&>
    static const Base::Regex& BrokenSep();
    static const Base::Regex& BrokenSepAfterLink();
    static const Base::Regex& Blanks();
    static const Base::Regex& CountInBag();    // $CI500?

    static std::optional<Spot> BagTreasureSpot();
    static inline std::function<std::string()> PlayerName;
    static inline std::function<int32_t(int32_t itemId)> BagCount;
    static inline std::function<std::optional<Spot>()> TreasureSpot = BagTreasureSpot;

    static std::vector<std::string> SplitSteps(std::string_view cue);    // one at least
    static std::string RepairSteps(std::string_view cue);

    // The quest may be null.
    static std::string Format(std::string_view text, const ZelkQuest* quest);
    /// Each position becomes a link "L0", "L1" ..., numbered by its place in `links`.
    static Engine::Ui::Markup FormatLinked(std::string_view text, const ZelkQuest* quest, std::vector<Link>& links,
                                           const SceneNames& sceneName);
    static std::string Plain(std::string_view text, const ZelkQuest* quest);
    static std::string Specials(std::string_view text);
    static std::string Treasure(std::string_view text, const ZelkQuest* quest);
    static std::string RemoveExtendText(std::string_view text);

    static Engine::Ui::Markup PosTip(std::string_view sceneName, std::string_view x, std::string_view z);
    static std::string Tx(uint32_t id, std::string_view otherwise);

    static std::optional<Link> ReadPosition(const Base::Regex::Match& code);    // a match of Loc; the link has no NPC yet
    static std::optional<uint32_t> FirstNpc(std::string_view text);
};

}
