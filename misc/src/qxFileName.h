#pragma once
#include "misc/src/qxstring.h"

namespace misc {

// A path in three parts. The folder ends in a backslash unless it is empty, the extension has no dot, and
// slashes are turned; the flag keeps all parts in lower case.
class qxFileName {
public:
    qxFileName() = default;
    explicit qxFileName(const qxstring& path, bool lowerCase = false);
    qxFileName(const qxstring& folder, const qxstring& name, const qxstring& extension,
               bool lowerCase = false);
    qxFileName& operator=(const qxstring& path);
    bool operator==(const qxFileName&) const = default;

    qxstring GetFullName() const;
    operator qxstring() const { return GetFullName(); }
    qxstring GetNameWithExtension() const;
    const qxstring& GetFolder() const { return mFolder; }
    const qxstring& GetName() const { return mName; }
    const qxstring& GetExtension() const { return mExtension; }
    bool GetLowerCase() const { return mLowerCase; }
    bool IsFolderEmpty() const { return mFolder.IsEmpty(); }

    void SetFolder(const qxstring&);
    void SetName(const qxstring&);
    void SetExtension(const qxstring&);
    void SetNameWithExtension(const qxstring&);
    void SetLowerCase(bool lowerCase) { mLowerCase = lowerCase; } // for parts that are set from now on

    void AppendFolder(const qxstring&);
    void AppendName(const qxstring&);
    void AppendExtension(const qxstring&);
    void PrependFolder(const qxstring&);
    void PrependName(const qxstring&);
    void PrependExtension(const qxstring&);
    // Followed by PrependFolder it moves the path to another root. False when the folder doesn't begin so.
    bool RemoveFolderPrefix(const qxstring& prefix);

private:
    qxstring Normalized(const qxstring& part) const;
    qxstring NormalizedFolder(const qxstring& folder) const;

    qxstring mFolder, mName, mExtension;
    bool mLowerCase = false;
};

} // namespace misc
using misc::qxFileName;
