#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerSettings.h"

#include "misc/src/qxFileName.h"
#include "misc/src/qxFileSystem.h"
#include "platform/Paths.h"

#include <fstream>
#include <string>

using misc::qxstring;

namespace {

std::string Trimmed(const std::string& text) {
    constexpr const char* blanks = " \t\r\n\v\f";
    const std::size_t first = text.find_first_not_of(blanks);
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

} // namespace

qxVemoCollisionCheckerSettings::qxVemoCollisionCheckerSettings(std::istream& lines) {
    for (std::string line; std::getline(lines, line);) {
        const std::size_t equals = line.find('=');
        if (equals != std::string::npos)
            mValues.emplace(Trimmed(line.substr(0, equals)), Trimmed(line.substr(equals + 1)));
    }
}

std::optional<qxstring> qxVemoCollisionCheckerSettings::GetValue(const qxstring& key) const {
    const auto found = mValues.find(key);
    return found == mValues.end() ? std::nullopt : std::optional(found->second);
}

qxVemoCollisionCheckerSettings qxVemoCollisionCheckerSettings::OfHostProgram() {
    misc::qxFileName name(platform::GetExecutablePath());
    name.SetNameWithExtension(u"qxVemoCollisionChecker.ini");
    std::ifstream file(platform::ToNative(name.GetFullName()));
    return qxVemoCollisionCheckerSettings(file);
}

bool qxVemoCollisionCheckerSettings::IsInExistingFolder(const qxstring& fileName) {
    const misc::qxFileName name(fileName);
    return !name.IsFolderEmpty() && misc::qxFileSystem::FolderExists(name.GetFolder());
}
