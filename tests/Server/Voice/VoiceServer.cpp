#include "Server/Voice/VoiceServer.h"

#include "Base/Random.h"
#include "Base/Sockets.h"
#include "Base/Text.h"
#include "Engine/Core/Folders.h"
#include "Server/Core/GameWorld.h"
#include "TestData/OwnCertificate.h"

#include <protozero/pbf_writer.hpp>

#include <csignal>
#include <thread>

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Server {

using namespace Zelk::Base;
using Zelk::Engine::VoiceLine;
namespace Mumble = Zelk::Engine::Mumble;

namespace {

// A turn is one pause of 10 ms, so 1000 turns give up after about 10 seconds.
constexpr int TurnMs = 10, MostTurns = 1000;

// Rights in a channel.
constexpr uint32_t Enter = 0x4, Speak = 0x8, Whisper = 0x100, Write = 0x200, MakeTemporary = 0x400, Register = 0x80000;

Files::Path Program()
{
    const Files::Path folder = Zelk::Engine::Application::ProgramFolder().parent_path() / "voice/usr",
                      older = folder / "sbin/murmurd";
    // When neither file exists this still names the second one, and IsInstalled then finds it
    // missing.
    return Files::Exists(older) ? older : folder / "bin/mumble-server";
}

std::string Secret() { return ToLowerAscii(ToHex(Random::SecureBytes(16))); }
void Pause() { std::this_thread::sleep_for(std::chrono::milliseconds(TurnMs)); }

/// The child ends with the thread that has started it.
int Spawn(std::vector<std::string> words, const Files::Path& input)
{
    // Built before the fork, so that the child makes only system calls until execv. The pointers
    // reach into words, which is a copy of its own and lives long enough; execv needs the null at
    // the end.
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    const int process = ::fork();
    if (process != 0)
        return process;
    ::prctl(PR_SET_PDEATHSIG, SIGKILL);
    ::dup2(::open(input.c_str(), O_RDONLY), STDIN_FILENO);
    // The child is silent and gives up every other descriptor it inherited, or it would hold the
    // parent's sockets and files open.
    const int nowhere = ::open("/dev/null", O_WRONLY);
    ::dup2(nowhere, STDOUT_FILENO);
    ::dup2(nowhere, STDERR_FILENO);
    ::closefrom(STDERR_FILENO + 1);
    ::execv(arguments[0], arguments.data());
    ::_exit(127);
}

}

VoiceServer& VoiceServer::Of(GameWorld& world)
{
    // The first call for a world finds the pointer empty and makes the server; later calls get the
    // same one.
    auto& server = world.More.Get<std::shared_ptr<VoiceServer>>();
    return *(server ? server : server = std::make_shared<VoiceServer>());
}

bool VoiceServer::IsInstalled() { return Files::Exists(Program()); }

VoiceServer::VoiceServer() : Password(Secret()), _adminPassword(Secret())
{
    // key.pem holds certificate and key together, which is why the settings name it for both.
    const TestData::OwnCertificate own;
    own.Write(Certificate());
    own.Write(_folder.At() / "key.pem", /*withKey*/ true);
}

std::string VoiceServer::Certificate() const { return _folder.At() / "trusted.pem"; }
std::string VoiceServer::Address() const { return Format("127.0.0.1:{0}", _port); }

// ---- the process

void VoiceServer::WriteSettings() const
{
    Files::Write(_folder.At() / "voice.ini",
                 Format("host=127.0.0.1\nport={0}\nbonjour=False\nallowping=False\nsendversion=False\n"
                        "database={1}/voice.sqlite\nlogfile=\nsslCert={1}/key.pem\nsslKey={1}/key.pem\n"
                        "serverpassword={2}\nopusthreshold=0\nautobanAttempts=0\nkdfIterations=1000\n"
                        "messageburst=1000\nmessagelimit=1000\n",
                        _port, _folder.At().string(), Password));
    // Becomes the standard input of the run with -readsupw, which keeps the password off the
    // command line.
    Files::Write(_folder.At() / "admin", _adminPassword);
}

bool VoiceServer::Start()
{
    // An end that has arrived but wasn't heard yet would otherwise let a dead server pass for a
    // running one.
    if (_admin)
        Hear();
    if (_admin && !_hasEnded)
        return true;
    Kill();
    if (IsSwitchedOff || !IsInstalled())
        return false;
    try {
        // A port once found is kept, so Address stays the same after a restart. The listener is a
        // temporary and is gone before the voice server starts.
        if (_port == 0)    // at the last moment, or somebody else may take it. After a failure it is looked for there again
            _port = Listener().Port();
        WriteSettings();
        // The first run only stores the password in the database and ends, hence the wait for it.
        // The lasting run must find it there, as Govern logs in with it.
        const std::string settings = _folder.At() / "voice.ini";
        ::waitpid(Spawn({Program(), "-ini", settings, "-fg", "-readsupw"}, _folder.At() / "admin"), nullptr, 0);
        _process = Spawn({Program(), "-ini", settings, "-fg"}, "/dev/null");
        Govern();
        return true;
    } catch (const std::exception&) {
        Kill();
        return false;
    }
}

void VoiceServer::Kill()
{
    // Channel ids and sessions belong to the lost process. The passes stay: the next SendRights
    // for their channel makes the old tokens valid again.
    _admin.reset();
    _channels.clear();
    _sessions.clear();
    // The exchange makes a second Kill harmless, such as the destructor's. waitpid takes the dead
    // child off the process table.
    if (const int process = std::exchange(_process, 0); process > 0) {
        ::kill(process, SIGKILL);
        ::waitpid(process, nullptr, 0);
    }
}

// ---- its administrator

void VoiceServer::Govern()
{
    _isSynced = false;
    for (int turn = 0; !_isSynced; turn++, Pause()) {    // until it listens
        // With WNOHANG, 0 means that the child still runs; with anything else there is nothing
        // left to wait for.
        if (turn == MostTurns || ::waitpid(_process, nullptr, WNOHANG) != 0)
            throw TimedOut("the voice server doesn't start");
        // Cleared for each attempt, or the end of the last line would satisfy the wait below at
        // once.
        _hasEnded = false;
        _admin = std::make_unique<VoiceLine>(VoiceLine::Door{Address(), "SuperUser", _adminPassword, Certificate()},
                                             Zelk::Engine::Microphone::Kind(), std::make_shared<Zelk::Engine::Chorus>());
        WaitFor([this] { return _isSynced || _hasEnded; });
    }
    // No pass is for the root, so its list holds the denial alone.
    SendRights(Mumble::RootChannel, {});
}

void VoiceServer::Hear()
{
    // Takes what has come without waiting for more. There must be a line: _admin isn't checked
    // here.
    while (const std::optional<VoiceLine::News> news = _admin->Take()) {
        const Mumble::Message& told = news->Message;
        _hasEnded |= news->What == news->Ended;
        _isSynced |= told.Type == Mumble::Type::ServerSync;
        // Counted, not flagged, so that SendRights can tell a new answer from an earlier one.
        _rightsTold += told.Type == Mumble::Type::Acl;
        if (told.Type == Mumble::Type::ChannelState && told.Name && told.Channel)
            _channels[*told.Name] = *told.Channel;
        // The latest message wins, so a user who comes back is found under his new session.
        if (told.Type == Mumble::Type::UserState && told.Name && told.Session)
            _sessions[*told.Name] = *told.Session;
    }
}

void VoiceServer::WaitFor(const std::function<bool()>& condition)
{
    // Hear runs before each test, so an answer that is already there costs no pause.
    for (int turn = 0; Hear(), !condition(); turn++, Pause())
        if (turn == MostTurns)
            throw TimedOut("the voice server doesn't answer");
}

/// Nobody may do anything there but those with a token. Returns when the voice server knows it.
void VoiceServer::SendRights(uint32_t id, const std::string& channel)
{
    std::string rights, question;
    // Two messages of the same type: the list replaces the channel's rights, the question asks for
    // them. The answer to it shows that the list has been handled.
    protozero::pbf_writer list(rights), ask(question);
    const auto add = [&](const std::string& group, uint32_t grant, uint32_t deny) {
        // A nested message in field 4; it is closed when the writer goes out of scope at the end
        // of the lambda.
        protozero::pbf_writer entry(list, 4);
        entry.add_bool(1, true);     // here,
        entry.add_bool(2, false);    // not below
        entry.add_string(5, group);
        entry.add_uint32(6, grant);
        entry.add_uint32(7, deny);
    };
    list.add_uint32(1, id);
    list.add_bool(2, true);
    // The denial comes first because later entries override earlier ones. A guild's channel denies
    // 0x70C in all; the root denies 0x80708, without Enter, since users arrive there and are moved
    // back there.
    add("all", 0, (id == Mumble::RootChannel ? Register : Enter) | Speak | Whisper | Write | MakeTemporary);
    // Mumble reads a group that begins with # as an access token: whoever brings it belongs to the
    // group.
    for (const auto& [user, pass] : _passes)
        if (pass.Channel == channel)
            add("#" + pass.Token, Enter | Speak, 0);
    ask.add_uint32(1, id);
    ask.add_bool(5, true);
    _admin->Send(Mumble::Frame(Mumble::Type::Acl, rights) + Mumble::Frame(Mumble::Type::Acl, question));
    // The count is captured before anything more is heard, so the answer can't be missed.
    WaitFor([this, before = _rightsTold] { return _rightsTold != before; });
}

std::string VoiceServer::Admit(const std::string& user, const std::string& channel)
{
    Hear();
    if (!_channels.contains(channel)) {
        std::string state;
        protozero::pbf_writer writer(state);
        writer.add_uint32(2, Mumble::RootChannel);    // its parent
        writer.add_string(3, channel);
        _admin->Send(Mumble::Frame(Mumble::Type::ChannelState, state));
        // The voice server chooses the id and tells it in a ChannelState, which Hear puts into the
        // map.
        WaitFor([&] { return _channels.contains(channel); });
    }
    // One pass for each user: asking again for the same channel gives the same token, another
    // channel a new one.
    Pass& pass = _passes[user];
    if (pass.Channel != channel)
        pass = {channel, Secret()};
    // Sent for an old pass too, as the voice server may have been restarted since. The token is
    // returned only once it is known there.
    SendRights(_channels[channel], channel);
    return pass.Token;
}

void VoiceServer::Expel(const std::string& user)
{
    // The pass goes even when no voice server runs, so that no later list contains it.
    const auto pass = _passes.extract(user);
    if (!pass || !_admin || (Hear(), _hasEnded))
        return;
    if (const auto channel = _channels.find(pass.mapped().Channel); channel != _channels.end())
        SendRights(channel->second, channel->first);
}

void VoiceServer::MoveOut(const std::string& user)
{
    // A pass at this point means that he has been admitted again since Expel, so he stays.
    if (_passes.contains(user) || !_admin || (Hear(), _hasEnded))
        return;
    if (const auto session = _sessions.find(user); session != _sessions.end())
        _admin->Send(Mumble::Move(session->second, Mumble::RootChannel));
}

}
