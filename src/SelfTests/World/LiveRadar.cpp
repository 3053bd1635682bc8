/*
 * Tests the radar and then the finder that belongs to it, as two scenarios under one host. The
 * radar part works out from the NPCs in view which marks should exist and where, then compares
 * this with what the layer has drawn; if no NPC is inside the disc, it first walks the character
 * to one. The finder part clicks its way from the radar button to a row and follows the auto-path
 * that results. Both steer the one auto-path module, so each cancels its walk before it is done.
 */
#include "Base/EnumName.h"
#include "Features/Combat/ZelkRelivePoints.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkFindPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkRadarVip.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/World/LivePart.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5RadarObjs.h"
#include "UI/Hud/ZelkW5RadarVips.h"
#include "UI/Map/ZelkW5FindPathUi.h"
#include "UI/Quests/ZelkW5NpcRank.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5HudRadar;
using World::AutoPathState;

namespace {

/// Everybody around has a mark on the radar, right where he stands.
class LiveRadar final : public LivePart {
    using Radar = UI::ZelkW5RadarObjs;
    using Kind = Radar::Kind;

    /// Somebody who is to be seen there.
    struct Unit {
        Npc Who;
        Kind Mark = Kind::None;
        Vec2 Place;    // from the middle of the disc
        bool IsInside = false;

        // Shops count as NPCs here; monsters and bosses don't, so they never serve as the NPC
        // whose mark is checked.
        bool IsNpc() const { return Mark == Kind::Npc || Mark == Kind::Shop; }
    };

    // Computes the expected marks afresh on each call. The result leaves out units that get no
    // mark but keeps those beyond the disc, so callers have to look at IsInside. With `told`
    // given, both drawn and undrawn units get a line there with the reasons. Needs a radar view
    // whose viewMeters isn't zero.
    std::vector<Unit> Units(std::vector<std::string>* told = nullptr) const
    {
        const UI::ZelkRadarView& view = *client->ui->MainHud->RadarView;
        const bool hidesMonsters = Settings::ZelkSettings::GetBool("ui_HideMonsterRadarMark");
        const bool hidesNpcs = Settings::ZelkSettings::GetBool("ui_HideNPCRadarMark");
        const auto& services = Systems::ZelkSystems::Modules()->RadarVip->Vips;    // their marks are another layer's
        const auto here = services.find(client->SceneId);
        std::vector<Unit> units;
        for (const Npc& npc : Npcs()) {
            // A scene without an entry in the table has no services; the test for end() has to
            // come first, as it guards the access to the list.
            const bool isService =
                here != services.end() && std::ranges::count(here->second, int32_t(npc->crid), &Game::ZelkRadarVipInfo::Erid) > 0;
            const bool isMonster = Radar::IsMonster(npc);
            // An NPC may have no spawn data; it then goes in with icon 0.
            const int32_t icon = npc->spawnInit ? npc->spawnInit->RadarIconType : 0;
            // The layer's own rule decides the kind, so the hide settings and the dead, pet and
            // service cases needn't be repeated here. The boss rank is looked up only for
            // monsters; others pass -1.
            const Kind kind =
                Radar::UnitKind(isMonster, npc->dead, npc->isPet, /*ghost*/ false, isService, icon,
                                isMonster ? UI::ZelkW5NpcRank::BossType(npc->excelId) : -1, hidesMonsters, hidesNpcs);
            const std::string who = Format("«{0}» excel {1} #{2}: ", npc->displayName, npc->excelId, npc->crid);
            if (kind == Kind::None) {
                if (told)
                    told->push_back(who
                                    + Format("çizilmez (ölü {0}, VIP {1}, ikon {2}, canavar {3}, gizle NPC {4} / canavar {5})",
                                             npc->dead, isService, icon, isMonster, hidesNpcs, hidesMonsters));
                continue;
            }
            Unit unit{npc, kind, {}};
            // Offset also fills IsInside, which the next step depends on.
            unit.Place = Radar::Offset(npc->Pos2(), view.Center(), view.viewMeters, ZelkW5HudRadar::Instance->RadarDiameter(),
                                       unit.IsInside);
            // viewMeters spans the whole disc, not its radius, so it is divided into the diameter.
            // With 200 px for 100 m the scale is 2 px per metre, and an NPC 10 m from the centre
            // belongs 20 px away from it. Units beyond the disc keep the place Offset gave them.
            if (unit.IsInside)    // where the disc has its position, whatever the client reckons
                unit.Place = (npc->Pos2() - view.Center()) * (ZelkW5HudRadar::Instance->RadarDiameter() / view.viewMeters);
            if (told)
                told->push_back(who + Format("{0}, daire {1}", Base::EnumName(kind), unit.IsInside ? "içi" : "dışı"));
            units.push_back(unit);
        }
        return units;
    }
    // Returns a copy, because the list it comes from is gone when the method ends. Two calls in
    // different frames may name different NPCs or find none.
    std::optional<Unit> NpcInside() const
    {
        const std::vector<Unit> units = Units();
        const auto unit = std::ranges::find_if(units, [](const Unit& each) { return each.IsInside && each.IsNpc(); });
        return unit == units.end() ? std::nullopt : std::optional(*unit);
    }

