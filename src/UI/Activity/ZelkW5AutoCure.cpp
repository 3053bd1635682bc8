/*
 * Drinks a life or mana potion once the value's share of its maximum is at or below a threshold.
 * AttachToHud hands over the player's two bars, and Attach gives each a marker, a click handler
 * and a tooltip. Update loads the thresholds when the character's name is known, then runs Cure
 * for both sides after a change or when a timer is due. Cure asks Check whether drinking is
 * possible now, gathers candidates with PotionsOf and lets Pick choose. Thresholds are kept in
 * Preferences under the character's name, while the choice to hide the numbers lives in the
 * settings.
 */
#include "UI/Activity/ZelkW5AutoCure.h"

#include "Base/Numbers.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/PointerEvent.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudPart.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::UI {

using Items::ZelkInventory;

namespace {

void AttachToHud(const Ref<Box>& scaled, const Ref<ZelkGameUi>& ui)
{
    // The HUD player and its two bars must exist by now, since they are used at once.
    const ZelkW5HudPlayer& player = *ZelkW5HudPlayer::Instance;
    // The old player window may be absent. The marks are then null, and MakeSide falls back to a
    // plain coloured marker.
    const Ref<ZelkUiWindow> legacy = ui->MainHud ? ui->MainHud->PlayerState : nullptr;
    const auto mark = [&](const char* name) { return legacy ? legacy->SpriteOf(name) : nullptr; };
    ZelkW5AutoCure::Attach(scaled->MyNode(), ui, Box::Of(player.HpBar->MyNode()), Box::Of(player.MpBar->MyNode()),
                           mark("PICAUTOHP"), mark("PICAUTOMP"));
}

const UiPart autoCurePart = WithHud<ZelkW5AutoCure>(10, "oto iksir", &AttachToHud);

// Only the first effect of an item is compared, so a potion that has the wanted effect in a later
// place isn't found. The bag is listed before the special panel, and that order survives Pick's
// stable sort: of two otherwise equal potions the one in the bag is drunk.
std::vector<ZelkW5AutoCure::CureItem> PotionsOf(const ZelkInventory& bag, int32_t effect)
{
    constexpr int32_t boundBit = 8;
    std::vector<ZelkW5AutoCure::CureItem> potions;
    for (const int32_t panel : {Items::ZelkPanels::Bag, Items::ZelkPanels::Special})
        for (const Items::ItemPtr& item : bag.InPanel(panel))
            if (item->ExcelId >= ZelkW5AutoCure::PotionFirst && item->ExcelId <= ZelkW5AutoCure::PotionLast && item->Def()
                && item->Def()->IsPotion() && item->Raw && item->Raw->EffectId[0] == effect)
                potions.push_back({item, item->Def()->NeedLevel, item->Raw->EffectValue[0], (item->DealType & boundBit) != 0});
    return potions;
}

}

class ZelkW5AutoCure::RightClick : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    Ref<ZelkW5AutoCure> owner;
    bool hp = false;

    void PointerClicked(PointerEvent& e) override
    {
        if (e.Button == Engine::Ui::PointerButton::Left)
            return ToggleNumbers(hp);
        // There may be no share for the position, and a click beside the bar is ignored rather
        // than clamped to an end. A click at a quarter of the width gives 0.25.
        const auto share = Box::Of(MyNode())->ShareAt(e.Position);
        if (e.Button == Engine::Ui::PointerButton::Right && share && share->X >= 0 && share->X <= 1) {
            owner->SetThreshold(hp, share->X, /*save*/ true);
            // Has to follow SetThreshold, because the tip reads the threshold when it is shown. It
            // relies on MakeSide having put a tip on the same node.
            MyNode().Find<ZelkW5TipOn>()->PointerEntered(e);    // it tells the limit
        }
    }
};

Ref<ZelkW5AutoCure> ZelkW5AutoCure::Attach(Node& host, const Ref<ZelkGameUi>& ui, const Ref<Box>& hpBar, const Ref<Box>& mpBar,
                                           const std::shared_ptr<Sprite>& hpMark, const std::shared_ptr<Sprite>& mpMark)
{
    const Ref<ZelkW5AutoCure> cure = host.Add<ZelkW5AutoCure>();
    cure->_ui = ui;
    cure->_hp = cure->MakeSide(true, hpBar, hpMark);
    cure->_mp = cure->MakeSide(false, mpBar, mpMark);
    // Needs both sides, so it waits until the second one is made.
    cure->PlaceMarkers();
    return Instance = cure;
}

