#pragma once

#include "SelfTests/Items/TezgahStep.h"

namespace Zelk::Engine::Ui {
class Box;
}

namespace Zelk::SelfTests {

/// A step of the run through what the server opens for the player: panels, wheels of prizes, maps, the furnace.
///
///     const TezgahStep::Entry<SuperBox> entry(WorldStep::First + 3, "sandik");    // ./play -zelkW5F2Test -zelkAdim sandik
class WorldStep : public TezgahStep {
public:
    static constexpr int32_t First = 100, Last = 199;    // their orders

protected:
    using Kinds = std::vector<uint32_t>;

    void OpenPanel(uint16_t panel) const;                  // as a script of the server does
    static Kinds IconItems(size_t count, size_t skip);     // kinds of items with a picture, in their order
    static std::string ItemRecords(const Kinds& kinds);    // one of each, as the server lists them

    /// It is on the screen, of the kit, and holds its captions. Its own close button may differ.
    void CheckWindow(const std::string& what, const Engine::Ref<Engine::Ui::Box>& window, std::string_view close);
    bool KeepsClicks(const Engine::Ref<Engine::Ui::Box>& window) const;    // from the world behind its middle
};

}
