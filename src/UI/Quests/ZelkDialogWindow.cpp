/*
 * Runs the talk with an NPC: takes the server's events, words the pages, and sends back the
 * player's choice or the end of the talk. OnNet stores incoming strings and passes pages to Show,
 * which keeps the page in Current, makes the texts of body and options, fills the panel and then
 * tells the skin. Select locks the talk until the next page. Hide clears the state on this side
 * alone, while CloseNow also closes the talk through the client. A preview takes the same way
 * without a page in Current, which keeps it from being answered.
 */
#include "UI/Quests/ZelkDialogWindow.h"

#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Running.h"
#include "Features/Social/ZelkGuild.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::UI {

using Base::Format;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr uint32_t PlayerNamePattern = 8970, AfterQuestName = 9369, NoGuild = 25136;
constexpr uint32_t OnlyItsParameter = 0xFFFFFFFF;    // as the text of an option

// These are compared with the type number of a received parameter, so their order must stay as it
// is.
enum ParamType : uint8_t { Number, QuestName, TextOfGame, TimeOfDay, ItemName, NpcName, GuildName };

Markup QuestNameText(int32_t id)
{
    const Quests::ZelkQuestDef* def = Quests::ZelkQuests::Def(id);
    // A quest that is unknown or has no name leaves a gap of eight blanks in the sentence.
    return def && !def->Name.empty() ? Markup::Plain(def->Name) + ZelkTexts::Format(ZelkTexts::Get(AfterQuestName))
                                     : Markup("        ");
}

std::string NpcNameText(uint32_t id)
{
    const Game::ZelkNpcText* npc = ZelkTexts::Npc(id);
    // The NPC's own name comes first, then the text its NameTextId points to, then nothing.
    return !npc ? "" : !npc->Name.empty() ? npc->Name : ZelkTexts::TryGet(npc->NameTextId).value_or("");
}

std::string GuildNameText(int32_t id)
{
    // Tested before the cast, which would turn these two into huge guild ids.
    if (id == -1 || id == -2)
        return ZelkTexts::Get(NoGuild);
    auto* guild = Systems::Running<Social::ZelkGuild>();
    return guild ? guild->CorpsNameOf(uint32_t(id)) : "";
}

/// The player's name and what goes into the text come with colours of their own. Format would spell out those of arguments.
Markup Worded(uint32_t textId, const std::vector<Markup>& arguments, std::string_view playerName)
{
    // Each argument goes through Format as a marker and is put in afterwards. The closing edge is
    // needed too: without it the marker of argument 1 would also match the start of that of
    // argument 10.
    const std::string edge = "\3";    // in no text
    std::vector<std::string> places;
    for (size_t i = 0; i < arguments.size(); i++)
        places.push_back(edge + std::to_string(i) + edge);
    // The player's name goes in before Format, because it is still raw text of the game whose
    // codes have to be converted with the rest.
    std::string text = ZelkTexts::Format(Base::Replace(ZelkTexts::Get(textId), "&name", playerName), places).Source();
    for (size_t i = 0; i < arguments.size(); i++)
        text = Base::Replace(text, places[i], arguments[i].Source());
    return Markup::Trusted(std::move(text));
}

std::vector<Markup> Arguments(const std::vector<Net::DialogParam>& params)
{
    std::vector<Markup> arguments;
    for (const Net::DialogParam& param : params)
        arguments.push_back(ZelkDialogWindow::ParamText(param));
    return arguments;
}

}

std::string ZelkDialogWindow::PlayerNameText(std::string_view name)
{
    return Base::Replace(ZelkTexts::Get(PlayerNamePattern), "%s", ZelkTexts::Literal(name));
}

Markup ZelkDialogWindow::ParamText(const Net::DialogParam& param)
{
    constexpr int32_t Day = 1440;
    const int32_t value = param.Value;
    switch (param.Type) {
    case Number: return Markup::Plain(std::to_string(value));
    case QuestName: return QuestNameText(value);
    case TextOfGame: return ZelkTexts::Format(ZelkTexts::Get(uint32_t(value)));
    // The value is in minutes: 125 gives 02:05 and 1440 gives 24:00, while anything above that
    // gives an empty text.
    case TimeOfDay: return value > Day ? Markup() : Markup("{0:00}:{1:00}").With(value / 60, value % 60);
    case ItemName: return Items::ZelkItemDb::Get(value) ? ZelkTexts::Format(Items::ZelkItemDb::Name(value)) : Markup();
    case NpcName: return Markup::Plain(NpcNameText(uint32_t(value)));
    case GuildName: return Markup::Plain(GuildNameText(value));
    default: return {};
    }
}

Markup ZelkDialogWindow::BodyText(uint32_t textId, const std::vector<Markup>& arguments, std::string_view playerName)
{
    // Without a text id the body is empty, indent included, and Relayout then counts its height as
    // 0.
    return textId == 0 ? Markup() : Markup("    ") + Worded(textId, arguments, playerName);
}

const std::string& ZelkDialogWindow::CurrentTitle() const { return _title->Text(); }
const std::string& ZelkDialogWindow::CurrentText() const { return _body->Text(); }
std::string ZelkDialogWindow::OwnName() const { return _client && _client->Self ? _client->Self->displayName : ""; }
Ref<Game::ZelkNpc> ZelkDialogWindow::Speaker() const
{
    return _client && Current ? _client->FindNpc(uint32_t(Current->NpcCrid)) : nullptr;
}

