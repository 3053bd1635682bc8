/*
 * Checks how the collection screens react to server messages that are injected instead of
 * received: the frames and badges tabs, unlock notices, rings and frames in the world, and a
 * refused request. Look and Unlock feed in messages, and Wear combines a click with its answer.
 * State carries over between the routines: FramesTab ends with the season frame worn, BadgesTab
 * adds the battle badge to it, and World expects that frame on the own ring. Checks follow a short
 * pause, so that the UI can redraw from the injected data.
 */
#include "SelfTests/Season/ZelkW5J67Test.h"
#include "Engine/Render/LineRenderer.h"
#include "Features/Character/ZelkTitles.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Season/TalvorMessages.h"
#include "Protocol/Game/Season/TalvorProfileMessages.h"
#include "Protocol/Game/World/TitleMessages.h"
#include "SelfTests/Hands.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/ZelkNameplateRing.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Collections::OtherCrid;
using Collections::SelfCrid;
using Engine::Routine;
using Engine::Seconds;
namespace KolTexts = UI::TalvorCollectionTexts;

namespace {

constexpr uint16_t Moon = 2, Ruvi = 3, SeasonFrame = 5;                           // frames
constexpr uint16_t BattleBadge = 1, ArenaBadge = 2, PveBadge = 4, OldHero = 8;    // badges

}

// Clicks, gives the request a frame to go out, then supplies both the answer and the look message
// that would follow it. owned is a reference held across suspensions, so await the call in the
// same expression that builds the argument; a temporary would be gone if the routine were resumed
// later.
Routine ZelkW5J67Test::Wear(const Owned& owned)
{
    _panel->ClickEquipForTest();
    co_await Frames(1);
    Answer(owned);
    Look(SelfCrid, owned.Frame, owned.Badge);
    co_await Frames(2);
}

void ZelkW5J67Test::Look(uint32_t crid, uint16_t frame, uint16_t badge) const
{
    _module->Inject(TalvorProfileMessages::Look(crid, frame, badge, false));
}

// Goes in as a raw game event rather than through _module, since the title list has to take it up
// as well: FramesTab checks both the list and the module's reload after it.
void ZelkW5J67Test::Unlock(uint16_t title) const { Inject(Net::RawGameEvent{.Msg = TitleMessages::Added(0, {title, 0, 0, -1})}); }

