// The choice and the creation of a character, and what the server tells later.

#include "SelfTests/Milestones/ZelkKuralIstemciTest.h"

#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "UI/Hud/ZelkMainHud.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Net::CmdCreateChar;
using Net::CmdEnterGame;

Routine ZelkKuralIstemciTest::AllSlotsTaken()
{
    // ToSelect does not mark, so the mark follows it and the check sees only what pressing create
    // tells.
    co_await ToSelect(6);
    _since->Mark();
    _ui->OpenCreate();
    co_await Frames(3);
    Expect(7004, {}, "6 yuva doluyken Yarat → 7004 (seçim ekranı bilgi satırı)");
    ExpectScreen(Screen::Select, "oluşturma ekranına geçilmedi");
}

Routine ZelkKuralIstemciTest::NobodyChosen()
{
    // Slot -1 stands for no selection. The same press must give different texts: 7008 when there
    // are two characters to choose from, 9001 when the list is empty.
    co_await ToSelect(2);
    co_await EnterWith(-1);
    Expect(7008, {}, "karakter var, seçili yok → 7008");
    co_await ToSelect(0);
    co_await EnterWith(-1);
    Expect(9001, {}, "hiç karakter yok → 9001");
}

Routine ZelkKuralIstemciTest::EnterTwice()
{
    co_await ToSelect(2);
    co_await EnterWith(0);
    // Must be read before the second EnterWith, which marks again and so starts a new count. No
    // answer is injected between the two, so the first request is still pending and the second
    // count must be 0.
    const int32_t first = _since->Sent<CmdEnterGame>();
    co_await EnterWith(0);
    Expect(10979, {}, "giriş sürerken ikinci 'Oyuna gir' → 10979");
    const int32_t second = _since->Sent<CmdEnterGame>();
    Verdict(first == 1 && second == 0, "ikinci istek gönderilmez", "1, 0", Format("{0}, {1}", first, second));
}

Routine ZelkKuralIstemciTest::EnterAnother()
{
    const auto expectSlot = [this](int32_t slot, const std::string& what) {
        // EnterWith marks before the press, so exactly one request must have gone out since then,
        // and for this slot.
        Verdict(client->EnteredSlot == slot && _since->Sent<CmdEnterGame>() == 1, what, Format("{0}", slot),
                Format("{0}", client->EnteredSlot));
    };
    co_await ToSelect(2);
    co_await EnterWith(0);
    expectSlot(0, "ilk giriş isteği yuva 0");
    // Coming back to the menu must end the pending entry. The next attempt uses slot 1, so an
    // EnteredSlot left over from the first would be noticed.
    Inject(Net::LeftGameEvent{.Code = 1});
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::CharSelect, .Detail = "menüye dönüldü"});
    co_await Frames(2);
    co_await EnterWith(1);
    expectSlot(1, "menüye dönüşten (LeftGameEvent) sonra başka yuvada 'Oyuna gir' → istek gider");
    // Here the refusal alone, without a change of phase, must allow the next request.
    Inject(Net::EnterGameEvent{.Ok = false, .ErrorCode = 1015});
    co_await Frames(2);
    co_await EnterWith(0);
    expectSlot(0, "Gate reddinden (NMC_ENTERGAME_RETURN para1 ≠ 1) sonra 'Oyuna gir' → istek gider");
}

Routine ZelkKuralIstemciTest::EnterRefused()
{
    constexpr int32_t maintenance = 1019;
    constexpr uint16_t named = 1;
    // The maintenance code appears twice below. With characters in this scene the text is 34218
    // and must contain the scene's name; without a scene it is 34849.
    static constexpr struct {
        int32_t Code;
        uint32_t Text;
        uint16_t Scene = NoScene;
    } refusals[] = {{1037, 35365},       {1017, 5094},  {1015, 35347}, {4002, 78459}, {7777, 94776},
                    {4000, 94776},       {4001, 94776}, {4003, 94776}, {119, 94776},  {maintenance, 34218, named},
                    {maintenance, 34849}};
    for (const auto& [code, text, scene] : refusals) {
        co_await ToSelect(2, scene);
        co_await EnterWith(0);
        // A second mark after the one in EnterWith: what the press itself told is dropped and only
        // the answer to the refusal is judged.
        _since->Mark();
        Inject(Net::EnterGameEvent{.Ok = false, .ErrorCode = code});
        Inject(Net::PhaseEvent{.Phase = Net::NetPhase::CharSelect, .Detail = Format("oyuna giriş reddedildi ({0})", code)});
        co_await Frames(3);

        // Code 1037, for example, must end some message with a comma, two spaces and 1037. The
        // place stays empty, and so is not asked for, except in the row with the named scene.
        const std::string suffix = Format(",  {0}", code), place = scene == named ? UI::ZelkMainHud::SceneName(named, "") : "";
        Expect(text, {}, Format("oyuna giriş Gate reddi {0} (sahne {1}) → {2}", code, scene, text), place);
        const bool hasCode = std::ranges::any_of(_since->told, [&](const auto& told) { return told.Text.ends_with(suffix); });
        // Both sides are compared as booleans: the suffix must be there for the other codes and
        // must be absent for maintenance.
        Verdict(hasCode == (code != maintenance),
                code == maintenance ? "Gate reddi 1019: bakım metnine kod eklenmez"
                                    : Format("Gate reddi {0}: metnin sonunda «{1}»", code, suffix),
                suffix, SeenText());
    }
}

