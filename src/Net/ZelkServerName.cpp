#include "Net/ZelkServerName.h"

#include "Base/Switch.h"
#include "Base/Text.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Social/ChatCtoS.h"

#include <algorithm>
#include <mutex>

namespace Zelk::Net::ZelkServerName {

using Protocol::Game::ChatChannel;

namespace {

constexpr const char* ZoneArg = "-zelkZone";

std::mutex lock;    // guards all of these
bool parentIsRead = false;
std::string parent;
std::string child;
int32_t childIndex = 0;
std::vector<Gate> gates;

bool NamesLine(ChatChannel channel)
{
    switch (channel) {
    case ChatChannel::Private:
    case ChatChannel::Corps:
    case ChatChannel::GateShout:
    case ChatChannel::ZoneShout:
    case ChatChannel::Enounce:
    case ChatChannel::Super:
    case ChatChannel::SpanZone: return true;
    default: return false;
    }
}

}

const Base::Switch zoneName(ZoneArg, "the name of the server's zone", "NAME");

std::string Parent()
{
    const std::lock_guard held(lock);
    if (!parentIsRead && parent.empty())
        parent = NoStar(zoneName.Value());
    parentIsRead = true;
    return parent;
}

void SetParent(std::string_view name)
{
    const std::lock_guard held(lock);
    if (parent.empty())
        parent = NoStar(name);
}

std::string Child()
{
    const std::lock_guard held(lock);
    return child;
}

int32_t ChildIndex()
{
    const std::lock_guard held(lock);
    return childIndex;
}

std::vector<Gate> Gates()
{
    const std::lock_guard held(lock);
    return gates;
}

void SetChild(std::string_view name, std::vector<std::string> allGateNames)
{
    std::sort(allGateNames.begin(), allGateNames.end());
    const std::lock_guard held(lock);
    child = NoStar(name);
    const auto place = std::find(allGateNames.begin(), allGateNames.end(), child);
    childIndex = place == allGateNames.end() ? 0 : int32_t(place - allGateNames.begin()) + 1;
}

bool OnGateList(bool valid, int32_t count, std::string_view data, uint32_t address, uint16_t port)
{
    if (!valid || size_t(count) * GateStateBytes != data.size())
        return false;
    std::vector<Gate> list = Parse(data, count);
    std::stable_sort(list.begin(), list.end(), [](const Gate& a, const Gate& b) { return a.Status < b.Status; });
    {
        const std::lock_guard held(lock);
        gates = list;
    }
    if (list.empty())
        return true;

    std::vector<std::string> names;
    for (const Gate& gate : list)
        names.push_back(gate.Name);
    const auto own =
        std::find_if(list.begin(), list.end(), [&](const Gate& g) { return g.Address == address && g.Port == port; });
    SetChild(own == list.end() ? list.front().Name : own->Name, std::move(names));
    return true;
}

void Fill(Protocol::Game::ChatCtoS& chat)
{
    if (NamesLine(chat.Channel))
        chat.GateName = Child();
    if (chat.Channel == ChatChannel::SpanZone)
        chat.ZoneName = Parent();
    chat.GateIndex = uint8_t(ChildIndex());
}

void Reset()
{
    const std::lock_guard held(lock);
    parentIsRead = false;
    parent.clear();
    child.clear();
    childIndex = 0;
    gates.clear();
}

std::vector<Gate> Parse(std::string_view data, int32_t count)
{
    std::vector<Gate> list;
    for (Protocol::Game::ArchiveReader r(data); int32_t(list.size()) < count && r.Remaining() >= int32_t(GateStateBytes);) {
        Gate& gate = list.emplace_back(Gate{r.U32(), r.U16(), r.U16(), r.U16()});
        const std::string_view name = r.View(GateNameBytes);
        gate.Name = Base::FromLatin1(name.substr(0, name.find('\0')));
    }
    return list;
}

std::string NoStar(std::string_view text) { return Base::Replace(text, "*", ""); }

}
