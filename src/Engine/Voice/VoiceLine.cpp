/*
 * Runs one voice connection on a thread of its own. The owner and the thread share a Worker:
 * requests and news cross in mailboxes, the input settings as atomics, and the socket, microphone
 * and encoder are used by the thread alone. After connecting, each turn takes in server messages,
 * writes queued frames, applies microphone wishes, sends spoken packets and checks for silence. A
 * standard exception on the way ends the loop and reaches the owner as Ended.
 */
#include "Engine/Voice/VoiceLine.h"

#include "Base/Numbers.h"
#include "Base/SecureSocket.h"

#include <array>
#include <chrono>
#include <thread>

namespace Zelk::Engine {

using namespace std::chrono_literals;
using Steady = std::chrono::steady_clock;

class VoiceLine::Worker {
public:
    Worker(Door door, Microphone::Kind microphones, std::shared_ptr<Chorus> chorus)
        : _door(std::move(door)), _microphones(std::move(microphones)), _chorus(std::move(chorus))
    {}

    std::atomic<bool> Stop = false, IsInputOpen = false;
    std::atomic<float> InputGain = 1;
    Base::Mailbox<std::string> Frames;
    Base::Mailbox<std::optional<std::string>> MicrophoneWishes;
    Base::Mailbox<News> Told;
    Base::Bell Wake;

    void Run()
    {
        // An exception that left a detached thread's function would terminate the process, so it
        // becomes the last piece of news instead. A plain Stop posts nothing.
        try {
            Connect();
            while (!Stop)
                Turn();
        } catch (const std::exception& error) {
            Told.Post({.What = News::Ended, .Why = error.what()});
        }
    }

private:
    void Connect()
    {
        constexpr int timeoutMs = 5000;
        // "host:5000" gives host and 5000. Without a colon, npos makes the substr below keep the
        // whole text, and the usual port serves. "host:70000" fails the range check before the
        // narrowing to uint16_t.
        const size_t colon = _door.Server.rfind(':');
        const auto port =
            colon == std::string::npos ? Mumble::UsualPort : Base::ParseInt(_door.Server.substr(colon + 1)).value_or(0);
        if (port <= 0 || port > UINT16_MAX)
            throw Base::ArgumentError("the voice server's address has no port");
        _socket.emplace(_door.Server.substr(0, colon), uint16_t(port), timeoutMs, _door.AlsoTrusted, &Stop);
        // The exchange empties the stored password, as the worker signs in just once.
        _socket->Write(Mumble::Version() + Mumble::SignIn(_door.User, std::exchange(_door.Password, {})));
        // Both clocks must start here, or WatchSilence could measure from the clock's epoch and
        // give up in the first turn.
        _heardAt = _pingedAt = Steady::now();
    }

    void Turn()
    {
        // A packet lasts 20 ms, so an open microphone calls for short waits.
        const int waitMs = _microphone ? 5 : 50;
        _reader.Add(_socket->Read(waitMs, Wake));
        while (std::optional<Mumble::Message> message = _reader.Next())
            Take(std::move(*message));
        while (const std::optional<std::string> frame = Frames.Take())
            _socket->Write(*frame);
        while (auto wish = MicrophoneWishes.Take()) {
            _wanted = std::move(*wish);
            OpenMicrophone();
        }
        for (std::array<int16_t, SpeechPacketSamples> packet; _microphone && _microphone->Read(packet);) {
            Speak(packet);
            _listenedAt = Steady::now();
        }
        // An open microphone that gave no packet for a second is opened anew; a missing one is
        // tried every ten seconds. OpenMicrophone resets _listenedAt even when it fails, which
        // spaces the attempts.
        if (_wanted && Steady::now() - _listenedAt > (_microphone ? 1s : 10s))    // it was unplugged, or the machine slept
            OpenMicrophone();
        WatchSilence();
    }

    void OpenMicrophone()
    {
        // Close the old one first: a plain assignment would open the new one while the old still
        // held its device.
        _microphone.reset();
        if (_wanted)
            _microphone = _microphones.Open(*_wanted);
        _listenedAt = Steady::now();
        const bool isMissing = _wanted && !_microphone;
        // Only a change is told, so repeated failures make one LostMicrophone.
        if (std::exchange(_isMissing, isMissing) != isMissing)
            Told.Post({.What = isMissing ? News::LostMicrophone : News::FoundMicrophone});
    }