Routine ZelkW5J67Test::FramesTab()
{
    const auto& hud = _ui->PlayerFrame;
    _panel->ShowSub(_panel->TabFrames);
    co_await Frames(2);
    std::vector<uint16_t> ids;
    for (const auto& cell : _panel->Cells())
        ids.push_back(cell.Id);
    // Compared as a sequence, so the order of the cells matters as well as the absence of frame 4.
    Check(ids == std::vector<uint16_t>{1, 2, 3, 5}, "çerçeveler 1 / 2 / 3 / 5 (PLAT 4 gizli): " + List(ids, ","));
    const auto state = [this](uint16_t id) { return _panel->CellOf(id) ? _panel->CellOf(id)->StateText() : ""; };
    Check(state(1) == UI::TalvorCollectionTexts::T("ST_WORN") && state(Moon) == UI::TalvorCollectionTexts::T("ST_OWNED")
              && state(Ruvi) == UI::TalvorCollectionTexts::T("SRC_COLLECTION", 10)
              && state(SeasonFrame) == UI::TalvorCollectionTexts::T("SRC_SEASON", 1),
          "durumlar: «" + state(1) + "» «" + state(Moon) + "» «" + state(Ruvi) + "» «" + state(SeasonFrame) + "»");
    Check(_panel->CellOf(SeasonFrame)->Frame->Animated(), "Sezon 1 çerçevesi hücrede hareketli");
    _panel->SelectFrame(Moon);
    co_await Frames(2);
    Check(_panel->EquipOn() && SeasonStage::Reads(_panel->PreviewName(), UI::TalvorCollectionTexts::T("FRAME_CERCEVE_2_AY"))
              && _panel->PreviewFrame->FrameId == Moon
              && _panel->PreviewBonus() == UI::TalvorCollectionTexts::T("BONUS_COSMETIC"),
          "Ay Çerçevesi önizleme, «Tak» etkin");
    const int32_t before = Sent(TalvorCollectionOp::Select);
    _panel->ClickEquipForTest();
    _panel->ClickEquipForTest();
    // A badge is selected while the frame request is still unanswered; the last message sent must
    // still be the one for frame 2.
    _panel->SelectBadge(BattleBadge);
    co_await Frames(2);
    // The explicit length 3 keeps the trailing zero byte; built from the literal alone, the string
    // would stop after two bytes.
    Check(Sent(TalvorCollectionOp::Select) == before + 1 && _module->Sent.back().Data == std::string("\x01\x02\0", 3),
          "iki tık → tek 19914 {2} çerçeve 2");
    Check(SeasonStage::Reads(_panel->EquipText(), UI::TalvorCollectionTexts::T("WAIT")) && !_panel->EquipOn(), "«BEKLE…»");
    CheckTexts("05");
    co_await Shot("05_cerceveler");
    // Same steps as Wear, written out because the waiting state between click and answer is
    // checked above.
    Answer({.Frame = Moon});
    Look(SelfCrid, Moon, 0);
    co_await Frames(2);
    Check(_panel->ResultText() == UI::TalvorCollectionTexts::T("RES_OK_FRAME")
              && state(Moon) == UI::TalvorCollectionTexts::T("ST_WORN") && _panel->UnequipShown(),
          "«" + _panel->ResultText() + "», Ay takılı");
    Check(hud->FrameShown() && hud->FrameId == Moon && !hud->Animated(), "HUD portresi: Ay Çerçevesi (düz)");
    CheckTexts("06");
    co_await Shot("06_cerceve_takildi");

    const size_t banded = _ui->Banded.size();
    Unlock(2012);
    co_await Seconds(0.5);
    Check(_titles->Has(2012) && _module->Loading(), "13543 {3} 2012 → orijinal unvan listesinde, katalog yeniden soruldu");
    // Late makes frames 3 and 5 available in this answer, so the title and the frames unlock in
    // one reload.
    Answer({.Frame = Moon, .Late = true});
    co_await Seconds(0.3);
    Check(SeasonStage::Has(_ui->Shown, UI::TalvorCollectionTexts::T("N_TITLE", "Büyük Koleksiyoncu"))
              && SeasonStage::Has(_ui->Shown, UI::TalvorCollectionTexts::T("N_FRAME", KolTexts::FrameName(Ruvi)))
              && _ui->Banded.size() == banded,
          "koleksiyon 10 → 2012 + Ruvi + Sezon 1: sohbette; pencere açık ve unvanla birlikte → ② bant yok");
    _panel->SelectFrame(SeasonFrame);
    co_await Frames(2);
    Check(_panel->EquipOn() && _panel->PreviewKind() == UI::TalvorCollectionTexts::T("KIND_FRAME_ANIM")
              && _panel->PreviewFrame->Animated(),
          "Sezon 1 açık: «" + _panel->PreviewKind() + "», önizleme hareketli");
    co_await Wear({.Frame = SeasonFrame, .Late = true});
    Check(hud->FrameId == SeasonFrame && hud->Animated(), "HUD portresi: hareketli Sezon 1 çerçevesi");
    CheckTexts("07");
    co_await Shot("07_animasyonlu");
}

