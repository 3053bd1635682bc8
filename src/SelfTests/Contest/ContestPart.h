#pragma once

#include "SelfTests/Crafts/CraftPart.h"
#include "SelfTests/Social/BtTalk.h"

namespace Zelk::SelfTests {

/// A part in which A and B go to an NPC and sign up for something.
class ContestPart : public CraftPart {
public:
    void Wake() override;

protected:
    using Option = BtTalk::Option;

    Routine BtSetup(int32_t level, Vec2 place);    // both come anew, so that they see who stands there
    Routine BtDialog(OtherPlayer* player, uint32_t excelId, Vec2 at, std::vector<Option> options);    // null: A

private:
    std::optional<BtTalk> _a, _b;
};

}
