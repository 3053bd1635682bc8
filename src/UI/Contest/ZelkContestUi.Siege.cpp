/*
 * Draws the siege countdown, result, power map and city details from ZelkSiege, and sends the
 * player's requests back to it. Requests don't wait: the siege raises an event later, the event
 * sets a mark, and Update calls the matching redraw. Public calls go first to the newer siege
 * window if W5 returns one. SiegeLegacy is checked separately, because that window can be wanted
 * before it exists, and then the legacy boxes must stay hidden too.
 */
#include "UI/Contest/ZelkContestUi.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Features/Contest/ZelkSiege.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Contest/SiegeTexts.h"
#include "UI/Contest/ZelkW5SiegeUi.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Contest::ZelkSiege;
using ZelkPanelWindowKit::Fmt;

void ZelkContestUi::RedrawCountdown()
{
    const ZelkSiege* siege = _siege.Now();
    const bool runs = siege && siege->CountdownOn && SiegeLegacy();
    Countdown->SetActive(runs);
    if (!runs)
        return;
    _cdPhase->SetText(Fmt(siege->PhaseText()));
    _cdMin->SetText(Fmt(siege->MinutesText()));
}

void ZelkContestUi::RedrawResult()
{
    const ZelkSiege* siege = _siege.Now();
    // The box closes when there is no result or no scene for it, and also when the newer window is
    // in charge.
    if (!siege || !siege->ShownResult || siege->ShownScene < 0 || !SiegeLegacy())
        return Result->SetActive(false);
    const ZelkSiege::SiegeResultInfo& result = *siege->ShownResult;
    _resTitle->SetText(ZelkSiege::CityName(siege->ShownScene) + " — " + ZelkUiText::T("ŞEHİR SAVAŞI SONUCU"));
    for (size_t r = 0; r < _res.size(); r++) {
        const bool fought = result.Corps[r] != Protocol::Game::SiegeWire::Nobody;
        // Only the defender and the first attacker can carry the winner's mark. If VictoryCorps
        // equals Corps[1], row 1 gets it; a slot held by Nobody can't win even if the numbers are
        // equal.
        const bool won = fought && r <= 1 && result.Corps[r] == result.VictoryCorps;
        _res[r][0]->SetText((r ? ZelkUiKit::Own(Markup("{0}. saldıran")).With(r) : ZelkUiKit::Own(Markup("Savunan")))
                            + (won ? ZelkUiKit::Own(Markup("  <color=#7CFF7C>(kazanan)</color>")) : Markup()));
        const std::string cells[] = {result.CorpsName[r],
                                     result.KingName[r],
                                     std::to_string(result.Point[r]),
                                     std::to_string(result.Kill[r]),
                                     std::to_string(result.Money[r]),
                                     result.MvpName[r]};
        // Column 0 already holds the side, so the six cells go to columns 1 to 6. An empty slot is
        // blanked, or its zeros and the names of an earlier siege would show.
        for (size_t c = 0; c < std::size(cells); c++)
            _res[r][c + 1]->SetText(fought ? cells[c] : "");
    }
    Raise(Result);
}

void ZelkContestUi::RedrawPowerMap()
{
    const ZelkSiege* siege = _siege.Now();
    // The siege is tested in the loop condition, so without one the rows keep their last text.
    for (int32_t scene = ZelkSiege::FirstScene; siege && scene <= ZelkSiege::LastScene; scene++) {
        Markup row = Markup("{0}  <color=#9FD6FF>{1}</color>  {2}")
                         .With(ZelkSiege::CityName(scene), Fmt(ZelkSiege::ScaleText(ZelkSiege::TypeOf(scene))),
                               SiegeTexts::Owner(siege, scene));
        if (const std::string_view battle = SiegeTexts::BattleWord(siege, scene); !battle.empty())
            row += Markup("  <color=#FF8060>[{0}]</color>").With(ZelkUiText::T(battle));
        _pmRow[size_t(scene - ZelkSiege::FirstScene)]->SetText(row);
    }
}

void ZelkContestUi::RedrawPowerInfo()
{
    const ZelkSiege* siege = _siege.Now();
    if (!siege || !SiegeLegacy())
        return;
    // Unset for a city without an owner, which is why the fields are read only in the second
    // branch below.
    const auto& king = siege->Info;
    _piText->SetText(
        Markup::Plain(ZelkSiege::CityName(siege->InfoScene) + "\n")
        + (!king ? ZelkUiKit::Own(Markup("(sahipsiz)"))
                 : ZelkUiKit::Own(Markup("Seviye: {0}\nÜye: {1}\nBaşkan: {2} (meslek {3})\nLonca: {4}\nÖlçek: {5}\nSavunma: {6}"))
                       .With(king->CorpsLevel, king->MemberNum, king->KingName, king->KingProfession, king->CorpsName,
                             Fmt(ZelkSiege::ScaleText(siege->InfoType)), Fmt(ZelkSiege::DefenceText(siege->InfoWeeks)))));
    _piReturn->SetInteractable(siege->CanReturn());
}

