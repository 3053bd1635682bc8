#include "Features/Forge/ZelkZtlPages.h"

#include "Features/Forge/ZelkZtl.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Features/ZelkSystems.h"

namespace Zelk::Ztl::ZelkZtlPages {

Systems::ZelkSystems* Sys() { return Systems::ZelkSystems::Instance.Get(); }

void ReturnPackage(int32_t page)
{
    ZelkZtl* const forge = Sys() ? Sys()->Ztl() : nullptr;
    std::string why;
    if (forge && (page == Refine || page == Compound || page == Decompose))
        forge->Close(page == Refine     ? ZelkZtl::CloseUpdate
                     : page == Compound ? ZelkZtl::CloseCompound
                                        : ZelkZtl::CloseDecompose,
                     why);
}

void HideAllBut(int32_t target)
{
    if (!Sys())
        return;
    std::string why;
    if (ZelkZtl* const forge = Sys()->Ztl()) {
        if (target != Checkup) {
            forge->Close(ZelkZtl::CloseCheckup, why);
            forge->SendInquiryEnd();
        }
        if (target != Decompose)
            forge->Close(ZelkZtl::CloseDecompose, why);
    }
    if (target != Crystal && Sys()->ZtlCrystal())
        Sys()->ZtlCrystal()->Close(why);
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
