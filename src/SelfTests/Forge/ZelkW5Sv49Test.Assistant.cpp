/*
 * Walks the assistant window through being refused, opened, used for daily rewards and paid trips,
 * asked for offline experience and read as a schedule. The steps run in the order in which
 * Assistant awaits them, and each builds on what the last one left, above all the open window and
 * a told level of 25. Level, scene, name and clock come from hooks, the first two by way of file
 * variables that the steps change as they go. Server replies are fed in by hand, while Records
 * tells what the client sent and told the player in return.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5OldBoxes.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Engine::Routine;
using Judges::Asked;
using Protocol::Game::NoPara;
using UI::ZelkW5AssistantUi;
using UI::ZelkW5Modal;
using UI::ZelkW5Ui::Up;
using Row = ZelkW5AssistantUi::RowKind;

namespace {

constexpr const char* Player = "Gökçe";
// The hooks read these when they are called, so a plain assignment changes what the window sees at
// its next question. They outlive a step: one that changes them has to leave 25 and scene 1 behind
// for the next.
int32_t toldLevel = 0, toldScene = 1;    // what the window is told

ZelkW5AssistantUi& Window() { return *ZelkW5AssistantUi::Instance; }
std::string Bare(const std::string& text) { return Engine::Ui::Markup::Trusted(text).Shown(); }

/// One of its boxes, by the name that the legacy client gave it.
Engine::Ref<UI::ZelkUiWindow> Box(std::string_view name)
{
    // The first box of that name wins. An unknown name gives null, which the callers test before
    // they use it.
    const auto all = Window().MyNode().All<UI::ZelkUiWindow>(true);
    const auto box = std::ranges::find_if(all, [&](const auto& each) { return each->winName == name; });
    return box == all.end() ? nullptr : *box;
}
/// It is dressed: a button of the kit that closes it, and no legacy picture.
bool IsDressed(const std::string& view)
{
    // Works on the text report of the box, not on the box itself. The empty report that callers
    // pass for a missing box fails here, so they need no check of their own for it.
    return Base::Contains(view, Up(Game::ZelkTexts::Get(2119)) + "(96x28)") && view.ends_with("resim 0");
}

}

/// What can be fetched or done each day.
Routine ZelkW5Sv49Test::Assistant()
{
    co_await Built<ZelkW5AssistantUi>("asistan kuruldu, QX_ZhuShou içe aktarılmış", ZelkW5AssistantUi::ArtLoaded);
    // Window() dereferences Instance without a test, so no step may run without it.
    if (!ZelkW5AssistantUi::Instance)
        co_return;
    // Presses Esc until nothing takes it any more, with a frame between for the closing. A window
    // left open from before would otherwise take the Esc that a later step means for the
    // assistant.
    while (UI::ZelkW5Esc::PressForTest())
        co_await Frames(1);
    // Lives in this frame, around the awaited steps, so that the hooks hold until the last of them
    // has ended.
    Restores kept;
    kept.Set(ZelkW5AssistantUi::LevelHook, [] { return toldLevel; });
    kept.Set(ZelkW5AssistantUi::SceneHook, [] { return toldScene; });
    kept.Set(ZelkW5AssistantUi::NameHook, [] { return std::string(Player); });
    // A fixed Monday evening, so that the result doesn't depend on when the test runs.
    kept.Set(ZelkW5AssistantUi::ClockHook, [] { return Base::DateTime(2026, 11, 16, 20, 0, 0); });
    co_await AssistantOpening();
    CheckAssistantLook();
    co_await AssistantDaily();
    co_await AssistantTrips();
    co_await AssistantAway();
    co_await AssistantSchedule();
}

Routine ZelkW5Sv49Test::AssistantOpening()
{
    const int32_t least = Game::ZelkFormulaCfg::Get("UseZhuShouLevelMin"_key, 20);
    Step(Format("cfg UseZhuShouLevelMin = {0}", least));
    // One below the least level is the highest that must still be refused: 19 if the least is 20.
    toldLevel = least - 1;
    toldScene = 1;
    Window().RadarClick();
    co_await Frames(1);
    Check(!Window().Open() && Window().InfoOpen() && Bare(Window().InfoText()) == Said(73681),
          Format("sv {0} < {1} → bilgi kutusu 73681 «{2}»", toldLevel, least, Bare(Window().InfoText())));
    const int32_t place = Window().MyNode().SiblingIndex(), balls = client->ui->MsgBalls->MyNode().SiblingIndex();
    // Neighbouring indexes, such as 12 and 13, mean that no other window stands between the
    // assistant and the message root, and that messages still come after it.
    Check(balls == place + 1,
          Format("bilgi kutusu açılınca asistan kökü pencerelerin en üstünde, mesaj kökünün hemen altında ({0} / "
                 "{1}, QA TUR2 P1-B)",
                 place, balls));
    const auto info = Box("EnterGame_FuBen_Dlg");
    const std::string look = info ? UI::ZelkW5OldBoxes::W5View(info) : "";
    Check(IsDressed(look), "bilgi kutusu W5: " + look);
    if (const auto close = info ? info->Get("close") : nullptr) {
        // Both edges are measured on the screen. With the box ending at 500, the button has to end
        // above 480 and below 500: near the corner, yet inside.
        const float right = Judges::ScreenRect(close).Right(),
                    edge = Judges::ScreenRect(Engine::Ui::Box::Of(info->MyNode())).Right();
        Check(right < edge && right > edge - 20,
              Format("RTX-12 P3-3: bilgi kutusunda KAPAT sağ altta (sağ kenar {0:0} / {1:0})", right, edge));
    }
    co_await Look("asistan_bilgi", /*main*/ false);
    // Closes the info box, which has to be gone when the second click is judged.
    UI::ZelkW5Esc::PressForTest();
    toldLevel = 25;
    // Made between the two clicks, so that the one expected query can only come from the click
    // that is let in.
    const Records since(*this);
    Window().RadarClick();
    co_await Engine::Seconds(0.4);
    Check(Window().Open() && !Window().InfoOpen() && since.Sent(FMI_CTOS_ER_QUERY__ABOUT_ZHUSHOU_PERDAY) == 1,
          "sv 25 → açıldı, 4768 gönderildi");
    const std::string greeting = Bare(Window().TalkTextNow());
    // Equality alone would also hold if the text had no place for the name, since both sides would
    // then lack it. The second test makes sure that the name is really there.
    Check(greeting == Said(1016, {Player}) && Base::Contains(greeting, Player), "karşılama 1016 «" + Short(greeting) + "»");
    Check(Bare(Window().RowTitle(Row::Pay)) == Said(68756) && Bare(Window().RowTitle(Row::Offline)) == Said(68761),
          "satır başlıkları 68756…68761");
    // No reply about the daily rewards has been fed yet, so this is the state that the window
    // starts with. The picture names serve as the state of a row; CheckAssistantLook maps them to
    // the captions.
    Check(!Window().RowCanPress(Row::Pay) && Window().RowPic(Row::Pay) == "YiLingQu" && Window().RowPic(Row::Master) == "CanYu"
              && Window().RowPic(Row::Offline) == "ChaKan",
          Format("ilk durum: maaş etkin değil «{0}», usta «{1}», çevrimdışı «{2}»", Window().RowPic(Row::Pay),
                 Window().RowPic(Row::Master), Window().RowPic(Row::Offline)));
}

