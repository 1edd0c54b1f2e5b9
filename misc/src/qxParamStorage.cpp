/*
 * Stores named settings as binary registry values under the key that GetKey builds, and offers a
 * front that uses a host's storage instead. Everything written goes through Write, and fixed
 * values and texts are checked by Take when read, so a value of another type or size counts as an
 * error and is not converted. A text takes two values, its units and their count, which TryGetText
 * compares. The throwing getters turn a failure into a qxParamStorageException, while those with a
 * default swallow it.
 */
#include "misc/src/qxParamStorage.h"

#include "misc/src/qxmiscException.h"
#include "platform/Errors.h"
#include "platform/Registry.h"

#include <cstring>
#include <limits>

namespace misc {
namespace {

// Appended to the name of a text to name the value that holds its length in UTF-16 units, not
// bytes: a text of 2 units has the length 2 and 4 bytes of data.
constexpr char16_t LengthSuffix[] = u"wrps_string_length";
constexpr char16_t Mismatch[] = u"Parameter type/length mismatch:";

// Each text opens a parenthesis that the constructor of qxParamStorageException closes after the
// details.
const char16_t* TextOf(std::uint32_t kind) {
    switch (kind) {
    case qxParamStorageException::Open:
        return u"Couldn't open parameter storage: (";
    case qxParamStorageException::Read:
        return u"Couldn't read parameter value: (";
    case qxParamStorageException::Write:
        return u"Couldn't write parameter value: (";
    case qxParamStorageException::Delete:
        return u"Couldn't delete parameter/section from the parameter storage: (";
    default:
        return u"Unhandled parameter storage exception: (";
    }
}

[[noreturn]] void ThrowReadError(const char16_t* prefix, const qxstring& name, std::uint32_t code) {
    throw qxParamStorageException(qxParamStorageException::Read,
                                  prefix + name + u" [" + platform::SystemMessage(code) + u"].");
}

// What a value has to be: bytes, and as many.
bool Take(const platform::RegistryValue& value, void* bytes, std::uint32_t size) {
    if (value.type != platform::RegistryValue::Binary || value.bytes.size() != size) return false;
    // An empty value may have no data pointer, and memcpy must not get a null one even for 0
    // bytes.
    if (size) std::memcpy(bytes, value.bytes.data(), size);
    return true;
}

// On failure the text is left alone, and error tells the cause: the system's code when a value
// couldn't be read, ErrorNone when both were read but don't fit together.
bool TryGetText(const qxstring& key, const qxstring& name, qxstring& text, std::uint32_t& error) {
    platform::RegistryValue value;
    std::uint32_t length = 0;
    error = platform::ErrorNone;
    const auto read = [&](const qxstring& valueName) {
        if (platform::ReadRegistryValue(key, valueName, value)) return true;
        // Fetched at once, before another system call can replace it.
        error = platform::GetLastError();
        return false;
    };
    // The length must be known before the data can be judged. The product is taken in 64 bits: a
    // stored length of 2,147,483,648 makes 4,294,967,296 bytes, which 32 bits would turn into 0
    // and match to an empty value.
    if (!read(name + LengthSuffix) || !Take(value, &length, sizeof length) || !read(name) ||
        value.bytes.size() != std::uint64_t(length) * sizeof(char16_t))
        return false;
    std::u16string units(length, 0);
    // The size has been compared already, so Take can fail here only for the type.
    if (!Take(value, units.data(), std::uint32_t(value.bytes.size()))) return false;
    // The text ends at the first null unit, so what was written after one doesn't come back.
    // Without one, find returns npos and substr takes everything.
    text = units.substr(0, units.find(u'\0'));
    return true;
}

// Only the names are filled in; the text of each entry stays empty.
std::list<qxParamStorage::Entry> ToEntries(const std::vector<qxstring>& names) {
    std::list<qxParamStorage::Entry> entries;
    for (const qxstring& name : names) entries.push_back({name, {}});
    return entries;
}

[[noreturn]] void ThrowDeleteError() {
    throw qxParamStorageException(qxParamStorageException::Delete,
                                  platform::SystemMessage(platform::GetLastError()));
}

qxParamStorage* customStorage = nullptr;

} // namespace

qxParamStorageException::qxParamStorageException(std::uint32_t kind, const qxstring& details)
    : qxRaisable(0, TextOf(kind) + details + u")"), mKind(kind), mDetails(details) {}

qxWinRegParamStorage::qxWinRegParamStorage(const qxstring& company, const qxstring& product,
                                           const qxstring& section)
    : qxParamStorage(company, product, section) {
    platform::CreateRegistryKey(GetKey());
}

// The base has to store the name first, because GetKey reads it from there. Each setter makes a
// key for the names as they are at that moment, so changing company and then product also makes
// the key of the new company with the old product.
void qxWinRegParamStorage::SetCompany(const qxstring& company) {
    qxParamStorage::SetCompany(company);
    platform::CreateRegistryKey(GetKey());
}
void qxWinRegParamStorage::SetProduct(const qxstring& product) {
    qxParamStorage::SetProduct(product);
    platform::CreateRegistryKey(GetKey());
}
void qxWinRegParamStorage::SetSection(const qxstring& section) {
    qxParamStorage::SetSection(section);
    platform::CreateRegistryKey(GetKey());
}

// The name says where the bytes go, shownName what the error message mentions: when the length of
// a text can't be written, the caller still sees the name of the text.
void qxWinRegParamStorage::Write(const qxstring& name, const void* bytes, std::uint32_t size,
                                 const char16_t* errorPrefix, const qxstring& shownName) {
    const char* const first = static_cast<const char*>(bytes);
    platform::RegistryValue value;
    value.bytes.assign(first, first + size);
    if (!platform::WriteRegistryValue(GetKey(), name, value))
        throw qxParamStorageException(qxParamStorageException::Write,
                                      errorPrefix + shownName + u" [" +
                                          platform::SystemMessage(platform::GetLastError()) + u"].");
}

void qxWinRegParamStorage::SetFixed(const qxstring& name, const void* bytes, std::uint32_t size) {
    Write(name, bytes, size, u"Couldn't write registry value:", name);
}

void qxWinRegParamStorage::GetFixed(const qxstring& name, void* bytes, std::uint32_t size) {
    platform::RegistryValue value;
    if (!platform::ReadRegistryValue(GetKey(), name, value))
        ThrowReadError(u"Couldn't read registry value:", name, platform::GetLastError());
    // A value that is too long is reported with the system's code for more data. One that is too
    // short, or not binary, ends in the mismatch below: reading 4 bytes fails in the first way for
    // a stored 8 and in the second for a stored 2.
    if (value.bytes.size() > size)
        ThrowReadError(u"Couldn't read registry value:", name, platform::ErrorMoreData);
    if (!Take(value, bytes, size)) ThrowReadError(Mismatch, name, platform::ErrorNone);
}

// The caller's bytes are written only on success, because Take checks type and size before it
// copies.
bool qxWinRegParamStorage::TryGetFixed(const qxstring& name, void* bytes, std::uint32_t size) {
    platform::RegistryValue value;
    return platform::ReadRegistryValue(GetKey(), name, value) && Take(value, bytes, size);
}

void qxWinRegParamStorage::SetText(const qxstring& name, const qxstring& text) {
    const std::u16string& units = text.Text();
    // The size in bytes must fit into 32 bits, which allows 2,147,483,647 units. The casts below
    // rely on this check.
    if (units.size() > std::numeric_limits<std::uint32_t>::max() / sizeof(char16_t))
        throw qxmiscException(qxmiscException::StringTooBig);
    const std::uint32_t length = std::uint32_t(units.size());
    constexpr char16_t error[] = u"Couldn't write string parameter:";
    Write(name + LengthSuffix, &length, sizeof length, error, name);
    Write(name, units.data(), length * std::uint32_t(sizeof(char16_t)), error, name);
}

qxstring qxWinRegParamStorage::GetText(const qxstring& name) {
    qxstring text;
    std::uint32_t error;
    if (!TryGetText(GetKey(), name, text, error))
        ThrowReadError(u"Couldn't read string parameter:", name, error);
    return text;
}

// The default stands in for every failed read, be it a missing value, a wrong type or a length
// that doesn't match.
qxstring qxWinRegParamStorage::GetText(const qxstring& name, const qxstring& defaultText) {
    qxstring text;
    std::uint32_t error;
    return TryGetText(GetKey(), name, text, error) ? text : defaultText;
}

std::list<qxParamStorage::Entry> qxWinRegParamStorage::GetSections() {
    return ToEntries(platform::ListRegistryKeys(GetKey()));
}
std::list<qxParamStorage::Entry> qxWinRegParamStorage::GetParameters() {
    return ToEntries(platform::ListRegistryValues(GetKey()));
}

// The name is that of a key below the current section, not of the section itself.
void qxWinRegParamStorage::DeleteSection(const qxstring& name) {
    if (!platform::DeleteRegistryKey(GetKey() + u"\\" + name)) ThrowDeleteError();
}
void qxWinRegParamStorage::DeleteParameter(const qxstring& name) {
    if (!platform::DeleteRegistryValue(GetKey(), name)) ThrowDeleteError();
}

// Unlike GetFixed it has no expected size, so only the type is checked and an empty value is a
// valid result.
std::vector<char> qxWinRegParamStorage::GetBinary(const qxstring& name) {
    platform::RegistryValue value;
    if (!platform::ReadRegistryValue(GetKey(), name, value))
        ThrowReadError(u"Couldn't read binary parameter:", name, platform::GetLastError());
    if (value.type != platform::RegistryValue::Binary) ThrowReadError(Mismatch, name, platform::ErrorNone);
    return value.bytes;
}
void qxWinRegParamStorage::SetBinary(const qxstring& name, const void* bytes, std::uint32_t size) {
    Write(name, bytes, size, u"Couldn't write binary parameter:", name);
}

// The custom storage is looked up once, here. When there is one, the three names stay in this
// object's base and don't reach it; otherwise they go to a registry storage that this object owns.
qxWinRegOrCustomParamStorage::qxWinRegOrCustomParamStorage(const qxstring& company, const qxstring& product,
                                                           const qxstring& section)
    : qxParamStorage(company, product, section), mTarget(customStorage) {
    if (mTarget) return;
    mOwned = std::make_unique<qxWinRegParamStorage>(company, product, section);
    mTarget = mOwned.get();
}

qxParamStorage* qxWinRegOrCustomParamStorage::GetCustomStorage() {
    return customStorage;
}
void qxWinRegOrCustomParamStorage::SetCustomStorage(qxParamStorage* storageOrNull) {
    customStorage = storageOrNull;
}

} // namespace misc
