#pragma once

#include "Features/Items/ZelkItemTipData.h"

namespace Zelk::Items {

/// The effects that a kind of item has, as numbers and as lines of a tooltip. The tables are read on first use.
class ZelkItemBaseEffects {
public:
    struct Eff {
        int32_t Id = 0;
        bool Range = false;    // from Value to Upper
        double Value = 0, Upper = 0;
    };

    /// How an effect is written.
    struct TipColumns {
        enum : int32_t { Factor = 1, Percent = 4 };
        int32_t TailText = -1, NameText = -1;
        int32_t Form = 0;
        int32_t NoSign = 0;
        int32_t ShowsValue = 0;    // when it is 1
    };

    /// An effect that a group may give, and how strong.
    struct Limits {
        int32_t EffectId = -1, Low = -1, High = -1;
    };

    static inline std::string DirOverride;
    static std::string Source();                    // what was read
    static void Preload(const std::string& dir);    // on any thread
    static void Load();
    static void Reset();

    static void BaleLimits(int32_t baleId, int32_t effectId, bool& bale, bool& found, int32_t& lo, int32_t& hi);
    static std::vector<Limits> BaleEffects(int32_t baleId);

    static std::optional<TipColumns> TipRow(int32_t effectId);
    static std::optional<std::pair<int32_t, int32_t>> Tip(int32_t effectId);    // the text of its name, and its form
    static bool HasTip(int32_t effectId) { return TipRow(effectId).has_value(); }
    static std::string PrefixText(int32_t effectId);
    static std::optional<float> Param1(int32_t effectId);
    static std::optional<std::array<float, 5>> BasePara(int32_t effectId);
    static int32_t SubFormula(int32_t effectId);
    static bool IsMulti(int32_t effectId);    // its values are not rounded
    static int32_t EffectType(int32_t effectId);

    static Eff Value(Eff& e, int32_t lv, int32_t max, int32_t star);
    static Eff FromLevel(int32_t effectId, int32_t level);
    static std::optional<Eff> DefSlot(const ZelkItemTipRow* row, int32_t i);
    static std::vector<Eff> Of(const ZelkItemTipRow* row);
    static std::string Text(const Eff& e, std::string_view head = {});    // a game text; empty for an effect that has none
};

}