ZelkW5AutoCure::Side ZelkW5AutoCure::MakeSide(bool hp, const Ref<Box>& bar, const std::shared_ptr<Sprite>& mark)
{
    const Ref<Box> marker = ZelkW5Ui::BL(hp ? "OtoCanIsareti" : "OtoManaIsareti", bar, 0, 0, 4, 3);
    ZelkW5Ui::Img(marker, mark, mark ? Color() : Color{1, 0.85f, 0.35f, 0.9f});
    // Taking the label's place among the siblings pushes the label behind the marker in the order,
    // so the number is drawn over it. Sibling indexes compare only under one parent, hence the
    // test that the label sits directly in the bar.
    if (const Ref<Label> value = bar->MyNode().FindBelow<Label>(true); value && value->Box().Parent() == bar)
        marker->MyNode().SetSiblingIndex(value->MyNode().SiblingIndex());
    // A bar without a graphic gets an invisible image, so that the pointer has something to hit.
    if (!bar->Find<Graphic>())
        bar->Add<Image>()->SetAlpha(0);
    bar->Find<Graphic>()->PointerTarget = true;
    const Ref<RightClick> click = bar->Add<RightClick>();
    click->owner = this;
    click->hp = hp;
    // The text is made when asked for, so it follows later changes: a threshold of 0.35 is told as
    // 35.
    ZelkW5TipOn::Add(bar, {}, [this, hp] {
        return ZelkUiText::T(hp ? "W5.HUD.AUTO_LIFE" : "W5.HUD.AUTO_MANA",
                             Base::RoundToInt((hp ? HpThreshold : MpThreshold) * 100));
    });
    return {bar, marker};
}

void ZelkW5AutoCure::PlaceMarkers()
{
    // The marker travels over the bar's width less its own, so it stays inside at 1. With a bar of
    // 204, a marker of 4 and a threshold of 0.5 it stands at 100. A bar narrower than the marker
    // gives 0 instead of a negative place.
    for (const auto& [side, threshold] : {std::pair(&_hp, HpThreshold), std::pair(&_mp, MpThreshold)})
        side->Marker->SetPosition({std::max(0.0f, side->Bar->Width() - side->Marker->Width()) * threshold, 0});
}

bool ZelkW5AutoCure::NumbersHidden(bool hp) { return Settings::ZelkSettings::GetBool(hp ? HideHpKey : HideMpKey); }

void ZelkW5AutoCure::ToggleNumbers(bool hp)
{
    Settings::ZelkSettings::Set(hp ? HideHpKey : HideMpKey, !NumbersHidden(hp));
    Settings::ZelkSettings::Save();
}

void ZelkW5AutoCure::SetThreshold(bool hp, float fraction, bool save)
{
    (hp ? HpThreshold : MpThreshold) = Base::Clamp01(fraction);
    PlaceMarkers();
    // Without a loaded character the key would lack a name, so the change stays in memory.
    if (!save || _loadedFor.empty())
        return;
    Engine::Preferences::Set(KeyOf(true), HpThreshold);
    Engine::Preferences::Set(KeyOf(false), MpThreshold);
    Engine::Preferences::Save();
}

void ZelkW5AutoCure::Load(const std::string& name)
{
    // Must come first, because KeyOf builds the keys from this name.
    _loadedFor = name;
    for (const bool hp : {true, false}) {
        const float stored = Engine::Preferences::Float(KeyOf(hp), DefaultThreshold);
        // A stored value outside 0 to 1, or NaN, fails the comparison and becomes the default: 1.7
        // loads as 0.5. Nothing is written back while loading.
        SetThreshold(hp, stored >= 0 && stored <= 1 ? stored : DefaultThreshold, /*save*/ false);
    }
}

