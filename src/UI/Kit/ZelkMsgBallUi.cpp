/*
 * Floats short notices over the world and passes messages on to the box. Build makes the canvas,
 * the three centre lines and the box, then registers itself with ZelkRollMsg and the Esc order;
 * from then on OnResult sends each result to the chat, the box, a centre line or a new ball.
 * Update brings up waiting boxes, places what is visible and lets it expire. Balls are created and
 * destroyed one by one, while the centre lines are kept and only hidden.
 */
#include "UI/Kit/ZelkMsgBallUi.h"

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Quads.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/TopCentre.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Login/ZelkLoginScreens.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Game::ZelkTexts::Format;
using Kind = ZelkUiNotify::Kind;

namespace {

constexpr size_t MaxBalls = 4;
constexpr float FloatingWidth = 1100, BallHeight = 30, LineHeight = 1.6f;    // that of letters: 1
constexpr float BallSeconds = 4, FadeSeconds = 0.6f, CentreSeconds = 3.5f;

double Now() { return Engine::Time::Unscaled(); }

/// A dark band behind the text of its box, as long as that is: what passes by crosses windows and bright skies.
class NoticeBand : public Engine::Ui::Graphic {
protected:
    void Draw(Engine::Ui::Quads& quads) override
    {
        constexpr float fades = 70, aside = 6;
        const Ref<Label> text = MyNode().Find<Label>();
        const Engine::Rect area = Box().Area();
        // The band is 6 wider than the text on either side, but never wider than its box. An empty
        // text gives just 12, and then nothing is drawn.
        const float length = text ? std::min(text->PreferredWidth() + 2 * aside, area.Width) : 0;
        if (length <= 2 * aside)
            return;
        const Engine::Color dark{0.03f, 0.02f, 0.015f, 0.86f}, clear = dark.WithAlpha(0);
        const float left = area.Center().X - length / 2, right = left + length;
        const auto stretch = [&](float from, float to, const Engine::Color& first, const Engine::Color& last) {
            const auto corner = [](float x, float y, const Engine::Color& color) {
                return Engine::Vertex{{x, y, 0}, color, {}, {Engine::Ui::Quads::PlainColor, 0}};
            };
            quads.Add(corner(from, area.Y, first), corner(from, area.Top(), first), corner(to, area.Top(), last),
                      corner(to, area.Y, last));
        };
        // Three pieces: the outer ones run from clear to dark over 70, outside the length. A text
        // 200 wide has a dark part of 212 and a band of 352 in all.
        stretch(left - fades, left, clear, dark);
        stretch(left, right, dark, dark);
        stretch(right, right + fades, dark, clear);
    }
};

/// As high as its lines need.
void SetFloatingText(const Ref<Label>& label, const Markup& text, float leastHeight)
{
    // The order matters: the height is measured from the new text at the new width. The band takes
    // its length from the text, so it has to be redrawn as well.
    label->SetText(text);
    const float width = TopCentre::Room(*label->Box().Parent(), FloatingWidth);
    label->Box().SetSize({width, std::max(leastHeight, label->PreferredHeight(width))});
    label->MyNode().Find<NoticeBand>()->Redraw();
}

/// A text that floats over the world, at a share of the screen's height.
Ref<Label> AddFloating(const Ref<Box>& root, const char* name, float height, Vec2 size, float fontSize, const Color& color)
{
    const Vec2 anchor{0.5f, height};
    const Ref<Box> box = ZelkUiKit::Rect(name, root, anchor, anchor, Middle, {}, size);
    // The canvas catches the pointer, so the band is kept from being a target for clicks meant for
    // what lies below.
    box->Add<NoticeBand>()->PointerTarget = false;
    const Ref<Label> text = ZelkUiKit::Text(box, "", fontSize, color, Align::Center);
    text->SetUnderlay(Engine::Ui::TextShade{.Color = {0, 0, 0, 0.9f}, .Dilate = 0.4f, .Softness = 0.5f});
    return text;
}

}

const UiPart legacyMsgBallPart =
    OnCanvas<ZelkMsgBallUi>(30, [](ZelkGameUi& ui) { ui.MsgBalls = ZelkMsgBallUi::Build(ui.canvas, ui.Chat); });

// ---- how it is built

