/*
 * Talks to the server about the prize wheel and keeps what the window shows. Opening the panel
 * asks for the showcase, whose answer fills Showcase and asks for the table of thanks. Draw or
 * Draw17 then asks for prizes; OnHit or OnHit17 stores them and raises HitArrived, and Take or
 * Take17 collects them. The answer to that may carry a token, which ThanksAsked passes on for
 * SendThanks. The checks are static and send nothing, so the caller has to run them before it
 * draws.
 */
#include "Features/Items/ZelkLottery.h"

#include "Base/Bytes.h"
#include "Base/Random.h"
#include "Base/Text.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Items {

using Base::Format;
using Base::Utf16Length;
using Protocol::Game::ItemWholeInfo;
using namespace Protocol::Game::FmiCmd;

ZelkLottery::ZelkLottery(Systems::ZelkLink& link)
    : ZelkModule(link), Rand16([dice = Base::Random()]() mutable { return dice.Range(0, RingSlots); })
{}

int32_t ZelkLottery::NeedMoney() { return Game::ZelkFormulaCfg::Get("LetteryNeedMomey"_key, 100); }
int32_t ZelkLottery::CardId() { return Game::ZelkFormulaCfg::Get("LetteryCardID"_key, 440547); }

// A full bag is reported before missing points. With a card the points don't matter: 50 points
// against a price of 100 pass with one and give NoPointsText without.
uint32_t ZelkLottery::DrawCheck(int32_t freeBagCells, bool hasCard, int64_t points, int32_t needMoney)
{
    return freeBagCells == 0 ? BagFullText : !hasCard && points < needMoney ? NoPointsText : 0;
}

uint32_t ZelkLottery::Draw17Check(int32_t freeBagCells, int64_t points, int32_t needMoney)
{
    // Needs a free cell for each of the 17 prizes. The price is multiplied in 64 bits so that it
    // can't overflow; at 100 a draw it is 1500.
    return freeBagCells < Draws ? BagFull17Text : points < int64_t(Draws17Price) * needMoney ? NoPointsText : 0;
}

uint32_t ZelkLottery::ThanksCheck(std::string_view text, const std::function<bool(std::string_view)>& isDirty)
{
    // Without an isDirty function that test is skipped. Length counts UTF-16 units, so 20 pass and
    // 21 don't, and a character outside the basic plane counts as two.
    return isDirty && isDirty(text) ? DirtyText : Utf16Length(text) > ThanksMax ? TooLongText : 0;
}

std::string ZelkLottery::ThanksData(std::string_view text) { return Protocol::Game::FeatureWire::TerminatedText(text); }

std::pair<std::string, std::string> ZelkLottery::SplitThanks(std::string_view bytes, int32_t namesLen)
{
    // Going through c_str() drops everything from the first terminator on.
    const std::string all = Base::FromUtf16Bytes(bytes).c_str();
    // namesLen counts UTF-16 units while substr counts bytes: the four letters of "Işık" take six
    // bytes in UTF-8. A negative length counts as zero and leaves the names empty.
    const size_t names = Base::Utf16ToByte(all, size_t(std::max(namesLen, 0)));
    return {all.substr(0, names), all.substr(names)};
}

void ZelkLottery::Ask(uint16_t code, std::string_view note)
{
    Link.Raw(FMI_CTOS_ER_OPET_NEW_SURBOX, code, None, None, {}, Format("4804 {{{0}}} {1}", code, note));
}

void ZelkLottery::ForgetHit()
{
    Hit.reset();
    GotHit = false;
}

void ZelkLottery::ForgetAll()
{
    ForgetHit();
    Hits17.clear();
    Showcase.clear();
    HasShowcase = WindowOpen = false;
}

void ZelkLottery::Draw()
{
    // Drops the last prize before asking, so that it can't be taken for the answer to this draw.
    ForgetHit();
    Ask(SubDraw, "tek çekiliş");
}

void ZelkLottery::Draw17()
{
    ForgetHit();
    Hits17.clear();
    Ask(SubDraw17, "17'li çekiliş");
}

void ZelkLottery::Take()
{
    Ask(SubTake, "tek ödülü al");
    ForgetHit();
}

void ZelkLottery::Take17()
{
    Ask(SubTake17, "17 ödülü al");
    ForgetHit();
    Hits17.clear();
}

void ZelkLottery::SendThanks(uint16_t hi, uint16_t lo, std::string_view text)
{
    Link.Raw(FMI_CTOS_ER_OPET_NEW_SURBOX, SubThanks, hi, lo, ThanksData(text),
             Format("4804 {{10}} teşekkür sözü ({0} karakter)", Utf16Length(text)));
}

