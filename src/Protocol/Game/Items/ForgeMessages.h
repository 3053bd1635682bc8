/*
 * Lists result codes and declares the functions that turn them into packets for equipment work,
 * cards, crystals, curses and gems. Each feature has its own namespace because its codes are
 * numbered independently: a caller takes a code from the enum and hands it to a builder of the
 * same feature. The enums are unscoped with a uint16_t base, so the compiler accepts a code of any
 * of them; matching code and builder is up to the caller.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

#include <array>

// What the server answers at the forge and its neighbours.
namespace Zelk::Protocol::Game {

namespace EquipStoveMessages {

namespace CheckupCode {
// The codes count up from Success, which makes WrongMain 7. A code inserted in the middle would
// renumber those after it on the wire.
enum : uint16_t { Success = 1, Fail, PlayerDead, AlreadyChecked, NoMoney, NoMain, WrongMain };
}
namespace CompoundCode {
// The numbers have gaps, so each is spelled out. They don't carry over between operations:
// PlayerDead is 10 here but 3 in CheckupCode.
enum : uint16_t {
    Success = 1,
    Fail = 2,
    WrongMain = 4,
    NoMain = 7,
    NoPatch = 8,
    PlayerDead = 10,
    NotIdle = 11,
    NoMoney = 12,
    PatchNum = 13,
    MaxColor = 15,
    MatchingLimit = 16,
};
}
namespace UpdateCode {
enum : uint16_t { Success = 1, Fail = 2, WrongPatch = 5, NoMain = 7, NoPatch = 8, PlayerDead = 10, NoMoney = 12, MaxLevel = 13 };
}
namespace DecomposeCode {
// Success is 2 here, not 1, so a shared test against 1 would misread this operation.
enum : uint16_t { Success = 2, Fail = 3, PlayerDead = 8, WrongMain = 10 };
}

SPackMessage Result(uint16_t cmd, uint16_t code);
SPackMessage CheckupReturn(uint16_t code);
SPackMessage CompoundReturn(uint16_t code);
SPackMessage ItemUpdateReturn(uint16_t code);
SPackMessage DecomposeReturn(uint16_t code);

/// One message number carries two masks: the player's own, and that of the cimelia.
SPackMessage SpecialFlag(uint64_t flags, bool cimelia);
std::optional<uint64_t> ReadSpecialFlag(const SPackMessage& m, bool cimelia);    // none for the other mask, or a short one

SPackMessage FirstOperation(uint16_t kind, const std::vector<uint32_t>& data);
SPackMessage FirstTip(uint16_t tip);
SPackMessage FirstTipEx(uint16_t tip);
SPackMessage OpenPanel(uint16_t panel, uint32_t textId, uint16_t p2, uint16_t p3);
SPackMessage AchievementGuide();
SPackMessage CreateClientObj(uint32_t actorId, uint32_t acId, uint32_t textId, uint32_t liveSeconds, int32_t x, int32_t z,
                             int32_t dir);

}

namespace EquipCardMessages {

enum : uint16_t { OpStiletto, OpEmbed, OpClear, OpClearEx, OpUpLevel };
enum : uint16_t { SubDo = 1, SubReturn };
enum : uint16_t { Ok, Closed, UpSuccess, UpFail, UpBlessFail, UpNoGold, UpBlessClosed };

SPackMessage Result(uint16_t op, uint16_t code, uint16_t p3, std::optional<int32_t> blessing = {});

}

namespace CrystalMessages {

enum : uint16_t { ComposeOk, ComposeFail, ComposeClosed, ComposeNotFound };
// Counts from 1, while the compose codes above count from 0: the value 1 is UpOk here and
// ComposeFail there.
enum : uint16_t { UpOk = 1, UpFail };
// Four cells of one int32 each, 4 * 4 = 16 bytes, matching the array of four that ParseCompose
// returns.
constexpr size_t ComposeDataSize = 16;
constexpr uint16_t GotKind = 2, GotSubKind = 7;    // of the message about rolled items

SPackMessage ComposeResult(uint16_t code);
SPackMessage UpResult(uint16_t code);
SPackMessage ItemGot(uint32_t excelId);
std::optional<std::array<int32_t, 4>> ParseCompose(std::string_view data);    // the items of the cells; -1: empty

}

namespace CurseMessages {

enum : uint16_t { Success = 1, Fail };

SPackMessage UndoReturn(uint16_t code);

}

namespace GemComposeMessages {

enum : uint16_t { Closed = 1, NotFound, Fail, Ok };

SPackMessage Result(uint16_t code);

}

}
