/*
 * Plays what a server opens or changes unasked, and checks how the client follows: letters of one,
 * three and eight pages, a player and an NPC that change size, and the forge window. Panels come
 * in through Feed, units and their sizes through Inject. Steps keeps a fixed order, because
 * PlayerGrows picks the place and brings in both units, and OtherShrinks and ComesAgain go on with
 * the NPC in the state the step before left it. Both units are removed again before the forge
 * opens.
 */
#include "Engine/Core/Scene.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Features/Forge/ZelkZtl.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "Game/Units/ZelkPlayerScale.h"
#include "Game/Units/ZelkUnitScaling.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Fights/Questions.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Scenario.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Services/ZelkW5ServerPanels.h"
#include "UI/Social/ZelkW5LetterUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkUnitScale;
using Questions::Wording;
using UI::ZelkW5LetterUi;
namespace Height = Game::ZelkHeaderHeight;

/// What a server opens and changes by itself: letters of several pages, the size of players and others, the forge.
class ZelkW5MektupOlcekTest final : public Scenario {
    Routine Steps() override;
    Routine OnePage();
    Routine ThreePages();
    Routine EightPages();
    Routine PlayerGrows();
    Routine OtherShrinks();
    void StepsDontMatter();
    Routine ComesAgain();
    Routine Forge();

    using Texts = std::vector<uint32_t>;    // the title, then the pages
    Routine Receive(Texts letter);
    Routine Press(std::string_view button)
    {
        // Press is no coroutine itself: the click happens as soon as it is called, and what the
        // caller awaits is the frame after it.
        Letter().Click(button);
        return Frames(1);
    }
    bool Shows(const Texts& letter, size_t page) const;
    Routine SetScale(uint32_t crid, float seconds, float final);
    Routine StandsStill(Engine::Ref<ZelkUnitScale> scale);
    void Meet(float scaling, float seconds = 0, float final = 0);    // the NPC comes into view
    // Takes the instance unchecked; Steps ends early when there is none.
    static ZelkW5LetterUi& Letter() { return *ZelkW5LetterUi::Instance; }
    float PlateHeight(const Engine::Component& unit) const;

    // Both units stay null until PlayerGrows has found them. ComesAgain looks the NPC up anew, as
    // it may be another object after its second arrival.
    Engine::Ref<Game::ZelkAvatar> _player;
    Npc _npc;
    // A spot on the ground, taken from the camera's target: X holds the world's X, Y the world's
    // Z.
    Vec2 _at;
};

namespace {

constexpr uint32_t PlayerId = 970001, NpcId = 970002, NpcKind = 649742;
constexpr int32_t Profession = 9;

const Scenario::Entry<ZelkW5MektupOlcekTest> w5MektupOlcekTest(
    {.Switch = "-zelkW5MektupTest", .Kind = ScenarioKind::Hosted, .MostSeconds = 300, .Host = "-zelkW5Offline"});

// The tolerance is absolute and includes its edge in meaning: with the default, 1.2 and 1.2005 are
// near, 1.2 and 1.202 are not.
bool IsNear(float a, float b, float tolerance = 0.001f) { return std::abs(a - b) <= tolerance; }

}

Routine ZelkW5MektupOlcekTest::Steps()
{
    co_await WaitFor([] { return ZelkW5LetterUi::Instance && Game::ZelkUnitScaling::Instance; }, 10,
                     "mektup penceresi ve ölçek katmanı");
    // The wait can run out, and the steps below use the letter window without asking again.
    if (!ZelkW5LetterUi::Instance || !Game::ZelkUnitScaling::Instance)
        co_return;
    co_await OnePage();
    co_await ThreePages();
    co_await EightPages();
    co_await PlayerGrows();
    co_await OtherShrinks();
    co_await ComesAgain();
    for (const uint32_t crid : {PlayerId, NpcId})
        Inject(Net::ObjRemovedEvent{.Crid = crid});
    co_await Forge();
}

