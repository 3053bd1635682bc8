#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::KeJu {

/// Quiz exam. Not built yet.
class ZelkKeJu : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static std::optional<std::string> TryQuestionText(uint32_t) { return std::nullopt; }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
