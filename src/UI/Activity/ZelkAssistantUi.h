#pragma once

#include "Base/Refusal.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Gifts {
class ZelkGifts;
}

namespace Zelk::UI {

/// The legacy assistant: the day's gift and pay, the online prize and the pool of offline experience.
class ZelkAssistantUi : public ZelkLegacyWindow {
public:
    using ZelkGifts = Zelk::Gifts::ZelkGifts;

    ZelkAssistantUi();
    static Ref<ZelkAssistantUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static ZelkGifts* Gifts();

    std::string LastResult;    // a refusal, or a reward that has come
    std::string StateText() const;

    void Toggle() override;
    void Press(std::string_view label);
    void Update() override;

private:
    using Op = Base::Refusal (ZelkGifts::*)();

    void BuildWindow();
    std::vector<Base::Subscription> Follow(ZelkGifts& gifts);
    void Refresh() override;
    void Say(std::string result);
    void Request(Op op);
    void FetchToken();

    ZelkW5Follower<ZelkGifts> _g;
    Ref<Label> _state;
    Ref<Button> _gift, _pay, _prizeOpen, _prizeClaim;
    Ref<Box> _bar;
    std::array<Ref<Image>, 4> _prize;
};

}
