#pragma once

#include "Base/Refusal.h"
#include "Game/Notices/ZelkNoticeOut.h"

#include <functional>

/// Notices and questions by the id of their text. Tests know them by the key "id:rule".
///
///     ZelkNotice::Tell(Kind::Warning, "takim", TeamIsFull, "T.4");
///     ZelkNotice::Ask("takim", WantsToJoin, "T.7", {name}, [=] { Accept(id); });
namespace Zelk::UI::ZelkNotice {

using ZelkUiNotify::Kind;
using Values = std::initializer_list<Base::FormatValue>;

/// A text of the game with its places filled in one pass: "&001" by number, "%s" and "%d" in turn. Its colour codes stay for
/// ZelkTexts::Format, which shows the values letter by letter.
std::string Fill(std::string_view text, Values values);
std::string Text(uint32_t id, Values values = {}, std::string_view otherwise = {});    // `otherwise` when the game lacks it
std::string Key(uint32_t id, std::string_view rule);

void Tell(Kind kind, std::string_view source, uint32_t id, std::string_view rule, Values values = {});

/// Where a click or a key of the player ends: he reads why it was refused, unless he knows already, and the client's log keeps
/// it as "[takim] …", for a source that ends in a colon as "takim: …". Returns whether it was refused.
///
///     if (!ZelkNotice::Tell("takim", team->Invite(player)))
///         Close();
bool Tell(std::string_view source, const Base::Refusal& refusal);
extern Base::Event<std::string_view, const Base::Refusal&> Refused;    // such an end: tests hear whether the player was told
/// The same for a refusal of which the player isn't told: only the log keeps it, unless the game has a text for it.
bool Log(std::string_view source, const Base::Refusal& refusal);

/// In the message box. Returns the number of the question (ZelkMsgBallUi::IsPending).
int64_t Ask(std::string_view source, uint32_t id, std::string_view rule, Values values, std::function<void()> yes,
            std::function<void()> no = {});

struct Question {
    std::string Text, Source, Key;
    std::function<void()> Yes, No;
};
extern int64_t (*Asked)(Question);    // set by who has the message box; gives the question its number

}