// ---- a new character

Routine ZelkKuralIstemciTest::ShortNames()
{
    co_await ToSelect(1);
    // Lengths 0, 1 and 2 are refused, and abc below is the shortest name that passes, so both
    // sides of the limit are covered.
    for (const std::string name : {"", "a", "ab"}) {
        co_await CreateWith(name);
        Expect(5077, Kind::Modal, "ad '" + name + "' (< 3) → 5077");
        ExpectScreen(Screen::Create, "ad '" + name + "': oluşturma ekranında kalındı");
    }
    co_await CreateWith("abc");
    ExpectNot(5077, "ad 'abc' (3) → 5077 çıkmaz");
    Verdict(_since->Sent<CmdCreateChar>() == 1, "ad 'abc' → istek gider", "1", SeenText());
}

Routine ZelkKuralIstemciTest::WrongLetters()
{
    co_await ToSelect(1);
    // These names are all longer than two letters, so the length rule cannot be what refuses them.
    for (const std::string name : {"Çağrı", "ab cd", "abc_1", "Ali!"}) {
        co_await CreateWith(name);
        Expect(5087, Kind::Modal, "ad '" + name + "' (a-z/0-9 dışı) → 5087");
    }
    for (const std::string name : {"Kural9", "ABCDEF"}) {
        co_await CreateWith(name);
        ExpectNot(5087, "ad '" + name + "' geçerli → 5087 çıkmaz");
        Verdict(_since->Sent<CmdCreateChar>() == 1, "ad '" + name + "' → istek gider", "1", SeenText());
        Inject(Net::CreateCharResultEvent{.Ok = false, .SlotOrCode = 1011});    // else the next one would be the second request
    }
}

Routine ZelkKuralIstemciTest::CreateWithoutSlot()
{
    co_await ToSelect(6);
    // CreateWith shows the creation screen directly and so passes by the check in OpenCreate that
    // AllSlotsTaken covers. What is tested here is the check made on pressing create.
    co_await CreateWith("mervokalt");
    Expect(7004, Kind::Modal, "6 yuva doluyken OLUŞTUR → 7004");
    Verdict(_since->Sent<CmdCreateChar>() == 0, "istek gönderilmedi", "0", SeenText());
}

Routine ZelkKuralIstemciTest::CreateTwice()
{
    co_await ToSelect(1);
    co_await CreateWith("mervokalt");
    ExpectScreen(Screen::Create, "istek gönderildi → yanıta kadar oluşturma ekranında beklenir");
    // Pressed directly and not through CreateWith, whose mark would drop the first request from
    // the count. The one request found must cover both presses.
    _ui->DoCreate();
    co_await Frames(2);
    const int32_t sent = _since->Sent<CmdCreateChar>();
    Verdict(sent == 1, "yanıt gelmeden ikinci OLUŞTUR → tek istek", "1", Format("{0}", sent));
    const bool isAnnounced =
        std::ranges::any_of(_since->told, [](const auto& told) { return Base::Contains(told.Text, "oluşturuluyor"); });
    Verdict(!isAnnounced, "orijinalde olmayan 'oluşturuluyor' metni yok", "metin yok", SeenText());
}

Routine ZelkKuralIstemciTest::CreateRefused()
{
    static constexpr struct {
        int32_t Code;
        uint32_t Text;
        // Where set, the message must also contain this: the unlisted code 1234 falls to text
        // 30700 and has to show its number.
        std::string_view With = {};
    } refusals[] = {{1011, 15524}, {1012, 15523}, {1017, 15522}, {1020, 6555}, {2001, 24952}, {1234, 30700, "1234"}};
    for (const auto& [code, text, with] : refusals) {
        co_await ToSelect(1);
        // No request is sent in this case: the refusal is injected straight onto the creation
        // screen.
        _ui->Show(Screen::Create);
        _since->Mark();
        Inject(Net::CreateCharResultEvent{.Ok = false, .SlotOrCode = code});
        co_await Frames(3);
        Expect(text, Kind::Modal, Format("oluşturma reddi kod {0} → {1}", code, text), with);
        // ToSelect does not close a modal, so the box is closed here before the next code.
        _ui->TestCloseModal();
    }
}

// ---- in the world

Routine ZelkKuralIstemciTest::RollMessages()
{
    using Protocol::Game::ArchiveExtensions::Pack;
    constexpr uint16_t rollMessage = 13372;
    // The bodies are packed at run time. The braces in What are plain text: Expect and Verdict
    // pass it on as an argument and not as a pattern.
    const struct {
        uint16_t Type, Ball;
        std::string Body;
        uint32_t Text;
        std::string_view With, What;
    } messages[] = {
        {0, 8, Pack(26487, 0), 26487, "", "13372 {0} metin 26487 → gösterilir"},
        {35, 0, Pack(26491, 0, 7, -1), 26491, "7", "13372 {35} metin 26491, &001 = 7"},
        {15, 7, "", 26487, "", "13372 {15} CANNOT_MEDICAL → 26487"},
    };
    for (const auto& [type, ball, body, text, with, what] : messages) {
        // The first and the third message expect the same text, 26487, the third with an empty
        // body. Without a fresh mark the first would satisfy the check of the third.
        _since->Mark();
        Feed(rollMessage, type, ball, 0xFFFF, body);
        co_await Frames(3);
        Expect(text, Kind::Floating, std::string(what), with);
    }
}

}
