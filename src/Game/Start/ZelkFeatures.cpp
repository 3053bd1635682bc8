/*
 * Decides from command-line switches and environment variables which optional parts are on.
 * Kindred keeps its first answer, and SetKindred replaces it.
 */
#include "Game/Start/ZelkFeatures.h"

#include "Base/Program.h"
#include "Base/Switch.h"
#include "Base/Text.h"

namespace Zelk::Game {

namespace {
// Empty until first asked or set; a value set earlier keeps the switches from being read.
std::optional<bool> kindred;
}

const Base::Switch withFamilies("-zelkKindred", "with families: the server must know them");

bool ZelkFeatures::Kindred()
{
    if (!kindred)
        kindred = Read(withFamilies.Name, "Zelk__Features__Kindred") || Base::Program::HasArgument("-zelkKindredTest");
    return *kindred;
}

void ZelkFeatures::SetKindred(bool on) { kindred = on; }

bool ZelkFeatures::Read(const char* arg, const char* env)
{
    const std::string value = Base::Program::Environment(env).value_or("");
    return Base::Program::HasArgument(arg) || value == "1" || Base::EqualsIgnoreCase(value, "true");
}

}
