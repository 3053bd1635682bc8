/*
 * Holds the state and rules of automatic potion drinking, with one Side for life and one for mana.
 * Check and Pick are static and work from their arguments alone, so the decision can be tried
 * without a running game.
 */
#pragma once

#include "Features/Items/ZelkItem.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// Drinks potions when life or mana fall to a mark on their bars, hunt or no hunt. A right click on a bar moves its mark.
class ZelkW5AutoCure : public Engine::Component {
public:
    static constexpr float DefaultThreshold = 0.5f, UseGap = 3, ForceEvery = 2, WarnGap = 10;
    // Both ends of the item range are included.
    static constexpr int32_t PotionFirst = 411000, PotionLast = 412999, EffectHp = 6, EffectMp = 2;
    static constexpr uint32_t NoUsablePotionText = 10926;
    static constexpr const char *HideHpKey = "ui_HideAttrHPData", *HideMpKey = "ui_HideAttrMPData";

    // Go is the one result that lets Cure continue; the others name what stopped it.
    enum class Gate : int32_t { Go, Gap, NotReady, Dead, Window, Above, NoData };
    struct CureItem {
        Items::ItemPtr item;
        int32_t needLevel;
        float value;
        bool bound;
    };

    static inline Ref<ZelkW5AutoCure> Instance;
    static Ref<ZelkW5AutoCure> Attach(Node& host, const Ref<ZelkGameUi>& ui, const Ref<Box>& hpBar, const Ref<Box>& mpBar,
                                      const std::shared_ptr<Sprite>& hpMark, const std::shared_ptr<Sprite>& mpMark);

    static Gate Check(double now, double lastUse, bool ready, bool dead, bool windowOpen, float current, float maximum,
                      float threshold);
    static Items::ItemPtr Pick(std::vector<CureItem> potions,
                               int32_t level);    // the strongest that the level allows; null: none
    static bool NumbersHidden(bool hp);
    static void ToggleNumbers(bool hp);

    // Shares from 0 to 1, not percentages. SetThreshold clamps them and can save them.
    float HpThreshold = DefaultThreshold, MpThreshold = DefaultThreshold;
    int32_t HpUses = 0, MpUses = 0, Warnings = 0;

    void SetThreshold(bool hp, float fraction, bool save);
    void Update() override;

private:
    class RightClick;
    struct Side {
        Ref<Box> Bar, Marker;
        // Far enough back that neither gap holds up the first potion or warning: at clock 0 the
        // distance is 100, against 3 and 10.
        double LastUse = -100, LastWarning = -100;
        // A value that life and mana don't normally have, so the first reading counts as a change.
        float Seen = -2;
    };

    Side MakeSide(bool hp, const Ref<Box>& bar, const std::shared_ptr<Sprite>& mark);
    // For a character named Hero the life key is zelk.otoiksir.Hero.hp.
    std::string KeyOf(bool hp) const { return "zelk.otoiksir." + _loadedFor + (hp ? ".hp" : ".mp"); }
    void Load(const std::string& name);
    void PlaceMarkers();
    void Cure(bool hp, double now);

    Ref<ZelkGameUi> _ui;
    Side _hp, _mp;
    double _nextForced = 0;
    std::string _loadedFor;    // the character; empty outside the world
};

}
