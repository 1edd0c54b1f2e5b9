#pragma once
#include "misc/src/qxstring.h"

namespace misc {

// Copies the settings of earlier releases, the first time that a user runs this one. Never fails visibly.
void MigrateOldRegistryKeys();

// Into a key below the destination; what is there already stays unless a value of the same name replaces it.
bool CopyRegistryTree(const qxstring& source, const qxstring& destinationParent, const qxstring& name);
bool DeleteRegistryTree(const qxstring& path); // true when it is gone

} // namespace misc
