/*
 * Sends sample dialogue pages to the modern window and judges what it then shows: name, text,
 * rows, portrait or figure, size and place. RunModern awaits the page routines one after another,
 * and their order matters, because they share the open window and the chosen person in bust. A
 * page routine sets who speaks, injects or sends a page, waits some frames and compares ui with
 * dw, which holds the dialogue's state. ModernCheck and RowsOk are the common judgements that the
 * routines call once a page is laid out.
 */
#include "SelfTests/Quests/ZelkW5DiyalogTest.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5NpcPortre.h"
#include "UI/Quests/ZelkW5NpcViewer.h"
#include "UI/W5Kit/ZelkW5ModernFrame.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5DialogUi;
namespace Portraits = UI::ZelkW5NpcPortre;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr uint32_t Drunkard = 30052, Fisher = 30055;       // both have a painted portrait
constexpr const char* NoBandSwitch = "-zelkJ24Negatif";    // the window may cover the chat: the run has to fail
constexpr const char* AlbumSwitch = "-zelkJ24BustAlbum";

// Ten texts listed twice, so rows can't be told apart by their text; the checks go by index.
// Twenty rows overflow the list even when they stand in two columns.
const std::vector<uint32_t> Twenty{2330, 2336, 2341, 2346, 2351, 1198, 1420, 1872, 1308, 1871,
                                   2330, 2336, 2341, 2346, 2351, 1198, 1420, 1872, 1308, 1871};

// Writes a share of a texture as place and size with two decimals: X 0.25, Y 0.1, width 0.5 and
// height 0.6 give "0.25,0.10 0.50×0.60".
std::string Text(const Rect& share)
{
    return Format("{0:0.00},{1:0.00} {2:0.00}×{3:0.00}", share.X, share.Y, share.Width, share.Height);
}
float Height(const Engine::Ref<Engine::Ui::Box>& box) { return box->Height(); }

}

Routine ZelkW5DiyalogTest::RunModern()
{
    // Has to be set before BustPage, which reads the same flag to decide whether it looks for a
    // nameless figure.
    if (Engine::Application::HasArgument(NoBandSwitch)) {
        undo.Set(ZelkW5DialogUi::TestNoBand, true);
        Step("NEGATİF KONTROL: bant kapalı, adsız büst serbest — ✘ beklenir");
    }
    // The album replaces the whole run: none of the checks below are made. A band switch given as
    // well has already taken effect here.
    if (Engine::Application::HasArgument(AlbumSwitch))
        co_return co_await BustAlbum();
    Step(Format("modern pencere (varsayılan), portre eşlemesi {0} satır, ekran {1}×{2}", Portraits::MapRows(), width, height));
    Check(ZelkW5DialogUi::Modern() && UI::ZelkW5ModernFrame::ShaderReady(),
          "modern pencere açık (bayrak varsayılanı), ZELK/W5/ModernPanel bulundu");
    // BustPage fills bust, which ModernLists, Silhouette and the plain string page below use
    // again. ModernChoice clicks on the rows that BustPage leaves open, so neither can be moved on
    // its own.
    co_await PortraitPage();
    co_await BustPage();
    co_await ModernChoice();
    co_await ModernLists();
    co_await Silhouette();
    co_await MapCases();

    // The string is injected first and the page then names the same id. In decimal the id is
    // 4294967274, so a reply with "#4294" in it would be showing the number instead of the
    // injected text.
    constexpr uint32_t serverString = 0xFFFFFFEA;
    As(bust, true);
    Inject(Net::DialogStringEvent{.NpcCrid = NpcCrid, .TextId = serverString, .Text = ZelkTexts::Get(1590)});
    co_await Send(Page(serverString, 0, 0, {1198}));
    Check(ui->Open() && Reply().find("#4294") == std::string::npos && Base::Utf16Length(Reply()) > 10,
          "ND.32 13019 düz dize sayfası metni görünüyor: «" + Short(Reply(), 18) + "»");
    ModernCheck("13019 düz dize");
    co_await Common();
}

