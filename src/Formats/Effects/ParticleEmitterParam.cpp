/*
 * Reads a particle emitter: general settings first, then the key lists for power, color, alpha,
 * scale and roll, then texture and way. Read does the fixed fields itself and calls one helper for
 * each group, all appending to the same emitter. FileVersion is read first because the helpers
 * consult it to know which fields are there. Neither the fields nor the helper calls can be
 * reordered, since there are no offsets to find a group by.
 */
#include "Formats/Effects/ParticleEmitterParam.h"

namespace Zelk::Formats::Effects {

using IO::ByteReader;

namespace {

using Emitter = ParticleEmitterParam;

// What each version of the file brought.
constexpr uint32_t WithWorldDirection = 1;
constexpr uint32_t WithOwnAlphaKeys = 2;
constexpr uint32_t WithFlags = 2;
constexpr uint32_t WithWay = 3;

// The second placeholder of the message gets the position of the count, which Limited works out as
// four bytes back.
int64_t ReadKeyCount(ByteReader& reader) { return reader.Limited(reader.I32(), 100000, "anahtar sayısı geçersiz: {0} @ {1}"); }

// The fold over the comma operator reads from left to right, so the order of the arguments is the
// order in the file.
template <typename... Fields>
void ReadInts(ByteReader& reader, Fields&... fields)
{
    ((fields = reader.I32()), ...);
}
template <typename... Fields>
void ReadFloats(ByteReader& reader, Fields&... fields)
{
    ((fields = reader.F32()), ...);
}
template <typename... Fields>
void ReadFlags(ByteReader& reader, Fields&... fields)
{
    ((fields = reader.Flag32()), ...);
}

void ReadPower(ByteReader& reader, Emitter& emitter)
{
    for (int64_t left = ReadKeyCount(reader); left > 0; left--) {
        PowerKey key{.Direction = reader.Vec3(), .DirectionRange = reader.Vec3(), .Resistance = reader.F32()};
        // Version 0 has no world directions; they stay as the key initializes them, and Time
        // follows directly.
        if (emitter.FileVersion >= WithWorldDirection) {
            key.WorldDirection = reader.Vec3();
            key.WorldDirectionRange = reader.Vec3();
        }
        key.Time = reader.F32();
        emitter.Power.push_back(key);
    }
}

void ReadColorAndAlpha(ByteReader& reader, Emitter& emitter)
{
    // Before version 2 one key holds color and alpha interleaved: R, G, B, alpha, then the four
    // ranges in the same order, then time and lerp. It is split into two keys here, so users of
    // the emitter see separate lists whatever the version.
    const bool isTogether = emitter.FileVersion < WithOwnAlphaKeys;
    for (int64_t left = ReadKeyCount(reader); left > 0; left--) {
        ColorKey color;
        AlphaKey alpha;
        ReadInts(reader, color.R, color.G, color.B);
        if (isTogether)
            alpha.Alpha = reader.I32();
        ReadInts(reader, color.RRange, color.GRange, color.BRange);
        if (isTogether)
            alpha.AlphaRange = reader.I32();
        // Both keys get the shared time and lerp, so the lists of an old file have equal length
        // and matching moments.
        alpha.Time = color.Time = reader.F32();
        alpha.Lerp = color.Lerp = reader.Flag32();
        emitter.Color.push_back(color);
        if (isTogether)
            emitter.Alpha.push_back(alpha);
    }
    if (isTogether)
        return;
    // From version 2 on alpha has a count of its own, so its keys need not match those of color in
    // number or time.
    for (int64_t left = ReadKeyCount(reader); left > 0; left--)
        emitter.Alpha.push_back({reader.I32(), reader.I32(), reader.F32(), reader.Flag32()});
}

void ReadScale(ByteReader& reader, Emitter& emitter)
{
    for (int64_t left = ReadKeyCount(reader); left > 0; left--) {
        ScaleKey key{.Scale = reader.Vec3(), .ScaleRange = reader.Vec3()};
        // Uniform sits between the ranges and the time, and stays false in files before version 2.
        if (emitter.FileVersion >= WithFlags)
            key.Uniform = reader.Flag32();
        key.Time = reader.F32();
        key.Lerp = reader.Flag32();
        emitter.Scale.push_back(key);
    }
}

void ReadRoll(ByteReader& reader, Emitter& emitter)
{
    for (int64_t left = ReadKeyCount(reader); left > 0; left--) {
        RollKey key;
        ReadFloats(reader, key.X, key.Y, key.Z, key.XRange, key.YRange, key.ZRange, key.Time);
        key.Lerp = reader.Flag32();
        emitter.Roll.push_back(key);
    }
}

void ReadWay(ByteReader& reader, Emitter& emitter)
{
    // One count serves both lists. With 3 points and end points in use, six vectors follow: three
    // origins, then three ends.
    emitter.DestineWayPointNum = uint32_t(reader.Limited(reader.U32(), 100000, "yol noktası sayısı geçersiz: {0}"));
    ReadFlags(reader, emitter.DestineWayLerp, emitter.DestineWayUseEndPoint);
    const auto readPoints = [&](std::vector<Base::Vec3>& points) {
        for (uint32_t i = 0; i < emitter.DestineWayPointNum; i++)
            points.push_back(reader.Vec3());
    };
    readPoints(emitter.DestineWayOrigins);
    // Without end points DestineWayEnds stays empty although DestineWayPointNum isn't 0, so check
    // its size before indexing it by that number.
    if (emitter.DestineWayUseEndPoint)
        readPoints(emitter.DestineWayEnds);
}

}

ParticleEmitterParam ParticleEmitterParam::Read(ByteReader& reader)
{
    Emitter e;
    e.FileVersion = reader.U32();
    e.ParticleType = reader.U32();
    e.TextureId = reader.U32();
    e.EmitterType = reader.U32();
    ReadFloats(reader, e.Param1, e.Param2, e.Param3, e.BeginEmit, e.EndEmit);
    e.WholeRotation = reader.Vec3();
    e.WholeTranslation = reader.Vec3();
    const bool hasFlags = e.FileVersion >= WithFlags;
    // Files before version 2 keep the default, which is true here, while the scale-life flags
    // below default to false.
    if (hasFlags)
        e.FollowEmitter = reader.Flag32();
    e.ParticleNum = reader.I32();
    ReadFloats(reader, e.EmitInterval, e.EmitIntervalRange);
    e.PerEmitNum = reader.I32();
    ReadFloats(reader, e.Life, e.LifeRange, e.Speed, e.SpeedRange);
    ReadInts(reader, e.MinAngle, e.MaxAngle);
    if (hasFlags)
        ReadFlags(reader, e.PowerScaleLife, e.ColorScaleLife, e.AlphaScaleLife, e.ScaleScaleLife, e.RollScaleLife);

    ReadPower(reader, e);
    ReadColorAndAlpha(reader, e);
    ReadScale(reader, e);
    // FaceType lies between the scale and roll keys, which is why it is not read with the other
    // plain fields.
    e.FaceType = reader.U32();
    ReadRoll(reader, e);

    e.EmitterRoll = reader.Flag32();
    e.UnitOffset = reader.Vec3();
    // The addresses are listed in file order, and the loop reads one word into each.
    for (uint32_t* field : {&e.TexturePlayMode, &e.HorTexNum, &e.VerTexNum, &e.BeginTex, &e.EndTex})
        *field = reader.U32();
    e.ChangeTexTime = reader.F32();
    ReadInts(reader, e.AlphaBlendMode, e.ColorOffsetMode);
    // Before version 3 the record ends here, with no way points and the defaults for the way.
    if (e.FileVersion >= WithWay)
        ReadWay(reader, e);
    return e;
}

}
