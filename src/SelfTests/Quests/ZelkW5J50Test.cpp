/*
 * Makes units speak by injecting say events into the client, then checks the bubble over each
 * head: its text, wrapping, place, life and hiding. Steps puts one speaker into the scene, picks
 * the longest text found and notes the chat's line count; the parts then run in a fixed order on
 * that shared state. The order matters: NextSpeech compares its bubble with the long one left by
 * Walking, and Death kills the speaker, so the parts that need it alive come earlier. OwnSpeech
 * comes last and uses the player's own character instead. No part may add a line to the chat.
 */
#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Picture.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Graphics/Crowd.h"
#include "SelfTests/Quests/SpeechBubbles.h"
#include "SelfTests/Scenario.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkClientObjBubble.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Rect;
using Engine::Routine;
using Engine::Time::Now;
namespace Bubbles = SpeechBubbles;
namespace ZelkTexts = Game::ZelkTexts;

/// What people say stands over their heads: where, how long, for whom, and never in the chat.
class ZelkW5J50Test final : public Scenario {
    // The ids run on from the first: Nameless is 0x7EEC0002, Self 0x7EEC0003 and HiddenName
    // 0x7EEC0004. They are the keys by which events, the client's table and the bubbles find a
    // unit, so they must differ from each other and from those of units already in the scene.
    enum : uint32_t { Speaker = 0x7EEC0001, Nameless, Self, HiddenName };
    // Has to fit on one line and be narrower than the longest text, because NextSpeech checks
    // both.
    inline static const std::string Brief = "Kum fırtınası!";

    Routine Steps() override;
    Routine Speech();
    Routine Walking();
    Routine Clip(int32_t number);
    Routine NextSpeech();
    Routine WithoutPlate();
    Routine ScreenEdges();
    Routine Exceptions();
    Routine Death();
    Routine OwnSpeech();

    void FindLongest();
    // Goes in as an event, so the client's own handling of a speech is tested and not just the
    // bubble. This overload carries the words themselves; the one below carries an id which the
    // client has to look up.
    void Say(uint32_t crid, std::string text) const { Inject(Net::NpcSayEvent{.Crid = crid, .Text = std::move(text)}); }
    void Say(uint32_t crid, uint32_t textId) const { Inject(Net::NpcSayEvent{.Crid = crid, .TextId = textId}); }
    Npc AddUnit(uint32_t crid, const char* name, const Engine::Vec3& place) const;
    void RemoveUnit(uint32_t crid) const;
    std::optional<Engine::Vec3> GroundAt(Vec2 share) const;    // under a point of the picture
    Routine PutUnder(Vec2 share);
    // Means something once Steps has stored _lines. The subtraction is unsigned, so a chat with
    // fewer lines than before gives a huge number, which fails the checks for 0 as well.
    size_t NewLines() const { return client->ui->Chat->LineCount() - _lines; }
    std::string LastLine() const
    {
        // Without new lines the answer is empty, so an empty chat is not asked for the line before
        // its first.
        const auto& chat = *client->ui->Chat;
        return NewLines() > 0 ? ": «" + chat.LineAt(chat.LineCount() - 1).Shown() + "»" : "";
    }
    Routine MeasureLife(uint32_t crid, double most);
    std::string TellLife() const { return _life < 0 ? "kalkmadı" : Format("{0:0.00} sn", _life); }

    // Set by Steps, which stops if the unit isn't there; the parts and GroundAt use it without
    // testing it again.
    Npc _npc;
    size_t _lines = 0;    // of the chat, before anybody spoke
    uint32_t _longId = 0;
    std::string _long;
    double _life = -1;    // of the last bubble; below 0: it stayed
};

