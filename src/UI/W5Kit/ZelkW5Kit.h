/*
 * Holds two sets of shared art, one for the login screens and one for windows, along with a list
 * of their members by name. Load hands out the shared set, and Fields passes a visitor the name
 * and member pointer of one entry after another. Code that fills or checks a set can thus go
 * through it without naming the members itself. A new member has to be declared and also added to
 * Fields, or visitors will pass over it.
 */
#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <vector>

namespace Zelk::UI {

/// The art of the login screens, and the fonts. Any may be missing.
struct ZelkW5Kit {
    static constexpr const char* ResourcePath = "Zelk/W5/W5Kit";
    // The result refers to the shared pointer itself. Test that pointer first and then the picture
    // wanted, since a set that was found may still lack some of its entries.
    static const std::shared_ptr<ZelkW5Kit>& Load();    // null when it is missing; looked for once

    // These are the only templates in the set; they come first in Fields too, which follows the
    // order of declaration.
    std::shared_ptr<Engine::Template> inputAccount, inputPassword, inputPlain, checkboxLogin, buttonYellow, buttonGreen,
        buttonRedSmall, buttonBrownTiny;    // controls to copy

    std::shared_ptr<Sprite> background, selectGlow, bottomBarMiddle, bottomBarRepeat, sectionGlow, separator, windowBackground,
        windowHeader, textBox, modalBackground, raceBackground, raceHover, raceActive, genderBackground, genderActive, genderMale,
        genderFemale, arrowLeft, arrowLeftHover, iconCreate, iconDelete, createHover, deleteHover;
    // The one member that is a list. Nothing loaded shows as an empty vector here, not as a null
    // pointer, so a test for missing art has to treat it apart.
    std::vector<std::shared_ptr<Sprite>> loading;    // in the order in which they are shown
    std::shared_ptr<Sprite> logo, emblem, castBarBackground, castBarFill, menuBackground, menuHover, menuActive, inputBackground,
        inputFocus, checkboxBackground, checkboxMark, circle, cursor;

    // Fonts are a type of their own, so a visitor can't take them for sprites.
    std::shared_ptr<Engine::Ui::Font> title, body, bodyBold;

    // The visitor gets pointers to members, not values, so no set is needed for the call; it
    // applies them to one with kit.*member. They come in four types (template, sprite, list of
    // sprites, font), so it must be generic, such as a lambda with an auto parameter. It is passed
    // by value: results are best gathered through references that it captures.
    template <typename Visit>
    static void Fields(Visit visit)
    {
        // The string repeats the member's name. The compiler checks the pointer but not the
        // string, so a misspelt name builds and goes unnoticed until something looks it up.
        visit("inputAccount", &ZelkW5Kit::inputAccount);
        visit("inputPassword", &ZelkW5Kit::inputPassword);
        visit("inputPlain", &ZelkW5Kit::inputPlain);
        visit("checkboxLogin", &ZelkW5Kit::checkboxLogin);
        visit("buttonYellow", &ZelkW5Kit::buttonYellow);
        visit("buttonGreen", &ZelkW5Kit::buttonGreen);
        visit("buttonRedSmall", &ZelkW5Kit::buttonRedSmall);
        visit("buttonBrownTiny", &ZelkW5Kit::buttonBrownTiny);
        visit("background", &ZelkW5Kit::background);
        visit("selectGlow", &ZelkW5Kit::selectGlow);
        visit("bottomBarMiddle", &ZelkW5Kit::bottomBarMiddle);
        visit("bottomBarRepeat", &ZelkW5Kit::bottomBarRepeat);
        visit("sectionGlow", &ZelkW5Kit::sectionGlow);
        visit("separator", &ZelkW5Kit::separator);
        visit("windowBackground", &ZelkW5Kit::windowBackground);
        visit("windowHeader", &ZelkW5Kit::windowHeader);
        visit("textBox", &ZelkW5Kit::textBox);
        visit("modalBackground", &ZelkW5Kit::modalBackground);
        visit("raceBackground", &ZelkW5Kit::raceBackground);
        visit("raceHover", &ZelkW5Kit::raceHover);
        visit("raceActive", &ZelkW5Kit::raceActive);
        visit("genderBackground", &ZelkW5Kit::genderBackground);
        visit("genderActive", &ZelkW5Kit::genderActive);
        visit("genderMale", &ZelkW5Kit::genderMale);
        visit("genderFemale", &ZelkW5Kit::genderFemale);
        visit("arrowLeft", &ZelkW5Kit::arrowLeft);
        visit("arrowLeftHover", &ZelkW5Kit::arrowLeftHover);
        visit("iconCreate", &ZelkW5Kit::iconCreate);
        visit("iconDelete", &ZelkW5Kit::iconDelete);
        visit("createHover", &ZelkW5Kit::createHover);
        visit("deleteHover", &ZelkW5Kit::deleteHover);
        // A visitor that handles single pointers needs a separate branch here, for instance with
        // if constexpr on the member's type.
        visit("loading", &ZelkW5Kit::loading);
        visit("logo", &ZelkW5Kit::logo);
        visit("emblem", &ZelkW5Kit::emblem);
        visit("castBarBackground", &ZelkW5Kit::castBarBackground);
        visit("castBarFill", &ZelkW5Kit::castBarFill);
        visit("menuBackground", &ZelkW5Kit::menuBackground);
        visit("menuHover", &ZelkW5Kit::menuHover);
        visit("menuActive", &ZelkW5Kit::menuActive);
        visit("inputBackground", &ZelkW5Kit::inputBackground);
        visit("inputFocus", &ZelkW5Kit::inputFocus);
        visit("checkboxBackground", &ZelkW5Kit::checkboxBackground);
        visit("checkboxMark", &ZelkW5Kit::checkboxMark);
        visit("circle", &ZelkW5Kit::circle);
        visit("cursor", &ZelkW5Kit::cursor);
        visit("title", &ZelkW5Kit::title);
        visit("body", &ZelkW5Kit::body);
        visit("bodyBold", &ZelkW5Kit::bodyBold);
    }
};

/// The pictures of windows. Any may be missing.
struct ZelkW5WinKit {
    static constexpr const char* ResourcePath = "Zelk/W5/W5WinKit";
    // Shared and possibly null in the same way as the login set, but loaded independently: one may
    // be there without the other.
    static const std::shared_ptr<ZelkW5WinKit>& Load();    // null when it is missing; looked for once