    Routine Steps() override
    {
        const auto radar = Radar::Instance;
        const bool isBuilt = radar && UI::HudPlaces::Instance;
        Check(isBuilt, "1 radar nesne katmanı (ZelkW5RadarObjs) kuruldu");
        if (!isBuilt)
            co_return;
        const auto view = client->ui->MainHud->RadarView;
        // A missing view gives 0 metres and fails the test below. That return has to stay ahead of
        // the first Units() call, which dereferences the view and divides by its metres.
        const float diameter = ZelkW5HudRadar::Instance->RadarDiameter(), meters = view ? view->viewMeters : 0;
        const bool hasView = diameter > 1 && meters > 0;
        Check(hasView, Format("1 radar görünümü (ZelkRadarView): çap {0:0.#} px = {1:0.#} m (yarıçap {2:0.#} m)", diameter,
                              meters, meters / 2));
        if (!hasView)
            co_return;
        co_await Seconds(1);
        co_await CompareCounts();
        std::vector<std::string> told;
        // Only the lines are wanted here, so the returned list is dropped. At most 14 of them are
        // logged, which keeps a crowded place from flooding the log.
        Units(&told);
        for (size_t i = 0; i < std::min<size_t>(told.size(), 14); i++)
            Step("1 birim " + told[i]);
        const auto vips = UI::ZelkW5RadarVips::Instance;
        Step("1 radar VIP katmanı: " + (vips ? Format("{0} işaret (sahne {1})", vips->Shown, vips->ShownScene) : "yok"));

        if (!NpcInside())
            co_await FindSomebody();
        // Asked again, since the walk may have ended without anybody coming into the disc;
        // FindSomebody has then reported a skip and there is no mark to check.
        if (NpcInside())
            co_await CheckMark();
        CheckInside();
        const auto points = World::ZelkRelivePoints::ForScene(client->SceneId);
        Step(Format("1 ZelkRelivePoints.ForScene({0}) = {1} nokta{2}", client->SceneId, points.size(),
                    points.empty() ? "" : Format(", ilk ({0:0}, {1:0})", points[0].X, points[0].Y)));
        co_await Shot("1_radar");
    }

    /// As many marks as people. Both change from frame to frame.
    Routine CompareCounts()
    {
        const auto radar = Radar::Instance;
        size_t want = 0, drawn = 0;
        int32_t got = 0;
        // The layer may lag behind the world by some frames, so up to 30 attempts are made, one
        // frame apart, and the first match ends them. If none matches, the numbers of the last
        // attempt go into the failed check.
        for (int32_t tries = 0; tries < 30; tries++) {
            const std::vector<Unit> units = Units();
            drawn = units.size();
            want = size_t(std::ranges::count_if(units, &Unit::IsInside));
            // Strangers and relive points are left out of the sum because Units() covers only NPCs
            // and monsters. Three NPCs, one shop and two monsters inside the disc have to give 6
            // marks.
            got = radar->Count(Kind::Npc) + radar->Count(Kind::Shop) + radar->Count(Kind::Monster) + radar->Count(Kind::Boss);
            if (int32_t(want) == got)
                break;
            co_await Frames(1);
        }
        const std::string summary = Format("NPC {0}, dükkân {1}, canavar {2}, boss {3}, yabancı {4}, diriliş {5}",
                                           radar->Count(Kind::Npc), radar->Count(Kind::Shop), radar->Count(Kind::Monster),
                                           radar->Count(Kind::Boss), radar->Count(Kind::Stranger), radar->Count(Kind::Relive));
        Check(int32_t(want) == got,
              Format("1 radar: dairedeki çizilebilir birim {0} = birim işareti {1} (görüşte {2} birim, çizilebilir {3}; "
                     "gösterilen {4}: {5})",
                     want, got, Npcs().size(), drawn, radar->Shown, summary));
    }

