/*
 * Tests the chat of the HUD and the colours of the interface. Chat looks at the box, its channel
 * menu and the typing row; ChatTabs adds one sample line per channel and reads each tab back;
 * Colours puts known squares on the screen and compares the pixels. The chat parts share the tab
 * of one chat instance, so each puts it back to 0.
 */
#include "SelfTests/Hud/ZelkW5HudTest.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Pixel;
using Engine::Routine;
using UI::HudPlaces;
using UI::Markup;
using UI::ZelkW5HudChat;
using UI::ZelkUiText::T;
namespace UiPost = UI::ZelkW5UiPost;

// ---- the chat

Routine ZelkW5HudTest::Chat()
{
    // The legacy chat and the W5 box are two sides of one chat: opening and typing go through this
    // object, while the looks are read from ZelkW5HudChat.
    const auto& box = *client->ui->Chat;
    // Without the W5 places only the typing row at the end is tested, because the box examined
    // here doesn't exist.
    if (HudPlaces::Instance) {
        constexpr float size = 14, opaque = 0.92f;
        const auto text = ZelkW5HudChat::Instance->ChatTextComponent();
        const auto row = HudPlaces::Instance->ChatRect()->MyNode().FindChild("YazmaSatiri");
        Check(text && text->Style().Size == size, Format("sohbet W5 kutusunda, yazı {0} ref px", text ? text->Style().Size : 0));
        // Has to come before Open() below: the point is that the row is visible while nobody is
        // typing.
        Check(!box.Typing() && row && row->Active(), "yazma satırı yazmıyorken de görünür");
        Check(!Base::Contains(ZelkW5HudChat::Instance->ChatShown(), "Sohbet: Enter ile yaz.")
                  && !Base::Contains(ZelkW5HudChat::Instance->ChatShown(), "VIP seviyesi"),
              "uydurma yardım / VIP satırları gösterilmiyor (katalog 6.78)");
        // These two tabs are only photographed here; what they list is judged in ChatTabs.
        for (const auto& [tab, picture] : {std::pair(1, "_sohbet_vld"), std::pair(3, "_sohbet_ozel")}) {
            ZelkW5HudChat::Instance->SetChatTab(tab);
            co_await Frames(2);
            co_await Shot(picture);
        }
        ZelkW5HudChat::Instance->SetChatTab(0);
        ZelkW5HudChat::Instance->TestChannelMenu(true);
        co_await Frames(1);
        // The background must be at least 0.92 opaque so the chat behind doesn't show through, and
        // a marked channel of 0 or more means that one is marked.
        Check(ZelkW5HudChat::Instance->ChannelMenuOpen() && ZelkW5HudChat::Instance->ChannelMenuBackgroundAlpha() >= opaque
                  && ZelkW5HudChat::Instance->ChannelMenuMarked() >= 0,
              Format("kanal menüsü (>>) açık: zemin α {0:0.00} (≥ .92), işaretli kanal {1} (QA tur 2 Y4)",
                     ZelkW5HudChat::Instance->ChannelMenuBackgroundAlpha(), ZelkW5HudChat::Instance->ChannelMenuMarked()));
        co_await Shot("_sohbet_kanal_menusu");
        // Closed again before the typing row is opened and photographed.
        ZelkW5HudChat::Instance->TestChannelMenu(false);
        Check(ZelkW5HudChat::Instance->SendButtonSingleIcon(),
              "gönder düğmesi tek simge: simgesiz kit düğmesi + tek goldHi ok (QA tur 1 #2, tur 2 Y3)");
    }
    client->ui->Chat->Open();
    co_await Frames(1);
    Check(box.Typing(), "sohbet yazma satırı açıldı");
    co_await Shot("_sohbet");
    // Leaves typing mode, which would otherwise still be on for the steps that follow.
    client->ui->Chat->CancelTyping();
}

