#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>

namespace Zelk::Talvor {
class ZelkTalvorSeason;
}

namespace Zelk::UI {

/// The season's rank list. Not built yet.
class ZelkW5SeasonRankPanel : public Engine::Component {
public:
    static Ref<ZelkW5SeasonRankPanel> Build(const Ref<Box>& /*area*/, float /*w*/, float /*h*/, bool /*wide*/,
                                            std::function<Talvor::ZelkTalvorSeason*()> /*model*/)
    {
        return {};
    }
    void OnShown() {}
};

}
