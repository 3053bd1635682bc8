#pragma once

#include "Base/Bell.h"
#include "Base/Mailbox.h"
#include "Engine/Voice/MumbleWire.h"
#include "Engine/Voice/Speech.h"

namespace Zelk::Engine {

/// One connection to a voice server, on a thread of its own. Speech goes between it, the microphone and the chorus without the
/// game; nobody ever waits for it.
class VoiceLine {
public:
    struct Door {
        std::string Server;    // "host" or "host:port"
        std::string User, Password;
        std::string AlsoTrusted;    // a file of certificates, or empty
    };

    /// Something that the server said, or that the line noticed.
    struct News {
        enum { Told, BeganToSpeak, FellSilent, LostMicrophone, FoundMicrophone, Ended } What = Told;
        Mumble::Message Message = {};
        std::string Why = {};    // of the end
    };

    VoiceLine(Door door, Microphone::Kind microphones, std::shared_ptr<Chorus> chorus);
    VoiceLine(const VoiceLine&) = delete;
    ~VoiceLine();    // the thread ends by itself

    void Send(std::string frame);
    std::optional<News> Take();

    void Listen(std::optional<std::string> microphone);    // by its name; none closes it
    void SetInput(bool isOpen, float gain);

private:
    class Worker;
    std::shared_ptr<Worker> _worker;
};

}
