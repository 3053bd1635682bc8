/*
 * Reminds the player of activities that start now, with icons above the world and a popup behind
 * each. TakeDay fills _pending with the rest of today's rows, Remind takes out those whose minute
 * has come, and AddTip makes their icons. A click turns an icon into the popup, whose join button
 * leads through ClickJoin's checks and a question about the price to Teleport. Update drives all
 * this only while the player is in the world. The hooks, where set, stand in for clock, level,
 * scene and transport.
 */
#include "UI/Activity/ZelkW5ActivityTipUi.h"

#include "Base/DateTime.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkActivity.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/InGame.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::UI {

using Activity::ActivityRow;
using Systems::ZelkSystems;
using ZelkW5Pieces::Caption;
using ZelkW5Ui::TL;
using Tip = ZelkW5ActivityTipUi::Tip;

namespace {

const UiPart activityTipPart = OnOwnRoot<ZelkW5ActivityTipUi>("W5EtkinlikIpucu");

constexpr int32_t JoinType = 3, IconEffect = 12065;
constexpr uint32_t TipLevelHighText = 1143, TipLevelLowText = 1144, TipPriceText = 1145, TipPrisonText = 1187;
constexpr float TextWidth = 277;

std::map<int32_t, Tip> LoadTips()
{
    std::map<int32_t, Tip> tips;
    const auto table = Game::ZelkClientData::Table("SpecialTipInfo");
    for (int32_t row = 0; table && row < table->RowCount(); row++) {
        int32_t column = 0;
        // Each call reads the next column, so the order of the calls is the table's layout. The
        // braces of Tip below matter: they evaluate their elements from left to right, which the
        // arguments of a function call don't promise.
        const auto next = [&] { return table->GetInt(row, column++, -1); };
        Tip tip{next(), next(), next(), next(), next(), next(), next(), next(), next(), {}, 0, 0, 0};
        std::ranges::generate(tip.Texts, next);
        for (int32_t* place : {&tip.Scene, &tip.X, &tip.Z})
            *place = next();
        // Of two rows with the same id the later one wins.
        tips.insert_or_assign(tip.Id, tip);
    }
    return tips;
}

Markup ContentOf(const Tip& tip)    // nothing is counted here, so the second line is never shown
{
    std::vector<std::string> lines;
    // A text id of -1 means no line. With type 1 the mark &001 would hold a count, and 0 is put in
    // its place.
    if (const std::string first = ZelkW5Wording::Raw(tip.Text1); tip.Text1 != -1)
        lines.push_back(tip.Text1Type == 1 ? Base::Replace(first, "&001", "0") : first);
    for (const int32_t text : tip.Texts)
        if (text != -1)
            lines.push_back(ZelkW5Wording::Raw(text));
    const std::string all = Base::Join(lines, "\n");
    // Strips empty lines from the end only. When nothing but line breaks is left, find_last_not_of
    // gives npos, and npos + 1 wraps to 0, so the result is empty.
    return Game::ZelkTexts::Format(all.substr(0, all.find_last_not_of('\n') + 1));
}

void GoldWord(const Ref<Box>& box, const char* key)
{
    // These places are narrow, so a longer word may shrink down to size 7.
    Caption(box, ZelkUiText::T(key), {.size = 11, .color = ZelkW5Ui::Th().gold, .align = Align::Center})
        ->SetAutoSize(7, ZelkW5Mobil::Grown(11));
}

// The same form as a row's StartTime: 9:05 is 905. Such values can be compared but not subtracted,
// as 959 is followed by 1000.
int32_t ClockValue(Base::DateTime time) { return time.Hour() * 100 + time.Minute(); }

}

ZelkW5ActivityTipUi::ZelkW5ActivityTipUi()
    : _systems(&ZelkSystems::Modules, [this](Systems::ZelkSystemSet& systems) {
          return systems.Link.OtherCharacter.Subscribe([this] {
              while (!Icons.empty())
                  Remove(Ref<Box>(Icons.back().rect));
          });
      })
{}

