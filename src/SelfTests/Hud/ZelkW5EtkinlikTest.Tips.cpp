/*
 * Takes one timed activity and its tip through the life of a reminder: the icon at the start
 * minute, the level gate, the popup, joining and expiry. Reminders puts hooks in place that read
 * _now, _level and _scene and write journeys to _sent, so the steps steer the tips by changing
 * those fields. The order matters: Popup clicks the icon that Begin brought up, and LevelGate must
 * restore the level before that. Expiry adds an icon of its own, since the click has used up the
 * first.
 */
#include "SelfTests/Hud/ZelkW5EtkinlikTest.h"

#include "Base/Text.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Judges.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5Modal;

namespace {

// The tip type whose popup offers the join button.
constexpr int32_t JoinType = 3;

// Must stay a Monday and match the day bit and the date in IsTimedToday, or rows are chosen that
// don't start on this clock.
const Base::DateTime FirstMonday{2026, 11, 16};

}

/// They live by hooks here: a clock, a level and a scene of their own, and a journey that only gets written down.
Routine ZelkW5EtkinlikTest::Reminders()
{
    // Set before the choice, because ChooseReminder filters rows by _level.
    _level = 40;
    _scene = 1;
    if (!ChooseReminder())
        co_return;
    // The hooks capture this, so they must not outlive the test; undo takes them for that reason.
    undo.Set(Tips::NowHook, [this] { return _now; });
    undo.Set(Tips::LevelHook, [this] { return _level; });
    undo.Set(Tips::SceneHook, [this] { return _scene; });
    undo.Set(Tips::TransportHook, [this](int32_t scene, int32_t x, int32_t z) { _sent.push_back({scene, x, z}); });
    // Kept here although only Expiry changes it.
    undo.Keep(Tips::TimeScale);
    co_await Begin();
    co_await LevelGate();
    co_await Popup();
    co_await Expiry();
}

bool ZelkW5EtkinlikTest::IsTimedToday(const ActivityRow& row)
{
    // The date is month times 100 plus day, compared with the row's opening range: 1101 to 1130
    // contains 1116. A DayMask of 6 has the Monday bit and 4 doesn't. A mask of -1 has every bit
    // set and would pass the bit test, so it is ruled out separately.
    constexpr int32_t mondayBit = 2, date = 1116;
    return !row.AllDay() && row.StartTime >= 0 && row.DayMask != -1 && (row.DayMask & mondayBit)
           && (!row.Dated() || (row.OpenStartDate <= date && row.OpenEndDate >= date));
}

/// One that takes the player there, if there is any.
bool ZelkW5EtkinlikTest::ChooseReminder()
{
    const ActivityRow* chosen = nullptr;
    for (const ActivityRow& row : Activity::ZelkActivity::Table()->Rows) {
        const Tips::Tip* const tip = IsTimedToday(row) && row.MinLevel <= _level ? Tips::TipOf(row.TipId) : nullptr;
        // The first fitting row is kept until one with a join tip turns up, and after that nothing
        // replaces it. Types 1, 3, 3 in table order give the second row. A chosen row has a tip by
        // then, so looking it up again can't give null.
        if (tip && (!chosen || (tip->Type == JoinType && Tips::TipOf(chosen->TipId)->Type != JoinType)))
            chosen = &row;
    }
    Check(chosen, "pazartesi ipuçlu saatli satır: "
                      + (chosen ? Format("{0} {1} {2:0000}, ipucu {3} tür {4}", chosen->Id,
                                         UI::ZelkW5Wording::Text(chosen->NameTextId).Source(), chosen->StartTime, chosen->TipId,
                                         Tips::TipOf(chosen->TipId)->Type)
                                : "yok"));
    if (chosen) {
        _row = *chosen;
        _tip = *Tips::TipOf(_row.TipId);
    }
    return chosen;
}

// Splits the hours from the minutes: 1930 becomes 19 * 60 + 30 = 1170 minutes after midnight.
void ZelkW5EtkinlikTest::TurnClock(int32_t hhmm) { _now = FirstMonday.AddMinutes(hhmm / 100 * 60 + hhmm % 100); }

