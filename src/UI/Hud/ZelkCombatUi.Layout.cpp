/*
 * Builds the widgets of the combat interface under one stretched root: the layer for monster bars,
 * the frames and skill bar that stand in for the legacy HUD, the level banner and the panel that
 * asks the dead. Build leaves all but the monster layer switched off, and LateUpdate and the
 * combat events turn the rest on later. The fields filled here are used there without null checks,
 * so Build has to finish first. AddMonsterBar is the one builder called during play.
 */
#include "UI/Hud/ZelkCombatUi.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using ZelkW5Ui::TopStrip;

namespace {

// Spans the bar from corner to corner without offsets, so a share can be shown by moving the upper
// right anchor alone: {0.25, 1} covers the left quarter at whatever width the bar has.
Ref<Box> Fill(const Ref<Box>& bar, const Color& color)
{
    return BoxOf(Img(Box::Create("Dolu", bar, {BottomLeft, TopRight, MiddleLeft, {}, {}}), color));
}

}

const UiPart legacyCombatPart =
    OnCanvas<ZelkCombatUi>(50, [](ZelkGameUi& ui) { ui.Combat = ZelkCombatUi::Build(ui.canvas, ui.client); });

Ref<ZelkCombatUi> ZelkCombatUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const Ref<Box> root = Stretch("SavasArayuzu", &canvas->Box());
    // First among the canvas' children, so that the other interface pieces lie over it.
    root->MyNode().SetFirstSibling();
    const Ref<ZelkCombatUi> ui = root->Add<ZelkCombatUi>();
    ui->_client = client;
    ui->_canvas = canvas;
    ui->_monsters = Stretch("CanavarCubuklari", root);
    ZelkW5OnWorld::KeepBelowWindows(ui->_monsters, -2);    // and below the HUD's own signs
    ui->BuildFrames(root);
    ui->BuildSkillBar(root);

    // Has no width yet: OnLevelUp sets it from the length of the text.
    ui->_ribbon = BoxOf(Img(Pinned("SeviyeSeridi", root, Middle, {0, BannerAbove}, {0, 88}),
                            Engine::Assets::Load<Engine::Sprite>("Zelk/W5/Hud/seviye_seridi#serit")));
    ui->_banner = ZelkUiKit::Text(Pinned("SeviyeBildirimi", root, Middle, {0, BannerAbove}, {900, 70}), "", 40,
                                  Color::Of(255, 216, 74), Align::Center);
    ui->_banner->SetBold(true);
    if (ZelkMobileHud::Wanted()) {    // the player's frame reaches further to the middle there, beside a notch even more
        ui->_banner->Box().SetPosition({90, BannerAbove});
        ui->_banner->Box().SetWidth(440);
        ui->_banner->SetWrap(false);
        // With wrapping off, a long text shrinks from 40 down to 24 to fit the 440.
        ui->_banner->SetAutoSize(24, 40);
    }
    ui->_banner->SetOutline(0.2f, Color::Of(40, 20, 0));
    // Copied after the phone branch has moved the banner, or the ribbon would stay in the middle.
    // PlaceBanner later changes the height of both and keeps this X.
    ui->_ribbon->SetPosition(ui->_banner->Box().Position());
    ui->BuildRelivePanel(root);
    // Has to follow the last piece added to root, as it goes over the children there are. The root
    // itself stays active, for LateUpdate runs on it.
    for (const auto& piece : root->MyNode().Children())
        piece->SetActive(piece.get() == &ui->_monsters->MyNode());
    return ui;
}

// The label only names the node; what is read on the bar comes from Gauge::Show. In the player's
// frame HP takes 36 to 58 and MP 62 to 84, which leaves 8 of the 92 below.
ZelkCombatUi::Gauge ZelkCombatUi::Bar(const Ref<Box>& parent, std::string_view label, float y, const Color& color)
{
    const Ref<Box> bar = TopStrip(std::string(label) + "Cubugu", parent, 10, 10, y, 22);
    Img(bar, Back);
    const Gauge gauge{Fill(bar, color), ZelkUiKit::Text(Stretch("Metin", bar, 6, 0, 6, 0), "", 15, {}, Align::Center)};
    gauge.Text->SetOutline(0.15f, {0, 0, 0});
    return gauge;
}