void ZelkW5Sv49Test::CheckAssistantLook()
{
    constexpr float tabHeight = 28;
    const Engine::Node& panel = Window().WindowRect()->MyNode();
    const std::vector<std::string> fonts = Judges::ForeignFonts(panel);
    Check(fonts.empty(),
          Format("asistan: {0} etiketin hepsi W5 yazı tipinde (pikselli yazı yok)", panel.All<Engine::Ui::Label>(true).size())
              + Judges::Named(fonts));
    // Images that show no sprite are passed over. Of the others, only the node "girl" may still
    // draw from a texture whose name starts with "ui_".
    std::vector<std::string> faults;
    for (const auto& image : panel.All<Engine::Ui::Image>(true))
        if (const auto& picture = image->ShownSprite();
            picture && picture->Texture->Name.starts_with("ui_") && image->MyNode().Name != "girl")
            faults.push_back(image->MyNode().Name);
    Check(faults.empty(), "özgün resimlerden yalnız yazısız kız çizimi kaldı" + Judges::Named(faults));
    // A missing picture falls back to a default size, so that the check below reports it and
    // nothing is dereferenced.
    const Engine::Vec2 girl = Window().GirlImage ? Window().GirlImage->Box().Size() : Engine::Vec2();
    Check(girl == Engine::Vec2{267, 246}, Format("kız çizimi doğal boyda {0}×{1} (PIC_ZhuShou_Girl 267×246)", girl.X, girl.Y));
    Check(Window().TabCaption(0) == Up(UI::ZelkUiText::T("W5.ASISTAN.TAB_DAILY")) && Window().TabCaption(1) == Up(Said(92024))
              && Window().TabSelected(0),
          Format("W5 sekmeler «{0}» / «{1}» (resim yazısı «Günlük Kişisel» / «Etkinlik» 92024), ilki seçili",
                 Window().TabCaption(0), Window().TabCaption(1)));
    Check(std::abs(Window().TabStrip->Height() - tabHeight) < 0.5f,
          Format("sekme yüksekliği {0} = TabH {1}", Window().TabStrip->Height(), tabHeight));

    // The first button sets the size that the others are compared with. That alone would let them
    // all be equally wrong, so this size is itself held to at least 63.5 by about 28 after the
    // loop.
    const Engine::Vec2 size = Window().RowButton(0)->Rect()->Size();
    std::vector<std::string> captions, wrong, uneven, cramped, cut, outside, bare;
    for (size_t row = 0; row < Row::RowCount; row++) {
        const auto button = Window().RowButton(row);
        const std::string picture = Window().RowPic(row);
        // The expected caption follows from the state that the row reports, not from the button,
        // so a button whose text lags behind its state is found. A name that isn't listed here
        // counts as the last case, text 4927.
        const std::string caption = Up(picture == "YiLingQu" ? UI::ZelkUiText::T("W5.ASISTAN.TAKEN")
                                       : picture == "LingQu" ? Said(92160)
                                       : picture == "CanYu"  ? Said(7240)
                                                             : Said(4927));
        // Has to come before the tests: the first of them reads captions.back(), and a failing row
        // is listed under it. Rows with the same caption therefore look alike in the lists.
        captions.push_back(button->label->ShownText());
        // Pairs each test with the list that takes the row if it fails, so one row can end up in
        // several lists. The lettering is judged in screen pixels: size 10 at 1.5 pixels per unit
        // gives 15 and passes, at 1.2 it gives 12 and fails the least of 13.
        const std::pair<bool, std::vector<std::string>*> judged[] = {
            {captions.back() == caption, &wrong},
            {(button->Rect()->Size() - size).Length() < 0.1f && button->MyNode().Find<UI::ZelkW5KucukDugme>(), &uneven},
            {Judges::LabelFits(button) && button->label->FontSizeInUse() * Eyes::PixelsPerUnit(button->label->Box()) >= 13,
             &cramped},
            {!Window().RowDesc(row)->CutOff() && Window().RowDesc(row)->Layout().Lines.size() <= 2, &cut},
            {Judges::IsInside(Judges::ScreenRect(button->Rect()), Judges::ScreenRect(Window().WindowRect())), &outside},
            {Window().RowIcon(row), &bare}};
        for (const auto& [isRight, faulty] : judged)
            if (!isRight)
                faulty->push_back(captions.back());
    }
    Check(bare.empty(), "altı satırın simgesi var (1229-1234)" + Judges::Named(bare));
    Check(wrong.empty(), "durum düğmeleri W5 yazılı: " + Base::Join(captions, ", ") + " (ALINDI / Katıl 7240 / Kontrol 4927)"
                             + Judges::Named(wrong));
    Check(uneven.empty() && size.X >= 63.5f && std::abs(size.Y - 28) < 0.5f,
          Format("durum düğmeleri tek boy {0:0}×{1:0} ≥ 64×28, küçük-standart işaretli", size.X, size.Y) + Judges::Named(uneven));
    Check(cramped.empty(), "düğme yazıları küçülmeden, kesilmeden sığıyor (" + Base::Join(cramped, ",") + ")");
    Check(cut.empty(), "satır açıklamaları tam okunur (en çok 2 satır, alan içinde): " + Base::Join(cut, ","));
    Check(outside.empty(), "düğmeler pencerenin içinde" + Judges::Named(outside));
    Check(Bare(Window().RowDesc(Row::Master)->Text()) == Said(68764)
              && Bare(Window().RowDesc(Row::Dungeon)->Text()) == Said(68765),
          "açıklamalar 68764 / 68765 tam metin");
}

