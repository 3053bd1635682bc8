/*
 * Lays out the guild's voice panel from top to bottom: a status bar with join and leave, three
 * buttons for microphone, speaker and mode, the member list, and a notice bar with a retry button.
 * Build() is the way in and settles the column widths first, because the parts read them from _at
 * as they are created. Member rows are not made there but by Row(), when they are first asked for.
 * Several texts start empty and some buttons hidden, to be filled and shown as the state changes.
 */
#include "UI/Social/ZelkW5GuildVoicePanel.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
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
    // The letters take 42% of the button's height but at least 12, before they grow for phones: a
    // height of 30 gives 12.6, while 28 would give 11.76 and is lifted to 12.
    const float size = ZelkW5Mobil::Grown(std::max(12.0f, 0.42f * at.Height));
    return ZelkW5Pieces::ButtonAt(parent, name, at, Capitals(key), std::move(click), {.kind = kind, .size = size, .minSize = 9});
}

Ref<Image> Disc(const Ref<Box>& parent, const char* name, float x, float size, const std::shared_ptr<Sprite>& shape,
                const Color& color)
{
    return Img(R(name, parent, {0, 0.5f}, {x, 0}, {size, size}), shape, color);
}

}

void ZelkW5GuildVoicePanel::Columns::Widen(float width)
{
    // Has to be worked out before W is overwritten. The shares keep the columns fitting together:
    // with 100 more, the slider starts 30 further right and is 35 wider, so its end moves by 65,
    // just like Value. Mute moves by 70 and widens by 30, which takes its right edge the full 100.
    const float more = width - W;
    W = width;
    Slider += 0.3f * more;
    SliderW += 0.35f * more;
    Value += 0.65f * more;
    Mute += 0.7f * more;
    MuteW += 0.3f * more;
}

Ref<ZelkW5GuildVoicePanel> ZelkW5GuildVoicePanel::Build(const Ref<Box>& host)
{
    const Ref<ZelkW5GuildVoicePanel> panel = host->Add<ZelkW5GuildVoicePanel>();
    // Must come before the parts are built, since nothing here moves them afterwards. The host
    // therefore needs its final width by now.
    if (ZelkW5Mobil::On())
        panel->_at.Widen(host->Width());
    panel->BuildState(host);
    panel->BuildList(host);

    const float width = panel->_at.W;
    const Ref<Box> bar = TL("SesBildiri", host, 0, 384, width, 36);
    panel->_notice =
        Caption(bar, "Yazi", {4, 0, width - 150, 36}, "", {.size = Th().sizeBody, .color = Th().txt, .minSize = LeastText});
    panel->_retry = AddButton(bar, "SesTekrar", "W5.VOICE.RETRY", {width - 136, 3, 136, 30}, [panel] { panel->ClickJoin(); });
    panel->_retry->Rect()->SetActive(false);
    return panel;
}

void ZelkW5GuildVoicePanel::BuildState(const Ref<Box>& host)
{
    const float higher = ZelkW5Mobil::On() ? 10 : 0, barHeight = 36 + higher;    // buttons for fingers
    const Ref<Box> bar = TL("Durum", host, 0, 0, _at.W, barHeight);
    Img(bar, Th().inkSoft.WithAlpha(GroundAlpha));
    _dot = Disc(bar, "Nokta", 16, 12, Circle(), Th().txt3);
    _state =
        Caption(bar, "Yazi", {30, 0, 300, barHeight}, "", {.size = Th().sizeTarget, .color = Th().nameCol, .minSize = LeastText});
    // Join and leave lie in the same place, so only one may be active at a time; leave starts
    // hidden.
    const Engine::Rect right{_at.W - 2 - 164, 2, 164, 32 + higher};
    _join = AddButton(bar, "SesKatil", "W5.VOICE.JOIN", right, [this] { ClickJoin(); }, ZelkW5Button::Kind::Primary);
    _leave = AddButton(bar, "SesAyril", "W5.VOICE.LEAVE", right, [this] { ClickLeave(); });
    _leave->Rect()->SetActive(false);

    // Three equal buttons with two gaps fill the width: for 616 each is 200 wide, and they start
    // at 0, 208 and 416.
    const float gap = 8, third = (_at.W - 2 * gap) / 3;
    const auto column = [=](float i) { return Engine::Rect{i * (third + gap), 46 + 2 * higher, third, 32}; };
    _mic = AddButton(host, "SesMikrofon", "W5.VOICE.MIC_ON", column(0), [this] { ClickMic(); });
    _speaker = AddButton(host, "SesHoparlor", "W5.VOICE.SPK_ON", column(1), [this] { ClickSpeaker(); });
    _mode = AddButton(host, "SesKip", "W5.VOICE.MODE_OPEN", column(2), [this] { ClickMode(); });
}

