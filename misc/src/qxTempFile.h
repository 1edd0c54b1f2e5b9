#pragma once
#include "misc/src/qxAutoPointer.h"
#include "misc/src/qxFile.h"

namespace misc {

// A file that goes with the last copy of this object.
class qxTempFile {
public:
    class qxTempFileCore : public qxFile {
    public:
        using qxFile::qxFile;
        qxTempFileCore(const qxTempFileCore&) = delete;
        ~qxTempFileCore() override;
        using qxFile::operator=;
    };

    // A new empty file: in the temporary folder, or in the one given.
    qxTempFile();
    static qxTempFile WithExtension(const qxstring& extension);
    qxTempFile(const qxstring& folder, const qxstring& extension);
    qxTempFile(const qxstring& folder, const qxstring& prefix, const qxstring& extension);
    // Takes over the file of that name, which needn't exist.
    explicit qxTempFile(const qxstring& fileName);
    virtual ~qxTempFile() = default;
    qxTempFile(const qxTempFile&) = default;
    qxTempFile& operator=(const qxTempFile&) = default;

    const qxAutoPointer<qxTempFileCore>& GetCore() const { return mCore; }

private:
    qxAutoPointer<qxTempFileCore> mCore;
};

} // namespace misc
using misc::qxTempFile;