void ZelkW5AutoCure::Update()
{
    const Ref<ZelkGameClient> client = _ui ? _ui->client : nullptr;
    // Forgetting the name makes the next entry load the thresholds again, even for the same
    // character.
    if (!client || !client->Self || !client->combat)
        return _loadedFor.clear();
    if (client->SelfInit && !client->SelfInit->PlayerName.empty() && client->SelfInit->PlayerName != _loadedFor)
        Load(client->SelfInit->PlayerName);
    PlaceMarkers();
    const double now = Engine::Time::Unscaled();
    // Both values are remembered before the early return, so one change triggers one pass.
    const bool changed = _hp.Seen != client->combat->Hp || _mp.Seen != client->combat->Mp;
    _hp.Seen = client->combat->Hp;
    _mp.Seen = client->combat->Mp;
    // Tries again even when nothing changes, for instance after a refusal by Check at a steady low
    // value. A pass caused by a change leaves the timer alone: after a forced pass at 10 the next
    // is due at 12, whatever happens at 11.
    if (now >= _nextForced)
        _nextForced = now + ForceEvery;
    else if (!changed)
        return;
    Cure(true, now);
    Cure(false, now);
}

// Returns the first obstacle in this order, and changes nothing. A gap of exactly UseGap still
// blocks. The maximum is tested before the division. At a threshold of 0.5, 50 of 100 gives Go and
// 51 of 100 gives Above.
ZelkW5AutoCure::Gate ZelkW5AutoCure::Check(double now, double lastUse, bool ready, bool dead, bool windowOpen, float current,
                                           float maximum, float threshold)
{
    if (now - lastUse <= UseGap)
        return Gate::Gap;
    if (!ready)
        return Gate::NotReady;
    if (dead)
        return Gate::Dead;
    if (windowOpen)
        return Gate::Window;
    if (current < 0 || maximum <= 0)
        return Gate::NoData;
    return current / maximum > threshold ? Gate::Above : Gate::Go;
}

// Sorts its own copy from weak to strong, bound before unbound at equal value, and keeps the last
// potion that differs from the one chosen so far. With an unbound 200, a bound 200 and a 500 that
// needs level 40, a level 30 player gets the bound 200 and a level 40 player the 500. A value
// within 0.1 of zero isn't picked first, as strength starts at 0.
Items::ItemPtr ZelkW5AutoCure::Pick(std::vector<CureItem> potions, int32_t level)
{
    std::ranges::stable_sort(
        potions, [](const CureItem& a, const CureItem& b) { return a.value != b.value ? a.value < b.value : a.bound > b.bound; });
    Items::ItemPtr chosen;
    float strength = 0;
    for (const CureItem& potion : potions)
        if (potion.needLevel <= level && std::abs(potion.value - strength) > 0.1f) {
            chosen = potion.item;
            strength = potion.value;
        }
    return chosen;
}

void ZelkW5AutoCure::Cure(bool hp, double now)
{
    const ZelkGameClient& client = *_ui->client;
    const Game::ZelkCombat& combat = *client.combat;
    const Ref<ZelkInventory> bag = ZelkInventory::Instance;
    Side& side = hp ? _hp : _mp;
    if (!bag)
        return;
    const bool ready = client.SelfReady && client.Phase == Net::NetPhase::InWorld;
    // The trade check is a hook that may be unset, so it is tested before it is called.
    const bool busy =
        client.DialogNpcCrid != 0 || bag->Shop || (ZelkInventory::TradeWindowOpen && ZelkInventory::TradeWindowOpen());
    if (Check(now, side.LastUse, ready, combat.Dead() || combat.Hp == 0, busy, hp ? combat.Hp : combat.Mp,
              hp ? combat.MaxHp : combat.MaxMp, hp ? HpThreshold : MpThreshold)
        != Gate::Go)
        return;
    std::vector<CureItem> potions = PotionsOf(*bag, hp ? EffectHp : EffectMp);
    std::erase_if(potions, [](const CureItem& potion) { return std::isnan(potion.value); });    // can't be sorted
    const Items::ItemPtr potion = Pick(potions, combat.Level);
    if (potion && bag->CooldownRemaining(potion->ExcelId) <= 0
        && !bag->Use(potion, /*quickBar*/ false, /*warnCooldown*/ false)) {    // tried again soon
        // Reached when Use returns a false value. Otherwise LastUse keeps its old time, and the
        // gap doesn't hold up the next attempt.
        side.LastUse = now;
        (hp ? HpUses : MpUses)++;
    } else if (!potion && !potions.empty() && now - side.LastWarning > WarnGap) {
        // Warns when there are potions but Pick refused them all. An empty bag or a potion that is
        // cooling down stays silent. Each side has its own WarnGap.
        side.LastWarning = now;
        Warnings++;
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "iksir", NoUsablePotionText, "HUD.12");
    }
}

}
