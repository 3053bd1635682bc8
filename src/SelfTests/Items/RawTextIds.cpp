/*
 * Tears down fifteen windows one by one, empties the text table, builds each window again and
 * looks for labels that still show a raw number. Rebuild does this for one window type and keeps
 * two tallies, which Play compares with the number of lazy loads at the end. The table must be
 * emptied before the build and filled before the labels are read.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Engine/Ui/Box.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Activity/ZelkW5DungeonUi.h"
#include "UI/Contest/ZelkW5MasterExchangeUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "UI/Forge/ZelkW5NpcCompoundUi.h"
#include "UI/Items/ZelkW5ImpartUi.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/Services/ZelkW5TransferUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Settings/ZelkW5ViewModeUi.h"
#include "UI/Social/ZelkW5CorpsNpcUi.h"
#include "UI/Social/ZelkW5FriendUi.h"
#include "UI/Social/ZelkW5MailUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Game::ZelkTexts::Count;

namespace {

/// A window that is built before the game's texts have been read must not show their numbers.
class RawTextIds final : public TezgahStep {
    // How many windows came back, and how many of them asked for a text while being built.
    int32_t built = 0, reading = 0;

    template <typename T>
    Routine Rebuild(const char* name)
    {
        // The builder is looked up by type, so a window without a registered part fails here and
        // not at the call.
        const UI::UiPart* const part = UI::UiPart::Of(typeid(T));
        if (!T::Instance || !part)
            co_return Fail(std::string(name) + ": kurulu pencere / Build(ZelkGameUi) yok");
        // The old window has to be gone before the build, so that the labels searched later belong
        // to the new one.
        T::Instance->Root->MyNode().DestroyNow();
        Game::ZelkTexts::UnloadTextsForTests();
        // Taken before Build, which may itself load the table and hide that it had been empty.
        const bool wasEmpty = Game::ZelkTexts::Count() == 0;
        part->Build(*client->ui);
        if (!T::Instance)
            co_return Fail(std::string(name) + ": yeniden kurulamadı");
        built++;
        // The table was empty a moment ago, so a filled one means that the build read a text and
        // set off the load.
        const bool read = Game::ZelkTexts::Count() > 0;
        reading += read;
        // Loads the table for a window that read nothing while being built, so its labels are
        // judged with the texts present.
        Game::ZelkTexts::EnsureLoaded("");
        const std::vector<std::string> raw = RawIds(T::Instance->Root->MyNode());
        Check(wasEmpty && raw.empty(), Format("{0}: TxtRes boşken kuruldu → ham #kimlik yok ({1})", name,
                                              read ? "kurulum metin okudu, tembel yüklendi" : "kurulumda TxtRes okumadı")
                                           + (raw.empty() ? "" : ": " + List(raw, " | ")));
        co_await Frames(1);
    }

    Routine Play() override
    {
        // Puts the texts back for whatever runs next, since the step ends by unloading them.
        undo.Later([] { Game::ZelkTexts::EnsureLoaded(""); });
        Check(Game::ZelkTexts::Count() > 0,
              Format("TxtRes yüklü ({0} metin, {1})", Game::ZelkTexts::Count(), Game::ZelkTexts::Source()));
        const int32_t loads = Game::ZelkTexts::LazyLoads();
        co_await Rebuild<UI::ZelkW5ActivityUi>("ZelkW5ActivityUi");
        co_await Rebuild<UI::ZelkW5AssistantUi>("ZelkW5AssistantUi");
        co_await Rebuild<UI::ZelkW5CorpsNpcUi>("ZelkW5CorpsNpcUi");
        co_await Rebuild<UI::ZelkW5DungeonUi>("ZelkW5DungeonUi");
        co_await Rebuild<UI::ZelkW5FriendUi>("ZelkW5FriendUi");
        co_await Rebuild<UI::ZelkW5ImpartUi>("ZelkW5ImpartUi");
        co_await Rebuild<UI::ZelkW5MailUi>("ZelkW5MailUi");
        co_await Rebuild<UI::ZelkW5MasterExchangeUi>("ZelkW5MasterExchangeUi");
        co_await Rebuild<UI::ZelkW5NpcCompoundUi>("ZelkW5NpcCompoundUi");
        co_await Rebuild<UI::ZelkW5RankUi>("ZelkW5RankUi");
        co_await Rebuild<UI::ZelkW5SettingsUi>("ZelkW5SettingsUi");
        co_await Rebuild<UI::ZelkW5TransferUi>("ZelkW5TransferUi");
        co_await Rebuild<UI::ZelkW5ViewModeUi>("ZelkW5ViewModeUi");
        co_await Rebuild<UI::ZelkW5AuguryUi>("ZelkW5AuguryUi");
        co_await Rebuild<UI::ZelkW5VillageUi>("ZelkW5VillageUi");
        // Must equal the number of Rebuild lines above; change it along with them.
        constexpr int32_t windows = 15;
        const int32_t lazy = Game::ZelkTexts::LazyLoads() - loads;
        // Each build that read a text needed its own load, as the table was emptied before it: 12
        // reading windows need at least 12 loads. Asking for ten or more readers keeps the check
        // from passing when hardly any window tried.
        Check(built == windows && reading > 9 && lazy >= reading,
              Format("{0}/{1} pencere TxtRes'siz kuruldu, {2} tanesi kurulumda metin okudu; tembel yükleme {3} kez", built,
                     windows, reading, lazy));
        // Empties the table once more, so the very next Get has to load it and not answer with the
        // number behind a '#'.
        Game::ZelkTexts::UnloadTextsForTests();
        const std::string place = Game::ZelkTexts::Get(44738);
        Check(!place.empty() && !place.starts_with('#') && UI::ZelkUiText::T("W5.GUILD.CONFIRM") == "Onayla",
              "boş TxtRes'te ilk Get yükler: 44738 «" + place + "», W5.GUILD.CONFIRM «Onayla»");
    }
};

const TezgahStep::Entry<RawTextIds> rawTextIds(21, "hamkimlik");

}

}
