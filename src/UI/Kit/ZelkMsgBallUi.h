#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Text/Markup.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::UI {

class ZelkChatBox;

/// Where the player reads notices: rising balls, three lines in the middle, and the box for messages and questions.
///
///     ZelkMsgBallUi::Ask(text, [=] { team->Join(id); }, {}, "takim", "15370:TAKIM");
class ZelkMsgBallUi : public Engine::Component {
public:
    static Ref<ZelkMsgBallUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkChatBox>& chat);

    /// Questions. What comes while one is open, a message too, waits until it is answered; a question also waits for the end of
    /// a film. Who asks the same again renews his question. They return the question's number.
    using Answer = std::function<void()>;
    static int64_t Ask(std::string_view text, Answer yes, Answer no, std::string_view source, std::string_view key);
    static int64_t Ask(std::string_view text, Answer yes, std::string_view source, std::string_view key)
    {
        return Ask(text, std::move(yes), {}, source, key);
    }
    static bool IsPending(int64_t question);            // waits for its answer, shown or not
    static bool Asks();                                 // whatever
    static bool Withdraw(int64_t question);             // goes without an answer; false when it isn't pending any more
    static void Clear();                                // nothing is left, and no question gets an answer
    static bool AnswerPending(bool yes);                // in the player's place; false when nothing is asked
    static bool CancelFrom(std::string_view source);    // who asked takes it back
    static bool EscCancel();                            // closes the box without an answer
    static bool ModalOpen();
    static inline std::string AskSource;           // of the last question
    static inline Answer PendingYes, PendingNo;    // of the last one that was asked before there was a box

    static void HideBox();
    static bool TakesEnter();    // closes a box that only tells something, whatever is asked below it
    static Ref<Button> BoxButton(bool ok);
    static void ClearFloating();    // balls and lines, before a picture is taken
    static void Original(uint32_t textId, std::string_view fallback, ZelkUiNotify::Kind kind, std::string_view source,
                         std::string_view rule);    // tells a game text
    static std::string BoxText(uint32_t id, std::string_view fallback);
    static inline std::optional<bool> ForceLegacyBox;    // unset: as the HUD is

    void OnResult(const ZelkRollMsg::Result& result);    // a notice
    void AddBall(const Markup& text);

    // What is seen.
    std::string LastModal() const;    // empty while there is none
    std::string LastGreen() const;
    size_t ShownBalls() const { return _balls.size(); }
    bool LegacyBox = false;
    Ref<Button> OkButton() const { return _ok; }
    Ref<Button> CancelButton() const { return _cancel; }
    Ref<UI::Box> Box() const { return _modal; }

    void Update() override;
    void Destroyed() override;

private:
    /// A line in the middle of the screen, for a few seconds.
    struct Line {
        Ref<Label> Text;
        double Until = 0;
        void Show(const Markup& text);
    };
    struct Ball {
        Ref<Label> Text;
        double Until = 0;
    };
    /// What comes up in the box.
    struct Message {
        Markup Text;
        int64_t Question = 0;    // its number; 0: it only tells something
        std::string Source;
        Answer Yes, No;
        bool IsAboutQuestion = false;    // one of a window, which was open when it came: it tells why that stays
    };
    static Line AddLine(const Ref<UI::Box>& root, const char* name, float height, float size, const Color& color);

    void BuildLegacyBox();
    void BuildBox();
    void Answered(bool yes);
    void Bring(Message message);
    void ShowBox(Message message);
    void ShowWaiting();
    bool IsAsking() const;
    static Message Take();
    void BringBoxToFront();
    void Layout();

    static inline Ref<ZelkMsgBallUi> _inst;
    static inline int64_t _asked = 0;     // number of the last question
    static inline int64_t _unseen = 0;    // of the one that was asked before there was a box
    Ref<ZelkChatBox> _chat;
    Ref<UI::Box> _root, _modal;
    Ref<Label> _modalText;
    Ref<Button> _ok, _cancel;
    int64_t _boxFrame = -1;    // in which it was last shown
    Line _green, _warn, _scene;
    std::vector<Ball> _balls;    // the newest first
    Message _shown;
    std::deque<Message> _waiting;
    Ref<InputField> _typedIn;    // while the box is open
};

}
