/*
 * Reads the input as each of the fixed login records in turn and checks that writing and reading
 * again changes nothing. ReadEach hands the same bytes to Read for each type, and Read makes its
 * round trips through Again. A difference aborts.
 */
#include "Fuzz/Fuzz.h"
#include "Protocol/Structs/GateRecords.h"
#include "Protocol/Structs/LoginServerRecords.h"

#include <cstdlib>

using namespace Zelk::Protocol::Structs;

namespace {

template <typename Record>
std::string Again(std::string_view bytes)
{
    return Record::Read(bytes).ToArray();
}

/// A record that was read is as long as it says and reads back the same, once its longest texts are cut to leave a zero.
template <typename Record>
void Read(std::string_view input)
{
    // Shorter input is skipped rather than counted as a find.
    if (input.size() < Record::Size)
        return;
    // The first round trip may shorten a text that fills its whole field. The result of the second
    // is therefore the form to compare with, and a third has to reproduce it exactly.
    const std::string bytes = Again<Record>(Again<Record>(input));
    if (bytes.size() < Record::Size || Again<Record>(bytes) != bytes)
        std::abort();
}

// The fold over the comma runs the types from left to right.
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
