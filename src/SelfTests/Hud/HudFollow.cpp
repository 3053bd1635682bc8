#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFollow.h"
#include "Net/NetCommand.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"

#include <numbers>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5PlayerMenuUi;

/// The character walks after another player, around houses too, until the ground is tapped. Nobody far away can be followed.
class HudFollowTest final : public Scenario {
    Routine Steps() override;
    Routine Choose();
    Routine Lead(Vec2 place);
    Routine AroundHouse();
    Routine Stop();
    Routine TooFar();

    struct Detour {
        Vec2 Open, Behind;
    };
    std::optional<Detour> FindDetour() const;

    std::unique_ptr<OtherPlayer> _b;
    Engine::Ref<ZelkW5PlayerMenuUi> _menu;
};

namespace {

constexpr int32_t MostCells = 250000;

const Scenario::Entry<HudFollowTest>
    entry({.Switch = "-zelkW5FollowTest", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 1});

}

Routine HudFollowTest::Steps()
{
    const std::string other = Engine::Application::Argument("-zelkW5FollowTest", Accounts[1]);
    _b = std::make_unique<OtherPlayer>(*this, Base::Contains(other, ":") ? Seat::Parse(other) : Seat{other});
    co_await _b->LogIn("Kilavuz");
    if (!_b->InWorld())
        co_return;
    co_await _b->Goto(client->SceneId);
    const Vec2 start = Here() + Vec2{3, 2};
    co_await _b->Tp(start);
    co_await Await([this] { return client->Others.Has(_b->SelfCrid); }, 15);
    _menu = ZelkW5PlayerMenuUi::Instance;
    Check(_menu && client->Others.Has(_b->SelfCrid),
          Format("hedef görüşte (CRID {0}), W5 oyuncu menüsü {1}", _b->SelfCrid, bool(_menu)));
    if (!_menu || !client->Others.Has(_b->SelfCrid))
        co_return;
    co_await Choose();
    Check(ZelkW5PlayerMenuUi::Following(), "«Takip Et» → ZelkFollow aktif, «Oto-Takip» görünür");
    co_await Shot("takip_basladi");
    const int32_t steps = Game::ZelkFollow::Steps();
    co_await Lead(start + Vec2{5, 0});
    co_await Lead(start + Vec2{5, 5});
    Check(Game::ZelkFollow::Steps() > steps, Format("takip adımı {0}", Game::ZelkFollow::Steps() - steps));
    co_await AroundHouse();
    co_await Shot("takip_surerken");
    co_await Stop();
    co_await TooFar();
    _b->Leave();
    co_await Seconds(1);
}

Routine HudFollowTest::Choose()
{
    _menu->Select(_b->SelfCrid);
    co_await Frames(1);
    _menu->OpenTargetMenu({0.6f * float(width), 0.75f * float(height)});
    co_await Frames(1);
    const auto row = std::ranges::find(_menu->MenuLabels, UI::ZelkUiText::T("W5.PM.FOLLOW"));
    Check(row != _menu->MenuLabels.end(), "menüde «Takip Et»: " + List(_menu->MenuLabels, " "));
    co_await Shot("takip_menu");
    _menu->TestClickRow(int32_t(row - _menu->MenuLabels.begin()));
    co_await Seconds(0.5f);
}

/// The other walks there, by the same ways as everybody.
Routine HudFollowTest::Lead(Vec2 place)
{
    const auto seen = [this] { return client->Others.Has(_b->SelfCrid) ? client->Others[_b->SelfCrid]->Pos2() : _b->Pos; };
    const auto path = client->Paths ? client->Paths->Find(seen(), place, MostCells) : std::nullopt;
    for (const Vec2 leg : path.value_or(std::vector{place})) {
        _b->Send(Net::CmdMove{.X = leg.X, .Z = leg.Y, .Y = client->HeightAt(leg.X, leg.Y)});
        co_await Await([&] { return (seen() - leg).Length() < 1; }, 8);
    }
    co_await Seconds(2.5f);
    Check(ZelkW5PlayerMenuUi::Following(),
          Format("takip sürüyor (hedef {0:0}, {1:0}; takipçi {2:0}, {3:0})", place.X, place.Y, Here().X, Here().Y));
}

