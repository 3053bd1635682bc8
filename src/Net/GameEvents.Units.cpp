/*
 * Turns commands about single objects, and lists of changed properties, into events. ObjectCommand
 * builds a UnitReader for one message; that takes the object's id from the first four bytes and
 * lets Para1 choose how the rest is read. Properties walks through the blocks of one message, each
 * with a header and a run of ids and values, and posts one event for each block. Sizes in a
 * message are checked against the bytes that are really there before they are used.
 */
#include "Net/GameEvents.h"

#include "Base/Bytes.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/RideMessages.h"
#include "Protocol/Game/World/UpdateObjReader.h"

/// What objects do.
namespace Zelk::Net {

using namespace Protocol::Game;
using Base::Format;

namespace {

constexpr uint32_t None = 0xFFFFFFFF;

std::string IdText(uint32_t id) { return id == None ? "-" : std::to_string(id); }

// The record reads itself from where the reader stands. What its Read throws passes through
// UnitReader up to ObjectCommand.
template <typename Record>
Record Read(ArchiveReader& reader)
{
    Record record;
    record.Read(reader);
    return record;
}

/// One command of one object. The reader stands behind the object's id.
class UnitReader {
public:
    // Needs at least four bytes, which ObjectCommand checks first: with fewer, the subtraction
    // would wrap around. The message and the reporter are kept as references, so they must outlive
    // this object.
    UnitReader(const SPackMessage& msg, NetReporter& to)
        : _msg(msg),
          _to(to),
          _crid(Base::Load<uint32_t>(msg.Data)),
          _reader(msg.Data, sizeof(uint32_t), int32_t(msg.Data.size() - sizeof(uint32_t)))
    {}

    // A command without a case here is dropped without a word. The handlers use up the one shared
    // reader, so a UnitReader serves for one Run.
    void Run()
    {
        switch (_msg.Para1) {
        case Nucl::NUCL_SETPOS: return SetPos();
        case Nucl::NUCL_SETDIR: return _to.Post(UnitSetDirEvent::Read(_crid, _reader));
        case Nucl::NUCL_USE_ER_ITEM: return UseErItem();
        case Nucl::NUCL_DO_ATTACK: return _to.Post(AttackEvent{_crid, Read<DoAttackInfo>(_reader)});
        case Nucl::NUCL_DAMAGE: return _to.Post(DamageEvent{_crid, Read<DamageInfo>(_reader)});
        case Nucl::NUCL_IDLE: return Position(Read<IdleInfo>(_reader));
        case Nucl::NUCL_MOVE: return _to.Post(ObjMoveEvent{_crid, Read<MoveInfo>(_reader)});
        case Nucl::NUCL_BEAT_BACK: return _to.Post(UnitBeatBackEvent::Read(_crid, _reader));
        // Death looks at Para1 again to tell the two apart.
        case Nucl::NUCL_DEATH:
        case Nucl::NUCL_RELIVE: return Death();
        case Nucl::NUCL_MURECTIFY: return Rectify();
        case Nucl::NUCL_CHANGE_EQUIPMENT: return Equipment();
        case Nucl::NUCL_RIDE: return Ride();
        case Nucl::NUCL_CHANGE_RIDE_EQUIP: return RideEquip();
        case Nucl::NUCL_FLYSTATE: return Fly();
        case Nucl::NUCL_MOUNT: return Mount();
        case Nucl::NUCL_PET_FOLLOW: return PetFollow();
        case Nucl::NUCL_FOLLOWPET_MODE: return FollowPetMode();
        }
    }

private:
    // Takes any record that has PosX and PosZ. Para1 goes along, so the receiver can still tell a
    // set position from an idle one.
    template <typename Info>
    void Position(const Info& info)
    {
        _to.Post(ObjPosEvent{_crid, info.PosX, info.PosZ, _msg.Para1});
    }

    void SetPos()
    {
        const auto info = Read<SetPosInfo>(_reader);
        // The flag for Write is whether the object is the own character; the event is posted for
        // everybody.
        _to.Write(_to.IsOwn(_crid), Format("GS ← SETPOS CRID={0} ({1:F1}, {2:F1})", _crid, info.PosX, info.PosZ));
        Position(info);
    }

    void UseErItem()
    {
        // Read only to get past it: the number that the event carries stands behind these four
        // bytes.
        _reader.U32();
        _to.Post(UseErItemEvent{_crid, _reader.I32()});
    }

