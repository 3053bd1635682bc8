/*
 * Puts the frames of the collection on the portraits of the player and the target and around
 * names, and tells of newly unlocked titles and items. Update polls: it keeps the subscriptions
 * current, sets the menu dot and the portraits, and rescans the rings on a slower beat. Unlocks
 * arrive as events instead and raise Unseen, which the dot shows. Both sides ask EnabledCollection
 * first, so without an enabled collection looks are cleared and unlocks ignored.
 */
#include "UI/Season/ZelkW5TalvorCollectionUi.h"

#include "Engine/Core/Rest.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Combat/ZelkBattleScenes.h"
#include "Features/Season/TalvorCollectionData.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/Requests.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Hud/HudParts.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/TalvorHosts.h"
#include "UI/Season/TalvorNotices.h"
#include "UI/Season/ZelkNameplateRing.h"
#include "UI/Season/ZelkW5PlatPanel.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace Talvor;
namespace Time = Engine::Time;

namespace {

const UiPart talvorCollectionPart = TalvorHosts::OnWindowsAndHud<ZelkW5TalvorCollectionUi>();

// Null while neither the systems nor the window's UI has a client, so callers have to test it.
Ref<ZelkGameClient> GameClient()
{
    if (Systems::ZelkSystems::Instance && Systems::ZelkSystems::Instance->client)
        return Systems::ZelkSystems::Instance->client;
    return ZelkW5Windows::Instance && ZelkW5Windows::Instance->Ui ? ZelkW5Windows::Instance->Ui->client : nullptr;
}

const ZelkTalvorCollection* EnabledCollection()
{
    const ZelkTalvorCollection* const collection = ZelkTalvorCollection::Get();
    return collection && collection->Enabled() ? collection : nullptr;
}

// Gives a height only for a ring that is drawn, so that the caller can tell none from one at 0.
std::optional<float> RingTop(const Node& plate)
{
    const Ref<Game::ZelkLabel> label = plate.Find<Game::ZelkLabel>();
    const Ref<ZelkNameplateRing> ring = label && label->text ? label->text->MyNode().Find<ZelkNameplateRing>() : nullptr;
    return ring && ring->Drawn() ? std::optional(ring->TopY) : std::nullopt;
}

}

ZelkW5TalvorCollectionUi::ZelkW5TalvorCollectionUi()
    : _collection(ZelkTalvorCollection::Get,
                  [this](ZelkTalvorCollection& collection) {
                      // OtherCharacter sets the count back, so what was unlocked before it no
                      // longer shows on the menu dot.
                      return AllOf(
                          collection.TitleUnlocked.Subscribe([this](uint16_t id) { OnTitleUnlocked(id); }),
                          collection.ItemUnlocked.Subscribe([this](uint8_t kind, uint16_t id) { OnItemUnlocked(kind, id); }),
                          collection.Link.OtherCharacter.Subscribe([this] { Unseen = 0; }));
                  }),
      _titles(ZelkW5CharWin::TitleModule, [this](Titles::ZelkTitles& titles) {
          // Stamps the same clock as OnTitleUnlocked, so a new title quiets the items after it
          // even if the collection doesn't announce it.
          return titles.Added.Subscribe([this](const Titles::TitleEntry&, bool isNew) {
              if (isNew)
                  _lastTitleAt = Time::Unscaled();
          });
      })
{}

Ref<ZelkW5TalvorCollectionUi> ZelkW5TalvorCollectionUi::Build(const Ref<ZelkW5Windows>& w, const Ref<HudPlaces>& hud)
{
    const auto self = Instance = w->MyNode().AddChild("W5TalvorKoleksiyon")->Add<ZelkW5TalvorCollectionUi>();
    // The division needs the float: 11 / 9.0f is about 1.22, while 11 / 9 would be 1.
    if (const Ref<Node> portrait = hud->PlayerRect()->MyNode().FindChild("Portre"))
        self->PlayerFrame = ZelkW5ProfileFrame::Attach(Box::Of(*portrait), 11 / 9.0f, 30, TopLeft, {10, -10});
    // The target's portrait may not be there yet; Update tries again until it is.
    self->AttachTarget();
    if (const Ref<Node> button = hud->MenuRect() ? hud->MenuRect()->MyNode().FindDeep("Menu_BN_FUNC_0") : nullptr)
        self->MenuDot = ZelkW5NotifyDot::Add(Box::Of(*button), 14, {-1, -1});
    Titles::ZelkTitles::TalvorInfo = [](int32_t id) {
        return EnabledCollection() ? TalvorCollectionTexts::T("COND_LINE", TalvorCollectionTexts::Condition(id)) : "";
    };
    Titles::ZelkTitleVisual::RingTop = RingTop;
    Base::Log::Info("[W5-TALVOR] J67 kuruldu (portre çerçevesi, ad levhası halkası, koleksiyon bildirimleri; sunucu 14950 {0} "
                    "gelene dek gizli)");
    return self;
}

void ZelkW5TalvorCollectionUi::AttachTarget()
{
    const Ref<Box> frame = ZelkW5PlayerMenuUi::Instance ? ZelkW5PlayerMenuUi::Instance->FrameRect() : nullptr;
    if (const Ref<Node> portrait = frame ? frame->MyNode().FindChild("Portre") : nullptr)
        TargetFrame = ZelkW5ProfileFrame::Attach(Box::Of(*portrait), 1.24f, 24, TopLeft, {7, -7});
}

bool ZelkW5TalvorCollectionUi::CampScene()
{
    namespace Scenes = Game::ZelkBattleScenes;
    if (CampSceneOverride)
        return CampSceneOverride();
    const Ref<ZelkGameClient> client = GameClient();
    // -1 stands for no client and fails the test below, so IsMasked is never asked about it.
    const int32_t scene = client ? client->SceneId : -1;
    return scene >= 0 && (Scenes::IsMasked(scene) || scene == Scenes::BBattleScene());
}

