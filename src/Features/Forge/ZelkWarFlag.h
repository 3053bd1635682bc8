#pragma once

#include "Features/Trade/ZelkEcoItems.h"
#include "GameData/Items/ItemRanges.h"

namespace Zelk::Ztl {

/// What one training has rolled.
struct ZelkWarFlagResult {
    static constexpr size_t Attributes = 5;

    std::array<int32_t, Attributes> EffectIds = {}, Values = {};
    float Score = 0;
    uint16_t Code = 0;    // goes back to the server with the wish to keep it
};

/// Training a war inscription: each time the server rolls new values, and the player may keep them.
class ZelkWarFlag : public Systems::ZelkModule {
public:
    explicit ZelkWarFlag(Systems::ZelkLink& link);

    static constexpr int32_t Panel = 87, FlagFirst = GameData::Items::ItemRanges::WarFlag.First,
                             FlagLast = GameData::Items::ItemRanges::WarFlag.Last;
    static constexpr uint16_t CloseDlgId = 29;
    static constexpr uint32_t SwitchOffText = 6513, NoItemText = 90506, NotFlagText = 90507, MaxLevelText = 90514;

    Economy::ZelkEcoItems& Items;
    std::optional<ZelkWarFlagResult> Last;
    int32_t TodayCount = -1, MaxScore = -1;    // trainings, and the best score of all; -1: not told yet
    Base::Event<> WindowRequested, Saved;
    Base::Event<int32_t, const ZelkWarFlagResult&> Trained;    // with the kind of result
    Base::Event<int32_t, int32_t> MaxScoreChanged;             // kind, score

    static int32_t MaxLevel();
    static bool IsFlag(const Economy::ItemPtr& item) { return item && item->ExcelId >= FlagFirst && item->ExcelId <= FlagLast; }
    static bool SaveShownAfter(int32_t kind, float newScore, float currentScore);
    static std::optional<ZelkWarFlagResult> Parse(std::string_view payload);
    Economy::ItemPtr SlotItem() const { return Items.At(Panel, 0, 0); }

    // What is refused is told to the player.
    bool Opening();
    bool Feed(bool autoCancel, bool honour);
    bool Save();
    void Closed();

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    bool Warn(uint32_t text) const;    // gives false
    bool HasFlag() const;
    void OnAnswer(const Protocol::Game::SPackMessage& m);
};

}
