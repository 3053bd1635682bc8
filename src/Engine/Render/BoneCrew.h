#pragma once

#include "Engine/Core/Node.h"

#include <cstdint>

namespace Zelk::Engine {

class SkinnedMeshRenderer;

/// Moves all bones of a figure at once, and hands them to the device once for all of its parts.
class BoneCrew : public NodeMover {
public:
    static constexpr int NoSkin = -1;

    static inline uint32_t Changes = 1;      // of all crews; the others needn't be asked before the next one
    virtual uint32_t Version() const = 0;    // another one, of all crews, once skins have lost their numbers
    virtual int SkinOf(const SkinnedMeshRenderer& renderer) = 0;    // NoSkin: it hangs on other nodes too
    virtual uint32_t RowsOf(int skin) = 0;                          // their place in the list being recorded
    virtual const Node& Figure() const = 0;                         // in whose space they count
    virtual Bounds Joints() = 0;    // the box around all bones, there too; larger while nobody looks

protected:
    ~BoneCrew() = default;
};

}
