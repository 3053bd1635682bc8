#include "Base/EnumName.h"
#include "Features/Combat/ZelkRelivePoints.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkFindPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkRadarVip.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Map/ZelkW5FindPathUi.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5RadarObjs.h"
#include "UI/Hud/ZelkW5RadarVips.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using World::AutoPathState;

namespace {

/// Everybody around has a mark on the radar, right where he stands.
class LiveRadar final : public Scenario {
    using Kind = UI::ZelkW5RadarObjs::Kind;

    /// Where a mark of that place belongs, from the middle of the disc; none outside of it.
    std::optional<Vec2> OnDisc(Vec2 place) const
    {
        const UI::ZelkRadarView& view = *client->ui->MainHud->RadarView;
        const float diameter = UI::ZelkW5Hud::Instance->RadarDiameter();
        const Vec2 offset = (place - view.Center()) * (diameter / view.viewMeters);
        return offset.Length() <= diameter / 2 ? std::optional(offset) : std::nullopt;
    }
    /// Services have marks of another layer.
    bool IsListed(const Npc& npc) const
    {
        const auto& all = Systems::ZelkSystems::Modules()->RadarVip->Vips;
        const auto here = all.find(client->SceneId);
        return here != all.end() && std::ranges::count(here->second, int32_t(npc->crid), &Game::ZelkRadarVipInfo::Erid) > 0;
    }

    Routine Steps() override
    {
        const auto radar = UI::ZelkW5RadarObjs::Instance;
        Check(bool(radar), "1 radar nesne katmanı (ZelkW5RadarObjs) kuruldu");
        const auto view = client->ui->MainHud->RadarView;
        const float diameter = UI::ZelkW5Hud::Instance->RadarDiameter(), meters = view ? view->viewMeters : 0;
        const bool hasView = diameter > 1 && meters > 0;
        Check(hasView, Format("1 radar görünümü (ZelkRadarView): çap {0:0.#} px = {1:0.#} m (yarıçap {2:0.#} m)", diameter,
                              meters, meters / 2));
        if (!radar || !hasView)
            co_return;
        co_await Seconds(1);
        std::vector<std::string> missing;
        int32_t seen = 0;
        UI::ZelkW5RadarObjs::Mark worst;
        float worstError = -1;
        for (const Npc& npc : Npcs()) {
            const auto place = OnDisc(npc->Pos2());
            if (!place || npc->dead || IsListed(npc))
                continue;
            seen++;
            const auto mark = radar->MarkOf(npc->crid);
            if (!mark) {
                missing.push_back(npc->displayName);
                continue;
            }
            const bool isHostile = mark->kind == Kind::Monster || mark->kind == Kind::Boss;
            const bool isRight = isHostile == npc->isMonster && mark->name == npc->displayName;
            const float error = isRight ? (mark->rect->Position() - *place).Length() : diameter;
            if (error > worstError) {
                worstError = error;
                worst = *mark;
            }
        }
        const int32_t npcs = radar->Count(Kind::Npc), shops = radar->Count(Kind::Shop), monsters = radar->Count(Kind::Monster),
                      bosses = radar->Count(Kind::Boss), marks = npcs + shops + monsters + bosses;
        Check(missing.empty() && marks == seen,
              Format("1 radar: dairedeki çizilebilir birim {0} = birim işareti {1} (görüşte {2} birim; gösterilen {3}: NPC {4}, "
                     "dükkân {5}, canavar {6}, boss {7}, yabancı {8}, diriliş {9})",
                     seen, marks, Npcs().size(), radar->Shown, npcs, shops, monsters, bosses, radar->Count(Kind::Stranger),
                     radar->Count(Kind::Relive))
                  + Judges::Named(missing));
        Check(
            worstError >= 0 && worstError <= 3,
            Format("1 radar: NPC işareti «{0}» (CRID {1}) MarkOf konumu beklenen ofsetle uyuşuyor (fark {2:0.##} px, en büyüğü)",
                   worst.name, worst.crid, worstError));
        Check(npcs + shops > 0, Format("1 radar: en az bir NPC işareti (NPC {0}, dükkân {1})", npcs, shops));
        CheckInside();
        const auto vips = UI::ZelkW5RadarVips::Instance;
        Step("1 radar VIP katmanı: " + (vips ? Format("{0} işaret (sahne {1})", vips->Shown, vips->ShownScene) : "yok"));
        Step(Format("1 ZelkRelivePoints.ForScene({0}) = {1} nokta", client->SceneId,
                    World::ZelkRelivePoints::ForScene(client->SceneId).size()));
        co_await Shot("1_radar");
    }

