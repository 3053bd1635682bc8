/*
 * Checks the radar's service marks against lists that it makes up itself and feeds in as server
 * messages. Steps waits for the radar, pins the scene number, spreads services around the radar's
 * centre and sends them. CheckMarks and CheckTip then read the marks of this first list, so they
 * have to run before CheckChanges, which replaces it. The layer, centre and range are set once in
 * Steps and used by the other routines, which must not run without them.
 */
#include "UI/Hud/ZelkW5RadarVips.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkRadarVip.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

#include <numbers>

namespace Zelk::SelfTests {

using Base::Format;
using Base::Vec2;
using Engine::Routine;
using Game::ZelkRadarVipInfo;
using UI::ZelkW5RadarVips;

/// Shops and services on the radar: who gets a mark, where it stands, what it shows, and when all are hidden.
class ZelkW5RadarVipsTest final : public Scenario {
    static constexpr uint16_t Scene = 1;
    static constexpr uint32_t NameText = 31714;
    // The types take the ids 9000 to 9015. The special cases here and in CheckChanges lie below
    // 9000, so no id occurs twice.
    static constexpr int32_t FirstErid = 9000, Types = 16, Unmarked = 8999, Distant = 8998;

    Routine Steps() override;
    Routine CheckMarks();
    Routine ShowPictures();
    Routine CheckTip();
    Routine CheckChanges();
    void Tell(const std::vector<ZelkRadarVipInfo>& vips) const;

    static std::string Bytes(const ZelkRadarVipInfo& vip)
    {
        // The order of the fields is the layout of the message. Tell and the single addition in
        // CheckChanges share it.
        return Protocol::Game::ArchiveExtensions::Pack(vip.Erid, vip.X, vip.Z, vip.NameTextId, vip.IconType);
    }
    // A mark can exist and still be hidden, so both are asked; an unknown id gives false.
    bool IsShown(int32_t erid) const { return _layer->MarkOf(erid) && _layer->MarkOf(erid)->rect->MyNode().Active(); }

