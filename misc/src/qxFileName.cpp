#include "misc/src/qxFileName.h"

#include "misc/src/qxFileSystem.h"

namespace misc {
namespace {

constexpr auto None = std::u16string::npos;

qxstring WithoutLeading(char16_t unit, const qxstring& text) {
    return text.Text().starts_with(unit) ? qxstring(text.Text().substr(1)) : text;
}

} // namespace

qxFileName::qxFileName(const qxstring& path, bool lowerCase) : mLowerCase(lowerCase) {
    *this = path;
}

qxFileName::qxFileName(const qxstring& folder, const qxstring& name, const qxstring& extension,
                       bool lowerCase)
    : mLowerCase(lowerCase) {
    SetFolder(folder);
    SetName(name);
    SetExtension(extension);
}

qxFileName& qxFileName::operator=(const qxstring& path) {
    const auto& text = path.Text();
    const bool isDrive = text.size() == 2 && text[1] == u':';
    if (isDrive || text.empty() || text.ends_with(u'\\')) {
        SetFolder(path);
        mName = mExtension = {};
        return *this;
    }
    const auto separator = text.find_last_of(u"\\/");
    // Copied first: the path may be one of the parts.
    const qxstring folder = separator == None ? u"" : text.substr(0, separator);
    const auto name = separator == None ? text : text.substr(separator + 1);
    SetFolder(folder);
    SetNameWithExtension(name);
    return *this;
}

qxstring qxFileName::GetFullName() const {
    return mFolder + GetNameWithExtension();
}

qxstring qxFileName::GetNameWithExtension() const {
    return mExtension.IsEmpty() ? mName : mName + "." + mExtension;
}

qxstring qxFileName::Normalized(const qxstring& part) const {
    auto text = part;
    qxFileSystem::NormalizePath(text, mLowerCase);
    return text;
}

qxstring qxFileName::NormalizedFolder(const qxstring& folder) const {
    auto text = folder;
    qxFileSystem::NormalizeFolder(text, mLowerCase);
    return text;
}

void qxFileName::SetFolder(const qxstring& folder) {
    mFolder = NormalizedFolder(folder);
}
void qxFileName::SetName(const qxstring& name) {
    mName = Normalized(name);
}
void qxFileName::SetExtension(const qxstring& extension) {
    mExtension = WithoutLeading(u'.', Normalized(extension));
}

void qxFileName::SetNameWithExtension(const qxstring& text) {
    const auto dot = text.Text().rfind(u'.');
    const qxstring extension = dot == None ? u"" : text.Text().substr(dot + 1);
    SetName(text.Text().substr(0, dot));
    mExtension = Normalized(extension);
}

void qxFileName::AppendFolder(const qxstring& folder) {
    SetFolder(mFolder + WithoutLeading(u'\\', folder));
}
void qxFileName::AppendName(const qxstring& text) {
    SetName(mName + text);
}
void qxFileName::AppendExtension(const qxstring& text) {
    mExtension = Normalized(mExtension + text);
}
void qxFileName::PrependFolder(const qxstring& folder) {
    SetFolder(NormalizedFolder(folder) + WithoutLeading(u'\\', mFolder));
}
void qxFileName::PrependName(const qxstring& text) {
    SetName(text + mName);
}
void qxFileName::PrependExtension(const qxstring& text) {
    mExtension = Normalized(WithoutLeading(u'.', text) + mExtension);
}

bool qxFileName::RemoveFolderPrefix(const qxstring& prefix) {
    if (!mFolder.Text().starts_with(NormalizedFolder(prefix).Text())) return false;
    // Without its closing backslash the prefix leaves the folder one at the beginning, which PrependFolder
    // drops.
    mFolder = mFolder.Text().substr(prefix.Text().size());
    return true;
}

} // namespace misc
