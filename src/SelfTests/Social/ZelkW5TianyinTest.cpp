/*
 * Plays announcements into the chat and checks the three windows that show them: the band of
 * shouts above the chat, the band across zones, and the rose window. Offline, Hear builds each
 * line as a server message and feeds it to the client, and Skip moves the announcement clock, so
 * lifetimes need no waiting. Some of the offline routines inherit what the one before left on
 * screen. The live run leaves the clock alone, sends one shout and one rose through a server and
 * waits for them to come back.
 */
#include "Base/Files.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Social/Chat2Messages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "UI/Chat/ZelkW5TianyinUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudTips.h"

#include <cmath>

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Contains;
using Base::Format;
using Chat::ZelkChatChannels;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Label;
using UI::ZelkW5TianyinUi;
namespace Tianyin = UI::ZelkW5TianyinModel;
namespace Effects = UI::ZelkW5UiFxHook;

/// What players announce: shouts above the chat, shouts across the zones, and roses. With a server it sends them itself.
class ZelkW5TianyinTest final : public Scenario {
    Routine Steps() override;
    Routine ShoutOnce();
    Routine ShoutMore();
    Routine ShoutLink();
    Routine CrossZones();
    Routine GiveRose();
    Routine GiveAnother();
    Routine EndRose();
    Routine RefuseRoses();
    void ListTexts();
    Routine PlayLive();

    static ZelkW5TianyinUi& Ui() { return *ZelkW5TianyinUi::Instance; }
    static ZelkChatChannels& Chat() { return *Systems::ZelkSystems::Modules()->Chat; }
    Routine Hear(ChatStoC line);
    Routine Shout(std::string who, std::string text, std::vector<ChatAttachment> attachments = {});
    Routine Rose(int32_t type, std::string from, std::string to, std::string text);
    Routine Settle();
    Routine Skip(float seconds);    // on the clock of the announcements
    // Passes a text that is neither cut nor shrunk below the given size. A label can use a smaller
    // size to fit, so CutOff alone would also accept a line too small to read.
    bool IsWhole(const Engine::Ref<Label>& text, float least) const { return !text->CutOff() && text->FontSizeInUse() >= least; }
    static bool Near(float a, float b) { return std::abs(a - b) < 0.6f; }
    static Vec2 InRoot(const Engine::Ui::Box& box, Vec2 corner);    // of its area, from 0 to 1; from the root's lower left

    // Seconds added to the announcements' clock. It adds up over the whole run, since Skip changes
    // it and nothing resets it.
    float _skew = 0;
    std::string _report;
};

namespace {

constexpr const char *Asker = "Gökçe", *Companion = "Çınar", *Third = "Işıl";
constexpr uint32_t Horn = 440515, Roses = 660065, Praise = 25281;
constexpr const char* GiveKey = "IDT_MISC_CHENGXU_XIESI_778_2430";
// Numbered 6, 7 and 8, as the notice type of the message carries them; the order of the names
// therefore matters.
enum : uint8_t { SmallRose = 6, MiddleRose, LargeRose };    // of announcements
constexpr ChatItemLink Link{{}, 555, Horn, 9001};

constexpr ScenarioSpec Told{.Switch = "-zelkW5TianyinTest",
                            .Tag = "[W5-TIANYIN-TEST]",
                            .Kind = ScenarioKind::Offline,
                            .World = {.Place = {454, 763}, .Crid = 1001, .Detail = "çevrimdışı 天音 tezgâhı"},
                            .Form = ReportForm::Lines,
                            .Files = "ty_",
                            .FilesNameLanguage = true,
                            .Folder = "i_tianyin",
                            .CountsGlyphs = true};
constexpr ScenarioSpec Live = [] {
    ScenarioSpec spec = Told;
    spec.Switch = "-zelkW5TianyinCanli";
    spec.Kind = ScenarioKind::Live;
    return spec;
}();
const Scenario::Entry<ZelkW5TianyinTest> entries[] = {Scenario::Entry<ZelkW5TianyinTest>(Told),
                                                      Scenario::Entry<ZelkW5TianyinTest>(Live)};

// Counts UTF-16 units and not bytes, as the length checks here do: ş takes two bytes in UTF-8 but
// is one unit.
std::string Letters(std::string_view text, size_t count) { return Base::Utf16Substring(text, 0, count); }

}

