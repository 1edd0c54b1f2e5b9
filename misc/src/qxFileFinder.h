#pragma once
#include "misc/src/qxstring.h"

#include <vector>

namespace misc {

// Lists the files of a folder whose names match one of its patterns, and the folders below it. Every search
// adds to what the lists hold. Links to folders are listed, but not followed.
class qxFileFinder {
public:
    enum SortMode : std::uint32_t { ByPath = 1, BySize = 2, ByCreationTime = 3 };
    static constexpr std::uint32_t FolderAttribute = 0x10;

    qxFileFinder() = default;
    explicit qxFileFinder(const qxstring& folder);
    qxFileFinder(const qxstring& folder, const qxstring& pattern);
    virtual ~qxFileFinder() = default;

    // Without patterns it finds every file. True when there are files in the list.
    bool Find(bool recursive, std::uint32_t sortMode);
    bool ScanFolders(bool recursive); // the same for folders only
    bool HasFile(const qxstring& baseName);
    void CheckDuplicates() const; // throws when found files share a name
    virtual bool Matches(const qxstring& fileName) const;
    static bool MatchPattern(const qxstring& text, const qxstring& pattern);

    void SetFolder(const qxstring& folder);
    const qxstring& GetFolder() const { return mFolder; }
    std::vector<qxstring>& GetFiles() { return mFiles; }
    std::vector<qxstring>& GetFolders() { return mFolders; } // without a backslash at the end
    auto FoldersBegin() { return mFolders.begin(); }
    auto FoldersEnd() { return mFolders.end(); }
    void ClearResults();
    void SortFiles(std::uint32_t mode);
    // Both lists have to be sorted by the mode; the other is empty afterwards.
    void MergeFiles(std::vector<qxstring>& other, std::uint32_t mode);
    // 1 for a file, 0 for a folder, 2 for "." and "..", which aren't listed.
    int AddEntry(const qxstring& name, std::uint32_t attributes);

private:
    qxstring mFolder;
    std::vector<qxstring> mPatterns;
    std::vector<qxstring> mFiles;
    std::vector<qxstring> mFolders;
};

} // namespace misc
using misc::qxFileFinder;
