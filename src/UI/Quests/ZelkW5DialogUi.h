#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5ScreenCover.h"

#include <optional>

namespace Zelk::UI {

class ZelkDialogWindow;
class ZelkW5NpcViewer;

/// Draws the talk that ZelkDialogWindow holds: in a window, modern or classic, or as a film over the darkened screen.
class ZelkW5DialogUi : public ZelkW5Feature<ZelkW5DialogUi> {
public:
    using Area = Engine::Rect;    // from the upper left corner, y down

    static constexpr float RefH = 1080, FilmRefH = 768;
    static constexpr Color NameCol{1, 1, 205 / 255.0f}, RowCol{}, RowHover{1, 1, 0.6f}, FilmRowCol{1, 0.8f, 0.6f};

    /// The classic window and the film.
    struct M {
        static constexpr Vec2 Win{568, 260};
        static constexpr Area Reply{199, 33, 354, 113}, Inquiry{189, 163, 366, 92};
        static constexpr Area Plate{-6, 230, 190, 28}, Name{1, 233, 188, 20}, Close{539, 7, 24, 20};
        static constexpr float TextSize = 13, NameSize = 13, RowH = 18, MinText = 10, InL = 10, InT = 6, InR = 14, InB = 6;
        static constexpr Area FReply{238, 325, 578, 263}, FInquiry{238, 615, 579, 95};
        static constexpr Area FEsc{816, 703, 208, 42}, FEsc2{810, 703, 208, 42};
        static constexpr float FTitleY = 26, FTitleH = 20, FTitleSize = 13, FTextSize = 20, FRowH = 28;
        static constexpr float FadeSec = 2, CurtainA = 0.8627451f;
    };
    /// The modern window.
    struct MM {
        static constexpr Area Portrait{26, 26, 240, 320}, Name{286, 22, 760, 42}, Close{1100, 16, 32, 32};
        static constexpr float W = 1150, X = 286, CW = 822, ReplyY = 84, RuleY1 = 70, RuleGap = 14, BottomPad = 26;
        static constexpr float NameSize = 26, TextSize = 19, OptSize = 18, RowH = 36, RowInL = 30, RowInR = 10, Glow = 18;
        static constexpr float MinH = 372, ReplyMin = 30, ReplyMax = 300, ListMax = 240, ReplyFloor = 84, ListFloor = 72;
        static constexpr float TopGap = 120, BottomGap = 40, ChatGap = 12;
    };

    struct Row {
        Ref<Button> button;
        Ref<Label> label;
        Ref<Image> line;    // of a film's row
        Ref<Box> rect;
    };
    class Hover;
    class ModernHover;

    // ---- What all views share: ZelkW5DialogUi.cpp
    static bool Ready(const ZelkGameUi& ui);
    static bool Modern();
    static inline std::optional<bool> ModernChoice;    // made by the first who asks
    void Build() override;

    bool Open() const;
    bool FilmOpen() const;
    static bool Talks() { return Instance && (Instance->Open() || Instance->FilmOpen()); }
    bool MovieScreenOpen() const;    // the film, or the cinema bars
    void Redraw();
    void Choose(int32_t index);    // of the view that is shown
    void Choose(int32_t index, bool filmRow);

    Ref<Box> WindowRect;
    Ref<Button> CloseButton;
    Ref<ZelkW5NpcViewer> Viewer;
    int32_t Redraws = 0, NpcGoneCloses = 0;

    std::string NameText() const;
    std::string FilmNameText() const;
    Ref<Label> ReplyLabel() const { return _window.Reply; }
    Ref<Label> FilmReplyLabel() const { return _film.Reply; }
    const std::vector<Row>& Rows() const { return _window.Rows; }
    const std::vector<Row>& FilmRows() const { return _film.Rows; }
    Ref<Engine::Ui::ScrollView> ReplyScroll() const { return _window.ReplyScroll; }
    Ref<Engine::Ui::ScrollView> ListScroll() const { return _window.ListScroll; }
    Ref<Engine::Ui::ScrollView> FilmListScroll() const { return _film.ListScroll; }
    bool NormalLocked() const { return _window.Locked; }
    bool FilmLocked() const { return _film.Locked; }

    // ---- The film: ZelkW5DialogUi.Film.cpp
    enum class FilmPhase : int32_t { None, Opening, Shown, Closing };
    static inline float FadeSeconds = M::FadeSec;
    FilmPhase Phase = FilmPhase::None;
    float FilmAlpha = 0;    // 0 .. 220
    double FilmPhaseStart = 0;
    bool CurtainPicture = false;
    bool BoxRaised = false;
    Ref<Box> FilmRect, FilmStage;

    void StartClose(bool sendClose);
    void DropFilm();    // at once, and without a word to the server
    bool OthersHidden() const { return !_cover.Empty(); }
    bool FilmContentShown() const;
    float CurtainAlpha() const;
    int32_t CurtainLayers() const;
    int32_t CurtainSorting() const;
    void CurtainForTest(bool on, int32_t layers);
    static int32_t CurtainSourceAlpha(float u, float vFromTop);
    int32_t BoxSorting() const;
    bool BoxHiddenModal() const;
    void TestBoxKey(bool ok) { BoxKey(ok); }

