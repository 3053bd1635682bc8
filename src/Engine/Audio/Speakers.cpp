/*
 * Plays the sum of all voices through OpenAL, on a thread of its own. The game's side only adds
 * voices to the mixer and posts the names of devices; the thread opens the device, keeps its queue
 * filled and tries again when it is lost. While none works, the thread mixes at the pace of the
 * clock and drops the result, so voices still come to their end. Open has to come before Play,
 * which takes the player for granted.
 */
#include "Engine/Audio/Speakers.h"

#include "Base/Log.h"
#include "Base/Mailbox.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/Mixer.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Window.h"

#include <AL/al.h>
#include <AL/alc.h>

#include <array>
#include <atomic>
#include <chrono>
#include <thread>

namespace Zelk::Engine::Speakers {

namespace {

using Time = std::chrono::steady_clock;

// As long as BlockLength says: a hundredth of a second. Change both together, or the time that
// passes without a device runs at another speed.
constexpr int BlockFrames = AudioClip::Frequency / 100;
constexpr auto BlockLength = std::chrono::milliseconds(10);
using Block = std::array<int16_t, BlockFrames * 2>;

/// A sound device, and what it will play in the next few hundredths of a second. Belongs to one thread.
class SoundDevice {
public:
    explicit SoundDevice(const std::string& name)
    {
        constexpr ALCint Wishes[] = {ALC_FREQUENCY, AudioClip::Frequency, ALC_REFRESH, 100, 0};
        // With an empty name, or one that can't be opened, the system's default device is taken.
        _device = name.empty() ? nullptr : alcOpenDevice(name.c_str());
        if (!_device)
            _device = alcOpenDevice(nullptr);
        _context = _device ? alcCreateContext(_device, Wishes) : nullptr;
        _works = _context && alcMakeContextCurrent(_context);
        if (!_works)
            return;
        alGenSources(1, &_source);
        alGenBuffers(MostBlocks, _free.data());
        _works = alGetError() == AL_NO_ERROR;
        _tellsLoss = alcIsExtensionPresent(_device, "ALC_EXT_disconnect");
    }
    SoundDevice(const SoundDevice&) = delete;
    ~SoundDevice()
    {
        // A context must not be current when it is destroyed, and a device can be closed only
        // after its contexts are gone.
        alcMakeContextCurrent(nullptr);
        if (_context)
            alcDestroyContext(_context);    // with its source
        if (_device)
            alcCloseDevice(_device);    // with its buffers
    }

    bool Works()
    {
        constexpr ALCenum Connected = 0x313;    // of the extension
        ALCint connected = 1;
        if (_works && _tellsLoss)
            alcGetIntegerv(_device, Connected, 1, &connected);
        // Once false it stays false: a lost device is never revived, only replaced by a new
        // object.
        return _works = _works && connected;
    }

    bool WantsMore()
    {
        ALint played = 0, state = 0;
        alGetSourcei(_source, AL_SOURCE_STATE, &state);
        // The first _freeCount entries of _free are the buffers that aren't queued, used as a
        // stack. Played ones are put back on top.
        for (alGetSourcei(_source, AL_BUFFERS_PROCESSED, &played); played > 0; played--)
            alSourceUnqueueBuffers(_source, 1, &_free[size_t(_freeCount++)]);
        // The queue starts at 4 blocks, 40 ms. Each time it runs dry it grows by 10 ms, up to 16
        // blocks or 160 ms.
        if (state == AL_STOPPED) {    // it ran dry: this machine needs a longer queue
            _wanted = std::min(_wanted + 1, MostBlocks);
            alSourceRewind(_source);    // a stopped source would call every new block played
        }
        return MostBlocks - _freeCount < _wanted;
    }

