/*
 * Moves a pretend pointer over links in the chat, private chat, shout band, stall sales log and
 * activity window, and checks that the cursor is a hand on a link and normal off it. Those
 * routines put their text on screen by feeding in messages or opening a window, pick screen points
 * with TextPoints, and hand them to LinkCase, which runs the shared checks through Hov. The
 * override Hov sets is one static value, so the routines have to run one after another, and
 * LinkCase clears it when it finishes. The last routine leaves the pointer alone and counts glow
 * materials while an element is resized and then destroyed.
 */
#include "SelfTests/Quests/ZelkW5GorevImlecTest.h"

#include "Base/EnumName.h"
#include "Base/Numbers.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Items/StallMessages.h"
#include "Protocol/Game/Social/ChatStoC.h"
#include "SelfTests/Preview/Partner.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Chat/ZelkW5TianyinUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Kit/ZelkLinkHover.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkItemDb;
using Protocol::Game::NoPara;
using UI::ZelkLinkHover;
namespace FmiCmd = Protocol::Game::FmiCmd;

namespace {

// Link ids differ by source: the chats mark names with p: and items with i:, while the stall log
// is searched for ids that are bare numbers. TextPoints takes these tests to choose which link to
// aim at when one text holds several.
bool IsName(std::string_view id) { return id.starts_with("p:"); }
bool IsItem(std::string_view id) { return id.starts_with("i:"); }
bool IsNumber(std::string_view id) { return Base::ParseInt(id).has_value(); }

// An unset spot prints as yok, so a failed check still yields a readable message.
std::string SpotText(const std::optional<Base::Vec2>& spot) { return spot ? Format("({0:0}, {1:0})", spot->X, spot->Y) : "yok"; }

/// Whose text takes the pointer there.
Ref<ZelkLinkHover> TextUnder(Base::Vec2 at, std::string& ray)
{
    // The ray hits the topmost node, and the search then climbs from it to a ZelkLinkHover, so a
    // hit on a child of the text still counts. With no hit the result is null; ray is filled in
    // either way for the message.
    const Engine::Ui::Hit hit = Engine::Ui::EventSystem::Current()->TopHit(at);
    ray = hit ? "ışın ilk: " + hit.Node->Name : "ışın: hiçbir şey";
    return hit ? hit.Node->FindAbove<ZelkLinkHover>() : nullptr;
}

}

Routine ZelkW5GorevImlecTest::Hov(Spot at)
{
    // No coroutine itself, so both values are set at the call, and only the wait is left to await.
    // The override steers the hover code and _ptr keeps the same spot for Look. An empty spot
    // removes the override again.
    _ptr = ZelkLinkHover::PointerOverride = at;
    return Frames(3);
}

Routine ZelkW5GorevImlecTest::LinkCase(std::string what, Ref<Label> text, Spot link, Spot plain, std::string shot)
{
    // A null text gives a null hover, so one check covers a missing text, a missing hover
    // component and a missing link point. The routine ends after that failure because each later
    // step dereferences hover or link.
    const Ref<ZelkLinkHover> hover = text ? text->MyNode().Find<ZelkLinkHover>() : nullptr;
    Check(hover && link, Format("{0}: metin {1}, ZelkLinkHover {2}, link noktası {3}", what, text ? text->MyNode().Name : "yok",
                                hover ? "var" : "YOK", SpotText(link)));
    if (!hover || !link)
        co_return;
    if (plain) {
        // Plain text comes before the link, so the hand seen next must come from the move onto the
        // link and not from an earlier state. Callers pass no plain spot where this part does not
        // apply.
        co_await Hov(plain);
        Check(IsNormal() && !hover->HoverId, Format("{0}: link dışı yazı ({1}) → normal — ", what, SpotText(plain)) + State());
    }
    co_await Hov(link);
    std::string ray;
    // The override forces the hover whatever lies on top. Casting the real ray at the same point
    // shows whether an actual pointer would reach this very text or be caught by something above
    // it.
    const Ref<ZelkLinkHover> under = TextUnder(*link, ray);
    Check(IsHand() && hover->HoverId, what + ": link üstünde el (id «" + hover->HoverId.value_or("") + "») — " + State());
    Check(under == hover, what + ": gerçek ışın link noktasında bu metne ulaşıyor (" + ray + ")");
    // Both must hold: the spot counts as a link, and the UI claims it, which keeps the click from
    // the world. For plain text only the first is tested; its IsOverUi value is just printed.
    Check(ZelkLinkHover::AnyLinkAt(*link) && client->ui->IsOverUi(*link), what + ": link tıkı dünyaya gitmez (IsOverUi)");
    if (plain)
        Check(!ZelkLinkHover::AnyLinkAt(*plain),
              Format("{0}: link dışı yazı link sayılmaz (IsOverUi {1})", what, client->ui->IsOverUi(*plain)));
    co_await Look(shot);

    constexpr Vec2 corner{5, 5};    // far from all texts
    co_await Hov(corner);
    Check(IsNormal(), what + ": dışarı → normal — " + State());
    // Enter and leave are called directly with no frame between them, so the pair must cancel out
    // and leave no hand behind. The pointer is away from the link by then, and Hov with an empty
    // spot drops the override before the last check.
    Engine::Ui::PointerEvent pointer{.Position = *link};
    hover->PointerEntered(pointer);
    hover->PointerLeft(pointer);
    co_await Hov({});
    Check(IsNormal(), what + ": enter → exit → normal");
}