Routine ZelkW5Sv49Test::AssistantDaily()
{
    // The level drops while the window is open, so the click has to ask for it anew and can't rely
    // on what was true at opening.
    toldLevel = 5;
    Window().ClickRowBody(Row::Pay);
    co_await Frames(1);
    Check(Window().InfoOpen() && Bare(Window().InfoText()) == Said(77981),
          "sv 5 «Günlük Maaş» satırına (düğme dışı) tık → 77981 «" + Short(Bare(Window().InfoText())) + "»");
    // A real key press this time. It may close only the topmost thing, the info box, as the steps
    // after this one need the assistant open.
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    Check(Window().Open() && !Window().InfoOpen(), "bilgi kutusu ESC ile kapandı, asistan açık kaldı");
    toldLevel = 25;
    Window().ClickRowBody(Row::Pay);
    co_await Frames(1);
    Check(!Window().InfoOpen() && !ZelkW5Modal::IsOpen(), "sv 25 satır gövdesine tık → bir şey olmaz");

    const Records since(*this);
    // The first value belongs to the gift and the second to the pay: 0 is still to be fetched, 1
    // has been fetched. This also makes the gift button pressable for the click below.
    Feed(FMI_STOC_ABOUT_ZHUSHOU_PERDAY, 0, 1, NoPara);
    co_await Frames(1);
    Check(Window().RowCanPress(Row::Gift) && Window().RowPic(Row::Gift) == "LingQu" && !Window().RowCanPress(Row::Pay)
              && Window().RowPic(Row::Pay) == "YiLingQu",
          "13226 {0,1} → hediye «Topla», maaş «ALINDI»");
    const auto gift = Window().RowButton(Row::Gift);
    Check(gift->label->ShownText() == Up(Said(92160)) && Judges::LabelFits(gift),
          "hediye düğmesi «" + gift->label->ShownText() + "» (LingQu resmi «Topla» 92160)");
    co_await Shot("asistan_topla");
    co_await Hands::Click(Window().RowButton(Row::Gift));
    co_await Frames(1);
    Check(since.Sent(FMI_CTOS_ER_GIFTPERDAY) == 1, "hediye «Topla» → 4763");
    // The click only sends the request. The row is judged as taken after this reply, which nobody
    // but the test gives.
    Feed(FMI_STOC_GIFTPERDAY_OK, NoPara, NoPara, NoPara);
    co_await Frames(2);
    const int32_t place = Window().MyNode().SiblingIndex(), balls = client->ui->MsgBalls->MyNode().SiblingIndex();
    Check(since.ToldKey("1090") && UI::ZelkMsgBallUi::ModalOpen() && Window().RowPic(Row::Gift) == "YiLingQu"
              && balls == place + 1,
          Format("13225 → 1090 kutusu asistanın üstünde (asistan {0}, mesaj kökü {1}), asistan pencerelerin en üstünde", place,
                 balls));
    co_await Look("asistan_1090", /*main*/ false);
    // The box is modal and would still lie over the assistant when the next rows are judged and
    // clicked.
    UI::ZelkMsgBallUi::EscCancel();

    // The server tells what is left, the row shows what is done: 100 a day less 97 left makes 3,
    // against a goal of 10, hence "3/10".
    constexpr uint32_t left = 97, ring = 3;
    constexpr float counting = 0.6f;    // its numbers are looked up twice a second
    Feed(FMI_STOC_MASTERTASK_INFO, 0, NoPara, NoPara, Protocol::Game::ArchiveExtensions::Pack(left, ring));
    // 0.6 seconds is longer than the half second between two look-ups, so at least one of them
    // falls into the wait.
    co_await Engine::Seconds(counting);
    Check(Window().RowNum(Row::Master) == "3/10", "13201 kalan 97 → usta «" + Window().RowNum(Row::Master)
                                                      + "» (EveryDayMasterNum 100 − 97 / ZhuShouEveryDayMasterNum 10)");

    using Dungeon::ZelkDungeon;
    ZelkDungeon* const dungeons = ZelkDungeon::Current();
    const auto& rows = ZelkDungeon::Table()->Rows;
    // Any row of the daily group will do, so the first one lends its scene. Without one there is
    // nothing to count, and the step ends as failed.
    const auto shared = std::ranges::find(rows, ZelkDungeon::DailyGroup, &Dungeon::FubenSceneRow::ShareGroup);
    if (shared == rows.end())
        co_return Fail("zindan tablosu / modül yok");
    Restores kept;
    kept.Keep(dungeons->Counts);
    // Replaces the whole table of counts, so that no other scene adds to the sum and the trial row
    // has to stay at 0. The real counts were kept just before.
    dungeons->Counts = {{shared->SceneId, 2}};
    co_await Engine::Seconds(counting);
    // The window adds up by table row, so a scene that stands in two daily rows counts twice: with
    // a count of 2 that is 4/4, with a single row 2/4. The goal of 4 comes from level 25 in whole
    // numbers: (25 − 10) / 10 is 1, times 4.
    const auto sameScene = std::ranges::count_if(
        rows, [&](const auto& row) { return row.ShareGroup == ZelkDungeon::DailyGroup && row.SceneId == shared->SceneId; });
    Check(Window().RowNum(Row::Dungeon) == Format("{0}/4", 2 * sameScene) && Window().RowNum(Row::Trial) == "0/1",
          Format("grup 1 sahne {0} = 2 → zindan «{1}» (sv 25: (25−10)/10·4 = 4), deneme «{2}»", shared->SceneId,
                 Window().RowNum(Row::Dungeon), Window().RowNum(Row::Trial)));
    co_await Shot("asistan");
}

