#pragma once

#include "Game/Modules/ZelkModule.h"

#include <unordered_map>

namespace Zelk::Character {

/// Who shows a fashion dress, and who wings. The own choice counts once the server has reported it.
class ZelkLookMode : public Systems::ZelkModule {
public:
    explicit ZelkLookMode(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Message}) {}

    static constexpr float DressToggleLock = 5;    // seconds between two changes; of the wings too

    bool DressOf(uint32_t crid) const { return Of(crid).Dress; }
    bool WingOf(uint32_t crid) const { return Of(crid).Wing; }
    bool SelfDress() const { return DressOf(Link.SelfCrid); }
    bool SelfWing() const { return WingOf(Link.SelfCrid); }
    Base::Event<uint32_t, bool, bool> LookChanged;    // who, dress, wings

    bool DressToggleEnabled() const { return Link.Now() >= _dressFreeAt; }
    bool WingToggleEnabled() const { return Link.Now() >= _wingFreeAt; }
    bool SetDressMode(bool on);
    bool SetWingMode(bool on);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    struct Look {
        bool Dress = false, Wing = false;
        bool operator==(const Look&) const = default;
    };

    Look Of(uint32_t crid) const;
    void Put(uint32_t crid, Look look);
    bool Ask(uint16_t message, std::string_view what, bool on, double& freeAt);

    std::unordered_map<uint32_t, Look> _looks;
    double _dressFreeAt = -1, _wingFreeAt = -1;
};

}
