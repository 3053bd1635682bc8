/*
 * Reads and replaces files through POSIX calls and turns their failures into exceptions that name
 * the file. An OpenFile owns one descriptor: Read and Reader pull bytes from it by offset, Writer
 * appends to it. A Writer fills a second file and renames it over the target at commit, so a
 * failure before that leaves the old content alone. Exists, FolderExists and FreeBytes give a
 * plain answer in place of an error.
 */
#include "Base/Files.h"

#include "Base/Errors.h"

#include <cerrno>
#include <system_error>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Zelk::Base::Files {

namespace {

constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF";

[[noreturn]] void Fail(const char* what, const Path& file, int error)
{
    const std::string message = std::string(what) + " " + file.string() + ": " + std::generic_category().message(error);
    // ENOTDIR means that a folder in the path is really a file, so nothing can exist below it: as
    // missing as with ENOENT.
    if (error == ENOENT || error == ENOTDIR)
        throw MissingFile(message);
    throw IoError(message);
}

/// Each thread has its own, so that two may write the same file. On the main thread it holds the id of the process.
Path TemporaryName(Path file) { return file += "." + std::to_string(::gettid()) + ".tmp"; }

}

/// Closed with its last holder. Every failure names the file.
class OpenFile {
public:
    OpenFile(Path name, int flags) : Name(std::move(name)), Handle(::open(Name.c_str(), flags | O_CLOEXEC, 0666))
    {
        if (Handle < 0)
            Fail("can't open", Name, errno);
    }
    OpenFile(const OpenFile&) = delete;
    ~OpenFile() { ::close(Handle); }

    int64_t Size() const
    {
        struct stat facts;
        if (::fstat(Handle, &facts) != 0)
            Fail("can't read", Name, errno);
        // Opening a folder read-only succeeds, so it has to be turned away here.
        if (S_ISDIR(facts.st_mode))
            Fail("can't read", Name, EISDIR);
        return facts.st_size;
    }

    // pread leaves the descriptor's position alone, so threads can share one OpenFile. It may
    // return less than was asked for, hence the loops in the callers.
    size_t Read(char* into, size_t most, int64_t offset) const    // 0 at the end
    {
        const ssize_t got = ::pread(Handle, into, most, offset);
        if (got < 0)
            Fail("can't read", Name, errno);
        return size_t(got);
    }

    void Write(std::string_view bytes) const
    {
        while (!bytes.empty()) {
            const ssize_t written = ::write(Handle, bytes.data(), bytes.size());
            if (written < 0)
                Fail("can't write", Name, errno);
            bytes.remove_prefix(size_t(written));
        }
    }

    void CutTo(int64_t size) const
    {
        if (::ftruncate(Handle, size) != 0)
            Fail("can't write", Name, errno);
    }

    void Flush() const    // a disk may report only now that it is full
    {
        if (::fsync(Handle) != 0)
            Fail("can't write", Name, errno);
    }

    const Path Name;
    const int Handle;
};

std::string Read(const Path& file)
{
    const OpenFile open(file, O_RDONLY);
    // The extra byte lets the end be seen without growing: a file of 10 bytes gets 11, the first
    // read brings 10 and the second, with room for 1, returns 0.
    std::string bytes(size_t(open.Size()) + 1, '\0');    // the size is a guess: others may be writing
    size_t have = 0;
    // A read of 0 bytes would also return 0 and pass for the end, so the buffer is doubled as soon
    // as it is full.
    while (const size_t got = open.Read(bytes.data() + have, bytes.size() - have, int64_t(have))) {
        have += got;
        if (have == bytes.size())
            bytes.resize(have * 2);
    }
    bytes.resize(have);
    return bytes;
}

std::optional<std::string> TryRead(const Path& file)
{
    try {
        return Read(file);
    } catch (const IoError&) {
        return std::nullopt;
    }
}

std::string ReadText(const Path& file)
{
    std::string text = Read(file);
    if (text.starts_with(Utf8Mark))
        text.erase(0, Utf8Mark.size());
    return text;
}

Writer::Writer(const Path& file) : Writer(file, TemporaryName(file), 0) { _leave = false; }