    void Death()
    {
        const bool relive = _msg.Para1 == Nucl::NUCL_RELIVE;
        const auto info = Read<DeathInfo>(_reader);
        // Only the own character's death is logged, but the event goes out for each object.
        if (_to.IsOwn(_crid))
            _to.Log("GS ← {0} kendisi ({1:F1}, {2:F1}) tip {3}", relive ? "NUCL_RELIVE" : "NUCL_DEATH", info.PosX, info.PosZ,
                    info.ReliveType);
        _to.Post(DeathEvent{_crid, info, relive});
    }

    void Rectify()
    {
        const auto cell = Read<MuRectifyInfo>(_reader);
        // Cells are given in whole numbers, so cell (3, 7) becomes the point (3.5, 7.5).
        _to.Post(ObjPosEvent{_crid, float(cell.MuX) + 0.5f, float(cell.MuZ) + 0.5f, Nucl::NUCL_MURECTIFY});    // its middle
    }

    void Equipment()
    {
        const auto info = Read<EquipmentInfo>(_reader);
        _to.Log("GS ← NUCL_CHANGE_EQUIPMENT CRID {0} yer {1} şekil {2} eşya {3}", _crid, info.DressPos(), IdText(info.ShapeId),
                IdText(info.ExcelId));
        _to.Post(EquipChangeEvent{_crid, info});
    }

    void Ride()
    {
        // TryParse starts over from the whole message instead of _reader, and wants a place for
        // the id. The event uses _crid, which the constructor has already read.
        uint32_t crid;
        const auto info = RideInfo::TryParse(_msg, crid);
        if (!info)
            return Malformed("NUCL_RIDE");
        _to.Log("GS ← NUCL_RIDE CRID {0} kamçı {1} durum {2}", _crid, IdText(info->RideExcelId), info->State);
        _to.Post(RideEvent{_crid, info->RideExcelId, int32_t(info->State)});
    }

    void RideEquip()
    {
        uint32_t crid;
        const auto info = RideEquipInfo::TryParse(_msg, crid);
        if (!info)
            return Malformed("NUCL_CHANGE_RIDE_EQUIP");
        _to.Post(RideEquipEvent{_crid, info->Pos, info->ShapeId});
    }

    void Fly()
    {
        // This one too begins at the start of the body, id included, and not where _reader stands.
        const auto info = FlyStateInfo::TryParse(_msg.Data);
        if (!info)
            return Malformed("NUCL_FLYSTATE");
        _to.Write(_to.IsOwn(_crid), Format("GS ← NUCL_FLYSTATE CRID {0} durum {1} eşya {2} hat {3} iniş {4}", _crid, info->State,
                                           IdText(info->ExcelId), IdText(info->Line), info->Index));
        _to.Post(FlyStateEvent{_crid, info->State, info->ExcelId, info->Line, info->Index});
    }

    // The callers return with it, so a message of the wrong size gives a warning and no event.
    void Malformed(const char* what) { _to.Warn("{0} boy/sürüm hatalı ({1} B) — atıldı", what, _msg.Data.size()); }

    void Mount()
    {
        _to.Log("GS ← NUCL_MOUNT CRID {0} (binme hazırlığı)", _crid);
        _to.Post(MountEvent{_crid});
    }

    void PetFollow()
    {
        if (const auto flag = OneByte())
            _to.Post(PetFollowEvent{_crid, *flag != 0});
    }

    void FollowPetMode()
    {
        const auto mode = OneByte();
        if (!mode)
            return;
        _to.Log("GS ← NUCL_FOLLOWPET_MODE CRID {0} kip {1}", _crid, *mode);
        _to.Post(FollowPetModeEvent{_crid, *mode});
    }

    // Accepts exactly one byte behind the id, a body of 5 bytes in all. With none or with two left
    // it warns and gives nullopt, and the callers then post nothing.
    std::optional<uint8_t> OneByte()
    {
        if (_reader.Remaining() == 1)
            return _reader.U8();
        _to.Warn("NUCL {0} boy {1} ≠ 5 — atıldı", _msg.Para1, _msg.Data.size());
        return std::nullopt;
    }

