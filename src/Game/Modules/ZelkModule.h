#pragma once

#include "Base/Event.h"
#include "Base/Format.h"
#include "Base/Refusal.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Protocol/Game/Core/FmiCmd.h"

#include <deque>
#include <string>
#include <string_view>

namespace Zelk::Systems {

/// A feature of the game that follows the server: mail, team, trade. It hears the events of its link, of the frequent ones
/// only those that it names to the constructor, and asks the server through it. What belongs to one stay in the world is
/// dropped in OnLeftWorld; only what the player wrote or hasn't read yet waits for OnOtherCharacter.
class ZelkModule : public Base::Subscriber {
public:
    using Hears = Frequent;

    explicit ZelkModule(ZelkLink& link, std::initializer_list<Frequent> hears = {});
    ZelkModule(const ZelkModule&) = delete;
    virtual ~ZelkModule() { Ended++; }
    static inline uint32_t Ended = 0;    // how many have: who keeps a pointer to one looks again when it changes

    ZelkLink& Link;
    std::deque<std::string> Events;    // what it has noted; the last 300 lines

    virtual void Tick(double) {}    // every frame, with Link.Now()

protected:
    static constexpr uint16_t None = 0xFFFF;    // an argument that a message does not use

    virtual void OnEvent(const Net::NetEvent& e) = 0;
    virtual void OnEnteredWorld() {}      // after every change of the map, too
    virtual void OnLeftWorld() {}         // the stay is over: the player left, or the line was lost
    virtual void OnOtherCharacter() {}    // another one enters than the last time

    void Ev(std::string_view line, bool warn = false);

    /// What the player of this connection is told. Tests may have a second one, whose notices nobody reads.
    ///
    ///     return Tell(Kind::Warning, "takim", TeamIsFull, "T.4");    // a text of the game, with the name by which checks know it
    using NoticeKind = UI::ZelkUiNotify::Kind;
    Base::ToldNo Tell(NoticeKind kind, std::string_view source, uint32_t text, std::string_view rule,
                      std::initializer_list<Base::FormatValue> values = {}) const;
    Base::ToldNo Tell(NoticeKind kind, std::string_view source, std::string_view text, std::string_view key = {}) const;
    Base::ToldNo Tell(std::string_view source, const Base::Refusal& refusal) const;

    /// The game's message of that number, or null.
    static const Protocol::Game::SPackMessage* Is(const Net::NetEvent& e, uint16_t cmd);

    /// What an object is told to do, when it is `nucl`. Only who names Hears::Message hears of it.
    struct ObjectCommand {
        uint32_t Crid = 0;
        std::string_view Payload;    // good as long as the event
    };
    static std::optional<ObjectCommand> IsNucl(const Net::NetEvent& e, uint16_t nucl);
};

}
