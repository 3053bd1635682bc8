/*
 * Gives a level 49 character eight quests, seven of them followed, and measures on the screen what
 * the tracker, the quest log and the labels on the ground make of the data. Steps loads the
 * mission table, builds the list with Entry and runs Tracker, Window and Ground. Window opens the
 * log, goes through the reward cases and the button to give a quest up, and closes the log again.
 * Expected money and experience come from the table, expected items from RewardCases. Ground
 * doesn't need the quests; it injects items of its own.
 */
#include "Base/Errors.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkLabel.h"
#include "GameData/Tables/MissionTable.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5QuestWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Box;
using Engine::Ui::Canvas;
using Engine::Ui::Label;
using GameData::Tables::MissionDef;
using GameData::Tables::MissionTable;
using Items::ZelkItemDb;
using Protocol::Game::TaskListEntry;
using Quests::ZelkQuests;

/// More followed quests than the tracker has room for, the rewards of the chosen one, its button to give it up, and coloured
/// names on the ground.
class ZelkW5J49Test final : public Scenario {
    Routine Steps() override;
    Routine Tracker();
    Routine Window();
    // The items are taken by value, because the coroutine still reads them after its waits.
    Routine Rewards(int32_t quest, std::vector<std::pair<int32_t, int32_t>> items);
    Routine RewardTip(int32_t quest, int32_t item, Ref<Engine::Ui::Image> icon);
    Routine Abandon();
    Routine Ground();

    TaskListEntry Entry(int32_t id, bool trace) const;
    static bool VisibleInBox(const Label& text, const Box& box, std::string_view what);

    // Stays empty if loading fails. Steps ends in that case, so the other methods use it without
    // asking.
    std::optional<MissionTable> _table;
    Ref<UI::ZelkQuestUi> _log;
};

namespace {

// The order counts: Tracker expects the first quest at the top of the text and the last one at its
// end. The first one also gets the pictures of its rewards.
constexpr int32_t Tracked[] = {20237, 8048, 3805, 3806, 8041, 8055, 8059}, NotTracked = 20233;

/// What some quests pay, besides money and experience.
struct Reward {
    int32_t Quest;
    std::vector<std::pair<int32_t, int32_t>> Items;    // and how many of each
};
// The items must stand in the order of their slots. The second quest isn't followed and must show
// its reward all the same; the last one has no items, so nothing may follow its money and
// experience.
const Reward RewardCases[] = {{20237, {{423153, 3}, {424810, 5}}}, {20233, {{424810, 5}}}, {8059, {}}};

const Scenario::Entry<ZelkW5J49Test> w5J49Test({.Switch = "-zelkW5J49Test",
                                                .Tag = "[W5-J49]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Level = 49, .Hp = 2874, .Mp = 1870, .Detail = "çevrimdışı J49 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j49_",
                                                .Folder = "j49_test"});

std::string ShownTip() { return UI::ZelkW5ItemTip::IsShown() ? std::string(UI::ZelkW5ItemTip::ShownText()) : ""; }

}

TaskListEntry ZelkW5J49Test::Entry(int32_t id, bool trace) const
{
    // Quests below this id may be given up: 8055 may, 20237 may not. Abandon depends on it.
    constexpr int32_t firstMainQuest = 20000;
    TaskListEntry quest;
    quest.Id = id;
    quest.Flow = 1;
    quest.CanDel = id < firstMainQuest;
    quest.CueTrace = trace;
    // Scene and task type for a quest that the table doesn't know; a row found below replaces
    // both.
    quest.SceneType = 64175;
    quest.TaskType = 1;
    if (const MissionDef* const row = _table->Find(id)) {
        quest.SceneType = row->SceneType;
        quest.TaskType = row->TaskType;
        quest.Money = row->Money;
        quest.Exp = row->Exp;
        quest.Groups = row->Groups;
        quest.Counts = row->Counts;
    }
    return quest;
}

