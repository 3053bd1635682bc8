#include "Protocol/Game/World/StanceMessages.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"

namespace Zelk::Protocol::Game {

HPackMessage StanceMessages::AddRunState(HPackChainWriter& writer, bool run)
{
    return writer.Add(FmiCmd::FMI_CTOS_ER_CHANGE_RUN_STATE, run, NoPara, NoPara);
}

HPackMessage StanceMessages::AddLieDown(HPackChainWriter& writer, bool lie)
{
    return writer.Add(FmiCmd::FMI_CTOS_ER_CHANGE_LIE_DOWN_STATE, lie, NoPara, NoPara);
}

HPackMessage StanceMessages::AddJump(HPackChainWriter& writer)
{
    return writer.Add(FmiCmd::FMI_CTOS_TO_JUMP, NoPara, NoPara, NoPara);
}

std::optional<bool> StanceMessages::ParseFlag(const HPackMessage& m, uint16_t cmd)
{
    return m.Cmd == cmd ? std::optional(m.Para1 != 0) : std::nullopt;
}

PropBlock& StanceMessages::RunProp(PropBlock& block, bool run) { return block.Add(NuplRun, uint8_t(run)); }
PropBlock& StanceMessages::TiredProp(PropBlock& block, bool tired) { return block.Add(NuplTired, uint8_t(tired)); }
PropBlock& StanceMessages::PlayerStateProp(PropBlock& block, uint8_t state) { return block.Add(NuplPlayerState, state); }

SPackMessage StanceMessages::Lie(uint32_t crid) { return GsMessages::ReceiveCommand(crid, Nucl::NUCL_LIE); }
SPackMessage StanceMessages::Jump(uint32_t crid) { return GsMessages::ReceiveCommand(crid, Nucl::NUCL_TOJUMP); }

}