namespace {

// Candidates for the long speech. An id without a text in the client's tables is skipped, so the
// list may hold more than a given client knows.
constexpr uint32_t TalkIds[] = {1063,  4166,  68751, 68753, 69223, 69224, 71563, 75170, 76265, 76288, 77077, 77081, 77108, 77111,
                                77116, 77117, 77122, 77541, 79690, 79696, 81861, 84081, 84086, 84101, 84102, 84103, 84104};

// World.Place is the origin of the scene: the speaker is put 3 to its side, at X 457, and the
// player's character 1.5 to its side, at X 455.5.
const Scenario::Entry<ZelkW5J50Test> w5J50Test(
    {.Switch = "-zelkW5J50Test",
     .Tag = "[W5-J50]",
     .Kind = ScenarioKind::Offline,
     .World = {.Place = {454, 763}, .Level = 35, .Hp = 1756, .Mp = 3230, .CameraDistance = 11, .Detail = "çevrimdışı J50 testi"},
     .Form = ReportForm::Lines,
     .Files = "j50_",
     .Folder = "j50_test"});

}

Routine ZelkW5J50Test::Steps()
{
    // The bubble list is later read through Instance without a test, so the interface must be up
    // before anything speaks.
    co_await Await([] { return UI::HudPlaces::Instance && UI::ZelkClientObjBubble::Instance; }, 6);
    co_await Engine::Seconds(1);
    if (!client->ui->Chat)
        co_return Fail("sohbet kutusu yok");
    Crowd::AddMonster(*this, Speaker, Spec.World.Place + Vec2{3, 0}, 3.6f);
    // Gives the new unit some frames to get into the client's table and to build its plate before
    // both are read.
    co_await Frames(10);
    _npc = client->FindNpc(Speaker);
    FindLongest();
    if (!_npc || _long.empty())
        co_return Fail(_npc ? "TxtRes NpcToSay metinleri boş (istemci kökü yok?)"
                            : Format("NPC {0} sahnede yok", Crowd::MonsterKind));
    const auto plate = _npc->label ? _npc->label->text : nullptr;
    // A unit without a name gets a made-up plate text, so that there is a plate to measure the
    // bubble against. The level is raised to at least 1 for it.
    if (plate && _npc->displayName.empty())
        plate->SetText(Engine::Ui::Markup::Trusted(
            Format("<color=#FF6A5A>Savaş Okulu Öğrencisi</color> <size=85%><color=#FFFFFF>Sv {0}</color></size>",
                   std::max(_npc->level, 1))));
    Step(Format("NPC {0} «{1}» (CRID {2:X8}), plaka «{3}»", Crowd::MonsterKind, _npc->displayName, _npc->crid,
                plate ? Base::Replace(plate->ShownText(), "\n", " | ") : "yok"));
    co_await Shot("1_once");

    // Taken right before the first speech and not renewed afterwards, so a stray line from one
    // part shows up in the checks of the later ones and in the last check below.
    _lines = client->ui->Chat->LineCount();
    co_await Speech();
    co_await Walking();
    co_await NextSpeech();
    co_await WithoutPlate();
    co_await ScreenEdges();
    co_await Exceptions();
    co_await Death();
    co_await OwnSpeech();
    Check(NewLines() == 0, Format("bütün adımlarda sohbete NPC satırı eklenmedi ({0})", NewLines()));
}

void ZelkW5J50Test::FindLongest()
{
    // Lengths are compared on the formatted text, which is what the bubble shows, and in UTF-16
    // units, so that a Turkish letter of two UTF-8 bytes counts once. Of equally long texts the
    // first wins. If no id has a text, _long stays empty and Steps gives up.
    std::vector<std::string> all;
    for (const uint32_t id : TalkIds)
        if (const auto raw = ZelkTexts::TryGet(id)) {
            all.push_back(Format("{0} «{1}»", id, *raw));
            if (const std::string text = ZelkTexts::Format(*raw).Source(); Base::Utf16Length(text) > Base::Utf16Length(_long)) {
                _long = text;
                _longId = id;
            }
        }
    Step("NpcToSay metinleri: " + Base::Join(all, " | "));
}

// ---- a long speech

