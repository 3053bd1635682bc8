/*
 * Shows the guild window's pop-up menus and its fund log. The button menus share one panel:
 * OpenMenu empties, titles and places it, then ShowMenu fills it as one column or
 * ToggleAppointMenu as two, and _menuKind records which sort it holds. The menu of a member is a
 * separate box, built on first use, placed at a screen point and closed again by MemberMenuTick.
 * The log is opened by OpenMoneyLog, which stores the limits that RedrawMoneyLog later reads and
 * asks the guild for the rows.
 */
#include "UI/Social/ZelkW5GuildUi.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Social/Comrades.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace ZelkW5GuildTexts;
using ZelkW5Ui::TL;

namespace {

constexpr float MenuPad = 12;

float FirstEntry() { return ZelkW5Mobil::On() ? 66 : 52; }
float EntryStep() { return ZelkW5Mobil::On() ? 60 : 41; }

}

// ---- the panel over the card

bool ZelkW5GuildUi::AppointMenuShown() const { return _menu && _menu->MyNode().Active(); }
float ZelkW5GuildUi::MenuHeight() const { return _menu ? _menu->Height() : 0; }
void ZelkW5GuildUi::CloseMenu() { _menu->SetActive(false); }

std::vector<std::string> ZelkW5GuildUi::AppointMenuItems() const
{
    std::vector<std::string> names;
    for (const Ref<Box>& item : _menuItems)
        names.push_back(item->MyNode().Name);
    return names;
}

// Leaves the panel empty, visible and in front of its siblings; the caller adds the entries.
void ZelkW5GuildUi::OpenMenu(MenuKind kind, std::string_view title, float y, float height)
{
    // The list must be empty before new entries come in, because ShowMenu derives each entry's
    // position from its size.
    for (const Ref<Box>& item : std::exchange(_menuItems, {}))
        item->MyNode().Dismiss();
    _menuKind = kind;
    _menuTitle->SetText(title);
    ZelkW5Ui::PlaceTL(_menu, 24, y, CardW, height);
    _menu->SetActive(true);
    _menu->MyNode().SetLastSibling();
}

void ZelkW5GuildUi::ShowMenu(std::string_view title, std::vector<MenuEntry> entries)
{
    // With two entries off mobile the height is 41 * 2 + 52 + 8 = 142, so the panel's top lies at
    // 510 - 142 = 368.
    constexpr float bottom = 510;    // it grows upwards from there
    const float height = EntryStep() * float(entries.size()) + FirstEntry() + 8;
    OpenMenu(MenuKind::Simple, title, bottom - height, height);
    for (const MenuEntry& entry : entries) {
        const float y = FirstEntry() + EntryStep() * float(_menuItems.size());
        _menuItems.push_back(TL(std::string("Menu_") + entry.Name, _menu, MenuPad, y, CardW - 2 * MenuPad, EntryStep() - 6));
        GhostText(_menuItems.back(), LT(entry.Text), [this, run = entry.Run] {
            // Closing comes first, so that an entry which opens another menu in the same panel
            // doesn't have it hidden again.
            CloseMenu();
            run();
        });
    }
}

void ZelkW5GuildUi::ToggleAppointMenu()
{
    // This is true for whatever menu the panel shows, so the click also closes a simple one.
    if (AppointMenuShown())
        return CloseMenu();
    if (!G() || Selected == 0)
        return;
    OpenMenu(MenuKind::Appoint, SelectedMember() ? SelectedMember()->Name : "", 78, 476);
    const float width = (CardW - 3 * MenuPad) / 2;
    // Each column keeps its own next y, so they fill independently of each other: hall member
    // appointments go right, the others left.
    float left = FirstEntry(), right = FirstEntry();
    for (const Appointment& appointment : AppointMenu(G()->RankLevel())) {
        const bool joinsHall = appointment.Op == OpAddHallMember;
        float& y = joinsHall ? right : left;
        _menuItems.push_back(TL(Base::Format("Atama_{0}_{1}", appointment.Op, appointment.Hall), _menu,
                                joinsHall ? width + 2 * MenuPad : MenuPad, y, width, EntryStep() - 6));
        GhostText(_menuItems.back(), LT(appointment.Label), [this, appointment] { ClickAppoint(appointment); });
        y += EntryStep();
    }
}

void ZelkW5GuildUi::ClickFundMenu()
{
    ShowMenu(Cap("W5.GUILD.FUND"), {{MenuDonate, "Bagis", Call(&ZelkW5GuildUi::ClickDonate)},
                                    {MenuMoneyLog, "BagisKaydi", Call(&ZelkW5GuildUi::OpenMoneyLog)}});
}

void ZelkW5GuildUi::ClickPointMenu()
{
    // The check runs on the own rank before the menu opens; without a pass there is no menu.
    if (OwnGuild() && Show(PointManageCheck(G()->RankLevel())))
        ShowMenu(LT(PointAllTitle), {{MenuAllAdd, "HepsineEkle", [this] { PointAll(0); }},
                                     {MenuAllSub, "HepsindenDus", [this] { PointAll(1); }},
                                     {MenuAllClear, "HepsiniSifirla", Call(&ZelkW5GuildUi::PointClear)}});
}

void ZelkW5GuildUi::ClickPointOneMenu()
{
    // The entries hold a copy of the member, so they still act on the one named in the title if
    // the selection or the roster changes meanwhile.
    if (const Member* selected = SelectedMember())
        ShowMenu(selected->Name, {{MenuPointAdd, "KatkiArttir", [this, member = *selected] { PointOne(member, 0); }},
                                  {MenuPointSub, "KatkiAzalt", [this, member = *selected] { PointOne(member, 1); }}});
}

