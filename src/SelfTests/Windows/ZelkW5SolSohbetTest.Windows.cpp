/*
 * Describes the windows under test as functions that open, find and close them, and puts one
 * window at a time through the same measurement. Depending on the entry, a window is opened by a
 * packet fed in as if the server had sent it, by an event raised on a system, or by a direct call.
 * Measure opens it, has CheckBesideChat compare it with the chat box, takes a picture and closes
 * it again. What is found also goes into _table and missingGlyphs, which Steps reports after the
 * last window.
 */
#include "SelfTests/Windows/ZelkW5SolSohbetTest.h"

#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Glyphs.h"
#include "SelfTests/Judges.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Contest/ZelkW5MasterExchangeUi.h"
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "UI/Forge/ZelkW5NpcCompoundUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkW5ImpartUi.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5QuestWin.h"
#include "UI/Services/ZelkW5UnbindUi.h"
#include "UI/Services/ZelkW5WarFlagUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/Trade/ZelkW5ShopWin.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/Trade/ZelkW5TradeWin.h"
#include "UI/W5Kit/ZelkW5LeftPlace.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::ArchiveExtensions::Pack;
using Systems::ZelkSystems;
using UI::ZelkW5Windows;
using namespace Protocol::Game::FmiCmd;
namespace LeftPlace = UI::ZelkW5LeftPlace;

namespace {

constexpr uint16_t None = 65535;

// Looks the window up on each call, because it may not exist until it is first opened. Null means
// that it isn't there, and Measure reports that as a window that did not open.
template <typename T>
UI::Ref<UI::Box> RectOf()    // of a window that the host builds
{
    const T* const window = ZelkW5Windows::Instance->Find<T>();
    return window ? window->Rect() : nullptr;
}

}

