#include "Net/ZelkLoginPolicy.h"

#include "Base/Program.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Net/ZelkLaunchHandoff.h"

#include <algorithm>

namespace Zelk::Net::ZelkLoginPolicy {

namespace {

constexpr bool IsEditor = false;
/// They log in by the form.
constexpr const char* FormTests[] = {"-zelkBuildTest", "-zelkMapSweep",      "-zelkM2Test",
                                     "-zelkKuralTest", "-zelkQuestPathTest", "-zelkW5Demo"};

const Base::Switch devLogin(DevLoginArg, "counts as a developer's start, as most switches do");
const Base::Switch asPlayer(PlayerSimArg, "as a player who must begin at the launcher sees it");
const Base::Switch mobileLogin(MobileLoginArg, "logs in by name: the usual way");

template <typename List>
bool Has(const List& list, std::string_view name)
{
    return std::find(list.begin(), list.end(), name) != list.end();
}

}

ZelkLoginGate Current()
{
    return Decide(ZelkLaunchHandoff::Started(), IsEditor, Base::Program::Arguments(), Base::Program::Environment);
}

std::string CurrentDescription() { return Describe(Current(), IsEditor, Base::Program::Arguments(), Base::Program::Environment); }

ZelkLoginGate Decide(bool keyStarted, bool, const Arguments& args, const Environment& env)
{
    if (keyStarted)
        return ZelkLoginGate::Key;
    if (Has(args, PlayerSimArg))
        return ZelkLoginGate::LauncherOnly;
    if (std::ranges::any_of(FormTests, [&](const char* test) { return Has(args, test); }) && IsDeveloperStart(args, env))
        return ZelkLoginGate::Developer;
    return ZelkLoginGate::Mobile;
}

bool IsDeveloperStart(const Arguments& args, const Environment& env) { return DeveloperReason(args, env).has_value(); }

std::optional<std::string> DeveloperReason(const Arguments& args, const Environment& env)
{
    for (const std::string& arg : args)
        if (arg.starts_with("-zelk") && !Has(PlayerArgs, arg))
            return arg.substr(0, arg.find('='));
    for (const char* const name : DevEnv)
        if (!Base::IsBlank(env(name).value_or("")))
            return name;
    return std::nullopt;
}

std::string Describe(ZelkLoginGate gate, bool isEditor, const Arguments& args, const Environment& env)
{
    const std::string decision = "J59 giriş kararı: ";
    switch (gate) {
    case ZelkLoginGate::Key: return decision + "launcher anahtarı";
    case ZelkLoginGate::Mobile: return decision + "mobil giriş (launcher uç noktası)";
    case ZelkLoginGate::LauncherOnly:
        return decision
               + (Has(args, PlayerSimArg) ? "yalnız launcher (-zelkOyuncuKip)"
                                          : "yalnız launcher (anahtar yok, geliştirici bayrağı yok)");
    case ZelkLoginGate::Developer:
        return decision + "geliştirici (" + (isEditor ? "editör" : DeveloperReason(args, env).value_or("")) + ")";
    }
    return decision;
}

}
