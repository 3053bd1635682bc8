/*
 * Plays a visit to the guild NPC's window with invented guilds: the list, joining, founding,
 * turning pages and the ways to close it. CorpsNpc prepares the level and keeps the guild id, then
 * awaits the steps in an order that matters, since selection, open window and guild id carry over
 * from one to the next. Pages of guilds go in through TellGuilds, clicks through the names of the
 * window's controls, and Records shows what went out. The window answers some clicks only after a
 * waiting time, which the steps either reset or leave running on purpose. Questions are answered
 * by Answer, and ReadNotices clears the notices in front of a question that returns.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "Base/ConfigKey.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Social/CorpsRequests.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Social/ZelkW5CorpsNpcUi.h"
#include "UI/Social/ZelkW5GuildTexts.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Input.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Engine::Routine;
using Judges::Asked;
using Protocol::Game::CorpsPageRow;
using Protocol::Game::NoPara;
using UI::ZelkW5CorpsNpcUi;
using UI::ZelkW5Modal;
namespace Texts = UI::ZelkW5GuildTexts;

namespace {

// Marks a place for an ally or enemy that is not taken. The details show text 92578 for it.
constexpr uint32_t None = UINT32_MAX;
// They travel as the first parameter of FMI_CTOS_ER_CORPS_OP_MSG; for ListPage the second one is
// the page.
constexpr uint16_t Found = 0, Apply = 2, Proclaim = 18, Ally = 23, ListPage = 44;    // what a player asks of the guilds

// Most values follow from the index, so that the checks can foretell them: index 2 gives id 502,
// 12 members of 50, Kurucu2 and Lider2. An ally of 501 therefore means the guild with index 1.
CorpsPageRow Guild(uint16_t index, std::string name, uint16_t level, uint32_t activity, std::string announce = {},
                   uint32_t ally = None, uint32_t enemy = None)
{
    const std::string number = std::to_string(index);
    return {.Index = index,
            .Level = level,
            .Members = uint16_t(index + 10),
            .MaxMembers = 50,
            .CorpsId = 500u + index,
            .EnemyCorps = enemy,
            .Activity = activity,
            .Friends = {ally, None, None},
            .Name = std::move(name),
            .Founder = "Kurucu" + number,
            .Leader = "Lider" + number,
            .Announce = std::move(announce)};
}

// Fills in the text only if the question has an input, replacing what stood there even when the
// text is empty, then closes it with yes or no. Without an open question it does nothing, so a
// missing one shows only in the caller's checks.
Routine Answer(std::string_view text, bool ok = true)
{
    if (!ZelkW5Modal::Current)
        co_return;
    if (ZelkW5Modal::Current->input)
        ZelkW5Modal::Current->input->SetText(text);
    ZelkW5Modal::Current->Finish(ok);
    co_await Engine::NextFrame();
}

/// What only has to be read stands before the question that comes back.
Routine ReadNotices()
{
    // Confirms notices one after another and stops at a question with an input, which stays open
    // for the caller, or when nothing is left.
    while (ZelkW5Modal::Current && !ZelkW5Modal::Current->input)
        co_await Answer("");
    UI::ZelkMsgBallUi::EscCancel();
    co_await Engine::NextFrame();
}

// Fills the values into the text and takes its shown form, so that the result can be compared
// directly with what a label or question shows.
std::string Telling(uint32_t id, UI::ZelkNotice::Values values = {})
{
    return Game::ZelkTexts::Format(UI::ZelkNotice::Text(id, values)).Shown();
}

}

/// All guilds of the server, at their NPC.
Routine ZelkW5Sv49Test::CorpsNpc()
{
    co_await Built<ZelkW5CorpsNpcUi>("#22 lonca NPC penceresi kuruldu");
    const auto window = ZelkW5CorpsNpcUi::Instance;
    Social::ZelkGuild* const guild = Systems::ZelkSystems::Instance->Guild();
    // The steps use both without testing them again.
    if (!window || !guild)
        co_return Fail("lonca NPC penceresi ya da lonca modülü yok");
    // Level 40 serves until GuildJoining sets levels of its own. The other two values are kept
    // because GuildJoining changes the least level and GuildFounding the guild id.
    undo.Set(ZelkW5CorpsNpcUi::LevelHook, [] { return 40; });
    undo.Keep(ZelkW5CorpsNpcUi::JoinMinLevelForTest);
    undo.Keep(guild->CorpsId);
    co_await GuildList();
    co_await GuildJoining();
    co_await GuildFounding();
    co_await GuildPages();
    co_await GuildClosing();
    // Otherwise the level of 50 that GuildJoining set last would go on being told after the steps.
    ZelkW5CorpsNpcUi::LevelHook = {};
}

void ZelkW5Sv49Test::TellGuilds(int32_t page, int32_t pages, const std::vector<CorpsPageRow>& rows) const
{
    // The rows are packed into a raw message first, so the way from message to window is tested
    // along with the window.
    Inject(Net::RawGameEvent{.Msg = Protocol::Game::RankMessages::CorpsPage(page, pages, rows)});
}

Routine ZelkW5Sv49Test::GuildList()
{
    const auto window = ZelkW5CorpsNpcUi::Instance;
    Records since(*this);
    ZelkW5CorpsNpcUi::ResetGapsForTest();
    Open(Texts::PanelCorpsNpc);
    co_await Engine::Seconds(0.4);
    const Net::CmdRaw* const request = since.LastSent(FMI_CTOS_ER_CORPS_OP_MSG);
    // Opened without any guilds, the window has to ask for page 1 by itself. The request is null
    // if nothing was sent, so it is tested before its page is read.
    Check(window->Open() && window->WindowRect->Position().Length() < 1 && since.Sent(FMI_CTOS_ER_CORPS_OP_MSG, ListPage) == 1
              && request && request->P2 == 1,
          "13523 {155} → açıldı, ortada, liste boş → 4685 {44, 1}");
    // The rows differ where it matters later: only the first has an announcement, and the second
    // names the first as its ally and the third as its enemy.
    TellGuilds(1, 2,
               {Guild(1, "Ejderler", 5, 900, "Duyuru metni"), Guild(2, "Kaplanlar", 3, 700, "", 501, 503),
                Guild(3, "Turnalar", 2, 300)});
    co_await Frames(2);
    // A row reads index, name, id, level, leader, activity. The page view puts the number of pages
    // first, so page 1 of 2 reads "2|1".
    Check(window->RowCount() == 3 && window->RowText(0) == "1|Ejderler|501|5|Lider1|900" && window->PageView() == "2|1",
          Format("13839 {{0,44,2}} → 3 satır «{0}», sayfa {1}", window->RowText(0), window->PageView()));
    Check(window->Selected == -1 && window->AnnounceText().empty(), "seçim yok, duyuru boş");
    // The row without an announcement comes first: it has to show text 10639 instead of nothing,
    // and the next selection has to replace that text.
    window->SelectRow(1);
    Check(window->AnnounceText() == Telling(10639), "bildirisi boş satır → 10639 «" + window->AnnounceText() + "»");
    window->SelectRow(0);
    Check(window->AnnounceText() == "Duyuru metni", "satır seçimi → bildirisi");
    co_await Frames(1);

    std::vector<std::string> faults = Judges::TextsIn(*window->WindowRect).Faults;
    std::vector<std::pair<std::string, Engine::Rect>> places;
    // Names without a button of the kit are skipped here. The check for exactly 9 places below
    // keeps such a gap from going unnoticed.
    for (const auto& [name, button] : window->Buttons)
        if (const auto kit = window->KitButton(name)) {
            const Engine::Rect place = Judges::ScreenRect(kit->Rect());
            const Vec2 size = kit->Rect()->Size();
            // Buttons marked as small need a width of 60, the others 96, each with half a unit to
            // spare for rounding.
            const float least = kit->MyNode().Find<UI::ZelkW5KucukDugme>() ? 59.5f : 95.5f;
            if (!Judges::LabelFits(kit) || !Judges::IsInside(place, Judges::ScreenRect(window->WindowRect))
                || std::abs(size.Y - 28) > 0.5f || size.X < least)
                faults.push_back(Format("{0} {1:0}×{2:0}", name, size.X, size.Y));
            // Compares with the buttons placed so far, which judges each pair once. The button
            // itself is added only afterwards, or it would overlap with itself.
            for (const auto& [other, taken] : places)
                if (!Judges::AreClear(place, taken))
                    faults.push_back(name + "∩" + other);
            places.emplace_back(name, place);
        }
    // These controls are no buttons but must not be covered by one either. A name that isn't found
    // is passed over.
    for (const char* const name : {"LB_TOTAL_PAGE_1", "LB_GOTO_PAGE_2", "ED_PAGE", "TEXT_ANNOUNCE"})
        if (const auto control = window->WindowRect->MyNode().FindChild(name)) {
            const Engine::Rect taken = Judges::ScreenRect(Engine::Ui::Box::Of(*control));
            for (const auto& [button, place] : places)
                if (!Judges::AreClear(place, taken))
                    faults.push_back(button + "∩" + name);
        }
    const auto isLegacy = [](const auto& image) {
        const auto picture = image->ShownSprite();
        return picture && (picture->Name.starts_with("QX_BN_CORPS") || picture->Name == "QX_PIC_CORPS_PAGE_BAK");
    };
    const auto legacy = std::ranges::count_if(window->WindowRect->MyNode().All<Engine::Ui::Image>(true), isLegacy);
    Check(places.size() == 9 && legacy == 0 && faults.empty(),
          Format("RTX-12b: veldran NPC düğmeleri kit ({0}), eski resim düğme {1}", places.size(), legacy)
              + Judges::Named(faults));
    const auto first = window->KitButton("BTN_CORPS_CREATE");
    Check(first && UI::ZelkW5Ui::Up(first->label->ShownText()) == UI::ZelkW5Ui::Up(UI::ZelkUiText::T("W5.CNPC.CREATE")),
          "«" + (first ? first->label->ShownText() : "") + "» = W5.CNPC.CREATE");
    std::vector<std::string> headings;
    for (const auto& heading : window->Headings)
        headings.push_back(heading->ShownText());
    const std::vector<std::string> named = {Telling(1857),
                                            Telling(2089),
                                            UI::ZelkUiText::T("W5.CNPC.NO"),
                                            UI::ZelkUiText::T("W5.CNPC.LEVEL"),
                                            Telling(11457),
                                            UI::ZelkUiText::T("W5.SR.POPULAR"),
                                            Telling(3609)};
    const auto plate = window->WindowRect->MyNode().FindChild("W5Baslik");
    const auto close = window->WindowRect->MyNode().FindChild("BN_CLOSE");
    const Vec2 size = plate ? Engine::Ui::Box::Of(*plate)->Size() : Vec2();
    const auto paint = plate ? plate->Find<Engine::Ui::Image>() : nullptr;
    // The plate is opaque, so a close button that comes before it among the siblings would be
    // covered.
    const bool isOnTop = plate && close && close->SiblingIndex() > plate->SiblingIndex();
    // Positions run downwards as negative numbers, so -360 becomes 360. A missing button gives -1,
    // which fails the check.
    const float strip = first ? -first->Rect()->Position().Y : -1;
    // Holds for an empty list as well; the comparison with the wanted headings catches that case.
    const bool areWhole = std::ranges::all_of(window->Headings, [](const auto& heading) {
        return heading->Style().Size >= 14.99f && heading->PreferredWidth() <= heading->Box().Width() + 0.5f;
    });
    const bool isInCorner = plate && Engine::Ui::Box::Of(*plate)->Position().Length() < 0.5f;
    Check(headings == named && areWhole && isInCorner && size.X >= 599.5f && size.Y >= 41.5f && paint
              && paint->Color().A >= 0.999f && isOnTop && std::abs(strip - 360) < 0.5f,
          Format("QA P2-1: başlıklar W5 «{0}» (kelimeler {1}), opak plaka 600×42 ({2:0}×{3:0}), Kapat üstte ({4}); şerit y {5:0} "
                 "(resim altı + yarım pad)",
                 Base::Join(headings, " · "), headings == named, size.X, size.Y, isOnTop, strip));
    co_await Shot("lonca_npc");

    window->SelectRow(1);
    window->Click("BTN_CORPS_ORDER");
    co_await Frames(1);
    // In the order of the details: name, founder, leader, level, members, three allies, enemy. Ids
    // 501 and 503 have to turn into the names of guilds on the page, and the two free ally places
    // into text 92578.
    const std::string wanted[] = {"Kaplanlar", "Kurucu2",      "Lider2",       "3",       "12/50",
                                  "Ejderler",  Telling(92578), Telling(92578), "Turnalar"};
    std::vector<std::string> details;
    for (size_t i = 0; i < std::size(wanted); i++)
        details.push_back(window->DetailText(i));
    Check(window->DetailsOpen() && std::ranges::equal(details, wanted),
          "«Veldran bilgisi» → ayrıntı penceresi: " + Base::Join(details, " / "));
    co_await Look("lonca_ayrinti", /*main*/ false);
    // The press has to stand first, as the tests after it judge its effect. One Esc may close the
    // details only.
    Check(UI::ZelkW5Esc::PressForTest() && !window->DetailsOpen() && window->Open(), "ESC → önce ayrıntı penceresi kapandı");
}

