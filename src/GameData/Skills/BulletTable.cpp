/*
 * Loads bullet definitions from an index file and finds them by id. Load passes over entries whose
 * status is not Ok and parses the rest. Parse reads the fields in file order and leaves the
 * optional tail to ReadHitParentTargets. The constructor then builds the index that Find uses.
 */
#include "GameData/Skills/BulletTable.h"

#include "Base/Format.h"
#include "Formats/Effects/BulletEffects.h"
#include "Formats/IO/ByteReader.h"
#include "Formats/Idx/IdxLibrary.h"

namespace Zelk::GameData::Skills {

using Base::Format;
using Formats::Effects::BulletEffects;
using Formats::IO::ByteReader;

namespace {

constexpr uint32_t VersionWithTail = 1;
constexpr uint32_t VersionWithPush = 2;

/// The tail of a record may be damaged without harm: its bullet then hits like most do.
bool ReadHitParentTargets(ByteReader& reader, uint32_t version)
{
    // Records of version 0 have no tail, so nothing is read and the default holds.
    if (version < VersionWithTail)
        return true;
    try {
        // The lists are read only to get past them, as their length is known in no other way. The
        // wanted flag lies 12 bytes behind the last.
        for (int32_t list = 0; list < BulletEffects::ListCount; list++)
            BulletEffects::ReadList(reader, version);
        reader.Skip(12);
        return reader.Flag32();
    } catch (const Base::DataFormatError&) {
        // Only the tail falls back like this. A format error in the fields before it still leaves
        // Parse.
        return true;
    }
}

template <size_t N>
std::string NameIn(const std::string_view (&names)[N], int32_t value)
{
    // With the attack names, 3 gives "Trap" and 9 gives "9". Parse casts the numbers without a
    // range check, so values without a name do reach this point.
    return value >= 0 && value < int32_t(N) ? std::string(names[value]) : std::to_string(value);
}

}

BulletDef BulletDef::Parse(std::string_view data, uint32_t id, std::string_view entryName)
{
    ByteReader reader(data);
    BulletDef bullet{.Id = id, .EntryName = std::string(entryName), .Version = reader.U32()};
    bullet.AttackType = BulletAttackType(reader.I32());
    bullet.FlightMode = reader.I32();
    bullet.BlastOffPoint = reader.I32();
    bullet.BlastOffPlace = reader.I32();
    bullet.BlastOffOffset = reader.Vec3();
    bullet.Missile = reader.Flag32();
    bullet.Angle = reader.F32();
    bullet.Range = reader.F32();
    bullet.ParabolaParam = reader.F32();
    bullet.WeaponRangeAssociate = reader.I32();
    bullet.SpeedAssociate = reader.I32();
    bullet.Speed = reader.F32();
    bullet.HitType = BulletHitType(reader.I32());
    bullet.Radius = reader.F32();
    bullet.Height = reader.F32();
    bullet.Duration = reader.F32();
    bullet.HitNum = reader.U32();
    bullet.RepetitiousHit = reader.Flag32();
    // Stored between two older flags, not at the end, so older records must skip the read.
    if (bullet.Version >= VersionWithPush)
        bullet.PushTarget = reader.Flag32();
    bullet.UseWeaponBulletMesh = reader.Flag32();
    // Has to stay last: after a damaged tail the reader's position means nothing.
    bullet.HitParentTargets = ReadHitParentTargets(reader, bullet.Version);
    return bullet;
}

std::string BulletDef::ToString() const
{
    static constexpr std::string_view attacks[] = {"Direct", "Fake", "Genuine", "Trap", "Follow", "SelfBomb", "TimeBomb"};
    static constexpr std::string_view hits[] = {"Sphere", "Bowed", "Column"};
    return Format("Mermi {0} {1} {2} menzil {3} hız {4} r {5} h {6} süre {7} ≤{8}", Id, NameIn(attacks, int32_t(AttackType)),
                  NameIn(hits, int32_t(HitType)), Range, Speed, Radius, Height, Duration, HitNum);
}

BulletTable BulletTable::Load(const std::filesystem::path& bulletIdxPath)
{
    const auto library = Formats::Idx::IdxLibrary::Open(bulletIdxPath);
    std::vector<BulletDef> bullets;
    // A bullet that is passed over here is simply absent, and Find returns null for it.
    for (const Formats::Idx::IdxEntry& entry : library.Entries())
        if (library.GetStatus(entry) == Formats::Idx::IdxEntryStatus::Ok)
            bullets.push_back(
                Formats::IO::Within([&] { return FileName + (" " + entry.ToString()); },
                                    [&] { return BulletDef::Parse(library.ReadData(entry), entry.Id, entry.Name); }));
    return BulletTable(std::move(bullets));
}

BulletTable::BulletTable(std::vector<BulletDef> bullets) : _bullets(std::move(bullets))
{
    // The first bullet with an id is the one that Find returns; later ones do not replace it.
    for (size_t i = 0; i < _bullets.size(); i++)
        _byId.try_emplace(_bullets[i].Id, i);
}

const BulletDef* BulletTable::Find(uint32_t id) const
{
    const auto found = _byId.find(id);
    return found == _byId.end() ? nullptr : &_bullets[found->second];
}

}
