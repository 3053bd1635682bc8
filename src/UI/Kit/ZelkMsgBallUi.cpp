#include "UI/Kit/ZelkMsgBallUi.h"

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Quads.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/TopCentre.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Login/ZelkLoginScreens.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Game::ZelkTexts::Format;
using Kind = ZelkUiNotify::Kind;

namespace {

constexpr size_t MaxBalls = 4;
constexpr float FloatingWidth = 1100, BallHeight = 30, LineHeight = 1.6f;    // that of letters: 1
constexpr float BallSeconds = 4, FadeSeconds = 0.6f, CentreSeconds = 3.5f;
constexpr float TextSide = 18, TextTop = 19, TextBottom = 48, PairX = 56;    // of the box
constexpr uint32_t OkText = 1333, CancelText = 1334;

double Now() { return Engine::Time::Unscaled(); }

bool AnyWindowOpen() { return std::ranges::any_of(ZelkW5Esc::Layers(), &ZelkW5Esc::Layer::IsOpen); }

bool FilmRuns() { return ZelkW5DialogUi::Instance && ZelkW5DialogUi::Instance->MovieScreenOpen(); }

/// A dark band behind the text of its box, as long as that is: what passes by crosses windows and bright skies.
class NoticeBand : public Engine::Ui::Graphic {
protected:
    void Draw(Engine::Ui::Quads& quads) override
    {
        constexpr float fades = 70, aside = 6;
        const Ref<Label> text = MyNode().Find<Label>();
        const Engine::Rect area = Box().Area();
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
        stretch(left - fades, left, clear, dark);
        stretch(left, right, dark, dark);
        stretch(right, right + fades, dark, clear);
    }
};

/// As high as its lines need.
void SetFloatingText(const Ref<Label>& label, const Markup& text, float leastHeight)
{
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

void ZelkMsgBallUi::BuildLegacyBox()
{
    constexpr Vec2 buttonSize{120, 30};
    _modal = ZelkUiKit::Rect("MesajKutusu", _root, Middle, Middle, Middle, {0, 60}, {420, 150});
    ZelkUiKit::Panel(_modal, ZelkUiKit::PanelColor, true);
    _modalText = ZelkUiKit::Text(ZelkUiKit::Rect("Metin", _modal, {0, 1}, {1, 1}, {0.5f, 1}, {0, -14}, {-28, 84}), "", 17, {},
                                 Align::Center);
    const auto button = [&](const char* name, uint32_t label, const char* fallback, bool yes) {
        return ZelkUiKit::PlacedButton(_modal, BoxText(label, fallback), {BottomCenter, {0, 12}, buttonSize, 15, name},
                                       [this, yes] { Answered(yes); });
    };
    _ok = button("Tamam", OkText, "Tamam", true);
    _cancel = button("Iptal", CancelText, "İptal", false);
}

void ZelkMsgBallUi::BuildBox()
{
    const auto& look = ZelkW5Ui::Th();
    const Ref<UI::Box> scaled = ZelkW5Ui::R("W5Olcek", _root, Middle, {}, {1920, 1080});
    scaled->Add<ZelkW5ScaledRoot>();
    _modal = ZelkW5Ui::R("MesajKutusu", scaled, Middle, {0, 60}, look.dialogSize);
    ZelkW5Modal::Plate(_modal, "");
    _modalText = ZelkW5Pieces::Caption(ZelkW5Ui::Stretch("Metin", _modal, TextSide, TextTop, TextSide, TextBottom), "",
                                       {.size = look.sizeBody, .color = look.txt, .align = Align::Center, .wraps = true});
    const auto button = [&](const char* name, uint32_t label, const char* fallback, ZelkW5Button::Kind kind, bool yes) {
        const auto made =
            ZelkW5Button::Create(_modal, name, BoxText(label, fallback), kind, [this, yes] { Answered(yes); }, 96, 28);
        ZelkW5Ui::Place(made->Rect(), BottomCenter, BottomCenter, {PairX, 10});
        return made->button;
    };
    _ok = button("Tamam", OkText, "Tamam", ZelkW5Button::Kind::Primary, true);
    _cancel = button("Iptal", CancelText, "İptal", ZelkW5Button::Kind::Ghost, false);
}

std::string ZelkMsgBallUi::BoxText(uint32_t id, std::string_view fallback)
{
    const std::string text = ZelkNoticeOut::T(id);
    return text.empty() ? std::string(fallback) : text;
}

void ZelkMsgBallUi::Destroyed()
{
    if (_inst != this)
        return;
    ZelkRollMsg::Show = {};
    _inst = {};
}

// ---- notices

void ZelkMsgBallUi::OnResult(const ZelkRollMsg::Result& result)
{
    const Markup text = Format(result.Text);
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
    ZelkUiNotify::Post(kind, source, text, Base::Format("{0}:{1}", id, rule));
    if (ZelkRollMsg::Show)
        ZelkRollMsg::Show({.Kind = kind, .Text = text, .Key = id});
}

void ZelkMsgBallUi::Line::Show(const Markup& text)
{
    SetFloatingText(Text, text, Text->Style().Size * LineHeight);
    Text->MyNode().SetActive(true);
    Until = Now() + CentreSeconds;
}

void ZelkMsgBallUi::AddBall(const Markup& text)
{
    if (_balls.size() >= MaxBalls) {
        _balls.back().Text->MyNode().Destroy();
        _balls.pop_back();
    }
    const Ref<Label> ball = AddFloating(_root, "Top", 0.72f, {FloatingWidth, BallHeight}, 18, {1, 0.93f, 0.75f});
    SetFloatingText(ball, text, BallHeight);
    _balls.insert(_balls.begin(), {ball, Now() + BallSeconds});
    BringBoxToFront();
    Layout(0);    // the next frame knows how many wait
}

void ZelkMsgBallUi::Layout(size_t hidden)
{
    using TopCentre::Row;
    const Ref<UI::Box> root = _root;
    const auto wanted = [&](const Ref<Label>& text) {    // by its place, from above
        return (1 - text->Box().Place().AnchorMin.Y) * root->Height() - text->Box().Height() / 2;
    };
    for (const auto& [line, row] : {std::pair{&_warn, Row::Refusal}, {&_green, Row::GoodNews}, {&_scene, Row::Scene}})
        if (const Ref<Label>& text = line->Text; text->MyNode().ActiveSelf())
            text->Box().SetPosition({0, wanted(text) - TopCentre::Place(row, *root, wanted(text), text->Box().Height())});
    float free = 0;
    for (const Ball& ball : std::span(_balls).subspan(hidden)) {
        const float height = ball.Text->Box().Height(), first = wanted(ball.Text);
        const float top = TopCentre::Place(Row::Notices, *root, std::max(first, free), height);
        ball.Text->Box().SetPosition({0, first - top});
        free = top + height;
    }
}

void ZelkMsgBallUi::Update()
{
    ShowWaiting();
    constexpr size_t besideWindows = 2;    // more of them would hide what the player reads there
    while (!_balls.empty() && _balls.back().Until <= Now()) {
        _balls.back().Text->MyNode().Destroy();
        _balls.pop_back();
    }
    const bool isLoading = ZelkLoginScreens::Loading();
    const size_t shown = isLoading ? 0 : _balls.size() > besideWindows && AnyWindowOpen() ? besideWindows : _balls.size();
    const size_t hidden = _balls.size() - shown;    // the newer ones, which wait for their turn
    Layout(hidden);
    for (size_t i = 0; i < _balls.size(); i++) {
        Ball& ball = _balls[i];
        if (i < hidden)
            ball.Until += Engine::Time::UnscaledDelta();
        const float alpha = i < hidden ? 0 : Base::Clamp01(float((ball.Until - Now()) / FadeSeconds));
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
        if (line->Until <= Now())
            line->Text->MyNode().SetActive(false);
    }
}

void ZelkMsgBallUi::ClearFloating()
{
    if (!_inst)
        return;
    for (const Line* line : {&_inst->_green, &_inst->_warn, &_inst->_scene})
        line->Text->MyNode().SetActive(false);
    for (const Ball& ball : _inst->_balls)
        ball.Text->MyNode().Destroy();
    _inst->_balls.clear();
}

std::string ZelkMsgBallUi::LastGreen() const { return _green.Text->MyNode().ActiveSelf() ? _green.Text->Text() : ""; }

// ---- the box

bool ZelkMsgBallUi::IsAsking() const { return _modal->MyNode().ActiveSelf() && _shown.Question != 0; }

/// A message gives way to what comes after it, a question to nothing. Nobody answers a question that a film hides.
void ZelkMsgBallUi::Bring(Message message)
{
    const bool isQuestion = message.Question != 0;
    const auto isSame = [&](const Message& other) {
        return isQuestion && other.Question && other.Source == message.Source && other.Text.Shown() == message.Text.Shown();
    };
    const auto same = std::ranges::find_if(_waiting, isSame);
    if (IsAsking() && isSame(_shown))
        _shown = std::move(message);
    else if (same != _waiting.end())
        *same = std::move(message);
    else if (IsAsking() || (ModalOpen() && !_waiting.empty()) || (isQuestion && FilmRuns()))
        _waiting.push_back(std::move(message));
    else
        ShowBox(std::move(message));
}

void ZelkMsgBallUi::ShowWaiting()
{
    const bool isFilm = FilmRuns();
    if (isFilm && IsAsking()) {
        _waiting.push_front(std::exchange(_shown, {}));
        HideBox();
    }
    const auto next = std::ranges::find_if(_waiting, [&](const Message& m) { return !isFilm || !m.Question; });
    if (ModalOpen() || next == _waiting.end())
        return;
    Message message = std::move(*next);
    _waiting.erase(next);
    ShowBox(std::move(message));
}

void ZelkMsgBallUi::ShowBox(Message message)
{
    _shown = std::move(message);
    const bool withCancel = _shown.Question != 0;
    _modalText->SetText(_shown.Text);
    _cancel->MyNode().SetActive(withCancel);
    const float aside = LegacyBox ? 70 : PairX, above = LegacyBox ? 12 : 10;
    UI::Box::Of(_ok->MyNode())->SetPosition({withCancel ? -aside : 0, above});
    UI::Box::Of(_cancel->MyNode())->SetPosition({aside, above});
    const bool wasHidden = !_modal->MyNode().ActiveSelf();
    if (!LegacyBox) {
        const Vec2 size = ZelkW5Ui::Th().dialogSize;
        const float needed = _modalText->PreferredHeight(size.X - 2 * TextSide) + TextTop + 10 + TextBottom;
        _modal->SetSize({size.X, std::max(size.Y, needed)});
        ZelkW5Mobil::GrowMenu(_modal);
    }
    _modal->SetActive(true);
    _boxFrame = Engine::Time::Frame();
    BringBoxToFront();
    if (!LegacyBox && wasHidden)
        ZelkW5UiFx::Open(_modal);
}

/// What is to be answered lies above what only passes by.
void ZelkMsgBallUi::BringBoxToFront()
{
    Ref<Node> front = &_modal->MyNode();
    while (front->Parent() != &MyNode())
        front = front->Parent();
    front->SetLastSibling();
}

std::string ZelkMsgBallUi::LastModal() const { return _modal->MyNode().ActiveSelf() ? _modalText->Text() : ""; }
bool ZelkMsgBallUi::ModalOpen() { return _inst && _inst->_modal->MyNode().ActiveSelf(); }

void ZelkMsgBallUi::HideBox()
{
    if (_inst)
        _inst->_modal->SetActive(false);
}

/// Several ask about the same press. One that has brought the box up doesn't close it.
bool ZelkMsgBallUi::TakesEnter()
{
    static int64_t taken = -1;
    const int64_t now = Engine::Time::Frame();
    if (ModalOpen() && !_inst->_cancel->MyNode().Active()) {
        if (_inst->_boxFrame != now)
            HideBox();
        taken = now;
    }
    return taken == now;
}

Ref<Button> ZelkMsgBallUi::BoxButton(bool ok) { return !_inst ? nullptr : ok ? _inst->_ok : _inst->_cancel; }

/// By its buttons.
void ZelkMsgBallUi::Answered(bool yes)
{
    HideBox();
    const Message message = std::exchange(_shown, {});
    if (const Answer& answer = yes ? message.Yes : message.No)
        answer();
}

// ---- questions

// Set from the start on: a question may come before there is a box, and waits for it.
static const bool asks = [] {
    ZelkNotice::Asked = [](ZelkNotice::Question q) {
        return ZelkMsgBallUi::Ask(q.Text, std::move(q.Yes), std::move(q.No), q.Source, q.Key);
    };
    return true;
}();

int64_t ZelkMsgBallUi::Ask(std::string_view text, Answer yes, Answer no, std::string_view source, std::string_view key)
{
    if (text.empty())
        return 0;
    ZelkUiNotify::Post(Kind::Modal, source, text, key);
    AskSource = source;
    _asked++;
    if (!_inst) {
        _unseen = _asked;
        PendingYes = std::move(yes);
        PendingNo = std::move(no);
        return _asked;
    }
    PendingYes = PendingNo = {};
    _inst->Bring({Format(text), _asked, std::string(source), std::move(yes), std::move(no)});
    return _asked;
}

bool ZelkMsgBallUi::IsPending(int64_t question)
{
    const auto isIt = [&](const Message& m) { return m.Question == question && m.Yes; };
    return (question == _unseen && PendingYes) || (_inst && (isIt(_inst->_shown) || std::ranges::any_of(_inst->_waiting, isIt)));
}

bool ZelkMsgBallUi::Asks()
{
    const auto asks = [](const Message& m) { return bool(m.Yes); };
    return PendingYes || (_inst && (asks(_inst->_shown) || std::ranges::any_of(_inst->_waiting, asks)));
}

/// Takes the question away that is to be answered first.
ZelkMsgBallUi::Message ZelkMsgBallUi::Take()
{
    Message unseen{.Yes = std::exchange(PendingYes, {}), .No = std::exchange(PendingNo, {})};
    if (!_inst)
        return unseen;
    if (const auto first = std::ranges::find_if(_inst->_waiting, [](const Message& m) { return bool(m.Yes); });
        !_inst->_shown.Yes && first != _inst->_waiting.end()) {
        Message next = std::move(*first);
        _inst->_waiting.erase(first);
        return next;
    }
    HideBox();
    Message shown = std::exchange(_inst->_shown, {});
    return shown.Yes ? shown : unseen;
}

bool ZelkMsgBallUi::AnswerPending(bool yes)
{
    if (!Asks())
        return false;
    const Message question = Take();
    if (const Answer& answer = yes ? question.Yes : question.No)
        answer();
    return true;
}

bool ZelkMsgBallUi::Withdraw(int64_t question)
{
    if (!IsPending(question))
        return false;
    if (!_inst || _inst->_shown.Question == question || question == _unseen)
        Take();
    else
        std::erase_if(_inst->_waiting, [&](const Message& m) { return m.Question == question; });
    return true;
}

bool ZelkMsgBallUi::CancelFrom(std::string_view source)
{
    if (source.empty())
        return false;
    const auto isFrom = [&](const Message& m) { return m.Question && m.Source == source; };
    bool found = _inst && std::erase_if(_inst->_waiting, isFrom) > 0;
    if ((_inst && isFrom(_inst->_shown) && _inst->_shown.Yes) || (PendingYes && source == AskSource)) {
        Take();
        found = true;
    }
    if (found && source == AskSource)
        AskSource.clear();
    return found;
}

bool ZelkMsgBallUi::EscCancel()
{
    if (!ModalOpen())
        return false;
    HideBox();
    _inst->_shown = {};
    return true;
}

void ZelkMsgBallUi::Clear(bool messagesToo)
{
    PendingYes = PendingNo = {};
    if (!_inst)
        return;
    std::erase_if(_inst->_waiting, [&](const Message& m) { return messagesToo || m.Question; });
    if (messagesToo || _inst->_shown.Question) {
        HideBox();
        _inst->_shown = {};
    }
}

}
