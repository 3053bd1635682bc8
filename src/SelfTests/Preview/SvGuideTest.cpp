/*
 * Plays the server's hints for beginners to an offline client and checks which balloon, picture
 * window or shortcut window comes up. Hear and Guide bring the messages in, and every part then
 * waits before it looks, since the windows follow later. Balloons are judged through the one
 * shared ZelkW5GuideBalloon::Current, so parts hide theirs when done. Assistant ends with
 * SceneChanges, which passes through the character screen; it must therefore enter the world again
 * before Steps goes on to PlayParts.
 */
#include "Base/EnumName.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Forge/MadeItems.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Preview/PreviewWorld.h"
#include "SelfTests/Scenario.h"
#include "UI/Activity/ZelkAssistantUi.h"
#include "UI/Activity/ZelkW5AutoKillUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Login/IZelkLoginScreens.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkW5SvGuides.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Net::NetPhase;
namespace FmiCmd = Protocol::Game::FmiCmd;
using UI::ZelkW5AutoKillUi;
using UI::ZelkW5GuideBalloon;
using UI::ZelkW5SvGuides;

/// What the server tells a beginner: balloons at the controls, pictures of walking and attacking, a shortcut for a new item.
class SvGuideTest final : public Scenario {
    Routine Steps() override;
    Routine Hunt();
    Routine MoveAndAttack();
    void CheckAttackPicture();
    Routine ShortcutItem();
    Routine FirstTips();
    Routine Assistant();
    Routine SceneChanges();

    // Leaving out para1 sends NoPara, which is a meaning of its own for some commands: FirstTips
    // uses it to hide the window.
    void Hear(uint16_t cmd, uint16_t para1 = Protocol::Game::NoPara, std::string data = {}) const
    {
        Feed(cmd, para1, Protocol::Game::NoPara, Protocol::Game::NoPara, std::move(data));
    }
    void Guide(uint16_t mode, int32_t seconds = 0) const { Inject(Net::MoveGuideEvent{.Mode = mode, .Seconds = seconds}); }
    void Enter(NetPhase phase) const;
    void CheckPictures(const std::string& what, const Engine::Ref<Engine::Ui::Box>& window, const std::vector<std::string>& texts,
                       const std::vector<std::string>& allowed);
    // False also while there is no balloon at all, so !Shows holds both for none and for another
    // one.
    static bool Shows(int32_t data) { return ZelkW5GuideBalloon::Current && ZelkW5GuideBalloon::Current->Data() == data; }
    static bool Reads(uint32_t text);
    static std::string Said();

    // Both are set at the start of Steps, which stops if either is missing; the parts use them
    // without asking again.
    Engine::Ref<ZelkW5SvGuides> _guides;
    Engine::Ref<ZelkW5AutoKillUi> _hunt;
};

namespace {

// These go out as the Mode of the message, so their order is fixed: 0 shows attacking, 1 shows
// walking, 2 hides walking.
enum : uint16_t { ShowAttack, ShowMove, HideMove };

const Scenario::Entry<SvGuideTest> svGuideTest(
    {.Switch = "-zelkW5SvGuideTest", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 13, .Label = "sv49: "});

// Balloons and tips are compared for equality, so the raw notice first has to go through the same
// kind of formatting as shown texts.
std::string GameText(uint32_t id) { return Game::ZelkTexts::Format(UI::ZelkNoticeOut::T(id)).Source(); }
bool IsUp(ZelkW5GuideBalloon::Dir direction)
{
    return ZelkW5GuideBalloon::Current && ZelkW5GuideBalloon::Current->Direction() == direction;
}

}

std::string SvGuideTest::Said()
{
    const auto& balloon = ZelkW5GuideBalloon::Current;
    return balloon ? Format("'{0}' (yön {1})", balloon->Text(), int32_t(balloon->Direction())) : "yok";
}

bool SvGuideTest::Reads(uint32_t text)
{
    // An id without a text would equal an empty balloon, so an empty text never counts as read.
    const std::string wanted = GameText(text);
    return !wanted.empty() && ZelkW5GuideBalloon::Current && ZelkW5GuideBalloon::Current->Text() == wanted;
}

