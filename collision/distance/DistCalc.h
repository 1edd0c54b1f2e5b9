#pragma once
#include "geometry/core/qx3dGeometry.h"
#include "geometry/core/qxMatrix.h"
#include "geometry/mesh/qxTMesh.h"

#include <cmath>
#include <optional>

// Distances of meshes, polylines and shapes; the functions of collision/solid/Factories.h make the
// calculators. A calculator reads its inputs for as long as it lives, serves one thread at a time, and
// measures every input in its own coordinates.
namespace distcalc {

template<class T> class qx3dIDistCalc {
public:
    virtual ~qx3dIDistCalc() = default;
    virtual const cadcam::qx3dObject<T>& GetFirstObject() const = 0;
    virtual const cadcam::qx3dObject<T>& GetSecondObject() const = 0;
    virtual T GetDistance() = 0;
    virtual T GetSquaredDistance() = 0;
};

template<class T> class qx3dIDistCalcMeshMesh : public qx3dIDistCalc<T> {
public:
    virtual const cadcam::qxTMesh<T>& GetFirstMesh() const = 0;
    virtual const cadcam::qxTMesh<T>& GetSecondMesh() const = 0;
};

template<class T> class qx3dIDistCalcMeshPoint : public qx3dIDistCalc<T> {
public:
    virtual const cadcam::qxTMesh<T>& GetMesh() const = 0;
    virtual const cadcam::qxTPoint3d<T>& GetPoint() const = 0;
};

template<class T> class qx3dIDistCalcMeshLine : public qx3dIDistCalc<T> {
public:
    virtual const cadcam::qxTMesh<T>& GetMesh() const = 0;
    virtual const cadcam::qx3dLine<T>& GetLine() const = 0;
    // Also gives the point of the line that lies nearest to the mesh.
    virtual T GetDistanceWithLinePoint(cadcam::qxTPoint3d<T>& onLine) = 0;
};

// The distance of many points from one mesh.
template<class T> class qx3dIDistCalcMesh {
public:
    using Point = cadcam::qxTPoint3d<T>;

    virtual ~qx3dIDistCalcMesh() = default;
    virtual std::size_t GetClosestTriangle(const Point&) = 0;
    virtual Point GetClosestNormal(const Point&) = 0;
    virtual T GetSignedDistance(const Point&) = 0;
    virtual T GetDistanceWithClosestPoint(const Point&, Point& onMesh) = 0;
    virtual T GetDistance(const Point&) = 0;
    virtual T GetSquaredDistance(const Point&) = 0;
};

// The bases hold the inputs. Of the two distances a calculator has to give the squared one at least.

template<class T> class qx3dDistCalcMeshMeshBase : public qx3dIDistCalcMeshMesh<T> {
public:
    qx3dDistCalcMeshMeshBase(const cadcam::qxTMesh<T>& first, const cadcam::qxTMesh<T>& second)
        : mFirst(&first), mSecond(&second) {}
    const cadcam::qx3dObject<T>& GetFirstObject() const override { return *mFirst; }
    const cadcam::qx3dObject<T>& GetSecondObject() const override { return *mSecond; }
    const cadcam::qxTMesh<T>& GetFirstMesh() const override { return *mFirst; }
    const cadcam::qxTMesh<T>& GetSecondMesh() const override { return *mSecond; }
    T GetDistance() override { return std::sqrt(this->GetSquaredDistance()); }

private:
    const cadcam::qxTMesh<T>*mFirst, *mSecond;
};

template<class T> class qx3dDistCalcMeshPointBase : public qx3dIDistCalcMeshPoint<T> {
public:
    qx3dDistCalcMeshPointBase(const cadcam::qxTMesh<T>& mesh, const cadcam::qxTPoint3d<T>& point)
        : mMesh(&mesh), mPoint(&point) {}
    const cadcam::qx3dObject<T>& GetFirstObject() const override { return *mMesh; }
    // Keeps the coordinates that the point has at the first call.
    const cadcam::qx3dObject<T>& GetSecondObject() const override {
        if (!mPointObject) mPointObject.emplace(*mPoint);
        return *mPointObject;
    }
    const cadcam::qxTMesh<T>& GetMesh() const override { return *mMesh; }
    const cadcam::qxTPoint3d<T>& GetPoint() const override { return *mPoint; }
    T GetDistance() override { return std::sqrt(this->GetSquaredDistance()); }

private:
    const cadcam::qxTMesh<T>* mMesh;
    const cadcam::qxTPoint3d<T>* mPoint;
    mutable std::optional<cadcam::qx3dPoint<T>> mPointObject;
};

template<class T> class qx3dDistCalcMeshLineBase : public qx3dIDistCalcMeshLine<T> {
public:
    qx3dDistCalcMeshLineBase(const cadcam::qxTMesh<T>& mesh, const cadcam::qx3dLine<T>& line)
        : mMesh(&mesh), mLine(&line) {}
    const cadcam::qx3dObject<T>& GetFirstObject() const override { return *mMesh; }
    const cadcam::qx3dObject<T>& GetSecondObject() const override { return *mLine; }
    const cadcam::qxTMesh<T>& GetMesh() const override { return *mMesh; }
    const cadcam::qx3dLine<T>& GetLine() const override { return *mLine; }
    T GetDistance() override { return std::sqrt(this->GetSquaredDistance()); }

private:
    const cadcam::qxTMesh<T>* mMesh;
    const cadcam::qx3dLine<T>* mLine;
};

template<class T> class qx3dDistCalcMeshBase : public qx3dIDistCalcMesh<T> {
public:
    T GetDistance(const cadcam::qxTPoint3d<T>& point) override {
        return std::sqrt(this->GetSquaredDistance(point));
    }
};

template<class T> class qx3dIDistCalcPolyLine {
public:
    virtual ~qx3dIDistCalcPolyLine() = default;
    virtual const cadcam::qx3dPolyLine<T>& GetPolyLine() const = 0;
    // The parameter runs from 0 to 1 along the segment.
    virtual T GetDistance(const cadcam::qxTPoint3d<T>&, cadcam::qxTPoint3d<T>& onLine, T& parameter,
                          std::size_t& segment) const = 0;
};

template<class T> class qx3dDistCalcPolyLineBase : public qx3dIDistCalcPolyLine<T> {
public:
    explicit qx3dDistCalcPolyLineBase(const cadcam::qx3dPolyLine<T>& line) : mLine(&line) {}
    const cadcam::qx3dPolyLine<T>& GetPolyLine() const override { return *mLine; }

private:
    const cadcam::qx3dPolyLine<T>* mLine;
};

} // namespace distcalc

