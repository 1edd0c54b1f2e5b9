/*
 * Keeps a tree of keys with named values in a text file, which several processes may share. The
 * functions at the end fold names to lower case and hand an action to Store, which reloads the
 * file before running it. Read needs only the lock between threads; Change also holds a lock file
 * while it loads, acts and saves. When saving isn't possible, the keys live on in memory for as
 * long as the file's path stays the same.
 */
#include "platform/Registry.h"

#include "misc/src/LowerCase.h"
#include "platform/Errors.h"

#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <sstream>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace platform {
namespace {

using misc::qxstring;

// Keeps the spelling of the first write; the lower-case form is the key in the map.
struct Value {
    qxstring name;
    RegistryValue content;
};
struct Key {
    qxstring path;
    std::map<qxstring, Value> values; // by their names in lower case
};
using Keys = std::map<qxstring, Key>; // by their paths in lower case

// Makes "A\B\" and "A\B" the same key.
qxstring WithoutEnd(const qxstring& path) {
    qxstring result = path;
    misc::TrimRight(result, u"\\");
    return result;
}

// Asked again at each access, so a change of the environment leads to another file. Empty when no
// variable gives a folder; settings then stay in memory.
std::string GetFilePath() {
    if (const char* const file = std::getenv("QX_REGISTRY_FILE")) return file;
    constexpr char name[] = "/qx-settings";
    if (const char* const folder = std::getenv("XDG_CONFIG_HOME"); folder && *folder)
        return folder + std::string(name);
    if (const char* const home = std::getenv("HOME"); home && *home)
        return home + std::string("/.config") + name;
    return {};
}

// Words of a file have no blanks, breaks or percent signs. An empty word is a single percent sign.
std::string Escape(const std::string& text) {
    std::ostringstream result;
    for (const unsigned char c : text)
        if (c > ' ' && c != '%')
            result << char(c);
        else
            result << '%' << char('a' + c / 16) << char('a' + c % 16);
    return text.empty() ? "%" : result.str();
}
std::string Unescape(const std::string& word) {
    std::string result;
    for (std::size_t i = 0; i < word.size(); ++i)
        if (word[i] != '%') {
            result += word[i];
        } else if (i + 2 < word.size()) {
            // Undoes Escape: "%ca" gives 2 * 16 + 0, a blank. A percent sign with fewer than two
            // characters behind it adds nothing, which makes "%" the empty text.
            result += char((word[i + 1] - 'a') * 16 + word[i + 2] - 'a');
            i += 2;
        }
    return result;
}

// A line is either "key path" or "value name type bytes", and a value belongs to the last key
// above it. Values before the first key, incomplete values and unknown kinds are skipped. If a
// value comes twice, the later one wins.
Keys Parse(std::istream& file) {
    Keys keys;
    // Stays valid while keys are added, as a map doesn't move its elements.
    Key* key = nullptr;
    for (std::string line; std::getline(file, line);) {
        std::istringstream words(line);
        std::string kind, name, bytes;
        words >> kind >> name;
        const qxstring text(Unescape(name));
        if (kind == "key") {
            key = &keys[misc::ToLower(text)];
            key->path = text;
        } else if (Value value{text, {}}; key && kind == "value" && words >> value.content.type >> bytes) {
            const std::string content = Unescape(bytes);
            value.content.bytes.assign(content.begin(), content.end());
            key->values[misc::ToLower(text)] = value;
        }
    }
    return keys;
}

// Writes what Parse reads, with names in their own spelling and in the order of their lower-case
// forms.
void Print(const Keys& keys, std::ostream& file) {
    for (const auto& [path, key] : keys) {
        file << "key " << Escape(misc::ToAnsi(key.path)) << '\n';
        for (const auto& [name, value] : key.values)
            file << "value " << Escape(misc::ToAnsi(value.name)) << ' ' << value.content.type << ' '
                 << Escape({value.content.bytes.begin(), value.content.bytes.end()}) << '\n';
    }
}

// The process's one copy of the settings. Actions run under a lock that can't be taken twice, so
// they must not call the store again.
class Store {
public:
    static Store& Instance() {
        static Store& store = *new Store; // late destructors may ask for settings
        return store;
    }