// ---- letters

Routine ZelkW5MektupOlcekTest::Receive(Texts letter)
{
    constexpr uint16_t panel = 154;
    Protocol::Game::ArchiveWriter data;
    // Title first, then the pages, as 32-bit numbers: a title and one page make eight bytes. An
    // empty letter gives empty data, which OnePage uses on purpose.
    for (const uint32_t id : letter)
        data.U32(id);
    Feed(Protocol::Game::FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, panel, 0xFFFF, 0xFFFF, std::string(data.WrittenSpan()));
    co_await Frames(2);
}

// Pages count from 1, which fits the list because index 0 is the title. For a title and three
// pages, page 2 must show the text at index 2, the label "2 / 3" and both arrows. The letter needs
// its title: without one, size() - 1 would wrap around.
bool ZelkW5MektupOlcekTest::Shows(const Texts& letter, size_t page) const
{
    const size_t pages = letter.size() - 1;
    // The window's line breaks become spaces, so that the text can be compared with the wording as
    // a whole.
    const std::string text = Base::Replace(Letter().PageText(), "\n", " ");
    return Letter().Shown() && Letter().TitleText() == Wording(letter[0]) && text == Wording(letter.at(page))
           && Letter().PageLabel() == Format("{0} / {1}", page, pages) && Letter().LeftActive() == (page > 1)
           && Letter().RightActive() == (page < pages);
}

Routine ZelkW5MektupOlcekTest::OnePage()
{
    const Texts letter{87297, 82798};
    co_await Receive(letter);
    Check(Letter().ArtLoaded(), "parşömen LetterBK (ui_44 588,488 343×495) yüklendi");
    Check(Shows(letter, 1), Format("1 sayfa (610585): açık {0}, başlık «{1}», «{2}», oklar {3}/{4}, metin {5} krk",
                                   Letter().Shown(), Letter().TitleText(), Letter().PageLabel(), Letter().LeftActive(),
                                   Letter().RightActive(), Letter().PageText().size()));
    // The text table may lack this title. The window then has to show nothing, and in neither case
    // something that starts with "#".
    const bool has = !Wording(letter[0]).empty();
    Check(Letter().TitleText().empty() != has && !Letter().TitleText().starts_with("#") && Letter().PageText().size() > 20,
          Format("metinler TxtRes'ten: 87297 TxtRes'te {0}, sayfa 82798 {1} krk",
                 has ? "var" : "YOK → başlık boş (Tfx_GetStringW boş döner)", Letter().PageText().size()));
    const Engine::Rect at = Judges::ScreenRect(Letter().WindowRect());
    Check(IsNear(at.Center().X, float(width) / 2, 2) && IsNear(at.Center().Y, float(height) / 2, 2)
              && Judges::IsOnScreen(Letter().WindowRect()),
          "pencere ekran ortasında ve içinde: " + Judges::Text(at));
    co_await Shot("mektup_1sayfa");
    co_await Press("close");
    // Closing empties the title and sets the page number to -1. The page text is not part of this
    // check, because it is expected to stay, as the next step shows.
    Check(!Letter().Shown() && Letter().TitleText().empty() && Letter().PageNum() == -1,
          "X → kapandı, başlık boşaltıldı, veri bırakıldı (ShowWindow FALSE)");
    const int32_t empty = Letter().EmptyOpens;
    // Taken after closing: it is the old page text that the empty letter must bring up again.
    const std::string before = Letter().PageText();
    // A letter without data still opens the window, under a blank title and as "1 / 1", with the
    // text left from before. EmptyOpens counts such openings.
    co_await Receive({});
    Check(Letter().Shown() && Letter().EmptyOpens == empty + 1 && Letter().TitleText().empty() && Letter().PageLabel() == "1 / 1"
              && Letter().PageText() == before && !before.empty(),
          Format("boş 13523 {{154}} → pencere yine açıldı, elindekiyle: başlık boş, «{0}», son metin ({1} krk)",
                 Letter().PageLabel(), Letter().PageText().size()));
    co_await Shot("mektup_bos_veri");
    co_await Press("close");
}

