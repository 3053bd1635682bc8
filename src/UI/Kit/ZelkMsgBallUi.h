#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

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

    /// Questions. There is one at a time: a new one, or a message, takes the place of the old one, which gets no answer. They
    /// return the question's number.
    using Answer = std::function<void()>;
    static int64_t Ask(std::string_view text, Answer yes, Answer no, std::string_view source, std::string_view key);
    static int64_t Ask(std::string_view text, Answer yes, std::string_view source, std::string_view key)
    {
        return Ask(text, std::move(yes), {}, source, key);
    }
    static bool IsPending(int64_t question);            // waits for its answer
    static bool Asks() { return IsPending(_asked); }    // whatever
    static bool AnswerPending(bool yes);                // in the player's place; false when nothing is asked
    static bool CancelFrom(std::string_view source);    // who asked takes it back
    static bool EscCancel();                            // closes the box without an answer
    static bool ModalOpen();
    static inline std::string AskSource;           // of the last question
    static inline Answer PendingYes, PendingNo;    // of one that was asked before there was a box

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
    void ShowBox(const Markup& text, bool withCancel);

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
    static Line AddLine(const Ref<UI::Box>& root, const char* name, float height, float size, const Color& color);

    void BuildLegacyBox();
    void BuildBox();
    void Answered(bool yes);
    static std::pair<Answer, Answer> Take();
    void BringBoxToFront();
    void Layout(size_t hidden);    // how many of the newest wait

    static inline Ref<ZelkMsgBallUi> _inst;
    static inline int64_t _asked = 0;    // number of the last question
    Ref<ZelkChatBox> _chat;
    Ref<UI::Box> _root, _modal;
    Ref<Label> _modalText;
    Ref<Button> _ok, _cancel;
    int64_t _boxFrame = -1;    // in which it was last shown
    Line _green, _warn, _scene;
    std::vector<Ball> _balls;    // the newest first
    Answer _yes, _no;
};

}
