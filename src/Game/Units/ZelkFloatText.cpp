#include "Game/Units/ZelkFloatText.h"

#include "Base/Random.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Units/MainView.h"
#include "Game/Units/ZelkLabel.h"
#include "Presentation/Grafik/ZelkOlumGri.h"

namespace Zelk::Game {

using Engine::Ref;
using Engine::Vec3;

Ref<ZelkFloatText> ZelkFloatText::Spawn(const Vec3& worldPos, std::string_view s, const Engine::Color& c, float scale)
{
    static Base::Random dice;
    const Ref<Engine::Node> node = Engine::Node::Create("UcanSayi");
    node->SetPosition(worldPos + Vec3{dice.Range(-0.35f, 0.35f), 0, dice.Range(-0.2f, 0.2f)});
    node->SetScale(0);    // its size comes with the next view
    const Ref<Engine::Ui::WorldLabel> label = node->Add<Engine::Ui::WorldLabel>();
    ZelkLabel::Dress(*label);
    label->SetBold(true);
    label->SetRoom({40, 8});
    label->SetColor(c);
    label->SetText(s);
    const Ref<ZelkFloatText> text = node->Add<ZelkFloatText>();
    text->text = label;
    text->screenSize *= scale;
    text->_start = node->Position();
    text->_c = c;
    return text;
}

void ZelkFloatText::Enable() { Grafik::ZelkOlumGri::Register2D(&MyNode()); }
void ZelkFloatText::Disable() { Grafik::ZelkOlumGri::Unregister2D(&MyNode()); }

void ZelkFloatText::LateUpdate()
{
    constexpr float fadesFrom = 0.6f, settles = 0.12f;    // shares of its life
    _t += Engine::Time::Delta();
    const float age = _t / life;
    if (!(age < 1))
        return MyNode().Destroy();
    MyNode().SetWorldPosition(_start + Vec3{0, rise * (1 - (1 - age) * (1 - age)), 0});
    if (text)
        text->SetColor(_c.WithAlpha(age < fadesFrom ? 1 : (1 - age) / (1 - fadesFrom)));
    if (const MainView* view = MainView::Now()) {
        const float pop = age < settles ? 1 + 4 * (settles - age) : 1;
        MyNode().SetWorldRotation(view->Turn);
        MyNode().SetScale(view->HeightAt(MyNode().WorldPosition()) * screenSize * pop);
    }
}

}