Routine ZelkW5MektupOlcekTest::ThreePages()
{
    const Texts letter{78179, 79383, 79676, 79677};
    co_await Receive(letter);
    Check(Shows(letter, 1), Format("3 sayfa: başlık «{0}», «{1}», sol kapalı, sağ açık ({2}/{3})", Letter().TitleText(),
                                   Letter().PageLabel(), Letter().LeftActive(), Letter().RightActive()));
    co_await Shot("mektup_3sayfa_1");
    for (const auto& [page, arrows] : {std::pair{2, "», iki ok açık"}, {3, "», sağ kapalı"}}) {
        co_await Press("right");
        Check(Shows(letter, size_t(page)), "sağ → «" + Letter().PageLabel() + arrows);
        co_await Shot(Format("mektup_3sayfa_{0}", page));
    }
    // One press too many: on page 3 of 3 it must change nothing.
    co_await Press("right");
    Check(Shows(letter, 3), "son sayfada sağ: 3'te kaldı (SetPage sınırı)");
    // Three clicks without a frame between them. Two lead from page 3 to page 1, and the third
    // must stop at the lower end.
    for (int32_t press = 0; press < 3; press++)
        Letter().Click("left");
    co_await Frames(1);
    Check(Shows(letter, 1), "sol × 3 → 1. sayfa, sol kapalı");
    // Leaves page 1 first; otherwise the next check could not tell a fresh start from a window
    // that ignored the second letter.
    co_await Press("right");
    co_await Receive(letter);
    Check(Shows(letter, 1), "açıkken yeniden 13523 {154} → 1. sayfadan (SetData)");
    UI::ZelkW5Esc::PressForTest();
    co_await Frames(1);
    Check(!Letter().Shown(), "ESC → kapandı (CloseSecondWin)");
}

Routine ZelkW5MektupOlcekTest::EightPages()
{
    const Texts letter{78177, 79330, 79476, 79670, 79671, 79672, 79382, 79673, 79674};
    co_await Receive(letter);
    // Starts at 1, as index 0 is the title. Of pages equally long the first one wins, because the
    // comparison below is strict.
    size_t longest = 1;
    std::vector<std::string> wrong;
    for (size_t page = 1; page < letter.size(); page++) {
        // A wrong page is noted and the leafing goes on, so that one report names every wrong
        // page. The press after the eighth page has no further page to reach.
        if (!Shows(letter, page))
            wrong.push_back(Letter().PageLabel());
        if (Wording(letter[page]).size() > Wording(letter[longest]).size())
            longest = page;
        co_await Press("right");
    }
    Check(wrong.empty(), "8 sayfa sırayla çevrildi, metin ve ok durumları doğru" + Judges::Named(wrong));
    // The loop above ended on the last page, so the way to the longest one leads back.
    while (size_t(Letter().Current()) > longest)
        co_await Press("left");
    co_await Frames(1);
    const auto scroll = Letter().Scroll();
    const Engine::Rect text = Judges::ScreenRect(scroll->Viewport()), paper = Judges::ScreenRect(Letter().PaperRect());
    Check(Judges::IsInside(text, paper),
          Format("metin alanı parşömenin içinde ({0} ⊂ {1})", Judges::Text(text), Judges::Text(paper)));
    // A scroll bar is demanded just where the text overflows; a page that fits passes without one.
    Check(!Letter().Overflows() || (scroll->VerticalBar() && scroll->VerticalBar()->Active()),
          Format("en uzun sayfa {0}: {1}", longest, Letter().Overflows() ? "taşıyor → kaydırma çubuğu görünür" : "sığıyor"));
    co_await Shot("mektup_8sayfa_uzun");
    // 0 is the lower end and 1 the top. The page is rolled down first, so that the check for a new
    // page starting at the top has something to prove.
    scroll->SetVerticalPosition(0);
    co_await Frames(1);
    if (Letter().Overflows())
        co_await Shot("mektup_8sayfa_uzun_alt");
    // Any other page will do. If the longest is the eighth, 9 < 9 is false and the way goes left,
    // as nothing lies to the right.
    co_await Press(longest + 1 < letter.size() ? "right" : "left");
    Check(scroll->Position().Y > 0.99f, "yeni sayfa en üstten başlar");
    co_await Press("close");
}

