#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/World/ShortcutBar.h"

namespace Zelk::Character {

/// The shortcuts that the server keeps for the character. A change counts at once; the server's next list corrects it.
class ZelkShortcuts : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;
    using ShortcutEntry = Protocol::Game::ShortcutEntry;

    Protocol::Game::ShortcutBar Bar;
    bool Loaded = false;
    bool AutoQuery = true;    // a second after each entry into the world
    int32_t ListMessages = 0, UpdatesSent = 0, QueriesSent = 0;
    Base::Event<> Changed, Loaded13363;

    const std::vector<ShortcutEntry>& Entries() const { return Bar.Entries(); }
    std::optional<ShortcutEntry> At(int32_t shortPanel, int32_t x, int32_t y = 0) const;

    void Query();
    Base::Refusal SetSkill(int32_t shortPanel, int32_t x, int32_t skillSlot);
    Base::Refusal SetItem(int32_t shortPanel, int32_t x, int32_t srcPanel, int32_t srcX, int32_t srcY, uint32_t itemId);
    Base::Refusal SetAction(int32_t shortPanel, int32_t x, int32_t actionIndex);
    Base::Refusal Set(const ShortcutEntry& entry);
    bool Clear(int32_t shortPanel, int32_t x, int32_t y = 0, bool force = false);    // force: also what isn't known to be there

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    void Send(bool isDelete, const ShortcutEntry& entry);

    std::optional<double> _queryAt;
    bool _fresh = false;    // the next list takes the place of the old one
};

}