Routine ZelkW5J67Test::BadgesTab()
{
    const auto state = [this](uint16_t id) { return _panel->CellOf(id) ? _panel->CellOf(id)->StateText() : ""; };
    _panel->ShowSub(_panel->TabBadges);
    co_await Frames(2);
    Check(_panel->Cells().size() == 9 && !_panel->CellOf(10),
          Format("rozetler 9 (PLAT rozeti gizli) ({0})", _panel->Cells().size()));
    Check(state(BattleBadge) == UI::TalvorCollectionTexts::T("ST_OWNED")
              && state(PveBadge) == UI::TalvorCollectionTexts::T("ST_OWNED")
              && state(OldHero) == UI::TalvorCollectionTexts::T("SRC_SHORT_TITLE", KolTexts::TitleName(180))
              && state(ArenaBadge)
                     == UI::TalvorCollectionTexts::T("SRC_SHORT_CATEGORY", UI::TalvorCollectionTexts::T("CAT_ARENA")),
          "«" + state(OldHero) + "» / «" + state(ArenaBadge) + "»");
    _panel->SelectBadge(BattleBadge);
    co_await Frames(1);
    // Frame is passed along with the badge because Wear sends both in one look; left out, the look
    // would carry the default frame value instead of 5.
    co_await Wear({.Frame = SeasonFrame, .Badge = BattleBadge, .Late = true});
    Check(_panel->ResultText() == UI::TalvorCollectionTexts::T("RES_OK_BADGE") && _ui->PlayerFrame->BadgeShown()
              && _ui->PlayerFrame->BadgeId == BattleBadge,
          "«" + _panel->ResultText() + "», HUD köşesinde Savaş Alanı rozeti");
    CheckTexts("08");
    co_await Shot("08_rozetler");
    _panel->SelectBadge(OldHero);
    // At 0 the grid shows its last row, where badges 8 and 9 are; it is set to 1 before the window
    // closes.
    _panel->ScrollGrid(0);
    co_await Frames(3);
    Check(_panel->CellOf(9) && _panel->CellOf(9)->NameText() == UI::TalvorCollectionTexts::T("BADGE_BETA_KAHRAMANI")
              && _panel->CellOf(OldHero)->NameText() == UI::TalvorCollectionTexts::T("BADGE_ESKI_KAHRAMAN"),
          "ızgaranın son satırı: Eski Kahraman / Beta Kahramanı");
    CheckTexts("08b");
    co_await Shot("08b_rozet_sonu");
    _panel->ScrollGrid(1);
    co_await Close();
}

Routine ZelkW5J67Test::Unlocks()
{
    const int32_t before = Sent(TalvorCollectionOp::Catalog);
    const size_t banded = _ui->Banded.size();
    // Works on a copy that gathers flags: the second answer has Beta and Special set, so the Beta
    // badge stays owned and Special is the one new unlock.
    Owned owned = _owned;
    Unlock(2013);
    co_await Seconds(0.6);
    // Counted before an answer is given, so exactly one reload per title message is proved: 5
    // requests before must be 6 now.
    Check(Sent(TalvorCollectionOp::Catalog) == before + 1, "13543 {3} (2013) → katalog bir kez yeniden soruldu");
    owned.Beta = true;
    Answer(owned);
    co_await Seconds(1);
    const std::string title = UI::TalvorCollectionTexts::T("N_TITLE", KolTexts::TitleName(2013)),
                      badge = UI::TalvorCollectionTexts::T("N_BADGE", UI::TalvorCollectionTexts::T("BADGE_BETA_KAHRAMANI"));
    Check(SeasonStage::Has(_ui->Shown, title) && SeasonStage::Has(_ui->Shown, badge),
          "«" + title + "» + «" + badge + "» sohbette");
    Check(_ui->Banded.size() == banded && !UI::ZelkW5PublicBand::Instance->Activity.Shown(),
          "unvanla birlikte açılan rozet ② banda gitmez");
    // Title and badge make two unseen entries, hence more than 1; after the next badge the count
    // has to exceed 2.
    Check(_ui->MenuDot && _ui->MenuDot->Shown() && _ui->MenuDot->Count > 1, "HUD «C» düğmesinde nokta");
    keepFloating = true;
    co_await Shot("09_bildirim");
    // Lets the quiet period after a title run out. A badge arriving inside it is taken as part of
    // the title's unlock and gets no banner, which would break the next check.
    co_await Seconds(UI::ZelkW5TalvorCollectionUi::TitleQuiet + 0.3f);
    UI::ZelkMsgBallUi::ClearFloating();
    owned.Special = true;
    // No title message comes with this badge, so nothing triggers a reload and the request is made
    // by hand before the answer.
    _module->RequestInfo();
    Answer(owned);
    co_await Seconds(1);
    Check(_ui->Banded.size() == banded + 1
              && _ui->Banded.back() == UI::TalvorCollectionTexts::T("N_BADGE", UI::TalvorCollectionTexts::T("BADGE_OZEL"))
              && UI::ZelkW5PublicBand::Instance->Activity.Shown(),
          "tek başına açılan rozet → sohbet + ② bant");
    co_await Shot("09b_rozet_bildirimi");
    keepFloating = false;
    co_await Open();
    _win->Tabs->Select(_win->TabTitle);
    co_await Frames(2);
    Check(_win->CollectionDot && _win->CollectionDot->Shown() && _win->CollectionDot->Count > 2,
          "UNVAN sekmesindeyken KOLEKSİYON sekmesinde nokta");
    Check(_win->TitleRows(0) > 1 && !_win->TitleRowText(0, 1).empty(),
          "UNVAN sekmesi listesi dolu (orijinal yoldan gelen unvanlar)");
    co_await Shot("09c_sekme_noktasi");
    _win->ShowCollection();
    co_await Frames(1);
    Answer(owned);
    co_await Frames(2);
    Check(!_win->CollectionDot->Shown() && !_ui->MenuDot->Shown(), "sekme açılınca sekme ve C noktası söner");
    co_await Close();
}

