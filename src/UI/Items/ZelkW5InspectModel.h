/*
 * Keeps the state of an inspection, that is the armed look, the item answers and whether the
 * dialog is up, next to static rules that work on the records passed in. The window reports its
 * events here and reads the results back; nothing in the class sends or draws.
 */
#pragma once

#include "Protocol/Game/Social/PlayerInfoMessages.h"

#include <map>

namespace Zelk::UI {

/// The rules of the inspect window that don't touch the screen.
class ZelkW5InspectModel {
public:
    using Info = std::optional<Protocol::Game::OtherPlayerInfo>;
    using Equip = std::optional<Protocol::Game::OtherPlayerEquip>;
    using Details = Protocol::Game::ItemWholeInfo;

    static constexpr uint32_t LookBall = 26729, Title = 3967, ElementDefence = 63374, Nothing = UINT32_MAX;
    static constexpr int32_t Cells = 20, Pets = 3;
    static constexpr float BasicWaitSeconds = 8;

    struct Row {
        uint32_t Label;    // a text
        std::string_view Key;
    };
    // Each key must be one that Value knows, or its row stays blank. The five element rows share
    // one label.
    static constexpr std::array<Row, 24> Rows = {
        {{63372, "power"},   {6995, "hp"},          {6768, "mp"},       {3971, "patk"},    {3979, "matk"},
         {4002, "pdef"},     {3995, "mdef"},        {4000, "hit"},      {3976, "dodge"},   {4001, "str"},
         {3996, "wis"},      {3994, "con"},         {3969, "dex"},      {63373, "el0"},    {63373, "el1"},
         {63373, "el2"},     {63373, "el3"},        {63373, "el4"},     {63375, "luck"},   {63376, "luckdef"},
         {63377, "luckdmg"}, {63378, "luckdmgdef"}, {63379, "antifrz"}, {63380, "antipsn"}}};
    struct PetCell {
        uint32_t Id = Nothing;
        bool Locked = false;
    };

    // An id can be missing in two ways, as 0 or as Nothing, and both leave the cell empty.
    static bool Filled(uint32_t id) { return id != 0 && id != Nothing; }
    static std::string Value(std::string_view key, const Info& info);
    static std::string ElementDefenceValue(size_t i, const Info& info)
    {
        return info ? std::to_string(info->ElemResist.at(i)) : "";
    }
    static int32_t ProfessionText(int32_t work);    // -1: none
    static std::array<uint32_t, Cells> CellIds(const Equip& equip);
    static std::array<PetCell, Pets> PetCells(const Equip& equip);
    static bool AsksEquip(const Equip& equip, int32_t position);
    static bool AsksPet(int32_t i) { return i >= 0 && i < Pets; }
    // The limit itself is still in time: a window opened at 100 without basic data runs out after
    // 108, not at 108. A negative openedAt, the window's value before its first opening, can't
    // time out.
    static bool BasicTimedOut(bool open, bool hasBasic, double openedAt, double now)
    {
        return open && !hasBasic && openedAt >= 0 && now - openedAt > BasicWaitSeconds;
    }

    std::map<std::pair<int32_t, int32_t>, Details> Items;                        // of this inspection, by panel and x
    const Details* TipOf(const Equip& equip, int32_t panel, int32_t x) const;    // null: none

    bool Looking() const { return _looking; }
    bool DialogShown() const { return _dialogShown; }
    int32_t Opens() const { return _opens; }
    bool BeginLook() { return _looking = true; }
    // Gives the old flag, so the caller learns whether there was a look to end; a second call
    // returns false.
    bool CancelLook() { return std::exchange(_looking, false); }
    bool LookClick(bool onPlayer, bool managerShown);
    void OnBasic() { _dialogShown = true; }
    void OnExitButton() { _dialogShown = false; }
    void OnManagerClosed() { _dialogShown = false; }

private:
    bool _looking = false, _dialogShown = false;
    int32_t _opens = 0;
};

}
