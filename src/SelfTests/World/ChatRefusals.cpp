#include "Features/Chat/ZelkChatTalkRules.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/World/WorldStep.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
namespace Rules = Chat::ZelkChatTalkRules;

namespace {

/// Lines that may not go out: the player is told why, and the server hears nothing.
class ChatRefusals final : public WorldStep {
    Routine Play() override
    {
        const auto chat = client->ui->Chat;
        if (!chat)
            co_return Fail("sohbet kutusu yok");
        undo.Later([chat] { chat->SetChannel(UI::ChatChannel::Near); });
        const struct {
            std::string_view Line, What;
            uint32_t Text;
        } cases[] = {{"!merhaba", "takımsızken takım kanalı", Rules::NotInTeam},
                     {"~selam", "loncasızken lonca kanalı", Rules::NoGuild},
                     {"/ merhaba", "«/ metin» ad yok", Rules::PrivateNoName},
                     {"/Biri", "«/ad» metin yok", Rules::PrivateNoText}};
        for (const auto& each : cases) {
            Mark();
            chat->Send(each.Line);
            co_await Engine::Seconds(0.4);
            const auto* const told = since->ToldKey(Format("{0}:P1-12", each.Text));
            Check(told && since->Sent(Protocol::Game::FmiCmd::FMI_CTOS_ER_CHAT) == 0,
                  Format("s01 {0}: {1}, paket yok", each.What, each.Text));
            if (each.Text == Rules::NotInTeam) {
                Check(told && told->Kind == UI::ZelkUiNotify::Kind::Floating, "s01 26529 kayan mesaj");
                co_await Shot("s01_sohbet_ret");
            }
        }
    }
};

const TezgahStep::Entry<ChatRefusals> entry(WorldStep::First + 1, "sohbet");

}

}