std::vector<ZelkW5SolSohbetTest::Win> ZelkW5SolSohbetTest::Windows() const
{
    // Being constexpr, these can be used in the lambdas below that capture nothing.
    constexpr uint16_t depot = 5, masterExchange = 84, impart = 85, inherit = 86, warFlag = 87, unbind = 107;
    // The lambdas copy this reference, so the entries stay usable after the function has returned.
    const Ref<UI::ZelkGameUi> ui = client->ui;
    const auto stall = [] { return UI::ZelkW5StallUi::Instance; };
    // Makes the opener for a panel: opens(impart) returns a function that feeds the packet for
    // panel 85 when it is called. The number is copied into it, since the parameter is gone by
    // then.
    const auto opens = [this](uint16_t panel) { return [=, this] { Feed(FMI_STOC_OPEN_PLAYER_PANEL, panel, None, None); }; };

    // Nothing is opened while the list is built. The order in an entry is name, open, rectangle,
    // close and KeepsClear, and the first entry alone sets the last one. The character and quest
    // windows open and close by the same toggle, so they have to be closed when their turn comes.
    // Panels 85 and 86 share one instance, which is why their rectangle and their closing are
    // asked for by panel number.
    return {
        {"kutsal_sandik", [=] { ui->Ztl->Toggle(); }, &Forge, [=] { ui->Ztl->CloseWindow(); }, true},
        {"depo", [this] { Feed(FMI_STOC_OPEN_PLAYER_PANEL, depot, 1, None, Pack(0)); },
         [] { return UI::ZelkW5DepotUi::Instance->WindowRect; }, [=] { ui->Depot->CloseWindow(); }},
        {"tezgah_satici", [=] { stall()->ShowSell(false); }, [=] { return stall()->SellRect; },
         [=] { stall()->HideSell(false); }},
        {"tezgah_alici", [] { ZelkSystems::Instance->Stall()->BuyDialogOpened.Raise(1); }, [=] { return stall()->BuyRect; },
         [] { ZelkSystems::Instance->Stall()->BuyDialogClosed.Raise(0); }},
        {"tezgah_deposu", [] { ZelkSystems::Instance->Stall()->BakWindowRequested.Raise(); }, [=] { return stall()->BakRect; },
         [=] { stall()->PressBakX(); }},
        {"fal", [] { UI::ZelkW5AuguryUi::Instance->Show(); }, [] { return UI::ZelkW5AuguryUi::Instance->WindowRect; },
         [] { UI::ZelkW5AuguryUi::Instance->Hide(); }},
        {"yildiz_haritasi", [] { UI::ZelkW5StarChartUi::Instance->Show(); },
         [] { return UI::ZelkW5StarChartUi::Instance->WindowRect; }, [] { UI::ZelkW5StarChartUi::Instance->Hide(); }},
        {"npc_birlestirme", [this] { Feed(FMI_STOC_NPC_COMMONCOMPOUD_BEGINE, 0, None, None, Pack(135, -1, 134, 127, -1)); },
         [] { return UI::ZelkW5NpcCompoundUi::Instance->WindowRect(); }, [] { UI::ZelkW5NpcCompoundUi::Instance->HideView(); }},
        {"aktarim_85", opens(impart), [] { return UI::ZelkW5ImpartUi::Instance->WindowRect(impart); },
         [] { UI::ZelkW5ImpartUi::Instance->Hide(UI::ZelkW5ImpartUi::Instance->P(impart)); }},
        {"miras_86", opens(inherit), [] { return UI::ZelkW5ImpartUi::Instance->WindowRect(inherit); },
         [] { UI::ZelkW5ImpartUi::Instance->Hide(UI::ZelkW5ImpartUi::Instance->P(inherit)); }},
        {"usta_takasi", opens(masterExchange), [] { return UI::ZelkW5MasterExchangeUi::Instance->WindowRect(); },
         [] { UI::ZelkW5MasterExchangeUi::Instance->Hide(); }},
        {"bag_cozme", opens(unbind), [] { return UI::ZelkW5UnbindUi::Instance->WindowRect(); },
         [] { UI::ZelkW5UnbindUi::Instance->Hide(false); }},
        {"savas_yaziti", opens(warFlag), [] { return UI::ZelkW5WarFlagUi::Instance->WindowRect(); },
         [] { UI::ZelkW5WarFlagUi::Instance->Hide(); }},
        {"karakter", [=] { ui->Items->ToggleEquip(); }, [] { return UI::ZelkW5CharWin::Current()->Win->Rect(); },
         [=] { ui->Items->ToggleEquip(); }},
        {"gorev", [=] { ui->Quests->Toggle(); }, &RectOf<UI::ZelkW5QuestWin>, [=] { ui->Quests->Toggle(); }},
        {"dukkan", [] { Items::ZelkInventory::Instance->OpenRemoteShop(Items::ZelkItemDb::ShopRow(0)->Group); },
         &RectOf<UI::ZelkW5ShopWin>, [] { Items::ZelkInventory::Instance->CloseShop(); }},
        {"ticaret", [] { ZelkSystems::Instance->Trade()->TestOpen(777); }, &RectOf<UI::ZelkW5TradeWin>,
         [] { ZelkSystems::Instance->Trade()->TestClose(); }},
    };
}

// Takes the entry by value, so its functions stay available to the coroutine across the waits.
Routine ZelkW5SolSohbetTest::Measure(Win window)
{
    const std::string name = window.Name;
    window.Open();
    co_await Seconds(0.6f);
    // Asked for after opening and waiting, since some windows have no rectangle before.
    const Ref<Box> rect = window.Rect();
    if (!rect || !rect->MyNode().Active()) {
        Fail(name + ": pencere açık değil");
        window.Close();
        co_return;
    }
    CheckBesideChat(window, rect);
    Check(Judges::IsOnScreen(rect), Format("{0}: pencere ekranın içinde ({1} / {2}×{3})", name, Place(rect), width, height));
    // Missing glyphs are added up and reported but fail nothing, as they are not what is tested
    // here.
    const int32_t missing = Glyphs::Look().Missing;
    missingGlyphs += missing;
    Step(Format("{0}: eksik glif {1}", name, missing));
    co_await Shot(name);
    window.Close();
    // Both a reference that has become null and a node that is merely inactive count as closed,
    // because windows may be destroyed or just hidden.
    const auto isClosed = [=] { return !rect || !rect->MyNode().Active(); };
    co_await Await(isClosed, 5);    // a shop waits for the server's answer
    // The wait may run out, so the condition is asked again to decide the result.
    Check(isClosed(), name + ": pencere kapandı");
}

