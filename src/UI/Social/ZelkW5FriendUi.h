/*
 * Holds the state of the social window and declares the methods that work on it, grouped by the
 * source file that defines them. Entries flow from the friends and team modules through Items into
 * Lines and on to the row views; a click comes back as a group and a gid, which together identify
 * an entry throughout. Build must have run before the window is used, since many methods reach for
 * the panels without a check. Whether the menu, the question, the search or a request is shown is
 * read from its panel and not from a flag.
 */
#pragma once

#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkTeam.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Form.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"

namespace Zelk::UI {

/// Friends, contacts, teams, the black list and enemies, in groups that fold. It is drawn in place of the legacy window, which
/// goes on opening and closing it. Its menu, its question and the panels for a search and a request stand beside the frame.
class ZelkW5FriendUi : public ZelkW5Feature<ZelkW5FriendUi> {
public:
    using FriendInfo = Protocol::Game::FriendInfo;

    // Measures of the layout. Those that differ on a phone are functions, so they are asked anew
    // at each use. On a desktop the foot is at 730 - 18 - 36 = 676 and the list gets 676 - 14 -
    // 156 = 506; on a phone the same sums give 516 and 336.
    struct M {
        static constexpr Vec2 Win{480, 730}, Lookup{420, 300}, Apply{480, 176};
        static constexpr float Pad = 18, Inner = Win.X - 2 * Pad, BtnH = 36, TabY = 62, RowX = 14;
        static float Height() { return ZelkW5Mobil::On() ? 570 : Win.Y; }    // as high as a phone's screen, or it would shrink
        static float FootY() { return Height() - Pad - BtnH; }
        static float ListY() { return ZelkW5Mobil::On() ? 166 : 156; }
        static float ListH() { return FootY() - 14 - ListY(); }
        static float GroupH() { return ZelkW5Mobil::On() ? 50 : 36; }
        static float RowH() { return ZelkW5Mobil::On() ? 50 : 32; }
        static float ReplyY() { return ListY() - 44; }
        static float ReplyRowH() { return ZelkW5Mobil::On() ? 49 : 30; }
        static float ReplyListW() { return ZelkW5Mobil::On() ? 360 : 260; }
        static constexpr float ReplyH = 34, ApplyAbove = 240;
        static constexpr float MenuW = 220, MenuPad = 8, MenuRowH = 34, BoxW = 440, BoxPad = 22, DimAlpha = 0.45f;
        static constexpr Color Offline{117 / 255.0f, 118 / 255.0f, 118 / 255.0f, 1};
    };
    static constexpr float RefH = 1080;

    // ---- The window and its list: ZelkW5FriendUi.cpp
    enum class Grp : int32_t { Friends, Contacts, Party, NearParties, Black, Enemy };
    // Indexed by Grp, like _headers, _expanded and the table in ListOf. A new group needs a place
    // in all of them.
    static constexpr std::array<uint32_t, 6> GroupText{10938, 10935, 10941, 4148, 10931, 92131};
    // Marks a group that has no friend list behind it; ListOf also returns it for a value outside
    // the enum.
    static constexpr uint8_t NoList = 255;
    // Tab 0 holds the groups before Black, another tab holds Black and Enemy. This rests on the
    // order of the enum.
    static bool InTab(Grp g, int32_t tab) { return (g < Grp::Black) == (tab == 0); }
    static uint8_t ListOf(Grp g);

    // An entry as collected from a module, before it is drawn. self can be true just for a member
    // of the party.
    struct Item {
        uint32_t gid = 0;    // of a team among those nearby
        std::string name;
        bool online = false, self = false;
    };
    // A drawn line, either a header with an arrow and gid 0 or an entry without an arrow. color is
    // the one used while the line is not selected, so UpdateMarks can bring it back.
    struct Line {
        bool header = false;
        Grp g = Grp::Friends;
        uint32_t gid = 0;
        std::string text;
        Color color;
        bool selected = false;
        Ref<Box> rect;
        Ref<Label> arrow;
    };

    static bool Ready(const ZelkGameUi& ui);
    // May be null. It is looked up at each call, so ask again rather than keep the pointer.
    static Social::ZelkFriends* F();
    static Social::ZelkTeam* Team();
    ZelkW5FriendUi();
    void Build() override;

    // Opening starts afresh with the first tab, its first group open and the list scrolled to the
    // top.
    void Show(bool on);
    void Close() { Show(false); }
    bool Open() const;
    bool PressEsc();
    void ClickTab(int32_t i);
    void ClickGroup(Grp g);
    void Select(Grp g, uint32_t gid);
    void OnRowClick(Grp g, uint32_t gid, const PointerEvent& e);
    // Not const, because collecting NearParties also refreshes _near.
    std::vector<Item> Items(Grp g);
    static Color RowColor(Grp g, const Item& item);
    std::string ListSig();
    void Redraw();
    void UpdateMarks();
    std::vector<Ref<Box>> HitPanels() const;

