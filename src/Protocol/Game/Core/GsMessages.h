/*
 * Functions that turn one scene event each into a finished SPackMessage, with CommandData to get
 * the data back out.
 */
#pragma once

#include "Protocol/Game/Core/CreateObjPayload.h"
#include "Protocol/Game/Core/MovementRecords.h"
#include "Protocol/Game/Core/SPackMessage.h"

namespace Zelk::Protocol::Game {

// Declared only, since InitPlayerData takes it by reference; a caller that builds one needs its
// own header.
struct PlayerDataInitData;

/// The scene's messages as the server writes them.
namespace GsMessages {

// The payload is given without the id; left empty, the message carries the id alone.
SPackMessage ReceiveCommand(uint32_t crid, uint16_t nucl, std::string_view payload = {});          // an object does something
// The result is a view into m's data, so it must not outlive m.
std::optional<std::string_view> CommandData(const SPackMessage& m, uint16_t nucl, size_t size);    // of this one, with the id
SPackMessage CreateObj(const CreateObjPayload& p, uint16_t from);
SPackMessage ActiveObj(const CreateObjPayload& p);
SPackMessage ActiveObjStale(uint32_t crid, uint32_t excelId, uint32_t actorIdOverride);    // without its record
SPackMessage DisactiveObj(uint32_t crid);
SPackMessage DestroyObj(uint32_t crid, uint16_t mode);
SPackMessage Move(uint32_t crid, const MoveInfo& m);
SPackMessage Idle(uint32_t crid, const IdleInfo& m);
SPackMessage SetPos(uint32_t crid, const SetPosInfo& m);
SPackMessage MuRectify(uint32_t crid, const MuRectifyInfo& m);
SPackMessage InitPlayerData(const PlayerDataInitData& d);
SPackMessage PingTestReturn(uint32_t tick);

std::string U32(uint32_t v);

}

}
