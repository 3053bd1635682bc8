#pragma once

namespace Zelk::Engine::Ui {

bool IsSpace(char32_t c);                                 // takes room and shows nothing
bool IsSilent(char32_t c);                                // steers text and has no picture of its own
bool MayBreakBetween(char32_t before, char32_t after);    // whether a new line may begin there

}