void SvGuideTest::Enter(NetPhase phase) const
{
    Inject(Net::PhaseEvent{.Phase = phase, .Detail = "çevrimdışı"});
    // The phase event is made up, so the login screens are put away by hand once the world is
    // entered.
    if (phase == NetPhase::InWorld)
        client->ui->Login->Show(UI::IZelkLoginScreens::Screen::None);
}

Routine SvGuideTest::Steps()
{
    _hunt = ZelkW5AutoKillUi::Instance;
    _guides = ZelkW5SvGuides::Instance;
    if (!_hunt || !_guides)
        co_return Fail(Format("oto-av penceresi {0}, sv49 rehberleri {1}", bool(_hunt), bool(_guides)));
    // Registered before the first part, so that the balloon is also hidden when a part gives up
    // early.
    undo.Later([] { ZelkW5GuideBalloon::Hide(); });
    co_await Hunt();
    co_await MoveAndAttack();
    co_await ShortcutItem();
    co_await FirstTips();
    co_await Assistant();
    co_await PlayParts();
}

// ---- the way through the automatic hunt

Routine SvGuideTest::Hunt()
{
    // Walks the guide in its fixed order: the message puts a balloon on the radar, opening the
    // window moves it to saving, saving moves it to starting. Closing the window must hide the
    // balloon and set GuideStep back to 0, so that the guide can begin anew.
    Hear(FmiCmd::FMI_STOC_AUTO_KILL_TIP);
    co_await Seconds(0.4);
    Check(Shows(ZelkW5AutoKillUi::GuideRadar) && Reads(66448), "13210 → radar BN_gua balonu 66448 " + Said());
    co_await Shot("sv49_otoav_radar");
    _hunt->Toggle();
    co_await Seconds(0.6);
    Check(_hunt->IsOpen() && Shows(ZelkW5AutoKillUi::GuideSave), "BN_gua → pencere açık, «Kaydet» balonu 66449 " + Said());
    co_await Shot("sv49_otoav_kaydet");
    const auto save = _hunt->Rect()->MyNode().FindDeep("Kaydet");
    // If the button isn't found, nothing is pressed; the balloon then stays at saving and the next
    // check fails.
    if (const auto button = save ? save->FindBelow<Engine::Ui::Button>(true) : nullptr)
        button->Press();
    co_await Seconds(0.4);
    Check(Shows(ZelkW5AutoKillUi::GuideStart) && Reads(66450), "«Kaydet» → «Başlat» balonu 66450 " + Said());
    co_await Shot("sv49_otoav_baslat");
    _hunt->Close();
    co_await Seconds(0.6);
    Check(!ZelkW5GuideBalloon::Current->IsShown() && _hunt->GuideStep == 0, "pencere kapanınca balon gizlendi");
}

// ---- how to walk and to attack

void SvGuideTest::CheckPictures(const std::string& what, const Engine::Ref<Engine::Ui::Box>& window,
                                const std::vector<std::string>& texts, const std::vector<std::string>& allowed)
{
    // W5View puts all into one string: texts as name=text, then " | ", then the pictures with
    // commas between. From "title=A | movepicture,movedir_1" the part after the bar gives two
    // pictures. The last bar is taken, so one inside a text does no harm.
    const std::string view = ZelkW5SvGuides::W5View(window);
    const size_t bar = view.rfind(" | ");
    const bool reads = std::ranges::all_of(texts, [&](const std::string& text) { return Base::Contains(view, text); });
    // The allowed names are beginnings: "movedir" admits "movedir_1", while a picture that starts
    // with none of them fails the check.
    const auto isAllowed = [&](std::string_view picture) {
        return std::ranges::any_of(allowed, [&](const std::string& name) { return picture.starts_with(name); });
    };
    const auto pictures = Base::Split(std::string_view(view).substr(bar == view.npos ? 0 : bar + 3), ',', true);
    // An empty list would satisfy all_of, so at least one picture is demanded. Without a bar the
    // whole string would be split as pictures, but the check then fails anyway.
    Check(bar != view.npos && reads && !pictures.empty() && std::ranges::all_of(pictures, isAllowed), what + ": " + view);
}

