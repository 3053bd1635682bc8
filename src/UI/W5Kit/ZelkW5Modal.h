#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::UI {

/// A question that was put to the player. Whoever asked may take it back; keeping the ticket is not needed.
class ZelkW5Ticket {
public:
    bool Open() const { return _open && *_open; }    // waiting or shown, and not answered yet
    Ref<ZelkW5Modal> Box() const;                    // unset while it waits, or is over
    void Withdraw();                                 // no answer will come

private:
    friend class ZelkW5Modal;
    std::shared_ptr<bool> _open;
};

/// A question in the middle of the screen, with everything else out of reach. One at a time: others wait for their turn. Keys
/// only answer what is seen, and a question ends with the window that has asked it.
///
///     ZelkW5Modal::Show(root, ZelkW5Modal::YesOrNo(Markup::Plain(text), ZelkW5Modal::OrCancel("W5.ASK.BUY"), [=] { Buy(id); }));
///     ZelkW5Modal::Show(root, {.message = text, .onOk = [=](const std::string& n) { Take(n); }, .inputDefault = "1", .numeric = true});
class ZelkW5Modal : public Engine::Component {
public:
    struct Question {
        Engine::Ui::Markup message;
        std::string okText;                       // empty: the game's own word
        std::optional<std::string> cancelText;    // none: there is only one button
        std::function<void(const std::string& text)> onOk;
        std::function<void()> onCancel;             // Escape runs neither
        std::optional<std::string> inputDefault;    // none: there is nothing to enter
        int inputLimit = 0;                         // letters; 0: any number of them
        bool numeric = false;                       // with these limits
        int64_t min = 0, max = INT64_MAX;
        bool okEnabled = true;
        std::shared_ptr<Sprite> iconSprite;
        std::string title;
        std::function<bool()> valid;    // when it says no, the question has lost its sense and goes without an answer
        bool enterAnswers = true;       // off for what comes unasked, perhaps while the player is typing
    };

    /// What the two buttons say. Whoever asks chooses: beside "Withdraw from the battle?" nobody knows what "Cancel" does.
    struct Answers {
        std::string yes, no;
    };
    static Answers OkOrCancel();                         // the game's own words
    static Answers OrCancel(std::string_view yesKey);    // of an interface text
    static Answers AcceptOrRefuse();                     // somebody has invited the player
    static Question YesOrNo(Markup message, Answers answers, std::function<void()> yes, std::function<void()> no = {});

    /// Another player invites this one. Enter doesn't answer: it may have been pressed to chat.
    static Question FromOthers(Markup message, std::function<void()> yes, std::function<void()> no);

    /// `root` covers the screen. A question whose root goes away is over.
    static ZelkW5Ticket Show(const Ref<Box>& root, Question question);
    static void Next();
    static void ClearQueue();    // the one that is shown stays

    static inline Ref<ZelkW5Modal> Current;
    static bool IsOpen() { return bool(Current); }
    static inline int64_t EnterFrame = -1;    // in which Enter went to a question
    static inline Base::Event<const Ref<ZelkW5Modal>&> Shown;

    // Looks that the legacy message box shares.
    static Ref<Box> Plate(const Ref<Box>& card, std::string_view title, Ref<Label>* titleText = nullptr);    // returns the strip
    static void ModalFrame(const Ref<Box>& r);

    void Finish(bool okPressed);
    void Dismiss();    // without an answer
    bool OkEnabled() const;
    void SetOkEnabled(bool enabled);
    bool OtherFieldFocused() const;
    bool Seen() const;    // not while a film hides all windows

    Ref<Label> text, title;
    Ref<ZelkW5Input> input;
    Ref<ZelkW5Button> ok, cancel;
    Ref<Image> icon;
    Ref<Box> Card, Strip;

    static constexpr int Order = 50;    // after who may switch OK off for the frame
    void Update() override;
    void Disable() override;
    void Destroyed() override;

private:
    friend class ZelkW5Ticket;
    struct Request {
        Ref<Box> Root;
        ZelkW5Modal::Question Question;
        std::shared_ptr<bool> Open;
    };
    static inline std::vector<Request> _queue;

    static void Put(Request request);
    void Build(const Ref<Box>& overlay);
    bool End();    // false when it had ended before

    Request _request;
    bool _done = false;
};

/// A menu that drops from a control. Only one at a time; a click elsewhere closes it.
class ZelkW5Popup : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    struct Option {
        std::string Text;
        std::function<void()> Run;
    };
    static void Show(const Ref<Box>& root, const Ref<Box>& at, const std::vector<Option>& options, float width = 150);
    static void Close();
    static inline Ref<ZelkW5Popup> Current;

    void Update() override;
    void PointerClicked(PointerEvent& e) override;
};

}
