#pragma once

#include "Formats/IO/ByteReader.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Formats::Effects {

/// The places of a body that an effect can be attached to.
namespace SingPlace {
std::string Name(int32_t place);                        // "place29" for one that isn't there
std::optional<std::string_view> Bone(int32_t place);    // of the skeleton
bool IsRootRelative(int32_t place);                     // to the root of the model, not to its bone
}

/// The link from a bullet or an attack to a graphic effect: which one, where on the body and when.
struct GraphicEffectRef {
    static constexpr uint32_t NoEffect = 0xFFFFFFFF;
    static constexpr int32_t NoPlace = 29;

    uint32_t Version = 0;
    uint32_t EffectId = NoEffect;
    int32_t Place = 0;
    int32_t Place1 = NoPlace;
    int32_t LinkType = 0;
    bool SingMulti = true;
    bool HasOffset = false;
    bool DestroyAfterAction = false;
    float Delay = -1;    // seconds; -1 for none
    float Dir = 0;
    Base::Vec3 Offset;

    bool IsValid() const { return EffectId != NoEffect; }
    static GraphicEffectRef Read(IO::ByteReader& reader, bool inEditor);    // attack frames carry the editor's data, too
};

}
