/*
 * Leads a beginner through the quest tracker, the bag and the chat with balloons. Quest events
 * arrive through one follower and first-time flags through another. A quest change can show the
 * tracker tip and the balloon on its link, and a click on that link leads on to the bag. The chat
 * guide is a separate step machine that Update drives while the client is in the world. First-time
 * flags keep the link and bag balloons from being offered again, while the tracker tip depends on
 * level and quest id.
 */
#include "UI/Quests/ZelkW5FirstGuides.h"

#include "Base/Log.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/W5Kit/ZelkW5GuideUser.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace Quests;
using Dir = ZelkW5GuideBalloon::Dir;
using Hint = ZelkW5GuideBalloon::Hint;
using TipFx = ZelkW5GuideBalloon::TipFx;

namespace {

const UiPart firstGuidesPart = OnOwnRoot<ZelkW5FirstGuides>("W5IlkRehber");

// Update asks ZelkW5GuideBalloon::Other for the target of FindPath, so FindPath has to stay a user
// of that balloon.
constexpr ZelkW5GuideUser TaskTip{ZelkW5FirstGuides::DataTaskTip, ZelkW5GuideUser::Other},
    FindPath{ZelkW5FirstGuides::DataFindPath, ZelkW5GuideUser::Other};
constexpr ZelkW5GuideUser OpenBag{ZelkW5FirstGuides::DataBag};
constexpr ZelkW5GuideUser ChooseChannel{ZelkW5FirstGuides::DataChat1}, ChooseWorld{ZelkW5FirstGuides::DataChat2},
    Write{ZelkW5FirstGuides::DataChat3}, Send{ZelkW5FirstGuides::DataChat4};

// Unscaled time, so the tip and the chat pause last as long whatever the game's time scale is.
double Now() { return ZelkW5FirstGuides::ClockHook ? ZelkW5FirstGuides::ClockHook() : Engine::Time::Unscaled(); }
ZelkFirstFlags* Flags() { return Systems::Running<ZelkFirstFlags>(); }

// Tries the exact path below the chat first, then the last name of the path anywhere in the HUD:
// "YazmaSatiri/KanalMenu" is searched for again as "KanalMenu". A path without a slash is searched
// whole, as npos + 1 is 0. The result is null without a HUD or a chat.
Ref<Box> ChatPart(std::string_view path)
{
    const Ref<Box> chat = HudPlaces::Instance ? HudPlaces::Instance->ChatRect() : nullptr;
    Ref<Node> part = chat ? chat->MyNode().FindChild(path) : nullptr;
    if (chat && !part)
        part = HudPlaces::Instance->MyNode().FindDeep(path.substr(path.rfind('/') + 1));
    return part ? Box::Of(*part) : nullptr;
}

Ref<Box> ChannelMenu() { return ChatPart("YazmaSatiri/KanalMenu"); }
Ref<Box> TabChannelButton() { return ChatPart("Sekmeler/KanalDugmesi"); }

/// On phones it stands beside the chat, which is open for it: above, it would lie over the lines and the channels.
ZelkW5GuideUser::Look Click(std::optional<TipFx> fx = {})
{
    // Stays null off phones, which selects LeftDown below and leaves nothing to avoid.
    const Ref<Box> chat = ZelkW5Mobil::On() && HudPlaces::Instance ? HudPlaces::Instance->ChatRect() : nullptr;
    return {.dir = chat ? Dir::LeftOf : Dir::LeftDown, .hint = Hint::LeftClick, .fx = fx, .avoid = chat};
}

}

// Each follower gets a way to find its source and a function that subscribes to it. Update calls
// Now on both, so the sources need not exist yet when this is constructed.
ZelkW5FirstGuides::ZelkW5FirstGuides()
    : _quests([] { return ZelkQuests::Instance.Get(); },
              [this](ZelkQuests& quests) {
                  return AllOf(quests.Accepted.Subscribe(std::bind_front(&ZelkW5FirstGuides::OnQuest, this)),
                               quests.CountChanged.Subscribe(std::bind_front(&ZelkW5FirstGuides::OnQuest, this)),
                               quests.StepChanged.Subscribe(std::bind_front(&ZelkW5FirstGuides::OnStep, this)));
              }),
      _flags(Flags, [this](ZelkFirstFlags& flags) {
          return AllOf(flags.Taken.Subscribe(std::bind_front(&ZelkW5FirstGuides::OnTaken, this)),
                       flags.ChatGuideRequested.Subscribe([this] { StartChatGuide(); }));
      })
{}

void ZelkW5FirstGuides::Build() { Base::Log::Info("[W5-ILK-REHBER] kuruldu"); }
// LinkClicked belongs to the class and not to one tracker, so Disable has to take off exactly what
// is put on here.
void ZelkW5FirstGuides::Enable() { ZelkQuestTrace::LinkClicked.Subscribe<&ZelkW5FirstGuides::OnTraceClick>(this); }
void ZelkW5FirstGuides::Disable() { ZelkQuestTrace::LinkClicked.Unsubscribe<&ZelkW5FirstGuides::OnTraceClick>(this); }

