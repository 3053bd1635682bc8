/*
 * Tests how the HUD is laid out and how its passing parts come and go: explanations, experience,
 * tracker, bars, cast bar and the fading chat. Sizes are compared with the current theme in
 * reference units, while neighbours are compared as rectangles on the screen, so the same rules
 * serve different resolutions. Methods that switch something on for a look switch it off again
 * before they end, because the later ones expect the HUD at rest.
 */
#include "SelfTests/Hud/ZelkW5HudTest.h"
#include "Base/Regex.h"
#include "Base/Text.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkShortcuts.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudCast.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Box;
using UI::ZelkW5Hud;
using UI::ZelkW5HudBars;
using UI::ZelkW5HudCast;
using UI::ZelkW5HudChat;
using UI::ZelkW5HudRadar;
using UI::ZelkW5HudTip;
using UI::ZelkW5HudTracker;

namespace {

// The difference has to be smaller than the limit, so one equal to it already fails. The default
// absorbs float rounding; CheckRows passes a wider limit in pixels.
bool Close(float a, float b, float by = 0.01f) { return std::abs(a - b) < by; }

}

// ---- explanations

Routine ZelkW5HudTest::Tooltips()
{
    Engine::Ui::PointerEvent pointer;
    // Plays the pointer's entry and exit on one tip and reads the shared text in between. Without
    // the exit, a tip that shows nothing could be credited with the text of the one before.
    const auto read = [&](const Ref<ZelkW5HudTip>& tip) {
        tip->PointerEntered(pointer);
        const std::string text = UI::HudTips::TipShown();
        tip->PointerLeft(pointer);
        return text;
    };
    std::vector<std::string> all;
    int32_t good = 0;
    for (const auto& tip : Hud().Root()->MyNode().All<ZelkW5HudTip>()) {    // hidden marks of the radar have no text
        const std::string text = read(tip);
        // An empty text, one beginning with '#' or one beginning with "W5." is a key that found no
        // words, not an explanation.
        const bool isRaw = text.empty() || text.starts_with('#') || text.starts_with("W5.");
        good += !isRaw;
        all.push_back(tip->MyNode().Name + "='" + text + "'");
    }
    // Both halves are needed: the equality alone would hold for a HUD without any tips, 0 out of
    // 0.
    Check(good > 14 && size_t(good) == all.size(),
          Format("W5 ipuçları orijinal metinle ({0}): {1}", good, Base::Join(all, " | ")));

    // Key is what the tip adds after its text, and an empty one means the text stands alone. Rows
    // that leave Why out get the default reason in their message.
    constexpr struct {
        const char *Button, *Text, *Key, *Why = "M.7-M.10, ES.19";
    } legacy[] = {{"BN_FUNC_0", "DIALOG_ZHENGLIAOSHI_0407_679_6801", "(C)", "katalog M.1"},
                  {"BN_FUNC_6", "LABEL_JIEMIAN_1875_5", "(P)"},
                  {"BN_FUNC_12", "LABEL_ANNIU_XITONG_001", "(ESC)"},
                  {"BN_FUNC_11", "DIALOG_ZHENGLIAOSHI_1031_1581_2270", "(V)"},
                  {"BN_FUNC_1", "LABEL_CHONGWUMIANGBAN_0901_013_996", ""}};
    for (const auto& row : legacy) {
        // A missing button leaves the tip null and the text empty, so both checks fail by name
        // instead of the run breaking off.
        const auto control = UI::PlayerActionButton::Of(row.Button);
        const auto tip = control ? control->Find<ZelkW5HudTip>() : nullptr;
        Check(bool(tip), std::string(row.Button) + " ipucu bağlı (M.9-M.10)");
        const std::string text = tip ? read(tip) : "";
        // The exact words, text plus key, are required only in Turkish. In other languages the tip
        // merely has to say something.
        Check(UI::ZelkUiText::Language() == "tr" ? text == Game::ZelkTexts::ByKey(row.Text) + row.Key : !text.empty(),
              std::string(row.Button) + " ipucu '" + text + "' (" + row.Why + ")");
    }
    // Here the pointer itself is moved, unlike in the loops above, so that the picture shows the
    // tip where a player would meet it.
    co_await Hands::Point(UI::PlayerActionButton::Of("BN_FUNC_11"));
    co_await Frames(2);
    co_await Shot("_ipucu_v");
    // Takes the pointer off the button, or its tip would still be up in what follows.
    co_await Hands::Point(Vec2{float(width) / 2, float(height) / 2});
}

