// What the server says of titles and achievements. The first byte chooses the message, the next two are its arguments.

#include "Features/Character/ZelkAchievements.h"
#include "Features/Character/ZelkTitles.h"
#include "Fuzz/Fuzz.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

using namespace Zelk;
using TestData::Hex;

std::vector<std::string> Fuzz::Seeds()
{
    // In the first seed 00 chooses message 13544, 14 and FF are the arguments 20 and 255, and the
    // payload follows the bar.
    return {Hex("00 14 FF | 00 0100 14000000 2C010000 2D010000 78000000"), Hex("01 03 00 | 14000000 2C010000 2D010000 FFFFFFFF"),
            Hex("01 00 01 | 2C010000"), Hex("03 05 00 | 01000000 01000000 02000000 07000000 00*16 1027000000000000")};
}

void Fuzz::Run(std::string_view input)
{
    constexpr uint16_t messages[] = {13544, 13543, 13240, 13241, 13178};
    // Three bytes are enough: substr(3) then gives an empty payload, which the modules must cope
    // with as well.
    if (input.size() < 3)
        return;
    // The tables are static and outlive a run, so they are set anew each time, before the module
    // that uses them is made.
    Achievements::ZelkAchievements::SetTables({{{.Id = 1, .Type = 1}}}, {});
    TestData::ModuleLink server;
    Titles::ZelkTitles titles(server.Link);
    Achievements::ZelkAchievements achievements(server.Link);
    server.Say(messages[uint8_t(input[0]) % std::size(messages)], {uint8_t(input[1]), uint8_t(input[2])},
               std::string(input.substr(3)));
    for (const Titles::TitleEntry& title : titles.List())
        titles.RemainingText(&title, 1000);
    achievements.Recent(2);
}