void ZelkW5FirstGuides::Update()
{
    if (!Ui)
        return MyNode().Destroy();
    // Both followers run before the world check, so they're also kept up outside the world.
    _quests.Now();
    _flags.Now();
    // Leaving the world drops whatever was armed. Resetting LastTipTask lets the same quest show
    // its tip again after the next entry.
    if (!Ui->client || Ui->client->Phase != Net::NetPhase::InWorld) {
        StartFindPathTip = SecondFindPath = false;
        ChatStep = 0;
        LastTipTask = -1;
        return;
    }
    // A tip shown at 10.0 goes at the first frame from 14.0 on, or earlier if the quest list is
    // hidden.
    if (TaskTip.Shown() && (Now() - _tipAt >= TaskTipSeconds || !TaskTipAnchor()))
        TaskTip.Hide();
    // PlaceLinkAnchor also moves the anchor, so this check keeps the balloon on the link while the
    // text changes. The corner balloon is exempt because it hangs on no link.
    if (FindPath.Shown() && ZelkW5GuideBalloon::Other->Target() != _corner && !PlaceLinkAnchor())
        FindPath.Hide();
    // Only the change from closed to open hides the balloon. The exchange must stand before the
    // test of bag: behind it, a closed bag would never be noted and the next opening would be
    // missed.
    if (const bool bag = Ui->Items && Ui->Items->BagOpen(); !std::exchange(_wasBag, bag) && bag)
        OpenBag.Hide();
    StepChatGuide();
    Engine::Rest();
}

// ---- The tracker, and from there to the bag

bool ZelkW5FirstGuides::TaskTipShown() const { return TaskTip.Shown(); }
bool ZelkW5FirstGuides::PathShown() const { return FindPath.Shown(); }
Ref<Box> ZelkW5FirstGuides::Tracker() { return HudPlaces::Instance ? HudPlaces::Instance->TrackerRect() : nullptr; }
Ref<ZelkQuestTrace> ZelkW5FirstGuides::Trace()
{
    return Tracker() ? Tracker()->MyNode().FindBelow<ZelkQuestTrace>(true) : nullptr;
}
// Other flags leave an armed tip armed, hence the |=.
void ZelkW5FirstGuides::OnTaken(int32_t flag) { StartFindPathTip |= flag == ZelkFirstFlags::FirstTalkToNpc; }

// Reached when a quest is accepted, its count changes or, through OnStep, its step changes.
// Complete or untraced quests are ignored.
void ZelkW5FirstGuides::OnQuest(const std::shared_ptr<ZelkQuest>& quest)
{
    if (!quest || quest->Complete || !quest->Trace)
        return;
    TaskCue(quest->Id);
    // When nothing is armed, the next quest change takes away a link balloon that is still up.
    if (!StartFindPathTip)
        return FindPath.Hide();
    // Ticks the tracker within this call, because PlaceLinkAnchor measures its laid-out text right
    // afterwards.
    if (const Ref<ZelkQuestTrace> trace = Trace()) {
        trace->MarkDirty();
        trace->Tick();
    }
    // Without a usable link the tip stays armed and no flag is taken, so the next quest change
    // tries again.
    if (!PlaceLinkAnchor())
        return;
    ShowFindPath();
    if (ZelkFirstFlags* flags = Flags())
        flags->TakeFirst(ZelkFirstFlags::FindPathFlag);
    StartFindPathTip = false;
    SecondFindPath = true;
}

void ZelkW5FirstGuides::TaskCue(int32_t questId)
{
    // Without a client or its combat part the level counts as 0, which is below TaskTipLevel and
    // shows no tip.
    const int32_t level = LevelHook ? LevelHook() : Ui->client && Ui->client->combat ? Ui->client->combat->Level : 0;
    // A quest turned away for its level is not remembered: quest 7 shows nothing at level 3, but
    // its next change at level 4 does. Only the latest id is kept, so 7, 8, 7 gives three tips.
    if (questId == LastTipTask || level < TaskTipLevel)
        return;
    LastTipTask = questId;
    _tipAt = Now();
    TaskTip.Show(TaskTipAnchor(), TaskTipText, {.dir = Dir::LeftDown, .pulse = true});
}

Ref<Box> ZelkW5FirstGuides::TaskTipAnchor()
{
    const Ref<Node> node = Tracker() ? Tracker()->MyNode().FindChild("Gorev") : nullptr;
    if (!node || !node->Active())
        return {};
    const Ref<Box> quests = Box::Of(*node);
    // Made anew only when it is gone or the tracker has another list. The third of the width is
    // taken at that moment and doesn't follow later changes of width.
    if (!_tipAnchor || _tipAnchor->Parent() != quests)
        _tipAnchor = ZelkW5Ui::TL("GorevIpucu", quests, quests->Width() / 3, TaskHead, 1, 0);
    return _tipAnchor;
}

