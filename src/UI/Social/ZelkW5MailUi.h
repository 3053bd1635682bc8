/*
 * Declares the mail window, the measures it is laid out with, and the state its parts share. The
 * public methods are what clicks, Escape and the legacy window lead to, while a block of readers
 * and counters lets tests see what is on the screen. Letters are held by id and looked up in the
 * module when needed, so the list may change between two clicks. Readers such as RowCount and
 * WindowRect use the built parts directly and need Build to have run.
 */
#pragma once

#include "Engine/Ui/Text/Label.h"
#include "Features/Social/ZelkMail.h"
#include "UI/Social/MailDraft.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5List.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::UI {

/// The mail box, a form to write in, the letter being read, and the envelope that blinks when mail has come. It is drawn in place
/// of the legacy window, which goes on opening and closing it.
class ZelkW5MailUi : public ZelkW5Feature<ZelkW5MailUi> {
public:
    struct M {
        static constexpr Vec2 Win{477, 382}, View{354, 322}, Tip{61, 52}, Envelope{36, 24};
        static constexpr float TabX = 12, TabY = 40, TabW = 448, TabH = 28, FrameX = 12, FrameY = 69, FrameW = 448, FrameH = 301;
        // Blink is the length of one phase, so a full turn of dark and lit takes 0.5.
        static constexpr float RowH = 20, DropW = 170, PanelOpaque = 0.95f, PlateAlpha = 0.55f, Blink = 0.25f;
        static constexpr float MinText = 13, CellMin = 13, CellSize = 13, HeadSize = 13;
        static inline const Color Unread = Color::Of(255, 255, 255), Read = Color::Of(160, 160, 160),
                                  Head = Color::Of(111, 214, 255), Label = Color::Of(177, 236, 254),
                                  ViewText = Color::Of(178, 208, 254);
    };
    // BindRow fills its texts in this same order: subject, sender, kind, time left.
    static constexpr std::array Cells{"Konu", "Gonderen", "Kimlik", "Sure"};
    // Goes by index with Cells. Columns must not run into each other: the first ends at 23 + 123 =
    // 146 and the second starts at 163, the third ends at 318 and the fourth starts at 320.
    static constexpr std::array<std::pair<float, float>, 4> CellRect{
        {{23, 123}, {163, 77}, {243, 75}, {320, 102}}};    // x, width

    static bool Ready(const ZelkGameUi& ui);
    ZelkW5MailUi();
    void Build() override;

    // The window.
    void Show(bool on);
    // Also takes away the popup, the letter and the catcher, which closing _win alone would leave.
    void Close() { Show(false); }
    bool Open() const;
    bool PressEsc();
    void ShowTab(bool send);
    void Redraw();
    void Select(uint32_t id);
    std::vector<Ref<Box>> HitPanels() const;
    static std::string KindText(const Social::ZelkMailEntry& mail);
    static std::string TimeText(int64_t secondsLeft);

    // Matches the inbox row for row as of the last Redraw.
    std::vector<uint32_t> ListOrder;    // the ids of the letters; "Order" is taken by components
    // An id, with 0 for none, so it outlives a change in the order of the rows.
    uint32_t Selected = 0;
    bool SendTab = false;
    // Both are -1 until the first showing and are not reset on closing. OpenedAt is set at each
    // Show(true), ViewOpenedAt only when a hidden letter appears.
    double OpenedAt = -1, ViewOpenedAt = -1;

    // The letter being read.
    void OpenSelected();
    void HideView();
    bool ViewShown() const;
    bool PressEscView();
    void ClickDelete();
    void ClickBlacklist();
    void ClickReply();

    // The one being written.
    void OpenDrop();
    void ChooseDrop(const std::string& name, uint32_t gid);
    void ClickSend();

    // The envelope.
    void ShowTip();
    void ClickTip();
    bool TipShown() const;
    bool TipLight = false;

