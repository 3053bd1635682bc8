#pragma once

#include "Motion.h"

#include <array>

namespace Figures {

/// The bones of what walks on four feet. Its hind legs are called like people's legs, its front legs like their arms.
enum BeastBone {
    BeastBip,
    BeastPelvis,
    BeastSpine,
    BeastChest,
    BeastNeck,
    BeastHead,
    BeastJaw,
    BeastTail,
    BeastTailEnd,
    BeastLegs,    // shoulder or hip, knee, hock, toe: front left, front right, hind left, hind right
    BeastBones = BeastLegs + 16
};

/// How it is built, in metres.
struct BeastBuild {
    float Height, Length;     // of the shoulders; between front and hind legs
    float Hips = 1;           // their height, 1: as the shoulders
    float Wide = 0.16f;       // between the legs, half
    Vec3 Neck, Head, Nose;    // from the shoulders; from there; from there
    Vec3 Tail;                // from the hips
    float Foot = 0.3f;        // share of the leg below the hock
};

Skeleton BeastSkeleton(const BeastBuild& build);

/// How a beast stands: degrees and metres, all zero at rest.
struct BeastPose {
    Vec3 Body, Turn;          // of all; turns: nose down, to the right, onto the left side
    Vec3 Back, Neck, Head;    // from what lies behind
    float Jaw = 0;
    Vec3 Tail;
    struct Leg {
        Vec3 Foot;         // from where it stands at rest
        float Fold = 0;    // of the lowest part, backwards
    };
    Leg Legs[4];

    static float Late(size_t value) { return value < 6 ? 0 : value < 9 ? 1 : value < 19 ? 2 : 0; }
};

Stand StandOf(const Skeleton& skeleton, const BeastPose& pose);

/// All that a wild beast does: it breathes, walks, runs, bites, is hit, falls and dies.
std::vector<Take> BeastMoves(const Skeleton& skeleton, const BeastBuild& build, const std::string& stem, float heavy);
std::vector<Take> HorseMoves(const Skeleton& skeleton, const BeastBuild& build, const std::string& stem);

std::vector<Figure> Beasts();

}