/// Over the first line of the tracker's first link that leads somewhere.
bool ZelkW5FirstGuides::PlaceLinkAnchor()
{
    const Ref<ZelkQuestTrace> trace = Trace();
    if (!trace || !trace->Text)
        return false;
    const Label& text = *trace->Text;
    const Engine::Ui::TextLayout& layout = text.Layout();
    // Only links whose id starts with 'q' count; others before it are passed over.
    const auto found = std::ranges::find_if(layout.Links, [](const auto& each) { return each.Id.starts_with('q'); });
    // A link that ends beyond the laid-out characters is refused, since the loop below indexes
    // Characters up to End - 1.
    if (found == layout.Links.end() || found->End > std::ssize(layout.Characters))
        return false;
    const Engine::Ui::TextLayout::Link link = *found;
    std::optional<Engine::Rect> first, last;
    // Stops at the line break: of a link from 5 to 20 that wraps at 12, only characters 5 to 11
    // are measured.
    for (int i = link.First; i < link.End && layout.Characters[size_t(i)].Line == layout.Characters[size_t(link.First)].Line; i++)
        if (layout.Characters[size_t(i)].Visible) {
            // last moves on with every visible character, while value_or keeps first at the
            // earliest one.
            last = text.BoxOf(i);
            first = first.value_or(*last);
        }
    if (!first)
        return false;
    if (!LinkAnchor || LinkAnchor->Parent() != &text.Box())
        LinkAnchor = Box::Create("IlkBaglanti", &text.Box());
    // Spans from the left edge of the first character to the right edge of the last: 10 to 98
    // gives a width of 88.
    const Engine::Rect line{first->X, first->Y, last->Right() - first->X, first->Height};
    LinkAnchor->SetSize(line.Size());
    // The position is the offset between the two centres: a line centred at 54 in a text centred
    // at 100 sits at -46.
    LinkAnchor->SetPosition(line.Center() - text.Box().Area().Center());
    return true;
}

// PlaceLinkAnchor must have returned true just before, as LinkAnchor is used as it stands.
void ZelkW5FirstGuides::ShowFindPath()
{
    FindPath.Show(
        LinkAnchor, FindPathText,
        {.dir = PathDir, .pulse = true, .fx = TipFx::Fitted(ZelkW5GuideUser::RectFx, LinkAnchor, 2, 9, 10), .avoid = Tracker()});
}

// Shows the same hint without waiting for a quest change, but only once and only if the flags are
// there to record it. It doesn't set SecondFindPath, so by itself it doesn't lead on to the bag.
void ZelkW5FirstGuides::ShowFindPathFromViewMode()
{
    ZelkFirstFlags* const flags = Flags();
    if (!flags || flags->Has(ZelkFirstFlags::FindPathFlag))
        return;
    if (PlaceLinkAnchor()) {
        ShowFindPath();
    } else {
        if (!_corner)
            _corner = ZelkW5Ui::TL("YolBulmaKose", &Ui->canvas->Box(), 0, 2, 1, 1);
        FindPath.Show(_corner, FindPathText, {.dir = Dir::LeftDown, .pulse = true});
    }
    flags->TakeFirst(ZelkFirstFlags::FindPathFlag);
}

void ZelkW5FirstGuides::OnTraceClick(int32_t)
{
    // The first click only closes the tracker tip; a link balloon that is also up needs another
    // click.
    if (TaskTip.Shown() && LastTipTask != -1)
        return TaskTip.Hide();
    if (!FindPath.Shown())
        return;
    FindPath.Hide();
    ZelkFirstFlags* const flags = Flags();
    // The exchange comes first, so this click uses up the step to the bag even when the flags then
    // stop it.
    if (!std::exchange(SecondFindPath, false) || !flags || flags->Has(ZelkFirstFlags::OpenBagFlag))
        return;
    // The flag is taken only if Show reports success.
    if (OpenBag.Show(PlayerActionButton::Of("BN_FUNC_2"), BagText, {.dir = Dir::LeftDown, .hint = Hint::KeyB}))
        flags->TakeFirst(ZelkFirstFlags::OpenBagFlag);
}

// ---- The chat

Ref<Box> ZelkW5FirstGuides::ChannelButton() { return ChatPart("YazmaSatiri/KanalSec"); }
Ref<Box> ZelkW5FirstGuides::SendButton() { return ChatPart("YazmaSatiri/Gonder"); }

