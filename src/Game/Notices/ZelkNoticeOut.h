#pragma once

#include "Base/Format.h"
#include "Game/Notices/ZelkUiNotify.h"

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

namespace Zelk::Systems {
class ZelkLink;
}

/// How any part of the client tells the player something. An empty text says nothing.
namespace Zelk::UI::ZelkNoticeOut {

using Systems::ZelkLink;
using ZelkUiNotify::Kind;

void Show(Kind kind, std::string_view source, std::string_view text, std::string_view key = {});

// Only when the link is the player's own: a test may have a second one.
bool Shows(const ZelkLink* link);
void ShowChat(const ZelkLink* link, std::string_view source, std::string_view text, std::string_view key, uint16_t channel);

extern std::function<void(std::string_view text)> ModalView;    // for tests: takes what would come up in a box

// Game texts.
std::string T(uint32_t id);    // as it stands; empty when there is none
std::string CFormat(std::string_view pattern, std::initializer_list<Base::FormatValue> values);    // "%d %05u %s %.2f %I64d"
std::string MoneyJyt(int64_t money);                                                               // in gold, silver and copper

}
