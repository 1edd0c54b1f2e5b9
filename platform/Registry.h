#pragma once
#include "misc/src/qxstring.h"

#include <vector>

// Settings of the current user that outlive the process: values in keys, which are paths such as
// Software\QX\Orvane. Names ignore case and keep their spelling. The file is that of QX_REGISTRY_FILE, or one
// in the user's configuration folder; when it can't be written, settings last as long as the process.
// Failures leave their reason in GetLastError.
namespace platform {

struct RegistryValue {
    static constexpr std::uint32_t Binary = 3, Number = 4;
    std::uint32_t type = Binary;
    std::vector<char> bytes;
};

void CreateRegistryKey(const misc::qxstring& key); // and those above it
bool RegistryKeyExists(const misc::qxstring& key);
bool DeleteRegistryKey(const misc::qxstring& key); // only without keys below it
std::vector<misc::qxstring> ListRegistryKeys(const misc::qxstring& key);

bool ReadRegistryValue(const misc::qxstring& key, const misc::qxstring& name, RegistryValue&);
bool WriteRegistryValue(const misc::qxstring& key, const misc::qxstring& name, const RegistryValue&);
bool DeleteRegistryValue(const misc::qxstring& key, const misc::qxstring& name);
std::vector<misc::qxstring> ListRegistryValues(const misc::qxstring& key);

} // namespace platform
