/*
 * Finds the files behind asset names, makes assets of them and remembers the outcome by type and
 * path. Load does it at once: a known entry, else a file from Find, else a part of a whole, and
 * Keep notes the result even if there is none. LoadLater has a file read in the background, waits
 * in LoadNeeds for what it asks for, and ends in Complete, which tells the listeners. The tables
 * have no lock: what runs here in the background touches only the type's rules and its own
 * Pending.
 */
#include "Engine/Assets/Assets.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/OrderedMap.h"
#include "Base/Program.h"
#include "Base/Text.h"
#include "Base/TypeName.h"
#include "Engine/Assets/AssetKind.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/Folders.h"

#include <tuple>
#include <typeindex>
#include <unordered_map>

namespace Zelk::Engine::Assets {

namespace {

using Asset = std::shared_ptr<void>;

struct Entry {
    enum { Loading, Missing, Made } State = Loading;
    Asset Held;
    std::weak_ptr<void> Released;    // somebody else may still have it
    std::weak_ptr<void> Next;        // of a later load of the whole

    // Asking holds a released asset again. Released goes before Next, so as long as somebody has
    // the old copy, others get that one too.
    Asset Get()
    {
        if (!Held)
            Held = Released.lock();
        if (!Held)
            Held = Next.lock();
        return Held;
    }
    // Call it only with Held set: otherwise Released would be overwritten with nothing, and a
    // living asset forgotten.
    void Release()
    {
        Released = Held;
        Held = nullptr;
    }
    bool Gone() const { return State == Made && !Held && Released.expired() && Next.expired(); }
};

/// An asset that another thread reads, or that waits for what it needs.
struct Pending {
    Assets::File File;
    Detail::AnyFinish Finish;
    std::vector<Detail::Listener> Listeners;
    std::vector<std::weak_ptr<const Pending>> WaitsFor;
    size_t Come = 0;    // of what it needs, and itself

