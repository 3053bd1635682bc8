#pragma once

#include "Game/Notices/ZelkNoticeOut.h"

/// What the player is told of two services for equipment. The text 0 means that a result has none of its own.
namespace Zelk::Items {

/// The renewal of attributes.
struct ZelkResetAde {
    enum : int32_t { Success = 1, Fail, PlayerDead, NoMain, WrongMain, NoAdeAll, NoChoose, Wrong, NoMoney, NoSealStone };

    static uint32_t ResultTextId(int32_t code, bool useBound = true)
    {
        const uint32_t texts[] = {0, 90663, 90662, 90508, 66480, 90659, 90660, 90664, 90661, 12488, useBound ? 90679u : 90657u};
        return size_t(code) < std::size(texts) ? texts[code] : 0;
    }
    static std::string ResultText(int32_t code) { return UI::ZelkNoticeOut::T(ResultTextId(code)); }
};

/// The next level of a war inscription.
struct ZelkFlagLevelUp {
    enum : int32_t {
        Success = 1,
        Fail,
        PlayerDead,
        FailAuto,
        NoBattleScore,
        NoGold,
        NoMain,
        WrongMain,
        WrongCode,
        SaveSuccess,
        SendNum,
        MaxLevel
    };

    static uint32_t ResultTextId(int32_t code)
    {
        static constexpr uint32_t texts[] = {0, 0, 0, 90508, 0, 90509, 90510, 90506, 90507, 90511, 90512, 0, 90514};
        return size_t(code) < std::size(texts) ? texts[code] : 0;
    }
    static std::string ResultText(int32_t code) { return UI::ZelkNoticeOut::T(ResultTextId(code)); }
};

}