namespace cadcam {

template<class T> class qx2dIDistCalcPolyLine {
public:
    virtual ~qx2dIDistCalcPolyLine() = default;
    virtual const qx2dPolyLine<T>& GetPolyLine() const = 0;
    virtual T GetDistance(const qxTPoint2d<T>&, qxTPoint2d<T>& onLine, T& parameter,
                          std::size_t& segment) const = 0;
};

template<class T> class qx2dDistCalcPolyLineBase : public qx2dIDistCalcPolyLine<T> {
public:
    explicit qx2dDistCalcPolyLineBase(const qx2dPolyLine<T>& line) : mLine(&line) {}
    const qx2dPolyLine<T>& GetPolyLine() const override { return *mLine; }

private:
    const qx2dPolyLine<T>* mLine;
};

// Tells whether two meshes or shapes touch. A matrix replaces the place that an object has by itself.
template<class T> class qx3dICollisionDeterminator {
public:
    virtual ~qx3dICollisionDeterminator() = default;
    virtual const qx3dObject<T>& GetFirstObject() const = 0;
    virtual const qx3dObject<T>& GetSecondObject() const = 0;
    virtual void SetFirstMatrix(const qxMatrix<T, 4, 4>&) = 0;
    virtual void SetSecondMatrix(const qxMatrix<T, 4, 4>&) = 0;
    virtual bool IsColliding() = 0;
};

} // namespace cadcam
