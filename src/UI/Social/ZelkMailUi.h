#pragma once

#include "Features/Social/ZelkMail.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/Social/MailDraft.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pool.h"

namespace Zelk::UI {

/// The legacy mail window. Under the newer one it still has the HUD's button, says when mail may be opened, and fetches the box.
class ZelkMailUi : public ZelkLegacyWindow {
public:
    static Ref<ZelkMailUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static Social::ZelkMail* Mail();
    ZelkMailUi();

    bool SendTab = false;
    uint32_t Selected = 0;
    std::string LastMessage;    // the last reason, or what came of the last letter

    void Toggle() override;
    void ShowWin(bool on) override;
    void ShowTab(bool send);
    void OpenSelected(uint32_t id = 0);
    void DeleteSelected();
    void SendNow();
    void FillSend(const std::string& to, const std::string& subject, const std::string& content);
    void Redraw();

    bool ViewOpen() const;
    int32_t RowCount() const { return int32_t(_rows.Count()); }
    std::string ViewText() const;
    std::vector<Ref<Box>> HitPanels() const override;
    void Update() override;

private:
    struct Row {
        Ref<Image> Ground;
        std::array<Ref<Label>, 4> Cells = {};    // subject, sender, kind, time
        uint32_t Id = 0;
    };

    static constexpr float RowHeight = 20;

    void BuildWin();
    void BuildInbox(const Ref<Box>& parent);
    void BuildSendBox(const Ref<Box>& parent);
    void BuildView();
    Row MakeRow(size_t index);
    void Refresh() override { Redraw(); }
    void ClickRow(uint32_t id);
    void Reply();
    void HideView();
    void OnOpened(const Social::ZelkMailEntry& mail);
    void OnSend(uint16_t code, const std::string& text);

    ZelkW5Follower<Social::ZelkMail> _m;
    Ref<ZelkUiWindow> _rece, _send, _view;
    Ref<Box> _list;
    ZelkW5Pool<Row> _rows;
    MailDraft _draft;
    Ref<Label> _vTitle, _vName, _vContent;
    double _lastClick = -1;
    uint32_t _lastClickId = 0, _viewId = 0;
};

}
