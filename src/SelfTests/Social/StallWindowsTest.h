#pragma once

#include "Features/Trade/ZelkStall.h"
#include "SelfTests/Social/ZelkTradeAutoTest.h"

namespace Zelk::SelfTests {

/// What tests of stalls share: a free place of the market, and who stands where.
class StallWindowsTest : public ZelkTradeAutoTest {
protected:
    using ZelkStallPlace = Economy::ZelkStallPlace;

    Economy::ZelkStall& A() const { return *SA->Stall; }
    Economy::ZelkStall& B() const { return *SB->Stall; }
    static const ZelkStallPlace* FreePlace(const Economy::ZelkStall& stall);
    static Vec2 SellerPoint(const ZelkStallPlace& place);
    static Vec2 BuyerPoint(const ZelkStallPlace& place) { return place.Pos() + Vec2{3, 3}; }
    Routine FindPlace();
    void Result(const std::string& step, bool ok, const std::string& detail);    // a check with a row in the table
    std::optional<ZelkStallPlace> _place;
};

}
