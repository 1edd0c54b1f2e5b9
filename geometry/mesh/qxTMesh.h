#pragma once
#include "geometry/core/qx3dGeometry.h"
#include "geometry/core/qxMatrix.h"
#include "misc/src/qxMeasurable.h"

#include <cstdint>
#include <vector>

namespace cadcam {

template<class T> class qxTMeshBuilder;

template<class T, class P, class N> struct qxTTriangle {
    std::uint32_t point[3] = {0, 0, 0};
    std::int32_t normal[3] = {-1, -1, -1}; // -1: none
    N faceNormal;                          // not normalised; (0, 0, 0): none
};
static_assert(sizeof(qxTTriangle<float, qxTPoint3d<float>, qxTPoint3d<float>>) == 36);
static_assert(sizeof(qxTTriangle<double, qxTPoint3d<double>, qxTPoint3d<double>>) == 48);

// Points, vertex normals and triangles, each held in a vector that other meshes and builders may share: a
// change in place is seen by all of them. Read a mesh through a const reference; the writable accessors mark
// its box stale.
template<class T, class P, class N> class qxContainerMesh : public measures::qxMeasurable {
public:
    using Triangle = qxTTriangle<T, P, N>;
    using Points = std::vector<P>;
    using Normals = std::vector<N>;
    using Triangles = std::vector<Triangle>;

    qxContainerMesh(std::int32_t units, T precision);
    qxContainerMesh(const Points&, const Triangles&, std::int32_t units, T precision);
    qxContainerMesh(const Points&, const Normals&, const Triangles&, std::int32_t units, T precision);
    // These two share the vectors.
    qxContainerMesh(misc::qxAutoPointer<Points>, misc::qxAutoPointer<Triangles>, std::int32_t units,
                    T precision);
    qxContainerMesh(misc::qxAutoPointer<Points>, misc::qxAutoPointer<Normals>, misc::qxAutoPointer<Triangles>,
                    std::int32_t units, T precision);
    qxContainerMesh(const qxContainerMesh&);
    qxContainerMesh& operator=(const qxContainerMesh&);

    void Scale(std::int32_t units, const double& factor) override;
    // Joins the other mesh; points that coincide become one, provided that both meshes keep theirs in
    // ascending order, as AssignWeldingPoints leaves them.
    virtual void Merge(const qxContainerMesh&);
    // Adds the other mesh without looking for shared points.
    virtual void Append(const qxContainerMesh&);
    virtual void SetPointsAndTriangles(const misc::qxAutoPointer<Points>&,
                                       const misc::qxAutoPointer<Triangles>&);
    virtual void AssignWeldingPoints(const qxTMeshBuilder<T>&);

    virtual typename Points::const_iterator GetPointsBegin() const { return mPoints->begin(); }
    virtual typename Points::iterator GetPointsBegin() { return mPoints->begin(); }
    virtual typename Points::const_iterator GetPointsEnd() const { return mPoints->end(); }
    virtual typename Points::iterator GetPointsEnd() { return mPoints->end(); }
    virtual typename Normals::const_iterator GetNormalsBegin() const { return mNormals->begin(); }
    virtual typename Normals::iterator GetNormalsBegin() { return mNormals->begin(); }
    virtual typename Normals::const_iterator GetNormalsEnd() const { return mNormals->end(); }
    virtual typename Normals::iterator GetNormalsEnd() { return mNormals->end(); }
    virtual void SetPoint(std::size_t index, const P& point, bool updateFaceNormals);
    virtual void Clear();
    virtual Points& GetPoints() { return *mPoints; }
    virtual const Points& GetPoints() const { return *mPoints; }
    virtual Normals& GetNormals() { return *mNormals; }
    virtual const Normals& GetNormals() const { return *mNormals; }
    virtual Triangles& GetTriangles() { return *mTriangles; }
    virtual const Triangles& GetTriangles() const { return *mTriangles; }
    virtual bool HasTriangleAdditionalData() const { return false; }
    virtual void SetTriangleAdditionalData(); // throws

    std::size_t GetTrianglesCount() const { return mTriangles->size(); }
    std::size_t GetNormalsCount() const { return mNormals->size(); }
    T GetPrecision() const { return mPrecision; }
    P GetTrianglePoint(std::size_t triangle, std::int32_t corner) const;
    // Over the corners of the triangles; a point that none of them uses doesn't count.
    qx3dBoundingBox<T> ComputeBoundingBox() const;
    // Equal triangles in the same order, whatever the order of the points; vertex normals don't count.
    bool IsEqual(const qxContainerMesh&) const;

private:
    void CheckJoinable(const qxContainerMesh&) const;
    N ComputeFaceNormal(const Triangle&) const;
    void UpdateFaceNormalsAtPoint(std::size_t point);

    misc::qxAutoPointer<Triangles> mTriangles;
    misc::qxAutoPointer<Points> mPoints;
    misc::qxAutoPointer<Normals> mNormals;
    T mPrecision;
};

// Orders by x, then y, then z, where coordinates within the tolerance count as equal.
template<class T> bool LessWithTolerance(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, T tolerance);

// Moves the points and turns the normals, which stay perpendicular to the surface; nothing is normalised.
template<class T, class P, class N>
void Transform(qxContainerMesh<T, P, N>& mesh, const qxMatrix<T, 4, 4>& placement);
template<class T, class P, class N>
void Transform(qxContainerMesh<T, P, N>& mesh, const qxMatrix<T, 3, 3>& matrix,
               const qxTPoint3d<T>& translation);

template<class T>
class qxTMesh : public qxContainerMesh<T, qxTPoint3d<T>, qxTPoint3d<T>>, public qx3dObject<T> {
public:
    using Point = qxTPoint3d<T>;
    using Container = qxContainerMesh<T, Point, Point>;
    using typename Container::Normals;
    using typename Container::Points;
    using typename Container::Triangle;
    using typename Container::Triangles;