// ---- sizes

Routine ZelkW5MektupOlcekTest::SetScale(uint32_t crid, float seconds, float final)
{
    // Property 144 carries two numbers packed into one raw value: the seconds the change takes,
    // then the size it ends at.
    constexpr uint32_t scaling = 144;
    Inject(Net::PropUpdateEvent{.Crid = crid,
                                .Props = {{.Id = scaling, .Raw = Protocol::Game::ArchiveExtensions::Pack(seconds, final)}}});
    co_await Frames(1);
}

Routine ZelkW5MektupOlcekTest::StandsStill(Engine::Ref<ZelkUnitScale> scale)
{
    // The limit of 4 has to stay above the longest change used here, which takes 2 seconds.
    co_await WaitFor([=] { return !scale->Running(); }, 4, "boy değişimi bitti");
}

// Measured in the world from the unit's root, so the scale of the root is already in it. A unit
// without a plate gives -1.
float ZelkW5MektupOlcekTest::PlateHeight(const Engine::Component& unit) const
{
    const auto plate = unit.MyNode().FindBelow<Game::ZelkLabel>(true);
    return plate ? plate->MyNode().WorldPosition().Y - unit.MyNode().WorldPosition().Y : -1;
}

// The NPC stands still, as its position and its goal are the same, 1.8 to one side of _at; the
// player stands as far to the other. With the default arguments no resizing is asked for. A second
// call with the same id lets it arrive anew.
void ZelkW5MektupOlcekTest::Meet(float scaling, float seconds, float final)
{
    const auto init = std::make_shared<Protocol::Game::FuncNpcInitData>();
    init->PosX = init->DestX = _at.X + 1.8f;
    init->PosZ = init->DestZ = _at.Y;
    init->Scaling = scaling;
    init->ScalingTime = seconds;
    init->FinalScale = final;
    Net::NpcObjectEvent event{.Init = init};
    event.Payload.Crid = NpcId;
    event.Payload.ExcelId = NpcKind;
    Inject(event);
}