// Recognises the entry by its shown text, compared with the same text key, since the items carry
// no other mark here. Null if the menu is missing or nothing matches.
Ref<Box> ZelkW5FirstGuides::WorldItem()
{
    if (const Ref<Box> menu = ChannelMenu())
        for (const auto& item : menu->MyNode().Children())
            if (const auto label = item->FindBelow<Label>(true); label && label->ShownText() == ZelkUiText::T("W5.HUD.CH_WORLD"))
                return Box::Of(*item);
    return {};
}

// Only sets the first step; the next StepChatGuide shows the balloon. Calling it midway starts the
// guide over.
void ZelkW5FirstGuides::StartChatGuide()
{
    _chatKeep = 0;
    ChatStep = 1;
}

// Steps run 1 channel button, 2 menu open, 3 world entry, 4 writing, then 0. One chain of
// conditions decides, so a call advances by one step at most.
void ZelkW5FirstGuides::StepChatGuide()
{
    const bool typing = Ui->Chat && Ui->Chat->Typing();
    if (std::exchange(_wasTyping, typing) != typing) {
        Write.Hide();
        if (!typing)
            Send.Hide();
    }
    const bool balloonShown = ZelkW5GuideBalloon::Current && ZelkW5GuideBalloon::Current->IsShown();
    // At step 0 it still goes on while a balloon is up, so that the buttons that end it get
    // hooked.
    if (ChatStep == 0 && !balloonShown)
        return;
    HookChatButtons();
    const Ref<Box> menu = ChannelMenu();
    const bool menuOpen = menu && menu->MyNode().Active();
    // True only in the call that first finds the channel balloon gone. If it vanished without a
    // click or another balloon, the guide stays at step 1 and shows it again.
    const bool isClosed = std::exchange(_choosesChannel, ChooseChannel.Shown()) && !ChooseChannel.Shown();
    if (ChatStep == 1 && !menuOpen && isClosed && (balloonShown || Engine::Input::MouseUp(0))) {    // by its cross or a newer one
        ChatStep = 0;
    } else if (ChatStep == 1 && menuOpen) {
        ChatStep = 2;
    } else if (ChatStep == 1 && !ChooseChannel.Shown() && ZelkW5Pieces::IsShown(ChannelButton())) {
        ChooseChannel.Show(ChannelButton(), Chat1Text, Click(TipFx::Fitted(ZelkW5GuideUser::RectFx, ChannelButton(), 0, 14, 8)));
    } else if (ChatStep == 2 && menuOpen && !balloonShown) {
        ChatStep = 3;
        ChooseWorld.Show(WorldItem(), Chat2Text, Click());
    } else if (ChatStep == 3 && !balloonShown) {
        // Whatever ended the world balloon, even just closing the menu, leads on to the writing
        // row.
        const Ref<Box> row = ChatPart("YazmaSatiri");
        ChatStep = 4;
        _chatKeep = Now();
        Write.Show(row, Chat3Text, Click(TipFx::Rect(132, 20, 5, 8, row)));
    } else if (ChatStep == 4 && Now() - _chatKeep > ChatKeepSeconds) {
        ChatStep = 0;
        // Follows the writing balloon by more than ChatKeepSeconds, typed or not: from 100.0 it
        // comes at the first frame past 110.0.
        Send.Show(SendButton(), Chat4Text, Click(TipFx::Fitted(ZelkW5GuideUser::SquareFx, SendButton(), 0, 16, 15)));
    }
    if (!menuOpen)
        ChooseWorld.Hide();
}

void ZelkW5FirstGuides::HookChatButtons()
{
    // Rows match _hooked by index and the loop runs over _hooked, so both need the same length. A
    // click on a row's button hides both of its balloons.
    constexpr struct {
        Ref<Box> (*Find)();
        ZelkW5GuideUser Ends, AlsoEnds;
    } Buttons[] = {
        {ChannelButton, ChooseChannel, ChooseWorld},
        {TabChannelButton, ChooseChannel, ChooseWorld},
        {WorldItem, ChooseWorld, ChooseWorld},
        {SendButton, Write, Send},
    };
    // Limits the search through the nodes to four times a second. It reads the engine's clock, so
    // ClockHook has no effect on it.
    if (Engine::Time::Unscaled() < _hookRetry)
        return;
    _hookRetry = Engine::Time::Unscaled() + 0.25f;
    for (size_t i = 0; i < _hooked.size(); i++) {
        const Ref<Box> box = _hooked[i] ? nullptr : Buttons[i].Find();
        // A part that isn't there yet, or has no button, stays empty in _hooked and is looked for
        // again next time.
        if (box && (_hooked[i] = box->Find<Button>()))
            Keep(_hooked[i]->Clicked.Subscribe([button = Buttons[i]] {
                // The lambda holds a copy of the row, because the table is local and gone by the
                // time of the click.
                button.Ends.Hide();
                button.AlsoEnds.Hide();
            }));
    }
}

}
