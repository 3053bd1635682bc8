/*
 * Plays a player who sends two roses in a live session, and follows each from the chat command
 * that puts it in the bag until it is used up. Send makes the whole round: right click, a refused
 * empty form, the filled form, the line coming back on the Super channel, the display and the
 * count in the bag. Steps must first set the recipient, which Send types from _to, and open the
 * bag, whose cells Send searches.
 */
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/InputField.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Chat/ZelkW5EnounceUi.h"
#include "UI/Chat/ZelkW5TianyinUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::ChatChannel;
using UI::ZelkW5EnounceUi;
using UI::ZelkW5TianyinUi;

/// A player sends roses: everybody reads of it, and they are gone from his bag.
class ZelkW5J73CanliTest final : public Scenario {
    struct Rose {
        int32_t Item, Type;
        std::string Words;    // empty: it has its own
    };
    Routine Steps() override;
    Routine Send(Rose rose);

    static int32_t CountOf(int32_t item) { return Items::ZelkInventory::Instance->CountInBag(item); }
    std::string _to;
};

namespace {

constexpr uint32_t OwnWords = 21215;

const Scenario::Entry<ZelkW5J73CanliTest> w5J73CanliTest({.Switch = "-zelkW5J73Canli",
                                                          .Tag = "[W5-J73-CANLI]",
                                                          .Report = "j73_canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Files = "j73c_",
                                                          .Folder = "j73_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 420,
                                                          .PlaysHighest = true});

}

Routine ZelkW5J73CanliTest::Steps()
{
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    _to = Engine::Application::Argument("-zelkAlici", "Tuğrul");
    Check(!_to.empty(), "alıcı adı (-zelkAlici) «" + _to + "»");
    co_await WaitFor([] { return ZelkW5EnounceUi::Instance && ZelkW5TianyinUi::Instance; }, 8,
                     "sohbet modülü, gül ilanı penceresi, gül gösterimi, envanter");
    client->ui->Items->OpenBag();
    // The time in the words sets this run's line apart from earlier ones, as Send knows its line
    // by the text. The second rose has no words, so Send expects text 21215 and an inactive
    // content box.
    co_await Send({660065, 7, Format("J73 canlı gül ilanı {0:HH:mm:ss}", Base::DateTime::UtcNow())});
    co_await Send({660060, 6, ""});
}

Routine ZelkW5J73CanliTest::Send(Rose rose)
{
    constexpr uint16_t accepted = 29;
    auto& window = *ZelkW5EnounceUi::Instance;
    const auto display = ZelkW5TianyinUi::Instance;
    const std::string me = client->Self->displayName;
    const std::string words = rose.Words.empty() ? Game::ZelkTexts::Format(Game::ZelkTexts::Get(OwnWords)).Shown() : rose.Words;
    // Taken before the item is asked for, so it is also the count to return to: 2 roses become 3
    // after the command and must be 2 again at the end.
    const int32_t before = CountOf(rose.Item);
    Chat(Format(".item {0} 1", rose.Item));
    co_await Await([&] { return CountOf(rose.Item) > before; }, 8);
    Check(CountOf(rose.Item) > before, Format("güller çantada: {0} ×{1}", rose.Item, CountOf(rose.Item)));
    co_await Seconds(1);

    Engine::Ref<UI::ZelkItemCell> cell;
    // The loop does not stop at a match, so if several bag cells hold the item, the last one found
    // is clicked.
    for (const auto& each : Engine::FindAll<UI::ZelkItemCell>())
        if (each->panel == Items::ZelkPanels::Bag && each->Item() && each->Item()->ExcelId == rose.Item)
            cell = each;
    if (!cell)
        co_return Fail(rose.Words.empty() ? "küçük gülün hücresi" : "gülün çanta hücresi");
    const int32_t uses = Items::ZelkInventory::Instance->UsesSent;
    co_await Hands::Click(cell, Hands::RightButton);
    co_await Seconds(0.5);
    // The click must open the window without sending a use, so the count stays as it was. The last
    // comparison wants the content box active exactly when the rose has words to be typed.
    Check(window.Open() && window.Type == rose.Type && window.Erid == cell->Item()->Erid
              && Items::ZelkInventory::Instance->UsesSent == uses && window.ContentActive() != rose.Words.empty(),
          Format("sağ tık → pencere (tür {0}, ERID {1:X}), 4218 gitmedi", window.Type, window.Erid));
    Records refused(*this);
    // A first OK with nothing typed must be refused and leave the window open, since the same
    // window is filled in next.
    co_await Hands::Click(window.OkButton);
    co_await Frames(3);
    Check(refused.ToldKey("25279") && window.Open() && refused.Noted("sohbet [22]") == 0,
          "dokunulmamış kutular → 25279, gönderilmedi");
    co_await Hands::Click(window.NameField);
    co_await Hands::Type(_to);
    if (!rose.Words.empty()) {
        co_await Hands::Click(window.ContentField);
        co_await Hands::Type(rose.Words);
    }
    co_await Shot(rose.Words.empty() ? "4_kucuk_yazili" : "2_yazili");

    // New records keep the notices of the refused try out of the checks below, and the
    // subscription comes before the click so that a quick answer is not missed. A result still at
    // 0 means no answer came.
    Records since(*this);
    auto& chat = *Systems::ZelkSystems::Modules()->Chat;
    uint16_t result = 0;
    const auto heard = chat.EnounceResult.Subscribe([&](uint16_t code) { result = code; });
    co_await Hands::Click(window.OkButton);
    co_await WaitFor([&] { return since.Heard(ChatChannel::Super, words); }, 15, "13311 kanal 22 geri geldi");
    co_await Seconds(1.5);
    Check(!window.Open(), rose.Words.empty() ? "küçük gül: pencere 21215'i gönderdi ve kapandı: " + words
                                             : "gönderildi, pencere kapandı: " + words);
    Check(result == accepted && since.ToldKey("25715"),
          Format("13372 sonuç {0} → 25715 «{1}»", result, Game::ZelkTexts::Get(25715)));
    if (const auto* const line = since.Heard(ChatChannel::Super, words))
        Check(
            line->SpeakerName == me && line->ListenerName == _to && line->NoticeType == rose.Type,
            Format("13311 kanal 22 geri geldi: '{0}' → '{1}' tür {2}", line->SpeakerName, line->ListenerName, line->NoticeType));
    // The display breaks the words over two lines, so these are joined with nothing between them
    // before they are compared.
    Check(display->RoseShown() && Base::Contains(display->RoseName(), me) && Base::Contains(display->RoseName(), _to)
              && display->RoseLine1() + display->RoseLine2() == words,
          "gül gösterimi «" + display->RoseName() + "» «" + display->RoseLine1() + display->RoseLine2() + "»");
    // The loss of the rose may reach the bag later than the line reaches the chat, so the count is
    // awaited before it is checked.
    co_await Await([&] { return CountOf(rose.Item) == before; }, 5);
    Check(CountOf(rose.Item) == before,
          Format(rose.Words.empty() ? "küçük gül tüketildi ({0} → {1})" : "gül sunucuda tüketildi ({0} → {1})", before + 1,
                 CountOf(rose.Item)));
    co_await Shot(rose.Words.empty() ? "5_kucuk_gosterim" : "3_gosterim");
    // Cleared so that the next Send does not take this rose's display for its own.
    display->ClearAll();
    co_await Seconds(2.5);
}

}