// Goes from hidden to shown and back. The first check needs the flag untouched, so nothing before
// it may have switched the percentage on.
Routine ZelkW5HudTest::Experience()
{
    // Two decimals are required: "7.50%" and "100.00%" match, "7.5%" does not.
    static const Base::Regex percent("^\\d+\\.\\d\\d%$");
    Check(!ZelkW5HudBars::Instance->ExpPercentShown && ZelkW5HudBars::Instance->ExpText().empty(),
          "deneyim yüzdesi varsayılan gizli (katalog ⑦ E.1)");
    ZelkW5HudBars::Instance->ExpPercentShown = true;
    // Gives the bar time to write its text; read straight away it could still be empty.
    co_await Seconds(0.25f);
    Check(percent.Matches(ZelkW5HudBars::Instance->ExpText()),
          "deneyim yüzdesi açıkken \"%.2f%%\": '" + ZelkW5HudBars::Instance->ExpText() + "'");
    co_await Shot("_deneyim");
    ZelkW5HudBars::Instance->ExpPercentShown = false;
    co_await Seconds(0.25f);
}

/// Without quests and without a hunt there is nothing to follow.
void ZelkW5HudTest::CheckEmptyTracker()
{
    const auto quests = Quests::ZelkQuests::Instance;
    // A character with quests skips only the part about quests; the checks on the hunt and the
    // settings button below run in any case. Having no quest system counts as having no quests.
    if (quests && !quests->Active().empty()) {
        Skip("boş takip sütunu", "karakterin görevi var");
    } else {
        const std::string text = Legacy().QuestTrace->Text->Text();
        Check(!ZelkW5HudTracker::Instance->QuestSectionShown(),
              Format("görev yokken takip sütununda görev bölümü yok (§3.10-5), gösterilen: {0}",
                     ZelkW5HudTracker::Instance->QuestSectionShown()));
        Check(text.empty(), "görev yokken izleyicide metin yok, yalnız başlık (katalog ⑤ T.2): '" + text + "'");
    }
    Check(!client->ui->AutoKill->LoopActive && !ZelkW5HudTracker::Instance->PillShown(),
          "oto av kapalıyken hap görünmüyor (§3.10-5)");
    // Passes in three cases, asked in this order: there is no such button, it lies outside the
    // HUD, or it is there but fully transparent. The opacity is read only once the first two are
    // ruled out.
    const auto settings = client->ui->Settings->MyNode().FindChild("AyarlarDugmesi");
    Check(!settings || !settings->IsBelow(Hud().Root()->MyNode())
              || Judges::Opacity(*settings->FindBelow<Engine::Ui::Graphic>()) == 0,
          "menü satırında Ayarlar düğmesi yok (§3.8)");
}

// ---- sizes

