/*
 * Asks for a yes or no in a box whose content the caller describes through a Builder. Show stores
 * the caller's functions and draws at once; from then on Update redraws a question that has a
 * waits function, while one without it is drawn a single time and closes on OK. Rebuild compares
 * each new description with the last one drawn and replaces the body only when they differ.
 * Waits() guards the OK button both in Update and in ClickOk. Hide drops the functions, so a
 * closed box keeps nothing of its caller's.
 */
#include "UI/Forge/ZelkW5ZtlConfirm.h"

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/EventSystem.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;

namespace {

constexpr float ConfirmHeight = 28, RefreshEvery = 0.25f, HoldSeconds = 0.5f;

/// Centred on the place of a legacy button.
void Arrange(const Ref<ZelkW5Button>& button, std::string_view key, Vec2 at)
{
    // The legacy button becomes 96.25 by 31.25 here. A button 28 high is therefore set (31.25 -
    // 28) / 2 = 1.625 lower, and its width is measured only after the caption is in.
    constexpr Vec2 legacy{77 * ZelkW5ZtlConfirm::K, 25 * ZelkW5ZtlConfirm::K};
    button->label->SetText(Capitals(key));
    const float width = ZelkW5KitYapi::CommonWidth({button});
    PlaceTL(button->Rect(), at.X * ZelkW5ZtlConfirm::K + (legacy.X - width) / 2,
            at.Y * ZelkW5ZtlConfirm::K + (legacy.Y - ConfirmHeight) / 2, width, ConfirmHeight);
}

}

Ref<ZelkW5ZtlConfirm> ZelkW5ZtlConfirm::Build(const Ref<Box>& scaled)
{
    const Ref<Box> root = ZelkW5Pieces::Curtain(scaled, "W5ZtlOnay", DimAlpha);
    const Ref<ZelkW5ZtlConfirm> box = Instance = root->Add<ZelkW5ZtlConfirm>();
    box->_panel = ZelkW5Pieces::Solid(R("Kutu", root, {0.5f, 0.5f}, {}, {300, 280}));
    Edges(box->_panel, Th().gold.WithAlpha(0.7f), 1, {"KenarUst", "KenarAlt", "KenarSol", "KenarSag"});
    box->_body = Stretch("Icerik", box->_panel);
    box->_ok = ZelkW5Button::Create(box->_panel, "Tamam", "", ZelkW5Button::Kind::Primary, [box] { box->ClickOk(); });
    box->_ok->MyNode().Add<Engine::Ui::FirstPressOnly>();
    box->_cancel = ZelkW5Button::Create(box->_panel, "Iptal", "", ZelkW5Button::Kind::Ghost, [box] { box->Cancel(); });
    root->SetActive(false);
    // Escape counts as Cancel while the box is shown. The comma expression cancels first and then
    // returns true.
    ZelkW5EscOrder::ZtlBox.Set(box.Get(), [box] { return box->Shown(); }, [box] { return box->Cancel(), true; });
    return box;
}

Color ZelkW5ZtlConfirm::Readable(const Color& color)
{
    constexpr float dark = 0.5f, aim = 0.6f;
    const float light = 0.299f * color.R + 0.587f * color.G + 0.114f * color.B;
    // Mixes dark colours with white by 0.6 minus their lightness. Pure blue has 0.114, so the
    // share is 0.486 and the result about (0.49, 0.49, 1); black becomes a grey of 0.6. From a
    // lightness of 0.5 up the colour stays as it is.
    return light >= dark ? color : Lerp(color, Color{1, 1, 1, 1}, Base::Clamp01((aim - light) / aim) * aim);
}

void ZelkW5ZtlConfirm::Show(std::string kind, Builder build, std::function<void()> onOk, std::function<bool()> waits, Vec2 okAt,
                            Vec2 cancelAt, const std::shared_ptr<Sprite>& okCaption)
{
    Kind = std::move(kind);
    _build = std::move(build);
    _onOk = std::move(onOk);
    _waits = std::move(waits);
    _emptyBuilds = 0;
    Arrange(_ok, okCaption ? "W5.ZTL.UPGRADE_WORD" : "W5.ZTL.CONFIRM", okAt);
    Arrange(_cancel, "W5.ZTL.CANCEL", cancelAt);
    // A hold left by the previous question must not block the OK of this one.
    _heldUntil = 0;
    MyNode().SetActive(true);
    MyNode().SetLastSibling();
    // Forced, as _drawn survives Hide and may equal the new description.
    Rebuild(true);
}