    // The textBox here is separate from the one in ZelkW5Kit, though both sets list it under the
    // same name.
    std::shared_ptr<Sprite> slot, slotHover, qualityFrame, slotPress, eqHead, eqNecklace, eqChest, eqShoulders, eqBracers, eqBelt,
        eqFinger, eqBoots, eqWeapon, eqShield, eqTrinket, eqGloves, eqShirt, eqPants, coinGold, coinSilver, coinCopper, closeBg,
        closeHover, closePress, tabActive, tabHover, tabSeparator, separatorV, statsSeparator, checkBg, checkMark, rowBg,
        rowActive, scrollBg, scrollHandle, textBox, tick, tickCheck;

    // All members here are single sprites, so a visitor for this set alone may name the type of
    // the member pointer. One meant for both sets still has to be generic.
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("slot", &ZelkW5WinKit::slot);
        visit("slotHover", &ZelkW5WinKit::slotHover);
        visit("qualityFrame", &ZelkW5WinKit::qualityFrame);
        visit("slotPress", &ZelkW5WinKit::slotPress);
        visit("eqHead", &ZelkW5WinKit::eqHead);
        visit("eqNecklace", &ZelkW5WinKit::eqNecklace);
        visit("eqChest", &ZelkW5WinKit::eqChest);
        visit("eqShoulders", &ZelkW5WinKit::eqShoulders);
        visit("eqBracers", &ZelkW5WinKit::eqBracers);
        visit("eqBelt", &ZelkW5WinKit::eqBelt);
        visit("eqFinger", &ZelkW5WinKit::eqFinger);
        visit("eqBoots", &ZelkW5WinKit::eqBoots);
        visit("eqWeapon", &ZelkW5WinKit::eqWeapon);
        visit("eqShield", &ZelkW5WinKit::eqShield);
        visit("eqTrinket", &ZelkW5WinKit::eqTrinket);
        visit("eqGloves", &ZelkW5WinKit::eqGloves);
        visit("eqShirt", &ZelkW5WinKit::eqShirt);
        visit("eqPants", &ZelkW5WinKit::eqPants);
        visit("coinGold", &ZelkW5WinKit::coinGold);
        visit("coinSilver", &ZelkW5WinKit::coinSilver);
        visit("coinCopper", &ZelkW5WinKit::coinCopper);
        visit("closeBg", &ZelkW5WinKit::closeBg);
        visit("closeHover", &ZelkW5WinKit::closeHover);
        visit("closePress", &ZelkW5WinKit::closePress);
        visit("tabActive", &ZelkW5WinKit::tabActive);
        visit("tabHover", &ZelkW5WinKit::tabHover);
        visit("tabSeparator", &ZelkW5WinKit::tabSeparator);
        visit("separatorV", &ZelkW5WinKit::separatorV);
        visit("statsSeparator", &ZelkW5WinKit::statsSeparator);
        visit("checkBg", &ZelkW5WinKit::checkBg);
        visit("checkMark", &ZelkW5WinKit::checkMark);
        visit("rowBg", &ZelkW5WinKit::rowBg);
        visit("rowActive", &ZelkW5WinKit::rowActive);
        visit("scrollBg", &ZelkW5WinKit::scrollBg);
        visit("scrollHandle", &ZelkW5WinKit::scrollHandle);
        visit("textBox", &ZelkW5WinKit::textBox);
        visit("tick", &ZelkW5WinKit::tick);
        visit("tickCheck", &ZelkW5WinKit::tickCheck);
    }
};

}
