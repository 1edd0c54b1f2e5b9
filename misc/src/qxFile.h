#pragma once
#include "misc/src/qxstring.h"

namespace misc {

// Names a file.
class qxFile {
public:
    explicit qxFile(const qxstring& name) : mName(name) {}
    qxFile(const qxFile&) = default;
    virtual ~qxFile() = default;
    virtual qxFile& operator=(const qxFile& other) {
        Assign(other);
        return *this;
    }
    virtual const qxstring& GetName() const { return mName; }
    virtual void Assign(const qxFile& other) { mName = other.mName; }

private:
    qxstring mName;
};

} // namespace misc
using misc::qxFile;
