/*
 * Checks the normal dialog window by sending it pages as if they came from the server and then
 * measuring what the new window draws against the state kept in the old one. Run picks a person
 * with a bust picture and goes through a long page, a choice, the list layouts and large figures
 * before the common checks. The order matters, since ClassicChoice clicks the rows that
 * ClassicPage has left open. The parts share the one NPC, whose look is swapped through As, and
 * WideFigures gives it back at the end.
 */
#include "SelfTests/Quests/ZelkW5DiyalogTest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "Game/Units/ZelkNpcCatalog.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5NpcViewer.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Color;
using Engine::Rect;
using Engine::Routine;
using UI::ZelkW5NpcViewer;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

// Lit is the #FFFF99 of the hover check: 0.6 of 255 is 153, or 99 in hexadecimal.
constexpr Color White{1, 1, 1, 1}, Lit{1, 1, 0.6f, 1};

// The distance must be strictly below the limit. The default suits sizes set by the layout; places
// of the window are compared with a limit of 1.
bool IsNear(Base::Vec2 a, Base::Vec2 b, float most = 0.01f) { return (a - b).Length() < most; }

std::string Text(const std::optional<Rect>& extent)
{
    return extent ? Format("x {0:0}…{1:0} y {2:0}…{3:0}", extent->X, extent->Right(), extent->Y, extent->Top()) : "yok";
}

}

Routine ZelkW5DiyalogTest::Run()
{
    // Takes the first person with a bust, then lets a later one replace it if the name begins with
    // the wanted words. With several such names the last one wins; with none, the first bust
    // stays.
    for (const Person& person : people)
        if (person.HasBust && (!bust || person.Name.starts_with("Dövüş Ustası")))
            bust = person;
    As(bust, true);
    Step(Format("NPC görüntüsü için: excel {0} ({1}), model {2}, tablo {3} satır, NPC tablosu {4}", bust.Id, bust.Name, bust.Art,
                ZelkW5NpcViewer::TableRows(), people.size()));
    co_await ClassicPage();
    co_await ClassicChoice();
    co_await ClassicLists();
    co_await WideFigures();
    co_await Common();
}

// ---- a long page with a quest

Routine ZelkW5DiyalogTest::ClassicPage()
{
    constexpr size_t longText = 200;
    // With no named quest the page is sent for id 1 and the name stays empty, which makes the
    // check of the quest's option fail instead of passing by chance.
    const auto quests = QuestSamples::Named();
    const std::string quest = quests.empty() ? "" : quests[0].Name;
    co_await Send(QuestPage(quests.empty() ? 1 : quests[0].Id));
    const auto& rows = ui->Rows();
    // The old window has to be open, as it holds the state, while its panel is hidden, as the new
    // window does the drawing.
    Check(ui->Open() && dw->IsOpen() && !dw->Panel->MyNode().Active(),
          "sayfa → W5 penceresi açık, eski panel gizli (durum eski pencerede)");
    const Vec2 size = ui->WindowRect->Size(), place = ui->WindowRect->Position();
    Check(IsNear(size, {568, 260}) && IsNear(place, {}, 1),
          Format("ND.1 568×260, ekran ortası ({0:0}×{1:0} @ {2:0}, {3:0})", size.X, size.Y, place.X, place.Y));
    Check(ui->NameText() == npc->displayName, "ND.5 ad plakada: «" + ui->NameText() + "»");
    CheckViewer();
    // Counted in UTF-16 units and not bytes, because a letter such as ş takes two bytes in UTF-8
    // and would make the text seem longer.
    const size_t letters = Base::Utf16Length(Reply());
    Check(!ui->NameText().empty() && ui->ReplyLabel()->Text() == dw->CurrentText() && letters > longText,
          Format("ND.3 NPC metni (uzun, {0} harf)", letters));
    Check(Scrolls(ui->ReplyScroll()), Format("uzun metin kendi alanında kayıyor ({0:0} > {1:0})",
                                             ui->ReplyScroll()->Content()->Height(), ui->ReplyScroll()->Viewport()->Height()));

    std::vector<std::string> options;
    // Starts with both counts so that the loop can index OptionTexts: once isPlain is false, the
    // comparison with the old window's text is skipped.
    bool isPlain = rows.size() == 3 && dw->OptionTexts.size() == 3, isWhite = true;
    for (size_t i = 0; i < rows.size(); i++) {
        options.push_back(Short(rows[i].label->ShownText(), 18));
        isPlain = isPlain && rows[i].label->Text() == dw->OptionTexts[i].Source() && !options.back().starts_with("•");
        isWhite = isWhite && rows[i].label->Color() == White;
    }
    Check(isPlain, "ND.22 3 seçenek, «• » öneki yok: " + Base::Join(options, " | "));
    Check(isWhite, "ND.4 seçenek yazısı beyaz");
    // Exactly four spaces: the second test rules out a fifth.
    Check(Reply().starts_with("    ") && !Reply().starts_with("     "), "ND.20 NPC metni 4 boşluk girintili");
    // The steps below read the first two rows directly.
    if (rows.size() < 3)
        co_return;
    // The whole option has to equal the quest's name with the suffix from the text table, and the
    // form in square brackets must not occur.
    const std::string option = rows[0].label->ShownText();
    Check(!quest.empty() && option == quest + ZelkTexts::Format(ZelkTexts::Get(9369)).Shown()
              && option.find("[Görev]") == option.npos,
          "ND.24 görev seçeneği «Ad(Görev)»: «" + option + "»");
    // The pointer stays on the row while the picture is taken, so the picture shows the hover
    // colour. Leave then moves it away, and white has to come back.
    co_await Hands::Point(rows[1].rect);
    Check(rows[1].label->Color() == Lit, "ND.4 üstüne gelince #FFFF99");
    co_await Look("normal_uzun");
    co_await Leave();
    Check(rows[1].label->Color() == White, "ND.4 çıkınca beyaz");
    Inside(ui->WindowRect, "normal pencere");
    Check(client->ui->IsOverUi(ScreenCentre(*ui->WindowRect)), "pencereye tık dünyaya geçmez (HitPanel)");
}

