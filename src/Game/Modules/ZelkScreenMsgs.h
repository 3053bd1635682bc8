#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"

#include <array>
#include <functional>

namespace Zelk::Game {

/// What the server shows over the whole screen: announcements, stuns, shocks, colours. A test's second connection raises the
/// events, but shows nothing.
class ZelkScreenMsgs : public Systems::ZelkModule {
public:
    explicit ZelkScreenMsgs(Systems::ZelkLink& link);

    // Announcements.
    enum class PublicKind { Publish, Chat, OpWarn, DropItem, ActivityScroll, Ball, NewPublic };
    Base::Event<PublicKind, const std::string&, uint16_t> PublicMessage;
    std::string CorpsNewsText(uint32_t code, uint32_t corps, uint32_t other);
    Base::Event<int32_t, const std::string&> Kicked;    // why, and what the player reads
    static std::string KickText(int32_t para1, int32_t kickType);
    static constexpr int32_t LetterPanel = 154;
    Base::Event<uint32_t, const std::vector<uint32_t>&> LetterRequested;    // texts: the title and the pages

    // The picture.
    Base::Event<float, float, float> ShockReceived;    // amplitude, seconds, frequency
    Base::Event<uint32_t> Zonked;                      // stunned for so many seconds
    /// How the picture is graded for a while: red, green and blue balance, contrast, saturation, hue, brightness.
    struct HdrInfo {
        std::array<float, 7> Start{}, End{};
        uint32_t Delay = 0;    // milliseconds
        uint32_t SceneRaw = 0;
        uint32_t EndDelay = 0;
        int32_t Mode = 0;    // 1 constant, 2 from Start to End
    };
    Base::Event<const HdrInfo&> Hdr;
    static std::optional<HdrInfo> ParseHdr(std::string_view payload);

    // Units.
    static constexpr int32_t EmoteBegin = 50, EmoteEnd = 71;    // of the actions
    Base::Event<uint32_t, int32_t> UnitAction;                  // who, and what
    static constexpr uint16_t ScalingProp = 144;
    Base::Event<uint32_t, float, float> UnitScaling;    // who, seconds, and the scale at their end

    // Villages to begin in.
    static constexpr int32_t MaxVillages = 4;
    Base::Event<const std::vector<int32_t>&> VillageCounts;    // who lives in each
    std::vector<int32_t> LastVillageCounts;
    Base::Refusal ChooseVillage(int32_t index);
    static int32_t RecommendedVillage(const std::vector<int32_t>& counts, int32_t numBirthScenes);    // -1: none
    static int32_t VillageStatus(int32_t players);    // 1 quiet, 2, 3 crowded; 4 unknown
    static int32_t NumBirthScenes();

    // For tests.
    std::function<std::string(uint32_t id)> Text;
    std::function<std::string(uint32_t corps)> CorpsName;

protected:
    void OnEvent(const Net::NetEvent& e) override;

private:
    using SPackMessage = Protocol::Game::SPackMessage;

    bool IsOwnScreen() const;
    void OnPublicMessage(const SPackMessage& m);
    void Announce(uint16_t kind, uint16_t show, const std::string& text, uint16_t p3);
    void Say(PublicKind kind, const std::string& text, uint16_t p3);
    void OnKick(const SPackMessage& m);
    void OnZonked(const SPackMessage& m);
    void OnVillages(const SPackMessage& m);
    void OnLetter(const SPackMessage& m);
    void OnShock(const SPackMessage& m);
    void OnHdr(const SPackMessage& m);
    void OnAction(const SPackMessage& m);
    void OnProperties(const Net::PropUpdateEvent& e);
};

}