Routine SvGuideTest::MoveAndAttack()
{
    using UI::ZelkUiText::T;
    Guide(ShowMove);
    co_await Seconds(0.3);
    Check(_guides->MoveShown() && !_guides->AttackShown(), "13247 {1} → yürüme kılavuzu (MoveTipDlg) açık");
    CheckPictures("yürüme kılavuzu W5", _guides->MoveRect(),
                  {"tipfront=" + T("W5.REHBER.FRONT"), "tipback=" + T("W5.REHBER.BACK"), "tipleft=" + T("W5.REHBER.LEFT"),
                   "tipright=" + T("W5.REHBER.RIGHT"), "title=" + T("W5.REHBER.MOVE_TITLE")},
                  {"movepicture", "movedir"});
    co_await Shot("sv49_yurume");

    Guide(HideMove);
    // The 2 seconds have to outlast the cursor check and end before the last one: 0.3 + 1.2 = 1.5
    // seconds of waiting lie before the end, and one more second makes 2.5. Longer waits in
    // between would end the guide too early for the cursor.
    Guide(ShowAttack, 2);
    co_await Seconds(0.3);
    Check(!_guides->MoveShown() && _guides->AttackShown(),
          "13247 {2} yürüme kapandı, {0, 2 sn} saldırı kılavuzu (AttackTipDlg) açık");
    CheckPictures("saldırı kılavuzu W5", _guides->AttackRect(),
                  {"tip=" + T("W5.REHBER.ATTACK_RIGHT"), "tip_2=" + T("W5.REHBER.ATTACK_LEFT")}, {"attack_pic"});
    CheckAttackPicture();
    co_await Shot("sv49_saldiri");

    // Gathers the different frames seen within 1.2 seconds. At least three are needed, so a cursor
    // that stands still or flips between two fails. Unscaled time keeps the wait independent of
    // the speed of the game.
    std::set<int32_t> frames;
    for (const double end = Engine::Time::Unscaled() + 1.2; Engine::Time::Unscaled() < end && _guides->AttackShown();
         co_await NextFrame())
        frames.insert(_guides->AttackCursorFrame());
    Check(frames.size() > 2,
          Format("saldırı imleci canlanıyor (Attack.ani hızları): görülen kareler {{{0}}}", List(frames, ",")));
    co_await Seconds(1);
    Check(!_guides->AttackShown(), "süre (2 sn) dolunca saldırı kılavuzu kendiliğinden kapandı (SetRenderTime)");
}

void SvGuideTest::CheckAttackPicture()
{
    const auto& picture = _guides->AttackPic;
    const auto cursor = _guides->AttackCursor();
    const auto texture = picture && picture->Sprite() ? picture->Sprite()->Texture : nullptr;
    // The box must have the size PicW by PicH, whatever the texture measures; the texture itself
    // must be 504 by 292 and have no mips.
    const auto size = picture ? picture->Box().Size() : Engine::Vec2();
    Check(texture && texture->Name == "attack_pic" && texture->Width() == 504 && texture->Height() == 292 && !texture->Mips()
              && size == Engine::Vec2{ZelkW5SvGuides::PicW, ZelkW5SvGuides::PicH},
          Format("saldırı resmi aday_3: doku {0}, kutu {1}×{2}", texture ? texture->Name : "yok", size.X, size.Y));
    // Positions and drawing order can be compared only under the same parent; there the higher
    // index lies on top.
    const bool isOver = picture && cursor && cursor->MyNode().Parent() == picture->MyNode().Parent()
                        && cursor->MyNode().SiblingIndex() > picture->MyNode().SiblingIndex();
    const std::string sprite = cursor && cursor->Sprite() ? cursor->Sprite()->Name : "yok";
    // The point of the cursor lies one unit inside its corner, hence {1, -1}. A cursor at (190,
    // -70) from the picture points at (191, -71), within 170 to 215 and -100 to -55. Without a
    // cursor over the picture this stays zero, and isOver fails the check.
    const Engine::Vec2 tip = isOver ? cursor->Box().Position() - picture->Box().Position() + Engine::Vec2{1, -1} : Engine::Vec2();
    Check(
        isOver && sprite.starts_with("saldiri_") && cursor->Box().Size() == Engine::Vec2{32, 32} && tip.X > 170 && tip.X < 215
            && tip.Y > -100 && tip.Y < -55,
        Format("saldırı imleci (Attack.ani) ayrı Image, golemin üstünde: {0} uç (resimde) ({1:0}, {2:0})", sprite, tip.X, tip.Y));
}