    /// To the nearest one in view, else to where the finder knows one.
    Routine FindSomebody()
    {
        constexpr double most = 60;
        std::optional<Vec2> target;
        std::string whom;
        // Keeps the nearest place offered so far, measured from where the character stands; the
        // first offer is always accepted.
        const auto consider = [&](Vec2 place, const std::string& name) {
            if (!target || (place - Here()).Length() < (*target - Here()).Length()) {
                target = place;
                whom = name;
            }
        };
        // People in view come first, even if a finder row would be nearer: the table is read only
        // when this loop has found no target.
        for (const Unit& unit : Units())
            if (unit.IsNpc())
                consider(unit.Who->Pos2(), "görüşteki NPC «" + unit.Who->displayName + "»");
        if (!target)
            for (const auto& row : World::ZelkFindPath::List(World::ZelkFindPath::Kind::Npc, client->SceneId, false))
                if (InRange(row))
                    consider({float(row.X), float(row.Z)}, "bulucu satırı «" + row.Name().Shown() + "»");
        // A scene without any such NPC proves nothing about the radar, so this is a skip and not a
        // failure.
        if (!target)
            co_return Skip(
                "1 radar NPC işareti",
                Format("dairede NPC yok, görüşte ve sahne {0} bulucu tablosunda da işlev NPC'si yok", client->SceneId));
        Step(Format("1 dairede NPC yok → en yakın {0} ({1:0}, {2:0}), {3:0} m: oto-yol (≤ 60 sn)", whom, target->X, target->Y,
                    (*target - Here()).Length()));
        // The walk ends as soon as any NPC is inside the disc, which needn't be the one it was
        // heading for.
        co_await WalkUntil(*target, [this] { return NpcInside().has_value(); }, most, "1");
        // WalkUntil leaves the path running when its condition is met, so it is stopped here. The
        // short wait lets the character come to rest before the marks are compared.
        Systems::ZelkSystems::Modules()->AutoPath->Cancel(std::string(Cancelled));
        co_await Seconds(0.8);
        if (!NpcInside())
            Skip("1 radar NPC işareti",
                 Format("60 sn içinde hiçbir NPC radar dairesine girmedi (konum ({0:0}, {1:0}), hedefe {2:0} m)", Here().X,
                        Here().Y, (*target - Here()).Length()));
    }

    Routine CheckMark()
    {
        constexpr float exact = 3;
        const auto radar = Radar::Instance;
        // Relies on the caller having just found an NPC inside, as the optional is dereferenced
        // unchecked. From here on the same NPC is followed by its crid, even if another would come
        // first in a later list.
        const uint32_t crid = NpcInside()->Who->crid;
        std::optional<float> error;
        std::string name;
        bool isSameKind = false;
        // Looks for the best of up to 30 frames and stops at the first within 3 px. Differences of
        // 5, 7 and 2.4 px keep 5, pass over 7 and end with 2.4. The frame wait in the increment is
        // reached by `continue` as well.
        for (int32_t tries = 0; tries < 30 && !(error && *error <= exact); tries++, co_await Frames(1)) {
            const std::vector<Unit> units = Units();
            const auto unit = std::ranges::find_if(units, [crid](const Unit& each) { return each.Who->crid == crid; });
            const auto mark = radar->MarkOf(crid);
            // A frame in which the unit or its mark is missing doesn't count. If that holds for
            // all of them, `error` stays unset and the check fails.
            if (unit == units.end() || !mark)
                continue;
            const float now = (mark->rect->Position() - unit->Place).Length();
            // Name and kind are replaced only together with the distance, so the three reported
            // values come from the same frame.
            if (error && now >= *error)
                continue;
            error = now;
            name = mark->name;
            isSameKind = unit->Mark == mark->kind;
        }
        Check(isSameKind && error && *error <= exact,
              Format("1 radar: NPC işareti «{0}» (CRID {1}) MarkOf konumu beklenen ofsetle uyuşuyor (fark {2}, tür {3})", name,
                     crid, error ? Format("{0:0.##} px", *error) : "işaret yok", isSameKind ? "aynı" : "FARKLI"));
        const int32_t npcs = radar->Count(Kind::Npc), shops = radar->Count(Kind::Shop);
        Check(npcs + shops > 0, Format("1 radar: en az bir NPC işareti (NPC {0}, dükkân {1})", npcs, shops));
    }

