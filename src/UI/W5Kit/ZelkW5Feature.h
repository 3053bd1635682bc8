#pragma once

#include "Engine/Core/Node.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <typeinfo>
#include <vector>

namespace Zelk::UI {

/// A part of the interface with a scaled root of its own. It is built as soon as the legacy interface stands, goes with it, and
/// is built again for the next one. All that such a part has to say:
///
///     class ZelkW5MailUi : public ZelkW5Feature<ZelkW5MailUi> {
///     public:
///         static bool Ready(const ZelkGameUi& ui) { return bool(ui.Mail); }    // what else must be there; may be left out
///         void Build() override;                                               // below Scaled
///     };
///     const ZelkW5FeatureHook<ZelkW5MailUi> hook("W5Posta");                   // in its source
///
/// Whatever of it catches the pointer keeps clicks from the world. Its shown ZelkW5Windows, and what a `HitPanels()` of its own
/// lists, count as open panels. All that it registers below goes with it.
class ZelkW5FeatureBase : public Engine::Component {
public:
    Ref<ZelkGameUi> Ui;
    Ref<Box> Root;      // over the game's canvas, below the legacy messages
    Ref<Box> Scaled;    // 1920 wide, as high as the theme says

    virtual void Build() = 0;    // when it fails, what there is of it goes; after three times nobody tries again

    void KeepDressed(float scale = 1);            // in the skin: now, once the skin has come, and whenever something was added
    bool KitDressed() const;                      // whether that has happened
    void StandAbove(const Ref<Node>& sibling);    // instead of right below the messages
    void CloseOnEscape(std::function<bool()> isOpen, std::function<void()> close);    // where `escCloses` is not enough
    void CountAsLeftWindow(const Ref<Node>& window, std::function<bool()> isOpen, std::function<void()> close);
};

template <typename T>
class ZelkW5Feature : public ZelkW5FeatureBase {
public:
    static inline Ref<T> Instance;
};

struct ZelkW5FeatureType {
    const char* Root;
    const std::type_info* Type;
    bool WithLegacyHud;                     // also while the legacy interface is wanted
    bool (*Ready)(const ZelkGameUi& ui);    // null: nothing else is needed
    bool (*Stands)();
    Ref<ZelkW5FeatureBase> (*Make)(Node& root);    // and sets Instance
    void (*Forget)();
    std::vector<Ref<Box>> (*HitPanels)();    // of the one that stands

    static const std::vector<ZelkW5FeatureType>& All();
    static void Add(const ZelkW5FeatureType& type);
    static bool Build(const ZelkW5FeatureType& type, const Ref<ZelkGameUi>& ui);    // also by tests
};

template <typename T>
struct ZelkW5FeatureHook {
    const ZelkW5FeatureType Type;

    explicit ZelkW5FeatureHook(const char* root, bool withLegacyHud = false)
        : Type{.Root = root,
               .Type = &typeid(T),
               .WithLegacyHud = withLegacyHud,
               .Ready = ReadyOf(),
               .Stands = [] { return bool(T::Instance); },
               .Make = [](Node& node) -> Ref<ZelkW5FeatureBase> { return T::Instance = node.Add<T>(); },
               .Forget = [] { T::Instance = {}; },
               .HitPanels = &HitPanelsOf}
    {
        ZelkW5FeatureType::Add(Type);
    }

private:
    static std::vector<Ref<Box>> HitPanelsOf()
    {
        if constexpr (requires { T::Instance->HitPanels(); })
            if (T::Instance)
                return T::Instance->HitPanels();
        return {};
    }
    static constexpr bool (*ReadyOf())(const ZelkGameUi&)
    {
        if constexpr (requires { &T::Ready; })
            return &T::Ready;
        else
            return nullptr;
    }
};

/// The legacy interface, once it is whole: with its client and its canvas.
Ref<ZelkGameUi> WholeUi();

}