Routine ZelkW5J50Test::Speech()
{
    // Sent by id, so the comparison with _long below also covers the client's lookup and
    // formatting of the text.
    Say(Speaker, _longId);
    co_await Frames(2);
    Check(NewLines() == 0, Format("sohbete satır eklenmedi ({0} yeni satır{1})", NewLines(), LastLine()));
    Check(Bubbles::IsShown(Speaker), "NPC'nin başında balon var (" + Bubbles::State(Speaker) + ")");
    Check(Bubbles::Text(Speaker) == _long,
          Format("balon metni NPC'nin sözü (metin {0}: «{1}»)", _longId, Bubbles::Text(Speaker)));
    // The widest bubble allowed is the widest line plus a margin on both sides; the check grants 1
    // more for rounding. More than one line proves that the text was really wrapped and not just
    // short.
    const float widest = Bubbles::WidestText + 2 * Bubbles::Margin;
    Check(Bubbles::Lines(Speaker) > 1 && Bubbles::Width(Speaker) <= widest + 1,
          Format("metin sarılmış: {0} satır, genişlik {1:0} ref px (≤ {2:0})", Bubbles::Lines(Speaker), Bubbles::Width(Speaker),
                 widest));
    // Places are read at the end of a frame, so that the head and the bubble belong to the same
    // picture.
    co_await Engine::EndOfFrame();
    const auto over = Bubbles::OverHead(*client, Speaker);
    Check(Bubbles::IsInPlace(over, height),
          Format("balon plakanın tam üstünde: dx {0:0.0} px, plaka üstünden {1:0.0} px (beklenen {2:0.0} ± 2)",
                 over ? over->X : 0, over ? over->Y : 0, Bubbles::Gap(height)));
    co_await Shot("2_konusma");
}

/// A picture of the walk, to be made into a film.
Routine ZelkW5J50Test::Clip(int32_t number)
{
    // The camera's target is read after a drawn frame, so that it holds a finished picture.
    // Numbers are padded to four digits, f0007.jpg before f0010.jpg, which keeps the files in
    // order by name.
    co_await DrawnFrame();
    const auto folder = std::filesystem::path(shotFolder) / ("klip_" + sizeTag);
    Base::Files::Write(folder / Format("f{0:0000}.jpg", number), client->cam->Target->Read().Jpeg(90));
}

/// The speaker walks and the camera swings; the bubble doesn't tremble.
Routine ZelkW5J50Test::Walking()
{
    // The head has to cross at least farOnScreen pixels; otherwise a speaker who stood still would
    // pass the test for trembling without proving anything.
    constexpr float seconds = 4.5f, swing = 6, far = 8, farOnScreen = 80;
    const float yaw = client->camRig->yaw;
    const Vec2 from = _npc->Pos2();
    _npc->MoveFromTo(from, from - Vec2{far, 0}, false);
    // Spoken anew so that the bubble's life starts here: the 10 s that NextSpeech expects outlast
    // the 4.5 s of the walk.
    Say(Speaker, _longId);
    std::vector<Vec2> places;
    const bool wantsClip = Engine::Application::HasArgument("-zelkKlip");
    int32_t frames = 0, clips = 0;
    // Both start at the opposite edge, so the first measured head sets them. If nothing is
    // measured, right - left is -width and the check of the distance fails.
    float left = float(width), right = 0;
    for (const double begun = Now(); Now() < begun + seconds; co_await NextFrame()) {
        // At most 30 pictures for each second gone by: with 30 already taken, the next one waits
        // until a full second has passed.
        if (wantsClip && Now() >= begun + float(clips) / 30)
            co_await Clip(clips++);
        // Over 4.5 s the sine runs through 6.3 radians, about one whole swing to both sides, and
        // ends close to the yaw it began with.
        client->camRig->yaw = float(yaw + swing * std::sin(1.4f * (Now() - begun)));
        co_await Engine::EndOfFrame();
        frames++;
        // A frame without a bubble is counted in frames but adds no place, so the two numbers
        // below tell how often it was missing.
        if (const auto over = Bubbles::OverHead(*client, Speaker)) {
            places.push_back(*over);
            const float x = Bubbles::Head(*client, Speaker)->X;
            left = std::min(left, x);
            right = std::max(right, x);
        }
    }
    client->camRig->yaw = yaw;
    // Of 200 frames at least 190 must show the bubble. The test of frames is needed because 0 of 0
    // would pass.
    Check(float(places.size()) >= 0.95f * float(frames) && frames > 0,
          Format("yürürken balon görünür: {0}/{1} kare", places.size(), frames));
    Check(right - left >= farOnScreen, Format("NPC ekranda yürüdü: baş x {0:0}..{1:0} px ({2:0} px)", left, right, right - left));
    if (places.empty())
        co_return Fail("balon baş noktasını izliyor: ölçülen kare yok");
    // Works on its own copy of places, hence mutable, and sorts it by the given axis. With an even
    // number it takes the upper of the two middle values: index 2 of 4. X and Y are found
    // separately, so the pair need not be a place that was measured.
    auto median = [places](float Vec2::* axis) mutable {
        std::ranges::sort(places, {}, axis);
        return places[places.size() / 2].*axis;
    };
    const Vec2 usual{median(&Vec2::X), median(&Vec2::Y)};
    float most = 0;
    int32_t off = 0;
    for (const Vec2& place : places) {
        // The places are offsets from the head, so the walk and the swing of the camera drop out
        // and what remains is trembling. The median is the reference, as a few stray frames hardly
        // move it.
        const float error = (place - usual).Length();
        most = std::max(most, error);
        off += error > 1;
    }
    Check(off == 0,
          Format("balon baş noktasını izliyor: medyandan >1 px kayan {0}/{1} kare (en çok {2:0.0} px; medyan {3:0.0}, {4:0.0})",
                 off, places.size(), most, usual.X, usual.Y));
    co_await Shot("3_yurudu");
}

