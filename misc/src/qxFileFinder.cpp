#include "misc/src/qxFileFinder.h"

#include "misc/src/LowerCase.h"
#include "misc/src/qxException.h"
#include "misc/src/qxFileName.h"
#include "misc/src/qxFileSystem.h"
#include "platform/Files.h"

#include <algorithm>
#include <iostream>
#include <iterator>
#include <map>

namespace misc {
namespace {

// Compares paths by one of the sort modes and asks for each file's key once.
class FileOrder {
public:
    explicit FileOrder(std::uint32_t mode) : mMode(mode) {}
    bool operator()(const qxstring& a, const qxstring& b) {
        return mMode == qxFileFinder::ByPath ? a < b : KeyOf(a) < KeyOf(b);
    }

private:
    std::int64_t KeyOf(const qxstring& path) {
        const auto [key, isNew] = mKeys.try_emplace(path, 0);
        if (isNew)
            key->second = mMode == qxFileFinder::BySize ? SizeOf(path) : qxFileSystem::GetCreationTime(path);
        return key->second;
    }
    static std::int64_t SizeOf(const qxstring& path) {
        if (!qxFileSystem::FileExists(path)) throw qxException(0, "File does not exist: " + path);
        return qxFileSystem::GetFileLength(path);
    }

    std::uint32_t mMode;
    std::map<qxstring, std::int64_t> mKeys;
};

void CheckSortMode(std::uint32_t mode, const char* message) {
    if (mode < qxFileFinder::ByPath || mode > qxFileFinder::ByCreationTime) throw qxException(0, message);
}

void MergeSorted(std::vector<qxstring>& list, std::vector<qxstring>& other, std::uint32_t mode) {
    FileOrder order(mode);
    std::vector<qxstring> merged;
    merged.reserve(list.size() + other.size());
    std::merge(list.begin(), list.end(), other.begin(), other.end(), std::back_inserter(merged),
               std::ref(order));
    list = std::move(merged);
    other.clear();
}

} // namespace

qxFileFinder::qxFileFinder(const qxstring& folder) {
    SetFolder(folder);
}

qxFileFinder::qxFileFinder(const qxstring& folder, const qxstring& pattern) : mPatterns{pattern} {
    SetFolder(folder);
}

void qxFileFinder::SetFolder(const qxstring& folder) {
    mFolder = folder;
    qxFileSystem::NormalizeFolder(mFolder, false);
}

void qxFileFinder::ClearResults() {
    mFiles.clear();
    mFolders.clear();
}

int qxFileFinder::AddEntry(const qxstring& name, std::uint32_t attributes) {
    if (!(attributes & FolderAttribute)) {
        mFiles.push_back(mFolder + name);
        return 1;
    }
    if (name == qxstring(".") || name == qxstring("..")) return 2;
    mFolders.push_back(mFolder + name);
    return 0;
}

bool qxFileFinder::Find(bool recursive, std::uint32_t sortMode) {
    if (mPatterns.empty()) mPatterns.push_back("*");
    for (const auto& pattern : mPatterns)
        for (const auto& entry : platform::ListFolder(mFolder, pattern))
            if (!entry.isFolder) AddEntry(entry.name, 0);
    SortFiles(sortMode);

    qxFileFinder below(mFolder);
    if (below.ScanFolders(recursive)) {
        for (const auto& folder : below.mFolders) {
            if (!recursive) break;
            if (platform::IsLink(folder)) continue;
            qxFileFinder finder(folder);
            finder.mPatterns = mPatterns;
            if (!finder.Find(false, ByPath)) continue;
            finder.SortFiles(sortMode);
            MergeFiles(finder.mFiles, sortMode);
        }
        std::ranges::sort(mFolders);
        std::ranges::sort(below.mFolders);
        MergeSorted(mFolders, below.mFolders, ByPath);
    }
    return !mFiles.empty();
}

bool qxFileFinder::ScanFolders(bool recursive) {
    for (const auto& entry : platform::ListFolder(mFolder, "*")) {
        if (!entry.isFolder || AddEntry(entry.name, FolderAttribute) != 0 || !recursive) continue;
        if (platform::IsLink(mFolders.back())) continue;
        qxFileFinder below(mFolders.back());
        below.ScanFolders(true);
        mFolders.insert(mFolders.end(), below.mFolders.begin(), below.mFolders.end());
    }
    return !mFolders.empty();
}

void qxFileFinder::SortFiles(std::uint32_t mode) {
    CheckSortMode(mode, "qxFileFinder::SortFiles -> Unknown sort mode");
    FileOrder order(mode);
    std::stable_sort(mFiles.begin(), mFiles.end(), std::ref(order));
}

void qxFileFinder::MergeFiles(std::vector<qxstring>& other, std::uint32_t mode) {
    CheckSortMode(mode, "qxFileFinder::MergeFiles -> Unknown sort mode");
    MergeSorted(mFiles, other, mode);
}

bool qxFileFinder::MatchPattern(const qxstring& text, const qxstring& pattern) {
    const auto star = pattern.Text().find(u'*');
    if (star == std::u16string::npos) return text == pattern;
    // Only the first star is one, and what is before and behind it may overlap in the text.
    return text.Text().starts_with(pattern.Text().substr(0, star)) &&
           text.Text().ends_with(pattern.Text().substr(star + 1));
}

bool qxFileFinder::Matches(const qxstring& fileName) const {
    const qxFileName file(fileName);
    return std::ranges::any_of(mPatterns, [&](const qxstring& text) {
        const qxFileName pattern(text);
        const qxstring any("*");
        const bool hasAnyName = pattern.GetName() == any, hasAnyExtension = pattern.GetExtension() == any;
        if (hasAnyName && pattern.GetExtension().IsEmpty()) return true;
        return (hasAnyName || MatchPattern(file.GetName(), pattern.GetName())) &&
               (hasAnyExtension ? !file.GetExtension().IsEmpty()
                                : MatchPattern(file.GetExtension(), pattern.GetExtension()));
    });
}

bool qxFileFinder::HasFile(const qxstring& baseName) {
    Find(true, ByPath);
    return std::ranges::any_of(mFiles,
                               [&](const qxstring& file) { return qxFileName(file).GetName() == baseName; });
}

void qxFileFinder::CheckDuplicates() const {
    std::map<qxstring, qxstring> firstOfName;
    qxstring report;
    for (const auto& file : mFiles) {
        const auto name = ToLower(file.Text().substr(file.Text().rfind(u'\\') + 1));
        const auto [first, isNew] = firstOfName.try_emplace(name, file);
        if (!isNew) report += file + "\nAND\n" + first->second + "\n##########\n";
    }
    if (report.IsEmpty()) return;
    std::cout << "Duplicates found. Listed in exactoutput.dat_ns." << std::endl;
    throw qxException(0, "Duplicates found:\n" + report);
}

} // namespace misc
