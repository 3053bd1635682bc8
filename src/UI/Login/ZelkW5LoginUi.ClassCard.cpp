// What the create screen tells of the chosen class.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Login/ZelkW5LoginTexts.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Letters.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <map>

namespace Zelk::UI {

using namespace LoginKit;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;
using ZelkW5Ui::TR;

namespace {

// Builds the panel that describes a class on the create screen and fills it for a class index:
// introduction, weapon pictures and rows of stars. BuildClassCard must run first, as
// UpdateClassCard and ShowStars write into the widgets it keeps. The introduction comes from the
// interface texts, weapons and scores from ZelkW5LoginTexts, so an index has to mean the same
// class in both. ClassCardState reads the result back from the widgets themselves.
constexpr float IntroTop = 92, IntroMin = 18, IntroMax = 68, BodyHeight = 246;

std::shared_ptr<Sprite> UiSprite(const std::string& name)
{
    // Both sheets are loaded at the first call and kept from then on. A name found in both gives
    // the sprite of the second sheet; an unknown name gives null, which Put turns into a hidden
    // picture.
    static const auto sprites = [] {
        std::map<std::string, std::shared_ptr<Sprite>> all;
        for (const char* sheet : {"ZelkUI/Tex/ui_25", "ZelkUI/Tex/ui_81"})
            for (const std::shared_ptr<Sprite>& sprite : Engine::Assets::LoadAll<Sprite>(sheet))
                all[sprite->Name] = sprite;
        return all;
    }();
    const auto found = sprites.find(name);
    return found == sprites.end() ? nullptr : found->second;
}

void Put(const Ref<Image>& image, std::shared_ptr<Sprite> sprite)
{
    // Tested before the move: afterwards the pointer is empty and the picture would always be off.
    image->SetEnabled(bool(sprite));
    image->SetSprite(std::move(sprite));
}

Ref<Image> WeaponSlot(std::string_view name, const Ref<Box>& body, float x)
{
    // The ground is inset by 1, which leaves the slot's own colour as a thin border around it.
    const Ref<Box> slot = TL(name, body, x, 40, 72, 72);
    Img(slot, CLine);
    Img(Stretch("Zemin", slot, 1, 1, 1, 1), CGround);
    return Picture(Stretch("Ikon", slot, 5, 5, 5, 5));
}

}

void ZelkW5LoginUi::BuildClassCard()
{
    _cardPanel = TR("Sag", _create, 80, 150, 440, 420);
    Plate(_cardPanel);
    // PickClassIndex looks for the panel in this list to play its entrance again when the class
    // changes.
    _enterCreate.push_back({_cardPanel, {40, 0}, 0.18f});
    const Ref<Box> header = ZelkW5Ui::TopStrip("Baslik", _cardPanel, 6, 6, 6, 70);
    Img(header, Kit().windowHeader);
    _clsName = Gold(T(Stretch("Ad", header, 28, 0, 28, 4), "", 30, CH2, Align::MidlineLeft), 0.2f, 4);

    _cardIntro = T(TL("Tanitim", _cardPanel, 28, IntroTop, 384, IntroMax), "", 15, CBody, Align::TopLeft);
    Wrapped(_cardIntro, 11, ZelkW5Mobil::Grown(15));    // from the start: what is below is placed by its height
    _cardIntro->SetLineSpacing(-4);
    // 174 is the place below the tallest introduction: 92 + 68 + 14. UpdateClassCard moves the
    // body up from there.
    _cardBody = TL("Govde", _cardPanel, 0, 174, 440, BodyHeight);
    _cardBody->Add<ZelkW5LettersAlike>();
    Img(TL("Ayrac", _cardBody, 28, 0, 384, 1), CLine);
    H3(TL("SilahEtiket", _cardBody, 28, 14, 384, 20), ZelkW5Ui::Capitals("W5.CARD.WEAPONS"), Align::MidlineLeft);
    _cardMain = WeaponSlot("AnaSilah", _cardBody, 28);
    _cardSide = WeaponSlot("YanSilah", _cardBody, 112);

    const std::shared_ptr<Sprite> star = UiSprite("ystarf");
    for (size_t r = 0; r < _stars.size(); r++) {
        // Row 0 starts at 128 and row 3 at 218; its label ends at 242, just inside the BodyHeight
        // of 246.
        const float y = 128 + 30 * float(r);
        T(TL("YildizEtiket" + std::to_string(r), _cardBody, 28, y, 262, 24), ZelkUiText::T("W5.CARD.STAR." + std::to_string(r)),
          14, CBody, Align::MidlineLeft)
            ->SetAutoSize(10, 14);
        for (size_t s = 0; s < _stars[r].size(); s++) {
            const Ref<Box> box = TL(Base::Format("Yildiz{0}_{1}", r, s), _cardBody, 300 + 22 * float(s), y + 3, 20, 17);
            // Made before the filled star, so that it lies behind it. Without the sprite it stays
            // empty, which ShowStars checks.
            if (star)
                _stars[r][s].back = Picture(box, star, {0.35f, 0.3f, 0.25f, 0.35f});
            _stars[r][s].filled = Picture(Full("Dolu", box));
        }
    }
}

/// A short introduction pulls the rest up.
void ZelkW5LoginUi::UpdateClassCard(int32_t i)
{
    _cardIntro->SetText(ZelkUiText::T("W5.CARD.INTRO." + std::to_string(i)));
    // Measured after the new text is set. Ink 40 high gives 92 + 40 + 14 = 146 and a panel of 146
    // + 246 + 22 = 414; anything above 68 counts as 68 and gives 442.
    const float top = IntroTop + std::clamp(_cardIntro->Ink().Height, IntroMin, IntroMax) + 14;
    _cardBody->SetPosition({_cardBody->Position().X, -top});
    _cardPanel->SetHeight(top + BodyHeight + 22);
    // Throws for an index outside the table.
    const auto& card = ZelkW5LoginTexts::ClassCards.at(size_t(i));
    Put(_cardMain, UiSprite(card.Main));
    Put(_cardSide, UiSprite(card.Side));
    ShowStars(i);
}

void ZelkW5LoginUi::ShowStars(int32_t i)
{
    const auto& scores = ZelkW5LoginTexts::CardScores(i);
    for (size_t r = 0; r < _stars.size(); r++) {
        // A score of 7 gives 3 full and 1 half: stars 0 to 2 are whole, star 3 is cut in half and
        // the rest stay dark.
        const auto [full, half] = ZelkW5LoginTexts::Stars(scores[r]);
        for (int32_t s = 0; s < int32_t(_stars[r].size()); s++) {
            const Star& star = _stars[r][size_t(s)];
            Put(star.filled, s < full + half ? UiSprite("ystarf") : nullptr);
            // The other branch matters too: a star that was half for the previous class would
            // otherwise stay cut.
            if (half && s == full)
                star.filled->SetFill({.Amount = 0.5f});
            else
                star.filled->SetKind(Engine::Ui::ImageKind::Simple);
            // The dark star shows from the first one that isn't full, so it also fills the missing
            // half of a half star.
            if (star.back)
                star.back->SetEnabled(s >= full);
        }
    }
}

ZelkW5LoginUi::CardState ZelkW5LoginUi::ClassCardState() const
{
    CardState state{.Intro = _cardIntro->Text(), .Main = _cardMain->Enabled(), .Side = _cardSide->Enabled()};
    // Hidden stars don't count. The kind of picture that ShowStars set tells half from full, so a
    // score of 7 reads back as Full 3 and Half 1 in its row.
    for (size_t r = 0; r < _stars.size(); r++)
        for (const Star& star : _stars[r])
            if (star.filled->Enabled())
                (star.filled->Kind() == Engine::Ui::ImageKind::Filled ? state.Half : state.Full)[r]++;
    return state;
}

}
