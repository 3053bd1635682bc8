/*
 * Drives the big map window through one long test whose parts build on each other. Play gives up
 * when the map or the parts of its window are missing, registers the cleanup, opens the map and
 * awaits seven parts in a fixed order. LiveMarks adds the monster and the fake quest that Passing
 * and Filters rely on, and OtherMap closes the map because Enemy has to start from a closed one.
 * Short waits stand between an action and its check so that the window can catch up.
 */
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkRelivePoints.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/World/MonsterInitData.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/World/MapStep.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5HudTaskMarks.h"
#include "UI/Map/ZelkW5MapLive.h"
#include "UI/Map/ZelkW5MapNpcs.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Image;
using UI::ZelkW5MapNpcs;
using UI::ZelkW5MapWin;

namespace {

/// The window of the world map: who and what is on it, its filters, the page of the world, and the maps of other scenes.
class WorldMap final : public MapStep {
    using Kind = UI::ZelkW5RadarObjs::Kind;
    // These numbers serve both as filter ids for FilterOn and SetFilter and as positions in the
    // lists of filter boxes, labels and marks.
    static constexpr int32_t ActivityBox = 8, MonsterBox = 9, TaskBox = ZelkW5MapNpcs::TaskBox;
    static constexpr uint32_t FakeQuest = 9703;

    Ref<UI::ZelkWorldMapUi> _map;
    ZelkW5MapWin* const _win = UI::ZelkW5Windows::Instance->Find<ZelkW5MapWin>();
    // Set by LiveMarks and read again by Passing, which has to name exactly the same point to make
    // it flash.
    Vec2 _questAt;

    Routine Play() override
    {
        _map = client->ui->WorldMap;
        if (!_map || !_win || !_win->Live || !_win->Npcs)
            co_return Fail("harita penceresi yok");
        co_await Meet();
        // The map may be open or closed when the step ends, depending on where it stopped. Toggle
        // alone would open a closed one, hence the test.
        undo.Later([this] {
            if (_map->Open())
                _map->Toggle();
        });
        // The capture reads each filter's state now, before the checks change it, so every lambda
        // carries the value to put back.
        for (const int32_t box : {ActivityBox, MonsterBox, TaskBox})
            undo.Later([this, box, on = ZelkW5MapNpcs::FilterOn(box)] { _win->Npcs->SetFilter(box, on); });
        // Toggle flips the state, so a map that is already open must be left alone.
        if (!_map->Open())
            _map->Toggle();
        co_await Seconds(0.8);
        Check(_win->Tabs->IsVisible(ZelkW5MapWin::TabWorld) && _win->ListPanel->MyNode().Active() && !_win->ListRows.empty(),
              Format("m03 büyük harita: «Dünya» sekmesi görünür, bulucu listesi {0} satır (sahne {1})", _win->ListRows.size(),
                     _win->ListScene.value_or(-1)));
        Check(Judges::IsOnScreen(_win->ListPanel), "m03 liste paneli ekranın içinde");
        co_await Shot("m03_harita_liste");

        co_await Icons();
        co_await LiveMarks();
        co_await Passing();
        co_await Filters();
        co_await WorldPage();
        co_await OtherMap();
        co_await Enemy();
    }

    // Clicks the box as a player would, which flips its filter. The checks call Show first, so
    // that the click is known to switch the filter off.
    Routine Press(int32_t box)
    {
        co_await Hands::Click(_win->Npcs->FilterBoxes[size_t(box)]);
        co_await Frames(2);
    }
    Routine Show(int32_t box)
    {
        _win->Npcs->SetFilter(box, true);
        co_await Frames(2);
    }

