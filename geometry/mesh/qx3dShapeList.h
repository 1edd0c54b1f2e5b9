/*
 * An ordered sequence of shared pointers to geometry, kept in a std::list so that positions stay
 * valid while other elements come and go. Append goes through the virtual Insert and AddShape
 * through the virtual Add, so a derived class that overrides these two also gets those additions.
 */
#pragma once
#include "geometry/mesh/qx3dShape.h"

#include <list>

namespace cadcam {

// Shapes and meshes that make up one solid; the list shares them with others.
template<class T> class qx3dShapeList {
public:
    using Element = misc::qxAutoPointer<qx3dObject<T>>;
    using Elements = std::list<Element>;
    using Position = typename Elements::iterator;

    qx3dShapeList() = default;
    template<class Iterator> qx3dShapeList(Iterator first, Iterator last) : mElements(first, last) {}
    qx3dShapeList(const qx3dShapeList&) = default;
    qx3dShapeList& operator=(const qx3dShapeList&) = default;

    virtual ~qx3dShapeList() = default;
    virtual void Append(const qx3dShapeList& other) { Insert(mElements.end(), other); }
    virtual void Add(Element element) { mElements.push_back(std::move(element)); }
    virtual void Insert(Position position, const qx3dShapeList& other) {
        Elements copies = other.mElements; // the other may be this list
        // Splicing moves the copied nodes without allocating, so a copy that fails above leaves
        // this list as it was. The position stays valid and ends up behind the inserted elements.
        mElements.splice(position, copies);
    }
    virtual Position Insert(Position position, Element element) {
        return mElements.insert(position, std::move(element));
    }
    virtual Position Erase(Position position) { return mElements.erase(position); }
    virtual std::size_t GetCount() const { return mElements.size(); }
    virtual void Clear() { mElements.clear(); }

    void AddShape(const misc::qxAutoPointer<qx3dShape<T>>& shape) { Add(shape); }

    Position begin() { return mElements.begin(); }
    Position end() { return mElements.end(); }
    typename Elements::const_iterator begin() const { return mElements.begin(); }
    typename Elements::const_iterator end() const { return mElements.end(); }

private:
    Elements mElements;
};

} // namespace cadcam
using cadcam::qx3dShapeList;
