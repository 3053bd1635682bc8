/*
 * Plays a long stretch of the game and checks that nothing piles up. Weekend drives a client and
 * its server through travel, chat in many scripts, crowds, a night's sleep and lost lines. The
 * test runs these in four parts and counts components, assets and heap after the first, when
 * things made once already exist. At the end the counts must not have grown, the heap only within
 * a slack, and the HUD must look as it did before the first part. Waiting goes through the game's
 * own frames and a clock that can be moved, so hours pass quickly.
 */
#include "Base/Clock.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/LowMemory.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Social/ChatStoC.h"
#include "Server/Core/GameServer.h"
#include "Server/Core/Player.h"
#include "Stage/PlayedGame.h"
#include "TestData/HeapInUse.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;

namespace {

constexpr int32_t Parts = 4, MapsOfPart = 50, LinesOfPart = 250;
// The largest crowd belongs to the first part, so the counts taken after it already include the
// most that is kept.
constexpr int32_t Passers[Parts] = {140, 120, 120, 120};    // the radar keeps a dot for each of the most at once
constexpr uint8_t Town = 1;

using Counts = std::map<std::string, size_t>;

/// What there is of everything, by its kind.
Counts Everything()
{
    Counts counts;
    for (const Engine::ComponentType* const type : Engine::ComponentType::Used())
        for (const Engine::Component* const component : type->Living)
            counts[std::string(Base::TypeNameOf(*component))]++;
    // Assets share the map with the components; the prefix keeps a kind of asset from being added
    // to a component of the same name.
    for (const Engine::Assets::Loaded& asset : Engine::Assets::All())
        counts["asset: " + std::string(asset.Kind)]++;
    return counts;
}

/// Where each piece of the HUD stands: the boxes with a button that are shown.
std::set<std::string> Pieces(const PlayedGame& game)
{
    std::set<std::string> pieces;
    for (const auto& button : game.Ui->canvas->MyNode().All<Engine::Ui::Button>()) {
        if (button->MyNode().Parent()->Name == "RadarNesne")    // who stands around
            continue;
        // Opposite corners, rounded to whole numbers, give place and size at once, so a piece that
        // moves, grows or vanishes changes the set.
        const auto corners = Engine::Ui::Box::Of(button->MyNode())->WorldCorners();
        pieces.insert(Base::Format("{0}/{1} {2:0},{3:0} {4:0},{5:0}", button->MyNode().Parent()->Name, button->MyNode().Name,
                                   corners[0].X, corners[0].Y, corners[2].X, corners[2].Y));
    }
    return pieces;
}

std::string LettersThatCannotBeSeen()
{
    // Names letters that count as visible and have a picture, but one without width. That is a
    // letter which takes its place in the text and yet shows nothing.
    std::string unseen;
    for (const auto& label : Engine::FindAll<Engine::Ui::Label>())
        for (const auto& letter : label->Layout().Characters)
            if (letter.Visible && letter.Picture && letter.Picture->Field.Width <= 0)
                unseen += Base::Format("{0:X} in {1}, ", uint32_t(letter.Code), label->MyNode().Name);
    return unseen;
}

// All keeps the characters from one crowd to the next, while InTown holds only the players who
// have entered at the moment.
struct PassersBy {    // their server's
    std::vector<std::shared_ptr<Server::Character>> All;
    std::vector<Server::Player*> InTown;
};

class Weekend {
public:
    explicit Weekend(PlayedGame& game) : _game(game) {}

    void GoTo(uint8_t scene)
    {
        // Without this the wait would be for a change that never comes.
        if (_game.Client->SceneId == scene)
            return;
        _game.Client->SendChat(Base::Format(".goto {0}", scene), 1);
        // The scene number alone is not enough: the client must also be in the world and done with
        // entering the map.
        _game.Until("another map",
                    [&] { return _game.Client->SceneId == scene && _game.Client->InTheWorld() && !_game.Client->MapEntering(); });
    }

    void TravelAndTalk()
    {
        // Neighbours in this round differ, and Town comes last, so a part that starts in Town
        // changes maps at each step. Step 49 ends on 49 % 4 = 1, scene 80, and the way back to
        // Town is a real change too.
        constexpr uint8_t scenes[] = {4, 80, 2, Town};
        for (int32_t map = 0; map < MapsOfPart; map++) {
            GoTo(scenes[map % std::ssize(scenes)]);
            for (int32_t line = 0; line < LinesOfPart / MapsOfPart; line++)
                Hear();
        }
        GoTo(Town);
    }

    /// Each comes in another guise, and the object of each is a new one.
    void LetPassersBy(int32_t count)
    {
        _game.OnServer([count](Server::Player& player) {
            auto& [passers, inTown] = player.World.More.Get<PassersBy>();
            for (int32_t i = 0; i < count; i++) {
                // Characters are made only when a crowd is larger than those before it; otherwise
                // the earlier ones are used again.
                if (i == std::ssize(passers))
                    passers.push_back(player.World.NewCharacter(Base::Format("Yolcu{0}", i), Protocol::Game::Profession(i % 10)));
                Server::Character& passer = *passers[size_t(i)];
                passer.Scene = player.Scene;
                // The remainders of 11 and 7 spread the crowd over 77 places close to the player,
                // so that the client gets to see them.
                passer.X = player.X + float(i % 11);
                passer.Z = player.Z + float(i % 7);
                inTown.push_back(&player.World.Enter(passer, [](const Server::SPackMessage&) {}));
                inTown.back()->LooksAround = true;    // he has no scene to load
            }
        });
        _game.Until("a crowd", [&] { return _game.Client->Others.Count() >= size_t(count); });
        _game.Wait(1);
        _game.OnServer([](Server::Player& player) {
            // The list is emptied before anyone leaves, so no pointer to a departed player stays
            // in it for the next crowd.
            for (Server::Player* const passer : std::exchange(player.World.More.Get<PassersBy>().InTown, {}))
                player.World.Leave(*passer);
        });
        _game.Until("nobody", [this] { return _game.Client->Others.Count() == 0; });
    }

