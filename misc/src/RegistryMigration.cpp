#include "misc/src/RegistryMigration.h"

#include "misc/src/LowerCase.h"
#include "platform/Errors.h"
#include "platform/Registry.h"

namespace misc {

// Later ones replace the values of earlier ones.
static constexpr const char16_t* OlderKeys[] = {u"Software\\Quenterra\\", u"Software\\Quenterra Solutions\\",
                                                u"Software\\Quenterra Systems\\",
                                                u"Software\\Quenterra CAM\\", u"Software\\Orvane\\"};

void MigrateOldRegistryKeys() {
    if (platform::RegistryKeyExists(u"Software\\QX")) return;
    for (const char16_t* const key : OlderKeys)
        if (platform::RegistryKeyExists(key)) CopyRegistryTree(key, u"Software", u"QX");
}

bool CopyRegistryTree(const qxstring& source, const qxstring& destinationParent, const qxstring& name) {
    qxstring from = source;
    TrimRight(from, u"\\");
    const qxstring to = destinationParent + u"\\" + name;
    const bool isIntoItself = ToLower(from) == ToLower(destinationParent);
    const auto keys = platform::ListRegistryKeys(from); // before the copy is among them
    platform::CreateRegistryKey(to);
    for (const qxstring& value : platform::ListRegistryValues(from)) {
        platform::RegistryValue content;
        if (!platform::ReadRegistryValue(from, value, content) ||
            !platform::WriteRegistryValue(to, value, content))
            return false;
    }
    for (const qxstring& key : keys)
        if (!(isIntoItself && ToLower(key) == ToLower(name)) &&
            !CopyRegistryTree(from + u"\\" + key, to, key))
            return false;
    return true;
}

bool DeleteRegistryTree(const qxstring& path) {
    for (const qxstring& key : platform::ListRegistryKeys(path))
        if (!DeleteRegistryTree(path + u"\\" + key)) return false;
    return platform::DeleteRegistryKey(path) || platform::GetLastError() == platform::ErrorFileNotFound;
}

} // namespace misc
