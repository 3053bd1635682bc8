/*
 * Plays a talk from outside, as a player would. TalkTo teleports beside an NPC, waits until the
 * client has its model, asks for the talk and waits for a page; Answer picks an option, and
 * HearOut repeats the first option until the dialog closes. The waits let the game run on, so the
 * caller gets back a state that can take the next input.
 */
#pragma once

#include "Engine/Ui/Canvas.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "Server/Quests/Story.h"
#include "Stage/PlayedGame.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Quests/ZelkW5SvGuides.h"
#include "UI/ZelkGameUi.h"

/// What tests and pictures of quests do again and again.
namespace QuestGame {

using enum Server::Story::Person;

inline Zelk::Quests::ZelkQuests::Quest Quest(int32_t id) { return Zelk::Quests::ZelkQuests::Instance->Find(id); }

inline void Say(PlayedGame& game, const Zelk::Protocol::Game::SPackMessage& message)
{
    game.Client->InjectNet(Zelk::Net::RawGameEvent{message});
    game.Wait(0.1f);
}

inline Zelk::UI::ZelkW5SvGuides& Guides(PlayedGame& game)
{
    game.Until("the HUD's guides", [] { return bool(Zelk::UI::ZelkW5SvGuides::Instance); });
    game.Wait(0.1f);
    return *Zelk::UI::ZelkW5SvGuides::Instance;
}

inline Zelk::UI::ZelkQuestTrace& Tracker(PlayedGame& game)
{
    const auto find = [&] { return game.Ui->canvas->MyNode().FindBelow<Zelk::UI::ZelkQuestTrace>(true); };
    game.Until("the HUD's tracker", [&] { return bool(find()); });
    game.Wait(0.3f);
    return *find();
}

inline void AwaitPage(PlayedGame& game)
{
    using Zelk::UI::ZelkW5DialogUi;
    // An open dialog isn't enough: it must be unlocked, and the skin, if there is one, must show
    // its window or the film's content. Report calls this right after setting out on foot, so the
    // limit has to cover the walk too.
    game.Until(
        "a page",
        [&] {
            const auto& skin = ZelkW5DialogUi::Instance;
            return game.Ui->Dialog->IsOpen() && !game.Ui->Dialog->Locked && (!skin || skin->Open() || skin->FilmContentShown());
        },
        90);
    game.Wait(0.1f);
}

inline Zelk::Engine::Ref<Zelk::Game::ZelkNpc> AwaitNpc(PlayedGame& game, uint32_t excelId)
{
    Zelk::Engine::Ref<Zelk::Game::ZelkNpc> found;
    game.Until("the NPC", [&] {
        // The search doesn't stop at a match, so of several loaded NPCs of the kind the last in
        // the map's order is returned.
        for (const auto& [crid, _] : game.Client->Npcs)
            if (const auto npc = game.Client->FindNpc(crid); npc && npc->excelId == excelId && !npc->modelPending)
                found = npc;
        return bool(found);
    });
    return found;
}

/// Goes there at once, and waits for the first page.
inline void TalkTo(PlayedGame& game, uint32_t excelId, int x, int z)
{
    game.Command(Zelk::Base::Format(".tp {0} {1}", x + 2, z));
    const auto npc = AwaitNpc(game, excelId);
    if (const Zelk::Base::Refusal no = game.Client->TalkTo(npc))    // the gallery plays this, too, and knows no expectations
        throw Zelk::Base::InvalidState(no.Why());
    AwaitPage(game);
}

inline void Answer(PlayedGame& game, int32_t option = 0)
{
    game.Click("Secenek" + std::to_string(option));
    game.Settle();
    game.Wait(0.5f);    // the next page is read before it is answered
}

/// Always the first answer, to the end of the talk.
inline void HearOut(PlayedGame& game)
{
    // The bound of eight pages ends the loop even if a talk goes round in circles.
    for (int page = 0; page < 8 && game.Ui->Dialog->IsOpen(); page++)
        Answer(game);
    game.Wait(0.6f);    // a film fades out
    game.Settle();
}

}
