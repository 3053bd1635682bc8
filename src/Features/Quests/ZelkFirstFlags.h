#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Quests {

/// Which of the 64 hints for beginners this character has seen. The server keeps them; until it has told, none is shown.
class ZelkFirstFlags : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr int32_t FirstTalkToNpc = 19, FindPathFlag = 28, OpenBagFlag = 29;
    static constexpr uint32_t FilmTalkTipText = 66962;

    std::optional<uint64_t> Flags;
    Base::Event<int32_t> Taken;
    Base::Event<> ChatGuideRequested;

    bool Has(int32_t flag) const { return Flags && (*Flags & Bit(flag)); }
    bool TakeFirst(int32_t flag);    // true: this is the first time
    std::optional<std::string> TakeFilmTalkTip();

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override { Flags.reset(); }

private:
    static uint64_t Bit(int32_t flag) { return uint64_t(1) << (flag & 63); }
};

}
