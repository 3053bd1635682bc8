/*
 * Declares the overlay that puts chat announcements over the HUD: two scrolling bands and a rose
 * notice, all parts of a single component. The component owns the chat subscription, the item
 * links and the tip, and calls its parts once per frame; the parts hold their own boxes and state.
 * A band goes back to its owner for link clicks, the HUD and the root box, so it cannot outlive
 * it. The many small accessors expose the state of the parts.
 */
#pragma once

#include "Engine/Core/Component.h"
#include "UI/Chat/ChatLinks.h"
#include "UI/Chat/ZelkW5TianyinModel.h"
#include "UI/W5Fx/ZelkW5UiFxHook.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Items {
class ZelkItem;
}

namespace Zelk::UI {

class ZelkMobileHud;
class HudPlaces;

/// What players announce, over the HUD: shouts of the zone above the chat, shouts across the zones in the middle of the screen,
/// and gifts of roses at its top.
class ZelkW5TianyinUi : public Engine::Component {
public:
    using Effect = ZelkW5UiFxHook::HandleRef;
    using RoseStep = ZelkW5TianyinModel::RoseStep;

    struct Item {
        Ref<Box> rect = {};
        Ref<Label> name = {}, text = {};
        // Set when the item leaves the queue; minus infinity marks it for removal.
        float born = 0;
        float y = 0, h = 0;    // its top below that of the band
    };

    /// Up to two shouts, the newest at the bottom: ZelkW5TianyinUi.Band.cpp
    class Band {
    public:
        static constexpr size_t MaxQueued = 50;    // of a flood the oldest are dropped

        // Only stores the reference, because the owner is still under construction at this point.
        Band(ZelkW5TianyinUi& owner, bool super) : _owner(owner), _super(super) {}

        Ref<Box> Win, Clip;
        std::vector<Item> Items;    // the oldest first
        Effect Fx;

        // Needs the owner's Root, under which the band is made.
        void Build();
        void Add(std::string name, std::string gate, Markup text, std::string zone);
        // Has to be called while the chat is hidden too, since this is what switches the band's
        // box off.
        void Frame(bool chatShown);
        void Clear();
        void Expire(Item& item);
        // An index past the end is ignored.
        void ExpireAt(size_t i);
        void ClickLink(std::string_view id) { _owner.ClickLink(*this, id); }
        size_t Queued() const { return _queue.size(); }
        bool Moving() const { return _moving; }
        float Height() const { return _winH; }

    private:
        // A waiting shout is data only. Its boxes are made when it leaves the queue, so a flood of
        // shouts costs no boxes.
        struct Entry {
            std::string Name, Gate;
            Markup Text;
            std::string Zone;
        };

        float Width() const { return _super ? ZelkW5TianyinModel::SuperW : ZelkW5TianyinModel::ShoutW; }
        Item MakeItem(const Entry& entry);
        void CheckLife();
        void Generate();
        // A value above 0 shifts the items down for the start of a move; 0 puts them at rest.
        void Restack(float lower = 0);
        void Place();
        void PlaceBelowChat(const Box& root, const ZelkMobileHud& touch);
        void Move();
        void FxFrame();

        ZelkW5TianyinUi& _owner;
        const bool _super;
        std::deque<Entry> _queue;
        // While _moving is set no further entry leaves the queue. _dirty asks the next visible
        // Frame to restack, and begins as true so that the empty band gets a height. _shown is the
        // visibility at the last Frame, kept to notice a change.
        bool _moving = false, _dirty = true, _shown = false;
        // _winH is the height of the items with a gap of 2 before, between and after them.
        float _moveStart = 0, _winH = 0;
    };

    /// Who has given roses to whom: ZelkW5TianyinUi.Rose.cpp
    class Rose {
    public:
        // Layer fills the parent and holds Win and FxLayer side by side; Bouquet lies in Win.
        Ref<Box> Layer, Win, FxLayer, Bouquet;
        Ref<UI::Group> Group;
        Ref<Label> Name, Praise, Line1, Line2;
        Ref<Button> Close;
        Ref<Image> BouquetImg;
        // Back to -1 whenever the notice is hidden.
        int32_t Type = -1;
        // The phase follows from the time left until HideAt, so a new notice only has to move
        // HideAt to start over.
        float HideAt = 0, Alpha = 0;
        RoseStep StepNow = RoseStep::Hidden;
        Effect Star, Fx1, Fx2;
        // Shows counts the notices put up, replacements included; DroppedLong counts those refused
        // for their length.
        int32_t Shows = 0, DroppedLong = 0;

        void Build(const Ref<Box>& parent);
        void Show(int32_t type, std::string_view giver, std::string_view receiver, std::string_view text);
        void Frame();
        // Takes the time step as an argument, so that RoseFadeStep can drive the fade without
        // Frame.
        void Fade(float dt);
        void Hide();
        bool Shown() const;
        void SetBouquet(int32_t type);

    private:
        void PlayEffects();
    };
    static std::shared_ptr<Sprite> RoseBouquetArt(int32_t type, Vec2& topLeft);    // null without its picture
    // The result is kept by picture, width and band start, so a bouquet once cut is not cut again.
    static std::shared_ptr<Sprite> BouquetSprite(const std::string& picture, int width, int bandStart);

