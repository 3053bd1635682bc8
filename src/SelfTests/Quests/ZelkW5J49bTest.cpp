/*
 * Plays seven scripted situations offline, one after another, and checks what the player would see
 * or hit in each. A situation is set up by calling a module directly, injecting a network event or
 * using a preview call; then some frames pass and the interface is examined. Click checks ask the
 * event system which node is topmost at the middle of a control before the scripted hand presses
 * it, so a covered control is reported with the path of what covers it. The steps share one
 * client, and windows or settings changed for one step are put back through undo or a second
 * toggle before the next begins.
 */
#include "Base/EnumName.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "SelfTests/Scenario.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkClientObjBubble.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Login/ZelkW5LoginUi.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5SvGuides.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Node;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Box;
using Items::ZelkItemDb;
using Systems::ZelkSystems;

/// Clicks reach what they are aimed at, whatever else is open; and some things that must not be seen: an effect before it has a
/// picture, a speech without a speaker, the end of a search that nobody answers.
class ZelkW5J49bTest final : public Scenario {
    Routine Steps() override;
    Routine FirstFrameOfEffect();
    Routine ItemTipOverBag();
    Routine LastQuest();
    Routine DepotOverBag();
    Routine NamelessSpeech();
    Routine LoadingFades();
    Routine UnansweredPath();

    void SetBag(bool open) const;
    static std::string Where(const Ref<Node>& node);
};

namespace {

// The run is offline, so the character's place, level and points are given here.
const Scenario::Entry<ZelkW5J49bTest>
    w5J49bTest({.Switch = "-zelkW5J49bTest",
                .Tag = "[W5-J49B]",
                .Kind = ScenarioKind::Offline,
                .World = {.Place = {454, 763}, .Level = 35, .Hp = 1756, .Mp = 3230, .Detail = "çevrimdışı J49b testi"},
                .Form = ReportForm::Lines,
                .Files = "j49b_",
                .Folder = "j49b_test"});

// Aims at the middle of the control. A null control gives a null node, so callers can pass on the
// result of a failed lookup.
Ref<Node> TopHit(const Ref<Box>& control)
{
    return control ? Engine::Ui::EventSystem::Current()->TopHit(Eyes::MiddleOf(*control)).Node : nullptr;
}

// A hit counts when it lies in the control's own subtree, so a picture or label inside a button
// doesn't fail the check. No control or no hit gives false.
bool Reaches(const Ref<Box>& control)
{
    const Ref<Node> hit = TopHit(control);
    return hit && hit->IsBelow(control->MyNode());
}

}

// Builds the path from the node upwards, putting each parent in front, so the outermost name comes
// first; LoadingFades relies on that order. The length is tested before a parent is added: at 118
// characters one more name still goes in, and at 120 the climb stops.
std::string ZelkW5J49bTest::Where(const Ref<Node>& node)
{
    constexpr size_t longest = 120;
    if (!node)
        return "hiçbir şey";
    std::string path = node->Name;
    for (Ref<Node> above = node->Parent(); above && path.size() < longest; above = above->Parent())
        path = above->Name + "/" + path;
    return path;
}

// The bag only offers a toggle, so its state is compared first and a repeated call with the same
// value changes nothing.
void ZelkW5J49bTest::SetBag(bool open) const
{
    if (client->ui->Items->BagOpen() != open)
        client->ui->Items->ToggleBag();
}

Routine ZelkW5J49bTest::Steps()
{
    // Later steps use some of these instances without testing them again.
    co_await Await([] { return Quests::ZelkQuests::Instance && UI::HudPlaces::Instance && UI::ZelkW5SvGuides::Instance; }, 6);
    co_await Seconds(1);
    // SetBag and LastQuest use these two windows without a test of their own.
    if (!client->ui->Items || !client->ui->Quests)
        co_return Fail("çanta / görev penceresi yok");
    co_await FirstFrameOfEffect();
    co_await ItemTipOverBag();
    co_await LastQuest();
    co_await DepotOverBag();
    co_await NamelessSpeech();
    co_await LoadingFades();
    co_await UnansweredPath();
}