/// It takes the player to what he wants to do, for a price.
Routine ZelkW5Sv49Test::AssistantTrips()
{
    const Records since(*this);
    co_await Hands::Click(Window().RowButton(Row::Master));
    co_await Frames(1);
    // Asked() is first tested for being empty, because no question and a missing text would
    // otherwise count as equal.
    Check(!Asked().empty() && Asked() == Said(68774, {"25 Gümüş"}), "usta «Katıl» → onay 68774 «" + Short(Asked()) + "»");
    // What follows reads the strip and the button of the question. That none came up has already
    // been reported by the check above.
    if (!ZelkW5Modal::Current)
        co_return;
    // -1 marks a missing strip. It is 7 away from the wanted 6 and so fails the check.
    const float strip = ZelkW5Modal::Current->Strip ? ZelkW5Modal::Current->Strip->Height() : -1;
    Check(!ZelkW5Modal::Current->title && std::abs(strip - 6) < 0.5f,
          Format("RTX-12a: başlıksız onayda şerit ince ({0} px), yazısız", strip));
    co_await Look("asistan_onay", /*main*/ false);
    co_await Hands::Click(ZelkW5Modal::Current->ok);
    co_await Frames(1);
    Check(since.Sent(FMI_CTOS_ER_GOTO_SHIMEN) == 1, "Tamam → 4764");
    // High enough for the assistant to stay open, too low for this trip: the click has to end in
    // an info box, without a question about the price.
    toldLevel = 15;
    co_await Hands::Click(Window().RowButton(Row::Master));
    co_await Frames(1);
    Check(Window().InfoOpen() && Bare(Window().InfoText()) == Said(77983) && !ZelkW5Modal::IsOpen(),
          "sv 15 usta → bilgi 77983 «" + Short(Bare(Window().InfoText())) + "»");
    // Takes the info box away before the next row is clicked.
    UI::ZelkW5Esc::PressForTest();
    toldLevel = 25;
    // The prison's scene number comes from the client's own config, with 61 for a missing key, so
    // the hook reports the scene that the window compares with.
    toldScene = Game::ZelkFormulaCfg::Get("PKJuniorPrisonSceneID"_key, 61);
    co_await Hands::Click(Window().RowButton(Row::Dungeon));
    co_await Frames(1);
    Check(!Asked().empty() && Asked() == Said(1187), Format("hapishane (sahne {0}) → 1187", toldScene));
    // Declined, so that no trip starts and the question doesn't stay open over the next step. The
    // scene goes back to 1 right after, as the variable is shared.
    if (ZelkW5Modal::Current)
        ZelkW5Modal::Current->Finish(false);
    toldScene = 1;
}