/// By the server's number, over some seconds, and to within a tenth: it doesn't jump, and doesn't go back.
Routine ZelkW5MektupOlcekTest::PlayerGrows()
{
    const Engine::Vec3 anchor = client->camRig->target->WorldPosition();
    _at = {anchor.X, anchor.Z};
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->PlayerName = "Ölçek Savaşçı";
    init->Profession = Protocol::Game::Profession(Profession);
    init->PosX = init->DestX = _at.X - 1.8f;
    init->PosZ = init->DestZ = _at.Y;
    Inject(Net::PlayerObjectEvent{.Crid = PlayerId, .Init = init});
    Meet(1.2f);
    co_await Frames(2);
    const auto* const found = client->Others.Find(PlayerId);
    _player = found ? *found : nullptr;
    _npc = client->FindNpc(NpcId);
    Check(_player && _npc, "sahte oyuncu ve NPC görüşte");
    if (!_player || !_npc)
        co_return;
    // Both are read before any resizing: the heights checked later are worked out from this head
    // height and the scale of the profession.
    const float model = Game::ZelkPlayerScale::Of(Profession), head = Height::Of(Height::ActorOf(_player));
    const auto size = [this] { return _player->MyNode().Scale().Y; };
    Check(IsNear(size(), model) && IsNear(_npc->MyNode().Scale().Y, 1.2f),
          Format("başlangıç: oyuncu kökü {0:0.###} (= 角色缩放 {1}), NPC kökü {2:0.###} (= init 1.2)", size(), model,
                 _npc->MyNode().Scale().Y));
    co_await Shot("olcek144_once");

    co_await SetScale(PlayerId, 2, 2);
    const auto scale = ZelkUnitScale::On(&_player->MyNode());
    Check(scale->Running(), Format("144 oyuncu: büyüme başladı ({0:0.###} → 2)", scale->Real));
    co_await Seconds(0.5);
    // After a quarter of the time the size must lie between 1.2 and 1.8, which rules out both
    // standing still near 1 and jumping to 2.
    Check(scale->Real > 1.2f && scale->Real < 1.8f && IsNear(size(), scale->Real * model),
          Format("0.5 sn: animasyonlu (anlık değil) er {0:0.###}, kök = er × 角色缩放 ({1:0.###})", scale->Real, size()));
    co_await Shot("olcek144_oyuncu_yarim");
    co_await StandsStill(scale);
    // The change stops once it is within a tenth of its end and is not set to the exact number, so
    // 1.9 is as good as 2.
    Check(scale->Real >= 1.899f && scale->Real <= 2.05f,
          Format("oyuncu 2.0'a yakın durdu (fark ≤ 0.1, tam değere oturtma yok): er {0:0.###}", scale->Real));
    // The plate follows the root, so the scale of the profession is in its height, while the
    // damage height leaves that out. With a head height of 2, Real at 1.95 and a model scale of
    // 1.1, the plate is at 4.29 and the damage at 3.9.
    const float plate = PlateHeight(*_player), damage = Height::Damage(_player);
    Check(IsNear(plate, head * scale->Real * model, 0.01f),
          Format("ad plakası H × er × 角色缩放Y = {0:0.##} × {1:0.##} × {2}: dünya {3:0.###}", head, scale->Real, model, plate));
    Check(IsNear(damage, head * scale->Real), Format("hasar yüksekliği H × RealScaling = {0:0.###}", damage));
    // Waits beyond the 2 seconds of the change, to see that the size stays when its time is over.
    co_await Seconds(1.5);
    Check(!scale->Running() && scale->Real > 1.89f, Format("süre bitti, eski ölçeğe dönüş yok (er {0:0.###})", scale->Real));
    co_await Shot("olcek144_oyuncu_buyuk");
    co_await SetScale(PlayerId, 0.5f, 1);
    co_await StandsStill(scale);
    Check(scale->Real >= 0.9f && scale->Real <= 1.101f, Format("ikinci 144 ile geri: er {0:0.###}", scale->Real));
    StepsDontMatter();
}

/// However long its frames are, it never goes past its end.
void ZelkW5MektupOlcekTest::StepsDontMatter()
{
    const auto scale = ZelkUnitScale::On(&_player->MyNode());
    // Advances by hand and awaits nothing, so the step length is exactly known. The 0.1 seconds
    // are 2 steps at 20 frames a second and 3 at 30; up to 9 are allowed, as the change ends by
    // nearness. The limit of 200 ends the loop if it never stops.
    for (const float framesASecond : {20.0f, 30.0f}) {
        scale->SetEr(1.8f);
        scale->Begin(0.1f, 1);
        float least = scale->Real, most = least;
        int32_t steps = 0;
        for (; scale->Running() && steps < 200; steps++) {
            scale->Advance(1 / framesASecond);
            least = std::min(least, scale->Real);
            most = std::max(most, scale->Real);
        }
        // `least` catches a dip below 1.0 on the way, which the last value alone would hide.
        Check(least >= 0.9999f && steps <= 9 && scale->Real <= 1.1001f,
              Format("1.8 → 1.0 / 0.1 sn @ {0} fps: {1} karede durdu, son {2:0.###}, aralık {3:0.###}–{4:0.###}, hedefin altına "
                     "inmedi "
                     "(salınma yok), bileşen kapandı",
                     framesASecond, steps, scale->Real, least, most));
    }
    // Back to the plain size, as the runs above end somewhere up to 1.1.
    scale->SetEr(1);
}

