/*
 * Holds the switch and the choice of the automatic reply and scrolls the chosen text when it is
 * too long. The values live here and are pushed to the private chat after a change and again from
 * Update, so a chat that appears later gets them too.
 */
#include "UI/Social/ZelkW5FriendUi.h"

#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"

namespace Zelk::UI {

std::vector<uint32_t> ZelkW5FriendUi::ReplyIds() { return ZelkW5PrivateChat::AutoReplyIds(); }

void ZelkW5FriendUi::ClickAutoReply(bool on)
{
    _arOnLocal = _arScroll = on;
    SyncAutoReply();
    _arSwitch.Show(on);
}

void ZelkW5FriendUi::ShowReplyList(bool on)
{
    _arPopDown = on;
    _arList->SetActive(on);
    _arList->MyNode().SetLastSibling();
    _arChevron->Turn(on ? 180 : 0);
    if (IsDressed(*this))
        _arPop->SetSprite(ZelkW5Skin::S(on ? "dugme_ikincil_p" : "dugme_ikincil_n"));
}

void ZelkW5FriendUi::PickReply(int32_t i)
{
    // Without this check a bad index would reach both the chat and _arRows.
    if (i < 0 || i >= std::ssize(_arRows))
        return;
    _arSelLocal = i;
    SyncAutoReply();
    _arInfo->SetText(_arRows[size_t(i)]);
    _arOffset = 0;
    _arInfo->Box().SetPosition({});
    ShowReplyList(false);
}

void ZelkW5FriendUi::ScrollReply()
{
    constexpr float first = 1, aSecond = 30;
    if (!_arScroll)
        return;
    // A text 300 wide in a clip of 200 moves left by 30 a second until the offset reaches 100,
    // then starts again at 1. A text that fits counts as at its end straight away and stays at 1.
    const bool isAtEnd = _arInfo->PreferredWidth() <= _arInfoClip->Width() + _arOffset;
    _arOffset = isAtEnd ? first : _arOffset + aSecond * Engine::Time::UnscaledDelta();
    _arInfo->Box().SetPosition({-_arOffset, 0});
}

void ZelkW5FriendUi::SyncAutoReply() const
{
    if (const Ref<ZelkW5PrivateChat> talks = ZelkW5PrivateChat::Instance) {
        talks->AutoReply = _arOnLocal;
        talks->AutoReplySel = _arSelLocal;
    }
}

std::string ZelkW5FriendUi::ReplyInfoText() const { return ZelkW5Pieces::TextOf(_arInfo); }

std::string ZelkW5FriendUi::ReplyLabel() const
{
    return Base::Format("{0}|{1}|{2}|{3}", _arLabel->Text(), _arLabel->FontSizeInUse(), _arLabel->MyNode().Active(),
                        Markup::Hex(_arLabel->Color()));
}

}
