/*
 * Shows the members of another team in a small window of six rows, filled whenever that team's
 * info arrives. Build makes the window and its labels once and then starts the follower, which
 * subscribes OnInfo to the team's OtherTeamInfo. OnInfo writes the rows, remembers whom the join
 * button asks, and opens the window beside the friends window if it was closed. The labels
 * themselves hold the shown state: TeamName and Row read their texts back instead of keeping a
 * copy.
 */
#include "UI/Social/ZelkW5TeamInfoUi.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Social/ZelkTeamUi.h"
#include "UI/Social/ZelkW5FriendUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Layout.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"

namespace Zelk::UI {

using namespace ZelkW5Layout;

namespace {

constexpr const char* Dialog = "NUI_QQ_TEAMINFO";
constexpr const char* CellNames[] = {"NAME", "LEVEL", "PRO"};

const UiPart teamInfoPart = OnOwnRoot<ZelkW5TeamInfoUi>("W5PartiBilgisi");

}

ZelkW5TeamInfoUi::ZelkW5TeamInfoUi()
    : _t(&ZelkTeamUi::Team, [this](Social::ZelkTeam& team) {
          return team.OtherTeamInfo.Subscribe([this](const Social::TeamInfo& info) { OnInfo(info); });
      })
{}

float ZelkW5TeamInfoUi::HeadY() { return Kit::HeaderH() + 6; }
// The first five rows step down by 24 below the headings, the fifth at HeadY() + 120. The last one
// goes under the buttons, which start at HeadY() + 150.
float ZelkW5TeamInfoUi::RowY(int32_t i) { return i < Rows - 1 ? HeadY() + RowStep * float(i + 1) : BtnY() + Kit::BtnH + 8; }
bool ZelkW5TeamInfoUi::ArtLoaded() { return ZelkLayouts::Exists(Dialog); }
bool ZelkW5TeamInfoUi::Ready(const ZelkGameUi&) { return ZelkTeamUi::Team() && ArtLoaded(); }

int32_t ZelkW5TeamInfoUi::ProfessionTextId(int32_t profession)
{
    constexpr int32_t texts[] = {7844, 7843, 7846, -1, 7845, 2305, -1, -1, 7844, 7843, 7846, -1, 7845, -1, 19849};
    // The cast turns a negative profession into a huge number, so one comparison covers both ends
    // of the table. Profession 4 gives 7845; 3, 15 and -2 give -1.
    return uint32_t(profession) < std::size(texts) ? texts[profession] : -1;
}

void ZelkW5TeamInfoUi::Build()
{
    _win = Kit::Window(Scaled, Dialog, {W, H()}, Middle, Middle);
    const Ref<Box> window = WindowRect();
    ZelkW5WindowDragAny::Within(window);
    window->MyNode().FindChild("W5Plaka")->Name = "FRAME_BAK";
    Kit::Header(_win, T("W5.TEAMINFO.TITLE"), "BN_CLOSE")->Clicked.Add([this] { Hide(); });

    constexpr const char* headings[] = {"Baslik_Isim", "Baslik_Seviye", "Baslik_Sinif"};
    constexpr const char* keys[] = {"W5.TEAMINFO.NAME", "W5.TEAMINFO.LEVEL", "W5.TEAMINFO.CLASS"};
    for (size_t k = 0; k < std::size(CellNames); k++) {
        // The ends are fixed per column: names run from 33 to 125, levels from 129 to 178,
        // professions from 182 to 248.
        const float left = std::array{ColName, ColLevel, ColPro}[k], end = std::array{125.0f, ColLevel + 49, ColPro + 66}[k];
        Kit::Label(window, headings[k], left, HeadY(), end - left, RowH, Align::MidlineLeft, /*gold*/ true)
            ->SetText(Up(Base::Trim(T(keys[k]), ": ")));
        for (int32_t i = 0; i < Rows; i++) {
            // The name in the last row starts at 48 instead of 33 and keeps the same end, so it is
            // 77 wide instead of 92.
            const float x = k == 0 && i == Rows - 1 ? Name5X : left;
            Kit::Label(window, CellNames[k] + std::to_string(i), x, RowY(i), end - x, RowH);
        }
    }
    Kit::Drawing(window, "PIC_DUIZHANG", Kit::VavozoSprite(Dialog, "PIC_DUIZHANG"), Kit::Pad, RowY(0), RowH);
    // Never seen: this disabled label only stores the team's name for TeamName().
    Kit::Label(window, "LABLE_TEAMNAME", 0, 0, 10, 10)->SetEnabled(false);
    Kit::ButtonRow(window, BtnY(),
                   {{"bn_ADDTEAM", T("W5.TEAMINFO.JOIN"), [this] { Join(); }, Kit::Primary},
                    {"BN_CLOSE2", T("W5.TEAMINFO.CLOSE"), [this] { Hide(); }}});
    Hide();

    CloseOnEscape([this] { return Open(); }, [this] { Hide(); });
    ZelkW5Esc::Find(this, ZelkW5Esc::Window)->at = [this] { return OpenedAt; };
    // Must come after the labels are made, because OnInfo writes to them through _win.
    _t.Now();
    WhenDressed(*this, [this] {
        ZelkW5KitDress::Root(Scaled, 1, [](const ZelkW5Button& button) {
            return button.MyNode().Name == "bn_ADDTEAM" ? ZelkW5Skin::Kademe::Birincil : ZelkW5Skin::Kademe::Ikincil;
        });
    });
    Base::Log::Info("[W5-PARTIBILGI] kuruldu");
}

void ZelkW5TeamInfoUi::OnInfo(const Social::TeamInfo& info)
{
    _win->Text("LABLE_TEAMNAME")->SetText(info.Header.Name);
    // The copy has to live to the end of the method, since the member pointers below point into
    // it. A missing list counts as an empty one.
    const auto members = info.Members.value_or(std::vector<Social::TeamMemberRecord>());
    // The join button asks the first member of the list.
    JoinGid = members.empty() ? 0 : members.front().GlobalId;
    for (int32_t i = 0; i < Rows; i++) {
        const Social::TeamMemberRecord* const member = size_t(i) < members.size() ? &members[size_t(i)] : nullptr;
        const int32_t profession = member ? ProfessionTextId(member->Profession) : -1;
        const auto [name, level, job] = Cells(i);
        name->SetText(member ? member->Name : "");
        level->SetText(member ? std::to_string(member->Level) : "");
        job->SetText(profession < 0 ? "" : ZelkNoticeOut::T(uint32_t(profession)));
    }

    // Info that arrives while the window is open only changes the texts; its place and OpenedAt
    // stay as they were.
    if (!Open()) {
        Place();
        WindowRect()->SetActive(true);
        OpenedAt = Engine::Time::Unscaled();
    }
    ZelkW5Front::ToTop(&_win->MyNode());
}

/// Beside the friends window, from which it was asked for.
void ZelkW5TeamInfoUi::Place()
{
    const Ref<Box> friends = ZelkW5FriendUi::Instance ? ZelkW5FriendUi::Instance->WindowRect() : Ref<Box>();
    if (!friends)
        return WindowRect()->SetPosition({});
    const auto corners = friends->WorldCorners();
    const Vec3 low = Scaled->MyNode().ToLocal(corners[0]), high = Scaled->MyNode().ToLocal(corners[2]);
    const Vec2 size = Vec2{W, H()} * ZelkW5ScaleCap::CapOf(WindowRect());    // as it will be on a phone
    // Right of the friends window if it fits there, else left. With a canvas 1920 wide, friends
    // from 200 to 800 and a width of 258, 1058 exceeds 960, so the left edge becomes -58. The
    // position set below is the window's centre, its top a quarter of the friends window's height
    // below that window's top.
    const float left = high.X + size.X > Scaled->Width() / 2 ? low.X - size.X : high.X;
    WindowRect()->SetPosition({left + size.X / 2, high.Y - (high.Y - low.Y) / 4 - size.Y / 2});
}

void ZelkW5TeamInfoUi::Join()
{
    constexpr uint32_t anyObject = 0xFFFFFFFF;
    if (ZelkTeamUi::Team())
        ZelkNotice::Tell("takim", ZelkTeamUi::Team()->Invite(anyObject, JoinGid));
}

void ZelkW5TeamInfoUi::Click(std::string_view name)
{
    if (name == "join")
        Join();
    else if (name == "close")
        Hide();
}

void ZelkW5TeamInfoUi::Hide() { _win->MyNode().SetActive(false); }
// Checks _win first, so it can be asked before Build has run.
bool ZelkW5TeamInfoUi::Open() const { return _win && _win->MyNode().ActiveSelf(); }
Ref<Box> ZelkW5TeamInfoUi::WindowRect() const { return &_win->Rect(); }
std::string ZelkW5TeamInfoUi::TeamName() const { return _win->Text("LABLE_TEAMNAME")->Text(); }

std::array<Ref<Label>, 3> ZelkW5TeamInfoUi::Cells(int32_t row) const
{
    const std::string number = std::to_string(row);
    return {_win->Text(CellNames[0] + number), _win->Text(CellNames[1] + number), _win->Text(CellNames[2] + number)};
}

std::string ZelkW5TeamInfoUi::Row(int32_t i) const
{
    std::vector<std::string> texts;
    for (const Ref<Label>& cell : Cells(i))
        texts.push_back(cell ? cell->Text() : "");
    return Base::Join(texts, "|");
}

}