void ZelkW5GuildVoicePanel::BuildList(const Ref<Box>& host)
{
    // On phones the list starts 26 lower and is 26 shorter, so it ends at 376 either way (116 +
    // 260 or 142 + 234), 8 above the notice bar.
    const float lower = ZelkW5Mobil::On() ? 26 : 0;
    constexpr float margin = 10;    // of the list
    const Ref<Box> header = TL("SesSutunlar", host, 0, 88 + lower, _at.W, 26);
    Img(header, Th().gold.WithAlpha(0.08f));
    const auto caption = [&](const char* name, const char* key, float x, float width, Align align) {
        std::string text = ZelkUiText::T(key);
        // Cuts spaces and colons off the end, so "Name :" becomes "Name". If nothing else is in
        // the text, npos + 1 wraps to 0 and the text ends up empty.
        text.erase(text.find_last_not_of(" :") + 1);
        Captions.push_back(Caption(header, name, {x, 0, width, 26}, "",
                                   {.size = Th().sizeSecondary, .color = Th().txt2, .align = align, .minSize = LeastText}));
        Captions.back()->SetText(text);
    };
    caption("Uye", "W5.VOICE.COL_MEMBER", _at.Name + margin, _at.Slider - _at.Name - margin, Align::MidlineLeft);
    caption("Duzey", "W5.VOICE.COL_VOLUME", _at.Slider + margin, _at.Mute - _at.Slider - margin, Align::MidlineLeft);
    caption("Sustur", "W5.VOICE.COL_MUTE", _at.Mute + margin, _at.MuteW, Align::Center);

    const Ref<Box> area = TL("SesListe", host, 0, 116 + lower, _at.W, 260 - lower);
    Img(area, Th().inkSoft.WithAlpha(GroundAlpha))->PointerTarget = true;
    Ref<Engine::Ui::ScrollView> scroll;
    _list = ZelkW5Ui::ScrollView(area, scroll, 30, /*fromTop*/ true);
    _empty = Caption(Stretch("Bos", area, 30, 20, 30, 20), "",
                     {.size = Th().sizeTarget, .color = Th().txt2, .align = Align::Center, .minSize = LeastText});
    _empty->SetWrap(true);
}

// Returns an existing row as it is, or adds one at the end. New rows must be asked for in order
// without gaps, because their position and callbacks go by i while their place in _rows is simply
// the next one.
ZelkW5GuildVoicePanel::RowView& ZelkW5GuildVoicePanel::Row(int32_t i)
{
    if (i < std::ssize(_rows))
        return _rows[size_t(i)];
    RowView& row = _rows.emplace_back();
    row.rt = TopStrip("Uye" + std::to_string(i), _list, 0, 0, float(i) * RowH, RowH);
    Img(row.rt, Color{1, 1, 1, i % 2 ? 0.03f : 0});
    row.ring = Disc(row.rt, "Halka", 15, 24, Ring(70), Th().jade);
    row.dot = Disc(row.rt, "Nokta", 15, 12, Circle(), Th().txt3);
    row.name = Caption(row.rt, "Ad", {_at.Name, 0, _at.Slider - _at.Name - 8, RowH}, "",
                       {.size = Th().sizeTarget, .color = Th().nameCol, .minSize = LeastText});
    // Covers the same stretch as slider, value and mute button, so it is readable only while those
    // are hidden.
    row.info = Caption(row.rt, "Bilgi", {_at.Slider, 0, _at.Mute + _at.MuteW - _at.Slider, RowH}, "",
                       {.size = Th().sizeSecondary, .color = Th().txt2, .minSize = LeastText});
    row.value = Caption(row.rt, "Deger", {_at.Value, 0, 34, RowH}, "",
                        {.size = Th().sizeSecondary, .color = Th().txt2, .align = Align::MidlineRight, .minSize = LeastText});
    // Half the height of 16 is taken off the middle, which centres the slider in the row. The
    // callback keeps the row's number, not a member, so it stays right when the row comes to show
    // somebody else.
    row.slider = ZelkW5Form::Slider(TL("Duzey", row.rt, _at.Slider, RowH / 2 - 8, _at.SliderW, 16), 0, 100,
                                    [this, i](float value) { OnSlider(i, value); });
    row.mute = AddButton(row.rt, "Sustur", "W5.VOICE.MUTE", {_at.Mute, 4, _at.MuteW, RowH - 8}, [this, i] { ClickMute(i); });
    return row;
}

}
