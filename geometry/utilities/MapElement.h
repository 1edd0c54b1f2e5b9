/*
 * Applies one operation to elements whose kind is known only at run time. The element calls the
 * visitor back with its real type, the overload of the operation for that type runs, and the
 * visitor holds the new element until it is fetched. For a contour this is repeated element by
 * element, in the same order.
 */
#pragma once
#include "geometry/contour/GeometryTraits.h"

namespace cadcam {

// Makes a new element of what the operation returns for the visited one. Kinds that the operation doesn't
// take throw.
template<class Operation> class qxElementMapper : public qx2dGeometryConstVisitor<double> {
public:
    explicit qxElementMapper(const Operation& operation) : mOperation(operation) {}
    const misc::qxAutoPointer<qx2dGeometry<double>>& GetResult() const { return mResult; }

    using qx2dGeometryConstVisitor<double>::Visit;
    // Throws even if the operation could take a curve.
    void Visit(const qx2dCurve<double>&) override { ThrowNotImplemented(); }
    void Visit(const qx2dPolyLine<double>& polyLine) override { Map(polyLine); }
    void Visit(const qx2dContour<double>& contour) override { Map(contour); }
    void Visit(const qx2dArc<double>& arc) override { Map(arc); }
    void Visit(const qx2dLine<double>& line) override { Map(line); }
    void Visit(const qx2dPoint<double>& point) override { Map(point); }

private:
    template<class E> void Map(const E& element) {
        // Decided while compiling, for each kind: an operation that takes only lines still
        // compiles, and throws once it meets an arc. The outcome is stored as the kind visited, so
        // it must be convertible to that.
        if constexpr (requires { mOperation(element); })
            mResult = misc::MakeAuto<E>(mOperation(element));
        else
            ThrowNotImplemented();
    }

    // Only a reference, so the operation must live as long as the mapper.
    const Operation& mOperation;
    misc::qxAutoPointer<qx2dGeometry<double>> mResult;
};

template<class Operation>
misc::qxAutoPointer<qx2dGeometry<double>> MapElement(const qx2dGeometry<double>& element,
                                                     const Operation& operation) {
    qxElementMapper<Operation> mapper(operation);
    element.AcceptVisitor(mapper);
    return mapper.GetResult();
}
template<class Operation>
qx2dContour<double> MapElements(const qx2dContour<double>& contour, const Operation& operation) {
    qx2dContour<double> mapped;
    // A contour within the contour goes to the operation as a whole, not element by element.
    for (const auto& element : contour.GetElements()) mapped.AddGeometry(MapElement(*element, operation));
    return mapped;
}

} // namespace cadcam
