/*
 * Moves a letter between its input fields and a queue of letters still waiting for an answer. Sent
 * adds at the back and Answered takes from the front, so Answered has to be called once for each
 * letter.
 */
#include "UI/Social/MailDraft.h"

#include "Engine/Ui/InputField.h"

namespace Zelk::UI {

MailDraft::Letter MailDraft::Read() const
{
    const auto text = [](const Ref<InputField>& field) { return field ? field->Text() : ""; };
    return {text(To), text(Subject), text(Content)};
}

void MailDraft::Write(const Letter& letter) const
{
    for (const auto& [field, text] : {std::pair(To, letter.To), {Subject, letter.Subject}, {Content, letter.Content}})
        if (field)
            field->SetText(text);
}

bool MailDraft::IsTyping() const
{
    return std::ranges::any_of(std::array{To, Subject, Content}, [](const auto& field) { return field && field->IsFocused(); });
}

void MailDraft::Forget()
{
    _underWay.clear();
    Write({});
}

void MailDraft::Sent()
{
    _underWay.push_back(Read());
    Write({});
}

void MailDraft::Answered(bool accepted)
{
    if (_underWay.empty())
        return;
    const Letter typed = Read();
    // A refused letter returns only when all three fields are empty; a single typed subject is
    // enough to keep it out.
    if (!accepted && typed.To.empty() && typed.Subject.empty() && typed.Content.empty())
        Write(_underWay.front());
    _underWay.pop_front();
}

}
