#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// The little of the open Mumble protocol that a voice room needs. A frame is a 16-bit type and a 32-bit length, highest byte
/// first, around a protobuf message; speech travels on the same line.
namespace Zelk::Engine::Mumble {

enum class Type : uint16_t {
    Version = 0,
    Speech = 1,
    Authenticate = 2,
    Ping = 3,
    Reject = 4,
    ServerSync = 5,
    ChannelRemove = 6,
    ChannelState = 7,
    UserRemove = 8,
    UserState = 9,
    PermissionDenied = 12,
    Acl = 13,
};

constexpr uint16_t UsualPort = 64738;
constexpr uint32_t RootChannel = 0;

/// What a server says. Only the fields of its type are set, and of a state only those that have changed.
struct Message {
    Mumble::Type Type = Type::Ping;
    std::optional<uint32_t> Session, Channel;
    std::optional<std::string> Name;
    std::string Opus;    // one packet of speech
};

std::string Frame(Type type, std::string_view body);
std::string Version();
std::string SignIn(std::string_view user, std::string_view password);
std::string AccessToken(std::string_view token);
std::string Move(uint32_t session, uint32_t channel);
std::string Ping();
std::string Speech(uint32_t sequence, std::string_view opus, bool isLast);    // the sequence counts hundredths of a second

/// Cuts what comes into messages.
class Reader {
public:
    void Add(std::string_view bytes) { _bytes.append(bytes); }
    std::optional<Message> Next();    // none until a frame is whole. Throws ProtocolError

private:
    std::string _bytes;
    size_t _at = 0;
};

}
