// What the player is told: the line for messages, and boxes.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/Format.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Login/ZelkW5ClassSymbol.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace LoginKit;
using Game::ZelkTexts::TryGet;
using ZelkW5Ui::Capitals;
using ZelkW5Ui::R;
using ZelkW5Ui::Stretch;

namespace {

// Tells the player things in two ways: a line that goes away by itself after four seconds, and a
// box that stays until its button is pressed. Both also post what they show to ZelkUiNotify under
// one log name. DialogBox, Raise and YesNo are the pieces from which this box and the ones for
// deletion are put together. The widgets have to be built before Message or Modal is called, and
// UpdateMessage has to run again and again, as it alone takes the line away and fits the band to
// it.
constexpr const char* LoginLog = "giris";

}

// ---- texts

Markup ZelkW5LoginUi::Txt(uint32_t id, std::string_view fallback)
{
    // A missing text and an empty one both end in the fallback. Only a found text goes through
    // Format; the fallback is taken as plain text.
    const std::optional<std::string> text = TryGet(id);
    return text && !text->empty() ? Game::ZelkTexts::Format(*text) : Markup::Plain(fallback);
}

void ZelkW5LoginUi::EnsureTexts(const Ref<ZelkGameClient>& client)
{
    // Loads only while there are no texts, so repeated calls cost no more than the count.
    if (Game::ZelkTexts::Count() == 0)
        Game::ZelkTexts::EnsureLoaded(client ? client->clientRoot : std::string());
}

std::string ZelkW5LoginUi::ClassLabel(int32_t profession)
{
    // A class that can be created has a key of its own among the interface texts; for any other,
    // CreateClassOf gives a negative number and the login screen's name is used.
    const int32_t made = CreateClassOf(profession);
    return made >= 0 ? ZelkUiText::T(CreateClasses[size_t(made)].Key) : ZelkLoginUi::ClassName(profession);
}

Markup ZelkW5LoginUi::LevelClass(int32_t level, int32_t profession)
{
    // The number becomes markup of its own first, so that it alone takes the title font and not
    // the words around it.
    const auto& title = Kit().title;
    const Markup digits = title ? Markup("<font=\"{0}\">{1}</font>").With(title->Name(), level) : Markup("{0}").With(level);
    return Markup::Trusted(ZelkUiText::T("W5.SELECT.LEVEL_CLASS"))
        .With(ZelkUiText::T("W5.SELECT.LEVEL"), digits, ClassLabel(profession));
}

// ---- the line

void ZelkW5LoginUi::Message(std::string_view s) { Message(Markup::Plain(s)); }

void ZelkW5LoginUi::Message(const Markup& s)
{
    constexpr float seconds = 4;
    ZelkUiNotify::Post(ZelkUiNotify::Kind::Status, LoginLog, s.Shown(), {});
    _msg->SetText(s);
    // The band goes last and then the text after it: a later sibling lies on top, so the other
    // order would put the band over the words.
    _msgBand->MyNode().SetLastSibling();    // no panel hides them
    _msg->MyNode().SetLastSibling();
    _msg->Box().SetActive(true);
    // A new message starts the time afresh. Other methods set this to 0 to end the line at the
    // next update.
    _msgUntil = ZelkW5Time::Now() + seconds;
}

// The label keeps its last text when it is hidden, so being active decides whether there is a
// message.
std::string ZelkW5LoginUi::MessageText() const { return _msg->MyNode().ActiveSelf() ? _msg->ShownText() : std::string(); }

void ZelkW5LoginUi::UpdateMessage()
{
    // The band is 120 wider than the text but never above 1100: a text of 300 gets 420, one of
    // 1000 gets 1100.
    constexpr float room = 120, widest = 1100;
    Node& line = _msg->MyNode();
    if (line.ActiveSelf() && ZelkW5Time::Now() > _msgUntil)
        line.SetActive(false);
    // Read after the time check above, so that the band goes in the same update as the line. An
    // empty text gets no band.
    const bool isShown = line.ActiveSelf() && !_msg->Text().empty();
    if (isShown)
        _msgBand->SetSize({std::min(_msg->PreferredWidth() + room, widest), 52});
    _msgBand->SetActive(isShown);
}