Routine ZelkW5J49bTest::FirstFrameOfEffect()
{
    constexpr int32_t known = 80304;
    const auto host = UI::HudPlaces::Instance ? UI::HudPlaces::Instance->TrackerRect() : nullptr;
    const auto effect = host ? UI::ZelkW5UiHox::Create(known, host, {26, 24}, 11, 8) : nullptr;
    if (!effect)
        co_return Skip(Format("U10: {0} efektinin ilk karesi", known), "efekt kurulamadı");
    // There is no await between Create and this point, so the image is read in the state in which
    // its first frame starts.
    const auto& image = effect->Image();
    const bool isDrawn = image && image->Active(), hasTexture = image && image->Texture();
    // An inactive image passes without a texture, since it draws nothing; an active one needs its
    // texture now. Active 0 with no texture passes, active 1 with no texture fails.
    Check(image && (!isDrawn || hasTexture),
          Format("U10: efekt resmi ilk karede dokusuz beyaz kare çizmiyor (etkin {0}, doku {1})", isDrawn,
                 hasTexture ? "var" : "yok"));
    // The effect hangs on the real tracker column, which LoadingFades probes later.
    effect->MyNode().Destroy();
}

// ---- windows over the bag

Routine ZelkW5J49bTest::ItemTipOverBag()
{
    using GameData::Items::ItemDealFlags;
    const auto guides = UI::ZelkW5SvGuides::Instance;
    if (!guides)
        co_return Fail("U1: çanta / rehber yok");
    SetBag(true);
    undo.SwitchOff(client->ui->Items);
    co_await Seconds(0.4);
    // A usable item exists, may be put on a shortcut and has an icon.
    const auto fits = [](const Items::ZelkItemDef* item) {
        return item && item->DealFlags & ItemDealFlags::Shortcut && ZelkItemDb::Icon(item->Id);
    };
    // One fixed item is preferred so that runs are comparable. If it doesn't fit, the first
    // fitting item of the database replaces it, and if there is none the step is skipped.
    const Items::ZelkItemDef* item = ZelkItemDb::Get(600001);
    if (!fits(item)) {
        const auto all = ZelkItemDb::All();
        const auto other = std::ranges::find_if(all, fits);
        item = other == all.end() ? nullptr : *other;
        Step(Format("U1: 600001 kısayola konamıyor/simgesiz → {0}", item ? item->Id : 0));
    }
    if (!item)
        co_return Skip("U1: eşya ipucu kutusu", "kısayola konabilen eşya yok");
    // The handler is called directly, in place of a message from a server.
    guides->OnShortcutItem(uint32_t(item->Id));
    co_await Frames(2);
    Check(guides->ItemTipShown(), Format("U1: 13250 eşya {0} → «{1}» kutusu açık", item->Id, guides->ItemTipText()));
    // Each lookup passes null on, so a missing box or button ends as a failed Reaches and the
    // click is left out.
    const auto cancel = guides->ItemTipRect ? guides->ItemTipRect->MyNode().FindChild("BTN_CANCEL") : nullptr;
    const Ref<Box> control = cancel ? Box::Of(*cancel) : nullptr;
    // The ray is tested before the click, while the box is still open, so that the report can name
    // what lay on top.
    Check(Reaches(control), "U1: çanta açıkken İPTAL'e ışın İPTAL'e ulaşıyor (ilk: " + Where(TopHit(control)) + ")");
    co_await Shot("u1_kutu_canta");
    if (control)
        co_await Hands::Click(control);
    co_await Frames(1);
    Check(!guides->ItemTipShown(), "U1: İPTAL kutuyu kapatıyor");
    // The bag is restored before SetBag toggles it, the reverse of the order in which it was
    // opened and switched off.
    undo.Undo();
    SetBag(false);
    co_await Frames(1);
}

Routine ZelkW5J49bTest::DepotOverBag()
{
    const auto window = UI::ZelkW5DepotUi::Instance;
    const auto legacy = client->ui->Depot;
    auto* const depot = ZelkSystems::Instance->Depot();
    if (!window || !legacy || !depot)
        co_return Fail("U7: depo yok");
    co_await Frames(1);    // its windows hear of the module
    // These two are switched off before Opened is raised, which leaves the W5 window as the one
    // under test.
    undo.SwitchOff(legacy);
    if (client->ui->DepotPassword)
        undo.SwitchOff(client->ui->DepotPassword);
    // The module is filled by hand because no server answers. The fields come before Opened, so
    // that whoever listens to it finds them ready.
    depot->Slots = 16;
    depot->NeedPassword = false;
    depot->OpenTabs = 1;
    depot->Opened.Raise(1);
    co_await Seconds(0.5);
    // The bag opens after the depot, the reverse of the item box step: here the window under test
    // is the older one and its cross must still be reachable.
    SetBag(true);
    undo.SwitchOff(client->ui->Items);
    co_await Seconds(0.4);
    Check(window->Open(), "U7: depo açık (çanta da açık)");
    const auto cross = window->WindowRect ? window->WindowRect->MyNode().FindChild("Kapat") : nullptr;
    const Ref<Box> control = cross ? Box::Of(*cross) : nullptr;
    Check(Reaches(control), "U7: depo X'ine ışın X'e ulaşıyor (ilk: " + Where(TopHit(control)) + ")");
    co_await Shot("u7_depo_x");
    if (control)
        co_await Hands::Click(control);
    co_await Seconds(0.6);
    Check(!window->Open(), "U7: X depoyu kapatıyor");
    undo.Undo();
    SetBag(false);
    co_await Frames(1);
}

