/*
 * Logs in through the form as a player would: clicks go to whatever the event system finds on top
 * at the middle of a control, and keys go out through RealInput to the control that has focus.
 * That makes the order matter, since a click or Tab must have moved the focus before text is typed
 * or cleared. Typing is checked first, then the password is emptied, and the OK click is judged by
 * a change of the client's connection phase.
 */
#include "SelfTests/Smoke/ZelkBuildSmokeTest.h"

#include "Base/TypeName.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/InputField.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/RealInput.h"
#include "UI/Login/IZelkLoginScreens.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::RealSeconds;
using Engine::Routine;
using Engine::Ui::EventSystem;
namespace Vk = RealInput::Vk;

namespace {

const Engine::Ui::Box& BoxOf(const Engine::Component& control) { return *Engine::Ui::Box::Of(control.MyNode()); }
const char* YesNo(bool yes) { return yes ? "evet" : "HAYIR"; }

// Works on whichever field has focus: selects everything, then deletes the selection.
void EmptyField()
{
    RealInput::Chord(Vk::Control, 'A');
    RealInput::Key(Vk::Backspace);
}

std::string DescribeSelection()
{
    const auto events = EventSystem::Current();
    const auto selected = events ? events->SelectedNode() : nullptr;
    const auto module = events ? events->MyNode().Find<Engine::Ui::InputModule>() : nullptr;
    return Format("seçili '{0}', EventSystem '{1}', modül {2}", selected ? selected->Name : "",
                  events ? events->MyNode().Name : "", module ? Base::TypeNameOf(*module) : "");
}

}

// The result in connects is written at the very end; the early returns leave it as the caller set
// it.
Routine ZelkBuildSmokeTest::RealLogin(std::string account, bool* connects)
{
    const auto user = Screens().UserField();
    const auto ok = Screens().OkButton();
    if (!user || !Screens().PassField() || !ok)
        co_return Fail("giriş kutuları/düğmesi yok");
    RealInput::Focus();
    co_await RealSeconds(0.5);
    DiagRaycast(BoxOf(*user), "hesap kutusu");
    UiClick(BoxOf(*user));
    co_await RealSeconds(0.3);
    Check(user->IsFocused(),
          Format("fareyle hesap kutusuna odak: {0} ({1})", user->IsFocused() ? "var" : "YOK", DescribeSelection()));
    Step(Format("hesap kutusu başta: {0} karakter", Base::Utf16Length(user->Text())));

    EmptyField();
    RealInput::Type(account);
    co_await RealSeconds(0.5);
    // Asked after typing, so that there are keys to have been seen. If they did not arrive, the
    // rest of the login is left out with a warning, as nothing typed here can then be judged.
    if (!RealInput::LegacyInputSeesInjectedKeys())
        co_return Warn(Format("işletim sistemiyle gönderilen tuşlar oyuna ulaşmıyor: klavye adımları atlandı, gerçek klavyeyle "
                              "elle denenmeli (hesap kutusu {0} karakter)",
                              Base::Utf16Length(user->Text())));
    co_await TypeIntoForm(account);

    DiagRaycast(BoxOf(*ok), "GİRİŞ düğmesi");
    const Net::NetPhase before = client->Phase;
    UiClick(BoxOf(*ok));
    // The wait ends on the first change of phase, or after 5 s. A change back to Idle ends it too
    // but does not count as connecting.
    co_await Await([&] { return client->Phase != before; }, 5);
    *connects = client->Phase != Net::NetPhase::Idle && client->Phase != before;
    Check(*connects, Format("fareyle GİRİŞ tıklandı → bağlantı başladı ({0})", Phase()));
}

/// Leaves the password empty: the form then logs in with the digest that it was given.
Routine ZelkBuildSmokeTest::TypeIntoForm(std::string account)
{
    // Four letters outside ASCII: 4 UTF-16 units, though 8 bytes in UTF-8, so the length is
    // reported in units.
    const std::string sample = "şığÜ";
    const auto user = Screens().UserField(), pass = Screens().PassField();
    Check(user->Text() == account, "klavyeyle hesap yazıldı: '" + user->Text() + "'");
    RealInput::Key(Vk::Tab);
    co_await RealSeconds(0.3);
    // A click stands in for Tab just where the keys are not seen; if they are seen and the focus
    // still did not move, the check fails.
    if (!pass->IsFocused() && !RealInput::LegacyInputSeesInjectedKeys()) {
        Warn("oyun gönderilen Tab tuşunu görmüyor: Tab elle denenmeli, şifre kutusuna fareyle geçiliyor");
        UiClick(BoxOf(*pass));
        co_await RealSeconds(0.3);
    }
    Check(pass->IsFocused(), Format("Tab → şifre kutusu odakta: {0}", YesNo(pass->IsFocused())));

    RealInput::Type(sample);
    co_await RealSeconds(0.5);
    Check(pass->Text() == sample, Format("şifre kutusuna Türkçe karakter: {0} karakter{1}", Base::Utf16Length(pass->Text()),
                                         pass->Text() == sample ? " (doğru)" : " '" + pass->Text() + "'"));
    co_await Shot("build_giris_yazildi.png");
    EmptyField();
    co_await RealSeconds(0.3);
    Check(pass->Text().empty(), "şifre kutusu temizlendi (Ctrl+A, Geri)");

    RealInput::Chord(Vk::Shift, Vk::Tab);
    co_await RealSeconds(0.3);
    if (!user->IsFocused() && !RealInput::LegacyInputSeesInjectedKeys()) {
        UiClick(BoxOf(*user));
        co_await RealSeconds(0.3);
    }
    Check(user->IsFocused(), Format("Shift+Tab → hesap kutusu: {0}", YesNo(user->IsFocused())));
}

void ZelkBuildSmokeTest::UiClick(const Box& rect)
{
    const auto events = EventSystem::Current();
    if (!events)
        return;
    const Engine::Ui::Hit hit = events->TopHit(ScreenCentre(rect));
    if (!hit)
        return Step("tıklama: ışın boş");
    // Selection comes before the click and goes to the handler found from the hit node, while the
    // click is given the node itself. With no handler the selection is not touched here.
    if (const auto selectable = Engine::Ui::FindHandler<Engine::Ui::SelectHandler>(hit.Node))
        events->Select(selectable);
    Engine::Ui::Click(hit.Node);
}

void ZelkBuildSmokeTest::DiagRaycast(const Box& rect, const std::string& what)
{
    constexpr size_t mostHits = 4;
    const auto events = EventSystem::Current();
    if (!events)
        return Step(what + ": EventSystem yok");
    const Vec2 point = ScreenCentre(rect);
    std::vector<std::string> hits;
    // Keeps the first four hits as node@canvas, with ? for a node under no canvas.
    for (const Engine::Ui::Hit& hit : events->HitsAt(point))
        if (const auto canvas = hit.Node->FindAbove<Engine::Ui::Canvas>(); hits.size() < mostHits)
            hits.push_back(hit.Node->Name + "@" + (canvas ? canvas->MyNode().Name : "?"));
    Step(Format("{0} ({1:0}, {2:0}): EventSystem sayısı {3}, ışın: {4}", what, point.X, point.Y,
                Engine::FindAll<EventSystem>().size(), Base::Join(hits, " > ")));
}

}