void ZelkCombatUi::BuildFrames(const Ref<Box>& root)
{
    PlayerFrame = FramedPanel(TL("OyuncuCercevesi", root, 12, 12, 330, 92));
    _name = ZelkUiKit::Text(TopStrip("Ad", PlayerFrame, 10, 10, 4, 28), "", 20, {}, Align::Left);
    _hp = Bar(PlayerFrame, "HP", 36, HpColor);
    _mp = Bar(PlayerFrame, "MP", 62, MpColor);

    TargetFrame = FramedPanel(Pinned("HedefCercevesi", root, TopCenter, {0, -12}, {320, 66}));
    _targetName = ZelkUiKit::Text(TopStrip("Ad", TargetFrame, 10, 10, 4, 26), "", 19, Game::ZelkLabel::MonsterRed, Align::Center);
    _targetHp = Bar(TargetFrame, "HP", 34, HpColor);

    _expBar = Box::Create("DeneyimCubugu", root, {BottomLeft, BottomRight, BottomCenter, {}, {0, 10}});
    Img(_expBar, Back);
    // The text hangs on root and not on the bar, which is only 10 high, so LateUpdate has to
    // switch the two separately.
    _exp = {Fill(_expBar, ExpBarColor), ZelkUiKit::Text(Pinned("DeneyimMetni", root, BottomCenter, {0, 10}, {600, 22}), "", 15,
                                                        {1, 0.92f, 0.6f}, Align::Center)};
}

void ZelkCombatUi::BuildSkillBar(const Ref<Box>& root)
{
    constexpr int slots = 8;
    SkillBar = FramedPanel(Pinned("BeceriCubugu", root, BottomCenter, {110, 34}, {460, 64}));
    for (int n = 1; n <= slots; n++) {
        // Steps of 56 leave 6 between slots: the eighth starts at 8 + 56 * 7 = 400 and ends at 450
        // of 460.
        const Ref<Box> slot = Pinned(Base::Format("Yuva{0}", n), SkillBar, MiddleLeft, {8 + 56 * float(n - 1), 0}, {50, 50});
        Img(slot, Color{0.15f, 0.12f, 0.09f})->PointerTarget = true;
        // Just the first slot can be pressed; the others show their number and nothing else.
        if (n == 1) {
            _skillIcon = Icon(Inset("Simge", slot, 3), nullptr);
            _skillIcon->SetEnabled(false);
            _skillName = ZelkUiKit::Text(Inset("Ad", slot, 1), "", 11, {}, Align::Bottom);
            SkillSlot0 = slot->Add<Button>();
            SkillSlot0->Clicked.Add([this] { OnSkillSlot0(); });
        }
        ZelkUiKit::Text(TL("Tus", slot, 2, 1, 16, 16), Base::ToText(n), 13, {1, 1, 1, 0.8f}, Align::TopLeft);
    }
}

void ZelkCombatUi::BuildRelivePanel(const Ref<Box>& root)
{
    // The order is part of the request: the index plus 1 goes to RequestRelive, so the second
    // caption sends 2. The Relive...Button getters count on the same order, and there must be a
    // caption for each element of _relive.
    static constexpr const char* choices[] = {"Diriliş noktasında diril", "Ana şehirde diril", "Yerinde diril (100 puan)"};
    RelivePanel = FramedPanel(Pinned("DirilisPenceresi", root, Middle, {0, 40}, {420, 260}));
    ZelkUiKit::Text(TopStrip("Baslik", RelivePanel, 15, 15, 10, 34), "Öldünüz", 26, Color::Of(255, 90, 74), Align::Center);
    _reliveStatus = ZelkUiKit::Text(TopStrip("Metin", RelivePanel, 20, 20, 48, 46), "", 17, {0.92f, 0.9f, 0.85f}, Align::Center);
    for (size_t i = 0; i < _relive.size(); i++) {
        Ref<Label> caption;
        _relive[i] = ZelkUiKit::Button(std::string("Dugme_") + choices[i], RelivePanel, choices[i], 18, {}, &caption);
        caption->SetAlign(Align::Midline);
        ZelkW5Ui::Place(BoxOf(_relive[i]), TopCenter, TopCenter, {0, -104 - 42 * float(i)}, Vec2{320, 36});
        _relive[i]->Clicked.Add([this, type = uint16_t(i + 1)] {
            // Looked up at the click, as there may be no combat when the panel is built.
            if (Combat())
                Combat()->RequestRelive(type);
        });
    }
}

// The caller has to place the bar and stamp SeenIn in the same frame, or the sweep in
// ShowMonsterBars removes it again.
ZelkCombatUi::MonsterBar ZelkCombatUi::AddMonsterBar(uint32_t crid) const
{
    const Ref<Box> bar = ZelkW5Ui::R(Base::Format("HP_{0}", crid), _monsters, Middle, {}, {64, 7}, BottomCenter);
    Img(bar, Color{0, 0, 0, 0.75f});
    return {bar, BoxOf(Img(Inset("Dolu", bar, 1), HpColor))};
}

}
