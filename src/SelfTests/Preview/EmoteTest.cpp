/*
 * Follows an emoticon from the panel into the private chat's input field, onto the wire, into the
 * shown line and into the saved record, and then tries the same panel from the main chat. It
 * appears in three forms: the text inserted while typing, a code of fixed length in what is sent
 * and kept, and a sprite tag in what is drawn. Steps opens the conversation that Choose, Send and
 * Keep work on; Keep closes it, so only MainChat may come after.
 */
#include "Base/Files.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Preview/Partner.h"
#include "SelfTests/Scenario.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Hud/ZelkW5ChatGfxPanel.h"
#include "UI/Hud/ZelkW5HudChat.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Partner::Gid;
using UI::ZelkW5ChatGfxPanel;
using UI::ZelkW5PrivateChat;
namespace Emoticons = UI::ZelkChatGfx;

/// Emoticons: choosing one, what is sent and kept of it, and that no line is cut in the middle of one.
class EmoteTest final : public Scenario {
    Routine Steps() override;
    Routine Choose();
    void Send();
    Routine Keep();
    Routine MainChat();

    // Dereferences what Find returns, so it may be called only while the conversation with Gid is
    // open.
    ZelkW5PrivateChat::Win& Talk() const { return *_chat->Find(Gid); }
    // Returns a reference to the chat's LastWire, which the next call overwrites; a caller that
    // needs the text for longer has to copy it, as Send does.
    const std::string& Wire(std::string_view text) const;

    Engine::Ref<ZelkW5PrivateChat> _chat;
};

