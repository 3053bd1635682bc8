#pragma once

#include "Engine/Animation/Clip.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {

/// The number that a state or a bool is asked for by. Never 0.
constexpr int NameHash(std::string_view name)
{
    uint32_t hash = 2166136261;
    for (const char c : name)
        hash = (hash ^ uint8_t(c)) * 16777619;
    return hash ? int(hash) : 1;
}

/// What a figure can do: states that play clips, and when one leads to another. Shared by all figures that have it.
///
///     bools [Kos]
///     states [
///         { name Bekle, clip "Figures/Guard#Idle", next [{ to Kos, when Kos }] }
///         { name Kos, clip "Figures/Guard#Run", next [{ to Bekle, unless Kos, fade 0.2 }] }
///         { name Saldir1, clip "Figures/Guard#Hit", next [{ to Kos, when Kos }, { to Bekle, after 0.9 }] }
///     ]
///     clips ["Figures/Guard"]                     // each of its clips is a state too, with its name and '_' for '.'
///     afterClips [{ to Bekle, after 1 }]          // where those lead that don't loop
class AnimationController {
public:
    struct Way {
        std::string To;
        std::string When, Unless;    // bools; one that isn't named doesn't matter
        float After = 0;             // share of the clip that must have been played; above 1: loops
        float Fade = 0.15f;          // seconds

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("to", &Way::To);
            visit("when", &Way::When);
            visit("unless", &Way::Unless);
            visit("after", &Way::After);
            visit("fade", &Way::Fade);
        }
    };
    struct State {
        std::string Name;
        std::shared_ptr<AnimationClip> Clip;    // none: the figure stands as it was made
        float Speed = 1;
        std::vector<Way> Next;    // the first that is open is taken

        // Filled in by the controller.
        int Hash = 0;
        std::shared_ptr<AnimationClip> Plays;    // Clip, or what a copy has put in its place
        struct Link {
            size_t To;
            int When, Unless;    // numbers of bools, -1: none
        };
        std::vector<Link> Links;    // of Next
        float Length() const { return Plays && Plays->Length > 0 ? Plays->Length / std::max(Speed, 0.001f) : 1; }
    };

    /// It begins in the first state. Throws ArgumentError when a way names a state or a bool that isn't there.
    explicit AnimationController(std::vector<State> states, std::vector<std::string> bools = {});

    std::string Name;
    const std::vector<State>& States() const { return _states; }
    const std::vector<std::string>& Bools() const { return _bools; }
    const std::vector<std::shared_ptr<AnimationClip>>& Clips() const { return _clips; }    // each once; those it was made with
    const std::vector<std::string>& Targets() const { return _targets; }                   // of all clips, sorted
    int Find(int hash) const;                                                              // number of a state; -1: none
    int FindBool(int hash) const;

    /// A copy may play other clips in the same states, also while figures use it: they go on at the same share of the clip.
    std::shared_ptr<AnimationController> Copy(std::string name) const;
    void Replace(const AnimationClip& clip, std::shared_ptr<AnimationClip> with);    // the clip itself puts it back

private:
    int Number(const std::string& name, const std::vector<std::string>& names, const State& from) const;

    std::vector<State> _states;
    std::vector<std::string> _bools, _targets;
    std::vector<int> _boolHashes;
    std::vector<std::shared_ptr<AnimationClip>> _clips;
};

}
