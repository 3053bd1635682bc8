#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <exception>
#include <typeinfo>

/// Counts the windows that could not be built, so that nobody tries for ever.
namespace Zelk::UI::ZelkW5BuildGuard {

constexpr int32_t MaxTries = 3;

int32_t Fails(const std::type_info& t);
bool GaveUp(const std::type_info& t);
void Failed(const std::type_info& t, const Ref<Engine::Component>& z,
            const std::exception_ptr& e);    // and destroys what there is of it
void GiveUp(const std::type_info& t);        // there is nothing to build it with
void ResetForTest();

}
