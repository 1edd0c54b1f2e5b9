#pragma once
#include "misc/src/qxstring.h"

#include <cstdint>
#include <cstdio>
#include <functional>
#include <optional>
#include <vector>

// Files and folders by the library's paths. What fails leaves its reason in GetLastError.
namespace platform {

struct FileStatus {
    bool isFolder = false;
    std::uint64_t size = 0;
    std::int64_t created = 0, accessed = 0, modified = 0; // seconds since 1970 UTC
};
std::optional<FileStatus> GetFileStatus(const misc::qxstring& path); // what a link leads to
bool IsLink(const misc::qxstring& path);

enum class Sharing {
    Free,       // others may read and write the file meanwhile
    ReadersOnly // streams of this kind share a file that all of them read; who writes has it alone
};
// Modes as for std::fopen. Null on failure, and for a folder.
std::FILE* OpenFile(const misc::qxstring& path, const char* mode, Sharing = Sharing::Free);

// An empty file that only its owner can read; fails when the name is taken, even by a dangling link.
bool CreateNewFile(const misc::qxstring& path);
// Opens the file for the calling process alone and closes it again. Fails with a sharing violation while
// anybody has it open.
bool TryExclusiveAccess(const misc::qxstring& path, bool createMissing);

bool CopyFile(const misc::qxstring& source, const misc::qxstring& target, bool failIfExists);
bool DeleteFile(const misc::qxstring& path);
bool RenameFile(const misc::qxstring& source, const misc::qxstring& target); // fails when the target exists
bool CreateFolder(const misc::qxstring& path);
// With all that it holds. Of a link only the link goes.
bool DeleteTree(const misc::qxstring& folder);
// Every name keeps its spelling, whatever it is, and links become what they lead to. The predicate leaves out
// what a folder of the source holds.
bool CopyTree(const misc::qxstring& source, const misc::qxstring& target, bool replaceTarget,
              const std::function<bool(const std::string& folder)>& isSkipped);

struct FolderEntry {
    misc::qxstring name;
    bool isFolder = false; // or a link to one
};
// What a folder holds, "." and ".." included, in the order of the names whatever their case. The pattern may
// have
// '*' and '?'; "*.*" stands for every name. Empty when the folder can't be read.
std::vector<FolderEntry> ListFolder(const misc::qxstring& folder, const misc::qxstring& pattern);

} // namespace platform
