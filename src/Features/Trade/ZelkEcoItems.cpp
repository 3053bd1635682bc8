#include "Features/Trade/ZelkEcoItems.h"

#include "Base/Text.h"
#include "UI/Kit/ZelkNoticeOut.h"

namespace Zelk::Economy {

std::string ZelkEcoItems::MoneyLine(int64_t money, int64_t freeMoney)
{
    constexpr uint32_t gained = 4476, lost = 4477, freeGained = 4478, freeLost = 4479;
    const auto line = [](int64_t amount, uint32_t gain, uint32_t loss) {
        if (amount == 0)
            return std::string();
        return Base::Replace(UI::ZelkNoticeOut::T(amount > 0 ? gain : loss), "&001",
                             UI::ZelkNoticeOut::MoneyJyt(amount > 0 ? amount : -amount));
    };
    return line(money, gained, lost) + line(freeMoney, freeGained, freeLost);
}

}
