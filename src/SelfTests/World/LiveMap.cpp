#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5MapWin;

namespace {

/// The map of the own scene, the world, and another scene from there.
class LiveMap final : public Scenario {
    Routine Steps() override
    {
        const auto map = client->ui->WorldMap;
        ZelkW5MapWin* const win = UI::ZelkW5Windows::Instance->Find<ZelkW5MapWin>();
        if (!map || !win)
            co_return Fail("harita penceresi yok");
        const int32_t own = client->SceneId;
        if (!map->Open())
            map->Toggle();
        undo.Later([map] {
            if (map->Open())
                map->Toggle();
        });
        co_await Seconds(0.8);
        Check(map->Open() && map->OwnScene() && map->HasMap() && win->Tabs->IsVisible(ZelkW5MapWin::TabWorld),
              Format("harita açık, kendi sahnesi {0}", own));
        win->Tabs->Select(ZelkW5MapWin::TabWorld);
        co_await Seconds(0.4);
        Check(win->WorldOpen && win->WorldPage->MyNode().Active() && win->WorldButtons.size() == 8,
              Format("dünya sayfası: {0} açık bölge", win->WorldButtons.size()));
        Records since(*this);
        co_await Hands::Click(win->WorldLockedButtons.at(0));
        co_await Frames(1);
        Check(since.ToldKey("6832:F2.DUNYA.KILITLI") && win->WorldOpen, "kilitli bölge tıkı → 6832, sayfa açık kalır");
        co_await Shot("3_harita_dunya");

        constexpr int32_t other = 4;
        const auto region = std::ranges::find(ZelkW5MapWin::WorldScenes, other) - ZelkW5MapWin::WorldScenes.begin();
        co_await Hands::Click(win->WorldButtons.at(size_t(region)));
        co_await Seconds(0.8);
        Check(!win->WorldOpen && map->ViewScene == other && !map->OwnScene() && win->ListScene == other && map->HasMap()
                  && !map->PlayerMarker->MyNode().Active() && win->Tabs->Selected == ZelkW5MapWin::TabRegion,
              Format("bölge düğmesi: sahne {0} haritası, oyuncu oku yok, liste {1} satır", other, win->ListRows.size()));
        co_await Shot("3_harita_baska_sahne");
        win->Tabs->Select(ZelkW5MapWin::TabRegion);
        co_await Seconds(0.5);
        Check(map->OwnScene() && map->ViewScene == -1 && map->ShownScene() == own && win->ListScene == own,
              Format("«Mevcut» sekmesi → kendi haritası (sahne {0})", map->ShownScene()));
        map->Toggle();
        co_await Frames(1);
        Check(!map->Open(), "harita kapandı");
    }
};

const Scenario::Entry<LiveMap> entry({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 3, .Label = "harita: "});

}

}
