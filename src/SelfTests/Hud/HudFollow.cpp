/*
 * Logs in a second player, brings it near this client's character, and chooses to follow it
 * through the player menu. The other is then led to open places and, if the map offers one, behind
 * an obstacle, while counters of follow steps and sent walks show how the character came after it.
 * A tap on the ground must end the following, and a new attempt on a distant player must be
 * refused with a notice. The order matters: the refusal proves nothing unless the following has
 * ended before. At the end the other player is taken back to where it was.
 */
#include "Base/EnumName.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFollow.h"
#include "Net/NetCommand.h"
#include "SelfTests/Hud/Film.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Records.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"

#include <numbers>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5PlayerMenuUi;

/// The character walks after another player, around houses too, until the ground is tapped. Nobody far away can be followed.
class HudFollowTest final : public Scenario {
    // Open and Behind are the two ends; Corners, Length and First describe the client's path
    // between them and serve the report.
    struct Detour {
        Vec2 Open, Behind;
        size_t Corners = 0;    // on the way between them
        float Length = 0;
        Vec2 First;
    };

    Routine Steps() override;
    Routine Choose();
    Routine Lead(Vec2 place);
    Routine Walk(Vec2 place);
    Routine AroundHouse(Detour detour);
    Routine Stop();
    Routine TooFar();

    std::optional<Detour> FindDetour(Vec2 around) const;
    std::optional<Vec2> Seen() const;    // the other player
    std::string SeenText(const char* unseen = "?") const;
    static std::string Text(Vec2 at) { return Format("({0:0.0}, {1:0.0})", at.X, at.Y); }

    // Steps makes it before it calls the other methods, which use it unchecked.
    std::unique_ptr<OtherPlayer> _b;
    Engine::Ref<ZelkW5PlayerMenuUi> _menu;
    bool _hadLegs = false;    // one step of following took several walks
};

namespace {

constexpr int32_t MostCells = 250000;

const Scenario::Entry<HudFollowTest>
    hudFollowTest({.Switch = "-zelkW5FollowTest", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 1});

}

std::optional<Base::Vec2> HudFollowTest::Seen() const
{
    // This is where the client shows the other player, which may lag behind _b->Pos, the place its
    // own connection knows. It is empty while the client does not have that player in sight.
    return client->Others.Has(_b->SelfCrid) ? std::optional(client->Others[_b->SelfCrid]->Pos2()) : std::nullopt;
}

std::string HudFollowTest::SeenText(const char* unseen) const { return Seen() ? Text(*Seen()) : unseen; }

