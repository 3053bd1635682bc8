/*
 * Plays four test pages: the settings, the system menu, the online prize, and the cards for
 * welcome, prize badge and revival. Appear obtains the kit UI for most of them, after which the UI
 * is toggled, given time to settle, checked and photographed. States that would normally need a
 * server or a long wait are produced by test calls, injected events or a shifted clock. What is
 * changed for that, such as the money or the compact preference, goes through undo so that it
 * doesn't leak into later pages. Layering is judged by the order of nodes under a common parent.
 */
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Core/Nucl.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Milestones/SkinPage.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkW5FriendUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5OnlinePrizeUi;
using UI::ZelkW5ReliveUi;

namespace {

// Visits the settings tab by tab, then looks at all check boxes together, so the sprites are
// judged after every page has been shown once.
class SkinSettings final : public SkinPage {
    Routine Play() override;
};

// Opens the menu through the older UI and closes it through the kit one, so both ways have to keep
// the window's state right.
class SkinSystemMenu final : public SkinPage {
    Routine Play() override;
};

/// The prize for being online: above the chat, below every window.
class SkinPrize final : public SkinPage {
    Routine Play() override;
    int32_t Layer(const Ref<Box>& window) const;    // among those that stand beside it; -1: elsewhere
};

/// What welcomes a player, calls him, and wakes him up.
class SkinCards final : public SkinPage {
    Routine Play() override;
    Routine Welcome();
    Routine Badge();
    Routine Relive();
};

const TezgahStep::Entry<SkinSettings> settingsEntry(SkinPage::First + 4, "ayarlar");
const TezgahStep::Entry<SkinSystemMenu> menuEntry(SkinPage::First + 5, "esc");
const TezgahStep::Entry<SkinPrize> prizeEntry(SkinPage::First + 12, "odul");
const TezgahStep::Entry<SkinCards> cardsEntry(SkinPage::First + 14, "u5");

Routine SkinSettings::Play()
{
    // The check below asks for more than this number, so 20 boxes are the fewest that pass.
    // Without it, an empty list of boxes would pass as well.
    constexpr size_t boxes = 19;
    Ref<UI::ZelkW5SettingsUi> ui;
    co_await Appear(ui, "ayarlar penceresi");
    CloseOthers();
    client->ui->Settings->Toggle();
    co_await Settle();
    Check(ui->Open() && ui->Tab == ui->TabView, "e1 açık, Görüntü sekmesi");
    CheckLook("ayarlar", {.Window = ui->WindowRect(), .IsDressed = UI::IsDressed(*ui), .Size = Medium});
    // Custom quality opens the advanced block, which makes the first page longer. It is chosen
    // before the loop so that the page is measured with the block in it.
    ui->UserQuality(ui->Custom);
    co_await Frames(1);
    Check(ui->AdvancedShown(), "e1 özel kalite: gelişmiş liste bloğu görünür");
    for (const int32_t tab : {ui->TabView, ui->TabPersonal, ui->TabKeys, ui->TabVoice}) {
        // Step names count from one while tabs count from zero, so tab 2 is reported as e3.
        const std::string name = Format("e{0}", tab + 1);
        ui->ShowTab(tab);
        co_await Seconds(0.3);
        // The parent of the page is what has to fit into the window, not the page itself. The
        // reading check below takes the page.
        CheckInside("ayarlar", ui->WindowRect(), {{"sayfa alanı", Box::Of(*ui->Page(tab)->MyNode().Parent())}});
        CheckReading(name, ui->Page(tab));
        co_await Shot(name + "_ayarlar");
    }
    // Collects the boxes whose sprite isn't one of the kit's switches, known by the prefix of its
    // name. An image without a sprite is passed over, and the numbers end up in the failure
    // message.
    std::vector<std::string> plain;
    for (const auto& [number, image] : ui->BoxImages)
        if (const auto sprite = image->Sprite(); sprite && !sprite->Name.starts_with("anahtar_"))
            plain.push_back(std::to_string(number));
    Check(ui->BoxImages.size() > boxes && plain.empty(),
          Format("e2 {0} kutu kit anahtar", ui->BoxImages.size()) + Judges::Named(plain));
    client->ui->Settings->Toggle();
    co_await Settle();
    Check(!ui->Open(), "ayarlar: kapandı");
}

Routine SkinSystemMenu::Play()
{
    Ref<UI::ZelkW5SystemMenuUi> menu;
    co_await Appear(menu, "ESC menüsü");
    CloseOthers();
    client->ui->SystemMenu->Toggle();
    co_await Settle();
    Check(menu->Open() && !menu->TitleText().empty(),
          Format("s1 açık, başlık «{0}», değerler {1}", menu->TitleText(), Base::Join(menu->PlayerTexts(), " / ")));
    CheckLook("esc", {.Window = menu->WindowRect(), .IsDressed = UI::IsDressed(*menu), .Size = Medium});
    // The content is found by its node name, so renaming that node in the window breaks this step.
    // The reading check is limited to it and leaves the frame out.
    const auto content = menu->WindowRect()->MyNode().FindChild("Icerik");
    CheckInside("s1", menu->WindowRect(), {{"düğme plakası", Box::Of(*content->FindChild("Dugmeler"))}});
    CheckReading("s1", Box::Of(*content));
    co_await Shot("s1_esc");
    menu->Close();
    co_await Settle();
    Check(!menu->Open(), "esc: kapandı");
}

// ---- the prize

int32_t SkinPrize::Layer(const Ref<Box>& window) const
{
    // Climbs from the window until it meets a node whose parent also holds the prize, and returns
    // that node's place among its siblings. If the window sits in a host and the host is child 7
    // of the layer, the result is 7. Only such numbers can be compared, because a sibling index
    // means nothing across different parents.
    const Engine::Ref<Engine::Node> layer = ZelkW5OnlinePrizeUi::Instance->MyNode().Parent();
    for (Engine::Ref<Engine::Node> node = &window->MyNode(); node; node = node->Parent())
        if (node->Parent() == layer)
            return node->SiblingIndex();
    // This is below any real index, so a window that lives elsewhere fails the comparisons in Play
    // instead of passing by chance.
    return -1;
}

Routine SkinPrize::Play()
{
    Ref<ZelkW5OnlinePrizeUi> prize;
    Ref<UI::ZelkW5FriendUi> friends;
    Ref<UI::ZelkW5SystemMenuUi> menu;
    co_await Appear(prize, "çevrimiçi ödül");
    co_await Appear(friends, "arkadaş penceresi");
    co_await Appear(menu, "ESC menüsü");
    CloseOthers();
    // The preference is static, so the old value is copied into the lambda before the next line
    // changes it.
    undo.Later([isCompact = prize->PreferCompact()] { ZelkW5OnlinePrizeUi::SetPreferCompact(isCompact); });
    prize->SetPreferCompact(false);
    prize->TestShowItem(3);
    co_await Settle();
    const auto [root, chat] = prize->LayerIndex();
    // The prize has to come directly after the chat: with the chat at 4 it must be at 5. Anything
    // higher might put it over a window.
    Check(prize->ItemOpen() && root == chat + 1, Format("ö1 ödül kutusu açık, HUD katmanında (kök {0}, sohbet {1})", root, chat));

    client->ui->Friends->Toggle();
    co_await Settle();
    const int32_t above = Layer(friends->WindowRect());
    Check(friends->Open() && above > root,
          Format("ö1 Arkadaşlar penceresi ödül kutusunun üstünde (pencere {0} > kutu {1})", above, root));
    co_await Shot("o1_odul_arkadas");
    // The friends window is closed before the menu opens, so each is compared with the prize box
    // alone.
    friends->Close();
    client->ui->SystemMenu->Toggle();
    // With no time left the prize can be claimed, so the check below can ask for an active button
    // while the menu lies on top.
    prize->TestTimer(0);
    co_await Settle();
    const int32_t top = Layer(menu->WindowRect());
    Check(menu->Open() && top > root && prize->ClaimActive(),
          Format("ö2 ESC menüsü ödül kutusunun üstünde (pencere {0} > kutu {1}), «AL» etkin", top, root));
    co_await Shot("o2_odul_esc");
    menu->Close();
    prize->TestHide();
    co_await Settle();
    Check(!prize->Open(), "ödül: kapandı");
}

// ---- the cards

Routine SkinCards::Play()
{
    CloseOthers();
    co_await Welcome();
    co_await Badge();
    co_await Relive();
}

Routine SkinCards::Welcome()
{
    // Chosen so that the three parts differ: the last two digits give 16, the two before them 35,
    // and the rest 2013, which must be shown as 2013/35/16. Swapped or lost parts would show at
    // once.
    constexpr int64_t money = 20133516;
    Ref<UI::ZelkW5SystemMenuUi> menu;
    co_await Appear(menu, "u5 ESC menüsü");
    undo.Set(bag, &Items::ZelkInventory::Money, money);
    client->ui->SystemMenu->Toggle();
    co_await Settle();
    CheckLook("u5 h1 Hoşgeldiniz", {.Window = menu->WindowRect(), .IsDressed = UI::IsDressed(*menu)});
    const std::vector<std::string> card = menu->PlayerTexts();
    // The size is tested first, so card[0] is read only when there are enough texts.
    Check(card.size() > 4 && !card[0].empty() && !menu->ClassText().empty(),
          Format("u5 h1 kart: «{0}» «{1}», portre {2}", Base::Join(card, " · "), menu->ClassText(), menu->PortraitShown()));
    Check(menu->MoneyShown() == "2013/35/16", "u5 h1 varlık para satırı «" + menu->MoneyShown() + "»");
    // Gathers the names of the nodes that still carry this text, so that a failure tells where
    // they are.
    std::vector<std::string> locks;
    for (const auto& label : menu->WindowRect()->MyNode().All<Engine::Ui::Label>(true))
        if (Base::Contains(label->Text(), "Ultra Güvenlik"))
            locks.push_back(label->MyNode().Name);
    Check(locks.empty(), "u5 h1 Ultra Güvenlik kutusu yok" + Judges::Named(locks));
    CheckReading("u5h1", menu->WindowRect());
    co_await Shot("u5_h1_hosgeldiniz");
    menu->Close();
    co_await Settle();
}

Routine SkinCards::Badge()
{
    Ref<ZelkW5OnlinePrizeUi> prize;
    co_await Appear(prize, "u5 çevrimiçi ödül");
    undo.Later([isCompact = prize->PreferCompact()] { ZelkW5OnlinePrizeUi::SetPreferCompact(isCompact); });
    // Hides whatever the prize page may have left open, so that the timer below starts from
    // nothing. With time left only the badge may appear, and the box must stay shut.
    prize->TestHide();
    prize->TestTimer(3);
    co_await Settle();
    Check(prize->BarOpen() && !prize->ItemOpen() && !prize->ClaimActive(),
          "u5 r1 13523 → yalnız HUD rozeti («" + prize->TimeLabel() + "»), kutu açılmadı");
    co_await Shot("u5_r1_rozet");
    prize->TestTimer(0);
    co_await Settle();
    Check(prize->BarOpen() && prize->BadgeGlowing() && prize->ClaimActive(),
          "u5 r2 süre doldu → rozet parlıyor («" + prize->TimeLabel() + "»)");
    co_await Shot("u5_r2_rozet_hazir");
    // Passing false swaps from the badge to the box, standing in for the player's touch. The claim
    // must stay active through the swap.
    prize->Swap(/*toBar*/ false);
    co_await Settle();
    Check(prize->ItemOpen() && prize->ClaimActive(), "u5 r3 rozete dokununca kutu açılır, «AL» etkin");
    prize->TestHide();
    co_await Frames(10);
}

Routine SkinCards::Relive()
{
    constexpr float unlocksWithin = 60;
    const Ref<ZelkW5ReliveUi> relive = ZelkW5ReliveUi::Instance;
    if (!relive)
        co_return Fail("u5 diriliş penceresi yok");
    // The offset is shared because the clock hook can outlive this coroutine's locals. Raising it
    // moves the time forward at once: if the clock reads 100, it reads 160 after 60 is written, so
    // the lock can run out without a real wait.
    const auto skipped = std::make_shared<float>(0);
    undo.Set(ZelkW5ReliveUi::NowHook, [skipped] { return Systems::ZelkLink::Now() + *skipped; });
    const uint32_t self = client->Self->crid;
    // The event names the player's own id, as the revival window is about his death and not that
    // of another unit.
    Inject(Net::DeathEvent{.Crid = self});
    co_await Settle();
    // A digit anywhere in the first caption is taken as a running countdown. The same test is used
    // again after the jump in time, when no digit may be left.
    const auto countsDown = [&] { return relive->CaptionOf(0).find_first_of("0123456789") != std::string::npos; };
    Check(
        relive->NormalOpen() && !relive->Unlocked() && countsDown(),
        Format("u5 d1 diriliş kilitli: «{0}» / «{1}» / «{2}»", relive->CaptionOf(0), relive->CaptionOf(1), relive->CaptionOf(2)));
    co_await Shot("u5_d1_dirilis_kilitli");
    *skipped = unlocksWithin;
    co_await Seconds(0.5);
    Check(relive->Unlocked() && !countsDown(), "u5 d2 diriliş açık: «" + relive->CaptionOf(0) + "»");
    co_await Shot("u5_d2_dirilis_acik");
    // An idle state for the same unit ends the death. The position is where the player already
    // stands, with Y of the flat point used as Z, so he isn't moved by it.
    Inject(Net::ObjPosEvent{.Crid = self, .X = Here().X, .Z = Here().Y, .Nucl = Protocol::Game::Nucl::NUCL_IDLE});
    co_await Frames(10);
    Check(!relive->Open(), "u5 d3 dirildi: pencere kapandı");
}

}

}