Routine ZelkW5EtkinlikTest::Begin()
{
    TurnClock(_row.StartTime);
    // One minute early, and set before Rebuild, so the reminder must be pending but not yet shown.
    _now = _now.AddMinutes(-1);
    _tips->Rebuild();
    _tips->Tick();
    co_await Frames(1);
    Check(_tips->Icons.empty() && _tips->PendingCount() > 0,
          Format("ET.70 başlangıçtan bir dakika önce simge yok (bekleyen {0})", _tips->PendingCount()));
    _now = _now.AddMinutes(1);
    co_await Frames(2);
    const auto& icons = _tips->Icons;
    const auto begins = [this](const ActivityRow& row) {
        return IsTimedToday(row) && row.StartTime == _row.StartTime && row.MinLevel <= _level && Tips::TipOf(row.TipId);
    };
    // The number of rows that start in this minute is only an upper limit: MaxIcons caps the
    // icons, and a tip without a picture gets none.
    const auto most = size_t(std::ranges::count_if(Activity::ZelkActivity::Table()->Rows, begins));
    // Exactly one, so a doubled icon fails as well as a missing one.
    const bool isThere = std::ranges::count(icons, _row.Id, &Tips::Icon::activity) == 1;
    // True for an empty list too; the check of isThere below is what demands an icon.
    const bool havePictures = std::ranges::all_of(icons, [](const Tips::Icon& icon) { return icon.pic->Sprite() != nullptr; });
    Check(havePictures, "QA tur 2 P2: resimsiz ipucu simgesi eklenmedi (boş halka yok)");
    Check(isThere && icons.size() <= std::min(most, Tips::MaxIcons),
          Format("ET.70-72 başlangıç dakikasında simge eklendi (aynı dakikada {0} etkinlik → {1} simge, resim yüklü)", most,
                 icons.size()));
}

Routine ZelkW5EtkinlikTest::LevelGate()
{
    const auto& rows = Activity::ZelkActivity::Table()->Rows;
    const auto isLater = [this](const ActivityRow& row) {
        // MinLevel must be above 0 so that one level below it is still not negative.
        return IsTimedToday(row) && row.StartTime > _row.StartTime && row.MinLevel > 0 && Tips::TipOf(row.TipId);
    };
    const auto later = std::ranges::find_if(rows, isLater);
    if (later == rows.end())
        co_return Skip("ET.71 düşük seviye", "sonra başlayan seviyeli satır yok");
    const size_t before = _tips->Icons.size();
    // Puts the player one level short, for example 29 for a row that needs 30, and keeps the old
    // level to restore at the end.
    const int32_t level = std::exchange(_level, later->MinLevel - 1);
    TurnClock(later->StartTime);
    co_await Frames(2);
    const auto itsIcon = std::ranges::count(_tips->Icons, later->Id, &Tips::Icon::activity);
    // The icons from Begin are still there, so the count must stay as it was rather than be zero.
    Check(_tips->Icons.size() == before && itsIcon == 0,
          Format("ET.71 seviye {0} < {1} → {2} için simge yok", _level, later->MinLevel, later->Id));
    _level = level;
}

// ---- a click on one

Routine ZelkW5EtkinlikTest::Popup()
{
    const auto& icons = _tips->Icons;
    const auto mine = std::ranges::find(icons, _row.Id, &Tips::Icon::activity);
    if (mine == icons.end())
        co_return Fail("ipucu simgesi kalmadı");
    const auto keepsClicks = [this](const Engine::Component& control) { return client->ui->IsOverUi(CenterOf(control)); };
    co_await Shot("ipucu_simge");
    Check(keepsClicks(*mine->rect), "QA tur 2 P1: simge merkezi arayüz sayılır (dünyaya tık geçmez)");
    // The click takes the icon out of the list, so mine must not be used after this line; the
    // check below searches by activity again.
    _tips->ClickIcon(*mine);
    co_await Frames(1);

    const std::string text = _tips->PopText();
    Check(_tips->PopOpen() && _tips->PopActivity == _row.Id && !text.empty()
              && std::ranges::count(icons, _row.Id, &Tips::Icon::activity) == 0,
          "ET.74-75 simgeye tık → ipucu penceresi, simge gitti («" + Short(text, 40) + "»)");
    // Two points make one star, rounded up: 5 gives 3, 4 gives 2 and 0 gives none. Rows without
    // extra data skip this check.
    if (const auto* const extra = Window::ExtraOf(_row.Id))
        Check(_tips->PopExpStars() == size_t((extra->MoneyStar + 1) / 2),
              Format("ET.75 yıldızlar («ALTIN» yanında para {0}) ve ödül simgeleri ({1})", _tips->PopExpStars(),
                     _tips->PopAwardIcons()));
    Check(!Base::Contains(text, "&num") && !Base::Contains(text, "&<") && !Base::Contains(text, "wnd>"),
          "ET.75 metinde ham kod yok (&num / &<wnd> / konum)");
    Check(_tips->JoinShown() == (_tip.Type == JoinType),
          Format("ET.76 «Katıl» yalnız tür 3'te (tür {0}, görünür {1})", _tip.Type, _tips->JoinShown()));
    const std::string captions = _tips->PopCaptionWords();
    const bool isTurkish = UI::ZelkUiText::Language() == "tr";
    const auto has = [&](std::string_view word) {
        // In Turkish the whole "name=word" pair must appear, in other languages only the part up
        // to and including the equals sign: "ET_TipGold=ALTIN" is cut to "ET_TipGold=". Each word
        // passed in needs that sign, because without it the cut leaves an empty string, which
        // matches anything.
        return Base::Contains(captions, isTurkish ? word : word.substr(0, word.find('=') + 1));
    };
    Check(_tips->PopOriginalPictures() == 0 && has("ET_TipFrame=REHBER") && has("ET_TipGold=ALTIN") && has("ET_TipTP=TP")
              && has("ET_TipAward=ETKİNLİK ÖDÜLLERİ") && has("ET_TipJoin="),
          Format("P66 ipucu penceresi tam W5: orijinal resim {0} (yalnız yıldızlar kalır), yazılar «{1}»",
                 _tips->PopOriginalPictures(), captions));
    co_await Shot("ipucu_pencere");
    Check(keepsClicks(*_tips->PopClose) && (!_tips->JoinShown() || keepsClicks(*_tips->JoinButton)),
          "QA tur 2 P1: «Katıl» ve X merkezleri arayüz sayılır");
    Check(keepsClicks(*_tips->PopRect), "QA tur 2 P1: ipucu penceresi dünyaya tıkı engeller");
    CheckTexts(_tips->PopRect, "ipucu penceresi");
    // Join closes the popup by itself. ChooseReminder prefers join tips, so going past this point
    // means that no fitting row had one.
    if (_tip.Type == JoinType)
        co_return co_await Join();
    _tips->PopClose->Press();
    co_await Frames(1);
    Check(!_tips->PopOpen(), "ipucu penceresi X ile kapandı");
    Skip("ET.77-80 «Katıl»", "tabloda bugün için tür 3 ipucu yok");
}

