/*
 * Goes through a short visit to the world and reports on three things: the NPCs standing about, a
 * dialogue with one of them, and the chat. The steps act through scripted taps and keys, then wait
 * until a counter of the client or the dialogue window has moved past the value noted before the
 * act. OnNet runs beside them and keeps trade and chat messages, which the dialogue and chat steps
 * look at. FindDialog leaves a chosen NPC with its window open, and UseDialog carries on from
 * there. The census comes first, so that it shows the scene before any walking.
 */
#include "Base/Clock.h"
#include "Base/Text.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Scenario.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/ZelkGameUi.h"

#include <ranges>

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::ChatStoC;

/// The first minutes in the world: who stands there, a talk with one of them, and a line of chat.
class ZelkK2AutoTest final : public Scenario {
    Routine Steps() override;
    void OnNet(const Net::NetEvent& event) override
    {
        // Once set it stays set, so a trade message that comes between two looks isn't lost.
        _shopCame |= event.Is<Net::TradeEvent>();
        // Lines are only added at the end, which lets UseChat note the size and later treat what
        // follows as new.
        if (const auto* const line = event.As<Net::ChatEvent>())
            _heard.push_back(line->Chat);
    }

    void TakeCensus();
    Routine WalkToSquare();
    Routine ShootSquare();

    Routine FindDialog();
    Routine TryToTalk(Npc npc);
    Routine UseDialog();
    Routine ChooseFirstOption();
    Routine TapClose(std::string what);
    Npc NearestTalker() const;    // of those not tried yet
    Json PageJson(Json page) const;
    std::vector<std::string> Options() const;
    UI::ZelkDialogWindow& Dialog() const { return *client->ui->Dialog; }

    // Those that the player sees: the window's own are hidden while a skin draws it.
    UI::Button& CloseButton() const { return *(Skin() ? Skin()->CloseButton : Dialog().CloseButton); }
    // Needs a page with at least one option, since at(0) throws on none; UseDialog asks for that
    // before it leads here.
    UI::Button& FirstOption() const { return *(Skin() ? Skin()->Rows().at(0).button : Dialog().OptionButtons.at(0)); }
    static Engine::Ref<UI::ZelkW5DialogUi> Skin() { return UI::ZelkW5DialogUi::Instance; }

    Routine UseChat();
    Routine TypeAndSend(std::string text);
    Routine PressChatKey();

    // CRIDs of the NPCs approached, with or without success, so that none is tried twice.
    std::set<uint32_t> _tried;
    // Unset until a dialogue is kept for UseDialog; that is also what ends the search.
    Npc _talkedTo;
    int32_t _dialogs = 0, _closedByButton = 0;
    // Filled only if choosing an option brings another page.
    Json _secondPage;
    bool _shopCame = false;
    std::vector<ChatStoC> _heard;
};

namespace {

const Scenario::Entry<ZelkK2AutoTest>
    k2AutoTest({.Switch = "-zelkK2Test", .Tag = "[ZELK-K2]", .Report = "nuvar_k2_sonuc.json", .SoftWaitsAreSilent = true});

/// Without the marks at which lines may break.
std::string Bare(std::string_view text) { return Base::Replace(text, "\u200B", ""); }

// The marks are taken out before the text is shortened, so they don't use up the 90 characters.
std::string Excerpt(std::string_view text) { return Scenario::Short(Bare(text), 90); }

}