    void Queue(const Block& block)
    {
        // Call only after WantsMore said yes: then fewer than 16 blocks are queued, so at least
        // one buffer is free.
        const ALuint buffer = _free[size_t(--_freeCount)];
        alBufferData(buffer, AL_FORMAT_STEREO16, block.data(), sizeof block, AudioClip::Frequency);
        alSourceQueueBuffers(_source, 1, &buffer);
        ALint state = 0;
        alGetSourcei(_source, AL_SOURCE_STATE, &state);
        // Playing begins, also after a rewind, only once the queue has its wanted length; with
        // less it would soon run dry again.
        if (state == AL_PLAYING || MostBlocks - _freeCount < _wanted)
            return;
        alSourcePlay(_source);
    }

private:
    static constexpr int MostBlocks = 16;

    ALCdevice* _device;
    ALCcontext* _context;
    bool _works, _tellsLoss = false;
    ALuint _source = 0;
    std::array<ALuint, MostBlocks> _free{};
    int _freeCount = MostBlocks, _wanted = 4;
};

class Player {
public:
    Player() : _thread([this] { Work(); }) {}
    ~Player()
    {
        _over = true;
        _thread.join();
    }

    Engine::Mixer Mixer;
    Base::Mailbox<std::string> Wishes;    // for another device

private:
    void Work()
    {
        std::optional<SoundDevice> device;
        constexpr Time::duration shortest = std::chrono::seconds(2), longest = std::chrono::seconds(30);
        Time::time_point nextTry{}, mixedUntil = Time::now();
        Time::duration patience = shortest;    // grows, since each failure may fill the system's log
        Block block;
        std::string chosen;
        for (; !_over; std::this_thread::sleep_for(BlockLength / 2)) {
            const Time::time_point now = Time::now();
            // The same name again changes nothing while the device works. If it doesn't, the wish
            // leads to a new try at once, without waiting for nextTry.
            while (const std::optional<std::string> wish = Wishes.Take())
                if (std::exchange(chosen, *wish) != *wish || (device && !device->Works())) {
                    device.reset();
                    patience = shortest;
                }
            if (!device || (!device->Works() && now >= nextTry)) {
                device.reset();
                device.emplace(chosen);
                // Only the first failure in a row is logged. The tries then follow after 2, 4, 8,
                // 16 and from there on 30 seconds.
                if (!device->Works() && patience == shortest)
                    Base::Log::Info("there is no sound device");
                nextTry = now + patience;
                patience = std::min(patience * 2, longest);
            }
            // A device that breaks down before nextTry doesn't reset the patience, so one that
            // keeps failing is opened less and less often.
            if (device->Works() && now >= nextTry)    // it has worked for a while
                patience = shortest;
            // Set to now while a device works, so that after a loss the silent mixing goes on from
            // there. If it lags by 25 ms, it makes 3 blocks.
            if (device->Works())
                for (mixedUntil = now; device->WantsMore(); device->Queue(block))
                    Mixer.Mix(block);
            else
                for (; mixedUntil < now; mixedUntil += BlockLength)    // for nobody
                    Mixer.Mix(block);
        }
    }

    std::atomic<bool> _over = false;
    std::thread _thread;    // last: it uses all the others
};

std::unique_ptr<Player> player;

const StartHook open("Speakers", Wave::BeforeFirstScene, [] {
    if (!Window::Current())
        return;
    Open();
    static const Base::Subscription close = Application::Leaving.Subscribe(&Close);
});

}

void Open()
{
    if (!player)
        player = std::make_unique<Player>();
}

void Close() { player.reset(); }
bool IsOpen() { return player != nullptr; }

std::vector<std::string> Devices()
{
    std::vector<std::string> names;
    // The names lie one behind the other, each with a zero at its end, and an empty one ends the
    // list. From "Speakers" to the next it is 8 + 1 bytes.
    for (const char* name = alcGetString(nullptr, ALC_ALL_DEVICES_SPECIFIER); name && *name; name += names.back().size() + 1)
        names.emplace_back(name);
    return names;
}

void Choose(std::string device)
{
    if (player)
        player->Wishes.Post(std::move(device));
}

void Play(std::shared_ptr<Sound> voice) { player->Mixer.Add(std::move(voice)); }

}
