/*
 * Declares a component that sits on the box of its window and keeps hold of both window and stage;
 * it has to come from Build, as its methods use them unchecked.
 */
#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <string>

namespace Zelk::UI {

class ZelkW5GuideStage;
class ZelkW5GuideUi;

/// The small window that introduces the guide book.
class ZelkW5GuideIntro : public Engine::Component {
public:
    static constexpr Vec2 Size{620, 300};

    static Ref<ZelkW5GuideIntro> Build(const Ref<ZelkW5GuideUi>& u);

    void Show();
    void Close();
    bool IsShown() const;
    std::string Text0() const;

    Ref<ZelkW5Window> Win;
    Ref<ZelkW5GuideStage> Stage;

private:
    void OnToggled(bool open);

    Ref<Label> _text;
};

}