Routine ZelkK2AutoTest::Steps()
{
    Step(Format("oyunda: '{0}' CRID {1} sahne {2} → {3}, konum ({4:F1}, {5:F1}); {6} TxtRes metni, {7} NPC adı",
                client->Self->displayName, client->Self->crid, client->SceneId, client->MapName, Here().X, Here().Y,
                Game::ZelkTexts::Count(), Game::ZelkTexts::NpcCount()));
    // The first NPC and the UI end this wait; the three seconds after it give the others time to
    // appear before they are counted.
    co_await WaitFor([this] { return !client->Npcs.Empty() && client->ui; }, 15, "NPC'ler");
    co_await Seconds(3);
    TakeCensus();
    co_await WalkToSquare();
    co_await ShootSquare();

    co_await FindDialog();
    // Without a dialogue the run fails but goes on, as the chat can be tested all the same.
    if (_talkedTo)
        co_await UseDialog();
    else
        Fail("hiçbir NPC'de diyalog açılmadı");
    co_await Seconds(0.5);

    co_await UseChat();
    // Gathered before leaving, while the figures are still those of the running visit.
    AddJson("summary", Json::MakeObject()
                           .Set("touches", client->TouchesSent)
                           .Set("moves", int32_t(client->SentMoves.size()))
                           .Set("setPos", client->ServerSetPosCount)
                           .Set("pingMs", client->PingMs)
                           .Set("utcEnd", UtcTime()));
    co_await LeaveToMenu();
    Disconnect();
}

// ---- who is there

void ZelkK2AutoTest::TakeCensus()
{
    int32_t visible = 0, models = 0, animated = 0, labels = 0, named = 0, titled = 0;
    Json list = Json::MakeArray();
    for (const Npc& npc : Npcs()) {
        const auto animator = npc->MyNode().FindBelow<Engine::Animator>();
        visible++;
        models += npc->hasModel;
        // An animator without a controller doesn't count.
        animated += animator && animator->Controller();
        labels += bool(npc->label);
        // A name that begins with "NPC " is held to be unresolved: with 12 visible and 2 such
        // names, 10 are counted and the warning below speaks of 2.
        named += !npc->displayName.starts_with("NPC ");
        titled += !npc->title.empty();
        list.Add(Json::MakeObject()
                     .Set("crid", npc->crid)
                     .Set("d1", npc->excelId)
                     .Set("d2", npc->artModelId)
                     .Set("type", npc->actorType)
                     .Set("name", Bare(npc->displayName))
                     .Set("title", Bare(npc->title))
                     .Set("figure", npc->figure)
                     .Set("pos", Point(npc->Pos2())));
    }
    // Whoever has no model is counted as a capsule: 12 visible and 9 models leave 3.
    const int32_t capsules = visible - models;
    Step(Format("NPC: {0} görünür (model {1}, kapsül {2}, animasyonlu {3}), levha {4}, adı çözülen {5}, başlıklı {6}", visible,
                models, capsules, animated, labels, named, titled));
    // Sorted by distance for the log only; the list in the report keeps the order of Npcs().
    for (const Npc& npc : NearestFirst(Npcs(), Here()))
        Step(Format("  CRID {0} D1 {1} D2 {2} {3} '{4}'{5} {6} ({7:F1}, {8:F1}) yön {9:F2} {10:F1} m", npc->crid, npc->excelId,
                    npc->artModelId, npc->actorType, npc->displayName, npc->title.empty() ? "" : " <" + npc->title + ">",
                    npc->hasModel ? npc->figure : "KAPSÜL", npc->Pos2().X, npc->Pos2().Y, npc->dirRad, DistanceTo(npc)));

    std::vector<std::string> missing;
    for (const auto& [art, count] : client->MissingModels)
        missing.push_back(Format("{0}×{1}", art, count));
    // A thing missing altogether is a failure, one missing for some of the NPCs a warning. With
    // nobody visible the other counts are zero too, so all three failures are reported.
    if (visible == 0)
        Fail("hiç NPC gelmedi");
    if (labels == 0)
        Fail("hiç ad levhası yok");
    if (models == 0)
        Fail("hiç NPC modeli yüklenmedi");
    if (named < visible)
        Warn(Format("{0} NPC'nin adı çözülemedi", visible - named));
    if (capsules > 0)
        Warn("modeli bulunamayan ArtModelID: " + Base::Join(missing, ","));
    AddJson("npcs", Json::MakeObject()
                        .Set("visible", visible)
                        .Set("models", models)
                        .Set("capsules", capsules)
                        .Set("animated", animated)
                        .Set("labels", labels)
                        .Set("named", named)
                        .Set("titled", titled)
                        .Set("missingArt", Base::Join(missing, ","))
                        .Set("list", list));
}

