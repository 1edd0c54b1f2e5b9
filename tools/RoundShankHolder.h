#pragma once
#include "geometry/core/qxMatrix.h"
#include "geometry/mesh/qxTMesh.h"

// Holders of turning tools, made from their outline as seen from above. They are turned about the origin at
// last.
namespace cadcam {

// Keeps what lies in a window around the position, as long as the width and as high as the diameter, and
// makes it round.
misc::qxAutoPointer<qxTMesh<double>>
CreateRoundShankHolderWithoutHead(const qx2dPolyLine<double>& holderProfile, double diameter, double width,
                                  const qxTPoint2d<double>& position, const qxMatrix<double, 3, 3>& rotation,
                                  std::int32_t units, double chordTolerance);

// The outline becomes the head, on the side that the hand tells, 1 or another, and a round shank with a
// chamfer reaches from there to the end. The length is that of both, with its middle at the position. Without
// an outline there is no head.
misc::qxAutoPointer<qxTMesh<double>> CreateRoundShankHolder(const qx2dPolyLine<double>& holderProfile,
                                                            std::int32_t hand, double width, double length,
                                                            const qxTPoint2d<double>& position,
                                                            const qxMatrix<double, 3, 3>& rotation,
                                                            std::int32_t units, double chordTolerance);

} // namespace cadcam
