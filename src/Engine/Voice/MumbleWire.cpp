/*
 * Builds the frames a client sends and takes apart those a server sends. Most bodies are protobuf
 * messages, written and read by field number, while speech has a compact form of its own with
 * numbers of varying length. Received bytes gather in the Reader, and Next hands out one message a
 * call until no whole frame is left. Malformed input ends in a ProtocolError.
 */
#include "Engine/Voice/MumbleWire.h"

#include "Base/Errors.h"

#include <bit>

#include <protozero/pbf_reader.hpp>
#include <protozero/pbf_writer.hpp>

namespace Zelk::Engine::Mumble {

namespace {

constexpr size_t HeaderSize = 6, LongestFrame = 8 << 20;
// The kind fills the top three bits of the first byte. In the length of a packet, bit 13 marks the
// last one and the 13 bits below hold the size.
constexpr uint32_t OpusKind = 4, KindShift = 5, LastPacket = 0x2000, LengthMask = 0x1FFF;

void PutBigEndian(std::string& to, uint32_t value, int bytes)
{
    // The shift goes down to 0: for 0x0102 in two bytes it is 8, then 0, which writes 01 02.
    while (bytes-- > 0)
        to += char(value >> (8 * bytes));
}

uint32_t TakeBigEndian(std::string_view& from, size_t bytes, uint32_t high = 0)
{
    if (from.size() < bytes)
        throw Base::ProtocolError("speech is cut short");
    // The bits given as high come before those read. Of eight bytes only the lower 32 bits remain,
    // as the upper ones are shifted out.
    for (size_t i = 0; i < bytes; i++)
        high = high << 8 | uint8_t(from[i]);
    from.remove_prefix(bytes);
    return high;
}

// Speech has numbers of its own kind: the ones at the top of the first byte tell how many follow.
void PutNumber(std::string& to, uint32_t value)
{
    if (value < 0x80)
        return PutBigEndian(to, value, 1);
    // 300 is 0x012C and goes out as 81 2C. From 0x4000 on, the prefix F0 and four full bytes are
    // used, though shorter forms exist for some of these.
    if (value < 0x4000)
        return PutBigEndian(to, value | 0x8000, 2);
    to += char(0xF0);
    PutBigEndian(to, value, 4);
}

uint32_t TakeNumber(std::string_view& from)
{
    const uint8_t first = uint8_t(TakeBigEndian(from, 1));
    // The leading ones count the bytes that follow, and the mask removes them. 81 2C has a single
    // one: 0x81 & 0x3F = 1, then 1 << 8 | 0x2C = 300. Below 0x80 nothing follows and the byte is
    // the number.
    if (const int more = std::countl_one(first); more < 4)
        return TakeBigEndian(from, size_t(more), first & (0x7F >> more));
    if (first >= 0xF8)
        throw Base::ProtocolError("speech has a negative number");
    // F0 to F3 announce four bytes, F4 to F7 eight.
    return TakeBigEndian(from, first < 0xF4 ? 4 : 8);
}

void ReadSpeech(std::string_view body, Message& message)
{
    // Speech of another kind still yields a message, but with no session and an empty Opus.
    if (TakeBigEndian(body, 1) >> KindShift != OpusKind)
        return;
    message.Session = TakeNumber(body);
    TakeNumber(body);    // the sequence: this line loses and swaps nothing
    // 0x2050 is a last packet of 0x50 = 80 bytes; the mask removes the mark.
    const size_t length = TakeNumber(body) & LengthMask;
    if (length > body.size())
        throw Base::ProtocolError("speech is cut short");
    // Copied, since the body is a view into the Reader's buffer. Bytes after the packet are
    // ignored.
    message.Opus = body.substr(0, length);
}

/// The numbers of the fields that are read; 0 where a type has none.
struct Fields {
    Mumble::Type Type;
    uint32_t Session, Channel, Name;
};
// Protobuf numbers its fields from 1, so a 0 matches none. Messages of types not listed here carry
// their type alone.
constexpr Fields Known[] = {{Type::ServerSync, 1, 0, 0},
                            {Type::ChannelRemove, 0, 1, 0},
                            {Type::ChannelState, 0, 1, 3},
                            {Type::UserRemove, 1, 0, 0},
                            {Type::UserState, 1, 5, 3}};

void ReadFields(std::string_view body, const Fields& fields, Message& message)
try {
    using protozero::pbf_wire_type;
    for (protozero::pbf_reader reader(body.data(), body.size()); reader.next();) {
        // The wire type is checked along with the number, so a field of an unexpected form is
        // skipped rather than misread. Each field must be read or skipped before next(); if one is
        // repeated, the last counts.
        const bool isNumber = reader.wire_type() == pbf_wire_type::varint;
        if (isNumber && reader.tag() == fields.Session)
            message.Session = reader.get_uint32();
        else if (isNumber && reader.tag() == fields.Channel)
            message.Channel = reader.get_uint32();
        else if (reader.wire_type() == pbf_wire_type::length_delimited && reader.tag() == fields.Name)
            message.Name = reader.get_string();
        else
            reader.skip();
    }
} catch (const protozero::exception& error) {
    throw Base::ProtocolError(error.what());
}

template <typename Write>
std::string Written(Type type, Write write)
{
    std::string body;
    protozero::pbf_writer writer(body);
    write(writer);
    return Frame(type, body);
}

}

std::string Frame(Type type, std::string_view body)
{
    std::string frame;
    PutBigEndian(frame, uint32_t(type), 2);
    // The length counts the body without the six bytes of the header.
    PutBigEndian(frame, uint32_t(body.size()), 4);
    return frame.append(body);
}

std::string Version()
{
    constexpr uint32_t spoken = 0x010300;    // 1.3.0: later servers then keep this form of speech
    return Written(Type::Version, [](protozero::pbf_writer& w) { w.add_uint32(1, spoken); });
}

std::string SignIn(std::string_view user, std::string_view password)
{
    return Written(Type::Authenticate, [&](protozero::pbf_writer& w) {
        w.add_string(1, user.data(), user.size());
        w.add_string(2, password.data(), password.size());
        w.add_bool(5, true);    // Opus
    });
}

std::string AccessToken(std::string_view token)
{
    return Written(Type::Authenticate, [&](protozero::pbf_writer& w) { w.add_string(3, token.data(), token.size()); });
}

std::string Move(uint32_t session, uint32_t channel)
{
    return Written(Type::UserState, [&](protozero::pbf_writer& w) {
        w.add_uint32(1, session);
        w.add_uint32(5, channel);
    });
}

std::string Ping() { return Frame(Type::Ping, {}); }

std::string Speech(uint32_t sequence, std::string_view opus, bool isLast)
{
    // The lower five bits, the target, stay 0: ordinary talk in the channel. No session is sent;
    // the server adds it for the listeners, which is why ReadSpeech expects one.
    std::string body(1, char(OpusKind << KindShift));
    PutNumber(body, sequence);
    // A last packet of 80 bytes gives 0x2050, sent as A0 50. The size must fit in 13 bits to stay
    // clear of the mark.
    PutNumber(body, uint32_t(opus.size()) | (isLast ? LastPacket : 0));
    return Frame(Type::Speech, body.append(opus));
}

std::optional<Message> Reader::Next()
{
    std::string_view rest = std::string_view(_bytes).substr(_at);
    if (rest.size() >= HeaderSize) {
        Message message{.Type = Type(TakeBigEndian(rest, 2))};
        const size_t length = TakeBigEndian(rest, 4);
        // Checked before the body has come, so that a wild length doesn't make the buffer grow
        // while waiting for it.
        if (length > LongestFrame)
            throw Base::ProtocolError("a frame is too long");
        if (length <= rest.size()) {
            // Moved on before the body is read: should that throw, the next call begins at the
            // following frame.
            _at += HeaderSize + length;
            if (message.Type == Type::Speech)
                ReadSpeech(rest.substr(0, length), message);
            for (const Fields& fields : Known)
                if (fields.Type == message.Type)
                    ReadFields(rest.substr(0, length), fields, message);
            return message;
        }
    }
    // Frames already handed out are removed together only here, which spares moving the rest after
    // each one. The start of an unfinished frame stays for the next Add.
    _bytes.erase(0, std::exchange(_at, 0));
    return std::nullopt;
}

}