Routine ZelkK2AutoTest::WalkToSquare()
{
    constexpr float nearEnough = 13;
    constexpr size_t groupSize = 4;
    const Npc first = NearestTalker();
    // Nobody to talk to, or somebody within 13 m already, leaves the character where it is.
    if (!first || DistanceTo(first) <= nearEnough)
        co_return;
    // The nearest to the first talker include that NPC itself, so the group has one to four
    // members and the division below isn't by zero.
    std::vector<Npc> group = NearestFirst(Npcs(), first->Pos2());
    group.resize(std::min(group.size(), groupSize));
    Vec2 centre;
    for (const Npc& npc : group)
        centre = centre + npc->Pos2() / float(group.size());
    // Has length 1 and points from the group to the character, so the walk ends on the near side.
    // The lower bound avoids dividing by zero on the centre itself. With the centre at (20, 30)
    // and the character at (20, 50) it is (0, 1), and the first place tried is (20, 41).
    const Vec2 towardsSelf = (Here() - centre) / std::max((Here() - centre).Length(), 0.001f);

    bool walks = false;
    for (float distance = 11; distance <= 16 && !walks; distance++) {
        const Vec2 place = centre + towardsSelf * distance;
        // The order matters: WalkTo sets the character going, so it is asked only for walkable
        // places, and the first one it accepts ends the loop.
        walks = client->IsWalkable(place.X, place.Y) && WalkTo(place);
    }
    Step("meydan için '" + first->displayName + "'e doğru yüründü: " + (walks ? "evet" : "yol yok"));
    // If no walk began, the condition holds at once and no time is lost.
    co_await WaitFor([&] { return !walks || !client->Self->Moving(); }, 20, "meydan", Soft);
    co_await Seconds(1.5);
}

Routine ZelkK2AutoTest::ShootSquare()
{
    const auto rig = client->camRig;
    // The camera moves back for the picture alone; the former distance is kept here and restored
    // after the shot, so later taps are made with the usual view.
    const float usual = rig ? std::exchange(rig->distance, 27) : 0;
    co_await Seconds(0.6);
    const auto seen = std::ranges::count_if(Npcs(), [this](const Npc& npc) {
        // Takes a point one unit above the NPC's position, so that the body counts and not the
        // feet. Inside the view means in front of the camera and between 0 and 1 both ways;
        // whether something stands before it isn't asked.
        const Engine::Vec3 at = client->cam->WorldToViewport(npc->MyNode().Position() + Engine::Vec3{0, 1, 0});
        return at.Z > 0 && at.X > 0 && at.X < 1 && at.Y > 0 && at.Y < 1;
    });
    Step(Format("meydan kadrajında {0} NPC (toplam {1}, model {2}, kapsül {3})", seen, client->Npcs.Count(), client->NpcModels,
                client->NpcCapsules));
    co_await Shot("nuvar_k2_meydan.png");
    if (rig)
        rig->distance = usual;
    co_await Seconds(0.4);
}

// ---- the talk

Scenario::Npc ZelkK2AutoTest::NearestTalker() const
{
    for (const Npc& npc : NearestFirst(Npcs(), Here()))
        if (npc->CanTalk() && !_tried.contains(npc->crid))
            return npc;
    return {};
}

Routine ZelkK2AutoTest::FindDialog()
{
    constexpr size_t mostCandidates = 8;
    // Ends with a dialogue kept, after eight candidates, or when nobody is left. It can't go round
    // forever, as TryToTalk marks its NPC before anything else can end it.
    while (!_talkedTo && _tried.size() < mostCandidates && NearestTalker())
        co_await TryToTalk(NearestTalker());
}