Routine ZelkW5Sv49Test::GuildJoining()
{
    constexpr int32_t least = 50;
    const auto window = ZelkW5CorpsNpcUi::Instance;
    Records since(*this);
    // The hook holds its own copy of the level, because it is still called after this routine has
    // ended. Mark comes before the click, so each check sees only what that click led to.
    const auto join = [&](int32_t level) -> Routine {
        ZelkW5CorpsNpcUi::LevelHook = [level] { return level; };
        since.Mark();
        window->Click("BTN_CORPS_ADD");
        co_await Frames(1);
    };
    Step(Format("istemci FormulaParameter JoinCorpsMinLevel = {0} (−1 = anahtar yok → 0)",
                Texts::CfgInt("JoinCorpsMinLevel"_key, -1)));
    // Level 5 has to be too low whatever the client's config says; with a missing key the least
    // level would be 0 and nobody would be refused.
    ZelkW5CorpsNpcUi::JoinMinLevelForTest = least;
    ZelkW5CorpsNpcUi::ResetGapsForTest();
    // Needs a selected guild, which is the row that GuildList selected last.
    co_await join(5);
    Check(Asked() == Telling(10652), "katıl → onay 10652 «" + Short(Asked()) + "»");
    co_await Answer("");
    const auto* const tooLow = since.ToldKey("11557:I.LONCA.NPC");
    // The level is judged after the consent, not at the click: the question came up at level 5
    // too, and only the yes leads to the refusal.
    Check(tooLow && Base::Contains(tooLow->Text, std::to_string(least)) && since.Sent(FMI_CTOS_ER_CORPS_OP_MSG, Apply) == 0,
          "seviye 5 < 50 → 11557 (&001 = 50), gönderim yok");
    // No reset before this click, on purpose. The wait of 6 seconds runs since the question
    // opened, although nothing was sent, so this click gets 10588 and no question.
    co_await join(5);
    Check(since.ToldKey("10588:I.LONCA.NPC") && !ZelkW5Modal::Current,
          "6 sn sayacı onay açılınca başladı → hemen yeniden tık 10588");
    ZelkW5CorpsNpcUi::ResetGapsForTest();
    // Exactly the least level has to be enough.
    co_await join(least);
    co_await Answer("");
    Check(since.Sent(FMI_CTOS_ER_CORPS_OP_MSG, Apply) == 1, "seviye yeterli → 4685 {2, kimlik}");
    // With the value gone, the least level comes from the config again.
    ZelkW5CorpsNpcUi::JoinMinLevelForTest.reset();
}

