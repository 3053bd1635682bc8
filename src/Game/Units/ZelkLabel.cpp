/*
 * Builds the names that stand in the world, keeps them turned to the view at a steady size on the
 * screen and finds the one under a finger. Create makes a label, and Enable enters it in Seen, the
 * list that At and PartCrowd go through. In LateUpdate the visibility rule is asked, PartCrowd
 * marks the names that must give way, Fade moves their opacity and ScreenHide then switches their
 * renderers. The size comes last, for names that aren't hidden. OnCame tells a label of renderers
 * that join it.
 */
#include "Game/Units/ZelkLabel.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Core/Rest.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Units/MainView.h"
#include "Presentation/Grafik/ZelkOlumGri.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/W5Kit/ZelkW5Scale.h"

namespace Zelk::Game {

using Engine::Ref;
using Engine::Ui::Markup;
using Engine::Ui::WorldLabel;

namespace {

std::shared_ptr<Engine::Ui::Font> FindFont()
{
    const auto font = Engine::Assets::Load<Engine::Ui::Font>("Zelk/Fonts/ZelkFont SDF");
    if (!font)
        return Engine::Ui::Font::Default();
    // The fallback goes into the loaded font itself, so a second call could add it twice. Font
    // calls this once.
    if (const auto chinese = Engine::Assets::Load<Engine::Ui::Font>("Zelk/Fonts/ZelkFontCJK SDF"))
        font->Fallbacks.push_back(chinese);
    return font;
}

}

// ---- what all texts in the world share

const std::shared_ptr<Engine::Ui::Font>& ZelkLabel::Font()
{
    // Allocated and not freed, so that the font outlives static objects that may still use it at
    // exit.
    static const auto& font = *new auto(FindFont());
    return font;
}

const std::shared_ptr<Engine::Material>& ZelkLabel::SharedOutlined()
{
    static const auto& material = *new auto([] {
        const auto outlined = Engine::DrawList::OverlayOf(*WorldLabel::DefaultMaterial());
        outlined->Name = "ZelkLabel (dış çizgi)";
        return outlined;
    }());
    return material;
}

void ZelkLabel::Dress(WorldLabel& text)
{
    text.SetMaterial(SharedOutlined());
    text.SetFont(Font());
    text.SetFontSize(10);
    text.SetWrap(false);
    text.SetOutline(0.22f, {0, 0, 0, 0.9f});
    text.SetDilate(0.12f);
    Engine::Ui::TextEffects effects = text.Effects();    // the outline alone is less than a pixel: green on grass needs more
    effects.Underlay = Engine::Ui::TextShade{.Color = {0, 0, 0, 0.7f}, .Dilate = 0.6f, .Softness = 0.6f};
    text.SetEffects(effects);
}

Engine::Color ZelkLabel::MonsterNameColor(int32_t gameSide)
{
    constexpr int32_t friendly = 1;
    return gameSide == friendly && !UI::HudLook::J72Eski ? NpcGreen : MonsterRed;
}

Markup ZelkLabel::NpcRich(std::string_view name, std::string_view title, bool monster)
{
    const Markup rich = Markup("<color=#{0}>{1}</color>").With(Markup::Hex(monster ? MonsterRed : NpcGreen), name);
    if (title.empty())
        return rich;
    return rich + Markup("\n<size=92%><color=#FFFFFF>{0}</color></size>").With(Base::Format("<{0}>", title));
}

// ---- sizes

float ZelkLabel::EmShare(float screenPx, float pt)
{
    // Without a usable height, such as the 0 of a missing camera, 1080 stands in and keeps the
    // division below from dividing by 0.
    const float height = screenPx > 1 ? screenPx : 1080;
    return EmRefPx(pt) * UI::ZelkW5Scale::PxPerRef(height) / height;
}

float ZelkLabel::EmPx(const Ref<Engine::Camera>& camera) const
{
    const float height = camera ? camera->PixelRect().Height : 0;
    return Share(height) * height;
}

Ref<ZelkLabel> ZelkLabel::At(const Ref<Engine::Camera>& camera, Base::Vec2 screen)
{
    constexpr float reach = 0.6f, farthest = 20;    // em; a name is lower than a finger is wide
    Ref<ZelkLabel> nearest;
    std::pair<bool, float> least;    // whether it has faded, and how far it is
    if (!UI::ZelkMobileHud::Wanted() || !camera)
        return nearest;
    for (ZelkLabel* label : Seen()) {
        const Engine::Vec3 place = camera->WorldToScreen(label->MyNode().WorldPosition());
        const float em = label->EmPx(camera);
        // The text is tested before HasGivenWay, which reads it. DrawnNow comes last because it
        // walks through the renderers.
        if (place.Z <= 0 || (Base::Vec2{place.X, place.Y} - screen).Length() > farthest * em || !label->text
            || !(label->_crowded ? label->HasGivenWay() : label->DrawnNow()))
            continue;
        const Engine::Rect ink = label->text->Ink();
        const Base::Vec2 at = (screen - Base::Vec2{place.X, place.Y}) / em;
        const float half = std::max(label->Top() - ink.Y, 0.0f) / 2;
        // In em, from the nearest point on the name's middle line: with ink from -3 to 3, a finger
        // at 3.5 is 0.5 off and can hit, one at 3.7 misses.
        const Base::Vec2 away = at - Base::Vec2{std::clamp(at.X, ink.X, ink.Right()), ink.Y + half};
        // Pairs compare their first part first, so a name that is shown beats a faded one even if
        // that one is nearer.
        const std::pair rank(label->_crowded, away.Length());
        if (std::abs(away.X) < reach && std::abs(away.Y) < half + reach && (!nearest || rank < least)) {
            nearest = label;
            least = rank;
        }
    }
    return nearest;
}

// ---- one of them

Ref<ZelkLabel> ZelkLabel::Create(Ref<Engine::Node> parent, float height, const Markup& text)
{
    const Ref<Engine::Node> node = parent->AddChild("Levha");
    node->SetPosition({0, height, 0});
    node->SetScale(0);    // its size comes with the next view
    const Ref<WorldLabel> label = node->Add<WorldLabel>();
    Dress(*label);
    label->OnWholePixels = true;
    // Together with the pivot at the bottom, this makes further lines grow upwards from the given
    // height.
    label->SetAlign(Engine::Ui::Align::Bottom);
    label->SetRoom({30, 6});
    label->SetPivot({0.5f, 0});
    label->SetText(text);
    const Ref<ZelkLabel> plate = node->Add<ZelkLabel>();
    plate->text = label;
    return plate;
}

void ZelkLabel::Enable()
{
    static const Base::Subscription comings = Engine::RenderScene::Get().Came.Subscribe(&OnCame);
    Grafik::ZelkOlumGri::Register2D(&MyNode());
    Seen().push_back(this);
}

void ZelkLabel::Disable()
{
    Grafik::ZelkOlumGri::Unregister2D(&MyNode());
    std::erase(Seen(), this);
}

void ZelkLabel::LateUpdate()
{
    const bool wasHidden = _screenHidden;
    // One that is forbidden is still asked while hidden: PartCrowd passes over disabled texts, so
    // it takes this to bring it back.
    if (!(wasHidden && _isAllowed))    // who has given way to others needn't be forbidden, too
        AskRule();
    const MainView* view = MainView::Now();
    if (view)
        PartCrowd(*view);
    Fade();
    ScreenHide();
    // The rule may have gone unasked while the label was hidden, so its answer is renewed before
    // the label is drawn.
    if (wasHidden && !_screenHidden)
        AskRule();
    if (_opacity == 0)    // in a crowd, most have given way to others
        return Engine::Rest();
    if (!view || _screenHidden)
        return;
    constexpr float flattest = 0.01f;
    Engine::Node& node = MyNode();
    node.SetWorldRotation(view->Turn);
    // The parent's scale is divided out, with a floor against 0: a view height of 10 at the name,
    // a share of 0.02 and a parent scale of 2 give 0.1 here, which is 0.2 in the world.
    const float parentScale = node.Parent() ? std::max(node.Parent()->WorldScale().Y, flattest) : 1;
    node.SetScale(view->HeightAt(node.WorldPosition()) * Share(view->Pixels) / parentScale);
}

void ZelkLabel::AskRule()
{
    if (visibleRule && text)
        text->SetEnabled(_isAllowed = visibleRule());
}

void ZelkLabel::ScreenHide()
{
    const bool isHidden = ScreenHiddenNow() || _opacity == 0, joined = std::exchange(_joined, false);
    if (isHidden && (joined || !_screenHidden)) {
        // Renderers already forced off are left out: those that others switched off would come on
        // again with this label, and its own are in the list already. If a renderer joins a hidden
        // label, the loop runs again and catches the new one.
        for (const Ref<Engine::Renderer>& renderer : MyNode().All<Engine::Renderer>(true))
            if (!renderer->ForcedOff) {
                Engine::RenderScene::Get().ForceOff(*renderer, true);
                _forced.push_back(renderer);
            }
    } else if (!isHidden && _screenHidden) {
        for (const Ref<Engine::Renderer>& renderer : std::exchange(_forced, {}))
            if (renderer)
                Engine::RenderScene::Get().ForceOff(*renderer, false);
    }
    _screenHidden = isHidden;
}

void ZelkLabel::OnCame(Engine::Renderer& renderer)
{
    const Ref<ZelkLabel> label = renderer.MyNode().FindAbove<ZelkLabel>();
    if (!label)
        return;
    label->_joined = true;
    // The new line may change the size, so PartCrowd measures the label anew when it next places
    // it.
    label->_extent.reset();
    if (label->_screenHidden)    // it must not be seen meanwhile
        Engine::Stir();
}

bool ZelkLabel::DrawnNow() const
{
    if (!Active())
        return false;
    const auto renderers = MyNode().All<Engine::Renderer>();
    return std::any_of(renderers.begin(), renderers.end(), [](const Ref<Engine::Renderer>& renderer) {
        const auto* label = dynamic_cast<const WorldLabel*>(renderer.Get());
        // A text without words doesn't count as drawn, while one other shown renderer, such as a
        // picture, is enough.
        return renderer->Shown() && (!label || !label->Text().empty());
    });
}

}