// ---- a shortcut for a new item

Routine SvGuideTest::ShortcutItem()
{
    const Items::ZelkItemDef* fit = nullptr;
    const Items::ZelkItemDef* unfit = nullptr;
    for (const Items::ZelkItemDef* const item : Items::ZelkItemDb::All())
        if (Items::ZelkItemDb::Icon(item->Id)) {
            // A reference to one of the two pointers, chosen by the flag of the item. The next
            // line fills it only while it is null, so the first item of either kind is kept.
            const Items::ZelkItemDef*& kind = item->DealFlags & Items::ItemDealFlags::Shortcut ? fit : unfit;
            kind = kind ? kind : item;
        }
    if (!fit || !unfit)
        co_return Skip("13250", "kısayola konabilen ve konamayan birer eşya yok");
    const auto tell = [this](const Items::ZelkItemDef& item) {
        Hear(FmiCmd::FMI_STOC_PUT_ITEM_ICON_TO_SHORTCUT, Protocol::Game::NoPara,
             Protocol::Game::ArchiveExtensions::Pack(item.Id));
    };
    // Comes before the fitting item on purpose: a window left open by that one would make this
    // check fail.
    tell(*unfit);
    co_await Seconds(0.3);
    Check(!_guides->ItemTipShown(), Format("13250 {{{0}}} (kısayola konamaz) → pencere yok", unfit->Id));
    tell(*fit);
    co_await Seconds(0.3);
    // Asked while the bar is still unchanged, so it must name the slot that the window has chosen.
    // The same number is used for the confirmations and for emptying the slot at the end.
    const int32_t pos = ZelkW5SvGuides::PrepareEmptyPos();
    Check(_guides->ItemTipShown() && _guides->ItemTipSlot() == pos && _guides->ItemTipKey() == ZelkW5SvGuides::KeyName(pos),
          Format("13250 {{{0}}} → yuva {1}, tuş '{2}', metin '{3}', simge {4}", fit->Id, _guides->ItemTipSlot(),
                 _guides->ItemTipKey(), _guides->ItemTipText(), _guides->ItemTipIconInfo()));
    if (!_guides->ItemTipShown())
        co_return;
    // The buttons show their captions in capitals, so the expected texts are raised by the same
    // kit function.
    const auto upper = [](const char* key) { return UI::ZelkW5Ui::Up(UI::ZelkUiText::T(key)); };
    const auto& window = _guides->ItemTipRect->MyNode();
    const auto ok = window.FindDeep("BTN_OK"), cancel = window.FindDeep("BTN_CANCEL");
    const std::string view = ZelkW5SvGuides::W5View(_guides->ItemTipRect);
    const auto okBox = ok ? Engine::Ui::Box::Of(*ok) : nullptr, cancelBox = cancel ? Engine::Ui::Box::Of(*cancel) : nullptr;
    // Both buttons must stand in one row, be equally wide and 28 high, give or take 0.1 for
    // floats. The three names that must not occur in the view would stand for pictures that aren't
    // from the kit.
    Check(okBox && cancelBox && std::abs(okBox->Position().Y - cancelBox->Position().Y) < 0.1f
              && std::abs(okBox->Width() - cancelBox->Width()) < 0.1f && std::abs(okBox->Height() - 28) < 0.1f
              && Base::Contains(view, "BTN_OK=" + upper("W5.REHBER.OK"))
              && Base::Contains(view, "BTN_CANCEL=" + upper("W5.REHBER.CANCEL")) && !Base::Contains(view, "QX_")
              && !Base::Contains(view, "WUPIN") && !Base::Contains(view, "SHORTCUT3"),
          "kısayol penceresi W5 (ONAYLA / İPTAL kit, hücreler kit): " + view);
    co_await Shot("sv49_kisayol_esya");
    // Presses OK and hands back the slot itself, not a copy. It reads Entries with at, so pos has
    // to be within the bar; this is tested below, before the first call.
    const auto confirm = [this, pos]() -> const Skills::ZelkQuickSlot& {
        _guides->TestItemTipOk();
        return Skills::ZelkSkillBar::Instance->Entries.at(size_t(pos));
    };
    if (pos < 0 || pos >= Skills::ZelkSkillBar::Count)
        co_return Fail(Format("beceri çubuğunda boş yuva yok ({0})", pos));
    // The item isn't in the bag yet, so the window closes but the slot must stay empty: the client
    // doesn't fill it on its own.
    const bool staysEmpty = confirm().kind == Skills::ZelkQuickKind::Empty;
    Check(!_guides->ItemTipShown() && staysEmpty,
          "«Onayla» → çantada yok (çantada yoksa yerel doldurma yok, pencere sessiz kapanır)");

    MadeItems items;
    Items::ItemWholeInfo owned;
    owned.ExcelId = uint32_t(fit->Id);
    owned.Panel = Items::ZelkPanels::Bag;
    items.Put(owned);
    // The first OK has closed the window, so the server has to tell of the item again, now that
    // the bag holds it.
    tell(*fit);
    co_await Seconds(0.3);
    const Skills::ZelkQuickSlot entry = confirm();
    Check(!_guides->ItemTipShown() && entry.kind == Skills::ZelkQuickKind::Item && entry.itemId == fit->Id,
          Format("«Onayla» → çantada var: yuva {0} = {1} {2}", pos, Base::EnumName(entry.kind), entry.itemId));
    // Empties the slot again, so that later parts find the bar without the made item.
    Skills::ZelkSkillBar::Instance->Assign(pos, Skills::ZelkQuickKind::Empty, 0);
}