void ZelkW5GuildUi::ClickActivity()
{
    if (!OwnGuild())
        return;
    // The title tells this menu from others in the shared panel: a second click closes it, while a
    // click over another menu replaces that one. Ranks other than the leader's skip the menu and
    // get the info at once.
    const std::string title = Cap("W5.GUILD.ACTIVITY");
    if (G()->RankLevel() != RankLeader)
        ShowActivityInfo();
    else if (AppointMenuShown() && _menuTitle->Text() == title)
        CloseMenu();
    else
        ShowMenu(title, {{ReputationMenuText, "PvpGiris", Call(&ZelkW5GuildUi::ClickReputationEnter)},
                         {ActivityMenuText, "VeldranEtkinlikleri", Call(&ZelkW5GuildUi::ShowActivityInfo)}});
}

// ---- the menu of a member

bool ZelkW5GuildUi::MemberMenuShown() const { return _ctx && _ctx->MyNode().ActiveSelf(); }

void ZelkW5GuildUi::CloseMemberMenu()
{
    if (_ctx)
        _ctx->SetActive(false);
}

void ZelkW5GuildUi::MemberMenu(uint32_t roleId, Vec2 screen)
{
    if (!G() || !G()->Member(roleId))
        return;
    if (!_ctx)
        BuildMemberMenu();
    _ctxMember = roleId;
    // MemberMenuTick ignores this frame, or the opening press could close the menu straight away.
    _ctxOpenedIn = Engine::Time::Frame();
    _ctx->SetActive(true);
    _ctx->MyNode().SetLastSibling();

    constexpr float leastWidth = 90, textPad = 16, margin = 10;
    // The box is as wide as its widest label plus padding, but at least 90: labels of 60 and 110
    // give 126.
    float width = leastWidth;
    MemberMenuLabels.clear();
    for (const Ref<Label>& label : _ctxLabels) {
        MemberMenuLabels.push_back(label->Text());
        width = std::max(width, label->PreferredWidth() + textPad);
    }
    _ctx->SetWidth(width);
    // The size after growing is the one that has to fit on the canvas below.
    const Vec2 size = ZelkW5Mobil::GrowMenu(_ctx);
    if (const auto point = Scaled->FromScreen(screen, Scaled->CanvasCamera())) {
        const Engine::Rect& area = Scaled->Area();
        // Keeps the menu 10 clear of the right and bottom edges. X is measured from the left, Y
        // from the top and negative downwards: on an area 720 high, a menu 100 high pressed 50
        // above the bottom gets max(50, 110) - 720 = -610, so it ends at -710.
        _ctx->SetPosition({std::min(point->X - area.X, area.Width - margin - size.X),
                           std::max(point->Y - area.Y, size.Y + margin) - area.Height});
    }
}

void ZelkW5GuildUi::MemberMenuTick()
{
    namespace Input = Engine::Input;
    if (!MemberMenuShown() || _ctxOpenedIn == Engine::Time::Frame())    // the press that opened it lies on its very edge
        return;
    const bool pressed = Input::MouseDown(0) || Input::MouseDown(1);
    // Hiding the window closes the menu too, with or without a press.
    if (!Shown() || (pressed && !_ctx->ContainsScreen(Input::Mouse(), _ctx->CanvasCamera())))
        CloseMemberMenu();
}

void ZelkW5GuildUi::MemberAction(uint32_t roleId, bool chat)
{
    const Member* member = G() ? G()->Member(roleId) : nullptr;
    if (!member)
        return;
    if (!member->Online)
        return ZelkNotice::Tell(ZelkNotice::Kind::Warning, "lonca", MemberOfflineText, "I.LONCA.UYE_MENU");
    // A copy, since the name is still needed after the calls below.
    const std::string name = member->Name;
    if (chat)
        Comrades::Whisper(Ui, roleId, name, Root, [self = Ref(this)] { return self && self->Shown(); });
    else
        Comrades::Befriend(roleId, name);
    MemberActions.push_back((chat ? "sohbet:" : "arkadas:") + name);
}

// ---- the fund's log

bool ZelkW5GuildUi::MoneyLogShown() const { return _logHost && _logHost->MyNode().ActiveSelf(); }
std::string ZelkW5GuildUi::MoneyLogText() const { return ZelkW5Pieces::TextOf(_logText); }

void ZelkW5GuildUi::OpenMoneyLog()
{
    if (!OwnGuild())
        return;
    _logHost->SetActive(true);
    _logHost->MyNode().SetLastSibling();
    _logCharge = MoneyCharge();
    // RedrawMoneyLog casts this to size_t, where a negative number would turn into a huge one.
    _logMax = std::max(0, MoneyLogMax());
    _logDirty = true;
    G()->QueryMoneyLog(false);
}

void ZelkW5GuildUi::RedrawMoneyLog(const ZelkGuild& guild)
{
    constexpr float textWidth = 680, pad = 20;
    const std::span<const MoneyLogRow> rows = guild.MoneyLog;
    Markup text;
    // Takes the rows at the end of the log: of 50 rows with a limit of 30, the first 20 are left
    // out. A row that yields no line still counts towards the limit.
    for (const MoneyLogRow& row : rows.last(std::min(rows.size(), size_t(_logMax))))
        if (const auto line = MoneyLogLine(row, _logCharge, &PT))
            text += (text.Empty() ? Markup() : Markup("\n")) + Game::ZelkTexts::Format(*line);
    // Unchanged text needs no new layout or height.
    if (text.Source() == _logText->Text())
        return;
    _logText->SetText(text);
    _logContent->SetHeight(_logText->PreferredHeight(textWidth) + pad);
}

}
