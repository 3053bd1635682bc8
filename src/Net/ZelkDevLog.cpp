#include "Net/ZelkDevLog.h"

#include "Base/Format.h"
#include "Base/Program.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Net/ZelkLoginPolicy.h"

#include <algorithm>
#include <atomic>

namespace Zelk::Net {

namespace {

enum Decision { Open, Quiet, Loud };
std::atomic<Decision> decision = Open;

bool Has(const std::vector<std::string>& args, std::string_view name)
{
    return std::find(args.begin(), args.end(), name) != args.end();
}

}

const Base::Switch detailedLog(ZelkDevLog::ForceArg, "the log tells all, as it does in a build for developers");
const Base::Switch quietLog(ZelkDevLog::QuietArg, "the log is a player's: few lines, and nothing that was said");

bool ZelkDevLog::Verbose()
{
    if (decision == Open)
        decision =
            Decide(false, Base::Program::IsDevelopment(), Base::Program::Arguments(), Base::Program::Environment) ? Loud : Quiet;
    return decision == Loud;
}

void ZelkDevLog::SetForTests(std::optional<bool> verbose) { decision = !verbose ? Open : *verbose ? Loud : Quiet; }

bool ZelkDevLog::Decide(bool isEditor, bool devBuild, const std::vector<std::string>& args,
                        const std::function<std::optional<std::string>(const char*)>& env)
{
    if (Has(args, QuietArg))
        return false;
    return Has(args, ForceArg) || isEditor || devBuild || ZelkLoginPolicy::IsDeveloperStart(args, env);
}

std::string ZelkDevLog::ChatText(std::string_view text)
{
    return Verbose() ? std::string(text) : Base::Format("({0} karakter)", Base::Utf16Length(text));
}

void ZelkDevLog::Boot()
{
    using namespace Base::Log;
    SetTrace(Kind::Information, false);
    SetTrace(Kind::Warning, false);
    if (!Verbose()) {
        const Handler before = SetHandler({});
        SetHandler(Capped(before ? before : &Print));
    }
    Info("[ZELK] günlük: {0}",
         Verbose() ? "ayrıntılı (geliştirici / test başlangıcı)" : "oyuncu — mesaj başına satır yok, sohbet metni yazılmaz");
}

void ZelkDevLog::Capped::operator()(const Base::Log::Line& line)
{
    if (line.Kind == Base::Log::Kind::Information) {
        if (const double now = _clock.Elapsed(); now - _second >= 1) {
            _second = now;
            _count = 0;
            if (const int dropped = std::exchange(_dropped, 0))
                _inner({.Text = Base::Format("[ZELK] günlük sınırı: {0} satır atlandı", dropped)});
        }
        if (++_count > PerSecond) {
            _dropped++;
            return;
        }
    }
    _inner(line);
}

}