Routine ZelkW5J49Test::Steps()
{
    try {
        _table =
            MissionTable::Load(std::filesystem::path(Game::ZelkClientData::Root) / "erdata" / "Data" / MissionTable::FileName);
    } catch (const std::exception& error) {
        // The failure is only noted here. The table stays empty, and the check further down fails
        // and ends the run.
        Step(std::string("✘ task_info_table: ") + error.what());
    }
    co_await Await([] { return ZelkQuests::Instance && UI::HudPlaces::Instance; }, 6);
    co_await Seconds(1);
    _log = client->ui->Quests;
    const bool isReady = ZelkQuests::Instance && _log && UI::HudPlaces::Instance && _table;
    Check(isReady, "ZelkQuests + görev penceresi + W5 HUD + görev tablosu");
    if (!isReady)
        co_return;
    Net::TaskListEvent list;
    for (const int32_t id : Tracked)
        list.Tasks.push_back(Entry(id, true));
    list.Tasks.push_back(Entry(NotTracked, false));
    Inject(list);
    co_await Seconds(0.5);
    co_await Tracker();
    co_await Window();
    co_await Ground();
}

// ---- the tracker

/// Whether its first and its last letter lie between the box's edges.
bool ZelkW5J49Test::VisibleInBox(const Label& text, const Box& box, std::string_view what)
{
    // Only the height is compared, not the left and right edges, and a letter may stick out by
    // this much.
    constexpr float slack = 1.5f;    // pixels
    // The text is put together again from the characters that were laid out, so a place in it can
    // be led back to a letter and its box.
    std::string letters;
    std::vector<size_t> ends;    // of each letter, in bytes
    for (const auto& character : text.Layout().Characters) {
        Base::AppendUtf8(letters, character.Code);
        ends.push_back(letters.size());
    }
    // An empty name counts as not visible. Searching for it would succeed at 0, and its last byte
    // would lie before its first.
    const size_t at = what.empty() ? letters.npos : letters.find(what);
    if (at == letters.npos)
        return false;
    const Engine::Rect room = Judges::ScreenRect(Box::Of(box.MyNode()));
    for (const size_t byte : {at, at + what.size() - 1}) {
        // Finds the letter to which a byte belongs. For "Gö" the ends are 1 and 3; byte 2, the
        // second half of the ö, gives the first end above 2, which is letter 1. So the last byte
        // of a name may lie in the middle of a letter.
        const auto letter = int(std::ranges::upper_bound(ends, byte) - ends.begin());
        const Engine::Rect area = text.BoxOf(letter);
        const auto height = [&](float y) { return text.Box().ToScreen({area.X, y}, text.Box().CanvasCamera()).Y; };
        // Y grows upwards here, so Top is the larger value. The letter's box is in the text's own
        // coordinates and is taken to the screen first, where the room was measured.
        if (height(area.Top()) > room.Top() + slack || height(area.Y) < room.Y - slack)
            return false;
    }
    return true;
}