// ---- chats

Routine ZelkW5GorevImlecTest::Chat()
{
    const auto& chat = client->ui->Chat;
    const Ref<Label> text = UI::ZelkW5HudChat::Instance->ChatTextComponent();
    if (!chat || !text)
        co_return Fail("sohbet yok");
    using UI::Markup;
    const Markup name = UI::ZelkChatBox::NameLink(Partner::Name, Markup::Plain(Partner::Name));
    chat->Add(Markup("<color=#ffd84a>[Yakın]</color> <color=#8fd3ff>{0}</color>: merhaba, linke bak").With(name),
              UI::ChatChannel::Near);
    // The link points are worked out from the text as laid out, before LinkCase starts, so the new
    // line gets two frames to appear first.
    co_await Frames(2);
    Check(bool(text->MyNode().Find<UI::ChatLinkClick>()), "sohbet metninde ad bağlantısı tıklayıcısı (OM.8-9) var");
    co_await LinkCase("sohbet (PLAYER_NAME)", text, TextPoints::OnLink(text, IsName), TextPoints::BesideLinks(text),
                      "7_sohbet_ad");
}

Routine ZelkW5GorevImlecTest::Private()
{
    const auto chat = UI::ZelkW5PrivateChat::Instance;
    if (!chat)
        co_return Fail("özel sohbet yok");
    chat->Open(Partner::Gid, Partner::Name);
    co_await Seconds(0.3);
    const auto items = ZelkItemDb::All();
    const auto named = std::ranges::find_if(items, [](const auto* item) { return !item->Name.empty(); });
    // Any item with a name will do for the link; the fixed id is used only when the item table has
    // none.
    const Protocol::Game::ChatItemLink item{.Erid = 77, .ExcelId = uint32_t(named == items.end() ? 600001 : (*named)->Id)};
    // The 0001 in the text and Index 1 below tie the token to its link. One line thus gives two
    // things to aim at, the speaker's name and the item.
    Chat::ZelkChatLine line = Partner::Line(false, "Şuna bak &<0001[Eşya]&> çok iyi");
    line.Links.push_back({.Index = 1, .Label = "[Eşya]", .Type = Protocol::Game::ChatAttachmentType::StocItem, .Item = item});
    chat->OnLine(line);
    co_await Frames(2);

    const Ref<Label> text = chat->TextOf(Partner::Gid);
    co_await LinkCase("özel sohbet (ad)", text, TextPoints::OnLink(text, IsName), TextPoints::BesideLinks(text), "8_ozel_ad");
    co_await LinkCase("özel sohbet (eşya)", text, TextPoints::OnLink(text, IsItem), {}, "9_ozel_esya");
    // LinkCase ended with the pointer released, so it is put back on the link. The window then
    // closes under a resting pointer, and the cursor has to return to normal without any move.
    co_await Hov(TextPoints::OnLink(text, IsItem));
    Check(IsHand(), "özel sohbet linkinde el — " + State());
    const auto* const talk = chat->Find(Partner::Gid);
    if (const auto close = talk ? talk->w->Button("BTN_CLOSE") : nullptr)
        close->Clicked.Raise();
    co_await Frames(2);
    Check(!chat->IsOpen(Partner::Gid) && IsNormal(), "özel sohbet kapanınca normal imleç — " + State());
    co_await Hov({});
}

