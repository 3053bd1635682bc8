#include "UI/Character/ZelkW5AchievementUi.h"

#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudSigns.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/PlayerAction.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5GuideUser.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Achievements::ZelkAchievements;
using Base::Format;
using ZelkW5Ui::Th;

namespace {

constexpr int32_t LockedName = 77063, LockedDescription = 77064, HintText = 77137, GuideTextId = 4177, HintFx = 12065;
constexpr size_t RecentCount = 2;
constexpr ZelkW5GuideUser Guide{ZelkW5AchievementUi::GuideData};

const PlayerAction achievementsAction(
    {.Place = 280, .Menu = ActionMenu::Extra, .Name = "BN_ACHIEVE", .Text = "W5.TIP.ACHIEVE", .Do = [](ZelkGameUi&) {
         if (ZelkW5AchievementUi::Instance)
             ZelkW5AchievementUi::Instance->Toggle();
     }});

}

ZelkW5AchievementUi::ZelkW5AchievementUi()
    : _recentRows([this](size_t) { return MakeRow(_recent); }, [](const RowView& row) { return row.rect; }),
      _rows([this](size_t) { return MakeRow(_list); }, [](const RowView& row) { return row.rect; }),
      _module(ZelkAchievements::Main, [this](ZelkAchievements& module) { return Join(module); })
{}

std::string ZelkW5AchievementUi::Raw(int32_t id) { return id < 0 ? "" : ZelkNoticeOut::T(uint32_t(id)); }
Markup ZelkW5AchievementUi::Tx(int32_t id) { return Game::ZelkTexts::Format(Raw(id)); }

std::vector<Base::Subscription> ZelkW5AchievementUi::Join(ZelkAchievements& module)
{
    _dirty = true;
    return AllOf(module.Changed.Subscribe([this] { _dirty = true; }),
                 module.Fulfilled.Subscribe([this](int32_t) { HintRect->SetActive(true); }),
                 module.GuideRequested.Subscribe([this] {
                     CloseWindow();
                     _guidePending = true;
                     TickGuide();
                 }));
}

void ZelkW5AchievementUi::Update()
{
    _module.Now();
    if (!Ui || !Ui->client || Ui->client->Phase != Net::NetPhase::InWorld) {
        CloseWindow();
        HintRect->SetActive(false);
    }
    TickHint();
    TickGuide();
    if (Open() && _dirty)
        Redraw();
    else if (Open() && Page > 0)
        DrawRowsInSight();
    if (!Open() && !HintShown())
        Engine::Rest();
}

// ---- opening and closing

bool ZelkW5AchievementUi::Open() const { return _win && _win->IsShown(); }

void ZelkW5AchievementUi::OpenWindow()
{
    if (Open())
        return;
    OpenedAt = Engine::Time::Unscaled();
    _guidePending = false;
    Guide.Hide();
    ZelkW5Tooltip::Of(Scaled)->Hide();
    _win->Open();
    ShowPage(0);
}

void ZelkW5AchievementUi::CloseWindow()
{
    if (Open())
        _win->Close();
}

bool ZelkW5AchievementUi::PressEsc()
{
    const bool wasOpen = Open();
    CloseWindow();
    return wasOpen;
}

void ZelkW5AchievementUi::ShowPage(int k)
{
    _tabs->Select(k, false);
    OnPage(_tabs->Selected);
}

void ZelkW5AchievementUi::OnPage(int page)
{
    Page = page;
    _overview->SetActive(page == 0);
    _typePage->SetActive(page > 0);
    _scroll->SetVerticalPosition(1);    // only here: progress that comes in leaves the list where it is
    Redraw();
}

// ---- drawing

void ZelkW5AchievementUi::Redraw()
{
    const ZelkAchievements* const module = _module.Now();
    _dirty = false;
    _listed.clear();
    _inSight.reset();
    if (module && Page == 0)
        return DrawOverview(*module);
    if (module)
        for (const AchievementRow* const row : module->OfType(ZelkAchievements::TabTypes.at(size_t(Page - 1))))
            _listed.push_back(row->Id);
    _list->SetHeight(RowStep * float(_listed.size()));
    DrawRowsInSight();
}

