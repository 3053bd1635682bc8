/*
 * Lays out a single sheet of text samples and registers it as a page. Build fills a canvas from
 * fixed coordinates: sizes and markup on the left, effects, alignment, overflow, turned text and a
 * paragraph on the right. Panel and Text place their boxes the same way, so a label can be given
 * the numbers of the panel behind it.
 */
#include "Gallery/Page.h"

#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

// Here x and y count from the parent's upper left corner, with y downwards; the sign is turned
// because the canvas counts upwards.
Ref<Box> Panel(Ref<Box> parent, float x, float y, float width, float height)
{
    const auto panel = Box::Create("Panel", parent, {{0, 1}, {0, 1}, {0, 1}, {x, -y}, {width, height}});
    panel->Add<Image>()->SetColor(Color::Of(28, 24, 20));
    return panel;
}

// Takes the same coordinates as Panel. Wrapping and alignment are left as the label has them, so
// callers set them afterwards.
Ref<Label> Text(Ref<Box> parent, float x, float y, float width, float height, float size, const Markup& text)
{
    const auto label = Box::Create("Text", parent, {{0, 1}, {0, 1}, {0, 1}, {x, -y}, {width, height}})->Add<Label>();
    label->SetText(text);
    label->SetFontSize(size);
    label->SetColor(Color::Of(232, 222, 200));
    return label;
}