Writer::Writer(const Path& file, const Path& part, int64_t kept) : _file(file), _leave(true)
{
    std::error_code error;
    std::filesystem::create_directories(file.parent_path(), error);    // what went wrong shows when the file is opened
    // No O_TRUNC, since the first bytes may be kept. CutTo drops what lies behind them, and
    // O_APPEND puts each write at the new end: with 100 bytes there and 99 kept, writing goes on
    // at 99.
    _part = std::make_unique<OpenFile>(part, O_WRONLY | O_CREAT | O_APPEND);
    _part->CutTo(kept);
}

Writer::~Writer()
{
    if (_part && !_leave)
        Delete(_part->Name);
}

void Writer::Write(std::string_view piece) { _part->Write(piece); }

void Writer::Flush() { _part->Flush(); }

void Writer::Commit()
{
    // Without this, a crash soon after the rename could leave the new name on a file whose bytes
    // did not reach the disk.
    _part->Flush();
    CommitUnflushed();
}

// Ends the writer: _part is null afterwards, so no Write, Flush or second commit may follow. When
// the rename fails, _part stays and is left to the destructor.
void Writer::CommitUnflushed()
{
    if (::rename(_part->Name.c_str(), _file.c_str()) != 0)
        Fail("can't replace", _file, errno);
    _part.reset();
}

void Write(const Path& file, std::string_view bytes)
{
    Writer writer(file);
    writer.Write(bytes);
    writer.Commit();
}

bool Exists(const Path& file)
{
    std::error_code error;
    return std::filesystem::is_regular_file(file, error);
}

bool FolderExists(const Path& folder)
{
    std::error_code error;
    return std::filesystem::is_directory(folder, error);
}

void Delete(const Path& file) noexcept { ::unlink(file.c_str()); }

void FlushDisk(const Path& folder)
{
    const OpenFile open(folder, O_RDONLY | O_DIRECTORY);
    if (::syncfs(open.Handle) != 0)
        Fail("can't write", folder, errno);
}

std::optional<int64_t> FreeBytes(const Path& folder)
{
    std::error_code error;
    const std::filesystem::space_info space = std::filesystem::space(folder, error);
    return error ? std::nullopt : std::optional(int64_t(space.available));
}

std::optional<Path> Below(const Path& folder, std::string_view relative)
{
    std::string slashed(relative);
    std::replace(slashed.begin(), slashed.end(), '\\', '/');    // the judgement is the same on every platform
    // The normal form resolves the dots: "a/../b" becomes "b" and passes, while "a/../../b"
    // becomes "../b" and "a/.." becomes ".", which are refused.
    const Path path = Path(slashed).lexically_normal();
    const bool outside = path.empty() || path.has_root_path() || *path.begin() == ".." || *path.begin() == ".";
    if (outside || relative.find('\0') != relative.npos)    // the system would cut the name there
        return std::nullopt;
    return folder / relative;
}

Reader::Reader(const Path& file) : _file(std::make_shared<OpenFile>(file, O_RDONLY)), _size(_file->Size()) {}

std::string Reader::Read(int64_t offset, int64_t count) const
{
    // Subtracting can't overflow as offset + count could, because offset is already known to lie
    // within the size. Of 100 bytes, 11 from offset 90 are refused: 11 > 10.
    if (offset < 0 || count < 0 || offset > _size || count > _size - offset)
        throw EndOfData(_file->Name.string() + ": too short");
    std::string bytes(size_t(count), '\0');
    for (size_t have = 0; have < bytes.size();) {
        const size_t got = _file->Read(bytes.data() + have, bytes.size() - have, offset + int64_t(have));
        if (got == 0)
            throw EndOfData(_file->Name.string() + ": was cut while it was read");
        have += got;
    }
    return bytes;
}

TemporaryFolder::TemporaryFolder()
{
    std::string name = (std::filesystem::temp_directory_path() / "zelk-XXXXXX").string();
    // mkdtemp writes the name it has chosen over the X's, so it needs a buffer that may be
    // changed.
    if (!::mkdtemp(name.data()))
        Fail("can't make", name, errno);
    _path = name;
}

TemporaryFolder::~TemporaryFolder()
{
    std::error_code error;
    std::filesystem::remove_all(_path, error);
}

}