/// Experience for the time away. That the pool is full is told once, in the chat.
Routine ZelkW5Sv49Test::AssistantAway()
{
    const Records since(*this);
    // Earlier steps may have added lines already, so the rise is measured from here and not from
    // zero.
    const int32_t lines = Window().OfflineLines;
    // Reports the same full pool twice, 5000 of 5000. Only the first report may add a line.
    for (int32_t i = 0; i < 2; i++) {
        Tell(FMI_STOC_OFFLINEEXP_CHANGE, {5000, 5000, 25});
        co_await Frames(1);
    }
    const auto* const told = since.ToldKey("73680:OFFLINE");
    // The text takes the values in another order than the message: the third one, 25, comes first
    // and the pool second. The pointer is null if nothing was told, hence the test before its text
    // is read.
    Check(Window().OfflineLines == lines + 1 && told && Bare(told->Text) == Said(73680, {"25", "5000"}),
          "13222 havuz = üst → 73680 «" + (told ? Short(Bare(told->Text)) : "") + "», ikinci 13222'de yeniden söylenmez");
    co_await Hands::Click(Window().RowButton(Row::Offline));
    co_await Frames(1);
    Check(Window().OfflineOpen() && since.Sent(FMI_CTOS_ER_QUERY_OFFLINEEXP) == 1 && Window().OfflineCur() == "5000"
              && Window().OfflineMax() == "5000",
          Format("çevrimdışı «Kontrol» → 4761, pencere {0} / {1}", Window().OfflineCur(), Window().OfflineMax()));
    for (const auto& panel : Window().HitPanels()) {
        const Judges::Texts texts = Judges::TextsIn(*panel);
        Check(texts.Faults.empty(), panel->MyNode().Name + ": yazılar yerinde" + Judges::Named(texts.Faults));
    }
    const auto box = Box("OfflineExpDlg");
    const std::string look = box ? UI::ZelkW5OldBoxes::W5View(box) : "";
    using UI::ZelkUiText::T;
    // The report of the box starts with its title in capitals, then a bar and the first label, so
    // this also fixes their order.
    Check(IsDressed(look) && look.starts_with(Up(Said(68761)) + "|" + T("W5.ESKI.OFF_CUR"))
              && Base::Contains(look, T("W5.ESKI.OFF_MAX")),
          "çevrimdışı tecrübe penceresi W5: " + look);
    const auto node = box ? box->MyNode().FindDeep("W5_Baslik2") : nullptr;
    const auto heading = node ? node->Find<Engine::Ui::Label>() : nullptr;
    // Without a heading the room is 0 and the check fails. The column is held to a width of its
    // own, 275.5 or more, since a heading could also seem to fit in a column of the wrong size.
    const float room = heading ? heading->Box().Width() : 0;
    Check(heading && heading->PreferredWidth() <= room + 0.5f && room >= 275.5f,
          Format("RTX-12 P3-1: «{0}» {1:0} / sütun {2:0}", heading ? heading->ShownText() : "",
                 heading ? heading->PreferredWidth() : -1, room));
    co_await Shot("asistan_cevrimdisi");
    // The schedule step ends with a single Esc that has to reach the assistant itself, so this
    // window must not be left open.
    Window().CloseOffline();
}

