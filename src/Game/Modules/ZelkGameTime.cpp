/*
 * Keeps a clock that runs on between the server's messages. OnTimeOfDay stores the told time, its
 * speed and the moment of arrival; TimeOfDay adds the real seconds since then, times the speed.
 * Both must read the same Tick.
 */
#include "Game/Modules/ZelkGameTime.h"

#include "Base/Bytes.h"
#include "Base/Numbers.h"
#include "Game/Notices/ZelkNoticeOut.h"

namespace Zelk::Game {

float ZelkGameTime::TimeOfDay() const
{
    // From 86000 at speed 6, 100 real seconds lead to 86600, which wraps to 200.
    const double t = Known ? _base + std::max(0.0, Tick() - _at) * Speed : 0;
    if (!std::isfinite(t) || t < 0)
        return 0;
    return float(t > DaySeconds ? std::fmod(t, DaySeconds) : t);
}

void ZelkGameTime::OnEvent(const Net::NetEvent& e)
{
    const auto* m = Is(e, Protocol::Game::FmiCmd::FMI_STOC_UPDATEGAMETIME);
    if (!m || !UI::ZelkNoticeOut::Shows(&Link))
        return;
    if (m->Para3 != None) {
        SunNum = m->Para3;
        Ev(Base::Format("12126 güneş sayısı {0}", SunNum));
    } else if (!OnTimeOfDay(*m)) {
        return;
    }
    Changed.Raise();
}

bool ZelkGameTime::OnTimeOfDay(const Protocol::Game::SPackMessage& m)
{
    if (m.Data.size() < 8)
        return false;
    const float time = std::max(0.0f, Base::Load<float>(m.Data)), speed = Base::Load<float>(m.Data, 4);
    const float dayStart = Base::LoadOr<float>(m.Data, 8, 0);
    // A start outside this range leaves the earlier one in place.
    if (dayStart > 0.001f && dayStart < DayStartMax)
        DayStartTime = dayStart;
    FineDay = m.Para1 != 0;
    // Values above 1 leave HideSun as it was.
    if (m.Para2 <= 1)
        HideSun = m.Para2 == 1;
    _base = time > DaySeconds ? float(Base::ToLong(time) % int64_t(DaySeconds)) : time;
    _at = Tick();
    Speed = speed < 0 ? 1 : speed;
    Known = true;
    Ev(Base::Format("12126 saat {0:0.00} sa, hız {1}, {2} gün{3}", TimeOfDay() / 3600, Speed, FineDay ? "güzel" : "kapalı",
                    HideSun ? ", güneş gizli" : ""));
    return true;
}

}