Routine HudFollowTest::Steps()
{
    const std::string other = Engine::Application::Argument("-zelkW5FollowTest", Accounts[1]);
    // An argument with a colon is parsed as a whole seat, one without it is taken as the account
    // alone. With no argument the second test account plays.
    _b = std::make_unique<OtherPlayer>(*this, Base::Contains(other, ":") ? Seat::Parse(other) : Seat{other});
    co_await _b->LogIn("Kilavuz");
    if (!_b->InWorld())
        co_return Fail(Format("hedef hesap {0}: giriş yok (durum {1} {2}; {3})", _b->user, Base::EnumName(_b->Phase), _b->Detail,
                              List(_b->Log, " | ")));
    // Kept now, as the scene and place change below and the other player is brought back to them
    // at the end.
    const int32_t home = _b->Scene;
    const Vec2 homePlace = _b->Pos;
    Step(Format("hedef '{0}' CRID {1} sahne {2} konum {3} (başlangıç)", FindSlot(_b->Chars, _b->Slot)->Info.CharacterName,
                _b->SelfCrid, home, Text(homePlace)));
    co_await _b->Goto(client->SceneId);
    const Vec2 start = Here() + Vec2{3, 2};
    co_await _b->Tp(start);
    // The client has to show the other player near its new place, not just somewhere: a sight from
    // before the jump would not do.
    co_await Await([&] { return Seen() && (*Seen() - start).Length() < 1.5f; }, 15);
    Step(Format("hedef .tp → {0}: görülen konum {1}, sunucu {2}; takipçi {3}", Text(start), SeenText(), Text(_b->Pos),
                Text(Here())));
    _menu = ZelkW5PlayerMenuUi::Instance;
    Check(_menu && Seen(), Format("hedef görüşte (CRID {0}), W5 oyuncu menüsü {1}", _b->SelfCrid, bool(_menu)));
    // What follows uses the menu and the seen player without asking again.
    if (!_menu || !Seen())
        co_return;
    co_await Choose();
    Check(Game::ZelkFollow::Active() && ZelkW5PlayerMenuUi::Following(), "«Takip Et» → ZelkFollow aktif, «Oto-Takip» görünür");
    co_await Shot(Format("takip_{0}_basladi.png", sizeTag));

    // Both counters run on from earlier, so later differences are taken from these values.
    const size_t legs = client->SentMoves.size();
    const int32_t steps = Game::ZelkFollow::Steps();
    // FindDetour uses Paths unchecked, so it may be called only when there is one.
    const auto detour = client->Paths ? FindDetour(start) : std::nullopt;
    Step(detour ? Format("engel: {0} → {1} düz {2:0.0}, istemci yolu {3} düğüm {4:0.0} (ilk köşe {5})", Text(detour->Open),
                         Text(detour->Behind), (detour->Behind - detour->Open).Length(), detour->Corners, detour->Length,
                         Text(detour->First))
                : "yakında engel bulunamadı: yalnız düz adımlar");
    co_await Lead(start + Vec2{5, 0});
    if (detour)
        co_await Lead(start + Vec2{5, 5});
    // The film runs beside the walks below instead of being awaited. Its 480 frames are 16 seconds
    // of the game.
    const auto film = Run(Film(this, Format("takip_{0}_video", sizeTag), 480));
    // The other has to stand at the open end before AroundHouse, as the way from there to Behind
    // is the one known to be blocked. Without a detour this is simply the second straight walk.
    co_await Lead(detour ? detour->Open : start + Vec2{5, 5});
    Check(Game::ZelkFollow::Steps() > steps, Format("takip adımı {0}", Game::ZelkFollow::Steps() - steps));
    if (detour)
        co_await AroundHouse(*detour);
    // Told but not checked: whether one follow step needs several walks depends on the map and on
    // where the character stands.
    Step(Format("çok ayaklı yol görüldü: {0} (toplam ayak {1}, takip adımı {2})", _hadLegs, client->SentMoves.size() - legs,
                Game::ZelkFollow::Steps() - steps));
    co_await Shot(Format("takip_{0}_surerken.png", sizeTag));
    co_await Stop();
    co_await TooFar();
    _menu->Deselect();
    // The film may outlast the checks, so its end is awaited before the other player is taken
    // away.
    co_await Await([&] { return !film; }, 60);

    // The scene comes first, since Tp takes a place without a scene.
    co_await _b->Goto(home);
    co_await _b->Tp(homePlace);
    Step(Format("hedef geri: sahne {0} konum {1} (başlangıç {2} {3})", _b->Scene, Text(_b->Pos), home, Text(homePlace)));
    _b->Leave();
    co_await Seconds(1);
}

Routine HudFollowTest::Choose()
{
    _menu->Select(_b->SelfCrid);
    co_await Frames(1);
    _menu->OpenTargetMenu({0.6f * float(width), 0.75f * float(height)});
    co_await Frames(1);
    // The row is found by its text, so other rows may come and go; its position among the labels
    // is the number to click.
    const auto row = std::ranges::find(_menu->MenuLabels, UI::ZelkUiText::T("W5.PM.FOLLOW"));
    Check(row != _menu->MenuLabels.end(), "menüde «Takip Et»: " + List(_menu->MenuLabels, " "));
    co_await Shot(Format("takip_{0}_menu.png", sizeTag));
    _menu->TestClickRow(int32_t(row - _menu->MenuLabels.begin()));
    // Gives the choice time to start the following or to bring the refusal, as the callers look at
    // the result straight afterwards.
    co_await Seconds(0.5f);
}