// Null for an unknown id. Icons and popup keep copies of the tip, not this pointer into the cached
// table.
const Tip* ZelkW5ActivityTipUi::TipOf(int32_t id)
{
    static Game::ZelkClientData::Cached<std::map<int32_t, Tip>> tips(&LoadTips);
    return tips->contains(id) ? &tips->at(id) : nullptr;
}

Base::DateTime ZelkW5ActivityTipUi::Now() { return NowHook ? NowHook() : Game::ZelkServerClock::CorrectedNow(); }
int32_t ZelkW5ActivityTipUi::Level() const
{
    // Without combat data the level is 0, so Remind passes over tips that ask for a higher one.
    return LevelHook ? LevelHook() : Ui->client->combat ? Ui->client->combat->Level : 0;
}
bool ZelkW5ActivityTipUi::PopOpen() const { return PopRect->MyNode().ActiveSelf(); }
bool ZelkW5ActivityTipUi::JoinShown() const { return JoinButton->MyNode().ActiveSelf(); }
std::string ZelkW5ActivityTipUi::PopText() const { return _text->Text(); }
size_t ZelkW5ActivityTipUi::PopExpStars() const { return _stars[0]->MyNode().ChildCount(); }

int32_t ZelkW5ActivityTipUi::PopOriginalPictures() const
{
    return int32_t(std::ranges::count_if(PopRect->MyNode().All<Image>(true), [](const Ref<Image>& image) {
        // Stars are left out, since their number depends on the activity shown.
        return image->Sprite() && image->Sprite()->Name.starts_with("ET_") && !image->Sprite()->Name.starts_with("ET_Star");
    }));
}

std::vector<Ref<Box>> ZelkW5ActivityTipUi::HitRects() const
{
    std::vector<Ref<Box>> rects;
    // Each icon counts by itself; the layer that holds them spans the screen and must not catch
    // clicks meant for the world.
    for (const Icon& icon : Icons)
        rects.push_back(icon.rect);
    if (PopOpen())
        rects.push_back(PopRect);
    return rects;
}

// ---- where things stand

void ZelkW5ActivityTipUi::Build()
{
    // Only the icons live in this layer and stay below windows. The popup hangs on Scaled itself,
    // and ShowPopup brings it to the front.
    _layer = ZelkW5Ui::Stretch("Simgeler", Scaled);
    ZelkW5OnWorld::KeepBelowWindows(_layer);
    BuildPopup();
    KeepDressed();
    // PressEsc reports whether it closed anything, and OpenedAt tells when the popup was last
    // opened.
    ZelkW5EscOrder::TipWin.Set(this, [this] { return PopOpen(); }, [this] { return PressEsc(); }, [this] { return OpenedAt; });
    Activity::ZelkActivity::SpecialTip.Subscribe<&ZelkW5ActivityTipUi::OnSpecialTip>(this);
    Base::Log::Info("[W5-ETKINLIK-IPUCU] kuruldu");
}