    Engine::Ref<ZelkW5RadarVips> _layer;
    Vec2 _centre;
    float _range = 0;
};

namespace {

const Scenario::Entry<ZelkW5RadarVipsTest> w5RadarVipsTest({.Switch = "-zelkW5RadarVipTest",
                                                            .Kind = ScenarioKind::Hosted,
                                                            .Host = "-zelkW5Offline",
                                                            .Order = 6,
                                                            .Label = "radar VIP: "});

// Indexed by service type, so it needs an entry for each of the 16 types, in order. Types 0, 13
// and 15 share one picture.
constexpr const char* Pictures[] = {"RadarDlgYellowPic",  "RadarDlgWeaponShop", "RadarDlgDefendShop", "RadarDlgStorage",
                                    "NpcShiChang",        "NpcTanWei",          "RadarDlgDakShop",    "RadarDlgDrugShop",
                                    "RadarDlgBazzarShop", "RadarDlgAlcohol",    "RadarDlgRedPic",     "NpcMaFan",
                                    "Conjure_man",        "RadarDlgYellowPic",  "PIC_BOSS",           "RadarDlgYellowPic"};

}

void ZelkW5RadarVipsTest::Tell(const std::vector<ZelkRadarVipInfo>& vips) const
{
    // The head holds scene, a zero and the number of entries, each 32 bits wide, and the entries
    // follow without gaps. The count has to agree with what is appended, and goes out once more as
    // an argument of Feed.
    std::string data = Protocol::Game::ArchiveExtensions::Pack(uint32_t(Scene), uint32_t(0), uint32_t(vips.size()));
    for (const ZelkRadarVipInfo& vip : vips)
        data += Bytes(vip);
    Feed(Protocol::Game::FmiCmd::FMI_STOC_RADAR_QUERY_VIPLIST_RETURN, Scene, uint16_t(vips.size()), 0, data);
}

Routine ZelkW5RadarVipsTest::Steps()
{
    co_await Await([] { return bool(ZelkW5RadarVips::Instance); }, 10);
    _layer = ZelkW5RadarVips::Instance;
    const auto* const module = Systems::ZelkSystems::Instance->RadarVip();
    const auto& radar = client->ui->MainHud->RadarView;
    // The routines below use these parts without asking again, so the test ends here if one is
    // absent.
    const bool isReady = _layer && module && UI::HudPlaces::Instance && radar;
    Check(isReady, Format("katman {0}, modül {1}, radar {2}", bool(_layer), module != nullptr, bool(radar)));
    if (!isReady)
        co_return;
    // Answers 1 whatever scene the client is in, to match the scene in the messages fed below.
    undo.Set(ZelkW5RadarVips::SceneHook, [] { return int32_t(Scene); });
    _centre = radar->Center();
    _range = radar->viewMeters;

    std::vector<ZelkRadarVipInfo> vips;
    for (int32_t type = 0; type < Types; type++) {
        // Places the types 22.5 degrees apart, with odd ones farther out so that neighbours do not
        // crowd. The range spans the whole diameter: with 100 the rim is at 50, even types stand
        // at 17.5 and odd ones at 35, all inside.
        const float turn = float(type) * 2 * std::numbers::pi_v<float> / Types, far = _range * 0.5f * (type % 2 ? 0.7f : 0.35f);
        vips.push_back({FirstErid + type, _centre.X + far * std::cos(turn), _centre.Y + far * std::sin(turn), NameText, type});
    }
    // Close to the centre, so only its type of -1 can keep it from getting a mark.
    vips.push_back({Unmarked, _centre.X + 5, _centre.Y + 5, NameText, -1});
    // A full range from the centre is twice the radius: this one has to get a mark, but a hidden
    // one.
    vips.push_back({Distant, _centre.X + _range, _centre.Y, NameText, 0});
    Tell(vips);
    // Gives the layer time to turn the new list into marks before they are counted.
    co_await Frames(2);
    const auto known = module->Vips.find(Scene);
    Check(known != module->Vips.end() && known->second.size() == vips.size(), "13373 sahne 1: 18 VIP");
    co_await CheckMarks();
    co_await CheckTip();
    co_await CheckChanges();
}

Routine ZelkW5RadarVipsTest::CheckMarks()
{
    // The 16 types and the distant one make 17; the eighteenth entry has no mark.
    Check(_layer->Marks.size() == 17 && !_layer->MarkOf(Unmarked),
          Format("NO_SHOW (−1) çizilmez: işaret {0}", _layer->Marks.size()));
    // Shown counts only the visible marks, so the distant one is missing from it although MarkOf
    // finds it.
    Check(_layer->Shown == Types && _layer->MarkOf(Distant) && !IsShown(Distant),
          Format("daire dışındaki gizli, görünen {0}", _layer->Shown));
    for (int32_t type = 0; type < Types; type++) {
        const auto* const mark = _layer->MarkOf(FirstErid + type);
        Check(mark && mark->picture == Pictures[type] && mark->img && mark->img->Sprite(),
              Format("simge türü {0} → {1}", type, mark ? mark->picture : "yok"));
    }
    if (const auto* const mark = _layer->MarkOf(FirstErid)) {
        const float diameter = UI::ZelkW5HudRadar::Instance->RadarDiameter();
        // Diameter over range gives the pixels for one unit of the world. With a diameter of 200
        // and a range of 100, type 0, which lies 17.5 along X, belongs at (35, 0).
        const Vec2 wanted = (Vec2{mark->vip.X, mark->vip.Z} - _centre) * (diameter / _range), at = mark->rect->Position();
        const Engine::Rect& area = mark->rect->Area();    // from its pivot
        // The area is told from the pivot, so a left edge at 0 and an upper edge at 0 mean that
        // the pivot is the upper left corner. The position may be off by less than 0.6.
        Check((at - wanted).Length() < 0.6f && area.X == 0 && std::abs(area.Y + area.Height) < 0.01f,
              Format("konum: sol üst köşe noktada ({0:0.#},{1:0.#} / {2:0.#},{3:0.#})", at.X, at.Y, wanted.X, wanted.Y));
    }
    co_await Shot("radar_vip");
    co_await ShowPictures();
}

/// All pictures side by side, four times as large.
Routine ZelkW5RadarVipsTest::ShowPictures()
{
    namespace Ui = UI::ZelkW5Ui;
    constexpr int32_t columns = 8;
    const auto sheet = Ui::R("SimgeTablosu", &client->ui->canvas->Box(), {0.5f, 0.5f}, {}, {1200, 300});
    Ui::Img(sheet, {0.15f, 0.15f, 0.15f, 1});
    for (int32_t type = 0; type < Types; type++) {
        // Eight cells to a row: type 9 falls in column 1 of row 1, at 158 and 155. The last column
        // ends at 1186 and the second row at 290, within the sheet of 1200×300.
        const auto cell =
            Ui::TL(Format("t{0}", type), sheet, float(type % columns) * 148 + 10, float(type / columns) * 145 + 10, 140, 135);
        // Without a sprite the cell keeps only its caption, so a missing picture shows up as a gap
        // in the shot.
        if (const auto sprite = ZelkW5RadarVips::Pic(Pictures[type]))
            Ui::Img(Ui::TL("p", cell, 4, 4, 4 * sprite->Size().X, 4 * sprite->Size().Y), sprite);
        Ui::Text(Ui::TL("y", cell, 0, 112, 140, 22), Format("{0}: {1}", type, Pictures[type]), 13, {1, 1, 1, 1});
    }
    co_await Shot("radar_vip_simgeler");
    // The sheet would otherwise cover the shots that follow.
    sheet->MyNode().Destroy();
}

Routine ZelkW5RadarVipsTest::CheckTip()
{
    // Type 6 stands inside the circle, so its mark is visible. All services carry the same name,
    // so the text to expect does not depend on this choice.
    const auto* const mark = _layer->MarkOf(FirstErid + 6);
    const auto tip = mark ? mark->rect->MyNode().FindBelow<UI::ZelkW5HudTip>() : nullptr;
    Check(bool(tip), "işaretin ipucu var");
    if (!tip)
        co_return;
    Engine::Ui::PointerEvent pointer;
    tip->PointerEntered(pointer);
    co_await Frames(1);
    const std::string name = Game::ZelkTexts::Format(Game::ZelkTexts::Get(NameText)).Source();
    // The name must not be empty, since a missing text and a missing tip would otherwise count as
    // equal.
    Check(!name.empty() && UI::HudTips::TipShown() == name, "üzerine gelince ad: «" + UI::HudTips::TipShown() + "»");
    co_await Shot("radar_vip_ad");
    // Takes the pointer away again, so the tip does not stay open during the next checks.
    tip->PointerLeft(pointer);
}

Routine ZelkW5RadarVipsTest::CheckChanges()
{
    constexpr int32_t added = 8997, only = 8996;
    // This message carries one bare entry without the head that Tell writes, and adds to the list
    // instead of replacing it.
    Feed(Protocol::Game::FmiCmd::FMI_STOC_ADD_RADAR_VIP, Scene, 0, 0,
         Bytes({added, _centre.X - 10, _centre.Y - 10, NameText, 6}));
    co_await Frames(2);
    Check(IsShown(added), "13374 → yeni işaret eklendi");
    Tell({{only, _centre.X + 12, _centre.Y - 8, NameText, 0}});
    co_await Frames(2);
    // Exactly one mark proves that the earlier ones are gone, including the one just added, and
    // not merely that the new one came.
    Check(_layer->Marks.size() == 1 && _layer->MarkOf(only) && _layer->Shown == 1,
          Format("13373 listeyi değiştirdi: {0} işaret", _layer->Marks.size()));

    Restores setting;
    setting.Setting("ui_HideNPCRadarMark", 1);
    co_await Frames(1);
    // Only the visible count falls to 0. No list is sent in between, so the mark that returns
    // below must come from the one already known.
    Check(_layer->Shown == 0, "NPC radar işaretlerini gizle → VIP gizli");
    setting.Setting("ui_HideNPCRadarMark", 0);
    co_await Frames(1);
    Check(_layer->Shown == 1, "ayar geri → görünür");
}

}
