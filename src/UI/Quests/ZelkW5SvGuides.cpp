/*
 * Decides when the beginner tips appear, what they say and when they go. Quest events arrive
 * through _quests and lead to OnGuide, OnShortcutItem or OnFirstTip, while the level is watched
 * from Update. Some hints are windows of this class, others are balloons pointing at a control of
 * the HUD. A position on the skill bars is one number throughout: the first bar counts from 0, the
 * second from 100, and -1 means no place. Leaving the world hides the tips and forgets the level.
 */
#include "UI/Quests/ZelkW5SvGuides.h"

#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Hud/HudPart.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkJoystick.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/QuestParts.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5GuideUser.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace Quests;
using Dir = ZelkW5GuideBalloon::Dir;
using Net::NetPhase;
using Skills::ZelkQuickKind;
using Skills::ZelkSkillBar;

namespace {

const UiPart svGuidesPart = WithHud<ZelkW5SvGuides>(20, "rehberler", &ZelkW5SvGuides::Attach);

constexpr ZelkW5GuideUser Health{ZelkW5SvGuides::TipBloodBar}, Forge{ZelkW5SvGuides::TipZtl},
    FirstHelp{ZelkW5SvGuides::TipFirstHelp};
// Positions from SecondBar on belong to the second bar, so 103 is its entry 3. ForgeTip is both
// the type shown as a balloon and the highest type accepted.
constexpr int32_t SecondBar = 100, ForgeTip = 8;

bool IsShown(const Ref<Box>& window) { return window && window->MyNode().ActiveSelf(); }

// Being the last sibling, the window is drawn over its neighbours.
void Present(const Ref<Box>& window)
{
    window->SetActive(true);
    window->MyNode().SetLastSibling();
}

/// On a phone the prize that the player has opened may lie over half of it, and so may the menu and the news below that.
void StepBack(const Ref<Box>& lesson)
{
    if (!ZelkMobileHud::Wanted() || !IsShown(lesson))
        return;
    const Box& space = *lesson->Parent();
    const bool isCovered = (HudPlaces::Instance && HudPlaces::Instance->MobileMenuOpen())
                           || ZelkW5OnlinePrizeUi::Covers(HudParts::RectIn(*lesson, space), space);
    // A group that doesn't block the pointer marks a lesson hidden here before, which has to be
    // brought back. A lesson that is neither covered nor so marked is left alone, and ShowAsGroup
    // isn't called in each frame.
    if (const auto group = lesson->Find<Engine::Ui::Group>(); isCovered || (group && !group->BlocksPointer()))
        HudParts::ShowAsGroup(lesson, !isCovered);
}

// A negative position is not free, and neither is one on the first bar while that bar doesn't
// exist. The second bar is asked first, with 100 taken off.
bool IsFree(int32_t pos)
{
    if (pos >= SecondBar)
        return ZelkW5SecondBar::Get().KindAt(pos - SecondBar) == ZelkQuickKind::Empty;
    return pos >= 0 && ZelkSkillBar::Instance && ZelkSkillBar::Instance->Entries.at(size_t(pos)).kind == ZelkQuickKind::Empty;
}

}

// The order is that of the positions on the first bar, as KeyName uses the position as index.
const std::array<const char*, 12> ZelkW5SvGuides::KeyNames = {
    "LABEL_ZHUJUE_ZHUANGEBEI_XIANGJIE_0724_001_1838",
    "LABEL_ZHUJUE_ZHUANGEBEI_XIANGJIE_0724_002_1839",
    "LABEL_ZHUJUE_ZHUANGEBEI_XIANGJIE_0724_003_1840",
    "LABEL_ZHUJUE_ZHUANGEBEI_XIANGJIE_0724_004_1841",
    "LABEL_ZHUJUE_ZHUANGEBEI_XIANGJIE_0724_005_1842",
    "LABEL_ZHUJUE_ZHUANGEBEI_XIANGJIE_0724_006_1843",
    "MISC_JIANPAN_KUAIJIEJIAN_077",
    "MISC_JIANPAN_KUAIJIEJIAN_078",
    "MISC_JIANPAN_KUAIJIEJIAN_079",
    "MISC_JIANPAN_KUAIJIEJIAN_094",
    "MISC_JIANPAN_KUAIJIEJIAN_109",
    "MISC_JIANPAN_KUAIJIEJIAN_107",
};