Ref<ZelkMsgBallUi> ZelkMsgBallUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkChatBox>& chat)
{
    constexpr int aboveAll = 29000;
    const Ref<UI::Box> root = ZelkUiKit::Stretch("KayanMesajlar", &canvas->Box(), 0, 0, 0, 0);
    const Ref<Canvas> layer = root->Add<Canvas>();
    layer->SetSortingOrder(aboveAll);
    layer->SetCatchesPointer(true);
    ZelkW5UiPost::Nested(layer);

    const Ref<ZelkMsgBallUi> made = root->Add<ZelkMsgBallUi>();
    made->_chat = chat;
    made->_root = root;
    made->_green = AddLine(root, "Yesil", 0.58f, 26, {0.45f, 1, 0.45f});
    made->_warn = AddLine(root, "Uyari", 0.64f, 22, {1, 0.42f, 0.36f});
    made->_scene = AddLine(root, "Sahne", 0.82f, 34, {1, 0.85f, 0.45f});
    // A forced choice wins over the look of the HUD. It is settled once, here, and ShowBox goes by
    // it later when it places the buttons.
    made->LegacyBox = ForceLegacyBox.value_or(HudLook::Legacy());
    if (made->LegacyBox)
        made->BuildLegacyBox();
    else
        made->BuildBox();
    made->_modal->SetActive(false);

    _inst = made;
    ZelkRollMsg::Show = [made](const ZelkRollMsg::Result& result) {
        if (made)
            made->OnResult(result);
    };
    ZelkW5EscOrder::MsgBox.Set(_inst, &ModalOpen, &EscCancel);
    return made;
}

ZelkMsgBallUi::Line ZelkMsgBallUi::AddLine(const Ref<UI::Box>& root, const char* name, float height, float size,
                                           const Color& color)
{
    const Ref<Label> text = AddFloating(root, name, height, {FloatingWidth, size * LineHeight}, size, color);
    text->MyNode().SetActive(false);
    return {text};
}

void ZelkMsgBallUi::Destroyed()
{
    // If another one has been built since, the handler and _inst belong to that one and must stay.
    if (_inst != this)
        return;
    ZelkRollMsg::Show = {};
    _inst = {};
}

// ---- notices

void ZelkMsgBallUi::OnResult(const ZelkRollMsg::Result& result)
{
    const Markup text = Format(result.Text);
    // A modal result carries no question number, so its box has only the OK button. A status goes
    // to the public band if that takes it; otherwise it becomes a ball, as a floating one does.
    switch (result.Kind) {
    case Kind::Chat:
        if (_chat)
            _chat->Add(Markup("<color=#aaaaaa>{0}</color>").With(text), ChatChannel(result.Channel));
        return;
    case Kind::Modal: return Bring({.Text = text});
    case Kind::Green: return _green.Show(text);
    case Kind::Warning: return _warn.Show(text);
    case Kind::Scene: return _scene.Show(text);
    case Kind::Status:
        if (ZelkW5PublicBand::TryRoute(result.Text, result.Key))
            return;
        break;
    case Kind::Floating: break;
    }
    AddBall(text);
}

void ZelkMsgBallUi::Original(uint32_t textId, std::string_view fallback, Kind kind, std::string_view source,
                             std::string_view rule)
{
    const std::string text = BoxText(textId, fallback), id = std::to_string(textId);
    // Posted whether or not anybody can show it. The posted key joins id and rule, such as
    // "1333:rule", while the shown result carries the id alone.
    ZelkUiNotify::Post(kind, source, text, Base::Format("{0}:{1}", id, rule));
    if (ZelkRollMsg::Show)
        ZelkRollMsg::Show({.Kind = kind, .Text = text, .Key = id});
}

void ZelkMsgBallUi::Line::Show(const Markup& text)
{
    // A new text replaces the old one and starts the time afresh. The least height is that of one
    // line: letters of 26 give 26 * 1.6 = 41.6.
    SetFloatingText(Text, text, Text->Style().Size * LineHeight);
    Text->MyNode().SetActive(true);
    Until = Now() + CentreSeconds;
}

void ZelkMsgBallUi::AddBall(const Markup& text)
{
    // New balls go in at the front, so the last one is the oldest and makes room when there are
    // already four.
    if (_balls.size() >= MaxBalls) {
        _balls.back().Text->MyNode().Destroy();
        _balls.pop_back();
    }
    const Ref<Label> ball = AddFloating(_root, "Top", 0.72f, {FloatingWidth, BallHeight}, 18, {1, 0.93f, 0.75f});
    SetFloatingText(ball, text, BallHeight);
    _balls.insert(_balls.begin(), {ball, Now() + BallSeconds});
    // The new ball has become the last sibling and would lie over an open box.
    BringBoxToFront();
    // Placed at once, so that it isn't seen at its starting point, over another ball, until the
    // next frame.
    Layout();
}