// ---- a short one takes its place, and ends

Routine ZelkW5J50Test::MeasureLife(uint32_t crid, double most)
{
    // The clock starts on entry, so call this soon after the speech. The wait ends when the bubble
    // goes or after most seconds, so most must lie above the longest life accepted. A bubble still
    // shown then gives -1, which fails any lower bound.
    const double begun = Now();
    co_await Await([crid] { return !Bubbles::IsShown(crid); }, most);
    _life = Bubbles::IsShown(crid) ? -1 : Now() - begun;
}

Routine ZelkW5J50Test::NextSpeech()
{
    _npc->StopAt(_npc->Pos2());
    // Still the width of the long bubble from Walking, so it has to be read before the next speech
    // replaces it.
    const float before = Bubbles::Width(Speaker);
    Say(Speaker, Brief);
    co_await NextFrame();
    // Counted in the list itself: a second bubble for the same speaker would not show in the text
    // or the number of lines.
    const auto count = std::ranges::count(UI::ZelkClientObjBubble::Instance->Bubbles, uint32_t(Speaker),
                                          [](const auto& bubble) { return bubble->crid; });
    Check(count == 1 && Bubbles::Text(Speaker) == Brief && Bubbles::Lines(Speaker) == 1 && Bubbles::Width(Speaker) < before,
          Format("yeni söz eskisinin yerine: {0} balon, «{1}», {2} satır, genişlik {3:0} < {4:0} ref px", count,
                 Bubbles::Text(Speaker), Bubbles::Lines(Speaker), Bubbles::Width(Speaker), before));
    Check(NewLines() == 0, Format("sohbet hâlâ boş ({0} yeni satır)", NewLines()));
    co_await Shot("4_kisa");
    // Said again, because the picture above took time: the life is counted from this speech. It
    // also shows that repeating the same words starts the 10 s anew.
    Say(Speaker, Brief);
    co_await MeasureLife(Speaker, 11.5);
    Check(_life >= 9.7 && _life <= 10.4, Format("balon son sözden 10 sn sonra kalktı ({0})", TellLife()));
    Check(!_npc->label || _npc->label->DrawnNow(), "isim plakası yerinde kaldı");
    co_await Shot("5_kalkti");
}

// ---- somebody without a name

Scenario::Npc ZelkW5J50Test::AddUnit(uint32_t crid, const char* name, const Engine::Vec3& place) const
{
    // Puts the unit into the client's table by hand, without a server event. The name goes to the
    // node and not to displayName. Each unit added here has to be taken out with RemoveUnit.
    const auto node = Engine::Node::Create(name);
    node->SetPosition(place);
    const Npc unit = node->Add<Game::ZelkNpc>();
    unit->crid = crid;
    client->Npcs[crid] = node;
    return unit;
}

