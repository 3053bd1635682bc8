/*
 * Splits the data of game master commands into ASCII words and builds console and public messages.
 */
#include "Protocol/Game/World/GmMessages.h"

#include "Base/Text.h"
#include "Protocol/Game/Core/ArchiveWriter.h"

#include <array>

namespace Zelk::Protocol::Game {

std::vector<std::string> GmMessages::WizardArgs(std::string_view data)
{
    data = data.substr(0, WizardMaxData);
    // Text ends at the first zero byte; without one, find gives npos and the whole text stays.
    data = data.substr(0, data.find('\0'));
    std::vector<std::string> args;
    for (const std::string_view piece : Base::SplitAny(data, " \t\r\n", true))
        args.push_back(WizardData(Base::FromLatin1(piece)));
    return args;
}

std::string GmMessages::WizardData(std::string_view args)
{
    std::string ascii;
    // Goes by UTF-16 units, so a character that needs a surrogate pair becomes two question marks.
    for (const char16_t unit : Base::ToUtf16(args))
        ascii += unit < 128 ? char(unit) : '?';
    return ascii;
}

SPackMessage GmMessages::ConsoleMsg(std::string_view text)
{
    constexpr size_t MaxUnits = 230;
    ArchiveWriter w;
    w.Utf16(Base::Utf16Substring(text, 0, MaxUnits));
    return {FmiCmd::FMI_STOC_CONSOLE_MSG, 0, 0, 0, std::move(w).ToArray()};
}

std::optional<SPackMessage> GmMessages::PublicMessage(uint32_t textId, uint16_t pos, int32_t msgType)
{
    constexpr std::array<uint16_t, 4> Kinds = {10, 13, 14, 15};
    // The type is an index into Kinds: 2 gives 14, while -1 and 4 give no message.
    if (msgType < 0 || size_t(msgType) >= Kinds.size())
        return std::nullopt;
    return SPackMessage{FmiCmd::FMI_STOC_PUBLIC_MESSAGE, Kinds[size_t(msgType)], pos, 0, ArchiveExtensions::Pack(textId)};
}

}