Routine ZelkW5J67Test::World()
{
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->IdCard = 900672;
    init->PlayerName = "Şükrüye";
    init->Profession = Protocol::Game::Profession(2);
    init->Level = 40;
    // Position and destination are equal, so the player has nowhere to walk. The 2D Y goes into
    // world Z: from (10, 20) the player stands at X 12.6, Z 20.6.
    init->PosX = init->DestX = Here().X + 2.6f;
    init->PosZ = init->DestZ = Here().Y + 0.6f;
    Inject(Net::PlayerObjectEvent{.Crid = OtherCrid, .Init = init});
    co_await Frames(2);
    // The player object goes in first and the look after it, so the look finds an existing player.
    Look(OtherCrid, Ruvi, PveBadge);
    co_await Seconds(0.6);
    Check(_ui->RingOf(SelfCrid) == SeasonFrame && _ui->RingOf(OtherCrid) == Ruvi,
          Format("ad halkaları: kendim {0}, {1} {2}", _ui->RingOf(SelfCrid), init->PlayerName, _ui->RingOf(OtherCrid)));
    const auto ring = _ui->Ring(SelfCrid);
    Check(ring && ring->Line && ring->Line->Material() && ring->Drawn(), "halka çizgisi malzemesiyle çizili");
    CheckHead("10");
    co_await Shot("10_dunya");

    const auto menu = UI::ZelkW5PlayerMenuUi::Instance;
    menu->Select(OtherCrid);
    co_await Seconds(0.4);
    Check(_ui->TargetFrame && _ui->TargetFrame->FrameId == Ruvi && _ui->TargetFrame->BadgeId == PveBadge,
          "oyuncu hedef çerçevesi: Ruvi + PvE rozeti");
    co_await Shot("11_hedef");
    // camp lives until the routine ends, so the override stays in force for the shot and the
    // Deselect below.
    Restores camp;
    camp.Set(UI::ZelkW5TalvorCollectionUi::CampSceneOverride, [] { return true; });
    co_await Seconds(0.6);
    // Ring id 0 means no ring. The target frame object still exists and is hidden, so the test is
    // on FrameShown and not on the pointer.
    Check(_ui->RingOf(OtherCrid) == 0 && _ui->RingOf(SelfCrid) == SeasonFrame && _ui->TargetFrame
              && !_ui->TargetFrame->FrameShown(),
          "kamp sahnesi: başkasının halkası ve hedef çerçevesi gizli, kendi halkam kalır");
    co_await Shot("12_kamp");
    menu->Deselect();
}

Routine ZelkW5J67Test::Refusal()
{
    const Owned owned = _owned;
    co_await Open();
    _win->ShowCollection();
    co_await Frames(1);
    Answer(owned);
    _panel->ShowSub(_panel->TabFrames);
    _panel->SelectFrame(Ruvi);
    co_await Frames(2);
    _panel->ClickEquipForTest();
    co_await Frames(1);
    // The refusal has to carry the id of the request just sent, so it is built after the click and
    // the frame that follows; Sent.back() would otherwise be an older message.
    _module->Inject(TalvorProfileMessages::Bare(TalvorCollectionResult::Busy, _module->Sent.back().Id));
    co_await Frames(2);
    Check(_panel->ResultText() == UI::TalvorCollectionTexts::T("RES_4") && _panel->EquipOn(),
          "sonuç 4: «" + _panel->ResultText() + "», «Tak» yeniden etkin");
    CheckTexts("13");
    co_await Shot("13_ret");
    // A click through Hands on the real button, unlike the ForTest calls above, so the window's
    // own close path runs.
    co_await Hands::Click(*_win->Win->CloseButton);
    co_await Seconds(0.6);
    Check(!_win->Win->IsOpen() && !client->ui->Items->EquipOpen(), "× karakter penceresini kapatır (KOLEKSİYON sekmesindeyken)");
}

}
