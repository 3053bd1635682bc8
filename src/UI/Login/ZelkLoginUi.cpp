#include "UI/Login/ZelkLoginUi.h"

#include "Engine/Core/Application.h"

#include <algorithm>

namespace Zelk::UI {

std::string ZelkLoginUi::ClassName(int32_t profession)
{
    switch (profession) {
    case 0:
    case 8: return "Dövüşçü";
    case 1:
    case 9: return "Muhafız";
    case 2:
    case 10: return "Şifacı";
    case 4:
    case 12: return "Gök Büyücüsü";
    case 5:
    case 13: return "Kızıl Büyücü";
    default: return "Meslek " + std::to_string(profession);
    }
}

bool ZelkLoginUi::AutomatedRun()
{
    return Engine::Application::IsBatch() || std::ranges::any_of(Engine::Application::Arguments(), [](std::string_view argument) {
               return argument == "-zelkMapSweep" || argument == "-zelkUser"
                      || (argument.starts_with("-zelk") && argument.ends_with("Test"));
           });
}

}