    Routine Icons()
    {
        constexpr int32_t activity = 34;
        const ZelkW5MapNpcs& npcs = *_win->Npcs;
        std::vector<std::string> labels;
        for (const auto& label : npcs.FilterLabels)
            labels.push_back(label->ShownText());
        Check(npcs.Scene == OwnScene && npcs.Shown > 0 && npcs.FilterBoxes.size() == 10 && npcs.FilterPanel->MyNode().Active()
                  && Judges::IsOnScreen(npcs.FilterPanel),
              Format("m03b harita NPC simgeleri: sahne {0}, {1} / {2} simge; 10 süzgeç kutusu ekranın içinde ({3})",
                     npcs.Scene.value_or(-1), npcs.Shown, npcs.Count, List(labels, " · ")));
        // Exactly one entry is wanted: none would mean that the map does not count the panel among
        // its mouse areas, and two that it was added twice.
        Check(
            ZelkW5MapNpcs::FilterOn(TaskBox) && npcs.FilterMarks[4]->Enabled()
                && std::ranges::count(_map->HitPanels(), npcs.FilterPanel) == 1,
            "m03b «Görev» kutusu açılışta işaretli (UpdateTipCheck); süzgeç levhası haritanın fare alanlarında (ExtraHitPanels)");
        co_await Shot("m03b_harita_npc_ikon");

        co_await Show(ActivityBox);
        // Both numbers are copied before the click because npcs is a reference to live data. With
        // 30 icons shown and 7 of this kind, the click must leave 23 and none of the kind, so the
        // other icons have to stay.
        const size_t shown = npcs.Shown, ofKind = npcs.ShownOf(activity);
        co_await Press(ActivityBox);
        Check(ofKind > 0 && npcs.ShownOf(activity) == 0 && !ZelkW5MapNpcs::FilterOn(ActivityBox)
                  && !npcs.FilterMarks[ActivityBox]->Enabled() && npcs.Shown == shown - ofKind,
              Format("m03b «{0}» kutusu kapatılınca o türün simgeleri gider ({1} → {2}; toplam {3} → {4})", labels[ActivityBox],
                     ofKind, npcs.ShownOf(activity), shown, npcs.Shown));
    }

    // ---- what lives