    // Names the entry and not its row, so the selection survives a redraw that moves it. A gid of
    // 0 means that nothing is selected.
    std::pair<Grp, uint32_t> Selected{Grp::Friends, 0};
    // Filled by Redraw in the order from top to bottom. PlaceMenu looks up the box of a row here.
    std::vector<Line> Lines;
    Ref<ZelkW5TabBar> Tabs;
    // Negative until the window or the search panel is first opened, then the unscaled time of its
    // last opening.
    double OpenedAt = -1, LookupOpenedAt = -1;
    Ref<Box> WindowRect() const;

    // For tests.
    static inline float TextStretch = 0;
    // Rebuilds leaves out the redraws that ended with new marks alone.
    int32_t Rebuilds = 0, ModuleCalls = 0;
    std::string LastCall;
    int32_t Tab() const { return _tab; }
    bool Expanded(Grp g) const { return _expanded.at(size_t(g)); }
    std::string TitleText() const;
    std::string TabCaption(int32_t i) const;
    bool TabSelected(int32_t i) const;
    std::string ListView() const;    // "#Arkadaşlarım+|Ayla|#Bağlantılarım-"
    Ref<Button> ButtonNamed(std::string_view name) const;
    static float MenuBarLeft();
    static Markup Tx(uint32_t id);

    // ---- The menu of a row, and the question: ZelkW5FriendUi.Menu.cpp
    using MenuRow = std::pair<uint32_t, std::function<void()>>;    // a text, and what it does
    std::vector<MenuRow> MenuOf(Grp g, uint32_t gid);
    bool OpenMenu(Grp g, uint32_t gid, std::optional<Vec2> screen = {});    // false: there is nothing to offer
    void HideMenu();
    void ClickMenuItem(int32_t i);
    bool MenuShown() const;
    bool PressEscMenu();
    const std::vector<std::string>& MenuItems() const { return _menuItems; }
    Ref<Box> MenuRect() const { return _menu; }

    void DoubleClick(Grp g, uint32_t gid);
    void Pm(Grp g, uint32_t gid);
    void Invite(Grp g, uint32_t gid);
    void Request(Grp g, uint32_t gid);
    void AskBlack(Grp g, uint32_t gid);
    static std::string NameOf(Grp g, uint32_t gid);
    static bool IsSelf(Grp g, uint32_t gid);
    static bool Blacklisted(Grp g, uint32_t gid);
    void Call(std::string what);

    // textId identifies the question and text is what the box shows; they are separate because the
    // question about a new leader has a name filled in. The action runs on ConfirmOk and is
    // dropped on any other way out.
    void Ask(uint32_t textId, const Markup& text, std::string kind, std::function<void()> action);
    void ConfirmOk();
    void ConfirmCancel() { HideConfirm(); }
    void HideConfirm();
    bool ConfirmShown() const;
    bool PressEscModal();
    std::string ConfirmText() const;
    const std::string& ConfirmKind() const { return _boxKind; }
    // 0 while no question is shown, although _boxId still holds the last one.
    uint32_t ConfirmTextId() const { return ConfirmShown() ? _boxId : 0; }
    Ref<Box> ConfirmRect() const { return _box; }
    Ref<Box> Catcher() const { return _modal; }

    // ---- Searching, and requests of others: ZelkW5FriendUi.Panels.cpp
    void ToggleLookup();
    void ShowLookup();
    void HideLookup();
    void ClickSearch();
    void ClickSend();
    void ClearResult();
    void OnLookupResult();
    bool LookupShown() const;
    bool PressEscLookup();
    Ref<Box> LookupRect() const { return _lookup; }
    Ref<InputField> LookupField() const { return _lkName; }
    std::string LookupView() const;

    // Does nothing while another request is on show, whereas ShowRequest replaces that one at
    // once.
    void OnRequest(const FriendInfo& request);
    void ShowRequest(const FriendInfo& request);
    void AnswerRequest(bool accept, bool mutual);
    bool RequestShown() const;
    std::string RequestText() const;
    Ref<Box> RequestRect() const { return _apply; }

    // ---- The automatic reply: ZelkW5FriendUi.Reply.cpp
    static std::vector<uint32_t> ReplyIds();
    void ClickAutoReply(bool on);
    void ShowReplyList(bool on);
    void PickReply(int32_t i);
    void ScrollReply();
    // Can be const because it writes to the chat and not to this window. Without a chat it does
    // nothing.
    void SyncAutoReply() const;
    bool AutoReplyOn() const { return _arOnLocal; }
    int32_t AutoReplySel() const { return _arSelLocal; }
    bool ReplyListShown() const { return _arPopDown; }
    float ReplyScroll() const { return _arOffset; }
    const std::vector<std::string>& ReplyChoices() const { return _arRows; }
    std::string ReplyInfoText() const;
    std::string ReplyLabel() const;

