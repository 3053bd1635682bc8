#pragma once

#include "Engine/Core/Node.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Talvor {
class ZelkTalvorEvents;
}

namespace Zelk::UI {

class ZelkW5TalvorUi;

/// Asks whether the player is ready when his turn in an event's queue has come, and counts the seconds that he has.
class ZelkW5ReadyBox : public Engine::Component {
public:
    static constexpr Vec2 Size{420, 220};

    static Ref<ZelkW5ReadyBox> Build(const Ref<Box>& scaledRoot, const Ref<ZelkW5TalvorUi>& host);    // hidden

    void Sync(bool want, Talvor::ZelkTalvorEvents* m);    // every frame
    void Hide() { MyNode().SetActive(false); }
    void ClickOk() const;
    void ClickNo() const;

    bool Shown() const { return MyNode().ActiveSelf(); }
    Ref<Box> Rect() const;
    std::string Body() const;
    std::string Ticket() const;
    std::string Seconds() const;
    std::string Warn() const;
    bool OkInteractable() const;
    bool NoShown() const;

private:
    void Fill(Talvor::ZelkTalvorEvents& m);

    Ref<Image> _ring;
    Ref<Label> _seconds, _name, _body, _ticket, _warning;
    Ref<ZelkW5Button> _ok, _no;
    ZelkW5Signature<int32_t, int32_t, int32_t, int64_t> _drawn;
};

}