Routine ZelkW5Sv49Test::GuildFounding()
{
    constexpr uint32_t some = 777;
    const auto window = ZelkW5CorpsNpcUi::Instance;
    Social::ZelkGuild& guild = *Systems::ZelkSystems::Instance->Guild();
    Records since(*this);
    const auto click = [&](std::string_view button) -> Routine {
        since.Mark();
        window->Click(button);
        co_await Frames(1);
    };
    const auto sent = [&since](uint16_t operation) { return since.Sent(FMI_CTOS_ER_CORPS_OP_MSG, operation); };
    // The Kelvin sign turns into a plain k under full Unicode lower-casing. That it is refused
    // shows that only A to Z are folded before the letters are judged.
    Check(Texts::CreateCheck(false, "EJDER9").Ok() && !Texts::CreateCheck(false, "İstanbul").Ok()
              && !Texts::CreateCheck(false, "\u212Aral").Ok(),
          "ad denetimi C yerelinde towlower: A-Z küçülür, «İ» / Kelvin işareti geçersiz");

    co_await click("BTN_CORPS_CREATE");
    Check(ZelkW5Modal::Current && ZelkW5Modal::Current->input && Eyes::IsUncovered(*ZelkW5Modal::Current->ok) && window->Open(),
          "«Veldran Kur» → ad kutusu modal katmanda, NPC penceresinin üstünde, NPC penceresi açık");
    // Set while the box is already open, so the refusal has to come from a test made at the yes,
    // not at the click that opened it.
    guild.CorpsId = some;
    co_await Answer("Deneme");
    Check(since.ToldKey("9426:I.LONCA.ONDENETIM") && sent(Found) == 0 && window->Open(),
          "lonca varken «Kur» → 9426, gönderim yok, kutu kapandı (orijinal ShowWindow(FALSE)), NPC penceresi açık");
    co_await ReadNotices();
    Check(!ZelkW5Modal::Current, "lonca varken ad kutusu geri gelmez");
    guild.CorpsId = Social::NoCorps;
    co_await click("BTN_CORPS_CREATE");
    // Only the first 30 bytes are compared, so the third value, a mere "x", has to lie beyond
    // them. An empty hint would fit every question and is therefore ruled out first.
    const std::string hint = Telling(91847, {14, Texts::CfgInt("CreateCorpsMinLevel"_key, 20), "x"}).substr(0, 30);
    Check(!hint.empty() && Asked().starts_with(hint), "kur kutusu ipucu 91847 «" + Short(Asked()) + "»");
    co_await Answer("ejder!");
    // The refused name brings a notice before the box comes back. Only when that is read can the
    // emptied input be looked at.
    co_await ReadNotices();
    Check(ZelkW5Modal::Current && ZelkW5Modal::Current->input && ZelkW5Modal::Current->input->Text().empty() && sent(Found) == 0,
          "geçersiz karakter → 10842, kutu açık ve boşaltıldı, gönderim yok");
    // Goes into the box that came back after the refusal, without another click.
    co_await Answer("Ejder");
    const Net::CmdRaw* const request = since.LastSent(FMI_CTOS_ER_CORPS_OP_MSG);
    // The count is tested first, so the request isn't null when its name is read. The name goes
    // out as "Ejder": lower-casing serves the test of its letters and doesn't change what is sent.
    Check(sent(Found) == 1 && since.Noted("lonca kur 'Ejder'") == 1 && !ZelkW5Modal::Current
              && Protocol::Game::CorpsRequests::CreateName(request->Data) == "Ejder",
          "büyük harfli «Ejder» geçerli (towlower) → 4685 {0} gitti, kutu kapandı");

    guild.CorpsId = some;
    co_await click("BTN_FaBuXuanYan");
    // Asked again after the refusal, when the box has been opened anew: the limit has to be set
    // each time, not just at the first opening.
    const auto isLimited = [] {
        return ZelkW5Modal::Current && ZelkW5Modal::Current->input && ZelkW5Modal::Current->input->field->CharacterLimit == 100;
    };
    Check(isLimited() && Asked() == Telling(10670), "lonca varken «Duyuru» → bildiri kutusu (10670, en çok 100)");
    co_await Look("lonca_bildiri", /*main*/ false);
    co_await Answer("");
    co_await ReadNotices();
    Check(since.ToldKey("10688:") && isLimited() && sent(Proclaim) == 0,
          "boş bildiri → 10688, kutu yeniden açık, sınır 100 korunuyor, gönderim yok");
    // The text is just as empty as before, but with a no it must bring neither a notice nor the
    // box back.
    co_await Answer("", false);
    Check(!ZelkW5Modal::Current && window->Open() && sent(Proclaim) == 0,
          "İptal → kutu kapandı, gönderim yok, NPC penceresi açık");
    // Without a guild the same button has to give notice 91944. GuildClosing also relies on this
    // value.
    guild.CorpsId = Social::NoCorps;
    co_await click("BTN_FaBuXuanYan");
    Check(since.ToldKey("91944:I.LONCA.NPC"), "loncasız «Bildiri» → 91944");
}

