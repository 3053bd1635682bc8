#pragma once

#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Core/HPackChain.h"
#include "Protocol/Game/Core/ObjCmd.h"
#include "Server/Core/Player.h"

namespace Server {

using Zelk::Protocol::Game::HPackMessage;
using Zelk::Protocol::Game::ObjCmd;
namespace FmiCmd = Zelk::Protocol::Game::FmiCmd;

class Npc;
struct TalkPage;

/// The words behind a game master's command.
class GmWords {
public:
    explicit GmWords(std::vector<std::string> words) : _words(std::move(words)) {}

    size_t Count() const { return _words.size(); }
    std::string Text(size_t i) const { return i < Count() ? _words[i] : ""; }
    std::string Rest(size_t from) const;
    int32_t Int(size_t i, int32_t otherwise = 0) const;
    float Float(size_t i, float otherwise = 0) const;

private:
    std::vector<std::string> _words;
};

/// A part of the game, such as chat or shops: what it answers, and when it acts by itself. Each registers itself from its
/// own source and is known from then on:
///
///     static const Area chat("Chat", {.Requests = {{FmiCmd::FMI_CTOS_ER_CHAT, OnChat}}});
struct Area {
    struct Rows {
        std::vector<std::pair<uint16_t, void (*)(Player&, const HPackMessage&)>> Requests = {};
        std::vector<std::pair<uint32_t, void (*)(Player&, const ObjCmd&)>> Commands = {};          // of the own character
        std::vector<std::pair<std::string, void (*)(Player&, const GmWords&)>> GmCommands = {};    // ".goto"

        std::vector<std::pair<uint32_t, void (*)(Player&)>> ItemUses = {};    // of a kind that isn't used up

        struct Choice {
            uint32_t NpcId;     // by table id; 0: everybody
            uint32_t TextId;    // as the player reads it
            void (*Chosen)(Player&, Npc&);
        };
        std::vector<Choice> Choices = {};                       // in talks with NPCs
        void (*Greeted)(Player&, Npc&, TalkPage&) = nullptr;    // may change the first page of a talk

        void (*Begin)(GameWorld&) = nullptr;    // the world is new
        void (*Entered)(Player&) = nullptr;     // someone has come into the game and stands in a scene
        void (*Arrived)(Player&) = nullptr;     // someone stands in a scene, also in the first one
        void (*Left)(Player&) = nullptr;        // someone leaves the game
        void (*Killed)(Fighter& dead, Fighter& by) = nullptr;
        void (*Beaten)(Player& dead, Player& by) = nullptr;                               // one player has killed another
        void (*Describe)(const Player&, Zelk::Protocol::Game::PlayerSpawn&) = nullptr;    // adds to what is told of someone
        void (*LevelChanged)(Player&) = nullptr;
        void (*Died)(Player&) = nullptr;
        bool (*Drops)(Player&, const HPackMessage&) = nullptr;       // true: nobody gets to answer it
        void (*Sighted)(Player& viewer, Player& other) = nullptr;    // right after the other has been shown to him
    };

    Area(const char* name, Rows rows);    // areas are called in the order of their names

    static const std::map<std::string, Rows>& All();
};

}
