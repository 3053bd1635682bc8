#include "UI/Season/TalvorCorpsTexts.h"

#include "Base/Turkish.h"
#include "Protocol/Game/Season/TalvorCorpsMessages.h"

namespace Zelk::UI::TalvorCorpsTexts {

std::string Result(uint16_t op, uint16_t res, const Protocol::Game::TalvorCorpsInfo* c)
{
    constexpr uint16_t Ok = 0, TakeLimit = 5, LowContribution = 10, LastKnown = 14, TimedOut = 0xFFFF;
    constexpr uint16_t FirstAction = 2, LastAction = 5;
    constexpr int32_t UsualTakes = 2, UsualContribution = 30;
    switch (res) {
    case Ok: return op >= FirstAction && op <= LastAction ? T("RES_OK_" + std::to_string(op)) : "";
    case TakeLimit: return T("RES_5", c && c->PerMember ? c->PerMember : UsualTakes);
    case LowContribution: return T("RES_10", c ? c->MinContribution : UsualContribution);
    case TimedOut: return T("RES_TIMEOUT");
    default: return res <= LastKnown ? T("RES_" + std::to_string(res)) : "";
    }
}

std::shared_ptr<Engine::Sprite> Chest(int32_t tier, bool open)
{
    return TalvorTexts::Art(Base::Format("lonca_sandik_{0}_{1}", std::clamp(tier, 1, 3), open ? "acik" : "kapali"));
}

std::string Num(int64_t n) { return Base::Turkish::Number(n); }

}