void ZelkLottery::Close()
{
    // The prizes have to be asked for before ForgetAll, which empties the fields tested here.
    if (!Hits17.empty())
        Ask(SubTake17, "kapanış: 17 ödül");
    if (Hit || Hits17.size() == Draws)
        Ask(SubTake, "kapanış: tek ödül");
    ForgetAll();
    Ask(SubClose, "kapat");
}

void ZelkLottery::OnLeftWorld()
{
    // Read before ForgetAll resets it. Closed is raised last, so listeners find the state already
    // cleared, and nothing is sent from here.
    const bool wasOpen = WindowOpen;
    ForgetAll();
    Awarders.clear();
    Records.clear();
    if (wasOpen)
        Closed.Raise();
}

void ZelkLottery::OnEvent(const Net::NetEvent& e)
{
    if (const auto* open = Is(e, FMI_STOC_OPEN_PLAYER_PANEL); open && open->Para1 == Panel) {
        // A showcase that is still held is not asked for again; ForgetAll drops the flag, so
        // opening after Close asks anew.
        if (HasShowcase)
            return Ev("13523 {103} (vitrin var, istek yok)");
        ShowRequests++;
        Ask(SubShow, "vitrin iste (13523 {103})");
    } else if (const auto* answer = Is(e, FMI_STOC_OPERATE_NEW_SURBOX))
        switch (answer->Para1) {
        case RetShow: return OnShowcase(*answer);
        case RetHit: return OnHit(*answer);
        case RetTaken:
        case RetTaken17: return OnTaken(*answer);
        case RetHit17: return OnHit17(*answer);
        case RetThanksTable: return OnThanksTable(*answer);
        }
}

void ZelkLottery::OnShowcase(const Message& m)
{
    // Clears first, because ForgetAll also resets the two flags set below.
    ForgetAll();
    Showcase = ReadItemRecords(m.Data, m.Para2);
    HasShowcase = WindowOpen = true;
    // Folds whatever Rand16 returns into 0 to 15: 16 becomes 0, and -1, taken as unsigned, becomes
    // 15.
    RingTarget = int32_t(uint32_t(Rand16()) % RingSlots);
    Ev(Format("13286 {{0}} vitrin {0}/{1}", Showcase.size(), m.Para2), Showcase.size() != m.Para2);
    Ask(SubThanksTable, "teşekkür tablosu iste");
    Shown.Raise();
}

void ZelkLottery::OnHit(const Message& m)
{
    int32_t consumed = 0;
    Hit = ItemWholeInfo::TryRead(m.Data, consumed);
    GotHit = Hit.has_value();
    Ev("13286 {1} tek ödül " + (Hit ? std::to_string(Hit->ExcelId) : "okunamadı"), !GotHit);
    // Raised for an unreadable prize too, so listeners have to look at GotHit before they use Hit.
    HitArrived.Raise();
}

void ZelkLottery::OnHit17(const Message& m)
{
    Hits17.clear();
    // Reads no further than the data goes: a count of 17 with 40 bytes gives 10 kinds, and GotHit
    // is then false.
    for (size_t i = 0; i < std::min<size_t>(m.Para2, m.Data.size() / sizeof(uint32_t)); i++)
        Hits17.push_back(Base::Load<uint32_t>(m.Data, i * sizeof(uint32_t)));
    RingTarget = 0;
    GotHit = Hits17.size() == Draws;
    Ev(Format("13286 {{4}} 17'li ödüller {0}/{1}", Hits17.size(), m.Para2), !GotHit);
    HitArrived.Raise();
}

void ZelkLottery::OnTaken(const Message& m)
{
    Ev(Format("13286 {{{0}}} alındı (belirteç {1:X4}{2:X4})", m.Para1, m.Para2, m.Para3));
    // A token of two zeros means that there are no thanks to write. Otherwise its halves go out in
    // the order in which SendThanks takes them.
    if (m.Para2 != 0 || m.Para3 != 0)
        ThanksAsked.Raise(m.Para1 == RetTaken17, m.Para2, m.Para3);
}

void ZelkLottery::OnThanksTable(const Message& m)
{
    // Para2 is the length of the names, which come first in the text; the rest is what the winners
    // wrote.
    std::tie(Awarders, Records) = SplitThanks(m.Data, m.Para2);
    Ev(Format("13286 {{7}} teşekkür tablosu ({0} + {1} karakter)", Utf16Length(Awarders), Utf16Length(Records)));
    ThanksTableChanged.Raise();
}

}
