/*
 * Lists the key bindings, lets the player change them and writes the result. StartAssign() names
 * the binding that waits, CaptureKey() looks for a key and Assign() puts it into _keyPend, which
 * lies over the stored shortcuts until ApplyKeys() writes it. KeyVal() reads through both layers,
 * so a key chosen for one function at once looks lost to the function that had it. Bindings
 * without a row can hold keys too; SettleHiddenKeys() and ApplyKeys() release those that would
 * collide with a visible one.
 */
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkIniFile.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Form.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Engine::Key;
namespace ZelkKeyBindings = Settings::ZelkKeyBindings;

namespace {

// So 1065 is modifier 1 (Ctrl) with virtual key 65 (A), and a value below 1 means no key.
constexpr int32_t FlagUnit = 1000;    // a binding is its modifiers times this, and its key
constexpr const char* DefaultSection = "DefaultOpt";
enum KeyWord : uint32_t { KeyNames = 5105, Ctrl = 5106, Alt = 5107, Shift = 5108 };

/// Keys whose names follow each other behind KeyNames.
constexpr struct {
    // The text's number is KeyNames + offset + (vk - first): for virtual key 112 that is 5105 + 44
    // + 0 = 5149. A key outside these ranges gets no name.
    int32_t first, last, offset;
} VkName[] = {{8, 9, 4},      {12, 13, 6},    {19, 20, 8},    {27, 27, 10},    {32, 41, 11},
              {43, 47, 21},   {48, 57, 70},   {65, 90, 80},   {91, 93, 26},    {96, 110, 29},
              {111, 111, 41}, {112, 135, 44}, {144, 145, 68}, {186, 192, 106}, {219, 222, 113}};

const Settings::ZelkIniFile& Defaults()
{
    // Parsed once, at the first call. If the file can't be loaded the result has no entries, and
    // each default key reads as 0.
    static const Settings::ZelkIniFile defaults = [] {
        const auto file = Engine::Assets::Load<Engine::Assets::TextFile>("Zelk/ayar_varsayilan");
        return Settings::ZelkIniFile::Parse(file ? file->Text : "");
    }();
    return defaults;
}

const Engine::StartHook settle("ZelkW5SettingsUi.Keys", Engine::Wave::AfterFirstScene, &ZelkW5SettingsUi::SettleHiddenKeys);

// The range relies on the order of the enum from RightShift to LeftAlt; AltGr is tested
// separately.
bool IsModifier(Key key) { return (key >= Key::RightShift && key <= Key::LeftAlt) || key == Key::AltGr; }

}

const std::vector<ZelkW5SettingsUi::KeyFn>& ZelkW5SettingsUi::KeyList()
{
    // Built at the first call and then kept, so an action that is added later gets no row.
    static const std::vector<KeyFn> list = [] {
        std::vector<KeyFn> rows;
        KeyHeading heading = KeyHeading::None;
        for (const PlayerAction* const action : PlayerAction::All()) {
            const PlayerActionRow& row = action->Row;
            if (row.Listed == KeyHeading::None)
                continue;
            // The exchange compares with the last heading and remembers the new one in one go.
            // Actions that share a heading must follow each other, or the heading appears again.
            if (std::exchange(heading, row.Listed) != row.Listed)
                rows.push_back({uint32_t(row.Listed)});
            rows.push_back({row.GameText, row.Key});
        }
        return rows;
    }();
    return list;
}

void ZelkW5SettingsUi::BuildKeys(const Ref<Box>& page)
{
    const Ref<Box> area = TL("TusListesi", page, 0, 99, 550, 372),
                   rows = ZelkW5Ui::ScrollView(area, _keysScroll, M::KeyRowStep, /*fromTop*/ true);
    _keysScroll->Viewport()->Stretch(10, 6, 14, 6);
    float y = 0;
    for (const KeyFn& row : KeyList()) {
        if (row.heading()) {
            ZelkW5Pieces::Caption(TL(Base::Format("Baslik_{0}", row.name), rows, 0, y, 520, M::KeyRowStep), Tx(row.name),
                                  {.color = Th().gold});
            Img(TL(Base::Format("Cizgi_{0}", row.name), rows, 0, y + 21, 510, 1), Fade(), Th().goldLo);
        } else {
            ZelkW5Pieces::Caption(TL("Ad_" + row.ini, rows, 0, y + 3, 134, M::RowH), ZelTx(row.name),
                                  {.size = M::LabelSize, .minSize = M::MinText});
            const ZelkW5Form::KeyCell cell(TL("Tus_" + row.ini, rows, 141, y + 4, 363, 17), M::LabelSize,
                                           [this, name = row.ini] { StartAssign(name); });
            // The cell's label and button are kept by binding name. The closure below draws the
            // cell again from KeyVal(), so a key lost to another row disappears there too.
            KeyCells[row.ini] = cell.text;
            _buttons["Tus_" + row.ini] = cell.button;
            _refresh.push_back([this, cell, name = row.ini] { cell.Show(KeyText(KeyVal(name)), Assigning == name); });
        }
        y += M::KeyRowStep;
    }
    // The content's height is the sum of all the steps, headings included, which is what the
    // scroll view has to cover.
    rows->SetHeight(y);
}