Routine ZelkW5J49Test::Tracker()
{
    const auto trace = client->ui->MainHud ? client->ui->MainHud->QuestTrace : nullptr;
    Check(trace && trace->Text, "görev izleyici");
    if (!trace || !trace->Text)
        co_return;
    // Gives the tracker time to take in the list, then brings the layout up to date, since sizes
    // and letters are measured below.
    co_await Seconds(0.4);
    Canvas::UpdateAll();
    const auto name = [](int32_t id) {
        const auto quest = ZelkQuests::Instance->Find(id);
        return quest ? quest->Name() : "";
    };
    std::vector<std::string> missing;
    // A quest that the log doesn't know has no name and is reported by its id; one that is merely
    // absent from the tracker is reported by name.
    for (const int32_t id : Tracked)
        if (const std::string wanted = name(id); wanted.empty() || trace->Shown().find(wanted) == std::string::npos)
            missing.push_back(wanted.empty() ? Format("{0}", id) : wanted);
    Check(missing.empty(), Format("izlenen {0} görevin hepsi listede (orijinal hepsini ekler){1}", std::size(Tracked),
                                  missing.empty() ? "" : "; eksik: " + Base::Join(missing, ", ")));
    const Label& text = *trace->Text;
    Check(!text.CutOff(), "izleyici metni kesilmiyor (taşma yok, kaydırma var)");
    const Box& box = *Box::Of(trace->MyNode());
    const auto bar = trace->MyNode().FindBelow<Engine::Ui::ScrollBar>(true);
    // The bar may exist and still be switched off, so its being there isn't enough.
    const bool hasBar = bar && bar->MyNode().Active();
    Step(Format("kutu {0:0} px, metin {1:0} px, kaydırma çubuğu {2}", box.Height(), text.PreferredHeight(),
                hasBar ? "görünür" : "yok"));
    Check(hasBar, "metin kutudan uzun → kaydırma çubuğu görünür");
    const std::string first = name(Tracked[0]), last = name(*std::rbegin(Tracked));
    Check(VisibleInBox(text, box, first), "ilk görev «" + first + "» kutuda görünüyor (en üst)");
    co_await Shot("takip_ust");

    // Three notches downwards must move the text up, which is a larger Y. The margin of 1 keeps a
    // tiny shift from passing as scrolling.
    const float before = text.Box().Position().Y;
    for (int32_t notch = 0; notch < 3; notch++)
        co_await Hands::Wheel(box, -1);
    Canvas::UpdateAll();
    const float after = text.Box().Position().Y;
    Check(after > before + 1, Format("fare tekeri izleyiciyi kaydırıyor (metin {0:0} → {1:0})", before, after));
    if (!bar)
        co_return;
    // On this bar 1 is the bottom and 0 the top. After the wheel the place of the text isn't known
    // exactly, so both ends are set outright.
    bar->SetValue(1);
    co_await Frames(2);
    Check(VisibleInBox(text, box, last), "çubuk en alta → son görev «" + last + "» kutuda görünüyor");
    co_await Shot("takip_alt");
    bar->SetValue(0);
    co_await Frames(1);
    Check(VisibleInBox(text, box, first), "çubuk en üste → ilk görev yine görünüyor");
}

// ---- the quest log

Routine ZelkW5J49Test::Window()
{
    // Toggle would close a log that is already open.
    if (!_log->Open())
        _log->Toggle();
    co_await Seconds(0.4);
    Step("ağaç: " + Base::Replace(_log->RowsText(), "\n", " | "));
    constexpr int32_t sample = 8041;    // the log sorts its quests by these
    const MissionDef* const row = _table->Find(sample);
    Step(Format("görev {0}: sahne türü {1} «{2}», görev türü {3} (sunucu tablodan yollar)", sample, row ? row->SceneType : 0,
                row ? Game::ZelkTexts::TryGet(row->SceneType).value_or("?") : "?", row ? row->TaskType : 0));
    for (const Reward& reward : RewardCases)
        co_await Rewards(reward.Quest, reward.Items);
    co_await Abandon();
    _log->Toggle();
    co_await Frames(1);
}

/// Money and experience come first, the items behind them.
Routine ZelkW5J49Test::Rewards(int32_t quest, std::vector<std::pair<int32_t, int32_t>> items)
{
    using UI::ZelkQuestUi;
    _log->Select(quest);
    co_await Frames(2);
    Canvas::UpdateAll();
    Check(_log->Selected == quest, Format("{0} seçili", quest));
    // Counts the slots that really show something: the image is there, active and has a sprite.
    size_t shown = 0;
    for (const char* const slot : ZelkQuestUi::RewardPictures) {
        const auto image = _log->Win->Image(slot);
        shown += image && image->Active() && image->Sprite();
    }
    const MissionDef* const row = _table->Find(quest);
    // Money and experience take a slot each, but only if the quest pays them. One that pays both
    // and gives two items must show 4 pictures, with the items in slots 2 and 3; with money alone
    // they move up to 1 and 2.
    const size_t base = row ? size_t(row->Money > 0) + size_t(row->Exp > 0) : 0;
    Check(shown == base + items.size(),
          Format("{0}: ödül kutusunda {1} simge (beklenen {2} deneyim/para + {3} eşya)", quest, shown, base, items.size()));
    for (size_t i = 0; i < items.size(); i++) {
        const auto [item, count] = items[i];
        const size_t slot = base + i;
        const auto icon = _log->Win->Image(ZelkQuestUi::RewardPictures.at(slot));
        const auto drawn = icon ? icon->Sprite() : nullptr;
        // Compares the sprites themselves, so a different icon in the slot fails even if it looks
        // alike.
        Check(icon && icon->Active() && drawn && drawn == ZelkItemDb::Icon(item),
              Format("{0}: yuva {1} = eşya {2} «{3}» simgesi ({4})", quest, slot, item, ZelkItemDb::Name(item),
                     drawn ? drawn->Name : "yok"));
        const auto label = _log->Win->Text(ZelkQuestUi::RewardCounts.at(slot));
        const std::string text = label && label->Active() ? label->ShownText() : "";
        Check(text == Format("{0}", count), Format("{0}: yuva {1} adedi «{2}» (beklenen {3})", quest, slot, text, count));
        // The tip is tried on the first item only, as it moves the pointer onto the icon and away
        // again.
        if (i == 0 && icon)
            co_await RewardTip(quest, item, icon);
    }
    if (quest == Tracked[0])
        co_await Shot("odul");
}