// ---- a list that is longer than its window

Routine ZelkW5J49bTest::LastQuest()
{
    // Thirty rows are meant to overflow the window, which is checked below before anything is
    // scrolled.
    constexpr size_t wanted = 30;
    constexpr int32_t lastSideQuest = 8999;
    constexpr float leastMove = 15;
    auto samples = QuestSamples::Named();
    std::erase_if(samples, [](const auto& quest) { return quest.Id > lastSideQuest; });
    if (samples.size() < wanted)
        co_return Skip("U5: taşan görev listesi", Format("yalnız {0} yan görev var", samples.size()));
    Net::TaskListEvent list;
    // Indices 0 to 5 become one group and the remaining 24 the other. The sample at index 29 is
    // the last one added, and the scroll checks below look for it at the bottom.
    for (size_t i = 0; i < wanted; i++) {
        const bool isMain = i < 6;
        auto& quest = list.Tasks.emplace_back();
        quest.Id = samples[i].Id;
        quest.SceneType = isMain ? 64174 : 64175;
        quest.TaskType = isMain ? 0 : 1;
        quest.Flow = 1;
    }
    Inject(list);
    co_await Frames(1);
    const auto log = client->ui->Quests;
    if (!log->Open())
        log->Toggle();
    co_await Seconds(0.4);
    log->Redraw();
    co_await Frames(1);
    // Heights are compared next, so the layout has to be brought up to date now.
    Engine::Ui::Canvas::UpdateAll();

    const Ref<Box> box = log->Win->Get("LB_NAMEOPENUPLIST");
    const auto view = box ? box->MyNode().FindBelow<Engine::Ui::ScrollView>() : nullptr;
    if (!view)
        co_return Fail("U5: görev listesi yok");
    const Box& content = *view->Content();
    Check(content.Height() > box->Height(),
          Format("U5: {0} görev, liste taşıyor ({1:0} > {2:0})", Quests::ZelkQuests::Instance->Active().size(), content.Height(),
                 box->Height()));
    // The view may not have a bar assigned; then one is searched for below the list's box.
    const auto bar = view->VerticalBar() ? view->VerticalBar() : box->MyNode().FindBelow<Engine::Ui::ScrollBar>();
    Check(bar && bar->MyNode().Active(), "U5: liste taşınca kaydırma çubuğu görünür (orijinal VscollBar)");
    // Position 1 is the top of the list and 0 the bottom.
    view->SetVerticalPosition(1);
    co_await Frames(1);
    const float before = content.Position().Y;
    co_await Hands::Wheel(box, -1);
    co_await Frames(1);
    // The content's Y grows as the list scrolls down: from 0 to 20 gives 20, which passes the
    // minimum of 15, while a wheel turned the wrong way gives a negative number.
    const float moved = content.Position().Y - before;
    Check(moved >= leastMove, Format("U5: bir teker çentiği ≈ bir satır kaydırıyor ({0:0.#} px)", moved));
    co_await Shot("u5_liste_ust");

    const int32_t last = samples[wanted - 1].Id;
    // Only logged, not checked: with the list at the top, the last row is expected to lie outside
    // the window.
    Step(Format("U5: en üstteyken son satır {0}'e ışın: {1}", last, Where(TopHit(log->RowRect(last)))));
    view->SetVerticalPosition(0);
    co_await Frames(2);
    // The row has moved with the content, and its rectangle must be current before the ray is
    // aimed at its middle.
    Engine::Ui::Canvas::UpdateAll();
    const Ref<Box> row = log->RowRect(last);
    Check(Reaches(row), "U5: en alta kaydırınca son satıra ışın satıra ulaşıyor (ilk: " + Where(TopHit(row)) + ")");
    if (row)
        co_await Hands::Click(row);
    log->Redraw();
    co_await Frames(1);
    Check(log->Selected == last, Format("U5: son satır tıkla seçildi ({0})", log->Selected));
    co_await Shot("u5_liste_alt");
    log->Toggle();
    co_await Frames(1);
}

// ---- what must not be seen

