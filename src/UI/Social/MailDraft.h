#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <deque>
#include <string>

namespace Zelk::UI {

/// The three fields of a letter being written. They are emptied when it is sent, and get it back when the server refuses it.
class MailDraft {
public:
    struct Letter {
        std::string To, Subject, Content;
    };

    Ref<InputField> To, Subject, Content;    // a missing one counts as empty

    Letter Read() const;
    void Write(const Letter& letter) const;
    bool IsTyping() const;

    void Sent();
    void Answered(bool accepted);    // never replaces what was typed since
    void Forget();                   // also what is written: the next character has other friends

private:
    std::deque<Letter> _underWay;    // the server answers in order
};

}
