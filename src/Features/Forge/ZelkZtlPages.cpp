/*
 * Tells the server what to close as the player opens, switches and leaves pages of the forge
 * window. SetTab, Opened and Closed are the entry points; they lead to ClosePage, which turns to
 * ReturnPackage for pages without a rule of their own. Nothing is kept here: the modules are
 * looked up on each call, and a missing one is skipped.
 */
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

void ClosePage(int32_t page)
{
    if (!Sys())
        return;
    ZelkZtl* const forge = Sys()->Ztl();
    if (page == Checkup && forge)
        forge->Close(ZelkZtl::CloseCheckup).Drop();
    else if (page == Crystal && Sys()->ZtlCrystal())
        Sys()->ZtlCrystal()->Close().Drop();
    else if (page == Card && Sys()->ZtlCard())
        Sys()->ZtlCard()->CloseIfFilled();
    else
        ReturnPackage(page);
}

void HideAllBut(int32_t target)
{
    for (const int32_t page : {Checkup, Decompose, Crystal, Card}) {
        if (page == target)
            continue;
        ClosePage(page);
        // Not whenever that page closes: the window also closes for a talk that has just begun.
        if (page == Checkup && Sys() && Sys()->Ztl())
            Sys()->Ztl()->SendInquiryEnd();
    }
}

void SetTab(int32_t current, int32_t target)
{
    if (current == target)
        return;
    // Needed for Refine and Compound, which HideAllBut doesn't go through.
    ReturnPackage(current);
    HideAllBut(target);
}

// Intro is -1 and matches no page in that list, so all four are closed.
void Opened() { HideAllBut(Intro); }

void Closed(int32_t current) { ClosePage(current); }

}
