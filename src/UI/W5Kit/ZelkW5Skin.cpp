/*
 * Loads the skin's sprites and fonts from one table and hands them out by name, with helpers that
 * style labels and pictures. Boot runs through skinHook, empties both maps and sets pending to the
 * table's size; fonts are loaded at once and sprites through callbacks, and each entry counts
 * pending down in Done. With the last one Loaded is raised and On can turn true. Until then, and
 * while Disabled is set, S and the font getters may give null, which Style and TitleStyle allow
 * for by leaving the font alone.
 */
#include "UI/W5Kit/ZelkW5Skin.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5TitleCaps.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <map>

namespace Zelk::UI {

namespace {

constexpr std::string_view FontMark = "font/";

std::vector<ZelkW5SkinTablo> Table()
{
    constexpr std::string_view sprites =
        "anahtar_acik anahtar_dugme_acik anahtar_dugme_kapali anahtar_kapali ayrac baslik baslik_susu cubuk_dolgu cubuk_yol "
        "dugme_birincil_d dugme_birincil_h dugme_birincil_n dugme_birincil_p dugme_hayalet_d dugme_hayalet_h dugme_hayalet_n "
        "dugme_hayalet_p dugme_ikincil_d dugme_ikincil_h dugme_ikincil_n dugme_ikincil_p dugme_tehlikeli_d dugme_tehlikeli_h "
        "dugme_tehlikeli_n dugme_tehlikeli_p guc_zemin halka ikon_agac ikon_ates ikon_damla ikon_govde ikon_hedef ikon_kalkan "
        "ikon_kalp ikon_kilic ikon_kitap ikon_metal ikon_ruzgar ikon_simsek ikon_su ikon_tac ikon_toprak ikon_tuy ikon_yildiz "
        "ikon_yumruk golge ipucu isik kapat_h kapat_n kapat_p kaydirma_tutamak kaydirma_tutamak_h kaydirma_yol kose pencere "
        "satir_ustunde satir_zebra sekme_h sekme_n sekme_on tus yuva yuva_basili yuva_q0 yuva_q1 yuva_q2 yuva_q3 yuva_q4 yuva_q5 "
        "yuva_ustunde";
    std::vector<ZelkW5SkinTablo> table;
    for (const std::string_view name : Base::Split(sprites, ' '))
        table.push_back({std::string(name), "Zelk/W5/Art/Skin#" + std::string(name)});
    // The left name is the one the getters ask for, the right one the file behind it: BodyFont
    // looks up AlegreyaSans-Regular and gets Lato-Regular.
    for (const auto& [name, file] : {std::pair("AlegreyaSans-Regular", "Lato-Regular"),
                                     {"AlegreyaSans-Medium", "Lato-Bold#capitals"},
                                     {"AlegreyaSans-Bold", "Lato-Bold"},
                                     {"AlegreyaSC-Bold", "Vollkorn-SemiBold#capitals"}})
        table.push_back({std::string(FontMark) + name, std::string("Zelk/Fonts/") + file});
    return table;
}

}

const std::vector<ZelkW5SkinTablo> ZelkW5SkinTablo::Girisler = Table();

namespace ZelkW5Skin {

using Engine::Ui::Font;

namespace {

std::map<std::string, std::shared_ptr<Sprite>, std::less<>> sprites;
std::map<std::string, std::shared_ptr<Font>, std::less<>> fonts;
int pending = -1;    // before it is asked for

void Done()
{
    if (--pending > 0)
        return;
    Base::Log::Info("[W5-KIT] yüklendi: {0} doku, {1} yazı tipi", sprites.size(), fonts.size());
    Loaded.RaiseGuarded("ZelkW5Skin");
}

void Ask(std::string key, std::string name)
{
    Icerik::ZelkIcerik::Load<Sprite>({std::move(key)}, [name = std::move(name)](std::shared_ptr<Sprite> sprite) {
        if (sprite)
            sprites[name] = std::move(sprite);
        // A sprite that didn't come is counted, too; otherwise pending would never reach 0 and the
        // skin would stay off.
        Done();
    });
}

std::shared_ptr<Font> FontNamed(std::string_view name)
{
    const auto found = fonts.find(name);
    return Disabled || found == fonts.end() ? nullptr : found->second;
}

// Objects of one file are built from top to bottom, so the table and both maps exist before this
// hook does.
const Engine::StartHook skinHook("ZelkW5Skin", Engine::Wave::BeforeFirstScene, &Boot);

}

void Boot()
{
    sprites.clear();
    fonts.clear();
    // Set to the full number before the loop, as entries may finish while it still runs and
    // mustn't reach 0 early.
    pending = int(ZelkW5SkinTablo::Girisler.size());
    // Where a small i becomes something else than I, keys ending in #capitals are changed to
    // #turkishCapitals; other keys stay as they are.
    const char* const capitals = ZelkW5Ui::Up("i") == "I" ? "#capitals" : "#turkishCapitals";
    for (const ZelkW5SkinTablo& entry : ZelkW5SkinTablo::Girisler)
        if (entry.Name.starts_with(FontMark)) {    // at once: windows that are built before all else has come need them, too
            if (auto font = Engine::Assets::Load<Font>(Base::Replace(entry.Key, "#capitals", capitals)))
                fonts[entry.Name.substr(FontMark.size())] = std::move(font);
            Done();
        } else {
            Ask(entry.Key, entry.Name);
        }
}

bool Ready() { return pending == 0; }
size_t LoadedCount() { return sprites.size(); }
// Without a single sprite the skin counts as off, and the Dress functions leave things plain.
bool On() { return !Disabled && Ready() && !sprites.empty(); }

std::shared_ptr<Sprite> S(std::string_view name)
{
    const auto found = sprites.find(name);
    return Disabled || found == sprites.end() ? nullptr : found->second;
}

std::shared_ptr<Font> BodyFont() { return FontNamed("AlegreyaSans-Regular"); }
std::shared_ptr<Font> BoldFont() { return FontNamed("AlegreyaSans-Bold"); }
std::shared_ptr<Font> CaptionFont() { return FontNamed("AlegreyaSans-Medium"); }
std::shared_ptr<Font> TitleFont() { return FontNamed("AlegreyaSC-Bold"); }

Vec2 WindowSize(Boy b) { return b == Boy::S ? Vec2{480, 360} : b == Boy::M ? Vec2{900, 730} : Vec2{1280, 800}; }
float ButtonHeight(Boy b) { return b == Boy::S ? 28 : b == Boy::M ? 36 : 44; }

// ---- texts and pictures

Ref<Label> Txt(const Ref<Box>& r, std::string_view s, float size, const Color& c, Align a, bool bold)
{
    return Style(ZelkW5Ui::Text(r, s, size, c, a, bold), size, c, bold);
}

Ref<Label> Style(const Ref<Label>& t, float size, const Color& c, bool bold)
{
    if (!t)
        return {};
    // A caption font that is already on the label is kept. It is checked for null first, since a
    // missing one would otherwise equal a label without a font.
    const bool isCaption = CaptionFont() && t->Style().Font == CaptionFont();
    const std::shared_ptr<Font> heavy = isCaption ? CaptionFont()
                                        : bold    ? BoldFont()
                                                  : nullptr,
                                font = heavy ? heavy : BodyFont();
    if (font)
        t->SetFont(font);
    // The bold flag is set only when no heavier font is at hand, so that a bold face isn't
    // thickened twice.
    t->SetBold(bold && !heavy);
    t->SetFontSize(size);
    t->SetColor(c);
    t->SetCharacterSpacing(0);
    t->StopAutoSize();
    // Here size is the lower bound and the larger of Text and Legible the upper one, which
    // replaces the fixed size set above.
    if (ZelkW5Mobil::On()) {
        t->SetFontSize(ZelkW5Mobil::Text(size));
        t->SetAutoSize(size, std::max(ZelkW5Mobil::Text(size), ZelkW5Mobil::Legible(size)));    // where its place allows
    }
    return ZelkW5Ui::Soft(t, 0.75f);
}

Ref<Label> TitleStyle(const Ref<Label>& t, float size, const Color& c, float spacing)
{
    if (!t)
        return {};
    if (const auto caps = t->MyNode().Find<ZelkW5TitleCaps>())
        caps->DestroyNow();
    if (TitleFont())
        t->SetFont(TitleFont());
    t->SetFontSize(size);
    t->SetColor(c);
    t->SetCharacterSpacing(spacing);
    t->SetBold(false);
    t->StopAutoSize();
    // A long title stays on one line and runs past its box.
    t->SetWrap(false);
    t->SetOverflow(Engine::Ui::Overflow::Show);
    return ZelkW5Ui::Soft(t, 0.85f);
}

Ref<Image> Img(const Ref<Box>& r, std::string_view sprite, const Color& c)
{
    constexpr float artPixels = 2;    // a unit, so that it is sharp on the largest screens
    return ZelkW5Ui::Img(r, S(sprite), c, artPixels);
}

Ref<Image> Icon(const Ref<Box>& parent, std::string_view name, float x, float y, float size, const Color& c)
{
    const Ref<Image> icon = Img(ZelkW5Ui::TL("Ikon", parent, x, y, size, size), "ikon_" + std::string(name), c);
    icon->SetKeepsAspect(true);
    return icon;
}

}

}
