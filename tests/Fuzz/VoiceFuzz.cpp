/*
 * Tries arbitrary bytes as a stream from the voice server and as the payloads of three game
 * messages. For the stream, frames are cut out by the reader, passed to the chorus and mixed; a
 * configuration that names a guild channel is also converted to settings and tested for use.
 */
#include "Engine/Voice/MumbleWire.h"
#include "Engine/Voice/Speech.h"
#include "Features/Voice/ZelkVoiceConfig.h"
#include "Fuzz/Fuzz.h"
#include "Protocol/Game/Social/VoiceMessages.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;
namespace Mumble = Engine::Mumble;

// An input is read as what the voice server sends, and as each payload of the game server.
std::vector<std::string> Fuzz::Seeds()
{
    // Exactly one packet's worth of samples, so that the encoder gets a full frame.
    const std::vector<int16_t> noise(Engine::SpeechPacketSamples, 3000);
    const std::string opus = Engine::SpeechEncoder().Encode(noise);
    return {Mumble::Move(1, 2) + Mumble::Frame(Mumble::Type::ChannelState, "\x08\x01\x1A\x02vg") + Mumble::Ping(),
            Mumble::Frame(Mumble::Type::Speech, std::string("\x80\x01\x02\x80") + char(opus.size()) + opus),
            VoiceMessages::Config(1, {"s", "d", "i", "vu_5.a", "u", 1, {{.Name = "vg_7.a", .TargetId = 7}}, 9}).Data,
            VoiceMessages::Token(1, {"t", 1, "join", "f", "c"}).Data,
            VoiceMessages::TokenRequestPayload({"join", "c", "f", "i"})};
}

void Fuzz::Run(std::string_view input)
{
    MayRefuse([&] {
        Mumble::Reader reader;
        Engine::Chorus chorus;
        // Holds four packets' worth of samples, so each Mix is asked for more than a single packet
        // supplies.
        std::vector<float> sum(4 * Engine::SpeechPacketSamples);
        reader.Add(input);
        // Next yields an empty optional when it has no further message to give, which ends the
        // loop.
        while (const std::optional<Mumble::Message> message = reader.Next()) {
            // A message without a session counts as session 0, and its Opus bytes go in whatever
            // kind of message it was.
            chorus.Add(message->Session.value_or(0), message->Opus);
            chorus.Mix(sum);
        }
    });
    // Guarded apart from the stream above, so that a refusal there doesn't keep the configuration
    // from being tried.
    MayRefuse([&] {
        if (const auto told = VoiceMessages::ParseConfig({VoiceCmd::ZELK_STOC_VOICE_CONFIG, 0, 0, 0, std::string(input)});
            told->GuildChannel)
            Voice::ZelkVoiceConfig::FromServer(*told, 5).Usable();
    });
    // Called without MayRefuse: bad bytes have to show in the result and not as an exception.
    VoiceMessages::ParseTokenRequest(input);
    VoiceMessages::ParseToken({VoiceCmd::ZELK_STOC_VOICE_TOKEN, 0, 0, 0, std::string(input)});
}