Routine ZelkK2AutoTest::TryToTalk(Npc npc)
{
    constexpr int32_t mostDialogs = 4;    // the last one is kept, whatever it offers
    const uint32_t crid = npc->crid;
    // Noted before the tap, so that an answer shows as a higher number and pages of earlier
    // dialogues aren't taken for it.
    const int32_t pages = Dialog().Pages, touches = client->TouchesSent;
    _tried.insert(crid);
    co_await Seconds(0.3);

    // A tap is preferred, as it tests the player's own way; an NPC that can't be hit on the screen
    // is approached by a direct call instead, and a refusal of that ends the attempt.
    if (const std::optional<Vec2> point = TapPoint(npc)) {
        Step(Format("NPC '{0}' (CRID {1}, {2:F1} m) ekranda ({3:F0}, {4:F0}) px → dokunuş", npc->displayName, crid,
                    DistanceTo(npc), point->X, point->Y));
        input->Tap(*point);
    } else {
        Step(Format("NPC '{0}' (CRID {1}) ekranda seçilemiyor → TalkTo (yürü + 177)", npc->displayName, crid));
        if (const Base::Refusal no = client->TalkTo(npc))
            co_return Step("  atlandı: " + no.Why());
    }
    // The wait is long because the character may first have to walk into reach before the touch is
    // sent.
    co_await WaitFor([&] { return client->TouchesSent > touches; }, 40, Format("NPC {0}'e tıklama (177)", crid), Soft);
    if (client->TouchesSent == touches)
        co_return Step("  177 gönderilemedi (menzile girilemedi)");
    co_await WaitFor([&] { return Dialog().Pages > pages; }, 3, "diyalog", Soft);
    // No page within three seconds isn't a failure: not every NPC has something to say, and the
    // next one is tried.
    if (Dialog().Pages == pages)
        co_return Step(Format("  NPC {0}: diyalog gelmedi (sunucuda diyaloğu yok), sıradaki", crid));

    // A copy, because Current belongs to the window and may change while this routine waits for
    // the picture.
    const Net::DialogPageEvent page = Dialog().Current.value();
    Step(Format("  '{0}' diyaloğu: metin {1} \"{2}\"; {3} seçenek: {4}", npc->displayName, page.ReplyTextId,
                Excerpt(Dialog().CurrentText()), page.Options.size(), Base::Join(Options(), " | ")));
    if (++_dialogs == 1) {
        co_await Seconds(0.4);
        co_await Shot("nuvar_k2_diyalog.png");
    }
    // A dialogue with a choice is kept and its window left open for UseDialog. With option counts
    // 1 and 3 the second is kept; with 1, 1, 1 and 1 it is the fourth, by the limit.
    if (page.Options.size() > 1 || _dialogs >= mostDialogs) {
        _talkedTo = npc;
        co_return;
    }
    const int32_t ends = Dialog().Ends;
    co_await TapClose("kapat (INQUIRYEND)");
    const bool hasEnded = Dialog().Ends > ends;
    Step(Format("  tek seçenekli; kapat düğmesiyle kapatıldı (INQUIRYEND {0}), sıradaki", hasEnded ? "geldi" : "GELMEDİ"));
    // Counts only the closings that the server confirmed, as the report is to show those.
    _closedByButton += hasEnded;
}

