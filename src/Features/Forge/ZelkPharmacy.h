#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"
#include "GameData/Items/MaterialCompose.h"

namespace Zelk::GameData::Items {
class MaterialComposeTable;
}

namespace Zelk::Craft {

using Recipe = GameData::Items::MaterialComposeRecipe;

/// The character's production profession: choosing one, and making things by its recipes.
class ZelkPharmacy : public Systems::ZelkModule {
public:
    static constexpr uint16_t CmdCompose = 4690, CmdSelectPro = 4691, NuplComposeSkillInfo = 170, CloseDlgPrescription = 7;
    static constexpr uint32_t SuccessTextId = 9457;
    enum Error : uint16_t {
        ErrMapUnfind,
        ErrTypeUnfind,
        ErrProductUnfind,
        ErrLevel,
        ErrTime,
        ErrStuff,
        ErrNormal,
        ErrPro,
        ErrDisabled
    };
    enum ProSelCode : uint16_t { ProRefused, ProLearned, ProTaken };

    /// The server knows production; until then its windows stay closed. Self-tests set it, and so does "-zelkUretim".
    static inline bool Ported = false;

    explicit ZelkPharmacy(Systems::ZelkLink& link);

    uint8_t ProType = GameData::Items::MaterialCompose::ProNone;
    int32_t Level = 0;
    int32_t Results = 0, LastCode = -1, LastProSelCode = -1;
    bool LastSuccess = false;

    Base::Event<bool, int32_t, const std::string&> ComposeResult;    // success, code, text
    Base::Event<int32_t, const std::string&> ProSelectResult;
    Base::Event<> SkillChanged;

    static const GameData::Items::MaterialComposeTable& Table();    // empty when it can't be read
    static const std::string& Source();
    static int32_t ClientSwitch();    // -1: nobody says
    static bool SwitchOn() { return ClientSwitch() != 0; }
    bool HasPro() const { return ProType < GameData::Items::MaterialCompose::ProCount; }
    bool Busy() const;    // a request is out, and not yet given up
    std::vector<const Recipe*> Catalog() const;

    static std::string RecipeName(const Recipe* recipe);
    static std::string Text(std::string_view key, std::string_view fallback);
    static uint32_t CodeTextId(int32_t code);
    static std::string CodeText(int32_t code);
    static uint32_t ProSelTextId(int32_t code);
    static std::string ProSelText(int32_t code);
    static uint32_t NpcCompoundTextId(int32_t type);    // 0: none
    static std::string NpcCompoundText(int32_t type, uint32_t product);

    Base::Refusal TryOpen() const;
    Base::Refusal Compose(const Recipe* recipe, int32_t playerLevel);
    void SelectPro(uint8_t profession);
    void CloseRecipePanel();
    void SetSkill(uint8_t profession, int32_t level, std::string_view source);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override { _sentAt.reset(); }

private:
    void OnProduced(uint16_t success, uint16_t code);
    void OnCompounded(uint16_t type, uint32_t product);
    void OnSelected(uint16_t code);

    std::optional<double> _sentAt;    // of the request that has no answer yet
};

}
