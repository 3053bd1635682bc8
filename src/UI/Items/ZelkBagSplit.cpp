/*
 * Runs the mode in which a part of a stack is taken onto the pointer. CellClick either warns or
 * calls ShowBox, and the number typed there goes through Ok to ZelkCursorItem. Toggle and ShowBox
 * see to it that a Runner exists, which checks late in the frame whether the mode and Pending
 * still hold. They share their state through the variables in the header.
 */
#include "UI/Items/ZelkBagSplit.h"

#include "Base/Log.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Node.h"
#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Items/ZelkCountRules.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace Input = Engine::Input;

namespace {

constexpr uint32_t SplitInTradeText = 10885, NoStackText = 26788, HowManyText = 1823;

void Warn(uint32_t id, std::string_view rule)
{
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "canta", ZelkNoticeOut::T(id), Base::Format("{0}:{1}", id, rule));
}

/// Ends the mode when the bag closes or the player right-clicks the world, and shows its pointer.
class Runner : public Engine::Component {
public:
    static inline Ref<Runner> Instance;

    static void Get()
    {
        if (Instance)
            return;
        Instance = Node::Create("ZelkBagSplit")->Add<Runner>();
        // Instance is made once, so its node has to outlive the scene for the mode to be watched
        // in the next one.
        Instance->MyNode().SurviveSceneLoads();
    }

    void LateUpdate() override
    {
        // With the mode off ui is null and Cancel runs again, which changes nothing.
        const Ref<ZelkGameUi> ui = ZelkBagSplit::Active ? ZelkGameUi::Bul() : nullptr;
        if (!ui || !ui->Items || !ui->Items->BagOpen() || (Input::MouseDown(1) && !ui->IsOverUi(Input::Mouse())))
            ZelkBagSplit::Cancel();
        // Comes after the check above, so the pointer changes in the same frame in which the mode
        // ends there.
        ZelkLinkCursor::SetSplit(this, ZelkBagSplit::Active && !ZelkCursorItem::Carrying());
        // Covers a box that went away without running onOk or onCancel.
        if (!ZelkW5Modal::Current)
            ZelkBagSplit::Pending = nullptr;
    }
};

}

bool ZelkBagSplit::ShiftHeld()
{
    return ShiftOverride.value_or(Input::KeyHeld(Engine::Key::LeftShift) || Input::KeyHeld(Engine::Key::RightShift));
}

void ZelkBagSplit::Toggle()
{
    if (ZelkCursorItem::Carrying())
        return;
    Active = !Active;
    Toggles++;
    Runner::Get();
}

bool ZelkBagSplit::CanSplit(const ItemPtr& item)
{
    return item
           && Items::ZelkCountRules::CanSplit(ZelkCursorItem::Stackable(item), Ghost::ZelkGhostPot::IsGhostItem(item->ExcelId),
                                              item->Count);
}

// False leaves the click to the caller; a warning counts as taken. Shift works without the mode.
// An open trade leaves the mode on, while a stack that can't be split ends it.
bool ZelkBagSplit::CellClick(const ItemPtr& item)
{
    if (!item || (!Active && !ShiftHeld()))
        return false;
    if (TradeOverride.value_or(ZelkCursorItem::TradeOpen()))
        Warn(SplitInTradeText, "Ç.35");
    else if (CanSplit(item))
        ShowBox(item);
    else {
        Cancel();
        Warn(NoStackText, "Ç.36");
    }
    return true;
}

void ZelkBagSplit::ShowBox(const ItemPtr& item)
{
    LastMax = item->Count;
    Pending = ZelkW5Windows::Instance ? item : nullptr;
    if (!Pending)
        return Cancel();
    Runner::Get();
    // Keeps the Erid and not the item, since the stack may change or go while the box is open.
    // Text that is no number goes on as 0.
    const auto answer = [erid = item->Erid](const std::string& text) {
        Pending = nullptr;
        if (const auto* store = ZelkCursorItem::Store())    // the stack as it is by now
            Ok(store->Find(erid), Base::ParseLong(text).value_or(0));
    };
    ZelkW5Modal::Question question;
    question.message = ZelkW5Wording::Text(HowManyText);
    question.okText = ZelkUiText::T("W5.SAYI.OK");
    question.cancelText = ZelkUiText::T("W5.SAYI.CANCEL");
    question.onOk = answer;
    question.onCancel = [] { Pending = nullptr; };
    question.inputDefault = "1";
    question.numeric = true;
    question.min = 1;
    // This limit dates from the question; Ok weighs the number again with the count at the time of
    // the answer.
    question.max = item->Count;
    ZelkW5Modal::Show(ZelkW5Windows::Instance->Scaled, std::move(question));
}

void ZelkBagSplit::Ok(const ItemPtr& item, int64_t n)
{
    // No item counts as a cancel, for which neither branch below runs.
    const auto outcome = item ? Items::ZelkCountRules::SplitOutcome(n, item->Count) : Items::ZelkCountRules::SplitResult::Cancel;
    if (outcome == Items::ZelkCountRules::SplitResult::TakeAll)
        ZelkNotice::Tell("canta", ZelkCursorItem::TakeUp(item));
    else if (outcome == Items::ZelkCountRules::SplitResult::Split)
        ZelkNotice::Tell("canta", ZelkCursorItem::SplitToMouse(item, Base::ToInt(double(n))));
}

void ZelkBagSplit::ResetForTest()
{
    ShiftOverride = TradeOverride = std::nullopt;
    Active = false;
    Pending = nullptr;
    LastMax = -1;
    Toggles = 0;
    // Resets the pointer at once, without waiting for the Runner's next LateUpdate.
    if (Runner::Instance)
        ZelkLinkCursor::SetSplit(Runner::Instance, false);
}

}