    // Looks at marks of all kinds, including those the count comparison leaves out. Inactive ones
    // are passed over, and with none on show the check passes as long as the disc has a size.
    void CheckInside()
    {
        const float radius = ZelkW5HudRadar::Instance->RadarDiameter() / 2;
        float farthest = 0;
        int32_t shown = 0, outside = 0;
        for (const auto& mark : UI::ZelkW5RadarObjs::Instance->Marks) {
            if (!mark->rect->MyNode().Active())
                continue;
            const float distance = mark->rect->Position().Length();
            shown++;
            farthest = std::max(farthest, distance);
            // Adds 1 for a mark beyond the rim, with 1 px allowed for rounding: at a radius of 100
            // px, 100.8 is inside and 101.5 outside.
            outside += distance > radius + 1;
        }
        Check(radius > 0 && outside == 0,
              Format("1 radar: {0} işaretin hepsi dairenin içinde (yarıçap {1:0.#} px, en uzak {2:0.#} px, dışarıda {3})", shown,
                     radius, farthest, outside));
    }
};

/// The finder under the radar leads the character to what was chosen.
class LiveFinder final : public LivePart {
    const Engine::Ref<UI::ZelkW5FindPathUi> _finder = UI::ZelkW5FindPathUi::Instance;

    Routine Steps() override
    {
        const auto hud = ZelkW5HudRadar::Instance;
        // The modules are tested here because the auto-path is reached through them right after
        // the return.
        const bool isBuilt = _finder && hud && Systems::ZelkSystems::Modules();
        Check(isBuilt, "2 bulucu (ZelkW5FindPathUi) + oto-yol modülü kuruldu");
        if (!isBuilt)
            co_return;
        World::ZelkAutoPath& path = *Systems::ZelkSystems::Modules()->AutoPath;
        const auto button = hud->RadarButtonRect("Bul");
        const bool hasButton = button && button->MyNode().Active();
        Check(hasButton, "2 radar «Bul» düğmesi");
        if (!hasButton)
            co_return;
        // Registered before the finder opens, so an early return below leaves neither a running
        // path nor an open panel. The path is held by reference and has to outlive this scenario.
        undo.Later([this, &path] {
            path.Cancel(std::string(Cancelled));
            _finder->Hide();
        });
        // Closed first, so that a finder seen after the click was opened by that click and not
        // left over from before.
        _finder->Hide();
        co_await Hands::Click(button);
        co_await Seconds(0.4);
        Check(_finder->Shown(), "2 «Bul» tıkı → bulucu açık");
        if (!_finder->Shown())
            co_return;
        // Tries the kinds 0 to 3 until one has rows. If the finder opened with rows, its kind is
        // left as it is.
        for (int32_t kind = 0; kind < 4 && _finder->Rows.empty(); kind++) {
            _finder->SelectKind(kind);
            co_await Frames(1);
        }
        const bool hasRows = !_finder->Rows.empty();
        if (hasRows) {
            Check(!_finder->RowText(0).empty(),
                  Format("2 bulucu listesi: {0} {1} satır, ilk «{2}»", Base::EnumName(_finder->Kind()), _finder->Rows.size(),
                         _finder->RowText(0)));
            Check(Judges::IsOnScreen(_finder->PanelRect()), "2 bulucu ekranın içinde");
            co_await Shot("2_bulucu");
        } else {
            Skip("2 bulucu listesi", Format("sahne {0} için bulucu tablosunda satır yok", client->SceneId));
        }
        // The key press has to stand on the left of &&, as the finder's state is meant to be read
        // after it.
        Check(UI::ZelkW5EscOrder::PressForTest() && !_finder->Shown(), "2 ESC bulucuyu kapatır");
        // An empty list has to end here: the row arithmetic below takes a remainder by the row
        // count, and FirstRow reads a row without asking whether there is one.
        if (!hasRows)
            co_return;
        _finder->Toggle();
        co_await Seconds(0.3);

        const Vec2 from = Here();
        const auto count = int32_t(_finder->Rows.size());
        const int32_t first = FirstRow(from);
        bool isWalking = false;
        // Gives up to three neighbouring rows a chance, since a single one may have no path. The
        // remainder wraps past the end: with 5 rows and a start at 4, the rows are 4, 0 and 1.
        for (int32_t k = 0; k < 3 && !isWalking; k++) {
            const int32_t row = (first + k) % count;
            // Text and place are copied before the click, so the log names the clicked row even if
            // the click changes the list.
            const std::string text = _finder->RowText(size_t(row));
            const auto place = _finder->Rows[size_t(row)];
            _finder->ClickRow(row);
            co_await Frames(1);
            Step(Format("2 satır {0} «{1}» ({2}, {3}) tıkı: {4} (oto-yol {5}{6})", row, text, place.X, place.Z, _finder->LastGo,
                        Base::EnumName(path.State), path.LastError.empty() ? "" : " " + path.LastError));
            // Success is read from the wording of LastGo, so this prefix has to match the text the
            // finder writes.
            isWalking = _finder->LastGo.starts_with("yol →");
        }
        Check(isWalking, "2 satır tıkı oto-yolu başlattı: " + _finder->LastGo);
        if (!isWalking)
            co_return;
        Check(path.Target && (path.State == AutoPathState::Walking || path.State == AutoPathState::ChangingScene),
              Format("2 ZelkAutoPath etkin: {0}, hedef {1}", Base::EnumName(path.State),
                     path.Target ? path.Target->ToString() : "yok"));
        co_await Seconds(3);
        const Vec2 now = Here();
        // Measured from the position before the click. FirstRow prefers a target at least 12 m
        // off, so that the character isn't there before it has visibly moved.
        Check((now - from).Length() > 1,
              Format("2 3 sn sonra oyuncu yer değiştirdi: {0:0.#} m (({1:0}, {2:0}) → ({3:0}, {4:0}), oto-yol {5})",
                     (now - from).Length(), from.X, from.Y, now.X, now.Y, Base::EnumName(path.State)));
        path.Cancel(std::string(Cancelled));
        co_await Seconds(0.5);
        // The position is taken half a second after the cancel and compared half a second later,
        // so the slowing down isn't mistaken for a walk that goes on.
        const Vec2 stopped = Here();
        co_await Seconds(0.5);
        // Arrived is accepted beside Idle, because a short way may have ended before the cancel.
        Check((path.State == AutoPathState::Idle || path.State == AutoPathState::Arrived) && (Here() - stopped).Length() < 0.1f,
              "2 yol durduruldu (ZelkAutoPath.Cancel): " + Base::EnumName(path.State));
    }