void ZelkW5HudTest::CheckSizes()
{
    const auto& look = UI::ZelkW5Theme::Current();
    const auto season = ZelkW5HudRadar::Instance->RadarButtonRect("Sezon");
    // Three buttons, «Bul», «Rehber» and two for zooming make 7, and the season button makes 8
    // when it is switched on. The expectation follows that button's own state, so both cases pass.
    const int32_t buttons = season && season->MyNode().ActiveSelf() ? 8 : 7;
    Step(Format("HUD v2 (seçenek {0}, tema {1})", Hud().HudLayout, look.Name));
    Check(
        ZelkW5HudRadar::Instance->RadarButtonCount() == buttons,
        Format("radar: 3 düğme + F2 «Bul» + J69 «Rehber» + 2 yakınlaştırma{0}; Posta (KARAR 27, PS.27-28) ve Mağaza düğmesi yok "
               "(catalog-3 §2 KARAR 1) ({1})",
               buttons == 8 ? " + TALVOR «Sezon»" : "", ZelkW5HudRadar::Instance->RadarButtonCount()));
    const auto blocking = Hud().HudScreenRects();
    float covered = 0;
    // Adds up the shares in percent: 192 by 108 on a screen of 1920 by 1080 is 1. Overlaps are
    // counted twice, so the total is only reported and not judged.
    for (const Rect& each : blocking)
        covered += each.Width * each.Height * 100 / float(width * height);
    Step(Format("HUD tıklama-engel dikdörtgenleri: {0}, toplam %{1:0.0} ekran (örtüşmeler dahil)", blocking.size(), covered));
    Check(blocking.size() > 7, "HudScreenRects yardımcısı dikdörtgen döndürüyor");

    const auto bar2 = Hud().Bar2Rect(), slot = ZelkW5HudBars::Instance->Bar2SlotRect(0);
    // The measurements below use both pieces, so a missing one ends the method here.
    if (!bar2 || !slot)
        return Fail("ikinci beceri çubuğu yok");
    Check(bar2->MyNode().Active(), "ikinci beceri çubuğu (orijinal genişletme sırası, Bar2 109) varsayılan açık");
    constexpr int32_t bar2Panel = 109;
    const auto shortcuts = Systems::ZelkSystems::Modules()->Shortcuts;
    std::vector<std::string> states;
    int32_t stored = 0;
    for (int32_t i = 0; i < 10; i++) {
        // Counts the slots the stored shortcuts fill, for the report only; an empty second bar is
        // not a fault.
        stored += shortcuts->At(bar2Panel, i).has_value();
        states.push_back(UI::ZelkW5SecondBar::KeyLabel(i) + ":" + ZelkW5HudBars::Instance->Bar2State(i));
    }
    Step(Format("ikinci çubuk = sunucu Bar2 kayıtları ({0}): {1}", stored, Base::Join(states, " · ")));
    Check(UI::ZelkW5SecondBar::KeyLabel(0) == "F1" && UI::ZelkW5SecondBar::KeyLabel(9) == "F10",
          "ikinci çubuk tuşları F1–F10 (orijinal EXT_QUICK varsayılanı)");
    // Ten slots have nine gaps between them and a pad at either end. With a slot of 40, a gap of 4
    // and a pad of 6 the bar is 400 + 36 + 12 = 448 wide and 40 + 12 = 52 high.
    Check(Close(slot->Width(), look.slot2Size) && Close(bar2->Height(), look.slot2Size + 2 * look.slot2Pad)
              && Close(bar2->Width(), 10 * look.slot2Size + 9 * look.slot2Gap + 2 * look.slot2Pad),
          Format("ikinci çubuk ölçüsü = tema varlığı '{0}': yuva {1} (slot2Size {2}), çubuk ({3}, {4})", look.Name, slot->Width(),
                 look.slot2Size, bar2->Width(), bar2->Height()));
    const Rect first = Judges::ScreenRect(Hud().BarRect()), second = Judges::ScreenRect(bar2);
    // Y is the lower edge and grows upwards, so the second bar's bottom is held against the first
    // one's top, with half a pixel allowed.
    Check(second.Y >= first.Top() - 0.5f,
          Format("ikinci çubuk birincinin üstünde, üst üste değil ({0:0} ≥ {1:0})", second.Y, first.Top()));

    const float chat = Hud().ChatRect()->Width();
    // On a narrow screen the chat may be smaller than the theme says, but only down to ChatMinW
    // and only if it then ends before the skill bar begins. A chat that shrank and still overlaps
    // the bar fails.
    const bool isNarrowed = chat >= ZelkW5HudChat::ChatMinW - 0.01f && chat < look.chatSize.X
                            && Judges::ScreenRect(Hud().ChatRect()).Right() <= first.X + 0.5f;
    Check((Hud().PlayerRect()->Size() - look.playerSize).Length() < 0.01f
              && Close(Hud().TrackerRect()->Width(), look.trackerWidth) && (Close(chat, look.chatSize.X) || isNarrowed),
          Format("oyuncu ({0}, {1}) / takip {2} = tema; sohbet {3} (tema {4}{5})", look.playerSize.X, look.playerSize.Y,
                 look.trackerWidth, chat, look.chatSize.X,
                 isNarrowed ? ", RTX-10d dar ekranda çubuğun solundaki yere daraldı" : ""));
    // Sprite and alpha must be the expected ones, and having no children shows that no second
    // shade was laid over the first.
    const auto shade = ZelkW5HudTracker::Instance->TrackerShadeImage;
    Check(shade && shade->Sprite() == UI::HudParts::TrackerShade() && Close(shade->Color().A, UI::HudParts::TrackerShadeAlpha)
              && shade->MyNode().ChildCount() == 0,
          "takip sütunu kutusuz: tek sağdan sola gradyan, ikinci solma bloğu yok (QA tur 1 #4)");
}

