/*
 * Decides what the pet bag window allows and turns clicks into item moves and requests to the
 * module. A click reads the module afresh through Model(), judges the item and the module's State,
 * and then either shows a refusal or calls the module. The checks are conditional chains ending in
 * 0, so the first rule that is broken is the one the player hears of. Steps that need a yes go
 * through Ask, and what runs after the answer looks at the state again, because it may have
 * changed meanwhile. Clicks in the ordinary bag arrive through two static claims, which find the
 * window by Instance.
 */
#include "UI/Services/ZelkW5QianKunUi.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using JiLian::ZelkJiLian;
using ZelkNotice::Kind;

namespace {

// Both claims live as long as the program and hold no window, so their handlers must cope with
// Instance being empty.
const ZelkItemClaim pets(ZelkItemClaim::QianKunBag, [](ZelkItemCell& cell) { return ZelkW5QianKunUi::BagClick(cell.Item()); });
const ZelkItemClaim bags(ZelkItemClaim::QianKunItem,
                         [](ZelkItemCell& cell) { return ZelkW5QianKunUi::BagItemClick(cell.Item()); });

void Tell(Kind kind, uint32_t id, std::string_view row) { ZelkNotice::Tell(kind, "qiankun", id, row); }

/// Whether there is no refusal; the player hears of one when he is to.
bool Passes(uint32_t refusal, bool show, std::string_view row)
{
    // With show false the caller gets the same answer and nothing is told, which is what a hover
    // needs.
    if (refusal != 0 && show)
        Tell(Kind::Floating, refusal, row);
    return refusal == 0;
}

bool Counts(const JiLian::ZelkQianKun& module, const Items::ItemPtr& item)
{
    // Counting wants somewhere to put the times; only its yes or no is used here. The item must
    // not be null.
    float remaining = 0, duration = 0;
    return module.Counting(item->Erid, remaining, duration);
}

void Take(JiLian::ZelkQianKun& module, const Items::ItemPtr& item, bool toBag)
{
    // An empty slot gives a null item and nothing happens. Otherwise the move is made first and
    // its result code goes to the notices.
    if (item)
        ZelkNotice::Tell("qiankun", toBag ? module.ToBag(item) : ZelkCursorItem::TakeUp(item));
}

}

void ZelkW5QianKunUi::Ask(uint32_t id, std::string_view row, std::function<void()> yes)
{
    // The answer may come when the window or the module is gone, so both are tested before yes
    // runs. That is why the callbacks given to Ask may capture a plain this and use Model()
    // without a test of their own.
    ZelkNotice::Ask("qiankun", id, row, {}, [self = Ref<ZelkW5QianKunUi>(this), yes = std::move(yes)] {
        if (self && self->Model())
            yes();
    });
}

// Only StateSetedCopy can lead to a yes. The other named states refuse with their own text; a
// state not listed, a missing module or a null item refuses without one.
bool ZelkW5QianKunUi::CheckPut55(const ItemPtr& item, int32_t x, bool show) const
{
    const JiLian::ZelkQianKun* const module = Model();
    if (!module || !item)
        return false;
    const auto passes = [show](uint32_t refusal) { return Passes(refusal, show, "F2-D4.KOY55"); };
    if (!JiLian::ZelkQianKun::IsPet(item))
        return passes(Put55NotPetText);
    switch (module->State) {
    case JiLian::ZelkQianKun::StateOpen: return passes(Put55OpenText);
    case JiLian::ZelkQianKun::StateHatchStart: return passes(Put55StartedText);
    case JiLian::ZelkQianKun::StateHatchEnd: return passes(Put55EndedText);
    // The slot comes last: with a HatchPosNum() of 8, x = 7 passes and x = 8 gets Put55SlotText. A
    // negative x is not caught here, so callers pass 0 or an x they have tested.
    case JiLian::ZelkQianKun::StateSetedCopy:
        return passes(JiLian::ZelkQianKun::ShapeOfItem(item->ExcelId) != module->BagShape() ? PutShapeText
                      : JiLian::ZelkQianKun::WuXingOf(item->ExcelId) != module->BagWuXing() ? Put55WuXingText
                      : ZelkJiLian::IsAwakened(item)                                        ? Put55AwakenedText
                      : !module->CanControl(item)                                           ? Put55LevelText
                      : x >= module->HatchPosNum()                                          ? Put55SlotText
                                                                                            : 0);
    default: return false;
    }
}

