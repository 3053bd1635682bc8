#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <map>

namespace Zelk::UI {

/// Tells which link of a label was clicked: the one that was pressed, since new lines may have moved the text on meanwhile.
class ChatLinkClick : public Engine::Component,
                      public Engine::Ui::DownHandler,
                      public Engine::Ui::ClickHandler,
                      public Engine::Ui::ExitHandler {
public:
    using Handler = std::function<void(std::string_view id, const PointerEvent& click)>;    // beside links the id is empty
    static void On(const Ref<Label>& label, Handler clicked);

    void PointerDown(PointerEvent& e) override;
    void PointerClicked(PointerEvent& e) override { _clicked(std::string(_pressed[e.Pointer]), e); }
    void PointerLeft(PointerEvent& e) override;

private:
    Ref<Label> _label;
    Handler _clicked;
    std::map<int, std::string> _pressed;    // by each pointer
};

/// What the windows of the chat all ask and build.
namespace ChatKit {

constexpr uint32_t ItemGoneText = 25660;
constexpr std::array<uint32_t, 5> ToOneselfTexts = {7248, 7249, 7250, 7251, 25391};    // for each try

std::string OwnName(const Ref<ZelkGameClient>& client);    // empty: not known
std::optional<int32_t> OwnLevel(const Ref<ZelkGameClient>& client);

Vec2 InBox(const Box& box, const Vec3& world);        // in its own coordinates
Vec2 CornerIn(const Box& outer, const Box& inner);    // the upper left one, right of and below that of the other
void ShowPictures(const Ref<Button>& button, std::shared_ptr<Sprite> normal, std::shared_ptr<Sprite> hover,
                  std::shared_ptr<Sprite> pressed);
void LookLikeClose(const Ref<Button>& button);

}

}