    // ---- The modern window: ZelkW5DialogUi.Modern.cpp
    static constexpr float ModernMinH = MM::MinH, ModernReplyMax = MM::ReplyMax, ModernListMax = MM::ListMax;
    static inline bool TestNoBand = false;
    static Color ModernHoverColor();
    float ModernReplyH = 0, ModernListH = 0;
    std::pair<float, float> ModernBand;    // top and bottom
    uint32_t PreviewNpcId = 0;
    int32_t ChatReplaced = 0;
    Ref<Engine::Ui::RawImage> PortraitImage;
    Ref<Box> PortraitWell;

    void ModernLayout();
    void PreviewNpc(uint32_t excelId, uint32_t artId, bool hasModel);
    bool SilhouetteShown() const;
    bool PortraitShown() const;
    float WindowScale() const;
    float RowGlow(int32_t index) const;
    void SnapHover();

    // ---- How the views are put together: ZelkW5DialogUi.Layout.cpp
    static std::shared_ptr<Sprite> PeSprite(std::string_view name);    // a piece of the classic window's art

    static constexpr int Order = 1;    // after the client's events, before ZelkDialogWindow
    void Update() override;
    void LateUpdate() override;
    void Destroyed() override;

private:
    /// The window or the film: a name, a reply, and rows to choose from.
    struct View {
        bool Film = false;
        float Width = 0, RowH = 0, TextPad = 0;    // of the rows
        Ref<Label> Name = {}, Reply = {};
        Ref<Box> ReplyBox = {}, ListBox = {};
        Ref<Engine::Ui::ScrollView> ReplyScroll = {}, ListScroll = {};
        std::vector<Row> Rows = {};
        bool Two = false, MeasurePending = false, Locked = false;
        float ReplyWidth = 0;    // that its height was measured for
    };

    void Skin();
    void Fit();
    void Fill(View& view);
    void FillRows(View& view);
    static void LayoutRows(View& view);
    void Measure(View& view);
    void MeasureReply(View& view);
    void OpenWindow();
    void NpcBust();

    void OpenFilm();
    bool SkinClose();
    bool Offline() const;
    void SetPhase(FilmPhase phase);
    void SetCurtain(float alpha);
    void Fade();
    void BalloonsUnderCurtain();
    void ShowFirstTalkTip();
    void RefitFirstTalkTip();
    void HideFirstTalkTip();
    Ref<Box> FirstRowPlace();
    Ref<Box> FirstRowSlot();
    void BoxLayer();
    void LowerBox();
    static void BoxKey(bool ok);
    static std::shared_ptr<Engine::Texture> Curtain693();

    std::pair<float, float> Band(float halfWidth) const;
    std::optional<Engine::Rect> ChatArea() const;
    std::optional<float> ChatTop() const;
    float WholeLines(float height) const;
    void LateUpdateModern();
    void NpcPicture(uint32_t excelId, uint32_t artId, bool hasModel);

    void BuildWindow();
    void BuildClassicWindow();
    void BuildModernWindow();
    void BuildPortrait();
    void BuildFilm();
    Row PlainRow(const View& view, int32_t index);
    Row ModernRow(int32_t index);
    static void AddTexts(View& view, const Ref<Box>& parent, const Area& reply, const Area& list, float replyStep,
                         float textSize);
    static void PlaceBox(const Ref<Box>& box, const Area& area);    // so that the scroll view in it leaves just that area

    Ref<ZelkDialogWindow> _dialog;
    View _window, _film;
    Vec2 _lastSize;

    Ref<Box> _filmContent;
    Ref<Image> _curtain, _curtain2;
    bool _closeAfterFade = false;
    bool _isLeft = false;    // the film, by the player: what still comes doesn't bring it back
    ZelkW5ScreenCover _cover;
    std::optional<std::string> _firstTalkText;
    Ref<Canvas> _boxCanvas;
    std::optional<int> _boxOrder;    // as it was; none: it had no order of its own
    Ref<Box> _boxCatcher;

    Ref<Box> _rule2, _silhouette;
    std::shared_ptr<Engine::Material> _glass;
    bool _freshlyOpened = false;
    double _nextChatCheck = 0;
    float _layoutScale = 0;
    std::optional<float> _chatTop;
    Vec2 _placedAt;
};

/// Lights a plain row while the pointer is over it.
class ZelkW5DialogUi::Hover : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    Ref<Label> label;
    Color normal, hover;
    Ref<Box> line;

    void PointerEntered(PointerEvent&) override { Light(true); }
    void PointerLeft(PointerEvent&) override { Light(false); }

private:
    void Light(bool on);
};

/// Lets a row of the modern window glow while the pointer is over it.
class ZelkW5DialogUi::ModernHover : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    Ref<Label> label;
    Color normal, hover;
    Ref<Image> glow, mark;

    void Snap();
    void PointerEntered(PointerEvent&) override { Light(true); }
    void PointerLeft(PointerEvent&) override { Light(false); }
    void Update() override;

private:
    void Light(bool on);
    float _target = 0;
};

}
