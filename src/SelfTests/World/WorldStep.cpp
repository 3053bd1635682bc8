/*
 * Helpers for steps that show what the server opens: they feed an open-panel event into the
 * client, build item records to fill a panel, and judge the window that comes up. IconItems picks
 * the kinds and ItemRecords turns such a list into bytes.
 */
#include "SelfTests/World/WorldStep.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Judges.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Items::ZelkItemDb;
using Items::ZelkItemDef;

void WorldStep::OpenPanel(uint16_t panel) const
{
    Inject(Net::RawGameEvent{Protocol::Game::FeatureWire::OpenPanel(panel, UINT32_MAX)});
}

WorldStep::Kinds WorldStep::IconItems(size_t count, size_t skip)
{
    std::vector<const ZelkItemDef*> all = ZelkItemDb::All();
    // Dropping ids below 1 keeps a negative one from turning into a huge number in the cast to
    // uint32_t below.
    std::erase_if(all, [](const ZelkItemDef* kind) { return kind->Id < 1 || !ZelkItemDb::Icon(kind->Id, true); });
    std::ranges::sort(all, {}, &ZelkItemDef::Id);
    Kinds kinds;
    // The skip counts what is left after the filter and the sort: skip 2 with count 3 gives the
    // third to fifth kind. A short list gives fewer kinds, or none, without a failure.
    for (size_t i = skip; i < all.size() && kinds.size() < count; i++)
        kinds.push_back(uint32_t(all[i]->Id));
    return kinds;
}

std::string WorldStep::ItemRecords(const Kinds& kinds)
{
    std::string bytes;
    for (const uint32_t kind : kinds) {
        Items::ItemWholeInfo item;
        item.ExcelId = kind;
        // The Erid follows from the kind, so different kinds never share one within a list, while
        // a kind named twice would repeat it.
        item.Erid = kind + 1000;
        item.Count = 1;
        bytes += item.ToArray();
    }
    return bytes;
}

void WorldStep::CheckWindow(const std::string& what, const Engine::Ref<Engine::Ui::Box>& window, std::string_view close)
{
    if (!window)
        return Fail(what + ": pencere yok");
    const Engine::Rect place = Judges::ScreenRect(window);
    Check(Judges::IsOnScreen(window), Format("{0}: ekranın içinde ({1:0}×{2:0} px)", what, place.Width, place.Height));
    std::vector<std::string> plain, cut;
    for (const auto& button : window->MyNode().All<Engine::Ui::Button>(true)) {
        const Engine::Node& node = button->MyNode();
        const auto kit = node.Find<UI::ZelkW5Button>();
        // A button without any label below it, such as a bare picture, is not held against the
        // window.
        if (!kit && node.Name != close && node.FindBelow<Engine::Ui::Label>(true))
            plain.push_back(node.Name);
        // Only active kit buttons are measured, so a hidden one can't fail the check.
        if (kit && node.Active() && !Judges::LabelFits(kit))
            cut.push_back(node.Name);
    }
    Check(plain.empty(), what + ": yazılı bütün düğmeler W5 kit düğmesi" + Judges::Named("değil", plain));
    Check(cut.empty(), what + ": düğme yazıları sığıyor" + Judges::Named("taşan", cut));
    Check(bool(window->MyNode().FindChild("W5Plaka")), what + ": W5 plaka");
}

// A missing window gives false instead of being asked for its middle.
bool WorldStep::KeepsClicks(const Engine::Ref<Engine::Ui::Box>& window) const
{
    return window && client->ui->IsOverUi(Eyes::MiddleOf(*window));
}

}