void ZelkW5J50Test::RemoveUnit(uint32_t crid) const
{
    // The unit must exist, as the result is used untested. The node goes first, because it is
    // found through the table entry that the next line removes.
    client->FindNpc(crid)->MyNode().Destroy();
    client->Npcs.Remove(crid);
}

std::optional<Engine::Vec3> ZelkW5J50Test::GroundAt(Vec2 share) const
{
    // Shares run from 0 to 1 across the picture, with Y growing upwards; values beyond 1 lie
    // outside it. The ray is cut with a level plane at the speaker's height, not with the terrain:
    // from 10 above the plane, a direction with Y of -0.5 meets it at distance 20.
    const Engine::Ray ray = client->cam->ScreenRay({share.X * float(width), share.Y * float(height)});
    const float ground = _npc->MyNode().Position().Y;
    // A nearly level ray would divide by almost zero and land absurdly far away.
    if (std::abs(ray.Direction.Y) < 1e-4f)
        return {};
    const float distance = (ground - ray.Origin.Y) / ray.Direction.Y;
    // A distance that isn't positive means that the plane lies behind the camera, as for a ray
    // that points above the horizon.
    return distance > 0 ? std::optional(ray.At(distance)) : std::nullopt;
}

Routine ZelkW5J50Test::WithoutPlate()
{
    const std::string words = "Haddini bilmezler!";
    const auto place = GroundAt({0.4f, 0.45f});
    if (!place)
        co_return Fail("adsız birim: ekranda yer yok");
    AddUnit(Nameless, "AdsizBirim", *place);
    Say(Nameless, words);
    co_await Frames(2);
    Check(Bubbles::IsShown(Nameless) && Bubbles::Text(Nameless) == words && NewLines() == 0,
          Format("adsız birim: balon «{0}» ({1}), sohbete satır yok ({2})", Bubbles::Text(Nameless), Bubbles::State(Nameless),
                 NewLines()));
    co_await Engine::EndOfFrame();
    const auto over = Bubbles::OverHead(*client, Nameless);
    Check(Bubbles::IsInPlace(over, height), Format("adsız birim: balon baş yüksekliğinin üstünde (dx {0:0.0}, dy {1:0.0} px)",
                                                   over ? over->X : 0, over ? over->Y : 0));
    co_await Shot("6_adsiz");
    RemoveUnit(Nameless);
}

// ---- the edges of the screen

Routine ZelkW5J50Test::PutUnder(Vec2 share)
{
    // If there is no ground under that point, the speaker stays where it was; the callers have to
    // look at the head to see where it ended up.
    if (const auto place = GroundAt(share))
        _npc->SetPos({place->X, place->Z});
    co_await Frames(2);
    co_await Engine::EndOfFrame();
}