/// A place whose straight way is blocked, and an open one before it.
std::optional<HudFollowTest::Detour> HudFollowTest::FindDetour() const
{
    constexpr float farthest = 40, least = 10, most = 16, longer = 1.4f;
    const auto open = [this](Vec2 at) { return client->IsWalkable(at.X, at.Y) && client->Paths->MayReach(Here(), at); };
    for (float radius = 0; radius <= farthest; radius += 4)
        for (float turn = 0; turn < 360; turn += 45) {
            const Vec2 from = Here() + Heading(turn) * radius;
            if (!open(from))
                continue;
            for (float away = least; away <= most; away += 2)
                for (float side = 0; side < 360; side += 45) {
                    const Vec2 to = from + Heading(side) * away;
                    if (!open(to) || client->Paths->LineWalkable(from, to))
                        continue;
                    const auto path = client->Paths->Find(from, to, MostCells);
                    float length = 0;
                    Vec2 last = from;
                    for (const Vec2 leg : path.value_or(std::vector<Vec2>())) {
                        length += (leg - last).Length();
                        last = leg;
                    }
                    if (path && length >= longer * away)
                        return Detour{from, to};
                }
        }
    return {};
}

Routine HudFollowTest::AroundHouse()
{
    constexpr float slack = 0.5f;
    const auto detour = client->Paths ? FindDetour() : std::nullopt;
    if (!detour)
        co_return Skip("engelin arkasına takip", "yakında engel bulunamadı: yalnız düz adımlar");
    co_await Lead(detour->Open);
    const size_t legs = client->SentMoves.size();
    const int32_t steps = Game::ZelkFollow::Steps();
    co_await Lead(detour->Behind);
    const auto isThere = [&] {
        const Vec2 off = Here() - detour->Behind;
        return std::max(std::abs(off.X), std::abs(off.Y)) < Game::ZelkFollow::MinStep + slack && !client->Self->Moving();
    };
    co_await Await(isThere, 15);
    const int32_t taken = Game::ZelkFollow::Steps() - steps;
    Check(ZelkW5PlayerMenuUi::Following() && isThere() && taken > 0,
          "engelin arkasındaki hedefe takip adımı sınırı (4) içinde varıldı, takip sürüyor");
    Step(taken < int32_t(client->SentMoves.size() - legs) ? "✔ engel → çok ayaklı yol (ayak > adım)"
                                                          : "çok ayaklı adım gerekmedi (her adımın düz çizgisi açıktı)");
}

Routine HudFollowTest::Stop()
{
    std::optional<Vec2> ground;
    for (float turn = 0; turn < 360 && !ground; turn += 30) {
        const Vec2 place = Here() + Heading(turn) * 3;
        const Engine::Vec3 seen = client->cam->WorldToScreen({place.X, client->HeightAt(place.X, place.Y), place.Y});
        const Vec2 at{seen.X, seen.Y};
        if (client->IsWalkable(place.X, place.Y) && OnScreen(seen) && !client->PickPlayer(at) && !client->PickNpc(at))
            ground = at;
    }
    if (!ground)
        co_return Fail("çevrede dokunulacak boş zemin yok");
    input->Tap(*ground);
    co_await Seconds(0.5f);
    Check(!ZelkW5PlayerMenuUi::Following(), "yere tık takibi sessizce durdurdu (OM.33)");
}

Routine HudFollowTest::TooFar()
{
    constexpr float distance = 25;
    std::optional<Vec2> far;
    for (float turn = 0; turn < 360 && !far; turn += 22.5f)
        if (const Vec2 place = Here() + Heading(turn) * distance;
            client->IsWalkable(place.X, place.Y)
            && std::max(std::abs(place.X - Here().X), std::abs(place.Y - Here().Y)) > Game::ZelkFollow::StopSize + 1)
            far = place;
    if (far)
        co_await _b->Tp(*far);
    co_await Seconds(1);
    if (!far || !client->Others.Has(_b->SelfCrid))
        co_return Skip("82469", "uzak hedef görüş dışında kaldı — 82469 denetimi yapılamadı");
    std::string told;
    undo.Set(UI::ZelkNoticeOut::ModalView, [&told](std::string_view text) { told = text; });
    co_await Choose();
    const std::string text = Base::Replace(UI::ZelkNoticeOut::T(Game::ZelkFollow::TooFarTextId), "&name", "");
    const std::string_view wanted = Base::Trim(text);
    Check(!ZelkW5PlayerMenuUi::Following() && !wanted.empty() && Base::Contains(told, wanted),
          "20 birimden uzak hedef: modal 82469 '" + told + "'");
    co_await Shot("takip_uzak_82469");
    undo.Undo();
}

}