Routine ZelkW5TianyinTest::Steps()
{
    _report = Format("tianyin_{0}_{1}.txt", Spec.Kind == ScenarioKind::Live ? "canli" : "tezgah", sizeTag);
    Spec.Report = _report;
    co_await WaitFor([] { return ZelkW5TianyinUi::Instance && Systems::ZelkSystems::Modules(); }, 10,
                     "W5 天音 + ZelkChatChannels kuruldu");
    if (!ZelkW5TianyinUi::Instance)
        co_return;
    if (Spec.Kind == ScenarioKind::Live)
        co_return co_await PlayLive();
    Step(Format("FormulaParameter: dwfTianyinTextExistTime {0}, dwTianyinTextMinExistTime {1}", Tianyin::ExistSeconds(),
                Tianyin::MinExistSeconds()));
    // From here on the announcements' time is the engine's unscaled time plus _skew. A live run
    // has branched off above and keeps the real clock.
    undo.Set(ZelkW5TianyinUi::Clock, [this] { return Engine::Time::Unscaled() + _skew; });
    co_await Seconds(1);
    co_await Shot("once");
    // The order matters: ShoutMore needs the shout left by ShoutOnce, GiveAnother replaces the
    // rose of GiveRose, and EndRose counts down the one from GiveAnother.
    co_await ShoutOnce();
    co_await ShoutMore();
    co_await ShoutLink();
    co_await CrossZones();
    co_await GiveRose();
    co_await GiveAnother();
    co_await EndRose();
    co_await RefuseRoses();
    ListTexts();
}

// Fills in the same sender and server for all offline lines, turns the line into a server message
// and feeds it. It is a plain function, not a coroutine, so the feed happens at the call itself;
// the returned routine just gives the windows three frames to react.
Routine ZelkW5TianyinTest::Hear(ChatStoC line)
{
    line.SpeakerCrid = 7001;
    line.SpeakerGlobalId = 9001;
    line.GateName = "Sunucu 1";
    const SPackMessage message = line.ToSPack(ChatShowPos(-1));
    Feed(message.Cmd, message.Para1, message.Para2, message.Para3, message.Data);
    return Frames(3);
}

Routine ZelkW5TianyinTest::Shout(std::string who, std::string text, std::vector<ChatAttachment> attachments)
{
    return Hear({.Channel = ChatChannel::Enounce, .Text = text, .SpeakerName = who, .Attachments = attachments});
}

// The sort of rose travels in NoticeType as a single byte, so type has to lie between 0 and 255.
Routine ZelkW5TianyinTest::Rose(int32_t type, std::string from, std::string to, std::string text)
{
    return Hear({.Channel = ChatChannel::Super,
                 .Text = text,
                 .SpeakerName = from,
                 .ListenerGlobalId = 9002,
                 .ListenerName = to,
                 .NoticeType = uint8_t(type)});
}

// Waits for both bands, since either may be sliding, and gives up after 8. Three more frames let
// the final positions settle before they are compared exactly.
Routine ZelkW5TianyinTest::Settle()
{
    co_await Await([] { return !Ui().ShoutMoving() && !Ui().SuperMoving(); }, 8);
    co_await Frames(3);
}

// Adds to the clock at once, then lets three frames pass for the windows to see the new time.
// Negative values are allowed and make what is shown younger.
Routine ZelkW5TianyinTest::Skip(float seconds)
{
    _skew += seconds;
    return Frames(3);
}

// Turns a corner, given as a share of the box, into a point of the root by way of the screen, so
// boxes under different parents can be compared. {0.5, 0} is the middle of the lower edge and {0,
// 1} the upper left corner. Y grows upwards, so a distance from the top is the root's height minus
// Y.
Base::Vec2 ZelkW5TianyinTest::InRoot(const Engine::Ui::Box& box, Vec2 corner)
{
    const Engine::Rect &area = box.Area(), &root = Ui().Root->Area();
    const Vec2 screen = box.ToScreen({area.X + corner.X * area.Width, area.Y + corner.Y * area.Height}, box.CanvasCamera());
    return *Ui().Root->FromScreen(screen, Ui().Root->CanvasCamera()) - Vec2{root.X, root.Y};
}

// ---- shouts above the chat

