#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Base::Files {

using Path = std::filesystem::path;
class OpenFile;

std::string Read(const Path& file);                      // the whole file; throws MissingFile or IoError
std::optional<std::string> TryRead(const Path& file);    // none when it can't be read
std::string ReadText(const Path& file);                  // without a UTF-8 mark

/// The whole file at once, in the manner of Writer: after a failure the old one is still there.
void Write(const Path& file, std::string_view bytes);

bool Exists(const Path& file);    // a file, not a folder
bool FolderExists(const Path& folder);
void Delete(const Path& file) noexcept;
void FlushDisk(const Path& folder);    // waits until the disk has all that was written to it
std::optional<int64_t> FreeBytes(const Path& folder);

/// `relative` below `folder`, or none when it is empty, absolute or would climb out. For names that came from outside.
std::optional<Path> Below(const Path& folder, std::string_view relative);

/// A file written in pieces. At Commit it takes the place of the old one, whole; until then nothing has changed.
class Writer {
public:
    explicit Writer(const Path& file);    // makes missing folders; throws IoError, as all here

    /// Writes to `part`, behind the bytes of it that are kept, and leaves it there when there is no Commit.
    Writer(const Path& file, const Path& part, int64_t kept);

    Writer(const Writer&) = delete;
    ~Writer();

    void Write(std::string_view piece);
    void Flush();              // waits for the disk
    void Commit();
    void CommitUnflushed();    // one of many: FlushDisk behind the last

private:
    Path _file;
    std::unique_ptr<const OpenFile> _part;
    bool _leave;
};

/// A file that others may go on writing; reads pieces at 64-bit offsets, from any thread. Copies share the open file.
class Reader {
public:
    explicit Reader(const Path& file);    // throws MissingFile or IoError

    int64_t Size() const { return _size; }                    // when it was opened
    std::string Read(int64_t offset, int64_t count) const;    // throws EndOfData before anything is allocated

private:
    std::shared_ptr<const OpenFile> _file;
    int64_t _size = 0;
};

/// A folder that is removed with all in it. For tests and extractions.
class TemporaryFolder {
public:
    TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    ~TemporaryFolder();
    const Path& At() const { return _path; }

private:
    Path _path;
};

}
