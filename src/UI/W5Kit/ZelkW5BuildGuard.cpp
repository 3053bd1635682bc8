/*
 * Counts failed builds for each window type: Failed logs, raises the count and dismisses the
 * half-built node, and GaveUp turns true once three tries have failed.
 */
#include "UI/W5Kit/ZelkW5BuildGuard.h"

#include "Base/Log.h"
#include "Base/TypeName.h"
#include "Engine/Core/Node.h"

#include <map>
#include <typeindex>

namespace Zelk::UI::ZelkW5BuildGuard {

namespace {
std::map<std::type_index, int32_t> fails;
}

int32_t Fails(const std::type_info& t)
{
    const auto known = fails.find(t);
    return known == fails.end() ? 0 : known->second;
}

bool GaveUp(const std::type_info& t) { return Fails(t) >= MaxTries; }

void Failed(const std::type_info& t, const Ref<Engine::Component>& z, const std::exception_ptr& e)
{
    const std::string_view name = Base::TypeName(t);
    Base::Log::Exception(name, e);
    Base::Log::Warning("[W5] {0} kurulamadı ({1}/{2}) → yarım pencere atıldı", name, ++fails[t], MaxTries);
    if (z)
        z->MyNode().Dismiss();
}

// Jumps straight to the limit, so GaveUp answers true without a single failed try.
void GiveUp(const std::type_info& t) { fails[t] = MaxTries; }
void ResetForTest() { fails.clear(); }

}