/// Pieces of a row stand on one line, clear of each other and on the screen.
void ZelkW5HudTest::CheckRows()
{
    // The screen rectangles below are read at once, so the layout is brought up to date first.
    Engine::Ui::Canvas::UpdateAll();
    const std::vector<Ref<Box>> rows[] = {{Hud().ChatRect(), Hud().BarRect(), Hud().MenuRect()},
                                          {Hud().PlayerRect(), Hud().TargetRect(), Hud().RadarRect()}};
    std::vector<std::string> faults;
    for (const auto& row : rows)
        for (size_t i = 0; i < row.size(); i++) {
            // A piece that doesn't exist takes part in no comparison, neither here nor as the
            // second of a pair.
            if (!row[i])
                continue;
            if (!Judges::IsOnScreen(row[i]))
                faults.push_back("ekran dışı " + row[i]->MyNode().Name);
            // Starting after i meets each pair once: three pieces give three comparisons,
            // neighbours as well as the two outer ones.
            for (size_t k = i + 1; k < row.size(); k++)
                if (row[k] && !Judges::AreClear(Judges::ScreenRect(row[i]), Judges::ScreenRect(row[k]), 0.5f))
                    faults.push_back(row[i]->MyNode().Name + " × " + row[k]->MyNode().Name);
        }
    Check(faults.empty(),
          Format("HUD sıraları ({0}×{1}) birbirine binmiyor: sohbet | beceri | menü, oyuncu | hedef | radar", width, height)
              + Judges::Named(faults));
    // Turns one reference unit into pixels and adds half a pixel for rounding. A bar 600 units
    // wide that takes up 900 pixels gives 1.5 + 0.5 = 2 pixels.
    const float unit = Judges::ScreenRect(Hud().BarRect()).Width / Hud().BarRect()->Width() + 0.5f;
    const float bottoms[] = {Judges::ScreenRect(rows[0][0]).Y, Judges::ScreenRect(rows[0][1]).Y,
                             Judges::ScreenRect(rows[0][2]).Y};
    // Skills and menu are each compared with the chat, not with one another.
    Check(Close(bottoms[0], bottoms[1], unit) && Close(bottoms[0], bottoms[2], unit),
          Format("ortak alt taban: sohbet {0:0.0}, beceri {1:0.0}, menü {2:0.0} px (±1 ref px)", bottoms[0], bottoms[1],
                 bottoms[2]));
}

// ---- what comes and goes

Routine ZelkW5HudTest::CastBar()
{
    // The gathering text is made up here, while the failure text is looked up in the interface's
    // language, so the later comparisons hold in each of them.
    const std::string gathering = "Toplanıyor…", failed = UI::ZelkUiText::T("W5.HUD.MOUNT_FAIL");
    ZelkW5HudCast::Instance->TestCast(gathering, 0.6f);
    co_await Frames(2);
    Check(ZelkW5HudCast::Instance->CastShown() && ZelkW5HudCast::Instance->CastText() == gathering,
          "döküm çubuğu: '" + ZelkW5HudCast::Instance->CastText() + "'");
    // Judged while the cast is still running, as the place matters only when the bar is visible.
    const Rect cast = Judges::ScreenRect(Hud().CastRect());
    Check(Judges::AreClear(cast, Judges::ScreenRect(Hud().BarRect()))
              && Judges::AreClear(cast, Judges::ScreenRect(Hud().Bar2Rect())),
          "döküm çubuğu beceri çubuklarıyla çakışmıyor");
    co_await Shot(Format("secenek{0}_{1}x{2}.png", Hud().HudLayout, width, height));
    // Ends the sample cast first, so that what is shown next can only come from the failed mount.
    ZelkW5HudCast::Instance->TestCast("", 0);
    ZelkW5HudCast::Instance->TestMountFail(0.4f);
    co_await Frames(1);
    // An empty failure text would equal an empty bar, so it has to have words before the
    // comparison counts.
    Check(ZelkW5HudCast::Instance->CastShown() && !failed.empty() && ZelkW5HudCast::Instance->CastShownText() == failed,
          "binme kesildi: çubukta 53517 '" + ZelkW5HudCast::Instance->CastShownText() + "' (BN.27)");
    // The wait may also end by its limit of 2, so the check after it asks again. The bar must be
    // gone before the late event is tried, or its old text would pass for the new one.
    co_await Await([] { return !ZelkW5HudCast::Instance->CastShown(); }, 2);
    Check(!ZelkW5HudCast::Instance->CastShown(), "binme çubuğu kesintiden sonra söner");
    ZelkW5HudCast::Instance->TestMountFailLate(0.6f);
    co_await Frames(1);
    Check(ZelkW5HudCast::Instance->CastShown() && ZelkW5HudCast::Instance->CastShownText() == failed,
          "geç gelen kesinti olayı da 53517 gösterir ('" + ZelkW5HudCast::Instance->CastShownText() + "')");
    co_await Shot("_binme_aksak");
    // Lets the bar fade before the method ends; this time the result isn't judged.
    co_await Await([] { return !ZelkW5HudCast::Instance->CastShown(); }, 2);
}

// Pretends that nobody uses the chat and watches its background fade. The idle state is forced, so
// the pretence has to be taken back at the end.
Routine ZelkW5HudTest::ChatFade()
{
    ZelkW5HudChat::Instance->TestChatIdle(true);
    // The fade is gradual; measured at once, the background would still be close to its full
    // strength.
    co_await Seconds(1.2f);
    Check(ZelkW5HudChat::Instance->ChatBackgroundAlpha() < 0.5f,
          Format("sohbet zemini boşta soluyor (α {0:0.00})", ZelkW5HudChat::Instance->ChatBackgroundAlpha()));
    co_await Shot(Format("secenek{0}_{1}x{2}_bosta.png", Hud().HudLayout, width, height));
    ZelkW5HudChat::Instance->TestChatIdle(false);
}

}
