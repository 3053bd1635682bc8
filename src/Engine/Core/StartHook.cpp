#include "Engine/Core/StartHook.h"

namespace Zelk::Engine {

namespace {

struct Hook {
    std::string_view Name;
    Engine::Wave Wave;
    void (*Run)();
};

std::vector<Hook>& Hooks()
{
    static std::vector<Hook> hooks;
    return hooks;
}

}

StartHook::StartHook(const char* name, Wave wave, void (*run)()) { Hooks().push_back({name, wave, run}); }

void StartHook::Run(Wave wave)
{
    std::vector<Hook> hooks = Hooks();
    std::sort(hooks.begin(), hooks.end(), [](const Hook& a, const Hook& b) { return a.Name < b.Name; });
    for (const Hook& hook : hooks)
        if (hook.Wave == wave)
            Base::Guard::Run(hook.Name, hook.Run);
}

}