void ZelkContestUi::OpenPowerMap()
{
    if (W5())
        return W5()->OpenPowerTab();
    if (!_siege.Now() || !SiegeLegacy())
        return;
    // Asks for fresh data first, then shows the map with what is already known. The answer redraws
    // it through OccupyChanged.
    RefreshPowerMap();
    Raise(PowerMap);
    RedrawPowerMap();
}

void ZelkContestUi::RefreshPowerMap()
{
    if (ZelkSiege* siege = _siege.Now())    // when no city is attacked, no answer raises anything
        _pmDirty = !ZelkNotice::Log("kuşatma", siege->RequestOccupyInfo());
}

void ZelkContestUi::AskCityResult()
{
    if (ZelkSiege* siege = _siege.Now())
        ZelkNotice::Log("kuşatma", siege->RequestResult(siege->InfoScene));
}

void ZelkContestUi::ReturnToCity()
{
    if (ZelkSiege* siege = _siege.Now())
        ZelkNotice::Log("kuşatma", siege->ReturnCity(siege->InfoScene));
}

void ZelkContestUi::CityClicked(int32_t scene)
{
    if (W5())
        return W5()->ClickCity(scene);
    // Without a siege the first half decides and nothing is dereferenced. A true from Tell counts
    // as a refusal, and then the details don't open.
    const bool refused = !_siege.Now() || ZelkNotice::Tell("kuşatma", _siege.Now()->RequestCityInfo(scene));
    if (refused || !SiegeLegacy())
        return;
    // Stands in until InfoChanged brings the real details. The return button is locked meanwhile,
    // since its state still belongs to the city asked about before.
    _piText->SetText(ZelkSiege::CityName(scene) + "\n…");
    _piReturn->SetInteractable(false);
    Raise(PowerInfo);
}

void ZelkContestUi::CloseResult()
{
    if (W5())
        return W5()->CloseResult();
    Result->SetActive(false);
    // The siege must hear of it as well: RedrawResult raises the box again for as long as
    // ShownResult is set.
    if (ZelkSiege* siege = _siege.Now())
        siege->CloseResult();
}

void ZelkContestUi::ClosePowerWindows()
{
    if (W5())
        return W5()->ClosePowerWindows();
    PowerMap->SetActive(false);
    PowerInfo->SetActive(false);
}

void ZelkContestUi::OnOutcome(int32_t win)
{
    constexpr float BannerSeconds = 4;
    if (!SiegeLegacy())
        return;
    // Only 1 counts as a victory; every other value shows the defeat text.
    _banner->SetText(ZelkUiText::T(win == 1 ? "ZAFER" : "YENİLGİ"));
    // Update hides the banner once the clock has passed this moment. Shown at 100, it goes away at
    // the first update after 104. A second outcome in between starts the four seconds anew.
    _bannerUntil = Engine::Time::Real() + BannerSeconds;
    Raise(Banner);
}

// ---- what is seen

std::string ZelkContestUi::CountdownText() const
{
    // The legacy labels keep their last text when the box is hidden, so visibility is checked
    // before they are read.
    return W5() ? W5()->CountdownText() : IsShown(Countdown) ? TextOf(_cdPhase) + " " + TextOf(_cdMin) : "";
}

std::string ZelkContestUi::ResultTitle() const
{
    return !W5() ? TextOf(_resTitle) : W5()->ResultOpen() ? ZelkW5Ui::Up(SiegeTexts::T("RES_TITLE")) : "";
}

std::string ZelkContestUi::ResultCell(int32_t row, int32_t col) const { return TextOf(_res.at(size_t(row)).at(size_t(col))); }

std::string ZelkContestUi::PowerRow(int32_t i) const { return W5() ? W5()->PowerRow(i) : TextOf(_pmRow.at(size_t(i))); }

std::string ZelkContestUi::PowerInfoText() const
{
    if (!W5())
        return TextOf(_piText);
    if (!W5()->InfoOpen())
        return "";
    // Puts the separate fields of the newer window into one text, title first and then one line
    // per key, like the single label of the legacy box.
    std::string text = W5()->InfoTitle();
    for (int32_t row = 0; row < int32_t(ZelkW5SiegeUi::InfoKeys.size()); row++)
        text += "\n" + W5()->InfoValue(row);
    return text;
}

std::string ZelkContestUi::BannerText() const { return W5() ? W5()->StripText() : IsShown(Banner) ? TextOf(_banner) : ""; }

bool ZelkContestUi::ReturnActive() const { return W5() ? W5()->ReturnActive() : _piReturn->Interactable(); }

bool ZelkContestUi::ResultOpen() const { return W5() ? W5()->ResultOpen() : IsShown(Result); }

int32_t ZelkContestUi::ResultWinner() const
{
    // Reads the winner back from the word that RedrawResult adds to column 0. If that word changes
    // there, it has to change here too, or no winner is found and the answer is -1.
    const auto won = [this](int32_t row) { return ResultCell(row, 0).find("kazanan") != std::string::npos; };
    return W5() ? W5()->ResultWinner : won(0) ? 0 : won(1) ? 1 : -1;
}

bool ZelkContestUi::PowerMapOpen() const { return W5() ? W5()->PowerOpen() : IsShown(PowerMap); }

}