    // Set by Build to the component made last.
    static inline Ref<ZelkW5TianyinUi> Instance;
    static std::function<float()> Clock;    // of all ages; tests turn it
    static float Now() { return Clock(); }

    ZelkW5TianyinUi();
    static Ref<ZelkW5TianyinUi> Build(const Ref<HudPlaces>& hud);
    void OnLine(const Chat::ZelkChatLine& line);
    void OnItemInfo(const ChatItemLink& link, const std::shared_ptr<Items::ZelkItem>& item);
    Markup Linked(std::string_view text, const Chat::ZelkChatLine& line);
    void ClickLink(const Band& band, std::string_view id);
    void ClearAll();
    void HideItemTip();

    Ref<Box> Root;
    // -2 means that no such line has come yet.
    int32_t LastIgnoredSuperType = -2;    // -1: a line without one
    // Counts the clicks that led to a query; a click on an unknown link is not counted.
    int32_t LinkQueries = 0;

    // For tests.
    size_t ShoutCount() const { return _shout.Items.size(); }
    size_t SuperCount() const { return _super.Items.size(); }
    size_t ShoutQueued() const { return _shout.Queued(); }
    size_t SuperQueued() const { return _super.Queued(); }
    bool ShoutMoving() const { return _shout.Moving(); }
    bool SuperMoving() const { return _super.Moving(); }
    float ShoutWindowH() const { return _shout.Height(); }
    float SuperWindowH() const { return _super.Height(); }
    Ref<Box> ShoutWindow() const { return _shout.Win; }
    Ref<Box> SuperWindow() const { return _super.Win; }
    // Gives null past the end, unlike the accessors that use at(), which throw there.
    Ref<Box> ShoutItem(size_t i) const { return i < ShoutCount() ? _shout.Items[i].rect : nullptr; }
    Ref<Box> SuperItem(size_t i) const { return i < SuperCount() ? _super.Items[i].rect : nullptr; }
    float ShoutItemY(size_t i) const { return _shout.Items.at(i).y; }
    Ref<Label> ShoutTextComp(size_t i) const { return _shout.Items.at(i).text; }
    Ref<Label> SuperTextComp(size_t i) const { return _super.Items.at(i).text; }
    std::string ShoutName(size_t i) const { return TextOf(_shout.Items.at(i).name); }
    std::string SuperName(size_t i) const { return TextOf(_super.Items.at(i).name); }
    std::string ShoutText(size_t i) const { return TextOf(ShoutTextComp(i)); }
    std::string SuperText(size_t i) const { return TextOf(SuperTextComp(i)); }
    const Effect& SuperFx() const { return _super.Fx; }
    void SuperClose(size_t i) { _super.ExpireAt(i); }
    // Makes the id from the number of the link: 7 becomes "i:7".
    void TestClickLink(bool super, int32_t seq) { ClickLink(super ? _super : _shout, "i:" + std::to_string(seq)); }
    int32_t LastLinkSeq() const { return _links.LastSeq(); }
    bool ItemTipShown() const { return _tipMine; }
    bool RoseShown() const { return _rose.Shown(); }
    int32_t RoseType() const { return _rose.Type; }
    float RoseAlpha() const { return _rose.Alpha; }
    RoseStep RoseStepNow() const { return _rose.StepNow; }
    std::string RoseName() const { return TextOf(_rose.Name); }
    std::string RosePraise() const { return TextOf(_rose.Praise); }
    std::string RoseLine1() const { return TextOf(_rose.Line1); }
    std::string RoseLine2() const { return TextOf(_rose.Line2); }
    Ref<Label> RoseLine1Comp() const { return _rose.Line1; }
    Ref<Label> RoseLine2Comp() const { return _rose.Line2; }
    Ref<Box> RoseWindow() const { return _rose.Win; }
    Ref<Image> RoseBouquet() const { return _rose.BouquetImg; }
    Ref<Button> RoseClose() const { return _rose.Close; }
    int32_t RoseShows() const { return _rose.Shows; }
    int32_t RoseDroppedLong() const { return _rose.DroppedLong; }
    const Effect& RoseStar() const { return _rose.Star; }
    const Effect& RoseFx1() const { return _rose.Fx1; }
    const Effect& RoseFx2() const { return _rose.Fx2; }
    void RoseFadeStep(float dt) { _rose.Fade(dt); }

    void Update() override;
    void Destroyed() override;

private:
    static std::string TextOf(const Ref<Label>& label);

    Ref<HudPlaces> _hud;
    // The bands hold a reference to this object, so a copied or moved component would have bands
    // that point to the old one.
    Band _shout{*this, /*super=*/false}, _super{*this, /*super=*/true};
    Rose _rose;
    ZelkW5Follower<Chat::ZelkChatChannels> _chat;
    bool _wasInWorld = false;

    ChatLinks _links{64, ZelkW5TianyinModel::ColLink};
    // _pendingBand is the box of the band clicked last, where the tip for the answer goes.
    // _tipAnchor is made for the first tip and then reused.
    Ref<Box> _pendingBand, _tipAnchor;
    // Tells a tip opened here from those of other windows; _tipFrame is the frame in which it
    // opened.
    bool _tipMine = false;
    int64_t _tipFrame = 0;
};

}
