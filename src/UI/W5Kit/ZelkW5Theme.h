#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <string>
#include <string_view>

namespace Zelk::UI {

/// How the interface looks: colours, sizes, pictures, fonts. Builders read the current one at each call. Lengths are units of
/// the scaled roots, which are 1920 wide and refHeight high.
struct ZelkW5Theme {
    static constexpr const char* ResourcePath = "Zelk/W5/W5Theme";
    static const ZelkW5Theme& Current();                            // packaged, else these defaults
    static void Use(std::shared_ptr<ZelkW5Theme> theme);            // as it is; null: the next caller gets the usual one
    static constexpr Color H(std::string_view hex, float a = 1);    // "#C9A24A"

    std::string Name;

    std::shared_ptr<ZelkW5HudKit> hud;
    std::shared_ptr<ZelkW5WinKit> win;
    std::shared_ptr<Engine::Ui::Font> title, body;

    // Colours.
    Color ink = H("#120E0B", 0.86f);         // ground of panels
    Color inkSolid = H("#120E0B", 0.96f);    // of cells
    Color inkSoft = H("#0A0806", 0.6f);
    Color inkTint{0.86f, 0.74f, 0.61f, 0.95f};    // over the picture of panels
    Color line = H("#5C4733");                    // of frames
    Color gold = H("#C9A24A");                    // headings
    Color goldHi = H("#F2D58A");                  // what stands out
    Color goldLo = H("#7A5E33");                  // rules below headings
    Color cinnabar = H("#C0392B");
    Color lacquer = H("#7E1A14");
    Color jade = H("#3FA38A");    // ticks, what is well
    Color cooldown = H("#FFD24A");
    Color txt = H("#EDE3CC");
    Color txt2 = H("#A89A80");       // second to that
    Color txt3 = H("#6E6455");       // faint
    Color nameCol = H("#F5EBD3");    // names
    Color key = H("#F2E6CC");        // key names on slots
    Color hp = H("#E2553F");
    Color mp = H("#4C95F0");
    Color xp = H("#D9A441");
    Color noMp = H("#5A7BC8");          // over a skill that the mana is too low for
    Color unusable = H("#7A7A7A");      // over a slot
    Color outOfRange = H("#FF5A4A");    // over a skill whose target is too far
    Color ghostFill = H("#2A2420");     // of plain buttons

    // Sizes of texts.
    float sizeMin = 12;    // kept readable however small the screen is
    float sizeSecondary = 13;
    float sizeBody = 14;
    float sizeTarget = 15;
    float sizeName = 17;
    float sizeCooldown = 20;
    float sizeTitle = 17;