    const SPackMessage& _msg;
    NetReporter& _to;
    const uint32_t _crid;
    ArchiveReader _reader;
};

// Chooses the type by the width alone. One byte is read without a sign, the wider ones with it: FF
// gives 255, but FF FF gives −1.
PropValue ToProp(uint16_t id, std::string_view value)
{
    PropValue prop{.Id = id};
    // Fills both forms from one number. The float is rounded where the number needs more than 24
    // bits: 16777217 becomes 16777216.
    const auto whole = [&]<typename T>(T number) {
        prop.I = number;
        prop.F = float(number);
    };
    switch (value.size()) {
    case 1: whole(Base::Load<uint8_t>(value)); break;
    case 2: whole(Base::Load<int16_t>(value)); break;
    // The width does not tell whether four bytes are an int or a float, so the same bits are read
    // both ways: 00 00 80 3F gives 1065353216 and 1.0. Whoever knows the property's id picks the
    // right one.
    case 4:
        prop.I = Base::Load<int32_t>(value);
        prop.F = Protocol::Game::Finite(Base::Load<float>(value));
        // Leaves before Raw is set. The other widths keep their bytes there, also those that have
        // no case above.
        return prop;
    case 8: whole(Base::Load<int64_t>(value)); break;
    }
    prop.Raw = value;
    return prop;
}

}

void GameEvents::ObjectCommand(const SPackMessage& msg, NetReporter& to)
{
    // Without a full id there is no object to speak of, so the message is dropped without a
    // warning.
    if (msg.Data.size() < sizeof(uint32_t))
        return;
    try {
        // Events are posted only after their record has been read to its end, so an underflow
        // leaves nothing half done. Other exceptions go on to the caller.
        UnitReader(msg, to).Run();
    } catch (const ArchiveUnderflowException& error) {
        to.Warn("RECEIVECOMMAND NUCL={0} okunamadı: {1}", msg.Para1, error.what());
    }
}

void GameEvents::Properties(const SPackMessage& msg, NetReporter& to)
{
    constexpr size_t HeaderSize = PropBlock::HeaderSize, IdSize = sizeof(uint16_t);
    std::string_view rest = msg.Data;
    // Para1 is the number of blocks, but the loop also ends when the rest is too short for another
    // header.
    for (uint16_t block = 0; block < msg.Para1 && rest.size() >= HeaderSize; block++) {
        ArchiveReader header(rest);
        // These reads must stay in this order, since each one moves the reader on: size, count,
        // then three ids of four bytes.
        const size_t size = header.U16();
        const uint16_t count = header.U16();
        PropUpdateEvent update{.ActorId = header.U32()};
        update.Crid = header.U32();
        update.SceneRaw = header.U32();

        // The size counts the header too. A smaller one is raised to HeaderSize, so that
        // props.size() - at cannot fall below zero; one beyond the message is cut by substr.
        const std::string_view props = rest.substr(0, std::max(size, HeaderSize));
        size_t at = HeaderSize;
        // The count is only what the header says. If it names 65535 but 20 bytes follow, room is
        // made for 10.
        update.Props.reserve(std::min(size_t(count), (props.size() - at) / IdSize));
        for (uint16_t i = 0; i < count && at + IdSize <= props.size(); i++) {
            const uint16_t id = Base::Load<uint16_t>(props, at);
            at += IdSize;
            // A negative width marks a value that carries its own length in its first byte. That
            // byte is not skipped, so it counts itself: 05 and four more bytes are one value of
            // five. At the end of the block the length is taken as 0.
            int32_t width = UpdateObjReader::PropSize(id);
            if (width < 0)    // the value begins with it
                width = Base::LoadOr<uint8_t>(props, at, 0);
            if (size_t(width) > props.size() - at) {
                // Where the next property would begin is unknown now, so the block ends here. What
                // was read before is still posted, and the next block is found by the size in the
                // header, not by this position.
                to.Warn("UPDATE_OBJ CRID {0}: özellik {1} taşıyor", update.Crid, id);
                break;
            }
            update.Props.push_back(ToProp(id, props.substr(at, size_t(width))));
            at += size_t(width);
        }
        to.Post(std::move(update));
        // Such a size does not lead to a next block; with 0 the same block would be read again and
        // again.
        if (size < HeaderSize)
            return;
        // The size may be larger than what is left, and remove_prefix must not go past the end.
        // The rest is then empty and ends the loop.
        rest.remove_prefix(std::min(size, rest.size()));
    }
}

}