void ZelkW5DiyalogTest::CheckViewer()
{
    const auto& viewer = ui->Viewer;
    if (!viewer || !viewer->ClipRect)
        return Fail("büst görüntüsü yok");
    const Box& clip = *viewer->ClipRect;
    const Box& picture = *Box::Of(viewer->MyNode());
    const auto mask = clip.Find<Engine::Ui::RectMask>();
    // The share of the picture that is really drawn. Almost nothing means that no figure came out,
    // and 0.6 or more that it fills the picture too far.
    const float share = viewer->DrawnShare();
    // The picture's place is relative to the clip, so the clip's X is added before comparing: 36
    // inside a clip at -223 gives -187. The same 36 is the soft edge that the mask must have.
    const bool isPlaced = IsNear(clip.Position(), {-223, 201}) && IsNear(clip.Size(), {402, 431})
                          && IsNear(picture.Position() + Vec2{clip.Position().X, 0}, {-187, 0})
                          && IsNear(picture.Size(), {ZelkW5NpcViewer::TargetW, ZelkW5NpcViewer::TargetH});
    Check(
        viewer->Shown() && share > 0.01f && share < 0.6f && picture.Parent() == viewer->ClipRect
            && clip.Parent() == ui->WindowRect && isPlaced && mask && mask->Softness() == Vec2{36, 0},
        Format(
            "NPC penceresi: tablo {0} satır, çizilen pay {1:0.000}, kırpım ({2:0}, {3:0}) {4:0}×{5:0}, ölçek {6:0.00}, figür {7}",
            ZelkW5NpcViewer::TableRows(), share, clip.Position().X, clip.Position().Y, clip.Width(), clip.Height(),
            viewer->Current.Scale, Text(viewer->DrawnExtent())));
}