// ---- bindings

std::string ZelkW5SettingsUi::KeyText(int32_t value)
{
    if (value < 1)
        return "";
    // For 2112 the flags are 2 and the key is 112, so the text is Tx(5107) for Alt followed by
    // Tx(5149). Ctrl with Alt has no single text and is put together from two.
    const int32_t flags = value / FlagUnit % 5, vk = value % FlagUnit;
    std::string text = flags == ZelkKeyBindings::FlagCtrlAlt ? Tx(Ctrl) + Tx(Alt) : flags ? Tx(KeyNames + uint32_t(flags)) : "";
    for (const auto& names : VkName)
        if (vk >= names.first && vk <= names.last)
            text += Tx(KeyNames + uint32_t(names.offset + vk - names.first));
    return text;
}

int32_t ZelkW5SettingsUi::DefaultKey(std::string_view name)
{
    // A missing or unreadable entry counts as 0, which is "no key" everywhere here.
    return Base::ParseInt(Defaults().Get(DefaultSection, name).value_or("")).value_or(0);
}
int32_t ZelkW5SettingsUi::StoredKey(std::string_view name)
{
    return Base::ParseInt(Settings::ZelkSettings::GetShortcut(name).value_or("")).value_or(0);
}
/// A key that is being tried for another function is lost only as long as it stays there.
int32_t ZelkW5SettingsUi::KeyVal(const std::string& name) const
{
    // A pending 0 also counts: the binding then has no key, whatever is stored.
    if (_keyPend.contains(name))
        return _keyPend.at(name);
    const int32_t stored = StoredKey(name);
    // If 65 is stored for this name and pending for another, this gives 0 while the store keeps
    // 65. Once the other choice is dropped, 65 is back without anything having to be restored.
    return std::ranges::any_of(_keyPend, [stored](const auto& chosen) { return chosen.second == stored; }) ? 0 : stored;
}

/// Also of those that have no row.
std::set<std::string> ZelkW5SettingsUi::Bindings()
{
    std::set<std::string> names;
    for (const KeyFn& row : KeyList())
        if (!row.heading())
            names.insert(row.ini);
    // The entries of every section are taken, and the set drops those that a row has already
    // given.
    for (const Settings::ZelkIniFile::Entry& entry : Defaults().Entries())
        names.insert(entry.Key);
    return names;
}

int32_t ZelkW5SettingsUi::ToVk(Key key)
{
    // Searches the codes 1 to 255 upwards, so the lowest code wins if several give the same key.
    // The 0 for a key without a code makes Assign() refuse it.
    for (int32_t vk = 1; key != Key::None && vk <= 255; vk++)
        if (ZelkKeyBindings::FromVk(vk) == key)
            return vk;
    return 0;
}

void ZelkW5SettingsUi::DefaultKeys()
{
    // This only fills _keyPend; nothing is stored before ApplyKeys(). A row without a default gets
    // 0 and so loses its key.
    for (const KeyFn& row : KeyList())
        if (!row.heading())
            _keyPend[row.ini] = DefaultKey(row.ini);
}

/// Only rows are written. From here on only what they show is active, and what keeps its key without a row: a binding that the
/// player can't see would take a key that seems free.
void ZelkW5SettingsUi::ApplyKeys()
{
    ZelkKeyBindings::Names kept;
    for (const KeyFn& row : KeyList())
        if (!row.heading()) {
            kept.insert(row.ini);
            // Catches the rows that lost their key without being touched. If 65 is pending for A
            // and stored for B, KeyVal(B) is 0 and differs from 65, so 0 is written for B as well
            // and the two don't share the key after saving.
            if (const int32_t value = KeyVal(row.ini); value != StoredKey(row.ini))
                _keyPend[row.ini] = value;
        }
    // The map is emptied before the first write, so code that runs during SetShortcut() finds no
    // pending keys.
    for (const auto& [name, value] : std::exchange(_keyPend, {}))
        Settings::ZelkSettings::SetShortcut(name, std::to_string(value));
    // This has to follow the writes, because IsInList() looks at stored keys and must see the new
    // ones. An action marked Kept holds its key only while no row uses it.
    for (const PlayerAction* const action : PlayerAction::All())
        if (const std::string& name = action->Row.Key; action->Row.Kept && !IsInList(StoredKey(name))) {
            kept.insert(name);
            // An earlier conflict may have released it; now that its key is free it works again.
            ZelkKeyBindings::Released.erase(name);
        }
    for (const Settings::ZelkIniFile::Entry& entry : Defaults().Entries())
        if (Base::EqualsIgnoreCase(entry.Section, DefaultSection) && !kept.contains(entry.Key))
            ZelkKeyBindings::Released.insert(entry.Key);
    ZelkKeyBindings::KeptAfterRelease = std::move(kept);
}

