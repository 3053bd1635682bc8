/*
 * Plays a whole talk with one partner against the live chat component: lines go in through OnLine,
 * controls are clicked by raising their events, and after a frame or more the window, tab, queue
 * and record are compared. Steps runs five parts that share the one talk of Gid, so their order
 * matters. OpenAndClose leaves an open window holding the line that had waited, PutAside expects
 * that line to survive, Links closes and reopens the window, and Records looks for lines fed by
 * the first two parts.
 */
#include "Base/Files.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "SelfTests/Preview/Partner.h"
#include "SelfTests/Scenario.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Partner::Gid;
using Partner::Line;
using UI::ZelkW5PrivateChat;

/// Talks with one player: lines that come while the window is open, closed or put aside, items in them, and what is recorded.
class PrivateChatTest final : public Scenario {
    Routine Steps() override;
    Routine OpenAndClose();
    Routine PutAside();
    Routine Links();
    Routine Answers();
    Routine Records();

    // Dereferences what Find gives, so it may be called only once Open has made the window of Gid.
    // Steps keeps to this by running OpenAndClose first.
    ZelkW5PrivateChat::Win& Talk() const { return *_chat->Find(Gid); }
    void Press(const char* control) const;
    // No text for Gid reads as an empty string, so a negated Reads holds then, too. That is why
    // checks for a missing line also ask for another one that must be there.
    std::string Lines() const { return _chat->TextOf(Gid) ? _chat->TextOf(Gid)->Text() : ""; }
    bool Reads(std::string_view text) const { return Base::Contains(Lines(), text); }

    Engine::Ref<ZelkW5PrivateChat> _chat;
};

namespace {

const Scenario::Entry<PrivateChatTest> privateChatTest(
    {.Switch = "-zelkW5PrivateChatTest", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 14, .Label = "sv49: "});

}

/// Those that the skin has hidden, too: it only draws another one over them.
void PrivateChatTest::Press(const char* control) const
{
    // A control that the window lacks is passed over without a message; the check after the press
    // then fails, because nothing has changed.
    if (const auto button = Talk().w->Button(control))
        button->Clicked.Raise();
}

Routine PrivateChatTest::Steps()
{
    _chat = ZelkW5PrivateChat::Instance;
    Check(bool(_chat), "1:1 özel sohbet bileşeni var");
    if (!_chat)
        co_return;
    co_await OpenAndClose();
    co_await PutAside();
    co_await Links();
    co_await Answers();
    co_await Records();
    co_await PlayParts();
    _chat->CloseAll();
}

Routine PrivateChatTest::OpenAndClose()
{
    // Comes on the Near channel and before there is a window. The text check below asks only for
    // the two later lines, so it says nothing about this one.
    _chat->OnLine({.Channel = Protocol::Game::ChatChannel::Near,
                   .Speaker = Partner::Name,
                   .Text = "selam",
                   .SpeakerGlobalId = Gid,
                   .Level = 34,
                   .Profession = 9});
    Check(_chat->Open(Gid, Partner::Name), "«Sohbet» → pencere açıldı");
    co_await Seconds(0.3);
    const auto title = Talk().w->Text("LABEL_NAME");
    Check(_chat->IsOpen(Gid) && title && Base::Contains(title->ShownText(), Partner::Name),
          "başlık 92126: '" + (title ? title->ShownText() : "") + "'");
    // The flag tells whose line it is: false for the partner's, true for the own one, which also
    // arrives through OnLine because the server echoes it.
    _chat->OnLine(Line(false, "Merhaba, görevi birlikte yapalım mı?"));
    _chat->OnLine(Line(true, "Olur, kapıda buluşalım."));
    co_await NextFrame();
    Check(Reads("Merhaba") && Reads("buluşalım"), "gelen ve kendi (sunucu yankısı) satırlar pencerede, tarih satırıyla");
    co_await Shot("ozel_sohbet_pencere");

    Press("BTN_CLOSE");
    co_await NextFrame();
    Check(!_chat->IsOpen(Gid), "kapat → pencere gizli");
    // With the window closed, the line must wait: one is queued and the tip blinks, but nothing
    // opens. The click on the tip then moves it into the window, where "Merhaba" must be gone
    // because closing empties the text. The record still keeps that line, and Records relies on
    // it.
    _chat->OnLine(Line(false, "Neredesin?"));
    co_await Seconds(0.6);
    Check(_chat->TipShown() && _chat->Queued() == 1 && !_chat->IsOpen(Gid),
          "kapalıyken gelen mesaj → yanıp sönen bildirim, pencere açılmadı");
    co_await Shot("ozel_sohbet_bildirim");
    _chat->ClickTip();
    co_await NextFrame();
    Check(_chat->IsOpen(Gid) && !_chat->TipShown() && Reads("Neredesin") && !Reads("Merhaba"),
          "bildirime tık → pencere (kapatılınca temizlenmiş) + bekleyen satır");
}