Routine ZelkW5J49Test::RewardTip(int32_t quest, int32_t item, Ref<Engine::Ui::Image> icon)
{
    co_await Hands::Point(icon);
    co_await Frames(2);
    // The name is compared as the player reads it, after formatting, because the raw name may hold
    // colour codes.
    const std::string name = Game::ZelkTexts::Format(ZelkItemDb::Name(item)).Shown(), tip = ShownTip();
    Check(!name.empty() && tip.find(name) != tip.npos,
          Format("{0}: eşya simgesinin üstünde eşya ipucu ({1})", quest, tip.empty() ? "yok" : tip.substr(0, tip.find('\n'))));
    if (quest == Tracked[0])
        co_await Shot("odul_ipucu");
    // Far from the icon, so that the tip has to close and can't disturb what is measured next.
    constexpr Vec2 corner{5, 5};
    co_await Hands::Point(corner);
    co_await Frames(1);
    Check(!UI::ZelkW5ItemTip::IsShown(), Format("{0}: imleç çıkınca ipucu kapanıyor", quest));
}

Routine ZelkW5J49Test::Abandon()
{
    // Its id is below the limit in Entry, so it is sent as a quest that can be given up.
    constexpr int32_t mayBeGivenUp = 8055;
    _log->Select(mayBeGivenUp);
    co_await Frames(2);
    Canvas::UpdateAll();
    Check(_log->AbandonVisible(), Format("{0} bırakılabilir → GÖREVİ BIRAK görünür", mayBeGivenUp));
    // The log may be drawn by the W5 window or by its own one. If the W5 window is found, its
    // parts are measured, otherwise those of the log.
    const auto* const skin = UI::ZelkW5Windows::Instance ? UI::ZelkW5Windows::Instance->Find<UI::ZelkW5QuestWin>() : nullptr;
    const Ref<Box> button = skin && skin->Abandon ? skin->Abandon->Rect() : _log->Win->Get("RB_TASKINTRO");
    const auto shown = skin ? skin->Win->Body->MyNode().FindDeep("GoreviIzle") : nullptr;
    // With the W5 window but without its node this stays null and the check below fails. Falling
    // back to the log's own box would measure something that isn't the one on display.
    const Ref<Box> box = shown ? Box::Of(*shown) : skin ? nullptr : _log->Win->Get("IsTraceTask");
    const Ref<Label> caption = shown ? shown->FindBelow<Label>() : skin ? nullptr : _log->Win->Text("LABEL_XIANSUO");
    if (!button || !box || !caption)
        co_return Fail("düğme / onay kutusu / yazı bulunamadı");
    Check(button->Active() && box->Active() && Judges::IsSeen(*caption), "GÖREVİ BIRAK, onay kutusu ve yazısı ekranda");
    // All three are taken in screen coordinates, so parts from different parents can be compared.
    // The caption is measured by its ink, since its box may be wider than the letters.
    const Engine::Rect buttonAt = Judges::ScreenRect(button), boxAt = Judges::ScreenRect(box),
                       captionAt = Judges::InkOnScreen(*caption);
    Step(Format("ekranda: düğme {0}, kutu {1}, «{2}» {3}", Judges::Text(buttonAt), Judges::Text(boxAt), caption->ShownText(),
                Judges::Text(captionAt)));
    Check(Judges::AreClear(buttonAt, boxAt), "GÖREVİ BIRAK «Görevi İzle» onay kutusuyla çakışmıyor");
    Check(Judges::AreClear(buttonAt, captionAt), "GÖREVİ BIRAK «Görevi İzle» yazısıyla çakışmıyor");
    Check(buttonAt.X > boxAt.Right(), "düğme onay kutusunun sağında (orijinal sıra: yazı, kutu, düğme)");
    // Only the W5 window has a label on its button that can be measured here.
    if (skin && skin->Abandon && skin->Abandon->label) {
        const Label& label = *skin->Abandon->label;
        Check(Judges::LabelFits(skin->Abandon), Format("düğme yazısı «{0}» sığıyor ({1:0} ≤ {2:0})", label.ShownText(),
                                                       label.PreferredWidth(), label.Box().Width()));
    }
    // The frame has to come from the same window as the button, or lying inside it would say
    // nothing.
    const Engine::Rect window = Judges::ScreenRect(skin ? skin->Rect() : Ref<Box>(&_log->Win->Rect()));
    Check(Judges::IsInside(buttonAt, window), "düğme pencerenin içinde");
    co_await Shot("birak");
}