Routine ZelkW5TianyinTest::ShoutOnce()
{
    Effects::ClearLog();
    co_await Shout(Asker, "Herkese selam! Bu akşam Jiangdu kapısında buluşuyoruz, gelen gelsin.");
    Check(Ui().ShoutCount() == 1 && Ui().ShoutMoving(),
          Format("kanal 16 → bir öğe, kayma başladı ({0}, kayıyor {1})", Ui().ShoutCount(), Ui().ShoutMoving()));
    // An item rests at y 2. Being more than 20 away from that shows that the slide has a distance
    // to cover and did not start at its goal.
    Check(std::abs(Ui().ShoutItemY(0) - 2) > 20, Format("yeni öğe bandın altından başlıyor (y {0:0})", Ui().ShoutItemY(0)));
    co_await Shot("bant_kayiyor");
    co_await Settle();
    // Exact values can be asked after Settle: one item of 136 with a margin of 2 above and below
    // makes 140.
    Check(Ui().ShoutItemY(0) == 2 && Ui().ShoutWindowH() == 140,
          Format("kayma bitti: öğe y 2, bant yüksekliği 2 + 136 + 2 = {0}", Ui().ShoutWindowH()));
    Check(Ui().ShoutItem(0)->Size() == Vec2{290, 136}, Format("öğe 290×136 ({0})", Ui().ShoutItem(0)->Height()));
    Check(Ui().ShoutName(0) == std::string(Asker) + ":" && Ui().ShoutText(0).starts_with("Herkese selam!"),
          Ui().ShoutName(0) + " " + Ui().ShoutText(0));
    const Vec2 chat = InRoot(*UI::HudPlaces::Instance->ChatRect(), {0, 1}), band = InRoot(*Ui().ShoutWindow(), {0, 0});
    Check(Near(band.X, chat.X + 12) && Near(band.Y, chat.Y + 2),
          Format("bant sohbetin üstünde: x sohbet + {0:0.0}, alt sohbet üstü + {1:0.0}", band.X - chat.X, band.Y - chat.Y));
    Check(std::ranges::none_of(Effects::Calls, [](const auto& call) { return call->Id == 55723; }), "55723 oynatılmadı");
    co_await Shot("bant_tek");
}

/// Two at most: the next one waits until the oldest has been there long enough.
Routine ZelkW5TianyinTest::ShoutMore()
{
    const std::string second = std::string(Companion) + ":", third = std::string(Third) + ":";
    co_await Shout(Companion, "Satılık: Kutsal Sandık anahtarı, özelden yazın.");
    Check(Ui().ShoutCount() == 2, Format("ikinci bağırış → 2 öğe ({0})", Ui().ShoutCount()));

    co_await Settle();
    // Neighbouring items share a margin: 2 + 136 + 2 + 136 + 2 = 278, and the second starts at 2 +
    // 136 + 2 = 140.
    Check(Ui().ShoutCount() == 2 && Ui().ShoutWindowH() == 278 && Ui().ShoutItemY(0) == 2 && Ui().ShoutItemY(1) == 140,
          Format("2 öğe: bant {0}, y {1} / {2}", Ui().ShoutWindowH(), Ui().ShoutItemY(0), Ui().ShoutItemY(1)));
    co_await Shot("bant_iki");
    // Sets the clock back, so the oldest shout is short of its minimum time even if the steps
    // before took some seconds. Otherwise the third could push it out at once and would not queue.
    co_await Skip(-30);
    co_await Shout(Third, "Üçüncü bağırış sırada bekler.");
    Check(Ui().ShoutCount() == 2 && Ui().ShoutQueued() == 1,
          Format("en eski en az süreyi doldurmadı → sırada bekliyor (öğe {0}, sıra {1})", Ui().ShoutCount(), Ui().ShoutQueued()));
    // Makes up for the 30 seconds taken away and adds the minimum time and a little more. One
    // place is needed, so one shout goes; the second stays, though it may be old enough too.
    co_await Skip(Tianyin::MinExistSeconds() + 30.05f);
    Check(Ui().ShoutCount() == 2 && Ui().ShoutQueued() == 0 && Ui().ShoutName(0) == second && Ui().ShoutName(1) == third,
          "en az süre doldu → en eski gitti, yeni eklendi (" + Ui().ShoutName(0) + " / " + Ui().ShoutName(1) + ")");
    co_await Settle();
    // Past the full lifetime all items go, and what remains of the band is a height of 2.
    co_await Skip(Tianyin::ExistSeconds() + 0.1f);
    Check(
        Ui().ShoutCount() == 0 && Ui().ShoutWindowH() == 2,
        Format("{0} sn sonra hepsi gitti (öğe {1}, bant {2})", Tianyin::ExistSeconds(), Ui().ShoutCount(), Ui().ShoutWindowH()));
    // The text is 135 + 11 = 146 characters long. The limit of 140 is reached right after bcdef,
    // so the cut falls just before the &.
    co_await Shout("Uzun", std::string(135, 'a') + "bcdef&3001x");
    Check(Ui().ShoutCount() == 1 && Base::Utf16Length(Ui().ShoutText(0)) == 140,
          Format("140 karaktere kesildi ({0})", Base::Utf16Length(Ui().ShoutText(0))));
    co_await Skip(Tianyin::ExistSeconds() + 0.1f);
}

