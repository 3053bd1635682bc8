/*
 * Feeds the link with the events a server would send around the choice of a village, and checks
 * when the window opens and closes, how it looks and what its clicks send. Play enters the choice
 * scene, feeds the population counts and then the player's own object, runs Look and Choose, and
 * finally leaves, returns and leaves for good. The window's state carries over from part to part:
 * Look judges the counts fed by Play, and the return to the scene relies on the last counts fed by
 * Choose. The closing events put the link back in the world for the steps that follow.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Login/ZelkW5LoginUi.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Rect;
using Game::ZelkScreenMsgs;
using UI::ZelkMsgBallUi;
using UI::ZelkW5VillageUi;
using UI::ZelkUiText::T;

namespace {

/// A new character chooses its village in a scene of its own. Only the modules hear of the scenes: no map is loaded.
class Villages final : public TezgahStep {
    static constexpr uint8_t ChoiceScene = 95;
    Engine::Ref<ZelkW5VillageUi> ui = ZelkW5VillageUi::Instance;

    Routine Room(int32_t scene)
    {
        Net::EnterRoomEvent event;
        event.Info.Scene = SceneId::Create(uint8_t(scene), 0);
        link->Feed(event);
        co_await Frames(3);
    }
    // Each count goes in as four raw bytes in the machine's own order. The other parameters are
    // None, so only the length of the data tells how many villages there are: four counts make 16
    // bytes, two make 8.
    Routine Counts(std::vector<int32_t> counts)
    {
        std::string data;
        for (const int32_t count : counts)
            data.append(reinterpret_cast<const char*>(&count), sizeof count);
        link->Feed(Net::RawGameEvent{
            .Msg = {.Cmd = FmiCmd::FMI_STOC_BIRTHSCENE_PLAYER_NUM, .Para1 = None, .Para2 = None, .Para3 = None, .Data = data}});
        co_await Frames(3);
    }
    // The event gets its own copy of the known start data, or a default one if the link has none.
    // Play expects a requery to leave InWorld false and a plain event to set it.
    Routine Self(bool requery)
    {
        link->Feed(Net::SelfObjectEvent{
            .Crid = link->SelfCrid,
            .Init = std::make_shared<Net::SoldierInitData>(link->SelfInit ? *link->SelfInit : Net::SoldierInitData()),
            .Requery = requery});
        co_await Frames(2);
    }
    // Doubled braces print as single ones, so village 2 looks for a note that starts with "{2, 1,
    // " and ends with "4779 köy 2". Villages count from 0 here, though the messages name them from
    // 1.
    int32_t Chosen(int32_t village) const { return Noted(Format("{{{0}, 1, {1}}} 4779 köy {0}", village, None)); }
    std::string StatusOf(int32_t kind) const { return T(Format("W5.KOY.DURUM.{0}", kind)); }

    Routine Play() override
    {
        Check(ui && modules->ScreenMsgs, "W5 köy seçimi penceresi (NewbieSceneSelect) + ZelkScreenMsgs");
        if (!ui)
            co_return;
        // Read before the first Room call changes link->Scene. At least 1, so there is a scene
        // other than 0 to go back to.
        const int32_t home = std::max(link->Scene, 1);
        // The scene is captured by value now; by the time the undo runs, link->Scene has long been
        // changed.
        undo.Later([this, scene = link->Scene] {
            ui->Hide();
            link->Scene = scene;
        });
        // Set by hand, so that the events below meet a player who hasn't yet entered the world.
        link->InWorld = false;
        Check(!ui->Open(), "13251 gelmeden kapalı");
        co_await Room(ChoiceScene);
        Check(!link->InWorld && link->Scene == ChoiceScene && !ui->Open(), "EnterRoom(95): dünyada değil, pencere kapalı");
        // Chosen so that each village gets a different status; -1 is the odd case that Look tests
        // for both status and recommendation.
        co_await Counts({150, 50, 250, -1});
        Check(ui->Open() && !link->InWorld, "13251 InWorld false iken gelir → pencere açık kalır");
        co_await Self(/*requery*/ true);
        Check(ui->Open() && !link->InWorld, "kendi nesnesi (yeniden sorgu) → hâlâ açık");
        co_await Self(false);
        Check(ui->Open() && link->InWorld, "18106 sonrası dünyada → pencere açık");
        co_await Look();
        co_await Choose();

        co_await Room(home);
        Check(!ui->Open(), "sahne değişti (EnterRoom) → pencere kapandı");
        // No counts are fed on this return. If the window opens, it does so from the last ones
        // received, the {10, 20, 30, 40} at the end of Choose.
        co_await Room(ChoiceScene);
        Check(ui->Open(), "sahne 95'e dönüş, yeni 13251 yok → son nüfuslar yeniden oynatıldı, pencere açık");
        co_await Shot("koy_yeniden");
        co_await Room(home);
        // Entering the room alone isn't the end of the way back: the player's own object is what
        // sets InWorld again.
        co_await Self(false);
        Check(!ui->Open(), "çıkış sahnesi → kapalı");
        constexpr double fading = 3;
        co_await Await([this] { return !IsLoading(); }, fading);
        // The loading state is tested once more after the wait, so a loading screen that stays up
        // is reported and not taken for gone.
        Check(client->MapLoaded && !IsLoading(),
              "köy adımı sonrası harita yüklü, yükleme ekranı kapalı (sonraki adımların ekranları)");
    }

    Routine Look()
    {
        Step(Format("  NumBirthScenes {0}", ZelkScreenMsgs::NumBirthScenes()));
        Check(client->ui->IsOverUi({5, 5}) && client->ui->IsOverUi({960, 540}),
              "siyah perde dünya tıklamasını yutar (Panels / HitPanels)");
        Check(Settings::ZelkKeyBindings::Typing(), "açıkken klavye kısayolları kapalı (KeyBindings.Blocked)");
        const Engine::Node& host = ui->WindowRect()->Parent()->Parent()->Parent()->MyNode();
        const size_t all = host.Parent()->ChildCount();
        // Accepts the last or last but one sibling: of 10 children, index 8 or 9. Adding 2 on the
        // left avoids subtracting from the unsigned count, which would wrap for fewer than two.
        Check(size_t(host.SiblingIndex()) + 2 >= all, Format("perde en üstte (kardeş {0} / {1})", host.SiblingIndex(), all));
        Check(ui->Open(), "13251 → pencere açık");
        const Rect window = Judges::ScreenRect(ui->WindowRect());
        Check(ui->WindowRect()->Size() == ZelkW5VillageUi::Size() && ZelkW5VillageUi::Size().X == 834,
              Format("W5 boyu {0} × {1} (harita 814 + iç boşluk)", ui->WindowRect()->Width(), ui->WindowRect()->Height()));
        Check(
            std::abs(window.Center().X - float(width) / 2) < 2 && std::abs(window.Center().Y - float(height) / 2) < 2,
            Format("ortada: {0:0},{1:0}-{2:0},{3:0} / {4}×{5}", window.X, window.Y, window.Right(), window.Top(), width, height));
        // Two levels above the window; the host judged above is this node's parent. Half a pixel
        // of slack at each edge allows for rounding when the screen is scaled.
        const auto curtain = ui->WindowRect()->Parent()->Parent();
        const auto black = curtain->Find<Engine::Ui::Image>();
        const Rect covered = Judges::ScreenRect(curtain);
        Check(black && black->Color() == Engine::Color{0, 0, 0, 1} && black->PointerTarget && covered.X <= 0.5f
                  && covered.Y <= 0.5f && covered.Right() >= float(width) - 0.5f && covered.Top() >= float(height) - 0.5f,
              "bütün ekran siyah, fare başka pencereye geçmez");
        CheckArt();

        // The block reads four villages by index and compares them with the four counts fed, so it
        // needs at least four.
        if (ZelkScreenMsgs::NumBirthScenes() > 3) {
            const std::vector kinds{ui->StatusKind(0), ui->StatusKind(1), ui->StatusKind(2), ui->StatusKind(3)};
            Check(kinds == std::vector{2, 1, 3, 4}, "durum resmi: 150 → 2, 50 → 1, 250 → 3, −1 → 4");
            std::vector<std::string> texts;
            bool right = true;
            for (int32_t i = 0; i < 4; i++) {
                // Compares each label with the text of the kind just read, so a right kind with a
                // wrong label is caught too.
                texts.push_back(ui->StatusText(i));
                right = right && texts.back() == StatusOf(kinds[size_t(i)]);
            }
            Check(right, "durum yazıları resimden (W5 font): " + List(texts, " / "));
            // The smallest count wins, and -1 is smaller than 50. That makes index 3, the fourth
            // village, the recommended one.
            Check(ui->Recommended == 3 && ui->RecommendShown(3) && !ui->RecommendShown(1) && ui->LineHighlighted(3)
                      && !ui->LineHighlighted(1),
                  "öneri: en az nüfus (−1 de en az sayılır) → köy 4 vurgulu + «Tavsiye»");
        }
        Check(!ui->BackShown(), "GERİ düğmesi gizli (SetRenderState(FALSE))");
        constexpr double fading = 2;
        co_await Await([this] { return !IsLoading(); }, fading);
        Check(!IsLoading(), "köy penceresi açıkken yükleme ekranı yok (yükleme penceresi odur: SetLoadingWindow, :104)");
        co_await Shot("koy");
    }

    bool IsLoading() const
    {
        // Without a login node, or without the W5 window on it, nothing can be loading, so the
        // answer is false.
        const auto login = client->ui->Login ? client->ui->Login->MyNode().Find<UI::ZelkW5LoginUi>() : nullptr;
        return login && login->LoadingShown();
    }

    Engine::Ref<Engine::Ui::Label> LabelOf(std::string_view part) const
    {
        const auto box = ui->Part(part);
        return box ? box->MyNode().FindBelow<Engine::Ui::Label>(true) : nullptr;
    }
    // A missing part or label reads as an empty string, so comparing it with an expected text
    // fails without touching a null pointer.
    std::string TextOf(std::string_view part) const
    {
        const auto label = LabelOf(part);
        return label ? label->ShownText() : "";
    }

    void CheckArt()
    {
        const auto titleFont = UI::ZelkW5Skin::TitleFont();    // which dresses both
        const auto& window = ui->WindowRect()->MyNode();
        const auto title = window.FindDeep("Baslik");
        const auto word = title ? title->FindBelow<Engine::Ui::Label>() : nullptr;
        Check(window.FindDeep("PIC_BG_W5") && word && word->ShownText() == T("W5.KOY.BASLIK") && word->Style().Font == titleFont,
              "başlık resimdeki gibi (W5 gövde fontu, büyük harfe zorlanmadan): «" + (word ? word->ShownText() : "") + "»");
        // The sprite is asked for only if the part exists. The report below again guards against
        // null, because its arguments are evaluated even when the check fails.
        const auto map = ui->Part("PIC_BG");
        const auto painted = map ? map->Find<Engine::Ui::Image>()->Sprite() : nullptr;
        Check(painted && map->Size() == Engine::Vec2{814, 347} && ZelkW5VillageUi::MapArt == "koy_harita_v2",
              Format("yeni köy haritası koy_harita_v2 814×347 alanda ({0}, doku {1})", ZelkW5VillageUi::MapArt,
                     painted ? Format("{0}×{1}", painted->Size().X, painted->Size().Y) : ""));
        const auto line = ui->Part("BN_Line1");
        Check(line && line->Size() == Engine::Vec2{94, 278} && line->Find<Engine::Ui::Image>()->Sprite(),
              "parşömen hat çizimi doğal boyda (94×278)");
        std::vector<std::string> numbers;
        bool inTitleFont = true;
        for (int32_t i = 1; i <= 4; i++) {
            // A missing label adds an empty string and clears inTitleFont, so the list keeps four
            // entries and shows which number is absent.
            const auto number = LabelOf(Format("PIC_Line{0}", i));
            numbers.push_back(number ? number->ShownText() : "");
            inTitleFont = inTitleFont && number && number->Style().Font == titleFont;
        }

        Check(numbers == std::vector<std::string>{"I", "II", "III", "IV"} && inTitleFont,
              "hat numaraları " + List(numbers, " / ") + ", W5 başlık fontu");
        Check(TextOf("Recommend1") == "TAVSİYE", "öneri damgası W5 yazı: «" + TextOf("Recommend1") + "»");
        Check(TextOf("Lable_Ad") == Tx(44738) && !Tx(44738).empty() && TextOf("Lable_Hikaye").starts_with("Yıllarca süren barış"),
              "«" + TextOf("Lable_Ad") + "» (TxtRes 44738) + hikâye satırları W5 fontunda");
        // Puts the raw id in place of the name, as if the texts hadn't been loaded when it was
        // set. Show must then read the name again; the search for raw ids below would find it
        // otherwise.
        ui->Part("Lable_Ad")->MyNode().FindBelow<Engine::Ui::Label>()->SetText("#44738");
        ui->Show();
        Check(ui->PlaceNameShown() == Tx(44738),
              "TxtRes sonradan yüklenince Show adı yeniden okur (ham «#44738» kalmaz): «" + ui->PlaceNameShown() + "»");
        const std::vector<std::string> raw = RawIds(window);
        Check(raw.empty(), "köy seçimi: ham #kimlik kalmadı" + (raw.empty() ? "" : ": " + List(raw, " | ")));
        const auto back = ui->Part("BN_Back");
        const auto button = back ? back->Find<UI::ZelkW5Button>() : nullptr;
        Check(button && !back->Active() && Upper(button->label->ShownText()) == "GERİ", "BN_Back: gizli W5 Ghost düğme «GERİ»");
        const auto foreign = Judges::ForeignFonts(window);
        Check(foreign.empty(), "pikselli / eski font yok (yalnız W5 gövde ve başlık fontu)" + Judges::Named(foreign));
    }

    Routine Choose()
    {
        // One mark covers three clicks. Each goes to a different village, so their requests can be
        // counted apart.
        Mark();
        ui->ClickPart("BN_Line", 1);
        ui->ClickPart("Status", 2);
        ui->ClickPart("PIC_Line", 0);
        co_await Frames(1);
        Check(Chosen(1) == 1 && Chosen(2) == 1 && Chosen(0) == 1 && ui->Open(),
              "hat düğmesi / durum / hat resmi → 4779 {köy, 1, −1}; pencere açık kalır");
        // Lays a message box over the window. Escape must count as used, yet close neither of the
        // two.
        ZelkMsgBallUi::Ask("deneme", [] {}, "koy", "0:KOY");
        Check(UI::ZelkW5EscOrder::PressForTest() && ui->Open() && ZelkMsgBallUi::ModalOpen(),
              "ESC hiçbir şey yapmaz: pencere açık, üstteki kutu da açık");
        CloseNotices();

        // Two counts for four drawn villages: 300 gives status 3 and 120 gives 2, while the two
        // without a count fall to 4. The smaller count moves the recommendation to index 1, and
        // the marks on index 3 from the earlier counts must go.
        co_await Counts({300, 120});
        Check(ui->StatusKind(0) == 3 && ui->StatusKind(1) == 2 && ui->StatusKind(2) == 4 && ui->StatusKind(3) == 4,
              "2 köy: 3 / 2, kalanlar 4");
        Check(ui->LineActive(0) && ui->LineActive(1) && !ui->LineActive(2) && !ui->LineActive(3),
              "liste dışındaki hat düğmeleri etkisiz");
        Check(ui->Recommended == 1 && ui->RecommendShown(1) && !ui->RecommendShown(0) && ui->LineHighlighted(1)
                  && !ui->LineHighlighted(0),
              "öneri köy 2");
        Check(!ui->RecommendShown(3) && !ui->LineHighlighted(3), "eski «Tavsiye» ve vurgusu kalktı: yalnız bir öneri var");
        Mark();
        ui->ClickPart("BN_Line", 3);
        co_await Frames(1);
        Check(Chosen(3) == 0, "etkisiz hat düğmesi → gönderim yok");
        // No new mark is set, so the total of one below also covers the click on the disabled line
        // button, which must have added nothing.
        ui->ClickPart("Status", 3);
        co_await Frames(1);
        Check(Chosen(3) == 1, "etkisiz köyün durum yazısı yine 4779 gönderir");
        // Four counts again must enable the buttons that the shorter list disabled. They also
        // remain the last counts received, which Play relies on when it returns to the scene.
        co_await Counts({10, 20, 30, 40});
        Check(ui->LineActive(2) && ui->LineActive(3), "sunucu köyü yeniden sayınca hat düğmesi de açılır");
        co_await Shot("koy_iki");
    }
};

const TezgahStep::Entry<Villages> villages(13, "koy");

}

}
