#include "Engine/Ui/Image.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Social/ZelkW5GuildVoicePanel.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Form.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkW5Pieces::Caption;

namespace {

constexpr float GroundAlpha = 0.28f, LeastText = 10;

Ref<ZelkW5Button> AddButton(const Ref<Box>& parent, const char* name, const char* key, const Engine::Rect& at,
                            std::function<void()> click, ZelkW5Button::Kind kind = ZelkW5Button::Kind::Ghost)
{
    const Ref<ZelkW5Button> button = ZelkW5Pieces::ButtonAt(parent, name, at, Capitals(key), std::move(click), kind);
    button->label->SetAutoSize(9, ZelkW5Mobil::Grown(std::max(12.0f, 0.42f * at.Height)));
    return button;
}

Ref<Image> Disc(const Ref<Box>& parent, const char* name, float x, float size, const std::shared_ptr<Sprite>& shape,
                const Color& color)
{
    return Img(R(name, parent, {0, 0.5f}, {x, 0}, {size, size}), shape, color);
}

}

Ref<ZelkW5GuildVoicePanel> ZelkW5GuildVoicePanel::Build(const Ref<Box>& host)
{
    const Ref<ZelkW5GuildVoicePanel> panel = host->Add<ZelkW5GuildVoicePanel>();
    panel->BuildState(host);
    panel->BuildList(host);

    const Ref<Box> bar = TL("SesBildiri", host, 0, 384, W, 36);
    panel->_notice = Caption(bar, "Yazi", {4, 0, 360, 36}, "", {.size = Th().sizeBody, .color = Th().txt, .minSize = LeastText});
    panel->_retry = AddButton(bar, "SesTekrar", "W5.VOICE.RETRY", {W - 136, 3, 136, 30}, [panel] { panel->ClickJoin(); });
    panel->_retry->Rect()->SetActive(false);
    return panel;
}

void ZelkW5GuildVoicePanel::BuildState(const Ref<Box>& host)
{
    const float higher = ZelkW5Mobil::On() ? 8 : 0, barHeight = 36 + higher;    // buttons for fingers
    const Ref<Box> bar = TL("Durum", host, 0, 0, W, barHeight);
    Img(bar, Th().inkSoft.WithAlpha(GroundAlpha));
    _dot = Disc(bar, "Nokta", 16, 12, Circle(), Th().txt3);
    _state =
        Caption(bar, "Yazi", {30, 0, 300, barHeight}, "", {.size = Th().sizeTarget, .color = Th().nameCol, .minSize = LeastText});
    const Engine::Rect right{W - 2 - 164, 2, 164, 32 + higher};
    _join = AddButton(bar, "SesKatil", "W5.VOICE.JOIN", right, [this] { ClickJoin(); }, ZelkW5Button::Kind::Primary);
    _leave = AddButton(bar, "SesAyril", "W5.VOICE.LEAVE", right, [this] { ClickLeave(); });
    _leave->Rect()->SetActive(false);

    constexpr float gap = 8, third = (W - 2 * gap) / 3;
    const auto column = [higher](float i) { return Engine::Rect{i * (third + gap), 46 + 2 * higher, third, 32}; };
    _mic = AddButton(host, "SesMikrofon", "W5.VOICE.MIC_ON", column(0), [this] { ClickMic(); });
    _speaker = AddButton(host, "SesHoparlor", "W5.VOICE.SPK_ON", column(1), [this] { ClickSpeaker(); });
    _mode = AddButton(host, "SesKip", "W5.VOICE.MODE_OPEN", column(2), [this] { ClickMode(); });
}

void ZelkW5GuildVoicePanel::BuildList(const Ref<Box>& host)
{
    const float lower = ZelkW5Mobil::On() ? 22 : 0;
    const Ref<Box> header = TL("SesSutunlar", host, 0, 88 + lower, W, 26);
    Img(header, Th().gold.WithAlpha(0.08f));
    const auto caption = [&](const char* name, const char* key, float x, float width, Align align) {
        std::string text = ZelkUiText::T(key);
        text.erase(text.find_last_not_of(" :") + 1);
        Captions.push_back(Caption(header, name, {x, 0, width, 26}, "",
                                   {.size = Th().sizeSecondary, .color = Th().txt2, .align = align, .minSize = LeastText}));
        Captions.back()->SetText(text);
    };
    caption("Uye", "W5.VOICE.COL_MEMBER", 46, 190, Align::MidlineLeft);
    caption("Duzey", "W5.VOICE.COL_VOLUME", 246, 170, Align::MidlineLeft);
    caption("Sustur", "W5.VOICE.COL_MUTE", 422, MuteW, Align::Center);

    const Ref<Box> area = TL("SesListe", host, 0, 116 + lower, W, 260 - lower);
    Img(area, Th().inkSoft.WithAlpha(GroundAlpha))->PointerTarget = true;
    Ref<Engine::Ui::ScrollView> scroll;
    _list = ZelkW5Ui::ScrollView(area, scroll, 30, /*fromTop*/ true);
    _empty = Caption(Stretch("Bos", area, 30, 20, 30, 20), "",
                     {.size = Th().sizeTarget, .color = Th().txt2, .align = Align::Center, .minSize = LeastText});
    _empty->SetWrap(true);
}

ZelkW5GuildVoicePanel::RowView& ZelkW5GuildVoicePanel::Row(int32_t i)
{
    if (i < std::ssize(_rows))
        return _rows[size_t(i)];
    RowView& row = _rows.emplace_back();
    row.rt = TopStrip("Uye" + std::to_string(i), _list, 0, 0, float(i) * RowH, RowH);
    Img(row.rt, Color{1, 1, 1, i % 2 ? 0.03f : 0});
    row.ring = Disc(row.rt, "Halka", 15, 24, Ring(70), Th().jade);
    row.dot = Disc(row.rt, "Nokta", 15, 12, Circle(), Th().txt3);
    row.name = Caption(row.rt, "Ad", {ColName, 0, 192, RowH}, "",
                       {.size = Th().sizeTarget, .color = Th().nameCol, .minSize = LeastText});
    row.info = Caption(row.rt, "Bilgi", {ColSlider, 0, 250, RowH}, "",
                       {.size = Th().sizeSecondary, .color = Th().txt2, .minSize = LeastText});
    row.value = Caption(row.rt, "Deger", {ColValue, 0, 34, RowH}, "",
                        {.size = Th().sizeSecondary, .color = Th().txt2, .align = Align::MidlineRight, .minSize = LeastText});
    row.slider = ZelkW5Form::Slider(TL("Duzey", row.rt, ColSlider, RowH / 2 - 8, SliderW, 16), 0, 100,
                                    [this, i](float value) { OnSlider(i, value); });
    row.mute = AddButton(row.rt, "Sustur", "W5.VOICE.MUTE", {ColMute, 4, MuteW, RowH - 8}, [this, i] { ClickMute(i); });
    return row;
}

}