Routine ZelkW5TianyinTest::ShoutLink()
{
    // The text carries a token labelled [x], and the attachment carries the item. What is shown
    // must be the name from the item table, so the label that was sent cannot pass for it.
    const std::string token = ZelkChatChannels::LinkToken(1, "[x]");
    co_await Shout(Asker, "Bakın: " + token + " ucuz!", {Link.ToAttachment()});
    co_await Settle();
    const std::string source = Ui().ShoutTextComp(0)->Text();
    Check(Contains(source, "i:") && Contains(Base::ToLower(source), "#6dd1f1")
              && Contains(Ui().ShoutTextComp(0)->ShownText(), "[" + Items::ZelkItemDb::Name(Horn) + "]"),
          "eşya bağlantısı 6dd1f1 «" + Ui().ShoutTextComp(0)->ShownText() + "»");
    const Records since(*this);
    Ui().TestClickLink(false, Ui().LastLinkSeq());
    Check(Ui().LinkQueries == 1 && since.Noted("eşya bağlantısı sorgusu") == 1, "bağlantı tıkı → 4704 sorgusu");
    const SPackMessage gone = Chat2Messages::QueryItemInfoReturn(Link, {});
    Feed(gone.Cmd, gone.Para1, gone.Para2, gone.Para3, gone.Data);
    co_await Frames(2);
    Check(Ui().ItemTipShown() && !UI::HudTips::TipShown().empty(), "eşya yok yanıtı → ipucu «" + UI::HudTips::TipShown() + "»");
    co_await Shot("bant_baglanti");
    UI::HudTips::HideTip();
    co_await Skip(Tianyin::ExistSeconds() + 0.1f);

    // Stops 12 units short of the limit, because a blank and the link token still follow in the
    // same message.
    const std::string longest =
        Letters("Lonca savaşına katılmak isteyen herkes bu akşam saat dokuzda Jiangdu kapısında toplansın; "
                "iksir, ok ve binek getirmeyi unutmayın lütfen! Hazır olun arkadaşlar.",
                Tianyin::MaxChatLength - 12);
    co_await Shout(Asker, longest + " " + token, {Link.ToAttachment()});
    co_await Settle();
    Check(IsWhole(Ui().ShoutTextComp(0), 10),
          Format("140 karakter + bağlantı tümüyle görünüyor (yazı {0:0.#} pt)", Ui().ShoutTextComp(0)->FontSizeInUse()));
    co_await Shot("bant_140");
    co_await Skip(Tianyin::ExistSeconds() + 0.1f);
}

// ---- shouts across the zones