/// The other walks there, by the same ways as everybody.
Routine HudFollowTest::Lead(Vec2 place)
{
    const size_t legs = client->SentMoves.size();
    const int32_t steps = Game::ZelkFollow::Steps();
    co_await Walk(place);
    // The character moves only after the other has, so it gets time to catch up before the
    // counters are read.
    co_await Seconds(2.5f);
    const int32_t taken = Game::ZelkFollow::Steps() - steps, sent = int32_t(client->SentMoves.size() - legs);
    // Two steps with five walks sent mean that some step took several; two with two do not show
    // it. Walks without a follow step do not count.
    _hadLegs |= taken > 0 && taken < sent;
    Step(Format("hedef → {0} (görülen {1}): takip adımı {2}, gönderilen yürüme ayağı {3}, takipçi {4}, takip {5}", Text(place),
                SeenText(), taken, sent, Text(Here()), Game::ZelkFollow::Active()));
    Check(Game::ZelkFollow::Active(), Format("takip sürüyor (hedef {0})", Text(place)));
}

Routine HudFollowTest::Walk(Vec2 place)
{
    // The way starts where the client shows the other player, or at the place its own connection
    // knows when it is out of sight.
    const auto seen = [this] { return Seen().value_or(_b->Pos); };
    const auto path = client->Paths ? client->Paths->Find(seen(), place, MostCells) : std::nullopt;
    // Without a path, or with an empty one, the place itself is the single leg. The loop runs over
    // a copy that lives across the waits inside it.
    for (const Vec2 leg : path && !path->empty() ? *path : std::vector{place}) {
        // The map's second coordinate is the world's Z, and the height goes into Y: a leg (12, 30)
        // on ground 1.5 high is sent as X 12, Z 30, Y 1.5.
        _b->Send(Net::CmdMove{.X = leg.X, .Z = leg.Y, .Y = client->HeightAt(leg.X, leg.Y)});
        // The next leg waits until the other is seen within 1 of this one; sent at once, it could
        // replace the walk under way and cut the corner.
        co_await Await([&] { return (seen() - leg).Length() < 1; }, 8);
    }
}

/// A place whose straight way is blocked, and an open one before it.
std::optional<HudFollowTest::Detour> HudFollowTest::FindDetour(Vec2 around) const
{
    // The search goes outwards in rings 4 apart, with eight directions on each, and tries 16
    // directions at five distances from 6 to 14 around every open place. The first match is taken,
    // so nearer rings win.
    constexpr float farthest = 40, least = 6, most = 14, longer = 1.4f;
    // Both ends must be reachable from the starting place, not just walkable, or the players could
    // not get there.
    const auto open = [&](Vec2 at) { return client->IsWalkable(at.X, at.Y) && client->Paths->MayReach(around, at); };
    for (float radius = 0; radius <= farthest; radius += 4)
        for (float turn = 0; turn < 360; turn += 45) {
            const Vec2 from = around + Heading(turn) * radius;
            if (!open(from))
                continue;
            for (float away = least; away <= most; away += 2)
                for (float side = 0; side < 360; side += 22.5f) {
                    const Vec2 to = from + Heading(side) * away;
                    // The straight line is tested before the path, so the costly search is left to
                    // pairs that are really blocked.
                    if (!open(to) || client->Paths->LineWalkable(from, to))
                        continue;
                    const auto path = client->Paths->Find(from, to, MostCells);
                    float length = 0;
                    Vec2 last = from;
                    for (const Vec2 leg : path.value_or(std::vector<Vec2>())) {
                        length += (leg - last).Length();
                        last = leg;
                    }
                    // For places 10 apart the path must measure at least 14, have more than one
                    // point and end within 0.8 of the target. The last condition drops paths that
                    // stop short of it.
                    if (path && path->size() > 1 && length >= longer * away && (last - to).Length() < 0.8f)
                        return Detour{from, to, path->size(), length, path->front()};
                }
        }
    return {};
}