    // For tests.
    static inline std::function<int64_t()>& Now = Social::ZelkMail::Now;    // one clock: the module drops what has run out
    static inline float TextStretch = 0;
    // EscLeftField counts the times Escape left a text field instead of closing something.
    int32_t ModuleCalls = 0, EscLeftField = 0;
    std::string LastCall;
    // Changes only when a letter was accepted for sending; a refused one leaves the earlier value.
    uint32_t LastSendGid = Social::ZelkMail::NoId;
    Ref<Box> WindowRect() const;
    Ref<Box> ViewRect() const { return _view; }
    Ref<Box> TipRect() const { return _tip; }
    Ref<Box> Catcher() const { return _catcher; }
    Ref<Box> DropRect() const { return _drop; }
    Ref<Box> RowRect(int32_t i) const;
    Ref<Engine::Ui::ScrollView> ListScroll() const;
    Ref<InputField> SubjectField() const { return _draft.Subject; }
    Ref<InputField> ToField() const { return _draft.To; }
    Ref<InputField> BodyField() const { return _draft.Content; }
    Ref<Button> ButtonNamed(std::string_view name) const;
    int32_t RowCount() const { return _list->Count; }
    Color RowColor(int32_t i) const;
    Color TipColor() const;
    // _askId keeps its value after the question closes, so the ticket decides whether it still
    // counts.
    uint32_t AskId() const { return _asked.Open() ? _askId : 0; }
    std::string TitleText() const;
    std::string DropText() const;
    std::string ViewText() const;
    std::string ViewTip() const;
    // Several texts, joined by "|".
    std::string TabView() const;
    std::string HeadView() const;
    std::string RowView(int32_t i) const;
    std::string ViewHead() const;
    std::string SendView() const;

    void Update() override;
    void LateUpdate() override;

private:
    // How it is put together: ZelkW5MailUi.Layout.cpp
    void BuildTip();
    void BuildWindow();
    void BuildReceiveBox();
    void BuildSendBox();
    void BuildDrop();
    void BuildView();
    // Has to append one entry to _cells, since BindRow reads the new row's cells right after the
    // call.
    void AddCells(ZelkW5List::Row& row);
    Ref<Label> Caption(const Ref<Box>& box, uint32_t textId, const Color& color, Align align = Align::MidlineLeft);
    Ref<Label> TextButton(const Ref<Box>& parent, const char* name, uint32_t textId, Vec2 at, void (ZelkW5MailUi::*click)());
    void Translate();
    void Dress();
    static std::string Word(uint32_t id);

    void Skin();
    void Call(const char* operation);
    void BindRow(ZelkW5List::Row& row, int index);
    void ShowView();
    void OnOpened(const Social::ZelkMailEntry& mail);
    void OnOpenFailed(uint32_t id);
    // The action runs on OK and gets the id of the letter that was showing when the question was
    // asked.
    void Ask(uint32_t textId, const char* rule, std::function<void(Social::ZelkMail& mail, uint32_t id)> action);
    void ResetDrop();
    void DriveTip();

    struct Worded {
        Ref<Label> Text;
        uint32_t Id;
        bool Capitals = false;
    };

    ZelkW5Follower<Social::ZelkMail> _mail;
    // Marked when the list changes, and asked by Update only while the window is open.
    ZelkW5Refresh _refresh{1};
    Base::Subscription _tabChanged, _rowChosen;
    Ref<ZelkW5Window> _win;
    Ref<Box> _catcher, _content, _receiveBox, _sendBox, _drop, _view, _viewCatcher, _tip;
    Ref<ZelkW5TabBar> _tabs;
    Ref<ZelkW5List> _list;
    std::vector<std::array<Ref<Label>, 4>> _cells;    // of each row
    std::vector<Worded> _worded;
    std::vector<Ref<Label>> _heads, _sendLabels, _viewHead;
    std::vector<Ref<Image>> _buttonArt, _envelope;
    Ref<Label> _dropText, _viewTitle, _viewName, _viewContent, _viewTip;
    Ref<Image> _tipGlow;
    MailDraft _draft;
    // Belongs together with _dropGid: the id is used only while the receiver field still equals
    // this name.
    std::string _dropName;
    uint32_t _dropGid = 0, _viewId = 0, _askId = 0;
    ZelkW5Ticket _asked;
    double _tipSince = 0;
    // False while the content is awaited and after a failure, which makes OpenSelected ask again.
    bool _viewLoaded = false;
    bool _wasOpen = false, _wasTyping = false;    // when the last frame ended: Escape then only leaves the field
};

}
