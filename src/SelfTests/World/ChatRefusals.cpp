/*
 * Sends four chat lines that must be refused and checks for each that its own text is told to the
 * player and that no chat packet leaves. Each round sets a fresh mark before sending, so what is
 * counted afterwards belongs to that line alone.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/World/WorldStep.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;

namespace {

/// Lines that may not go out: the player is told why, and the server hears nothing.
class ChatRefusals final : public WorldStep {
    Routine Play() override
    {
        const auto chat = client->ui->Chat;
        if (!chat)
            co_return Fail("sohbet kutusu yok");
        // Registered before the first line goes out, so the channel ends at Near whatever the
        // prefixes have selected. The callback holds its own copy of chat, as it may run after
        // this routine's locals are gone.
        undo.Later([chat] { chat->SetChannel(UI::ChatChannel::Near); });
        constexpr uint32_t notInTeam = 26529;
        const struct {
            std::string_view Line, What;
            uint32_t Text;
        } cases[] = {{"!merhaba", "s01 takımsızken takım kanalı: 26529, paket yok", notInTeam},
                     {"~selam", "s01 loncasızken lonca kanalı: 26532", 26532},
                     {"/ merhaba", "s01 «/ metin» ad yok: 5060", 5060},
                     {"/Biri", "s01 «/ad» metin yok: 26528", 26528}};
        for (const auto& each : cases) {
            Mark();
            chat->Send(each.Line);
            co_await Engine::Seconds(0.4);
            // The key is the number of the text plus a fixed rest: 26529 gives "26529:P1-12". It
            // is null when no such text came, so it is tested before its Kind is read.
            const auto* const told = since->ToldKey(Format("{0}:P1-12", each.Text));
            Check(told && since->Sent(Protocol::Game::FmiCmd::FMI_CTOS_ER_CHAT) == 0, std::string(each.What));
            if (each.Text == notInTeam) {
                Check(told && told->Kind == UI::ZelkUiNotify::Kind::Floating, "s01 26529 kayan mesaj");
                co_await Shot("s01_sohbet_ret");
            }
        }
    }
};

const TezgahStep::Entry<ChatRefusals> chatRefusals(WorldStep::First + 1, "sohbet");

}

}
