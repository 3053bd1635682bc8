#pragma once

#include "Game/Modules/ZelkLink.h"
#include "Net/NetCommand.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::SelfTests {

/// "2F 00 E8030000": the bytes that a text names. Whatever else stands in it only groups them.
std::string Bytes(std::string_view hex);
Protocol::Game::SPackMessage MessageOf(std::string_view hex);    // throws ArgumentError unless it is exactly one

/// A module on a connection of its own, which nobody answers. It hears what the scenario says, and what it asks for is kept:
///
///     LoneModule<ZelkRank> rank("siralama-birim");
///     rank.Enter(1, "Ada", 100, Profession(9));
///     rank.Say(RankMessages::ProfUnchanged(0));
template <typename Module>
class LoneModule {
public:
    explicit LoneModule(std::string name)
        : Link(std::move(name), [this](const Net::NetCommand& command) { Sent.push_back(command); })
    {
        Link.Verbose = false;
    }

    void Enter(uint32_t crid, std::string player, uint32_t idCard, Protocol::Game::Profession profession)
    {
        const auto self = std::make_shared<Net::SoldierInitData>();
        self->PlayerName = std::move(player);
        self->IdCard = idCard;
        self->Profession = profession;
        Link.Feed(Net::SelfObjectEvent{.Crid = crid, .Init = self});
    }
    void Say(const Protocol::Game::SPackMessage& message) { Link.Feed(Net::RawGameEvent{message}); }
    void Say(std::string_view hex) { Say(MessageOf(hex)); }    // one message, as the wire has it

    std::vector<Net::CmdRaw> Requests() const    // the messages that it has sent
    {
        std::vector<Net::CmdRaw> requests;
        for (const Net::NetCommand& command : Sent)
            if (const auto* const raw = command.template As<Net::CmdRaw>())
                requests.push_back(*raw);
        return requests;
    }
    Net::CmdRaw Last() const { return Requests().empty() ? Net::CmdRaw() : Requests().back(); }

    std::vector<Net::NetCommand> Sent;
    Systems::ZelkLink Link;
    Module It{Link};
};

}
