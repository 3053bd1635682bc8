#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Contest {
class ZelkSiege;
}

/// The words and pictures of sieges. A picture that is missing is null.
namespace Zelk::UI::SiegeTexts {

using Picture = std::shared_ptr<Sprite>;

std::string T(std::string_view key);                                                    // below "W5.TALVOR.KUS."
Picture Pe(int32_t file, std::string_view name, float x, float y, float w, float h);    // of a legacy sheet

Picture Ground();
Picture Defend();
Picture Battle();
Picture CityMap(int32_t scene);
Picture King(uint32_t profession);
Picture TypeIcon(int32_t type);

// Of a city, also when the module is missing or hasn't heard of it.
Markup Owner(const Contest::ZelkSiege* siege, int32_t scene);
std::string_view BattleWord(const Contest::ZelkSiege* siege, int32_t scene);

}