Routine ZelkW5TianyinTest::CrossZones()
{
    // Lines across zones go out on SpanZone. Super in this name means the band, not
    // ChatChannel::Super, which carries the roses.
    const auto Super = [this](std::string text) {
        return Hear({.Channel = ChatChannel::SpanZone, .Text = text, .SpeakerName = Asker, .ZoneName = "Kuzey"});
    };
    Restores turned;    // the frame plays once when the band comes up; here it goes on
    turned.Set(Effects::Player, [](const Effects::Handle&) { return nullptr; });
    turned.Later([] { Ui().ClearAll(); });
    Ui().ClearAll();
    co_await Frames(2);
    // The effect is there before any shout, but hidden. The handle is kept to follow the same
    // effect: visible with an item, hidden again once that item is closed.
    const auto effect = Ui().SuperFx();
    Check(effect && effect->Id == 25084 && effect->NW == 10 && effect->NH == 8 && effect->SX == 1 && effect->SY == 1
              && effect->Hidden,
          "25084 bant gösterilince kuruldu (ShowWindow): " + (effect ? effect->Text() : ""));
    co_await Super("Bölgeler arası duyuru: lonca savaşı saat 21'de!");
    co_await Settle();
    // The zone comes from the line and the server name from Hear, joined without a gap:
    // Gökçe[KuzeySunucu 1]:. The text is indented by two blanks.
    Check(Ui().SuperCount() == 1 && Ui().SuperName(0) == std::string(Asker) + "[KuzeySunucu 1]:"
              && Ui().SuperText(0) == "  Bölgeler arası duyuru: lonca savaşı saat 21'de!",
          Ui().SuperName(0) + Ui().SuperText(0));
    // InRoot counts from below, so root.Y - bottom.Y is the distance from the top: with a root
    // 1000 high, the band's lower edge lies 400 down.
    const Vec2 root = Ui().Root->Size(), bottom = InRoot(*Ui().SuperWindow(), {0.5f, 0});
    Check(Near(bottom.X, root.X / 2) && Near(root.Y - bottom.Y, root.Y * 2 / 5) && Ui().SuperItem(0)->Size() == Vec2{577, 162},
          Format("ortada (x {0:0.0}), alt kenar ekranın 2/5'i ({1:0.0} / {2:0.0}), öğe 577×162", bottom.X - root.X / 2,
                 root.Y - bottom.Y, root.Y * 2 / 5));
    Check(!effect->Hidden && (effect->Px - Vec2{300.5f, 83}).Length() < 0.1f, "25084 öğe ortasında: " + effect->Text());
    co_await Shot("bolgeler_arasi");
    co_await Hands::Click(Ui().SuperItem(0)->MyNode().FindBelow<Engine::Ui::Button>());
    co_await Frames(2);
    Check(Ui().SuperCount() == 0 && effect->Hidden, "kapat düğmesi → öğe gitti; efekt öğe yokken çizilmiyor");
    co_await Super(Letters("Bölgeler arası lonca savaşı bu akşam saat dokuzda başlıyor; tüm lonca üyeleri iksirlerini, binek ve "
                           "oklarını hazırlayıp kapıda toplansın!!",
                           Tianyin::MaxChatLength));
    co_await Settle();
    Check(IsWhole(Ui().SuperTextComp(0), 10),
          Format("kanal 23 {0} karakter tümüyle görünüyor (yazı {1:0.#} pt)", Base::Utf16Length(Ui().SuperText(0)),
                 Ui().SuperTextComp(0)->FontSizeInUse()));
    co_await Shot("bolgeler_arasi_140");
    Ui().SuperClose(0);
    co_await Frames(2);
}

// ---- roses

Routine ZelkW5TianyinTest::GiveRose()
{
    const std::string text =
        "Seni çok seviyorum, bu güller senin için! Her gün seninle olmak en güzel armağan; mutlu yıllar canım.";
    const std::string gives = Game::ZelkTexts::Format(Game::ZelkTexts::ByKey(GiveKey)).Shown(),
                      praise = Game::ZelkTexts::Format(Game::ZelkTexts::Get(Praise)).Shown();
    co_await Rose(MiddleRose, Asker, Companion, text);
    Check(Ui().RoseShown() && Ui().RoseType() == MiddleRose,
          Format("kanal 22 tür 7 (660065 orta gül) → gül penceresi ({0}, tür {1})", Ui().RoseShown(), Ui().RoseType()));
    // Three frames into a fade of about a second, alpha has left 0 but must still be small. A
    // window that appeared at once would already stand at 1.
    Check(Ui().RoseStepNow() == Tianyin::RoseStep::FadeIn && Ui().RoseAlpha() > 0 && Ui().RoseAlpha() < 0.2f,
          Format("belirerek açılıyor (alfa {0:0.00})", Ui().RoseAlpha()));
    Check(!gives.starts_with("#") && Ui().RoseName() == Asker + gives + Companion && !praise.empty()
              && Ui().RosePraise() == praise,
          "üst satır «" + Ui().RoseName() + "», 25281 «" + Ui().RosePraise() + "»");
    // Where the break falls is up to the window, but joining both lines must give the text back,
    // so no character is lost or doubled there.
    Check(Ui().RoseLine1() + Ui().RoseLine2() == text && !Ui().RoseLine1().empty() && !Ui().RoseLine2().empty(),
          "metin iki satıra bölündü: «" + Ui().RoseLine1() + "» | «" + Ui().RoseLine2() + "»");
    const Vec2 root = Ui().Root->Size(), top = InRoot(*Ui().RoseWindow(), {0.5f, 1});
    Check(Near(top.X, root.X / 2) && Near(root.Y - top.Y, 60) && Ui().RoseWindow()->Size() == Vec2{630, 183},
          Format("ortada, üst 60 ({0:0.0}), 630×183", root.Y - top.Y));
    Check(Ui().RoseBouquet()->Enabled() && Ui().RoseBouquet()->Sprite()->Name.starts_with("pic_enounce_rose_bk_2"),
          "buket resmi (yazısız içerik) " + Ui().RoseBouquet()->Sprite()->Name);
    // Two kinds of place: the star sits in the middle of the root, while the other two are placed
    // within the window, whose 630×183 has its middle at 315, 91.5.
    const auto &star = Ui().RoseStar(), &first = Ui().RoseFx1(), &second = Ui().RoseFx2();
    Check(star && star->Id == 86688 && star->NW == 15 && star->NH == 15 && star->SX == 0.5f && star->SY == 0.5f
              && (star->Px - root / 2).Length() < 0.6f,
          "86688 ekran ortasında, 15×15, ölçek 0.5: " + (star ? star->Text() : ""));
    Check(first && first->Id == 86703 && first->NW == 12 && first->SX == 1 && first->Px == Vec2{315, 91.5f} && second
              && second->Id == 86707 && second->Px == first->Px,
          "86703 / 86707 pencere ortasında 12×12: " + (first ? first->Text() : ""));
    co_await Seconds(1.2f);
    Check(Ui().RoseAlpha() >= 0.99f, Format("~1 sn sonra tam görünür (alfa {0:0.00})", Ui().RoseAlpha()));
    co_await Shot("gul_ilani");
}