    Routine LiveMarks()
    {
        const UI::ZelkW5MapLive& live = *_win->Live;
        const auto marks = UI::ZelkW5HudTaskMarks::Instance;
        const std::string quest = UI::ZelkNoticeOut::T(92020);
        _questAt = at + Vec2{-40, 30};
        const auto init = std::make_shared<Protocol::Game::MonsterInitData>();
        init->HP = 100;
        init->RunSpeed = 5;
        init->WalkSpeed = 2;
        // Position and destination are equal, so the monster has nowhere to walk and stays where
        // the checks expect it. The flat map's Y goes into Z here.
        init->PosX = init->DestX = at.X + 20;
        init->PosZ = init->DestZ = at.Y - 15;
        constexpr uint32_t unknownKind = 3999001;
        Inject(Net::NpcObjectEvent{.Payload = {.Crid = Monster, .ExcelId = unknownKind, .ActorIdOverride = unknownKind},
                                   .Init = init});
        // Registered before the quest is inserted, so that the fake entry is taken off the shared
        // marks even if a later part stops early.
        undo.Later([marks] { marks->RemoveRadarTask(FakeQuest); });
        const std::array points{UI::ZelkW5HudTaskMarks::ScenePoint{OwnScene, _questAt.X, _questAt.Y}};
        marks->InsertRadarTask(FakeQuest, 0, points, quest);
        co_await Seconds(0.8);

        const auto* const stranger = live.ObjOf(Stranger);
        const bool isMonster = UI::ZelkW5RadarObjs::IsMonster(client->FindNpc(Monster));
        Check(isMonster && live.ObjOf(Monster) && stranger && stranger->kind == Kind::Stranger && stranger->name == "Yabancı",
              Format("m03c büyük harita canlı nesneler: sahte canavar ({0}) ve yabancı oyuncu nokta olarak çizildi ({1} nokta, "
                     "{2} canavar)",
                     isMonster ? "canavar" : "CANAVAR DEĞİL", live.ObjShown, live.Count(Kind::Monster) + live.Count(Kind::Boss)));
        // Near must be missing from the object layer as well as counted in the team layer,
        // otherwise a teammate would be drawn twice.
        Check(live.TeamShown == 2 && !live.ObjOf(Near), Format("m03c takım arkadaşları ayrı katmanda: {0} işaret ({1} harita "
                                                               "dışı ok); canlı nesne katmanında takım arkadaşı yok",
                                                               live.TeamShown, live.TeamFar));
        // Stays null when no shown mark bears the quest's name, and the check below tests for that
        // before it reads the position.
        const UI::ZelkW5MapLive::TaskMark* mark = nullptr;
        for (size_t i = 0; i < live.TaskShown; i++)
            if (live.TaskAt(i)->name == quest)
                mark = live.TaskAt(i);
        const Vec2 size = _map->MapRect->Size();
        // Turns metres into a position measured from the middle of the map picture. Along one
        // axis, with a size of 1000, a coverage of 500 and the quest at 300, this is 300 * 1000 /
        // 500 - 500 = 100. The check allows a distance of less than 1.5 for rounding.
        const Vec2 wanted = Vec2{_questAt.X * size.X, _questAt.Y * size.Y} / _map->MapCoverage - size / 2;
        Check(mark && !mark->far && (mark->rect->Position() - wanted).Length() < 1.5f,
              Format("m03c görev noktası («Görev» kutusu açık): {0} işaret; sahte görevin noktası yerinde, ipucu «{1}»",
                     live.TaskShown, quest));
        // The click lands on the mark and not beside it, because the point is to show that a mark
        // lets clicks through to the map beneath.
        if (stranger)
            co_await Hands::Click(stranger->edge);
        co_await Frames(1);
        Check(_map->LastGo.starts_with("yürünüyor"),
              "m03c işaretin üstünden haritaya tık → tık haritaya ulaşır, karakter yürür (" + _map->LastGo + ")");
        // Has to follow the click on the stranger: that click left the pointer there, and the
        // cursor line tells the place under the pointer.
        CheckCursorLine(at + Vec2{12, 6});    // where the stranger stands
        co_await Shot("m03c_harita_canli");
    }

    // Reads the two numbers back out of the text and compares each with the wanted place. They are
    // whole numbers taken from a pointer on a scaled picture, so a difference below 3 metres
    // passes: for 120, a 122 is accepted and a 123 is not.
    void CheckCursorLine(Vec2 pointed)
    {
        constexpr float pixel = 3;    // of the map, in metres
        const std::string line = _win->CursorLine->ShownText();
        // In "Map (120,85)" the bracket is at 4, so from is 5, and the comma is at 8, which yields
        // "120" and then "85". Without a bracket rfind returns npos, adding 1 wraps it to 0, and
        // the test from > 0 rejects the line. Searching from the end keeps brackets or commas in
        // the name from being taken for these.
        const size_t from = line.rfind('(') + 1, comma = line.rfind(',');
        const auto near = [&line](size_t begin, size_t end, float wanted) {
            const auto told = Base::ParseInt(line.substr(begin, end - begin));
            return told && std::abs(float(*told) - wanted) < pixel;
        };
        Check(Judges::IsSeen(*_win->CursorLine) && from > 0 && comma != std::string::npos && near(from, comma, pointed.X)
                  && near(comma + 1, line.rfind(')'), pointed.Y),
              Format("m03c imleç satırı ({0:0},{1:0}) yerini söyler «{2}»", pointed.X, pointed.Y, line));
    }

    // ---- what passes