bool ZelkW5QianKunUi::CheckPut56(const ItemPtr& item, bool show) const
{
    const JiLian::ZelkQianKun* const module = Model();
    if (!module || !item)
        return false;
    // May be null, so the chain below must keep its !pet branch ahead of the ones that read the
    // pet's fields.
    const auto* pet = ZelkJiLian::HireOf(item);
    // The owner is compared only if Gid() holds a value; an unknown player is not refused for it.
    // Put56AsleepText answers two cases, a pet without hire data and one whose RandAdEffect is
    // zero, with the owner test between them.
    return Passes(!JiLian::ZelkQianKun::IsPet(item)                                       ? Put56NotPetText
                  : module->State != JiLian::ZelkQianKun::StateOpen                       ? Put56StateText
                  : JiLian::ZelkQianKun::ShapeOfItem(item->ExcelId) != module->BagShape() ? PutShapeText
                  : !pet                                                                  ? Put56AsleepText
                  : Gid() && Gid() != pet->LockPlayerGid                                  ? Put56OwnerText
                  : !pet->RandAdEffect                                                    ? Put56AsleepText
                  : !JiLian::ZelkQianKun::TrainEnough(item->Raw->Hire)                    ? Put56TrainText
                                                                                          : 0,
                  show, "F2-D4.KOY56");
}

void ZelkW5QianKunUi::ClickSlot(int32_t x, bool right)
{
    JiLian::ZelkQianKun* const module = Model();
    if (x < 0 || x >= MaxSlots || !module || IsDead())
        return;
    const ItemPtr item = module->HatchItem(x), held = ZelkCursorItem::Held();
    // A held item can only be dropped with the left button on an empty slot. In every other case
    // with something held the click does nothing, so items are not swapped.
    if (held && !item && !right)
        return DropOnSlot(held, x);
    if (held || !item)
        return;
    // A sleeping pet whose clock runs leaves only after a yes. An awakened one goes with either
    // button, and a sleeping one without a running clock only with the left. The question keeps
    // the erid and not the item, so that the item is looked up again afterwards.
    const bool awake = ZelkJiLian::IsAwakened(item);
    if (!awake && Counts(*module, item))
        Ask(CancelConfirmText, "F2-D4.IPTAL", [this, erid = item->Erid, right] { CancelConfirmed(erid, right); });
    else if (awake || !right)
        Take(*module, item, right);
}

void ZelkW5QianKunUi::DropOnSlot(const ItemPtr& held, int32_t x)
{
    // Needs a module, which ClickSlot has made sure of. These three reasons are judged before
    // CheckPut55, so they are told as warnings with their own texts instead of those of the put
    // check.
    const uint32_t refusal = !JiLian::ZelkQianKun::IsPet(held) ? NotCimeliaText
                             : ZelkJiLian::IsAwakened(held)    ? AwakenedText
                             : !Model()->CanControl(held)      ? LevelText
                                                               : 0;
    // The order of the && matters: nothing is put down until both checks pass. A true from Tell
    // counts as a failed move and leads on to the error sound.
    if (refusal == 0 && CheckPut55(held, x, /*show*/ true)
        && !ZelkNotice::Tell("qiankun", ZelkCursorItem::PutTo(JiLian::ZelkQianKun::HatchPanel, x, 0)))
        return;
    // When CheckPut55 or the move failed, its message has been shown already and only the sound is
    // left to do.
    ZelkCursorItem::ErrorSound();
    if (refusal != 0)
        Tell(Kind::Warning, refusal, "F2-D4.YUVA");
}

void ZelkW5QianKunUi::CancelConfirmed(uint32_t erid, bool right)
{
    JiLian::ZelkQianKun* const module = Model();
    // While the question was open the item may have gone or been moved, so it must still be found
    // and still lie in the hatch panel.
    const ItemPtr item = module && !IsDead() ? module->Items.Find(erid) : nullptr;
    if (!item || item->Panel != JiLian::ZelkQianKun::HatchPanel)
        return;
    // The clock may have run out before the yes. Then nothing is taken out, and the text depends
    // on whether the pet has awakened.
    if (module->ClockEnded(erid))
        Tell(Kind::Warning, ZelkJiLian::IsAwakened(item) ? DoneText : CancelFailText, "F2-D4.IPTAL");
    else
        Take(*module, item, right);
}

