/*
 * Shared helpers for steps that deal with vessels: they put prepared items in place, play the
 * server messages that allow flags and slots, and check that parts of a window stay within its
 * edges. ButtonsOf can supply the list of parts that CheckInside takes.
 */
#include "SelfTests/World/VesselStep.h"

#include "Base/Bytes.h"
#include "Engine/Ui/Box.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Items/HousecarlMessages.h"
#include "SelfTests/Judges.h"
#include "UI/W5Kit/ZelkW5Button.h"

namespace Zelk::SelfTests {

using Engine::Ref;
using Engine::Ui::Box;

VesselStep::ItemPtr VesselStep::Vessel(int32_t kind, Items::ZelkCell cell, uint32_t erid, bool awake,
                                       const std::vector<int32_t>& effects) const
{
    constexpr size_t firstEffect = 16;
    const ItemPtr item = Put(kind, cell, erid);
    item->Raw->Erid = erid;
    item->Raw->Hire.emplace().RandAdEffect = awake;
    for (size_t i = 0; i < effects.size(); i++) {
        // Effects fill the slots from 16 on in both arrays, so the list must fit in what is left
        // there. The values differ by position: the first effect gets 20, the second 25, the third
        // 30.
        item->Raw->EffectId[firstEffect + i] = effects[i];
        item->Raw->EffectValue[firstEffect + i] = 20 + 5 * float(i);
    }
    return item;
}

void VesselStep::Allow(std::initializer_list<int32_t> flags) const
{
    uint64_t bits = 0;
    // Flags 1 and 3 give 2 | 8 = 10. The 1 is widened before the shift so that flags up to 63 fit.
    for (const int32_t flag : flags)
        bits |= uint64_t(1) << flag;
    Say(13860, 0, 0, 0, Protocol::Game::ArchiveExtensions::Pack(bits));
}

void VesselStep::AllowSlots() const { Say(13818, None, 0, 0, Protocol::Game::PetNumType::Defaults()); }

void VesselStep::CheckInside(const std::string& what, const Ref<Box>& window, const std::vector<Ref<Box>>& parts)
{
    std::vector<std::string> outside;
    for (const Ref<Box>& part : parts)
        if (!Judges::IsInside(Judges::ScreenRect(part), Judges::ScreenRect(window)))
            outside.push_back(part->MyNode().Name);
    // An empty list fails too; otherwise a window whose parts were not found would pass.
    Check(!parts.empty() && outside.empty(), what + " pencerenin içinde" + Judges::Named("dışarıda", outside));
}

std::vector<Ref<Box>> VesselStep::ButtonsOf(const Ref<Box>& panel, bool withHidden)
{
    std::vector<Ref<Box>> buttons;
    for (const auto& button : panel->MyNode().All<UI::ZelkW5Button>(withHidden))
        buttons.push_back(button->Rect());
    return buttons;
}

}
