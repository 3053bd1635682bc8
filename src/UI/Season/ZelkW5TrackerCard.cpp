/*
 * Builds a tracker card for the HUD and enters it in the lists of ZelkW5HudTracker. The Create
 * template makes the root, adds the derived component and then calls Furnish, so labels and button
 * exist once it returns. The derived card writes its texts through LineLabel and reports with
 * SetLines how many count. Height follows from that number, and the tracker asks for it through a
 * stored function.
 */
#include "UI/Season/ZelkW5TrackerCard.h"

#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace HudParts;

Node& ZelkW5TrackerCard::NewRoot(const Ref<HudPlaces>& hud, const Look& look)
{
    return TL(look.name, hud->TrackerRect(), 0, 0, Th().trackerWidth, Head + Line * float(look.lines.size()))->MyNode();
}

void ZelkW5TrackerCard::Furnish(const Look& look)
{
    const Ref<Box> root = Rect();
    // An unseen image over the whole card takes the pointer, so a press anywhere on it reaches the
    // button.
    const Ref<Image> area = Img(Stretch("Tik", root), Unseen);
    area->PointerTarget = true;
    _button = root->Add<Button>();
    _button->SetTransition(Selectable::Transition::None);
    _button->SetTarget(area);
    if (look.click)
        _button->Clicked.Add(look.click);
    ZelkW5OnWorld::Legible(ZelkW5Ui::Section(root, look.heading, 0, Head));

    const Ref<Box> icon = Square("Simge", root, 20, {-look.iconInset, -10}, TopRight);
    ZelkW5Pieces::Drawn(icon, look.icon)->SetKeepsAspect(true);
    if (look.counts)
        _dot = ZelkW5NotifyDot::Add(icon, 12, {2, 2});

    for (const LineLook& line : look.lines) {
        const std::string name = line.name.empty() ? "Satir" + std::to_string(_lines.size() + 1) : line.name;
        // The lines so far give the offset: the second one starts at 26 + 1 + 22 = 49.
        const float y = Head + 1 + Line * float(_lines.size());
        _lines.push_back(
            ZelkW5OnWorld::Legible(Caption(root, name, {10, y, Th().trackerWidth - 14, Line}, "", {.color = line.color})));
        _lines.back()->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    }

    root->SetActive(false);
    auto& cards = look.place == Place::Activities ? ZelkW5HudTracker::ActivityCards : ZelkW5HudTracker::TopCards;
    // First goes to the front of the same list that Top appends to. The stored function holds
    // this, so the entry must not outlive the card; Destroyed removes it.
    cards.insert(look.place == Place::First ? cards.begin() : cards.end(), {root, [this] { return Height(); }});
}

void ZelkW5TrackerCard::Destroyed()
{
    // The place isn't kept, so both lists are searched. Entries whose box is already gone are
    // dropped too.
    for (auto* cards : {&ZelkW5HudTracker::ActivityCards, &ZelkW5HudTracker::TopCards})
        std::erase_if(*cards, [this](const ZelkW5HudTracker::Card& card) { return !card.Rect || card.Rect == Rect(); });
}

Ref<Box> ZelkW5TrackerCard::Rect() const { return Box::Of(MyNode()); }
Label& ZelkW5TrackerCard::LineLabel(size_t index) const { return *_lines.at(index); }
bool ZelkW5TrackerCard::Shown() const { return MyNode().Active(); }
int32_t ZelkW5TrackerCard::Dot() const { return _dot ? _dot->Count : 0; }
void ZelkW5TrackerCard::Click() const { _button->Clicked.Raise(); }

std::string ZelkW5TrackerCard::LineText(size_t index) const
{
    // The first line is never switched off by SetLines, so the count has to be checked as well.
    return index < _lines.size() && _shown > 0 && _lines[index]->MyNode().ActiveSelf() ? _lines[index]->ShownText() : "";
}

void ZelkW5TrackerCard::SetLines(int32_t count)
{
    _shown = count;
    for (size_t i = 1; i < _lines.size(); i++)
        _lines[i]->MyNode().SetActive(std::cmp_less(i, count));
    // Only hiding happens here; a positive count doesn't switch the card on.
    if (count < 1)
        MyNode().SetActive(false);
}

void ZelkW5TrackerCard::SetDot(int32_t count) const
{
    if (_dot && _dot->Count != count)
        _dot->Set(count);
}

}