    /// The machine too; then the day turns.
    void SleepOver()
    {
        constexpr double shortlyBefore = 300, step = 20;    // seconds
        // Fixed once, before the sleep. Worked out again after midnight it would be a day later,
        // and the loop below would go on.
        const Base::DateTime midnight = Base::DateTime::Now().Date().AddDays(1);
        Base::Clock::Sleep(midnight.SecondsSince(Base::DateTime::Now()) - shortlyBefore);
        _game.Settle();
        // Runs from 300 seconds before midnight to 300 after, about thirty steps of 20, with the
        // game settling in between.
        while (Base::DateTime::Now() < midnight.AddSeconds(shortlyBefore)) {
            Base::Clock::Skip(step);
            _game.Settle();    // or the server seems silent for too long
        }
    }

    void LoseLine()
    {
        _game.Server().Do([](Server::GameServer& server) { server.DropAll(); });
        // The client has to notice the loss first; only then does Enter start from a failed line.
        _game.Until("the end of the line", [this] { return _game.Client->Phase == Net::NetPhase::Failed; });
        _game.Enter();
    }

private:
    void Hear()
    {
        // First letter and number of letters for ten ranges of Unicode, used in turn.
        constexpr std::pair<char32_t, uint32_t> scripts[] = {{U'A', 26},       {0x100, 128},    {0x391, 60}, {0x410, 64},
                                                             {0x531, 38},      {0x5D0, 27},     {0x621, 42}, {0x3041, 86},
                                                             {0xAC00, 11'172}, {0x4E00, 20'000}};
        constexpr uint32_t letters = 40;
        const auto& [first, count] = scripts[size_t(_lines) % std::size(scripts)];
        std::string text;
        for (uint32_t i = 0; i < letters; i++)
            Base::AppendUtf8(text, first + (uint32_t(_lines) / 10 * letters + i) % count);
        _lines++;
        _game.OnServer([&](Server::Player& player) {
            player.Send(Protocol::Game::ChatStoC{.Channel = Protocol::Game::ChatChannel::World,
                                                 .Text = text,
                                                 .SpeakerGlobalId = uint32_t(_lines),
                                                 .SpeakerName = Base::Format("Yolcu{0}", _lines)}
                            .ToSPack(Protocol::Game::ChatShowPos::Chat));
        });
    }

    PlayedGame& _game;
    int32_t _lines = 0;
};

}

/// Two hundred maps, a thousand lines in ten scripts, five hundred passers-by, three lost lines, two midnights.
TEST(Weekend, LeavesTheGameAsItBegan)
{
    // Twenty days in seconds, 1,728,000. The clock gets this age before the game is made, so the
    // whole run happens on a machine that has long been on.
    constexpr double threeWeeks = 20 * 24 * 3600;
    // Twelve mebibytes.
    constexpr size_t slack = 12 << 20;    // buffers keep the room that they needed once: for paths, for what is drawn
    const double age = Base::Clock::Age();
    Base::Clock::SetAge(threeWeeks);
    {
        // The inner block ends the game before the clock gets its old age back.
        PlayedGame game({.Level = 30});
        Weekend weekend(game);
        weekend.GoTo(Town);
        game.Wait(20);    // announcements go
        // The hint comes and goes with achievements, so it is hidden before the HUD is recorded,
        // and again before each later look.
        UI::ZelkW5AchievementUi::Instance->HintRect->SetActive(false);
        game.Frame();
        const std::set<std::string> hud = Pieces(game);
        Counts atFirst;
        size_t heap = 0;
        for (int32_t part = 0; part < Parts; part++) {
            SCOPED_TRACE(part);
            weekend.TravelAndTalk();
            weekend.LetPassersBy(Passers[part]);
            // Skipped once, so one part goes into the next on the same line; the others make three
            // losses.
            if (part != 2)
                weekend.LoseLine();
            if (part == 0 || part == 3)
                weekend.SleepOver();
            game.Wait(20);
            UI::ZelkW5AchievementUi::Instance->HintRect->SetActive(false);    // travellers achieve something now and then
            game.Frame();
            Engine::Application::MemoryRunsLow.Raise();    // only what is in use stays
            game.Wait(1);
            ASSERT_TRUE(game.Client->InTheWorld()) << game.Log();
            EXPECT_EQ(LettersThatCannotBeSeen(), "");
            // Only the first part sets the measure. Later ones must not move it, or slow growth
            // would go unnoticed.
            if (part > 0)
                continue;
            atFirst = Everything();    // with what is made once, such as the message of a lost line
            heap = TestData::HeapInUse();
        }
        std::vector<std::string> others;
        // Gives the pieces found in just one of the two sets, so missing, added and moved ones all
        // show. Both must be sorted, which std::set ensures.
        std::ranges::set_symmetric_difference(Pieces(game), hud, std::back_inserter(others));
        EXPECT_EQ(others, std::vector<std::string>());
        // Fewer than at first is fine. A kind that was not there then is looked up as 0, so a
        // single one of it fails.
        for (const auto& [kind, count] : Everything())
            EXPECT_LE(count, atFirst[kind]) << kind;
        // What the guild keeps about others may not outnumber the characters that the client still
        // knows.
        EXPECT_LE(game.Modules().Guild->Others.size(), game.Client->Others.Count() + game.Client->Npcs.Count());
        EXPECT_LT(TestData::HeapInUse(), heap + slack);
    }
    Base::Clock::SetAge(age);
}
