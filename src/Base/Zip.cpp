/*
 * Reads zip archives through libzip and turns its errors into the program's exceptions. The
 * constructor lists the entries once, in libzip's order, so a position in _entries is also the
 * index libzip wants. Reading by name looks up that index and goes on to the reading by index,
 * which Unpack uses directly; the checks against the announced size there hold for all of them.
 */
#include "Base/Zip.h"

#include "Base/Compression.h"
#include "Base/Errors.h"
#include "Base/Files.h"

#include <zip.h>

namespace Zelk::Base {

namespace {

constexpr uint64_t LargestPiece = 1 << 20;

[[noreturn]] void Fail(const std::string& what, zip_error_t& error)
{
    // The text and both codes are taken out before zip_error_fini, which frees what the error
    // holds.
    const std::string message = "can't read " + what + ": " + zip_error_strerror(&error);
    const int code = zip_error_code_zip(&error);
    const bool system = zip_error_system_type(&error) == ZIP_ET_SYS;
    zip_error_fini(&error);
    if (code == ZIP_ER_NOENT)
        throw MissingFile(message);
    if (system)
        throw IoError(message);
    throw DataFormatError(message);
}

}

struct Zip::Archive {
    explicit Archive(std::string name) : Name(std::move(name))
    {
        int code = 0;
        Handle = zip_open(Name.c_str(), ZIP_RDONLY, &code);
        // When this throws, the destructor doesn't run, so zip_discard gets no null handle.
        if (!Handle) {
            zip_error_t error;
            zip_error_init_with_code(&error, code);
            Fail(Name, error);
        }
    }
    ~Archive() { zip_discard(Handle); }

    const std::string Name;
    zip_t* Handle;
};

Zip::Zip(const std::filesystem::path& file) : _archive(std::make_unique<Archive>(file.string()))
{
    const zip_int64_t count = zip_get_num_entries(_archive->Handle, 0);
    if (count == 0 && std::filesystem::file_size(file) == 0)    // libzip takes it for an archive without entries
        throw DataFormatError("can't read " + _archive->Name + ": the file is empty");
    for (zip_int64_t i = 0; i < count; i++) {
        zip_stat_t facts;
        if (zip_stat_index(_archive->Handle, zip_uint64_t(i), 0, &facts) != 0)
            Fail(_archive->Name, *zip_get_error(_archive->Handle));
        _entries.push_back({facts.name, facts.size});
    }
}

Zip::~Zip() = default;

bool Zip::Has(std::string_view name) const { return zip_name_locate(_archive->Handle, std::string(name).c_str(), 0) >= 0; }

std::string Zip::Read(std::string_view name) const
{
    std::string bytes;    // grows with what really comes: the size in the archive may be a lie
    Read(name, [&](std::string_view piece) {
        // Subtracting can't wrap, as bytes never grows beyond MostUnpacked; adding the two sizes
        // first could overflow.
        if (piece.size() > MostUnpacked - bytes.size())
            throw DataFormatError("can't read " + _archive->Name + ": " + std::string(name) + " is too large");
        bytes += piece;
    });
    return bytes;
}

void Zip::Read(std::string_view name, const std::function<void(std::string_view piece)>& take) const
{
    const zip_int64_t index = zip_name_locate(_archive->Handle, std::string(name).c_str(), 0);
    if (index < 0)
        throw MissingFile(_archive->Name + ": " + std::string(name) + " is not in the archive");
    Read(size_t(index), take);
}

void Zip::Read(size_t entry, const std::function<void(std::string_view piece)>& take) const
{
    const std::string what = _archive->Name + ": " + _entries[entry].Name;
    // Closes the entry on each way out, also when `take` throws.
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen_index(_archive->Handle, entry, 0), &zip_fclose);
    if (!file)
        Fail(what, *zip_get_error(_archive->Handle));

    uint64_t left = _entries[entry].Size;
    // At least one byte, so that an entry announced as empty is still read and found out if it
    // holds something. An entry of 10 bytes gets a buffer of 10, one of 3 MiB is read through 1
    // MiB.
    std::string buffer(size_t(std::clamp<uint64_t>(left, 1, LargestPiece)), '\0');
    for (;;) {
        const zip_int64_t got = zip_fread(file.get(), buffer.data(), buffer.size());
        if (got < 0)
            Fail(what, *zip_file_get_error(file.get()));
        if (got == 0)
            break;
        if (uint64_t(got) > left)    // would fill the disk with what the archive never announced
            throw DataFormatError("can't read " + what + ": longer than announced");
        left -= uint64_t(got);
        // The view holds only during the call: the next round writes over the buffer.
        take(std::string_view(buffer.data(), size_t(got)));
    }
    if (left > 0)
        throw DataFormatError("can't read " + what + ": shorter than announced");
}

Zip::Sum Zip::Unpack(const std::function<std::optional<std::filesystem::path>(const std::string& name)>& place) const
{
    Sum sum;
    std::filesystem::path folder;
    for (size_t i = 0; i < _entries.size(); i++) {
        const auto file = _entries[i].Name.ends_with('/') ? std::nullopt : place(_entries[i].Name);
        if (!file)
            continue;
        Files::Writer writer(*file);
        // By index and not by name, so of two entries with the same name each gives its own
        // content.
        Read(i, [&](std::string_view piece) { writer.Write(piece); });
        writer.CommitUnflushed();
        folder = file->parent_path();
        sum.Files++;
        sum.Bytes += int64_t(_entries[i].Size);
    }
    // One flush after the last file takes the place of one for each. Without a written file the
    // folder is still empty and there is nothing to flush.
    if (sum.Files > 0)
        Files::FlushDisk(folder);
    return sum;
}

}
