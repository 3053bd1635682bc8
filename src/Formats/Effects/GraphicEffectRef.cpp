/*
 * Reads the link to a graphic effect and maps place numbers to names and bones. The record grew
 * over time, so Read checks its version before each optional field, and ReadPlacement handles both
 * the loose and the packed form of the place. Fields that a version lacks keep the defaults of the
 * struct. The place tables are indexed by the same numbers that Read stores in Place.
 */
#include "Formats/Effects/GraphicEffectRef.h"

namespace Zelk::Formats::Effects {

namespace SingPlace {

namespace {

struct PlaceInfo {
    std::string_view Name, Bone;
};

// clang-format off
constexpr PlaceInfo Places[] = {
    {"bip", "Bip01"},
    {"head", "Bip01 Head"},
    {"clavicleL", "Bip01 L Clavicle"}, {"clavicleR", "Bip01 R Clavicle"},
    {"handL", "Bip01 L Hand"},         {"handR", "Bip01 R Hand"},
    {"forearmL", "Bip01 L Forearm"},   {"forearmR", "Bip01 R Forearm"},
    {"upperarmL", "Bip01 L Upperarm"}, {"upperarmR", "Bip01 R Upperarm"},
    {"footL", "Bip01 L Foot"},         {"footR", "Bip01 R Foot"},
    {"calfL", "Bip01 L Calf"},         {"calfR", "Bip01 R Calf"},
    {"thighL", "Bip01 L Thigh"},       {"thighR", "Bip01 R Thigh"},
    {"overhead", "Bip01 Head"},
    {"soleCenterUp", "Bip01 L Foot"},
    {"soleCenter", "Bip01 L Foot"},
    {"weapon00", "Weapon00"}, {"weapon01", "Weapon01"}, {"weapon02", "Weapon02"}, {"weapon03", "Weapon03"},
    {"weapon04", "Weapon04"}, {"weapon05", "Weapon05"},
    {"weapon06", "Bone75"}, {"weapon07", "Bone01"}, {"weapon08", "Bone28(mirrored)"}, {"weapon09", "Bone28"},
};
// clang-format on
constexpr int32_t FirstOfRoot = 16;
// Places 16 to 18 are overhead, soleCenterUp and soleCenter. These are indices into the table, so
// inserting a row before them would break both bounds.
constexpr int32_t LastOfRoot = 18;

// The table has 29 rows, so NoPlace (29) is the first number that is not known.
bool IsKnown(int32_t place) { return place >= 0 && place < int32_t(std::size(Places)); }

}

std::string Name(int32_t place) { return IsKnown(place) ? std::string(Places[place].Name) : "place" + std::to_string(place); }
std::optional<std::string_view> Bone(int32_t place) { return IsKnown(place) ? std::optional(Places[place].Bone) : std::nullopt; }
bool IsRootRelative(int32_t place) { return place >= FirstOfRoot && place <= LastOfRoot; }

}

namespace {

// Versions that changed the record.
constexpr uint32_t WithDirection = 1002;
constexpr uint32_t WithEditorData = 1003;
constexpr uint32_t Packed = 1004;
constexpr uint32_t WithSecondPlace = 1005;
constexpr uint32_t WithOffset = 1006;

constexpr float ShortestDelay = 0.001f;

void ReadPlacement(IO::ByteReader& reader, GraphicEffectRef& ref)
{
    if (ref.Version < Packed) {
        ref.Place = reader.I32();
        ref.LinkType = reader.I32();
        return;
    }
    // From the lowest bit: six bits Place, six Place1, two LinkType, then one each for SingMulti,
    // HasOffset and DestroyAfterAction. In version 1006, 0xD184 gives Place 4, Place1 6, LinkType
    // 1, SingMulti and HasOffset set.
    const uint32_t bits = reader.U32();
    ref.Place = bits & 63;
    ref.LinkType = bits >> 12 & 3;
    ref.SingMulti = bits >> 14 & 1;
    if (ref.Version >= WithSecondPlace)
        ref.Place1 = bits >> 6 & 63;
    if (ref.Version >= WithOffset) {
        ref.HasOffset = bits >> 15 & 1;
        ref.DestroyAfterAction = bits >> 16 & 1;
    }
}

void SkipEditorData(IO::ByteReader& reader)
{
    constexpr uint32_t lastWithData = 1001;
    // The block has a version of its own; above 1001 it consists of that word alone.
    if (reader.U32() > lastWithData)
        return;
    if (const int32_t length = reader.I32(); length > 0)
        reader.Skip(length);
}

}

GraphicEffectRef GraphicEffectRef::Read(IO::ByteReader& reader, bool inEditor)
{
    GraphicEffectRef ref{.Version = reader.U32(), .EffectId = reader.U32()};
    ReadPlacement(reader, ref);
    // Six bits can hold up to 63, and older records a whole integer. NoPlace itself is let
    // through.
    if (ref.Place < 0 || ref.Place > NoPlace)
        ref.Place = 0;
    ref.Delay = reader.F32();
    // A delay of 0 also becomes -1, so there is one value for none.
    if (ref.Delay < ShortestDelay)
        ref.Delay = -1;
    if (ref.Version >= WithDirection)
        ref.Dir = reader.F32();
    // Needs no version check: ReadPlacement sets HasOffset only from 1006 on.
    if (ref.HasOffset)
        ref.Offset = reader.Vec3();
    if (inEditor && ref.Version >= WithEditorData && ref.Version <= WithOffset)
        SkipEditorData(reader);
    return ref;
}

}
