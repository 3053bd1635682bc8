/*
 * Logs in, enters the world with a character, returns to the choice of characters through the
 * system menu and repeats this by a fixed plan. Steps alternates EnterAs and ToSelect and stops at
 * the first failed check, since each round starts from the screen the last one must have reached.
 * Meanwhile OnNet collects network messages in _net with their times; EnterAs prints those of a
 * failed entry, and Conclude adds the whole list to the report.
 */
#include "Base/EnumName.h"
#include "Base/Text.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Login/ZelkW5LoginUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5LoginUi;
using UI::ZelkW5Modal;

/// Into the world and back to the choice of characters, six times: as another character, and as the same one again.
class ZelkW5CanliKarakterDegisTest final : public Scenario {
    Routine Steps() override;
    Routine EnterAs(int32_t step, Net::CharSlot character);
    Routine ToSelect(int32_t step);
    void OnNet(const Net::NetEvent& event) override;
    void Conclude() override { AddLines("--- ağ ---", _net); }

    // _ui is empty until Steps has found the login window, so it is tested before it is used; the
    // waits can call this at any moment.
    bool IsChoosing() const { return AtMenu() && _ui && _ui->Current() == ZelkW5LoginUi::Screen::Select; }

    Engine::Ref<ZelkW5LoginUi> _ui;
    std::deque<std::string> _net;    // what tells why an entry hangs
};

namespace {

const Scenario::Entry<ZelkW5CanliKarakterDegisTest> w5CanliKarakterDegisTest({.Switch = "-zelkKarDegisTest",
                                                                              .Tag = "[KARDEGIS-CANLI]",
                                                                              .Report = "kardegis_canli.txt",
                                                                              .Form = ReportForm::Lines,
                                                                              .Folder = "kardegis",
                                                                              .LogsInItself = true,
                                                                              .MostSeconds = 600});

}

// Keeps what helps to explain an entry that hangs: phase changes, entering and leaving the game,
// and log lines with one of a few marker words. Other events leave no trace.
void ZelkW5CanliKarakterDegisTest::OnNet(const Net::NetEvent& event)
{
    const auto note = [this](const std::string& text) {
        _net.push_back(Format("{0:HH:mm:ss.fff} {1}", Base::DateTime::UtcNow(), text));
    };
    const auto tells = [](const std::string& text) {
        return std::ranges::any_of(std::initializer_list<const char*>{"NMC_", "ER_CLOSE", "ENTERROOM", "BAŞARISIZ"},
                                   [&](const char* word) { return Base::Contains(text, word); });
    };
    if (const auto* const log = event.As<Net::LogEvent>(); log && tells(log->Text))
        note(log->Text);
    else if (const auto* const phase = event.As<Net::PhaseEvent>())
        note(Format("faz {0} {1}", Base::EnumName(phase->Phase), phase->Detail));
    else if (const auto* const entered = event.As<Net::EnterGameEvent>())
        note(Format("EnterGameEvent ok={0} kod={1}", entered->Ok, entered->ErrorCode));
    else if (const auto* const left = event.As<Net::LeftGameEvent>())
        note(Format("LeftGameEvent kod={0}", left->Code));
}

