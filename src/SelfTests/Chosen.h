#pragma once

#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "SelfTests/Scenario.h"

#include <algorithm>

namespace Zelk::SelfTests {

/// Which parts are played: those that the argument's list names, or all without one. A name that no part has fails the run.
///
///     const Chosen plays(*this, "-zelkJ76Parts", {"arena", "takas"});
///     if (plays("arena"))
///         co_await Arena();
class Chosen {
public:
    Chosen(Scenario& by, std::string_view argument, const std::vector<std::string_view>& parts)
        : _list(Engine::Application::Argument(argument, ""))
    {
        for (const std::string_view name : Base::Split(_list, ','))
            if (!_list.empty() && !std::ranges::count(parts, name))
                by.Fail(Base::Format("{0}: bilinmeyen bölüm '{1}'", argument, name));
    }
    bool operator()(std::string_view part) const
    {
        return _list.empty() || std::ranges::count(Base::Split(_list, ','), part) > 0;
    }

private:
    std::string _list;
};

}
