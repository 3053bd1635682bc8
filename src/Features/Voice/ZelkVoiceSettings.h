/*
 * Holds no copy of the options: each getter asks the store, and each setter writes there under the
 * prefix P. Volumes are clamped both ways, and a write that changes something is saved before
 * Changed is raised. The store can be swapped at construction, which lets the same logic run on
 * the in-memory one.
 */
#pragma once

#include "Base/Event.h"

#include <map>
#include <memory>
#include <string>

namespace Zelk::Voice {

/// The player's voice choices. Each change is saved at once.
class ZelkVoiceSettings {
public:
    // Part of each saved key, so a different prefix would leave the players' present choices
    // unread.
    static constexpr const char* P = "ZELK.Voice.";
    // Must itself pass KeyOk, because PushToTalkKey() returns it unchecked as the fallback.
    static constexpr int32_t DefaultPushToTalkKey = 'r';

    // Getters must return the given fallback for a missing key; Put relies on this to tell an
    // unset value from a stored one.
    struct IStore {
        virtual ~IStore() = default;
        virtual int32_t GetInt(const std::string& key, int32_t otherwise) const = 0;
        virtual void SetInt(const std::string& key, int32_t value) = 0;
        virtual std::string GetString(const std::string& key, const std::string& otherwise) const = 0;
        virtual void SetString(const std::string& key, const std::string& value) = 0;
        virtual void Save() = 0;
    };
    struct PrefsStore;
    struct MemoryStore : IStore {    // for tests
        int32_t GetInt(const std::string& key, int32_t otherwise) const override;
        void SetInt(const std::string& key, int32_t value) override { Values[key] = std::to_string(value); }
        std::string GetString(const std::string& key, const std::string& otherwise) const override;
        void SetString(const std::string& key, const std::string& value) override { Values[key] = value; }
        void Save() override { Saves++; }

        // The keys here are full ones, with the prefix, as in "ZELK.Voice.InputVolume".
        std::map<std::string, std::string> Values;
        // Goes up by one for each commit, which shows whether a setter really wrote or skipped an
        // equal value.
        int32_t Saves = 0;
    };

    explicit ZelkVoiceSettings(std::shared_ptr<IStore> store = nullptr);    // null: the preferences
    static std::shared_ptr<ZelkVoiceSettings>& Shared();

    // Carries no arguments, so a listener must read again whatever it shows.
    Base::Event<> Changed;

    bool PushToTalk() const;    // never on a phone, which has no key to hold
    // Stored as 1 or 0. The choice is kept even while PushToTalk() answers false because the
    // mobile HUD is wanted.
    void SetPushToTalk(bool on) { Put("PushToTalk", on); }
    int32_t PushToTalkKey() const;
    void SetPushToTalkKey(int32_t key);    // unless it is unfit
    static bool KeyOk(int32_t key);
    static std::string KeyName(int32_t key);

    // Volumes go from 0 to 100. An empty device is the system's own.
    int32_t InputVolume() const { return Volume("InputVolume"); }
    int32_t OutputVolume() const { return Volume("OutputVolume"); }
    void SetInputVolume(int32_t volume) { Put("InputVolume", Clamp(volume)); }
    void SetOutputVolume(int32_t volume) { Put("OutputVolume", Clamp(volume)); }
    std::string InputDevice() const { return Text("InputDevice"); }
    std::string OutputDevice() const { return Text("OutputDevice"); }
    void SetInputDevice(const std::string& id) { PutText("InputDevice", id); }
    void SetOutputDevice(const std::string& id) { PutText("OutputDevice", id); }

    int32_t MemberVolume(uint32_t roleId) const { return Volume(OfMember(roleId, "Volume")); }
    // A member without an entry counts as not muted.
    bool MemberMuted(uint32_t roleId) const { return Int(OfMember(roleId, "Muted"), 0) == 1; }
    // Stored by role id, so the choice outlasts the channel and the session.
    void SetMemberVolume(uint32_t roleId, int32_t volume) { Put(OfMember(roleId, "Volume"), Clamp(volume)); }
    void SetMemberMuted(uint32_t roleId, bool muted) { Put(OfMember(roleId, "Muted"), muted); }

    void ResetDefaults();    // but for the members
    static int32_t Clamp(int32_t value) { return std::clamp(value, 0, 100); }

private:
    static std::string OfMember(uint32_t roleId, const char* what);
    int32_t Int(const std::string& name, int32_t otherwise) const { return _store->GetInt(P + name, otherwise); }
    std::string Text(const std::string& name) const { return _store->GetString(P + name, ""); }
    int32_t Volume(const std::string& name) const;
    void Put(const std::string& name, int32_t value);
    void PutText(const std::string& name, const std::string& value);
    void Commit();

    // Never null, since the constructor puts the preferences in place of a null store.
    const std::shared_ptr<IStore> _store;
};

}
