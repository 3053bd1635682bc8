#include "UI/Hud/ZelkCombatUi.h"

#include <cmath>

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/LevelProgress.h"
#include "UI/Hud/TopCentre.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Game::ZelkCombat;
using Game::ZelkNpc;

// Maps the point by its share of the picture onto the root canvas, then through world space into
// the target. With 1920 pixels from 0 and an area 1280 wide from -640, 960 becomes -640 + 1280 /
// 1920 * 960 = 0. Gives nothing without a canvas or target.
std::optional<Vec2> ZelkCombatUi::ScreenToLocal(const Ref<Canvas>& canvas, const Ref<Engine::Camera>& cam, Vec2 screen,
                                                const Ref<Box>& target)
{
    if (!canvas || !target)
        return {};
    const Ref<Canvas> root = canvas->Root();
    const Engine::Rect pixels = cam ? cam->PixelRect() : root->PixelRect(), area = root->Box().Area();
    // Keeps the divisions below from running on an empty picture.
    if (pixels.Width < 1 || pixels.Height < 1)
        return {};
    const Vec2 point{area.X + area.Width / pixels.Width * (screen.X - pixels.X),
                     area.Y + area.Height / pixels.Height * (screen.Y - pixels.Y)};
    // The point already is in the root's coordinates.
    if (target.Get() == &root->Box())
        return point;
    const Vec3 local = target->MyNode().ToLocal(root->MyNode().ToWorld({point.X, point.Y, 0}));
    return Vec2{local.X, local.Y};
}

// A negative amount stands for an unknown one. Anything between 0 and 1 reads as 1, so that a unit
// with a little life left doesn't look dead. The added 0.001 lifts a value that float arithmetic
// left just under a whole number: 99.9995 becomes 100.0005 before it is converted.
std::string ZelkCombatUi::N(float amount)
{
    return amount < 0 ? "?" : amount > 0 && amount < 1 ? "1" : Base::ToText(Base::ToLong(double(amount) + 0.001));
}

Ref<ZelkCombat> ZelkCombatUi::Combat() const { return _client ? _client->combat : nullptr; }
std::vector<Ref<Box>> ZelkCombatUi::HitPanels() const { return SeenOf({RelivePanel, SkillBar, PlayerFrame, TargetFrame}); }
std::string ZelkCombatUi::BannerText() const { return IsOn(BoxOf(_banner)) ? _banner->Text() : std::string(); }

void ZelkCombatUi::LateUpdate()
{
    const Ref<ZelkCombat> combat = Combat();
    if (!combat)
        return;
    // Done here and not in Build, because the client may have no combat by then. The flag keeps
    // later frames from subscribing again, which would handle each event several times.
    if (!std::exchange(_subscribed, true)) {
        combat->LeveledUp.Subscribe<&ZelkCombatUi::OnLevelUp>(this);
        combat->PlayerDied.Subscribe<&ZelkCombatUi::OnDied>(this);
        combat->PlayerRelived.Subscribe<&ZelkCombatUi::OnRelived>(this);
    }
    const bool inWorld = bool(_client->Self), fallback = inWorld && !ZelkMainHud::Active;
    for (const Ref<Box>& piece : {PlayerFrame, SkillBar, _expBar, BoxOf(_exp.Text)})
        piece->SetActive(fallback);
    TargetFrame->SetActive(fallback && combat->target);
    if (!inWorld || Engine::Time::Now() > _bannerUntil)
        ShowBanner(false);
    if (IsOn(_ribbon))
        PlaceBanner();
    // Comes before the way out below: without a player it sees no monster, and so clears the bars
    // that are left.
    ShowMonsterBars();
    if (!inWorld)
        return RelivePanel->SetActive(false);
    if (fallback)
        ShowFallback(*combat);
    // Runs also while the skill bar is hidden, so SkillSlotText and SkillIconShown stay current.
    ShowNormalAttack(*combat);
    if (IsOn(RelivePanel))
        ShowRelivePanel(*combat);
}

void ZelkCombatUi::ShowBanner(bool on)
{
    _banner->MyNode().SetActive(on);
    _ribbon->SetActive(on);
}

/// On phones the frame of whom the player has just beaten hangs there.
void ZelkCombatUi::PlaceBanner()
{
    const Box& space = *_ribbon->Parent();
    // The gap between the top of the space and the top of the ribbon. With a height of 1080 and a
    // ribbon of 88 it is 540 - 210 - 44 = 286. If TopCentre answers 320, both pieces go down by
    // 34, to 176 above the middle.
    const float wanted = space.Height() / 2 - BannerAbove - _ribbon->Height() / 2;
    const float lower = TopCentre::Place(TopCentre::Row::Level, space, wanted, _ribbon->Height()) - wanted;
    for (const Ref<Box>& piece : {_ribbon, BoxOf(_banner)})
        piece->SetPosition({piece->Position().X, BannerAbove - lower});
}