// ---- a short page beside a painted portrait

Routine ZelkW5DiyalogTest::PortraitPage()
{
    // Who may find nobody, and then a fixed title stands in. The page is a preview: title, text
    // and option are handed to dw directly, and the NPC is given to ui only after the window has
    // had 0.4 seconds.
    const Person drunkard = Who(Drunkard);
    const std::string title = ZelkTexts::ConvertNpcNameText(drunkard ? drunkard.Name : "Ayyaş"), option = "Merhaba, Ayyaş!";
    dw->ShowPreview(title, "    İyi bir içki her zaman övgüyü ve içilmeyi hak eder. Ha ha ha!", {option}, false);
    co_await Seconds(0.4);
    ui->PreviewNpc(Drunkard, drunkard.Art, true);
    co_await Frames(6);
    const auto& rows = ui->Rows();
    // The name passes as written or in capitals, so the check holds whichever form the title font
    // calls for.
    const bool isNamed = ui->NameText() == title || ui->NameText() == UI::ZelkW5Ui::Up(title);
    Check(isNamed && rows.size() == 1 && rows[0].label->ShownText() == option,
          "ad «" + ui->NameText() + "», yanıt «" + (rows.empty() ? "-" : rows[0].label->ShownText()) + "»");
    PortraitCheck(Format("{0}", Portraits::PortraitId(Drunkard)), "Ayyaş");
    // The old window still holds the state, so dw has to count as open while its own panel stays
    // inactive; otherwise two windows would be drawn.
    Check(ui->Open() && dw->IsOpen() && !dw->Panel->MyNode().Active(),
          "QA2 P3-4: modern pencere açık, eski panel gizli (durum eski pencerede)");
    // A text this short must not make the window lower than its minimum, as the portrait frame
    // needs that height.
    Check(std::abs(ui->WindowRect->Height() - ZelkW5DialogUi::ModernMinH) < 0.01f,
          Format("kısa metin: pencere en kısa boyda ({0:0} = {1:0}, portre çerçevesi kadar)", ui->WindowRect->Height(),
                 ZelkW5DialogUi::ModernMinH));
    if (rows.empty())
        co_return;
    co_await Hands::Point(rows[0].rect);
    // Hover is snapped before it is measured, so the result doesn't hang on how far a fade has
    // come. A glow above 0.99 counts as lit and, after Leave, one below 0.01 as out.
    ui->SnapHover();
    Check(rows[0].label->Color() == ZelkW5DialogUi::ModernHoverColor() && ui->RowGlow(0) > 0.99f,
          "üstüne gelince altın yazı + satır parıltısı");
    ModernCheck("Ayyaş (portre, kısa)");
    co_await Look("modern_ayyas");
    co_await Leave();
    Check(rows[0].label->Color() == UI::ZelkW5Theme::Current().nameCol && ui->RowGlow(0) < 0.01f,
          "çıkınca normal yazı, parıltı söner");
    // Ends the preview and gives it time to go before BustPage sends a real page to the same
    // window.
    dw->HidePreview();
    co_await Seconds(0.4);
}

// ---- a long page beside a figure