Routine HudFollowTest::AroundHouse(Detour detour)
{
    constexpr float slack = 0.5f;
    // The steps of the walk before should be over when the counters are read, or they would count
    // for this one.
    co_await Seconds(1);
    const size_t legs = client->SentMoves.size();
    const int32_t steps = Game::ZelkFollow::Steps();
    const Vec2 from = Here();
    co_await Walk(detour.Behind);
    const auto isThere = [&] {
        const Vec2 off = Here() - detour.Behind;
        // The larger of the two axes counts, not the straight distance: an offset of (4.4, 3) is
        // near enough, (4.6, 0) is not. The character must also have come to a stand.
        return std::max(std::abs(off.X), std::abs(off.Y)) < 4 + slack && !client->Self->Moving();
    };
    co_await Await(isThere, 15);
    // The check below asks isThere again, so a character that arrived and then walked off does not
    // pass.
    co_await Seconds(1.5f);
    const int32_t taken = Game::ZelkFollow::Steps() - steps, sent = int32_t(client->SentMoves.size() - legs);
    const bool hasLegs = taken > 0 && taken < sent;
    _hadLegs |= hasLegs;
    Step(
        Format("hedef engelin arkasına yürüdü → {0}: takipçi {1} → {2}, düz çizgi kapalı {3}, takip adımı {4}, yürüme ayağı {5}, "
               "takip {6}",
               Text(detour.Behind), Text(from), Text(Here()), !client->Paths->LineWalkable(from, detour.Behind), taken, sent,
               Game::ZelkFollow::Active()));
    Check(Game::ZelkFollow::Active() && isThere() && taken > 0,
          "engelin arkasındaki hedefe takip adımı sınırı (4) içinde varıldı, takip sürüyor");
    Step(hasLegs ? "✔ engel → çok ayaklı yol (ayak > adım)" : "çok ayaklı adım gerekmedi (her adımın düz çizgisi açıktı)");
}

Routine HudFollowTest::Stop()
{
    std::optional<Vec2> ground;
    for (float turn = 0; turn < 360 && !ground; turn += 30) {
        const Vec2 place = Here() + Heading(turn) * 3;
        const Engine::Vec3 seen = client->cam->WorldToScreen({place.X, client->HeightAt(place.X, place.Y), place.Y});
        const Vec2 at{seen.X, seen.Y};
        // A tap that hits a player or an NPC would not be one on the ground, so such points are
        // passed over, as are those off the screen or not walkable.
        if (client->IsWalkable(place.X, place.Y) && OnScreen(seen) && !client->PickPlayer(at) && !client->PickNpc(at))
            ground = at;
    }
    if (!ground)
        co_return Fail("çevrede dokunulacak boş zemin yok");
    input->Tap(*ground);
    co_await Seconds(0.5f);
    Check(!Game::ZelkFollow::Active() && !ZelkW5PlayerMenuUi::Following(), "yere tık takibi sessizce durdurdu (OM.33)");
}

Routine HudFollowTest::TooFar()
{
    constexpr float distance = 25;
    std::optional<Vec2> far;
    for (float turn = 0; turn < 360 && !far; turn += 22.5f)
        if (const Vec2 place = Here() + Heading(turn) * distance;
            client->IsWalkable(place.X, place.Y) && std::max(std::abs(place.X - Here().X), std::abs(place.Y - Here().Y)) > 21)
            far = place;
    if (far)
        co_await _b->Tp(*far);
    co_await Seconds(1);
    if (far)
        Step(Format("hedef uzağa .tp → {0} (görülen {1}), takipçi {2}", Text(*far), SeenText("görüş dışı"), Text(Here())));
    // The menu needs a player the client still has. If the jump took it out of sight, or no place
    // was found, there is nothing to test, and that is a skip rather than a failure.
    if (!far || !Seen())
        co_return Skip("82469", "uzak hedef görüş dışında kaldı — 82469 denetimi yapılamadı");
    // Made before the choice, so that the notice looked up below is one this attempt brought.
    const Records since(*this);
    co_await Choose();
    const auto* const told = since.ToldKey("82469:");
    // The told text has a name where the pattern has &name, so only the rest is compared: "&name
    // is far" would leave "is far". An empty rest is refused below, as any text contains it. The
    // string must outlive the view trimmed from it.
    const std::string text = Base::Replace(UI::ZelkNoticeOut::T(82469), "&name", "");
    const std::string_view wanted = Base::Trim(text);
    Check(!Game::ZelkFollow::Active() && told && !wanted.empty() && Base::Contains(told->Text, wanted),
          "20 birimden uzak hedef: modal 82469 '" + (told ? told->Text : "") + "'");
    co_await Shot(Format("takip_{0}_uzak_82469.png", sizeTag));
    // The notice is a box over the interface and would stay in the way of what comes next.
    UI::ZelkMsgBallUi::HideBox();
}

}