    Routine Passing()
    {
        UI::ZelkW5MapLive& live = *_win->Live;
        const auto radar = UI::ZelkW5HudRadar::Instance;
        const auto marks = UI::ZelkW5HudTaskMarks::Instance;
        radar->TeamFlash(at.X + 60, at.Y + 40);
        // Finds the point by scene and position, so it depends on the quest that LiveMarks
        // inserted still being there.
        const bool isFound = marks->FlashRadarTaskPoint(OwnScene, _questAt.X, _questAt.Y);
        _win->ShowEnemyPos("Yabancı", OwnScene, int32_t(at.X) + 80, int32_t(at.Y) - 60);
        co_await Frames(2);
        const size_t points = World::ZelkRelivePoints::ForScene(OwnScene).size();
        Check(
            live.TeamFlashShown() && isFound && live.TaskFlashShown(),
            Format(
                "m03d takım hedefi flaşı ve yanıp sönen görev noktası büyük haritada (dirilme noktası {0} / {1}, VIP {2} / {3})",
                live.ReliveShown, points, live.VipShown, live.VipCount()));
        // Fewer points than the scene has may be shown, but none at all is accepted only when the
        // scene has none.
        Check(live.ReliveShown <= points && (points == 0 || live.ReliveShown > 0),
              Format("m03d dirilme noktaları: {0} ipucu alanı («{1}»)", live.ReliveShown, live.ReliveTipText));
        Check(_map->OwnScene() && live.EnemyShown() && live.EnemyMark.name == "Yabancı",
              "m03d hasım işareti (ShowEnemyPos): kendi sahnesinde harita yerinde kalır, işaret ve adı çizilir");

        std::string order;
        // Collects the layers in child order and skips other children of the map. Each name gets a
        // space in front, which is why the expected texts begin with one. Just the start and the
        // end of the row are compared, so layers between them may change without failing the
        // check.
        for (const auto& child : _map->MapRect->MyNode().Children())
            if (const std::string& name = child->Name; name.starts_with("W5") || name == "Ben" || name == "Resim")
                order += " " + name;
        Check(order.starts_with(" Resim W5CanliNesneler W5VipNoktalari W5TakimNoktalari")
                  && order.ends_with(" W5DirilmeNoktalari W5GorevNoktalari W5Flaslar W5NpcIkonlar W5DusmanIsareti Ben"),
              "m03d katman sırası:" + order);
        co_await Shot("m03d_harita_katmanlar");
        // The flash and the enemy mark are taken away here so that they do not linger into the
        // parts that follow.
        radar->TestClearFlash();
        live.ClearEnemy();
    }

    Routine Filters()
    {
        const UI::ZelkW5MapLive& live = *_win->Live;
        co_await Show(MonsterBox);
        // Read before the click; without it, a monster that was never drawn would pass as one that
        // the filter removed.
        const bool wasShown = live.ObjOf(Monster);
        co_await Press(MonsterBox);
        Check(wasShown && !live.ObjOf(Monster) && live.Count(Kind::Monster) + live.Count(Kind::Boss) == 0 && live.ObjOf(Stranger),
              "m03c «Canavar» kutusu kapatılınca canavar noktaları gider, oyuncu noktası kalır");
        co_await Show(TaskBox);
        const size_t tasks = live.TaskShown;
        co_await Press(TaskBox);
        Check(tasks > 0 && !ZelkW5MapNpcs::FilterOn(TaskBox) && live.TaskShown == 0,
              "m03c «Görev» kutusu kapatılınca görev noktaları gider");
        // Switched on again for later parts: OtherMap wants no quest marks because of the scene
        // and not because of the filter, and Enemy checks that this filter is on.
        _win->Npcs->SetFilter(TaskBox, true);
    }

    // ---- the world