Routine PrivateChatTest::PutAside()
{
    // Unlike BTN_CLOSE, this keeps the text. The line that comes while only the tab is there must
    // therefore stand beside "Neredesin" once the window is back.
    Press("BTN_MINI");
    co_await NextFrame();
    Check(!_chat->IsOpen(Gid) && _chat->MiniCount() == 1, "küçült → sekme");
    _chat->OnLine(Line(false, "Hâlâ orada mısın?"));
    co_await Seconds(0.3);
    co_await Shot("ozel_sohbet_sekme");
    // The tab carries Gid in its node name. If it isn't found, no click happens and the check
    // below fails, as the window stays put aside.
    const auto tab = Engine::FindNode(Format("OzelSohbetSekme_{0}", Gid));
    if (const auto button = tab ? tab->FindBelow<Engine::Ui::Button>() : nullptr)
        button->Clicked.Raise();
    co_await NextFrame();
    Check(_chat->IsOpen(Gid) && _chat->MiniCount() == 0 && Reads("Hâlâ") && Reads("Neredesin"),
          "sekmeye tık → pencere geçmişiyle döndü");
}

// ---- items in lines

Routine PrivateChatTest::Links()
{
    const auto items = Items::ZelkItemDb::All();
    // Takes the first item that has an icon. Without one only this part is skipped, and the window
    // stays open for Answers.
    const auto known = std::ranges::find_if(items, [](const auto* item) { return bool(Items::ZelkItemDb::Icon(item->Id)); });
    if (known == items.end())
        co_return Skip("eşya bağlantısı", "simgeli eşya yok");
    const auto id = uint32_t((*known)->Id);
    const Protocol::Game::ChatItemLink link{.Erid = 77, .ExcelId = id};
    // The 0001 in the marker refers to the attachment with Index 1. The check wants the name from
    // the item table, found by ExcelId, and not just the label that came along.
    Chat::ZelkChatLine line = Line(false, "Şuna bak &<0001[Eşya]&> çok iyi");
    line.Links.push_back({.Index = 1, .Label = "[Eşya]", .Type = Protocol::Game::ChatAttachmentType::StocItem, .Item = link});
    _chat->OnLine(line);
    co_await NextFrame();
    Check(Reads(Format("<link=\"i:{0}\"", _chat->LastLinkSeq())) && Reads(Items::ZelkItemDb::Name(id)),
          "eşya bağlantısı satırda tıklanabilir [ad]: " + Short(Lines(), 300));

    // Both queries go out without a frame between them, and the counter may rise by one only: from
    // 4 it must reach 5, not 6.
    const int32_t before = _chat->QueriesSent;
    _chat->QueryLink(Talk(), link);
    _chat->QueryLink(Talk(), link);
    Check(_chat->QueriesSent == before + 1, "aynı bağlantıya hemen tekrar tık → 4704 yeniden gitmedi");
    // Plays the server's answer by hand. Erid and ExcelId repeat those of the link, so that the
    // answer fits the question.
    const auto item = std::make_shared<Items::ZelkItem>();
    item->Erid = 77;
    item->ExcelId = int32_t(id);
    _chat->OnItemInfo(link, item);
    co_await NextFrame();
    Check(_chat->ItemTipShown(), "bağlantıya tık → 13864 → eşya ipucu pencerenin solunda");
    co_await Shot("ozel_sohbet_esya_baglanti");
    Press("BTN_CLOSE");
    co_await NextFrame();
    Check(!_chat->ItemTipShown(), "pencere kapanınca eşya ipucu da gizlendi");
    // Answers and Records need the window again after this close.
    _chat->Open(Gid, Partner::Name);
    co_await NextFrame();
}

// ---- answers by themselves, and the menu of the name