/// Not from the prison, not on another level, and only for money.
Routine ZelkW5EtkinlikTest::Join()
{
    constexpr uint32_t prisonText = 1187;
    const auto press = [this]() -> Routine {
        _tips->ClickJoin();
        co_await Frames(1);
    };
    const auto answer = [](bool yes) -> Routine {
        // Does nothing but wait a frame when no box is open, so a box that failed to appear
        // doesn't crash this step.
        if (ZelkW5Modal::Current)
            ZelkW5Modal::Current->Finish(yes);
        co_await Frames(1);
    };

    // The scene that the tips treat as the prison. The box there only informs, so it must have no
    // cancel button.
    _scene = 5;
    co_await press();
    Check(Judges::Asked() == UI::ZelkW5Wording::Text(prisonText).Shown() && !ZelkW5Modal::Current->cancel && _tips->PopOpen(),
          "ET.77 hapishanede → 1187 kutusu (Tamam), pencere açık");
    co_await answer(true);
    _scene = 1;
    // A row with -1 for either level bound skips the level refusal.
    if (_row.MinLevel != -1 && _row.MaxLevel != -1) {
        const int32_t level = std::exchange(_level, _row.MinLevel - 1);
        co_await press();
        Check(!_tips->PopOpen() && !ZelkW5Modal::Current && Base::Contains(_tips->LastWarning, std::to_string(_row.MinLevel)),
              "ET.78 seviye düşük → 1144 «" + _tips->LastWarning + "», pencere kapandı");
        _level = level;
        // The refusal has closed the popup, and the money steps below need it open again.
        _tips->ShowPopup(_tip, _row.Id);
        co_await Frames(1);
    }
    co_await press();
    Check(Base::Contains(Judges::Asked(), UI::ZelkNoticeOut::MoneyJyt(2500)) && ZelkW5Modal::Current->cancel,
          "ET.79 onay 1145 «" + Judges::Asked() + "…» (" + UI::ZelkNoticeOut::MoneyJyt(2500) + ")");
    co_await Shot("ipucu_onay");
    // Refused first: _sent must still be empty after the prison, the level and this cancel, so
    // only the accepted box can have caused the journey.
    co_await answer(false);
    Check(_sent.empty() && _tips->PopOpen(), "İptal → hiçbir şey, pencere açık");
    co_await press();
    co_await answer(true);
    // Comparing the whole vector also proves that there was exactly one journey, with scene, x and
    // z in the hook's order.
    Check(_sent == std::vector{std::array{_tip.Scene, _tip.X, _tip.Z}} && !_tips->PopOpen(),
          Format("ET.80 Tamam → 4769 sahne {0} ({1}, {2}), pencere kapandı", _tip.Scene, _tip.X, _tip.Z));
}

Routine ZelkW5EtkinlikTest::Expiry()
{
    constexpr float fast = 0.01f;
    if (_tip.TimeType < 1)
        co_return Skip("ET.72 simgenin süresi", "ipucunun süresi yok");
    // Set before AddTip so that the new icon lives on the short scale. A TimeType of 60 then lasts
    // 0.6 seconds, and the wait below is 0.9 with its margin.
    Tips::TimeScale = fast;
    _tips->AddTip(_tip.Id, _row.Id);
    Check(!_tips->Icons.empty(), "ET.72 simge eklendi");
    co_await Seconds(float(_tip.TimeType) * fast + 0.3f);
    // The whole list must be empty, so an icon left over from an earlier step would fail this too.
    Check(_tips->Icons.empty(), Format("ET.72 TIMETYPE {0} sn sonra simge kendiliğinden gitti", _tip.TimeType));
}

}
