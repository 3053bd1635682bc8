#pragma once

#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"

#include <optional>

namespace Zelk::Protocol::Game {

/// Asks to be carried to the place of a main task.
struct MainTaskTransRequest {
    uint16_t TaskId = 0;
    uint16_t SceneId = 0;
    float X = 0;
    float Z = 0;
};

/// Ways that the client finds by itself, and transports.
namespace AutoPathMessages {

constexpr int32_t TextDeadNoTransport = 7810, TextCrossSceneNoTransport = 90719;
constexpr uint32_t MainTaskTransItem = 590500;
constexpr int32_t MainTaskMin = 20000, MainTaskMax = 21000;    // the ids of main tasks

struct TaskNpcTalk {
    uint32_t PlayerCrid = 0;
    uint32_t NpcNameId = 0;
};
struct Activity {
    uint32_t Scene = 0;
    uint32_t X = 0;
    uint32_t Z = 0;
};

HPackMessage AddAutoTaskNpcTalk(HPackChainWriter& w, uint32_t playerCrid, uint32_t npcNameId);
std::optional<TaskNpcTalk> ParseAutoTaskNpcTalk(const HPackMessage& m);
HPackMessage AddMainTaskTrans(HPackChainWriter& w, uint16_t taskId, uint16_t sceneId, float x, float z);
std::optional<MainTaskTransRequest> ParseMainTaskTrans(const HPackMessage& m);
HPackMessage AddZhuShouGoto(HPackChainWriter& w, uint16_t cmd);    // the helper's ways, each a message of its own
HPackMessage AddGotoActivity(HPackChainWriter& w, uint32_t scene, uint32_t x, uint32_t z);
std::optional<Activity> ParseGotoActivity(const HPackMessage& m);

SPackMessage FindPathNpcId(uint32_t npcCrid);
std::optional<uint32_t> ParseFindPathNpcId(const SPackMessage& m);
SPackMessage DoTransport(uint32_t crid);
SPackMessage ChuanSongFailed(uint16_t reason);

}

}
