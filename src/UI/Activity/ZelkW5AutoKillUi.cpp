#include "UI/Activity/ZelkW5AutoKillUi.h"

#include "Base/Numbers.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillDef.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkW5SkillWin.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5GuideUser.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5PressedBeside.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::UI {

using AutoKill::ZelkAutoKill;
using Balloon = ZelkW5GuideBalloon;
namespace Keys = Settings::ZelkKeyBindings;

namespace {

const UiPart autoKillPart = OnOwnRoot<ZelkW5AutoKillUi>("W5OtoAv");

const PlayerAction huntSettingsAction(
    {.Place = 240, .Menu = ActionMenu::Extra, .Name = "BN_gua", .Text = "W5.TIP.AUTO", .Do = [](ZelkGameUi& ui) {
         if (ZelkW5AutoKillUi::Instance)
             ZelkW5AutoKillUi::Instance->Toggle();
         else if (ui.AutoKill)
             ui.AutoKill->ToggleSettings();
     }});
const PlayerAction
    huntAction({.Place = 230, .Key = "AutoKill1", .Listed = KeyHeading::Windows, .GameText = 3510, .Do = [](ZelkGameUi&) {
                    if (ZelkW5AutoKillUi::Instance)
                        ZelkW5AutoKillUi::Instance->ToggleHunt();
                }});

constexpr ZelkW5GuideUser RadarStep{ZelkW5AutoKillUi::GuideRadar}, SaveStep{ZelkW5AutoKillUi::GuideSave},
    StartStep{ZelkW5AutoKillUi::GuideStart};
constexpr uint32_t RadarGuideText = 66448, SaveGuideText = 66449, StartGuideText = 66450;

void PointAt(const ZelkW5GuideUser& step, const Ref<Box>& button, uint32_t text)
{
    if (!step.Shown())
        step.Show(button, text,
                  {.dir = Balloon::Dir::LeftDown,
                   .hint = Balloon::Hint::LeftClick,
                   .pulse = true,
                   .fx = Balloon::TipFx::Fitted(ZelkW5GuideUser::RectFx, button, 0, 10, 8)});
}

int32_t Interval(int64_t seconds) { return int32_t(std::clamp<int64_t>(seconds, 1, 9999)); }
bool IsDead(const Ref<ZelkGameUi>& ui) { return ui && ui->client && ui->client->combat && ui->client->combat->Dead(); }
const Skills::ZelkSkillSlot* SkillOf(int32_t slot)
{
    return Skills::ZelkSkills::Instance ? Skills::ZelkSkills::Instance->Slot(slot) : nullptr;
}

}

ZelkW5AutoKillUi::ZelkW5AutoKillUi()
    : _guide(&ZelkAutoKill::Current, [this](ZelkAutoKill& hunt) { return hunt.GuideTip.Subscribe([this] { ShowRadarGuide(); }); })
{}

void ZelkW5AutoKillUi::Build()
{
    BuildWindow(Scaled);
    _win->CloseRequest = [this] { Close(); };
    _win->escCloses = true;
    ZelkW5Esc::Register(this, ZelkW5Esc::Popup, [this] { return DropOpen(); }, [this] { return HideDrop(), true; });
    KeepDressed();
}

ZelkW5AutoKillUi::AutoKillSetInfo ZelkW5AutoKillUi::Default()
{
    AutoKillSetInfo settings;
    for (const int32_t bit : {PisMoney, PisEquip, PisGem, PisAll, PisMedic, PisOther, PisUpdate, PisMid, PisSmart, PisParty,
                              PisRevive, PisRepair, PisExp})
        settings.Set(bit, true);
    return settings;
}

bool ZelkW5AutoKillUi::IsOpen() const { return _win->IsShown(); }
Ref<Box> ZelkW5AutoKillUi::Rect() const { return _win->Rect(); }
std::string ZelkW5AutoKillUi::StartLabel() const { return _start->label->Text(); }
bool ZelkW5AutoKillUi::DropOpen() const { return _drop->MyNode().ActiveSelf(); }
void ZelkW5AutoKillUi::HideDrop() { _drop->SetActive(false); }
void ZelkW5AutoKillUi::TestScroll(float v) { _scroll->SetVerticalPosition(v); }

bool ZelkW5AutoKillUi::Running() const
{
    const ZelkAutoKill* const hunt = ZelkAutoKill::Current();
    return (hunt && (hunt->Running || hunt->Pending)) || (Ui->AutoKill && Ui->AutoKill->LoopActive);
}

std::vector<Ref<Box>> ZelkW5AutoKillUi::HitPanels() const
{
    if (!IsOpen())
        return {};
    return DropOpen() ? std::vector{Rect(), _drop} : std::vector{Rect()};
}

void ZelkW5AutoKillUi::Update()
{
    _guide.Now();
    if (!IsOpen())
        return Engine::Rest();
    _content->Get<Group>()->SetInteractable(!IsDead(Ui));
    ShowRunning();    // the server may end it
    HideDropOnPress();
}

void ZelkW5AutoKillUi::HideDropOnPress()
{
    if (DropOpen() && PressedBeside({_drop, _lists[_dropOwner]->Box().Parent()}))
        HideDrop();
}

// ---- opening and closing

void ZelkW5AutoKillUi::Toggle()
{
    if (IsOpen())
        return Close();
    if (IsDead(Ui))
        return;
    Load();
    ShowRunning();
    _win->Open();
    RadarStep.Hide();
    if (GuideStep == 1) {
        PointAt(SaveStep, _save->Rect(), SaveGuideText);
        GuideStep = 2;
    }
}

void ZelkW5AutoKillUi::Close()
{
    HideDrop();
    if (!IsOpen())
        return;
    _win->Close();
    Balloon::Hide();
}

