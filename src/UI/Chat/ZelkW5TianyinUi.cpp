/*
 * Takes chat lines and sends them by channel to the zone's band, the band across zones or the rose
 * notice, and drives all three in every frame. It also handles clicks on item links: the click
 * sends a query, the item comes back later, and only then does a tip open at the band that was
 * clicked. Leaving the world clears what is on show and what is waiting.
 */
#include "UI/Chat/ZelkW5TianyinUi.h"

#include "Base/Log.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Modules/InGame.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Hud/HudPart.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudTips.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Chat::ChatChannel;
using Chat::ZelkChatLine;

namespace {

const UiPart tianyinPart = OnHud<ZelkW5TianyinUi>([](const Ref<HudPlaces>& hud) {
    if (hud->Root() && hud->ChatRect())
        ZelkW5TianyinUi::Build(hud);
});

}

std::function<double()> ZelkW5TianyinUi::Clock = Engine::Time::Unscaled;

ZelkW5TianyinUi::ZelkW5TianyinUi()
    : _chat(ChatModule, [this](Chat::ZelkChatChannels& chat) {
          return AllOf(chat.Received.Subscribe(std::bind_front(&ZelkW5TianyinUi::OnLine, this)),
                       chat.ItemInfo.Subscribe(std::bind_front(&ZelkW5TianyinUi::OnItemInfo, this)));
      })
{}

Ref<ZelkW5TianyinUi> ZelkW5TianyinUi::Build(const Ref<HudPlaces>& hud)
{
    const Ref<Box> root = ZelkW5Ui::Stretch("W5Tianyin", hud->Root());
    const Ref<ZelkW5TianyinUi> made = Instance = root->Add<ZelkW5TianyinUi>();
    made->_hud = hud;
    made->Root = root;
    // Places the bands directly after the chat among its siblings. The index means something only
    // if both have the same parent.
    if (const Ref<Box> chat = hud->ChatRect(); chat && chat->Parent() == hud->Root())
        root->MyNode().SetSiblingIndex(chat->MyNode().SiblingIndex() + 1);
    // The bands build their boxes into Root, so it must be set by now.
    made->_shout.Build();
    made->_super.Build();
    // The notice hangs on the HUD's root and not on Root, so Destroyed has to remove its layer
    // separately.
    made->_rose.Build(hud->Root());
    Base::Log::Info("[W5-TIANYIN] 天音 bandı, bölgeler arası bant ve gül ilanı kuruldu");
    return made;
}

void ZelkW5TianyinUi::Destroyed()
{
    // Only the super band plays an effect, so the other has none to stop.
    ZelkW5UiFxHook::Stop(_super.Fx);
    _rose.Hide();
    if (_rose.Layer)
        _rose.Layer->MyNode().Destroy();
}

void ZelkW5TianyinUi::Update()
{
    constexpr int64_t TipStaysFrames = 4;    // the click that has asked for it must not close it
    // The bands use _hud without a check, so the component goes as soon as the HUD is gone.
    if (!_hud)
        return MyNode().Destroy();
    const Chat::ZelkChatChannels* const chat = _chat.Now();
    const bool inWorld = chat && Systems::InGame(chat->Link);
    // True only in the frame in which the world is left, so the clearing happens once.
    if (std::exchange(_wasInWorld, inWorld) && !inWorld)
        ClearAll();

    // Both bands show only together with the chat; the rose notice runs without it.
    const bool chatShown = _hud->ChatRect() && _hud->ChatRect()->MyNode().Active();
    _shout.Frame(chatShown);
    _super.Frame(chatShown);
    _rose.Frame();
    // A tip opened in frame 100 can be closed by a click from frame 105 on.
    if (Engine::Time::Frame() - _tipFrame > TipStaysFrames && (Engine::Input::MouseDown(0) || Engine::Input::MouseDown(1)))
        HideItemTip();
}

void ZelkW5TianyinUi::ClearAll()
{
    _shout.Clear();
    _super.Clear();
    _rose.Hide();
    HideItemTip();
}

void ZelkW5TianyinUi::OnLine(const ZelkChatLine& line)
{
    constexpr uint8_t NoType = 255;
    if (line.Error != 0)
        return;
    // The text is clipped before the links go in, so that their markup does not count towards the
    // 140 units and is not cut in two.
    if (line.Channel == ChatChannel::Enounce)
        _shout.Add(line.Speaker, line.Raw.GateName, Linked(ZelkW5TianyinModel::Clip(line.Text), line), "");
    else if (line.Channel == ChatChannel::SpanZone)
        _super.Add(line.Speaker, line.Raw.GateName, Linked(ZelkW5TianyinModel::Clip(line.Text), line), line.Raw.ZoneName);
    else if (line.Channel == ChatChannel::Super && ZelkW5TianyinModel::RoseLine(line.Raw.NoticeType))
        _rose.Show(line.Raw.NoticeType, line.Speaker, line.Listener, line.DisplayText());
    else if (line.Channel == ChatChannel::Super)
        LastIgnoredSuperType = line.Raw.NoticeType == NoType ? -1 : line.Raw.NoticeType;
}

Markup ZelkW5TianyinUi::Linked(std::string_view text, const ZelkChatLine& line)
{
    return ZelkChatGfx::ToTmp(_links.Linked(text, line.Links));
}

void ZelkW5TianyinUi::ClickLink(const Band& band, std::string_view id)
{
    const ChatItemLink* const link = _links.Find(id);
    if (!link)
        return;
    HideItemTip();
    // The answer brings only the link and the item, so the band that was clicked is remembered
    // here.
    _pendingBand = band.Win;
    LinkQueries++;
    _links.Ask(*link);
}

void ZelkW5TianyinUi::OnItemInfo(const ChatItemLink& link, const std::shared_ptr<Items::ZelkItem>& item)
{
    // An answer to a query not made here, or one whose band has been hidden meanwhile, opens no
    // tip.
    if (!_links.TakeAnswer(link) || !_pendingBand || !_pendingBand->MyNode().Active())
        return;
    // One anchor serves both bands and is moved to the one that was clicked.
    if (!_tipAnchor)
        _tipAnchor = Box::Create("TianyinIpucuNoktasi", _pendingBand);
    _tipAnchor->MyNode().SetParent(&_pendingBand->MyNode());
    ZelkW5Ui::Place(_tipAnchor, {1, 1}, {0, 1}, {}, Vec2{});
    if (item)
        ZelkW5ItemTip::Show(_hud->Root(), _tipAnchor, item->ExcelId, {.DealType = item->DealType});
    else
        HudTips::ShowTip(_tipAnchor, ZelkW5Wording::Text(Game::ZelkTexts::IdOf(ZelkW5TianyinModel::NoItemKey)));
    _tipMine = true;
    _tipFrame = Engine::Time::Frame();
}

void ZelkW5TianyinUi::HideItemTip()
{
    // Only a tip opened here is closed; those of other windows stay.
    if (!std::exchange(_tipMine, false))
        return;
    // It is not remembered which of the two kinds was opened, so both are hidden.
    ZelkW5ItemTip::Hide();
    if (_hud)
        HudTips::HideTip();
}

std::string ZelkW5TianyinUi::TextOf(const Ref<Label>& label) { return ZelkW5Pieces::TextOf(label); }

}
