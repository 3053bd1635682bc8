/*
 * Stages the forge window, page by page, in the modern and the legacy HUD. Page() builds a
 * function that takes a craft's samples, opens one forge page, lays items on it and presses
 * buttons; the table at the end pairs such functions with names and options. Guided() goes another
 * way and reaches the forge by asking the smith.
 */
#include "Gallery/GamePage.h"
#include "Stage/AtTheSmith.h"
#include "UI/Forge/ZelkZtlUi.h"

namespace {

using Things = AtTheSmith;
using Zelk::UI::ZelkZtlUi;
namespace Pages = Zelk::Ztl::ZelkZtlPages;

/// Opens a page with the craft's samples on it, and presses some buttons.
auto Page(int32_t page, const char* craft, std::vector<int32_t> kinds, std::vector<const char*> buttons = {})
{
    // Everything is captured by value since the function runs after Page() has returned. For the
    // craft and the button labels that copies just the pointers, so they must point to text that
    // lives on, such as literals.
    return [=](PlayedGame& game) {
        AtTheSmith smith(game);
        smith.Take(craft);
        game.Command(".ztl croll 1");
        ZelkZtlUi::Instance->OpenAt(page);
        game.Wait(1);
        // An entry may repeat: three crystals in the list mean three calls of Put(), with InBag()
        // asked anew each time and a pause between them.
        for (const int32_t kind : kinds) {
            ZelkZtlUi::Instance->Put(Things::InBag(kind));
            game.Wait(0.3f);
        }
        // Buttons are pressed in the order given, after all the items are laid, so a label may
        // come twice, as "Tamam" does to confirm two holes in turn.
        for (const char* button : buttons)
            smith.Click(button, 0.6f);
    };
}

const auto identify = Page(Pages::Checkup, "identify", {Things::Boots});
const auto seal = Page(Pages::Compound, "seal", {Things::Cuff, Things::SealStone, Things::SealStone});
const auto refine = Page(Pages::Refine, "refine", {Things::Helm, Things::Crystal, Things::Crystal, Things::Crystal});
const auto crystals = Page(Pages::Crystal, "cry", {Things::Crystal, Things::Crystal, Things::Crystal});
// The label is a parameter because the two HUDs name the button differently: the modern page
// presses "Ayır", the legacy one "Ayrıştır".
auto Decompose(const char* button) { return Page(Pages::Decompose, "split", {Things::Boots, Things::Boots}, {button}); }
auto Cards(std::vector<const char*> buttons)
{
    return Page(Pages::Card, "card", {Things::Ring, Things::Card}, std::move(buttons));
}

void Guided(PlayedGame& game)
{
    // One smith serves the whole visit: a first talk about boosting, then the samples for
    // refining, then the talk that leads to refining.
    AtTheSmith smith(game);
    smith.Ask({Server::Smith::AskForge, Server::Smith::AskBoost});
    smith.Take("refine");
    smith.Ask({Server::Smith::AskForge, Server::Smith::AskRefine});
}

const PlayOptions legacy{.LegacyHud = true};
// Entries without options use the defaults. The legacy entries reuse the same step functions where
// the buttons allow it, so a change to seal or refine alters both looks.
const Gallery::GamePage pages[] = {
    {"game-forge-intro", Page(Pages::Intro, "refine", {})},
    {"game-forge-identify", identify},
    {"game-forge-seal", seal},
    {"game-forge-refine", refine},
    {"game-forge-refined",
     Page(Pages::Refine, "refine", {Things::Helm, Things::Crystal, Things::Crystal, Things::Crystal}, {"Geliştir"})},
    {"game-forge-decompose", Decompose("Ayır")},
    {"game-forge-cards", Cards({"DelikIslem1", "Tamam", "DelikIslem2", "Tamam"})},
    {"game-forge-cards-hole", Cards({"DelikIslem2"})},
    {"game-forge-cards-upgrade", Cards({"DelikIslem1", "Tamam", "DelikYukselt1"})},
    {"game-forge-crystals", crystals},
    {"game-forge-crystals-upgrade", Page(Pages::Crystal, "cry", {Things::Crystal + 6}, {"Birlestir/Yükselt"})},
    {"game-forge-guide", Guided},
    {"game-forge-legacy-identify", identify, legacy},
    {"game-forge-legacy-seal", seal, legacy},
    {"game-forge-legacy-refine", refine, legacy},
    {"game-forge-legacy-decompose", Decompose("Ayrıştır"), legacy},
    {"game-forge-legacy-cards", Cards({"Kak"}), legacy},
    {"game-forge-legacy-crystals", crystals, legacy},
};

}
