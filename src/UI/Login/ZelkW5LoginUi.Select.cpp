// The choice of a character: six cards, and the name of who stands on the stage.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Outline.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Login/ZelkW5Character.h"
#include "UI/Login/ZelkW5ClassSymbol.h"
#include "UI/Login/ZelkW5CoreContent.h"
#include "UI/Login/ZelkW5LoginTexts.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace LoginKit;
using ZelkW5LoginTexts::Slots;
using ZelkW5Ui::Capitals;
using ZelkW5Ui::R;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;
using ZelkW5Ui::TR;

namespace {

// A card is 84 high, which leaves a gap of 8 between rows.
constexpr float RowHeight = 92;
constexpr float ClassLeft = 92, ClassAfterSymbol = 118, ClassRight = 322;

}

// ---- building

void ZelkW5LoginUi::BuildSelect()
{
    constexpr Vec2 bottom{0.5f, 0}, corner{0, 0};
    _select = Full("SecimEkrani", _root);
    const Ref<Box> shade = R("SagKarartma", _select, {1, 0.5f}, {}, {760, 0}, {1, 0.5f});
    ShadeH(shade, 0.7f, true);
    shade->SetAnchors({1, 0}, {1, 1});
    BottomBar(_select);
    Emblem(_select);

    _list = TR("Liste", _select, 80, 140, 440, 640);
    _countText = Window(_list, ZelkUiText::T("W5.SELECT.TITLE"));
    // The cards are made once and keep their index. Which character a card stands for changes in
    // RefreshCharacters, through its slot.
    for (int32_t i = 0; i < Slots; i++)
        _cards.push_back(MakeCard(_list, i));
    _delBtn = Ghost(
        R("Sil", _list, {1, 0}, {-24, 18}, {120, 36}, {1, 0}), Capitals("W5.SELECT.DELETE"), [this] { AskDelete(); },
        Kit().iconDelete);
    BuildPlate();
    _begin = Primary(_select, ZelkUiText::T("W5.SELECT.ENTER"), bottom, {0, 14}, {320, 56}, [this] { DoBegin(); }, bottom);

    Ghost(R("Cikis", _select, corner, {80, 20}, {140, 40}, corner), ZelkUiText::T("W5.COMMON.EXIT"), [this] { ClickExit(); });
    // The offset is where the slide starts, the last number its delay in seconds: the list comes
    // first, then the plate.
    _enterSelect.push_back({_list, {40, 0}, 0.1f});
    _enterSelect.push_back({_plate, {0, -20}, 0.25f});
}

void ZelkW5LoginUi::BuildPlate()
{
    _plate = R("Plaka", _select, {0.5f, 0}, {-260, 104}, {460, 74}, {0.5f, 0});    // below the figure, on any screen
    Img(_plate, Kit().windowBackground, {1, 1, 1, 0.92f}, 1.5f);
    Img(Stretch("Serit", _plate, 4, 4, 4, 30), Kit().windowHeader);
    _selName = NameFont(Gold(T(Stretch("Ad", _plate, 12, 6, 12, 28), "", 30, CH2), 0.2f, 4));
    _selInfo = T(Stretch("Bilgi", _plate, 12, 44, 12, 4), "", 14);
}

ZelkW5LoginUi::Card ZelkW5LoginUi::MakeCard(const Ref<Box>& list, int32_t i)
{
    constexpr Vec2 middle{0.5f, 0.5f};
    // Card 0 starts at 80, card 1 at 172, card 5 at 540. The click keeps the index and not the
    // card, since the card is moved into _cards after this.
    const Ref<Box> r = TL("Kart" + std::to_string(i), list, 24, 80 + RowHeight * float(i), 392, 84);
    Card card{.row = Row::Make(r, 0.9f, 6, [this, i] { OnCard(i); })};

    // Each card has two faces on the same row, this one and "Bos" below. RefreshCharacters shows
    // one of them.
    card.filled = Full("Dolu", r);
    const Ref<Box> frame = TL("PortreCerceve", card.filled, 12, 10, 64, 64);
    Img(frame, Kit().windowBackground);
    card.pic = Picture(Stretch("Portre", frame, 4, 4, 4, 4));
    card.name = T(TL("Ad", card.filled, 92, 14, 230, 28), "", 20, CStrong, Align::MidlineLeft, true);
    card.name->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    // With the old gender signs there is no symbol box, and sym stays null. SetCardSymbol has to
    // check for that.
    if (!ZelkW5ClassSymbol::OldGender()) {
        card.sym = Picture(TL("Sembol", card.filled, ClassLeft, 45, 20, 20));
        card.sym->SetEnabled(false);
        const auto outline = card.sym->Box().Add<Engine::Ui::Outline>();
        outline->SetColor({0, 0, 0, 0.6f});
        outline->SetDistance({1, 1});
    }
    card.cls = T(TL("Sinif", card.filled, ClassLeft, 44, ClassRight - ClassLeft, 22), "", 14, ZelkW5Theme::H("#B8A88A"),
                 Align::MidlineLeft);
    const Ref<Box> badge = TR("Seviye", card.filled, 14, 20, 44, 44);
    Img(badge, Kit().windowBackground, {}, 2);
    card.level = Gold(T(Full("Yazi", badge), "", 18, CH2, Align::Midline), 0.15f, 0, false);

    card.empty = Full("Bos", r);
    Img(R("Ikon", card.empty, middle, {-84, 0}, {28, 28}), Kit().iconCreate, CH3);
    T(R("Yazi", card.empty, middle, {14, 0}, {150, 30}), ZelkUiText::T("W5.SELECT.NEW"), 16, CH3, Align::MidlineLeft);
    return card;
}

