/*
 * Words the answers to guild goal requests and picks the chest pictures; codes without a text give
 * an empty string.
 */
#include "UI/Season/TalvorCorpsTexts.h"

#include "Features/Season/TalvorModule.h"
#include "Protocol/Game/Season/TalvorCorpsMessages.h"

namespace Zelk::UI::TalvorCorpsTexts {

std::string Result(uint16_t op, uint16_t res, const Protocol::Game::TalvorCorpsInfo* c)
{
    namespace Code = Protocol::Game::TalvorCorpsResult;
    namespace Op = Protocol::Game::TalvorCorpsOp;
    constexpr int32_t UsualTakes = 2, UsualContribution = 30;
    switch (res) {
    case Code::Ok: return op >= Op::Take && op <= Op::Refresh ? T("RES_OK_" + std::to_string(op)) : "";
    // The usual number stands in when the info is missing or PerMember is 0, whereas the case
    // below replaces only missing info.
    case Code::DailyLimit: return T("RES_5", c && c->PerMember ? c->PerMember : UsualTakes);
    case Code::TooLittle: return T("RES_10", c ? c->MinContribution : UsualContribution);
    case Talvor::TalvorModule::NoAnswer: return T("RES_TIMEOUT");
    default: return res <= Code::Busy ? T("RES_" + std::to_string(res)) : "";
    }
}

std::shared_ptr<Engine::Sprite> Chest(int32_t tier, bool open)
{
    // Tiers outside 1 to 3 take the nearest picture: a closed tier 5 gives
    // "lonca_sandik_3_kapali".
    return TalvorTexts::Art(Base::Format("lonca_sandik_{0}_{1}", std::clamp(tier, 1, 3), open ? "acik" : "kapali"));
}

}
