#pragma once

#include <set>
#include <string>

namespace Zelk::UI {

/// What the player has read and seen of the guide book. Nothing is ever taken out.
class IGuideStore {
public:
    virtual ~IGuideStore() = default;
    virtual bool Has(const std::string& key) const = 0;
    virtual void Add(const std::string& key) = 0;
};

/// Kept on the device, for all of its accounts.
class ZelkGuidePrefsStore : public IGuideStore {
public:
    bool Has(const std::string& key) const override;
    void Add(const std::string& key) override;
};

class ZelkGuideMemoryStore : public IGuideStore {
public:
    bool Has(const std::string& key) const override { return Keys.contains(key); }
    void Add(const std::string& key) override { Keys.insert(key); }

    std::set<std::string> Keys;
};

}