    template<class Action> auto Read(Action action) {
        const std::lock_guard guard(mLock);
        // Needs no file lock: Save replaces the file in one step, so a reader gets either the old
        // content or the new.
        Load(GetFilePath());
        return action(std::as_const(mKeys));
    }
    // Other processes wait meanwhile.
    template<class Action> auto Change(Action action) {
        const std::lock_guard guard(mLock);
        const std::string path = GetFilePath();
        std::error_code ignored;
        std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
        // Has to be held from before Load until after Save; otherwise a change that another
        // process makes in between would be lost.
        const FileLock lock(path);
        Load(path);
        const auto result = action(mKeys);
        // The order matters: nothing is saved over a file that couldn't be read, or without the
        // lock. Once a change stays in memory, later ones do too.
        mIsOnlyInMemory = mIsOnlyInMemory || mIsUnreadable || !lock.IsHeld() || !Save(path);
        return result;
    }

private:
    // Locks a file beside the settings, because the settings file itself is replaced on each save
    // and a lock on the old one would hold nobody back. Waits until the lock is free; closing the
    // file releases it.
    class FileLock {
    public:
        explicit FileLock(const std::string& path)
            : mFile(path.empty() ? -1 : open((path + ".lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600)) {
            if (IsHeld()) flock(mFile, LOCK_EX);
        }
        FileLock(const FileLock&) = delete;
        ~FileLock() {
            if (IsHeld()) close(mFile);
        }
        bool IsHeld() const { return mFile >= 0; }

    private:
        int mFile;
    };

    void Load(const std::string& path) {
        // Reading the file again would drop the changes that couldn't be saved.
        if (mIsOnlyInMemory && path == mPath) return;
        // Keys of another file must not remain, as an unreadable file leaves mKeys as they are.
        if (std::exchange(mPath, path) != path) mKeys.clear();
        std::ifstream file(path);
        std::error_code ignored;
        mIsOnlyInMemory = false;
        // A missing file isn't unreadable: it gives an empty set of keys.
        mIsUnreadable = !file && std::filesystem::exists(path, ignored);
        if (!mIsUnreadable) mKeys = Parse(file);
    }
    // Writes a second file and renames it over the first, so a failure midway leaves the old
    // settings whole.
    bool Save(const std::string& path) const {
        const std::string newPath = path + ".new";
        {
            std::ofstream file(newPath);
            Print(mKeys, file);
            // Closing writes out what is still buffered, so the test that follows also sees a full
            // disk.
            file.close();
            if (!file) return false;
        }
        chmod(newPath.c_str(), 0600);
        return rename(newPath.c_str(), path.c_str()) == 0;
    }

    std::mutex mLock;
    Keys mKeys;
    std::string mPath;
    bool mIsOnlyInMemory = false; // since a change couldn't be saved
    bool mIsUnreadable = false;   // for the moment, and so not to be replaced
};

// Makes the parents first: "A\B\C" creates "A", "A\B" and then the key itself. Keys that exist
// keep their spelling and values. The path must have no backslash at its end.
Key& Create(Keys& keys, const qxstring& path) {
    const std::size_t end = path.Text().rfind(u'\\');
    if (end != std::u16string::npos) Create(keys, path.Text().substr(0, end));
    Key& key = keys[misc::ToLower(path)];
    if (key.path.IsEmpty()) key.path = path;
    return key;
}

// The added backslash keeps "ab" from counting as below "a". Deeper levels count too, and both
// paths have to be in lower case.
bool IsBelow(const qxstring& path, const qxstring& parent) {
    return path.Text().starts_with(parent.Text() + u"\\");
}

bool Fail(ErrorCode code) {
    SetLastError(code);
    return false;
}

} // namespace

void CreateRegistryKey(const qxstring& key) {
    const qxstring path = WithoutEnd(key);
    // An existing key is found by reading alone, which spares the lock file and a save. Change
    // hands on the action's result, so the action has to return something.
    if (!RegistryKeyExists(path))
        Store::Instance().Change([&](Keys& keys) { return !Create(keys, path).path.IsEmpty(); });
}

bool RegistryKeyExists(const qxstring& key) {
    const qxstring path = misc::ToLower(WithoutEnd(key));
    return Store::Instance().Read([&](const Keys& keys) { return keys.contains(path); }) ||
           Fail(ErrorFileNotFound);
}

bool DeleteRegistryKey(const qxstring& key) {
    const qxstring path = misc::ToLower(WithoutEnd(key));
    return Store::Instance().Change([&](Keys& keys) {
        const auto found = keys.find(path);
        if (found == keys.end()) return Fail(ErrorFileNotFound);
        // A key with others below it is refused, so no key is left without its parent. Its values
        // go with it.
        for (const auto& [other, content] : keys)
            if (IsBelow(other, path)) return Fail(ErrorAccessDenied);
        keys.erase(found);
        return true;
    });
}

std::vector<qxstring> ListRegistryKeys(const qxstring& key) {
    const qxstring path = misc::ToLower(WithoutEnd(key));
    return Store::Instance().Read([&](const Keys& keys) {
        std::vector<qxstring> names;
        for (const auto& [other, content] : keys) {
            if (!IsBelow(other, path)) continue;
            // Cuts the name from the path in its own spelling: below "software", "Software\Qx"
            // gives "Qx". "Software\Qx\Ui" leaves a backslash in the rest and is skipped as too
            // deep.
            const qxstring name = content.path.Text().substr(path.Text().size() + 1);
            if (name.Text().find(u'\\') == std::u16string::npos) names.push_back(name);
        }
        return names;
    });
}

// On failure the caller's value stays untouched, whether the key or the name is missing.
bool ReadRegistryValue(const qxstring& key, const qxstring& name, RegistryValue& value) {
    return Store::Instance().Read([&](const Keys& keys) {
        const auto found = keys.find(misc::ToLower(WithoutEnd(key)));
        if (found == keys.end()) return Fail(ErrorFileNotFound);
        const auto entry = found->second.values.find(misc::ToLower(name));
        if (entry == found->second.values.end()) return Fail(ErrorFileNotFound);
        value = entry->second.content;
        return true;
    });
}

bool WriteRegistryValue(const qxstring& key, const qxstring& name, const RegistryValue& value) {
    return Store::Instance().Change([&](Keys& keys) {
        // Creates the key and its parents when needed. An existing value keeps the spelling of its
        // name, but gets the new type and bytes.
        Value& entry = Create(keys, WithoutEnd(key)).values[misc::ToLower(name)];
        if (entry.name.IsEmpty()) entry.name = name;
        entry.content = value;
        // Also the answer when the file can't be written, as the change then holds in memory.
        return true;
    });
}

bool DeleteRegistryValue(const qxstring& key, const qxstring& name) {
    return Store::Instance().Change([&](Keys& keys) {
        const auto found = keys.find(misc::ToLower(WithoutEnd(key)));
        // erase returns how many values went, so a missing name fails just like a missing key.
        return (found != keys.end() && found->second.values.erase(misc::ToLower(name)) > 0) ||
               Fail(ErrorFileNotFound);
    });
}

std::vector<qxstring> ListRegistryValues(const qxstring& key) {
    return Store::Instance().Read([&](const Keys& keys) {
        std::vector<qxstring> names;
        const auto found = keys.find(misc::ToLower(WithoutEnd(key)));
        // An unknown key gives an empty list and sets no error.
        if (found != keys.end())
            for (const auto& [folded, value] : found->second.values) names.push_back(value.name);
        return names;
    });
}

} // namespace platform