// ---- boxes

void ZelkW5LoginUi::Modal(uint32_t id, std::string_view fallback, std::string_view rule)
{
    // The notice's key joins both parts, for example "7004:I.OLUSTUR.YUVA_DOLU".
    Modal(Txt(id, fallback), Base::Format("{0}:{1}", id, rule));
}

void ZelkW5LoginUi::Modal(const Markup& text, std::string_view key, Action action)
{
    ZelkUiNotify::Post(ZelkUiNotify::Kind::Modal, LoginLog, text.Shown(), key);
    // There is one box for all: a second call replaces the text and the action of the first, whose
    // action then never runs.
    _modalAction = std::move(action);
    _modalFrame = Engine::Time::Frame();
    _modalText->SetText(text);
    Raise(_modal);
}

/// What lies behind it loses the focus, so that Return doesn't press a button there.
void ZelkW5LoginUi::Raise(const Ref<Box>& dialog)
{
    // Last among its siblings, so that a box raised over another one lies on top.
    dialog->MyNode().SetLastSibling();
    dialog->SetActive(true);
    if (const auto events = Engine::Ui::EventSystem::Current())
        events->Select({});
}

bool ZelkW5LoginUi::ModalShown() const { return _modal->MyNode().ActiveSelf(); }
std::string ZelkW5LoginUi::ModalText() const { return ModalShown() ? _modalText->ShownText() : std::string(); }

ZelkW5LoginUi::Dialog ZelkW5LoginUi::DialogBox(std::string_view name, std::string_view title, float width, float height)
{
    const Ref<Box> host = Full(name, _root);
    // The dark sheet covers the whole root and takes the pointer, so that clicks beside the box
    // don't reach the screen behind it.
    Img(host, Color{0, 0, 0, 0.6f})->PointerTarget = true;
    const Ref<Box> box = R("Kutu", host, {0.5f, 0.5f}, {}, {width, height});
    Window(box, title);
    // Starts hidden; Raise shows it.
    host->SetActive(false);
    return {host, box};
}

void ZelkW5LoginUi::BuildModal()
{
    const Dialog dialog = DialogBox("Uyari", Capitals("W5.COMMON.WARNING"), 560, 260);
    _modal = dialog.Host;
    _modalText = T(Stretch("Yazi", dialog.Box, 36, 84, 36, 90), "", 17);
    _modalText->SetWrap(true);
    // Hides the box and takes the action out before running it. The action may thus open the box
    // again with a new text and action, which neither step would then undo. It also runs once at
    // most.
    const auto close = [this] {
        _modal->SetActive(false);
        if (const Action action = std::exchange(_modalAction, {}))
            action();
    };
    _modalYes = Primary(dialog.Box, Capitals("W5.COMMON.OK"), {0.5f, 0}, {0, 26}, {240, 52}, close, {0.5f, 0});
}

/// The golden button is the safe answer.
void ZelkW5LoginUi::YesNo(const Ref<Box>& box, Action yes, Action no, bool destructive)
{
    // Yes is on the left in both cases; only the look and size change places. Hiding the box is
    // left to the actions passed in.
    constexpr Vec2 bottom{0.5f, 0};
    const std::string yesText = Capitals("W5.COMMON.YES"), noText = Capitals("W5.COMMON.NO");
    if (destructive) {
        Ghost(R("Evet", box, bottom, {-100, 34}, {160, 36}, bottom), yesText, std::move(yes));
        Primary(box, noText, bottom, {100, 26}, {180, 52}, std::move(no), bottom);
    } else {
        Primary(box, yesText, bottom, {-100, 26}, {180, 52}, std::move(yes), bottom);
        Ghost(R("Hayir", box, bottom, {100, 30}, {160, 44}, bottom), noText, std::move(no));
    }
}

}