void ZelkDialogWindow::OnNet(const Net::NetEvent& e)
{
    if (const auto* text = e.As<Net::DialogStringEvent>()) {
        ZelkTexts::AddNpcString(text->TextId, text->Text);
    } else if (const auto* page = e.As<Net::DialogPageEvent>()) {
        if (page->ChatType == OrdinaryPage || page->ChatType == FilmPage) {
            Show(*page);
        } else if (_client) {
            _client->AddLog(Format("[diyalog] 13019 sayfa türü {0} geçersiz → 4273", page->ChatType));
            _client->CloseDialog();
        }
    } else if (e.Is<Net::DialogEndEvent>()) {
        OnEnd();
    } else if (const auto* trade = e.As<Net::TradeEvent>()) {
        LastTrade = Format("ticaret penceresi: {0} sayfa, grup {1}, tür {2}", trade->Pages, trade->Group,
                           trade->NpcType != 0 ? "satıcı" : "demirci");
        if (_client)
            _client->AddLog("[Ticaret] " + LastTrade);
    } else if (e.Is<Net::LeftWorldEvent>()) {
        ZelkTexts::ClearNpcStrings();
        Hide();
    }
}

void ZelkDialogWindow::OnEnd()
{
    ZelkTexts::ClearNpcStrings();
    Ends++;
    // Read before Hide, which clears both _shown and Current. A film gets no answer, nor does a
    // talk that CloseNow has already ended, since it is no longer shown.
    const bool wantsAnswer = _shown && ChatType() == OrdinaryPage;
    Hide();
    if (wantsAnswer && _client)
        _client->CloseDialog();
}

void ZelkDialogWindow::Opened()
{
    // The time is taken when the talk opens; further pages of the same talk keep it.
    if (!std::exchange(_shown, true))
        OpenedAt = Engine::Time::Unscaled();
    Panel->SetActive(!SkinChanged);
    Panel->MyNode().SetLastSibling();
}

void ZelkDialogWindow::Show(const Net::DialogPageEvent& page)
{
    // Set before anything else, as Speaker and ChatType read the page from here.
    Current = page;
    Pages++;
    Locked = false;
    Opened();

    const std::string player = PlayerNameText(OwnName());
    OptionTexts.clear();
    for (const Net::DialogOption& option : page.Options)
        if (option.TextId != OnlyItsParameter)
            OptionTexts.push_back(Worded(option.TextId, Arguments(option.Params), player));
        else
            OptionTexts.push_back(option.Params.empty() ? Markup() : ParamText(option.Params[0]));
    const Ref<Game::ZelkNpc> npc = Speaker();
    FillPanel(npc ? ZelkTexts::ConvertNpcNameText(npc->displayName) : "",
              BodyText(page.ReplyTextId, Arguments(page.ReplyParams), player), {}, page.DispMode == 1, "");
    // Told last, when the title, the body and OptionTexts all belong to the new page.
    if (SkinChanged)
        SkinChanged();
}

void ZelkDialogWindow::ShowPreview(std::string_view title, std::string_view text, const std::vector<std::string>& options,
                                   bool twoColumns)
{
    // With no page there is no chat type, so Update doesn't miss a speaker and close the preview.
    // The lock keeps its buttons from sending a choice.
    Current.reset();
    Locked = true;
    Opened();
    OptionTexts.clear();
    for (const std::string& option : options)
        OptionTexts.push_back(Markup::Plain(option));
    FillPanel(std::string(title), ZelkTexts::Format(text, {}, OwnName()), Markup("• "), twoColumns,
              Format("{0} seçenek · önizleme", options.size()));
    if (SkinChanged)
        SkinChanged();
}

void ZelkDialogWindow::Hide()
{
    Panel->SetActive(false);
    Current.reset();
    // A window that was already hidden tells the skin nothing. When the skin is told, IsOpen is
    // false and Current is empty.
    if (std::exchange(_shown, false) && SkinChanged)
        SkinChanged();
}

void ZelkDialogWindow::HidePreview()
{
    // A page in Current means that a real talk has taken the preview's place, and that one stays.
    if (!Current)
        Hide();
}

void ZelkDialogWindow::Select(int32_t index)
{
    if (Locked || !Current || index < 0 || index >= std::ssize(Current->Options))
        return;
    // Locked before sending, so a second press is dropped until Show brings the next page and
    // unlocks.
    Locked = true;
    for (const Ref<Button>& button : OptionButtons)
        button->SetInteractable(false);
    Selections++;
    if (_client)
        _client->SelectDialog(index);
}

void ZelkDialogWindow::CloseByUser()
{
    // Without a SkinClose, or when it returns false, the talk closes at once.
    if (_shown && !(SkinClose && SkinClose()))
        CloseNow();
}

void ZelkDialogWindow::CloseNow()
{
    if (!_shown)
        return;
    if (_client)
        _client->CloseDialog();
    Hide();
}

void ZelkDialogWindow::Update()
{
    if (!SpeakerGone())
        return;
    // SpeakerGone has made sure of both the client and the page. The line is logged before
    // CloseNow, because that clears Current.
    _client->AddLog(Format("[diyalog] NPC {0} sahnede yok → pencere kapandı (4273, ND.42)", Current->NpcCrid));
    CloseNow();
}

}
