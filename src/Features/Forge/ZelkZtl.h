#pragma once

#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkModule.h"

#include <string>

namespace Zelk::Ztl {

/// Forge refine, compound and decompose. Only its pages stand here; the rest is not built yet.
class ZelkZtl : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    Base::Event<int32_t> WindowRequested;    // the page

    static inline std::string& ClientRoot = Game::ZelkClientData::Root;

    /// The page of the crafting window that a server script opens by this panel; none for other panels.
    static std::optional<int32_t> PageOfPanel(int32_t panel)
    {
        switch (panel) {
        case 8: return 3;
        case 13: return 5;
        case 16: return 2;
        case 19: return 4;
        case 60: return 1;
        case 65: return 0;
        case 76: return -1;
        default: return std::nullopt;
        }
    }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