Routine ZelkW5DiyalogTest::ClassicChoice()
{
    if (ui->Rows().size() < 2)
        co_return Fail("tıklanacak satır yok");
    const int32_t before = dw->Selections;
    // Marks the point from which Chosen counts, so that earlier choices are left out.
    const Records since(*this);
    // The first click has to lock the list and the second to be ignored: Selections goes up by 1,
    // not 2, and one choice is sent.
    co_await Hands::Click(ui->Rows()[1].rect);
    co_await Hands::Click(ui->Rows()[0].rect);
    co_await Leave();
    Check(dw->Selections == before + 1 && Chosen(since) == 1 && dw->Locked,
          "ND.37 tık → 4277 bir kez, liste kilitli (ikinci tık yok sayıldı)");
    Check(std::ranges::all_of(ui->Rows(),
                              [](const auto& row) { return row.label->Color() == White && row.button->Interactable(); }),
          "KARAR 6 kilitte grileşme yok");
    // From the centre this drag comes to about 134 units, of which the check asks for more than
    // 10. The place reached is kept to see that the next page leaves the window there.
    co_await DragWindow({120, -60});
    const Vec2 place = ui->WindowRect->Position();
    Check(place.Length() > 10, Format("ND.1 sürüklenebilir (→ {0:0}, {1:0})", place.X, place.Y));

    // A new page has to open the lock again, with its own single option in the list.
    co_await Send(Page(1035, 0, 0, {1308}));
    const auto& rows = ui->Rows();
    Check(ui->Open() && !dw->Locked && rows.size() == 1 && rows[0].label->Text() == dw->OptionTexts[0].Source()
              && IsNear(ui->WindowRect->Position(), place, 1),
          "teslim sayfası: kısa metin «" + Short(Reply(), 18) + "», 1 seçenek, liste açıldı, yer korundu");
    co_await Look("normal_teslim", false);
}

Routine ZelkW5DiyalogTest::ClassicLists()
{
    // Above any signed 32-bit number. Written in decimal it begins with 4294, so finding "#4294"
    // in the reply would mean that the number was shown in place of the text.
    constexpr uint32_t serverString = 0xFFFFFFEA;
    // Ten texts, each used twice, to make the list longer than its area.
    co_await Send(Page(1590, 0, 1, {2330, 2336, 2341, 2346, 2351, 1198, 1420, 1872, 1308, 1871,
                                    2330, 2336, 2341, 2346, 2351, 1198, 1420, 1872, 1308, 1871}));
    const auto at = [this](size_t row) { return ui->Rows()[row].rect->Position(); };
    // Y grows upwards, so row 2 has to lie lower than row 0, while rows 0 and 1 share a line with
    // 0 on the left.
    Check(ui->Rows().size() == 20 && at(0).X < at(1).X && std::abs(at(0).Y - at(1).Y) < 0.01f && at(2).Y < at(0).Y - 1,
          "ND.36 dispMode 1: iki sütun, satır sırası 0 sol · 1 sağ · 2 sol (alt satır)");
    Check(Scrolls(ui->ListScroll()), "20 seçenek kendi alanında kayıyor");
    co_await Look("normal_20_iki_sutun");
    Inside(ui->WindowRect, "20 seçenek");

    // The text has to arrive before the page, which refers to it by the same id.
    Inject(Net::DialogStringEvent{.NpcCrid = NpcCrid, .TextId = serverString, .Text = ZelkTexts::Get(1590)});
    co_await Send(Page(serverString, 0, 0, {1198}));
    Check(Reply().find("#4294") == std::string::npos && Base::Utf16Length(Reply()) > 10,
          "ND.32 düz dize sayfası metni görünüyor: «" + Short(Reply(), 18) + "»");
    co_await Send(Page(1315, 0, 0, {1198}));
    // Reads the label's source with its colour tags. Lower case makes the comparison blind to how
    // the tag's hex digits are written.
    const std::string& named = ui->ReplyLabel()->Text();
    Check(Base::ToLower(named).find("<color=#faf3a0>") != named.npos && named.find("&name") == named.npos,
          "ND.21 «&name» açık sarı oyuncu adı: «" + named + "»");
    co_await Look("normal_ad", false);
}

// ---- large figures

