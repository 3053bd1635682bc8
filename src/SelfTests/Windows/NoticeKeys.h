#pragma once

#include "Base/Event.h"
#include "Game/Notices/ZelkUiNotify.h"

#include <string>
#include <vector>

namespace Zelk::SelfTests {

/// The keys of what the player is told while it lives.
class NoticeKeys : public Base::Subscriber {
public:
    NoticeKeys() { UI::ZelkUiNotify::Posted.Subscribe<&NoticeKeys::OnPosted>(this); }
    size_t Count() const { return _keys.size(); }
    bool Has(std::string_view key) const { return std::ranges::count(_keys, key) > 0; }

private:
    void OnPosted(const UI::ZelkUiNotify::Entry& entry) { _keys.push_back(entry.TextKey); }

    std::vector<std::string> _keys;
};

}
