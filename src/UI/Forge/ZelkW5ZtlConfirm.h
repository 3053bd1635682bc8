#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <optional>

namespace Zelk::UI {

/// The forge's question before something is spent. It shows what its caller describes, in the units of the legacy dialogs. One
/// that stays open after OK asks for the description again four times a second, and can't be confirmed again before the answer,
/// nor by the second click of a pair.
class ZelkW5ZtlConfirm : public Engine::Component {
public:
    static constexpr float DimAlpha = 0.45f, K = 1.25f, TextSize = 15;

    struct El {
        float x = 0, y = 0, w = 0, h = 0;
        std::optional<Markup> text = {};
        std::shared_ptr<Sprite> icon = {}, frame = {};    // any frame gives it a well
        std::optional<Color> color = {};
        bool wrap = false, centre = false;

        bool operator==(const El&) const = default;
    };
    struct Content {
        Vec2 size;
        std::vector<El> els = {};

        bool operator==(const Content&) const = default;
    };
    using Builder = std::function<std::optional<Content>()>;

    static Ref<ZelkW5ZtlConfirm> Build(const Ref<Box>& scaled);    // hidden
    static inline Ref<ZelkW5ZtlConfirm> Instance;
    static Color Readable(const Color& color);    // on the dark box

    std::string Kind;    // the caller's word; empty while hidden
    int32_t OkCount = 0, Rebuilds = 0;
    std::vector<std::string> Lines;
    float FontSize = 0;

    /// With `waits`, which tells whether an answer is due, it stays open after OK. With any `okCaption`, OK reads as the word for
    /// refining.
    void Show(std::string kind, Builder build, std::function<void()> onOk, std::function<bool()> waits, Vec2 okAt, Vec2 cancelAt,
              const std::shared_ptr<Sprite>& okCaption = {});
    void ClickOk();
    void Cancel() { Hide(); }
    void Hide();
    bool Shown() const;

    Ref<Box> Catcher() const;
    Ref<Box> CancelRect() const;
    std::string OkWord() const;
    std::string CancelWord() const;
    std::shared_ptr<Sprite> IconAt(int32_t i) const;

    void Update() override;

private:
    bool Waits() const;
    void Rebuild(bool force);
    void Draw(const El& element);

    Ref<Box> _panel, _body;
    Ref<ZelkW5Button> _ok, _cancel;
    Builder _build;
    std::function<void()> _onOk;
    std::function<bool()> _waits;
    double _nextBuild = 0, _heldUntil = 0;
    int32_t _emptyBuilds = 0;
    std::optional<Content> _drawn;
};

}
