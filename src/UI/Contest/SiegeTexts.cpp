/*
 * Cuts the siege pictures out of numbered sheets and words the state of a city. The picture
 * functions go through Pe, except TypeIcon, which takes its art from TalvorTexts. The functions
 * about a city look it up with Known, so a missing module or city leads to a default text.
 */
#include "UI/Contest/SiegeTexts.h"

#include "Features/Contest/ZelkSiege.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Season/TalvorTexts.h"

namespace Zelk::UI::SiegeTexts {

using Contest::ZelkSiege;

namespace {

// Indexed by the scene's distance from ZelkSiege::FirstScene, just as ZelkSiege::Keys is, so the
// two orders must agree.
constexpr Vec2 MapAt[] = {{48, 781},  {293, 781}, {293, 536}, {537, 536}, {537, 781},
                          {781, 781}, {781, 537}, {49, 537},  {780, 293}};

const Contest::ZelkSiegeCity* Known(const ZelkSiege* siege, int32_t scene)
{
    // The pointer leads into the module's own map, so it is for immediate use and not for keeping.
    return siege && siege->Cities.contains(scene) ? &siege->Cities.at(scene) : nullptr;
}

}

std::string T(std::string_view key) { return ZelkUiText::T("W5.TALVOR.KUS." + std::string(key)); }

Picture Pe(int32_t file, std::string_view name, float x, float y, float w, float h)
{
    const Picture sprite = ZelkSheets::Cut(file, {x, y, w, h});
    if (sprite)
        sprite->Name = name;
    return sprite;
}

Picture Ground() { return Pe(95, "QX_PowerMap_BG", 3, 459, 686, 516); }

Picture Defend() { return Pe(43, "QX_PowerMap_City_FANGSHOU", 109, 8, 42, 38); }

Picture Battle() { return Pe(43, "QX_PowerMap_City_JIAOZHAN", 68, 7, 42, 38); }

Picture CityMap(int32_t scene)
{
    // This check guards the subtraction and both array lookups below.
    if (!ZelkSiege::IsCity(scene))
        return nullptr;
    const auto city = size_t(scene - ZelkSiege::FirstScene);
    return Pe(56, std::string("PIC_POWER_MAP_") + ZelkSiege::Keys[city], MapAt[city].X, MapAt[city].Y, 240, 240);
}

Picture King(uint32_t profession)
{
    constexpr struct {
        uint32_t Profession;
        float Y;
        const char* Name;
    } Kings[] = {{0, 765, "VIZID"}, {2, 517, "ZANGJING"}, {5, 321, "HUOYU"}, {9, 419, "VOROVORO"}, {12, 615, "LONGYIN"}};
    // The profession numbers have gaps, so they are searched for and not used as an index; one
    // without a portrait gives null.
    for (const auto& king : Kings)
        if (king.Profession == profession)
            return Pe(74, std::string("PIC_POWERMAP_INFO_KING_") + king.Name, 912, king.Y, 90, 95);
    return nullptr;
}

Picture TypeIcon(int32_t type)
{
    constexpr const char* Names[] = {"kusatma_eyalet", "kusatma_sehir", "kusatma_koy"};
    // Types count from 1, so type 2 takes the name at index 1.
    return type >= 1 && type <= 3 ? TalvorTexts::Art(Names[type - 1]) : nullptr;
}

Markup Owner(const ZelkSiege* siege, int32_t scene)
{
    const Contest::ZelkSiegeCity* city = Known(siege, scene);
    return city && city->HasOwner ? Markup::Plain(city->OwnerName)
                                  : Game::ZelkTexts::Format(Game::ZelkTexts::Get(ZelkSiege::TextNotOccupied));
}

std::string_view BattleWord(const ZelkSiege* siege, int32_t scene)
{
    // A city that is found implies a siege that isn't null, so the call needs no check of its own.
    return Known(siege, scene) ? siege->BattleIcon(*Known(siege, scene)) : "";
}

}