void ZelkW5ZtlConfirm::ClickOk()
{
    if (!Shown() || Waits())
        return;
    OkCount++;
    // Copied, because Hide clears _onOk, and the action may itself call Show and replace it.
    const auto action = _onOk;
    // Hidden before the action runs. The other way round, a new question opened by the action
    // would be closed again.
    if (!_waits)
        Hide();
    if (action)
        action();
    // Set after the action, since Show resets it. A follow-up question with a waits function thus
    // starts held, and the second click of a pair can't confirm it.
    _heldUntil = Engine::Time::Unscaled() + HoldSeconds;
    if (_waits && Shown())
        Rebuild(false);
}

/// The answer may come between the two clicks of a pair, and the next step has a price of its own.
bool ZelkW5ZtlConfirm::Waits() const { return _waits && (_waits() || Engine::Time::Unscaled() < _heldUntil); }

void ZelkW5ZtlConfirm::Hide()
{
    MyNode().SetActive(false);
    Kind.clear();
    _onOk = {};
    _waits = {};
    _build = {};
}

void ZelkW5ZtlConfirm::Update()
{
    const double now = Engine::Time::Unscaled();
    if (_waits && _waits()) {
        // Pushed forward on each frame that waits, so OK becomes free half a second after the last
        // of them.
        _heldUntil = now + HoldSeconds;
        // While an answer is due the description is asked for on every frame: with _nextBuild at
        // 10.25 and now at 10.1, it moves to 10.1 and the test below passes.
        _nextBuild = std::min(_nextBuild, now);    // the answer changes what is asked
    }
    _ok->button->SetInteractable(!Waits());
    if (_waits && now >= _nextBuild)
        Rebuild(false);
}

void ZelkW5ZtlConfirm::Rebuild(bool force)
{
    _nextBuild = Engine::Time::Unscaled() + RefreshEvery;
    const std::optional<Content> content = _build ? _build() : std::nullopt;
    // Counts descriptions without elements in a row. A nullopt isn't one of them and sets the
    // count back to 0.
    _emptyBuilds = content && content->els.empty() ? _emptyBuilds + 1 : 0;
    if (_emptyBuilds == 2)    // once may be an item on its way
        return Hide();
    if (!force && content == _drawn)
        return;
    _drawn = content;
    Rebuilds++;
    _body->MyNode().ClearChildren();
    Lines.clear();
    // With nullopt the body is left empty, but the box stays open at its last size.
    if (!content)
        return;
    _panel->SetSize(content->size * K);
    for (const El& element : content->els)
        Draw(element);
    FontSize = Lines.empty() ? 0 : TextSize;
}

void ZelkW5ZtlConfirm::Draw(const El& element)
{
    constexpr float lineHeight = 19;
    const float x = element.x * K, y = element.y * K, w = element.w * K, h = element.h * K;
    // The frame's own picture isn't drawn; its presence asks for a well, 2 wider on each side. It
    // is made before the icon so that it lies behind it.
    if (element.frame)
        ZelkW5Pieces::Framed(TL("Cerceve", _body, x - 2, y - 2, w + 4, h + 4), Th().line, Th().inkSolid);
    if (element.icon)
        Img(TL("Simge", _body, x, y, w, h), element.icon)->SetKeepsAspect(true);
    if (!element.text)
        return;
    // Centring wins over wrapping. The height is at least one line, so an element 12 high, 15
    // after scaling, still gets 19.
    const Align align = element.centre ? Align::Center : element.wrap ? Align::TopLeft : Align::MidlineLeft;
    const Ref<Label> label = ZelkW5Pieces::Caption(_body, "Yazi", {x, y, w, std::max(h, lineHeight)}, *element.text,
                                                   {.size = TextSize, .color = element.color.value_or(Th().txt), .align = align});
    label->SetWrap(element.wrap);
    label->SetOverflow(Engine::Ui::Overflow::Show);
    Lines.push_back(element.text->Shown());
}

bool ZelkW5ZtlConfirm::Shown() const { return MyNode().ActiveSelf(); }
Ref<Box> ZelkW5ZtlConfirm::Catcher() const { return Box::Of(MyNode()); }
Ref<Box> ZelkW5ZtlConfirm::CancelRect() const { return _cancel->Rect(); }
std::string ZelkW5ZtlConfirm::OkWord() const { return _ok->label->ShownText(); }
std::string ZelkW5ZtlConfirm::CancelWord() const { return _cancel->label->ShownText(); }

std::shared_ptr<Sprite> ZelkW5ZtlConfirm::IconAt(int32_t i) const
{
    for (const Ref<Image>& image : _body->MyNode().All<Image>())
        if (image->MyNode().Name == "Simge" && i-- == 0)
            return image->Sprite();
    return nullptr;
}

}