Routine ZelkW5GorevImlecTest::Tianyin()
{
    const auto band = UI::ZelkW5TianyinUi::Instance;
    if (!band)
        co_return Fail("天音 yok");
    const Protocol::Game::ChatItemLink item{.Erid = 555, .ExcelId = 440515, .Owner = 9001};
    const Protocol::Game::ChatStoC shout{.Channel = Protocol::Game::ChatChannel::Enounce,
                                         .Text = "Bakın: " + Chat::ZelkChatChannels::LinkToken(1, "[x]") + " ucuz!",
                                         .SpeakerCrid = 7001,
                                         .SpeakerGlobalId = 9001,
                                         .SpeakerName = Partner::Name,
                                         .GateName = "Sunucu 1",
                                         .Attachments = {item.ToAttachment()}};
    Inject(Net::RawGameEvent{.Msg = shout.ToSPack(Protocol::Game::ChatShowPos::None)});
    // Waits for the shout to arrive and stop, up to the limit of 5, since a link point taken from
    // moving text would be stale by the time the pointer got there.
    co_await Await([&] { return band->ShoutCount() >= 1 && !band->ShoutMoving(); }, 5);
    co_await Frames(2);
    const Ref<Label> text = band->ShoutCount() > 0 ? band->ShoutTextComp(band->ShoutCount() - 1) : nullptr;
    co_await LinkCase("天音 bandı (eşya)", text, TextPoints::OnLink(text, IsItem), {}, "10_tianyin_esya");
    // Beside the link the ray must not end on this text, so the mouse passes through the band.
    // That is why LinkCase got no plain spot and the ray is compared here instead.
    if (const Spot plain = TextPoints::BesideLinks(text)) {
        std::string ray;
        Check(TextUnder(*plain, ray) != text->MyNode().Find<ZelkLinkHover>(),
              "天音 link dışı: ışın metinden geçiyor (fare geçer)");
    }
}

// ---- the log of what a stall has sold

Routine ZelkW5GorevImlecTest::Stall()
{
    const auto window = UI::ZelkW5StallUi::Instance;
    auto* const stall = Systems::ZelkSystems::Instance->Stall();
    if (!window || !stall)
        co_return Fail("tezgâh yok");
    // 1 means nothing chosen yet. The first item with a name and an icon replaces it, and later
    // ones only with a lower id: 30, 12, 20 gives 30, then 12, and stays 12.
    int32_t sold = 1;
    for (const auto* const item : ZelkItemDb::All())
        if (!item->Name.empty() && ZelkItemDb::Icon(item->Id) && (sold == 1 || item->Id < sold))
            sold = item->Id;
    // The stall is taken through its states by messages: prepared, opened, one sale reported, and
    // only then its panel opened. The sale is thus already known when the log is first read.
    Feed(FmiCmd::FMI_STOC_STALLPREPARE, 1, 5, NoPara);
    co_await Seconds(0.4);
    Feed(FmiCmd::FMI_STOC_STALLOPENING, 0, NoPara, NoPara);
    co_await Seconds(0.4);
    Protocol::Game::StallSellInfo sale;
    sale.ExcelId = sold;
    sale.Count = 5;
    sale.Cost = 150000;
    sale.BuyTime = Base::DateTime::UtcNow().UnixSeconds();
    sale.Erid = 771001;
    sale.BuyerName = "Alıcı";
    Feed(FmiCmd::FMI_STOC_STALLINFO, NoPara, 7, NoPara, Protocol::Game::ArchiveExtensions::ToBytes(sale));
    co_await Frames(1);
    // LinkCase also checks the real ray, and a bag lying over the log would catch it.
    if (client->ui->Items->BagOpen())
        client->ui->Items->HideBag();
    constexpr uint16_t ownStall = 39;
    Feed(FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, ownStall, NoPara, NoPara);
    co_await Seconds(0.6);
    co_await Frames(2);
    Check(window->SellShown() && window->LogText().find("<link=\"") != std::string::npos,
          Format("tezgâh penceresi açık, satış günlüğünde bağlantı (mod {0})", Base::EnumName(stall->Mode)));
    const Ref<Label> text = window->LogComponent;
    co_await LinkCase("tezgâh satış günlüğü (eşya)", text, TextPoints::OnLink(text, IsNumber), TextPoints::BesideLinks(text),
                      "11_tezgah_gunluk");
    window->PressX();
    co_await Seconds(0.3);
}

// ---- activities: whole cells are links