Routine ZelkW5DiyalogTest::BustPage()
{
    const bool wantsNameless = ZelkW5DialogUi::TestNoBand;
    for (const Person& person : people) {
        const auto mapped = Portraits::TryMap(person.Id);
        // A person fits with a figure but no painted portrait that loads. No map entry at all is
        // fine, an entry of 0 rules the person out, and a nameless one fits only in the band
        // switch run.
        const bool fits =
            person.HasBust && !Portraits::Load(person.Id) && (!mapped || *mapped != 0) && (wantsNameless || !person.Name.empty());
        const bool isBetter = wantsNameless ? person.Name.empty() : person.Name.starts_with("Dövüş Ustası");
        const bool wasGood = wantsNameless ? bust.Name.empty() : bust.Name.starts_with("Dövüş Ustası");
        // The first fit is taken, then replaced at most once, by the first better one. With the
        // fits plain, master A, master B the result is master A. The !bust test comes first
        // because an unset bust has an empty name, which would pass for good in the nameless run.
        if (fits && (!bust || (isBetter && !wasGood)))
            bust = person;
    }
    Check(bust && !bust.Name.empty(),
          "portresi olmayan, adı dolu büstlü NPC: " + (bust ? Format("{0} «{1}»", bust.Id, bust.Name) : "yok"));
    As(bust, true);
    co_await LateFigure();
    const auto quests = QuestSamples::Named();
    // Without any named quest the page falls back on quest id 1.
    co_await Send(QuestPage(quests.empty() ? 1 : quests[0].Id), 20);

    const Rect& crop = ui->Viewer->PortraitUv;
    const float share = ui->Viewer->FigureShare;
    // The crop is in shares of the texture: at least 0.1 wide and 0.15 high, and within 0 to 1,
    // with 0.001 to spare at the far edges for rounding.
    const bool isCropped = crop.Height >= 0.15f && crop.Width >= 0.1f && crop.X >= 0 && crop.Y >= 0 && crop.Right() <= 1.001f
                           && crop.Top() <= 1.001f;
    Check(ui->Viewer->Shown() && !ui->PortraitShown() && !ui->SilhouetteShown() && isCropped && std::abs(share) >= 0.15f,
          Format("portre yok → 3B büst çerçevede (kırpım {0}, figür hedefin %{1:0})", Text(crop), share * 100));
    Check(!Base::IsBlank(ui->NameText()), "ad dolu: «" + ui->NameText() + "»");
    Check(ui->NameText() == UI::ZelkW5Ui::Up(npc->displayName), "ad başlık fontunda Türkçe büyük harf: «" + ui->NameText() + "»");
    const auto& reply = ui->ReplyScroll();
    // Both halves are needed: the text area stays under its upper limit, and the text is taller
    // than the view, so the rest can only be reached by scrolling.
    Check(Scrolls(reply) && ui->ModernReplyH <= ZelkW5DialogUi::ModernReplyMax + 0.5f,
          Format("uzun metin: alan {0:0} ref (üst sınır {1:0}), metin {2:0} > görünüm {3:0} → kayıyor; pencere {4:0}×{5:0.00}",
                 ui->ModernReplyH, ZelkW5DialogUi::ModernReplyMax, Height(reply->Content()), Height(reply->Viewport()),
                 ui->WindowRect->Height(), ui->WindowScale()));
    const auto& list = ui->ListScroll();
    Check(ui->Rows().size() == 3 && !Scrolls(list),
          Format("3 seçenek kaydırmasız ({0:0} ≤ {1:0})", Height(list->Content()), Height(list->Viewport())));
    if (ui->Rows().size() > 1)
        co_await Hands::Point(ui->Rows()[1].rect);
    ModernCheck("uzun görev (büst)");
    co_await Look("modern_uzun");
    co_await Leave();
}

/// Nobody's textures come in time on a slow line: a figure that can't be seen yet.
Routine ZelkW5DiyalogTest::LateFigure()
{
    // The textures aren't touched. Moving the model's renderers to another layer makes a loaded
    // figure one that can't be seen, which is the state wanted here.
    const auto put = [this](int layer) {
        for (const auto& part : ui->Viewer->Model->All<Engine::Renderer>())
            part->MyNode().Layer = layer;
    };
    Inject(Page(1035, 0, 0, {1308}));
    co_await Await([this] { return bool(ui->Viewer->Model); }, 2);
    if (!ui->Viewer->Model)
        co_return Fail("büst modeli gelmedi");
    put(0);
    co_await Seconds(1);
    Check(!ui->Viewer->Shown() && ui->SilhouetteShown(), "dokuları gecikince siluet");
    // The model is looked up again, since it may have gone during the second of waiting. Its
    // renderers then return to the viewer's layer, and the silhouette has to give way without a
    // new page.
    if (ui->Viewer->Model)
        put(UI::ZelkW5NpcViewer::Layer);
    co_await Await([this] { return ui->Viewer->Shown() && !ui->SilhouetteShown(); }, 2);
    Check(ui->Viewer->Shown() && ui->Viewer->PortraitUv.Height > 0, "dokular gelince aynı sayfada büst");
}

