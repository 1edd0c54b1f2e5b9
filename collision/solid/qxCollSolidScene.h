#pragma once
#include "collision/objects/CollInterfaces.h"
#include "collision/solid/qxCollSolidObject.h"

#include <vector>

namespace solid {

// Tells where along a translation the leaves of an object touch something. They start from where they stand
// and must be convex. A cast of kind FirstContact ends with the first leaf that touches anything; every cast
// ends when the whole motion is covered.
class qxCollSolidScene : public collision::qxCollScene<double> {
public:
    using Results = collision::qxCollCastResults;

    qxCollSolidScene() : mScene(DT_CreateScene()) {}
    qxCollSolidScene(const qxCollSolidScene&) = delete;
    ~qxCollSolidScene() override;

    void AddObject(const ObjectPtr&) override;
    // Also when the object was added more than once.
    void RemoveObject(const ObjectPtr&) override;
    std::uint32_t CastAgainstObjects(const ObjectPtr& moving, const ObjectPtr& other, const Point& source,
                                     const Point& target, Results&) override;
    std::uint32_t CastAgainstScene(const ObjectPtr& moving, const Point& source, const Point& target,
                                   Results&) override;

private:
    void BeginCast(const Results&);
    bool IsCastDone() const;
    static int OnCastResponse(void* scene, void* client, std::uint32_t part, double lower, double upper);

    DT_Scene* mScene;
    std::list<ObjectPtr> mObjects;
    Results mCast; // the one under way
};

// Unites the interval with those whose sorted boundaries are given. One that ends where the next begins stays
// an interval of its own.
void AddContactInterval(std::vector<double>& boundaries, double lower, double upper);

} // namespace solid
