#include "Base/Regex.h"
#include "Base/Text.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Hud/ZelkW5HudTest.h"
#include "SelfTests/Judges.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/ZelkQuestTrace.h"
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
using UI::ZelkW5HudTip;

namespace {

bool Near(float a, float b, float by = 0.01f) { return std::abs(a - b) < by; }

}

// ---- explanations

Routine ZelkW5HudTest::Tooltips()
{
    Engine::Ui::PointerEvent pointer;
    const auto read = [&](const Ref<ZelkW5HudTip>& tip) {
        tip->PointerEntered(pointer);
        const std::string text = Hud().TipShown();
        tip->PointerLeft(pointer);
        return text;
    };
    std::vector<std::string> wrong;
    int32_t good = 0;
    for (const auto& tip : Hud().Root()->MyNode().All<ZelkW5HudTip>()) {    // hidden marks of the radar have no text
        const std::string text = read(tip);
        const bool isRaw = text.empty() || text.starts_with('#') || text.starts_with("W5.");
        good += !isRaw;
        if (isRaw)
            wrong.push_back(tip->MyNode().Name + "='" + text + "'");
    }
    Check(good > 14 && wrong.empty(), Format("W5 ipuçları orijinal metinle ({0})", good) + Judges::Named(wrong));

    constexpr struct {
        const char *Button, *Text, *Key;
    } legacy[] = {{"BN_FUNC_0", "DIALOG_ZHENGLIAOSHI_0407_679_6801", "(C)"},
                  {"BN_FUNC_6", "LABEL_JIEMIAN_1875_5", "(P)"},
                  {"BN_FUNC_12", "LABEL_ANNIU_XITONG_001", "(ESC)"},
                  {"BN_FUNC_11", "DIALOG_ZHENGLIAOSHI_1031_1581_2270", "(V)"},
                  {"BN_FUNC_1", "LABEL_CHONGWUMIANGBAN_0901_013_996", ""}};
    for (const auto& row : legacy) {
        const auto control = Legacy().QuickBar->Get(row.Button);
        const auto tip = control ? control->Find<ZelkW5HudTip>() : nullptr;
        if (!tip || (read(tip) != Game::ZelkTexts::ByKey(row.Text) + row.Key && !UI::ZelkUiText::Pseudo()))
            wrong.push_back(Format("{0} '{1}'", row.Button, tip ? read(tip) : "yok"));
    }
    Check(wrong.empty(), "eski düğmelerin ipuçları (M.1, M.7-M.10, ES.19)" + Judges::Named(wrong));
    co_await Hands::Point(Legacy().QuickBar->Get("BN_FUNC_11"));
    co_await Frames(2);
    co_await Shot("ipucu_v");
    co_await Hands::Point(Vec2{float(width) / 2, float(height) / 2});
}

Routine ZelkW5HudTest::Experience()
{
    static const Base::Regex percent("^\\d+\\.\\d\\d%$");
    Check(!Hud().ExpPercentShown && Hud().ExpText().empty(), "deneyim yüzdesi varsayılan gizli (katalog ⑦ E.1)");
    Hud().ExpPercentShown = true;
    co_await Seconds(0.25f);
    Check(percent.Matches(Hud().ExpText()), "deneyim yüzdesi açıkken \"%.2f%%\": '" + Hud().ExpText() + "'");
    Hud().ExpPercentShown = false;
    co_await Seconds(0.25f);
}

/// Without quests and without a hunt there is nothing to follow.
void ZelkW5HudTest::CheckEmptyTracker()
{
    const auto quests = Quests::ZelkQuests::Instance;
    if (quests && !quests->Active().empty())
        Skip("boş takip sütunu", "karakterin görevi var");
    else
        Check(!Hud().QuestSectionShown() && Legacy().QuestTrace->Text->Text().empty(),
              "görev yokken takip sütununda görev bölümü ve metin yok (§3.10-5)");
    Check(!client->ui->AutoKill->LoopActive && !Hud().PillShown() && Hud().AutoStatusText().empty(),
          "oto av kapalıyken hap görünmüyor (§3.10-5), uydurma durum satırı yok");
}

// ---- sizes

