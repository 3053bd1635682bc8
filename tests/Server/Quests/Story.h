#pragma once

#include <cstdint>
#include <vector>

namespace Server {

class Player;

/// What a quest asks for, step by step. Its texts and rewards stand in the client's tables.
struct QuestScript {
    struct Step {
        enum { Talk, Kill, Bring, Wear, Learn, Reach, Enter, Forge, Carry, Use, Room } Kind;    // a room tells itself
        uint32_t Id = 0;      // of the NPC, the monster, the item, the scene or the craft
        int32_t Count = 1;    // of a talk: its pages
        uint32_t Text = 0;    // of a talk: the first page; its answer is the next text, and so on
        bool Film = false;
        bool Kept = false;                   // of what is brought: it isn't handed over
        float X = 0, Z = 0;                  // where it is reached, put down or used
        void (*Begun)(Player&) = nullptr;    // shows a guide, or sets the stage
        uint32_t Needs = 0;                  // what he is given for it whenever he has none
    };

    int32_t Id;
    std::vector<Step> Steps;
    uint32_t Giver = 0;    // 0: nobody offers it
    int32_t Level = 1;
    int32_t After = 0;    // the quest before it, at whose end it is given
};

namespace Story {

constexpr int32_t First = 20020;

enum Person : uint32_t {
    Innkeeper = 30001,
    Guard = 30002,
    Healer = 30003,
    WellKeeper = 30146,
    Elder = 30199,
    Swordmaster = 30905,
    Master = 30906
};

const std::vector<QuestScript>& All();
bool AsksToKill(Player& player, uint32_t monster);    // a running quest
void GaveUp(Player& player, int32_t id);              // its lesson goes with it
const QuestScript* Find(int32_t id);                  // null: it is ended by others

}

}
