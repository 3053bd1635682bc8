/*
 * Looks up texts under one key prefix, has SiegeTexts cut the pictures, and does the set-up that
 * contest windows share. Furnish gives a feature what it stands on and then builds it, and
 * CloseOnEscape registers a window with the Escape handling.
 */
#include "UI/Contest/ContestTexts.h"

#include "Base/Text.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Contest/SiegeTexts.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI::ContestTexts {

std::string T(std::string_view k) { return ZelkUiText::T("W5.YAR." + std::string(k)); }

Picture Pe(int32_t file, std::string_view n, float x, float y, float w, float h) { return SiegeTexts::Pe(file, n, x, y, w, h); }

Picture RedDragon() { return Pe(18, "QX_ZHANCHANG_BK_6_cizim", 5, 765, 126, RedDragonH); }

Picture BlueDragon() { return Pe(18, "QX_ZHANCHANG_BK_7_cizim", 6, 609, 127, BlueDragonH); }

Picture Swords() { return Pe(18, "QX_ZHANCHANG_BK_10", 550, 346, 43, 38); }

Picture ButtonShield() { return Pe(90, "QX_ZHANCHANG_SHOWUI_kalkan", 723, 785, 38, 42); }

void Say(const Ref<ZelkGameUi>& ui, std::string_view raw)
{
    // An empty key says nothing, and so does a missing ui or chat.
    if (!raw.empty() && ui && ui->Chat)
        ui->Chat->Answer(Game::ZelkTexts::Format(ZelkUiText::T(raw)));
}

void Furnish(ZelkW5FeatureBase& feature, const Ref<Box>& root, const Ref<ZelkGameUi>& ui, Ref<Box> scaled)
{
    // Only a box made here is fitted, to the root's area at this moment; one that is passed in
    // keeps its scale.
    if (!scaled) {
        scaled = ZelkW5Ui::R("Olcek", root, {0.5f, 0.5f}, {}, {1920, ZelkW5Scale::RefH()});
        ZelkW5Scale::Fit(scaled, root->Area());
    }
    // Build takes no arguments, so these three must be set before it runs.
    feature.Ui = ui;
    feature.Root = root;
    feature.Scaled = scaled;
    feature.Build();
}

void CloseOnEscape(const Ref<Box>& window, std::function<void()> close, const double& openedAt)
{
    const auto press = [close = std::move(close)] {
        close();
        return true;
    };
    // The time is captured by reference and read anew at each call, so a later opening counts.
    if (window)
        ZelkW5Esc::Register(
            window, ZelkW5Esc::Window, [window] { return ZelkW5Pieces::IsShown(window); }, press,
            [&openedAt] { return openedAt; });
}

}