// A further level within the four seconds replaces the text and starts the time anew.
void ZelkCombatUi::OnLevelUp(int32_t level)
{
    constexpr float seconds = 4, ends = 150;    // of the ribbon
    const std::string text = ZelkUiText::T("W5.HUD.LEVEL_UP", level);
    _banner->SetText(text);
    ShowBanner(true);
    // The text's box limits the ribbon: a text of 300 gives 450, while on a phone, where the box
    // is 440 wide, it never gets beyond 590.
    _ribbon->SetWidth(std::min(_banner->PreferredWidth(), _banner->Box().Width()) + ends);
    _bannerUntil = Engine::Time::Now() + seconds;
    if (_client->ui && _client->ui->Chat)
        _client->ui->Chat->AddSystem(text);
}

// Marks and sweeps: each bar that is placed gets the number of this frame, and those with an older
// number go at the end.
void ZelkCombatUi::ShowMonsterBars()
{
    constexpr float range = 35, belowHead = 6;
    const int64_t frame = Engine::Time::Frame();
    // Left empty without a player, which makes the loop skip every entry before it reads Self.
    const Ref<Engine::Camera> camera = _client->Self ? _client->cam : nullptr;
    size_t seen = 0;
    for (const auto& [crid, node] : _client->Npcs) {
        const Ref<ZelkNpc> npc = camera && node ? node->Find<ZelkNpc>() : nullptr;
        // The order of the tests matters: the null check comes before the fields, and the
        // distance, which needs Self, comes last.
        if (!npc || !npc->isMonster || npc->dead || npc->maxHp <= 0 || (npc->Pos2() - _client->Self->Pos2()).Length() > range)
            continue;
        const Vec3 head = camera->WorldToScreen(node->WorldPosition() + Vec3{0, Game::ZelkHeaderHeight::Npc(npc), 0});
        // A point behind the camera would still give screen coordinates, and its bar would appear
        // where no monster is.
        const auto at = head.Z > 0 ? ScreenToLocal(_canvas, camera, {head.X, head.Y}, &_canvas->Box()) : std::nullopt;
        if (!at)
            continue;
        // A new id gets an entry without widgets here, which the next test fills.
        MonsterBar& bar = _monsterBars[crid];
        if (!bar.Bar)
            bar = AddMonsterBar(crid);
        // ScreenToLocal answers in the canvas' own coordinates, whereas the bars are anchored to
        // the middle, so the centre of the area is taken off.
        bar.Bar->SetPosition(*at - _canvas->Box().Area().Center() - Vec2{0, belowHead});
        bar.Fill->SetAnchors(BottomLeft, {npc->HpFrac(), 1});
        bar.SeenIn = frame;
        seen++;
    }
    // Each bar seen has its entry, so equal numbers mean that none is stale and the sweep can be
    // left out. With five entries and four seen, one has to go.
    if (seen != _monsterBars.size())
        std::erase_if(_monsterBars, [frame](const auto& entry) {
            // The widget has to go before its entry, which holds the reference needed to destroy
            // it.
            if (entry.second.SeenIn != frame)
                entry.second.Bar->MyNode().DestroyNow();
            return entry.second.SeenIn != frame;
        });
}

// ---- in place of the legacy HUD

void ZelkCombatUi::Gauge::Show(float share, std::string_view text) const
{
    // Clamped, as a share above 1 would draw the filling past the end of the bar.
    Fill->SetAnchors(BottomLeft, {Base::Clamp01(share), 1});
    Text->SetText(text);
}

// Needs Self, which LateUpdate has checked. A maximum of 0 gives an empty bar instead of a
// division by zero.
void ZelkCombatUi::ShowFallback(const ZelkCombat& combat)
{
    _name->SetText(ZelkUiKit::Own(Markup("{0}  <color=#FFD84A>Sv {1}</color>")).With(_client->Self->displayName, combat.Level));
    _hp.Show(combat.MaxHp > 0 ? combat.Hp / combat.MaxHp : 0, "HP " + N(combat.Hp) + " / " + N(combat.MaxHp));
    _mp.Show(combat.MaxMp > 0 ? combat.Mp / combat.MaxMp : 0, "MP " + N(combat.Mp) + " / " + N(combat.MaxMp));
    if (const Ref<ZelkNpc> target = combat.target) {
        _targetName->SetText(ZelkUiKit::Own(Markup("{0}  <color=#FFFFFF><size=85%>Sv {1}</size></color>"))
                                 .With(target->displayName, target->level));
        _targetHp.Show(target->HpFrac(), target->dead ? ZelkUiText::T("Öldü") : N(target->hp) + " / " + N(target->maxHp));
    }
    // Without progress for this level the bar stays empty, and the text gives the total if that is
    // known, else nothing.
    if (const auto progress = LevelProgress::Of(combat))
        _exp.Show(progress->Share(), ZelkUiText::T("Deneyim {0} / {1}  ({2:0.0}%)   toplam {3}", progress->Gained,
                                                   progress->Needed, progress->Share() * 100, combat.Exp));
    else
        _exp.Show(0, combat.ExpKnown ? ZelkUiText::T("Deneyim {0}", combat.Exp) : "");
}