// The quests are fetched through a function, as their instance need not exist yet when this object
// is made. The three subscriptions are joined so that they are held as one.
ZelkW5SvGuides::ZelkW5SvGuides()
    : _quests([] { return ZelkQuests::Instance.Get(); },
              [this](ZelkQuests& quests) {
                  return AllOf(quests.GuideChanged.Subscribe(std::bind_front(&ZelkW5SvGuides::OnGuide, this)),
                               quests.ShortcutItemTip.Subscribe(std::bind_front(&ZelkW5SvGuides::OnShortcutItem, this)),
                               quests.FirstTipRequested.Subscribe(std::bind_front(&ZelkW5SvGuides::OnFirstTip, this)));
              })
{}

void ZelkW5SvGuides::Update()
{
    Dress();
    _quests.Now();
    _move.Tick();
    _attack.Tick();
    WatchLevel();
    // Comes after the ticks, since a tip beside the stick may have moved there and the test for
    // being covered uses its place.
    for (const Ref<Box>& lesson : {_move.Window, _attack.Window, FirstTipRect})
        StepBack(lesson);
    // Chosen anew in each frame, because a talk may begin or end while the tip is open.
    if (ItemTipShown())    // it would hide the answers of a talk, and waits behind that
        ItemTipRect->Find<Canvas>()->SetSortingOrder(ZelkW5DialogUi::Talks() ? ZelkW5OnWorld::SortingOrder
                                                                             : ZelkW5Ui::Th().overlaySortingOrder + ItemTipLayer);
    if (Forge.Shown() && _ui && _ui->Ztl && _ui->Ztl->Open())    // which answers for its skin too
        Forge.Hide();
    // The walking and attacking tips have a deadline, a cursor or a place to follow, so there is
    // no rest while one of them is shown.
    if (!MoveShown() && !AttackShown())
        Engine::Rest();
}

// Lists the two windows with buttons while they are shown. Walking and attacking are left out, as
// their drawings let clicks through.
std::vector<Ref<Box>> ZelkW5SvGuides::HitPanels() const
{
    std::vector<Ref<Box>> panels{ItemTipRect, FirstTipRect};
    std::erase_if(panels, std::not_fn(IsShown));
    return panels;
}

// ---- Walking and attacking

void ZelkW5SvGuides::OnGuide(int32_t mode, int32_t seconds)
{
    // The order gives the mode numbers: 0 shows attacking, 1 shows walking, 2 hides walking, 3
    // hides attacking. Other numbers do nothing.
    enum { ShowAttack, ShowMove, HideMove, HideAttack };
    if (mode == ShowAttack || mode == HideAttack)
        _attack.Set(mode == ShowAttack, seconds);
    else if (mode == ShowMove || mode == HideMove)
        _move.Set(mode == ShowMove, seconds);
    // Has to follow Set, which places the window above the action bar. With the window at 90 and
    // 326 high, the band reaches from the bottom edge up to 416.
    if (mode == ShowMove)    // its words stand higher than those of the attack
        _move.Band->SetHeight(_move.Window->Position().Y + _move.Window->Height());
}

bool ZelkW5SvGuides::Tip::Shown() const { return IsShown(Window); }

// Shows or hides window and band together. Fewer than 1 second means no deadline, and the tip
// stays until it is hidden by a call. Showing it again starts the time and the cursor anew.
void ZelkW5SvGuides::Tip::Set(bool on, int32_t seconds)
{
    Window->SetActive(on);
    Band->SetActive(on);
    Deadline = on && seconds >= 1 ? Engine::Time::Unscaled() + float(seconds) : -1;
    if (!on)
        return;
    // Without HUD places the tip stands on the bottom edge. One that belongs beside the stick is
    // moved there by the next Tick.
    Window->SetPosition({0, HudPlaces::Instance ? HudPlaces::Instance->ActionBarTop() : 0});
    Window->MyNode().SetLastSibling();
    Jiffies = 0;
    CursorFrame = 0;
}

