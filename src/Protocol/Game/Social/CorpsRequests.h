#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

/// An invitation into a guild, as the invited player gets it.
struct CorpsInvite : FeatureRecord<CorpsInvite> {
    static constexpr int32_t Size = 148, NameChars = 64;

    int32_t LeaderRoleId = 0, LeaderCrid = 0;
    std::string LeaderName = {};
    int32_t Level = 0, Profession = 0;
    uint32_t SceneRaw = 0;
    void Fields(ArchiveFields& f);

    using FeatureRecord::Read;
    static CorpsInvite Read(std::string_view bytes);    // throws ProtocolException for any other size
};

/// What members ask of their guild, and how the server reads it. Its readers give nothing for a payload of the wrong size.
namespace CorpsRequests {

constexpr size_t NameBufferChars = 20, MaxNameChars = 14, MaxProclamationChars = 100;

constexpr std::pair<uint16_t, uint16_t> IdParas(uint32_t id) { return {FeatureWire::High(id), FeatureWire::Low(id)}; }
inline std::string NameData(std::string_view name) { return FeatureWire::TerminatedText(name); }
std::string U32Data(const std::vector<uint32_t>& values);

struct InviteAnswer {
    bool Accept = false;
    uint32_t LeaderRoleId = 0;
};

inline uint32_t Id(const HPackMessage& m) { return FeatureWire::Join(m.Para2, m.Para3); }
inline uint32_t InviteTarget(const HPackMessage& m) { return FeatureWire::Join(m.Para2, m.Para1); }
std::optional<std::vector<uint32_t>> U32s(const HPackMessage& m, size_t n);
std::optional<std::string> CreateName(std::string_view payload);
std::optional<std::string> Proclamation(std::string_view payload);
std::optional<std::string> AnnouncementText(std::string_view payload);
std::optional<InviteAnswer> Answer(const HPackMessage& m);

}

/// The leader calls the members to where he stands.
namespace LeaderCallMessages {

constexpr uint16_t N = NoPara;

struct Call : FeatureRecord<Call> {
    static constexpr size_t Size = 24;

    uint32_t Scene = 0, LeaderGid = 0, LeaderCrid = 0;
    float X = 0, Z = 0;
    uint32_t CorpsId = 0;
    void Fields(ArchiveFields& f) { f(Scene, LeaderGid, LeaderCrid, X, Z, CorpsId); }
};

/// The answer of a member who comes.
struct Coming : FeatureRecord<Coming> {
    static constexpr size_t Size = 16;

    uint32_t Scene = 0, LeaderGid = 0;
    float X = 0, Z = 0;
    void Fields(ArchiveFields& f) { f(Scene, LeaderGid, X, Z); }
};

SPackMessage Apply(uint32_t scene, uint32_t leaderGid, uint32_t leaderCrid, float x, float z, uint32_t corps);
SPackMessage UseBegin(int64_t time);
inline Call ParseApply(std::string_view payload) { return Call::FromBytes(payload); }
std::optional<Coming> Answer(std::string_view payload);

}

}
