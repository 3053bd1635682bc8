/*
 * Builds and reads the messages of the city siege, and those that change the state of a building.
 * The two fixed-size records list their layout once in Fields, which serves both directions, so a
 * change there alters what is sent and what is understood alike. Names pass through NameBuffer and
 * ReadName. The server's siege messages all go through Message, which sets the command and narrows
 * the parameters.
 */
#include "Protocol/Game/Contest/SiegeMessages.h"

#include "Base/Text.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

namespace {

void NameField(ArchiveFields& f, std::string& name)
{
    if (f.Reading())
        name = SiegeWire::ReadName(f.Reader().View(SiegeWire::NameBytes));
    else
        f.Writer().Bytes(SiegeWire::NameBuffer(name));
}

void NameFields(ArchiveFields& f, std::span<std::string> names)
{
    for (std::string& name : names)
        NameField(f, name);
}

// Both parameters keep only their low 16 bits, so a scene of 70000 would arrive as 4464.
SPackMessage Message(uint16_t sub, int32_t para2, int32_t para3, std::string data = {})
{
    return {FmiCmd::FMI_STOC_QX_CITY_BATTLE, sub, uint16_t(para2), uint16_t(para3), std::move(data)};
}

}

void SiegeWire::Name(std::span<char> destination, std::string_view text)
{
    std::copy_n(NameBuffer(text).begin(), std::min(destination.size(), NameBytes), destination.begin());
}

std::string SiegeWire::ReadName(std::string_view source) { return FeatureWire::ReadTerminatedText(source.substr(0, NameBytes)); }

std::string SiegeWire::NameBuffer(std::string_view text)
{
    // Cutting to 19 units before the field is padded with zeros leaves room for an end within the
    // 20 units that a reader looks at.
    std::string field = FeatureWire::PlainText(Base::Utf16Substring(text, 0, SiegeKingInfo::NameChars - 1));
    field.resize(NameBytes);
    return field;
}

// The fields add up to Size: 8 + 2 * 40 + 16 = 104. Size must follow any change here, since Parse
// compares with it.
void SiegeKingInfo::Fields(ArchiveFields& f)
{
    f(KingId, KingProfession);
    NameField(f, KingName);
    NameField(f, CorpsName);
    f(CorpsLevel, MemberNum, CorpsId, Activity);
}

std::optional<SiegeKingInfo> SiegeKingInfo::Parse(std::string_view bytes)
{
    return bytes.size() == Size ? std::optional(FromBytes(bytes)) : std::nullopt;
}

void SiegeResultInfo::Fields(ArchiveFields& f)
{
    f(SceneId, VictoryCorps, DefenceCorps, Corps[1], Corps[2], Corps[3], Point, Kill, Beachhead, Mvp, Money, UpdateTime);
    // The defender has no place of its own among the guild ids: it travels as DefenceCorps, so a
    // writer's Corps[0] is not sent and a reader fills it from there.
    if (f.Reading())
        Corps[0] = DefenceCorps;
    NameFields(f, KingName);
    NameFields(f, CorpsName);
    f(KingProfession);
    NameFields(f, MvpName);
    // These last 4 bytes complete the 600 of Size: 112 of numbers, 320 of king and guild names, 4
    // of professions, 160 of MVP names.
    f.Constant(uint32_t(0));
}

std::optional<SiegeResultInfo> SiegeResultInfo::Parse(std::string_view bytes)
{
    return bytes.size() == Size ? std::optional(FromBytes(bytes)) : std::nullopt;
}

namespace SiegeMessages {

SPackMessage Countdown(uint16_t phase, uint32_t seconds)
{
    return Message(SiegeOp::UiPic, SiegeOp::UiCountdown, phase, Pack(seconds));
}

SPackMessage Ui(uint16_t kind) { return Message(SiegeOp::UiPic, kind, NoPara); }

SPackMessage LeaderInfo(const SiegeKingInfo& king)
{
    return Message(SiegeOp::UiPic, SiegeOp::UiCorpsLeader, NoPara, king.ToBytes());
}

SPackMessage Result(int32_t scene, int32_t version, const SiegeResultInfo* result)
{
    return Message(SiegeOp::OccupyResult, scene, version, result ? result->ToBytes() : std::string());
}

SPackMessage CorpsInfo(int32_t weeks, int32_t cityType, const SiegeKingInfo* king)
{
    return Message(SiegeOp::CorpsInfoResult, weeks, cityType, king ? king->ToBytes() : std::string());
}

SPackMessage OccupyInfo(const std::vector<Attacked>& cities)
{
    std::string data = Pack(uint32_t(cities.size()));
    for (const Attacked& city : cities)
        data += Pack(city.Scene, city.DefenceCorps);
    return Message(SiegeOp::OccupyInfoResult, int32_t(cities.size()), NoPara, std::move(data));
}

SPackMessage CorpsName(int32_t scene, std::string_view name)
{
    return Message(SiegeOp::CorpsNameResult, scene, NoPara, SiegeWire::NameBuffer(name));
}

void Add(HPackChainWriter& chain, uint16_t sub, uint16_t scene, uint16_t version)
{
    chain.Add(FmiCmd::FMI_CTOS_QX_CITY_BATTLE, sub, scene, version);
}

Request Parse(const HPackMessage& m) { return {m.Para1, m.Para2, m.Para3}; }

}

namespace BuildingStateMessages {

std::string Data(uint32_t scriptId, int32_t state, int32_t aniMode, bool eraseGrid)
{
    // Parse takes the 1 as the sign that an erase byte counts. The widths 4 + 1 + 4 + 4 + 1 give
    // the 14 of DataSize.
    return Pack(scriptId, uint8_t(1), state, aniMode, uint8_t(eraseGrid));
}

SPackMessage Update(uint16_t scenePhy, uint16_t sceneGrp, uint32_t scriptId, int32_t state, int32_t aniMode, bool eraseGrid)
{
    return {FmiCmd::FMI_STOC_OBJ_SCRIPT_CMD, UpdateBuildingState, scenePhy, sceneGrp, Data(scriptId, state, aniMode, eraseGrid)};
}

std::optional<Building> Parse(std::string_view block)
{
    constexpr size_t Shortest = 9;
    if (block.size() < Shortest)
        return std::nullopt;
    ArchiveReader r(block);
    Building building{r.U32()};
    const bool saysErase = r.U8() != 0;
    building.State = r.I32();
    // The tail may be absent: blocks of 9 to 12 bytes keep the defaults, 13 bring the animation
    // mode, and only a 14th can set Erase, provided the flag before the state was not 0.
    if (r.Remaining() >= 4) {
        building.AniMode = r.I32();
        building.Erase = saysErase && r.Remaining() > 0 && r.U8() != 0;
    }
    return building;
}

}

}