void ZelkW5ActivityTipUi::BuildPopup()
{
    PopRect = ZelkW5ActivityUi::DraggablePanel(Scaled, "W5EtkinlikIpucu_Pencere", {311, 473});
    ZelkW5Ui::Header(PopRect, ZelkUiText::T("W5.ET.TIP_TITLE"))->MyNode().Name = "ET:ET_TipFrame";
    PopClose = ZelkW5ActivityUi::CloseBtn(PopRect, [this] { PressEsc(); });
    ZelkW5ActivityUi::Inset(PopRect, "IcerikZemin", 10, 47, 291, 243);
    Ref<Engine::Ui::ScrollView> scroll;
    _content = ZelkW5Ui::ScrollView(TL("content", PopRect, 16, 52, 285, 234), scroll, 16, /*fromTop*/ true);
    _text = Caption(ZelkW5Ui::Stretch("Metin", _content), "", {.size = 12.5f, .align = Align::TopLeft, .wraps = true});
    ZelkW5Ui::Img(TL("pic_line", PopRect, 18, 293, 275, 1), ZelkW5Ui::Th().line.WithAlpha(0.9f));

    // The box has the place's 23 by 145 swapped round and sits at its centre, so after the quarter
    // turn it fills the place exactly and the word runs up the side.
    const Ref<Box> upright =
        ZelkW5Ui::R("ET:ET_TipAward", TL("pic_jiangli", PopRect, 10, 296, 23, 145), {0.5f, 0.5f}, {}, {145, 23});
    upright->Turn(-90);
    GoldWord(upright, "W5.ET.TIP_AWARDS");
    GoldWord(ZelkW5Ui::Stretch("ET:ET_TipGold", TL("pic_jinqian", PopRect, 41, 311, 40, 17)), "W5.ET.TIP_GOLD");
    GoldWord(ZelkW5Ui::Stretch("ET:ET_TipTP", TL("pic_tongbao", PopRect, 172, 311, 40, 17)), "W5.ET.TIP_TP");
    // ShowPopup fills these by index, so their order must stay.
    _stars = {ZelkW5ActivityUi::StarRow(PopRect, "pic_jinqian_star", 0, 83, 310),
              ZelkW5ActivityUi::StarRow(PopRect, "pic_tongbao_star", 1, 212, 310)};
    _awards.Build(PopRect, {37, 342}, 6, 0, ZelkW5Tooltip::Of(Scaled));

    const auto join = ZelkW5Button::Create(
        PopRect, "bn_Activity", ZelkUiText::T("W5.ET.TIP_JOIN"), ZelkW5Button::Kind::Primary, [this] { ClickJoin(); }, 77, 25);
    ZelkW5Ui::Place(join->Rect(), {0, 1}, {1, 1}, {299, -435});
    join->label->MyNode().Name = "ET:ET_TipJoin";
    JoinButton = join->button;
}

void ZelkW5ActivityTipUi::Place()
{
    constexpr float step = 60, height = 203.125f;
    // One icon more moves the whole row left by half a step. At a width of 1000, two icons stand
    // at 450 and 510.
    const float left = Scaled->Width() / 2 - step / 2 * float(Icons.size()) + 10;
    for (size_t i = 0; i < Icons.size(); i++)
        Icons[i].rect->SetPosition({left + step * float(i), height});
}

// ---- the reminders

void ZelkW5ActivityTipUi::Update()
{
    // A set NowHook counts as being in the world, so the reminders can run without a connection.
    const bool inWorld =
        Ui
        && (NowHook
            || (ZelkSystems::Instance && ZelkSystems::Instance->Set && Systems::InGame(ZelkSystems::Instance->Set->Link)));
    _systems.Now();
    // The exchange stands first so that it happens on every pass. Rebuild then runs only on the
    // step into the world, not on each pass within it.
    if (!std::exchange(_wasInWorld, inWorld) && inWorld)
        Rebuild();
    if (!inWorld)
        return Engine::Rest();
    Tick();
    const double now = Engine::Time::Unscaled();
    // Goes backwards, because Remove takes elements out of Icons on the way.
    for (size_t i = Icons.size(); i-- > 0;) {
        const Icon& icon = Icons[i];
        // The remainder is taken in double before the cast, so the angle stays exact however long
        // the client runs. At 5 the product is -450, which becomes -90.
        icon.ring->Box().Turn(float(std::fmod(now * -90, 360.0f)));
        // A TimeType below 1 sets no end: such an icon stays until it is clicked or another
        // character comes in. The reference is copied because Remove erases the element it belongs
        // to.
        if (icon.tip.TimeType >= 1 && now >= icon.born + TimeScale * float(icon.tip.TimeType))
            Remove(Ref<Box>(icon.rect));
    }
    // Done on each pass, as the row is centred on the width that Scaled has now.
    Place();
    // While icons are up the rings have to keep turning, so there is no rest then.
    if (Icons.empty())
        Engine::Rest();
}

void ZelkW5ActivityTipUi::TakeDay()
{
    _season = ZelkW5ActivityServerTimes::Info();
    _day = Now().Day();
    _pending = ZelkW5ActivityServerTimes::RowsOn(Now());
    // Rows of the current minute stay, as Remind still has to see them. RowsOn also returns what
    // runs since yesterday, and that must not remind again today.
    std::erase_if(_pending,
                  [now = Now()](const ActivityRow& row) { return row.StartTime < ClockValue(now) || !row.OpenOn(now); });
}

