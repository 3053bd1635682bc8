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
        if (!radar || !client->ui->MainHud->RadarView)
            co_return Fail("radar nesne katmanı ya da radar görünümü yok");
        co_await Seconds(1);
        std::vector<std::string> missing, astray;
        int32_t seen = 0, people = 0;
        for (const Npc& npc : Npcs()) {
            const auto place = OnDisc(npc->Pos2());
            if (!place || npc->dead || IsListed(npc))
                continue;
            seen++;
            people += !npc->isMonster;
            const auto mark = radar->MarkOf(npc->crid);
            if (!mark)
                missing.push_back(npc->displayName);
            else if ((mark->rect->Position() - *place).Length() > 3 || mark->name != npc->displayName)
                astray.push_back(npc->displayName);
        }
        const int32_t marks =
            radar->Count(Kind::Npc) + radar->Count(Kind::Shop) + radar->Count(Kind::Monster) + radar->Count(Kind::Boss);
        Check(people > 0 && missing.empty() && marks == seen,
              Format("dairedeki {0} birim = {1} işaret", seen, marks) + Judges::Named(missing));
        Check(astray.empty(), "işaretler birimlerin yerinde ve adıyla" + Judges::Named(astray));
        const float radius = UI::ZelkW5Hud::Instance->RadarDiameter() / 2;
        const auto isOutside = [radius](const auto& mark) {
            return mark->rect->MyNode().Active() && mark->rect->Position().Length() > radius + 1;
        };
        Check(std::ranges::none_of(radar->Marks, isOutside), "bütün işaretler dairenin içinde");
        co_await Shot("1_radar");
    }
};

/// The finder under the radar leads the character to what was chosen.
class LiveFinder final : public Scenario {
    const Engine::Ref<UI::ZelkW5FindPathUi> _finder = UI::ZelkW5FindPathUi::Instance;

    Routine Steps() override
    {
        const auto button = UI::ZelkW5Hud::Instance->RadarButtonRect("Bul");
        World::ZelkAutoPath& path = *Systems::ZelkSystems::Modules()->AutoPath;
        if (!_finder || !button)
            co_return Fail("bulucu ya da radarın «Bul» düğmesi yok");
        undo.Later([this, &path] {
            path.Cancel("F2 canlı");
            _finder->Hide();
        });
        co_await Hands::Click(button);
        co_await Seconds(0.4);
        Check(_finder->Shown() && !_finder->Rows.empty() && !_finder->RowText(0).empty(),
              Format("«Bul» tıkı → bulucu açık, {0} satır, ilk «{1}»", _finder->Rows.size(), _finder->RowText(0)));
        Check(Judges::IsOnScreen(_finder->PanelRect()), "bulucu ekranın içinde");
        co_await Shot("2_bulucu");
        Check(UI::ZelkW5EscOrder::PressForTest() && !_finder->Shown(), "ESC bulucuyu kapatır");
        _finder->Toggle();
        co_await Seconds(0.3);

        const Vec2 from = Here();
        const auto distance = [from](const World::ZelkFindPath::Row& row) {
            return InRange(row) ? (Vec2{float(row.X), float(row.Z)} - from).Length() : 0;
        };
        const auto farthest = std::ranges::max_element(_finder->Rows, {}, distance);
        _finder->ClickRow(int32_t(farthest - _finder->Rows.begin()));
        co_await Frames(1);
        Check(_finder->LastGo.starts_with("yol →") && path.Target && path.State == AutoPathState::Walking,
              "satır tıkı oto-yolu başlattı: " + _finder->LastGo);
        co_await Seconds(3);
        Check((Here() - from).Length() > 1, Format("3 sn sonra oyuncu yer değiştirdi: {0:0.#} m", (Here() - from).Length()));
        path.Cancel("F2 canlı");
        co_await Seconds(0.5);
        const Vec2 stopped = Here();
        co_await Seconds(0.5);
        Check(path.State == AutoPathState::Idle && (Here() - stopped).Length() < 0.1f,
              Format("yol durduruldu (durum {0}, {1:0.0} m)", int32_t(path.State), (Here() - stopped).Length()));
    }
};

const Scenario::Entry<LiveRadar> radar({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 1, .Label = "radar: "});
const Scenario::Entry<LiveFinder>
    finder({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 2, .Label = "bulucu: "});

}

}