// ---- filling

const Net::CharSlot* ZelkW5LoginUi::Character(int32_t slot) const
{
    // Searches by slot number, not by place in the list. The pointer leads into the client's own
    // list, so use it at once and don't keep it over a change of that list.
    const auto found = std::ranges::find(_client->Characters, slot, &Net::CharSlot::Slot);
    return found == _client->Characters.end() ? nullptr : &*found;
}

// Fills the cards in the order of the client's list. A card's index is therefore not its
// character's slot: a lone character in slot 3 stands on card 0.
void ZelkW5LoginUi::RefreshCharacters()
{
    const std::vector<Net::CharSlot>& characters = _client->Characters;
    const int32_t count = int32_t(characters.size());
    _charsShown = _unitCount = count;
    for (int32_t i = 0; i < Slots; i++) {
        Card& card = _cards[size_t(i)];
        const bool isFilled = i < count;
        // The -1 marks an empty card: OnCard then opens the create screen, and UnitName returns
        // nothing.
        card.slot = isFilled ? characters[size_t(i)].Slot : -1;
        if (isFilled)
            FillCard(card, characters[size_t(i)]);
        card.filled->SetActive(isFilled);
        card.empty->SetActive(!isFilled);
        // With two characters cards 0 and 1 are filled, card 2 offers a new one and the rest are
        // hidden. With all slots taken there is no empty card.
        card.row.r->SetActive(i <= count);    // behind the characters, one to make another
    }
    _countText->SetText(ZelkUiText::T("W5.SELECT.COUNT", count, Slots));
    SetDeleteEnabled(count > 0);
    constexpr float bottomBar = 92, most = 1;
    // Two characters give three rows, 146 + 3 * 92 = 422. The min keeps a full list from counting
    // a row that does not exist.
    _list->SetHeight(146 + RowHeight * float(std::min(count + 1, Slots)));
    // Position().Y is negative below the top edge. With a height of 768, a Y of -80 and a full
    // list of 698, the room is 596 and the scale about 0.85. The scale never goes above 1.
    const float room = _select->Height() + _list->Position().Y - bottomBar;    // a phone has less than six characters need
    _list->SetScale(std::min(most, room / _list->Height()));
    // The old choice stays if its character still exists, else the first one is taken, else none.
    // It is called even for the same slot, because the cards and the plate need their new state.
    Select(Character(_selectedSlot) ? _selectedSlot : count ? characters[0].Slot : -1);
}

void ZelkW5LoginUi::FillCard(Card& card, const Net::CharSlot& character)
{
    const auto& info = character.Info;
    card.name->SetText(info.CharacterName);
    card.cls->SetText(ClassLabel(info.Profession));
    SetCardSymbol(card, info.Profession);
    card.level->SetText(std::to_string(info.Level));
    card.pic->SetSprite(Portrait(info.Profession));
    card.pic->SetEnabled(bool(card.pic->Sprite()));
}

void ZelkW5LoginUi::SetCardSymbol(const Card& card, int32_t profession)
{
    const std::shared_ptr<Sprite> symbol = card.sym ? ZelkW5ClassSymbol::Of(profession) : nullptr;
    if (card.sym) {
        card.sym->SetSprite(symbol);
        card.sym->SetEnabled(bool(symbol));
    }
    // The label's right edge stays at 322: it is 230 wide without a symbol and 204 wide beside
    // one.
    const float left = symbol ? ClassAfterSymbol : ClassLeft;
    card.cls->Box().SetPosition({left, card.cls->Box().Position().Y});
    card.cls->Box().SetWidth(ClassRight - left);
}