void ZelkW5ActivityTipUi::Rebuild()
{
    TakeDay();
    // On entering the world or after a change of season, what starts in this very minute is
    // dropped and gets no icon.
    std::erase_if(_pending, [now = ClockValue(Now())](const ActivityRow& row) { return row.StartTime == now; });
}

void ZelkW5ActivityTipUi::Tick()
{
    // Both cases come before Remind, so an activity that starts at midnight is already in the new
    // list when its minute is looked at.
    if (_day != Now().Day() || ClockValue(Now()) < _lastMinute)    // the server's clock is known only after a while
        TakeDay();
    Remind();
    // Comes after Remind, since Rebuild drops the rows of the current minute. A new calendar is
    // noticed by its pointer, which TakeDay stores.
    if (_season != ZelkW5ActivityServerTimes::Info())
        Rebuild();
}

void ZelkW5ActivityTipUi::Remind()
{
    const int32_t minute = ClockValue(Now());
    // Lets only the first pass of each minute through.
    if (std::exchange(_lastMinute, minute) == minute)
        return;
    for (size_t i = _pending.size(); i-- > 0;) {
        // A copy, because the row is erased from _pending before its ids are used.
        const ActivityRow row = _pending[i];
        if (row.StartTime != minute)
            continue;
        _pending.erase(_pending.begin() + ptrdiff_t(i));
        // The row is gone from _pending by now, so a player who reaches the level later the same
        // day isn't reminded of it. The upper limit isn't tested until ClickJoin.
        if (row.TipId != -1 && Level() >= row.MinLevel)
            AddTip(row.TipId, row.Id);
    }
}

void ZelkW5ActivityTipUi::AddTip(int32_t tipId, int32_t activityId)
{
    const Tip* const tip = TipOf(tipId);
    // With MaxIcons up, a further tip is dropped and not queued.
    if (!tip || Icons.size() >= MaxIcons)
        return;
    const auto* const table = Activity::ZelkActivity::Table();
    // A season's row can carry an id that the table doesn't have, so the limits are looked up
    // under the row it was made from.
    if (const ActivityRow* const row = table ? table->Find(ZelkW5ActivityServerTimes::SourceOf(activityId)) : nullptr;
        row && row->MinLevel != -1 && row->MaxLevel != -1)
        _levels = {row->MinLevel, row->MaxLevel};
    const auto picture = Items::ZelkItemDb::IconById(tip->Icon);
    // Without its picture a tip gets no icon at all, only a line in the log.
    if (!picture)
        return Base::Log::Info("[W5-ETKINLIK-IPUCU] ipucu {0} (etkinlik {1}): simge {2} kütüphanede yok — atlandı", tipId,
                               activityId, tip->Icon);

    const Ref<Box> host = ZelkW5Ui::BL(Base::Format("Ipucu_{0}", tipId), _layer, 0, 0, 50, 50);
    const Ref<Image> ring =
        ZelkW5Ui::Img(ZelkW5Ui::Stretch("Halka", host), ZelkW5Ui::Ring(80), ZelkW5Ui::Th().goldHi.WithAlpha(0.8f));
    const Ref<Image> pic = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Resim", host, 5, 5, 5, 5), picture);
    pic->SetKeepsAspect(true);
    const Icon icon{*tip,
                    activityId,
                    Engine::Time::Unscaled(),
                    host,
                    pic,
                    ring,
                    ZelkW5UiHox::Create(IconEffect, host, SpecialTipFx, 11, 9, 1.05f, 1.11f, /*circle*/ false, /*repeat*/ true)};
    // The plain ring stands in only where the effect couldn't be created.
    ring->SetEnabled(!icon.fx);
    MakeClickable(&pic->Box(), [this, icon] { ClickIcon(icon); });
    // Takes the text's id by value, so the tooltip doesn't depend on the tip pointer.
    ZelkW5TipOn::Add(&pic->Box(), ZelkW5Tooltip::Of(Scaled), [text = tip->Tooltip] { return ZelkW5Wording::Text(text).Shown(); });
    Icons.push_back(icon);
    Place();
}

