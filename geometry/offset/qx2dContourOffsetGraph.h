#pragma once
#include "geometry/core/qxGeometryCopy.h"
#include "geometry/splitting/qxSplitGeometries.h"

#include <array>
#include <map>
#include <optional>
#include <set>

namespace cadcam {

// Leads from one point of the graph to another.
template<class Geometry> struct qxOffsetGraphEdge {
    std::uint64_t from, to;
    Geometry geometry;
};

// Outlines as they are offset: lines and arcs, cut wherever they meet, and the points between them. An
// element that lies on another one can be there in both directions. Once built, the steps of an offset only
// read it.
template<class T, template<class> class Ptr> class qx2dContourOffsetGraph {
public:
    using Point = qxTPoint2d<T>;
    using Geometry = Ptr<qx2dGeometry<T>>;
    using Edge = qxOffsetGraphEdge<Geometry>;
    using Piece = qxSplitPiece<Geometry>;
    using IndexedGeometry = qx2dGeometryWithIndex<T, Ptr>;
    using Tree = qxBoundingBoxesTree<IndexedGeometry, Ptr, qxBBoxTreeContainer>;

    // Every piece has to start and end at one of the points exactly.
    qx2dContourOffsetGraph(std::vector<Point> points, const std::vector<Piece>& pieces, T tolerance);
    // A second edge that equals another but for rounding isn't added.
    void AddEdge(const Geometry&);
    bool HasEdge(std::uint64_t from, std::uint64_t to, const qx2dGeometry<T>&) const;
    void ValidateVerticesDegrees() const; // throws when outlines are open
    // Takes away chains that run out and back over the same points, where the offset consumes them.
    void RemoveCollapsingChains(T distance);

    std::uint64_t GetPointIdx(const Point&) const;
    std::vector<Geometry> GetOutEdgeGeometries() const;
    // The position of the unique piece that lies where the edge does.
    std::uint64_t FindUniquePiece(std::uint64_t edge) const;

    // Names the class in errors.
    [[noreturn]] static void Fail(const std::string& operation, const std::string& message);

    T tolerance;
    std::vector<Point> points; // from the lowest up, and from left to right
    // Each is followed by its reverse, so that edge e and e ^ 1 are one element in both directions.
    std::vector<Edge> edges;
    // For each point the edges that leave it, and the reverses of those that arrive: all of them begin there.
    std::vector<std::vector<std::uint64_t>> outEdges, inEdges;
    std::set<std::uint64_t> isolatedVertices;
    std::vector<bool> removedVertices; // by RemoveCollapsingChains
    std::vector<Piece> uniquePieces;   // without twins, from left to right
    Tree pieceTree;                    // of the unique pieces, by their position
    T scale = 1;                       // the largest coordinate of any piece, or 1

private:
    using Ends = std::array<T, 4>;
    static Ends GetEnds(const qx2dGeometry<T>&);
    void RemoveTwinGeometries(const std::vector<Piece>&);
    std::optional<std::uint64_t> FindTwin(const qx2dGeometry<T>&) const;
    std::optional<std::uint64_t> FindBaseOfCollapsingChain(std::uint64_t tip, T distance) const;
    std::uint64_t GetNextEdge(const std::vector<std::uint64_t>& edgesOfPoint, std::uint64_t previous) const;

    std::map<Ends, std::vector<std::uint64_t>> mUniquePiecesByEnds;
};

// Outlines are turned so that what they enclose lies to their left, whichever way they ran; open ones throw.
// Or else everything keeps its direction, and outlines may be open.
template<class T, template<class> class Ptr>
qx2dContourOffsetGraph<T, Ptr> MakeContourGraph(const std::vector<qx2dContour<T>>& contours, T tolerance,
                                                bool keepOrientation);

template<template<class> class Ptr, class T>
Ptr<qx2dGeometry<T>> CopyGeometryTo(const qx2dGeometry<T>& geometry) {
    qxGeometryCopy::qx2dGeometryCopyVisitor<T, Ptr> visitor;
    geometry.AcceptVisitor(visitor);
    return visitor.GetResult();
}
// For a search tree: each with its position.
template<class T, template<class> class Ptr>
std::vector<Ptr<qx2dGeometryWithIndex<T, Ptr>>>
MakeIndexedGeometries(const std::vector<qxSplitPiece<Ptr<qx2dGeometry<T>>>>& pieces) {
    std::vector<Ptr<qx2dGeometryWithIndex<T, Ptr>>> indexed;
    indexed.reserve(pieces.size());
    for (const auto& piece : pieces)
        indexed.emplace_back(
            new qx2dGeometryWithIndex<T, Ptr>{piece.geometry, indexed.size(), piece.sourceIndex});
    return indexed;
}
template<class T, template<class> class Ptr>
std::vector<Ptr<qx2dGeometryWithIndex<T, Ptr>>>
MakeIndexedGeometries(const std::vector<Ptr<qx2dGeometry<T>>>& geometries) {
    std::vector<Ptr<qx2dGeometryWithIndex<T, Ptr>>> indexed;
    indexed.reserve(geometries.size());
    for (const auto& geometry : geometries)
        indexed.emplace_back(new qx2dGeometryWithIndex<T, Ptr>{geometry, indexed.size()});
    return indexed;
}

} // namespace cadcam