Routine ZelkW5J49bTest::NamelessSpeech()
{
    constexpr uint32_t crid = 987654;
    const std::string words = "Haddini bilmezler!";
    // The unit gets an id but no name, which is the case under test. It is entered in the client's
    // table so that the injected speech has a speaker there.
    const auto unit = Node::Create("AdsizRakip");
    unit->Add<Game::ZelkNpc>()->crid = crid;
    client->Npcs[crid] = unit;
    const auto chat = client->ui->Chat;
    // Counted before the event, so an equal count afterwards means that no line was written.
    const size_t before = chat ? chat->LineCount() : 0;
    Inject(Net::NpcSayEvent{.Crid = crid, .Text = words});
    co_await Frames(1);
    Check(chat && chat->LineCount() == before,
          Format("U3: adsız birimin sözü sohbete yazılmıyor ({0} yeni satır)", chat ? int32_t(chat->LineCount() - before) : -1));
    const auto bubbles = UI::ZelkClientObjBubble::Instance;
    const auto bubble = bubbles ? bubbles->OfUnit(crid) : nullptr;
    const std::string said = bubble ? bubble->text->ShownText() : "";
    // The comparison is exact, so a bubble reading ": Haddini bilmezler!" fails although the words
    // are in it.
    Check(said == words, "U3: adsız birimin sözü baş balonunda, «: » öneki yok («" + said + "»)");
    // The table entry goes first, so that it doesn't refer to a destroyed node.
    client->Npcs.Remove(crid);
    unit->Destroy();
}

Routine ZelkW5J49bTest::LoadingFades()
{
    const auto login = client->ui->Login ? client->ui->Login->MyNode().Find<UI::ZelkW5LoginUi>() : nullptr;
    if (!login)
        co_return Skip("yükleme ekranı", "W5 giriş yok");
    login->PreviewLoading(0.6f);
    co_await Seconds(0.5);
    Check(login->LoadingShown(), "yükleme ekranı gösterildi");
    // A negative value ends the preview. Only two frames follow, so the screen is still fading
    // when its group is asked whether it takes the pointer; its alpha is only reported.
    login->PreviewLoading(-1);
    co_await Frames(2);
    const auto loading = login->MyNode().FindDeep("Yukleme");
    const auto group = loading ? loading->Find<Engine::Ui::Group>() : nullptr;
    Check(group && !group->BlocksPointer(),
          Format("P59: yükleme bitti, solarken «ArkaPlan» tık almıyor (görünür {0}, alfa {1:0.00})", login->LoadingShown(),
                 group ? group->Alpha() : -1));
    // The tracker column stands for the controls behind the loading screen. The hit is judged by
    // the outermost name of its path, so any node of the login canvas counts as an obstacle.
    const std::string first = Where(TopHit(UI::HudPlaces::Instance->TrackerRect()));
    Check(!first.starts_with("W5Giris"),
          "P59: takip sütununa ışın giriş / yükleme tuvaline (W5Giris) takılmıyor (ilk: " + first + ")");
    // Lets the fade run out before the next step.
    co_await Seconds(0.6);
}

Routine ZelkW5J49bTest::UnansweredPath()
{
    using World::AutoPathState;
    auto* const path = ZelkSystems::Instance->AutoPath();
    if (!path)
        co_return Fail("U9: otomatik yol modülü yok");
    // The target is set by hand and ReachedEnd is called directly, so nobody has to walk there.
    path->Target = std::make_shared<const World::AutoPathTarget>(
        World::AutoPathTarget{.Scene = 1, .X = 885, .Z = 749, .NpcNameTextId = 16317, .Label = "heykel"});
    // Declared before the subscription that writes into it, so it is destroyed after it.
    std::vector<std::string> told;
    const auto heard = UI::ZelkUiNotify::Posted.Subscribe([&](const auto& notice) { told.push_back(notice.ToString()); });
    // Shortened so that the wait ends well within the three seconds of the loop below; undo
    // restores it.
    undo.Set(path->findPathTimeout, 0.5f);
    path->ReachedEnd();
    Check(path->State == AutoPathState::WaitingNpc,
          Format("U9: varışta 4570 → 13404 bekleniyor ({0})", Base::EnumName(path->State)));
    // The module is ticked by hand once a frame. The time limit ends the loop if the state never
    // changes, and the check after it then fails.
    for (const double end = Engine::Time::Unscaled() + 3;
         path->State == AutoPathState::WaitingNpc && Engine::Time::Unscaled() < end;) {
        path->Tick(path->Link.Now());
        co_await Engine::NextFrame();
    }
    Check(path->State == AutoPathState::Failed,
          Format("U9: 13404 gelmeyince yol sessizce biter ({0}; takılı kalmaz)", Base::EnumName(path->State)));
    // Every notice posted since the subscription is collected, so an unrelated one would fail this
    // too.
    Check(told.empty(), "U9: oyuncuya hata yazısı yok (" + (told.empty() ? "yok" : Base::Join(told, " | ")) + ")");
    undo.Undo();
}

}