Routine ZelkW5DiyalogTest::ModernChoice()
{
    // Needs the page that BustPage left open, with at least two rows.
    if (ui->Rows().size() < 2)
        co_return Fail("tıklanacak satır yok");
    const int32_t before = dw->Selections;
    const Records since(*this);
    // The first click locks the list, so the second, on another row, must change nothing.
    // Selections may rise by one only, and Chosen has to give 1, which is the index of the row
    // clicked first.
    co_await Hands::Click(ui->Rows()[1].rect);
    co_await Hands::Click(ui->Rows()[0].rect);
    co_await Leave();
    // The lock is held in dw and not in the buttons: these stay interactable, as rows that turned
    // grey would show.
    const bool isGrey = !std::ranges::all_of(ui->Rows(), [](const auto& row) { return row.button->Interactable(); });
    Check(dw->Selections == before + 1 && Chosen(since) == 1 && dw->Locked && !isGrey,
          "ND.37 tık → 4277 bir kez, liste kilitli, grileşme yok");

    // Position is the window's middle and Y grows upwards, so the top is half the scaled height
    // above it: Y 20, height 400 and scale 0.5 give 20 + 100 = 120.
    const auto topEdge = [this] { return ui->WindowRect->Position().Y + ui->WindowRect->Height() * ui->WindowScale() / 2; };
    const float x0 = ui->WindowRect->Position().X;
    co_await DragWindow({140, 30});
    const float x = ui->WindowRect->Position().X, top = topEdge();
    Check(std::abs(x - x0) > 10, Format("pencere sürüklenebilir (x {0:0} → {1:0})", x0, x));
    As(Who(Fisher), true);
    co_await Send(Page(1035, 0, 0, {1308}), 4);
    // The next page has another height, so the top edge is compared and not the middle. It may end
    // up lower than before, but not higher by a unit or more.
    Check(ui->Open() && !dw->Locked && std::abs(ui->WindowRect->Position().X - x) < 1 && topEdge() < top + 1,
          Format("sonraki sayfa: liste açıldı, yer korundu (x {0:0}, üst kenar {1:0} → {2:0}), pencere {3:0}",
                 ui->WindowRect->Position().X, top, topEdge(), ui->WindowRect->Height()));
    PortraitCheck(Format("{0}", Portraits::PortraitId(Fisher)), "Balıkçı");
    ModernCheck("Balıkçı (portre, teslim)");
    co_await Look("modern_vali");
}

// ---- long and many choices