/// The next one takes the place of the shown one; what still plays around the window plays on.
Routine ZelkW5TianyinTest::GiveAnother()
{
    // Cut to 120 units, a length that must still be shown whole; RefuseRoses sends 121 to see the
    // next one dropped.
    const std::string longest =
        Letters("Sevgili dostum, bu güller senin için; her sabah seni düşünüyorum ve her akşam yıldızlara bakıp adını "
                "fısıldıyorum, mutlu ol! Yolun açık olsun.",
                120);
    co_await Rose(MiddleRose, Asker, Companion, longest);
    co_await Seconds(1.2f);
    Check(Ui().RoseLine1() + Ui().RoseLine2() == longest && IsWhole(Ui().RoseLine1Comp(), 9) && IsWhole(Ui().RoseLine2Comp(), 9),
          "120 karakter: 1. satır «" + Ui().RoseLine1() + "»");
    co_await Shot("gul_ilani_120");
    // With the 1.2 seconds waited above, about 12.4 of the window's 22 seconds are over, well
    // between fade-in and fade-out.
    co_await Skip(11.2f);
    Check(Ui().RoseStepNow() == Tianyin::RoseStep::Normal && Ui().RoseAlpha() >= 0.99f, "11 sn kala normal adım");

    // Copied, where GiveRose holds references: the next rose can replace the handles, and the old
    // ones are needed for the comparison.
    const auto star = Ui().RoseStar(), first = Ui().RoseFx1(), second = Ui().RoseFx2();
    // Whether the two effects still run depends on real time, so it is asked just before the rose
    // and either case is accepted: a running one must keep its handle, a finished one must get a
    // new one.
    const bool plays = Effects::Playing(first), playsSecond = Effects::Playing(second);
    co_await Rose(LargeRose, Companion, Asker, "Teşekkürler!");
    Check(Ui().RoseType() == LargeRose && Ui().RoseStepNow() == Tianyin::RoseStep::FadeIn && Ui().RoseStar()
              && Ui().RoseStar() != star && Ui().RoseBouquet()->Sprite()->Name.starts_with("pic_enounce_rose_bk_3"),
          "ikinci gül (tür 8) pencereyi değiştirir; yıldız yeniden; 86703/86707 «yalnız oynamıyorsa yeniden»");
    const auto fate = [](bool plays) { return plays ? "oynuyordu → aynı" : "bitmişti → yeni"; };
    const auto isWhole = [](const auto& effect, int32_t id) {
        return effect && effect->Id == id && effect->NW == 12 && effect->Px == Vec2{315, 91.5f};
    };
    Check(isWhole(Ui().RoseFx1(), 86703) && (Ui().RoseFx1() == first) == plays && isWhole(Ui().RoseFx2(), 86707)
              && (Ui().RoseFx2() == second) == playsSecond,
          Format("86703 {0}, 86707 {1} ({2} gösterim)", fate(plays), fate(playsSecond), Ui().RoseShows()));
}

