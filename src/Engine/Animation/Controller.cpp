/*
 * Builds animation controllers and reads them from text assets. The constructor turns the names of
 * states and bools into numbers and hashes, so an animator needn't compare strings while it plays,
 * and a wrong name fails at loading. The asset kind at the end parses a Description, announces the
 * clips it needs, and leaves the building to Make, which loads them and calls that constructor.
 */
#include "Engine/Animation/Controller.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/ReadFields.h"

namespace Zelk::Engine {

AnimationController::AnimationController(std::vector<State> states, std::vector<std::string> bools)
    : _states(std::move(states)), _bools(std::move(bools))
{
    for (const std::string& name : _bools)
        _boolHashes.push_back(NameHash(name));
    if (_states.empty())
        throw Base::ArgumentError("an animation controller without states");
    // All names are gathered before the first way is resolved, as a way may lead to a state
    // further down.
    std::vector<std::string> names;
    for (const State& state : _states)
        names.push_back(state.Name);
    for (State& state : _states) {
        state.Hash = NameHash(state.Name);
        // Clip remains what the state was built with; Plays is what animators use and what Replace
        // exchanges.
        state.Plays = state.Clip;
        state.Links.clear();
        for (const Way& way : state.Next) {
            const auto condition = [&](const std::string& name) { return name.empty() ? -1 : Number(name, _bools, state); };
            // One link for each way, in the same order, since Animator reads Links and Next with
            // one index. With the states Idle and Walk, a way to Walk when the first bool is set
            // becomes {1, 0, -1}; -1 stands for no condition.
            state.Links.push_back({size_t(Number(way.To, names, state)), condition(way.When), condition(way.Unless)});
        }
        // A clip that several states share is listed once.
        if (state.Clip && std::find(_clips.begin(), _clips.end(), state.Clip) == _clips.end())
            _clips.push_back(state.Clip);
    }
    for (const std::shared_ptr<AnimationClip>& clip : _clips)
        _targets.insert(_targets.end(), clip->Targets.begin(), clip->Targets.end());
    // Sorted first, because std::unique drops only equal neighbours: Hip, Arm, Hip, Leg becomes
    // Arm, Hip, Leg.
    std::sort(_targets.begin(), _targets.end());
    _targets.erase(std::unique(_targets.begin(), _targets.end()), _targets.end());
}

int AnimationController::Number(const std::string& name, const std::vector<std::string>& names, const State& from) const
{
    // Of equal names the first counts.
    const auto found = std::find(names.begin(), names.end(), name);
    if (found == names.end())
        throw Base::ArgumentError(Base::Format("the state {0} asks for '{1}', which isn't there", from.Name, name));
    return int(found - names.begin());
}

int AnimationController::Find(int hash) const
{
    // The position found here is the state number that Animator keeps and uses as an index; -1
    // means there is none.
    for (size_t i = 0; i < _states.size(); i++)
        if (_states[i].Hash == hash)
            return int(i);
    return -1;
}

int AnimationController::FindBool(int hash) const
{
    for (size_t i = 0; i < _bools.size(); i++)
        if (_boolHashes[i] == hash)
            return int(i);
    return -1;
}

std::shared_ptr<AnimationController> AnimationController::Copy(std::string name) const
{
    // The states are copied but the clips are shared, so Replace on the copy leaves the original
    // controller as it was.
    const auto copy = std::make_shared<AnimationController>(*this);
    copy->Name = std::move(name);
    return copy;
}

void AnimationController::Replace(const AnimationClip& clip, std::shared_ptr<AnimationClip> with)
{
    for (State& state : _states)
        if (state.Clip.get() == &clip)
            state.Plays = with;
}

// ---- as an asset

namespace {

using State = AnimationController::State;
using Way = AnimationController::Way;

/// What a file holds.
struct Description {
    struct StateText {
        std::string Name, Clip;
        float Speed = 1;
        std::vector<Way> Next;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("name", &StateText::Name);
            visit("clip", &StateText::Clip);
            visit("speed", &StateText::Speed);
            visit("next", &StateText::Next);
        }
    };
    std::vector<std::string> Bools, Clips;
    std::vector<StateText> States;
    // The ways out of states that are made from Clips and don't loop.
    std::vector<Way> AfterClips;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("bools", &Description::Bools);
        visit("states", &Description::States);
        visit("clips", &Description::Clips);
        visit("afterClips", &Description::AfterClips);
    }
};

std::shared_ptr<AnimationController> Make(const Description& from, const Assets::File& file)
{
    std::vector<State> states;
    // The written states come before those made from clips, and an animator begins in the first of
    // all.
    for (const Description::StateText& text : from.States) {
        const auto clip = text.Clip.empty() ? nullptr : Assets::Load<AnimationClip>(text.Clip);
        if (!clip && !text.Clip.empty())
            Base::Log::Warning("{0}: there is no clip '{1}': {2} stands still", file.Name, text.Clip, text.Name);
        states.push_back({.Name = text.Name, .Clip = clip, .Speed = text.Speed, .Next = text.Next});
    }
    for (const std::string& model : from.Clips)
        for (const std::shared_ptr<AnimationClip>& clip : Assets::LoadAll<AnimationClip>(model)) {
            // "Run.Fast" becomes the state "Run_Fast". If a state of that name is there already,
            // written out or from an earlier clip, it stays and this clip gets none.
            std::string name = Base::Replace(clip->Name, ".", "_");
            if (std::none_of(states.begin(), states.end(), [&](const State& state) { return state.Name == name; }))
                states.push_back(
                    {.Name = std::move(name), .Clip = clip, .Next = clip->Loops ? std::vector<Way>() : from.AfterClips});
        }
    const auto controller = std::make_shared<AnimationController>(std::move(states), from.Bools);
    // "Figures/Guard" gives "Guard". Without a slash rfind returns npos, which plus 1 is 0, and
    // the whole path is the name.
    controller->Name = file.Path.substr(file.Path.rfind('/') + 1);
    return controller;
}

const Assets::Kind<AnimationController> controllers({
    .Extensions = {".controller"},
    .Read = [](Assets::File& file) -> Assets::Finish<AnimationController> {
        const std::string text = file.ReadText();
        const auto description = ReadText<Description>(text, file.Name);
        for (const Description::StateText& state : description.States)
            if (!state.Clip.empty())
                file.Need<AnimationClip>(state.Clip);
        for (const std::string& model : description.Clips)
            file.Need<AnimationClip>(model);
        // Captures copies, as the finishing runs after the local description is gone.
        return [description, file = file] { return Make(description, file); };
    },
});

}

}
