// What the server says of the season card, the pass and the collection. The first byte chooses the message, the next three are its
// arguments. The same bytes are also read as tables.

#include "Features/Season/TalvorCollectionRules.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Fuzz/Fuzz.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

using namespace Zelk;
using namespace Zelk::Talvor;
using TestData::Hex;

std::vector<std::string> Fuzz::Seeds()
{
    // The four bytes before the bar are the choice and the arguments, the rest is the payload. The
    // last seed is JSON for the tables; as a message its "{" is 123, and 123 % 6 = 3 chooses
    // 14963.
    return {
        Hex("00 00 00 00 | 0100 01 00 00*24 32 E8030000 34300000 0C 00*24 01 02 0A0101 0B0200"),
        Hex("01 01 00 0D | 10370000"),
        Hex("02 00 02 01 | 00 0100 0100 00*12 01 0100 07000000 0200 4179 64000000 09 0000"),
        Hex("03 00 00 00 | 01 00 0100 00*16 14 0A 01 02 32 03 0400 0A00 01 00"),
        Hex("04 00 00 00 | 0200 0100 00 0100 D107 00 09000000 14000000 01 020001 01 010001 0300"),
        Hex("05 00 00 00 | 01000000 0500 0A00 01"),
        R"({"xp": {"BgWin": 5}, "lists": [{"id": 1, "key": "bg", "points": {"BgWin": 30}}], "card": {"rewards": [{"tier": 5}]}})"};
}

void Fuzz::Run(std::string_view input)
{
    // The order matches the first byte of the seeds, 0 to 5, so a new number belongs at the end,
    // with a seed of its own.
    constexpr uint16_t messages[] = {14960, 14961, 14962, 14963, 14950, 14952};
    // The first four bytes are read by index below; a payload may be empty.
    if (input.size() < 4)
        return;
    TalvorSeasonData::Parse(input);

    TestData::ModuleLink server;
    ZelkTalvorSeason season(server.Link);
    ZelkTalvorCollection collection(server.Link);
    TalvorSeasonInfo card;
    card.SeasonId = 1;
    // The season gets a card before anything else, so the request and the later calls have one to
    // work on.
    season.Inject(Protocol::Game::TalvorSeasonMessages::Info(0, 0, 0, card));
    // Asked before the message is said, so that a ranking can arrive as the answer to a request.
    season.RequestRank(1, 0);
    server.Say(messages[uint8_t(input[0]) % std::size(messages)], {uint8_t(input[1]), uint8_t(input[2]), uint8_t(input[3])},
               std::string(input.substr(4)));
    season.Tick(0);
    season.ClaimAll();
    season.PlatSecondsLeft();
    // The rules are run on what both modules hold now, whichever of them the message was meant
    // for. The pointers are only lent; the modules keep the data.
    TalvorSeasonRules::Fill(season.Info.get());
    TalvorCollectionRules::TitlesOf(collection.Info.get(), "bg");
    TalvorCollectionRules::NextReward(collection.Info.get());
}
