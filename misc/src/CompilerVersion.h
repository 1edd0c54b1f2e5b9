#pragma once

namespace misc {

// A readable name for a version number of Microsoft's compiler, for example 1900.
const char* GetCompilerVersionName(int version);

} // namespace misc
