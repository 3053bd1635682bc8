#pragma once

#include "Base/Json.h"
#include "Engine/Render/Picture.h"

#include <functional>
#include <future>
#include <string>
#include <vector>

namespace LoginMedia {

using Zelk::Engine::Picture;

constexpr int Rate = 15;    // pictures a second

/// Encodes films and pictures while the next ones are painted.
class Films {
public:
    explicit Films(std::string folder) : _folder(std::move(folder)) {}

    /// Colours on the left, transparency on the right. `paint` is called from another thread.
    void Add(const std::string& name, int pictures, std::function<Picture(int)> paint);
    void AddPicture(const std::string& name, std::function<std::string()> encode);
    void AddText(const std::string& name, const std::string& text) const;
    void Finish();

    Zelk::Base::Json Manifest = Zelk::Base::Json::MakeObject().Set("surum", 1);    // what belongs to the set

private:
    void Begin(std::function<void()> work);

    const std::string _folder;
    std::vector<std::future<void>> _work;
};

}
