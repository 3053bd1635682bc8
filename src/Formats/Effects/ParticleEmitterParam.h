#pragma once

#include "Formats/IO/ByteReader.h"

#include <cstdint>
#include <vector>

namespace Zelk::Formats::Effects {

// What changes over the life of a particle, at moments of it. A range is what chance adds.

struct PowerKey {
    Base::Vec3 Direction, DirectionRange;
    float Resistance = 0;
    Base::Vec3 WorldDirection, WorldDirectionRange;
    float Time = 0;
};

struct ColorKey {
    int32_t R = 0, G = 0, B = 0;
    int32_t RRange = 0, GRange = 0, BRange = 0;
    float Time = 0;
    bool Lerp = false;
};

struct AlphaKey {
    int32_t Alpha = 0, AlphaRange = 0;
    float Time = 0;
    bool Lerp = false;
};

struct ScaleKey {
    Base::Vec3 Scale, ScaleRange;
    bool Uniform = false;
    float Time = 0;
    bool Lerp = false;
};

struct RollKey {
    float X = 0, Y = 0, Z = 0;
    float XRange = 0, YRange = 0, ZRange = 0;
    float Time = 0;
    bool Lerp = false;
};

/// The whole description of a particle emitter.
struct ParticleEmitterParam {
    uint32_t FileVersion = 0;
    uint32_t ParticleType = 1;
    uint32_t TextureId = 0;

    // Where and when it emits.
    uint32_t EmitterType = 0;
    float Param1 = 0, Param2 = 0, Param3 = 0;
    float BeginEmit = -1, EndEmit = -1;
    Base::Vec3 WholeRotation, WholeTranslation;
    bool FollowEmitter = true;
    int32_t ParticleNum = 10;
    float EmitInterval = 0.1f, EmitIntervalRange = 0;
    int32_t PerEmitNum = 1;

    // What a particle begins with.
    float Life = 1, LifeRange = 0.1f;
    float Speed = 0, SpeedRange = 0;
    int32_t MinAngle = 0, MaxAngle = 180;

    // What becomes of it.
    bool PowerScaleLife = false, ColorScaleLife = false, AlphaScaleLife = false, ScaleScaleLife = false, RollScaleLife = false;
    std::vector<PowerKey> Power;
    std::vector<ColorKey> Color;
    std::vector<AlphaKey> Alpha;
    std::vector<ScaleKey> Scale;
    uint32_t FaceType = 0;
    std::vector<RollKey> Roll;
    bool EmitterRoll = false;
    Base::Vec3 UnitOffset;

    // Its picture.
    uint32_t TexturePlayMode = 0;
    uint32_t HorTexNum = 1, VerTexNum = 1;
    uint32_t BeginTex = 0, EndTex = 0;
    float ChangeTexTime = -1;
    int32_t AlphaBlendMode = 0, ColorOffsetMode = 0;

    // The way it is drawn along.
    uint32_t DestineWayPointNum = 0;
    bool DestineWayLerp = false;
    bool DestineWayUseEndPoint = true;
    std::vector<Base::Vec3> DestineWayOrigins, DestineWayEnds;

    static ParticleEmitterParam Read(IO::ByteReader& reader);
};

}