bool ZelkW5SettingsUi::IsInList(int32_t value)
{
    // Without the test for > 0, two unbound functions would count as sharing a key.
    return value > 0
           && std::ranges::any_of(KeyList(), [value](const KeyFn& row) { return !row.heading() && StoredKey(row.ini) == value; });
}

void ZelkW5SettingsUi::SettleHiddenKeys()
{
    const std::vector<KeyFn>& rows = KeyList();
    for (const std::string& name : Bindings()) {
        if (std::ranges::count(rows, name, &KeyFn::ini) > 0)
            continue;
        // Runs at the start, before the player has applied anything. It only adds to Released;
        // taking a name out again is left to ApplyKeys().
        if (IsInList(StoredKey(name)))
            ZelkKeyBindings::Released.insert(name);
    }
}

// ---- waiting for a key

void ZelkW5SettingsUi::StartAssign(const std::string& name)
{
    // While this is set, the Blocked hook installed in the layout code reports true, so the key
    // that is pressed doesn't also trigger its old function.
    Assigning = name;
    _assignFrame = Engine::Time::Frame();
    Refresh();
}

void ZelkW5SettingsUi::CaptureKey()
{
    // A press of the left or right mouse button gives up waiting and leaves the pending keys as
    // they are.
    if (Engine::Input::MouseDown(0) || Engine::Input::MouseDown(1)) {
        Assigning.reset();
        return Refresh();
    }
    if (Engine::Input::KeyDown(Key::Escape))
        return;
    if (Assigning == VoiceKeyAssign)
        return VoiceKeyCapture();
    // Assign() refuses a modifier by itself, so with Ctrl held the loop passes over Ctrl and takes
    // the A, with Ctrl in the flags.
    for (const Key key : Engine::Input::KeysDown())
        if (Assign(key, ZelkKeyBindings::CurrentFlags()))
            return;
}

/// `name` has lost its key to another function. Some have a second one.
void ZelkW5SettingsUi::TellLost(std::string_view name) const
{
    const PlayerAction* const action = PlayerAction::WithKey(name);
    if (!action)
        return;
    // The name may be that of an action's second key. What counts is whether the action's own
    // Row.Key still has a value, and that decides between the two warnings.
    const bool hasAnother = KeyVal(action->Row.Key) > 0;
    ZelkNoticeOut::Show(ZelkNoticeOut::Kind::Warning, "ayarlar",
                        ZelkUiText::T(hasAnother ? "W5.AY.KEY_LOST" : "W5.AY.KEY_UNBOUND", action->KeyTitle()));
}

bool ZelkW5SettingsUi::Assign(Key key, int32_t flags)
{
    // Refusing Tab applies only without modifiers. After a refusal the caller tries the next key
    // that is down, and Assigning stays set.
    if (!Assigning || IsModifier(key) || (key == Key::Tab && flags == 0) || ToVk(key) == 0)
        return false;
    // Ctrl (1) with virtual key 112 gives 1 * 1000 + 112 = 1112.
    const int32_t value = flags * FlagUnit + ToVk(key);
    _keyPend.erase(*Assigning);    // what it was tried with goes back
    std::vector<std::string> lost;
    // The losers must be found before the new value is entered. Afterwards KeyVal() would already
    // give 0 for a stored key of the same value, and nobody would be told.
    for (const std::string& name : Bindings())
        if (name != *Assigning && ZelkKeyBindings::IsActive(name) && KeyVal(name) == value)
            lost.push_back(name);
    _keyPend[*Assigning] = value;
    for (const std::string& name : lost) {
        // Only a pending choice has to be cleared by hand. A stored key is already hidden by
        // KeyVal(), and ApplyKeys() writes the loss if it has a row.
        if (const auto chosen = _keyPend.find(name); chosen != _keyPend.end())
            chosen->second = 0;
        TellLost(name);
    }
    VoiceKeyTaken(ToVk(key), flags);
    Refresh();
    return true;
}

}
