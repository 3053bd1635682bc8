// The picture while a map loads.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/Format.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Fitters.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Login/ZelkW5ClassSymbol.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace LoginKit;
using ZelkW5Ui::R;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;

namespace {

/// Never beyond the goal.
float MoveTowards(float now, float goal, float step)
{
    // From 0.9 towards 1 with a step of 0.3 this gives 1, not 1.2. When both are equal, the second
    // branch returns the goal.
    return now < goal ? std::min(now + step, goal) : std::max(now - step, goal);
}

}

void ZelkW5LoginUi::BuildLoading()
{
    constexpr Vec2 bottom{0.5f, 0};
    _loading = Full("Yukleme", _root);
    _loadCg = _loading->Add<Group>();
    const Ref<Box> picture = Full("ArkaPlan", _loading);
    picture->Add<Engine::Ui::CoverFitter>()->Aspect = 16 / 9.0f;
    _loadBg = picture->Add<RawImage>();
    Img(Full("Karartma", _loading), Color{0, 0, 0, 0.35f});
    Shade(Band("AltGolge", _loading, {0, 0}, {1, 0}, {0, 360}), 0.85f, true);
    if (Kit().logo)
        Picture(TL("Logo", _loading, 40, 28, 230, 221), Kit().logo);
    _loadMap = Gold(T(R("Harita", _loading, bottom, {0, 170}, {1400, 64}, bottom), "", 46, CH2), 0.2f, 8);
    // Without frames the picture is built with no sprite and switched off in the next step.
    _spin =
        Picture(R("Donen", _loading, {1, 0}, {-48, 40}, {64, 64}, {1, 0}), Kit().loading.empty() ? nullptr : Kit().loading[0]);
    _spin->SetEnabled(bool(_spin->Sprite()));

    _loadBar = R("Cubuk", _loading, bottom, {0, 130}, {1100, 14}, bottom);
    Img(Stretch("Golge", _loadBar, -6, -6, -6, -6), Color{0, 0, 0, 0.55f});
    Img(_loadBar, Kit().windowBackground, {}, 3);
    // The fill lies in an area inset by 3 on each side. Its right anchor is the progress, from 0
    // to 1, so it starts with no width.
    _loadFill = Full("Dolgu", Stretch("DolguAlan", _loadBar, 3, 3, 3, 3));
    _loadFill->SetAnchors({0, 0}, {0, 1});
    Img(_loadFill, Kit().castBarFill, Kit().castBarFill ? Color{} : CH2);
    // 566 is half of the full bar's 1100 plus a gap of 16, the same sum BeginLoading makes for
    // narrower bars.
    _loadPct = Gold(T(R("Yuzde", _loading, bottom, {566, 122}, {120, 30}, {0, 0}), "", 20, CH2, Align::MidlineLeft), 0.16f, 2);
    _loading->SetActive(false);
}

bool ZelkW5LoginUi::LoadingShown() const { return _loading && _loading->MyNode().ActiveSelf(); }

/// How far the way into the world is made; none: nobody is on it.
std::optional<float> ZelkW5LoginUi::LoadTarget() const
{
    // A preview value of 0 or more overrides the phase, and _client is not touched then.
    if (_previewLoad >= 0)
        return _previewLoad;
    switch (_client->Phase) {
    case NetPhase::EnteringGame: return 0.05f;
    // Half the progress gives 0.05 + 0.45 = 0.5, and full progress gives 0.95, the value held in
    // the next phase until the map is there.
    case NetPhase::LoadingScene: return 0.05f + 0.9f * _client->LoadProgress;
    // Once the map is loaded there is no target any more, so the picture fades from wherever the
    // bar stands. It need not reach 100.
    case NetPhase::InWorld: return _client->MapLoaded ? std::nullopt : std::optional(0.95f);
    default: return {};
    }
}

