/*
 * Extends the shared reader to streams up to SessionLogVersion. Contours, units and single points
 * go through the helper, and tools through a reader created here.
 */
#include "serialization/qxBICadcamTypes2.h"

#include "serialization/StreamCounts.h"
#include "serialization/StreamVersion.h"

namespace cadcam {

qxBICadcamTypes2::qxBICadcamTypes2(Stream& stream, std::uint32_t version, bool compact,
                                   std::vector<misc::qxBILostData>* lostData, bool twoByteChars,
                                   bool longSizes)
    : qxBICadcamTypes(stream, version, compact, lostData, twoByteChars, longSizes) {
    // The base part is complete, so GetMaximumVersion now gives this class's limit. The tool
    // reader is made only for a version that passed.
    CheckVersion();
    mTools.emplace(stream, version, compact, lostData, twoByteChars, longSizes, measures::qxMetric);
}

std::uint32_t qxBICadcamTypes2::GetMaximumVersion() const {
    return SessionLogVersion;
}

qxBICadcamTypes2::Stream& qxBICadcamTypes2::operator>>(qx2dContour<double>& contour) {
    return mHelper >> contour;
}

qxBICadcamTypes2::Stream& qxBICadcamTypes2::operator>>(qx3dPolyLine<double>& polyLine) {
    std::size_t left = ReadCount(mReader, mStream);
    // The old points go only after the count was read; a later failure leaves the points read so
    // far.
    polyLine.GetPoints().clear();
    for (; left > 0; --left) {
        qxTPoint3d<double> point;
        mHelper >> point;
        polyLine.AddPoint(point);
    }
    return mStream;
}

qxBICadcamTypes2::Stream& qxBICadcamTypes2::operator>>(std::int32_t& units) {
    return mHelper >> units;
}

} // namespace cadcam
