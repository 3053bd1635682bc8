/*
 * Places a master of a craft beside the player and plays the client's side of a visit to him. The
 * constructor keeps the npc's id, which Ask needs to open the talk; Take has the server give the
 * samples, Put moves them from the bag by right clicks, and Click presses what the open window
 * offers. Each step ends with a wait, because the next one looks for things that the server's
 * answer brings.
 */
#pragma once

#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/ObjCmd.h"
#include "Server/Core/Npc.h"
#include "Server/Forge/Smith.h"
#include "Stage/PlayedGame.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/ZelkGameUi.h"

/// A player who stands beside the smith, or beside another master of a craft.
class AtTheSmith {
public:
    static constexpr int32_t Helm = 290017, Ring = 310201, Boots = 320002, Cuff = 330002, Crystal = 423128, SealStone = 424739,
                             Ore = 424867, Card = 582000;

    explicit AtTheSmith(PlayedGame& game, uint32_t npcId = Server::Smith::Id) : _game(game)
    {
        game.OnServer([this, npcId](Server::Player& player) {
            // npcId must be a kind that the world's rows know, as the result is used unchecked.
            const Server::Kind& smith = *player.World.Rows.FindKind(npcId);
            _smith = player.World.Add<Server::Npc>(player.Scene, player.X + 2, player.Z, smith).Crid;
        });
        game.Wait(1);
    }

    static Zelk::Items::ItemPtr InBag(int32_t kind) { return Zelk::Items::ZelkInventory::Instance->FirstInBag(kind); }

    /// The things to try a craft with, by its word.
    void Take(std::string_view craft)
    {
        _game.OnServer([craft](Server::Player& player) { Server::Smith::GiveSamples(player, craft); });
        _game.Wait(0.5f);
    }

    /// Talks to him, and chooses one answer after the other.
    void Ask(std::initializer_list<uint32_t> answers)
    {
        using namespace Zelk::Protocol::Game;
        // Sends the touch directly, so the test needn't find and click the npc in the scene.
        _game.Modules().Link.Obj(CmdUnit::CMD_UNIT_TOUCH_OFF_EVENT, ArchiveExtensions::Pack(_smith));
        for (const uint32_t answer : answers) {
            // The wait comes before each click, as the answer is found by its text and has to be
            // on the screen first.
            _game.Wait(2);
            _game.Click(_game.SeeText(Zelk::UI::ZelkNoticeOut::T(answer)));
        }
        _game.Wait(1.5f);
    }

    PlayedGame::Box& CellOf(int32_t kind) const
    {
        const auto item = InBag(kind);
        // Two bags are possible. The legacy cell counts only while there is no W5Canta window;
        // otherwise the cell is sought by name, such as W5Canta/H2_0 for X 2, Y 0.
        if (const auto legacy = item ? _game.Ui->Items->FindCell(item->Panel, item->X, item->Y) : nullptr;
            legacy && !_game.Find("W5Canta"))
            return *legacy->Rect();
        return _game.See(item ? Zelk::Base::Format("W5Canta/H{0}_{1}", item->X, item->Y) : "no " + std::to_string(kind));
    }

    /// Right clicks in the bag.
    void Put(std::initializer_list<int32_t> kinds)
    {
        for (const int32_t kind : kinds) {
            // The cell is looked up anew for each kind, since the click before may have changed
            // the bag.
            _game.Click(CellOf(kind), 1);
            _game.Wait(0.6f);
        }
    }

    void Click(std::string_view path, float wait = 1.5f)
    {
        _game.Click(path);
        _game.Wait(wait);
    }

private:
    PlayedGame& _game;
    uint32_t _smith = 0;
};