Routine ZelkK2AutoTest::UseDialog()
{
    // Relies on the window still showing the page that TryToTalk kept; the copy stays the first
    // page even after an option is chosen.
    const Net::DialogPageEvent page = Dialog().Current.value();
    const std::string name = _talkedTo->displayName;
    Step(Format("diyalog açıldı: '{0}' metin {1}: \"{2}\"; seçenekler: {3} (kip {4}, chatType {5}, artık {6} B)",
                Dialog().CurrentTitle(), page.ReplyTextId, Excerpt(Dialog().CurrentText()), Base::Join(Options(), " | "),
                page.DispMode, page.ChatType, page.Leftover));
    if (page.Leftover != 0)
        Fail(Format("diyalog sayfasında {0} artık bayt", page.Leftover));
    if (!Dialog().IsOpen())
        Fail("diyalog penceresi açık değil");
    if (Dialog().CurrentTitle() != name)
        Warn("pencere başlığı '" + Dialog().CurrentTitle() + "' ≠ NPC adı '" + name + "'");
    // If this is the first dialogue, TryToTalk has taken its picture already.
    if (_dialogs > 1) {
        co_await Seconds(0.4);
        co_await Shot("nuvar_k2_diyalog_secim.png");
    }
    Json optionIds = Json::MakeArray();
    for (const Net::DialogOption& option : page.Options)
        optionIds.Add(option.TextId);
    // Must be built before an option is chosen, since PageJson reads the page that is shown at
    // that moment.
    const Json firstPage =
        PageJson(Json::MakeObject().Set("npc", page.NpcCrid).Set("name", Bare(name))).Set("optionIds", optionIds);

    if (Dialog().OptionButtons.empty())
        Warn("diyalogda seçenek yok");
    else
        co_await ChooseFirstOption();
    // The chosen option may have closed the window already; then there is nothing left to tap.
    if (Dialog().IsOpen()) {
        const Vec2 point = CenterOf(CloseButton());
        Step(Format("kapat düğmesine dokunuş ({0:F0}, {1:F0}) px", point.X, point.Y));
        co_await TapClose("kapatma cevabı (INQUIRYEND)");
        if (Dialog().IsOpen())
            Fail("pencere kapanmadı");
    }
    Step(Format("diyalog: {0} sayfa, {1} seçim, {2} INQUIRYEND", Dialog().Pages, Dialog().Selections, Dialog().Ends));
    AddJson("dialog", Json::MakeObject()
                          .Set("npcsTalked", _dialogs)
                          .Set("closedByButton", _closedByButton)
                          .Set("pages", Dialog().Pages)
                          .Set("selections", Dialog().Selections)
                          .Set("ends", Dialog().Ends)
                          .Set("page1", firstPage)
                          .Set("page2", _secondPage)
                          .Set("trade", Bare(Dialog().LastTrade)));
}

Routine ZelkK2AutoTest::ChooseFirstOption()
{
    const int32_t pages = Dialog().Pages, ends = Dialog().Ends;
    const Vec2 point = CenterOf(FirstOption());
    Step(Format("seçenek {0} '{1}' düğmesine dokunuş ({2:F0}, {3:F0}) px", 0, Options().at(0), point.X, point.Y));
    input->Tap(point);
    // An option can lead to another page, to the end of the dialogue or to a trade, and each of
    // them counts as the answer.
    co_await WaitFor([&] { return Dialog().Pages > pages || Dialog().Ends > ends || _shopCame; }, 5, "seçim cevabı");
    co_await Seconds(0.3);
    if (Dialog().Selections == 0)
        Fail("seçenek dokunuşu seçim göndermedi");
    // If a page and an end have both come by now, the page is the one reported.
    if (Dialog().Pages > pages) {
        Step(Format("yeni sayfa: metin {0} \"{1}\"; seçenekler: {2}", Dialog().Current.value().ReplyTextId,
                    Excerpt(Dialog().CurrentText()), Base::Join(Options(), " | ")));
        _secondPage = PageJson(Json::MakeObject());
        co_await Shot("nuvar_k2_diyalog2.png");
    } else if (Dialog().Ends > ends) {
        Step("sunucu diyaloğu kapattı (INQUIRYEND)");
    }
    if (_shopCame)
        Step("ticaret mesajı geldi: " + Dialog().LastTrade);
}

Routine ZelkK2AutoTest::TapClose(std::string what)
{
    const int32_t ends = Dialog().Ends;
    input->Tap(CenterOf(CloseButton()));
    // Waits for the server's answer and not for the window to disappear; the callers judge the
    // outcome themselves by Ends or IsOpen.
    co_await WaitFor([&] { return Dialog().Ends > ends; }, 5, what);
}

std::vector<std::string> ZelkK2AutoTest::Options() const
{
    std::vector<std::string> options;
    for (const auto& option : Dialog().OptionTexts)
        options.push_back(Bare(option.Shown()));
    return options;
}