void ZelkCombatUi::ShowNormalAttack(const ZelkCombat& combat)
{
    const bool known = combat.SkillsKnown();
    // An empty SkillSlotText means that the skills weren't known at the last refresh. The slot is
    // therefore redone just when that changes, in either direction. It depends on the text being
    // filled whenever the skills are known, hence the general word for a skill without a name.
    if (known != SkillSlotText.empty())    // it is shown as it is
        return;
    const auto* const skill = known ? Game::ZelkCombatData::Skill(ZelkCombat::NormalAttackSkillId) : nullptr;
    SkillIconShown = skill && skill->Sprite;
    SkillSlotText = !known ? "" : skill && !skill->Name.empty() ? skill->Name : ZelkUiText::T("Saldırı");
    ShowSprite(*_skillIcon, skill ? skill->Sprite : nullptr);
    _skillName->SetText(SkillIconShown ? "" : SkillSlotText);
}

// Without a selectable target the click does nothing, and no notice appears.
void ZelkCombatUi::OnSkillSlot0()
{
    const Ref<ZelkCombat> combat = Combat();
    if (combat && ZelkCombat::Selectable(combat->target))
        ZelkNotice::Tell("beceri çubuğu:", combat->Attack(combat->target));
}

// ---- the dead

void ZelkCombatUi::OnDied()
{
    // Real time, as in ReliveLockLeft and ShowRelivePanel; the three must use the same clock.
    _diedAt = Engine::Time::Real();
    if (!W5() && HudLook::Legacy())
        RelivePanel->SetActive(true);
}

void ZelkCombatUi::ShowRelivePanel(const ZelkCombat& combat)
{
    // 3.2 seconds after death 6.8 are left, which the text rounds up to 7, so it never promises 0
    // while the buttons are still locked.
    const float left = float(_diedAt + ReliveLockSeconds - Engine::Time::Real());
    // The buttons ask for Dead() as well, so they lock again once the player lives, until
    // OnRelived closes the panel.
    for (const Ref<Button>& button : _relive)
        button->SetInteractable(left <= 0 && combat.Dead());
    _reliveStatus->SetText(!combat.Dead() ? ZelkUiText::T("Diriliyor…")
                           : left <= 0    ? ZelkUiText::T("Diriliş yerini seçin.")
                                          : ZelkUiText::T("Diriliş için bekleyin: {0} sn", Base::ToInt(std::ceil(left))));
}

Ref<ZelkW5ReliveUi> ZelkCombatUi::W5() { return ZelkW5ReliveUi::Instance; }
Ref<Button> ZelkCombatUi::ReliveSpotButton() const
{
    // While RedOpen() holds, the "red" button takes the place of the "spot" one.
    return W5() ? W5()->ButtonOf(W5()->RedOpen() ? "red" : "spot") : _relive[0];
}
Ref<Button> ZelkCombatUi::ReliveCityButton() const { return W5() ? W5()->ButtonOf("city") : _relive[1]; }
Ref<Button> ZelkCombatUi::ReliveHereButton() const { return W5() ? W5()->ButtonOf("here") : _relive[2]; }
bool ZelkCombatUi::ReliveOpen() const { return W5() ? W5()->Open() : IsOn(RelivePanel); }
// The lock alone wouldn't do, since it also stands at 0 long after the last death, with no panel
// open.
bool ZelkCombatUi::ReliveUnlocked() const { return ReliveOpen() && (W5() ? W5()->Unlocked() : ReliveLockLeft() <= 0); }
float ZelkCombatUi::ReliveLockLeft() const
{
    return W5() ? W5()->LockLeft() : std::max(0.0f, float(_diedAt + ReliveLockSeconds - Engine::Time::Real()));
}
std::string ZelkCombatUi::ReliveStatus() const { return W5() ? W5()->Title() : WrittenIn(_reliveStatus); }

}
