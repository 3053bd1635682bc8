/*
 * Keeps what figures of the same build have in common: names, parents, clips bound to them, and
 * skins. Of looks for a living rig before it makes one; Bind and Add likewise give back what is
 * there already, so asking again is cheap.
 */
#include "Engine/Animation/Rig.h"

#include <cstring>

namespace Zelk::Engine {

std::shared_ptr<Rig> Rig::Of(std::vector<std::string> names, std::vector<int16_t> parents, const std::vector<BonePlace>& rest)
{
    static auto& known = *new std::vector<std::weak_ptr<Rig>>();
    std::erase_if(known, [](const std::weak_ptr<Rig>& rig) { return rig.expired(); });
    // The rest isn't compared: a figure that stands differently shares the rig and brings its own
    // places to Sample.
    for (const std::weak_ptr<Rig>& each : known)
        if (auto rig = each.lock(); rig->_parents == parents && rig->_names == names)
            return rig;
    const auto rig = std::make_shared<Rig>();
    rig->_names = std::move(names);
    rig->_parents = std::move(parents);
    rig->_rest = rest;
    known.push_back(rig);
    return rig;
}

const BoundClip& Rig::Bind(const std::shared_ptr<const AnimationClip>& clip)
{
    const std::lock_guard hold(_lock);
    for (const auto& bound : _clips)
        if (&bound->Clip() == clip.get())
            return *bound;
    // Each clip is held by its own pointer, so references given out stay valid when the list
    // grows.
    return *_clips.emplace_back(std::make_unique<BoundClip>(clip, _names, _rest));
}

size_t Rig::Add(std::vector<int16_t> bones, const std::vector<Matrix>& binds)
{
    std::vector<Rows> rows;
    for (const Matrix& bind : binds)
        rows.push_back(Rows::Of(bind));
    const auto same = [&](const Skin& skin) {
        return skin.Bones == bones && std::memcmp(skin.Binds.data(), rows.data(), rows.size() * sizeof(Rows)) == 0;
    };
    const auto place = std::find_if(_skins.begin(), _skins.end(), same);
    const auto number = size_t(place - _skins.begin());
    if (place == _skins.end())
        _skins.push_back({std::move(bones), std::move(rows)});
    return number;
}

}
