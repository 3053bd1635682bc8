#pragma once

#include "Base/ConfigKey.h"
#include "Base/Event.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

/// Which features this server has, by the names of their switches. What the server says on the way holds before its file,
/// and what neither knows is as the caller says. Case matters.
namespace Zelk::Game::ZelkSystemSwitcher {

using Switches = std::map<std::string, int32_t, std::less<>>;

bool On(const Base::ConfigKey& name, bool otherwise);
int32_t Get(const Base::ConfigKey& name, int32_t otherwise);

void SetLive(std::string_view name, bool on);
extern Base::Event<const std::string&, int32_t> LiveChanged;
extern Switches Live;
extern Switches Override;    // before all others

extern std::string Source;                            // of the table: "istemci", "gömülü", or "yok"
void Reload();                                        // on the next question
void Parse(std::string_view text, Switches& into);    // "Name = 1 // why"; the first of a name holds

}