Routine ZelkW5DiyalogTest::WideFigures()
{
    // Kept before the look is changed for the first time, to be given back at the end.
    const Person self{npc->excelId, npc->artModelId, npc->displayName, npc->hasModel};
    const auto* const catalog = Game::ZelkNpcCatalog::Instance();
    std::vector<Person> cases;
    // If one of the two has no bust, that is a failure, but the other cases still run.
    for (const uint32_t id : {30052, 30055}) {
        if (Who(id).HasBust)
            cases.push_back(Who(id));
        else
            Fail(Format("büyük figür vakası {0} yok (tablo / katalog)", id));
    }
    Person tallest;
    // An empty person has height 0, so the first one with a real height takes the lead. Of equals
    // the earlier stays.
    const auto height = [catalog](const Person& person) { return person ? catalog->Find(person.Art)->height : 0; };
    for (const Person& person : people)
        if (person.HasBust && person.Id != 30052 && height(person) > height(tallest))
            tallest = person;
    if (tallest)
        cases.push_back(tallest);
    for (int32_t i = 0; i < std::ssize(cases); i++)
        co_await WideFigure(cases[size_t(i)], i);
    As(self, self.HasBust);
}

Routine ZelkW5DiyalogTest::WideFigure(Person person, int32_t number)
{
    constexpr float listLeft = 179;    // of the choices, in the figure's units
    As(person, true);
    co_await Send(Page(1039, 0, 0, {64385, 64585, 1872, 1308, 1871, 2330, 2336, 1198}), 10);
    // A person without an entry of its own is drawn with the default values, which the tag then
    // shows.
    const ZelkW5NpcViewer::Adjust adjust = ZelkW5NpcViewer::TryAdjust(person.Id).value_or(ZelkW5NpcViewer::Adjust());
    const auto* const entry = Game::ZelkNpcCatalog::Instance()->Find(person.Art);
    const std::string tag =
        Format("{0} «{1}» (model {2} {3}, yükseklik {4:0.00}, ölçek {5:0.00} kayma {6:0.00}/{7:0.00} dönüş {8:0.00})", person.Id,
               person.Name, person.Art, entry->figure, entry->height, adjust.Scale, adjust.MoveX, adjust.MoveY, adjust.Rotate);
    const std::optional<Rect> extent = ui->Viewer->DrawnExtent();
    Check(ui->Open() && ui->Viewer->Shown() && extent, tag + ": büst çiziliyor, figür " + Text(extent) + " (sohbet px)");
    // Proves that this case is worth testing: unless the figure reaches past 179 without the clip,
    // BustClear would pass for lack of anything to cut off.
    if (person.Id == 30052)
        Check(extent && extent->Right() > listLeft,
              Format("{0}: kırpımsız figür seçenek alanına uzanıyor (x {1:0} > {2:0}) — vaka gerçekten geniş", person.Id,
                     extent ? extent->Right() : 0, listLeft));
    BustClear(tag);

    const auto& rows = ui->Rows();
    std::string why;
    const bool areApart = RowsOk(why);
    // An empty list gives 0 here and fails the check below, without indexing the rows.
    const auto lines = rows.empty() ? 0 : rows[0].label->Layout().Lines.size();
    const float firstRow = rows.empty() ? 0 : rows[0].rect->Height();
    Check(areApart && rows.size() == 8 && lines >= 2 && firstRow > 19,
          Format("{0}: uzun yanıt sarılıyor ({1} satır, {2:0} px), satırlar üst üste değil{3}", tag, lines, firstRow, why));
    const Label& reply = *ui->ReplyLabel();
    // The text box must be as tall as the text needs at its width, give or take 1.5, and the
    // overflow is left to the scroll area. Otherwise the last lines would be cut off where
    // scrolling cannot reach them.
    const float wanted = reply.PreferredHeight(reply.Box().Width());
    Check(wanted <= reply.Box().Height() + 1.5f && Scrolls(ui->ReplyScroll()),
          Format("{0}: NPC metni kutusu metni tutuyor ({1:0} ≥ {2:0}) ve kayıyor", tag, reply.Box().Height(), wanted));
    co_await Look(Format("normal_buyuk_figur_{0}", number));

    const auto& list = ui->ListScroll();
    // Taken before the list is moved. Position 0 is the bottom, where the first row has to lie
    // above the upper edge of the view, and 1 puts the list back at the top.
    const bool scrolls = Scrolls(list);
    list->SetVerticalPosition(0);
    co_await Frames(1);
    Check(scrolls && LastRowInView(list, rows)
              && Judges::ScreenRect(rows[0].rect).Y > Judges::ScreenRect(list->Viewport()).Top() - 1,
          Format("{0}: seçenek listesi kayıyor ({1:0} > {2:0}), en alta inince son satır görünümde, ilk satır yukarıda", tag,
                 list->Content()->Height(), list->Viewport()->Height()));
    co_await Look(Format("normal_buyuk_figur_{0}_kaydirildi", number));
    list->SetVerticalPosition(1);
    // Comes last, because it closes the conversation and opens it again with other pages.
    if (person.Id == 30055 && extent)
        co_await FigureStays(*extent, tag);
}