Routine ZelkW5J50Test::ScreenEdges()
{
    constexpr float underEdge = 40;
    const Vec2 home = _npc->Pos2();
    const float across = float(width), up = float(height);
    Say(Speaker, _longId);
    float low = 0.5f, high = 1;    // the highest place at which the name is still seen
    // Halves the range 14 times: low is taken as still seen, high as too near the top edge. The
    // first try is 0.75. A missing head counts as seen. The remaining range is 0.5 / 16384, a
    // small part of a pixel on a picture 1080 high.
    for (int32_t i = 0; i < 14; i++) {
        const float middle = (low + high) / 2;
        co_await PutUnder({0.5f, middle});
        const auto head = Bubbles::Head(*client, Speaker);
        (head && head->Y > up - underEdge ? high : low) = middle;
    }
    // The last try may have been one that was too high, so the speaker goes back to the best place
    // known.
    co_await PutUnder({0.5f, low});
    // Y of the bubble's rectangle is its lower edge, which must keep the usual gap to the head,
    // within 2 px.
    const auto isOverName = [&](const Rect& place) {
        const auto head = Bubbles::Head(*client, Speaker);
        return Bubbles::IsShown(Speaker) && head && std::abs(place.Y - head->Y - Bubbles::Gap(height)) <= 2;
    };
    const auto headAt = [this] { return Bubbles::Head(*client, Speaker).value_or(Vec2()); };
    Rect place = Bubbles::Place(Speaker);
    // At the top edge the bubble must not be pushed down over the name: its lower edge stays in
    // the picture while its top runs out of it.
    Check(isOverName(place) && place.X >= 0 && place.Right() <= across && place.Y < up && place.Top() > up,
          Format("üst kenar: plaka üstü y {0:0} / {1} px, balon altı {2:0} px (plakanın {3:0.0} px üstünde, beklenen {4:0.0}) — "
                 "isim örtülmüyor, üst satırlar ekrandan taşabilir ({5})",
                 headAt().Y, height, place.Y, place.Y - headAt().Y, Bubbles::Gap(height), Bubbles::State(Speaker)));
    co_await Shot("6b_ust_kenar");

    // On a picture 1920 wide this point is about 134 px from the right edge, so a centred bubble
    // wider than about 268 px would stick out. It has to shift sideways and still keep its height
    // above the plate.
    co_await PutUnder({0.93f, 0.5f});
    place = Bubbles::Place(Speaker);
    Check(isOverName(place) && place.X >= 0 && place.Right() <= across,
          Format("yan kenar: plaka x {0:0}, balon x {1:0}..{2:0} / {3} px ekranda ({4}), plakanın {5:0.0} px üstünde", headAt().X,
                 place.X, place.Right(), width, Bubbles::State(Speaker), place.Y - headAt().Y));
    co_await Shot("6c_yan_kenar");
    co_await PutUnder({0.5f, 1.25f});
    // A missing head reads as 0, 0 and so leads here too. The second try goes out to the right
    // instead of upwards.
    if (headAt().Y <= up)    // the ground ends below the top of the picture
        co_await PutUnder({1.4f, 0.5f});
    const Vec2 outside = headAt();
    Check((outside.Y > up || outside.X > across) && !Bubbles::IsShown(Speaker),
          Format("baş ekran dışında (y {0:0} > {1}) → balon gizli", outside.Y, height));
    // Back home, because Exceptions places its unit next to the speaker and needs both in view.
    _npc->SetPos(home);
    co_await NextFrame();
}

// ---- what shows none

Routine ZelkW5J50Test::Exceptions()
{
    constexpr uint32_t unknownText = 0x7FFFFFF0;
    Say(Speaker, Brief);
    co_await NextFrame();
    // An id for which no text is expected must change nothing: neither remove the earlier bubble
    // nor show the bare number.
    Say(Speaker, unknownText);
    co_await NextFrame();
    Check(Bubbles::IsShown(Speaker) && Bubbles::Text(Speaker) == Brief,
          "bilinmeyen metin kimliği: önceki söz yerinde («" + Bubbles::Text(Speaker) + "»), «#…» yok");

    // hideName is set before the unit speaks, since the speech is what has to be refused.
    AddUnit(HiddenName, "IsmiGizliNpc", _npc->MyNode().Position() + Engine::Vec3{1, 0, 0})->hideName = true;
    Say(HiddenName, Brief);
    co_await NextFrame();
    Check(!Bubbles::IsShown(HiddenName) && NewLines() == 0, std::string("isim gizli (HIDENAME) fonksiyon NPC'si: balon yok (")
                                                                + (Bubbles::IsShown(HiddenName) ? "VAR" : "yok")
                                                                + "), sohbete satır yok");
    RemoveUnit(HiddenName);

    Say(Speaker, _longId);
    co_await NextFrame();
    Restores setting;
    setting.Setting("ui_HideChaHeadInfo_Soliloquy", 1);
    co_await NextFrame();
    // Kept before the setting is undone, as the check needs both states. Nothing is said again in
    // between, so the bubble must have been hidden and not thrown away.
    const bool isHidden = !Bubbles::IsShown(Speaker);
    setting.Undo();
    co_await NextFrame();
    Check(isHidden && Bubbles::IsShown(Speaker),
          Format("iç ses gizleme: açıkken gizli ({0}), kapanınca geri ({1})", isHidden, Bubbles::IsShown(Speaker)));
}