Routine ZelkW5MektupOlcekTest::OtherShrinks()
{
    if (!_npc)
        co_return;
    co_await SetScale(NpcId, 1, 0.6f);
    const auto scale = ZelkUnitScale::On(&_npc->MyNode());
    co_await StandsStill(scale);
    const float size = _npc->MyNode().Scale().Y;
    // The new number replaces the 1.2 from the NPC's arrival and isn't multiplied with it: 1.2 ×
    // 0.6 would be 0.72, above the limit of 0.701.
    Check(size > 0.5f && size <= 0.701f && IsNear(Height::Npc(_npc), Height::Of(int32_t(_npc->artModelId)) * size),
          Format("NPC 1.2 → 0.6: kök {0:0.###} (ScaleRatio'nun yerine geçti), plaka H × RealScaling", size));
    Check(IsNear(PlateHeight(*_npc), Height::Npc(_npc), 0.01f), "NPC ad plakası ölçekle indi");
    co_await Shot("olcek144_npc_kucuk");
    // A difference of 0.05 lies within the tenth at which a change counts as done, so none may
    // start: from 0.68, a wish for 0.73 leaves 0.68.
    co_await SetScale(NpcId, 1, size + 0.05f);
    Check(!scale->Running() && IsNear(_npc->MyNode().Scale().Y, size), "fark ≤ 0.1 → değişmedi (StartIdle)");
}

Routine ZelkW5MektupOlcekTest::ComesAgain()
{
    if (!_npc)
        co_return;
    // Here the arrival itself carries the change: 1.2 at first, 2 after one second. The size the
    // NPC had shrunk to must not live on.
    Meet(1.2f, 1, 2);
    co_await Frames(1);
    _npc = client->FindNpc(NpcId);
    const auto scale = ZelkUnitScale::On(&_npc->MyNode());
    // The tolerance is wide because a frame of growth may already have passed.
    Check(scale->Running() && IsNear(scale->Real, 1.2f, 0.1f),
          Format("yeniden görünen NPC: init 1.2 → büyüme yeniden başladı ({0:0.###})", scale->Real));
    co_await StandsStill(scale);
    Check(_npc->MyNode().Scale().Y >= 1.899f, Format("init ile süren büyüme bitti: {0:0.###}", _npc->MyNode().Scale().Y));
    co_await Shot("olcek144_npc_buyuk");
}

// ---- the forge

Routine ZelkW5MektupOlcekTest::Forge()
{
    constexpr uint16_t panel = 76, group = 45295;
    constexpr int32_t intro = -1;
    const auto forge = UI::ZelkW5ZtlUi::Instance;
    const auto panels = UI::ZelkW5Windows::Instance->Find<UI::ZelkW5ServerPanels>();
    if (!forge || !panels)
        co_return Fail("W5 ZTL penceresi kurulu");
    undo.SwitchOff(client->ui->Ztl);    // it closes without a connection
    // Kept from before, so that the check asks for exactly one more opening, whatever came
    // earlier.
    const int32_t opens = panels->ZtlOpens;
    Feed(Protocol::Game::FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, panel, group, 0);
    co_await Seconds(0.6);
    Check(panels->ZtlOpens == opens + 1, Format("ZelkW5ServerPanels.OnZtl çağrıldı ({0} → {1})", opens, panels->ZtlOpens));
    Check(forge->Open() && forge->Tab() == intro, Format("13523 {{76}} → ZTL açık {0}, sayfa {1} (giriş), açılış +{2}",
                                                         forge->Open(), forge->Tab(), panels->ZtlOpens - opens));
    co_await Shot("ztl_76");
    UI::ZelkW5Esc::PressForTest();
    co_await Seconds(0.4);
    Check(!forge->Open(), "ESC → kapandı");
}

}
