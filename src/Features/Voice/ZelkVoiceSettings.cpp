/*
 * Reads and writes the voice options through an IStore, which is the engine's preferences unless
 * the constructor is given another. Setters end in Put or PutText, which skip an unchanged value
 * and otherwise store it, save and raise Changed. Stored values are checked again on reading, so a
 * bad volume or key in the store never reaches a caller.
 */
#include "Features/Voice/ZelkVoiceSettings.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Keys.h"
#include "Engine/Core/Preferences.h"
#include "Features/Voice/ZelkVoicePolicy.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Settings/ZelkW5SettingsUi.h"

namespace Zelk::Voice {

namespace Preferences = Engine::Preferences;

struct ZelkVoiceSettings::PrefsStore : IStore {
    int32_t GetInt(const std::string& key, int32_t otherwise) const override { return Preferences::Int(key, otherwise); }
    void SetInt(const std::string& key, int32_t value) override { Preferences::Set(key, value); }
    std::string GetString(const std::string& key, const std::string& otherwise) const override
    {
        return Preferences::Text(key, otherwise);
    }
    void SetString(const std::string& key, const std::string& value) override { Preferences::Set(key, value); }
    void Save() override { Preferences::Save(); }
};

// Numbers are kept as text here: SetInt with 70 stores "70", which is parsed back. Text that is no
// number gives the fallback.
int32_t ZelkVoiceSettings::MemoryStore::GetInt(const std::string& key, int32_t otherwise) const
{
    return Base::ParseInt(GetString(key, "")).value_or(otherwise);
}

std::string ZelkVoiceSettings::MemoryStore::GetString(const std::string& key, const std::string& otherwise) const
{
    const auto found = Values.find(key);
    return found == Values.end() ? otherwise : found->second;
}

ZelkVoiceSettings::ZelkVoiceSettings(std::shared_ptr<IStore> store)
    : _store(store ? std::move(store) : std::make_shared<PrefsStore>())
{}

// Made on the first call. The reference lets a caller put another instance in its place; if it is
// set to null, the next call makes a new one.
std::shared_ptr<ZelkVoiceSettings>& ZelkVoiceSettings::Shared()
{
    static std::shared_ptr<ZelkVoiceSettings> shared;
    return shared ? shared : shared = std::make_shared<ZelkVoiceSettings>();
}

// ---- the key

bool ZelkVoiceSettings::PushToTalk() const { return Int("PushToTalk", 0) == 1 && !UI::ZelkMobileHud::Wanted(); }

// The default 'r' (114) passes. 304 fails because it lies in the modifier range 300 to 313, and
// Escape, both Enter keys and 'y' are refused one by one.
bool ZelkVoiceSettings::KeyOk(int32_t key)
{
    constexpr int32_t last = 322, escape = 27, enter = 13, keypadEnter = 271, firstModifier = 300, lastModifier = 313;
    return key >= 1 && key <= last && key != escape && key != enter && key != keypadEnter && key != 'y'
           && (key < firstModifier || key > lastModifier);
}

int32_t ZelkVoiceSettings::PushToTalkKey() const
{
    const int32_t key = Int("PushToTalkKey", DefaultPushToTalkKey);
    // An unfit stored key is replaced only in the answer; the store keeps it until a fit one is
    // set.
    return KeyOk(key) ? key : DefaultPushToTalkKey;
}

void ZelkVoiceSettings::SetPushToTalkKey(int32_t key)
{
    // An unfit key is dropped silently: nothing is saved and Changed is not raised.
    if (KeyOk(key))
        Put("PushToTalkKey", key);
}

// Goes from the fixed names to letters and digits, then the keypad, then the settings window's
// text: 'r' gives "R" and 259 gives "Num 3". Keys that KeyOk refuses, such as Enter, get a name
// too.
std::string ZelkVoiceSettings::KeyName(int32_t key)
{
    constexpr int32_t keypad0 = 256;
    static const std::map<int32_t, const char*> named = {
        {9, "Tab"},         {13, "Enter"},      {271, "Enter"},    {32, "Boşluk"},    {96, "`"},        {301, "Caps Lock"},
        {303, "Sağ Shift"}, {304, "Sol Shift"}, {305, "Sağ Ctrl"}, {306, "Sol Ctrl"}, {307, "Sağ Alt"}, {308, "Sol Alt"}};
    if (const auto name = named.find(key); name != named.end())
        return UI::ZelkUiText::T(name->second);
    if ((key >= '0' && key <= '9') || (key >= 'a' && key <= 'z'))
        return {char(std::toupper(key))};
    if (key >= keypad0 && key <= keypad0 + 9)
        return "Num " + std::to_string(key - keypad0);
    const std::string ofSettings = UI::ZelkW5SettingsUi::KeyText(UI::ZelkW5SettingsUi::ToVk(Engine::Key(key)));
    // The engine's own name is the last resort, for keys that the settings window leaves blank.
    return Base::IsBlank(ofSettings) ? std::string(Engine::NameOf(Engine::Key(key))) : ofSettings;
}

// ---- the store

std::string ZelkVoiceSettings::OfMember(uint32_t roleId, const char* what)
{
    // Role 42 with "Volume" gives "Member.42.Volume"; the prefix P is added later, on access to
    // the store.
    return Base::Format("Member.{0}.{1}", roleId, what);
}
// Clamped on reading too, since the store may hold anything: 150 comes back as 100.
int32_t ZelkVoiceSettings::Volume(const std::string& name) const { return Clamp(Int(name, ZelkVoicePolicy::DefaultVolume)); }

void ZelkVoiceSettings::Put(const std::string& name, int32_t value)
{
    // INT32_MIN stands for "not stored yet", so a first write goes through even when it equals the
    // default that the getter would give.
    if (Int(name, INT32_MIN) == value)
        return;
    _store->SetInt(P + name, value);
    Commit();
}

void ZelkVoiceSettings::PutText(const std::string& name, const std::string& value)
{
    // A missing key reads as empty, so writing an empty text to it neither saves nor raises
    // Changed.
    if (Text(name) == value)
        return;
    _store->SetString(P + name, value);
    Commit();
}

void ZelkVoiceSettings::ResetDefaults()
{
    // Writes to the store directly instead of through Put, so the whole reset costs one save and
    // one Changed, which comes even if nothing differed.
    for (const std::string name : {"InputDevice", "OutputDevice"})
        _store->SetString(P + name, "");
    for (const std::string name : {"InputVolume", "OutputVolume"})
        _store->SetInt(P + name, ZelkVoicePolicy::DefaultVolume);
    // P must become a string first, as two character pointers can't be added.
    _store->SetInt(std::string(P) + "PushToTalk", 0);
    _store->SetInt(std::string(P) + "PushToTalkKey", DefaultPushToTalkKey);
    Commit();
}

void ZelkVoiceSettings::Commit()
{
    // Saved before the event, so listeners run when the new values are already in the store.
    _store->Save();
    Changed.Raise();
}

}