void Build()
{
    const auto canvas = Canvas::Create("Canvas");
    // All numbers below count in a field of 1920 by 1080, not in pixels of the window.
    canvas->SetReferenceSize({1920, 1080});
    const Ref<Box> root = &canvas->Box();
    Panel(root, 0, 0, 1920, 1080);

    float y = 20;
    for (const float size : {11.0f, 12.0f, 13.0f, 14.0f, 16.0f, 18.0f, 22.0f, 28.0f, 40.0f}) {
        Text(root, 20, y, 900, size * 1.3f, size, Markup("{0} Savaşçı Kılıcı ĞÜŞİÖÇ ğüşıöç 1.234.567 Saldırı").With(int(size)))
            ->SetWrap(false);
        // Each line moves the next one down by its own height and 4 more: size 11 takes 14.3, so
        // the second line starts at 38.3. After the last one y is 282.2, where the tagged text
        // goes on.
        y += size * 1.3f + 4;
    }
    // Besides the known tags it holds one unknown tag and a single "<", to show how the parser
    // treats what it cannot read, and a last line of other scripts and signs. The lines with pos
    // tags form columns at fixed shares of the width.
    const auto tags =
        Text(root, 20, y + 10, 900, 400, 18,
             Markup("<b>kalın</b> <i>eğik</i> <u>altı çizgili</u> <s>üstü çizgili</s> <color=#C9A24A>altın</color> "
                    "<color=red>kırmızı</color> <mark=#FFCC0040>işaretli</mark>\n"
                    "<size=130%>büyük</size> <size=12>küçük</size> <cspace=4>aralıklı</cspace> <noparse><b>etiket</b></noparse> "
                    "<bilinmeyen> 5 < 7\n"
                    "Ad<pos=25%>Seviye<pos=50%>Lonca<pos=75%>Puan\nAslan<pos=25%>45<pos=50%>Ejderhalar<pos=75%>12.400\n"
                    "<indent=1.1em><line-indent=-1.1em>• Uzun bir madde işaretli satır, ikinci satırında girintiyi koruyarak "
                    "devam eder ve okunaklı kalır; bu da onun sonudur.\n"
                    "• İkinci madde</line-indent></indent>\n"
                    "中文字体 常用汉字 你好世界 ▲ ✓ ∞ • · … — – › ← ↑ → ↓ ₺"));
    tags->SetParagraphSpacing(20);

    // Effects.
    const auto effect = [&](float top, const char* what) {
        const auto label = Text(root, 960, top, 440, 50, 32, Markup::Plain(what));
        label->SetWrap(false);
        return label;
    };
    // Recolours the dark panel to a middling green, against which both dark outlines and light
    // letters can be seen.
    Panel(root, 950, 10, 460, 420)->Find<Image>()->SetColor(Color::Of(120, 130, 100));
    effect(20, "Düz yazı");
    effect(70, "Dış çizgi 0.22")->SetOutline(0.22f, {0, 0, 0, 0.9f});
    const auto thick = effect(120, "Çizgi 0.3, kalın 0.12");
    thick->SetOutline(0.3f, {0, 0, 0, 1});
    thick->SetDilate(0.12f);
    // The small line further down has the same shadow values, so one setting shows at size 32 and
    // at size 13.
    effect(170, "Yumuşak gölge")->SetUnderlay(TextShade{{0, 0, 0, 0.9f}, {}, 0.35f, 0.5f});
    effect(220, "Sert gölge")->SetUnderlay(TextShade{{0, 0, 0, 1}, {0.6f, -0.6f}, 0, 0});
    effect(270, "Renk geçişi")
        ->SetGradient(TextGradient{{1, 0.9f, 0.5f, 1}, {1, 0.9f, 0.5f, 1}, {0.8f, 0.5f, 0.1f, 1}, {0.8f, 0.5f, 0.1f, 1}});
    const auto spaced = effect(320, "BAŞLIK ARALIĞI");
    spaced->SetCharacterSpacing(12);
    spaced->SetBold(true);
    const auto small = Text(root, 960, 375, 440, 40, 13, Markup::Plain("Küçük yazıda gölge: Can 12.450 / 13.000"));
    small->SetUnderlay(TextShade{{0, 0, 0, 0.9f}, {}, 0.35f, 0.5f});

    // Alignment and overflow.
    for (int i = 0; i < 12; i++) {
        // Three to a row, by whole division: number 7 is in column 1 and row 2, at left 1590 and
        // top 180.
        const float left = 1430 + float(i % 3) * 160, top = 20 + float(i / 3) * 80;
        Panel(root, left, top, 150, 70);
        // Goes through the alignments by number, so the values 0 to 11 of Align have to exist. The
        // text has two lines, which shows how the lines sit to each other as well as in the box.
        Text(root, left, top, 150, 70, 16, Markup::Plain("Ağ yazı\n12"))->SetAlign(Align(i));
    }
    const char* longText = "Uzun bir metin kutusuna sığmayacak kadar uzun olan bu cümle nerede kesilecek görelim bakalım şimdi";
    // One column for each way of overflow, the upper row on one line and the lower one wrapped in
    // a taller box. The third column also fits its size between 9 and 20.
    for (int i = 0; i < 3; i++)
        for (const bool wrap : {false, true}) {
            const float left = 960 + float(i) * 310, top = wrap ? 490 : 450;
            Panel(root, left, top, 300, wrap ? 50 : 30);
            const auto label = Text(root, left, top, 300, wrap ? 50 : 30, 16, Markup::Plain(longText));
            label->SetWrap(wrap);
            label->SetOverflow(i == 0 ? Overflow::Cut : i == 1 ? Overflow::Ellipsis : Overflow::Show);
            if (i == 2)
                label->SetAutoSize(9, 20);
        }
    const auto turned = Text(root, 1860, 600, 200, 30, 18, Markup::Plain("Dönmüş yazı"));
    turned->Box().Turn(-90);
    // Replaces the place given at creation. It is set on the box directly, so y is negative here,
    // unlike in the calls above.
    turned->Box().SetPosition({1880, -560});
    // An empty line parts the two paragraphs, so both the wrapping and the wider line spacing can
    // be seen.
    const auto paragraph = Text(
        root, 960, 570, 600, 480, 16,
        Markup::Plain(
            "Kraliyet Alanı'nın kapıları gün batarken açılır. Muhafızlar, elinde mühürlü mektup olmayan hiç kimseyi içeri almaz; "
            "yine de eski surların doğusunda, çalıların arkasında, yalnızca yerlilerin bildiği dar bir geçit vardır.\n\n"
            "Jilet gibi keskin bir rüzgâr eser oradan. Geçidi bulan savaşçı, fıskiyeli avluya çıkar ve üç kilitli sandığı "
            "görür."));
    paragraph->SetLineSpacing(12);
}

// Keeps the default of three frames.
const Gallery::Page page("text", &Build);

}