void ZelkW5AchievementUi::DrawOverview(const ZelkAchievements& module)
{
    _points->SetText(std::to_string(module.Points()));
    _rating->SetText(Tx(ZelkAchievements::RatingText(module.Points())));

    const auto show = [this](int32_t type, int32_t done, int32_t all) {
        _bars[type].bar->Set(all < 1 ? 0 : float(done) / float(all));
        _bars[type].count->SetText(Format("{0}/{1}", done, all));
    };
    int32_t allDone = 0, total = 0;
    for (const int32_t type : ZelkAchievements::OverviewTypes) {
        const auto [done, all] = module.Count(type);
        show(type, done, all);
        allDone += done;
        total += all;
    }
    show(AllTypes, allDone, total);

    for (const AchievementRow* const row : module.Recent(RecentCount)) {
        if (!std::ranges::count(ZelkAchievements::TabTypes, row->Type))
            break;
        _listed.push_back(row->Id);
    }
    _recentRows.Show(_listed.size(), [this](RowView& view, size_t i) { DrawRow(view, _listed[i], i); });
}

void ZelkW5AchievementUi::DrawRowsInSight()
{
    constexpr size_t margin = 2;    // the scroll view moves after this
    const size_t top = size_t(std::max(0.0f, _list->Position().Y / RowStep));
    const size_t first = std::min(top - std::min(top, margin), _listed.size());
    const size_t count = std::min(size_t(_typePage->Height() / RowStep) + 2 * margin + 1, _listed.size() - first);
    if (std::exchange(_inSight, std::pair(first, count)) != std::pair(first, count))
        _rows.Show(count, [&](RowView& view, size_t i) { DrawRow(view, _listed[first + i], first + i); });
}

std::pair<Markup, Markup> ZelkW5AchievementUi::Words(const AchievementRow& row) const
{
    const ZelkAchievements& module = *ZelkAchievements::Main();
    if (!module.Unlocked(row))
        return {Tx(LockedName), Tx(LockedDescription)};
    return {Tx(row.NameId), Game::ZelkTexts::Format(module.Description(row))};
}

void ZelkW5AchievementUi::DrawRow(RowView& view, int32_t id, size_t line)
{
    const AchievementRow* const row = ZelkAchievements::Row(id);
    const ZelkAchievements* const module = _module.Now();
    if (!row || !module)
        return view.rect->SetActive(false);

    const bool unlocked = module->Unlocked(*row), done = module->Done(id);
    const auto [name, description] = Words(*row);
    view.rect->MyNode().Name = Format("Basarim_{0}", id);
    view.rect->SetPosition({view.rect->Position().X, -RowStep * float(line)});
    view.ground->SetAlpha(done ? 0.38f : 0.24f);
    view.icon->SetSprite(TypeIcon(unlocked ? row->Type : Locked));
    view.name->SetText(name);
    view.name->SetColor(done ? Th().goldHi : unlocked ? Th().txt : Th().txt3);
    view.description->SetText(description);
    view.description->SetColor(unlocked ? Th().txt2 : Th().txt3);
    view.points->SetSprite(PointPic(row->Point));
    view.points->SetEnabled(bool(view.points->Sprite()));
    view.seal->SetActive(done);
}

void ZelkW5AchievementUi::ScrollTo(int32_t id)
{
    const auto row = std::ranges::find(_listed, id);
    if (Page == 0 || row == _listed.end())
        return;
    const float beyond = _list->Height() - _scroll->Viewport()->Height();
    _scroll->SetVerticalPosition(beyond <= 0 ? 1 : std::clamp(1 - RowStep * float(row - _listed.begin()) / beyond, 0.0f, 1.0f));
    DrawRowsInSight();
}

// ---- the hint and the guide