Routine ZelkW5DiyalogTest::ModernLists()
{
    As(bust, true);
    // The window was dragged aside in ModernChoice. Ending the dialogue first makes the next page
    // a fresh opening, which has to be centred again.
    co_await End();
    co_await Send(Page(1039, 0, 0, {64385, 64585, 1872, 1308, 1198}), 4);
    Check(std::abs(ui->WindowRect->Position().X) < 1, "kapanıp açılınca yeniden ortada (SINGLE)");
    std::string why;
    // RowsOk writes why anew on each call, so it has to run before the message that uses why is
    // put together.
    bool isOk = RowsOk(why);
    std::vector<std::string> heights;
    for (const auto& row : ui->Rows())
        heights.push_back(Format("{0} satır {1:0}px", row.label->Layout().Lines.size(), row.rect->Height()));
    Check(isOk && heights.size() == 5, "uzun yanıtlar: " + Base::Join(heights, " | ") + why);
    ModernCheck("uzun yanıtlar");
    co_await Look("modern_uzun_yanit");

    co_await Send(Page(1590, 0, 1, Twenty), 4);
    isOk = RowsOk(why);
    // These rows are read again after the single column page further down, so they have to follow
    // what ui shows by then.
    const auto& rows = ui->Rows();
    const auto at = [&](size_t row) { return rows[row].rect->Position(); };
    // The count is tested before the places, as at() doesn't check its index. Rows fill the two
    // columns line by line: 0 left, 1 right at the same Y, 2 under 0.
    Check(isOk && rows.size() == 20 && at(0).X < at(1).X && std::abs(at(0).Y - at(1).Y) < 0.01f && at(2).Y < at(0).Y - 1
              && std::abs(rows[0].rect->Width() - rows[1].rect->Width()) < 0.01f,
          Format("ND.36 iki sütun: 20 satır, 0 sol · 1 sağ · 2 sol alt, sütun {0:0} ref{1}",
                 rows.empty() ? 0 : rows[0].rect->Width(), why));
    const auto& list = ui->ListScroll();
    Check(Scrolls(list) && ui->ModernListH <= ZelkW5DialogUi::ModernListMax + 0.5f,
          Format("20 seçenek: liste {0:0} ref (üst sınır {1:0}), {2:0} > {3:0} → kayıyor", ui->ModernListH,
                 ZelkW5DialogUi::ModernListMax, Height(list->Content()), Height(list->Viewport())));
    if (rows.size() > 3)
        co_await Hands::Point(rows[3].rect);
    ModernCheck("20 seçenek iki sütun");
    co_await Look("modern_20_iki_sutun");
    co_await Leave();

    co_await Send(Page(1590, 0, 0, Twenty), 4);
    // Position 0 is the lower end of the list, where the last row has to be in view. The frame
    // after it lets the scroll take effect.
    list->SetVerticalPosition(0);
    co_await Frames(1);
    isOk = RowsOk(why);
    Check(isOk && rows.size() == 20 && LastRowInView(list, rows),
          "20 seçenek tek sütun: en alta kayınca son satır görünümde" + why);
    ModernCheck("20 seçenek tek sütun");
    co_await Look("modern_20_kaydirildi");
}

Routine ZelkW5DiyalogTest::Silhouette()
{
    // The same person as before, now without the figure. BustPage chose somebody who has no
    // portrait either, so only the silhouette is left.
    As(bust, false);
    co_await Send(Page(1035, 0, 0, {1308}), 4);
    Check(!ui->Viewer->Shown() && !ui->PortraitShown() && ui->SilhouetteShown(),
          "portre ve büst yok (obje / hayvan) → sade siluet");
    ModernCheck("siluet");
    co_await Look("modern_siluet");
}

// ---- what every page has to fulfil

void ZelkW5DiyalogTest::PortraitCheck(const std::string& id, const std::string& who)
{
    constexpr float frameShape = 0.75f;
    const auto& image = ui->PortraitImage;
    const auto texture = image ? image->Texture() : nullptr;
    const float frame = ui->PortraitWell->Width() / ui->PortraitWell->Height();
    const Rect uv = image ? image->Uv() : Rect();
    // Shape of the visible part of the texture in pixels. A 512×512 picture with a uv of 0.75×1
    // shows 384×512, which is 0.75 like the frame, so nothing is stretched.
    const float shown = texture ? uv.Width * float(texture->Width()) / (uv.Height * float(texture->Height())) : 0;
    // Mip levels could blur a portrait that is drawn small, and a repeating wrap could let the
    // opposite edge bleed in at the border.
    const bool isPlain =
        texture && !texture->Mips() && texture->Filter == Engine::Filter::Bilinear && texture->Wrap == Engine::Wrap::Clamp;
    // isPlain is false without a texture, so the name is read only when there is one.
    Check(ui->PortraitShown() && !ui->Viewer->Shown() && !ui->SilhouetteShown() && isPlain && texture->Name == id
              && std::abs(shown / frame - 1) < 0.01f && std::abs(frame - frameShape) < 0.01f,
          Format("{0}: 2B portre {1} çerçevede ({2}; çerçeve {3:0}×{4:0} = {5:0.000}, gösterilen {6:0.000}, uv {7})", who, id,
                 texture ? Format("«{0}» {1}×{2}", texture->Name, texture->Width(), texture->Height()) : "yok",
                 ui->PortraitWell->Width(), ui->PortraitWell->Height(), frame, shown, Text(uv)));
}

