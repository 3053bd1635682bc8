/*
 * Holds the callback that shows notices, empty until somebody sets it, and formats results.
 */
#include "UI/Kit/ZelkRollMsg.h"

#include "Base/Format.h"

namespace Zelk::UI {

std::function<void(const ZelkRollMsg::Result&)> ZelkRollMsg::Show;

std::string ZelkRollMsg::Result::ToString() const { return Base::Format("[{0}] {1}: {2}", ZelkUiNotify::Form(Kind), Key, Text); }

}
