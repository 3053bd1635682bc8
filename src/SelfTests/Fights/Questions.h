#pragma once

#include "Engine/Core/Routine.h"

#include <string>
#include <vector>

/// The question before the player, if any. He answers it with a click.
namespace Zelk::SelfTests::Questions {

std::string Asked();                 // in one line; empty: there is none
bool HasOneButton();                 // it only tells something
Engine::Routine Answer(bool yes);    // where there is only one button, that one

std::string Wording(uint32_t id, const std::vector<std::string>& arguments = {});    // of a game text, in one line, too
int32_t ReliveItem();                                                                // a kind that brings the dead back

}