    Routine WorldPage()
    {
        _win->Tabs->Select(ZelkW5MapWin::TabWorld);
        co_await Seconds(0.4);
        // A label passes when it has a picture of its own and another for the highlighted state.
        const auto isPainted = [](const Ref<Engine::Ui::Button>& button) {
            const auto image = button->MyNode().Find<Image>();
            return image && image->Sprite() && button->Pictures().Highlighted;
        };
        Check(_win->WorldOpen && _win->WorldPage->MyNode().Active() && _win->WorldButtons.size() == 8
                  && std::ranges::all_of(_win->WorldButtons, isPainted) && !_win->ListPanel->MyNode().Active(),
              "m04 dünya sayfası: 8 açık bölge etiketi (TR resimleri), liste gizli");
        const auto world = _win->WorldPage->MyNode().FindChild("BK_MAIN");
        const auto swords = world ? world->FindDeep("bn_jianshan") : nullptr;
        // The two regions must exist in the tree. The first is looked at more closely: its image
        // has an alpha of 0, so it takes up its place without being drawn.
        Check(world && world->Find<Image>()->Sprite() && swords && swords->Find<Image>()->Color().A == 0
                  && world->FindDeep("bn_qingyuyuan"),
              "m04 dünya arka planı; Kılıç Dağı / Yağmur Bölgesi çizilmez (tık alanı)");
        // An alpha of 0 hides the image, while PointerTarget keeps it open to clicks. Both are
        // needed for an area that can be clicked but not seen.
        const auto isInvisible = [](const Ref<Engine::Ui::Button>& button) {
            const auto image = button->MyNode().Find<Image>();
            return image && image->Color().A == 0 && image->PointerTarget;
        };
        Mark();
        co_await Hands::Click(_win->WorldLockedButtons.at(0));
        co_await Frames(1);
        Check(_win->WorldLockedButtons.size() == 10 && std::ranges::all_of(_win->WorldLockedButtons, isInvisible)
                  && Told("6832:F2.DUNYA.KILITLI") && _win->WorldOpen,
              "m04 açık olmayan 10 bölge: görünmez tık alanı, tık → 6832, sayfa açık kalır");
        Check(!_win->Npcs->FilterPanel->MyNode().Active(), "m04 süzgeç kutuları dünya sayfasında gizli");
        co_await Shot("m04_harita_dunya");
    }

    Routine OtherMap()
    {
        const UI::ZelkW5MapLive& live = *_win->Live;
        const ZelkW5MapNpcs& npcs = *_win->Npcs;
        // Adds the teammate in the other scene before its map is opened, since the check there
        // expects that one and leaves out the two from this scene.
        SetTeam(/*withElsewhere*/ true);
        // The distance from the start is the scene's index, and the buttons are expected in the
        // same order as the scenes: the third scene belongs to button 2. A scene that is not found
        // gives the length of the list, and at() throws if there is no such button.
        const auto region = std::ranges::find(ZelkW5MapWin::WorldScenes, OtherScene) - ZelkW5MapWin::WorldScenes.begin();
        co_await Hands::Click(_win->WorldButtons.at(size_t(region)));
        co_await Seconds(0.6);
        Check(!_win->WorldOpen && _map->ViewScene == OtherScene && !_map->OwnScene()
                  && _win->Tabs->Selected == ZelkW5MapWin::TabRegion && _win->ListScene == OtherScene
                  && !_map->PlayerMarker->MyNode().Active(),
              Format("m05 bölge tıkı: sahne 4 haritası, oyuncu oku yok, liste sahne 4 ({0} satır), başlık «{1}»",
                     _win->ListRows.size(), _win->Title->Text()));
        Check(_map->HasMap(), "m05 sahne 4 harita resmi yüklü");
        Check(live.ObjShown == 0 && live.TaskShown == 0, "m05 başka sahnenin haritasında canlı nesne / görev noktası çizilmez");
        const auto* const other = live.TeamOf(Elsewhere);
        // One mark is right here, where the map of the own scene had two: a teammate is drawn on
        // the map of the scene they are in.
        Check(live.TeamShown == 1 && other && other->name == "Öteki",
              Format("m05 başka sahnenin haritasında yalnız o sahnedeki takım arkadaşı (sunucu konumu): {0} işaret",
                     live.TeamShown));
        Check(npcs.Scene == OtherScene && npcs.Shown > 0 && npcs.FilterPanel->MyNode().Active(),
              Format("m05 başka sahnenin haritasında da NPC simgeleri (sahne {0}, {1} simge), kutular yine görünür",
                     npcs.Scene.value_or(-1), npcs.Shown));
        co_await Shot("m05_harita_baska_sahne");

        Mark();
        _win->ClickListRow(0);
        co_await Frames(1);
        // A row of another scene must end in the notice and not in a path. The same row is clicked
        // again below, back in the own scene, where a path is expected.
        Check(_win->LastListGo == "11546" && Told("11546:P1-3"), "m05 başka sahnede liste tıkı → 11546 uyarısı, yol yok");
        _win->PickWorld(OwnScene);
        co_await Seconds(0.4);
        Check(_map->OwnScene() && _win->ListScene == OwnScene, "m05 kendi sahnesinin düğmesi → kendi haritası");
        _win->ClickListRow(0);
        co_await Frames(1);
        Check(_win->LastListGo.starts_with("yol →"), "m05 kendi sahnesinde liste tıkı: " + _win->LastListGo);
        if (_win->PowerPage) {
            _win->ShowPower(true);
            co_await Frames(1);
            // Stored while the page is open, because the check is made after it has been closed
            // again. The panel must also leave the map's mouse areas, or it would go on catching
            // clicks while hidden.
            const bool isHidden = _win->PowerOpen && !npcs.FilterPanel->MyNode().Active()
                                  && std::ranges::count(_map->HitPanels(), npcs.FilterPanel) == 0;
            _win->ShowPower(false);
            co_await Frames(1);
            Check(isHidden && !_win->PowerOpen && npcs.FilterPanel->MyNode().Active(),
                  "m05 süzgeç kutuları «Kaleler» sayfasında gizli, bölge sayfasına dönünce yine görünür");
        } else {
            Skip("m05", "«Kaleler» sayfası bu tezgâhta kurulu değil → kutuların orada gizlenmesi sınanmadı");
        }
        // Closes the map. Enemy checks that it was closed beforehand, to prove that the enemy's
        // position opens it.
        _map->Toggle();
        co_await Frames(1);
    }