Routine ZelkW5TianyinTest::EndRose()
{
    // The window lasts 22 seconds and fades out in the last one. 21.2 lies inside that second, and
    // 1 more makes 22.2, past the end.
    co_await Skip(21.2f);
    Check(Ui().RoseStepNow() == Tianyin::RoseStep::FadeOut, "son 1 sn solarak kapanıyor");
    co_await Skip(1);
    // Used on the list of live effects, because RoseShown alone would not reveal an effect left
    // behind by a closed window.
    const auto isRose = [](const auto& effect) { return effect->Id == 86688 || effect->Id == 86703 || effect->Id == 86707; };
    Check(!Ui().RoseShown() && std::ranges::none_of(Effects::Live, isRose), "22 sn sonra kapandı, efektler silindi");
    co_await Rose(SmallRose, Asker, Third, "Küçük bir demet.");
    Check(Ui().RoseShown() && !Ui().RoseStar() && Ui().RoseFx1() && Ui().RoseFx2()
              && Ui().RoseBouquet()->Sprite()->Name.starts_with("pic_enounce_rose_bk_1"),
          "tür 6 küçük gül: yıldız efekti yok, 86703/86707 var");
    co_await Seconds(1.2f);
    co_await Shot("gul_kucuk");
    co_await Hands::Click(Ui().RoseClose());
    co_await Frames(2);
    Check(!Ui().RoseShown() && !Ui().RoseFx1(), "kapat düğmesi → kapandı, efektler silindi");
}

Routine ZelkW5TianyinTest::RefuseRoses()
{
    // Type 0 comes by the same channel as the roses. LastIgnoredSuperType shows that the line
    // arrived and was turned away, not lost.
    co_await Rose(0, Asker, Third, "aşk ilanı");
    Check(!Ui().RoseShown() && Ui().LastIgnoredSuperType == 0, "tür 0 (aşk; bu görevin kapsamı dışında) gösterilmedi");
    // One more than the 120 that GiveAnother gets through. The counter tells a dropped line from
    // one that did not arrive.
    co_await Rose(MiddleRose, Asker, Third, std::string(121, 'x'));
    Check(!Ui().RoseShown() && Ui().RoseDroppedLong() == 1, "120 karakterden uzun → bırakıldı");
}

/// For translators: what the three windows write, and where it comes from.
void ZelkW5TianyinTest::ListTexts()
{
    const auto OfGame = [](uint32_t id) { return Game::ZelkTexts::Format(Game::ZelkTexts::Get(id)).Shown(); };
    const auto Source = [](const char* key) { return Format("TxtRes {0} ({1})", Game::ZelkTexts::IdOf(key), key); };
    const uint32_t noItem = Game::ZelkTexts::IdOf(Tianyin::NoItemKey), gives = Game::ZelkTexts::IdOf(GiveKey);
    // One entry for each output file, with rows of five cells in the order of the header line
    // written below. Cells are joined by tabs as they are, so none may hold a tab or a line break.
    const std::pair<const char*, std::vector<std::vector<std::string>>> lists[] = {
        {"tianyin_bandi_metinler.tsv",
         {{"NUI_TIANYIN_BK_ITEM_NEW", "LB_PLAYER_NAME", "kaynak kodu «%s:»",
           "<oyuncu adı>:", "resim içi yazı yok (PIC_TIANYIN_TITLE / BK_BIG / BK_DOWN yazısız çerçeve → W5)"},
          {"NUI_TIANYIN_BK_ITEM_NEW", "CONTENT_LIST", "oyuncu metni (13311 kanal 16)", "<oyuncunun yazdığı>",
           "140 karaktere kesilir, TrimInvalidGfx"},
          {"NUI_TIANYIN_BK_ITEM_NEW", "eşya ipucu (yok)", Source(Tianyin::NoItemKey), OfGame(noItem),
           "bağlantılı eşya bulunamazsa"}}},
        {"bolgeler_arasi_bant_metinler.tsv",
         {{"EnounceTianYinDlg", "LB_PLAYER_NAME", "kaynak kodu «%s[%s%s]:»",
           "<ad>[<bölge><sunucu>]:", "resim içi yazı yok (PIC_MAIN_TIANYIN ejderli çerçeve → W5)"},
          {"EnounceTianYinDlg", "CONTENT_LIST", "oyuncu metni (13311 kanal 23), «  %s»", "  <metin>", ""},
          {"EnounceTianYinDlg", "BN_CANCEL", "BN_CLOSE4 (yazısız)", "—", "W5 kapat düğmesi"}}},
        {"gul_ilani_metinler.tsv",
         {{"EnounceEXRosePlayDlg", "receive_player_name", "<gönderen> + " + Source(GiveKey) + " + <alıcı>",
           "<gönderen>" + OfGame(gives) + "<alıcı>", ""},
          {"EnounceEXRosePlayDlg", "praise_label", Format("TxtRes {0}", Praise), OfGame(Praise), ""},
          {"EnounceEXRosePlayDlg", "content_text / content_text_1", "oyuncu metni (13311 kanal 22)",
           "<metin, 334 px'e sığan + kalan>", ""},
          {"EnounceEXRosePlayDlg", "bk_rose_small / middle / bk_rose", "pic_enounce_rose_bk_1/2/3 (ui_726)", "—",
           "resim içi yazı yok; yalnız sol uçtaki gül buketi (içerik çizimi) kalır, pembe şerit → W5"},
          {"EnounceEXRosePlayDlg", "close_btn_rose", "enounce_rose_close_btn (yazısız)", "—", "W5 kapat düğmesi"}}}};
    for (const auto& [file, rows] : lists) {
        std::string text = "pencere\töğe\tkaynak\tmetin (W5'de yazılan)\tnot\n";
        for (const auto& row : rows)
            text += Base::Join(row, "\t") + "\n";
        Base::Files::Write(Base::Files::Path(shotFolder) / file, text);
    }
    Step("metin listeleri yazıldı: tianyin_bandi / bolgeler_arasi_bant / gul_ilani _metinler.tsv");
}