void ZelkW5SvGuides::Tip::Tick()
{
    if (Deadline >= 0 && Engine::Time::Unscaled() > Deadline)
        Set(false);
    if (Shown() && BesideStick)
        PointAtStick();
    if (!Shown() || !Cursor)
        return;
    // Counts in sixtieths of a second and may pass several frames at once. With frames of 10 each,
    // 8 left over and a quarter of a second gone, 8 + 15 = 23 becomes 13 and then 3, two frames
    // further on. The time of the current frame is taken off before the index moves.
    for (Jiffies += Engine::Time::UnscaledDelta() * 60; Jiffies >= CursorJiffies[CursorFrame];
         CursorFrame = (CursorFrame + 1) % Frames.size())
        Jiffies -= CursorJiffies[CursorFrame];
    Cursor->SetSprite(Frames[CursorFrame]);
}

// Puts the tip to the right of the stick, level with its middle. Without touch controls the place
// given by Set remains.
void ZelkW5SvGuides::Tip::PointAtStick() const
{
    const Ref<ZelkMobileHud> touch = HudPlaces::Instance ? HudPlaces::Instance->Touch() : nullptr;
    if (!touch)
        return;
    const Box& space = *Window->Parent();
    const Engine::Rect stick = HudParts::RectIn(*HudParts::BoxOf(touch->Stick), space);
    const Vec2 size = HudParts::RectIn(*Window, space).Size();
    // The lower left corner, with y counted upwards: a stick centred at 300 and a tip 56 high give
    // a y of 272.
    Vec2 corner{stick.Right() + HudPlaces::Apart, stick.Center().Y - size.Y / 2};
    if (const auto& team = ZelkW5TeamUi::Instance; team && team->FramesTop()) {
        const Engine::Rect frames = HudParts::RectIn(team->FramesRect(), space);
        const Ref<Box> quests = HudPlaces::Instance->TrackerRect();
        const float above = std::max(corner.Y, frames.Top() + HudPlaces::Apart);
        // The tip goes above the team's frames if it ends below the quest tracker or the tracker
        // isn't seen; otherwise it goes to the right of the frames at the stick's height.
        const bool hasRoom = !HudParts::IsSeen(quests) || above + size.Y < HudParts::RectIn(*quests, space).Y;
        corner = hasRoom ? Vec2{corner.X, above} : Vec2{frames.Right() + HudPlaces::Apart, corner.Y};
    }
    // The window hangs by the middle of its lower edge from the bottom centre of its parent, so
    // half its width is added and the parent's centre and lower edge are taken off.
    Window->SetPosition({corner.X + size.X / 2 - space.Area().Center().X, corner.Y - space.Area().Y});
}

// ---- A shortcut for a new item

int32_t ZelkW5SvGuides::PrepareEmptyPos()
{
    // The first bar is searched to its end before the second, so the result is the lowest free
    // position, or -1 when both are full.
    for (const int32_t bar : {0, SecondBar})
        for (int32_t pos = bar; pos < bar + ZelkSkillBar::Count; pos++)
            if (IsFree(pos))
                return pos;
    return -1;
}

// The first bar's names come from the game's texts, the second bar's are counted: 100 gives F1 and
// 111 gives F12. Any other position, -1 included, gives an empty name.
std::string ZelkW5SvGuides::KeyName(int32_t pos)
{
    if (pos >= 0 && pos < std::ssize(KeyNames))
        return ZelkNoticeOut::T(Game::ZelkTexts::IdOf(KeyNames[size_t(pos)]));
    return pos >= SecondBar && pos < SecondBar + std::ssize(KeyNames) ? Base::Format("F{0}", pos - SecondBar + 1) : "";
}

