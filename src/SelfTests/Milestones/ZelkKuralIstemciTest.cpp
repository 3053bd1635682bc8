/*
 * Runs a table of cases that check what the client tells the player, and which requests it sends,
 * around login, character choice, creation and later server messages. Steps prepares the login
 * interface, the text table and the recorder, then returns to the login screen before every chosen
 * case and counts those that add no failure. Cases reach their starting point through ToLogin,
 * ToSelect, CreateWith, EnterWith and Refused, mostly by injected network events. The Expect
 * methods search what was recorded since the last mark, and Verdict turns the result into a check
 * and a table row.
 */
#include "SelfTests/Milestones/ZelkKuralIstemciTest.h"

#include "Base/EnumName.h"
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using UI::ZelkW5LoginUi;
namespace ZelkTexts = Game::ZelkTexts;

static const Scenario::Entry<ZelkKuralIstemciTest> kuralIstemciTest({.Switch = "-zelkKuralTest",
                                                                     .Tag = "[ZELK-KURAL-I]",
                                                                     .Report = "kural_istemci.txt",
                                                                     .Kind = ScenarioKind::Offline,
                                                                     .Form = ReportForm::Lines,
                                                                     .Table = "kural_istemci.tsv",
                                                                     .LogsInItself = true});

// Cases run in this order. The first string is what -zelkKuralOnly selects by, the second is the
// rule written to the report, and several cases may share one rule.
const ZelkKuralIstemciTest::Case ZelkKuralIstemciTest::Cases[] = {
    {"GirisHesapBos", "I.GIRIS.HESAP.BOS", &ZelkKuralIstemciTest::NoAccount},
    {"GirisSifreBos", "I.GIRIS.SIFRE.BOS", &ZelkKuralIstemciTest::NoPassword},
    {"GirisLsRet", "I.GIRIS.LS.RET", &ZelkKuralIstemciTest::ServiceRefuses},
    {"GirisGateRet", "I.GIRIS.GATE.RET", &ZelkKuralIstemciTest::GateRefuses},
    {"GirisZamanAsimi", "I.GIRIS.ZAMAN_ASIMI", &ZelkKuralIstemciTest::ServiceIsSilent},
    {"SecimYuvaDolu", "I.SECIM.OLUSTUR.YUVA_DOLU", &ZelkKuralIstemciTest::AllSlotsTaken},
    {"SecimGirSeciliYok", "I.SECIM.GIR.SECILI_YOK", &ZelkKuralIstemciTest::NobodyChosen},
    {"SecimGirTekrar", "I.SECIM.GIR.TEKRAR", &ZelkKuralIstemciTest::EnterTwice},
    {"SecimGirDegistir", "I.SECIM.GIR.TEKRAR", &ZelkKuralIstemciTest::EnterAnother},
    {"SecimGirRet", "I.SECIM.GIR.RET", &ZelkKuralIstemciTest::EnterRefused},
    {"OlusturAdBosKisa", "I.OLUSTUR.AD.BOS_KISA", &ZelkKuralIstemciTest::ShortNames},
    {"OlusturAdKarakter", "I.OLUSTUR.AD.KARAKTER", &ZelkKuralIstemciTest::WrongLetters},
    {"OlusturYuvaDolu", "I.OLUSTUR.YUVA_DOLU", &ZelkKuralIstemciTest::CreateWithoutSlot},
    {"OlusturCiftIstek", "I.OLUSTUR.CIFT_ISTEK", &ZelkKuralIstemciTest::CreateTwice},
    {"OlusturRet", "I.OLUSTUR.RET", &ZelkKuralIstemciTest::CreateRefused},
    {"RollMsgMetin", "I.ROLLMSG", &ZelkKuralIstemciTest::RollMessages},
    {"GirisAgKurulamadi", "I.GIRIS.AG.KURULAMADI / I.GIRIS.BEKLE", &ZelkKuralIstemciTest::NoConnection},
};