// Adds the shown page to what the caller has begun, so the first page can carry the NPC as well
// while the second holds the text alone.
Json ZelkK2AutoTest::PageJson(Json page) const
{
    return page.Set("reply", Dialog().Current.value().ReplyTextId)
        .Set("text", Bare(Dialog().CurrentText()))
        .Set("options", Texts(Options()));
}

// ---- the chat

Routine ZelkK2AutoTest::UseChat()
{
    const std::string greeting = "merhaba";
    // What was heard before is left out: with 5 lines in the list the search for the echo starts
    // at index 5, so an older greeting doesn't count.
    const size_t first = _heard.size();
    co_await TypeAndSend(greeting);
    const auto isEcho = [&](const ChatStoC& line) { return line.Text == greeting && line.SpeakerCrid == client->Self->crid; };
    // The speaker is compared too, so the same word from another player doesn't end the wait.
    co_await WaitFor([&] { return std::ranges::any_of(_heard | std::views::drop(first), isEcho); }, 6, "sohbet yankısı");
    const auto echo = std::ranges::find(_heard.begin() + ptrdiff_t(first), _heard.end(), greeting, &ChatStoC::Text);
    const bool hasEcho = echo != _heard.end();
    if (hasEcho)
        Step(Format("yankı: [{0}] '{1}' CRID {2} sv {3} meslek {4}: {5}", int32_t(echo->Channel), echo->SpeakerName,
                    echo->SpeakerCrid, echo->Level, echo->Profession, echo->Text));
    co_await Seconds(2.3);

    const size_t before = _heard.size();
    co_await TypeAndSend(".pos");
    co_await WaitFor([&] { return _heard.size() > before; }, 6, ".pos cevabı");
    std::string answer;
    // The first line after sending is taken for the answer: with 6 lines before, that is
    // _heard[6]. If none came, the answer stays empty in the report and the warning isn't given.
    if (_heard.size() > before) {
        answer = _heard[before].Text;
        Step(".pos cevabı: '" + _heard[before].SpeakerName + "': " + answer);
        if (!Base::Contains(answer, "konum"))
            Warn("'.pos' test komutu olarak işlenmedi (sunucuda Game:TestCommands kapalı olabilir)");
    }

    // Opens the field for a picture of Turkish letters; that text isn't sent, and the cancel key
    // follows in place of the second press.
    co_await PressChatKey();
    client->ui->Chat->Field->SetText("Türkçe karakterler: çğıöşü ÇĞİÖŞÜ");
    co_await Seconds(0.3);
    co_await Shot("nuvar_k2_sohbet.png");
    input->PressCancel();
    co_await NextFrame();

    Json received = Json::MakeArray();
    // Holds each line heard since the run began, not only those of this part.
    for (const ChatStoC& line : _heard)
        received.Add(Json::MakeObject()
                         .Set("ch", int32_t(line.Channel))
                         .Set("from", line.SpeakerName)
                         .Set("crid", line.SpeakerCrid)
                         .Set("text", Bare(line.Text)));
    AddJson("chat", Json::MakeObject()
                        .Set("sent", Texts(client->ui->Chat->Sent))
                        .Set("received", received)
                        .Set("echo", hasEcho)
                        .Set("pos", Bare(answer)));
}

// The same key opens the field and sends the line, so Typing must be true after the first press
// and false after the second. A failure of either is noted without ending the routine.
Routine ZelkK2AutoTest::TypeAndSend(std::string text)
{
    const auto box = client->ui->Chat;
    co_await PressChatKey();
    if (!box->Typing())
        Fail("Enter sohbet alanını açmadı");
    box->Field->SetText(text);
    co_await NextFrame();
    co_await PressChatKey();
    if (box->Typing())
        Fail("Enter göndermedi");
    Step("sohbet gönderildi: " + text);
}

Routine ZelkK2AutoTest::PressChatKey()
{
    input->PressChatKey();
    // Gives the key two frames to take effect, since the callers look at the field straight
    // afterwards.
    co_await Frames(2);
}

}