    /// One that is far enough for a walk to be seen, if there is any.
    int32_t FirstRow(Vec2 from) const
    {
        constexpr float farEnough = 12;
        const auto isFar = [from](const World::ZelkFindPath::Row& row) {
            return InRange(row) && (Vec2{float(row.X), float(row.Z)} - from).Length() >= farEnough;
        };
        const auto& rows = _finder->Rows;
        // The bool becomes an index: 1 if there are at least two rows, otherwise 0. The list must
        // not be empty.
        const size_t wanted = rows.size() > 1;
        // The wanted row wins if it is far enough, else the first far one from the top. If row 1
        // is 5 m away and row 3 is the only one beyond 12 m, the result is 3; with none that far
        // it falls back to row 1.
        const auto far = isFar(rows[wanted]) ? rows.begin() + ptrdiff_t(wanted) : std::ranges::find_if(rows, isFar);
        return far == rows.end() ? int32_t(wanted) : int32_t(far - rows.begin());
    }
};

// The radar goes first, as its check may walk the character elsewhere, and the finder reads its
// starting position only when it runs.
const Scenario::Entry<LiveRadar> radar({.Kind = ScenarioKind::Hosted, .Host = LivePart::Host, .Order = 1});
const Scenario::Entry<LiveFinder> finder({.Kind = ScenarioKind::Hosted, .Host = LivePart::Host, .Order = 2});

}

}