// ---- names with colours

Routine ZelkW5J49Test::Ground()
{
    // Counted up from here, so the items get 900001, 900002 and 900003, and are looked up by the
    // same numbers below.
    constexpr uint32_t firstCrid = 900001;
    constexpr size_t most = 3;
    const auto ground = Items::ZelkGroundItems::Instance;
    Check(bool(ground), "yer eşyaları");
    if (!ground)
        co_return;
    std::vector<const Items::ZelkItemDef*> colored = ZelkItemDb::All();
    std::erase_if(colored, [](const auto* item) { return item->Name.find("&2") == std::string::npos; });
    // Sorted by id, so that the same items are picked at each run with the same data.
    std::ranges::sort(colored, {}, &Items::ZelkItemDef::Id);
    // Taken before the list is cut, because the report gives the full number.
    const size_t count = colored.size();
    Check(!colored.empty(), "renk kodlu eşya adı var (J47: «&22…»)");
    // The smaller of the two keeps resize from growing the list: with two items found, a plain 3
    // would add a null pointer that the loops below would follow.
    colored.resize(std::min(most, count));
    std::vector<std::string> first;
    for (const auto* const item : colored)
        first.push_back(Format("{0} «{1}»", item->Id, item->Name));
    Step(Format("adında renk kodu olan eşya: {0} (ilk: {1})", count, Base::Join(first, ", ")));
    const Vec2 place = Spec.World.Place;
    for (size_t i = 0; i < colored.size(); i++) {
        Protocol::Game::ItemObjInitData init;
        // The first item lies there as a pile of three, the others singly.
        init.Count = i == 0 ? 3 : 1;
        // Spreads the items around the character's place: the offsets are (-4, -2.5), (0, -1) and
        // (4, 0.5).
        init.PosX = place.X - 4 + 4 * float(i);
        init.PosZ = place.Y - 2.5f + 1.5f * float(i);
        Inject(Net::GroundItemEvent{
            .Crid = firstCrid + uint32_t(i), .ExcelId = uint32_t(colored[i]->Id), .Init = init, .Active = true});
    }
    co_await Seconds(0.5);
    for (size_t i = 0; i < colored.size(); i++) {
        const auto found = ground->Items.find(firstCrid + uint32_t(i));
        const auto item = found == ground->Items.end() ? nullptr : found->second;
        // An item that didn't appear, or has no label, gives an empty text and fails the check
        // below instead of stopping the run.
        const std::string label = item && item->label ? item->label->text->Text() : "", name = item ? item->displayName : "";
        // Neither the label nor the name may still hold a raw "&", which would mean that a code
        // was passed on unread.
        Check(!label.empty() && label.find('&') == label.npos && name.find('&') == name.npos,
              "yer etiketi «" + name + "» — ham «&» yok (etiket: " + label + ")");
        // The codes must not simply have been stripped either: what the formatter makes of the raw
        // name has to be found in the label, colours included.
        const std::string tagged = Game::ZelkTexts::Format(colored[i]->Name).Source();
        Check(label.find(tagged) != label.npos, "etiket orijinal renk kodunu renk olarak taşıyor (" + tagged + ")");
    }
    co_await Shot("yer");
}

}