void ZelkW5QianKunUi::ClickCopySlot(bool right)
{
    if (!Model())
        return;
    // With an empty cursor the left button takes the copy up and the right one sends it to the
    // bag. With an item held only the left button acts, and CheckPut56 must pass before PutTo is
    // called.
    if (const ItemPtr held = ZelkCursorItem::Held(); !held)
        Take(*Model(), Model()->CopyItem(), right);
    else if (!right
             && (!CheckPut56(held, /*show*/ true)
                 || ZelkNotice::Tell("qiankun", ZelkCursorItem::PutTo(JiLian::ZelkQianKun::CopyPanel, 0, 0))))
        ZelkCursorItem::ErrorSound();
}

void ZelkW5QianKunUi::ClickCopy()
{
    // Indexed by State, so the order of the texts must follow the numbers of the module's states;
    // a state past the end does nothing. The 0 stands where no text is needed, as StateOpen is
    // judged by the tests on the copy instead.
    constexpr uint32_t byState[] = {NotActiveText, 0, CopiedText, CopyStartedText, ExpiredText};
    JiLian::ZelkQianKun* const module = Model();
    if (!module || module->State >= std::size(byState))
        return;
    const ItemPtr copy = module->CopyItem();
    if (const uint32_t refusal = module->State != JiLian::ZelkQianKun::StateOpen                         ? byState[module->State]
                                 : !copy                                                                 ? PutCopyFirstText
                                 : JiLian::ZelkQianKun::ShapeOfItem(copy->ExcelId) != module->BagShape() ? CopyShapeText
                                                                                                         : 0)
        Tell(Kind::Warning, refusal, "F2-D4.KOPYA");
    else
        module->SendCopyInfo();
}

void ZelkW5QianKunUi::ClickStart()
{
    constexpr uint32_t byState[] = {NotActiveText, NotCopiedText, SlotsNotFullText, HatchStartedText, ExpiredText};
    JiLian::ZelkQianKun* const module = Model();
    if (!module || module->State >= std::size(byState))
        return;
    // FreeHatchSlot() is negative when no slot is free, so StateSetedCopy gets its text only while
    // one is still empty. A bag with no slots at all sends nothing.
    if (module->State != JiLian::ZelkQianKun::StateSetedCopy || module->FreeHatchSlot() >= 0)
        Tell(Kind::Warning, byState[module->State], "F2-D4.BASLAT");
    else if (module->HatchPosNum() >= 1)
        module->SendHatchBegin();
}

void ZelkW5QianKunUi::ClickBack()
{
    JiLian::ZelkQianKun* const module = Model();
    if (!module)
        return;
    // Gathered before anything moves, so that a move cannot change the slots while they are being
    // read. The copy goes in without a test, the hatch slots only when awakened.
    Items::ItemList done;
    if (module->CopyItem())
        done.push_back(module->CopyItem());
    for (int32_t x = 0; x < module->HatchPosNum(); x++)
        if (const ItemPtr item = module->HatchItem(x); ZelkJiLian::IsAwakened(item))
            done.push_back(item);
    if (done.empty())
        return Tell(Kind::Warning, NoneAwakeText, "F2-D4.GERIAL");
    // Stops at the first move that brings up a message, so the player gets one and not one for
    // each item.
    for (const ItemPtr& item : done)
        if (ZelkNotice::Tell("qiankun", module->ToBag(item)))
            return;
}

void ZelkW5QianKunUi::ClickDestroy()
{
    if (!Model())
        return;
    // The copy is looked for after the yes, since it may be put in or taken out while the question
    // is open.
    Ask(DestroyConfirmText, "F2-D4.YOKET", [this] {
        if (Model()->CopyItem())
            Tell(Kind::Modal, HasCopyText, "F2-D4.YOKET");
        else
            Model()->SendDestroy();
    });
}

