/*
 * Shows or hides a debug text and fills it with the state of the client. Whether it is seen is one
 * value for the whole program: Wake() decides it from switches, environment and editor if nobody
 * has yet, and a key with Ctrl turns it over later. Update() applies it to the nodes each frame,
 * so a change made elsewhere is picked up there. LateUpdate() rebuilds the text at intervals, and
 * only while it is visible.
 */
#include "Game/Client/ZelkHud.h"

#include "Base/EnumName.h"
#include "Base/Log.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/ZelkNetConfig.h"

#include <cmath>

namespace Zelk::Game {

using namespace Engine;
using Engine::Ui::Markup;
using Net::NetPhase;

namespace {
std::optional<bool> visible;    // none: not decided yet
}

// ---- whether it is seen

bool ZelkHud::DebugVisible() { return visible.value_or(false); }
void ZelkHud::SetDebugVisible(bool shown) { visible = shown; }
// The next Wake() decides anew.
void ZelkHud::Reset() { visible.reset(); }

const Base::Switch withoutDebug("-zelkNoDebug", "without the debug windows");
const Base::Switch withDebug("-zelkDebug", "with the debug windows");

// The first that speaks wins: -zelkNoDebug, then -zelkDebug, then ZELK_DEBUG, where 0 and false
// hide and any other text shows, and last whether this is the editor.
bool ZelkHud::DefaultVisible()
{
    if (withoutDebug.IsGiven())
        return false;
    if (withDebug.IsGiven())
        return true;
    const std::string wanted = Application::Environment("ZELK_DEBUG").value_or("");
    return wanted.empty() ? Application::IsEditor() : wanted != "0" && !Base::EqualsIgnoreCase(wanted, "false");
}

void ZelkHud::ApplyVisible()
{
    if (status)
        status->MyNode().SetActive(DebugVisible());
    if (hint)
        hint->MyNode().SetActive(DebugVisible() && showHint);
}

void ZelkHud::Wake()
{
    // A choice made earlier, by key or by code, outlasts a new HUD until Reset().
    if (!visible)
        visible = DefaultVisible();
    ApplyVisible();
}

void ZelkHud::Update()
{
    if (Input::KeyDown(toggleKey) && (Input::KeyHeld(Key::LeftControl) || Input::KeyHeld(Key::RightControl))) {
        SetDebugVisible(!DebugVisible());
        Base::Log::Info("[ZELK] hata ayıklama yazısı {0} ({1})", DebugVisible() ? "açık" : "kapalı", NameOf(toggleKey));
    }
    ApplyVisible();
}

// ---- what it says

Markup ZelkHud::Durum(NetPhase phase)
{
    switch (phase) {
    case NetPhase::Idle: return Markup("bağlı değil");
    case NetPhase::ConnectingLs: return Markup("LS'e bağlanıyor");
    case NetPhase::LsAuth: return Markup("LS girişi");
    case NetPhase::ConnectingGate: return Markup("Gate'e bağlanıyor");
    case NetPhase::GateLogin: return Markup("Gate girişi");
    case NetPhase::CharSelect: return Markup("karakter seçimi");
    case NetPhase::EnteringGame: return Markup("oyuna giriliyor");
    case NetPhase::LoadingScene: return Markup("harita yükleniyor");
    case NetPhase::InWorld: return Markup("<color=#7f7>oyunda</color>");
    case NetPhase::Leaving: return Markup("çıkılıyor");
    case NetPhase::Closed: return Markup("bağlantı kapandı");
    case NetPhase::Failed: return Markup("<color=#f77>hata</color>");
    }
    // Reached only by a value without a case above; its name is shown then.
    return Markup::Plain(Base::EnumName(phase));
}

void ZelkHud::LateUpdate()
{
    constexpr float SecondsBetween = 0.1f;
    // Unscaled time keeps the text going when game time is slowed or stopped. While it is hidden
    // nothing is built and _next stays put, so the text is due again at most a tenth of a second
    // after it appears.
    if (!client || !status || !DebugVisible() || Time::Unscaled() < _next)
        return;
    _next = Time::Unscaled() + SecondsBetween;
    status->SetText(Text());
}

// Needs a client, which LateUpdate() has tested before it calls this.
Markup ZelkHud::Text() const
{
    const ZelkGameClient& c = *client;
    Markup text = Markup("<b>ZELK</b>  ") + Durum(c.Phase);
    if (!c.PhaseDetail.empty())
        text += Markup(" — {0}").With(c.PhaseDetail);
    text += Markup("\nSunucu {0}:{1}   hesap {2}").With(c.config->lsHost, c.config->lsPort, c.config->user);
    // The scene number starts at -1, and then this line is left out.
    if (c.SceneId >= 0)
        text += Markup("\nSahne {0} → {1}{2}")
                    .With(c.SceneId, c.MapName.empty() ? "?" : c.MapName, c.MapLoaded ? "" : " (yükleniyor)");
    if (c.Self) {
        const Vec2 at = c.Self->Pos2(), to = c.Self->Target();
        // The brackets hold the position rounded down: 12.7 gives 12, and -0.5 gives -1.
        text += Markup("\n{0}  CRID {1}   konum {2:F1}, {3:F1}  ({4},{5})")
                    .With(c.Self->displayName, c.Self->crid, at.X, at.Y, std::floor(at.X), std::floor(at.Y));
        if (c.Self->Moving())
            text += Markup("  → {0:F1}, {1:F1}").With(to.X, to.Y);
    }
    // The ping starts at -1, and a negative one shows as a dash.
    text += Markup("\nPing {0}   oyuncu {1}   NPC {2} (model {3}, kapsül {4})   hareket {5}")
                .With(c.PingMs < 0 ? "—" : std::to_string(c.PingMs) + " ms", c.Others.Count(), c.Npcs.Count(), c.NpcModels,
                      c.NpcCapsules, c.SentMoves.size());
    if (!c.Log.empty())
        text += Markup("\n<size=13><color=#ccc>{0}</color></size>").With(c.Log.back());
    return text;
}

}
