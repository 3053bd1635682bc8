#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <string>
#include <string_view>

namespace Zelk::UI {

/// The key that a button or a window shows, which the player may have changed. `usual` is the one that it has before: "B" for the bag.
///
///     ZelkW5KeyName::Follow(badge, "B", [text](const std::string& key) { text->SetText(key); });
class ZelkW5KeyName : public Engine::Component {
public:
    static std::string Now(std::string_view usual);    // empty once something else has taken the key

    /// Shows it at once, and again whenever it changes. Without a key the box is not seen.
    static void Follow(const Ref<Box>& box, std::string_view usual, std::function<void(const std::string& key)> show);

private:
    void OnSetting(const std::string& name);
    void Show();

    std::string _usual;
    std::function<void(const std::string& key)> _show;
};

}
