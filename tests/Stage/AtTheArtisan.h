/*
 * Prepares a played game for trying the artisan's services and gives tests short ways to act
 * there. The constructor has the server hand out the samples, then opens the bag. OnServer works
 * on the server's player, while InBag and CellOf see only what the client holds, so the actions
 * end with a wait for the two to agree.
 */
#pragma once

#include "Base/Format.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Modules/ZelkLink.h"
#include "GameData/Items/EquipSlots.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Items/Artisan.h"
#include "Server/Items/Bag.h"
#include "Stage/PlayedGame.h"

/// A player with the artisan's things to try in his open bag.
class AtTheArtisan {
public:
    static constexpr int32_t Sword = 150003, Mail = 280003, Chest = 440601, Stone = 619001, SevenWayStone = 619002, Flag = 720001,
                             DiscountCard = 651452, LotteryCard = 440547;

    explicit AtTheArtisan(PlayedGame& game) : _game(game)
    {
        game.OnServer(Server::Artisan::GiveSamples);
        game.Press(Zelk::Engine::Key::B);
        game.Wait(1);
    }

    // Null when the client knows of none in the bag.
    static Zelk::Items::ItemPtr InBag(int32_t kind) { return Zelk::Items::ZelkInventory::Instance->FirstInBag(kind); }

    PlayedGame::Box& CellOf(int32_t kind) const
    {
        // An item at X 3, Y 1 is sought as W5Canta/H3_1. A missing one is sought as "no 150003",
        // so that the name itself tells which kind was absent.
        const auto item = InBag(kind);
        return _game.See(item ? Zelk::Base::Format("W5Canta/H{0}_{1}", item->X, item->Y) : "no " + std::to_string(kind));
    }

    void Use(int32_t kind)
    {
        _game.Click(CellOf(kind), 1);
        _game.Wait(1.5f);
    }

    /// As if he had chosen it in a talk with her.
    void Ask(Server::Artisan::Text service)
    {
        // Skips the talk: a new npc is placed beside the player on each call, and the choice is
        // found by its text id among those of all areas. Each match runs; without a match nothing
        // happens.
        _game.OnServer([service](Server::Player& player) {
            Server::Npc& she = player.World.Add<Server::Npc>(player.Scene, player.X + 2, player.Z,
                                                             *player.World.Rows.FindKind(Server::Artisan::Id));
            for (const auto& [name, area] : Server::Area::All())
                for (const auto& choice : area.Choices)
                    if (choice.TextId == service)
                        choice.Chosen(player, she);
        });
        _game.Wait(1);
    }

    /// Puts new equipment on somebody, for all to see.
    static void Dress(Server::Player& player, std::initializer_list<uint32_t> kinds)
    {
        for (const uint32_t kind : kinds) {
            // Slot and panel must be set before the two messages: Show tells the player himself,
            // and the one for all looks the item up among the worn ones by its slot. The reference
            // holds for this round only, since the next emplace_back may move the items.
            Server::Item& item = player.Who.Items.emplace_back(Server::Bag::New(player.World.Rows, kind));
            item.Erid = player.World.NewErid();
            item.Panel = Zelk::Items::ZelkPanels::Equipment;
            item.X = uint8_t(Zelk::GameData::Items::EquipSlots::GetDressPos(int32_t(kind)));
            Server::Bag::Show(player, item);
            player.World.ToAll(player, Zelk::Protocol::Game::ItemMessages::ChangeEquipment(
                                           player.Crid, *Server::Bag::Worn(player.World.Rows, player.Who)[item.X]));
        }
    }

private:
    PlayedGame& _game;
};