bool ZelkW5DiyalogTest::RowsOk(std::string& why) const
{
    std::vector<std::string> faults;
    const auto& rows = ui->Rows();
    for (size_t i = 0; i < rows.size(); i++) {
        // Asks the label how tall its text would be at its present width; 1.5 units of slack
        // absorb rounding.
        const float wanted = rows[i].label->PreferredHeight(rows[i].label->Box().Width()), room = rows[i].rect->Height();
        if (wanted > room + 1.5f)
            faults.push_back(Format("[{0}] kesik ({1:0} > {2:0})", i, wanted, room));
        const auto above = i > 0 ? rows[i - 1].rect : nullptr;
        // Only a row with the same X as the one before it can lie below it; neighbours in two
        // columns are left out. Position is the row's top edge: with one at -10 and 40 high, the
        // next belongs at -50, and -45 is reported.
        const bool isBelow = above && std::abs(above->Position().X - rows[i].rect->Position().X) < 0.01f;
        if (isBelow && rows[i].rect->Position().Y > above->Position().Y - above->Height() + 0.5f)
            faults.push_back(Format("[{0}] üst üste", i));
    }
    why = Judges::Named(faults);
    return faults.empty();
}

void ZelkW5DiyalogTest::ModernCheck(const std::string& what)
{
    // Brings the layout up to date first, or the rectangles below could still be those of the page
    // before.
    Engine::Ui::Canvas::UpdateAll();
    const Rect window = Judges::ScreenRect(ui->WindowRect);
    std::vector<std::string> faults;
    if (!Judges::IsOnScreen(ui->WindowRect))
        faults.push_back("ekran dışında");
    // HUD, chat panel or an active chat may each be lacking. The overlap is then not judged, and
    // the note in the message says that there is no chat.
    const auto hud = UI::HudPlaces::Instance;
    const auto chat = hud ? hud->ChatRect() : nullptr;
    std::string chatNote = "sohbet yok";
    if (chat && chat->MyNode().Active()) {
        const Rect panel = Judges::ScreenRect(chat);
        chatNote = Format("sohbet üstü {0:0}", panel.Top());
        if (!Judges::AreClear(window, panel))
            faults.push_back(Format("sohbet panelinin üstünde (pencere altı {0:0} < sohbet üstü {1:0})", window.Y, panel.Top()));
    }
    if (Base::IsBlank(ui->NameText()))
        faults.push_back("NPC adı boş");
    const Label& reply = *ui->ReplyLabel();
    // Measures the whole text against the label's own box, not against the scroll view, which may
    // well be shorter.
    if (const float wanted = reply.PreferredHeight(reply.Box().Width()); wanted > reply.Box().Height() + 1.5f)
        faults.push_back(Format("NPC metni kutusu kısa ({0:0} < {1:0})", reply.Box().Height(), wanted));
    Check(
        faults.empty(),
        Format("{0}: pencere {1:0}×{2:0} px (genişliğin %{3:0}, ölçek {4:0.00}), alt {5:0} / {6}, metin {7:0} + liste {8:0} ref",
               what, window.Width, window.Height, 100 * window.Width / float(width), ui->WindowScale(), window.Y, chatNote,
               ui->ModernReplyH, ui->ModernListH)
            + Judges::Named(faults));
    Inside(ui->WindowRect, what);
}

}
