#pragma once

#include "Engine/Core/Scene.h"
#include "Features/Items/ZelkItem.h"
#include "SelfTests/Records.h"

namespace Zelk::Economy {
class ZelkStall;
}
namespace Zelk::Engine::Ui {
class Button;
}
namespace Zelk::Items {
class ZelkInventory;
}
namespace Zelk::Systems {
class ZelkLink;
class ZelkSystemSet;
}
namespace Zelk::UI {
class ZelkItemCell;
}

namespace Zelk::SelfTests {

/// A step of the run through stalls and items: without a server, all that the player has was put there by the step, and is gone
/// at its end. Each stands in its own source and can be played alone:
///
///     class Sign final : public TezgahStep {
///         Routine Play() override { … }
///     };
///     const TezgahStep::Entry<Sign> entry(4, "levha");    // ./play -zelkW5TezgahTest -zelkAdim levha
///
/// One with a `Scenario::Entry` is a run of its own.
class TezgahStep : public Scenario {
public:
    template <typename T>
    struct Entry {
        Entry(int32_t order, std::string_view name)
        {
            Add(order, name, [](Scenario& by) { return by.Play<T>(); });
        }
    };
    using Player = std::function<Routine(Scenario& by)>;
    /// Those with an order from `first` to `last`, or the ones of them that the argument names.
    static Routine PlayThem(Scenario& by, int32_t first, int32_t last, std::string argument = "-zelkAdim");

protected:
    virtual Routine Play() = 0;

    using ItemPtr = Items::ItemPtr;
    static constexpr uint16_t None = 0xFFFF;

    Systems::ZelkSystemSet* modules = nullptr;
    Systems::ZelkLink* link = nullptr;
    Economy::ZelkStall* stall = nullptr;
    Engine::Ref<Items::ZelkInventory> bag;
    std::unique_ptr<Records> since;       // since the last Mark
    std::unique_ptr<LinesSince> notes;    // of the requests, likewise

    // ---- What the player has
    ItemPtr Put(int32_t excelId, Items::ZelkCell cell, uint32_t erid, int32_t count = 1) const;
    ItemPtr At(int32_t panel, int32_t x, int32_t y) const;
    void Drop(const ItemPtr& item) const;    // out of everything
    void DropPanels(std::initializer_list<int32_t> panels) const;
    static const Items::ZelkItemDef* AnyIcon(size_t skip);    // of the kinds with a name and a picture; null: too few
    static Engine::Ref<UI::ZelkItemCell> BagCell(int32_t x, int32_t y);
    static void RedrawBag();

    // ---- What happens
    void Mark();
    bool Told(std::string_view key) const { return since->ToldKey(key); }
    int32_t Noted(std::string_view fragment) const { return notes->Count(fragment); }
    void Say(uint16_t cmd, uint16_t p1 = None, uint16_t p2 = None, uint16_t p3 = None, std::string data = {}) const;
    static void CloseNotices();
    void OpenOther(int32_t kind);    // tells the windows that one of that kind has opened: 0 left, 1 right, 2 alone

    // ---- What is seen
    static std::string Tx(uint32_t id);                 // a game text, without its codes
    static std::string Plain(std::string_view raw);     // of a text with codes
    static std::string Bare(std::string_view shown);    // of a text with tags
    static std::string Line(std::string_view text);     // line breaks as " / "
    static std::string ShownTip();                      // of the item under the pointer, without tags
    static std::string Caption(const Engine::Ref<Engine::Ui::Button>& button);
    static std::string Upper(std::string_view text);
    static std::vector<std::string> RawIds(const Engine::Node& window);        // texts that show a game text's number instead
    void CheckTexts(const Engine::Ui::Box& panel, const std::string& what);    // readable on a small screen, and not cut off
    void CheckTip(const std::string& what);                                    // all of it within its box

private:
    static void Add(int32_t order, std::string_view name, Player play);
    Routine Steps() final;
};

}
