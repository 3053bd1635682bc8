#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Ztl {

/// Boosts that players start for everybody: for a while they raise the rate of success at the forge, or let roses fall.
class ZelkSuccessBoost : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr size_t MaxIcons = 5, InfoSize = 24;
    enum : uint16_t { InfoAll, InfoAdd, InfoDel, InfoCla, InfoClosed };
    static constexpr uint32_t ClosedText = 25289, NameLabel = 21281, LeftLabel = 21282, LeftFormat = 21283, IntroText = 47313,
                              JingShiIntroText = 47314, RoseIntroText = 21284, RoseIntroText2 = 21285;

    enum class BoostKind : int32_t { LingShi, JingShi, Rose };    // soul stones, crystals

    struct Entry {
        uint32_t PlayerId = 0;
        int64_t UseTime = 0;
        std::string Name = {};
        uint32_t LeftAtStart = 0;    // milliseconds
        double StartedAt = 0;

        uint32_t LeftMs(double now = Clock()) const;
        std::string LeftText() const;
    };

    static inline std::function<double()> Clock = &Systems::ZelkLink::Now;
    Base::Event<BoostKind> Changed;

    const std::vector<Entry>& Entries(BoostKind kind);    // those that still run, the longest first
    float SuccessRate(BoostKind kind);                    // the bonus, in percent of a rate

    static bool SwitchOn(BoostKind kind);
    static int32_t Boost(BoostKind kind, int32_t rate);    // by what runs now
    static int32_t Apply(float bonus, int32_t rate);
    static constexpr float StripY(BoostKind kind)
    {
        return kind == BoostKind::LingShi ? 39 : kind == BoostKind::JingShi ? 68 : 10;
    }
    static constexpr uint32_t IntroOf(BoostKind kind)
    {
        return kind == BoostKind::LingShi ? IntroText : kind == BoostKind::JingShi ? JingShiIntroText : RoseIntroText;
    }
    static std::optional<std::vector<Entry>> Read(std::string_view payload);

protected:
    void OnEvent(const Net::NetEvent& e) override;

private:
    bool Take(std::vector<Entry>& list, const Protocol::Game::SPackMessage& m);    // false: it says nothing
    static void Sort(std::vector<Entry>& list);

    std::array<std::vector<Entry>, 3> _lists;
};

}
