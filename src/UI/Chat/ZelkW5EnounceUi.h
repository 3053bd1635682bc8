#pragma once

#include "Base/Refusal.h"
#include "UI/W5Kit/ZelkW5Feature.h"

namespace Zelk::Items {
class ZelkItem;
}

namespace Zelk::UI {

/// Where a player writes to whom a rose goes, and with which words. A rose in the bag opens it.
class ZelkW5EnounceUi : public ZelkW5Feature<ZelkW5EnounceUi> {
public:
    using ItemRef = std::shared_ptr<Items::ZelkItem>;
    static constexpr uint32_t NoItem = 0xFFFFFFFF;
    static constexpr float RefW = 1920, RefH = 1080;

    // Tests have their own for a while.
    static std::function<Base::Refusal(const ItemRef& item, const std::string& name, const std::string& content, bool nameEntered,
                                       bool contentEntered)>
        Sender;
    static std::function<ItemRef(uint32_t erid)> ItemByErid;

    static bool BagClick(const ItemRef& item);    // whether it takes the use of an item
    bool Show(const ItemRef& item);
    void Hide();
    bool Open() const;
    std::vector<Ref<Box>> HitPanels() const { return Open() ? std::vector{Plate, ClickArea} : std::vector<Ref<Box>>(); }

    Ref<Box> Window, Plate, Bouquet, ClickArea;
    Ref<Label> SendToLabel, PraiseLabel;
    Ref<InputField> NameField, ContentField;
    Ref<ZelkW5Button> OkButton, CancelButton;
    uint32_t Erid = NoItem;
    int32_t Type = -1;
    bool NameFocused = false, TextFocused = false;    // until then a box holds its hint
    double OpenedAt = -1;
    int32_t DeadClicks = 0, Shows = 0;
    std::string LastWhy;

    // For tests.
    void ClickName();
    void ClickContent();
    void TypeName(std::string_view text);
    void TypeContent(std::string_view text);
    void PressSend();
    void PressCancel();
    std::string NameText() const;
    std::string ContentText() const;
    Color NameColor() const;
    Color ContentColor() const;
    bool ContentActive() const;
    std::string OkCaption() const;
    std::string CancelCaption() const;

    void Build() override;
    void Update() override;

private:
    void ShowBouquet();
    void ResetBoxes();
    void FocusName();
    void FocusContent();
    void Send();

    Ref<Image> _bouquetImg;
};

}