    /// One in another scene opens the map there, and is forgotten after a minute.
    Routine Enemy()
    {
        UI::ZelkW5MapLive& live = *_win->Live;
        float late = 0;
        Restores clock;
        // The mark's clock is replaced by real time plus late, so a minute can pass without
        // waiting for it. The lambda refers to late, which is declared before clock and therefore
        // destroyed after it.
        clock.Set(live.Clock, [&late] { return Engine::Time::Unscaled() + late; });
        const bool wasOpen = _map->Open();
        _win->ShowEnemyPos("Yabancı", OtherScene, 300, 320);
        co_await Seconds(0.6);
        Check(!wasOpen && _map->Open() && _map->ShownScene() == OtherScene && _win->Tabs->Selected == ZelkW5MapWin::TabRegion
                  && _win->ListScene == OtherScene && live.EnemyShown() && live.EnemyMark.name == "Yabancı"
                  && ZelkW5MapNpcs::FilterOn(TaskBox),
              Format("m03d hasım işareti, harita kapalıyken başka sahne için: harita açıldı, sahne {0} haritası, işaret «{1}»",
                     _map->ShownScene(), live.EnemyMark.name));
        co_await Shot("m03d_harita_hasim_baska_sahne");
        // Real time counts as well: after the wait of 0.6 seconds the mark is already about 59.6
        // seconds old here. Longer waits between showing the mark and this check would carry it
        // past 60 and make it vanish too soon.
        late = 59;
        co_await Frames(2);
        const bool stays = live.EnemyShown();
        // Now the age is above 60 however little real time has passed, so the mark has to go.
        late = 61;
        co_await Frames(2);
        Check(stays && _map->Open() && !live.EnemyShown(), "m03d hasım işareti 60 sn dolunca gider (harita açık kalır)");
        live.ClearEnemy();
    }
};

const TezgahStep::Entry<WorldMap> worldMap(WorldStep::First + 6, "harita");

}

}