/// Each tab shows the lines of its channels.
Routine ZelkW5HudTest::ChatTabs()
{
    // One line per channel with the tabs it belongs to. There is no flag for the first tab because
    // it takes each of them; the world line has no flag set and so may appear only there. The
    // texts differ from one another, which lets a line be recognised by its text alone.
    const struct {
        uint16_t Channel;
        const char* Colour;
        std::string Name;
        const char* Text;
        bool InGuild, InSystem, InPrivate;
    } lines[] = {{2, "#7fd6ff", T("W5.HUD.CH_TEAM"), "takım satırı (örnek, istemci içi)", true, false, false},
                 {13, "#7fff9a", T("W5.HUD.CH_GUILD"), "veldran satırı (örnek, istemci içi)", true, false, false},
                 {19, "#ffb37f", "Aile", "aile satırı (örnek, istemci içi)", true, false, false},
                 {3, "#ffd84a", T("W5.HUD.CH_WORLD"), "dünya satırı (örnek, istemci içi)", false, false, false},
                 {5, "#ff8fd8", T("W5.HUD.CH_PRIVATE"), "fısıltı satırı (örnek, istemci içi)", false, false, true},
                 {8, "#ff8a5c", "Sistem", "sistem satırı (örnek, istemci içi)", false, true, false}};
    // The system line goes in without a sender, the others with a sample name before the text.
    for (const auto& line : lines)
        client->ui->Chat->Add(
            Markup("<color={0}>[{1}]</color> {2}{3}")
                .With(line.Colour, line.Name, line.InSystem ? Markup("") : Markup("<color=#8fd3ff>Örnek</color>: "), line.Text),
            UI::ChatChannel(line.Channel));
    // An empty text is answered with 0 directly, so that it isn't counted as one empty line.
    const auto count = [](const std::string& text) { return text.empty() ? 0 : Base::Split(text, '\n').size(); };
    co_await Frames(2);
    // Counted before the tab changes, as the total that the messages compare each tab with.
    const size_t all = count(ZelkW5HudChat::Instance->ChatShown());
    // The loop ends on the private tab, so the return to the first one is arranged beforehand.
    undo.Later([] { ZelkW5HudChat::Instance->SetChatTab(0); });
    // The order of the names is the order of the tab numbers, and belongs below uses the same
    // index: tab 2 is the system tab and reads InSystem.
    for (int32_t tab = 0; const char* name : {"hepsi", "vld", "sistem", "ozel"}) {
        ZelkW5HudChat::Instance->SetChatTab(tab);
        co_await Frames(2);
        const std::string shown = ZelkW5HudChat::Instance->ChatShown();
        std::vector<std::string> wrong;
        for (const auto& line : lines) {
            const bool belongs[] = {true, line.InGuild, line.InSystem, line.InPrivate};
            // Wrong in either direction counts: a line missing from its tab is listed as "eksik",
            // one that strayed into another tab as "fazla".
            if (Base::Contains(shown, line.Text) != belongs[tab])
                wrong.push_back((belongs[tab] ? "eksik " : "fazla ") + std::string(line.Text));
        }
        Check(wrong.empty(), Format("sohbet sekmesi {0}: {1} satır / tümü {2}", name, count(shown), all) + Judges::Named(wrong));
        tab++;
    }
}

// ---- colours

/// What changes the colours of the world leaves the interface alone.
Routine ZelkW5HudTest::Colours()
{
    // A batch run draws nothing, so there would be no pixels to read.
    if (Engine::Application::IsBatch())
        co_return Skip("UI rengi", "çizim kapalı");
    constexpr Pixel colours[] = {{255, 255, 255, 255}, {102, 64, 26, 255}, {230, 200, 120, 255}};
    constexpr float side = 60;
    constexpr int32_t above = 32000, slack = 3;
    const auto& canvas = client->ui->canvas;
    const auto probe = UI::ZelkW5Ui::Stretch("UiPostOlcu", &canvas->Box());
    const auto top = probe->Add<Engine::Ui::Canvas>();
    // Sorted far above the rest, so no other part of the interface covers the squares.
    top->SetSortingOrder(above);
    // The check on Moved below expects inner canvases to be marked this way, and this one is no
    // exception.
    UiPost::Nested(top);
    std::vector<Engine::Ref<Engine::Ui::Box>> squares;
    for (const Pixel& colour : colours) {
        // The list's size before the push spaces the squares: 0.35, 0.50 and 0.65 of the width, at
        // the same height.
        const Vec2 at{0.35f + 0.15f * float(squares.size()), 0.6f};
        squares.push_back(UI::ZelkW5Ui::R("p", probe, at, {}, {side, side}));
        UI::ZelkW5Ui::Img(squares.back(), colour.ToColor());
    }
    co_await Frames(2);
    // The picture has to come from a frame that was drawn with the squares in it, hence the wait
    // for one after the layout has had its frames.
    co_await DrawnFrame();
    const Engine::Picture picture = Pixels::SeenBy(*client->cam);
    Check(UiPost::Handles(canvas), "W5 UI son işlemden sonra: oyun tuvali kayıtlı (UI katmanı, W5UI sıralama katmanı)");
    // Shows that the pass has really run; matching colours alone would say nothing about it.
    Check(UiPost::Frames > 0, Format("W5 UI geçişi çalıştı ({0} kare)", UiPost::Frames));
    Check(UiPost::Moved == 0, Format("iç tuvallerin hepsi Nested() ile işaretli (taramanın taşıdığı {0})", UiPost::Moved));
    Check(UiPost::Stray == 0, Format("UI katmanında kayıtsız Renderer yok ({0})", UiPost::Stray));
    for (size_t i = 0; i < squares.size(); i++) {
        // The centre is far from the edges, where the square could blend with what lies behind it.
        const Vec2 at = Judges::ScreenRect(squares[i]).Center();
        const Pixel seen = picture.At(int(at.X), int(at.Y)), wanted = colours[i];
        // Each channel may be off by 3 for rounding: a wanted 102 accepts 99 to 105.
        const bool isSame =
            std::abs(seen.R - wanted.R) <= slack && std::abs(seen.G - wanted.G) <= slack && std::abs(seen.B - wanted.B) <= slack;
        Check(isSame,
              Format("UI rengi son işlemden etkilenmedi: {0}/{1}/{2} → {3}/{4}/{5} (±3, kademe {6})", wanted.R, wanted.G,
                     wanted.B, seen.R, seen.G, seen.B, Grafik::ZelkGrafik::Current ? Grafik::ZelkGrafik::Current->ad : "-"));
    }
    // The canvas and the squares hang below the probe, so removing it removes them too; the next
    // frame then starts without them.
    probe->MyNode().Destroy();
    co_await Frames(1);
}

}