void ZelkW5AutoKillUi::ShowRadarGuide()
{
    const Ref<Box> button = PlayerActionButton::Of("BN_gua");
    if (RadarStep.Show(button, RadarGuideText, {.pulse = true, .fx = Balloon::TipFx::Circle(14, 16, 9, 8, button)}))
        GuideStep = 1;
}

// ---- editing

void ZelkW5AutoKillUi::Load()
{
    const ZelkAutoKill* const hunt = ZelkAutoKill::Current();
    _edit = hunt && hunt->SettingsIsSet() ? hunt->EditableSettings() : Default();
    for (uint8_t& level : _edit.StarLv)
        level = std::min<uint8_t>(level, 2);
    for (size_t i = 0; i < SkillSlots; i++)
        _intervals[i]->SetText(std::to_string(Interval(_edit.SkillInterval[i])));
    Refresh();
}

ZelkW5AutoKillUi::AutoKillSetInfo ZelkW5AutoKillUi::Collect() const
{
    const ZelkAutoKill* const hunt = ZelkAutoKill::Current();
    AutoKillSetInfo settings = hunt && hunt->SettingsLoaded() ? hunt->EditableSettings() : Default();
    settings.PickFlags = _edit.PickFlags;
    settings.StarLv = _edit.StarLv;
    for (size_t i = 0; i < SkillSlots; i++) {
        settings.SkillPos[i] = _edit.SkillPos[i];
        settings.SkillInterval[i] = Interval(_intervals[i]->Number());
    }
    return settings;
}

bool ZelkW5AutoKillUi::Dirty() const
{
    const ZelkAutoKill* const hunt = ZelkAutoKill::Current();
    return !hunt || !hunt->SettingsIsSet() || Collect() != *hunt->Settings;
}

void ZelkW5AutoKillUi::ClickCheck(int32_t bit)
{
    const bool isRange = bit == PisShort || bit == PisMid || bit == PisLong;
    if (IsDead(Ui))
        return;
    if (isRange)
        for (const int32_t range : {PisShort, PisMid, PisLong})
            _edit.Set(range, false);
    SetFlag(bit, !_edit.Has(bit));
}

void ZelkW5AutoKillUi::SetFlag(int32_t bit, bool on)
{
    _edit.Set(bit, on);
    for (const int32_t basic : BasicPick) {
        if (bit == PisAll && on)
            _edit.Set(basic, true);
        else if (bit == basic && !on)
            _edit.Set(PisAll, false);
    }
    Refresh();
}

void ZelkW5AutoKillUi::TestStar(size_t i, int32_t v)
{
    _edit.StarLv.at(i) = uint8_t(v);
    Refresh();
}

void ZelkW5AutoKillUi::PutSkill(int32_t position, int32_t slot)
{
    using Def = Skills::ZelkSkillDef;
    constexpr uint32_t usable =
        Def::CapClick | Def::CapGround | Def::CapGroundStand | Def::CapEnemyPlayer | Def::CapEnemyMonster | Def::CapFriendPlayer;
    if (const auto* const skill = SkillOf(slot);
        slot == AutoKillSetInfo::NoSkill || (skill && skill->Learned() && skill->Def->caps & usable))
        Place(position, slot);
}

/// A phone has no room for both windows: the skills open above this one, and step back while a finger draws one to its place.
void ZelkW5AutoKillUi::OfferSkills() const
{
    if (!Ui || !Ui->Skills)
        return;
    Ui->Skills->ShowWin(true);
    if (const auto* seen = ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Find<ZelkW5SkillWin>() : nullptr)
        seen->Win->BringToFront();    // it may be open already, and covered
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Floating, "otoav", ZelkUiText::T("W5.AK.DRAW_SKILL"), "W5.AK.DRAW_SKILL");
}

void ZelkW5AutoKillUi::Place(int32_t position, int32_t slot)
{
    if (position < 0 || position >= int32_t(SkillSlots))
        return;
    for (size_t i = 0; i < SkillSlots; i++)
        if (slot != AutoKillSetInfo::NoSkill && SkillAt(i) == slot) {
            _edit.SkillPos[i] = AutoKillSetInfo::NoSkill;
            _intervals[i]->SetText("1");
        }
    const auto* const level = SkillOf(slot) ? SkillOf(slot)->Current() : nullptr;
    _edit.SkillPos[position] = uint8_t(slot);
    _intervals[position]->SetText(
        std::to_string(level && std::isfinite(level->cooldown) ? Interval(Base::ToLong(std::ceil(level->cooldown))) : 1));
    Refresh();
}

// ---- saving and starting

bool ZelkW5AutoKillUi::Save()
{
    return ZelkAutoKill::Current() && Dirty() && !ZelkNotice::Log("oto av", ZelkAutoKill::Current()->SaveSettings(Collect()));
}

void ZelkW5AutoKillUi::ClickSave()
{
    Save();
    SaveStep.Hide();
    if (GuideStep != 2)    // a guide that has only begun goes on at the next opening
        return;
    PointAt(StartStep, _start->Rect(), StartGuideText);
    GuideStep = 0;
}

void ZelkW5AutoKillUi::StartStop()
{
    if (const ZelkAutoKill* const hunt = ZelkAutoKill::Current(); !Running() || (hunt && hunt->Pending))
        Save();
    ToggleHunt();
    ShowRunning();
}

void ZelkW5AutoKillUi::ToggleHunt()
{
    StartStep.Hide();
    if (Ui->AutoKill)
        Ui->AutoKill->Toggle();
}

void ZelkW5AutoKillUi::ShowRunning() { _start->label->SetText(ZelkUiText::T(Running() ? "W5.AK.STOP" : "W5.AK.START")); }

}
