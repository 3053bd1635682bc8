#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Economy {
class ZelkEcoItems;
}

namespace Zelk::Social {

/// The lock on a character: while its switch is on, the character enters the game locked. A password that has unlocked it once
/// is kept, in memory only, and does so again by itself.
class ZelkPlayerLock : public Systems::ZelkModule {
public:
    explicit ZelkPlayerLock(Systems::ZelkLink& link);

    static constexpr int32_t LockFlagBit = 24;
    static constexpr uint16_t OpSet = 1, OpRemove = 2, OpUnlock = 3;
    static constexpr uint32_t PkText = 22012, LockText = 23222, SwitchNoLockText = 23223, NoSwitchText = 22010;
    static constexpr size_t PasswordMax = 16;

    std::optional<uint64_t> SpecialFlags;
    bool AutoUnlock = false;

    bool LockSwitch() const { return SpecialFlags.value_or(0) >> LockFlagBit & 1; }
    uint32_t SelfGid() const { return Link.SelfInit ? Link.SelfInit->IdCard : 0; }
    bool HasKeptPassword() const { return !_kept.Password.empty() && _kept.Gid == SelfGid(); }

    Base::Event<bool, bool, uint32_t> PkConfirmRequested;    // with a button to leave, locked, the text
    Base::Event<bool> LockBoxChanged;
    Base::Event<> Unlocked;

    // True when it was sent, or waits for the keypad's matrix.
    bool SetLock(const std::string& password) { return Send(OpSet, /*automatic*/ false, password); }
    bool RemoveLock(const std::string& password) { return Send(OpRemove, /*automatic*/ false, password); }
    bool Unlock(const std::string& password);
    bool Send(uint16_t op, bool automatic, const std::string& password);

    enum class BoxAction : int32_t { PinRemove, PinSet, InfoOnly };
    BoxAction LockBoxClick(bool depotHasPassword) const;

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    struct Kept {
        std::string Password;
        uint32_t Gid = 0;
    };
    struct Request {
        uint16_t Op;
        bool Automatic;
        std::string Password;
    };
    struct BoxWanted {
        bool Leave, SwitchOn;
    };

    void SendNow(const Request& request);
    void ShowBox(BoxWanted box);
    void Notice(uint32_t textId) const;
    void OnFlags(uint64_t flags);
    void OnResult(uint16_t op, uint16_t result, bool automatic);
    void OnUnlockRefused(bool automatic);

    Economy::ZelkEcoItems& _items;
    Kept _kept, _proven;    // the last one tried; the last one that the server took
    std::optional<Request> _waitKeyMap;
    std::optional<BoxWanted> _heldBack;    // while the kept password is being tried
};

}