// Offers a place on the bars for an item that is flagged for shortcuts and has an icon; other
// items show nothing. A later item replaces the one on offer.
void ZelkW5SvGuides::OnShortcutItem(uint32_t itemId)
{
    const Items::ZelkItemDef* const def = Items::ZelkItemDb::Get(itemId);
    if (!def || !(def->DealFlags & Items::ItemDealFlags::Shortcut))
        return;
    const auto icon = Items::ZelkItemDb::Icon(int32_t(itemId));
    if (!icon)
        return;
    _tipItem = int32_t(itemId);
    _tipPos = PrepareEmptyPos();
    _icon->SetSprite(icon);
    _icon->SetEnabled(true);
    _key->SetText(KeyName(_tipPos));
    // A full bar still shows the tip, with other words and no key. Phones have no keys to name, so
    // they get the number within the bar: 103 % 100 + 1 = 4.
    if (_tipPos < 0)
        _sentence->SetText(ZelkUiText::T("W5.REHBER.BAR_FULL"));
    else if (ZelkMobileHud::Wanted())
        _sentence->SetText(ZelkUiText::T("W5.REHBER.TO_BAR_TOUCH", _tipPos % SecondBar + 1));
    else
        _sentence->SetText(Game::ZelkTexts::Format(ZelkNoticeOut::T(PutToBarText), {KeyName(_tipPos)}));
    Present(ItemTipRect);
}

void ZelkW5SvGuides::ItemTipOk()
{
    ItemTipRect->SetActive(false);
    const auto& bag = Items::ZelkInventory::Instance;
    // The tip may have been open for a while, so the item can have left the bag and the place can
    // be taken by now. A position of -1 ends here too, as IsFree refuses it.
    if (_tipItem < 1 || !bag || !bag->FirstInBag(_tipItem) || !IsFree(_tipPos))
        return;
    // The second bar's answer is passed on as a notice; IsFree has already made sure that the
    // first bar exists for the other branch.
    if (_tipPos >= SecondBar)
        ZelkNotice::Tell("kısayol", ZelkW5SecondBar::Get().Assign(_tipPos - SecondBar, ZelkQuickKind::Item, _tipItem));
    else
        ZelkSkillBar::Instance->Assign(_tipPos, ZelkQuickKind::Item, _tipItem);
}

// ---- First-time tips

void ZelkW5SvGuides::OnFirstTip(const ZelkFirstTip& tip)
{
    // The order decides: "Hide" comes before anything else, then Ex leads to the balloon at the
    // mana bar whatever the type. Of the rest, type 8 points at the control named in Target and
    // the others open the picture window.
    if (tip.Target == "Hide")
        ShowFirstTip(-1);
    else if (tip.Ex)
        Health.Show(ZelkW5HudPlayer::Instance ? ZelkW5HudPlayer::Instance->ManaBarRect() : nullptr, tip.TextId,
                    {.dir = Dir::LeftUp, .hint = ZelkW5GuideBalloon::Hint::BloodBar, .pulse = true});
    else if (tip.Type != ForgeTip)
        ShowFirstTip(tip.Type);
    else
        Forge.Show(PlayerActionButton::Of(tip.Target), tip.TextId, {.dir = Dir::RightDown, .pulse = true});
}

// Types outside 0 to 8 are stored as -1 and hide the window, which is how closing and "Hide" work.
void ZelkW5SvGuides::ShowFirstTip(int32_t type)
{
    FirstTipType = type >= 0 && type <= ForgeTip ? type : -1;
    if (FirstTipType < 0)
        return FirstTipRect->SetActive(false);
    FillPictures(type);
    const uint32_t text = ZelkQuests::FirstTipOf(false, type).TextId;
    // A text number of 0 clears the description, so the words of the tip before don't stay.
    _description->SetText(text == 0 ? Markup() : ZelkW5Wording::Text(text));
    Present(FirstTipRect);
}

Ref<Box> ZelkW5SvGuides::Assistant() const { return PlayerActionButton::Of("BN_ZhuShou"); }

void ZelkW5SvGuides::ShowFirstHelp()
{
    const Ref<Box> button = Assistant();
    if (!FirstHelp.Show(button, FirstHelpText,
                        {.dir = Dir::RightDown, .pulse = true, .fx = ZelkW5GuideBalloon::TipFx::Circle(14, 13, 9, 8, button)}))
        return;
    // Subscribes once for each button object: the same button in a later call is passed over,
    // while a new one in its place gets its own subscription.
    if (const Ref<Button> now = button->Find<Button>(); std::exchange(_assistant, now) != now && now)
        Keep(now->Clicked.Subscribe([] { FirstHelp.Hide(); }));
}

