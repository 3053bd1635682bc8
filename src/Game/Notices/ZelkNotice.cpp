/*
 * Builds sentences from game texts by id and passes them on, notices to ZelkNoticeOut::Show and
 * questions to the function in Asked. Text looks the id up and Fill puts the values in. For a
 * refusal, Tell raises Refused, then shows the sentence if the player needs telling, then writes
 * the reason to the client's log; Log goes straight to that last step unless the refusal has a
 * text id. Asked has no default, so it must be set before Ask is called.
 */
#include "Game/Notices/ZelkNotice.h"

#include "Base/Numbers.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"

namespace Zelk::UI::ZelkNotice {

int64_t (*Asked)(Question);
Base::Event<std::string_view, const Base::Refusal&> Refused;

namespace {

constexpr size_t NumberedLength = 4, InTurnLength = 2;

std::optional<size_t> NumberedPlace(std::string_view text)    // "&001" is place 0; "&199" and "&2…" are colours
{
    if (!text.starts_with("&0") || text.size() < NumberedLength)
        return std::nullopt;
    const auto number = Base::ParseUInt(text.substr(1, NumberedLength - 1));
    // "&000" is no place: it stays in the text, and the subtraction can't wrap below 0.
    return number && *number > 0 ? std::optional<size_t>(*number - 1) : std::nullopt;
}

bool IsPlaceInTurn(std::string_view text) { return text.starts_with("%s") || text.starts_with("%d") || text.starts_with("%u"); }

void WriteDown(std::string_view source, const std::string& why)
{
    const auto& systems = Systems::ZelkSystems::Instance;
    // Until the systems and their client exist, the line is dropped.
    if (!why.empty() && systems && systems->client)
        systems->client->AddLog(Base::Format(source.ends_with(':') ? "{0} {1}" : "[{0}] {1}", source, why));
}

}

std::string Fill(std::string_view text, Values values)
{
    std::string filled;
    size_t next = 0;
    const auto put = [&](size_t place, size_t length) {
        // The value goes straight into `filled` and isn't scanned again, so a "%s" inside a
        // player's name stays as it is.
        filled += Game::ZelkTexts::Literal(Base::Format("{0}", values.begin()[place]));
        text.remove_prefix(length);
    };
    // Numbered places don't move `next`: "%s &001 %s" with the values a and b gives "a a b". A
    // place without a value is copied letter by letter.
    while (!text.empty()) {
        if (const auto place = NumberedPlace(text); place && *place < values.size())
            put(*place, NumberedLength);
        else if (IsPlaceInTurn(text) && next < values.size())
            put(next++, InTurnLength);
        else {
            filled += text.front();
            text.remove_prefix(1);
        }
    }
    return filled;
}

std::string Text(uint32_t id, Values values, std::string_view otherwise)
{
    const std::string text = ZelkNoticeOut::T(id);
    return Fill(text.empty() ? otherwise : text, values);
}

std::string Key(uint32_t id, std::string_view rule) { return Base::Format("{0}:{1}", id, rule); }

void Tell(Kind kind, std::string_view source, uint32_t id, std::string_view rule, Values values)
{
    ZelkNoticeOut::Show(kind, source, Text(id, values), Key(id, rule));
}

bool Tell(std::string_view source, const Base::Refusal& refusal)
{
    if (!refusal)
        return false;
    Refused.Raise(source, refusal);
    if (refusal.NeedsTelling()) {
        const std::string sentence = Game::ZelkTexts::Literal(ZelkUiText::T(refusal.Why()));
        const uint32_t id = refusal.TextId();
        // The sentence stands in only when the game has no text for the id. The source takes the
        // rule's part in the key, since a refusal brings no rule.
        ZelkNoticeOut::Show(Kind::Warning, source, id ? Text(id, {}, sentence) : sentence, id ? Key(id, source) : "");
    }
    WriteDown(source, refusal.Why());
    return true;
}

bool Log(std::string_view source, const Base::Refusal& refusal)
{
    if (refusal.TextId())
        return Tell(source, refusal);
    WriteDown(source, refusal.Why());
    return bool(refusal);
}

int64_t Ask(std::string_view source, uint32_t id, std::string_view rule, Values values, std::function<void()> yes,
            std::function<void()> no)
{
    return Asked({Text(id, values), std::string(source), Key(id, rule), std::move(yes), std::move(no)});
}

}
