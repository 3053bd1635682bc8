/*
 * Walks the world map through the views a player can reach: the own scene, the page of regions, a
 * locked region, another scene and back to the own one. Each stage starts from the state the
 * previous one left, so the stages can't be reordered freely. After a click, a tab change or a
 * toggle the routine waits before it checks, which gives the interface time to settle. It runs
 * under the shared live host with order 3, while the radar and finder scenarios there take 1 and
 * 2.
 */
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "SelfTests/World/LivePart.h"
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
class LiveMap final : public LivePart {
    Routine Steps() override
    {
        const auto map = client->ui->WorldMap;
        ZelkW5MapWin* const win = UI::ZelkW5Windows::Instance->Find<ZelkW5MapWin>();
        Check(map && win, "3 büyük harita (ZelkWorldMapUi + ZelkW5MapWin) kuruldu");
        if (!map || !win)
            co_return;
        const int32_t own = client->SceneId;
        // Toggle flips the state, so it is called only when the map is closed; on an open map it
        // would close it.
        if (!map->Open())
            map->Toggle();
        // Asks Open() anew when it runs, because the last stage closes the map itself and a blind
        // Toggle would open it again.
        undo.Later([map] {
            if (map->Open())
                map->Toggle();
        });
        co_await Seconds(0.8);
        Check(map->Open() && map->OwnScene() && map->HasMap() && win->Tabs->IsVisible(ZelkW5MapWin::TabWorld),
              Format("3 harita açık (kendi sahnesi {0}, harita resmi {1}), «Dünya» sekmesi görünür", own,
                     map->HasMap() ? "var" : "yok"));
        win->Tabs->Select(ZelkW5MapWin::TabWorld);
        co_await Seconds(0.4);
        // An Image without a sprite counts as no picture, so a button that was built but whose
        // artwork didn't load fails the check below.
        const auto hasPicture = [](const Engine::Node& node) {
            const auto image = node.Find<Engine::Ui::Image>();
            return image && image->Sprite();
        };
        // The size is tested along with all_of, which is true for an empty list and would let a
        // page without buttons pass.
        Check(win->WorldOpen && win->WorldPage->MyNode().Active() && win->WorldButtons.size() == 8
                  && std::ranges::all_of(win->WorldButtons, [&](const auto& each) { return hasPicture(each->MyNode()); }),
              Format("3 dünya sayfası: 8 açık bölge düğmesi, resimleri yüklü ({0})", win->WorldButtons.size()));
        const auto background = win->WorldPage->MyNode().FindChild("BK_MAIN");
        Check(background && hasPicture(*background), "3 dünya arka plan sprite'ı (BK_MAIN)");
        // Records and click count are both taken before the click, so the check sees what this
        // click brought: a count of 2 has to become 3. With no locked button nothing is clicked
        // and the check fails.
        Records since(*this);
        const int32_t clicks = win->WorldLockedClicks;
        if (!win->WorldLockedButtons.empty())
            co_await Hands::Click(win->WorldLockedButtons[0]);
        co_await Frames(1);
        Check(since.ToldKey("6832:F2.DUNYA.KILITLI") && win->WorldLockedClicks == clicks + 1 && win->WorldOpen,
              Format("3 kilitli bölge tıkı → 6832 kaydı, sayfa açık kalır ({0} kilitli)", win->WorldLockedButtons.size()));
        co_await Shot("3_harita_dunya");

        // Takes the first listed scene that isn't the own one. The result is dereferenced at once,
        // so WorldScenes has to hold such a scene.
        const int32_t other = *std::ranges::find_if(ZelkW5MapWin::WorldScenes, [own](int32_t scene) { return scene != own; });
        win->PickWorld(other);
        co_await Seconds(0.8);
        Check(!win->WorldOpen && map->ViewScene == other && !map->OwnScene() && win->ListScene == other
                  && win->Tabs->Selected == ZelkW5MapWin::TabRegion,
              Format("3 bölge düğmesi (sahne {0}): o sahnenin haritası, OwnScene {1}, liste sahne {2} ({3} satır), başlık «{4}»",
                     other, map->OwnScene(), win->ListScene.value_or(-1), win->ListRows.size(), win->Title->Text()));
        Check(map->HasMap() && !map->PlayerMarker->MyNode().Active(),
              Format("3 sahne {0}: harita resmi yüklü, oyuncu oku yok", other));
        co_await Shot("3_harita_baska_sahne");
        // The check after PickWorld has already found this tab selected, so the way back depends
        // on Select acting on the current tab too. If it ignored a repeated choice, the other
        // scene would stay on show.
        win->Tabs->Select(ZelkW5MapWin::TabRegion);
        co_await Seconds(0.5);
        // Back home ViewScene holds -1 rather than a scene id, while ShownScene() still gives the
        // real one; hence the two are compared with different values.
        Check(map->OwnScene() && map->ViewScene == -1 && map->ShownScene() == own && win->ListScene == own,
              Format("3 «Mevcut» sekmesi → kendi haritası (sahne {0})", map->ShownScene()));
        map->Toggle();
        co_await Frames(1);
        Check(!map->Open(), "3 harita kapandı");
    }
};

const Scenario::Entry<LiveMap> liveMap({.Kind = ScenarioKind::Hosted, .Host = LivePart::Host, .Order = 3});

}

}
