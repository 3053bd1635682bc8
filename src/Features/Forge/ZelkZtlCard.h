#pragma once

#include "Base/Refusal.h"
#include "Features/Forge/ZelkCardParams.h"
#include "Features/Forge/ZelkZtl.h"

namespace Zelk::Ztl {

using Protocol::Game::ItemChildInfo;

enum class ZelkCardOp : int32_t { Stiletto = 0, Embed = 1, ClearEx = 3, UpLevel = 4 };    // a stiletto opens a hole

struct ZelkCardPreview {
    ZelkCardOp Op = ZelkCardOp::Stiletto;
    int32_t Pos = 0;
    ItemPtr Main = {}, Card = {};
    int32_t Holes = 0, ToolId = 0, ToolNeed = 0, ToolHave = 0;
    int64_t Cost = 0;
    const ZelkLingShiRow* Row = nullptr;
    float Chance = 0;
    std::optional<int32_t> BlessingLeft = {}, BlessingGoldCost = {};
    std::optional<std::string> Block = {};    // why it can't be sent

    std::string ToString() const;
};

/// An answer of the server. -1: not known; the card 0 is none.
struct ZelkCardResult {
    ZelkCardOp Op = ZelkCardOp::Stiletto;
    uint16_t Code = 0;
    int32_t Hole = -1;
    std::optional<int32_t> Blessing = {};
    ItemPtr Main = {};
    int32_t CardBefore = -1, CardAfter = -1, HolesBefore = -1, HolesAfter = -1;
    int64_t Cost = 0;
    uint32_t CostType = 0;

    bool Success() const;
    std::string CodeText() const;
    std::string ToString() const;
};

/// Card sockets: opens holes in equipment, and sets, takes out and upgrades the cards in them. Cell 0 of its panel holds the
/// equipment, cells 1 to 4 the cards that wait for the hole of their number.
class ZelkZtlCard : public ZelkCraftModule {
public:
    static constexpr int32_t Panel = 65, MaxStones = 4, HoleSlots = 8, EffectSlot1 = 16, EffectSlot2 = 17, TopLevel = 29;
    static constexpr uint16_t CloseKind = 16;
    static constexpr uint32_t MoneyEmbed = 17, MoneyStiletto = 32;
    static constexpr uint32_t NoCardText = 66492, NoNextCardText = 82858;

    explicit ZelkZtlCard(Systems::ZelkLink& link);

    std::optional<int32_t> BlessingLeft;    // the free ones, once the server has told
    std::optional<ZelkCardResult> LastResult;
    std::vector<ZelkCardResult> History;
    Base::Event<const ZelkCardResult&> Done;
    Base::Event<> PanelChanged;

    // Items and previews (ZelkZtlCard.cpp). Pointers into an item last as long as it does.
    static const ZelkCardParams& Params();
    static int32_t HolesOf(const ItemPtr& equip) { return equip && equip->Raw ? equip->Raw->CardHoleCount : 0; }
    static bool HoleFilled(const ItemPtr& equip, int32_t hole);
    static const ItemChildInfo* CardAt(const ItemPtr& equip, int32_t hole);
    static const ZelkLingShiRow* RowAt(const ItemPtr& equip, int32_t hole);    // of that card
    static std::vector<const ItemChildInfo*> Cards(const ItemPtr& equip);
    static std::vector<SlotEffect> CardEffects(const ItemChildInfo* child) { return EffectsIn(child, EffectSlot1, 23); }
    static int32_t ExpectedSecond(float first, const ItemPtr& equip);    // what such an effect is worth in it

    ItemPtr Main() const { return Items.At(Panel, 0, 0); }
    ItemPtr PendingCard(int32_t pos) const { return Items.At(Panel, pos, 0); }
    ZelkCardPreview PreviewStiletto(int32_t pos) const;
    ZelkCardPreview PreviewEmbed(int32_t pos) const;
    ZelkCardPreview PreviewClear(int32_t hole) const;
    ZelkCardPreview PreviewUpLevel(int32_t hole, bool bless) const;

    // Requests and answers (ZelkZtlCard.Requests.cpp). `force` skips the checks.
    Base::Refusal Open();
    Base::Refusal PutMain(const ItemPtr& item);
    Base::Refusal PutCard(const ItemPtr& item, int32_t pos);
    int32_t AutoPut(const ItemPtr& item);    // the cell; -1: none
    Base::Refusal Stiletto(int32_t pos, bool force = false);
    Base::Refusal StilettoNext(bool force = false);
    Base::Refusal Embed(int32_t pos, bool force = false);
    Base::Refusal Clear(int32_t hole, bool force = false);
    Base::Refusal UpLevel(int32_t hole, bool bless, bool force = false);
    Base::Refusal ReturnToBag();
    Base::Refusal Close();
    void CloseIfFilled();
    bool Awaits(ZelkCardOp op) const { return std::ranges::count(_pending, op, &Request::Op) > 0; }

    static uint32_t TextId(ZelkCardOp op, int32_t code);    // 0: none
    static std::string CodeText(ZelkCardOp op, int32_t code);
    static bool TryReadResult(const Protocol::Game::SPackMessage& m, ZelkCardOp& op, uint16_t& code, int32_t& p3,
                              std::optional<int32_t>& blessing);
    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    struct Request {
        ZelkCardOp Op;
        int32_t Pos, Holes, Card;
        double At;
    };

    ZelkCardPreview Begin(ZelkCardOp op, int32_t pos) const;
    ZelkCardPreview WithTool(ZelkCardOp op, int32_t pos, int32_t tool, int32_t need) const;
    bool StilettoAllowed(int32_t pos);
    bool EmbedAllowed(int32_t pos);
    bool ClearAllowed(int32_t hole);
    bool UpLevelAllowed(int32_t hole);
    Base::Refusal Send(const ZelkCardPreview& preview, bool forced, std::string payload = {});
    void OnResult(const Protocol::Game::SPackMessage& m);

    std::vector<Request> _pending;
    std::pair<int64_t, uint32_t> _spent;    // since the last request, and its kind
};

}
