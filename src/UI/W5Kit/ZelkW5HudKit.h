/*
 * Gathers the HUD's sprites in one struct that is loaded as a whole and shared by those who draw
 * with it. Beside the plain members stands a table in code, which pairs each member with its name,
 * so that a caller can go through all the pictures without spelling them out. The members and the
 * table are two lists kept by hand, and they have to agree.
 */
#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>

namespace Zelk::UI {

/// The pictures of the HUD, and of what windows share with it. Any may be missing.
struct ZelkW5HudKit {
    static constexpr const char* ResourcePath = "Zelk/W5/W5HudKit";
    // There are two separate things to test: the kit itself can be null, and in a kit that was
    // found a single sprite can still be null.
    static const std::shared_ptr<ZelkW5HudKit>& Load();    // null when it is missing; looked for once

    // Each pointer starts out null. Copying a kit copies the pointers, so both copies then share
    // the same sprites.
    std::shared_ptr<Sprite> frameBackground, avatarMask, avatarOverlay, levelBackground, roleBackground, hpFill, mpFill,
        barFillGray, buffFrame, slotBackground, slotOverlay, slotHover, slotCooldown, xpBackground, xpFill, roundButton,
        roundButtonHover, roundButtonPress, minimapFrame, minimapOverlay, minimapPendant, trackerBackground, trackerArrow,
        tooltipBackground, windowBackground, windowHeader, separator, chatBackground, chatBorderTop, chatInput, chatSubmit,
        chatSubmitHover, chatTab, chatTabActive, buttonTiny, buttonTinyHover, buttonTinyPress, levelSkull, targetRedBorder,
        targetElite, targetMonsterIcon, targetPlayerIcon, slotPress, slotCooldownFinish, xpTooltipLeft, xpTooltipMiddle,
        chatBorderMiddle, chatScrollBackground, chatScrollHandle, chatTabHover, chatTabPress, chatTabUnderline, chatTabPointer,
        chatSubmitPress, chatOptionsSettings, chatOptionsHover, tickbox, tickboxCheck, iconFlame, iconBook, zoomPlus, zoomMinus,
        extraSlotBackground, castIconFrame, iconCoin, iconStar;