Routine ZelkW5CanliKarakterDegisTest::Steps()
{
    co_await Login(client->config->user);
    if (!AtMenu())
        co_return;
    _ui = client->ui->Login->MyNode().Find<ZelkW5LoginUi>();
    co_await Await([this] { return IsChoosing(); }, 20);
    if (!IsChoosing())
        co_return Fail(Format("W5 seçim ekranı yok ({0})", _ui ? Base::EnumName(_ui->Current()) : ""));
    // A copy, sorted by slot, so that the numbers in the plan follow the slots and the client's
    // own list keeps its order.
    std::vector<Net::CharSlot> characters = client->Characters;
    std::ranges::sort(characters, {}, &Net::CharSlot::Slot);
    for (const Net::CharSlot& each : characters)
        Step(Format("yuva {0}: '{1}' meslek {2} sv {3}", each.Slot, each.Info.CharacterName, each.Info.Profession,
                    each.Info.Level));
    if (characters.size() < 2)
        co_return Fail("en az 2 karakter gerekli");
    co_await Seconds(1.5f);

    // Indexes into the sorted characters. The first four entries each change to the other
    // character; the last two are the same one twice, which tests coming back as oneself.
    constexpr size_t plan[] = {0, 1, 0, 1, 0, 0};
    // The loop ends as soon as a check has failed. The first round skips ToSelect because the
    // login already ended at the choice of characters.
    for (int32_t step = 0; step < std::ssize(plan) && fails.empty(); step++) {
        if (step > 0)
            co_await ToSelect(step);
        // Tested again because ToSelect may just have failed, and then there is no screen to
        // choose on.
        if (fails.empty())
            co_await EnterAs(step, characters[plan[step]]);
        // The first stay in the world is longer, 15 seconds against 5 for the later ones.
        co_await Seconds(step == 0 ? 15 : 5);
    }
    // A failed round can end in the world or outside it, so the way back to the menu is taken only
    // from the world.
    if (InWorld())
        co_await LeaveToMenu();
    Disconnect();
}

// The character comes as a copy that lives in the coroutine's frame, so the reference to its name
// stays valid through all the waits.
Routine ZelkW5CanliKarakterDegisTest::EnterAs(int32_t step, Net::CharSlot character)
{
    const std::string& name = character.Info.CharacterName;
    _ui->Select(character.Slot);
    co_await Frames(1);
    // Marks where this entry begins in _net. If 40 messages are there now and 43 at the end, the
    // loop below prints numbers 40 to 42.
    const size_t before = _net.size();
    Step(Format("[{0}] seçim: yuva {1} '{2}' (seçili {3}), GİRİŞ (DoBegin); _enterSent önce={4}", step, character.Slot, name,
                _ui->SelectedSlot(), _ui->SelectionLocked()));
    _ui->TestBegin();
    co_await Await([this] { return InWorld(); }, 90);
    const std::string shown = client->Self ? client->Self->displayName : "-";
    // Being in the world is not enough: the name must match too, or a switch that brought back the
    // former character would pass.
    Check(InWorld() && shown == name, Format("[{0}] dünyada: '{1}' (beklenen '{2}') faz {3} {4}", step, shown, name,
                                             Base::EnumName(client->Phase), client->PhaseDetail));
    // Steps calls this only while no check has failed, so a failure found here belongs to this
    // entry.
    if (!fails.empty()) {
        Step(Format("   takıldı: _enterSent={0} ekran={1} faz={2}; o andan beri ağ:", _ui->SelectionLocked(),
                    Base::EnumName(_ui->Current()), Base::EnumName(client->Phase)));
        for (size_t i = before; i < _net.size(); i++)
            Step("     " + _net[i]);
        if (before == _net.size())
            Step("     (hiç ileti yok — NMC_ENTERGAME gönderilmedi)");
    }
    co_await Seconds(1.5f);
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
}

/// By the system menu, which asks first.
Routine ZelkW5CanliKarakterDegisTest::ToSelect(int32_t step)
{
    const auto menu = UI::ZelkW5SystemMenuUi::Instance;
    if (!menu)
        co_return Fail(Format("[{0}] W5 sistem menüsü yok", step));
    menu->ClickCharSelect();
    co_await Frames(1);
    // The menu must ask before it leaves. Without the question there is no button to click, so the
    // routine ends here and the failed check stops the loop.
    Check(ZelkW5Modal::IsOpen(), Format("[{0}] ESC menüsü «Karakter seç» → onay penceresi", step));
    if (!ZelkW5Modal::IsOpen())
        co_return;
    co_await Hands::Click(ZelkW5Modal::Current->ok);
    co_await Await([this] { return IsChoosing(); }, 30);
    co_await Seconds(2);
    // The right screen alone does not pass. The lock set by the former entry must be gone as well,
    // because the next round selects and begins from here.
    Check(IsChoosing() && !_ui->SelectionLocked(),
          Format("[{0}] seçim ekranına dönüldü (faz {1}, ekran {2}, _enterSent={3})", step, Base::EnumName(client->Phase),
                 Base::EnumName(_ui->Current()), _ui->SelectionLocked()));
}

}
