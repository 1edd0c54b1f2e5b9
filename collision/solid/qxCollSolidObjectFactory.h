/*
 * Declares the factory behind the collision::qxCollObjectFactory<double> interface that makes
 * objects for the solid namespace. Geometry, placed or unplaced shapes, lists and pairs of
 * existing objects all end up as the same ObjectPtr, so results of one call can be fed into the
 * next.
 */
#pragma once
#include "collision/objects/CollInterfaces.h"

namespace solid {

class qxCollSolidObjectFactory : public collision::qxCollObjectFactory<double> {
public:
    ObjectPtr CreateFrom3dGeometry(const cadcam::qx3dGeometry<double>&, const misc::qxstring& name) override;
    ObjectPtr CreateFrom2dGeometry(const cadcam::qx2dGeometry<double>&, const misc::qxstring& name) override;
    ObjectPtr CreatePlacedFrom3dObject(const cadcam::qx3dObject<double>&,
                                       const cadcam::qxMatrix<double, 4, 4>&,
                                       const misc::qxstring& name) override;
    ObjectPtr CreateFrom3dObject(const cadcam::qx3dObject<double>&, const misc::qxstring& name) override;
    // Takes objects that exist already, whereas CreateGroupFrom3dObjects starts from a list of
    // shapes.
    ObjectPtr CreateGroup(const std::list<ObjectPtr>&, const misc::qxstring& name) override;
    ObjectPtr CreateGroupFrom3dObjects(const cadcam::qx3dShapeList<double>&,
                                       const misc::qxstring& name) override;
    // Of two convex leaves that are turned alike.
    ObjectPtr CreateMinkowskiSum(const ObjectPtr&, const ObjectPtr&) override;
    ObjectPtr CreateHull(const ObjectPtr&, const ObjectPtr&) override;
};

} // namespace solid
