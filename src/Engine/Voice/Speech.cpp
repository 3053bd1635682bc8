/*
 * Carries speech both ways. Microphone samples are read through OpenAL in whole packets, judged by
 * a SpeechDetector and encoded with Opus. In the other direction a Chorus decodes each speaker's
 * packets into a queue, from which Mix adds them to a stereo buffer. Its lock guards the speakers,
 * so packets can be added on one thread while another mixes.
 */
#include "Engine/Voice/Speech.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <opus.h>

#include <cmath>
#include <cstring>

namespace Zelk::Engine {

// ---- the microphone

namespace {

class SystemMicrophone final : public Microphone {
public:
    // Takes over an open device and closes it at its own end.
    explicit SystemMicrophone(ALCdevice* device) : _device(device) { alcCaptureStart(_device); }
    ~SystemMicrophone() override { alcCaptureCloseDevice(_device); }

    bool Read(std::span<int16_t> packet) override
    {
        ALCint there = 0;
        alcGetIntegerv(_device, ALC_CAPTURE_SAMPLES, 1, &there);
        // Less than a packet is left in the device for a later call: with 300 samples there and
        // 480 wanted, nothing is taken and nobody waits.
        if (there < ALCint(packet.size()))
            return false;
        alcCaptureSamples(_device, packet.data(), ALCsizei(packet.size()));
        return true;
    }

private:
    ALCdevice* const _device;
};

std::vector<std::string> SystemNames()
{
    std::vector<std::string> names;
    // The names stand one after another, each closed by a zero, with an empty one at the end.
    for (const char* name = alcGetString(nullptr, ALC_CAPTURE_DEVICE_SPECIFIER); name && *name; name += std::strlen(name) + 1)
        names.emplace_back(name);
    return names;
}

std::unique_ptr<Microphone> OpenSystem(const std::string& name)
{
    constexpr int packetsKept = 10;
    // A null name opens the default device. The last argument is the room in samples: ten packets
    // can gather between calls of Read.
    ALCdevice* const device = alcCaptureOpenDevice(name.empty() ? nullptr : name.c_str(), AudioClip::Frequency, AL_FORMAT_MONO16,
                                                   packetsKept * SpeechPacketSamples);
    return device ? std::make_unique<SystemMicrophone>(device) : nullptr;
}

}

Microphone::Kind Microphone::System() { return {&SystemNames, &OpenSystem}; }

bool SpeechDetector::Hear(std::span<const int16_t> packet)
{
    constexpr double quietest = 250;    // some 42 dB below the loudest
    constexpr int holdPackets = 15;
    double power = 0;
    for (const int16_t sample : packet)
        power += double(sample) * sample;
    // Compares the mean square with 250 squared, without dividing: 480 samples need a sum above
    // 62500 * 480 = 30000000. An empty packet isn't loud, as 0 > 0 fails.
    const bool isLoud = power > quietest * quietest * double(packet.size());
    // A loud packet sets 15. The next 14 quiet ones still count as speech and the fifteenth brings
    // it to 0, so pauses between words don't cut the speech.
    _packetsLeft = isLoud ? holdPackets : std::max(_packetsLeft - 1, 0);
    return _packetsLeft > 0;
}

struct SpeechEncoder::Codec {
    const std::unique_ptr<OpusEncoder, decltype(&opus_encoder_destroy)> It{
        opus_encoder_create(AudioClip::Frequency, 1, OPUS_APPLICATION_VOIP, nullptr), &opus_encoder_destroy};
};

SpeechEncoder::SpeechEncoder() : _codec(std::make_unique<Codec>())
{
    constexpr int bitsPerSecond = 32'000;
    opus_encoder_ctl(_codec->It.get(), OPUS_SET_BITRATE(bitsPerSecond));
}

SpeechEncoder::~SpeechEncoder() = default;

std::string SpeechEncoder::Encode(std::span<const int16_t> packet)
{
    // Ample room: at 32000 bits a second, 20 ms take about 80 bytes.
    unsigned char bytes[512];
    const int length = opus_encode(_codec->It.get(), packet.data(), int(packet.size()), bytes, sizeof bytes);
    // Opus reports errors as negative lengths; these become an empty string, which Chorus::Add
    // turns away.
    return {reinterpret_cast<const char*>(bytes), size_t(std::max(length, 0))};
}

// ---- the others

namespace {
constexpr size_t Cushion = 2 * SpeechPacketSamples;    // gathered before a speaker is heard, against an uneven line
constexpr size_t MostWaiting = 12 * SpeechPacketSamples;
constexpr size_t MostSpeakers = 256;
}

// Everyone needs a decoder of their own, because Opus carries its state from packet to packet.
struct Chorus::Speaker {
    const std::unique_ptr<OpusDecoder, decltype(&opus_decoder_destroy)> Decoder{
        opus_decoder_create(AudioClip::Frequency, 1, nullptr), &opus_decoder_destroy};
    SpeechDetector Detector;
    std::deque<int16_t> Waiting;
    size_t Waited = 0;    // samples of the mixer since the first of them came
    float Gain = 1;
};

Chorus::Chorus() = default;
Chorus::~Chorus() = default;

Chorus::Speaker* Chorus::Find(uint32_t id)
{
    // The limit only turns away new ids; those already known are still found. Callers must hold
    // the lock.
    if (!_speakers.contains(id) && _speakers.size() >= MostSpeakers)
        return nullptr;
    std::unique_ptr<Speaker>& speaker = _speakers[id];
    if (!speaker)
        speaker = std::make_unique<Speaker>();
    return speaker.get();
}

void Chorus::SetGain(uint32_t id, float gain)
{
    const std::lock_guard hold(_lock);
    // This also creates a speaker, so a gain set before the first packet is kept.
    if (Speaker* const speaker = Find(id))
        speaker->Gain = gain;
}

void Chorus::Forget(uint32_t id)
{
    const std::lock_guard hold(_lock);
    _speakers.erase(id);
}

bool Chorus::Add(uint32_t id, std::string_view opus)
{
    const std::lock_guard hold(_lock);
    // The empty packet is sorted out first, so it doesn't create a speaker.
    Speaker* const speaker = opus.empty() ? nullptr : Find(id);
    if (!speaker)
        return false;
    int16_t samples[6 * SpeechPacketSamples];    // the longest packet there is
    const int count = opus_decode(speaker->Decoder.get(), reinterpret_cast<const unsigned char*>(opus.data()), int(opus.size()),
                                  samples, int(std::size(samples)), 0);
    if (count <= 0)
        return false;
    std::deque<int16_t>& waiting = speaker->Waiting;
    // From more than 12 packets only the newest two are kept, and the new samples follow them.
    if (waiting.size() > MostWaiting)    // after a stall: better a gap than to lag behind for good
        waiting.erase(waiting.begin(), waiting.end() - Cushion);
    waiting.insert(waiting.end(), samples, samples + count);
    // Judged before any gain, so a speaker turned down to 0 is still reported as talking.
    return speaker->Detector.Hear({samples, size_t(count)});
}

void Chorus::Mix(std::span<float> sum)
{
    const size_t wanted = sum.size() / 2;
    const std::lock_guard hold(_lock);
    for (const auto& [id, speaker] : _speakers) {
        std::deque<int16_t>& waiting = speaker->Waiting;
        // Counts mixed time, not samples gathered, so even a lone short packet is heard in the
        // end. With mixes of half a packet, the fourth reaches the cushion of two. A queue that
        // has run empty starts the wait again.
        speaker->Waited = waiting.empty() ? 0 : speaker->Waited + wanted;
        if (speaker->Waited < Cushion)
            continue;
        // If fewer samples wait than are wanted, this speaker adds nothing to the rest of the
        // buffer.
        const size_t count = std::min(wanted, waiting.size());
        const float gain = speaker->Gain * Gain;
        for (size_t i = 0; i < count; i++) {
            const float sample = float(waiting[i]) * gain;
            sum[2 * i] += sample;
            sum[2 * i + 1] += sample;
        }
        waiting.erase(waiting.begin(), waiting.begin() + ptrdiff_t(count));
    }
}

}
