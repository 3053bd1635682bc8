#include "Fuzz/Fuzz.h"
#include "Protocol/Structs/GateRecords.h"
#include "Protocol/Structs/LoginServerRecords.h"

#include <cstdlib>

using namespace Zelk::Protocol::Structs;

namespace {

/// A record that was read is as long as it says and reads back the same.
template <typename Record>
void Read(std::string_view input)
{
    if (input.size() < Record::Size)
        return;
    const std::string bytes = Record::Read(input).ToArray();
    if (bytes.size() < Record::Size || Record::Read(bytes).ToArray() != bytes)
        std::abort();
}

template <typename... Record>
void ReadEach(std::string_view input)
{
    (Read<Record>(input), ...);
}

}

std::vector<std::string> Fuzz::Seeds()
{
    SBaseCharacterInfo character;
    character.CharacterName = "Ayşe";
    character.SetExtraInfo({});
    SLsEnterGame enter;
    enter.User = "ali";
    return {character.ToArray(), enter.ToArray(), SBaseClientInfo().ToArray(), SLoginUserAccountTurkeySteam().ToArray()};
}

void Fuzz::Run(std::string_view input)
{
    ReadEach<SLoginUserAccount, SLoginUserAccountEx, SLoginUserAccountTurkeySteam, SLsEnterGame, SLsEnterGameEx, SLsNeedQueue>(
        input);
    ReadEach<SLsShellBattleFieldInfoClient, SLsShellGateInfo, SEsResponseShellAddr2, SLsValidateUserAccountBack>(input);
    ReadEach<SBaseLoginInfo, SBaseClientInfo, SBaseCharacterInfo, SChaExtraInfo, SEnterGameExtraInfo, SEnterGameInfoHeader>(
        input);
}
