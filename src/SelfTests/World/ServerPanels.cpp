/*
 * Plays server messages that ask for panels and checks which windows open, which requests are
 * counted as dead and which are logged as unhandled. Professions follows one exchange from a
 * refused request through the list, the detail page and the learn command to the answer that
 * closes the window. Others opens two more windows by request, and CheckUnknown ends with two
 * requests that are counted or logged. Those totals keep running, so the checks compare them with
 * values read just before.
 */
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkPharmacy.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkScriptPanels.h"
#include "SelfTests/Judges.h"
#include "SelfTests/World/WorldStep.h"
#include "UI/Forge/ZelkW5ProSelectUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Settings/ZelkW5ViewModeUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using ScriptPanels = Game::ZelkScriptPanels;

namespace {

/// What the server's scripts can open, and what they can't.
class ServerPanels final : public WorldStep {
    static constexpr uint16_t SelectPro = Craft::ZelkPharmacy::CmdSelectPro, ProSelected = 13849;
    // Taken from the singleton when the step object is built and then used without a null test, so
    // the window must exist by that time.
    const Engine::Ref<UI::ZelkW5ProSelectUi> _professions = UI::ZelkW5ProSelectUi::Instance;

    Routine Play() override
    {
        // Professions overwrites this flag twice, so its present value has to be kept before that
        // part starts.
        undo.Keep(Craft::ZelkPharmacy::Ported);
        co_await Professions();
        co_await Others();
        CheckUnknown();
    }

    Routine Professions()
    {
        const std::string close = "CLOSE_BTN";
        ScriptPanels& panels = *modules->ScriptPanels;
        const int32_t dead = panels.DeadPanels;
        Craft::ZelkPharmacy::Ported = false;
        OpenPanel(ScriptPanels::ComposeSelPro);
        co_await Seconds(0.3);
        Check(!_professions->Shown() && panels.DeadPanels == dead + 1, "p00 üretim ölü sistem (karar): 13523 {44} pencere açmaz");
        // The request is the same as before; this flag alone turns the dead panel into an open
        // window.
        Craft::ZelkPharmacy::Ported = true;
        OpenPanel(ScriptPanels::ComposeSelPro);
        co_await Seconds(0.6);
        Check(_professions->Shown() && _professions->ListShown(), "p01 13523 {44}: meslek seçimi açık (liste)");
        CheckWindow("p01 meslek seçimi", _professions->WindowRect(), close);
        const std::string first = UI::ZelkW5ProSelectUi::ProName(0), second = UI::ZelkW5ProSelectUi::ProName(1);
        Check(!first.empty() && !second.empty() && !_professions->PickCaption(0).empty(),
              Format("p01 meslek adları TxtRes'ten: «{0}» / «{1}», düğme «{2}»", first, second, _professions->PickCaption(0)));
        co_await Shot("p01_meslek_liste");

        _professions->Pick(0);
        co_await Seconds(0.3);
        Check(!_professions->ListShown() && !_professions->NameShown().empty() && !_professions->DetailShown().empty(),
              Format("p02 琢玉 ayrıntısı: «{0}»", _professions->NameShown()));
        CheckWindow("p02 meslek ayrıntısı", _professions->WindowRect(), close);
        const Judges::Texts texts = Judges::TextsIn(*_professions->WindowRect());
        Check(texts.Faults.empty(), "p02 açıklama (53585) kutusuna sığıyor" + Judges::Named(texts.Faults));
        co_await Shot("p02_meslek_ayrinti");

        Mark();
        _professions->Learn();
        co_await Frames(1);
        // The first count rules out extra commands and the second shows that the one sent carried
        // 0, the profession picked above. The window must still be open here, because the answer
        // closes it and not the click.
        Check(since->Sent(SelectPro) == 1 && since->Sent(SelectPro, 0) == 1 && _professions->Shown(),
              "p02 «öğren»: 4691 {0}, pencere yanıtı bekliyor");
        Say(ProSelected, Craft::ZelkPharmacy::ProTaken);
        co_await Seconds(0.3);
        Check(!_professions->Shown(), "p02 13849 {2}: pencere kapandı");
    }

    Routine Others()
    {
        OpenPanel(ScriptPanels::ViewMode);
        co_await Seconds(0.5);
        const auto view = UI::ZelkW5ViewModeUi::Instance;
        Check(view && view->Shown(), "p03 13523 {166}: görüş kipi penceresi açık");
        co_await Shot("p03_panel166");
        // A missing window has already failed the check above; this test lets the step go on to
        // the next panel.
        if (view)
            view->Hide();

        // The character window has to be closed first, or the check below could pass without the
        // request having done anything.
        const auto bag = client->ui->Items;
        if (bag->EquipOpen())
            bag->ToggleEquip();
        OpenPanel(ScriptPanels::HonorActive);
        co_await Seconds(0.5);
        Check(bag->EquipOpen(), "p04 13523 {7}: karakter penceresi açık");
        co_await Shot("p04_panel7");
        if (bag->EquipOpen())
            bag->ToggleEquip();
    }

    void CheckUnknown()
    {
        constexpr uint16_t unknown = 150;
        ScriptPanels& panels = *modules->ScriptPanels;
        // Copied as numbers, since panels is a reference and its totals change with the two
        // messages below.
        const size_t unhandled = panels.Unhandled.size();
        const int32_t dead = panels.DeadPanels;
        Say(13523, unknown, 1, 2, std::string(4, '\xFF'));
        Say(13523, ScriptPanels::TeamFbLevel, 77, None, std::string(4, '\xFF'));
        // With 3 logged and 5 dead before, 4 and 6 are expected: each message may raise one total
        // only. The size is compared first, which also guarantees that back() has an element to
        // read.
        Check(panels.Unhandled.size() == unhandled + 1 && panels.Unhandled.back() == ScriptPanels::Request{unknown, 1, 2}
                  && panels.DeadPanels == dead + 1,
              "karşılanmayan panel 150 günlükte; 158 ölü yol sayacında, pencere yok");
    }
};

const TezgahStep::Entry<ServerPanels> serverPanels(WorldStep::First + 2, "paneller");

}

}