// ---- first-time tips

Routine SvGuideTest::FirstTips()
{
    Hear(FmiCmd::FMI_STOC_FIRST_TIP_EX, 0);
    co_await Seconds(0.4);
    Check(Shows(ZelkW5SvGuides::TipBloodBar) && Reads(67062), "13207 → HP/MP çubuğu balonu 67062 " + Said());
    co_await Shot("sv49_ilk_ipucu_can");
    // Type 8 brings a balloon at a control, unlike the types below, which open the FirstTip
    // window.
    Hear(FmiCmd::FMI_STOC_FIRST_TIP, 8);
    co_await Seconds(0.4);
    Check(Shows(ZelkW5SvGuides::TipZtl) && IsUp(ZelkW5GuideBalloon::Dir::RightDown),
          "13865 {8} → BN_FUNC_11 balonu 75636 " + Said());
    co_await Shot("sv49_ilk_ipucu_ztl");
    ZelkW5GuideBalloon::Hide();

    // Type and text id of each window. None is closed in between, so both type and text are
    // compared, and a window left over from the type before can't pass.
    const std::pair<uint16_t, uint32_t> tips[] = {{6, 66971}, {1, 67233}, {7, 67234}, {5, 67231}};
    for (const auto& [type, text] : tips) {
        Hear(FmiCmd::FMI_STOC_FIRST_TIP, type);
        co_await Seconds(0.3);
        Check(_guides->FirstTipShown() && _guides->FirstTipType == type && _guides->FirstTipText() == GameText(text),
              Format("13865 {{{0}}} → FirstTip penceresi, metin {1} '{2}'", type, text, _guides->FirstTipText()));
        if (type != 6 && type != 1)
            continue;
        const auto& window = _guides->FirstTipRect->MyNode();
        // No texts are asked for here, and all_of holds for an empty list; so only the pictures
        // are judged.
        CheckPictures(Format("FirstTip {0} W5", type), _guides->FirstTipRect, {}, {"first_tip_"});
        Check(window.FindDeep("bn_close") && window.FindDeep("W5Plaka"), Format("FirstTip {0}: kit plaka + kit kapat", type));
        co_await Shot(Format("sv49_ilk_ipucu_pencere_{0}", type));
    }

    // Type 3 has no text but still opens a window, an empty one. Type 9 and NoPara must close a
    // window instead.
    constexpr uint16_t withoutText = 3, unknown = 9, hide = Protocol::Game::NoPara;
    Hear(FmiCmd::FMI_STOC_FIRST_TIP, withoutText);
    co_await Seconds(0.2);
    Check(_guides->FirstTipShown() && _guides->FirstTipType == withoutText && _guides->FirstTipText().empty(),
          "13865 {3} (verisiz tür) → boş pencere, orijinal gibi");
    // Type 6 opens the window anew in each round. Without it the second round would find the
    // window already hidden and prove nothing, which is what wasShown guards against.
    for (const uint16_t type : {hide, unknown}) {
        Hear(FmiCmd::FMI_STOC_FIRST_TIP, 6);
        co_await Seconds(0.2);
        const bool wasShown = _guides->FirstTipShown();
        Hear(FmiCmd::FMI_STOC_FIRST_TIP, type);
        co_await Seconds(0.2);
        Check(wasShown && !_guides->FirstTipShown(), Format("13865 {{{0}}} → FirstTip gizli", type));
    }
    Guide(ShowMove);
    co_await Seconds(0.3);
    co_await Shot("sv49_yurume_baslik");
    Guide(HideMove);
    ZelkW5GuideBalloon::Hide();
}