bool ZelkW5TalvorCollectionUi::CharWinOpen()
{
    const ZelkW5CharWin* const window = ZelkW5CharWin::Current();
    return window && window->Win && window->Win->IsOpen();
}

void ZelkW5TalvorCollectionUi::Update()
{
    _collection.Now();
    _titles.Now();
    const ZelkTalvorCollection* const collection = EnabledCollection();
    // With the collection off the dot goes to 0 while Unseen keeps its number. The comparison
    // saves setting the same count at each Update.
    if (const int32_t count = collection ? Unseen : 0; MenuDot && MenuDot->Count != count)
        MenuDot->Set(count);
    if (!TargetFrame)
        AttachTarget();
    ShowPortraits(collection);
    if (const Ref<ZelkGameClient> client = GameClient(); client && _scan.Due())
        ScanRings(*client);
    Engine::Rest();
}

void ZelkW5TalvorCollectionUi::ShowPortraits(const ZelkTalvorCollection* collection)
{
    if (PlayerFrame)
        PlayerFrame->SetLook(collection && GameClient() ? collection->Look(collection->SelfCrid()) : TalvorLook::None);
    const uint32_t target = ZelkW5PlayerMenuUi::Instance ? ZelkW5PlayerMenuUi::Instance->SelectedCrid : 0;
    // Only the target's look is masked in a camp scene; the player's own frame and ring stay.
    if (TargetFrame)
        TargetFrame->SetLook(collection && target != 0 && !CampScene() ? collection->Look(target) : TalvorLook::None);
}

// ---- Rings

uint16_t ZelkW5TalvorCollectionUi::RingFrame(uint32_t crid) const
{
    const ZelkTalvorCollection* const collection = EnabledCollection();
    if (!collection)
        return 0;
    const TalvorLook look = collection->Look(crid);
    // A worn frame wins. The pass's frame counts only when none is worn and PlatVisible is set:
    // another player with Frame 0 and Plat true gets PlatFrameId().
    if (look.Frame != 0 || !TalvorCollectionData::PlatVisible)
        return look.Frame;
    const ZelkTalvorSeason* const season = ZelkTalvorSeason::Get();
    const bool hasPass = crid == collection->SelfCrid() ? season && season->PlatActive() : look.Plat;
    return hasPass ? ZelkW5PlatPanel::PlatFrameId() : 0;
}

Ref<ZelkNameplateRing> ZelkW5TalvorCollectionUi::Ring(uint32_t crid) const
{
    const auto found = _rings.find(crid);
    return found == _rings.end() ? nullptr : found->second;
}

uint16_t ZelkW5TalvorCollectionUi::RingOf(uint32_t crid) const
{
    const Ref<ZelkNameplateRing> ring = Ring(crid);
    return ring && ring->Drawn() ? ring->FrameId : 0;
}

void ZelkW5TalvorCollectionUi::ScanRings(const ZelkGameClient& client)
{
    const bool masked = CampScene();
    if (client.Self)
        ApplyRing(client.Self->crid, client.Self, RingFrame(client.Self->crid));
    // Masked players are passed on with frame 0 rather than skipped, so a ring from before the
    // scene doesn't keep its frame.
    for (const auto& [crid, avatar] : client.Others)
        ApplyRing(crid, avatar, masked ? 0 : RingFrame(crid));
    // Entries whose ring is gone would otherwise pile up as players come and go.
    std::erase_if(_rings, [](const auto& entry) { return !entry.second; });
}

void ZelkW5TalvorCollectionUi::ApplyRing(uint32_t crid, const Ref<Game::ZelkAvatar>& avatar, uint16_t frame)
{
    const Ref<ZelkNameplateRing> known = Ring(crid);
    // No ring counts as frame 0, so the search for the plate happens only on a change, such as
    // from 4 to 7 or from none to 4.
    if (!avatar || frame == (known ? known->FrameId : 0))
        return;
    // When no plate is found nothing is noted, and the next scan finds the same difference and
    // tries again.
    if (const auto plate = avatar->MyNode().FindBelow<Game::ZelkLabel>(true))
        if (const auto ring = ZelkNameplateRing::Apply(plate->text, frame))
            _rings[crid] = ring;
}

// ---- Notices

void ZelkW5TalvorCollectionUi::OnTitleUnlocked(uint16_t id)
{
    if (!EnabledCollection() || !TalvorCollectionData::TitleVisible(id))
        return;
    Unseen++;
    _lastTitleAt = Time::Unscaled();
    TalvorNotices::Say(Shown, TalvorCollectionTexts::T("N_TITLE", TalvorCollectionTexts::TitleName(id)));
}

void ZelkW5TalvorCollectionUi::OnItemUnlocked(uint8_t kind, uint16_t id)
{
    if (!EnabledCollection())
        return;
    Unseen++;
    const std::string text = kind == TalvorLookKind::Frame
                                 ? TalvorCollectionTexts::T("N_FRAME", TalvorCollectionTexts::FrameName(id))
                                 : TalvorCollectionTexts::T("N_BADGE", TalvorCollectionTexts::BadgeName(id));
    // Keeps what comes along with a title off the band: after a title at 100, an item at 106 stays
    // off, and one at 107 goes on if the character window is closed. The start value of -99 lets
    // the very first item through.
    const bool band = Time::Unscaled() - _lastTitleAt > TitleQuiet && !CharWinOpen();
    if (band)
        Systems::Remember(Banded, text);
    TalvorNotices::Say(Shown, text, {.band = band});
}

}