    // Calls the visitor once per picture with a name and a pointer to member, not with a sprite.
    // It needs no kit: the visitor applies the pointer to one of its own, so the same list serves
    // for reading and for filling. For "hpFill", `kit.*field` is `kit.hpFill`. The visitor is
    // taken by value, so results have to leave it through something it refers to, and what it
    // returns is ignored: it can't stop the round early.
    template <typename Visit>
    static void Fields(Visit visit)
    {
        // The compiler checks the member pointer but not the text beside it. Renaming a member
        // breaks the build here until the pointer is changed, while an outdated name would compile
        // and reach the visitor.
        visit("frameBackground", &ZelkW5HudKit::frameBackground);
        visit("avatarMask", &ZelkW5HudKit::avatarMask);
        visit("avatarOverlay", &ZelkW5HudKit::avatarOverlay);
        visit("levelBackground", &ZelkW5HudKit::levelBackground);
        visit("roleBackground", &ZelkW5HudKit::roleBackground);
        visit("hpFill", &ZelkW5HudKit::hpFill);
        visit("mpFill", &ZelkW5HudKit::mpFill);
        visit("barFillGray", &ZelkW5HudKit::barFillGray);
        visit("buffFrame", &ZelkW5HudKit::buffFrame);
        visit("slotBackground", &ZelkW5HudKit::slotBackground);
        visit("slotOverlay", &ZelkW5HudKit::slotOverlay);
        visit("slotHover", &ZelkW5HudKit::slotHover);
        visit("slotCooldown", &ZelkW5HudKit::slotCooldown);
        visit("xpBackground", &ZelkW5HudKit::xpBackground);
        visit("xpFill", &ZelkW5HudKit::xpFill);
        // The states of a button are entries of their own, so the hover or press picture can be
        // null while the resting one is there.
        visit("roundButton", &ZelkW5HudKit::roundButton);
        visit("roundButtonHover", &ZelkW5HudKit::roundButtonHover);
        visit("roundButtonPress", &ZelkW5HudKit::roundButtonPress);
        visit("minimapFrame", &ZelkW5HudKit::minimapFrame);
        visit("minimapOverlay", &ZelkW5HudKit::minimapOverlay);
        visit("minimapPendant", &ZelkW5HudKit::minimapPendant);
        visit("trackerBackground", &ZelkW5HudKit::trackerBackground);
        visit("trackerArrow", &ZelkW5HudKit::trackerArrow);
        visit("tooltipBackground", &ZelkW5HudKit::tooltipBackground);
        visit("windowBackground", &ZelkW5HudKit::windowBackground);
        visit("windowHeader", &ZelkW5HudKit::windowHeader);
        visit("separator", &ZelkW5HudKit::separator);
        visit("chatBackground", &ZelkW5HudKit::chatBackground);
        visit("chatBorderTop", &ZelkW5HudKit::chatBorderTop);
        visit("chatInput", &ZelkW5HudKit::chatInput);
        visit("chatSubmit", &ZelkW5HudKit::chatSubmit);
        visit("chatSubmitHover", &ZelkW5HudKit::chatSubmitHover);
        visit("chatTab", &ZelkW5HudKit::chatTab);
        visit("chatTabActive", &ZelkW5HudKit::chatTabActive);
        visit("buttonTiny", &ZelkW5HudKit::buttonTiny);
        visit("buttonTinyHover", &ZelkW5HudKit::buttonTinyHover);
        visit("buttonTinyPress", &ZelkW5HudKit::buttonTinyPress);
        visit("levelSkull", &ZelkW5HudKit::levelSkull);
        visit("targetRedBorder", &ZelkW5HudKit::targetRedBorder);
        visit("targetElite", &ZelkW5HudKit::targetElite);
        visit("targetMonsterIcon", &ZelkW5HudKit::targetMonsterIcon);
        visit("targetPlayerIcon", &ZelkW5HudKit::targetPlayerIcon);
        // The order is that of the declarations and doesn't keep families together: this one comes
        // long after the other slot pictures. A visitor that wants a family has to go by name, not
        // by position.
        visit("slotPress", &ZelkW5HudKit::slotPress);
        visit("slotCooldownFinish", &ZelkW5HudKit::slotCooldownFinish);
        visit("xpTooltipLeft", &ZelkW5HudKit::xpTooltipLeft);
        visit("xpTooltipMiddle", &ZelkW5HudKit::xpTooltipMiddle);
        visit("chatBorderMiddle", &ZelkW5HudKit::chatBorderMiddle);
        visit("chatScrollBackground", &ZelkW5HudKit::chatScrollBackground);
        visit("chatScrollHandle", &ZelkW5HudKit::chatScrollHandle);
        visit("chatTabHover", &ZelkW5HudKit::chatTabHover);
        visit("chatTabPress", &ZelkW5HudKit::chatTabPress);
        visit("chatTabUnderline", &ZelkW5HudKit::chatTabUnderline);
        visit("chatTabPointer", &ZelkW5HudKit::chatTabPointer);
        visit("chatSubmitPress", &ZelkW5HudKit::chatSubmitPress);
        visit("chatOptionsSettings", &ZelkW5HudKit::chatOptionsSettings);
        visit("chatOptionsHover", &ZelkW5HudKit::chatOptionsHover);
        visit("tickbox", &ZelkW5HudKit::tickbox);
        visit("tickboxCheck", &ZelkW5HudKit::tickboxCheck);
        visit("iconFlame", &ZelkW5HudKit::iconFlame);
        visit("iconBook", &ZelkW5HudKit::iconBook);
        visit("zoomPlus", &ZelkW5HudKit::zoomPlus);
        visit("zoomMinus", &ZelkW5HudKit::zoomMinus);
        visit("extraSlotBackground", &ZelkW5HudKit::extraSlotBackground);
        visit("castIconFrame", &ZelkW5HudKit::castIconFrame);
        visit("iconCoin", &ZelkW5HudKit::iconCoin);
        // A new picture needs a line here besides its member. Without it everything still
        // compiles, but no visitor hears of the picture.
        visit("iconStar", &ZelkW5HudKit::iconStar);
    }
};

}
