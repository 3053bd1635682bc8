/*
 * Builds the bytes of a crowd's traffic once and shares them. Second by second, the messages go
 * through a chain that joins them into blocks, the blocks are wrapped into packs, and the packs'
 * bytes are appended to one string, with the number of messages counted beside it.
 */
#pragma once

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/SPackChainWriter.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Nfx/NfxPackWriter.h"

/// A minute of 200 players who move, fight and lose life, as it comes from the socket.
struct CrowdedMinute {
    static constexpr size_t SocketRead = 16384;

    std::string Bytes;
    int64_t Messages = 0;

    CrowdedMinute()
    {
        using namespace Zelk::Protocol::Game;
        Zelk::Protocol::Nfx::NfxPackWriter packs;
        SPackChainWriter chain;
        const auto add = [&](const SPackMessage& message) {
            chain.Add(message);
            Messages++;
        };
        // Four messages for each player and second: 60 x 200 x 4 = 48,000 in all.
        for (int second = 0; second < 60; second++) {
            for (uint32_t player = 1; player <= 200; player++) {
                const float at = float(player % 50);
                // Player 1 aims at 2, and 200 wraps around to 1, so the target is always one of
                // the crowd.
                const uint32_t target = player % 200 + 1;
                add(GsMessages::Move(player, {.PosX = at, .PosZ = at, .DestX = at + 1, .DestZ = at}));
                add(CombatMessages::DoAttack(player, {.AttackerX = at, .TargetX = at + 1, .TargetCrid = target}));
                add(CombatMessages::Damage(target, {.AttackerCrid = player, .Value = 12}));
                add(CombatMessages::UpdateObj({PropBlock{.Crid = target}.F32(14, 100).F32(17, 50)}));
            }
            for (const std::string& block : chain.Flush())
                packs.Push(SPackChainWriter::ToMPack(block));
            Bytes += packs.Flush();
        }
    }

    // Built at the first call and kept until the program ends; C++ runs this initialization once
    // even if several threads arrive together.
    static const CrowdedMinute& Get()
    {
        static const CrowdedMinute minute;
        return minute;
    }
};