void ZelkW5HudTest::CheckSizes()
{
    const auto& look = UI::ZelkW5Theme::Current();
    const auto season = Hud().RadarButtonRect("Sezon");
    const int32_t buttons = season && season->MyNode().ActiveSelf() ? 8 : 7;
    Check(Hud().RadarButtonCount() == buttons, Format("radar: {0} düğme", Hud().RadarButtonCount()));
    Check(Hud().HudScreenRects().size() > 7, Format("HUD tıklama-engel dikdörtgenleri: {0}", Hud().HudScreenRects().size()));

    const auto bar2 = Hud().Bar2Rect(), slot = Hud().Bar2SlotRect(0);
    if (!bar2 || !slot)
        return Fail("ikinci beceri çubuğu yok");
    Check(bar2->MyNode().Active() && UI::ZelkW5SecondBar::KeyLabel(0) == "F1" && UI::ZelkW5SecondBar::KeyLabel(9) == "F10",
          "ikinci beceri çubuğu varsayılan açık, tuşları F1–F10");
    Check(Near(slot->Width(), look.slot2Size) && Near(bar2->Height(), look.slot2Size + 2 * look.slot2Pad)
              && Near(bar2->Width(), 10 * look.slot2Size + 9 * look.slot2Gap + 2 * look.slot2Pad),
          Format("ikinci çubuk ölçüsü = tema: yuva {0}, çubuk {1} × {2}", slot->Width(), bar2->Width(), bar2->Height()));
    const Rect first = Judges::ScreenRect(Hud().BarRect()), second = Judges::ScreenRect(bar2);
    Check(second.Y >= first.Top() - 0.5f,
          Format("ikinci çubuk birincinin üstünde, üst üste değil ({0:0} ≥ {1:0})", second.Y, first.Top()));

    const float chat = Hud().ChatRect()->Width();
    const bool isNarrowed = chat >= ZelkW5Hud::ChatMinW - 0.01f && chat < look.chatSize.X
                            && Judges::ScreenRect(Hud().ChatRect()).Right() <= first.X + 0.5f;
    Check((Hud().PlayerRect()->Size() - look.playerSize).Length() < 0.01f && Near(Hud().TrackerRect()->Width(), look.trackerWidth)
              && (Near(chat, look.chatSize.X) || isNarrowed),
          Format("oyuncu ve takip = tema; sohbet {0} (tema {1})", chat, look.chatSize.X));
    const auto shade = Hud().TrackerShadeImage;
    Check(shade && shade->Sprite() == ZelkW5Hud::TrackerShade() && Near(shade->Color().A, ZelkW5Hud::TrackerShadeAlpha)
              && shade->MyNode().ChildCount() == 0,
          "takip sütunu kutusuz: tek sağdan sola gradyan, ikinci solma bloğu yok (QA tur 1 #4)");
}

/// Pieces of a row stand on one line, clear of each other and on the screen.
void ZelkW5HudTest::CheckRows()
{
    Engine::Ui::Canvas::UpdateAll();
    const std::vector<Ref<Box>> rows[] = {{Hud().ChatRect(), Hud().BarRect(), Hud().MenuRect()},
                                          {Hud().PlayerRect(), Hud().TargetRect(), Hud().RadarRect()}};
    std::vector<std::string> faults;
    for (const auto& row : rows)
        for (size_t i = 0; i < row.size(); i++) {
            if (!row[i])
                continue;
            if (!Judges::IsOnScreen(row[i]))
                faults.push_back("ekran dışı " + row[i]->MyNode().Name);
            for (size_t k = i + 1; k < row.size(); k++)
                if (row[k] && !Judges::AreClear(Judges::ScreenRect(row[i]), Judges::ScreenRect(row[k]), 0.5f))
                    faults.push_back(row[i]->MyNode().Name + " × " + row[k]->MyNode().Name);
        }
    Check(faults.empty(),
          Format("HUD sıraları ({0}×{1}) birbirine binmiyor: sohbet | beceri | menü, oyuncu | hedef | radar", width, height)
              + Judges::Named(faults));
    const float unit = Judges::ScreenRect(Hud().BarRect()).Width / Hud().BarRect()->Width() + 0.5f;
    const float bottoms[] = {Judges::ScreenRect(rows[0][0]).Y, Judges::ScreenRect(rows[0][1]).Y,
                             Judges::ScreenRect(rows[0][2]).Y};
    Check(Near(bottoms[0], bottoms[1], unit) && Near(bottoms[0], bottoms[2], unit),
          "ortak alt taban: sohbet, beceri, menü " + List(bottoms, " / ", "{0:0.0}") + " px (±1 ref px)");
}

// ---- what comes and goes

Routine ZelkW5HudTest::CastBar()
{
    const std::string gathering = "Toplanıyor…", failed = UI::ZelkUiText::T("W5.HUD.MOUNT_FAIL");
    Hud().TestCast(gathering, 0.6f);
    co_await Frames(2);
    Check(Hud().CastShown() && Hud().CastText() == gathering, "döküm çubuğu: '" + Hud().CastText() + "'");
    const Rect cast = Judges::ScreenRect(Hud().CastRect());
    Check(Judges::AreClear(cast, Judges::ScreenRect(Hud().BarRect()))
              && Judges::AreClear(cast, Judges::ScreenRect(Hud().Bar2Rect())),
          "döküm çubuğu beceri çubuklarıyla çakışmıyor");
    co_await Shot("dokum");
    Hud().TestCast("", 0);
    Hud().TestMountFail(0.4f);
    co_await Frames(1);
    Check(Hud().CastShown() && !failed.empty() && Hud().CastShownText() == failed,
          "binme kesildi: çubukta 53517 '" + Hud().CastShownText() + "' (BN.27)");
    co_await Await([this] { return !Hud().CastShown(); }, 2);
    Check(!Hud().CastShown(), "binme çubuğu kesintiden sonra söner");
    Hud().TestMountFailLate(0.6f);
    co_await Frames(1);
    Check(Hud().CastShown() && Hud().CastShownText() == failed, "geç gelen kesinti olayı da 53517 gösterir");
    co_await Await([this] { return !Hud().CastShown(); }, 2);
}

Routine ZelkW5HudTest::ChatFade()
{
    Hud().TestChatIdle(true);
    co_await Seconds(1.2f);
    Check(Hud().ChatBackgroundAlpha() < 0.5f, Format("sohbet zemini boşta soluyor (α {0:0.00})", Hud().ChatBackgroundAlpha()));
    Hud().TestChatIdle(false);
}

}
