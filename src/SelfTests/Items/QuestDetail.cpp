/*
 * Gives the log a quest, opens its detail and measures on screen where the text begins, where it
 * ends and whether scrolling reaches its last line. The text and the reward caption come from the
 * older log window, the scroll view and its bar from the W5 window. Each measurement needs a
 * finished layout, so frames pass and the canvases are updated after every change of selection or
 * scroll.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Judges.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5QuestWin.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Seconds;

namespace {

/// The text of a long quest begins at its first line, ends above the rewards, and can be read to its last word.
class QuestDetail final : public TezgahStep {
    static constexpr int32_t Quest = 20030;

    Routine Play() override
    {
        const auto log = client->ui->Quests;
        const auto* const window = UI::ZelkW5Windows::Instance->Find<UI::ZelkW5QuestWin>();
        const auto* const def = Quests::ZelkQuests::Def(Quest);
        Check(log && window && def, "görev penceresi (eski + W5) + ZelkQuests");
        if (!log || !window || !def)
            co_return;
        // Toggle would open a closed log, so the state is asked first.
        undo.Later([log] {
            if (log->Open())
                log->Toggle();
        });
        Protocol::Game::TaskListEntry task;
        task.Id = Quest;
        task.SceneType = 64174;
        task.Flow = 99;
        // Money and experience come from the quest's own definition, so the entry agrees with it.
        task.Money = def->Money;
        task.Exp = def->Exp;
        Inject(Net::TaskListEvent{.Tasks = {task}});
        co_await Frames(1);
        if (!log->Open())
            log->Toggle();
        co_await Seconds(0.4f);
        log->Select(Quest);
        co_await Frames(3);
        // Forces the layout now; the rectangles below would otherwise be those from before the
        // selection.
        Engine::Ui::Canvas::UpdateAll();

        const auto text = log->DetailLabel;
        const auto view = window->DetailScrollRect;
        const auto reward = log->Win->Text("award_title");
        Check(text && view && reward && !log->DetailText().empty(),
              Format("görev {0} ayrıntısı ({1} harf), kaydırma kutusu, «ÖDÜL:»", Quest, Base::Utf16Length(log->DetailText())));
        if (!text || !view || !reward)
            co_return;
        const auto port = view->Viewport();
        const Rect shown = Judges::ScreenRect(port), caption = Judges::ScreenRect(&reward->Box());
        // Screen Y grows upwards: Y is the lower edge and Top() the upper one. The text box must
        // end above the caption, give or take half a pixel.
        Check(shown.Y >= caption.Top() - 0.5f,
              Format("ayrıntı kutusunun altı ({0:0}) «ÖDÜL:» başlığının üstünde ({1:0}) — P51", shown.Y, caption.Top()));
        const float length = text->PreferredHeight();
        // A text up to one pixel taller than the box counts as fitting, so rounding doesn't demand
        // a scroll bar.
        const bool isLong = length > port->Height() + 1;
        Check(!isLong || window->DetailBar->Active(), Format("metin {0:0} / kutu {1:0}: {2}", length, port->Height(),
                                                             isLong ? "uzun → kaydırma çubuğu görünür" : "sığıyor"));
        // Position 1 is the top and 0 the bottom. A text that fits may report any position.
        Check(view->Position().Y > 0.99f || !isLong, "yeni görev en üstten başlıyor");
        co_await Shot("gorev_ayrinti_ust");

        view->SetVerticalPosition(0);
        co_await Frames(1);
        Engine::Ui::Canvas::UpdateAll();
        // Measures the drawn letters, not the label's box, which could reach lower than the last
        // line.
        const float last = Judges::InkOnScreen(*text).Y;
        Check(last >= shown.Y - 1 && last <= shown.Top() + 1,
              Format("en alta kaydırınca son satır kutunun içinde ({0:0} ∈ {1:0}-{2:0}) — «konuş.» gizli kalmıyor", last, shown.Y,
                     shown.Top()));
        co_await Shot("gorev_ayrinti_alt");
        view->SetVerticalPosition(1);
    }
};

const TezgahStep::Entry<QuestDetail> questDetail(10, "gorev");

}

}