void ZelkW5LoginUi::UpdateLoading()
{
    constexpr float fadeIn = 0.35f, fadeOut = 0.4f, perSecond = 1.5f, framesPerSecond = 12;
    const bool choosesVillage = ZelkW5VillageUi::Instance && ZelkW5VillageUi::Instance->Open();
    // While the village window is open the loading picture has no target, so it fades out or stays
    // hidden.
    const std::optional<float> target = choosesVillage ? std::nullopt : LoadTarget();
    // The pointer is let through as soon as the target is gone, even while the picture is still
    // fading.
    _loadCg->SetBlocksPointer(bool(target));
    if (!target) {
        if (!LoadingShown())
            return;
        // Time divided by the fade's length is the step in alpha, so going from 1 to 0 takes 0.4
        // seconds.
        _loadCg->SetAlpha(MoveTowards(_loadCg->Alpha(), 0, ZelkW5Time::Delta() / fadeOut));
        if (_loadCg->Alpha() <= 0) {
            _loading->SetActive(false);
            _loadBg->SetTexture(nullptr);
        }
        return;
    }
    // If a target comes back during the fade out, the screen is still active and BeginLoading is
    // skipped. Alpha and bar then go on from where they are.
    if (!LoadingShown())
        BeginLoading();
    _loadCg->SetAlpha(MoveTowards(_loadCg->Alpha(), 1, ZelkW5Time::Delta() / fadeIn));
    // The bar follows at 1.5 per second at most, so a jump from 0 to 0.95 takes about 0.63
    // seconds.
    _loadShown = MoveTowards(_loadShown, *target, perSecond * ZelkW5Time::Delta());
    _loadFill->SetAnchors({0, 0}, {std::clamp(_loadShown, 0.f, 1.f), 1});
    _loadPct->SetText(ZelkUiText::T("W5.HUD.PERCENT", int32_t(std::nearbyint(_loadShown * 100))));
    const auto& frames = Kit().loading;
    // The check for frames also guards the remainder below against a division by zero.
    _spin->SetEnabled(_loadShown < 0.999f && !frames.empty());
    // The clock picks the frame: at 2.5 seconds, 12 per second make 30, and with 8 frames that is
    // index 6.
    if (_spin->Enabled())
        _spin->SetSprite(frames[size_t(ZelkW5Time::Now() * framesPerSecond) % frames.size()]);
}

void ZelkW5LoginUi::BeginLoading()
{
    constexpr const char* usual = "secim";
    const Net::CharSlot* character = Character(_selectedSlot);
    // No character, or a profession without a create class, gives a negative number and so the
    // usual picture.
    const int32_t made = character ? CreateClassOf(character->Info.Profession) : -1;
    const char* const name = made >= 0 ? ZelkW5Media::CreateBackgrounds[size_t(made)] : usual;
    std::shared_ptr<Engine::Texture> picture = ZelkW5Media::Background(name);
    // Three pictures are tried in turn: that of the class, the usual one, then the kit's
    // background. If all are missing, the texture is null.
    if (!picture)
        picture = ZelkW5Media::Background(usual);
    if (!picture && Kit().background)
        picture = Kit().background->Texture;
    _loadBg->SetTexture(std::move(picture));

    constexpr int32_t noScene = 0xFFFF;
    // The client's scene comes first, and 0 is a valid one. Otherwise the scene stored with the
    // character is used, and without either the name stays empty.
    const int32_t scene = _client->SceneId >= 0 ? _client->SceneId : character ? character->Info.Scenario : noScene;
    _loadMap->SetText(scene == noScene ? std::string() : ZelkMainHud::SceneName(scene, ""));

    constexpr float widest = 1100, besideBar = 260;    // for the number
    // On a root 1200 wide the bar gets 1200 - 260 = 940, and the number then stands at 470 + 16 =
    // 486.
    const float width = std::min(widest, _root->Width() - besideBar);
    _loadBar->SetWidth(width);
    _loadPct->Box().SetPosition({width / 2 + 16, _loadPct->Box().Position().Y});
    _loading->SetActive(true);
    _loading->MyNode().SetLastSibling();
    // Both start from zero on each showing, since the last one leaves its values behind.
    _loadCg->SetAlpha(0);
    _loadShown = 0;
}

}
