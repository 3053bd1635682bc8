#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>

namespace Zelk::UI {

/// A class that can be made, and its professions; -1 where it has no such form.
struct CreateClass {
    const char* Key;    // of its name
    int32_t Male, Female;
};
constexpr std::array<CreateClass, 5> CreateClasses = {{
    {"W5.CLASS.MUHAFIZ", 9, -1},
    {"W5.CLASS.GOK", 12, -1},
    {"W5.CLASS.SIFACI", -1, 2},
    {"W5.CLASS.KIZIL", -1, 5},
    {"W5.CLASS.DOVUSCU", -1, 0},
}};

constexpr int32_t CreateClassOf(int32_t profession)    // its place among them; -1: it can't be made
{
    for (size_t i = 0; i < CreateClasses.size(); i++)
        if (CreateClasses[i].Male == profession || CreateClasses[i].Female == profession)
            return int32_t(i);
    return -1;
}

/// The emblems of the classes.
namespace ZelkW5ClassSymbol {

constexpr const char* Dir = "ZelkUI/SinifSembol/";
constexpr std::array<const char*, 5> Slugs = {"muhafiz", "gokbuyucu", "sifaci", "kizilbuyucu", "dovuscu"};

int32_t ClassIndex(int32_t profession);            // among CreateClasses; -1: of no class
std::shared_ptr<Sprite> Of(int32_t profession);    // null: there is none
std::string SourceOf(int32_t profession);          // for tests: where it is from

bool OldGender();    // the create screen shows the signs of man and woman instead
void SetOldGender(bool old);

}

}
