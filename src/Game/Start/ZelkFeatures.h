#pragma once

/// Parts of the game that are off unless this start asks for them. Decided once.
namespace Zelk::Game::ZelkFeatures {

bool Kindred();    // families
void SetKindred(bool on);
bool Read(const char* arg, const char* env);    // whether the switch is given, or the variable says "1" or "true"

}
