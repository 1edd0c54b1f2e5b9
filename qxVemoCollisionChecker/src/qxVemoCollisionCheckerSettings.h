#pragma once
#include "misc/src/qxstring.h"

#include <istream>
#include <optional>
#include <unordered_map>

// Lines "key = value". The first line with a key counts.
class qxVemoCollisionCheckerSettings {
public:
    explicit qxVemoCollisionCheckerSettings(std::istream&);
    // Those of the file qxVemoCollisionChecker.ini beside the host program; none without the file.
    static qxVemoCollisionCheckerSettings OfHostProgram();
    static bool IsInExistingFolder(const misc::qxstring& fileName); // false without a folder

    std::optional<misc::qxstring> GetValue(const misc::qxstring& key) const;
    misc::qxstring GetValueOr(const misc::qxstring& key, const misc::qxstring& otherwise) const {
        return GetValue(key).value_or(otherwise);
    }

private:
    std::unordered_map<misc::qxstring, misc::qxstring> mValues;
};