Routine ZelkW5DiyalogTest::FigureStays(Rect first, std::string tag)
{
    // Lets the figure move a little between pictures: for a first width of 300 it needs more than
    // 240, and its centre may shift by less than 20 sideways. A larger figure passes.
    const auto isSame = [first](const std::optional<Rect>& now) {
        return now && now->Width > 0.8f * first.Width && now->Height > 0.8f * first.Height
               && std::abs(now->Center().X - first.Center().X) < 20;
    };
    co_await End();
    co_await Send(Page(1039, 0, 0, {1198}), 10);
    const auto reopened = ui->Viewer->DrawnExtent();
    // Put in directly and given just two frames, to see that the bust does not vanish when the
    // next page follows at once.
    Inject(Page(1039, 0, 0, {1198}));
    co_await Frames(2);
    const auto next = ui->Viewer->DrawnExtent();
    Check(ui->Open() && ui->Viewer->Shown() && isSame(reopened) && isSame(next),
          tag + ": kapanıp yeniden açılınca ve hemen gelen sonraki sayfada büst yerinde (" + Text(reopened) + " / " + Text(next)
              + ", ilk " + Text(first) + ")");
}

/// However large the figure is, it covers no text.
void ZelkW5DiyalogTest::BustClear(const std::string& tag)
{
    constexpr float slack = 0.5f;
    const auto& clip = ui->Viewer->ClipRect;
    if (!clip)
        return Fail(tag + ": büst kırpımı yok");
    // The clip's area stands for the figure, as nothing may be drawn outside it. The test of the
    // mask further down is what makes this hold.
    const Rect figure = Judges::ScreenRect(clip);
    const Ref<Box> reply = ui->ReplyScroll()->MyNode().Parent() ? Box::Of(*ui->ReplyScroll()->MyNode().Parent()) : nullptr;
    const Ref<Box> list = ui->ListScroll()->MyNode().Parent() ? Box::Of(*ui->ListScroll()->MyNode().Parent()) : nullptr;
    std::vector<std::string> faults;
    // A box that cannot be found counts as a fault too, so a changed layout does not pass
    // unnoticed.
    const auto expectClear = [&](const Ref<Box>& box, const std::string& name) {
        if (!box || !Judges::AreClear(figure, Judges::ScreenRect(box), slack))
            faults.push_back(name);
    };
    expectClear(reply, "NPC metni kutusu");
    expectClear(list, "seçenek kutusu");
    for (size_t i = 0; i < ui->Rows().size(); i++)
        expectClear(ui->Rows()[i].rect, Format("satır {0}", i));
    // Later siblings are drawn over earlier ones, so the clip has to come before both text boxes
    // to lie under the writing.
    const int order = clip->MyNode().SiblingIndex();
    if (reply && list && (order > reply->MyNode().SiblingIndex() || order > list->MyNode().SiblingIndex()))
        faults.push_back("büst metin kutularının önünde");
    // The image must be a direct child of the clip and the mask switched on, or the figure could
    // spread beyond the area measured above.
    const auto mask = clip->Find<Engine::Ui::RectMask>();
    if (!mask || !mask->Enabled() || ui->Viewer->Image->MyNode().Parent() != &clip->MyNode())
        faults.push_back("kırpım (RectMask) yok");
    Check(faults.empty(), Format("{0}: büstün ekrandaki alanı {1} metin / seçenek / satırlarla kesişmiyor, yazıların altında",
                                 tag, Judges::Text(figure))
                              + Judges::Named(faults));
}

}