    void Update() override;
    void LateUpdate() override;

private:
    struct TextLook {
        float size = 16;
        Color color = ZelkW5Skin::Text;
        bool bold = false;
        Align align = Align::MidlineLeft;
    };
    struct ButtonLook {
        ZelkW5Skin::Kademe tier = ZelkW5Skin::Kademe::Ikincil;
        float minWidth = 120;
    };
    struct HeaderView {
        Ref<Box> Rect;
        Ref<Label> Arrow, Caption;
    };
    // A reusable view. Plate and Bar mark the selected row, Zebra tints every second row of a
    // group once the skin is on.
    struct RowView {
        Ref<Box> Rect;
        Ref<Image> Zebra, Plate, Bar;
        Ref<Label> Name;
        size_t Line = 0;    // that it shows
    };
    using Groups = std::vector<std::pair<Grp, std::vector<Item>>>;    // of the tab; folded ones are empty

    // How it is put together: ZelkW5FriendUi.Layout.cpp
    void BuildWindow();
    void BuildList();
    void BuildAutoReply();
    void BuildReplyList(float x);
    void BuildLookup();
    void BuildApply();
    void BuildMenu();
    void BuildConfirm();
    HeaderView MakeHeader(Grp g);
    void AddRowView();
    void AddMenuRow(const MenuRow& row);
    // Hides the free function of the same name, so the call has to be qualified to reach it.
    void WhenDressed(std::function<void()> step) { UI::WhenDressed(*this, std::move(step)); }
    void Arrange(const std::function<void()>& step);    // now, and again in the skin
    Ref<Image> Picture(const Ref<Box>& box, const Color& plain, const char* sprite, const Color& tint = {});
    void Frame(const Ref<Box>& panel, const char* sprite = "pencere");
    Ref<Image> Hover(const Ref<Box>& row, float alpha = 0.3f, float plainAlpha = 0.06f);
    Ref<Label> Txt(const Ref<Box>& box, std::string_view text, const TextLook& look);
    Ref<Box> Btn(const Ref<Box>& parent, std::string_view name, const std::string& text, std::function<void()> click,
                 const ButtonLook& look);
    void CloseX(const Ref<Box>& parent, std::string_view name, std::function<void()> click);
    Ref<InputField> Field(const Ref<Box>& box, int limit);
    static void CentreInRow(std::initializer_list<Ref<Box>> buttons, float width, float y, float gap);

    void Skin();
    void SetEscapeLayers();
    Groups ShownGroups();
    std::string Signature(const Groups& groups) const;
    MenuRow Removal(uint32_t labelId, uint32_t questionId, const char* kind, Grp g, uint32_t gid);
    std::vector<MenuRow> PartyMenu(uint32_t gid);
    std::vector<MenuRow> NearMenu(uint32_t teamId);
    void PlaceMenu(Grp g, uint32_t gid, std::optional<Vec2> screen);
    void ShowNextRequest();

    ZelkW5Follower<Social::ZelkFriends> _friends;
    ZelkW5Follower<Social::ZelkTeam> _team;
    Ref<ZelkW5Window> _win;
    Ref<Box> _content, _list;
    Ref<Engine::Ui::ScrollView> _scroll;
    std::array<HeaderView, 6> _headers;
    std::vector<RowView> _rows;    // kept; those behind the last line are hidden
    size_t _rowsShown = 0;
    // The teams as last collected, which happens only while their group is unfolded. The menu of a
    // near team is built from this copy.
    std::vector<Social::ZelkTeam::NearTeam> _near;
    // A real signature starts with the tab number, so an empty one matches nothing and forces a
    // rebuild.
    std::string _listSig;
    std::array<bool, 6> _expanded{};
    int32_t _tab = 0;
    bool _dirty = true;
    bool _wasTyping = false;    // when the last frame ended: Escape then only leaves the field

    Ref<Box> _menuCatcher, _menu, _modal, _box, _boxOkBtn, _boxCancelBtn;
    std::vector<std::string> _menuItems;
    Ref<Label> _boxText;
    std::function<void()> _boxOk;
    std::string _boxKind;
    uint32_t _boxId = 0;

    Ref<Box> _lookup, _apply;
    Ref<InputField> _lkName;
    Ref<Image> _lkIcon;
    Ref<Label> _lkNameLbl, _lkPro, _lkLevel, _applyText;
    // Set while a request is on show and empty otherwise, which is how OnRequest knows whether the
    // panel is free.
    std::optional<FriendInfo> _req;

    // Kept here because the chat may not exist yet. _arScroll follows the switch, so the text
    // moves only while the reply is on.
    bool _arOnLocal = false, _arPopDown = false, _arScroll = false;
    // An index into _arRows; -1 until a reply is picked.
    int32_t _arSelLocal = -1;
    // How far the text is shifted to the left; picking another reply sets it back to 0.
    float _arOffset = 0;
    ZelkW5Form::Switch _arSwitch;
    Ref<Label> _arLabel, _arInfo;
    Ref<Image> _arPop;
    Ref<Box> _arChevron, _arInfoClip, _arList;
    std::vector<std::string> _arRows;
};

}