// ---- the assistant, from level 20 on

Routine SvGuideTest::Assistant()
{
    constexpr int32_t help = ZelkW5SvGuides::TipFirstHelp;
    // Goes over the edge step by step: nothing at 19, the balloon on reaching 20, and at 21 it
    // must still stand, since only a click on the control takes it away.
    _guides->TestLevel(19);
    co_await NextFrame();
    Check(!Shows(help), "sv 19 → yardımcı balonu yok");
    _guides->TestLevel(20);
    co_await Seconds(0.4);
    const auto control = UI::PlayerActionButton::Of("BN_ZhuShou");
    Check(control && Shows(help) && ZelkW5GuideBalloon::Current->Target() == control && IsUp(ZelkW5GuideBalloon::Dir::RightDown)
              && Reads(ZelkW5SvGuides::FirstHelpText),
          "sv 20 → BN_ZhuShou balonu 1178 " + Said());
    co_await Shot("sv20_yardimci_balonu");
    _guides->TestLevel(21);
    co_await NextFrame();
    Check(Shows(help), "sv 21 → balon kendiliğinden kapanmaz (yalnız tık kapatır)");
    if (control)
        control->Find<Engine::Ui::Button>()->Clicked.Raise();
    co_await Seconds(0.3);
    Check(!Shows(help), "BN_ZhuShou tık → balon kapandı");
    // Shuts the windows that the click may have brought up, before the scenes change.
    UI::ZelkW5Esc::CloseWindows();
    co_await NextFrame();
    co_await SceneChanges();
}

Routine SvGuideTest::SceneChanges()
{
    constexpr int32_t help = ZelkW5SvGuides::TipFirstHelp;
    // Entering the world makes the guides ask for the level again; this source answers 20 each
    // time, and undo puts the former one back.
    undo.Set(ZelkW5SvGuides::TestLevelSource, [] { return 20; });
    _guides->TestLevel(20);
    ZelkW5GuideBalloon::Hide();
    co_await Frames(2);
    // Loading a scene keeps the level that the guides remember. 20 after 20 is no rise, so the
    // balloon that was hidden above must not return.
    Enter(NetPhase::LoadingScene);
    co_await Frames(2);
    Enter(NetPhase::InWorld);
    co_await Frames(3);
    Check(!Shows(help),
          "sv 20'de InWorld → LoadingScene → InWorld: balon yeniden çıkmadı (m_dwLevel yalnız Release'te sıfırlanır)");
    // The character screen makes them forget the level. Entering the world then counts as reaching
    // 20 anew, and the balloon comes up again.
    Enter(NetPhase::CharSelect);
    co_await Frames(2);
    Enter(NetPhase::InWorld);
    co_await Seconds(0.3);
    Check(Shows(help) && IsUp(ZelkW5GuideBalloon::Dir::RightDown), "CharSelect → InWorld sv 20: balon bir kez çıktı " + Said());
    co_await Shot("sv20_yardimci_balonu_w5");
    const auto& hud = UI::HudPlaces::Instance;
    const auto balloon = ZelkW5GuideBalloon::Current ? ZelkW5GuideBalloon::Current->BoxRect() : nullptr;
    // Both boxes are turned into places on the screen, as they needn't share a parent. The tests
    // before it keep a missing HUD or balloon from being measured.
    Check(hud && balloon && Judges::AreClear(Judges::ScreenRect(balloon), Judges::ScreenRect(hud->MenuRect())),
          "balon ana menü düğmelerini örtmüyor");
    ZelkW5GuideBalloon::Hide();
    co_await EnterOffline({.Name = PreviewWorld::Fake[0].Name});    // the character screen has closed the world
}

}
