/*
 * Gives a player the samples of one craft and lets a test use them through the bag and the panels.
 * InBag, At and CountIn read the client's inventory, whereas the constructor and OpenPanel act on
 * the server. Use, Click and OpenPanel all end in Wait, so what a test reads next already reflects
 * the action.
 */
#pragma once

#include "Base/Format.h"
#include "Features/Items/ZelkInventory.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Server/Forge/Smith.h"
#include "Server/Forge/Stargazer.h"
#include "Stage/PlayedGame.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/ZelkGameUi.h"

/// A player with the stargazer's things to try: "uyandir", "arit", "torba" or "yildiz".
class AtTheStargazer {
public:
    using ItemPtr = Zelk::Items::ItemPtr;

    AtTheStargazer(PlayedGame& game, std::string_view craft) : _game(game)
    {
        game.OnServer([craft](Server::Player& player) { Server::Smith::GiveSamples(player, craft); });
        game.Wait(1);
    }

    static ItemPtr InBag(int32_t kind) { return Zelk::Items::ZelkInventory::Instance->FirstInBag(kind); }
    static ItemPtr At(int32_t panel, int32_t x, int32_t y = 0) { return Zelk::Items::ZelkInventory::Instance->At(panel, x, y); }
    static size_t CountIn(int32_t panel) { return Zelk::Items::ZelkInventory::Instance->InPanel(panel).size(); }

    /// A click on the first of that kind in the bag, by default with the right button.
    void Use(int32_t kind, int button = 1)
    {
        // ToggleBag would close a bag that is already open.
        if (!_game.Ui->Items->BagOpen()) {
            _game.Ui->Items->ToggleBag();
            _game.Wait(0.5f);
        }
        const ItemPtr item = InBag(kind);
        const std::string cell = item ? Zelk::Base::Format("H{0}_{1}", item->X, item->Y) : "no " + std::to_string(kind);
        // With the W5Canta window the cell is sought inside it, as W5Canta/H2_0, otherwise by the
        // bare name H2_0.
        _game.Click(_game.Find("W5Canta") ? "W5Canta/" + cell : cell, button);
        Wait();
    }

    void Click(std::string_view path, int button = 0)
    {
        _game.Click(path, button);
        Wait();
    }

    void OpenPanel(uint16_t panel)
    {
        // The server opens the panel, so no npc has to be visited.
        _game.OnServer([panel](Server::Player& player) { player.Send(Zelk::Protocol::Game::FeatureWire::OpenPanel(panel, 0)); });
        Wait();
    }

    void Wait()
    {
        // Settling comes first; the short pause after it leaves the windows time to follow.
        _game.Settle();
        _game.Wait(0.4f);
    }

private:
    PlayedGame& _game;
};
