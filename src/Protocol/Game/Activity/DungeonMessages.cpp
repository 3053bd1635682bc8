/*
 * Builds and reads the messages for entering dungeons. A client's requests are parsed strictly or
 * give none. The list of dungeons is packed tightly: FbInfoList chooses a width for each number
 * with WidthOf and writes it with WriteNarrow, and ReadFbInfoList undoes this from the flag byte.
 * The other builders put small values into the parameters and 32-bit ones into the data.
 */
#include "Protocol/Game/Activity/DungeonMessages.h"

#include "Base/Text.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Protocol::Game::DungeonMessages {

using ArchiveExtensions::Pack;

namespace {

constexpr uint16_t DungeonCountdown = 1;

// Numbers of the list take as few bytes as they need. Half a flag byte tells how many.
enum Width : uint8_t { FourBytes = 1, TwoBytes = 2, OneByte = 4, NoBytes = 8 };

Width WidthOf(uint32_t value)
{
    // 65536 takes four bytes, 300 two, 255 one, and 0 none.
    return value > UINT16_MAX ? FourBytes : value > UINT8_MAX ? TwoBytes : value ? OneByte : NoBytes;
}

void WriteNarrow(ArchiveWriter& w, uint32_t value)
{
    const Width width = WidthOf(value);
    // 4 / width turns the flag into a count: 1, 2, 4 and 8 give 4, 2, 1 and 0 bytes. The low bytes
    // stand first, so 300 becomes 2C 01.
    w.Bytes(U32(value).substr(0, 4 / width));
}

uint32_t ReadNarrow(ArchiveReader& r, int flags)
{
    // Looks at the low four bits only, so the caller shifts the upper half down. For NoBytes
    // nothing is read and the value is 0.
    return flags & FourBytes ? r.U32() : flags & TwoBytes ? r.U16() : flags & OneByte ? r.U8() : 0;
}

}

std::string U32(uint32_t value) { return Pack(value); }

std::optional<EntryRequest> EntryRequest::Parse(const HPackMessage& m)
{
    // The data must be the scene and nothing else; a missing or longer one is refused.
    if (m.Data.size() != sizeof(uint32_t))
        return std::nullopt;
    // The table index has 32 bits and is put together from two 16-bit parameters.
    return EntryRequest{m.Para1, FeatureWire::Join(m.Para2, m.Para3), ArchiveReader(m.Data).U32()};
}

void AskInfo::Fields(ArchiveFields& f)
{
    f(TeamId, AskId, SceneId);
    f.ShortText(Name, UINT8_MAX);
}

std::string Answer::Data(bool accept, const AskInfo& info) { return Pack(uint8_t(accept)) + info.ToArray(); }

std::optional<Answer> Answer::Parse(const HPackMessage& m)
{
    try {
        ArchiveReader r(m.Data);
        // Braces evaluate from left to right, so the accept byte is read before the info, in the
        // order in which Data writes them.
        return Answer{r.U8() != 0, AskInfo::Read(r)};
    } catch (const ArchiveUnderflowException&) {
        return std::nullopt;
    }
}

std::vector<FbInfoEntry> ReadFbInfoList(std::string_view payload)
{
    ArchiveReader r(payload);
    // The leading byte that FbInfoList writes as 0 is skipped unchecked.
    r.U8();
    return FeatureWire::ReadList(r, r.I32(), [](ArchiveReader& from) {
        const uint8_t flags = from.U8();
        // The low half of the flags belongs to the seconds, the high half to the scene. The braces
        // keep the reads in the order of writing.
        return FbInfoEntry{ReadNarrow(from, flags), ReadNarrow(from, flags >> 4), from.U8()};
    });
}

SPackMessage FbInfoList(const std::vector<FbInfoEntry>& entries)
{
    ArchiveWriter w;
    w.U8(0);
    w.I32(int32_t(entries.size()));
    for (const FbInfoEntry& entry : entries) {
        // 300 seconds and scene 70000 give 2 | 1 << 4 = 0x12. Two bytes, four bytes and the count
        // follow, so the entry takes 8 bytes.
        w.U8(uint8_t(WidthOf(entry.CoolSeconds) | WidthOf(entry.Scene) << 4));
        WriteNarrow(w, entry.CoolSeconds);
        WriteNarrow(w, entry.Scene);
        w.U8(entry.Count);
    }
    return {FmiCmd::FMI_STOC_PLAYER_FBINFO_RETRUN, InfoInitList, None, None, std::move(w).ToArray()};
}

SPackMessage EntryResult(std::optional<uint16_t> error, std::optional<uint32_t> scene)
{
    // The scene is sent only along with an error; on success it is dropped, and the data is empty.
    return {FmiCmd::FMI_STOC_FUBEN_ENTEY_INFO, error ? EntryError : EntryOk, error.value_or(None), None,
            error && scene ? U32(*scene) : ""};
}

SPackMessage FbInfo(uint16_t type, uint16_t count, uint32_t phy)
{
    return {FmiCmd::FMI_STOC_PLAYER_FBINFO_RETRUN, type, None, count, U32(phy)};
}
SPackMessage CountReset() { return {FmiCmd::FMI_STOC_PLAYER_FBINFO_RETRUN, InfoCountReset, None, None}; }
SPackMessage Ask(const AskInfo& info) { return {FmiCmd::FMI_STOC_PLAYER_FBINFO_RETRUN, InfoAsk, None, None, info.ToArray()}; }

SPackMessage StartCountdown(int64_t startUnix, uint32_t leftSeconds, uint32_t phy)
{
    // The start has 64 bits, so the data is 8 + 4 + 4 bytes.
    return {FmiCmd::FMI_STOC_START_COUNTDOWN, DungeonCountdown, None, None, Pack(startUnix, leftSeconds, phy)};
}

// Names the same kind of countdown as StartCountdown, with phy as the only data.
SPackMessage KillCountdown(uint32_t phy) { return {FmiCmd::FMI_STOC_KILL_COUNTDOWN, DungeonCountdown, None, None, U32(phy)}; }
SPackMessage ChangeSceneFailed(uint32_t phy, uint32_t grp)
{
    return {FmiCmd::FMI_STOC_CHANGSCENE_FAILED, uint8_t(phy), uint8_t(grp), None};
}
SPackMessage Error(uint16_t code, uint32_t phy) { return {FmiCmd::FMI_STOC_ERRO, code, None, None, U32(phy)}; }

std::optional<SPackMessage> PublicText(std::string_view text, uint16_t pos, uint32_t msgType)
{
    // msgType is an index into this, not the number on the wire: 1 is sent as 3, and 3 as 5.
    constexpr uint16_t kinds[] = {0, 3, 4, 5};
    constexpr size_t longest = 230;
    // Keeps the index inside the table; from 4 on there is no message.
    if (msgType >= std::size(kinds))
        return std::nullopt;
    // The limit counts UTF-16 units, not bytes, so the text may take more than 230 bytes.
    return SPackMessage{FmiCmd::FMI_STOC_PUBLIC_MESSAGE, kinds[msgType], pos, 0,
                        FeatureWire::TerminatedText(Base::Utf16Substring(text, 0, longest))};
}

SPackMessage DangerPanel(uint32_t pic, uint32_t text, uint32_t effect)
{
    // The parameters are 0 here and not None as in most messages above.
    return {FmiCmd::FMI_STOC_ENTER_DANGER_ROOM, 0, 0, 0, Pack(pic, text, effect)};
}

}
