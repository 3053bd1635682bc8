#pragma once

#include "Base/DateTime.h"
#include "Game/Modules/ZelkModule.h"

#include <functional>

namespace Zelk::Game {

/// The server's time. One clock for the whole program: it runs on between connections, and each new one sets it right.
class ZelkServerClock : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static int64_t ServerUnix();             // 0 until the server has told it
    static Base::DateTime CorrectedNow();    // on the server's wall; the device's own until then
    static bool HasLocal() { return _localOffset.has_value(); }

    static constexpr int64_t MaxSafeUnix = 253367740799;
    static int64_t SafeUnix(int64_t t) { return std::clamp<int64_t>(t, 0, MaxSafeUnix); }
    static Base::DateTime FromUnix(int64_t t) { return Base::DateTime::FromUnixSeconds(SafeUnix(t)); }

    // For tests.
    static inline std::function<Base::DateTime()> LocalNow = &Base::DateTime::Now;
    static inline std::function<double()> Tick = &Systems::ZelkLink::Now;
    static void ResetForTests();

protected:
    void OnEvent(const Net::NetEvent& e) override;

private:
    void OnUnixTime(const Protocol::Game::SPackMessage& m);
    void OnLocalTime(const Protocol::Game::SPackMessage& m);

    static inline int64_t _serverUnix = 0;
    static inline double _serverAt = -1;                 // when that was told; below 0: never
    static inline bool _isNewServer = false;             // whose first word counts, whatever the clock says
    static inline std::optional<double> _localOffset;    // seconds from the device's wall to the server's
};

}