    void Tell(float progress) const
    {
        for (const Detail::Listener& listener : Listeners)
            listener.Progress(progress);
    }
    // Follows the chain: if A waits for B and B for C, A awaits C. Those that have ended are
    // expired and don't count.
    bool Awaits(const Pending& other) const
    {
        return this == &other || std::any_of(WaitsFor.begin(), WaitsFor.end(), [&](const auto& each) {
                   const auto pending = each.lock();
                   return pending && pending->Awaits(other);
               });
    }
};

template <typename Value>
using ByPath = std::unordered_map<std::string, Value, Base::KeyHash, std::equal_to<>>;

struct Type {
    const std::type_info& Info;
    std::optional<Detail::AnyRules> Rules;    // for files of its own
    std::vector<Detail::AnyWhole> Wholes;     // what has it as parts
    std::function<size_t(const void*)> Bytes;
    ByPath<Entry> Entries = {};
    ByPath<std::shared_ptr<Pending>> Coming = {};
};

using TypeList = std::unordered_map<std::type_index, Type>;

/// Never destroyed: assets may be asked for until the very end.
TypeList& Types()
{
    // Made at the first call, so that a global Kind can add itself whichever source starts first.
    static auto& types = *new TypeList();
    return types;
}

Type& TypeOf(const std::type_info& info)
{
    const auto known = Types().find(info);
    if (known == Types().end())
        throw Base::InvalidState("no file becomes a " + std::string(Base::TypeName(info)));
    return known->second;
}

// Leaves a type that is there as it is, so files and wholes can be added in either order.
// References to a Type stay valid when the map grows, which the background work relies on.
Type& AddType(const std::type_info& info) { return Types().try_emplace(info, Type{info, {}, {}, {}}).first->second; }

struct Address {
    std::string_view Path, Part;
    // "Figures/Guard#Idle" becomes the path "Figures/Guard" and the part "Idle"; without '#' the
    // part is empty. Both are views, so the text must outlive the address.
    explicit Address(std::string_view path) : Path(path.substr(0, path.find('#')))
    {
        if (Path.size() < path.size())
            Part = path.substr(Path.size() + 1);
    }
};

// ---- folders

std::vector<std::string>& Folders()
{
    static auto& folders = *new std::vector<std::string>();
    return folders;
}

std::optional<File> Find(const Type& type, const Address& address)
{
    // A name with a part is a file of this type only if Read looks at parts; otherwise the part is
    // sought in a whole.
    if (!type.Rules || (!address.Part.empty() && !type.Rules->PartsInFile))
        return {};
    // The root counts before the extension: the last extension in the first root wins over the
    // first extension in the second.
    for (const std::string& root : Roots()) {
        const auto place = Base::Files::Below(root, address.Path);
        if (!place)
            return {};
        for (const std::string_view extension : type.Rules->Extensions) {
            std::string full = place->string().append(extension);
            if (Base::Files::Exists(full))
                return File{.Path = std::string(address.Path),
                            .Part = std::string(address.Part),
                            .Name = std::string(address.Path).append(extension),
                            .FullName = std::move(full),
                            .Needs = {}};
        }
    }
    return {};
}

// ---- making them

/// Reports what was thrown, and gives the stand-in.
Asset Damaged(const Type& type, const File& file)
{
    // Works only inside a catch block, where there is a current exception.
    const std::exception_ptr error = std::current_exception();
    Base::Log::Exception(Base::Contains(Base::Message(error), file.Name) ? "assets" : file.Name, error);
    Asset standIn;
    if (type.Rules->StandIn)
        Base::Guard::Run(file.Name, [&] { standIn = type.Rules->StandIn(); });
    return standIn;
}

Asset FromFile(const Type& type, File& file)
{
    try {
        const Detail::AnyFinish finish = type.Rules->Read(file);
        return finish();
    } catch (...) {
        return Damaged(type, file);
    }
}

Asset FromWhole(const Type& type, const Address& address)
{
    // Loading a whole also enters its parts through AddParts. With an empty part, Find gives the
    // first one.
    for (const Detail::AnyWhole& whole : type.Wholes)
        if (const Asset found = Detail::Load(whole.Type, address.Path))
            if (Asset part = whole.Find(found.get(), address.Part))
                return part;
    return nullptr;
}

// An entry whose asset is gone counts as unknown, so it is loaded anew. Missing and Loading ones
// are known; callers must expect Get to give null.
Entry* Known(Type& type, std::string_view path)
{
    const auto place = type.Entries.find(path);
    return place == type.Entries.end() || place->second.Gone() ? nullptr : &place->second;
}

/// Its parts can be asked for, and are listed, as if each had been loaded. One that has outlived an earlier load stays, and leaves
/// its place to the new one when it ends.
void AddParts(const std::type_info& whole, const Asset& asset, const std::string& path)
{
    for (auto& [index, type] : Types())
        for (const Detail::AnyWhole& each : type.Wholes)
            if (asset && each.Type == whole)
                for (const auto& [name, part] : each.All(asset.get())) {
                    // A clip Idle in "Figures/Guard" is entered as "Figures/Guard#Idle" among the
                    // clips. An entry that is Missing or still Loading is replaced.
                    if (Entry* const known = Known(type, path + "#" + name); known && known->State == Entry::Made)
                        known->Next = part;
                    else
                        type.Entries[path + "#" + name] = {Entry::Made, part, {}, {}};
                }
}

Asset Keep(Type& type, const std::string& path, Asset asset)
{
    // A failure is noted as Missing, so the disk isn't asked again for the same name until
    // LookAgain.
    type.Entries[path] = {asset ? Entry::Made : Entry::Missing, asset, {}, {}};
    AddParts(type.Info, asset, path);
    return asset;
}

// ---- in the background

void Complete(Type& type, const std::string& path, const std::function<Asset()>& make)
{
    // If Load has made the asset in the meantime, that one is handed out and `make` is never
    // called, so there are no two copies.
    Entry* const known = Known(type, path);    // somebody may have been in a hurry
    const Asset asset = known ? known->Get() : Keep(type, path, make());
    // Taken out before anyone is told: a listener that asks for the same path must find the entry,
    // not a load that has already ended.
    const std::shared_ptr<Pending> pending = std::move(type.Coming[path]);
    type.Coming.erase(path);
    for (const Detail::Listener& listener : pending->Listeners)
        listener.Finish(asset);
}

void FinishFile(Type& type, const std::string& path, const Pending& pending)
{
    Complete(type, path, [&] {
        try {
            return pending.Finish();
        } catch (...) {
            return Damaged(type, pending.File);
        }
    });
}

void LoadNeeds(Type& type, const std::string& path, const std::shared_ptr<Pending>& self)
{
    // Called once for each need and once for the file itself. Two needs give a progress of 1/3,
    // 2/3 and 1, and the third call finishes the file.
    const auto come = [&type, path, self] {
        self->Tell(float(++self->Come) / float(self->File.Needs.size() + 1));
        if (self->Come > self->File.Needs.size())
            FinishFile(type, path, *self);
    };
    for (const auto& [needed, neededPath] : self->File.Needs) {
        Type& other = TypeOf(*needed);
        const auto coming = other.Coming.find(neededPath);
        // If A and B need each other and A already waits for B, B counts A as come and finishes;
        // then A can.
        if (coming != other.Coming.end() && coming->second->Awaits(*self)) {    // each would wait for the other
            come();
            continue;
        }
        // A need that fails also calls Finish, with null, so it can't hold up this file.
        Detail::LoadLater(*needed, neededPath, {.Progress = [](float) {}, .Finish = [come](const Asset&) { come(); }});
        // A need that was known has called back already and isn't coming any more, so there is
        // nothing to wait for.
        if (const auto begun = other.Coming.find(neededPath); begun != other.Coming.end())
            self->WaitsFor.push_back(begun->second);
    }
    // Comes last: needs that are there at once are counted inside the loop, and without this extra
    // one the file could finish before the loop ends. It also finishes a file without needs.
    come();
}

void ReadLater(Type& type, const std::string& path, const std::shared_ptr<Pending>& self)
{
    Background::Run([&type, path, self]() -> std::function<void()> {
        try {
            self->Finish = type.Rules->Read(self->File);
        } catch (...) {
            self->Finish = [error = std::current_exception()]() -> Asset { std::rethrow_exception(error); };
            self->File.Needs.clear();
        }
        return [&type, path, self] { LoadNeeds(type, path, self); };
    });
}

}

// ---- what AssetKind.h calls

std::string File::Read() const { return Base::Files::Read(FullName); }
std::string File::ReadText() const { return Base::Files::ReadText(FullName); }

void Detail::Add(const std::type_info& info, AnyRules rules)
{
    Type& type = AddType(info);
    // Set only if given, so that a size function which came with a PartOf isn't lost.
    if (rules.Bytes)
        type.Bytes = rules.Bytes;
    type.Rules = std::move(rules);
}

void Detail::Add(const std::type_info& info, AnyWhole whole, std::function<size_t(const void*)> bytes)
{
    Type& type = AddType(info);
    if (bytes)
        type.Bytes = std::move(bytes);
    type.Wholes.push_back(std::move(whole));
}

// ---- loading

Asset Detail::Load(const std::type_info& info, std::string_view path)
{
    Type& type = TypeOf(info);
    if (Entry* const known = Known(type, path)) {
        // Still Loading means that reading this asset has led back to it. The inner call gets
        // null, which ends the circle.
        if (known->State == Entry::Loading)
            Base::Log::Error("{0} contains itself", path);
        return known->Get();
    }
    const std::string name(path);
    // Must be entered before anything is read, or the circle above would go unnoticed.
    type.Entries[name] = {};
    const Address address(path);
    std::optional<File> file = Find(type, address);
    return Keep(type, name, file ? FromFile(type, *file) : FromWhole(type, address));
}

std::vector<Asset> Detail::LoadAll(const std::type_info& info, std::string_view path)
{
    std::vector<Asset> all;
    // First all parts of the wholes at this path; only if there are none, the asset itself as a
    // list of one.
    for (const AnyWhole& whole : TypeOf(info).Wholes)
        if (const Asset found = Load(whole.Type, path))
            for (const auto& [name, part] : whole.All(found.get()))
                all.push_back(part);
    if (all.empty())
        if (const Asset single = Load(info, path))
            all.push_back(single);
    return all;
}

void Detail::LoadLater(const std::type_info& info, std::string_view path, Listener listener)
{
    Type& type = TypeOf(info);
    // A known asset is handed over before this returns, so the caller must be ready for its
    // listener to run at once.
    if (Entry* const known = Known(type, path))
        return listener.Finish(known->Get());

    const std::string name(path);
    // Whoever asks second only joins the listeners; the file is read once.
    const auto [coming, first] = type.Coming.try_emplace(name);
    if (first)
        coming->second = std::make_shared<Pending>();
    const std::shared_ptr<Pending> self = coming->second;
    self->Listeners.push_back(std::move(listener));
    if (!first)
        return;
    if (std::optional<File> file = Find(type, Address(name))) {
        self->File = std::move(*file);
        return ReadLater(type, name, self);
    }

    // The wholes that it may be a part of, one after the other; then it is there at once.
    const auto next = [&type, name, self](const auto& again, size_t at) -> void {
        // A named part is known as soon as its whole has come. One without a name isn't entered by
        // AddParts, so all wholes are loaded first and FromWhole then picks from them.
        if (at == type.Wholes.size() || Known(type, name))
            return Complete(type, name, [&] { return FromWhole(type, Address(name)); });
        // The lambda is handed to itself and copied into Finish, so it lives on after this call
        // has returned.
        LoadLater(type.Wholes[at].Type, Address(name).Path,
                  {.Progress = [self](float progress) { self->Tell(progress); },
                   .Finish = [again, at](const Asset&) { again(again, at + 1); }});
    };
    next(next, 0);
}

bool Detail::HasFile(std::string_view path, std::string_view kind)
{
    // The part is cut off: the question is only whether the file exists, not whether it contains
    // the part.
    const Address whole(path.substr(0, path.find('#')));
    if (const std::type_info* const likely = TypeNamed(kind); likely && Find(TypeOf(*likely), whole))
        return true;    // all others would be more than a hundred questions to the disk
    return std::any_of(Types().begin(), Types().end(), [&](const auto& type) { return Find(type.second, whole).has_value(); });
}

const std::type_info* Detail::TypeNamed(std::string_view kind)
{
    for (const auto& [index, type] : Types())
        if (Base::TypeName(type.Info) == kind)
            return &type.Info;
    return nullptr;
}

// ---- letting go

void LookAgain()
{
    // Only the failures are forgotten, so the next Load looks at the disk again; assets that were
    // made stay.
    for (auto& [index, type] : Types())
        std::erase_if(type.Entries, [](const auto& entry) { return entry.second.State == Entry::Missing; });
}

size_t ReleaseUnused()
{
    const auto each = [](auto visit) {
        for (auto& [index, type] : Types())
            for (auto& [path, entry] : type.Entries)
                if (entry.State == Entry::Made)
                    visit(entry);
    };
    // Get comes first so that Release never meets an empty Held; it also moves what was only in
    // Next into Released.
    each([](Entry& entry) { entry.Get() ? entry.Release() : void(); });    // all at once, since they hold each other
    size_t gone = 0;
    // Counted after all are let go: a texture may die only when the material that holds it is
    // released later in the same pass.
    each([&](Entry& entry) { gone += entry.Gone(); });
    for (auto& [index, type] : Types())
        std::erase_if(type.Entries, [](auto& entry) { return entry.second.Gone(); });
    return gone;
}

void Detail::Release(const void* asset)
{
    // The first part of a whole may stand under two paths, so the search goes on after a match.
    // Whoever else has the asset keeps it.
    for (auto& [index, type] : Types())
        for (auto& [path, entry] : type.Entries)
            if (entry.Held.get() == asset)
                entry.Release();
}

const std::vector<std::string>& Roots()
{
    std::vector<std::string>& folders = Folders();
    // Empty means not set yet, so SetRoots with an empty list brings these back. Find takes the
    // first root that has the file, so the edition in front goes before the others.
    if (folders.empty()) {
        folders = {Application::AssetFolder().string(), (Application::ProgramFolder().parent_path() / "generated").string(),
                   (Application::PersistentFolder() / "assets").string()};
        if (const std::optional<std::string> edition = Base::Program::Environment("ZELK_EDITION"))    // another language's tables
            folders.insert(folders.begin(), *edition);
    }
    return folders;
}

void SetRoots(std::vector<std::string> folders)
{
    Folders() = std::move(folders);
    // The same name may now mean another file. Assets in use live on with their users.
    for (auto& [index, type] : Types())
        type.Entries.clear();
}

// ---- looking

std::vector<Loaded> All()
{
    std::vector<Loaded> all;
    for (auto& [index, type] : Types())
        for (auto& [path, entry] : type.Entries)
            if (const Asset asset = entry.Get())
                all.push_back({Base::TypeName(type.Info), &type.Info, path, asset, type.Bytes ? type.Bytes(asset.get()) : 0});
    // The first part of an asset stands there twice, with and without its name.
    std::sort(all.begin(), all.end(), [](const Loaded& a, const Loaded& b) {
        // Paths are compared the other way round, so "Figures/Guard#Idle" stands before
        // "Figures/Guard" and unique keeps the name with the part.
        return std::tie(a.Kind, a.Asset, b.Path) < std::tie(b.Kind, b.Asset, a.Path);
    });
    all.erase(std::unique(all.begin(), all.end(), [](const Loaded& a, const Loaded& b) { return a.Asset == b.Asset; }),
              all.end());
    std::sort(all.begin(), all.end(),
              [](const Loaded& a, const Loaded& b) { return std::tie(a.Kind, a.Path) < std::tie(b.Kind, b.Path); });
    return all;
}

std::string PathOf(const void* asset)
{
    std::string shortest;    // the first part of an asset has two
    for (auto& [index, type] : Types())
        for (auto& [path, entry] : type.Entries)
            if (asset && entry.Held.get() == asset && (shortest.empty() || path.size() < shortest.size()))
                shortest = path;
    return shortest;
}

}
