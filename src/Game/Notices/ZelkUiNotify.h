#pragma once

#include "Base/DateTime.h"
#include "Base/Event.h"

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

/// What the player was told lately, for windows and tests.
namespace Zelk::UI::ZelkUiNotify {

/// How a notice is shown: as a line of the chat, rising, in a box, or in the middle of the screen.
enum class Kind : int32_t { Chat, Status, Modal, Floating, Green, Warning, Scene };

struct Entry {
    Base::DateTime Utc;
    ZelkUiNotify::Kind Kind = Kind::Status;
    std::string Source;    // who said it
    std::string Text;
    std::string TextKey;    // which text it is, for tests; may be empty

    std::string ToString() const;
};

constexpr size_t Keep = 200;

void Post(Kind kind, std::string_view source, std::string_view text, std::string_view textKey);
const std::deque<Entry>& Recent();               // the oldest first
const Entry* Find(std::string_view fragment);    // the latest with it in its text, in any case; null: none
std::string_view Form(Kind kind);                // "durum"
extern Base::Event<const Entry&> Posted;

}