int32_t ZelkW5QianKunUi::UseError(const ItemPtr& item, bool dead, int32_t level, int32_t profession, int32_t sex)
{
    const Items::ZelkItemDef* def = item ? item->Def() : nullptr;
    if (dead || !def)
        return dead ? UseDead : UseUnknown;
    // A positive NeedLevel is the lowest level allowed: 30 refuses 29 and lets 30 in.
    if (def->NeedLevel > 0 && def->NeedLevel > level)
        return UseLevelLow;
    // A negative NeedLevel is a ceiling: -50 lets 49 in and refuses 50. It is widened before the
    // minus because the smallest int32_t has no positive counterpart.
    if (def->NeedLevel < 0 && level >= -int64_t(def->NeedLevel))
        return UseLevelHigh;
    // A NeedSex of -1 suits both, and a negative sex means it is not known and is not held against
    // the player.
    if (def->NeedSex != -1 && sex >= 0 && def->NeedSex != sex)
        return UseSex;
    // NeedProfession is a bit mask in which 0 sets no limit: 6 has bits 1 and 2 set, so it lets
    // professions 1 and 2 in and bars 0 and 3. The & 31 keeps the shift below the width of the
    // type.
    const bool barred = profession >= 0 && def->NeedProfession != 0 && !(uint32_t(def->NeedProfession) >> (profession & 31) & 1);
    return barred ? UseProfession : 0;
}

int32_t ZelkW5QianKunUi::UseErrorOf(const ItemPtr& item) const
{
    if (UseErrorOverride)
        return UseErrorOverride(item);
    const JiLian::ZelkQianKun* const module = Model();
    // The module's own level steps in when this one is not above 0. Without SelfInit the
    // profession is -1, which switches off the tests for profession and sex.
    const int32_t level = SoulOwner::Level(Ui->client);
    const int32_t profession = module && module->Link.SelfInit ? int32_t(module->Link.SelfInit->Profession) : -1;
    return UseError(item, IsDead(), level > 0 || !module ? level : module->Level(), profession,
                    profession >= 0 ? Game::ZelkClassCatalog::SexOf(profession) : -1);
}

bool ZelkW5QianKunUi::BagItemClick(const ItemPtr& item)
{
    if (!item || !JiLian::ZelkQianKun::IsPetBagItem(item->ExcelId) || !Instance || !Instance->Model())
        return false;
    // A refused bag still counts as handled, so the function returns true for it.
    if (const int32_t error = Instance->UseErrorOf(item)) {
        Tell(Kind::Floating, error == UseLevelLow ? UseLevelText : UseRefusedText, "F2-D4.CANTA");
    } else if (!JiLian::ZelkQianKun::IsActiveBag(item)) {
        // ActiveConfirmed takes no argument and reads the erid from here after the yes.
        Instance->_lastBagErid = item->Erid;
        Instance->Ask(ActiveConfirmText, "F2-D4.CANTA", [] { Instance->ActiveConfirmed(); });
    } else if (!Instance->Shown()) {
        Instance->Show();
    }
    return true;
}

void ZelkW5QianKunUi::ActiveConfirmed()
{
    constexpr std::string_view row = "F2-D4.ETKIN";
    JiLian::ZelkQianKun* const module = Model();
    if (!module)
        return;
    // The reasons are tried in order and only the first is told. MayWake() may be empty when the
    // flag is not known; that is not equal to false and so does not hold the bag back.
    if (!Game::ZelkSystemSwitcher::On(SwitchName, true))
        Tell(Kind::Floating, SwitchOffText, row);
    else if (module->HasActiveBag())
        Tell(Kind::Modal, HasActiveText, row);
    else if (_lastBagErid && MayWake() == false)
        Tell(Kind::Modal, NoWakeFlagText, row);
    else if (_lastBagErid)
        module->Activate(*_lastBagErid);
}

bool ZelkW5QianKunUi::BagClick(const ItemPtr& item)
{
    JiLian::ZelkQianKun* const module = Instance && Instance->Shown() ? Instance->Model() : nullptr;
    if (!module || !JiLian::ZelkQianKun::IsPet(item) || !ZelkCursorItem::IsBagPanel(item->Panel))
        return false;
    // An awakened pet goes to the copy slot, a sleeping one to the first free hatch slot. With no
    // free slot nothing is said, yet the click still counts as handled.
    if (ZelkJiLian::IsAwakened(item)) {
        if (Instance->CheckPut56(item, /*show*/ true))
            ZelkNotice::Tell("qiankun", module->Items.Move(item, JiLian::ZelkQianKun::CopyPanel, 0, 0));
    } else if (const int32_t x = module->FreeHatchSlot(); x >= 0 && Instance->CheckPut55(item, x, /*show*/ true)) {
        ZelkNotice::Tell("qiankun", module->Items.Move(item, JiLian::ZelkQianKun::HatchPanel, x, 0));
    }
    return true;
}

}