// ---- with a server

Routine ZelkW5TianyinTest::PlayLive()
{
    const std::string me = Chat().Link.SelfName(), shout = "Canlı borazan sınaması: herkese selam!",
                      wish = "Canlı gül ilanı sınaması, güller sana!";
    co_await EnsureLevel(30);
    co_await EnsureItem(Horn);
    co_await EnsureItem(Roses);
    const auto& bag = *Items::ZelkInventory::Instance;
    Step(Format("çantada: borazan {0}, gül {1}", bag.CountInBag(Horn), bag.CountInBag(Roses)));
    co_await Shot("canli_once");

    // Starts before the first send, so an answer that comes back quickly is not missed by the
    // waits below.
    const Records since(*this);
    std::string why;
    const bool shouts = !Chat().Enounce(shout, /*spanZone*/ false);
    Check(shouts, "kanal 16 gönderildi");
    co_await WaitFor([&] { return since.Heard(ChatChannel::Enounce, shout); }, 15, "kendi bağırışı geri geldi (" + me + ")");
    co_await Settle();
    // Expects nobody else's shout in the band, so it holds on a server where no other player is
    // announcing at that time.
    Check(Ui().ShoutCount() == 1 && Ui().ShoutName(0) == me + ":" && Contains(Ui().ShoutText(0), shout),
          "bantta: «" + Ui().ShoutName(0) + " " + Ui().ShoutText(0) + "»");
    co_await Shot("canli_tianyin");

    const auto roses = Items::ZelkInventory::Instance->FirstInBag(Roses);
    if (!roses)
        co_return Fail("660065 çantada yok");
    // The item's id goes out in two 16-bit halves, the high one first: 0x00012345 becomes 0x0001
    // and 0x2345.
    const uint32_t id = roses->Erid;
    // Addressed to the player's own name, so the rose comes back to this client and the name shown
    // must end with it. The type is derived from the item and has to come out as 7, MiddleRose,
    // for the check below.
    const bool gives = Taken(Chat().Send({.Channel = ChatChannel::Super,
                                          .ListenerName = me,
                                          .Text = wish,
                                          .NoticeType = uint8_t(Chat2Messages::EnounceExType(Roses))},
                                         uint16_t(id >> 16), uint16_t(id)),
                             why);
    Check(gives, "kanal 22 gönderildi " + why);
    co_await WaitFor([&] { return since.Heard(ChatChannel::Super, wish); }, 15,
                     "kanal 22 geri geldi (tür 7, alıcı '" + me + "')");
    co_await Frames(2);
    Check(Ui().RoseType() == MiddleRose && Ui().RoseLine1() + Ui().RoseLine2() == wish,
          Format("gül penceresi açık (tür {0}) «{1}» / «{2}»", Ui().RoseType(), Ui().RoseName(), Ui().RoseLine1()));
    Check(Ui().RoseName().ends_with(me), "üst satırda alıcı adı «" + Ui().RoseName() + "»");
    co_await Seconds(1.2f);
    co_await Shot("canli_gul");
}

}