    void Take(Mumble::Message message)
    {
        // Whatever arrives, speech included, counts as a sign of life.
        _heardAt = Steady::now();
        if (message.Type == Mumble::Type::ServerSync)
            _own = message.Session.value_or(0);
        if (message.Type != Mumble::Type::Speech)
            Told.Post({.Message = std::move(message)});
        else if (message.Session && _chorus->Add(*message.Session, message.Opus))
            Spoke(*message.Session);
    }

    void Speak(std::span<int16_t> packet)
    {
        constexpr uint32_t hundredthsOfPacket = 2;
        // Clamped because a product such as 20000 * 3 doesn't fit 16 bits; it becomes 32767.
        for (int16_t& sample : packet)
            sample = int16_t(std::clamp(float(sample) * InputGain, -32768.0f, 32767.0f));
        // Hear comes first so that the detector follows the level even while the input is closed.
        const bool speaks = _detector.Hear(packet) && IsInputOpen;
        const bool ends = std::exchange(_speaks, speaks) && !speaks;
        if (ends)
            std::fill(packet.begin(), packet.end(), 0);    // nothing of what was said after the key came up
        if (speaks || ends)
            _socket->Write(Mumble::Speech(_sequence, _encoder.Encode(packet), ends));
        if (speaks)
            Spoke(_own);
        // Counts on through silence, so a pause in speech shows as a gap in the numbers.
        _sequence += hundredthsOfPacket;
    }

    void Spoke(uint32_t session)
    {
        // second is true only for a new entry; later packets merely renew the time, and the start
        // is told once.
        if (_spokeAt.insert_or_assign(session, Steady::now()).second)
            Told.Post({.What = News::BeganToSpeak, .Message = {.Session = session}});
    }

    void WatchSilence()
    {
        const Steady::time_point now = Steady::now();
        std::erase_if(_spokeAt, [&](const auto& spoke) {
            if (now - spoke.second < 150ms)
                return false;
            Told.Post({.What = News::FellSilent, .Message = {.Session = spoke.first}});
            return true;
        });
        // Pings go out every four seconds, so a server that answers them stays well within this
        // limit.
        if (now - _heardAt > 15s)
            throw Base::TimedOut("the voice server is silent");
        if (now - _pingedAt > 4s) {
            _pingedAt = now;
            _socket->Write(Mumble::Ping());
        }
    }

    Door _door;
    const Microphone::Kind _microphones;
    const std::shared_ptr<Chorus> _chorus;

    std::optional<Base::SecureSocket> _socket;
    Mumble::Reader _reader;
    Steady::time_point _heardAt, _pingedAt;
    uint32_t _own = 0;

    std::optional<std::string> _wanted;    // microphone
    std::unique_ptr<Microphone> _microphone;
    bool _isMissing = false;           // it can't be opened
    Steady::time_point _listenedAt;    // or opened it
    SpeechDetector _detector;
    SpeechEncoder _encoder;
    uint32_t _sequence = 0;
    bool _speaks = false;
    std::map<uint32_t, Steady::time_point> _spokeAt;    // of those who speak
};

VoiceLine::VoiceLine(Door door, Microphone::Kind microphones, std::shared_ptr<Chorus> chorus)
    : _worker(std::make_shared<Worker>(std::move(door), std::move(microphones), std::move(chorus)))
{
    // The lambda's own shared_ptr keeps the Worker alive until Run returns, even when the
    // VoiceLine is long gone.
    std::thread([worker = _worker] { worker->Run(); }).detach();
}

VoiceLine::~VoiceLine()
{
    // Closed before Stop, so that packets read in a last turn aren't sent as speech. Nothing is
    // joined, and the caller doesn't wait.
    _worker->IsInputOpen = false;
    _worker->Stop = true;
    _worker->Wake.Ring();
}

void VoiceLine::Send(std::string frame)
{
    _worker->Frames.Post(std::move(frame));
    _worker->Wake.Ring();
}

std::optional<VoiceLine::News> VoiceLine::Take() { return _worker->Told.Take(); }

void VoiceLine::Listen(std::optional<std::string> microphone)
{
    _worker->MicrophoneWishes.Post(std::move(microphone));
    _worker->Wake.Ring();
}

// No bell is needed, since Speak reads both values for each packet.
void VoiceLine::SetInput(bool isOpen, float gain)
{
    _worker->InputGain = gain;
    _worker->IsInputOpen = isOpen;
}

}
