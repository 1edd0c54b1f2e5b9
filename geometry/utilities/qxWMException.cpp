#include "geometry/utilities/qxWMException.h"

namespace cadcam {
namespace {

const char* GetText(std::uint32_t code) {
    switch (code) {
    case 0:
        return "Unknown exception.";
    case 1:
        return "Index out of range in WMAdapter";
    case 2:
        return "Negative Polynom degree";
    case 7051:
        return "Division by zero in polynom";
    case 7052:
        return "Different dimmensions of input data in Approx";
    case qxWMException::TriangulationError:
        return "Contour triangulation error";
    default:
        return "";
    }
}

} // namespace

qxWMException::qxWMException(std::uint32_t code, const misc::qxException* inner)
    : qxRaisable(code, GetText(code), inner) {}

} // namespace cadcam