    // Measures.
    float refHeight = 1080;    // of the scaled roots
    float safeEdge = 16;       // of the HUD from the edge of the screen
    float baseline = 16;       // of its lowest row
    float panelPpu = 2;        // border pixels a unit, where the caller doesn't say
    float ring = 2;            // rim around a slot
    float slotSize = 52;
    float slotGap = 6;
    float slotPad = 16;    // inside the plate
    float slotPlateH = 78;
    float xpH = 7;
    float slot2Size = 36;    // the second row of shortcuts
    float slot2Gap = 4;
    float slot2Pad = 4;
    float slot2Lift = 3;    // above the plate
    Vec2 playerPos{24, 22};
    Vec2 playerSize{430, 112};
    float targetY = 22;    // from the top
    Vec2 targetSize{416, 92};
    float radarWidth = 236;    // with its frame
    float radarMap = 200;
    float radarZoneH = 30;    // for the name of the place
    float radarTop = 14;      // from the top
    float trackerWidth = 264;
    Vec2 chatSize{464, 252};
    float chatTabH = 26;
    float chatInputH = 32;
    float chatMinLog = 80;
    float chatMaxLog = 370;
    float chatIdleSeconds = 10;    // then it fades
    float chatIdleAlpha = 0.25f;
    float chatAlpha = 0.9f;
    float menuButton = 36;
    float menuGap = 3;
    float menuPad = 10;
    float extraButton = 26;    // the small ones
    float castWidth = 300;
    float castLift = 12;     // above the shortcuts
    Vec2 bagSize{370, 0};    // its height follows from what it holds
    Vec2 characterSize{502, 620};
    Vec2 dialogSize{360, 150};
    float windowHeaderH = 38;
    float tabH = 28;
    float rowH = 22;
    float inputH = 26;
    float itemSlot = 41;
    float itemSlotGap = 4;
    float windowDock = 20;     // of a docked window from the middle
    float dimAlpha = 0.55f;    // behind a question
    float cardAlpha = 0.3f;
    float listAlpha = 0.35f;
    float rowAlpha = 0.6f;
    float windowAlpha = 0.95f;            // of the ground of windows
    int32_t overlaySortingOrder = 500;    // of what lies above all windows; each kind adds a little

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("name", &ZelkW5Theme::Name);
        visit("hud", &ZelkW5Theme::hud);
        visit("win", &ZelkW5Theme::win);
        visit("title", &ZelkW5Theme::title);
        visit("body", &ZelkW5Theme::body);
        visit("ink", &ZelkW5Theme::ink);
        visit("inkSolid", &ZelkW5Theme::inkSolid);
        visit("inkSoft", &ZelkW5Theme::inkSoft);
        visit("inkTint", &ZelkW5Theme::inkTint);
        visit("line", &ZelkW5Theme::line);
        visit("gold", &ZelkW5Theme::gold);
        visit("goldHi", &ZelkW5Theme::goldHi);
        visit("goldLo", &ZelkW5Theme::goldLo);
        visit("cinnabar", &ZelkW5Theme::cinnabar);
        visit("lacquer", &ZelkW5Theme::lacquer);
        visit("jade", &ZelkW5Theme::jade);
        visit("cooldown", &ZelkW5Theme::cooldown);
        visit("txt", &ZelkW5Theme::txt);
        visit("txt2", &ZelkW5Theme::txt2);
        visit("txt3", &ZelkW5Theme::txt3);
        visit("nameCol", &ZelkW5Theme::nameCol);
        visit("key", &ZelkW5Theme::key);
        visit("hp", &ZelkW5Theme::hp);
        visit("mp", &ZelkW5Theme::mp);
        visit("xp", &ZelkW5Theme::xp);
        visit("noMp", &ZelkW5Theme::noMp);
        visit("unusable", &ZelkW5Theme::unusable);
        visit("outOfRange", &ZelkW5Theme::outOfRange);
        visit("ghostFill", &ZelkW5Theme::ghostFill);
        visit("sizeMin", &ZelkW5Theme::sizeMin);
        visit("sizeSecondary", &ZelkW5Theme::sizeSecondary);
        visit("sizeBody", &ZelkW5Theme::sizeBody);
        visit("sizeTarget", &ZelkW5Theme::sizeTarget);
        visit("sizeName", &ZelkW5Theme::sizeName);
        visit("sizeCooldown", &ZelkW5Theme::sizeCooldown);
        visit("sizeTitle", &ZelkW5Theme::sizeTitle);
        visit("refHeight", &ZelkW5Theme::refHeight);
        visit("safeEdge", &ZelkW5Theme::safeEdge);
        visit("baseline", &ZelkW5Theme::baseline);
        visit("panelPpu", &ZelkW5Theme::panelPpu);
        visit("ring", &ZelkW5Theme::ring);
        visit("slotSize", &ZelkW5Theme::slotSize);
        visit("slotGap", &ZelkW5Theme::slotGap);
        visit("slotPad", &ZelkW5Theme::slotPad);
        visit("slotPlateH", &ZelkW5Theme::slotPlateH);
        visit("xpH", &ZelkW5Theme::xpH);
        visit("slot2Size", &ZelkW5Theme::slot2Size);
        visit("slot2Gap", &ZelkW5Theme::slot2Gap);
        visit("slot2Pad", &ZelkW5Theme::slot2Pad);
        visit("slot2Lift", &ZelkW5Theme::slot2Lift);
        visit("playerPos", &ZelkW5Theme::playerPos);
        visit("playerSize", &ZelkW5Theme::playerSize);
        visit("targetY", &ZelkW5Theme::targetY);
        visit("targetSize", &ZelkW5Theme::targetSize);
        visit("radarWidth", &ZelkW5Theme::radarWidth);
        visit("radarMap", &ZelkW5Theme::radarMap);
        visit("radarZoneH", &ZelkW5Theme::radarZoneH);
        visit("radarTop", &ZelkW5Theme::radarTop);
        visit("trackerWidth", &ZelkW5Theme::trackerWidth);
        visit("chatSize", &ZelkW5Theme::chatSize);
        visit("chatTabH", &ZelkW5Theme::chatTabH);
        visit("chatInputH", &ZelkW5Theme::chatInputH);
        visit("chatMinLog", &ZelkW5Theme::chatMinLog);
        visit("chatMaxLog", &ZelkW5Theme::chatMaxLog);
        visit("chatIdleSeconds", &ZelkW5Theme::chatIdleSeconds);
        visit("chatIdleAlpha", &ZelkW5Theme::chatIdleAlpha);
        visit("chatAlpha", &ZelkW5Theme::chatAlpha);
        visit("menuButton", &ZelkW5Theme::menuButton);
        visit("menuGap", &ZelkW5Theme::menuGap);
        visit("menuPad", &ZelkW5Theme::menuPad);
        visit("extraButton", &ZelkW5Theme::extraButton);
        visit("castWidth", &ZelkW5Theme::castWidth);
        visit("castLift", &ZelkW5Theme::castLift);
        visit("bagSize", &ZelkW5Theme::bagSize);
        visit("characterSize", &ZelkW5Theme::characterSize);
        visit("dialogSize", &ZelkW5Theme::dialogSize);
        visit("windowHeaderH", &ZelkW5Theme::windowHeaderH);
        visit("tabH", &ZelkW5Theme::tabH);
        visit("rowH", &ZelkW5Theme::rowH);
        visit("inputH", &ZelkW5Theme::inputH);
        visit("itemSlot", &ZelkW5Theme::itemSlot);
        visit("itemSlotGap", &ZelkW5Theme::itemSlotGap);
        visit("windowDock", &ZelkW5Theme::windowDock);
        visit("dimAlpha", &ZelkW5Theme::dimAlpha);
        visit("cardAlpha", &ZelkW5Theme::cardAlpha);
        visit("listAlpha", &ZelkW5Theme::listAlpha);
        visit("rowAlpha", &ZelkW5Theme::rowAlpha);
        visit("windowAlpha", &ZelkW5Theme::windowAlpha);
        visit("overlaySortingOrder", &ZelkW5Theme::overlaySortingOrder);
    }
};

constexpr Color ZelkW5Theme::H(std::string_view hex, float a)
{
    const auto digit = [&](size_t at) {
        const char c = at < hex.size() ? hex[at] : '0';
        return c <= '9' ? c - '0' : (c | 32) - 'a' + 10;
    };
    const auto byte = [&](size_t at) { return float(digit(at) * 16 + digit(at + 1)) / 255; };
    return {byte(1), byte(3), byte(5), a};
}

}
