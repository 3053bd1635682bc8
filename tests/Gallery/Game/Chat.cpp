/*
 * Fills the chat windows with talk between the played character and Selin, a second player who
 * joins for the purpose. Selin's lines go out through her own channels and reach the windows by
 * way of the game, while a few lines are put straight into the windows under test. The player's
 * own lines with items are wrapped in Must, and each first obtains its item through Given. Talk
 * serves both the legacy and the newer HUD.
 */
#include "Engine/Ui/InputField.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Gallery/GamePage.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Chat/ZelkW5EnounceUi.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Chat/ZelkW5PublicLines.h"

using namespace Zelk;
using Gallery::Must;
using namespace Zelk::UI;

namespace {

// Asks for one item by command and returns the first in the bag with that id. The id has to be one
// the command really puts there, as the search result is used directly. Called again with the same
// id, it may return the earlier item.
Chat::ItemRef Given(PlayedGame& game, int32_t excelId)
{
    game.Command(Base::Format(".item {0} 1", excelId));
    const auto bag = Items::ZelkInventory::Instance->Bag();
    return *std::ranges::find(bag, excelId, &Items::ZelkItem::ExcelId);
}

void Talk(PlayedGame& game)
{
    Chat::ZelkChatChannels& selin = *game.Join("Selin").Chat;
    std::string faces, why;
    // Strings the codes of all faces together, so that the pictures show each of them.
    for (const ZelkChatGfx::Row& row : ZelkChatGfx::Rows())
        faces += ZelkChatGfx::Code(row);
    // The first 108 characters go to Near and the rest to Scene. The cut falls between two faces
    // as long as a code takes nine characters, which makes twelve in the first line.
    selin.Near(faces.substr(0, 9 * 12)).Drop();
    selin.Scene(faces.substr(9 * 12)).Drop();
    // Turkish and Chinese in one line, so that letters of both scripts have to be drawn side by
    // side.
    selin.World("Kurt avına gelen var mı? 一起去吗").Drop();
    selin.Private("Alp", "\\selam Alp").Drop();
    // The item takes the place of {0} in the text.
    Must(game.Modules().Chat->SayWithItems(ChatChannel::Near, "Satılık: {0}", {Given(game, 440515)}));
    game.Settle();
    ZelkChatBox::Current->Open();
}

void Whisper(PlayedGame& game, uint8_t profession)
{
    Chat::ZelkChatChannels &selin = *game.Join("Selin", profession).Chat, &own = *game.Modules().Chat;
    ZelkW5PrivateChat& talks = *ZelkW5PrivateChat::Instance;
    // Two talks are opened and minimised at once; a talk has to be open before Find can return it.
    for (const auto& [gid, name] : {std::pair{1u, "Tarkan"}, {2u, "Gökçe"}}) {
        talks.Open(gid, name);
        talks.Minimise(*talks.Find(gid));
    }
    // Handed straight to the window, since nobody called Umay joins the game. Her id 3 keeps clear
    // of the two above.
    talks.OnLine({.Channel = ChatChannel::Private, .Speaker = "Umay", .Text = "Selam", .SpeakerGlobalId = 3});
    talks.Open(selin.SelfGid(), "Selin", profession, 12);
    // Three rounds of one line each way, six lines in all, with a fresh item asked for in every
    // round.
    for (int i = 0; i < 3; i++) {
        selin
            .Private("Alp", ZelkChatGfx::ReplaceStrToGfx(
                                "Selam \\:) Akşam kurt avına gidiyoruz, sen de gelir misin? Köyün kapısında buluşalım."))
            .Drop();
        Must(own.SayWithItems(ChatChannel::Private, "Gelirim, {0} da bende.", {Given(game, 440515)}, "Selin"));
        game.Settle();
    }
    selin.Private("Alp", "&autoreply70096&end").Drop();
    // Set into the field but not sent, so the picture shows a reply being written.
    talks.Find(selin.SelfGid())->input->SetText("Tamam, görüşürüz");
    game.Wait(1);
    // The profession also picks the page: 1 gives the plain talk, 2 the one with the record
    // toggled.
    if (profession == 2)
        talks.TestToggleRecord(selin.SelfGid());
}

void Announce(PlayedGame& game)
{
    Chat::ZelkChatChannels& selin = *game.Join("Selin").Chat;
    Must(game.Modules().Chat->SuperEnounce(
        Given(game, 660070), "Selin",
        "Bu güller, köyün en iyi okçusuna. Yolun hep açık, yayın hep gergin, gönlün hep şen olsun!"));
    selin.Enounce(ZelkChatGfx::ReplaceStrToGfx("Loncamız yeni üyeler arıyor \\kalp"), false).Drop();
    selin.Enounce("Bu akşam dokuzda bütün sunucular meydanda!", true).Drop();
    ZelkW5PublicBand::TryAdd("Sunucu bu gece 02.00'de bakıma girecek.");
    ZelkW5PublicBand::Instance->Activity.Add("Bilgi yarışması başlıyor!");
    // Moves the band on by hand after its lines are added, before the two seconds of waiting.
    ZelkW5PublicBand::Instance->Step(5);
    game.Wait(2);
}

void WriteRose(PlayedGame& game)
{
    // The click on the item in the bag comes first, as the name is then typed into the window it
    // belongs to.
    ZelkW5EnounceUi::BagClick(Given(game, 660065));
    ZelkW5EnounceUi::Instance->TypeName("Selin");
    ZelkW5PublicLines::Instance->AddDrop("Selin, Kızıl Kılıç buldu", 5);
    ZelkW5PublicLines::Instance->AddDrop("Tarkan, Ejder Yayı buldu", 8);
    ZelkW5PublicLines::Instance->AddNewPublic("Kurtların başı ovada görüldü!");
    game.Wait(1);
}

const Gallery::GamePage legacy("game-chat-legacy", Talk, {.LegacyHud = true});
const Gallery::GamePage channels("game-chat-channels", Talk);
const Gallery::GamePage whisper("game-chat-private", [](PlayedGame& game) { Whisper(game, 1); });
const Gallery::GamePage records("game-chat-records", [](PlayedGame& game) { Whisper(game, 2); });
const Gallery::GamePage announcements("game-chat-announcements", Announce);
const Gallery::GamePage rose("game-chat-rose", WriteRose);

}
