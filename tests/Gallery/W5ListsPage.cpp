/*
 * Builds one page with two windows of made-up data, to show lists, tabs, an input, money rows and
 * bars together. Lists makes the stage and hands its root to Letters and Bars, which each open a
 * window and place their parts by fixed offsets within its body.
 */
#include "Gallery/Page.h"
#include "Gallery/W5Stage.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5List.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

using namespace Zelk;
using namespace Zelk::UI;

namespace {

/// A mail box: tabs, a search, a list with one letter selected, and the money below.
void Letters(const Ref<Box>& root)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Ref<Box> body = Gallery::W5::Window(root, "Posta", {-330, 0}, {560, 640})->Body;
    const float width = body->Width();
    const Ref<Box> strip = ZelkW5Ui::TL("Serit", body, 0, 0, width, look.tabH);
    ZelkW5Input::Create(ZelkW5Ui::TR("Ara", strip, 0, 1, 130, look.inputH), "Ara…");
    ZelkW5TabBar::Create(strip, {"Gelen", "Giden", "Sistem", "Taslaklar"}, look.tabH)->Select(1, false);

    // Takes up 40 to 460 of the body. The money rows at 470 and 500 and the buttons at 540 don't
    // follow by themselves, so a taller list means moving them all.
    const Ref<ZelkW5List> list = ZelkW5List::Create(ZelkW5Ui::TL("Liste", body, 0, 40, width, 420));
    list->Bind = [](ZelkW5List::Row& row, int index) {
        static const std::vector<const char*> subjects = {"Lonca toplantısı bu akşam", "Sattığın kılıcın parası",
                                                          "Çeşme başında buluşalım mı?", "Usta Demirci'den selam",
                                                          "Görev ödülün hazır, Pınarbaşı muhtarı seni bekliyor ve çok sabırsız"};
        // Five subjects serve all 40 rows: index 5 wraps to the first one and reads "6. Lonca
        // toplantısı bu akşam".
        row.text->SetText(Base::Format("{0}. {1}", index + 1, subjects[size_t(index) % subjects.size()]));
    };
    list->SetCount(40);
    // Index 4 has the longest subject, so the selected row also shows what happens to long text.
    list->Select(4);

    ZelkW5MoneyRow::Create(ZelkW5Ui::TL("Para", body, 0, 470, width, 26), "Para", 90)->Set(1234567);
    ZelkW5MoneyRow::Create(ZelkW5Ui::TL("Ucret", body, 0, 500, width, 26), "Ücret", 90)->Set(150);
    const auto answer = ZelkW5Button::Create(body, "Yanitla", "Yanıtla", ZelkW5Button::Kind::Primary);
    ZelkW5Ui::PlaceTL(answer->Rect(), 0, 540);
    const auto remove = ZelkW5Button::Create(body, "Sil", "Sil", ZelkW5Button::Kind::Ghost);
    // Starts from the real width of the first button, so a longer caption there pushes this one
    // along.
    ZelkW5Ui::PlaceTL(remove->Rect(), answer->Rect()->Width() + 8, 540);
}

void Bars(const Ref<Box>& root)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Ref<Box> body = Gallery::W5::Window(root, "Durum", {260, 150}, {440, 280})->Body;
    // Value and Text are set separately and have to agree: 3.624 / 5.033 is 0.72 and 812 / 2.030
    // is 0.4.
    const struct {
        const char* Name;
        Color Fill;
        float Value;
        const char* Text;
    } bars[] = {
        {"Can", look.hp, 0.72f, "3.624 / 5.033"}, {"Mana", look.mp, 0.4f, "812 / 2.030"}, {"Tecrübe", look.xp, 0.93f, "% 93"}};
    float y = 4;
    for (const auto& [name, fill, value, text] : bars) {
        ZelkW5Ui::Text(ZelkW5Ui::TL("Ad", body, 0, y, 80, 20), name, look.sizeBody, look.txt2);
        const auto bar = ZelkW5Bar::Create(ZelkW5Ui::TL("Cubuk", body, 84, y, body->Width() - 84, 20),
                                           look.hud ? look.hud->barFillGray : nullptr, fill, look.sizeSecondary);
        bar->Set(value);
        bar->SetText(text);
        y += 30;
    }
    // The last bar starts at 64 and ends at 84, so the strip at 110 is clear of it.
    const Ref<Box> strip = ZelkW5Ui::TL("Dar", body, 0, 110, body->Width(), look.tabH);
    ZelkW5TabBar::Create(strip, {"Nitelikler", "Beceriler", "Unvanlar", "Başarımlar", "Tarihçe"}, look.tabH);
}

void Lists()
{
    const Ref<Box> root = Gallery::W5::Stage();
    Letters(root);
    Bars(root);
}

const Gallery::Page lists("w5-lists", &Lists, 6);

}