Routine ZelkKuralIstemciTest::Steps()
{
    co_await Await([this] { return client->ui && client->ui->Login; }, 30);
    // The wait may have run out, so both pointers are tested again before use.
    _ui = client->ui && client->ui->Login ? client->ui->Login->MyNode().Find<ZelkW5LoginUi>() : nullptr;
    if (!_ui)
        co_return Fail("W5 giriş arayüzü yok (-zelkLegacyUi mi?) — bu test W5 içindir");
    // The expectations are text numbers, and a message without a key of its own can be recognised
    // only by comparing it with the loaded text.
    if (!ZelkTexts::EnsureLoaded(client->clientRoot))
        co_return Fail(Format("TxtRes.bin yüklenemedi (kök '{0}') — beklenen metinler okunamaz", client->clientRoot));
    Step(Format("TxtRes: {0} metin ({1})", ZelkTexts::Count(), ZelkTexts::Source()));

    const std::vector<std::string_view> asked = Asked();
    Row({"vaka", "kural", "sonuc", "denetim", "beklenen", "gorulen"});
    // Must exist before the first ToLogin, which marks it.
    _since = std::make_unique<Records>(*this);
    co_await Frames(5);
    size_t passed = 0;
    // The loop goes over the table and not over the names asked for, so the order in the argument
    // has no effect.
    for (const Case& next : Cases) {
        if (std::ranges::find(asked, next.Name) == asked.end())
            continue;
        // Verdict reads the case's name and rule from here, so it has to be set before the case
        // plays.
        _case = &next;
        co_await ToLogin();
        Step(Format("── {0} ({1})", next.Name, next.Rule));
        const size_t before = fails.size();
        // An exception that ends a case is turned into a failed verdict below, and the run goes on
        // with the next case.
        co_await Guarded((this->*next.Play)());
        if (!partEnd.Error.empty())
            Verdict(false, "istisna", "istisnasız", partEnd.Error);
        // Adds 1 when the case left the number of failures unchanged: 3 before and 3 after is a
        // pass, 3 before and 5 after is not.
        passed += fails.size() == before;
    }
    co_await ToLogin();
    Step(Format("SONUÇ: {0} geçti, {1} kaldı", passed, asked.size() - passed));
}

/// A name that no case has is a failure: else the run would pass without a check.
std::vector<std::string_view> ZelkKuralIstemciTest::Asked() const
{
    // Static for a reason beyond reading it once: the names returned below are views into this
    // string and must outlive the call.
    static const std::string only = Engine::Application::Argument("-zelkKuralOnly");
    std::vector<std::string_view> names;
    for (const Case& known : Cases)
        names.push_back(known.Name);
    if (only.empty())
        return names;
    std::vector<std::string_view> asked;
    for (const std::string_view piece : Base::Split(only, ',')) {
        const std::string_view name = Base::Trim(piece);
        if (std::ranges::find(names, name) == names.end())
            throw Base::ArgumentError(Format("-zelkKuralOnly: '{0}'", name));
        asked.push_back(name);
    }
    return asked;
}

// ---- what a case says

void ZelkKuralIstemciTest::Verdict(bool ok, const std::string& what, const std::string& expected, const std::string& seen)
{
    // A passing check logs only its name, while the table row carries the expected and the seen
    // text either way.
    Check(ok, ok ? what : Format("{0} — beklenen: {1} — görülen: {2}", what, expected, seen));
    Row({std::string(_case->Name), std::string(_case->Rule), ok ? "GECTI" : "KALDI", what, expected, seen});
}

void ZelkKuralIstemciTest::Expect(uint32_t text, std::optional<Kind> kind, const std::string& what, std::string_view with)
{
    // Both parts are just for the report and stay empty when the caller did not ask for a kind or
    // a contained piece. The decision is made in Told.
    const std::string form = kind ? Format(" [{0}]", Base::EnumName(*kind)) : "",
                      part = with.empty() ? "" : Format(" ∋ {0}", with);
    Verdict(Told(text, kind, with), what, Format("#{0} «{1}»{2}{3}", text, ZelkTexts::Get(text), form, part), SeenText());
}

void ZelkKuralIstemciTest::ExpectNot(uint32_t text, const std::string& what)
{
    // Also passes when nothing at all was told, which is why the callers check the number of sent
    // requests next to it.
    Verdict(!Told(text, {}), what, Format("#{0} gösterilmez", text), SeenText());
}

void ZelkKuralIstemciTest::ExpectScreen(Screen screen, const std::string& what)
{
    Verdict(_ui->Current() == screen, what, std::string(Base::EnumName(screen)), std::string(Base::EnumName(_ui->Current())));
}

/// By its key, if that is the text's own. Else by what it says, where a key that begins with a number may have no other: several
/// texts read alike.
const UI::ZelkUiNotify::Entry* ZelkKuralIstemciTest::Told(uint32_t text, std::optional<Kind> kind, std::string_view with) const
{
    const auto isIt = [&](const UI::ZelkUiNotify::Entry& told) {
        // The part before the first colon, or the whole key if it has none.
        const std::string_view key = std::string_view(told.TextKey).substr(0, told.TextKey.find(':'));
        const bool isOwn = key == std::to_string(text) || ZelkTexts::IdOf(key) == text;
        // A key of exactly 5077 is enough for text 5077. A longer one that begins with 5077 and a
        // colon, or an empty key, must also match by what it says. A key that belongs to another
        // text never matches.
        const bool isText = (isOwn && key == told.TextKey) || ((isOwn || key.empty()) && Matches(told.Text, text));
        return isText && (!kind || told.Kind == *kind) && Base::Contains(told.Text, with);
    };
    const auto found = std::ranges::find_if(_since->told, isIt);
    return found == _since->told.end() ? nullptr : &*found;
}

