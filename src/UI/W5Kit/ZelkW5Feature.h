#pragma once

#include "Engine/Core/Node.h"
#include "UI/UiPart.h"

#include <functional>
#include <utility>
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
///     const UiPart mailPart = OnOwnRoot<ZelkW5MailUi>("W5Posta");              // in its source
///
/// Whatever of it catches the pointer keeps clicks from the world. Its shown ZelkW5Windows, and what a `HitPanels()` of its own
/// lists, count as open panels. All that it registers below goes with it.
class ZelkW5FeatureBase : public Engine::Component {
public:
    Ref<ZelkGameUi> Ui;
    Ref<Box> Root;      // over the game's canvas, below the legacy messages
    Ref<Box> Scaled;    // 1920 wide, as high as the theme says

    virtual void Build() = 0;    // when it fails, what there is of it goes; after three times nobody tries again
    static void BuildNew(const char* root, ZelkGameUi& ui, Ref<ZelkW5FeatureBase> (*make)(Node& root));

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

/// Registers it: `const UiPart mailPart = OnOwnRoot<ZelkW5MailUi>("W5Posta");`
template <typename Feature>
UiPart OnOwnRoot(const char* root, bool inBothLooks = false)
{
    UiPart::Spec part{.Name = root,
                      .Type = &typeid(Feature),
                      .Build =
                          [root](ZelkGameUi& ui) {
                              ZelkW5FeatureBase::BuildNew(root, ui, [](Node& node) -> Ref<ZelkW5FeatureBase> {
                                  return Feature::Instance = node.Add<Feature>();
                              });
                          },
                      .InBothLooks = inBothLooks,
                      .Stands = [] { return bool(Feature::Instance); },
                      .LetGo = []() -> Ref<Engine::Component> { return std::exchange(Feature::Instance, {}); }};
    if constexpr (requires { &Feature::Ready; })
        part.Ready = &Feature::Ready;
    if constexpr (requires { Feature::Instance->HitPanels(); })
        part.HitPanels = [] { return Feature::Instance ? Feature::Instance->HitPanels() : std::vector<Ref<Box>>(); };
    return UiPart(part);
}

}