// Looks at the connection in each frame, for the level while in the world and for the clearing of
// the tips outside it.
void ZelkW5SvGuides::WatchLevel()
{
    const Ref<ZelkGameClient> client = _ui ? _ui->client : nullptr;
    const NetPhase phase = client ? client->Phase : NetPhase::Idle;
    if (phase == NetPhase::InWorld) {
        // A test source outranks the real level. Levels below 1, as before the combat data is
        // there, are not reported.
        if (const int32_t level = TestLevelSource ? TestLevelSource() : client->combat ? client->combat->Level : 0; level >= 1)
            OnLevel(level);
    }
    // Phases that are neither listed here nor InWorld leave tips and level as they are. The
    // exchange sets the level to -1, so the clearing happens once and not in each frame outside.
    for (const NetPhase outside : {NetPhase::Idle, NetPhase::CharSelect, NetPhase::Leaving, NetPhase::Closed, NetPhase::Failed})
        if (phase == outside && std::exchange(_lastLevel, -1) >= 0) {    // the next character has nothing to do with them
            _move.Set(false);
            _attack.Set(false);
            ShowFirstTip(-1);
            ItemTipRect->SetActive(false);
        }
}

void ZelkW5SvGuides::OnLevel(int32_t level)
{
    // Reacts to the change and not to the level itself. As the stored level is -1 after leaving,
    // entering the world at FirstHelpLevel shows the help too.
    if (std::exchange(_lastLevel, level) != level && level == FirstHelpLevel)
        ShowFirstHelp();
}

// ---- What is seen

bool ZelkW5SvGuides::ItemTipShown() const { return IsShown(ItemTipRect); }
bool ZelkW5SvGuides::FirstTipShown() const { return IsShown(FirstTipRect); }
// These readers give an empty text while their window is hidden, although the labels still hold
// the last words.
std::string ZelkW5SvGuides::ItemTipText() const { return ItemTipShown() ? _sentence->Text() : ""; }
std::string ZelkW5SvGuides::ItemTipKey() const { return ItemTipShown() ? _key->Text() : ""; }
std::string ZelkW5SvGuides::FirstTipText() const { return FirstTipShown() ? _description->Text() : ""; }

std::string ZelkW5SvGuides::ItemTipIconInfo() const
{
    if (!_icon)
        return "simge yok";
    const Vec2 size = _icon->Box().Size();
    return Base::Format("{0} etkin {1} aktif {2} boy {3} renk {4}", _icon->Sprite() ? _icon->Sprite()->Name : "null",
                        _icon->Enabled(), _icon->MyNode().Active(), Base::Format("({0}, {1})", size.X, size.Y),
                        Markup::Hex(_icon->Color()));
}

// Writes what a window holds as one line, texts first and picture names after the bar, such as
// "a=x,b=y | p,q".
std::string ZelkW5SvGuides::W5View(const Ref<Box>& rect)
{
    if (!rect)
        return "";
    std::vector<std::string> texts, pictures;
    // Leaves out the labels that are filled while running, and those inside buttons, since the
    // next loop lists the buttons with their words.
    for (const Ref<Label>& label : rect->MyNode().All<Label>(true))
        if (const std::string& name = label->MyNode().Name; !label->Text().empty() && name != "LABEL_2" && name != "LABEL_DESC"
                                                            && name != "Tus" && !label->MyNode().FindAbove<Button>())
            texts.push_back(name + "=" + label->Text());
    for (const Ref<ZelkW5Button>& button : rect->MyNode().All<ZelkW5Button>(true))
        texts.push_back(button->MyNode().Name + "=" + (button->label ? ZelkW5Ui::Up(button->label->Text()) : ""));
    for (const Ref<Image>& image : rect->MyNode().All<Image>(true)) {
        const auto& sprite = image->Sprite();
        // A picture used several times is named once, and switched-off images are skipped.
        if (!image->Enabled() || !sprite || !sprite->Texture || std::count(pictures.begin(), pictures.end(), sprite->Name) > 0)
            continue;
        if (const std::string& sheet = sprite->Texture->Name; sheet == "attack_pic" || sheet.starts_with("ui_"))
            pictures.push_back(sprite->Name);
    }
    return Base::Join(texts, ",") + " | " + Base::Join(pictures, ",");
}

}