Routine ZelkW5Sv49Test::AssistantSchedule()
{
    Window().SetTab(1);
    co_await Frames(1);
    const auto lines = Window().Schedule();
    const std::string allDay = Said(92564);
    const auto isAllDay = [&](const auto& line) { return Bare(line.Time) == allDay; };
    // none_of holds for an empty list too, so emptiness is tested on its own.
    Check(!lines.empty() && std::ranges::none_of(lines, [](const auto& line) { return line.Time.empty() || line.Place.empty(); }),
          Format("günlük program: {0} satır, ilk «{1}»", lines.size(),
                 lines.empty() ? "" : lines[0].Time + " " + Bare(lines[0].Place)));
    // Lines for the whole day have to come before the first line with an hour. A list with only
    // one of the two kinds passes as well.
    Check(std::ranges::is_partitioned(lines, isAllDay), "«Tüm Gün» satırları önde");
    Check(Window().TabSelected(1), "sekme 2 seçili");
    if (lines.empty())
        co_return;
    const auto details = Window().SchedButton(0);
    Check(details->label->ShownText() == Up(UI::ZelkUiText::T("W5.ASISTAN.DETAIL")) && Judges::LabelFits(details),
          "program satırı W5 düğmesi «" + details->label->ShownText() + "» (XiangXi resmi «Detay» 92585)");
    co_await Shot("asistan_program");
    Window().PressSchedule(0);
    // Read only after the press. It may still be null, which the check reports as a failure with
    // -1 for the selected id.
    const auto calendar = UI::ZelkW5ActivityUi::Instance;
    Check(calendar && calendar->Open() && calendar->SelectedId == lines[0].Id,
          Format("program satırı → etkinlik penceresi açıldı, seçili {0} (istenen {1})", calendar ? calendar->SelectedId : -1,
                 lines[0].Id));
    co_await Frames(1);
    // Whatever the press opened is closed first, so that the one Esc below meets the assistant
    // with nothing above it.
    if (calendar)
        calendar->PressEsc();
    Window().SetTab(0);
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    Check(!Window().Open(), "ESC → kapandı");
}

}
