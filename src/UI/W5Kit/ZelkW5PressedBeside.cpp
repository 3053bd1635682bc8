/*
 * Reports a fresh press of mouse button 0 that no piece contains; an empty list lets every such
 * press count.
 */
#include "UI/W5Kit/ZelkW5PressedBeside.h"

#include <algorithm>

#include "Engine/Core/Input.h"

namespace Zelk::UI {

bool PressedBeside(std::initializer_list<Ref<Box>> pieces)
{
    return Engine::Input::MouseDown(0) && std::ranges::none_of(pieces, [](const Ref<Box>& piece) {
               return piece && piece->ContainsScreen(Engine::Input::Mouse(), piece->CanvasCamera());
           });
}

}