void ZelkW5ActivityTipUi::Remove(const Ref<Box>& icon)
{
    // The argument must not refer into Icons itself: this line destroys or overwrites that
    // element, and the next one still needs the box. Callers pass a copy.
    std::erase_if(Icons, [&](const Icon& each) { return each.rect == icon; });
    icon->MyNode().Dismiss();
    Place();
}

// ---- the popup

void ZelkW5ActivityTipUi::ClickIcon(Icon icon)
{
    // Closes the popup of an earlier tip first. The icon came in by value, which matters at the
    // end: Remove dismisses the node whose click handler holds the original.
    PressEsc();
    ShowPopup(icon.tip, icon.activity);
    Remove(icon.rect);
}

void ZelkW5ActivityTipUi::ShowPopup(const Tip& tip, int32_t activityId)
{
    PopTip = tip;
    PopActivity = activityId;
    _text->SetText(ContentOf(tip));
    // Measured only after the text is set, at the fixed width the label wraps to. Rounding up and
    // adding 2 keeps the last line from being cut.
    _content->SetHeight(std::ceil(_text->PreferredHeight(TextWidth)) + 2);
    const ZelkW5ActivityUi::Extra extra = ZelkW5ActivityUi::ExtraOrSource(activityId);
    ZelkW5ActivityUi::Stars(_stars[0], extra.MoneyStar);
    ZelkW5ActivityUi::Stars(_stars[1], extra.ExpStar);
    _awards.Show(extra.Awards);
    JoinButton->MyNode().SetActive(tip.Type == JoinType);
    // The panel can be dragged, so each opening puts it back to its starting place.
    PopRect->SetPosition({});
    PopRect->SetActive(true);
    ZelkW5Front::ToTop(&PopRect->MyNode());
    OpenedAt = Engine::Time::Unscaled();
}

bool ZelkW5ActivityTipUi::PressEsc()
{
    // Read before hiding, so the result says whether there was anything to close. Other callers
    // use this simply to close the popup and ignore the result.
    const bool open = PopOpen();
    PopRect->SetActive(false);
    return open;
}

void ZelkW5ActivityTipUi::ClickJoin()
{
    if (!PopTip)
        return;
    // The prison is tested before the level, and its message leaves the popup open.
    if ((SceneHook ? SceneHook() : Ui->client->SceneId) == PrisonScene) {
        ZelkW5Modal::Show(Scaled, {.message = ZelkW5Wording::Text(TipPrisonText)});
    } else if (_levels && (Level() < _levels->first || Level() > _levels->second)) {
        const bool low = Level() < _levels->first;
        const uint32_t text = low ? TipLevelLowText : TipLevelHighText;
        const int32_t limit = low ? _levels->first : _levels->second;
        LastWarning = ZelkW5Wording::Filled(text, {limit}).Source();
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "etkinlik", text, "ET.78", {limit});
        PressEsc();
    } else {
        const std::string price(Base::Trim(ZelkNoticeOut::MoneyJyt(Talvor::ZelkTalvorSeason::TeleportPrice(CarryPrice))));
        // The question keeps its own copy of the tip, because a click on another icon can change
        // PopTip before it is answered.
        ZelkW5Modal::Show(Scaled, ZelkW5Modal::YesOrNo(ZelkW5Wording::Filled(TipPriceText, {price}),
                                                       ZelkW5Modal::OrCancel("W5.ASK.TELEPORT"),
                                                       [this, tip = *PopTip] { Teleport(tip); }));
    }
}

void ZelkW5ActivityTipUi::Teleport(const Tip& tip)
{
    if (TransportHook)
        TransportHook(tip.Scene, tip.X, tip.Z);
    else if (ZelkSystems::Instance && ZelkSystems::Instance->AutoPath())
        ZelkSystems::Instance->AutoPath()->ActivityTransport(tip.Scene, tip.X, tip.Z);
    // The popup closes even when there was neither a hook nor an auto path to carry the player.
    PressEsc();
}

}