    explicit qxTMesh(std::int32_t units);
    explicit qxTMesh(const Container&);
    qxTMesh(const Points&, const Triangles&, std::int32_t units);
    qxTMesh(const Points&, const Normals&, const Triangles&, std::int32_t units);
    // These two share the vectors.
    qxTMesh(misc::qxAutoPointer<Points>, misc::qxAutoPointer<Triangles>, std::int32_t units);
    qxTMesh(misc::qxAutoPointer<Points>, misc::qxAutoPointer<Normals>, misc::qxAutoPointer<Triangles>,
            std::int32_t units);
    qxTMesh(const qxTMesh&) = default;
    qxTMesh& operator=(const qxTMesh&) = default;
    qxTMesh& operator=(const Container&);

    void AcceptVisitor(qx3dObjectVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qx3dObjectVisitor<T>& visitor) const override { visitor.Visit(*this); }
    // Computed when stale: ask once before several threads read the mesh.
    const qx3dBoundingBox<T>& GetBoundingBox() const override;
    void SetBoundingBox(const qx3dBoundingBox<T>&);

    bool operator==(const qxTMesh& other) const { return Container::IsEqual(other); }

    void Scale(std::int32_t units, const double& factor) override;
    void Merge(const Container&) override;
    void Append(const Container&) override;
    void SetPointsAndTriangles(const misc::qxAutoPointer<Points>&,
                               const misc::qxAutoPointer<Triangles>&) override;
    void AssignWeldingPoints(const qxTMeshBuilder<T>&) override;
    using Container::GetPointsBegin;
    typename Points::iterator GetPointsBegin() override { return Touched().Container::GetPointsBegin(); }
    using Container::GetPointsEnd;
    typename Points::iterator GetPointsEnd() override { return Touched().Container::GetPointsEnd(); }
    void SetPoint(std::size_t index, const Point& point, bool updateFaceNormals) override;
    void Clear() override;
    using Container::GetPoints;
    Points& GetPoints() override { return Touched().Container::GetPoints(); }
    using Container::GetTriangles;
    Triangles& GetTriangles() override { return Touched().Container::GetTriangles(); }

private:
    qxTMesh& Touched() {
        mBoxStale = true;
        return *this;
    }

    mutable qx3dBoundingBox<T> mBox;
    mutable bool mBoxStale = true;
};

extern template class qxContainerMesh<float, qxTPoint3d<float>, qxTPoint3d<float>>;
extern template class qxContainerMesh<double, qxTPoint3d<double>, qxTPoint3d<double>>;
extern template class qxTMesh<float>;
extern template class qxTMesh<double>;

} // namespace cadcam
using cadcam::qxTMesh;