Routine ZelkW5J50Test::Death()
{
    // Without a bubble here, its absence after the death would prove nothing.
    Check(Bubbles::IsShown(Speaker), "ölüm öncesi: söz görünür");
    _npc->Die();
    co_await NextFrame();
    Check(!Bubbles::IsShown(Speaker), "ölüm: önceki söz plakayla birlikte kalktı");
    // Death removes the old bubble but doesn't silence the unit: a new speech still shows, for
    // about 3 s instead of 10.
    Say(Speaker, "Ah...");
    co_await NextFrame();
    Check(Bubbles::IsShown(Speaker), "ölü NPC'ye söz: balon görünür");
    co_await MeasureLife(Speaker, 5);
    Check(_life >= 2.8 && _life <= 3.4, "ölü NPC'nin sözü 3 sn sonra kalktı (" + TellLife() + ")");
}

// ---- the player

Routine ZelkW5J50Test::OwnSpeech()
{
    constexpr uint32_t words = 84101;
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->PlayerName = Spec.World.Name;
    init->Profession = Protocol::Game::Profession(9);
    init->Level = 35;
    // The destination equals the position, so the character stands still while its bubble is
    // measured. The second coordinate of Place is the world's Z.
    init->PosX = init->DestX = Spec.World.Place.X + 1.5f;
    init->PosZ = init->DestZ = Spec.World.Place.Y;
    init->RunSpeed = 5;
    Inject(Net::SelfObjectEvent{.Crid = Self, .Init = init});
    co_await Frames(10);
    if (!client->Self)
        co_return Fail("kendi karakter kurulamadı");
    // The id is read back from the client, so the speech goes to whatever character it really took
    // for its own.
    const uint32_t own = client->Self->crid;
    Say(own, words);
    co_await Frames(2);
    Check(Bubbles::IsShown(own) && Bubbles::Text(own) == ZelkTexts::Format(ZelkTexts::Get(words)).Source() && NewLines() == 0,
          Format("oyuncu konuşmacı (kendi karakter {0}): balon «{1}» ({2}), sohbete satır yok ({3})", own, Bubbles::Text(own),
                 Bubbles::State(own), NewLines()));
    co_await Engine::EndOfFrame();
    const auto over = Bubbles::OverHead(*client, own);
    const auto plate = client->Self->MyNode().FindBelow<Game::ZelkLabel>();
    const std::string name = plate && plate->text ? plate->text->Text() : "";
    // The name is checked as well, so that the place is known to be measured with the player's own
    // plate present.
    Check(Bubbles::IsInPlace(over, height) && Base::Contains(name, Spec.World.Name),
          Format("oyuncu balonu plakasının üstünde (plaka «{0}»; dx {1:0.0}, dy {2:0.0} px)", name, over ? over->X : 0,
                 over ? over->Y : 0));
    co_await Shot("7_oyuncu");

    std::vector<bool> shown;
    for (const char* const key : {"ui_HideChaHeadInfo_Soliloquy", "ui_HideChaHeadInfo_Speak"}) {
        // Lives for one pass, so the first setting is put back before the second is tried and each
        // is tested alone. After the loop shown[0] belongs to Soliloquy and shown[1] to Speak.
        Restores setting;
        setting.Setting(key, 1);
        co_await NextFrame();
        shown.push_back(Bubbles::IsShown(own));
    }
    // One more frame for the second setting to be back, so that the last condition sees the bubble
    // return without a new speech.
    co_await NextFrame();
    const bool withSoliloquy = shown[0], withSpeak = shown[1];
    Check(withSoliloquy && !withSpeak && Bubbles::IsShown(own),
          Format("oyuncu sözü: iç ses gizleme etkilemez ({0}), konuşmayı gizle gizler ({1}), kapanınca geri", withSoliloquy,
                 !withSpeak));
}

}