Routine ZelkW5Sv49Test::GuildPages()
{
    const auto window = ZelkW5CorpsNpcUi::Instance;
    Records since(*this);
    // With atOnce the waiting time of earlier clicks goes on running, for checks of the wait
    // itself. Otherwise it is reset, so that a silent click must have another reason.
    const auto click = [&](std::string_view button, bool atOnce = false) -> Routine {
        if (!atOnce)
            ZelkW5CorpsNpcUi::ResetGapsForTest();
        since.Mark();
        window->Click(button);
        co_await Frames(1);
    };
    // Page 0 means that nothing was asked for. As click marks first, the answer concerns the last
    // click alone.
    const auto asksFor = [&since](int32_t page) {
        const Net::CmdRaw* const request = since.LastSent(FMI_CTOS_ER_CORPS_OP_MSG);
        return page == 0 ? !request : request && request->P1 == ListPage && request->P2 == page;
    };
    TellGuilds(1, 2, {Guild(1, "Ejderler", 5, 900), Guild(2, "Kaplanlar", 3, 700)});
    co_await Frames(2);
    // At once, since a reset here would hide whether the new page did it. Were the wait still
    // running, the click would give 10588 as in GuildJoining, not 10605 for the missing selection.
    co_await click("BTN_CORPS_ADD", true);
    Check(since.ToldKey("10605:I.LONCA.NPC"), "sayfa gelince seçim temizlendi + 6 sn sayacı sıfırlandı → seçimsiz katıl 10605");
    co_await click("BN_PRE_PAGE");
    Check(asksFor(0), "sayfa 1'de «Önceki» sessiz");
    // Shows that the wait of 2.5 seconds starts with the click and not with a request: the one
    // before sent nothing and still holds this one back.
    co_await click("BN_NEXT_PAGE", true);
    Check(asksFor(0), "sessiz «Önceki» de 2,5 sn sayacını başlattı (sayaç denetimlerden önce) → «Sonraki» sessiz");
    co_await click("BN_NEXT_PAGE");
    Check(asksFor(2), "«Sonraki» → {44, 2}");
    co_await click("BN_NEXT_PAGE", true);
    Check(asksFor(0), "2,5 sn içinde ikinci tık sessiz");
    TellGuilds(2, 2, {Guild(4, "Kartallar", 1, 100)});
    co_await Frames(2);
    co_await click("BN_NEXT_PAGE");
    // On page 2 of 2 the notice doesn't stop the request: page 2 + 1 = 3 is asked for all the
    // same.
    Check(since.ToldKey("91942:I.LONCA.NPC") && asksFor(3), "son sayfada «Sonraki» → 91942 kutusu VE yine gönderir {44, 3}");
    co_await ReadNotices();
    // Emptied by hand, so that the check doesn't depend on what the box held.
    window->GotoBox->SetText("");
    co_await click("BN_GOTO_PAGE");
    Check(since.ToldKey("91943:I.LONCA.NPC"), "boş «Git» → 91943");
    window->GotoBox->SetText("1");
    co_await click("BN_GOTO_PAGE");
    Check(asksFor(1), "«Git» 1 → {44, 1}");
}