namespace {

// 160 is the limit for the raw text and also for what goes on the wire.
constexpr size_t CodeLength = 12, MostTyped = 160;

const Scenario::Entry<EmoteTest>
    emoteTest({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5PrivateChatTest", .Order = 2, .Label = ""});

// Needs a table with at least one row; Steps leaves before the first use if the emoticon data
// isn't available.
const Emoticons::Row& First() { return Emoticons::Rows().front(); }

}

Routine EmoteTest::Steps()
{
    _chat = ZelkW5PrivateChat::Instance;
    Check(Emoticons::Available(), Format("ifade verisi: {0} ifade (Chat_Gfx_Icon + UIGfx.dat)", Emoticons::Rows().size()));
    if (!Emoticons::Available())
        co_return;
    _chat->CloseAll();
    _chat->Open(Gid, Partner::Name);
    co_await NextFrame();
    co_await Choose();

    // The emoticon stands between two words, so the check also shows that the text around it stays
    // as it was.
    const std::string said = Emoticons::ReplaceStrToGfx("selam " + Emoticons::InsertText(First()) + " nasılsın");
    Check(said == "selam " + Emoticons::Code(First()) + " nasılsın" && Emoticons::Code(First()).size() == CodeLength,
          "gönderim kodu: '" + said + "'");
    // The second emoticon is the fourth row, or the last one in a shorter table: with two rows the
    // index is min(3, 1) = 1.
    const auto& rows = Emoticons::Rows();
    _chat->OnLine(Partner::Line(false, "Merhaba " + Emoticons::Code(First()) + " "
                                           + Emoticons::Code(rows[std::min<size_t>(3, rows.size() - 1)])));
    co_await Seconds(0.4);
    const std::string lines = _chat->TextOf(Gid)->Text();
    // A sprite tag alone isn't enough: one of the two codes could still stand in the line as plain
    // text, which the "&3" would give away.
    Check(Base::Contains(lines, "<sprite index=") && !Base::Contains(lines, "&3"),
          "gelen satırda ifade çizildi (kod görünmüyor)");
    co_await Shot("ozel_sohbet_ifade_satiri");
    Send();
    co_await Keep();
    co_await MainChat();
}

Routine EmoteTest::Choose()
{
    _chat->OpenGfx(Talk());
    co_await NextFrame();
    const auto panel = ZelkW5ChatGfxPanel::Instance;
    Check(panel && panel->Open() && panel->PageCount() > 0,
          Format("BN_GFX → ChatGfxDlg açık, {0} sayfa", panel ? panel->PageCount() : 0));
    if (!panel)
        co_return;
    panel->TestHover(0);
    co_await NextFrame();
    Check(panel->HoverTip == Emoticons::Tooltip(First()) && Base::Contains(panel->HoverTip, First().Key1),
          "üzerine gelince ipucu (ad + kısayollar): '" + panel->HoverTip + "'");
    constexpr size_t secondRow = 9;
    panel->TestHover(secondRow);
    co_await NextFrame();
    const auto icon = panel->IconAt(secondRow);
    const Engine::Rect tip = panel->TipRect();
    // The icon's Y is negative below the top edge, while the tip's Y counts downwards, so the sign
    // is turned before they are compared.
    const float iconTop = icon ? -icon->Position().Y : 0;
    // The tip has to begin 24 above the icon and end no lower than its top. With the icon at Y
    // -60, iconTop is 60, the tip starts at 36 and may be about 24 high.
    Check(panel->TipShown() && icon && std::abs(tip.Y - (iconTop - 24)) < 0.5f && tip.Y + tip.Height <= iconTop + 0.1f,
          Format("ipucu ikonun üstünde: kutu y {0}..{1}, ikon y {2} (Render :1571-1575)", tip.Y, tip.Y + tip.Height, iconTop));
    co_await Shot("ozel_sohbet_ifade_ipucu");

    panel->TestHover(0);
    co_await NextFrame();
    co_await Shot("ozel_sohbet_ifade_paneli");

    panel->TestPick(0);
    co_await NextFrame();
    // The text is expected at the end of the field, and the pick itself has to close the panel.
    const std::string inserted = Emoticons::InsertText(First());
    Check(!panel->Open() && Talk().input->Text().ends_with(inserted),
          "tık → giriş kutusuna «" + inserted + "», panel kapandı: '" + Talk().input->Text() + "'");
}

// ---- what goes out

const std::string& EmoteTest::Wire(std::string_view text) const
{
    // Emptied first, so that an empty result means nothing was sent and can't be a leftover from
    // the call before.
    _chat->LastWire.clear();
    // Puts the last send far back, so that two sends in a row aren't held up by the time between
    // them.
    Talk().lastSend = -100;
    Talk().input->SetText(text);
    _chat->ClickSend(Talk(), false);
    return _chat->LastWire;
}

void EmoteTest::Send()
{
    std::string typed;
    // Fifteen codes of 12 make 180 characters, more than the wire takes. Thirteen whole codes are
    // 156, while a plain cut at 160 would leave 4 over, and the remainder test would catch that.
    for (int i = 0; i < 15; i++)
        typed += Emoticons::InsertText(First());
    typed += std::string(30, 'a');
    const std::string wire = Wire(typed);
    Check(Base::Utf16Length(typed) <= MostTyped && !wire.empty() && wire.size() <= MostTyped
              && wire.starts_with(Emoticons::Code(First())) && wire.size() % CodeLength == 0,
          Format("ham {0} karakter (15 ifade + 30) → gönderildi, telde {1} karakter, kod bölünmedi", typed.size(), wire.size()));
    // One character over the limit: the text must be dropped as a whole, not shortened.
    Check(Wire(std::string(MostTyped + 1, 'b')).empty(), "161 karakter ham metin → sessizce düştü (ClickSend)");
}

Routine EmoteTest::Keep()
{
    const std::string code = Emoticons::Code(First());
    Check(Base::Contains(_chat->RecordText(Gid), code), "kayıt satırında ifade kodu duruyor");
    _chat->SaveRecord(Talk());
    co_await NextFrame();
    // Without a saved path the text stays empty, and the check below fails instead of reading a
    // file that isn't there.
    const std::string path = _chat->LastSavePath.value_or("");
    const std::string file = !path.empty() && Base::Files::Exists(path) ? Base::Files::ReadText(path) : "";
    Check(Base::Contains(file, code) && !Base::Contains(file, "<sprite"),
          "«Sohbeti Kaydet» dosyasında ifade kodu (orijinal gibi) var, resim etiketi yok");
    // The saved file is removed again, and only after its text has been read.
    Base::Files::Delete(path);
    _chat->CloseAll();
}

// ---- the button beside the main chat

Routine EmoteTest::MainChat()
{
    const auto hud = UI::ZelkW5HudChat::Instance;
    const auto button = hud ? hud->ChatGfxButton : nullptr;
    Check(button && button->MyNode().Active(), "ana sohbet giriş satırında ifade düğmesi");
    if (!button)
        co_return;
    hud->ToggleChatGfx();
    co_await NextFrame();
    const auto panel = ZelkW5ChatGfxPanel::Instance;
    const Engine::Rect at = Judges::ScreenRect(panel->Rect());
    const Engine::Rect row = Judges::ScreenRect(Engine::Ui::Box::Of(*button->MyNode().Parent()));
    // Screen Y grows upwards here, with one pixel of tolerance. For a row at 10, 20 of size 300 ×
    // 30 the panel must start at X 309 and Y 49 or beyond.
    Check(panel->Open() && at.X >= row.X + row.Width - 1 && at.Y >= row.Y + row.Height - 1,
          "ifade düğmesi → panel giriş satırının sağ üstünde açıldı: " + Judges::Text(at) + ", satır " + Judges::Text(row));
    co_await Shot("ana_sohbet_ifade_paneli");
    panel->TestPick(0);
    co_await NextFrame();
    const auto chat = UI::ZelkChatBox::Current;
    Check(chat && chat->Field && chat->Field->Text().ends_with(Emoticons::InsertText(First())),
          "ikon → sohbet girişine «" + Emoticons::InsertText(First()) + "»");
    // The pick has closed the panel, so this call opens it again and the next one must close it.
    hud->ToggleChatGfx();
    co_await NextFrame();
    const bool wasOpen = panel->Open();
    hud->ToggleChatGfx();
    co_await NextFrame();
    Check(wasOpen && !panel->Open(), "ikinci tık → panel kapandı (aç / kapa)");
    // Takes the inserted emoticon out of play, so the main chat isn't left in the middle of
    // typing.
    if (chat)
        chat->CancelTyping();
}

}
