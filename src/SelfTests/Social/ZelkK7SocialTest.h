#pragma once

#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests {

/// Three players meet on a live server: the own one, A, and two without a picture, B and C. What they do there are parts
/// (SocialPart.h), which run one after another; what one of them breaks doesn't stop the others.
class ZelkK7SocialTest final : public Scenario {
public:
    std::unique_ptr<OtherPlayer> PB, PC;     // PC is null when only two accounts could enter
    Systems::ZelkSystemSet* SA = nullptr;    // A's modules
    std::string playing;                     // the name of the part
    void AddPart(Base::Json report) { _parts.Add(std::move(report)); }
    std::string_view Prefix() const;    // of its files

private:
    Routine Steps() override;
    void Conclude() override;
    std::vector<std::string> Wanted(std::string_view known) const;
    Routine BringOthers(Seat b, Seat c);
    Routine PlayOne(std::string name);

    Base::Json _parts = Base::Json::MakeArray();
};

}