    void CheckInside()
    {
        const float radius = UI::ZelkW5Hud::Instance->RadarDiameter() / 2;
        float farthest = 0;
        int32_t shown = 0, outside = 0;
        for (const auto& mark : UI::ZelkW5RadarObjs::Instance->Marks) {
            if (!mark->rect->MyNode().Active())
                continue;
            const float distance = mark->rect->Position().Length();
            shown++;
            farthest = std::max(farthest, distance);
            outside += distance > radius + 1;
        }
        Check(radius > 0 && outside == 0,
              Format("1 radar: {0} işaretin hepsi dairenin içinde (yarıçap {1:0.#} px, en uzak {2:0.#} px, dışarıda {3})", shown,
                     radius, farthest, outside));
    }
};

/// The finder under the radar leads the character to what was chosen.
class LiveFinder final : public Scenario {
    static constexpr const char* Reason = "F2 canlı tezgâh";
    const Engine::Ref<UI::ZelkW5FindPathUi> _finder = UI::ZelkW5FindPathUi::Instance;

    Routine Steps() override
    {
        World::ZelkAutoPath& path = *Systems::ZelkSystems::Modules()->AutoPath;
        Check(bool(_finder), "2 bulucu (ZelkW5FindPathUi) + oto-yol modülü kuruldu");
        const auto button = UI::ZelkW5Hud::Instance->RadarButtonRect("Bul");
        Check(button && button->MyNode().Active(), "2 radar «Bul» düğmesi");
        if (!_finder || !button)
            co_return;
        undo.Later([this, &path] {
            path.Cancel(Reason);
            _finder->Hide();
        });
        co_await Hands::Click(button);
        co_await Seconds(0.4);
        Check(_finder->Shown(), "2 «Bul» tıkı → bulucu açık");
        Check(!_finder->Rows.empty() && !_finder->RowText(0).empty(),
              Format("2 bulucu listesi: {0} {1} satır, ilk «{2}»", Base::EnumName(_finder->Kind()), _finder->Rows.size(),
                     _finder->RowText(0)));
        Check(Judges::IsOnScreen(_finder->PanelRect()), "2 bulucu ekranın içinde");
        co_await Shot("2_bulucu");
        Check(UI::ZelkW5EscOrder::PressForTest() && !_finder->Shown(), "2 ESC bulucuyu kapatır");
        _finder->Toggle();
        co_await Seconds(0.3);

        const Vec2 from = Here();
        const auto distance = [from](const World::ZelkFindPath::Row& row) {
            return InRange(row) ? (Vec2{float(row.X), float(row.Z)} - from).Length() : 0;
        };
        const auto farthest = std::ranges::max_element(_finder->Rows, {}, distance);
        _finder->ClickRow(int32_t(farthest - _finder->Rows.begin()));
        co_await Frames(1);
        Check(_finder->LastGo.starts_with("yol →"), "2 satır tıkı oto-yolu başlattı: " + _finder->LastGo);
        Check(path.Target && path.State == AutoPathState::Walking,
              Format("2 ZelkAutoPath etkin: {0}, hedef ({1:0}, {2:0})", Base::EnumName(path.State),
                     path.Target ? path.Target->X : 0, path.Target ? path.Target->Z : 0));
        co_await Seconds(3);
        const Vec2 now = Here();
        Check((now - from).Length() > 1,
              Format("2 3 sn sonra oyuncu yer değiştirdi: {0:0.#} m (({1:0}, {2:0}) → ({3:0}, {4:0}), oto-yol {5})",
                     (now - from).Length(), from.X, from.Y, now.X, now.Y, Base::EnumName(path.State)));
        path.Cancel(Reason);
        co_await Seconds(0.5);
        const Vec2 stopped = Here();
        co_await Seconds(0.5);
        Check(path.State == AutoPathState::Idle && (Here() - stopped).Length() < 0.1f,
              "2 yol durduruldu (ZelkAutoPath.Cancel): " + Base::EnumName(path.State));
    }
};

const Scenario::Entry<LiveRadar> radar({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 1});
const Scenario::Entry<LiveFinder> finder({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 2});

}

}
