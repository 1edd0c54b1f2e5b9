#include "misc/src/CompilerVersion.h"

namespace misc {

const char* GetCompilerVersionName(int version) {
    switch (version) {
    case 1200:
        return "Visual Studio 6.0";
    case 1300:
        return "Visual Studio 7.0";
    case 1310:
        return "Visual Studio 7.1";
    case 1400:
        return "Visual Studio 8.0 (VS 2005)";
    case 1500:
        return "Visual Studio 9.0 (VS 2008)";
    case 1600:
        return "Visual Studio 10.0 (VS 2010)";
    case 1700:
        return "Visual Studio 11.0 (VS 2012)";
    case 1800:
        return "Visual Studio 12.0 (VS 2013)";
    case 1900:
        return "Visual Studio 14.0 (VS 2015)";
    case 1910:
    case 1911:
        return "Visual Studio 15.0 (VS 2017)";
    default:
        return "Unknown Version";
    }
}

} // namespace misc