std::optional<std::string> ZelkW5LoginUi::UnitName(int32_t i) const
{
    if (i < 0 || size_t(i) >= _cards.size() || _cards[size_t(i)].slot < 0)
        return {};
    // The name is what the label was given, so it matches the last RefreshCharacters and not a
    // list that has changed since.
    return _cards[size_t(i)].name->Text();
}

// ---- choosing

void ZelkW5LoginUi::ClickExit()
{
    if (_dipping)
        return;
    if (KeyLaunch())
        return QuitGame();    // the line ends with the program, and only if the player says yes
    // Between two screens the connection is cut under the black, so the player does not see its
    // effects on this screen.
    GoTo(Screen::Login, [this] { _client->Disconnect(); });
}

// Changes only what is shown and chosen here, and sends nothing. A slot without a character, such
// as -1, clears the texts and hides the plate.
void ZelkW5LoginUi::Select(int32_t slot)
{
    constexpr float home = 24, chosenHome = 16;
    const int32_t before = std::exchange(_selectedSlot, slot);
    for (const Card& card : _cards) {
        // Empty cards all have slot -1, so without the first test they would all light up when
        // nothing is chosen.
        const bool isChosen = card.slot >= 0 && card.slot == slot;
        card.row.SetChosen(isChosen);
        card.row.r->SetPosition({isChosen ? chosenHome : home, card.row.r->Position().Y});
    }
    const Net::CharSlot* character = Character(slot);
    _selName->SetText(character ? character->Info.CharacterName : "");
    _selInfo->SetText(character ? LevelClass(character->Info.Level, character->Info.Profession) : Markup());
    _plate->SetActive(character);
    // Another class gets its film from SyncPreview. Two characters of one class share it, so a new
    // choice has to start it again here. A refresh of the same slot leaves it running.
    if (character && _char->Profession() == character->Info.Profession && slot != before)
        _char->Restart();
    _begin->SetInteractable(true);
}

bool ZelkW5LoginUi::SelectionLocked() const { return _delPending || DialogOpen(); }

void ZelkW5LoginUi::OnCard(int32_t i)
{
    constexpr float doubleClick = 0.35f;
    if (SelectionLocked())
        return;
    const int32_t slot = _cards.at(size_t(i)).slot;
    if (slot < 0)
        return OpenCreate();
    // The first click chooses a card and the second, within 0.35 seconds, enters with it. Quick
    // clicks on two different cards only change the choice.
    if (slot == _selectedSlot && ZelkW5Time::Now() - _lastClick < doubleClick)
        DoBegin();
    Select(slot);
    _lastClick = ZelkW5Time::Now();
}

void ZelkW5LoginUi::Cycle(int32_t d)
{
    std::vector<int32_t> slots;
    for (const Net::CharSlot& character : _client->Characters)
        slots.push_back(character.Slot);
    if (_dipping || slots.empty())
        return;
    // The list need not be in slot order, and the keys should step through the slots in order.
    std::ranges::sort(slots);
    const auto now = std::ranges::find(slots, _selectedSlot);
    // A choice that is not in the list counts as the first place.
    const int32_t count = int32_t(slots.size()), k = now == slots.end() ? 0 : int32_t(now - slots.begin());
    // Adding count keeps a step back from going below zero: with slots 0, 2 and 5 and slot 0
    // chosen, d = -1 gives (0 - 1 + 3) % 3 = 2, which is slot 5. This holds for d down to -count.
    Select(slots[size_t((k + d + count) % count)]);
}

void ZelkW5LoginUi::DoBegin()
{
    constexpr uint32_t enteringText = 10979;
    constexpr const char* entering = "Sunucu'ya giriş ......";
    if (_dipping || _delPending || DeleteConfirmShown() || DeletePasswordShown())
        return;
    // The request goes out once. Pressing again only repeats the message.
    if (_enterSent)
        return Message(Txt(enteringText, entering));
    if (_selectedSlot < 0) {
        // Having no character and having chosen none are told apart, each with its own text.
        const bool isEmpty = _client->Characters.empty();
        return Modal(isEmpty ? 9001 : 7008, isEmpty ? "Lütfen bir karakter yaratın !" : "Lütfen karakter seçin",
                     "I.SECIM.GIR.SECILI_YOK");
    }
    // A refusal leaves _enterSent unset, so the player can try again.
    if (!_core->MayEnter())
        return;
    // Set before the call, so that whatever EnterGame sets off already finds it true.
    _enterSent = true;
    Message(Txt(enteringText, entering));
    _client->EnterGame(_selectedSlot);
}

}