/// One that keeps clear does, and shrinks only as far as its text can be read. Any other lies over the chat box, not below it.
void ZelkW5SolSohbetTest::CheckBesideChat(const Win& window, const Ref<Box>& rect)
{
    // Brings the layout up to date first. The rectangles read below could otherwise be those from
    // before the last change.
    Engine::Ui::Canvas::UpdateAll();
    const Rect own = Judges::ScreenRect(rect), chat = Judges::ScreenRect(Chat()), common = Judges::Common(own, chat);
    const LeftPlace::Result place = LeftPlace::Last(rect);
    // A FitScale of 0 stands for a window that the placing has no result for. The table then shows
    // "?" and a scale of 1.
    const bool overlaps = !Judges::AreClear(own, chat), isPlaced = place.FitScale > 0;
    const float text = BodyPx(rect);
    // The columns have to keep the order of the heading that Steps prints above them.
    _table.push_back(Format("{0,-16} | {1} | {2} | {3} | {4} | {5:0.00} | {6:0.0}", window.Name,
                            !isPlaced           ? "?"
                            : place.HomeOverlap ? "EVET"
                                                : "hayır",
                            overlaps ? "EVET" : "hayır", place.PushedUp, place.PushLimited, isPlaced ? place.FitScale : 1, text));
    // Works both ways: a window that keeps clear must have been placed, and one that doesn't must
    // not have been.
    Check(isPlaced == window.KeepsClear, Format("{0}: sohbetten {1}", window.Name, window.KeepsClear ? "kaçınır" : "bağımsız"));
    // A window that was pushed to its limit and whose text is already below AtFloor is excused
    // from being clear. It then falls under the second branch, so where it overlaps it still has
    // to lie in front of the chat box.
    if (window.KeepsClear && !(place.PushLimited && text < AtFloor))
        Check(!overlaps,
              Format(
                  "{0}: pencere sohbet çubuğuyla kesişmiyor (pencere {1}, sohbet {2}; evde biner {3}, itildi {4}, sınırda {5}, "
                  "ölçek {6:0.00})",
                  window.Name, Place(rect), Place(Chat()), place.HomeOverlap, place.PushedUp, place.PushLimited, place.FitScale));
    else if (overlaps) {
        // The middle of the shared area is probed. If the window ends at x = 400 and the chat box
        // begins at 300, that is x = 350. What is hit there first has to belong to the window, and
        // hitting nothing fails too.
        const Engine::Vec2 point = common.Center();
        const Engine::Ref<Engine::Node> hit = Engine::Ui::EventSystem::Current()->TopHit(point).Node;
        const bool isWindow = hit && hit->IsBelow(rect->MyNode());
        Check(isWindow,
              Format("{0}: kesişen bölgede sohbet pencerenin arkasında — ({1:0}, {2:0}) noktasında en üstte «{3}»", window.Name,
                     point.X, point.Y, hit ? hit->Name + (isWindow ? " (pencere)" : " (pencere DEĞİL)") : "isabet yok"));
    }
    // The margin below 1 keeps rounding from counting as shrinking. At full size the text is not
    // judged here.
    if (isPlaced && place.FitScale < 0.999f)
        Check(text >= Readable, Format("{0}: küçültülünce gövde yazısı ≥ 10 px ({1:0.0} px)", window.Name, text));
}

}
