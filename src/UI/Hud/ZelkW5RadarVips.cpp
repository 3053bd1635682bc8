/*
 * Draws a mark for each service that ZelkRadarVip lists for the present scene and that has a
 * picture. Rebuild makes the marks when the scene changes or _dirty is set; LateUpdate then places
 * them each frame. The module's change signal only sets _dirty, so several changes before a frame
 * cost one rebuild. Marks and the child nodes are cleared and made together, as each Mark refers
 * to its own box.
 */
#include "UI/Hud/ZelkW5RadarVips.h"

#include "Engine/Render/Sprite.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5RadarObjs.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Game::ZelkRadarVip;

namespace {

constexpr const char *RedDot = "RadarDlgRedPic", *YellowDot = "RadarDlgYellowPic", *BossPicture = "PIC_BOSS";

const UiPart radarVipsPart = OnRadar<ZelkW5RadarVips>();

}

// Marking the layer dirty on connecting covers a list that the module received before anyone
// subscribed.
ZelkW5RadarVips::ZelkW5RadarVips()
    : _services(Systems::Running<ZelkRadarVip>, [this](ZelkRadarVip& services) {
          _dirty = true;
          return services.VipsChanged.Subscribe([this](int32_t scene) { OnChanged(scene); });
      })
{}

Ref<ZelkW5RadarVips> ZelkW5RadarVips::Build(const Ref<ZelkW5HudRadar>& hud)
{
    const Ref<ZelkW5RadarVips> layer = Make<ZelkW5RadarVips>(hud, "RadarVip", "[W5-RADAR-VIP]");
    if (const Ref<ZelkGameUi> ui = ZelkGameUi::Bul(); layer && ui)
        layer->_client = ui->client;
    return layer;
}

const char* ZelkW5RadarVips::PictureOf(int32_t iconType)
{
    static constexpr const char* pictures[] = {YellowDot,
                                               "RadarDlgWeaponShop",
                                               "RadarDlgDefendShop",
                                               "RadarDlgStorage",
                                               "NpcShiChang",
                                               "NpcTanWei",
                                               "RadarDlgDakShop",
                                               "RadarDlgDrugShop",
                                               "RadarDlgBazzarShop",
                                               "RadarDlgAlcohol",
                                               RedDot,
                                               "NpcMaFan",
                                               "Conjure_man",
                                               YellowDot,
                                               BossPicture};
    // The cast turns negative numbers into huge ones, so one test covers both ends: 14 gives the
    // boss picture, 15 and -2 the yellow dot, and -1 no mark.
    return iconType == -1 ? nullptr : size_t(iconType) < std::size(pictures) ? pictures[iconType] : YellowDot;
}

std::shared_ptr<Sprite> ZelkW5RadarVips::Pic(std::string_view picture) { return ZelkLayouts::SpriteOf("RADAR_DLG", picture); }

Ref<Image> ZelkW5RadarVips::MakeMark(const Ref<Box>& parent, std::string_view name, std::string_view picture,
                                     const std::shared_ptr<Sprite>& sprite, float scale, Ref<Box>& rect)
{
    // A boss whose sprite is absent is neither pictured nor a dot, and so gets the golden disc
    // with a hoop.
    const bool pictured = picture == BossPicture && sprite, dot = picture == RedDot || picture == YellowDot;
    // At scale 1 a dot is 7 wide and a golden disc 14.3. A pictured boss takes its sprite's size
    // instead.
    const float size = dot ? 5 * scale + 2 : 26 * 0.55f * scale;
    rect = ZelkW5Ui::R(name, parent, Middle, {}, pictured ? sprite->Size() * scale : Vec2{size, size}, TopLeft);
    if (pictured) {
        Icon(rect, sprite);
    } else if (dot) {
        Disc(rect, Th().ink);
        Disc(Inset("Ic", rect, 1.5f), picture == RedDot ? ZelkW5RadarObjs::Red : ZelkW5RadarObjs::Yellow);
    } else {
        Disc(rect, Th().ink);
        Hoop(Inset("Halka", rect, 1), 70, Th().goldHi);
        Disc(Inset("Ic", rect, 0.32f * size), Th().gold);
    }
    return Catch(rect);
}

// The pointer leads into Marks and is void after the next Rebuild; null means that no mark has
// this number.
const ZelkW5RadarVips::Mark* ZelkW5RadarVips::MarkOf(int32_t erid) const
{
    const auto found = std::ranges::find_if(Marks, [erid](const Mark& mark) { return mark.vip.Erid == erid; });
    return found != Marks.end() ? &*found : nullptr;
}

void ZelkW5RadarVips::Rebuild(const ZelkRadarVip* services)
{
    // Cleared before the early return, so a scene without services is not rebuilt every frame.
    _dirty = false;
    MyNode().ClearChildren();
    Marks.clear();
    if (!services || !services->Vips.contains(ShownScene))
        return;
    const float scale = RadarDisc{.Diameter = _hud->RadarDiameter()}.MarkScale();
    for (const Game::ZelkRadarVipInfo& service : services->Vips.at(ShownScene)) {
        const char* const picture = PictureOf(service.IconType);
        if (!picture)
            continue;
        Mark mark{.vip = service,
                  .picture = picture,
                  .name = Game::ZelkTexts::Format(Game::ZelkTexts::Get(service.NameTextId)).Shown()};
        mark.img = MakeMark(_layer, Base::Format("Vip_{0}", service.Erid), picture, Pic(picture), scale, mark.rect);
        // The tip takes its own copy of the name, because mark is moved away on the next line and
        // may move again as the vector grows.
        HudTips::Tip(mark.rect, [name = mark.name] { return name; });
        Marks.push_back(std::move(mark));
    }
}

void ZelkW5RadarVips::LateUpdate()
{
    // The layer has no use without its HUD and removes itself.
    if (!_hud)
        return MyNode().Destroy();
    // Asked before _dirty is tested, so a module connected by this call gets its marks in the same
    // frame.
    const ZelkRadarVip* const services = _services.Now();
    // The exchange must stand left of the "or": it stores the new scene, which Rebuild reads, and
    // would be skipped if _dirty were tested first and true.
    if (const int32_t scene = Scene(SceneHook); std::exchange(ShownScene, scene) != scene || _dirty)
        Rebuild(services);
    // Hiding passes no disc to the placing but keeps the marks, so showing them again needs no
    // rebuild.
    const auto disc = Settings::ZelkSettings::GetBool("ui_HideNPCRadarMark") ? std::nullopt : RadarDisc::Of();
    Shown = 0;
    for (const Mark& mark : Marks) {
        // A unit that the client knows gives its current position, so the mark follows it.
        // Otherwise the place from the server's list is used.
        const Ref<Node>* const unit = _client ? _client->Npcs.Find(uint32_t(mark.vip.Erid)) : nullptr;
        const Vec3 place = unit && *unit ? (*unit)->WorldPosition() : Vec3{mark.vip.X, 0, mark.vip.Z};
        Shown += PlaceFixed(*mark.rect, disc, {place.X, place.Z});
    }
}

}