Routine ZelkW5GorevImlecTest::Activity()
{
    using Activities = UI::ZelkW5ActivityUi;
    const auto window = Activities::Instance;
    const auto legacy = client->ui->Activity;
    if (!window || !legacy)
        co_return Fail("etkinlik yok");
    undo.SwitchOff(legacy);
    if (client->ui->SystemMenu)
        undo.SwitchOff(client->ui->SystemMenu);
    // A fixed clock keeps the list of activities from depending on when the test runs. It is set
    // through undo, like the switched-off windows above.
    undo.Set(Activities::NowOverride, Base::DateTime(2026, 11, 16, 14, 5));
    if (!window->Open())
        legacy->Toggle();
    co_await Frames(20);

    const Activities::RowView *with = nullptr, *without = nullptr;
    for (const Activities::RowView& row : window->Rows) {
        // place is a reference to one of the two pointers, so assigning to it fills with or
        // without directly. The first row of each kind that shows an NPC name is kept, and later
        // ones are passed over.
        const Activities::RowView*& place = Activities::LinkOf(row.row.R) ? with : without;
        if (!place && row.npc && !row.npc->ShownText().empty())
            place = &row;
    }
    Check(window->Open() && with, Format("etkinlik penceresi açık, NPC bağlantılı satır «{0}», bağlantısız «{1}»",
                                         with ? with->npc->ShownText() : "-", without ? without->npc->ShownText() : "-"));
    if (with) {
        constexpr float beside = 8;
        const Ref<Label> npc = with->npc, info = with->info;
        const Engine::Rect ink = npc->Ink();
        const Vec2 right{ink.Right() + beside, ink.Center().Y};
        // The spot lies 8 units right of the inked letters, but only if that is still inside the
        // cell. With ink ending at 60, a cell ending at 100 gives a spot at 68; one ending at 65
        // gives none, and LinkCase skips its plain text checks.
        const Spot plain = right.X < npc->Box().Area().Right()
                               ? std::optional(npc->Box().ToScreen(right, npc->Box().CanvasCamera()))
                               : std::nullopt;
        co_await LinkCase("etkinlik NPC bağlantısı", npc, TextPoints::Middle(npc), plain, "12_etkinlik_npc");
        co_await LinkCase("etkinlik «Kontrol» bağlantısı", info, TextPoints::Middle(info), {}, "13_etkinlik_kontrol");
    }
    if (without) {
        const std::string name = without->npc->ShownText();
        co_await Hov(TextPoints::Middle(without->npc));
        Check(IsNormal(), "bağlantısız NPC hücresi «" + name + "» → normal — " + State());
    } else {
        Skip("bağlantısız NPC hücresi", "bütün etkinliklerin NPC bağlantısı var");
    }
    co_await Hov({});
    legacy->Toggle();
    co_await Frames(1);
}

// ---- the glow of the HUD

/// Each size has a material of its own, which goes with its last use.
Routine ZelkW5GorevImlecTest::Glow()
{
    using UI::ZelkW5HudGlow;
    if (ZelkW5HudGlow::Eski())
        co_return Skip("parıltı malzemesi", "eski süslü HUD / gölgelendirici yok");
    constexpr int32_t sizes = 60;
    const auto before = int32_t(ZelkW5HudGlow::MaterialCount());
    // Counts relative to the start, since the HUD may already hold glow materials of its own.
    const auto grown = [before] { return int32_t(ZelkW5HudGlow::MaterialCount()) - before; };
    const auto host = UI::ZelkW5Ui::TL("J40Parilti", _hud->Root(), 10, 10, 100, 40);
    ZelkW5HudGlow::Add(host, "Parilti", ZelkW5HudGlow::Kind::BarEdge);
    co_await Seconds(0.4);
    int32_t peak = 0;
    for (int32_t i = 0; i < sizes; i++) {
        // The width grows at each step, so no size comes twice: 101×40 first, 104×41 next, 278×43
        // last. The count is read a frame after each change to catch the peak.
        host->SetSize({float(101 + 3 * i), float(40 + i % 7)});
        co_await Engine::NextFrame();
        peak = std::max(peak, grown());
    }
    // Materials no longer used get time to go. At most two extra may exist at any reading in the
    // loop, and exactly one, for the final size, after the wait.
    co_await Seconds(2.6);
    Check(peak < 3 && grown() == 1,
          Format("parıltı malzemesi {0} boyutta büyümüyor: tepe +{1}, son +{2} (önce {3})", sizes, peak, grown(), before));
    // Destroying the host ends the last use, so after the same wait the count must be back where
    // it began.
    host->MyNode().Destroy();
    co_await Engine::NextFrame();
    co_await Seconds(2.6);
    Check(grown() == 0, Format("parıltı silinince malzemesi gitti ({0} = {1})", ZelkW5HudGlow::MaterialCount(), before));
}

}
