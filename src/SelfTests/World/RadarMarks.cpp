/*
 * Checks who is marked on the radar, then works the path finder that opens from it. Play stops
 * early when the radar objects, the finder or the HUD places are missing; otherwise it awaits Meet
 * before CheckPeople looks up the marks by id. Find runs last: it opens the finder with a click,
 * closes it with ESC, opens it again, switches between its two lists and clicks a row. The static
 * entry at the end registers the step as "radar".
 */
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/World/MapStep.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5RadarObjs.h"
#include "UI/Map/ZelkW5FindPathUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5RadarObjs;

namespace {

/// Who is seen on the radar, and the finder that drops down from it.
class RadarMarks final : public MapStep {
    using Kind = ZelkW5RadarObjs::Kind;

    Routine Play() override
    {
        // CheckPeople and Find dereference the first two without a test of their own, so a missing
        // one has to end the step here.
        const bool areBuilt = ZelkW5RadarObjs::Instance && UI::ZelkW5FindPathUi::Instance && UI::HudPlaces::Instance;
        Check(areBuilt, "m00 radar nesne katmanı + bulucu kuruldu");
        if (!areBuilt)
            co_return;
        co_await Meet();
        CheckPeople();
        co_await Shot("m01_radar_nesneler");
        co_await Find();
    }

    void CheckPeople()
    {
        const auto radar = ZelkW5RadarObjs::Instance;
        const auto stranger = radar->MarkOf(Stranger), near = radar->MarkOf(Near), far = radar->MarkOf(Far);
        Check(radar->Count(Kind::Stranger) == 1 && stranger && stranger->name == "Yabancı",
              Format("m01 radar: yabancı oyuncu noktası (beyaz), ipucu adı ({0})", radar->Count(Kind::Stranger)));
        // Near is a player as well. One stranger in the count above and the teammate kind here
        // together show that the friend was not also drawn as a stranger.
        Check(radar->Count(Kind::Teammate) == 1 && near && near->kind == Kind::Teammate,
              "m01 radar: yakındaki takım arkadaşı açık yeşil nokta (oyuncu noktası olarak çizilmez)");
        // The radius less a margin of 12: with a diameter of 200, a far mark has to lie more than
        // 88 from the centre.
        const float rim = UI::ZelkW5HudRadar::Instance->RadarDiameter() / 2 - 12;
        Check(radar->Count(Kind::TeammateFar) == 1 && far && far->rect->Position().Length() > rim,
              "m01 radar: uzaktaki takım arkadaşı kenarda ok");
    }

    Routine Find()
    {
        using Finder = UI::ZelkW5FindPathUi;
        constexpr int32_t monsters = 0, npcs = 1;
        const auto finder = Finder::Instance;
        const auto button = UI::ZelkW5HudRadar::Instance->RadarButtonRect("Bul");
        const bool hasButton = button && button->MyNode().Active();
        Check(hasButton, "m02 radar «Bul» düğmesi");
        if (!hasButton)
            co_return;
        // Registered before the click, so the cleanup is in place whatever happens next. The
        // lambda holds its own copy of the handle and does not depend on this coroutine's locals.
        undo.Later([finder] { finder->Hide(); });
        co_await Hands::Click(button);
        co_await Seconds(0.4);
        Check(finder->Shown() && finder->Kind() == Finder::FindKind::Npc && !finder->Rows.empty() && !finder->RowText(0).empty()
                  && !finder->RadioText(0).empty() && !finder->RadioText(3).empty() && KeepsClicks(finder->PanelRect()),
              Format("m02 bulucu açık (dünya tıklamasını keser): işlev NPC listesi {0} satır, ilk «{1}»", finder->Rows.size(),
                     finder->RowText(0)));
        Check(Judges::IsOnScreen(finder->PanelRect()), "m02 bulucu ekranın içinde");
        const Judges::Texts texts = Judges::TextsIn(*finder->PanelRect());
        Check(texts.Faults.empty(), "m02 bulucu satırları kesilmiyor" + Judges::Named("kesik", texts.Faults));
        // ESC is pressed first and Shown is read after it; swapped, the check would see the finder
        // while it is still open.
        Check(UI::ZelkW5EscOrder::PressForTest() && !finder->Shown(), "m02 ESC bulucuyu kapatır");

        finder->Toggle();
        co_await Seconds(0.3);
        co_await Shot("m02_bulucu_npc");
        finder->SelectKind(monsters);
        co_await Seconds(0.3);
        Check(finder->Kind() == Finder::FindKind::Monster,
              Format("m02 canavar listesi {0} satır, ilk «{1}»", finder->Rows.size(), finder->RowText(0)));
        co_await Shot("m02_bulucu_canavar");
        finder->SelectKind(npcs);
        co_await Frames(1);
        finder->ClickRow(0);
        co_await Frames(1);
        Check(finder->LastGo.starts_with("yol →"), "m02 satır tıkı: " + finder->LastGo);
    }
};

const TezgahStep::Entry<RadarMarks> radarMarks(WorldStep::First + 5, "radar");

}

}