void ZelkW5AchievementUi::TickHint()
{
    constexpr float fromBottomOnPhones = 188, degreesASecond = 90;
    if (!HintShown()) {
        ZelkW5UiHox::Delete(HintEffect);
        _effectTried = false;
        return;
    }
    HudPlaces::LiftAboveMenu(HintRect, ZelkW5Mobil::On() ? fromBottomOnPhones : HintFromBottom);
    ZelkMobileHud::KeepClear(HintRect, HintFromRight);
    HudSigns::StandApart(HintRect);
    if (!std::exchange(_effectTried, true))
        HintEffect = ZelkW5UiHox::Create(HintFx, HintRect, {30, 27}, 11, 9, 1.05f, 1.11f, false, true);
    _ring->SetActive(!HintEffect);
    if (!HintEffect)
        _ring->Turn(float(-degreesASecond * Engine::Time::Unscaled()));
}

Markup ZelkW5AchievementUi::HintTip() const
{
    const ZelkAchievements* const module = ZelkAchievements::Main();
    if (!module || module->PendingHint.empty())
        return {};
    std::string names;
    for (const int32_t id : module->PendingHint)
        names += "," + (ZelkAchievements::Row(id) ? Raw(ZelkAchievements::Row(id)->NameId) : "");
    return Game::ZelkTexts::Format(Base::Replace(Raw(HintText), "&001", names.substr(1)));
}

void ZelkW5AchievementUi::ClickHint()
{
    if (ZelkAchievements* const module = _module.Now())
        module->PendingHint.clear();
    HintRect->SetActive(false);
    OpenWindow();
}

Ref<Box> ZelkW5AchievementUi::GuideTarget() const
{
    const Ref<Box> button = PlayerActionButton::Of("BN_ACHIEVE");
    return button && button->MyNode().Active() ? button : nullptr;
}

void ZelkW5AchievementUi::TickGuide()
{
    if (const Ref<Box> button = _guidePending && !Guide.Shown() ? GuideTarget() : nullptr)
        Guide.Show(button, GuideTextId, {.pulse = true, .fx = ZelkW5GuideBalloon::TipFx::Circle(14, 16, 9, 8, button)});
}

// ---- what is shown

std::vector<std::string> ZelkW5AchievementUi::RowsText() const
{
    std::vector<std::string> lines;
    const ZelkAchievements* const module = ZelkAchievements::Main();
    if (!module)
        return lines;
    if (Page == 0) {
        for (const int32_t type : ZelkAchievements::OverviewTypes)
            lines.push_back(Format("çubuk {0}: {1}", type, BarText(type)));
        lines.push_back(Format("çubuk {0}: {1}", AllTypes, BarText(AllTypes)));
    }
    for (const int32_t id : _listed)
        if (const AchievementRow* const row = ZelkAchievements::Row(id)) {
            const auto [name, description] = Words(*row);
            const char* const state = module->Done(id) ? "tamam" : module->Unlocked(*row) ? "açık" : "kilitli";
            lines.push_back(Format("{0}|{1}|{2}|{3}|{4}", id, state, name.Shown(), description.Shown(), row->Point));
        }
    return lines;
}

std::string ZelkW5AchievementUi::PointsText() const { return _points->Text(); }
std::string ZelkW5AchievementUi::RatingText() const { return _rating->Text(); }
std::string ZelkW5AchievementUi::BarText(int32_t type) const { return _bars.contains(type) ? _bars.at(type).count->Text() : ""; }
std::vector<std::string> ZelkW5AchievementUi::TabCaptions() const { return _tabs->Labels(); }
Ref<Box> ZelkW5AchievementUi::WindowRect() const { return _win->Rect(); }
bool ZelkW5AchievementUi::HintShown() const { return HintRect && HintRect->MyNode().ActiveSelf(); }
std::string ZelkW5AchievementUi::TipShown() const { return ZelkW5Tooltip::Of(Scaled)->Shown(); }
bool ZelkW5AchievementUi::GuideShown() const { return Guide.Shown(); }
std::string ZelkW5AchievementUi::GuideText() const { return GuideShown() ? ZelkW5GuideBalloon::Current->Text() : ""; }
Ref<Box> ZelkW5AchievementUi::GuideRect() const { return GuideShown() ? ZelkW5GuideBalloon::Current->BoxRect() : nullptr; }

ZelkW5GuideBalloon::Dir ZelkW5AchievementUi::GuideDirection() const
{
    return GuideShown() ? ZelkW5GuideBalloon::Current->Direction() : ZelkW5GuideBalloon::Dir::LeftUp;
}

}