Routine PrivateChatTest::Answers()
{
    const std::vector<uint32_t> texts = ZelkW5PrivateChat::AutoReplyIds();
    // Two different texts are needed: the first is what the own side sends, the second what the
    // partner sends.
    if (texts.size() < 2)
        co_return Fail("otomatik cevap metni yok");
    undo.Set(_chat, &ZelkW5PrivateChat::AutoReply, true);
    undo.Set(_chat, &ZelkW5PrivateChat::AutoReplySel, 0);
    const int32_t before = _chat->AutoReplyAttempts;
    // One line of the partner and one own line, yet only one attempt may be counted; before + 2
    // would mean that the own line was answered as well.
    _chat->OnLine(Line(false, "Orada mısın?"));
    _chat->OnLine(Line(true, "kendi mesajım"));
    co_await NextFrame();
    Check(_chat->AutoReplyAttempts == before + 1 && _chat->LastAutoReply == Format("&autoreply{0}&end", texts[0]),
          "oto-cevap: gelen mesaja «" + _chat->LastAutoReply + "», kendi mesajıma değil");
    // Switched off first, so that the partner's automatic answer isn't answered in turn.
    _chat->AutoReply = false;
    _chat->OnLine(Line(false, Format("&autoreply{0}&end", texts[1])));
    co_await NextFrame();
    const std::string text = UI::ZelkNoticeOut::T(texts[1]);
    // An empty text would be found in any line, so it has to be ruled out before Reads counts.
    Check(!text.empty() && Reads(text) && Reads("Otomatik"), "gelen oto-cevap: (Otomatik-Cevaplama) + 70091 metni, ad yok");
    co_await Shot("ozel_sohbet_otocevap");

    constexpr uint32_t addFriend = 7131, inviteTeam = 10919;
    _chat->NameMenu(Talk(), {0.4f * float(width), 0.5f * float(height)});
    co_await NextFrame();
    const auto menu = UI::ZelkW5PlayerMenuUi::Instance;
    const std::string wanted = UI::ZelkNoticeOut::T(addFriend) + "|" + UI::ZelkNoticeOut::T(inviteTeam);
    Check(menu && menu->MenuOpen() && _chat->LastNameMenu == wanted && Reads("<link=\"p:"),
          "ada sağ tık → menü: " + _chat->LastNameMenu);
    co_await Shot("ozel_sohbet_ad_menusu");
    if (menu)
        menu->CloseMenu();
}

// ---- what is kept

Routine PrivateChatTest::Records()
{
    // A name becomes one part of a path: ".." would lead a folder up, "/" would begin a new one,
    // and Windows drops a dot or space at the end.
    const std::pair<const char*, const char*> names[] = {{"..", "_"}, {"Ad. ", "Ad"}, {"a/b", "a_b"}};
    Check(std::ranges::all_of(names, [](const auto& each) { return ZelkW5PrivateChat::Safe(each.first) == each.second; }),
          "kayıt yolu parçaları güvenli (. / .. / sonda nokta-boşluk / ayraç)");

    _chat->ToggleRecord(Talk());
    co_await NextFrame();
    const std::string record = _chat->RecordText(Gid);
    // The newest line stands on top, so "Hâlâ" from PutAside must have the smaller position. A
    // line that isn't found gives npos, the largest value, and would pass as older; hence both are
    // compared with npos first.
    const size_t newer = record.find("Hâlâ"), older = record.find("Merhaba");
    Check(_chat->RecordShown(Gid) && newer != record.npos && older != record.npos && newer < older,
          "«Kayıtları Göster» → panel açık, en yeni üstte, kapatma öncesi satırlar da var");
    Check(Base::Contains(record, "Neredesin"), "bildirimden gelen (kuyruktaki) satır da kayıtta (AppendLeaveMsg)");
    co_await Shot("ozel_sohbet_kayit");

    _chat->SaveRecord(Talk());
    co_await NextFrame();
    const std::string path = _chat->LastSavePath.value_or("");
    const std::string file = !path.empty() && Base::Files::Exists(path) ? Base::Files::ReadText(path) : "";
    constexpr uint32_t savedAs = 92125;
    const std::string told = UI::ZelkNoticeOut::T(savedAs);
    // Only the words before the first "%" are compared, as the rest is filled in when shown. A
    // text without "%" is compared whole, since find then gives npos.
    Check(Base::Contains(file, "Merhaba") && !Base::Contains(file, "<color") && Reads(told.substr(0, told.find('%'))),
          "«Sohbeti Kaydet» → dosya " + path + " (renk kodsuz), pencerede 92125 satırı");
    Base::Files::Delete(path);
}

}
