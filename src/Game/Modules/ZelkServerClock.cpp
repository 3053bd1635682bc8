/*
 * Keeps the server's time from two forms of one message, FMI_STOC_SYNCHRONIZATION. The Unix form
 * stores a second and the Tick at which it came, and ServerUnix adds the ticks gone by since. The
 * local form stores an offset to the device's wall, which CorrectedNow adds. The state is static,
 * so instances share it, and OnEvent ignores a link that ZelkNoticeOut::Shows turns down.
 */
#include "Game/Modules/ZelkServerClock.h"

#include "Base/Bytes.h"
#include "Base/Numbers.h"
#include "Game/Notices/ZelkNoticeOut.h"

namespace Zelk::Game {

using Base::DateTime;
using Base::Format;
using Base::Load;

namespace {
enum Form : uint16_t { UnixTime = 0, LocalTime = 1 };
}

int64_t ZelkServerClock::ServerUnix()
{
    // A Tick earlier than _serverAt adds nothing instead of taking time off.
    return _serverAt < 0 ? 0 : _serverUnix + Base::ToLong(std::max(0.0, Tick() - _serverAt));
}

DateTime ZelkServerClock::CorrectedNow() { return LocalNow().AddSeconds(_localOffset.value_or(0)); }

void ZelkServerClock::ResetForTests()
{
    _serverUnix = 0;
    _serverAt = -1;
    _isNewServer = false;
    _localOffset.reset();
}

void ZelkServerClock::OnEvent(const Net::NetEvent& e)
{
    if (!UI::ZelkNoticeOut::Shows(&Link))
        return;
    // The flag stays up until the next Unix time is taken, however far that lies behind the
    // running clock.
    if (const auto* phase = e.As<Net::PhaseEvent>(); phase && phase->Phase == Net::NetPhase::ConnectingLs)
        _isNewServer = true;
    const auto* m = Is(e, Protocol::Game::FmiCmd::FMI_STOC_SYNCHRONIZATION);
    if (m && m->Para1 == UnixTime && m->Data.size() >= 8)
        OnUnixTime(*m);
    else if (m && m->Para1 == LocalTime && m->Data.size() >= 24)
        OnLocalTime(*m);
}

void ZelkServerClock::OnUnixTime(const Protocol::Game::SPackMessage& m)
{
    const int64_t t = Load<int64_t>(m.Data), behind = (ServerUnix() - SafeUnix(t)) / 60;
    const int32_t tolerance = m.Para3;    // minutes
    // With a tolerance of 5, a time 359 seconds behind gives 359 / 60 = 5 and is taken; 360 gives
    // 6 and is dropped.
    if (_serverAt >= 0 && !_isNewServer && behind > tolerance) {
        Ev(Format("13230 saat {0}: yürüyen sunucu saatinden {1} dk geride, yok sayıldı", t, behind));
        return;
    }
    _isNewServer = false;
    _serverUnix = t;
    _serverAt = Tick();
    Ev(Format("13230 sunucu saati {0:yyyy-MM-dd HH:mm:ss}Z", FromUnix(t)));
}

/// Years since 1900, months from 0, day, hour, minute.
void ZelkServerClock::OnLocalTime(const Protocol::Game::SPackMessage& m)
{
    const auto part = [&](size_t i) { return int32_t(Load<uint32_t>(m.Data, 4 * i)); };
    const auto server = DateTime::Make(part(0) + 1900, part(1) + 1, part(2), part(3), part(4));
    if (!server) {
        Ev("13230 yerel saat geçersiz", true);
        return;
    }
    // The message carries no seconds, so the device's are cut off as well; else they would end up
    // in the offset.
    const DateTime now = LocalNow(), minute(now.Year(), now.Month(), now.Day(), now.Hour(), now.Minute());
    _localOffset = server->SecondsSince(minute);
    Ev(Format("13230 sunucu yerel saati {0:yyyy-MM-dd HH:mm}, fark {1:0} dk", *server, *_localOffset / 60));
}

}