std::string ZelkKuralIstemciTest::SeenText() const
{
    std::vector<std::string> lines;
    for (const UI::ZelkUiNotify::Entry& told : _since->told)
        lines.push_back(Format("[{0}] {1}", Base::EnumName(told.Kind), told.Text));
    return lines.empty() ? "(mesaj yok)" : Base::Join(lines, " | ");
}

/// The text's pieces between its arguments, in their order.
bool ZelkKuralIstemciTest::Matches(std::string_view shown, uint32_t text)
{
    const std::string gap = "|";
    const std::optional<std::string> raw = ZelkTexts::TryGet(text);
    if (!raw)
        return false;
    // Arguments become gaps, and markers that the formatting left in place are replaced by the
    // same gap below. A text such as «Hata kodu doğrulama%d» leaves one piece, which is found in a
    // message that ends in 9999.
    std::string wanted = ZelkTexts::Format(*raw, {gap, gap, gap}).Shown();
    for (const std::string_view argument : {"%d", "%s", "&001", "&002", "&003"})
        wanted = Base::Replace(wanted, argument, gap);
    size_t at = 0, pieces = 0;
    for (const std::string_view part : Base::Split(wanted, gap[0])) {
        const std::string_view piece = Base::Trim(part);
        if (piece.empty())
            continue;
        // The search goes on from the end of the last piece, so pieces in another order or
        // overlapping ones do not match.
        at = shown.find(piece, at);
        if (at == shown.npos)
            return false;
        at += piece.size();
        pieces++;
    }
    // A text made only of arguments has no piece to compare and would otherwise match every
    // message.
    return pieces > 0;
}

// ---- the ways to where a case begins

Routine ZelkKuralIstemciTest::ToLogin()
{
    // Clears what the previous case may have left: an open box, a phase other than Idle, another
    // screen. The mark comes last, so whatever this clearing tells is not counted for the case.
    _ui->TestCloseModal();
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::Idle});
    _ui->Show(Screen::Login);
    co_await Frames(3);
    _since->Mark();
}

Routine ZelkKuralIstemciTest::ToSelect(int32_t characters, uint16_t scene)
{
    // Unlike ToLogin this neither closes a box nor marks, so the caller has to mark, itself or
    // through EnterWith or CreateWith.
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::CharSelect, .Detail = "kural testi"});
    Net::CharListEvent list;
    for (int32_t slot = 0; slot < characters; slot++) {
        // The reference is into the list and is used only until the next slot is added, which may
        // move the elements. Zero characters give an empty list.
        Protocol::Structs::SBaseCharacterInfo& made = list.Slots.emplace_back(Net::CharSlot{.Slot = slot}).Info;
        made.CharacterName = Format("Kural{0}", slot);
        made.Profession = 9;
        made.Level = 1;
        made.Scenario = scene;
    }
    Inject(list);
    _ui->Show(Screen::Select);
    co_await Frames(3);
}

Routine ZelkKuralIstemciTest::CreateWith(std::string name)
{
    _ui->TestCloseModal();
    _ui->Show(Screen::Create);
    // Marked before the name is typed, so messages from the typing count as well as those from the
    // press.
    _since->Mark();
    _ui->NameInputRect()->MyNode().FindBelow<Engine::Ui::InputField>()->SetText(name);
    _ui->DoCreate();
    co_await Frames(2);
}

Routine ZelkKuralIstemciTest::EnterWith(int32_t slot)
{
    _ui->Select(slot);
    // Marked after the selection, so only the press on enter is judged and counted.
    _since->Mark();
    _ui->TestBegin();
    co_await Frames(2);
}

Routine ZelkKuralIstemciTest::Refused(Net::NetFail fail, int32_t code, std::string detail)
{
    // The detail is taken by value because it is needed after this wait, when a view of the
    // caller's text might no longer be valid.
    co_await ToLogin();
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::Failed, .Detail = std::move(detail), .Fail = fail, .Code = code});
    co_await Frames(3);
}

void ZelkKuralIstemciTest::PressLogin(std::string_view user, std::string_view password)
{
    // Waits for no frame: callers do that themselves, and NoConnection depends on reading the form
    // right after the press.
    _ui->UserField()->SetText(user);
    _ui->PassField()->SetText(password);
    _ui->OkButton()->Press();
}

}