void ZelkMsgBallUi::Layout()
{
    using TopCentre::Row;
    const Ref<UI::Box> root = _root;
    // Anchors count from below, rows from above: with a root 1080 high, a ball 30 high at 0.72
    // wants its upper edge at 0.28 * 1080 - 15 = 287.4. Positions count upwards from the anchor,
    // so a place further down gives a negative offset.
    const auto wanted = [&](const Ref<Label>& text) {    // by its place, from above
        return (1 - text->Box().Place().AnchorMin.Y) * root->Height() - text->Box().Height() / 2;
    };
    for (const auto& [line, row] : {std::pair{&_warn, Row::Refusal}, {&_green, Row::GoodNews}, {&_scene, Row::Scene}})
        if (const Ref<Label>& text = line->Text; text->MyNode().ActiveSelf())
            text->Box().SetPosition({0, wanted(text) - TopCentre::Place(row, *root, wanted(text), text->Box().Height())});
    float free = 0;
    // Each ball asks for a place no higher than the lower edge of the one before, so the newest is
    // on top. If the first gets 287.4 and is 30 high, the second asks for 317.4, which would be an
    // offset of -30.
    for (const Ball& ball : _balls) {
        const float height = ball.Text->Box().Height(), first = wanted(ball.Text);
        const float top = TopCentre::Place(Row::Notices, *root, std::max(first, free), height);
        ball.Text->Box().SetPosition({0, first - top});
        free = top + height;
    }
}

void ZelkMsgBallUi::Update()
{
    ShowWaiting();
    // A password that is typed after a notice must not reach the game, where it may be said aloud.
    const Ref<InputField> field = InputField::Current();
    // While a box is open, the last field that had the focus is remembered, even after a click on
    // a button has taken the focus away. Once no box is left, the exchange uses it up, so the
    // focus is given back once at most, and not if another field has it by then.
    if (ModalOpen())
        _typedIn = field ? field : _typedIn;
    else if (const Ref<InputField> before = std::exchange(_typedIn, {});
             !field && before && before->Kind == InputField::Content::Masked)
        before->Activate();    // if it is still shown
    // All balls get the same time and the same delays, so the oldest, at the back, is the first to
    // run out, and the loop can stop at one that is still due.
    while (!_balls.empty() && _balls.back().Until <= Now()) {
        _balls.back().Text->MyNode().Destroy();
        _balls.pop_back();
    }
    const bool isLoading = ZelkLoginScreens::Loading();
    Layout();
    for (Ball& ball : _balls) {
        // While loading, notices are invisible, and their end moves along with the clock, so they
        // keep the time they had left.
        if (isLoading)
            ball.Until += Engine::Time::UnscaledDelta();
        // Full until 0.6 seconds before the end, then falling evenly: with 0.3 seconds left it is
        // 0.5. The band fades with its text.
        const float alpha = isLoading ? 0 : Base::Clamp01(float((ball.Until - Now()) / FadeSeconds));
        ball.Text->SetAlpha(alpha);
        ball.Text->MyNode().Find<NoticeBand>()->SetAlpha(alpha);
    }
    for (Line* line : {&_green, &_warn, &_scene}) {
        if (!line->Text->MyNode().ActiveSelf())
            continue;
        if (isLoading)
            line->Until += Engine::Time::UnscaledDelta();
        line->Text->SetAlpha(isLoading ? 0 : 1);
        line->Text->MyNode().Find<NoticeBand>()->SetAlpha(isLoading ? 0 : 1);
        // Centre lines don't fade; they go at once and are hidden for the next use.
        if (line->Until <= Now())
            line->Text->MyNode().SetActive(false);
    }
}

void ZelkMsgBallUi::ClearFloating()
{
    if (!_inst)
        return;
    // The box and its queue are left alone; Clear is for those.
    for (const Line* line : {&_inst->_green, &_inst->_warn, &_inst->_scene})
        line->Text->MyNode().SetActive(false);
    for (const Ball& ball : _inst->_balls)
        ball.Text->MyNode().Destroy();
    // Update and Layout go through this list, so no destroyed ball may stay in it.
    _inst->_balls.clear();
}

std::string ZelkMsgBallUi::LastGreen() const { return _green.Text->MyNode().ActiveSelf() ? _green.Text->Text() : ""; }

}
