#include "Features/Forge/ZelkZtlPages.h"

#include "Features/Forge/ZelkZtl.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Features/ZelkSystems.h"

namespace Zelk::Ztl::ZelkZtlPages {

Systems::ZelkSystems* Sys() { return Systems::ZelkSystems::Instance.Get(); }

// What closes here is refused outside the world alone.

void ReturnPackage(int32_t page)
{
    ZelkZtl* const forge = Sys() ? Sys()->Ztl() : nullptr;
    if (forge && page == Refine)
        forge->Close(ZelkZtl::CloseUpdate).Drop();
    else if (forge && page == Compound)
        forge->Close(ZelkZtl::CloseCompound).Drop();
    else if (forge && page == Decompose)
        forge->Close(ZelkZtl::CloseDecompose).Drop();
}

void HideAllBut(int32_t target)
{
    if (!Sys())
        return;
    if (ZelkZtl* const forge = Sys()->Ztl()) {
        if (target != Checkup) {
            forge->Close(ZelkZtl::CloseCheckup).Drop();
            forge->SendInquiryEnd();
        }
        if (target != Decompose)
            forge->Close(ZelkZtl::CloseDecompose).Drop();
    }
    if (target != Crystal && Sys()->ZtlCrystal())
        Sys()->ZtlCrystal()->Close().Drop();
    if (target != Card && Sys()->ZtlCard())
        Sys()->ZtlCard()->CloseIfFilled();
}

void SetTab(int32_t current, int32_t target)
{
    if (current == target)
        return;
    ReturnPackage(current);
    HideAllBut(target);
}

void Opened() { HideAllBut(Intro); }

void Closed(int32_t current)
{
    // The other pages would keep their items out of the player's sight until he opens the window again.
    if (current == Card || current == Crystal || current == Checkup)
        HideAllBut(Intro);
    else
        ReturnPackage(current);
}

}
