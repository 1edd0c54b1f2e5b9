/*
 * Converts between the library's paths and the system's. ToNative first takes a path as written,
 * and only if nothing is there walks it from the start, replacing each component that doesn't
 * exist by one that differs in case. FromNative goes the other way and changes only the encoding
 * and the slashes. The functions for special folders return their results through it.
 */
#include "platform/Paths.h"

#include "misc/src/LowerCase.h"

#include <algorithm>
#include <dirent.h>
#include <filesystem>
#include <memory>
#include <strings.h>

namespace platform {
namespace {

namespace fs = std::filesystem;

bool IsOnDrive(const std::u16string& path) {
    const auto isLetter = [](char16_t c) { return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z'); };
    return path.size() >= 2 && path[1] == u':' && isLetter(path[0]);
}

bool Exists(const fs::path& path) {
    std::error_code error;
    // Looks at the link itself, so a dangling link exists too.
    return fs::exists(fs::symlink_status(path, error));
}

bool IsAscii(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

// The first name in the folder that differs in case only; empty when there is none.
fs::path FindIgnoringCase(const fs::path& folder, const fs::path& name) {
    const auto wanted = misc::ToLower(FromNative(name.string()));
    // Otherwise a name without a lower-case form would match every other such name.
    if (wanted.IsEmpty()) return {};
    const bool isPlain = IsAscii(name.native());
    const auto matches = [&](const char* candidate) {
        // A shortcut that spares the conversion when both names are plain ASCII.
        if (isPlain && IsAscii(candidate)) return strcasecmp(candidate, name.c_str()) == 0;
        return misc::ToLower(FromNative(candidate)) == wanted;
    };
    std::string found;
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.empty() ? "." : folder.c_str()),
                                                      closedir);
    // The folder's order is arbitrary, so the smallest match in byte order is taken and the result
    // stays the same. A folder that can't be opened gives none.
    while (const dirent* const entry = entries ? readdir(entries.get()) : nullptr)
        if (matches(entry->d_name) && (found.empty() || entry->d_name < found)) found = entry->d_name;
    return found;
}

} // namespace

std::string ToNative(const misc::qxstring& text) {
    // A zero inside would end the name early in system calls and lead to another file.
    if (IsOnDrive(text.Text()) || text.Text().find(u'\0') != std::u16string::npos) return {};
    auto native = misc::ToAnsi(text);
    std::ranges::replace(native, '\\', '/');
    const fs::path path(native);
    if (native.empty() || Exists(path)) return native;

    fs::path known;
    auto component = path.begin();
    for (; component != path.end(); ++component) {
        if (component->empty()) continue; // behind a slash at the end
        // An exact match wins over one that ignores case. If "data" holds "log.txt",
        // "Data\LOG.txt" becomes "data/log.txt".
        if (Exists(known / *component)) {
            known /= *component;
            continue;
        }
        const auto name = FindIgnoringCase(known, *component);
        if (name.empty()) break;
        known /= name;
    }
    // From the first unknown component on, the rest stays as written, so "DATA\new.txt" names a
    // new file in "data".
    for (; component != path.end(); ++component) known /= *component;
    return known.string();
}

misc::qxstring FromNative(const std::string& path) {
    auto text = misc::AnsiToWide(path.data(), std::int32_t(path.size()));
    std::ranges::replace(text, u'/', u'\\');
    return text;
}

misc::qxstring GetExecutablePath() {
    std::error_code error;
    return FromNative(fs::read_symlink("/proc/self/exe", error).string());
}

// Throws a std::filesystem::filesystem_error on failure, as GetCanonicalPath does, since no error
// code is passed.
misc::qxstring GetCurrentFolder() {
    return FromNative(fs::current_path().string());
}

misc::qxstring GetTempFolder() {
    std::error_code error;
    return FromNative(fs::temp_directory_path(error).string());
}

misc::qxstring GetCanonicalPath(const misc::qxstring& path) {
    return FromNative(fs::canonical(ToNative(path)).string());
}

} // namespace platform