Routine ZelkW5Sv49Test::GuildClosing()
{
    const auto window = ZelkW5CorpsNpcUi::Instance;
    Records since(*this);
    // Mark comes last, so that the request for the list that goes out at opening isn't counted in
    // the checks that follow.
    const auto reopen = [&]() -> Routine {
        Open(Texts::PanelCorpsNpc);
        co_await Engine::Seconds(0.4);
        ZelkW5CorpsNpcUi::ResetGapsForTest();
        since.Mark();
    };
    // Wants exactly one message about the end since the last Mark, so each way of closing needs a
    // Mark before it; reopen sets one.
    const auto hasClosed = [&] { return !window->Open() && since.Sent(FMI_CTOS_ER_INQUIRYEND) == 1; };
    TellGuilds(1, 2, {Guild(1, "Ejderler", 5, 900)});
    co_await Frames(2);
    window->SelectRow(0);
    window->Click("BTN_CORPS_FRIEND");
    co_await Frames(1);
    Check(Asked() == Telling(81266, {"Ejderler", "100 Altın "}), "ittifak → onay 81266, ücret biçimli «" + Short(Asked()) + "»");
    // Only what follows the yes may count. As the player has no guild since GuildFounding, the
    // window has to close without a request for the alliance.
    since.Mark();
    co_await Answer("");
    Check(hasClosed() && since.Sent(FMI_CTOS_ER_CORPS_OP_MSG, Ally) == 0,
          "Tamam → pencere önce kapandı (4273); loncasız → gönderim yok");

    co_await reopen();
    // A successful application, operation 2 with result 0, makes the window ask for the list
    // again. The one request counted is this one.
    Feed(FMI_STOC_CORPS_OP_MSG, 0, Apply, NoPara);
    co_await Frames(1);
    Check(since.Sent(FMI_CTOS_ER_CORPS_OP_MSG, ListPage) == 1, "13839 {0, 2} → liste yenilendi");
    // Operation 1 tells that the guild was dissolved. The window has to close by itself, without
    // any click.
    Feed(FMI_STOC_CORPS_OP_MSG, 0, 1, NoPara);
    co_await Frames(1);
    Check(hasClosed(), "13839 {0, 1} (dağıtıldı) → pencere kapandı");
    co_await reopen();
    Check(UI::ZelkW5Esc::PressForTest() && hasClosed(), "ESC → kapandı, 4273");
    co_await reopen();
    window->Click("BTN_CLOSE");
    // Gets more than a frame to close before it is judged.
    co_await Engine::Seconds(0.4);
    Check(hasClosed(), "«Kapat» → kapandı, 4273");
}

}
